/*
 * Ties a player's agent to his slot in a game: mover, HUD, input context, camera and viewport.
 * Init makes the mover, registering hands it to the game and then builds the rest, and
 * unregistering takes him out again. Showing and hiding the HUD and gauges in a viewport runs
 * through MoveHudsTo. The remaining code takes life from creatures, opens menus and text boxes,
 * and turns messages into relays, mover flags and states.
 */
#include "Creatures/Player_G.h"

#include "Animation/PlayAnim_K.h"
#include "Camera/CameraMove_G.h"
#include "Creatures/DorvauxMove.h"
#include "CutScenes/RtcScriptAgent_G.h"
#include "Flow/GameInput.h"
#include "Flow/GameLogicAgent_G.h"
#include "Flow/LevelAgent_G.h"
#include "Flow/PaddleChecker_G.h"
#include "Flow/ScriptManager_G.h"
#include "Games/Game_K.h"
#include "Guidance/Smell_G.h"
#include "Interface/GlobalInGameDatas_G.h"
#include "Interface/InGameCreatures_G.h"
#include "Interface/InGamePlayer_G.h"
#include "Interface/Words.h"
#include "Kernel/ClassManager_K.h"
#include "Missions/MissionManager_G.h"
#include "Movement/OrderQueue.h"
#include "Movement/PlayerMove_G.h"
#include "Progress/LevelData_G.h"
#include "Scene/Object_K.h"
#include "Services/InputPlatForm_K.h"
#include "Vocabulary/Names.h"
#include "Vocabulary/Texts.h"

namespace {

// MoveHudsTo draws the gauges only for 0 and above, so this value takes them out of sight.
constexpr int NoViewport = -1;

}  // namespace

Player_G::Player_G()
{
    Kind.Set(AgentKind::Player);
    AgentFlags.Set(AgentFlag::SkeletonOverlaps);
}

Player_G::~Player_G()
{
    // This also runs after OnUnRegisterFromGame has taken him out, so the removal has to bear a
    // player who is no longer listed.
    RemoveFromPlayerList(*this);
}

void Player_G::Init()
{
    Friends_G::Init();
    // OnRegisterInGame hands this mover to the game, and GetPlayerMover casts to its type. A mover
    // of another type must not be set here.
    SetMover(gData.ClassMgr->New<PlayerMove_G>("PlayerMove_G"));
}

bool Player_G::MarkUsed()
{
    // A false from the base ends the marking here, before the HUD is reached.
    if (!Friends_G::MarkUsed())
        return false;
    if (Hud)
        Hud->MarkUsed();
    return true;
}

void Player_G::Reset()
{
    Friends_G::Reset();
    // The old behaviours go first. In the other order, what the default event starts would be
    // cancelled along with them.
    CancelAllBehaviors();
    TriggerEvent(EventDefault);
    SmellDirection.reset();
    RaftBonus    = {};
    RaceFinished = false;
    if (Hud)
        Hud->Reset();
    StartRaceIfComputerDriven();
    StoreRestartPlace();
}

void Player_G::Activate()
{
    Friends_G::Activate();
    // The base is activated in either case; the flag only keeps the HUD and gauges from being
    // brought up.
    if (AgentFlags.Has(AgentFlag::StaysInactive))
        return;
    ShowHud();
    MoveHudsTo(ViewportIndex);
}

void Player_G::Deactivate()
{
    Friends_G::Deactivate();
    HideHud();
    if (Gauges)
        Gauges->DeactivateDraw();
}

void Player_G::OnRegisterInGame(HandleTo<Game_K> game)
{
    Friends_G::OnRegisterInGame(game);
    // The slot number must be set before this point: mover, HUD, pad and camera are all looked up
    // by PlayerIndex.
    if (game && GetMover()) {
        game->SetPlayerMover(PlayerIndex, GetPlayAnim(), GetMover());
        GetMover()->SetGroup(UpdateGroup::PlayerMoves);
    }
    AddToPlayerList(*this);
    CreateHud();
    AcquireInputContext();
    ResetCamera();
    if (Node && Node->Object)
        Node->Object->Flags.Set(ObjectFlag::MiddleLayer);

    // Level and missions hear of him last, when he is in the player list and his HUD and input
    // context have been set up.
    if (LevelAgent_G* level = ScriptMgr().LevelAgent.Get())
        level->OnPlayerRegistered(*this);
    if (MissionManager_G* missions = ScriptMgr().MissionMgr.Get())
        missions->NotifyPlayerAdded(*this);
    StartRaceIfComputerDriven();
}

