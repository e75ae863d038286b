/*
 * Plays one task with a chosen kind of hands and reports what came of it. Each public function
 * passes Play a way to get a skill and a limit in seconds. Play starts the level, lets the task
 * run its own beginning, takes up the hands, and then alternates between judging the last frame,
 * pressing buttons and running the next frame. The Referee keeps the outcome up to date and is
 * asked before each frame; when it says stop, its last result is returned.
 */
#include "game/Mastery/Tasks.h"

#include "Creatures/Player_G.h"
#include "Flow/ScriptManager_G.h"
#include "Missions/MissionManager_G.h"
#include "Missions/MissionSurroundings.h"
#include "Missions/MissionTemplate_G.h"
#include "Movement/CreaturesMove_G.h"
#include "Objects/IT_Carrying.h"
#include "Scene/Node_K.h"
#include "Vocabulary/Texts.h"
#include "game/Pilot/Missions.h"

namespace {

/// Sees how a try goes, frame by frame.
class Referee {
public:
    Referee(Pilot& pilot, const Task& task)
        : Player(pilot), Record(GetRecord(task.Mission)), Start(pilot.GetTime()), Place(pilot.GetPosition())
    {
        Player.Forget();
        Result.ToBeat = GetTimeToBeat(Record);
    }

    /// Whether it goes on.
    bool Watch(float patience)
    {
        const float                    now     = Player.GetTime() - Start;
        const MissionTemplate_G* const mission = MissionManager_G::Get().FindMission(&Record);
        const bool                     isLost = (mission && mission->IsLost()) || GetDialogName() == "MISSIONFAILED";  // or its larger task
        // IsPutBack stands first because it has to run in each frame to keep Place current, which
        // IsRobbed then measures against. A fall at 10 s and the teleport after it at 12 s make
        // one setback, since 12 isn't beyond 10 + 3; another at 13.5 s counts anew. A lost task
        // counts only in the frame in which it becomes lost.
        if ((IsPutBack() && now > LastSetback + Together) || (isLost && !WasLost) || IsRobbed()) {
            LastSetback = now;
            ++Result.Setbacks;
        }
        WasLost        = isLost;
        Result.Hearts  = Player.GetLifeLost();
        Result.Seconds = now;
        // If the record was won before the try began, it proves nothing, and only the running
        // mission's own verdict counts.
        Result.HasWon  = (!WasWon && Record.IsWon()) || (mission && mission->IsWon());
        Result.Clock   = Record.CurrentTime;
        if (Result.Hearts + Result.Setbacks > 0)
            Result.Unharmed = std::min(Result.Unharmed, now);
        // A lost task ends the try unless TriesAgain is set; then Play answers the dialog and the
        // same clock runs on.
        return !Result.HasWon && (!isLost || TriesAgain) && now < patience;
    }

    Outcome Result;
    bool    TriesAgain = false;

private:
    static constexpr float Leap     = 0.5f;  ///< nobody runs so far in a frame
    static constexpr float LoadLeap = 0.3f;
    static constexpr float Together = 3;  ///< seconds

    bool IsPutBack()
    {
        if (!Player.HasHero() || Player.GetHero().IsHumanCook())  // she is led to her tables, and back
            return false;
        const Vec3f before = std::exchange(Place, Player.GetPosition());
        return Vec3f::Distance(before, Place) > Leap || Player.GetState() == State::TeleportFall;
    }

    /// An enemy has just taken what he carried, or it lies elsewhere at once.
    bool IsRobbed()
    {
        if (IT_Carrying* const load = Player.HasHero() ? Player.GetMover().GetLoad() : nullptr)
            Load = load;
        const CreaturesMove_G* const bearer   = Load ? Load->GetCarrier() : nullptr;
        const Vec3f                  before   = std::exchange(LoadPlace, Load ? Load->GetNode()->GetWorldPosition() : Vec3f{});
        // In somebody's hands it counts as robbed if the bearer has an enemy part. Lying free, it
        // counts if it is more than 0.5 away from him or has moved more than 0.3 since the last
        // frame, which no mere putting down does.
        const bool                   isRobbed = Load
                           && (bearer ? bearer->GetEnemy() != nullptr
                                      : Vec3f::Distance(LoadPlace, Place) > Leap || Vec3f::Distance(LoadPlace, before) > LoadLeap);
        // Forgetting the load lets one theft count once: without it the following frames are false
        // until he carries something again.
        if (isRobbed)
            Load = {};
        return isRobbed;
    }

    Pilot&                Player;
    const MissionRecord&  Record;
    const bool            WasWon  = Record.IsWon();
    bool                  WasLost = false;
    // Starting at -3 makes the pause after a setback count as over for any time above 0.
    float                 Start, LastSetback = -Together;
    Vec3f                 Place, LoadPlace;
    HandleTo<IT_Carrying> Load;
};

Outcome Play(const Task& task, const std::string& who, float patience, int seed, const std::function<Task::Skill(Pilot&)>& takeUp,
             bool triesAgain = false)
{
    Pilot pilot({ .Play = task.Play, .Seed = seed, .AwaitsHero = false });
    task.Begin(pilot);
    const Task::Skill hands = takeUp(pilot);
    Referee           referee(pilot, task);
    referee.TriesAgain = triesAgain;
    while (referee.Watch(patience)) {
        // Reached only with triesAgain, since otherwise Watch has already ended the loop on this
        // dialog.
        if (GetDialogName() == "MISSIONFAILED")
            AnswerDialog(pilot, TextId::MissionFailed, TextId::TryAgain);
        GetDialog() ? Route({}).Step(pilot) : hands(pilot);  // everybody can read
        pilot.RunFrame();
    }
    const Outcome& result = referee.Result;
    if (std::getenv("PILOT_TABLE"))
        std::fprintf(stderr, "%-20s %-20s %s %5.1f s, hearts %d, setbacks %d, unharmed for %.1f s, clock %.1f, to beat %.1f\n",
                     task.Name.c_str(), who.c_str(), result.HasWon ? "won" : "   ", result.Seconds, result.Hearts, result.Setbacks,
                     result.Unharmed, result.Clock, result.ToBeat);
    return result;
}

}  // namespace

Outcome PlayBlindly(const Task& task, const BlindHands& hands)
{
    return Play(task, hands.Name, task.Patience, 1, [&](Pilot&) { return [&](Pilot& pilot) { hands.Step(pilot); }; });
}

Outcome PlayClumsily(const Task& task, int seed)
{
    constexpr float patience = 200;
    return Play(
        task, "clumsy", patience, seed,
        [&](Pilot& pilot) {
            // The habit is never called; it is captured so that it lives as long as the hands do.
            // It sits in a shared_ptr because std::function needs a callable that can be copied.
            return [habit = std::make_shared<ClumsyHands>(pilot, seed), skill = task.Learn()](Pilot& player) { skill(player); };
        },
        true);
}

Outcome PlayWell(const Task& task)
{
    constexpr float patience = 90;
    return Play(task, "good", patience, 1, [&](Pilot&) { return task.Learn(); });
}

// The task must have set Dare: calling an empty std::function throws std::bad_function_call.
Outcome PlayDaringly(const Task& task)
{
    constexpr float patience = 90;
    return Play(task, "master", patience, 1, [&](Pilot&) { return task.Dare(); });
}
