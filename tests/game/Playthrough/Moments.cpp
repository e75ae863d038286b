/*
 * Plays the whole story once with a pilot that takes save images on the way, then loads each image
 * again and checks that the level still looks as it did. A Moment keeps the image together with a
 * snapshot of the scene and the tallies of the running tasks, all taken in one frame. The snapshot
 * walks the node tree and leaves out whatever ComesBack names; by the next frame it is pruned of
 * what has moved since. After loading, three ways of rebuilding the level take turns. A thing
 * passes when it matches its own moment or any later one.
 */
#include "game/Playthrough/Walkthrough.h"

#include "Agents/ParticlesAgent_K.h"
#include "Animation/AnimFrame_K.h"
#include "Creatures/Creatures_G.h"
#include "Creatures/Groups/GroupAgent_G.h"
#include "Flow/Calm.h"
#include "Flow/Lines.h"
#include "Flow/ScriptManager_G.h"
#include "Missions/MissionManager_G.h"
#include "Missions/MissionVolumeAgent_G.h"
#include "Missions/Mission_Switch.h"
#include "Movement/CreaturesMove_G.h"
#include "Objects/IT_Carrying.h"
#include "Progress/GameMgr_G.h"
#include "Progress/LevelData_G.h"
#include "Rendering/GeometryType.h"
#include "Scene/World_K.h"
#include "game/Playing.h"
#include "game/Playthrough/Errands.h"

#include <map>

