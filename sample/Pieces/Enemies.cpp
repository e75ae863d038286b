/*
 * Puts animals into a level as spawn points, each with a string of orders that says how it
 * behaves. The functions that put one write these orders and hand them, with a function that makes
 * the beast, to PutSpawnPoint, which builds the figure for the first of its kind and then only
 * marks places. Orders refer to loops and nodes by name, so a name is made before the orders that
 * hold it, and the thing itself has to be put into the level too. Volumes, dens and holes are put
 * into the spot that comes back, and count from there.
 */
#include "Pieces/Enemies.h"

#include "Cast/Beasts/Moor.h"
#include "Cast/Cries.h"
#include "Cast/Critters/Critter.h"
#include "Collision/SurfaceFlag.h"
#include "Craft/Bearings.h"
#include "Craft/Spray.h"
#include "Craft/Synth.h"
#include "Pieces/Bodies.h"
#include "Pieces/Missions.h"
#include "Vocabulary/Anims.h"
#include "Vocabulary/Sounds.h"

namespace {

/// The library object is named like its class: "E_" and the name of the spawn point.
Spot PutSpawnPoint(Spot in, const std::string& name, Beast (*make)(), const Vec3f& place, float heading, const std::string& orders)
{
    Level&            level = in.GetLevel();
    const std::string kind  = "E_" + name;
    if (level.IsFirst(kind)) {
        const Beast beast = make();
        const Spray cloud{ .Looks = Spray::Look::Puff, .Size = 0.06f, .Growth = 2.5f, .Speed = 0.45f, .Opacity = 0.7f, .EndSpeed = 0.2f };
        AddFigureWithCries(level, kind, beast.Body, beast.Nature);
        level.Offer(kind);
        const Spray stars{ .Looks    = Spray::Look::Star,
                           .Color    = { 1, 0.85f, 0.4f },
                           .Size     = 0.05f,
                           .Speed    = 1.1f,
                           .Spread   = 0.9f,
                           .Lifetime = 0.7f,
                           .Gravity  = 3 };
        // Offered along with each new kind, so it is there whichever enemy a level begins with.
        OfferEffect(level, "FX_VANQUISHED", { cloud.Burst(level), stars.Burst(level) });
    }
    return in.Mark(name, place, heading).Define("GEN_NMY " + kind + ";" + orders);
}

/// Bones on bare soil, all around a place where somebody feeds. The soil ends where its leaves no longer reach him.
Shape MakeLeftovers()
{
    // Nine bones stand 40 degrees apart, by turns at 0.2 and 0.23 from the middle. As nine is odd,
    // the first and the last are both near ones.
    constexpr int   count = 9;
    constexpr float half = 0.035f, shaft = 0.006f, knob = 0.011f, near = 0.2f, far = 0.23f, rim = 0.27f, mound = 0.004f, sunk = 0.01f;
    constexpr Vec3f bone{ 0.95f, 0.92f, 0.82f }, soil{ 0.42f, 0.3f, 0.19f };

    Shape leftovers;
    // Here u runs round the patch and v from its middle to its rim. The three waves go round 5, 11
    // and 23 times; whole numbers, so that the rim meets itself without a step. The height falls
    // with the fourth power of v: nearly flat at first, it passes below the ground at about v =
    // 0.73 and ends at -0.01, so the ground hides the edge.
    leftovers.Use("EARTH").Tint(soil, 0.8f).Sheet(60, 8, { 1, 1 }, [](float u, float v) {
        const float reach =
            rim * v * (1 + 0.07f * std::sin(10 * K_Pi * u) + 0.05f * std::sin(22 * K_Pi * u + 1) + 0.03f * std::sin(46 * K_Pi * u));
        return Vec3f{ -reach * std::sin(2 * K_Pi * u), std::lerp(mound, -sunk, v * v * v * v), reach * std::cos(2 * K_Pi * u) };
    });
    // Has to come before the bones are added, as it changes all vertices that are there by now.
    // One picture covers 0.5.
    for (writer::MeshVertex& vertex : leftovers.Mesh.Vertices)
        vertex.Uv = Vec2f{ vertex.Position.x, vertex.Position.z } * 2;  // its picture lies flat on it
    leftovers.Use("PAINT").Tint(bone, 1);
    for (int i = 0; i < count; ++i) {
        const float around = 2 * K_Pi * static_cast<float>(i) / count, away = i % 2 == 0 ? near : far;
        // Each bone is turned 2.4 further than the one before, which is no simple part of a full
        // turn, so they look strewn. It lies at the height of its knobs' radius, and so rests on
        // them.
        leftovers.At({ away * std::sin(around), knob, away * std::cos(around) }, 2.4f * static_cast<float>(i));
        leftovers.Ball({}, { half, shaft, shaft }, 10);
        for (const float end : { -half, half })
            for (const float side : { -0.8f, 0.8f })
                leftovers.Ball({ end, 0, side * knob }, { knob, knob, knob }, 10);
    }
    leftovers.Mesh.IsSolid = false;
    return leftovers;
}

Beast MakeGrazer()
{
    // The sphere reaches from 0.055 below the ground to 0.195 above it, so it is almost at its
    // widest where his feet are.
    constexpr Vec4f body{ 0, 0.07f, 0, 0.125f };  // a higher one would let him in between its feet
    return { MakeSheep(),
             { .Spheres = { { "DURL", body, SurfaceFlag::Solid }, { "COLLECT", body, 0 } },
               .Defines = "SHY 0.3;STIRRED_FX FX_WOOL",
               .Sounds  = { { Sound::Cry, Compose(Cry::Bleat).Once() } } } };
}

Beast MakePoultry(Figure figure, float radius, const Synth& cry)
{
    // The height of the middle equals the radius, so the sphere just touches the ground: with
    // 0.055 it reaches from 0 to 0.11.
    const Vec4f body{ 0, radius, 0, radius };
    return { std::move(figure),
             { .Spheres = { { "DURL", body, SurfaceFlag::Solid }, { "COLLECT", body, 0 } },
               .Defines = "SHY 0.2;STIRRED_FX FX_DOWN",
               .Sounds  = { { Sound::Cry, cry.Once() } } } };
}

Beast MakeHenAtHome()
{
    return MakePoultry(
        MakeHen(), 0.055f,
        Synth().Tone(0.07f, 620, 520, 0.35f, 0.6f).At(0.1f).Tone(0.07f, 640, 540, 0.35f, 0.6f).At(0.2f).Tone(0.3f, 600, 980, 0.4f, 0.6f));
}

/// A blow keeps her off, and does her no harm.
Beast MakeHenOnGuard()
{
    const Synth cackle =
        Synth().Tone(0.06f, 700, 560, 0.4f, 0.7f).At(0.08f).Tone(0.06f, 720, 580, 0.4f, 0.7f).At(0.16f).Tone(0.25f, 640, 1250, 0.5f, 0.7f);

    Beast hen          = MakePoultry(MakeAngryHen(), 0.055f, cackle);
    // Replaces all that MakePoultry has set here, so she is no longer shy. FX_DOWN comes back as
    // what a blow stirs up, which is why PutAngryHen has to offer it.
    hen.Nature.Defines = "SPEED 0.8;CHASE;NEAR_ATTACK 0.24;PUNCH_IMPACT 0;STICK_IMPACT 0;HEIGHT 0.15;IMPACT_FX FX_DOWN";
    for (const Anim::Id cries : { Anim::Notice, Anim::NearAttack })
        AddKey(hen.Body.Animations[cries], SoundKey(0.02f, "E_ANGRY_HEN_SOUND" + std::to_string(Sound::Cry)));
    AddStrike(hen.Body.Animations[Anim::NearAttack], PeckFrom, PeckTo);
    return hen;
}

Beast MakeChickAtHome()
{
    // The height of the spine, and also the radius that MakePoultry gets for the sphere.
    constexpr float middle = 0.04f;

    Critter chick({ .Spine = { 0, middle, 0 }, .Head = { 0, 0.08f, 0.02f }, .Radius = 0.07f });
    // The whole chick is one stiff piece on the spine, so the loops below can only shift and turn
    // it as a whole.
    chick.Made.AddRigid(MakeStrayChick(), "SPINE");
    // It pecks three times, at about 0.37, 0.74 and 1.11 seconds, then turns aside by 0.8 and back
    // again. The two hops, at 0.6 and 0.9, are in the middle of the two turns, so it doesn't
    // swivel on the spot. All parts are at rest at both ends, so the loop closes without a jerk.
    chick.Loop(Anim::Wait, 3.7f, [](float phase) {
        const float peck = Bump(0.1f, 0.04f, phase) + Bump(0.2f, 0.04f, phase) + Bump(0.3f, 0.04f, phase);
        const float hop  = Bump(0.6f, 0.05f, phase) + Bump(0.9f, 0.05f, phase);
        return Critter::Stance{ .Shift = { 0, 0.03f * hop, 0 },
                                .Body  = { 0.9f * peck, 0.8f * (Ease(0.55f, 0.65f, phase) - Ease(0.85f, 0.95f, phase)), 0 } };
    });
    chick.Reuse(Anim::Wait, { Anim::Default });
    chick.Loop(Anim::Walk, 0.3f, [](float phase) {
        return Critter::Stance{ .Shift = { 0, 0.008f * Swell(2 * phase), 0 }, .Body = { 0, 0, 0.2f * Wave(phase) } };
    });
    chick.Loop(Anim::Run, 0.24f, [](float phase) {
        return Critter::Stance{ .Shift = { 0, 0.03f * Bump(0.5f, 0.4f, phase), 0 }, .Body = { -0.3f * Wave(phase), 0, 0 } };
    });
    chick.Reuse(Anim::Run, { Anim::Fall });
    return MakePoultry(
        chick.Made, middle,
        Synth().Tone(0.07f, 2700, 3800, 0.35f).At(0.1f).Tone(0.07f, 2800, 3900, 0.35f).At(0.2f).Tone(0.1f, 2700, 4100, 0.35f));
}

/// That it loses in a fright.
void OfferFluff(Level& level, const char* name, Spray::Look look, const Vec3f& color)
{
    // The low gravity lets it float down slowly, where the stars of a beaten enemy have 3.
    const Spray fluff{
        .Looks = look, .Color = color, .Count = 7, .Size = 0.03f, .Speed = 0.7f, .Lifetime = 1.2f, .Gravity = 0.5f, .EndSpeed = 0.3f
    };
    OfferEffect(level, name, { fluff.Burst(level) });
}

/// Answers its name.
std::string PutLoop(Spot in, std::vector<Vec3f> path)
{
    const std::string name = in.GetLevel().MakeName("LOOP");
    // Closes the loop by repeating the first point on its own copy of the path. Hand in the path
    // open, and with at least one point.
    path.push_back(path.front());
    in.PutSpline(path).Named(name);
    return name;
}

float GetHeading(const Vec3f& way)
{
    // Heading 0 looks along z, and a quarter turn along x: the way { 1, 0, 0 } gives K_Pi / 2.
    return std::atan2(way.x, way.z);
}

Spot PutPoultry(Spot in, const std::string& kind, Beast (*make)(), const Vec3f& place, float heading)
{
    constexpr float reach = 0.8f;  // it stops well before

    OfferFluff(in.GetLevel(), "FX_DOWN", Spray::Look::Leaf, { 0.95f, 0.8f, 0.4f });
    std::string orders = "FORCED";
    for (const float side : { reach, -reach }) {
        const std::string end = in.GetLevel().MakeName("PECK");
        in.Mark(end, place + Around(heading, side));
        // The wait lies between 2 and 3 and depends on heading and side, so that birds with
        // different headings don't peck in step, yet each build gives the same. With heading 0 it
        // is about 2.86 at one end and 2.14 at the other.
        orders += ";GOTONODE " + end + " 30;WAITFOR " + std::to_string(2.5f + 0.5f * std::sin(9 * heading + side));
    }
    return PutSpawnPoint(in, kind, make, place, heading, orders + ";RESTART");
}

}  // namespace

