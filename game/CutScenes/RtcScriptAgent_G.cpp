// What the beginning, the skipping and the end of a cut-scene do to the game.

#include "CutScenes/RtcScriptAgent_G.h"

#include "Agents/CameraAgent_K.h"
#include "Camera/CameraMove_G.h"
#include "Creatures/Player_G.h"
#include "CutScenes/RtcActors.h"
#include "CutScenes/RtcScripted_G.h"
#include "Flow/LevelAgent_G.h"
#include "Flow/Lines.h"
#include "Flow/ScriptManager_G.h"
#include "Games/GameManager_K.h"
#include "Games/Game_K.h"
#include "Interface/GlobalInGameDatas_G.h"
#include "Interface/InGamePlayer_G.h"
#include "Kernel/ClassManager_K.h"
#include "Kernel/Console_K.h"
#include "Missions/MissionManager_G.h"
#include "Movement/CreaturesMove_G.h"
#include "Movement/MoveMaths.h"
#include "Progress/GameMgr_G.h"
#include "Progress/LevelData_G.h"
#include "Rendering/Renderer_K.h"
#include "Scene/Cameras/Camera_K.h"
#include "Scene/ObjectDatas_K.h"
#include "Scene/World_K.h"
#include "Services/InputState.h"

#include <algorithm>
#include <utility>

namespace {

constexpr float PreloadSpan  = 2;     // seconds whose lines of dialogue are loaded before it begins
constexpr float PreloadDelay = 0.1f;  // ... and that they get for it
// Put into EffectValue while a scene runs; GiveGameBack sets it back to UsualFocus, 50.
constexpr float SceneFocus   = 60;

// Goes through the games in order, and through each one's agents by slot. Empty game slots and
// agents of another class are passed over. The first match wins, and null means there is none,
// which is how the two IsAny functions below get their answer.
RtcScriptAgent_G* FindScriptThat(bool (*fits)(const RtcScriptAgent_G&))
{
    for (int index = 0; index < gData.GameMgr->GetGameCount(); ++index) {
        const Game_K* const game = gData.GameMgr->GetGame(index);
        for (int slot = 0; game && slot < game->GetRtcAgentCount(); ++slot)
            if (auto* const script = dynamic_cast<RtcScriptAgent_G*>(game->GetRtcAgent(slot)); script && fits(*script))
                return script;
    }
    return nullptr;
}

CreaturesMove_G* GetMoverOfPlayer(const Game_K& game, int player)
{
    // Null for a player without a mover as well as for one whose mover is of another class, so
    // callers have to test it.
    return dynamic_cast<CreaturesMove_G*>(game.GetPlayerMover(player));
}

bool IsSteered(const Creatures_G& player)
{
    using enum InputAction;
    return std::ranges::any_of(std::array{ Left, Right, Up, Down },
                               [&](InputAction action) { return player.GetInputAction(action).Value > 0; });
}

// Asked for in Start and again in QuietGame, since the loading delay can lie between the two.
void AskForDepthOfField()
{
    gData.MainRdr->Flags.Set(RenderFlag::DepthOfField);
    gData.MainRdr->EffectValue = SceneFocus;
}

void ShowInFull(const Creatures_G& creature, bool full)
{
    if (const Node_K* const node = creature.GetNode().Get(); node && node->ObjectDatas)
        node->ObjectDatas->Flags.Put(DataFlag::FirstLevelOnly, full);
}

// Undoes for one creature what HandOverActors did to it: the display flag goes back, its mover
// leaves the scene, and the default animation replaces whatever the scene had it play.
void GiveBack(Creatures_G& creature)
{
    ShowInFull(creature, false);
    if (CreaturesMove_G* const mover = creature.GetCreatureMover())
        mover->LeaveCutScene();
    creature.PlayAnim(Anim::Default);
}

}  // namespace

bool IsAnyRtcPlayingWithoutEnd()
{
    return FindScriptThat([](const RtcScriptAgent_G& script) { return script.IsScriptPlaying() && script.HasNoEndInstruction(); });
}

