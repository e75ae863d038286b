#include "game/Mastery/Tasks.h"

#include "Craft/Noise.h"
#include "Levels/Sheepwash/DreamPlan.h"
#include "Levels/Sheepwash/SheepwashPlan.h"
#include "Scene/Node_K.h"
#include "game/Pilot/Missions.h"
#include "game/Playthrough/Errands.h"

using namespace sheepwash;

namespace {

constexpr char Slide[] = "MISSION_GLISSADE1";

/// Downstream in the middle of the beck, with four strokes a second.
Task::Skill PaddleDown(const Valley& beck)
{
    return [&beck](Pilot& pilot) {
        constexpr float lookAhead = 1, strokes = 4;

        if (!pilot.HasHero())
            return pilot.GetPad().Rest();
        const float x = pilot.GetPosition().x + lookAhead;
        pilot.SteerTo(Vec3f{ x, 0, beck.MiddleAt(x) });
        pilot.GetPad().Hold(Key::Context, std::fmod(strokes * pilot.GetTime(), 1) < 0.5f);
    };
}

/// The same, winding from sheep to sheep: each that is counted pushes him on.
Task::Skill CountSheep()
{
    return [paddle = PaddleDown(DreamBeck), line = DreamBeck.GetLine(), along = 0.0f](Pilot& pilot) mutable {
        constexpr float ahead = 0.9f, step = 0.05f, near = 0.5f;  // the last: of the way from the beck's middle to a sheep

        paddle(pilot);
        while (along < line.GetLength()
               && Vec3f::Distance(line.At(along + step), pilot.GetPosition()) < Vec3f::Distance(line.At(along), pilot.GetPosition()))
            along += step;
        const float next  = along + ahead;
        const auto  sheep = std::ranges::find_if(DreamSheep, [&](const Vec2f& each) { return each.x > next; });
        if (sheep == std::end(DreamSheep))
            return;
        const Vec2f from = sheep == std::begin(DreamSheep) ? Vec2f{ 0, sheep->y } : *std::prev(sheep);
        pilot.SteerTo(line.At(next, near * std::lerp(from.y, sheep->y, Smooth(from.x, sheep->x, next))));
    };
}

/// Where the wisp flies.
void SlideAfterWisp(Pilot& pilot)
{
    SlideAlong(pilot, OnSlideWay);
}

void SlideBoldly(Pilot& pilot)
{
    SlideAlong(pilot, OnBoldWay);
}

}  // namespace

/// It has no clock yet.
Task FirstSlide()
{
    return { .Name    = "FirstSlide",
             .Mission = Slide,
             .Play    = "PlayLevel SW P_PAKO",
             .Begin =
                 [](Pilot& pilot) {
                     SkipTo(pilot, { 0, Tops, WallZ }, { "MISSION_GOTO1" });
                     BeginMission(pilot, Slide);
                 },
             .Learn = [] { return SlideAfterWisp; },
             .Dare = [] { return SlideBoldly; } };
}

/// Against the clock, which lies there for who has won before.
Task PeatSlide()
{
    return { .Name    = "PeatSlide",
             .Mission = Slide,
             .Play    = "PlayLevel SW P_PAKO",
             .Begin =
                 [](Pilot& pilot) {
                     SkipTo(pilot, { 0, Tops, WallZ }, { "MISSION_GOTO1", Slide });
                     BeginMission(pilot, Slide);
                     Follow(pilot, { "IT_TIMER" }, [&] { return pilot.Find("IT_TIMER")->Flags.Has(NodeFlag::OutOfWorld); });
                 },
             .Learn = [] { return SlideAfterWisp; },
             .Dare = [] { return SlideBoldly; } };
}

Task Raft()
{
    static constexpr char ride[] = "MISSION_RAFT1";

    return { .Name    = "Raft",
             .Mission = ride,
             .Play    = "PlayLevel SW P_PAKO",
             .Begin =
                 [](Pilot& pilot) {
                     SkipTo(pilot, BeckGate - K_ForwardAxis * 0.5f, { "MISSION_GOTO1", "MISSION_GLISSADE1", "MISSION_COLLECTTRIGGER1" });
                     BeginMission(pilot, ride);
                 },
             .Learn = [] { return PaddleDown(Beck); } };
}

Task Dream()
{
    return { .Name    = "Dream",
             .Mission = "MISSION_DREAM1",
             .Play    = "PlayLevel DREAM P_PAKO",
             .Begin   = [](Pilot& pilot) { WaitForControl(pilot, 60); },
             .Learn = [] { return PaddleDown(DreamBeck); },
             .Dare     = CountSheep,
             .Patience = 120 };
}