namespace {

template <class T>
bool IsA(const Node_K& node)
{
    return dynamic_cast<const T*>(node.AgentHdl.Get());
}

bool IsNamed(const Node_K& node, std::initializer_list<std::string_view> names)
{
    return std::ranges::any_of(names, [&](std::string_view name) { return node.GetNameId() == K_NameCrc(name); });
}

bool NeverRests(const Node_K& node)
{
    // A node without a world or without an animation counts as resting, so it stays in the
    // snapshot.
    const AnimFrame_K* const motion = node.GetWorld() ? node.GetWorld()->FindAnim(node).Get() : nullptr;
    return motion && motion->Flags.Has(AnimFrameFlag::AutoStart);
}

bool Rolls(const Node_K& node)
{
    return node.AgentHdl && node.AgentHdl->Kind.Has({ AgentKind::HasBody, AgentKind::RidingBall });
}

/// What needn't be as it was left, with all that hangs on it.
const struct {
    const char*                        Reason;
    std::function<bool(const Node_K&)> Holds;
} ComesBack[] = {
    { "it lives", [](const Node_K& node) { return IsA<Creatures_G>(node) || IsA<GroupAgent_G>(node); } },
    { "it comes and goes with who lives, or with an effect",
      [](const Node_K& node) { return IsNamed(node, { "SUB_ROOT" }) || IsA<ParticlesAgent_K>(node); } },
    { "it rolls", Rolls },
    { "it never rests", NeverRests },
    { "what is to be carried lies again where the nose leads to it", IsA<IT_Carrying> },
    { "hearts are there for whoever has lost one",
      [](const Node_K& node) {
          return IsNamed(node, { "IT_LIFE", "IT_LIFEFULL" });
      } },
    { "each ride on a ball has them anew",
      [](const Node_K& node) {
          return IsNamed(node, { "BALL_BOOST", "BALL_FREINE" });
      } },
    { "it greets whoever comes by",
      [](const Node_K& node) {
          return IsNamed(node, { "PENNANT", "MOUSE", "SINGING_FROG", "TOPPLING_STONE", "STARTLED_SHEEP", "STOAT_CUB" });
      } },
    { "she flutters up again and again", [](const Node_K& node) { return IsNamed(node, { "STUBBORN_HEN" }); } },
    { "on its way it is home at once", [](const Node_K& node) { return IsNamed(node, { "HOMING_CHICK" }); } },
    { "he comes after whoever carries fire up the ramp",
      [](const Node_K& node) {
          return IsNamed(node, { "STUCK_GANDER", "CIRCLING_GANDER", "FREED_GANDER", "LAST_GANDER0", "LAST_GANDER1" });
      } },
    { "it shuts behind the last beast", [](const Node_K& node) { return IsNamed(node, { "AIRLOCK_DOOR" }); } },
    { "it tells what can be begun now",
      [](const Node_K& node) {
          return IsNamed(node, { "IT_MARKER", "MISSION_RING", "GOAL_FLAG" });
      } },
    { "the table is cleared for the next dish",
      [](const Node_K& node) {
          return IsNamed(node, { "DEF_POTA", "HEAPED_POTATO", "DEF_PLATE", "CAKE" });
      } },
};

/// Against the clock a task begins anew, with all that belongs to it.
bool IsAgainstClock()
{
    const MissionManager_G& missions = MissionManager_G::Get();
    return std::ranges::any_of(std::array{ MissionType::PreMorventiMaking, MissionType::CookingMorventi, MissionType::MorventiMaking },
                               [&](MissionType type) { return missions.IsMissionTypeRunning(type); });
}

struct Thing {
    // False both for what is out of the world and for what has been shrunk to next to nothing.
    bool  IsSeen = false;
    Vec3f Place;
};
bool operator==(const Thing& one, const Thing& other)
{
    constexpr float near = 0.03f;

    return one.IsSeen == other.IsSeen && (!one.IsSeen || Vec3f::Distance(one.Place, other.Place) < near);
}

/// By the ways that lead to them, from the level on.
using Things = std::map<std::string, Thing>;

void Look(const Node_K& node, const std::string& way, Things& things)
{
    constexpr float speck = 0.02f;

    // Returns before the sons are visited, so one match drops the whole branch.
    if (std::ranges::any_of(ComesBack, [&](const auto& one) { return one.Holds(node); }))
        return;
    // Nodes without geometry and mere collision volumes get no entry, but their sons are still
    // looked at.
    if (node.Object && node.Object->Type != GeometryType::CollisionVol) {
        // The length of the transformed up axis takes in the scale of all parents, so a thing also
        // counts as gone when something above it was shrunk.
        const float size = node.GetWorldMatrix().TransformVector(K_UpAxis).GetNorm();
        things[way]      = { !node.Flags.Has(NodeFlag::OutOfWorld) && size > speck, node.GetWorldPosition() };
    }
    // Brothers of the same name are told apart by their order: two sons called POST become
    // "/POST.1" and "/POST.2". The ways match after a rebuild only if equal names come in the same
    // order again.
    std::map<Name_K, int> count;
    for (const Node_K* son = node.FirstSon; son; son = son->NextBrother)
        Look(*son, way + "/" + son->GetName() + "." + std::to_string(++count[son->GetNameId()]), things);
}

Things LookAround(const Pilot& pilot)
{
    Things things;
    // Starts one above SUB_ROOT, to reach its brothers; SUB_ROOT itself is dropped by ComesBack.
    // The level's code begins each way, so moments from different levels share none.
    Look(*pilot.Find("SUB_ROOT")->Father, ScriptMgr().CurrentLevel->Code, things);
    return things;
}

/// How far each has come. Fights begin anew.
std::map<std::string, int> ListTasks()
{
    std::map<std::string, int> tasks;
    const MissionManager_G&    missions = MissionManager_G::Get();
    for (int i = 0; i < missions.GetMissionCount(); ++i) {
        const MissionTemplate_G&          mission = missions.GetMission(i);
        const MissionVolumeAgent_G* const volume  = mission.IsStarted() ? mission.GetVolume() : nullptr;
        // The volume is null for a mission that hasn't started, so this test also guards the call
        // to Task::Of.
        if (volume && Mission_Switch::Task::Of(volume->GetNode().Get()).What != Mission_Switch::Goal::KillEnemies)
            tasks[mission.GetRecord()->GetName()] = mission.GetTally().value_or(MissionTally()).Done;
    }
    return tasks;
}

struct Moment {
    float                      Time = 0;
    SaveImage                  Saved;
    Things                     Seen;
    std::map<std::string, int> Tasks;
};

/// Saves every few seconds, wherever one may.
class Chronicler : public Pilot {
public:
    using Pilot::Pilot;