bool IsAnyRtcActorsHandedOver()
{
    // Start sets this for a watched scene before its dialogue is loaded, so the answer can be true
    // while IsScriptPlaying is still false.
    return FindScriptThat([](const RtcScriptAgent_G& script) { return script.HasHandedActorsOver(); });
}

void ContinueFirstRtcScript()
{
    if (RtcScriptAgent_G* const first = FindScriptThat([](const RtcScriptAgent_G& script) { return script.IsScriptPlaying(); }))
        first->RunScript();
}

void RtcScriptAgent_G::Init()
{
    AgentFlags.Clear(AgentFlag::CutScenePlayer);  // not the engine's
    RtcAgent_K::Init();

    // Created by class name through the class manager. GetScripted relies on this exact class, as
    // its cast is unchecked; it may be called only once SetPlayer has run.
    const HandleTo<RtcScripted_G> player(gData.ClassMgr->NewObjectNamed(K_NameCrc("RtcScripted_G"), K_NameCrc("RtcScripted_G")));
    player->Owner = this;
    SetPlayer(player);
}

void RtcScriptAgent_G::OnUnRegisterFromGame(HandleTo<Game_K> game)
{
    ReleaseFxAgents();
    RtcAgent_K::OnUnRegisterFromGame(game);
}

RtcScripted_G& RtcScriptAgent_G::GetScripted() const
{
    return static_cast<RtcScripted_G&>(*GetPlayer());
}

void RtcScriptAgent_G::AddEndListener(HandleTo<Agent_K> listener)
{
    // Whoever asks twice is still told once. EndCutScene leaves the list as it is, so a scene that
    // is started again tells the same listeners.
    if (std::ranges::count(EndListeners, listener) == 0)
        EndListeners.push_back(listener);
}

// ---- The beginning -------------------------------------------------------------------------------------------------

void RtcScriptAgent_G::Start(int viewport)
{
    // Without game, world or tracks nothing is touched: Ended keeps its value, and no console hold
    // is taken.
    if (!Game || !Game->GetWorld() || !GetRtc())
        return;
    ScriptManager_G&           manager = ScriptMgr();
    const LevelData_G* const   level   = manager.CurrentLevel.Get();
    const CutSceneEntry* const entry   = level ? level->GetCutScene(level->FindCutScene(GetRtcName())) : nullptr;

    Viewport                  = viewport;
    Mode                      = entry ? entry->Mode : CutSceneMode::InGame;
    ChecksHandlesAsynch       = entry && entry->ChecksHandlesAsynch;
    manager.IsCutSceneRunning = true;
    manager.RestoreReparentedNodes();

    // Clearing Ended is what lets EndCutScene and Skip do anything. It is true before the first
    // start, so a call that comes earlier has no effect.
    Ended = Over = MissionRequested = HoldsCamera = false;
    Directed.clear();
    // Taken before BeginPlaying activates the game; EndCutScene deactivates it again only if it
    // was off screen here.
    WasOnScreen = Game->IsOnScreen();
    // Has to come before the movers enter the scene and the script moves anyone: ReleasePlayers
    // compares with these places and directions.
    RememberViews();
    AskForDepthOfField();
    if (CameraMove_G* const camera = CameraMove_G::OfPlayer(Game.Get(), 0))
        camera->ResetPlacedDefaults();

    // All of this happens before the dialogue is loaded, so the players are already held during
    // the delay. The hold on the console is let go in EndCutScene or BreakOff.
    if (IsWatched()) {
        gData.Cons->Hold(ConsoleHold::CutScene);
        ActorsHandedOver = true;
        for (int player = 0; player < Game->GetPlayerSlotCount(); ++player)
            if (CreaturesMove_G* const mover = GetMoverOfPlayer(*Game.Get(), player))
                mover->EnterCutScene();
    }

    SetUpCast();
    // With nothing to wait for, the scene begins within this call. Otherwise MsgBeginCutScene
    // comes after 0.1 seconds and BeginBehavior goes on. Begin isn't bound to EventRunningRtc,
    // which is triggered only later, so it is requested by itself.
    if (!GetScripted().PrefetchMessages(PreloadSpan, false))
        return BeginPlaying();
    RequestBehavior(Begin);
    manager.PostDelayedMessage(MsgBeginCutScene, *this, PreloadDelay);
}

