#include "Levels/Yard/PondScene.h"

#include "Animation/MessageTrack.h"
#include "Craft/Puppet.h"
#include "Craft/Voice.h"
#include "Levels/Yard/YardPlan.h"
#include "Writer/Places.h"
#include "Writer/Rtc.h"
#include "Writer/Sound.h"

#include <cmath>

namespace {

constexpr float Duration = 10;                  // seconds, as all times here
constexpr float Leaves = 5.62f, Lands = 5.92f;  // the hop

/// From the seat over the stone to the water: so he looks.
Vec3f Ahead()
{
    return Vec3f{ PondStone.x - PondSeat.x, 0, PondStone.y - PondSeat.y }.Normalize();
}
Vec3f ToHisRight()
{
    return Ahead().Cross(K_UpAxis);
}
Vec3f SeatPlace()
{
    return OnGround(PondSeat.x, PondSeat.y);
}
Vec3f StoneTop()
{
    return OnGround(PondStone.x, PondStone.y) + Vec3f{ 0, PondStoneHeight, 0 };
}

// ---- What he does ------------------------------------------------------------------------------------------

Pose Sitting()
{
    Pose pose;
    pose.Hips     = { 0, -0.026f, -0.014f };
    pose.Pelvis   = { -0.30f, 0, 0 };
    pose.Chest    = { 0.42f, 0, 0 };
    pose.Head     = { 0.05f, 0, 0 };
    pose.RightArm = pose.LeftArm = { 0.55f, 0.10f, 0.55f };
    pose.RightFoot.Ball          = { -0.003f, 0, 0.008f };
    pose.LeftFoot.Ball           = { 0.003f, 0, 0.008f };
    pose.Tail                    = 0.35f;
    return pose;
}

/// Sits, and turns his head: up is below 0, to his left above.
Pose Looks(float pitch, float turn, float ears)
{
    Pose pose = Sitting();
    pose.Head = { pitch, turn, turn * 0.15f };
    pose.Chest += Vec3f{ pitch * 0.35f, turn * 0.2f, 0 };
    pose.Ears = ears;
    return pose;
}

Pose Crouching()
{
    Pose pose;
    pose.Hips     = { 0, -0.020f, -0.006f };
    pose.Body     = { 0.38f, 0, 0 };
    pose.Chest    = { 0.22f, 0, 0 };
    pose.Head     = { -0.45f, 0, 0 };
    pose.RightArm = pose.LeftArm = { -0.6f, 0.30f, 0.2f };
    pose.Ears                    = 0.50f;
    pose.Tail                    = 0.45f;
    return pose;
}

Pose Flying(float lean, float legsUp, float legsAhead)
{
    Pose pose;
    pose.InAir    = 1;
    pose.Body     = { lean, 0, 0 };
    pose.Head     = { -lean * 0.8f, 0, 0 };
    pose.RightArm = pose.LeftArm = { 0.7f, 0.8f, 0.3f };
    pose.RightFoot               = { { 0, legsUp, legsAhead }, 0.3f - legsAhead * 20, 0.1f };
    pose.LeftFoot                = { { 0, legsUp * 0.9f, legsAhead - 0.004f }, 0.35f - legsAhead * 20, 0.1f };
    pose.Ears                    = legsAhead > 0 ? -0.2f : 0.7f;
    pose.Tail                    = 0.2f;
    return pose;
}

Pose Standing(float pitch, float turn, float tilt, float ears)
{
    Pose pose;
    pose.Hips     = { 0, -0.003f, 0 };
    pose.Chest    = { 0.02f, turn * 0.35f, 0 };
    pose.Head     = { pitch, turn * 0.65f, tilt };
    pose.RightArm = pose.LeftArm = { 0.15f, 0.08f, 0.45f };
    pose.Ears                    = ears;
    pose.Tail                    = 0.1f;
    return pose;
}

PoseTrack Play()
{
    constexpr float camera = -0.62f;  // where the last one stands
    Pose            touch  = Flying(-0.05f, 0, 0);
    touch.InAir            = 0;
    touch.RightFoot = touch.LeftFoot = {};
    Pose deep                        = Crouching();
    deep.Ears                        = -0.35f;

    PoseTrack track;
    track.At(0, Looks(0.20f, 0.15f, 0.05f))
        .At(1.0f, Looks(0.22f, 0.25f, 0))
        .At(1.5f, Looks(0.15f, -0.30f, 0.05f))
        .At(2.5f, Looks(0.18f, -0.35f, 0));
    track.At(2.75f, Looks(0.05f, -0.30f, -0.25f))
        .At(3.3f, Looks(-0.62f, -0.22f, 0.10f))
        .At(4.0f, Looks(-0.66f, 0.20f, 0.05f))
        .At(4.6f, Looks(-0.60f, 0.25f, 0));
    track.At(4.95f, Looks(0.12f, 0, 0.05f)).At(5.35f, Crouching()).At(Leaves - 0.08f, Crouching());
    track.At(Leaves, Flying(0.30f, -0.014f, -0.022f))
        .At(Leaves + 0.13f, Flying(0.20f, 0.022f, 0))
        .At(Lands - 0.05f, Flying(-0.10f, -0.004f, 0.010f));
    track.At(Lands, touch).At(Lands + 0.10f, deep).At(Lands + 0.35f, Standing(-0.1f, 0, 0, 0.2f)).At(6.9f, Standing(0.08f, 0.2f, 0, 0));
    track.At(7.25f, Standing(-0.05f, camera, 0, 0.15f))
        .At(7.9f, Standing(-0.05f, camera, 0, 0))
        .At(8.05f, Standing(0.05f, camera, 0, 0.25f));
    track.At(8.2f, Standing(-0.20f, camera, 0.05f, -0.15f))
        .At(8.6f, Standing(-0.10f, camera, 0.22f, 0))
        .At(Duration, Standing(-0.08f, camera, 0.20f, 0.05f));
    return track;
}

/// A smooth bump around a moment.
float Bump(float middle, float halfWidth, float at)
{
    const float u = std::abs(at - middle) / halfWidth;
    return u < 1 ? 0.5f + 0.5f * std::cos(K_Pi * u) : 0;
}

writer::Animation Record(const writer::Skeleton& hero)
{
    return Puppet(hero).Record(Duration, false, [track = Play()](float time) {
        Pose        pose   = track.Evaluate(time);
        const float breath = std::sin(2 * K_Pi * time / 1.9f) * (1 - pose.InAir);
        pose.Chest.x -= 0.030f * breath;
        pose.Head.x += 0.022f * breath;
        pose.TailSide += 0.25f * std::sin(time * 1.3f);
        for (const float blink : { 0.8f, 2.7f, 4.8f, 6.1f, 7.1f, 8.75f, 9.0f })
            pose.Blink += Bump(blink, 0.09f, time);
        return pose;
    });
}

/// Where he is: between the two places he flies as a stone would.
writer::Curve<Vec3f> Move()
{
    constexpr float      fall = 9.8f / 2;
    const Vec3f          from = SeatPlace(), to = StoneTop();
    const float          flight = Lands - Leaves;
    writer::Curve<Vec3f> way{ { 0, from }, { Leaves - 1 / 60.0f, from } };
    for (int i = 0; i <= 7; ++i) {
        const float t = flight * static_cast<float>(i) / 7;
        way.push_back({ Leaves + t, Vec3f::Lerp(from, to, t / flight) + Vec3f{ 0, fall * t * (flight - t), 0 } });
    }
    way.push_back({ Lands + 1 / 60.0f, to });
    way.push_back({ Duration, to });
    return way;
}

// ---- Who watches -------------------------------------------------------------------------------------------

struct Shot {
    std::string Name;
    float       Begin, End;
    Vec3f       FromPlace, ToPlace;
    Vec3f       FromAim, ToAim;
    float       FieldOfView;
};

/// A camera, and the point that it looks at.
void AddShot(writer::BigFile& file, writer::Rtc& scene, const Shot& shot)
{
    const std::string lens = shot.Name + "_LENS", aim = shot.Name + "_AIM";
    writer::AddNodes(file, { .Name = aim });
    writer::AddNodes(file, { .Name = shot.Name, .Object = lens });
    writer::AddCamera(file, lens, { .FieldOfView = shot.FieldOfView, .Target = aim });
    scene.Cast.push_back({ .Name = aim, .Node = aim, .Position = { { shot.Begin, shot.FromAim }, { shot.End, shot.ToAim } } });
    scene.Cast.push_back({ .Name        = shot.Name,
                           .Node        = shot.Name,
                           .Position    = { { shot.Begin, shot.FromPlace }, { shot.End, shot.ToPlace } },
                           .IsCamera    = true,
                           .FieldOfView = { { 0, shot.FieldOfView } } });
    scene.Messages.push_back({ shot.Begin, MsgCamera, 0u, 0, 0, shot.Name });
}

}  // namespace

