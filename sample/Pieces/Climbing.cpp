#include "Pieces/Climbing.h"

#include "Craft/Attach.h"
#include "Craft/Bearings.h"
#include "Craft/Clay.h"
#include "Craft/Repertoire.h"
#include "Craft/Scenery.h"
#include "Pieces/Greenery.h"
#include "Pieces/Ground.h"
#include "Pieces/Guidance.h"
#include "Vocabulary/Anims.h"
#include "Writer/MaterialAnim.h"
#include "Writer/Surface.h"

namespace {

constexpr Vec3f Hemp{ 0.62f, 0.48f, 0.28f };

/// Three strands, once around on each length of the picture.
writer::Bitmap PaintStrands()
{
    constexpr int  size = 32;
    writer::Bitmap picture(size, size);
    for (int y = 0; y < size; ++y) {
        for (int x = 0; x < size; ++x) {
            const float around = static_cast<float>(x) / size, along = static_cast<float>(y) / size;
            const float light = (0.8f + 0.2f * Wave(3 * around + 6 * along)) * (0.8f + 0.2f * Swell(around));
            picture.At(x, y)  = Vec4f::FromVec3(Hemp * (1.3f * light));
        }
    }
    return picture;
}

Spot PutLine(Spot in, const Vec3f& from, const Vec3f& to, float sag)
{
    Level&            level  = in.GetLevel();
    const std::string name   = level.MakeName("LINE");
    const Vec3f       middle = (from + to) / 2;
    writer::AddHangingSpline(level.File, name, from - middle, to - middle, sag);
    return in.Put(name, middle);
}

/// With its node on top, a step behind the edge.
Spot PutCrag(Spot in, const Vec3f& foot, const Vec3f& size, float heading, Shape& shape, const Vec3f& top)
{
    shape.Block(Vec3f{ -size.x / 2, -0.1f, 0 } - top, Vec3f{ size.x / 2, size.y, size.z } - top);
    return in.Build(shape, foot + Quat::SetAxisAngle(heading, K_UpAxis).RotateVec3(top), heading);
}

Figure MakeSunflower()
{
    constexpr Vec3f green{ 0.25f, 0.5f, 0.15f }, yellow{ 0.98f, 0.75f, 0.1f }, brown{ 0.3f, 0.17f, 0.07f }, head{ 0, SunflowerHeight, 0 };
    constexpr int   petals = 11;

    Figure flower;
    flower.Skeleton.Bones   = { { "SOL", "", {} }, { "TREE", "SOL", {} }, { "POINT_JUMP0", "TREE", head } };
    flower.Skeleton.Spheres = { { "ALL", "SOL", { 0, 0.2f, 0, 0.25f }, 0 } };
    Clay clay(flower.Skeleton);
    clay.Tint(green).On("SOL", "TREE").Limb({}, 0.014f, head * 0.93f, 0.011f);
    clay.On("TREE").Ball({ 0.04f, 0.17f, 0 }, { 0.04f, 0.008f, 0.022f }).Ball({ -0.04f, 0.23f, 0 }, { 0.04f, 0.008f, 0.022f });
    clay.Tint(brown).Blend(0.003f).On("POINT_JUMP0").Ball(head - K_UpAxis * 0.014f, { 0.045f, 0.014f, 0.045f });
    for (int i = 0; i < petals; ++i) {
        const Quat turn = Quat::SetAxisAngle(Tau * static_cast<float>(i) / petals, K_UpAxis);
        clay.Tint(yellow).Ball(head + turn.RotateVec3({ 0, -0.016f, 0.068f }), { 0.016f, 0.007f, 0.032f }, turn);
    }
    flower.Skin.Parts             = { clay.Build(0.007f) };
    flower.Skin.Parts[0].Name     = "FLOWER";
    flower.Skin.Parts[0].Material = "PAINT";

    const auto bow = [](float duration, bool loops, float (*angle)(float share)) {
        constexpr int       keys = 24;
        writer::Curve<Quat> turns;
        for (int i = 0; i <= keys; ++i) {
            const float share = static_cast<float>(i) / keys;
            turns.push_back({ duration * share, Quat::SetAxisAngle(angle(share), { 1, 0, 0 }) });
        }
        return writer::Animation{ .Duration = duration, .Loops = loops, .Bones = { { .Name = "TREE", .Rotation = turns } } };
    };
    flower.Animations[Anim::Default] = flower.Animations[Anim::Wait] = bow(3, true, [](float at) { return 0.04f * Wave(at); });
    flower.Animations[Anim::Impact] = bow(1.5f, false, [](float at) { return 0.3f * (1 - at) * (1 - at) * Wave(3 * at); });
    return flower;
}

constexpr float HalfBeam = 0.03f, BeamAbove = 0.004f;  ///< its top shows above what it lies on

Spot PutBalance(Spot in, const Vec3f& from, const Vec3f& to)
{
    constexpr Vec3f sunk{ 0, HalfBeam - BeamAbove, 0 };
    return PutLine(in, from - sunk, to - sunk, 0).Define("EQUILIBRE;CANFALL NO;RADIUS 3");
}

}  // namespace