Spot PutBeetle(Spot in, const Vec3f& place, float radius)
{
    return PutSpawnPoint(in, "BEETLE", MakeBeetle, place, 0, "ROUND " + std::to_string(radius) + " 0.55");
}

Spot PutFrog(Spot in, const Vec3f& place, float heading, float reach)
{
    constexpr float lag = 0.2f;  // behind the point that leads it
    return PutSpawnPoint(in, "FROG", MakeFrog, place, heading, "LINE " + std::to_string(reach + lag) + " 0.6");
}

Spot PutToad(Spot in, const Vec3f& place, float heading)
{
    // Offered before the toad, for it to spit.
    OfferClod(in.GetLevel());
    return PutSpawnPoint(in, "TOAD", MakeToad, place, heading, "DONTMOVE");
}

Spot PutTup(Spot in, const Vec3f& place, float heading, float halfSide)
{
    return PutSpawnPoint(in, "TUP", MakeTup, place, heading, "SQUARE " + std::to_string(halfSide) + " 0.6");
}

Spot PutStoat(Spot in, const Vec3f& place, const Vec3f& ground, const std::optional<Vec3f>& den,
              const std::vector<writer::CollisionVolume::Box>& huntingGrounds)
{
    const Spot stoat = PutSpawnPoint(in, "STOAT", MakeStoat, place, 0, "ROUND 0.35 0.4;DAZED_IMPACT");

    // A box is given by its middle and half its size. With the default ground the middle is 0.3 up
    // and the halves are 1.25, 0.3 and 1.25, so it stands on the place. The hunting grounds are
    // added as they are, so they must already have this form and count from the place.
    writer::CollisionVolume watched{ .Boxes = { { { 0, ground.y / 2, 0 }, ground / 2 } }, .Id = "DetectVolumeAgent_G" };
    std::ranges::copy(huntingGrounds, std::back_inserter(watched.Boxes));
    const Spot volume = stoat.PutVolume(watched, {});
    if (den)
        volume.Mark("DEN", *den);
    return stoat;
}

