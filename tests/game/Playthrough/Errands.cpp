/*
 * Plays out for the pilot the chores that recur in walkthroughs, from awaiting missions and
 * checking guidance to smashing stashes, sliding and saving. Many of them wait for control before
 * or after they act, so that they can be called one after the other. The guidance forms a chain:
 * FollowNose walks the places that SniffOut answers, SniffOut begins with AskTheWay, and that ends
 * in ReadWhatToDo. On the peat slide, SlideAlong steers for one frame and hands the jumping to
 * JumpInTime. The state of levels, missions and saves is read from the game's own managers, not
 * kept here.
 */
#include "game/Playthrough/Errands.h"

#include "Flow/LevelAgent_G.h"
#include "Flow/ScriptManager_G.h"
#include "Guidance/Smell_G.h"
#include "Interface/InGamePlayer_G.h"
#include "Levels/Sheepwash/SheepwashPlan.h"
#include "Missions/MissionManager_G.h"
#include "Movement/CreaturesMove_G.h"
#include "Objects/IT_COLLECT_G.h"
#include "Progress/GameMgr_G.h"
#include "Progress/LevelData_G.h"
#include "Vocabulary/Texts.h"
#include "game/Pilot/Scenes.h"
#include "game/Pilot/Things.h"
#include "game/Playing.h"

namespace {

std::string Describe(const Vec3f& place)
{
    return std::to_string(place.x) + " " + std::to_string(place.y) + " " + std::to_string(place.z);
}

/// Seen from above.
bool IsNear(const Vec3f& place, const Vec3f& goal)
{
    // Height doesn't count: a mark 0.3 off in x and 0.3 in z is about 0.42 away and passes,
    // however high it hangs.
    constexpr float closeEnough = 0.45f;
    return (place - goal).GetNormXZ() < closeEnough;
}

// Goes depth first through everything below the node. A star out of the world is left out, but its
// children are still searched. Each place brings its own leading blank, so the result can be
// appended to a message, and it is empty if no star is left.
std::string ListStars(const Node_K& below)
{
    std::string places;
    for (const Node_K* node = below.FirstSon; node; node = node->NextBrother) {
        if (node->GetNameId() == K_NameCrc("IT_STAR") && !node->Flags.Has(NodeFlag::OutOfWorld))
            places += " (" + Describe(node->GetWorldPosition()) + ")";
        places += ListStars(*node);
    }
    return places;
}

}  // namespace

bool IsIn(std::string_view level)
{
    return ScriptMgr().CurrentLevel.Get() == ScriptMgr().FindLevelQuietly(level);
}

bool IsWon(const std::string& mission)
{
    return GetRecord(mission).IsWon();
}

void AwaitMission(Pilot& pilot, const std::string& mission)
{
    WaitForControl(pilot);
    pilot.Until("start " + mission, [&] { return FindMission(mission); });
    // The mission's start may take control away again, hence the second wait.
    WaitForControl(pilot);
}

void Watch(Pilot& pilot, const std::string& scene)
{
    constexpr float between = 3;

    WaitForScene(pilot, scene);
    for (char picture = 'a'; GetScene() && picture <= 'z'; ++picture) {
        // The picture falls in the middle of its three seconds: a scene of five seconds gives two,
        // at about 1.5 and 4.5. After 26 pictures the watching ends, even if the scene goes on.
        for (const bool isFirstHalf : { true, false }) {
            // The end is worked out once, when the lambda is made; worked out at each check, it
            // would run ahead of the clock.
            pilot.Until("watch " + scene, [&, end = pilot.GetTime() + between / 2] { return !GetScene() || pilot.GetTime() > end; });
            if (isFirstHalf && GetScene())
                pilot.TakePicture("scene-" + scene + "-" + picture);
        }
    }
}

void WatchWhatFollows(Pilot& pilot, const std::string& scene)
{
    constexpr float beat = 0.2f;

    pilot.GetPad().Rest();
    // A is down for the first 0.1 of every 0.2 seconds, and only while a dialog listens, so that
    // each dialog gets a fresh press. This ends at whatever scene comes first; Watch then waits
    // for the one that was named.
    pilot.Until("come to the scene " + scene, GetScene, 15,
                [&] { pilot.GetPad().Hold(Key::A, IsDialogListening() && std::fmod(pilot.GetTime(), beat) < beat / 2); });
    // The last step may have left A held, which must not reach into the scene.
    pilot.GetPad().Rest();
    Watch(pilot, scene);
    WaitForControl(pilot);
}