Spot PutRope(Spot in, const Vec3f& from, const Vec3f& to)
{
    constexpr float height = 0.14f, sagPerLength = 0.035f;

    Level& level = in.GetLevel();
    if (level.IsFirst("ROPE")) {
        writer::AddBitmap(level.File, "ROPE_PICTURE", PaintStrands());
        writer::AddMaterial(level.File, "ROPE", { .Diffuse = "ROPE_PICTURE" });
        writer::AddMaterialAnim(level.File, "ROPE_ANIM", { .Material = "ROPE" });
    }
    Shape peg;
    peg.Use("TIMBER", 0.4f).Cylinder(0.024f, 0.02f, height + 0.008f, 8);
    peg.Use("PAINT").Tint(Hemp, 1).At({ 0, height - 0.02f, 0 }).Cylinder(0.028f, 0.028f, 0.024f, 8);
    for (const Vec3f& end : { from, to })
        in.Build(Unsolid(peg), end);
    return PutLine(in, from + K_UpAxis * height, to + K_UpAxis * height, sagPerLength * Vec3f::Distance(from, to))
        .Define("EQUILIBRE;TEXTURE ROPE_ANIM;GOURAUD 128 128 128;RADIUS 0.8;RIGIDITE 0.2;ALLONGEMENT 1.5;ACCELERATION 90;FROTTEMENTS 5");
}

Spot PutBeam(Spot in, const Vec3f& from, const Vec3f& to)
{
    in.Build(Shape().Use("TIMBER", 0.6f).Tint({ 0.3f, 0.2f, 0.12f }, 0.3f).Beam({}, to - from, HalfBeam),
             from - K_UpAxis * (HalfBeam - BeamAbove));
    return PutBalance(in, from, to);
}

Spot PutTrunk(Spot in, const Vec3f& from, const Vec3f& to, float radius)
{
    const float half = std::abs(to.x - from.x) / 2, flat = 0.8f * radius, foot = 1.7f * radius, rise = 0.7f * radius;
    Shape       trunk;
    Attach(trunk, MakeLog(radius, 2 * half, 0.4f), { -half, BeamAbove - radius, 0 }, TurnedTo(QuarterTurn));
    // Felt alone: whoever runs against it gets up, and stands beside its middle, too.
    trunk.Use(OfferUnseen(in.GetLevel()));
    const Vec3f along{ 2 * half, 0, 0 };
    const auto  slab = [&](const Vec3f& a, const Vec3f& b) { trunk.Quad(a, b, b + along, a + along); };
    const Vec3f left{ -half, BeamAbove, -flat }, right{ -half, BeamAbove, flat };
    slab(left, right);
    slab({ -half, BeamAbove - rise, -foot }, left);
    slab(right, { -half, BeamAbove - rise, foot });
    in.Build(trunk, (from + to) / 2);
    return PutBalance(in, from, to);
}

Spot PutPole(Spot in, const Vec3f& bar, float legs, float heading)
{
    constexpr float reach = 0.25f;

    // Each leg by itself: what is slim gives way right before the eye.
    const Vec3f side  = Quat::SetAxisAngle(heading, K_UpAxis).RotateVec3({ 1, 0, 0 });
    const Shape rod   = Unsolid(Shape().Use("METAL", 0.3f).Beam({ -reach, 0, 0 }, { reach, 0, 0 }, 0.005f));
    const Shape leg   = Unsolid(Shape().Use("TIMBER", 0.5f).At({ 0, -legs, 0 }).Cylinder(0.022f, 0.016f, legs + 0.03f, 8));
    Shape       whole = rod;
    for (const float end : { -reach, reach }) {
        Attach(whole, leg, { end, 0, 0 });
        in.Build(leg, bar + side * end, heading);
    }
    const std::string name = in.GetLevel().MakeName("POLE");
    AddWithShadow(in.GetLevel(), name, rod, whole);
    PutWithShadow(in, name, bar, heading);

    const Vec3f across = side * (reach - 0.06f);
    return PutLine(in, bar - across, bar + across, 0).Define("POLE");
}