bool RtcScriptAgent_G::IsWatched() const
{
    return Mode == CutSceneMode::InGame;
}

void RtcScriptAgent_G::SetUpCast()
{
    // A cast that is already set up is kept. The name of the father node then stays where it is,
    // too.
    if (AgentFlags.Has(AgentFlag::CutSceneRuns))
        return;
    // Taking the name also empties it, so it serves one setup and the next scene doesn't inherit
    // it. No name means no father.
    const std::string      name   = std::exchange(ScriptMgr().RtcFatherDummy, {});
    const HandleTo<Node_K> father = name.empty() ? HandleTo<Node_K>() : Game->GetWorld()->FindNodeByName(K_NameCrc(name));
    GetScripted().Setup(Game->GetWorldHandle(), GetRtc(), this, father, Viewport);
    AgentFlags.Set(AgentFlag::CutSceneRuns);
}

void RtcScriptAgent_G::BeginBehavior()
{
    CancelBehavior(Begin);
    BeginPlaying();
}

void RtcScriptAgent_G::BeginPlaying()
{
    // A watched scene runs at normal speed; EndCutScene brings the fast one back if that bonus is
    // on.
    if (IsWatched())
        gData.TimeFactor = 1;
    Playing = true;
    ScriptMgr().GameMgr->SetFadeVolume(1);
    if (!WasOnScreen)
        gData.GameMgr->ActivateGame(gData.GameMgr->FindGame(Game), -1);
    QuietGame();
    ScriptMgr().Hud->BlockFade(false);
    Fade::LetGo(Dark::Scene);
    if (IsWatched())
        Fade::BeginShow(Fade::UsualTime);
    TakeViewport();

    // Must be empty before the Update below, which plays the tracks up to ScriptTime, 0.001
    // seconds: the instructions found there make up the script.
    Script.clear();
    Current  = -1;
    Skipping = false;
    // Wakes the behaviors bound to this event, such as skipping and arrival; EndCutScene cancels
    // them by the same event.
    TriggerEvent(EventRunningRtc);
    GetScripted().Start(Game);
    GetScripted().Update(ScriptTime);
    // The Update can already have led to EndCutScene. Going on would take actors that were just
    // given back, and nobody would return them.
    if (Ended)
        return;  // it has no length

    if (IsWatched())
        HandOverActors(true);
    // Walks noted up to here are forgotten, so FinishWalks deals only with those that come later.
    GetScripted().Walkers.clear();
    MissionManager_G::Get().NotifyCutsceneStarted(GetRtcName());
    RunScript();
}

void RtcScriptAgent_G::QuietGame()
{
    ScriptMgr().StopVibrations();
    AskForDepthOfField();
    gData.MainRdr->Flags.Clear(RenderFlag::HdrView1);

    // Sounds, messages and HUD items belong to the hero; without one, the page effect is left
    // alone as well.
    Player_G* const player = ScriptMgr().GetPlayer();
    if (!player)
        return;
    player->StopLoopSounds();
    player->RemoveMessages(MsgCutSceneEnds);
    if (InGamePlayer_G* const hud = player->GetHud())
        hud->Items.Clear();
    gData.MainRdr->Flags.Clear(RenderFlag::PageEffect);
}

void RtcScriptAgent_G::TakeViewport()
{
    // A watched film of its own needs no player's camera, whatever the player is doing. Other
    // scenes are decided by their mode below.
    if (ActorsHandedOver && HasNoEndInstruction())
        return Game->DeactivateViewportCamera(Viewport);
    if (!Game->GetPlayerMover(0))
        return;
    // The flag outlasts this call: ReleasePlayers reads it, and then doesn't reset the cameras.
    // The mode with the scene's own camera switches the player's off, unless that flag is set.
    if (Mode == CutSceneMode::ActivePlayer) {
        AgentFlags.Set(AgentFlag::CutSceneKeepsCamera);
        KeepViewportCamera();
    } else if (Mode == CutSceneMode::ActivePlayerRtcCamera && !AgentFlags.Has(AgentFlag::CutSceneKeepsCamera)) {
        Game->DeactivateViewportCamera(Viewport);
    }
}