void AskTheWay(Pilot& pilot, const Goal& goal, const std::string& task)
{
    WaitForControl(pilot);
    const std::optional<Vec3f> mark = Smell_G::FindTarget();
    EXPECT_TRUE(InGamePlayer_G::OfFirstPlayer()->Radar.IsOpen()) << "on the way to " << task;
    // No mark at all fails here as well, and is reported as "nothing". Both are expectations, so
    // he still goes on to read the task.
    EXPECT_TRUE(mark && IsNear(*mark, pilot.Locate(goal)))
        << "For " << task << " at " << Describe(pilot.Locate(goal)) << " the radar leads to " << (mark ? Describe(*mark) : "nothing");
    ReadWhatToDo(pilot, task);
}

void ReadWhatToDo(Pilot& pilot, const std::string& task)
{
    // Back opens the dialog and also closes it, so the two presses must stay paired.
    pilot.Press(Key::Back);
    WaitForDialog(pilot, "INFOS");
    EXPECT_THAT(ReadDialog(), testing::HasSubstr(task));
    pilot.TakePicture("task-" + task);
    pilot.Press(Key::Back);
    WaitForControl(pilot);
}

std::vector<Goal> SniffOut(Pilot& pilot, const Goal& goal, const std::string& task)
{
    constexpr float stride = 0.4f;

    AskTheWay(pilot, goal, task);
    pilot.Hold(Key::Search);
    pilot.WaitFor(State::SmelloSearch, 2);
    pilot.Wait(0.3f);
    pilot.Release(Key::Search);

    const SmellTrail& trail = ScriptMgr().Smells->GetTrail();
    // Without a length there is no end to compare with the goal, and nothing to walk along.
    if (trail.GetLength() == 0)
        pilot.GiveUp("smell anything");
    EXPECT_TRUE(IsNear(trail.GetPoint(1), pilot.Locate(goal))) << "For " << task << " the trail ends at " << Describe(trail.GetPoint(1));
    std::vector<Goal> places;
    // GetPoint takes a share of the trail from 0 to 1, so the distance is divided by the length. A
    // trail of length 1 gives places at 0.4 and 0.8, and then its end, which is added separately
    // because the strides seldom hit it.
    for (float along = stride; along < trail.GetLength(); along += stride)
        places.push_back(trail.GetPoint(along / trail.GetLength()));
    places.push_back(trail.GetPoint(1));
    return places;
}

void FollowNose(Pilot& pilot, const Goal& goal, const std::string& task)
{
    constexpr float near = 0.7f;

    // The goal is located anew at each check, so one that moves is still met.
    Follow(pilot, SniffOut(pilot, goal, task), [&] { return Vec3f::Distance(pilot.GetPosition(), pilot.Locate(goal)) < near; });
}

void Hop(Pilot& pilot, const Goal& from, std::initializer_list<Goal> tops)
{
    Follow(pilot, { from });
    pilot.Wait(0.4f);
    for (const Goal& top : tops) {
        pilot.DoubleJumpTo(top);
        // The walk after the landing brings him to the top itself, from where the next jump
        // starts.
        pilot.WalkTo(top);
    }
}

void Smash(Pilot& pilot, const Stash& stash)
{
    // Shut means that an uncollected star near the stash is still out of the world. The reach is
    // the star's offset and a little more: an offset of length 1 allows 1.1.
    const auto isShut = [&] {
        return std::ranges::any_of(IT_COLLECT_G::GetAll(), [&](const IT_COLLECT_G* item) {
            const Node_K& star = *item->GetNode().Get();
            return !item->IsCollected() && star.Flags.Has(NodeFlag::OutOfWorld)
                && Vec3f::Distance(star.GetWorldPosition(), stash.Place) < stash.Star.GetNorm() + 0.1f;
        });
    };
    // He comes from the side where the star will land, twice as far out, strikes close to the
    // stash, and at last walks to the landing place.
    Follow(pilot, { stash.Place + stash.Star * 2 });
    for (int strokes = 0; strokes < 3 && (strokes == 0 || isShut()); ++strokes) {  // one may miss
        Punch(pilot, stash.Place + stash.Star * 0.2f);
        pilot.Wait(1.5f);
    }
    Follow(pilot, { stash.Place + stash.Star });
}