void Player_G::OnUnRegisterFromGame(HandleTo<Game_K> game)
{
    RemoveFromPlayerList(*this);
    // HUD and gauges leave the viewport before the base lets go of the game.
    MoveHudsTo(NoViewport);
    Friends_G::OnUnRegisterFromGame(game);
    // The exchange stores -1 before the old context is deleted, so a second call finds nothing
    // left to delete.
    if (InputContext >= 0)
        gData.InputMgr->DeleteContext(std::exchange(InputContext, -1));
    ScriptMgr().UpdateInterfacesToBeDrawn();
}

PlayerMove_G* Player_G::GetPlayerMover() const
{
    // The cast isn't checked. It rests on Init having set a PlayerMove_G, and a null mover stays
    // null.
    return static_cast<PlayerMove_G*>(GetCreatureMover());
}

void Player_G::StartRaceIfComputerDriven()
{
    if (IsComputerDriven() && GetMover())
        GetCreatureMover()->Orders->PushRaceRaft(true);
}

// ---- His slot in the game ------------------------------------------------------------------------------------------

void Player_G::SetPlayerWordC(int viewport)
{
    // While the HUD isn't active, only the number is kept, and Activate applies it later.
    ViewportIndex = viewport;
    if (Hud && Hud->IsActive())
        MoveHudsTo(viewport);  // a game activates him first, and tells him afterwards where
}

int Player_G::GetPadIndex() const
{
    return ScriptMgr().PadChecker ? ScriptMgr().PadChecker->GetPad(PlayerIndex) : -1;
}

void Player_G::AcquireInputContext()
{
    // A context he already has is replaced only if a pad is there for him and he isn't steered by
    // the computer. With context 3 and pad 1, context 3 is deleted and a new one is made for pad
    // 1; with no pad, context 3 stays. The first call makes one in any case, with -1 for no pad.
    if (InputContext >= 0) {
        if (GetPadIndex() < 0 || IsComputerDriven())
            return;
        gData.InputMgr->DeleteContext(InputContext);
    }
    InputContext = CreateInputContext(IsComputerDriven() ? -1 : GetPadIndex());
}

CameraMove_G* Player_G::GetCamera() const
{
    return CameraMove_G::OfPlayer(Game.Get(), PlayerIndex);
}

void Player_G::ResetCamera()
{
    if (CameraMove_G* camera = GetCamera())
        camera->Reset();
}

// ---- Places --------------------------------------------------------------------------------------------------------

void Player_G::SetCheckpoint(const Vec3f& position, const Quat& rotation)
{
    RestartPosition = position;
    RestartRotation = rotation;
}

Player_G::Placement Player_G::SavePlacement() const
{
    // Without a mover the answer is an empty placement, not a failure, so a caller can't tell the
    // two apart.
    return GetMover() ? Placement{ GetMover()->GetPosition(), GetMover()->GetRotation() } : Placement{};
}

void Player_G::LoadPlacement(const Placement& placement)
{
    if (CreaturesMove_G* mover = GetCreatureMover())
        mover->TeleportOriented(placement.Position, placement.Rotation);
}

// ---- HUD -----------------------------------------------------------------------------------------------------------

InGamePlayer_G* Player_G::GetHud() const
{
    return Hud.Get();
}

void Player_G::CreateHud()
{
    Hud = gData.ClassMgr->New<InGamePlayer_G>("InGamePlayer_G");
    if (!Hud)
        return;
    // Owner, slot and game are filled in before Start, so that it can already use them.
    Hud->Owner       = this;
    Hud->PlayerIndex = PlayerIndex;
    Hud->Game        = Game;
    Hud->Start();
}