Spot PutRunawayStoat(Spot in, const Vec3f& place, const std::string& prey, const std::vector<Vec3f>& dens, const std::vector<Vec3f>& holes)
{
    const Spot stoat  = PutSpawnPoint(in, "STOAT", MakeStoat, place, 0, "ROUND 0.1 0.4");
    const Spot ground = stoat.PutVolume("DetectVolumeAgent_G", {}, { 1, 1, 1 }).Define("BAIT " + prey);
    for (const Vec3f& den : dens) {
        // Unlike the den of PutStoat, these dens and holes come in the coordinates of the place
        // itself, and are turned into offsets here: from a place at x = 2, a den at x = 5 is
        // marked at 3.
        const Spot home = ground.Mark("DEN", den - place);
        // The holes hang on the first den alone. Addresses are compared, so a second den at the
        // same point doesn't get them again; this needs the loop to go by reference. Without dens
        // the holes are left out.
        if (&den == &dens.front())
            for (const Vec3f& hole : holes)
                home.Mark("HOLE", hole - den);
    }
    return stoat;
}

Spot PutMole(Spot in, const Vec3f& place)
{
    return PutSpawnPoint(in, "MOLE", MakeMole, place, 0, "");
}

Spot PutSundew(Spot in, const Vec3f& place)
{
    in.Build(MakeLeftovers(), place);
    return PutSpawnPoint(in, "SUNDEW", MakeSundew, place, 0, "FORCED");  // also unseen: his nose leads round it
}