    std::vector<Moment> Moments;
    bool                IsDone = false;  ///< with saving

protected:
    void AfterFrame() override
    {
        Pilot::AfterFrame();
        // The flag is cleared as it is read, so each moment is pruned just once, in the first
        // frame after it was saved.
        if (std::exchange(HasJustSaved, false))
            ForgetWhatMoves();
        if (IsDone)
            return;
        // Before the first moment the count runs from 0, so the first save waits as long as the
        // later ones do.
        const float last = Moments.empty() ? 0 : Moments.back().Time;
        if (GetTime() < last + GetWish("PILOT_SAVES", 8) || !HasHero() || !CanHeActNow() || !MaySave())
            return;
        std::map<std::string, int> tasks = ListTasks();
        // The new list is stored even when it differs, so the next frame finds no change and only
        // PutOffUntil holds the save back. When a tally goes from 2 to 3 at second 40, nothing is
        // saved before second 41.
        if (std::exchange(Tasks, tasks) != tasks) {  // what he has just put down still falls
            PutOffUntil = GetTime() + 1;
            return;
        }
        if (GetTime() < PutOffUntil)
            return;
        // Image, scene and tasks must come from the same frame, or the comparison after loading
        // would mix two states. The list can be moved away here because Tasks holds its own copy.
        Moments.push_back({ GetTime(), *ScriptMgr().GameMgr->BuildSaveImage(), LookAround(*this), std::move(tasks) });
        HasJustSaved = true;
    }

private:
    bool MaySave() const
    {
        const MissionTemplate_G* const mission = MissionManager_G::Get().GetTopMission();
        return !IsReplayMode() && IsOnGround() && !(mission && mission->CanBeLeft()) && !IsAgainstClock();
    }

    /// It comes to rest elsewhere.
    void ForgetWhatMoves()
    {
        const Things next = LookAround(*this);
        // Only what has vanished or moved by 0.03 or more since the save is dropped; what rests
        // stays to be compared.
        std::erase_if(Moments.back().Seen,
                      [&](const auto& seen) { return !next.contains(seen.first) || next.at(seen.first) != seen.second; });
    }

    bool                       HasJustSaved = false;
    std::map<std::string, int> Tasks;  ///< when it last was time to save
    float                      PutOffUntil = 0;
};

void Settle(Pilot& pilot)
{
    // Used after loading and again after the rebuild, so that the scene has come to rest before
    // anybody looks at it.
    pilot.Wait(0.5f);
    WaitForControl(pilot, 40);
    pilot.Wait(1);
}

/// Or as it was later on: he may have taken the next step already.
void ExpectAllAsItWas(const Pilot& pilot, const Moment& moment, std::span<const Moment> later)
{
    const Things now = LookAround(pilot);
    for (const auto& [way, thing] : moment.Seen) {
        const auto isAsIn = [&, &way = way](const Moment& one) { return one.Seen.contains(way) && one.Seen.at(way) == now.at(way); };
        // The test for the way comes first because isAsIn calls now.at, which throws for an
        // unknown key. What has no entry now is passed over.
        if (!now.contains(way) || isAsIn(moment) || std::ranges::any_of(later, isAsIn))
            continue;
        // If it is seen now as it was then, only its place can differ, since equal things were
        // passed over above.
        const char* const change = now.at(way).IsSeen == thing.IsSeen ? " stands elsewhere" : thing.IsSeen ? " is gone" : " is back";
        ADD_FAILURE() << way << change << "; it was at " << thing.Place.x << ", " << thing.Place.y << ", " << thing.Place.z;
    }
    const std::map<std::string, int> tasks = ListTasks();
    // A task may have gone on but not back: after 2 done, 2 or 3 will do, while 1 or a task no
    // longer listed fails.
    for (const auto& [task, done] : moment.Tasks)
        EXPECT_TRUE(tasks.contains(task) && tasks.at(task) >= done) << task << " had come to " << done;
}

}  // namespace

TEST(Playthrough, WhatOneHasDoneStaysDone)
{
    Chronicler pilot(AtTheTitle);
    PlayStory(pilot);
    // Must be set before the first image is loaded: another save would lengthen the vector that
    // the loop below walks through and has spans into.
    pilot.IsDone = true;

    // Wherever a level is rebuilt.
    const std::function<void(const std::string& level)> ways[] = {
        [](const std::string&) {},
        [&](const std::string& level) { pilot.Command(Lines::PlayLevel(level, "P_PAKO")); },
        [&](const std::string&) { pilot.Command(Lines::ResetGame(1)); },
    };
    const std::vector<Moment>& moments = pilot.Moments;
    RecordProperty("Moments", static_cast<int>(moments.size()));
    for (size_t i = 0; i < moments.size(); ++i) {
        GoOnWith(pilot, moments[i].Saved);
        Settle(pilot);
        const std::string level = ScriptMgr().CurrentLevel->Code;
        SCOPED_TRACE(level + " after " + std::to_string(moments[i].Time));
        // Moments 0, 3, 6 are only loaded, 1, 4, 7 start the level again by its code, and 2, 5, 8
        // reset the game.
        ways[i % std::size(ways)](level);
        Settle(pilot);
        // For the last moment the span is empty, so that one has to match itself.
        ExpectAllAsItWas(pilot, moments[i], std::span(moments).subspan(i + 1));
    }
}
