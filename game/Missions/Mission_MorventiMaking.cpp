/*
 * Runs a trial in which several linked dish missions are cooked under one common clock. Update
 * asks in each frame whether all dishes are won or the time is up; both lead to a closing
 * cut-scene, whose result waits in Pending until ApplyResult makes it a success, a failure or a
 * new start. The trial can be set up and started again while it goes on, so StartedOnce keeps its
 * clock and dishes from being reset. Its other flags tell how far the end has come and are cleared
 * together in Setup.
 */
#include "Missions/Mission_MorventiMaking.h"

#include "Flow/LevelAgent_G.h"
#include "Flow/Lines.h"
#include "Flow/MusicManager_G.h"
#include "Flow/ScriptManager_G.h"
#include "Interface/GlobalInGameDatas_G.h"
#include "Interface/InGamePlayer_G.h"
#include "Kernel/Console_K.h"
#include "Missions/MiniGames/KitchenGame.h"
#include "Missions/MissionManager_G.h"
#include "Missions/MissionVolumeAgent_G.h"
#include "Movement/CreaturesMove_G.h"
#include "Progress/LevelAdvancement_G.h"
#include "Progress/MissionRecord.h"
#include "Vocabulary/HudSounds.h"
#include "Vocabulary/MissionRules.h"

namespace {

constexpr Name_K DishList = K_NameCrc("DEFINITION_COOKING");

/// A dish on the table of the closing cut-scenes. Each has two icons of the volume, in this order: to be made, and done.
struct DishKind {
    MissionType Type;
    Name_K      Plate, Food;
};
// The place of a row decides which icons of the volume it gets, so rows can't be reordered without
// them.
constexpr DishKind DishKinds[] = {
    { MissionType::CookingSoup, K_NameCrc("PL_SOUP"), K_NameCrc("MSH_SOUP") },
    { MissionType::CuttingPotatoes, K_NameCrc("PL_POTA"), K_NameCrc("MSH_POTA") },
    { MissionType::CookingCake, K_NameCrc("PL_CAKE"), K_NameCrc("MSH_CAKE") },
    { MissionType::CookingPlate, K_NameCrc("PL_PLAT"), K_NameCrc("MSH_PLAT") },
};

/// How the clock looks with more than so many seconds left.
struct Urgency {
    float   Above;
    Color4f Color;
    float   Scale;
    bool    Ticks;
};
// The first row whose limit is exceeded counts, so they go from high to low: 10 seconds left give
// the yellow one. The last limit lies below 0, so that a row is found even with no time left.
constexpr Urgency Urgencies[] = {
    { 15, { 1, 1, 1, 1 }, 1.2f, false },
    { 5, { 1, 1, 0, 1 }, 1.6f, true },
    { -1, { 1, 0, 0, 1 }, 2.0f, true },
};

void StopTick()
{
    ScriptMgr().StopHudSound(HudSound::Tick);
}

}  // namespace

bool Mission_MorventiMaking::HasWhatItNeeds() const
{
    // The list of links may hold empty entries; one that leads to a volume is enough.
    return Needs(std::ranges::any_of(FindLinkedVolumes(DishList), std::identity()), "dishes");
}

void Mission_MorventiMaking::Setup(bool restart)
{
    // A restart forgets that the trial was begun. Otherwise a trial under way just gets its music
    // and keeps its time, dishes and flags.
    StartedOnce &= !restart;
    ScriptMgr().MusicMgr->PlayLevelMusic();
    if (StartedOnce)
        return;

    MissionTemplate_G::Setup(restart);
    ShowVolume();
    // Has to be known before ReadDishes, which adds the seconds that won dishes have brought;
    // AddTime ignores them while there is no limit.
    TimeAllowance = KitchenGame::GetLimitOf(*this);
    Pending       = Result::None;
    AllWon = WonPath = ClosingSceneStarted = TimeOver = CookGivesUp = Failed = false;

    ReadDishes();
    WinScene  = GetDefineText(GetVolumeNode(), Rule::WinScene);
    LoseScene = GetDefineText(GetVolumeNode(), Rule::LoseScene);
}