void Player_G::ShowHud()
{
    if (!Hud)
        return;
    Hud->SetHudHidden(false);
    Hud->CloseWhatIsOver();
}

void Player_G::HideHud()
{
    if (Hud)
        Hud->SetHudHidden(true);
}

void Player_G::UpdateHudViewport()
{
    // No node, or one out of the world, takes HUD and gauges out of sight without touching
    // ViewportIndex, so the next call can bring them back to the same place.
    MoveHudsTo(Node && !Node->Flags.Has(NodeFlag::OutOfWorld) ? ViewportIndex : NoViewport);
}

void Player_G::MoveHudsTo(int viewport)
{
    if (Hud)
        Hud->AttachToViewport(viewport);
    if (!Gauges)
        return;
    // The gauges are switched off before they are switched on elsewhere. Going from viewport 0 to
    // 1, they would otherwise still be drawn in 0.
    Gauges->DeactivateDraw();
    if (viewport >= 0)
        Gauges->ActivateDraw(viewport);
}

// ---- Life ----------------------------------------------------------------------------------------------------------

bool Creatures_G::LoseEnergy(int points, int reasonText)
{
    constexpr int lowPart = 4;  // a quarter

    ScriptManager_G& script = ScriptMgr();
    // False means that no life was taken. The human cook, an invincible player and blocked
    // gameplay end here, before a mission or the HUD hears of it.
    if (IsHumanCook() || script.Debug.PlayerInvincible || script.IsGameplayBlocked())
        return false;
    // With several players the shared life stays as it is: a hit is only reported to the missions,
    // and the answer is false.
    if (script.GetNbPlayers() > 1) {
        if (points > 0)
            script.MissionMgr->NotifyPlayerHurt(*this);
        return false;
    }

    if (InGamePlayer_G* hud = InGamePlayer_G::OfFirstPlayer(); hud && points > 0)
        hud->Energy.Restart();
    // Negative points give life: -2 adds 2. That is why the HUD, the mission and the lesson ask
    // for points above 0.
    script.Life.AddLife(-points);
    const bool isTold = reasonText != TextId::None && points > 0 && !script.Life.IsDead();  // a scene tells how he died
    if (isTold && IsNewToPlayer(reasonText))
        script.Hud->ShowLesson(reasonText);
    // Multiplying avoids a division that could round. With a MaxLife of 16, a Life of 4 gives 16
    // and is low, while 5 gives 20 and isn't.
    const bool isLow = lowPart * script.Life.Life <= script.Life.MaxLife;
    if (isLow && GetMover())
        GetCreatureMover()->TriggerIngameDialog(TalkEvent::EnergyLow);
    return true;
}

bool Player_G::IsLifePickup(Name_K item)
{
    constexpr Name_K lifeItems[] = { K_NameCrc("IT_LIFE"), K_NameCrc("IT_LIFEFULL"), K_NameCrc("IT_LIFE_PIPE") };

    const PlayerLife& life = ScriptMgr().Life;
    // Below full life this is false even for the three items, since picking them up would then do
    // some good.
    return life.Life >= life.MaxLife && std::ranges::count(lifeItems, item) > 0;
}

// ---- Menus ---------------------------------------------------------------------------------------------------------

bool Creatures_G::OpenGameMenu(MenuMode mode, const MenuParams& params)
{
    // IsPlayer has to come first: the cast to Player_G below relies on it. No menu opens either
    // while his game is off screen or a scene has its actors.
    if (!IsPlayer() || !Game || !Game->IsOnScreen() || IsAnyRtcActorsHandedOver())
        return false;

    auto&                   player = static_cast<Player_G&>(*this);
    InGamePlayer_G* const   hud    = player.GetHud();
    GameLogicAgent_G* const logic  = ScriptMgr().FindGameLogicAgentOfGame(Game);
    // A pause page that is still opening blocks a second request, as does a game without a logic
    // agent.
    const bool              opens  = logic && !(hud && hud->Pause.State == PageState::Opening);
    if (opens) {
        logic->OpenGameMenu(player.GetPlayerIndex(), mode, params);
        if (hud)
            hud->Pause.Reset();
        if (Smell_G* smells = ScriptMgr().Smells.Get())
            smells->Cancel();
    }
    // The loops stop even when nothing new opens, for instance because the page is already on its
    // way.
    player.StopLoopSounds();
    return opens;
}

