// The ways from a mission volume to a started mission: by walking in, with the level, or after another mission.

#include "Missions/MissionVolumeAgent_G.h"

#include "Creatures/Player_G.h"
#include "Flow/Lines.h"
#include "Flow/ScriptManager_G.h"
#include "Games/Game_K.h"
#include "Interface/Fade.h"
#include "Kernel/Console_K.h"
#include "Missions/MissionManager_G.h"
#include "Missions/MissionSurroundings.h"
#include "Movement/CreaturesMove_G.h"
#include "Progress/MissionRecord.h"
#include "Scene/Geometry/CollisionVol_K.h"
#include "Scene/Node_K.h"

namespace {

// A null handle counts as no player, so callers may pass one on untested.
bool IsPlayer(HandleTo<Agent_K> agent)
{
    return agent && agent->Kind.Has(AgentKind::Player);
}

}  // namespace

bool MissionVolumeAgent_G::AwaitsButtonOf(const CreaturesMove_G& mover) const
{
    // IsPlayerInside is set only once DelayedStart has run, so the base class's entry for this
    // player is asked as well: the button works while the delay still lasts.
    const bool isInside = IsPlayerInside || Inside[static_cast<size_t>(mover.GetPlayerIndex())];
    return isInside && Known.Marker && !Known.Marker->Flags.Has(NodeFlag::OutOfWorld) && mover.HasStateFlags(StateFlag::FollowsSlope)
        && !mover.GetLoad();
}

// The order matters: OnLeave clears IsPlayerInside and DelayedStart sets it again. The other way
// round, a later landing from a jump point would find nobody inside.
void MissionVolumeAgent_G::OnButton(HandleTo<Agent_K> agent)
{
    OnLeave(agent);  // he isn't asked again for having stopped
    DelayedStart(agent);
}

void MissionVolumeAgent_G::OnLeave(HandleTo<Agent_K> agent)
{
    VolumeDelayedStart_G::OnLeave(agent);
    if (IsPlayer(agent))
        IsPlayerInside = false;
}

/// Who runs through the ring of a race that he is in begins it anew.
bool MissionVolumeAgent_G::AwaitsStop() const
{
    return VolumeDelayedStart_G::AwaitsStop() && !MissionManager_G::Get().FindMission(Record);
}

bool MissionVolumeAgent_G::EndsRides() const
{
    // AwaitsStop is also false while the mission runs, so the last test is needed to let a ride
    // pass through the ring of a running mission.
    return !AwaitsStop() && Record && Type != MissionType::Check && Record->IsOpen() && (!Record->IsWon() || Settings.StartEvenIfWon)
        && !MissionManager_G::Get().FindMission(Record);
}

void MissionVolumeAgent_G::DelayedStart(HandleTo<Agent_K> agent)
{
    if (!Record || !Record->IsOnPC())
        return;
    // Noted before the tests below can return, so that StartOnJumpPoint finds him inside even if
    // he came in while starts were blocked.
    if (IsPlayer(agent))
        IsPlayerInside = true;

    // StartEvenIfBlocked lifts only the script manager's block, not a freeze by the mission
    // manager.
    if (MissionManager_G::Get().FreezesPlayerInput() || (ScriptMgr().IsGameplayBlocked() && !Settings.StartEvenIfBlocked))
        return;
    if (!Settings.StartsOnJumpPoint)
        RequestStart(agent);
}

void MissionVolumeAgent_G::StartOnJumpPoint(HandleTo<Agent_K> agent)
{
    if (!Settings.StartsOnJumpPoint || !IsPlayerInside)
        return;
    RequestStart(agent);
    // One landing uses it up, whether or not the mission has started: the next does nothing until
    // DelayedStart has run again.
    IsPlayerInside = false;
}

void MissionVolumeAgent_G::StartOnJumpPointAll(HandleTo<Agent_K> agent)
{
    All.ForEach([&](MissionVolumeAgent_G& volume) { volume.StartOnJumpPoint(agent); });
}

// Unlike StartWithLevel this goes through RequestStart unforced, so all settings and the question
// apply. A won mission is left alone even with StartEvenIfWon, and AutoStartForReplay alone
// doesn't count here.
void MissionVolumeAgent_G::TryAutoStart()
{
    if (!Settings.AutoStart && !Settings.AutoStartIfNotWon)
        return;
    if (Record && Record->IsOpen() && !Record->IsWon() && !MissionManager_G::Get().IsVolumeMissionStarted(this))
        RequestStart(ScriptMgr().GetPlayer());
}

void MissionVolumeAgent_G::TryAutoStartAll()
{
    All.ForEach([](MissionVolumeAgent_G& volume) { volume.TryAutoStart(); });
}

bool MissionVolumeAgent_G::IsKeptOutOfThisMode() const
{
    return IsReplayMode() && (Settings.NotInReplayMode || Settings.OnlyInStoryMode);
}