void Mission_MorventiMaking::Start()
{
    // Saved because the template's Start may reset it, and a trial that goes on must keep the time
    // already used.
    const float elapsed = Elapsed;
    MissionTemplate_G::Start();
    if (StartedOnce) {
        Elapsed = elapsed;
        ShowVolume();
    } else {
        // StartedOnce is set after this call, as Setup would return early with it.
        Setup(false);  // now that it runs, the level has the trial's music
        StartedOnce = true;
        Needs(TimeAllowance > 0, "time limit");
        if (Dishes.CountWon() == 0)
            Words.Say(GetVolumeNode());
    }
    OnStarted();
}

void Mission_MorventiMaking::ShowVolume()
{
    if (Node_K* const node = GetVolumeNode())
        node->InsertInWorld(true);
}

void Mission_MorventiMaking::ReadDishes()
{
    Dishes = FindLinkedMissions(DishList, MaxDishes);
    Dishes.BeginAnew(true);
    for (MissionRecord* const dish : Dishes) {
        // What was won is taken from the saved steps. With a limit of 300 seconds and two dishes
        // done that bring 30 each, the trial has 360.
        dish->SetWon(WasDone(MissionList::GetSaveKey(*dish)));
        if (const MissionVolumeAgent_G* const volume = dish->IsWon() ? MissionVolumeAgent_G::FindByMission(dish) : nullptr)
            AddTime(volume->GetParam1());  // it has brought that
    }
    MissionVolumeAgent_G::RefreshAll();
}

// ---- Dishes ----------------------------------------------------------------------------------------------------------

bool Mission_MorventiMaking::AllDishesWon()
{
    // Stores the answer as well as giving it, since OnVolumeEntered reads AllWon later.
    return AllWon = Dishes.CountWon() == Dishes.GetCount();
}

bool Mission_MorventiMaking::HasDishOfType(MissionType type) const
{
    return std::ranges::any_of(Dishes, [&](const MissionRecord* dish) { return dish->Type == type; });
}

bool Mission_MorventiMaking::IsDishOfTypeWon(MissionType type) const
{
    return std::ranges::any_of(Dishes, [&](const MissionRecord* dish) { return dish->Type == type && dish->IsWon(); });
}

Handle_K Mission_MorventiMaking::GetDishIcon(MissionType type) const
{
    const DishKind* const kind = std::ranges::find(DishKinds, type, &DishKind::Type);
    if (kind == std::end(DishKinds) || !GetVolume())
        return {};
    // Two icons for each row, the second for a dish that is done: the cake, in row 2, has icon 4
    // while it is to be made and 5 afterwards.
    return GetVolume()->GetIcon(2 * static_cast<int>(kind - DishKinds) + IsDishOfTypeWon(type));
}

bool Mission_MorventiMaking::HandlesLevelFade() const
{
    // Compares the counts itself, because AllDishesWon writes to AllWon and can't be called from a
    // const method.
    const bool cookingGoesOn = Dishes.CountWon() < Dishes.GetCount() && !IsTimeUp();
    return IsStarted() && !cookingGoesOn;
}

/// Given up, unless the time is over: then its closing scene comes first.
void Mission_MorventiMaking::OnDishLost()
{
    // The whole allowance is there again, with the seconds gained so far.
    if (HasDefine(Rule::Forgiving) && !TimeOver)
        Elapsed = 0;
}

void Mission_MorventiMaking::CloseDishes()
{
    StopTick();
    for (const MissionRecord* const dish : Dishes) {
        // Dishes still running are made to fail only if the trial has failed; otherwise they are
        // left alone.
        if (MissionTemplate_G* const running = Failed ? MissionManager_G::Get().FindRunning(dish->Type) : nullptr)
            running->OnFailure(true);
    }
    Dishes.BeginAnew(false);
}

// ---- The clock -------------------------------------------------------------------------------------------------------

