// A player who has lost leaves the picture and comes back at his checkpoint. All these states are locked.
//
//   ImpactWater --> Drown -----------------.
//                     | no energy left     v
//   other hurts --> DeathBlur ---------> Checkpoint --> Wait
//                     |                    ^
//                     '--> DeathEnd -------'   in a world with a stage for the cut-scenes of death

#include "Movement/CreatureStates_G.h"

#include "Agents/CameraAgent_K.h"
#include "Creatures/EnemyGenerator_G.h"
#include "Creatures/Player_G.h"
#include "Flow/Calm.h"
#include "Flow/LevelManipulator_G.h"
#include "Flow/Lines.h"
#include "Flow/MusicManager_G.h"
#include "Flow/ScriptExternals_G.h"
#include "Flow/ScriptManager_G.h"
#include "Games/Game_K.h"
#include "Interface/Fade.h"
#include "Interface/GlobalInGameDatas_G.h"
#include "Kernel/Console_K.h"
#include "Missions/MissionManager_G.h"
#include "Missions/Mission_Chase.h"
#include "Movement/PlayerMove_G.h"
#include "Objects/IT_COLLECT_G.h"
#include "Objects/IT_Condition.h"
#include "Progress/LevelData_G.h"
#include "Scene/World_K.h"
#include "Vocabulary/Names.h"

namespace {

// Seconds.
constexpr float DrownFade = 0.5f, DrownTime = 1;
constexpr float DeathFade         = 1;
constexpr float AfterDeathTime    = 0.5f;
constexpr float CheckpointFadeOut = 0.3f, CheckpointFadeIn = 0.5f;

constexpr uint32_t PauseEffects = 3, PauseNothing = 0;  // masks of voices

constexpr const char* DeathStage    = "RTC_DEATH";
// The cause's number is the index, so the names have to keep the order of the enum, with the one
// for Hurt last.
constexpr const char* DeathScenes[] = { "DTH_DROW", "DTH_HUMA", "DTH_DOG", "DTH_FALL", "DTH_LONG", "DTH_HEAL" };  // by Death

Mission_Chase* FindChase()
{
    return MissionManager_G::Get().FindRunning<Mission_Chase>();
}

// Paired with LetChaserGoOn, which runs when DeathEnd or Checkpoint is left. Without a running
// chase both do nothing.
void StopChaser()
{
    if (Mission_Chase* const chase = FindChase())
        chase->RestartFromCheckpoint();
}

void LetChaserGoOn()
{
    if (Mission_Chase* const chase = FindChase())
        chase->RequestCutsceneResume();
}

void ApplyDeathRules()
{
    if (IT_Condition* const conditions = ScriptMgr().Conditions.Get())
        conditions->ApplyAll(ConditionContext(ConditionKind::PlayerDied));
}

bool HasDeathStage(const World_K& world, const Game_K* game)
{
    // The whole chain is needed: a stage with a son, a place for the hero under its first son, and
    // a camera. If one link is missing, StateDeathBlur goes straight to the checkpoint.
    const Node_K* const        stage  = world.FindNodeByName(K_NameCrc(DeathStage)).Get();
    const CameraAgent_K* const camera = game ? game->GetCameraAgent(0) : nullptr;
    return stage && stage->FirstSon && stage->FirstSon->FindByName("PERSO_POS") && camera && camera->GetCamera();
}

void PlayDeathScene(Death cause)
{
    // In a chase the human's scene is shown whatever the cause was. Causes beyond Hurt are cut
    // down to it, so the index stays inside the table.
    const Death shown = FindChase() ? Death::Human : std::min(cause, Death::Hurt);
    // The mask and the silence last beyond this function; StateDeathEnd takes both back when it is
    // left.
    gData.SoundMgr->SetPauseMask(PauseEffects);
    ScriptMgr().MusicMgr->SetMusicZone(MusicManager_G::Silence);
    if (const LevelData_G* const level = ScriptMgr().CurrentLevel.Get())
        PlayRtcByName(DeathScenes[static_cast<size_t>(shown)], level->WorldName, DeathStage);
}

void DropAttractedItems(CreaturesMove_G& mover)
{
    if (mover.IsPlayer())
        IT_COLLECT_G::DropAttractedBy(mover.GetCreature());
}

}  // namespace

void CreatureStates_G::StateDrown(float dt, const CreatureInput& input)
{
    if (StateLeaving)
        return ForgetGround();
    if (StateEntered) {
        // The loss comes on entry, once, and before the checks below ask whether he is dead.
        Creature->LoseEnergy(GetUsualEnergyLoss());
        DeathCause = Death::Drowned;
        CountMishap(LeniencyChannel::Third);
        ResetStateDefaults();
        TeleportFallFlag = true;
        Fade::Out(*Creature, DrownFade);
        PlayEffect(Fx::Plunge);
    }
    SetVelocity({});
    // With energy left he waits the full second; a dead player goes on as soon as the picture is
    // dark, which the fade of half a second brings earlier.
    if (StateTime > DrownTime || (IsDeadPlayer() && Fade::IsDark(*Creature))) {
        DropAttractedItems(*this);
        ChangeState(IsDeadPlayer() ? State::DeathBlur : State::Checkpoint);
    }
}