void Player_G::StopLoopSounds()
{
    constexpr Sound::Id loops[] = {
        Sound::Glide,       Sound::GlideDash,   Sound::GlideBrake, Sound::DashWhoosh,  Sound::DashOnGrass,
        Sound::DashOnEarth, Sound::DashOnMetal, Sound::DashOnWood, Sound::DashOnWater, Sound::DashOnPlain,
        Sound::Sniff,       Sound::Fly,         Sound::FireRun,
    };
    for (const Sound::Id sound : loops)
        StopSound(sound);

    // The rolling sound belongs to the agent of the node he rides, so the loop above, which stops
    // his own sounds, doesn't reach it.
    const Node_K* const ridden = GetMover() ? GetMover()->SuspendedNode.Get() : nullptr;
    if (ridden && ridden->AgentHdl)
        ridden->AgentHdl->StopSound(Sound::BallRoll);
}

void ShowTextBox(int, int textId)
{
    if (GetWords(textId).empty())
        return;  // the game's texts may leave one out
    // A picture that is covered comes back with the menu.
    if (Player_G* player = Friends_G::GetPlayer(0)) {
        Fade::CloseBands(0);
        player->OpenGameMenu(MenuMode::TextBox, MenuParams::Of(0, TextId::TextBoxPrompt, textId));
    }

    // This part runs even if there is no first player. The companion is fetched only where the
    // level is open and its world name doesn't contain DREAM; without a current level it doesn't
    // count as a dream.
    const ScriptManager_G& script  = ScriptMgr();
    const bool             isDream = script.CurrentLevel && script.CurrentLevel->WorldName.find("DREAM") != std::string::npos;
    if (DorvauxMove* companion = script.IsLevelSWOpen() && !isDream ? script.GetDorvauxMove() : nullptr)
        companion->Show(true);
}

// ---- Messages ------------------------------------------------------------------------------------------------------

int Player_G::RunRelay(int code, BehaviorEntry& entry)
{
    return ReactToAny({ MsgRelay1, MsgRelay2 }, &Player_G::RelayToLogicAgent, code, entry);
}

void Player_G::RelayToLogicAgent()
{
    LogicAgent_G* const logic = ScriptMgr().FindLogicAgentOfGame(Game);
    const auto          relay = [&](int message, Agent_K* from) {
        // A message that has come in is removed even if there is no logic agent or sender;
        // otherwise it would still be there at the next look.
        if (!GetMessage(message))
            return;
        if (logic && from)
            from->SendMessage(message, *logic);
        RemoveMessage(message);
    };
    const ObjectThrow_K* const load = GetMover() ? GetCreatureMover()->GetCarried() : nullptr;
    relay(MsgRelay1, this);
    relay(MsgRelay2, this);
    // What he carries speaks for itself here: the sender is the owner of the load, not the player.
    relay(MsgRelayOfCarried, load ? load->GetOwner() : nullptr);
}

void Player_G::OnActionTouches()
{
    // Nothing is touched here. The flag is left on the mover.
    if (CreaturesMove_G* mover = GetCreatureMover())
        mover->MoveFlags.Set(MoveFlag::ActionTouches);
}

void Player_G::OnImpact()
{
    CreaturesMove_G* const mover = GetCreatureMover();
    if (!mover || !Node)
        return;
    // Direction and damage are stored before the state changes, so that the impact state finds
    // them when it begins.
    mover->HitVector = Node->GetInvRotation().RotateVec3(K_ForwardAxis);
    mover->HitDamage = 1;
    mover->SetState(State::Impact);
}