bool WritePondScene(const std::string& folder, const writer::Skeleton& hero)
{
    constexpr uint32_t heardWhereItIs = 3;
    constexpr uint32_t quick = 12, bands = 20 << 16 | 11 << 8 | 11;  // frames, and percent of the picture
    constexpr float    first = 1 / 60.0f;

    writer::BigFile file;
    file.Packed = true;
    writer::AddAnimation(file, "POND_SCENE_HERO", Record(hero));
    writer::AddSound(file, "POND_SCENE_BIRD", MakeBirdCall());
    writer::AddSound(file, "POND_SCENE_LANDING", MakeSoftLanding());
    writer::AddSound(file, "POND_SCENE_SQUEAK", MakeSqueak());

    const Vec3f ahead = Ahead(), right = ToHisRight(), up = K_UpAxis, seat = SeatPlace(), stone = StoneTop();
    const Quat  heading = Quat::SetAxisAngle(std::atan2(ahead.x, ahead.z), K_UpAxis);
    writer::Rtc scene;
    scene.Duration = Duration;
    scene.Cast.push_back({ .Name     = "HERO",
                           .Node     = "HERO",
                           .Parent   = "SUB_ROOT",
                           .Anim     = "POND_SCENE_HERO",
                           .Position = Move(),
                           .Rotation = { { 0, heading }, { Duration, heading } },
                           .Messages = { { 2.6f, MsgStartSound, "POND_SCENE_BIRD", 0, 0.7f },
                                         { Lands, MsgStartSound, "POND_SCENE_LANDING", heardWhereItIs, 1 },
                                         { 8.05f, MsgStartSound, "POND_SCENE_SQUEAK", heardWhereItIs, 1 } } });

    scene.Messages = { { first, MsgOpenBands, bands }, { Duration - 0.4f, MsgCloseBands, quick } };
    AddShot(file, scene,
            { "POND_SCENE_OVER_WATER", first, 3.1f, seat + ahead * 1.45f + right * 1.75f + up * 0.34f,
              seat + ahead * 0.95f + right * 1.25f + up * 0.22f, seat + ahead * 0.15f + up * 0.16f, seat + ahead * 0.08f + up * 0.13f,
              0.50f });
    AddShot(file, scene,
            { "POND_SCENE_BESIDE", 3.1f, 6.7f, seat + ahead * 0.30f + right * 0.85f + up * 0.15f,
              seat + ahead * 0.45f + right * 0.95f + up * 0.19f, seat + ahead * 0.10f + up * 0.14f, stone - ahead * 0.10f + up * 0.09f,
              0.68f });
    AddShot(file, scene,
            { "POND_SCENE_FACE", 6.7f, Duration, stone + ahead * 0.62f + right * 0.44f + up * 0.14f,
              stone + ahead * 0.42f + right * 0.30f + up * 0.15f, stone + up * 0.11f, stone + up * 0.125f, 0.55f });
    writer::AddRtc(file, "DB:>POND_RTC.TRTC", scene);
    return file.Save(folder + "/WORLD/POND.DPC");
}
