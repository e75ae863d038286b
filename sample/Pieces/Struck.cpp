#include "Pieces/Struck.h"

#include "Craft/Repertoire.h"
#include "Craft/Rig.h"
#include "Pieces/Ground.h"
#include "Vocabulary/Anims.h"
#include "Vocabulary/Sounds.h"

namespace {

writer::Animation MakeWobble(float reach)
{
    constexpr float time = 0.8f, turns = 4;

    writer::Animation wobble = BoneKeys::Record(time, 24, [&](BoneKeys& keys, float phase) {
        const float fades = reach * (1 - phase) * (1 - phase);
        keys.Tilt("TREE", { fades * Wave(turns * phase), 0, 0.6f * fades * Wave(turns * phase + 0.2f) });
    });
    wobble.Loops             = false;
    return wobble;
}

/// So high above the foot he is hidden. In between he looks to both sides.
writer::Animation MakePeep(float hidden, float rise)
{
    constexpr float time = 2.2f, turn = 1;

    writer::Animation peep = BoneKeys::Record(time, 44, [&](BoneKeys& keys, float phase) {
        const float out = Ease(0.06f, 0.16f, phase) - Ease(0.84f, 0.94f, phase);
        keys.Place("TREE", K_UpAxis * (hidden + rise * out));
        keys.Tilt("TREE", { 0, K_Pi + turn * out * Wave(1.5f * phase), 0 });  // towards the room
    });
    peep.Loops             = false;
    return peep;
}

/// On its foot.
writer::Bounds StandingBox(const Vec3f& size)
{
    const Vec3f half{ size.x / 2, 0, size.z / 2 };
    return { -half, half + K_UpAxis * size.y };
}

struct Motions {
    writer::Animation Rests, Struck;
};

Spot PutAnswering(Spot in, const std::string& name, const Shape& shape, const Vec3f& place, float heading, const Answer& answer,
                  const Motions& motions, Traits traits)
{
    if (Level& level = in.GetLevel(); level.IsFirst(name)) {
        const std::string effect = "FX_" + name;
        OfferEffect(level, effect, { answer.Loses.Burst(level) });
        traits.Defines = "STIRRED_FX " + effect;
        traits.Sounds  = { { Sound::Cry, answer.Sound.Once() } };

        Figure figure;
        figure.Skeleton.Bones   = { { "SOL", "", {} }, { "TREE", "SOL", {} } };
        figure.Skeleton.Spheres = { { "ALL", "SOL", { 0, 0.1f, 0, 0.3f }, 0 } };
        figure.AddRigid(shape, "TREE");
        figure.Animations[Anim::Default]       = motions.Rests;
        figure.Animations[Anim::GangAgitated0] = motions.Struck;
        level.AddFigure(name, figure, traits);
    }
    return in.Put(name, place, heading);
}

}  // namespace

Spot PutStruck(Spot in, const std::string& name, const Shape& shape, const Vec3f& place, float heading, const Answer& answer)
{
    std::vector<writer::Lod::Box> boxes = shape.Mesh.Boxes;
    if (boxes.empty())
        boxes = { { shape.Mesh.GetBounds(), SurfaceOf(FloorKind::Wood), "BODY" } };
    return PutAnswering(in, name, shape, place, heading, answer, { MakeWobble(0), MakeWobble(answer.Wobble) }, { .Boxes = boxes });
}

Spot PutStruck(Spot in, const std::string& name, const Vec3f& place, const Vec3f& size, const Answer& answer)
{
    constexpr float speck = 0.001f;

    return PutAnswering(in, name, Shape().Use("PAINT").Ball({}, { speck, speck, speck }, 3), place, 0, answer,
                        { MakeWobble(0), MakeWobble(answer.Wobble) }, { .Room = StandingBox(size), .CastsShadow = false });
}

Spot PutLodger(Spot in, const std::string& name, const Shape& who, const Vec3f& place, const Vec3f& size, const Answer& answer)
{
    constexpr float body = 0.1f;

    const float hidden = size.y - 2 * body;
    return PutAnswering(in, name, who, place, 0, answer, { MakePeep(hidden, 0), MakePeep(hidden, 2 * body) },
                        { .Room = StandingBox(size), .CastsShadow = false });
}
