// The frog and the toad: one body, slim or stout.

#include "Cast/Beasts/Moor.h"

#include "Craft/Noise.h"
#include "Craft/Scenery.h"
#include "Vocabulary/Anims.h"

namespace {

// The frog is the measure, with Size and Girth of 1; the toad differs by these values alone until
// its own attack is added.
struct FrogLook {
    float Size;
    float Girth;  ///< of its body against a frog's
    Vec3f Back, Belly, Spots, Eyes;
    int   Warts;
};
constexpr FrogLook Frog{ 1, 1, { 0.34f, 0.74f, 0.18f }, { 0.95f, 0.95f, 0.62f }, { 0.10f, 0.42f, 0.12f }, { 1, 0.95f, 0.7f }, 0 };
constexpr FrogLook Toad{ 1.35f, 1.3f, { 0.40f, 0.45f, 0.13f }, { 0.98f, 0.72f, 0.42f }, { 0.30f, 0.17f, 0.14f }, { 1, 0.6f, 0.1f }, 26 };

constexpr Vec3f Gullet{ 0.85f, 0.25f, 0.30f };

BeastBuild GetBuild(const FrogLook& look)
{
    // Girth widens x only, then Size scales the whole. The toad's shoulder lies at x = 0.03 * 1.3
    // * 1.35 = 0.053, but its y grows by 1.35 alone. Model has the same helper, and both must
    // scale alike or the clay would miss the bones.
    const auto at = [&](float x, float y, float z) { return Vec3f{ x * look.Girth, y, z } * look.Size; };
    return { .Body     = at(0, 0.048f, -0.015f),
             .Neck     = at(0, 0.07f, 0.01f),
             .Jaw      = at(0, 0.062f, 0.012f),
             .Mouth    = at(0, 0.074f, 0.085f),
             .Shoulder = at(0.03f, 0.05f, 0.022f),
             .ForeFoot = at(0.042f, 0, 0.042f),
             .Hip      = at(0.036f, 0.032f, -0.05f),
             .HindFoot = at(0.058f, 0, -0.028f),
             .Height   = 0.125f * look.Size,
             .Stride   = 0.14f * look.Size };
}

Figure Model(const FrogLook& look)
{
    const BeastBuild       build    = GetBuild(look);
    const writer::Skeleton skeleton = MakeBeastSkeleton(build);
    const float            size     = look.Size;
    const auto             at       = [&](float x, float y, float z) { return Vec3f{ x * look.Girth, y, z } * size; };
    const Vec3f            eye = at(0.026f, 0.108f, 0.036f), trunk = at(0.043f, 0.04f, 0.056f);

    Clay clay(skeleton);
    clay.Tint(look.Back).Blend(0.015f).On("HIPS").Ball(build.Body, trunk);
    clay.On("HEAD").Ball(at(0, 0.084f, 0.036f), at(0.047f, 0.021f, 0.047f)).Blend(0.008f);
    // Sockets, set a little behind and below the eyes. On the frog they end 0.012 before the eye's
    // middle and the eyeball 0.0155, so it looks out in front, while the socket closes round it at
    // the back.
    for (const float side : BothSides)
        clay.Ball(OnSide(side, eye - at(0, 0.002f, 0.005f)), Vec3f{ 0.017f, 0.017f, 0.017f } * size);
    ModelLegs(clay, build, BeastPose::Fore, 0.011f * size, 0.007f * size, at(0.008f, 0, -0.006f));
    // The knee's shift folds the hind leg. A frog's knee comes to a height of 0.016 + 0.022 =
    // 0.038, above its hip at 0.032, and far forward of it.
    ModelLegs(clay, build, BeastPose::Hind, 0.023f * size, 0.009f * size, at(0.014f, 0.022f, 0.03f));
    // Colours the underside of the head, which the rigid jaw below covers until the mouth opens.
    clay.Spot(at(0, 0.061f, 0.05f), at(0.034f, 0.007f, 0.028f), Gullet);
    clay.Spot(at(0, 0.035f, 0.035f), at(0.03f, 0.03f, 0.025f), look.Belly);
    for (const Vec3f& spot : { at(0.02f, 0.082f, -0.02f), at(-0.018f, 0.076f, -0.04f), at(0.008f, 0.06f, -0.066f) })
        clay.Spot(spot, Vec3f{ 0.014f, 0.014f, 0.014f } * size, look.Spots);
    for (const float side : BothSides) {
        const Vec3f pale = Vec3f::Lerp(look.Back, look.Belly, 0.7f);
        clay.Spot(OnSide(side, at(0.032f, 0.07f, -0.015f)), at(0.006f, 0.008f, 0.05f), pale);       // a line along its flank
        clay.Spot(OnSide(side, at(0.042f, 0.088f, 0.05f)), at(0.012f, 0.008f, 0.03f), look.Spots);  // a mask behind the eye
        for (const float back : { -0.03f, -0.05f, -0.07f })
            clay.Spot(OnSide(side, at(0.058f, 0.045f, back)), at(0.03f, 0.022f, 0.006f), look.Spots);  // bands round the thigh
        clay.Spot(OnSide(side, at(0.046f, 0.03f, 0.035f)), at(0.016f, 0.006f, 0.016f), look.Spots);
    }

    // Triangles grow with the animal, so a toad doesn't need more of them than a frog for being
    // larger.
    Figure figure = FireBeast(skeleton, clay, 0.0045f * size);
    Cover(figure.Skin.Parts.front(), "HIDE", 9);
    Shape jaw;  // apart from the skin, which would stretch across the open mouth
    jaw.Use("PAINT").Tint(look.Belly, 1).Ball(at(0, 0.062f, 0.04f), at(0.044f, 0.011f, 0.043f), 20);
    // The gullet's top is at 0.075 and the jaw's at 0.073, so the red lies just over the pale jaw,
    // as the floor of the mouth.
    figure.AddRigid(jaw.Tint(Gullet, 1).Ball(at(0, 0.068f, 0.042f), at(0.03f, 0.007f, 0.03f), 14), "JawDown");
    figure.AddRigid(Shape().Use("PAINT").Tint(look.Belly, 1).Ball(at(0, 0.05f, 0.038f), at(0.025f, 0.016f, 0.025f), 14), "THROAT");
    if (look.Warts > 0) {
        Shape warts;
        warts.Use("PAINT").Tint(look.Spots, 1);
        // The second argument falls from 0.98 for the first wart to 0.23 for the 26th. From the
        // 34th on it would be below 0.
        for (int i = 0; i < look.Warts; ++i)
            warts.Ball(build.Body + SeedOnEgg(i, 0.98f - 0.03f * static_cast<float>(i), trunk), { 0.008f, 0.008f, 0.008f }, 6);
        figure.AddRigid(warts, "HIPS");
    }
    AddBeastEyes(figure, eye, 0.0155f * size, look.Eyes);
    return figure;
}

/// In the air by that share, with its legs trailing.
BeastPose Leaping(float share, float height)
{
    // Each value is multiplied by the share, so a share of 0 is the rest pose and callers can add
    // their own crouch and landing to it.
    BeastPose pose{ .Hips = { 0, height * share, 0 }, .Body = { -0.15f * share, 0, 0 } };
    pose.SetLegs(BeastPose::Fore, { 0.9f * share, 0 });
    pose.SetLegs(BeastPose::Hind, { -1.5f * share, 0 });
    return pose;
}

BeastMoves MakeMoves(const FrogLook& look)
{
    BeastMoves moves(GetBuild(look));
    moves.TeachEnmity();
    moves.Loop(Anim::Walk, 2 * moves.Build.Stride, [](float phase) {
        // The leap is highest at 0.45 of the round and the squash strongest at 0.92, so it
        // flattens as it lands, before the next hop.
        BeastPose pose = Leaping(Bump(0.45f, 0.42f, phase), 0.055f);
        pose.Squash    = 0.15f * Bump(0.92f, 0.08f, phase);
        return pose;
    });
    // Otherwise Run would keep the gait that BeastMoves begins with.
    moves.Reuse(Anim::Walk, { Anim::Run });
    return moves;
}

/// It is in the air while the game moves it.
BeastPose PounceAt(float time)
{
    // It crouches fully from 0.2 to 0.4 and has sprung up by 0.46; the leap is highest at 0.53.
    // The 0.43 given to Threaten is the middle of that spring, so these times belong together.
    const float crouch = Ease(0, 0.2f, time) - Ease(0.4f, 0.46f, time), flight = Bump(0.53f, 0.14f, time);

    BeastPose pose = Leaping(flight, 0.09f);
    pose.Hips.z    = -0.025f * crouch;
    // The trembling is multiplied by the crouch, and so ends as it takes off.
    pose.Body.y    = 0.15f * crouch * Wave(10 * time);
    pose.Jaw       = 0.7f * flight;
    pose.Squash    = 0.42f * crouch + 0.3f * Bump(0.72f, 0.12f, time);
    return pose;
}

BeastPose SpitAt(float time)
{
    // Full from 0.7 to 0.8, emptied by 0.88, with the spit at its height at 0.92. Full, it is
    // stretched by 0.12 and its throat swollen by 1.1; spitting, it is squashed by 0.12 with its
    // jaw at 0.8.
    const float fill = Ease(0, 0.7f, time) - Ease(0.8f, 0.88f, time), spit = Bump(0.92f, 0.16f, time);

    return { .Hips   = { 0, 0.012f * fill, 0.03f * spit - 0.015f * fill },
             .Body   = { 0.1f * spit - 0.3f * fill, 0, 0 },
             .Head   = { -0.2f * fill - 0.3f * spit, 0, 0 },
             .Jaw    = 0.8f * spit,
             .Squash = 0.12f * (spit - fill),
             .Throat = 1.1f * fill };
}

/// Of what it is about to spit: first a small one before its mouth, then one as large as what flies.
constexpr const char* Bubbles[] = { "SMALL_BUBBLE", "LARGE_BUBBLE" };

void AddBubbles(Figure& toad, const BeastBuild& build)
{
    float radius = 0.045f;
    for (const char* const name : Bubbles) {
        Shape bubble;
        // The middle lies one radius before the mouth, so each bubble touches the lips with its
        // back: radius 0.045 for the first, 0.09 for the second.
        AddSlime(bubble, build.Mouth + K_ForwardAxis * radius, radius);
        toad.AddRigid(bubble, "LINK");
        toad.Skin.Parts.back().Name = name;  // slime is all of one material, and so a single part
        radius *= 2;
    }
}

void ShowBubbles(AnimationSet& animations, float spitTime)
{
    constexpr float firstTime = 0.3f, growTime = 0.55f, atOnce = 0.01f;

    // Both bubbles are part of the model, so each movement has to hide them. This must run once
    // the last movement has been added, and before the throw gets its own curves below.
    for (auto& [number, animation] : animations)
        animation.Parts = { { Bubbles[0], { { 0, 0 } } }, { Bubbles[1], { { 0, 0 } } } };
    const auto between = [](float from, float to) {
        // Two keys 0.01 apart make a switch of what would be a slow fade. The small bubble is at 0
        // until 0.29, at 1 from 0.3 to 0.54 and at 0 again from 0.55, just when the large one is
        // there. It needs a start later than 0.01, to keep the keys in order.
        return writer::Curve<float>{ { 0, 0 }, { from - atOnce, 0 }, { from, 1 }, { to - atOnce, 1 }, { to, 0 } };
    };
    animations[Anim::AttackThrow].Parts = { { Bubbles[0], between(firstTime, growTime) }, { Bubbles[1], between(growTime, spitTime) } };
}

}  // namespace