// ---- The actors ----------------------------------------------------------------------------------------------------

void RtcScriptAgent_G::HandOverActors(bool take)
{
    // Players in the cast are left out here, since HandOverHero treats the hero in its own way.
    // Slots without a creature are passed over.
    for (const HandleTo<Node_K> actor : Actors) {
        Creatures_G* const creature = GetAgentOf<Creatures_G>(actor);
        if (!creature || creature->IsPlayer())
            continue;
        if (!take) {
            GiveBack(*creature);
            continue;
        }
        ShowInFull(*creature, true);
        if (CreaturesMove_G* const mover = creature->GetCreatureMover())
            mover->EnterCutScene();
    }
    HandOverHero(take);
}

void RtcScriptAgent_G::HandOverHero(bool take)
{
    auto* const hero = dynamic_cast<Player_G*>(Game->GetCharacter(0));
    if (!hero || !hero->GetNode())
        return;
    // In a film of its own the hero is switched off and on as a whole, so neither his HUD nor his
    // mover is touched. Both directions ask the same question and so take the same branch.
    if (HasNoEndInstruction())
        return take ? Game->DeactivatePlayer(0) : Game->ActivatePlayer(0);

    if (hero->GetNode()->Flags.Has(NodeFlag::OutOfWorld))
        hero->Show();
    if (take) {
        hero->HideHud();
        if (CreaturesMove_G* const mover = hero->GetCreatureMover())
            mover->EnterCutScene();
    } else {
        hero->ShowHud();
        GiveBack(*hero);
    }
}

// ---- Skipping ------------------------------------------------------------------------------------------------------

void RtcScriptAgent_G::SkipBehavior()
{
    // Further requests to skip that are still waiting are dropped, so one skip is carried out.
    RemoveMessages(MsgSkipCutScene);
    Skip();
    AfterMission::Get().TellTaskAgain();
}

void RtcScriptAgent_G::Skip()
{
    // Ended also covers a scene that was never started, and one that has just finished by itself.
    if (!Game || Game->GetPlayerSlotCount() == 0 || Ended || !SkipAllowed)
        return;
    GetScripted().SkipToEnd();
    GetScripted().Stop();
    GetScripted().Detach();
    Skipping = true;
    if (CameraMove_G* const camera = CameraMove_G::OfPlayer(Game.Get(), 0))
        camera->SendCommand(CameraOrder::Cut);
    gData.SoundMgr->StopDialog();
    FinishWalks();

    // The command that ran last may still be waiting, so it is run again as skipped to complete
    // its work, and RunScript goes on from there. With Current 2 and five commands, 2 is completed
    // and 3 is next. What still waits after that is flushed by EndCutScene.
    if (AreCommandsLeft() && Script.back().Kind != RtcCommandKind::End) {
        RunCommand(Script[static_cast<size_t>(std::max(Current, 0))], true);
        RunScript();
    }
    EndCutScene();
}

/// Who is still on his way is put where he was sent, unless he was put somewhere since.
void RtcScriptAgent_G::FinishWalks()
{
    // The list is emptied first and the loop runs over what was taken out, so nothing RunCommand
    // does to Walkers can disturb it.
    for (const auto& [walker, destination] : std::exchange(GetScripted().Walkers, {})) {
        // Searched backwards, so the latest order to this walker decides. If 0 is his Goto and 1
        // his PlaceActor, the search stops at 1 and he stays there; with the Goto alone, it is run
        // again as skipped and puts him at its goal. A walker that is gone ends the search at
        // once.
        for (int index = Current; walker && index >= 0; --index) {
            const RtcCommand& command = Script[static_cast<size_t>(index)];
            const bool        moves   = command.Kind == RtcCommandKind::Goto || command.Kind == RtcCommandKind::PlaceActor;
            if (!moves || GetMoverOf(command.Actor) != walker.Get())
                continue;
            if (command.Kind == RtcCommandKind::Goto) {
                walker->EnterCutScene();
                // Nobody waits for his arrival any more, as the command below completes the walk.
                CancelBehavior(Arrival);
                RunCommand(command, true);
            }
            break;
        }
    }
}