void TakeLastStar(Pilot& pilot, std::vector<Goal> way)
{
    constexpr char hunt[] = "MISSION_COLLECT1";

    Follow(pilot, std::move(way), [&] { return IsWon(hunt); });
    // The win may be noted a little after the last star is taken.
    pilot.Wait(1);
    if (!IsWon(hunt))
        pilot.GiveUp("reach the stars at" + ListStars(*pilot.Find(hunt)));
}

void SlideAlong(Pilot& pilot, Vec3f (*way)(float z))
{
    constexpr float lookAhead = 0.7f, firmly = 6;

    const Vec3f place = pilot.GetPosition(), ahead = pilot.GetMover().GetForwardXZ(), left = K_UpAxis.Cross(ahead);
    // Aims at the point of the way 0.7 further down and turns its sideways offset into a share of
    // the stick: 0.1 to the left gives 0.6, and from about 0.17 on the clamp holds it at 1. So the
    // sideways part can't outweigh the forward one.
    pilot.Steer(ahead + left * K_Clamp(firmly * (way(sheepwash::GoDown(way, place.z, lookAhead)) - place).DotProduct(left), -1, 1));
    JumpInTime(pilot);
}

void JumpInTime(Pilot& pilot)
{
    using namespace sheepwash;
    constexpr float takeOff = 0.7f, rhythm = 0.2f;

    const Vec3f place  = pilot.GetPosition();
    // Downhill is towards greater z: he takes off within the last 0.7 before the lip, and only if
    // he is near the leaping line.
    const bool  leaps  = std::abs(OnLeap(place.z).x - place.x) < SlideWidth / 2 && place.z > LeapLip - takeOff && place.z < LeapLip;
    const bool  isHeld = std::ranges::any_of(SlideSteps, [&](const SlideStep& step) {
        return std::abs(OnSlide(step.Z).x - place.x) < SlideWidth && place.z < step.Z && place.z > GoDown(OnSlide, step.Z, -takeOff);
    });
    // Held for half of each 0.2 seconds, so that new presses keep coming while he is in reach of a
    // jump.
    pilot.GetPad().Hold(Key::Jump, (leaps || isHeld) && std::fmod(pilot.GetTime(), rhythm) < rhythm / 2);
}

Vec3f OnBoldWay(float z)
{
    using namespace sheepwash;
    constexpr float past = 0.5f;

    // Both ends are exclusive; above and below that stretch this way is the usual one. It depends
    // on z alone, so SlideAlong can ask it about any point ahead.
    return z > SteeredBogs[0].Z + past && z < SlideRests[RestAtBranches] ? OnLeap(z) : OnSlideWay(z);
}

void SaveAt(Pilot& pilot, const Vec3f& lantern)
{
    pilot.WalkTo(lantern);
    WaitForDialog(pilot, "SAVE");
    Choose(pilot, "Yes");
    WaitForControl(pilot);
}

void SaveAndGoOn(Pilot& pilot)
{
    constexpr float patience = 60;  // the hero may go elsewhere first, and watch a scene then

    const bool hasSlot = ScriptMgr().GameMgr->GetCurrentSaveSlot().has_value();
    AnswerDialog(pilot, TextId::MissionWon, hasSlot ? TextId::SaveAndContinue : TextId::Continue, patience);
    WaitForControl(pilot, patience);
}

void GoOnWith(Pilot& pilot, const SaveImage& saved)
{
    LevelAgent_G& levels = *ScriptMgr().LevelAgent.Get();
    // The running missions go before the image is restored, and the level's index is read after
    // it, so that the level played is the saved one.
    MissionManager_G::Get().RemoveAllMissions(true, false);
    ASSERT_TRUE(ScriptMgr().GameMgr->RestoreImage(saved));
    levels.PlacePlayer = true;
    levels.PlayLevelByIndex(ScriptMgr().GameMgr->Play.LevelIndex);
    pilot.Wait(0.5f);
}

void SkipTo(Pilot& pilot, const Vec3f& place, const std::vector<const char*>& won)
{
    WaitForControl(pilot, 60);
    for (const char* const mission : won) {
        // A running mission is won through the manager; the mark below also covers those that
        // never started. Unlocks are updated after each, so the order of the list counts.
        if (FindMission(mission))
            MissionManager_G::Get().WinMission(&GetRecord(mission));
        GetRecord(mission).SetWon(true);
        ScriptMgr().UpdateUnlocks();
        WaitForControl(pilot);
    }
    // Comes last, when what the won missions set off is over.
    pilot.GetMover().TeleportOriented(place, {});
    WaitForControl(pilot);
}
