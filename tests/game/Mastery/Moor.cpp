/*
 * Builds the tasks of the slide and of the two rides on the water. The rides share one paddler,
 * which follows the beck's line by the distance along it and takes its sideways course from a
 * function, so that careful and daring runs differ in that function; the dream's daring run also
 * lays jumps over it. The slides hand each step to SlideAlong with one of two ways. Both slide
 * tasks play the same mission, once as new and once as already won.
 */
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

/// Downstream, so far to the left of the beck's middle at each place, with four strokes a second.
Task::Skill PaddleDown(const Valley& beck, const std::function<float(float along)>& left)
{
    // The skill keeps its own copy of the line and the course, and remembers how far along it is
    // from step to step.
    return [line = beck.GetLine(), left, along = 0.0f](Pilot& pilot) mutable {
        constexpr float ahead = 0.9f, step = 0.05f, strokes = 4, lost = 2;  // the last: he was put back

        if (!pilot.HasHero())
            return pilot.GetPad().Rest();
        // More than 2 away from the remembered point means that he was put back, so the search
        // starts again from the top.
        if (Vec3f::Distance(line.At(along), pilot.GetPosition()) > lost)
            along = 0;
        // Goes on by 0.05 as long as the next point is nearer to him, and stops at the first that
        // isn't. It never goes back, and a later bend that passes close by isn't mistaken for his
        // place.
        while (along < line.GetLength()
               && Vec3f::Distance(line.At(along + step), pilot.GetPosition()) < Vec3f::Distance(line.At(along), pilot.GetPosition()))
            along += step;
        // The sideways course is taken for the place 0.9 ahead, where he is steered to, not for
        // where he is.
        pilot.SteerTo(line.At(along + ahead, left(along + ahead)));
        // Four strokes a second: 0.125 seconds down, then 0.125 up.
        pilot.GetPad().Hold(Key::Context, std::fmod(strokes * pilot.GetTime(), 1) < 0.5f);
    };
}

/// Winding from sheep to sheep: each that is counted pushes him on.
float GetWayPastSheep(float along)
{
    constexpr float near = 0.8f;  // of the way from the beck's middle to a sheep

    // Relies on DreamSheep being in order of x, for the first one found must be the next one
    // downstream.
    const auto sheep = std::ranges::find_if(DreamSheep, [&](const Vec2f& each) { return each.x > along; });
    // Past the last sheep he keeps to the middle.
    if (sheep == std::end(DreamSheep))
        return 0;
    // Before the first sheep there is none to come from, so he starts out at that one's own side.
    const Vec2f from = sheep == std::begin(DreamSheep) ? Vec2f{ 0, sheep->y } : *std::prev(sheep);
    // Between sheep at 0.5 and -0.5 his course swings from 0.4 to -0.4.
    return near * std::lerp(from.y, sheep->y, Smooth(from.x, sheep->x, along));
}

/// The same, and off the rims of the holes.
Task::Skill LeapDown(const Task::Skill& paddle)
{
    return [paddle, line = DreamBeck.GetLine()](Pilot& pilot) {
        constexpr float near = 0.25f, aside = 0.3f;

        // Paddling first, as it sets the steering and the strokes; the jump is then added to them.
        paddle(pilot);
        pilot.GetPad().Hold(Key::Jump, pilot.HasHero() && std::ranges::any_of(DreamLeaps, [&](const DreamHole& hole) {
                                           // He jumps within 0.25 of a point at the hole's near
                                           // end, 0.3 to the side that the hole's Side gives.
                                           return Vec3f::Distance(line.At(hole.From, aside * hole.Side), pilot.GetPosition()) < near;
                                       }));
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
                     // Unlike in FirstSlide, the slide itself is among the missions won.
                     SkipTo(pilot, { 0, Tops, WallZ }, { "MISSION_GOTO1", Slide });
                     BeginMission(pilot, Slide);
                     // Walks to the timer until it is out of the world, so the skill takes over
                     // only after that.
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
             .Learn = [] { return PaddleDown(Beck, [](float along) { return GetRaftWay(along, false); }); },
             .Dare = [] { return PaddleDown(Beck, [](float along) { return GetRaftWay(along, true); }); } };
}

Task Dream()
{
    // No mission is begun by hand: after the wait for control the skill takes over at once.
    return { .Name    = "Dream",
             .Mission = "MISSION_DREAM1",
             .Play    = "PlayLevel DREAM P_PAKO",
             .Begin   = [](Pilot& pilot) { WaitForControl(pilot, 60); },
             .Learn = [] { return PaddleDown(DreamBeck, GetCalmDreamWay); },
             .Dare = [] { return LeapDown(PaddleDown(DreamBeck, GetWayPastSheep)); },
             .Patience = 120 };
}