// ---- The end -------------------------------------------------------------------------------------------------------

void RtcScriptAgent_G::EndCutScene()
{
    ScriptManager_G& manager = ScriptMgr();
    // Cleared even when the rest is passed over, so IsScriptPlaying is false after any call.
    Playing                  = false;
    if (Ended || !Game)
        return;
    if (manager.GameMgr->Bonuses.FastGame)
        gData.Cons->InterpretLine(Lines::SetTimeFactor(true));
    // Done while the scene still counts as running and its actors are still taken, since
    // StopPlaying clears the script.
    if (AreCommandsLeft())
        RunScript(true);

    manager.RestoreReparentedNodes();
    if (IsWatched())
        gData.Cons->Release(ConsoleHold::CutScene);
    // Set before anything below can call back: a second EndCutScene, from Skip or Release for
    // instance, then returns early, and the listeners hear of the end once.
    Ended = true;
    CancelBehaviorsOfEvent(EventRunningRtc);
    StopPlaying();
    // If another watched scene still has the players, they stay with it.
    if (!IsAnyRtcActorsHandedOver())
        ReleasePlayers();

    for (const HandleTo<Agent_K> listener : EndListeners)
        if (listener)
            listener->PostMessage(MsgCutSceneOver, GetHandle());
    ReleaseFxAgents();
    if (!WasOnScreen)
        gData.GameMgr->DeactivateGame(gData.GameMgr->FindGame(Game));
    // Over stays false for a scene that remains loaded, and no lines to shut it are queued.
    Over = ShutsAtEnd;
    if (Over)
        QueueShutLines();
    MissionManager_G::Get().NotifyCutsceneEnded(GetRtcName());
    if (IsWatched())
        manager.LevelAgent->AfterCutScene();
}

/// One that is shut while its lines are being loaded doesn't count as playing, but holds the game already.
void RtcScriptAgent_G::Release()
{
    // It is being released already, so EndCutScene must not queue lines that would shut it again.
    ShutsAtEnd = false;
    EndCutScene();
    RtcAgent_K::Release();
}

void RtcScriptAgent_G::BreakOff()
{
    // Ended is set only if a cut-scene is running, because the first test cuts the second short.
    // With it set, a later EndCutScene neither runs the remaining commands nor tells the
    // listeners.
    if (!ScriptMgr().IsCutSceneRunning || std::exchange(Ended, true))
        return;
    gData.Cons->Release(ConsoleHold::CutScene);
    StopPlaying();
    Fade::CloseBands(0);
}

void RtcScriptAgent_G::StopPlaying()
{
    // Must come before the question below, or this script would find itself and the game would
    // never be given back.
    ActorsHandedOver = false;
    RtcAgent_K::EndCutScene();
    Script.clear();
    Current = -1;

    // One that ran beside the game may end under one that is watched: the game is that one's until it ends, too.
    if (!IsAnyRtcActorsHandedOver())
        GiveGameBack();

    Deactivate();
    CancelAllBehaviors();
    FlushMessages(true);
}

void RtcScriptAgent_G::GiveGameBack()
{
    ScriptMgr().IsCutSceneRunning = false;
    Creatures_G::HideAll(false);
    // A watched scene returns its whole cast and the hero; one beside the game returns only those
    // its script has directed.
    if (IsWatched())
        HandOverActors(false);
    else
        ReleaseDirected();
    gData.SoundMgr->StopDialog();
    ScriptMgr().Hud->CutScene.ClearSubtitle();
    gData.Cons->Flags.Clear(ConsoleFlag::PauseScripts);
    gData.MainRdr->EffectValue = UsualFocus;
    gData.MainRdr->Flags.Clear(RenderFlag::DepthOfField);
}

void RtcScriptAgent_G::ReleaseDirected()
{
    for (const HandleTo<Node_K> actor : std::exchange(Directed, {}))
        if (Creatures_G* const creature = GetAgentOf<Creatures_G>(actor))
            GiveBack(*creature);
}

