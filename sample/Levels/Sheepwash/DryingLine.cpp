// The shepherd has washed his flock, and hung it out to dry. One of them swings across the rope between the first two tors.

#include "Levels/Sheepwash/Sheepwash.h"

#include "Collision/SurfaceFlag.h"
#include "Craft/Bearings.h"
#include "Craft/Repertoire.h"
#include "Craft/Scenery.h"
#include "Craft/Synth.h"
#include "Levels/Sheepwash/Moorland.h"
#include "Levels/Sheepwash/SheepwashPlan.h"

namespace sheepwash {
namespace {

constexpr float TorTop = Tops + TorHeight;
constexpr float Aside = 0.52f, Height = 1.5f;  ///< of the line, from the rope and from the tors

constexpr Vec3f Hook{ TorsX + Aside, TorTop + Height, -6.95f };

/// Below its pegs. It looks at who comes along the rope.
Shape MakeHungSheep(float cord)
{
    constexpr Vec3f dark{ 0.13f, 0.12f, 0.14f }, peg{ 0.85f, 0.6f, 0.3f }, white{ 1, 1, 0.95f };
    constexpr float back = 0.15f, pegs = 0.09f, half = 0.2f;

    Shape       sheep  = MakeFleece();
    const Vec3f middle = K_UpAxis * -(cord + back);
    for (writer::MeshVertex& vertex : sheep.Mesh.Vertices)
        vertex.Position = Vec3f{ vertex.Position.x, vertex.Position.y, -vertex.Position.z } + middle;
    for (const float end : { -pegs, pegs }) {
        sheep.At({}).Use("PAINT").Tint({ 0.7f, 0.6f, 0.42f }, 1).Beam({}, { 0, -cord, end }, 0.006f);
        sheep.Tint(peg, 1).Box({ -0.02f, -cord - 0.04f, end - 0.014f }, { 0.02f, 0.05f - cord, end + 0.014f });
    }
    sheep.At(middle, K_Pi).Tint(dark, 1).Ball({ 0, 0.05f, 0.27f }, { 0.06f, 0.065f, 0.09f });
    for (const float side : { -1.0f, 1.0f }) {
        sheep.Tint(dark, 1).Ball({ side * 0.1f, 0.07f, 0.22f }, { 0.05f, 0.016f, 0.024f }, 6);
        for (const float end : { -1.0f, 1.0f })
            sheep.Beam({ side * 0.07f, -0.1f, end * 0.1f }, { side * 0.09f, -0.27f, end * 0.12f }, 0.016f);
        sheep.Tint(white, 1).Ball({ side * 0.035f, 0.085f, 0.335f }, { 0.022f, 0.024f, 0.014f }, 8);
        sheep.Tint(dark, 1).Ball({ side * 0.033f, 0.082f, 0.347f }, { 0.009f, 0.011f, 0.006f }, 6);
    }
    sheep.At({});
    sheep.Mesh.IsSolid = false;
    sheep.Mesh.Boxes   = { { { middle - Vec3f{ half, half, 0.3f }, middle + Vec3f{ half, half, 0.3f } }, SurfaceFlag::Swings } };
    return sheep;
}

/// From tor to tor.
Shape MakeLine()
{
    constexpr float post = 0.02f, over = 0.12f;
    constexpr Vec3f from{ Hook.x, TorTop, -7.92f }, to{ Hook.x, TorTop, -6 }, up{ 0, Height, 0 };

    Shape line;
    line.Use("TIMBER", 0.4f).Tint({ 0.45f, 0.36f, 0.26f }, 0.3f);
    for (const Vec3f& foot : { from, to })
        line.Beam(foot - K_UpAxis * 0.05f, foot + up + K_UpAxis * over, post);
    line.Beam(from + up - K_ForwardAxis * over, to + up + K_ForwardAxis * over, 0.8f * post);
    return Unsolid(line);
}

/// It props the rope up, just out of the sheep's reach: whoever waits between its red tips sees it swing past.
Shape MakeFork(float height)
{
    constexpr float thick = 0.018f, wide = 0.085f, deep = 0.16f;
    constexpr Vec3f tip{ 0.028f, 0.034f, 0.028f };

    Shape fork;
    fork.Use("TIMBER", 0.4f).Tint({ 0.45f, 0.36f, 0.26f }, 0.3f).Beam({ 0, -0.1f, 0 }, { 0, height - deep, 0 }, thick);
    for (const float side : { -wide, wide }) {
        const Vec3f top{ side, height, 0 };
        fork.Use("TIMBER", 0.4f).Tint({ 0.45f, 0.36f, 0.26f }, 0.3f).Beam({ 0, height - deep, 0 }, top, thick);
        fork.Use("PAINT").Tint({ 0.85f, 0.1f, 0.07f }, 1).Ball(top, tip, 12);
    }
    return Unsolid(fork);
}

}  // namespace

void PutDryingLine(Level& level)
{
    constexpr float cord = 1.18f, reach = 0.45f;
    constexpr float period   = 5.6f;    // seconds: whoever sets out when it is farthest away gets past it
    constexpr float overRope = -0.34f;  // radians: where it hangs then, on average
    constexpr Vec3f sheep{ 0, -cord - 0.15f, 0 }, room{ 0.4f, 0.66f, 0.34f };

    constexpr float waitsAt = -7.5f, overTors = 0.15f;  // z of the fork, and how high it reaches

    level.Build(MakeLine());
    const Vec3f foot = GetLand().On(TorsX, waitsAt);
    level.Build(MakeFork(TorTop + overTors - foot.y), foot);
    writer::AddSound(level.File, "HUNG_SHEEP_BLEATS", Synth().Tone(0.7f, 400, 350, 0.4f, 0.9f).Once());
    writer::AddSound(level.File, "HUNG_SHEEP_LAUGHS",
                     Synth()
                         .Tone(0.16f, 470, 420, 0.5f, 0.9f)
                         .At(0.2f)
                         .Tone(0.16f, 470, 420, 0.5f, 0.9f)
                         .At(0.4f)
                         .Tone(0.6f, 480, 360, 0.5f, 0.9f)
                         .Once());
    writer::AnimFrame swing = Sway(K_ForwardAxis, reach, period);
    swing.Messages          = { SoundKey(0.2f * period, "HUNG_SHEEP_BLEATS") };
    const Spot hung         = level.Mark("DRYING_SHEEP", Hook);
    hung.Animate(swing);
    const Spot body = hung.Build(MakeHungSheep(cord));
    // It laughs so hard that it turns round.
    writer::AnimFrame laughs{ .Duration = 1.4f, .AutoStart = false, .PlaysOnce = true };
    laughs.Messages = { SoundKey(0.15f, "HUNG_SHEEP_LAUGHS") };
    for (int quarter = 0; quarter <= 4; ++quarter)
        laughs.Rotation.push_back({ 0.35f * static_cast<float>(quarter), TurnedTo(QuarterTurn * static_cast<float>(quarter)) });
    const Spot blow =
        hung.PutVolume({ .Boxes = { { {}, room / 2 } }, .Anims = { body.Animate(laughs) }, .Id = "ImpactVolumeAgent_G" }, sheep);
    blow.Named("SWINGING_SHEEP").Define("NRJLOST 0");
    // Back to the near end of the rope. It swings with the sheep: so it counts from where that is when it meets him.
    constexpr Vec3f landing{ TorsX, TorTop, -8.4f };
    blow.Mark("LANDING", Quat::SetAxisAngle(-overRope, K_ForwardAxis).RotateVec3(landing - Hook) - sheep);
}

}  // namespace sheepwash