void Mission_MorventiMaking::Update(float dt, bool paused)
{
    // Set before the template's update, so that it already knows whether the words are still being
    // read.
    Frozen = Words.AreBeingRead();
    MissionTemplate_G::Update(dt, paused);
    if (IsWon() || IsLost())
        return;
    // If the closing scene doesn't come about, its result is applied without it; else the trial
    // would never end.
    if (ClosingSceneStarted && Watch.IsInVain(dt))
        return ApplyResult();

    if (paused) {
        // A failed trial may be paused by now, so its scene is asked for here, too.
        // PlayClosingScene starts it just once.
        if (Failed && GetVolume())
            PlayClosingScene(Result::Failure);
        return;
    }
    if (WonPath)
        return;
    if (const CreaturesMove_G* const cook = CookGivesUp ? GetHeroMover() : nullptr)
        return WaitForCook(*cook);

    ShowTimeUsed();
    // Dishes come before time: the last one finished as the clock runs out still wins. A dish with
    // a last turn puts off the end, with 0 seconds shown meanwhile, but once TimeOver is set no
    // turn delays it any more.
    if (AllDishesWon())
        WinOnceDishesHaveEnded();
    else if (IsTimeUp() && (TimeOver || !HasLastTurn()))
        EndForLackOfTime();
    else if (TimeAllowance > 0)
        ShowTimeLeft();
}

void Mission_MorventiMaking::AddTime(float seconds)
{
    if (TimeAllowance <= 0)
        return;
    TimeAllowance += seconds;
    TimeGained += seconds;
}

void Mission_MorventiMaking::ShowTimeUsed() const
{
    // Without a limit the gauge stays at 0, which also avoids a division by 0. With 90 of 300
    // seconds used it is 0.3.
    if (InGamePlayer_G* const hud = InGamePlayer_G::OfFirstPlayer())
        hud->MiniGameGauge.Value = TimeAllowance > 0 ? Elapsed / TimeAllowance : 0;
}

/// Else he would wonder why the bar is longer than before.
void Mission_MorventiMaking::TellTimeGained()
{
    constexpr int soManySeconds = 3646;  // a text

    // Taking the sum out tells each gain once. Parts of a second are dropped, and nothing is said
    // when less than one is left or no dish remains to be made.
    const int seconds = static_cast<int>(std::exchange(TimeGained, 0.0f));
    if (seconds <= 0 || AllDishesWon())
        return;
    ScriptMgr().LevelAgent->SetTextValue(K_NameCrc("seconds"), std::to_string(seconds));
    ScriptMgr().Hud->ShowNotice(soManySeconds, 0);
}

void Mission_MorventiMaking::ShowTimeLeft()
{
    const float    left    = K_MaxFloat(TimeAllowance - Elapsed, 0);
    const Urgency& urgency = *std::ranges::find_if(Urgencies, [&](const Urgency& row) { return left > row.Above; });
    if (InGamePlayer_G* const hud = InGamePlayer_G::OfFirstPlayer())
        hud->Trial.SetTimeLeft(left, urgency.Color, urgency.Scale, urgency.Ticks);
    urgency.Ticks ? ScriptMgr().PlayHudSoundOnce(HudSound::Tick) : StopTick();
}

bool Mission_MorventiMaking::HasLastTurn() const
{
    return std::ranges::any_of(Dishes, [](const MissionRecord* dish) {
        // A dish that isn't running, or isn't a KitchenGame, gives null here and has no last turn.
        auto* const game = dynamic_cast<KitchenGame*>(MissionManager_G::Get().FindRunning(dish->Type));
        return game && game->HasLastTurn();
    });
}

void Mission_MorventiMaking::EndForLackOfTime()
{
    StopTick();
    TimeOver              = true;
    // Comes before the tests of Failed below, which it may set.
    const bool wasCooking = StopDishes();
    if (!GetVolume())
        return;

    Pending = Result::Failure;
    // If a dish was being made but can't stop yet, nothing more happens now and the next frame
    // asks again. If none was, the cook first acts out giving up, and WaitForCook plays the scene
    // later.
    if (wasCooking) {
        if (Failed)  // not before the dish is lost: its way back to the kitchen would come after the trial's way out of it
            PlayClosingScene(Result::Failure);
    } else if (CreaturesMove_G* const cook = Failed ? nullptr : GetHeroMover()) {
        cook->StaticActionAnim = Anim::CookStopped;
        cook->ForgetRunState();
        cook->SetState(State::StaticAction);
        CookGivesUp = true;
    }
}

