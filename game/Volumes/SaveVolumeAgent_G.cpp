/*
 * Decides when a player is offered the save menu, and opens it by a console line. ActivateVolume
 * drops needless offers and leaves the others to the delayed start of the base class, while
 * OnButton goes straight to DelayedStart. Both ways end there, where he is checked once more. The
 * shop balance at the last offer and the button flag are remembered between calls.
 */
#include "Volumes/SaveVolumeAgent_G.h"

#include "Flow/Calm.h"
#include "Flow/Lines.h"
#include "Flow/ScriptManager_G.h"
#include "Interface/ActionHelper_G.h"
#include "Kernel/Console_K.h"
#include "Movement/CreaturesMove_G.h"
#include "Progress/GameMgr_G.h"
#include "Progress/MissionRecord.h"
#include "Scene/Node_K.h"
#include "Vocabulary/Texts.h"
#include "Volumes/Visitors.h"

namespace {

/// He answers no enemy, plays for no time, and brings nothing anywhere.
bool IsFreeToSave(const CreaturesMove_G& mover)
{
    return !IsReplayMode() && !mover.GetLoad() && HasTimeToRead();
}

}  // namespace

int SaveVolumeAgent_G::ActivateVolume(HandleTo<Agent_K> agent)
{
    const GameMgr_G& game           = *ScriptMgr().GameMgr;
    // The flag holds for one activation only: it is read and cleared at once, even if nothing is
    // offered.
    const bool       hasJustPressed = std::exchange(IsAskedByButton, false);
    // Must be set before the base class is called, because AwaitsStop depends on it.
    WakesInIt                       = ScriptMgr().IsGameplayBlocked();
    // After the button, it also takes a save slot to be left in peace; without one he is offered
    // the menu though nothing is new.
    if ((WakesInIt || (hasJustPressed && game.GetCurrentSaveSlot())) && !game.HasUnsavedProgress())
        return 0;
    // If he was asked at a balance of 120 and wakes with 120, he isn't asked again; with 150 he
    // is. Before the first offer the value is empty and equals no balance.
    if (WakesInIt && PointsWhenAsked == game.Shop.GetBalance())
        return 0;
    return VolumeDelayedStart_G::ActivateVolume(agent);
}

void SaveVolumeAgent_G::OnRegisterInGame(HandleTo<Game_K> game)
{
    constexpr float label = 0.1f;

    VolumeDelayedStart_G::OnRegisterInGame(game);
    if (ActionHelper_G* const hints = ScriptMgr().ActionHints.Get())
        hints->AddHint({ .Owner = Node, .Position = K_UpAxis * label, .Gives = Reachable::Event, .Deed = TextId::ActionSave });
}

bool SaveVolumeAgent_G::AwaitsButtonOf(const CreaturesMove_G& mover) const
{
    constexpr float near = 0.4f;

    return IsFreeToSave(mover) && mover.HasStateFlags(StateFlag::FollowsSlope)
        && Vec3f::Distance(mover.GetPosition(), Node->GetWorldPosition()) < near;
}

void SaveVolumeAgent_G::OnButton(HandleTo<Agent_K> agent)
{
    OnLeave(agent);  // he isn't asked again for having stopped
    DelayedStart(agent);
    // Set last, so that it is there for the next ActivateVolume, whether or not the menu has
    // opened.
    IsAskedByButton = true;
}

void SaveVolumeAgent_G::DelayedStart(HandleTo<Agent_K> agent)
{
    const auto* const mover = MoverOfVisitor<CreaturesMove_G>(agent, AgentKind::Player);
    if (!mover || !IsFreeToSave(*mover) || ScriptMgr().IsGameplayBlocked())
        return;
    // Noted only when the menu is really asked for; an offer refused above leaves the old balance.
    PointsWhenAsked = ScriptMgr().GameMgr->Shop.GetBalance();
    gData.Cons->InterpretLine(Lines::AskMenuSave(nullptr, "MENU_SAVE"));
}
