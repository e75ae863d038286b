#include "Pieces/KitchenMissions.h"

#include "Craft/Repertoire.h"
#include "Craft/Spray.h"
#include "Craft/Synth.h"
#include "Pieces/Ground.h"
#include "Pieces/Guidance.h"
#include "Pieces/Struck.h"
#include "Pieces/Waypoints.h"

namespace {

constexpr Vec3f BellHook{ 0, 0.34f, 0 };
constexpr float BellReach = 1.5f;  ///< across the passage: also who runs back to it, and sees it late, rings it
constexpr float BellDepth = 0.4f;  ///< along it: he is under the bell when it rings

Shape MakeBellPost()
{
    constexpr float arm   = 0.3f;  // beside who comes along the passage: else it would stand before him
    constexpr float thick = 0.02f;

    Shape post;
    post.Use("TIMBER", 0.3f)
        .Beam({ 0, 0, arm }, { 0, BellHook.y + 0.04f, arm }, 0.012f)
        .Beam({ 0, BellHook.y + 0.02f, arm }, { 0, BellHook.y + 0.02f, -0.02f }, 0.008f);
    post.Mesh.Boxes = { { { { -thick, 0, arm - thick }, { thick, BellHook.y, arm + thick } }, SurfaceOf(FloorKind::Wood), "BODY" } };
    return post;
}

/// Hangs from the origin, with its cord.
Shape MakeBell()
{
    Shape bell;
    bell.Use("METAL").Tint({ 1, 0.75f, 0.25f }, 0.8f).At({ 0, -0.08f, 0 }).Cylinder(0.052f, 0.036f, 0.02f).Cylinder(0.04f, 0.028f, 0.065f);
    bell.Ball({ 0, 0.065f, 0 }, { 0.028f, 0.026f, 0.028f }).Ball({ 0, -0.006f, 0 }, { 0.01f, 0.01f, 0.01f }, 6);
    bell.Use("PAINT").Tint({ 0.8f, 0.15f, 0.1f }, 1).Beam({}, { 0, -0.14f, 0 }, 0.003f);
    bell.Mesh.IsSolid = false;
    return bell;
}

/// Whoever runs under it for the lessons rings it, and sees it swing from side to side. It swings for so long that he sees it, too, who
/// comes back to it out of the dark.
void HangBell(Spot in, const Vec3f& foot, const Spot& lessons)
{
    constexpr float ringing = 4, stroke = 0.4f, reach = 0.7f;
    constexpr float glittering = 1.6f, below = -3;  // seconds, and where the glitter waits, out of sight

    Level& level = in.GetLevel();
    if (level.IsFirst("BELL_RINGS")) {
        const Spray glitter{ .Looks    = Spray::Look::Star,
                             .Color    = { 1, 0.85f, 0.35f },
                             .Count    = 40,
                             .Size     = 0.05f,
                             .Growth   = 0.2f,
                             .Speed    = 0.3f,
                             .Spread   = K_Pi,
                             .Lifetime = 0.7f };
        OfferEffect(level, "FX_BELL_STRUCK", { glitter.Steady(level) });
        Synth chime;
        for (int blow = 0; blow < 3; ++blow)
            chime.At(stroke * static_cast<float>(blow)).Bell(1.1f, PitchOf(81), 0.4f).Bell(0.7f, PitchOf(93), 0.15f);
        writer::AddSound(level.File, "BELL_RINGS", chime.Once());
    }

    writer::AnimFrame swinging{ .Duration = ringing, .AutoStart = false, .PlaysOnce = true };
    constexpr int     keys = 60;
    for (int key = 0; key <= keys; ++key) {
        const float share = static_cast<float>(key) / keys, time = ringing * share;
        swinging.Rotation.push_back({ time, Quat::SetAxisAngle(reach * (1 - share) * Wave(time / (2 * stroke)), K_SideAxis) });
    }
    swinging.Messages = { SoundKey(0.02f, "BELL_RINGS") };

    const Vec3f       bell = foot + BellHook - K_UpAxis * 0.06f, unseen = foot + K_UpAxis * below;
    writer::AnimFrame visit{ .Duration = ringing, .AutoStart = false, .PlaysOnce = true };
    constexpr float   moment = 0.01f;
    // Two keys before the leap and two behind it: its curve would swing far over one.
    visit.Position = { { 0, bell },
                       { glittering - moment, bell },
                       { glittering, bell },
                       { glittering + moment, unseen },
                       { glittering + 2 * moment, unseen },
                       { ringing, unseen } };

    PutStruck(in, "BELL_POST", MakeBellPost(), foot, 0,
              { Synth().Bell(1.1f, PitchOf(81), 0.4f).Bell(0.7f, PitchOf(93), 0.15f),
                { .Looks = Spray::Look::Star, .Color = { 1, 0.85f, 0.35f }, .Count = 8, .Size = 0.03f, .Growth = 0.2f },
                0.05f });
    // An event: it also counts who begins under the bell.
    ShowWhile(PutEvent(in, foot, { BellDepth, BellReach, BellReach }, 0,
                       { in.Build(MakeBell(), foot + BellHook).Animate(swinging), in.Put("FX_BELL_STRUCK", unseen).Animate(visit) })
                  .Define("ALWAYS_ACTIVE"),
              "M_RUNNING " + lessons->OwnName);
}

}  // namespace

Spot PutKitchenLessons(Spot in, const Vec3f& place, const Vec3f& bell, const std::vector<Spot>& steps, Terms terms)
{
    constexpr float beforeBell = 0.8f;  // to begin in, and then to come to it

    terms.AlsoAt.push_back({ bell - place, Vec3f{ 1, 1, 1 } * beforeBell });
    const Spot mission = PutMission(in, place, { MissionType::PreMorventiMaking, "", MissionText::Lessons, { "ICON_SOUP" } }, terms);
    PutLinks(mission, "DEF_MORVENTIMAKING", steps);
    mission.PutVolume("EndMissionVolumeAgent_G", bell - place, { BellDepth, BellReach, BellReach }).Named("BELL");
    HangBell(in, bell, mission);
    return mission;
}

Spot PutKitchenRush(Spot in, const Vec3f& place, const std::vector<std::string>& icons, const Terms& terms)
{
    MissionKind kind{ MissionType::CookingMorventi, "DONTASKFORSAVE", MissionText::Rush, { "ICON_CLOCK", "ICON_PLATE" } };
    kind.Icons.insert(kind.Icons.end(), icons.begin(), icons.end());
    return PutMission(in, place, kind, terms);
}

Spot PutKitchenTrial(Spot in, const Vec3f& place, const std::vector<Spot>& dishes, const Terms& terms)
{
    constexpr float time = 40;

    MissionKind kind{ MissionType::MorventiMaking, "DONTASKFORSAVE", MissionText::Trial, {}, { time } };
    for (const std::string dish : { "ICON_SOUP", "ICON_POTATOES", "ICON_CAKE", "ICON_PLATE" })
        kind.Icons.insert(kind.Icons.end(), { dish, dish + "_DONE" });
    const Spot mission = PutMission(in, place, kind, terms);
    PutLinks(mission, "DEFINITION_COOKING", dishes);
    return mission;
}