Beast MakeFrog()
{
    BeastMoves moves = MakeMoves(Frog);
    AddWarning(moves.Threaten(Anim::AttackBounce, 1.4f, 0.43f, PounceAt), "E_FROG");
    return FinishEnemy("E_FROG", Model(Frog), moves, 0.06f, 330,
                       "SPEED 0.7;SEE_DIST 1;CHASE;BOUNCE_ATTACK;PUNCH_EJECT;STICK_EJECT;DAZED 2;DAZED_IMPACT;BALL_IMPACT;WRATH");
}

Beast MakeToad()
{
    constexpr float spitTime = 0.86f;

    BeastMoves         moves = MakeMoves(Toad);
    writer::Animation& spit  = moves.Threaten(Anim::AttackThrow, 1.3f, spitTime, SpitAt);
    AddWarning(spit, "E_TOAD");
    // The warning's end, this touch and the large bubble's disappearance share spitTime, but the
    // times in SpitAt are written out and must be moved by hand.
    AddTouch(spit, spitTime);
    AddWarning(moves.Threaten(Anim::AttackBounce, 1.4f, 0.43f, PounceAt), "E_TOAD");
    ShowBubbles(moves.Animations, spitTime);
    Figure               toad = Model(Toad);
    const writer::Bounds room = toad.Skin.GetBounds();  // what it spits isn't in anybody's way
    AddBubbles(toad, moves.Build);
    Beast beast =
        FinishEnemy("E_TOAD", std::move(toad), moves, 0.085f, 150,
                    "SPEED 0.4;SEE_DIST 2;STAY_ATTACK;THROW 3;PUNCH_EJECT 0.1;STICK_EJECT;DAZED 2;DAZED_IMPACT;BALL_IMPACT;WRATH");
    // The figure handed over had its bubbles on, and the larger one reaches to z = 0.115 + 2 *
    // 0.09 = 0.295. So the bounds taken before they were added replace the room here.
    beast.Nature.Room = room;
    return beast;
}