// Needs a Record, which is read without a test.
void MissionVolumeAgent_G::StartWithLevel()
{
    const MissionManager_G& missions = MissionManager_G::Get();
    const bool              automatic =
        GetMissionTypeEntry(Type).AutoStarts || Settings.AutoStart || Settings.AutoStartForReplay || Settings.AutoStartIfNotWon;
    if (!automatic) {
        if (missions.FindMission(Record))
            StartMission(true);  // it came along from another level, and is bound to this volume
        return;
    }
    if (!ScriptMgr().CurrentLevel)
        return;

    const bool againIfWon = Settings.StartEvenIfWon || Settings.AutoStartForReplay || missions.GetPlayMode() == PlayMode::Championship;
    // A check needn't be open. A won mission with AutoStart alone ends here with the message; with
    // AutoStartIfNotWon and StartEvenIfWon it gets past, but the next condition still stops it,
    // silently.
    if ((!Record->IsOpen() && Type != MissionType::Check) || (Record->IsWon() && !againIfWon))
        Console_K::Print("MISSION AUTOSTART NON DEMARREE ( lock ou gagnee )");
    else if (!Settings.AutoStartIfNotWon || !Record->IsWon())
        StartMission(true);
}

// The first demand that isn't met ends the request. Only IsPrevented can tell the player why.
void MissionVolumeAgent_G::RequestStart(HandleTo<Agent_K> agent)
{
    if (!IsPlayer(agent) || !Record)
        return;
    if (Settings.OnlyGameNotFinished && ScriptMgr().GetGameProgress() >= 1)
        return LeaveWorld();
    if (Settings.OnlyWhile && !Settings.OnlyWhile->IsStarted())
        return;
    if (Settings.IsPrevented()) {
        if (Settings.PreventedText > 0)
            ShowTextBox(-1, Settings.PreventedText);
        return;
    }
    // The count must match exactly: with 2 set, a mission played three times doesn't start.
    if (Settings.OnlyAtPlayCount && Record->PlayCount != *Settings.OnlyAtPlayCount)
        return;
    if (Settings.OnlyAfter && !Settings.OnlyAfter->IsWon())
        return;

    const bool isPassedCheck = Record->Type == MissionType::Check && Record->IsWon();
    if (Params.StartText != 0 && !isPassedCheck && Record->IsOpen())
        QueueTextBox(Params.StartText);
    if (Game && Game->GetCharacter(0))
        StartMission(false);
}

// Forcing skips the tests for open and won and the question, but not the one for story mode.
void MissionVolumeAgent_G::StartMission(bool forced)
{
    if (Settings.OnlyInStoryMode && IsReplayMode())
        return LeaveWorld();
    if (Type == MissionType::None)
        return Console_K::Print("Type de mission inconnu");
    if (!Record)
        return;
    // Branches off before the tests below, so a check passes without being open.
    if (Type == MissionType::Check)
        return PassCheck();

    Console_K::PrintError("MISSION Started !");
    if (!forced && !Record->IsOpen()) {
        if (GetMissionTypeEntry(Type).TellsNotOpen)
            Console_K::PrintError("MISSION pas encore ouverte !");
        return;
    }
    if (!forced && Record->IsWon() && !Settings.StartEvenIfWon)
        return Console_K::PrintError("MISSION deja finie !");

    constexpr int aboutMission = 1;  // the same dialog asks before a level's exit
    // A mission of this volume that already runs is pushed again without asking. Otherwise the
    // question only opens a menu, which gets the Reference to name this volume; without a player
    // nothing happens.
    if (forced || !Settings.QuestionText || MissionManager_G::Get().IsVolumeMissionStarted(this))
        MissionManager_G::Get().PushMission(*this);
    else if (Player_G* const player = ScriptMgr().GetPlayer())
        player->OpenGameMenu(MenuMode::YesNo, MenuParams::Of(Reference, *Settings.QuestionText, aboutMission));
}

// A check is never pushed to the mission manager: it is started and won within this one call.
void MissionVolumeAgent_G::PassCheck()
{
    Console_K::PrintError("MISSION Check !");
    // Must be tested before SetWon below, or a first pass would look like a repeated one and show
    // nothing.
    if (!Record->IsWon() || Settings.StartEvenIfWon) {
        if (CollisionVol_K* const volume = GetVolume()) {
            Console_K::PrintError("-------------- Lancement anims du volume mission --------------");
            volume->StartAnims();
        }
        const bool isSceneNext = PlayLevelScene(Settings.StartScene);
        if (!Settings.StartMovie.empty()) {
            gData.Cons->Execute(Lines::ChoosePlayMovie(Settings.StartMovie));
            if (isSceneNext)
                Fade::Out(0);  // it is loaded after the movie, and he would be seen in the level meanwhile
        }
    }
    Record->SetWon(true);
    // Refreshes every volume, not just this one, since the record has changed.
    RefreshAll();
}

// Does nothing without a node or a mover; he also takes over the node's rotation.
void MissionVolumeAgent_G::TakePlayerHere(Creatures_G& player) const
{
    if (Node && player.GetCreatureMover())
        player.GetCreatureMover()->TeleportOrientedAndHold(Node->GetWorldPosition(), Node->WorldRot);
}
