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

Spot PutAnswering(Spot in, const std::string& name, const Shape& shape, const Vec3f& place, float heading, const Answer& answer,
                  Traits traits)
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
        figure.Animations[Anim::Default]       = MakeWobble(0);
        figure.Animations[Anim::GangAgitated0] = MakeWobble(answer.Wobble);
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
    return PutAnswering(in, name, shape, place, heading, answer, { .Boxes = boxes });
}

Spot PutStruck(Spot in, const std::string& name, const Vec3f& place, const Vec3f& size, const Answer& answer)
{
    constexpr float speck = 0.001f;

    const Vec3f half{ size.x / 2, 0, size.z / 2 };
    return PutAnswering(in, name, Shape().Use("PAINT").Ball({}, { speck, speck, speck }, 3), place, 0, answer,
                        { .Room = { -half, half + K_UpAxis * size.y }, .CastsShadow = false });
}