Shape OfMasonry()
{
    return Shape().Use("STONE", 0.5f).Tint({ 0.8f, 0.7f, 0.55f }, 0.2f);
}

Spot PutRim(Spot in, const Vec3f& top, float width, float depth)
{
    constexpr float sunk = 0.002f;

    Level& level = in.GetLevel();
    if (level.IsFirst("LEDGE_RIM")) {
        writer::AddMaterial(level.File, "UNSEEN_RIM",
                            { .CollisionWord = SurfaceOf(FloorKind::Plain), .Flags = static_cast<uint32_t>(MaterialFlag::NotDrawn) });
        writer::AddMaterialAnim(level.File, "LEDGE_RIM", { .Material = "UNSEEN_RIM" });
    }
    // Only the edges of a patch can be held. This one lies under the top.
    const std::string name = level.MakeName("LEDGE");
    writer::AddSurface(
        level.File, name,
        { .Place =
              [&](float column, float row) {
                  return Vec3f{ width * (column - 0.5f), -sunk, depth * (row - 0.5f) };
              },
          .Material = [](int, int) { return "LEDGE_RIM"; },
          .Walls    = {},
          .Ledges   = { { .Row = 0 }, { .Row = 1 }, { .Column = 0, .AlongRow = false }, { .Column = 1, .AlongRow = false } } });
    return in.Put(name, top);
}

Spot PutLedge(Spot in, const Vec3f& foot, const Vec3f& size, float heading, Shape shape)
{
    shape.Mesh.IsSolid = false;  // its core is, and lets the eye in
    const Spot crag    = PutCrag(in, foot, size, heading, shape, { 0, size.y, size.z / 2 });
    PutRim(crag, {}, size.x, size.z);
    return crag;
}

Spot PutIvyWall(Spot in, const Vec3f& foot, const Vec3f& size, float heading)
{
    constexpr float thickness = 0.004f, margin = 0.06f;  // at either end, where he would hang half beside it
    constexpr float grip = 0.25f, overHead = 0.3f;       // of the signs that name the button

    Level& level = in.GetLevel();
    if (level.IsFirst("IVY"))
        writer::AddMaterial(level.File, "IVY",
                            { .CollisionWord = SurfaceOf(FloorKind::Grass, GroundBehaviour::Climbable), .Diffuse = "LEAVES_PICTURE" });
    const Vec3f top{ 0, size.y, size.z / 2 }, corner{ size.x / 2 - margin, 0, -top.z - thickness }, down{ 0, -size.y - 0.1f, 0 };
    const Vec3f other{ -corner.x, 0, corner.z };
    Shape       shape = OfMasonry();
    Attach(shape, Shape().Use("IVY", 0.5f).Quad(other + down, other, corner, corner + down), {});
    const Spot crag = PutCrag(in, foot, size, heading, shape, top);
    for (float x = -corner.x + grip / 2; x < corner.x; x += grip)
        crag.Mark("POINT_CLIMB", Vec3f{ x, overHead, corner.z } - top);
    return crag;
}

Spot PutPerchPost(Spot in, const Vec3f& foot, float height, const std::string& restsWhile, bool mayBeTaken)
{
    constexpr float cap = 0.012f;

    Shape post;
    post.Use("TIMBER", 0.5f).Cylinder(0.04f, 0.034f, height - cap, 10);
    post.Use("PAINT").Tint({ 0.95f, 0.75f, 0.15f }, 1).At({ 0, height - cap, 0 }).Cylinder(0.044f, 0.04f, cap, 10);
    const Spot spot = BuildWithShadow(in, post, foot);
    const Spot top  = spot.Mark("POINT_JUMP", { 0, height, 0 });
    if (!restsWhile.empty())
        HideWhile(top, restsWhile);
    if (mayBeTaken)
        top.Define("TESTCOLLISIONS");
    return spot;
}

Spot PutSunflower(Spot in, const Vec3f& foot, const std::string& goneWhile)
{
    if (in.GetLevel().IsFirst("SUNFLOWER"))
        in.GetLevel().AddFigure("SUNFLOWER", MakeSunflower());
    const Spot spot   = in.Mark("SUNFLOWER_BED", foot);
    const Spot flower = spot.Put("SUNFLOWER", {}).Named("POINT_JUMP");
    if (!goneWhile.empty())
        HideWhile(flower, goneWhile);
    return spot;
}