// Until the picture fades, a cut-scene that runs is waited for.
void CreatureStates_G::StateDeathBlur(float dt, const CreatureInput& input)
{
    if (StateLeaving) {
        ApplyDeathRules();
        // Lines that were waiting to be spoken are dropped, so none of them comes up after his
        // return.
        DialogCooldown = DialogDelay = 0;
        PendingDialog                = {};
        return;
    }
    if (StateEntered) {
        Loss.IsFading = false;
        PlaySound(Sound::Death);
        StopTalk();
        if (AnimId == Anim::ImpactLand)  // he won't get up again
            PlayAnim(Anim::HardLandingDead);
    }

    // True only in a frame after the fade was begun below, so the scene doesn't start over a
    // picture that is still bright.
    if (Loss.IsFading && (StateTime > DeathFade || Fade::IsDark(*Creature))) {
        PlayDeathScene(DeathCause);
        return ChangeState(State::DeathEnd);
    }
    // While the other cut-scene runs, only the chaser is held back; the fade and the loss of items
    // wait for its end.
    if (!Loss.IsFading && ScriptMgr().IsCutSceneRunning) {
        StopChaser();
    } else if (!Loss.IsFading) {
        Loss.IsFading = true;
        DropAttractedItems(*this);
        Fade::Out(*Creature, DeathFade);
        StopChaser();
        if (const World_K* const world = CreatureNode->GetWorld(); world && !HasDeathStage(*world, Creature->GetGame().Get())) {
            // This way skips DeathEnd, which otherwise gives the life back on leaving, so it has
            // to be done here.
            ScriptMgr().Life.Respawn(1);
            return ChangeState(State::Checkpoint);
        }
    }
    SetVelocity({});
}

void CreatureStates_G::StateDeathEnd(float dt, const CreatureInput& input)
{
    // Held on entry and let go on leaving under the same name: the screen stays dark between the
    // cut-scene and the checkpoint.
    if (StateEntered)
        Fade::Hold(Dark::Death);
    if (StateLeaving) {
        Fade::LetGo(Dark::Death);
        LetChaserGoOn();
        gData.Cons->Execute(Lines::PlayLevelMusic());
        gData.SoundMgr->SetPauseMask(PauseNothing);
        ScriptMgr().Life.Respawn(1);
        return;
    }
    // Keeps the clock at zero while something is queued, so the half second counts from the moment
    // the queue is empty.
    if (!IsQueueIdle())
        StateTime = 0;  // the cut-scene is still on its way
    SetVelocity({});
    if (StateTime > AfterDeathTime && !ScriptMgr().IsCutSceneRunning)
        ChangeState(State::Checkpoint);
}

void CreatureStates_G::StateCheckpoint(float dt, const CreatureInput& input)
{
    if (StateLeaving) {
        // If something takes him out of this state before the picture was dark, his return is made
        // up for here. After a normal return, or one by a mission, the flag prevents a second.
        if (!Loss.IsBack)
            ComeBack();
        ForgetGround();
        LetChaserGoOn();
        return;
    }
    if (StateEntered) {
        LetGo(false, true);                         // a mission may send him here with anything in his hands
        MoveFlags.Clear(MoveFlag::IgnoresScenery);  // a trap may have swallowed him
        // A pending respawn goes first, and the mission isn't even asked then.
        Loss.IsBack = !Creature->RespawnPending && MissionManager_G::Get().AskRespawnAtCheckpoint(*Creature);
        if (LeaveIf(Loss.IsBack, State::Wait))  // the mission has seen to it
            return;
        DownVector               = -K_UpAxis;
        Creature->RespawnPending = false;
        Fade::Out(*Creature, CheckpointFadeOut);
        // Only the vertical speed is taken away; he drifts on sideways while the picture fades.
        SetVelocity({ Velocity.x, 0, Velocity.z });
        TeleportFallFlag = true;
        if (PlayerMove_G* const player = AsPlayerMove())
            player->ClearDetection();
        SetFlag(MoverFlag::OnSupport, false);
        ScriptMgr().UpdateInterfacesToBeDrawn();
    }

    // Waits for the dark, so that nobody sees him jump to the checkpoint. IsBack lets it happen
    // just once.
    if ((StateTime >= CheckpointFadeOut || Fade::IsDark(*Creature)) && !Loss.IsBack) {
        DropAttractedItems(*this);
        ComeBack();
    }
    // ComeBack has started the fade in, so this holds him until the picture is fully back.
    if (!Fade::IsRunning(*Creature))
        ChangeState(State::Wait);
}

void CreatureStates_G::ComeBack()
{
    // Set before the work begins, so neither the next frame nor the leaving of the state repeats
    // it.
    Loss.IsBack = true;
    if (PlayerMove_G* const player = AsPlayerMove()) {
        player->Trap = {};
        ScriptMgr().Hud->DropSeenHints();
        if (EnemyGenerator_G* const enemies = ScriptMgr().Enemies.Get())
            enemies->ReturnToPosts(*player);
    }
    RespawnAtCheckpoint();
    SetVelocity({});
    // Reset only after he has been put at the checkpoint and stopped. Creatures without a game
    // have no camera to reset.
    if (CameraAgent_K* const camera = Creature->GetGame() ? Creature->GetGame()->GetCameraAgent(GetPlayerIndex()) : nullptr)
        camera->Reset();
    // Needed here too, since a drowned player with energy left gets to the checkpoint without
    // passing DeathBlur.
    ApplyDeathRules();
    PlayAnimCut(Anim::Wait);
    Fade::In(*Creature, CheckpointFadeIn);
    TeleportFallFlag = false;
    MissionManager_G::Get().OnPlayerDeath(*Creature);
}