/// True when one was being made.
bool Mission_MorventiMaking::StopDishes()
{
    bool wasCooking = false;
    for (const MissionRecord* const dish : Dishes) {
        // Once Failed is set no further dish is looked up, so at most one is stopped. Its own
        // losing scene, if it names one, replaces that of the trial.
        MissionTemplate_G* const running = Failed ? nullptr : MissionManager_G::Get().FindRunning(dish->Type);
        wasCooking |= running != nullptr;
        if (running && running->RequestStop()) {
            const MissionVolumeAgent_G* const volume = running->GetVolume();
            if (const std::string scene = volume ? GetDefineText(volume->GetNode().Get(), Rule::LoseScene) : ""; !scene.empty())
                LoseScene = scene;
            running->OnFailure(false);
            Failed = true;
        }
    }
    return wasCooking;
}

void Mission_MorventiMaking::WaitForCook(const CreaturesMove_G& cook)
{
    StopTick();
    // While either the animation or the state still holds, he hasn't finished and the scene waits.
    if (cook.AnimId != Anim::CookStopped && cook.GetState() != State::StaticAction)
        PlayClosingScene(Result::Failure);
}

// ---- The end ---------------------------------------------------------------------------------------------------------

void Mission_MorventiMaking::WinOnceDishesHaveEnded()
{
    StopTick();
    // A dish still under way is let finish; Update comes back here in the next frames. WonPath
    // then keeps Update from going further.
    if (Dishes.IsAnyPushed())
        return;
    WonPath = true;
    PlayClosingScene(Result::Success);
}

void Mission_MorventiMaking::OnLevelStarted()
{
    if (IsStarted() && AllDishesWon())
        WinOnceDishesHaveEnded();
}

/// The cook is back from a dish, too, while the picture is still dark.
void Mission_MorventiMaking::OnPlayerAdded(Creatures_G& player)
{
    ShowTimeUsed();
    TellTimeGained();
    OnLevelStarted();
}

void Mission_MorventiMaking::OnVolumeEntered(VolumeAgent_K& volume, HandleTo<Agent_K> agent)
{
    if (IsFirstEndVolume(volume) && AllWon)
        PlayClosingScene(Result::Success);
}

void Mission_MorventiMaking::OnOtherMissionWon(MissionTemplate_G& mission)
{
    // Saved under the key that ReadDishes asks for, so the dish counts as won when the trial is
    // set up again.
    if (HasPart(mission.GetRecord()))
        LevelAdvancement_G::NoteDone(MissionList::GetSaveKey(*mission.GetRecord()), LevelAdvancement_G::Deed::Step);
}

void Mission_MorventiMaking::PlayClosingScene(Result result)
{
    StopTick();
    // Result and failure are noted on each call, but the scene is started by the first one alone.
    Pending = result;
    Failed |= result == Result::Failure;
    if (!std::exchange(ClosingSceneStarted, true))
        PlayLevelScene({ result == Result::Success ? WinScene : LoseScene, {} });
}

void Mission_MorventiMaking::OnCutsceneStarted(Name_K cutScene)
{
    MissionTemplate_G::OnCutsceneStarted(cutScene);
    if (Pending == Result::None)
        return;
    // A dish that isn't part of the trial loses both plate and food in the scene; one that is, but
    // wasn't finished, keeps its empty plate.
    for (const DishKind& kind : DishKinds) {
        if (!HasDishOfType(kind.Type))
            ShowCutsceneObject(cutScene, kind.Plate, false);
        if (!IsDishOfTypeWon(kind.Type))
            ShowCutsceneObject(cutScene, kind.Food, false);
    }
}

void Mission_MorventiMaking::OnCutsceneEnded(Name_K cutScene)
{
    MissionTemplate_G::OnCutsceneEnded(cutScene);
    StopTick();
    ApplyResult();
}

void Mission_MorventiMaking::ApplyResult()
{
    // Taken out at once, so that a scene's end and the watch in Update can't apply the same result
    // twice. A forgiving trial begins again after a failure, unless the cook has given up.
    const Result result = std::exchange(Pending, Result::None);
    if (result == Result::Success)
        OnSuccess();
    else if (result == Result::Failure)
        HasDefine(Rule::Forgiving) && !CookGivesUp ? IssueStart() : OnFailure(true);
}

void Mission_MorventiMaking::Abandon()
{
    // CloseDishes still needs Failed as the trial left it, to know whether running dishes fail
    // with it.
    MissionTemplate_G::Abandon();
    CloseDishes();
    gData.Cons->InterpretLine(Lines::PlayLevelMusic());
    MissionVolumeAgent_G::RefreshAll();
}