void RtcScriptAgent_G::RememberViews()
{
    // Every player gets an entry, an empty one if his camera wasn't following him, so that the
    // index stays the player's number.
    ViewsBefore.clear();
    for (int player = 0; player < Game->GetPlayerSlotCount(); ++player) {
        const CreaturesMove_G* const mover  = GetMoverOfPlayer(*Game.Get(), player);
        const CameraMove_G* const    camera = CameraMove_G::OfPlayer(Game.Get(), player);
        const bool                   isSeen = mover && camera && camera->GetMode() == CameraOrder::FollowPlayer;
        ViewsBefore.push_back(isSeen ? ViewBefore{ mover->GetPosition(), mover->GetForwardXZ(),
                                                   FlatDirection(camera->GetTarget() - camera->GetEye()), mover->IsOnJumpPoint() }
                                     : ViewBefore{});
    }
}

/// Whom the scene has neither moved nor turned goes on where he was going: he has the same view as before. So does who was only turned,
/// and still holds his keys. Others see what lies ahead of them now.
void RtcScriptAgent_G::ReleasePlayers()
{
    // A cosine of 0.95 allows a turn of about 18 degrees.
    constexpr float samePlace = 0.1f, sameWay = 0.95f;  // the second is a cosine

    // During a chase, the movers leave the scene even if it only ran beside the game.
    const bool isChased = MissionManager_G::Get().IsMissionTypeRunning(MissionType::Chase);
    for (int player = 0; player < Game->GetPlayerSlotCount(); ++player) {
        // The hero has left it with the actors: a second time would call off his way back from death.
        const bool             hasLeft = player == 0 && IsWatched() && !HasNoEndInstruction();
        CreaturesMove_G* const mover   = GetMoverOfPlayer(*Game.Get(), player);
        if (mover && !hasLeft && (isChased || IsWatched()))
            mover->LeaveCutScene();
        // A camera the player kept needs no reset, except the first player's when the script has
        // placed it.
        const bool           keepsCamera = AgentFlags.Has(AgentFlag::CutSceneKeepsCamera) && !(player == 0 && HoldsCamera);
        CameraAgent_K* const camera      = Game->GetCameraAgent(player);
        if (!camera || keepsCamera)
            continue;
        camera->Reset();
        const ViewBefore before =
            static_cast<size_t>(player) < ViewsBefore.size() ? ViewsBefore[static_cast<size_t>(player)] : ViewBefore{};
        CameraMove_G* const view = CameraMove_G::OfPlayer(Game.Get(), player);
        // Someone moved by 0.05 can still get his old view back; someone moved by 0.3 stays with
        // the camera as it was just reset.
        if (!view || !mover || Vec3f::Distance(mover->GetPosition(), before.Place) >= samePlace)
            continue;
        // Turned toward a point ahead of his old place, he faces the old way again, which is what
        // the test below asks for.
        if (IsSteered(*mover->GetCreature()))
            mover->TurnToward(before.Place + before.Forward);
        // Both directions are compared by their dot product: 1 for the same way, 0 for a quarter
        // turn, which leaves the reset view.
        if (mover->GetForwardXZ().DotProduct(before.Forward) > sameWay)
            view->BeginFrom(before.Direction);
    }
}

void RtcScriptAgent_G::QueueShutLines() const
{
    const LevelData_G* const level = ScriptMgr().CurrentLevel.Get();
    for (int slot = 0; slot < Game->GetRtcAgentCount(); ++slot) {
        // The agent has to look up its own slot, because the line that shuts it names it by
        // number.
        if (Game->GetRtcAgent(slot) != this)
            continue;
        gData.Cons->InterpretLine(ChecksHandlesAsynch ? Lines::AsynchCheckHandles() : Lines::CheckHandles());
        // Slots count from 0 here but from 1 in the line: slot 0 is shut as 1. The check of the
        // handles is queued ahead of it.
        gData.Cons->InterpretLine(Lines::ShutRtc(level ? level->WorldName : Game->GetWorldName(), slot + 1));
    }
}
