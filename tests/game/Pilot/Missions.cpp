/*
 * Takes the pilot through missions: finds their records, walks to their places, answers what is
 * asked and waits for the win. The walking is a route that is asked for one step before each
 * frame; with no places it merely puts notices away, and serves as such wherever something is
 * waited for. The other helpers wait until the hero has been able to act for a while before they
 * go on.
 */
#include "game/Pilot/Missions.h"

#include "Flow/Calm.h"
#include "Flow/ScriptManager_G.h"
#include "Interface/Words.h"
#include "Missions/MissionManager_G.h"
#include "Movement/CreaturesMove_G.h"
#include "Movement/MoveMaths.h"

namespace {

/// Only to be read: a text box, or a page of a tutorial.
bool IsNotice(const Dialog_G* dialog)
{
    return dialog && dialog->GetButtons().size() == 1;
}

/// Down and up again, for who calls it in every frame.
void Tap(Pilot& pilot, Key key, bool wanted)
{
    constexpr float period = 0.2f;
    // Down in the first half of each 0.2 seconds by the pilot's clock: at 3.05 it is down, at 3.15
    // up. It has to be called with wanted false as well, or the key would stay as it was.
    pilot.GetPad().Hold(key, wanted && IsDialogListening() && std::fmod(pilot.GetTime(), period) < period / 2);
}

void WaitForCalm(Pilot& pilot, float patience, const std::function<void()>& doing)
{
    constexpr float calm  = 0.3f;
    float           since = pilot.GetTime();
    const auto      stays = [&] {
        // Each frame in which he can't act starts the count again, so the 0.3 seconds have to be
        // unbroken: if the last such frame is at 5.2, it ends after 5.5.
        since = CanHeActNow() ? since : pilot.GetTime();
        return pilot.GetTime() - since > calm;
    };
    pilot.GetPad().Rest();
    pilot.Until("have the picture, the console and the pad", stays, patience, doing);
    pilot.GetPad().Rest();
}

}  // namespace

MissionRecord& GetRecord(const std::string& mission)
{
    MissionRecord* const record = ScriptMgr().IsMissionConditionMet({}, mission);
    if (!record)
        throw std::runtime_error("the level has no " + mission);
    return *record;
}

MissionTemplate_G* FindMission(const std::string& mission)
{
    MissionTemplate_G* const found = MissionManager_G::Get().FindMission(&GetRecord(mission));
    // One that is there but hasn't started counts as none.
    return found && found->IsStarted() ? found : nullptr;
}

int CountPrinted(std::string_view text, std::string_view since)
{
    const std::string& printed = gData.Cons->GetPrintedText();
    int                count   = 0;
    // Counts from the last place where `since` was printed, or from the beginning if it is empty
    // or not found.
    const size_t       from    = since.empty() || printed.rfind(since) == std::string::npos ? 0 : printed.rfind(since);
    for (size_t at = printed.find(text, from); at != std::string::npos; at = printed.find(text, at + 1))
        ++count;
    return count;
}

void Route::Step(Pilot& pilot)
{
    constexpr float near = 0.08f, beside = 0.2f;

    // Called without a notice too, which lets go of the key.
    Tap(pilot, Key::A, IsNotice(GetDialog()));
    if (IsDone() || GetDialog() || !pilot.HasHero())
        return pilot.GetPad().SetStick(0, 0);
    const Vec3f way      = Flat(pilot.Locate(Places[Next]) - pilot.GetPosition());
    // Close by and facing more than 60 degrees away from it, given a forward of length 1: at 0.15
    // with the place straight to his side, 0 is less than 0.075, and he goes at half speed.
    const bool  runsPast = way.GetNorm() < beside && way.DotProduct(pilot.GetMover().GetForwardXZ()) < way.GetNorm() / 2;
    pilot.SteerTo(Places[Next], runsPast ? 0.5f : 1);  // or he might run round it for ever
    // Adds 1 once he is near enough, so a frame passes one place at most.
    Next += pilot.GetDistanceTo(Places[Next]) < near;
}

void Follow(Pilot& pilot, std::vector<Goal> places, const Pilot::Condition& isEnough)
{
    constexpr float patience = 60;

    Route route(std::move(places));
    pilot.Until(
        "follow the route", [&] { return route.IsDone() || (isEnough && isEnough()); }, patience, [&] { route.Step(pilot); });
    pilot.GetPad().Rest();
}

void BeginMission(Pilot& pilot, const std::string& mission)
{
    WaitForControl(pilot);
    // Taken before the walk: a changed count shows that the mission has let him in, even if it
    // isn't running yet.
    const int plays = GetRecord(mission).PlayCount;
    if (!FindMission(mission)) {
        const auto isLetIn = [&] { return GetRecord(mission).PlayCount != plays || GetDialogName() == "YESNO"; };
        Follow(pilot, { mission }, isLetIn);
        pilot.Until("be let into " + mission, isLetIn);
    }
    if (GetDialogName() == "YESNO")
        Choose(pilot, "Yes");
    pilot.Until("start " + mission, [&] { return FindMission(mission); });
    pilot.Wait(0.4f);
    pilot.TakePicture(mission + "_begins");
    WaitForControl(pilot);
}

void WinMission(Pilot& pilot, const std::string& mission, std::vector<Goal> places)
{
    const MissionRecord& record = GetRecord(mission);
    // While the mission is there its own answer counts, and the record's once it is gone.
    const auto           isWon  = [&] {
        const MissionTemplate_G* const running = MissionManager_G::Get().FindMission(&record);
        return running ? running->IsWon() : record.IsWon();
    };
    Follow(pilot, std::move(places), isWon);
    // The route may end before the win is noticed, so it gets five more seconds, in which notices
    // are put away.
    pilot.Until("win " + mission, isWon, 5, [&] { Route({}).Step(pilot); });
}

void AnswerDialog(Pilot& pilot, int title, int button, float patience)
{
    // Found by its title in the game's words, not by its name. Notices that come before it are
    // pressed away.
    const auto isOpen = [&] { return GetDialog() && GetDialog()->GetTitle() == GetWords(title); };

    pilot.GetPad().Rest();
    pilot.Until("see the dialog " + std::string(GetWords(title)), isOpen, patience, [&] { Route({}).Step(pilot); });
    pilot.GetPad().Rest();
    WaitForDialog(pilot, GetDialogName());
    Choose(pilot, std::string(GetWords(button)));
}

void WaitForControl(Pilot& pilot, float patience)
{
    WaitForCalm(pilot, patience, [&] {
        // One button is answered with A, any other dialog left with B. Both are called in each
        // frame, so that the one not wanted comes up.
        Tap(pilot, Key::A, IsNotice(GetDialog()));
        Tap(pilot, Key::B, GetDialog() && !IsNotice(GetDialog()));
    });
}

bool HasControl(Pilot& pilot)
{
    constexpr float way = 0.5f, sightRange = 2.5f;

    WaitForControl(pilot);
    const Vec3f eye = pilot.GetEye();
    // A short walk along x is the test: the eye has to move with him and stay within range. A
    // dialog that opens on the way ends it and counts as control too.
    Follow(pilot, { pilot.GetPosition() + Vec3f{ way, 0, 0 } }, [] { return GetDialog(); });
    return GetDialog() || (!pilot.GetEye().IsEqual(eye) && Vec3f::Distance(pilot.GetEye(), pilot.GetPosition()) < sightRange);
}