Spot LimitSight(Spot enemy, const Vec3f& middle, const Vec3f& size)
{
    // The volume is put into the enemy, so it moves with the place of the spawn point. The order
    // added below belongs to it: set both or neither.
    enemy.PutVolume("DetectVolumeAgent_G", middle, size);
    return enemy.Define("SEE_VOL");
}

Spot PutPacingFrog(Spot in, const std::vector<Vec3f>& path)
{
    // The path needs two points or more, as the first two give the heading.
    return PutSpawnPoint(in, "FROG", MakeFrog, path[0], GetHeading(path[1] - path[0]), "CHASEONSPLINE " + PutLoop(in, path));
}

Spot PutDucks(Spot in, std::vector<Vec3f> path, int count)
{
    // Each begins its loop where it stands. Forced: taken back, it would begin anew.
    const auto place = [&] { return PutDuck(in, path[0], GetHeading(path[1] - path[0]), "FORCED;FS_CONST " + PutLoop(in, path)); };
    const Spot first = place();
    for (int i = 1; i < count; ++i) {
        // Turns the list so that the next duck's start comes first; the lambda sees this, as it
        // holds the path by reference. With 12 points and 3 ducks they start at points 0, 4 and 8,
        // each on a spline of its own. The path needs at least as many points as ducks, or the
        // step is 0 and all start at the same point.
        std::ranges::rotate(path, path.begin() + std::ssize(path) / count);
        place();
    }
    return first;
}

Spot PutShyDuck(Spot in, const Vec3f& place, float heading)
{
    return PutDuck(in, place, heading, "AVOIDNODE PLAYER01 80 1.5");
}

Spot PutDuck(Spot in, const Vec3f& place, float heading, const std::string& orders)
{
    OfferFluff(in.GetLevel(), "FX_FEATHERS", Spray::Look::Leaf, { 0.97f, 0.96f, 0.92f });
    return PutSpawnPoint(in, "DUCK", MakeDuck, place, heading, orders);
}

Spot PutGrazingSheep(Spot in, const Vec3f& place, float heading)
{
    // The spawn point itself gets this name below, in place of SHEEP, so the order leads the sheep
    // back to where it began. MakeName keeps several sheep apart.
    const std::string home = in.GetLevel().MakeName("PASTURE");
    OfferFluff(in.GetLevel(), "FX_WOOL", Spray::Look::Puff, { 0.95f, 0.92f, 0.84f });
    return PutSpawnPoint(in, "SHEEP", MakeGrazer, place, heading, "FORCED;GOTONODE " + home).Named(home);
}

Spot PutHen(Spot in, const Vec3f& place, float heading)
{
    return PutPoultry(in, "HEN", MakeHenAtHome, place, heading);
}

Spot PutAngryHen(Spot in, const Vec3f& place, const Vec3f& ground)
{
    // She doesn't come through PutPoultry, which offers this for the others, so it is done here.
    OfferFluff(in.GetLevel(), "FX_DOWN", Spray::Look::Leaf, { 0.95f, 0.8f, 0.4f });
    return LimitSight(PutSpawnPoint(in, "ANGRY_HEN", MakeHenOnGuard, place, 0, "FORCED;DONTSAVE;ROUND 0.25 0.3"), {}, ground);
}

Spot PutChick(Spot in, const Vec3f& place, float heading)
{
    return PutPoultry(in, "CHICK_AT_HOME", MakeChickAtHome, place, heading);
}
