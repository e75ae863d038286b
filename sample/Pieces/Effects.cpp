// What the hero stirs up, and the emitter of the level's sounds.

#include "Pieces/Kit.h"

#include "Craft/Spray.h"
#include "Craft/Synth.h"
#include "Vocabulary/Sounds.h"

namespace {

using Look = Spray::Look;

constexpr Vec3f Dust{ 0.92f, 0.85f, 0.70f }, Soil{ 0.40f, 0.28f, 0.16f }, Grass{ 0.40f, 0.62f, 0.18f }, Foam{ 0.85f, 0.95f, 1 };
constexpr Vec3f Pain{ 1, 0.16f, 0.1f }, Mud{ 0.2f, 0.135f, 0.08f };
constexpr Vec3f Smoke{ 0.34f, 0.34f, 0.36f }, Gold{ 1, 0.85f, 0.40f }, Flame{ 1, 0.45f, 0.10f }, Blossom{ 1, 0.5f, 0.55f };

// Each of these is so many particles, of that size and speed.

/// Swell, slow down and fade.
Spray Clouds(const Vec3f& color, int count, float size, float speed, float lifetime)
{
    // Growth is a factor on the size, as Rings shows: a cloud of 0.03 has swollen to 0.075 when it
    // ends. The lifetime is asked for here, while Crumbs works it out from the speed.
    return { .Looks    = Look::Puff,
             .Color    = color,
             .Count    = count,
             .Size     = size,
             .Growth   = 2.5f,
             .Speed    = speed,
             .Spread   = 0.8f,
             .Lifetime = lifetime,
             .Opacity  = 0.4f,
             .EndSpeed = 0.2f };
}

/// Are thrown, and fall.
Spray Crumbs(Look look, const Vec3f& color, int count, float size, float speed)
{
    // What is thrown straight up is back at its height after 2 * speed / gravity. With 1.9 in
    // place of 2 a crumb goes out just before that, so it hardly sinks into the ground: at speed
    // 1.2 it lasts 0.76 of the 0.8. Whoever changes the speed of the result afterwards has to set
    // the lifetime too.
    constexpr float gravity = 3;
    return { .Looks    = look,
             .Color    = color,
             .Count    = count,
             .Size     = size,
             .Speed    = speed,
             .Spread   = 0.8f,
             .Lifetime = 1.9f * speed / gravity,
             .Gravity  = gravity };
}

Spray Drops(int count, float size, float speed)
{
    // The lifetime follows from the speed, so faster drops also last longer: about 0.7 at speed
    // 1.1, and 0.22 at 0.35.
    return Crumbs(Look::Puff, Foam, count, size, speed);
}

/// Shine, and shrink.
Spray Sparks(const Vec3f& color, int count, float size, float speed, float spread)
{
    // A growth below 1 shrinks them: a spark of 0.06 ends at 0.018. The lifetime is the same for
    // all sparks, whatever their speed, since no gravity is set that would bring them down.
    return {
        .Color = color, .Count = count, .Size = size, .Growth = 0.3f, .Speed = speed, .Spread = spread, .Lifetime = 0.4f, .EndSpeed = 0.4f
    };
}

/// Widen to that size.
Spray Rings(int count, float size, float lifetime)
{
    // They begin at a quarter of the size and grow fourfold, so the size asked for is the one they
    // end with: 0.7 begins at 0.175. They hardly move, and without spread they stay around one
    // middle.
    return { .Looks    = Look::Ring,
             .Color    = Foam,
             .Count    = count,
             .Size     = size / 4,
             .Growth   = 4,
             .Speed    = 0.01f,
             .Spread   = 0,
             .Lifetime = lifetime,
             .Opacity  = 0.5f };
}

/// Lie on the ground behind who rushes over it.
Spray Streaks(const Vec3f& color, int count, float size)
{
    return { .Looks    = Look::Streak,
             .Color    = color,
             .Count    = count,
             .Size     = size,
             .Speed    = 0.5f,
             .Spread   = 0.5f,
             .Lifetime = 0.35f,
             .Opacity  = 0.3f };
}

Spray AlongTheGround(Spray spray)
{
    // Works on a copy, and replaces the spread that the spray came with: the gold sparks of
    // FX_DoubleJump ask for 0 and get 0.3. Size, speed and lifetime stay.
    spray.Tilt   = 1.2f;
    spray.Spread = 0.3f;
    return spray;
}

/// From a tail that turns any way they go up, too.
Spray FromATail(Spray spray)
{
    // Speed, spread and gravity of the spray are replaced, so the speeds that AddBursts and
    // AddStreams give to burning tails have no effect; only count, size, colour, growth and
    // lifetime are kept. The spread takes in all directions, and the negative gravity then draws
    // everything upwards.
    spray.Speed   = 0.06f;
    spray.Spread  = K_Pi;
    spray.Gravity = -1.6f;
    return spray;
}

void AddBursts(Bundle& kit)
{
    // Takes one spray or several, and turns each into a burst of its own under the one name. So an
    // effect is made richer by adding a spray to its line.
    const auto offer = [&](const char* name, const auto&... sprays) { OfferEffect(kit, name, { sprays.Burst(kit)... }); };
    offer("FX_Jump", AlongTheGround(Clouds(Dust, 6, 0.03f, 0.3f, 0.4f)));
    offer("FX_DoubleJump", AlongTheGround(Sparks(Gold, 10, 0.03f, 0.55f, 0)), Rings(1, 0.3f, 0.3f));
    offer("FX_Land", AlongTheGround(Clouds(Dust, 8, 0.03f, 0.45f, 0.4f)));
    offer("FX_LandDust", AlongTheGround(Clouds(Dust, 14, 0.05f, 0.55f, 0.8f)));
    offer("FX_Footprint", Drops(3, 0.008f, 0.35f));
    offer("FX_Plonge", Drops(28, 0.025f, 1.1f), Rings(1, 0.7f, 0.9f));
    offer("FX_Mire", Crumbs(Look::Puff, Mud, 60, 0.05f, 1.2f), Crumbs(Look::Chip, Mud, 30, 0.014f, 1.2f),
          Clouds(Mud, 8, 0.07f, 0.3f, 0.5f));
    offer("FX_VIN", Crumbs(Look::Chip, Soil, 14, 0.02f, 0.8f));
    offer("FX_Impact", Sparks(Pain, 12, 0.06f, 0.9f, 1.5f), Crumbs(Look::Star, Pain, 8, 0.045f, 1));  // he is hurt
    offer("FX_Struck", Sparks(Gold, 14, 0.06f, 1.1f, 1.5f), Clouds(Foam, 6, 0.05f, 0.35f, 0.35f),     // or an enemy is
          Crumbs(Look::Star, Gold, 5, 0.045f, 1));
    offer("FX_Swipe", Rings(2, 0.34f, 0.22f), Sparks(Foam, 9, 0.035f, 1.1f, 1.5f));
    offer("FX_Lunge", AlongTheGround(Clouds(Dust, 22, 0.055f, 0.6f, 0.5f)), Streaks(Foam, 120, 0.012f));
    offer("FX_Bound", Clouds(Dust, 5, 0.05f, 0.25f, 0.45f), Streaks(Foam, 40, 0.01f));
    offer("FX_Cheer", Crumbs(Look::Star, Gold, 18, 0.04f, 1.3f), Crumbs(Look::Star, Blossom, 12, 0.035f, 1),
          Sparks(Gold, 16, 0.04f, 0.9f, 1.5f));
    offer("FX_Burn_Stop", FromATail(Clouds(Smoke, 8, 0.05f, 0.45f, 0.9f)));
    offer("FX_ONFIRE", Sparks(Flame, 5, 0.04f, 0.2f, 0.4f));
    offer("FX_Break_Hide", Crumbs(Look::Chip, Soil, 16, 0.025f, 0.9f), AlongTheGround(Clouds(Dust, 8, 0.06f, 0.4f, 0.6f)));
}

/// All around a mouse, from its feet to above its ears.
Spray Glitter()
{
    // The sparks begin within this radius and not in one point.
    Spray glitter  = Sparks(Gold, 40, 0.04f, 0.75f, 0.15f);
    glitter.Radius = 0.13f;
    return glitter;
}

void AddStreams(Bundle& kit)
{
    // The same as in AddBursts, but with Steady in place of Burst.
    const auto offer = [&](const char* name, const auto&... sprays) { OfferEffect(kit, name, { sprays.Steady(kit)... }); };
    offer("FX_Dash", Clouds(Dust, 30, 0.03f, 0.12f, 0.35f));
    offer("FX_RunGrass", Crumbs(Look::Leaf, Grass, 12, 0.012f, 0.5f));
    offer("FX_RunEarth", Clouds(Dust, 9, 0.018f, 0.08f, 0.35f));
    offer("FX_RunEarthMouse", Clouds(Dust, 12, 0.025f, 0.1f, 0.45f), Crumbs(Look::Chip, Soil, 10, 0.008f, 0.5f));
    offer("FX_Slide", Drops(40, 0.016f, 0.7f));
    offer("FX_SlidePush", Drops(200, 0.028f, 1), Crumbs(Look::Chip, Soil, 140, 0.032f, 1.1f), Clouds(Dust, 110, 0.1f, 0.4f, 0.5f));
    offer("FX_PWATER01", Drops(20, 0.014f, 0.6f));
    // Rings would let them grow from 0.1 to 0.4. Now they begin at 0.22 and end at about the same
    // size, 0.22 * 1.8 = 0.396. Change the two together, or the final size changes too.
    Spray ripples  = Rings(3, 0.4f, 1);  // from the first moment around his head, not across his face
    ripples.Size   = 0.22f;
    ripples.Growth = 1.8f;
    offer("FX_RWATER01", ripples);
    offer("FX_RAFT", Rings(3, 0.9f, 1.4f));
    // Rings paints everything in foam, so the colour is changed on the result.
    Spray amiss = Rings(5, 0.9f, 0.8f);  // orange, like the arrow that has turned his steering round
    amiss.Color = Flame;
    offer("FX_SteersOther", amiss, Sparks(Flame, 50, 0.05f, 0.6f, 1.2f));
    offer("FX_Spared", Glitter());
    offer("FX_Burn", FromATail(Sparks(Flame, 60, 0.08f, 0.5f, 0.4f)), FromATail(Clouds(Smoke, 8, 0.04f, 0.6f, 0.9f)));
}

void AddSoundEmitter(Bundle& kit)
{
    const SoundSet sounds = {
        { Sound::Break, Synth().Hiss(0.25f, 2600, 700, 0.7f).Tone(0.1f, 190, 80).At(0.07f).Hiss(0.2f, 3400, 1200, 0.4f).Once() },
    };
    // The sounds need a prop to carry them. It is a ball of 0.01 that casts no shadow, so that
    // nobody notices it.
    kit.AddProp("IT_SOUND", Shape().Use("SPRIGS").Ball({}, { 0.01f, 0.01f, 0.01f }, 4), { .Sounds = sounds, .CastsShadow = false });
    kit.Offer("IT_SOUND");
}

}  // namespace

void AddEffects(Bundle& kit)
{
    AddBursts(kit);
    AddStreams(kit);
    AddSoundEmitter(kit);
}
