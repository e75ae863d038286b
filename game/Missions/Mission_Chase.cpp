#include "Missions/Mission_Chase.h"

#include "Camera/CameraMaths.h"
#include "Camera/CameraMove_G.h"
#include "Camera/CameraQueries.h"
#include "Creatures/Player_G.h"
#include "CutScenes/RtcScriptAgent_G.h"
#include "Flow/Calm.h"
#include "Flow/Defines.h"
#include "Flow/Lines.h"
#include "Flow/ScriptExternals_G.h"
#include "Flow/ScriptManager_G.h"
#include "Flow/VibrationManager_C.h"
#include "Interface/GlobalInGameDatas_G.h"
#include "Interface/InGamePlayer_G.h"
#include "Kernel/Console_K.h"
#include "Missions/MissionManager_G.h"
#include "Missions/MissionVolumeAgent_G.h"
#include "Movement/CreaturesMove_G.h"
#include "Progress/GameMgr_G.h"
#include "Scene/SeadZone_K.h"
#include "Scene/World_K.h"
#include "Vocabulary/HudSounds.h"
#include "Vocabulary/Sounds.h"
#include "Volumes/CheckpointVolAgent_G.h"

namespace {

// Seconds.
constexpr float FadeInTime      = 0.2f;
constexpr float ThroughTheArch  = 0.4f;  // he is seen to get there
constexpr float GraceAtVolumes  = 0.3f;
constexpr float GuidedOnlyAfter = 10;

// The pursuer's cut-scene plays faster by so much for each unit that the player is too far ahead.
constexpr float HastePerUnit   = 0.75f;
constexpr float MostHaste      = 3;
constexpr float CloserPerSpurt = 0.9f;  // behind who runs twice as fast as usual
constexpr float Stumbling      = 0.25f;
constexpr float Gasping = 0.75f, GaspsWithin = 1.7f;  // a share, and a distance: who runs on has a chance to the last
constexpr float Waiting       = 0.01f;
constexpr float CatchingUp    = 8;
constexpr float LeastHandicap = 2.2f;  // a distance
constexpr int   MostStumbles  = 2;     // one after the other: more aren't forgiven to who doesn't jump
constexpr float NoDistance    = 1e-6f;

// Of the pursuer. Nobody gets so near without being caught: it would stand between him and the eye that follows him.
constexpr float Reach      = 0.6f;
constexpr float AtHisHeels = 0.85f;  // no nearer to who has stumbled, until he has set off again
// Of the player: so far ahead, his bar is full.
constexpr float FullLead      = 3;
constexpr float NearlyAbreast = 0.6f;                    // before that it shrinks to nothing
constexpr float BesideHim     = 1;                       // while it only snaps at him, a little is left
constexpr float MostGain      = (FullLead - Reach) / 3;  // by a leap

// Whoever doesn't see the pursuer behind him hears how near it is.
constexpr float LoudWithin = 1.5f, HeardWithin = 6;

constexpr int DeadlyDamage = 1000;  // unless the volume's CATCH_COSTS says otherwise

std::string GetSceneOf(const Node_K* node)
{
    return GetDefineText(node, "RTC");
}

RtcAgent_K* FindScene(const std::string& scene)
{
    return scene.empty() ? nullptr : FindCutSceneAgent(ScriptMgr().GetFirstGame(), K_NameCrc(scene));
}

/// False when it isn't loaded.
bool StopScene(const std::string& scene)
{
    RtcAgent_K* const agent = FindScene(scene);
    if (auto* const script = dynamic_cast<RtcScriptAgent_G*>(agent))
        script->ShutsAtEnd = false;  // the line that keeps it may still be waiting; without it the pursuer would never go back
    if (agent && agent->AgentFlags.Has(AgentFlag::CutSceneRuns))
        agent->EndCutScene();
    return agent != nullptr;
}

void QueueForScene(std::string (*line)(Lines::Text scene, Lines::Text world), const std::string& scene)
{
    gData.Cons->InterpretLine(line(scene, GetCurrentWorldName()));
}

void CatchHero(const Vec3f& direction, int damage)
{
    if (CreaturesMove_G* const hero = GetHeroMover()) {
        hero->HitVector = direction;
        hero->HitDamage = damage;
        hero->MoveFlags.Set(MoveFlag::CaughtByChaser);
    }
}

/// Something that he could jump over.
bool IsLowBetween(const CreaturesMove_G& hero, const Vec3f& from, const Vec3f& to)
{
    constexpr float ankle = 0.06f, waist = 0.2f;

    World_K* const world = hero.GetNode()->GetWorld();
    if (!world)
        return false;
    SeadZone_K zone(*world);
    const auto isBarred = [&](float height) { return TestSegment(zone, from + K_UpAxis * height, to + K_UpAxis * height); };
    return isBarred(ankle) && !isBarred(waist);
}

bool IsLowAhead(const CreaturesMove_G& hero, float near)
{
    return IsLowBetween(hero, hero.GetPosition(), hero.GetPosition() + hero.GetForwardXZ() * near);
}

constexpr float AtOnce = 10;  // seconds: the bar has come to rest by then

void ShowLead(float lead, float dt, bool leaps = false)
{
    constexpr float losing  = 1.2f;              // bars a second
    const float     filling = leaps ? 4 : 0.8f;  // he sees himself get away

    if (InGamePlayer_G* const hud = InGamePlayer_G::OfFirstPlayer()) {
        float&      shown = hud->MiniGameGauge.Value;
        const float share = K_Clamp((FullLead - lead) / (FullLead - Reach), 0, 1);
        shown             = K_Clamp(share, shown - filling * dt, shown + losing * dt);
    }
}

/// The hero, from his feet up, and the pursuer over him are seen whole, and it from before: it comes at him from wherever there is
/// room for that. Answers which way it looks.
Vec3f ShowCatch(const Player_G& hero, const Vec3f& ahead)
{
    constexpr float ankle = 0.03f, chest = 0.12f, pursuerHeight = 0.42f, pursuerLength = 0.7f;
    constexpr float away = 1.3f, above = 0.15f, fov = K_DegToRad(65);
    constexpr float comesFrom[]{ 0, 0.8f, -0.8f, 1.6f, -1.6f, 2.4f, -2.4f, K_Pi };  // beside the way that it came
    constexpr float turns[]{ 0.8f, -0.8f, 1.2f, -1.2f, 0.4f, -0.4f };               // of the eye, from where it looks

    CameraMove_G* const camera = hero.GetCamera();
    World_K* const      world  = hero.GetNode()->GetWorld();
    if (!camera || !world)
        return ahead;

    CreaturesMove_G&     mover = *hero.GetCreatureMover();
    const Vec3f          feet = mover.GetPosition() + K_UpAxis * ankle, body = mover.GetPosition() + K_UpAxis * chest;
    const Vec3f          head = mover.GetPosition() + K_UpAxis * pursuerHeight;
    SeadZone_K           zone(*world);
    Vec3f                looks, target;
    std::optional<Vec3f> eye;
    for (const float turn : comesFrom) {
        looks            = TurnedAboutUp(ahead, turn);
        const Vec3f tail = head - looks * pursuerLength;
        target           = Vec3f::Lerp(body, tail, 0.4f);
        if (TestSegment(zone, head, tail))
            continue;
        eye = FindClearView(mover, std::array{ feet, body, head, Vec3f::Lerp(head, tail, 0.5f), tail }, target,
                            looks * away + K_UpAxis * above, turns);
        if (eye)
            break;
    }
    if (!eye) {
        target = Vec3f::Lerp(body, head, 0.5f);
        eye    = FindFreeDirection(zone, target, away, above);
        looks  = TurnedAboutUp(FlatDirection(*eye - target), turns[0]);
    }

    camera->ShowFrom(*eye, target, fov);
    return looks;
}

/// The stage's own: one that is nearer to him, who may enter it far aside, could lie off the course.
void ActivateCheckpointOf(const VolumeAgent_K& stage, HandleTo<Agent_K> agent)
{
    const Vec3f begin      = stage.GetNode()->GetWorldPosition();
    const auto  distanceOf = [&](const CheckpointVolAgent_G* checkpoint) {
        return Vec3f::DistanceSq(checkpoint->GetNode()->GetWorldPosition(), begin);
    };
    if (!CheckpointVolAgent_G::GetAll().IsEmpty())
        std::ranges::min(CheckpointVolAgent_G::GetAll(), {}, distanceOf)->ActivateVolume(agent);
}

}  // namespace

// ---- Start -----------------------------------------------------------------------------------------------------------

void Mission_Chase::Setup(bool restart)
{
    FirstFadeDone = SecondFadeDone = ResumePending = ScenePlaying = false;
    StopScene(RunningScene);  // of the try before
    StageScene.clear();
    RunningScene.clear();
    Fade::Out(0);
    MissionTemplate_G::Setup(restart);

    if (const MissionVolumeAgent_G* const volume = GetVolume())
        CameraPath = volume->FindSonObject(K_NameCrc("CAMERA"));
    PreloadCutscenes();
    if (Node_K* const node = GetVolumeNode())
        node->InsertInWorld(true);

    PlaceKillMarker(FirstMarker);
    KillMarker = FindSonNamed(K_NameCrc("KILL"));
    if (KillMarker) {
        FirstMarker           = Posture::Of(*KillMarker.Get());
        KillMarker->SoundNear = LoudWithin;
        KillMarker->SoundFar  = HeardWithin;
    }
    Charging.BreakOff();
    if (Node_K* const body = GetBody())
        Lunging.BreakOff(*body);
    LastLeftVolume = LastEnteredVolume = {};
    SteeringDelay = DawdledFor = SparedFor = 0;
    Catch                                  = Lunge::WaysToGloat - 1;
    Stumbles                               = 0;
    BetweenStages = RunsHimDown = HasSetOff = HasTripped = IsHelpTold = WasCaught = HasLostLap = false;
    LeadAtStage                                                                                = FullLead;
    ShowWhatIsNext();
    ShowLead(FullLead, AtOnce);
}

DynArray_K<std::string> Mission_Chase::ListStageScenes() const
{
    DynArray_K<std::string> scenes;
    const Node_K* const     list = FindSonNamed(K_NameCrc("DEF_CheckPoint"));
    for (const Node_K* son = list ? list->FirstSon : nullptr; son; son = son->NextBrother) {
        if (std::string scene = GetSceneOf(son); !scene.empty())
            scenes.Add(std::move(scene));
    }
    return scenes;
}

void Mission_Chase::PlaceKillMarker(const std::optional<Posture>& posture)
{
    if (!posture || !KillMarker)
        return;
    KillMarker->SetWorldPositionRotation(posture->Position, posture->Rotation);
    KillMarker->UpdateTransform();
}

/// Queued: the last try may still have lines in the queue that shut them.
void Mission_Chase::PreloadCutscenes()
{
    const DynArray_K<std::string> scenes = ListStageScenes();
    IsTriedAgain                         = std::ranges::any_of(scenes, FindScene);
    gData.Cons->InterpretLine(Lines::InitPreLoadingRtc());
    WaitsForScene = HasScenes = true;
    for (const std::string& scene : scenes)
        QueueForScene(&Lines::PreLoadingRtc, scene);
}

/// Each of these lines queues others, and so does what happens after the flight: he is to wait for nothing once he is seen again.
void Mission_Chase::ShutCutscenes()
{
    if (!std::exchange(HasScenes, false))
        return;
    DynArray_K<std::string> scenes = ListStageScenes();
    if (std::string first = GetSceneOf(GetVolumeNode()); !first.empty())
        scenes.Add(std::move(first));
    for (const std::string& scene : scenes)
        gData.Cons->Execute(Lines::ShutPreLoadedRtc(scene, GetCurrentWorldName()));
    gData.Cons->InterpretLine(Lines::ShutPreLoadingRtc(GetCurrentWorldName()));
}

/// It comes as soon as the scene that leads it is there: those of later stages are loaded while he runs.
void Mission_Chase::WaitForScene(float dt)
{
    if (LastLeftVolume.IsNull())
        StageScene = GetSceneOf(GetVolumeNode());
    const bool isLoaded = FindScene(StageScene) && (!IsTriedAgain || IsQueueIdle());
    if (isLoaded || Watch.IsInVain(dt))
        return BeginStage();

    Console_K::Print("PRELOADING EN COURS");
}

void Mission_Chase::BeginStage()
{
    WaitsForScene = false;
    ScenePlaying  = LastLeftVolume.IsNull();
    RunningScene  = StageScene;
    StartScene();
}

/// At once: the console may still be loading others.
void Mission_Chase::StartScene()
{
    RtcAgent_K* const agent = FindScene(StageScene);
    if (!agent || ScriptMgr().Debug.CheatNoRtc)
        return;
    agent->Start(0);
    if (auto* const script = dynamic_cast<RtcScriptAgent_G*>(agent))
        script->ShutsAtEnd = false;  // it may be needed once more
}

// ---- The flight ------------------------------------------------------------------------------------------------------

void Mission_Chase::Update(float dt, bool paused)
{
    MissionTemplate_G::Update(dt, paused);
    if (WaitsForScene && !RunsHimDown)
        WaitForScene(dt);
    if (!FirstFadeDone && IsQueueIdle()) {
        FirstFadeDone = true;
        Fade::In(FadeInTime);
    }
    if (paused)
        return GloatOverCaught(dt);

    if (!SecondFadeDone && ScriptMgr().IsCutSceneRunning) {
        SecondFadeDone = true;
        Fade::In(FadeInTime);
    }
    if (!ResumePending)
        Steer(dt);
    else if (!IsCutscenePlaying())
        ResumeScene();
}

void Mission_Chase::ResumeScene()
{
    ResumePending = false;
    if (ScenePlaying)
        StartScene();
}

void Mission_Chase::Steer(float dt)
{
    if (!BetweenStages && SteeringDelay > 0)
        SteeringDelay -= dt;
    CreaturesMove_G* const hero = GetHeroMover();
    if (!KillMarker || !hero)
        return;
    KeepShadeOnGround();
    WatchLeap(*hero, dt);
    HopOverHurdle(*hero, dt);
    if (RunsHimDown) {
        ShowLead(Reach, dt);
        return RunDown(*hero, dt);
    }
    if (Node_K* const body = GetBody(); body && !Charging.IsOn())
        Lunging.Step(*body, *ScriptMgr().GetPlayer(), GetGoal(), dt);
    if (Charges(*hero, dt))
        return;

    const Vec3f toHero      = hero->GetPosition() - KillMarker->GetWorldPosition();
    const float distance    = toHero.GetNorm();
    const float lead        = KillMarker->WorldRot.RotateVec3(K_ForwardAxis).DotProduct(toHero);
    const bool  playsItself = ScriptMgr().Hud->AutoCompletionMarker;
    const bool  isOutOfPlay = hero->HasStateFlags(StateFlag::Locked);
    // However far aside he is, it has him as soon as it is abreast of him.
    const float ahead = SteeringDelay > 0 ? 1 : K_Clamp((lead - Reach) / NearlyAbreast, 0, 1);
    // Nor is it far behind who sees it beside him.
    const float seen =
        Lunging.Tumbles() ? distance : K_MaxFloat(Vec3f::Distance(hero->GetPosition(), GetPursuer()->GetWorldPosition()), BesideHim);
    ShowLead(std::lerp(Reach, K_MinFloat(distance, seen), ahead), dt, StumblesFor > 0);
    // Nor does a line between two stages save who stands on it.
    const bool isCaught = Dawdles(*hero, toHero, dt) || (SteeringDelay <= 0 && SparedFor <= 0 && lead < Reach);
    if (isCaught && !playsItself && !isOutOfPlay)
        return HaltPursuer();
    RtcAgent_K* const scene = FindScene(StageScene);
    if (SteeringDelay > 0) {
        if (scene && LeadAtStage < FullLead)
            scene->SetSpeed(1);
        return;
    }

    SetOffAnew(dt);
    if (scene) {
        // The faster he flees, the closer it keeps to him: only a leap over a bench shakes it off.
        const float spurt  = K_MaxFloat(hero->GetVelocity().GetNormXZ() / hero->GetParam(Tuning::MoveSpeed), 1);
        const float tooFar = distance - hero->GetParam(Tuning::ChaserDistance) + CloserPerSpurt * (spurt - 1);
        const float most   = !WasCaught && distance < GaspsWithin ? Gasping : 1;
        const float haste  = tooFar > 0 || distance <= NoDistance ? std::min(MostHaste, 1 + tooFar * HastePerUnit) : most;
        const bool  waits  = SparedFor > 0 && lead < AtHisHeels;
        if (distance < LeadAtStage)
            LeadAtStage = FullLead;
        const bool stumbles = StumblesFor > 0 && distance < LeadAtLeap + MostGain;
        scene->SetSpeed(waits ? Waiting : LeadAtStage < FullLead ? CatchingUp : stumbles ? std::min(haste, Stumbling) : haste);
    }
}

void Mission_Chase::AwaitCharge(const Node_K& stage)
{
    EndCharge();
    for (const Node_K* son = stage.FirstSon; son; son = son->NextBrother)
        if (son->GetNameId() == K_NameCrc("CHARGE")) {
            Charging.Await(son->GetWorldPosition());
            TextOfCharge = static_cast<int>(GetDefineNumber(son, "TEXT", TextId::None));
        }
}

void Mission_Chase::EndCharge()
{
    if (Node_K* const body = GetBody(); body && Charging.IsOn())
        Lunging.ComeFrom(*body);
    Charging.BreakOff();
}

/// Meanwhile nobody is behind him. Answers whether it goes on.
bool Mission_Chase::Charges(CreaturesMove_G& hero, float dt)
{
    constexpr float told = 3, afterwards = 1.5f;  // seconds

    Node_K* const body = GetBody();
    if (!body || hero.HasStateFlags(StateFlag::Locked))
        return Charging.IsOn();
    if (Charging.BeginsAt(*body, hero))
        ScriptMgr().Hud->ShowNotice(TextOfCharge, told);
    if (!Charging.IsOn())
        return false;

    // What leads it comes along, and waits behind him.
    const Vec3f toHero = hero.GetPosition() - KillMarker->GetWorldPosition();
    if (RtcAgent_K* const scene = FindScene(StageScene))
        scene->SetSpeed(toHero.GetNorm() > FullLead ? MostHaste : Stumbling);
    constexpr float headOn = 2;  // it is there so much sooner than from behind
    ShowLead(Vec3f::Distance(body->GetWorldPosition(), hero.GetPosition()) / headOn, dt);
    const Charge::Course course = Charging.Step(*body, hero, !hero.IsLanded() && !IsHelpedOver, dt);
    if (course == Charge::Course::IsLeapt) {
        hero.ChangeState(State::DoubleJump);  // off its back
        ScriptMgr().PlayHudSound(HudSound::Ring);
        ScriptMgr().Vibrate(ScriptMgr().GetPlayer(), Vibration::Tap, 0);
        StumblesFor = afterwards;
    }
    const bool isCaught = course == Charge::Course::Strikes || Dawdles(hero, toHero, dt);
    if (isCaught && !ScriptMgr().Hud->AutoCompletionMarker)
        HaltPursuer();
    else if (course == Charge::Course::IsOver)
        EndCharge();
    return true;
}

/// Who takes off by himself, and so clears what lies in his way, gains on his pursuer: that falls over it, and he lands in a spurt. Who
/// hops on and on gains nothing.
void Mission_Chase::WatchLeap(CreaturesMove_G& hero, float dt)
{
    constexpr float seconds = 1, ranBefore = 0.4f, told = 2.5f;
    constexpr float before = 0.7f, behind = 0.8f;  // whoever lands farther away has leapt in a dash, and needs no spurt

    StumblesFor -= dt;
    const bool leaps  = !hero.IsLanded();
    const bool wasLow = std::exchange(IsBeforeLow, !leaps && IsLowAhead(hero, before));  // once he is up, his feet may be as high as that
    if (leaps == std::exchange(IsLeaping, leaps))
        return;
    if (leaps) {
        IsOwnLeap   = hero.IsJumping() && HeldUpFor == 0 && SinceJump > ranBefore && wasLow;
        TookOffFrom = hero.GetPosition();
        LeadAtLeap  = Vec3f::Distance(TookOffFrom, KillMarker->GetWorldPosition());
        return;
    }
    if (!std::exchange(IsOwnLeap, false) || !IsLowBetween(hero, TookOffFrom, hero.GetPosition()))
        return;
    StumblesFor = seconds;
    Stumbles    = 0;
    if (!Charging.IsOn())
        Lunging.Tumble();
    if (hero.RawStick.DotProduct(hero.GetForwardXZ()) > 0 && IsLowAhead(hero, -behind))
        hero.ChangeState(State::Dash);
    ScriptMgr().PlayHudSound(HudSound::Ring);
    if (Node_K* const body = GetBody(); body && body->AgentHdl)
        body->AgentHdl->PlaySound(Sound::Cry, SoundInWorld);
    if (!std::exchange(HasTripped, true))
        ScriptMgr().Hud->ShowNotice(static_cast<int>(GetDefineNumber(GetVolumeNode(), "TEXTTRIPS", TextId::None)), told);
}

/// Nothing low holds him for long. Whoever has jumped a little too early, and comes down right before it, hops on at once, also over who
/// charges; who forgets to jump, at a run or in a dash, knocks against it, and is over it a moment later: each time the same.
void Mission_Chase::HopOverHurdle(CreaturesMove_G& hero, float dt)
{
    constexpr float before = 0.42f, against = 0.2f, askance = 0.3f, touching = 0.1f;
    constexpr float meansTo = 1.5f, heldUp = 0.6f, dazed = 0.3f, setsOff = 1.5f, told = 3;  // seconds

    SinceJump           = hero.IsJumping() && !IsHelpedOver ? 0 : SinceJump + dt;
    const bool wades    = hero.GetState() == State::StickyRun && !KnowsTheWay(LastEnteredVolume.Get());
    const bool stumbles = IsHelpedOver || wades || (HeldUpFor > 0 && hero.GetState() == State::DashBump);
    SparedFor           = stumbles && Stumbles <= MostStumbles ? setsOff : SparedFor - dt;
    if (!hero.IsLanded() || hero.HasStateFlags(StateFlag::Locked))
        return;
    const bool runsOn = hero.RawStick.DotProduct(hero.GetForwardXZ()) > 0;
    HeldUpFor         = runsOn && IsLowAhead(hero, askance) ? HeldUpFor + dt : 0;
    IsHelpedOver &= HeldUpFor > 0 || hero.IsJumping();
    const bool bumps = hero.GetState() == State::DashBump;
    const bool hasStumbled =
        (WasCaught || !KnowsTheWay(LastEnteredVolume.Get())) && (bumps ? HeldUpFor > 0 && hero.GetStateTime() > dazed : HeldUpFor > heldUp);
    if (bumps && !hasStumbled)
        return;
    IsHelpedOver |= hasStumbled;
    if (hasStumbled && !std::exchange(IsHelpTold, true))
        ScriptMgr().Hud->ShowNotice(static_cast<int>(GetDefineNumber(GetVolumeNode(), "TEXTHELPS", TextId::None)), told);
    if (hasStumbled || (SinceJump < meansTo && IsLowAhead(hero, hero.IsJumping() ? before : against)))
        hero.ChangeState(State::Jump);
    else if (HeldUpFor > 0 && IsLowAhead(hero, touching)) {
        ++Stumbles;
        hero.ChangeState(State::DashBump);
    }
}

bool Mission_Chase::KnowsTheWay(const Agent_K* stage)
{
    return stage && GetAgentDefine(stage->GetNode().Get(), "UNAIDED");
}

/// He has set off, and then stands there or turns back: it is on him at once. Before that he may look round for a while.
bool Mission_Chase::Dawdles(const CreaturesMove_G& hero, const Vec3f& away, float dt)
{
    constexpr float patience = 0.6f, looksRound = 3.5f;  // seconds
    constexpr float wish = 0.2f, turnsBack = -0.6f;      // of the stick, and a cosine

    const bool flees = hero.RawStick.GetNormXZ() > wish && FlatDirection(hero.RawStick).DotProduct(FlatDirection(away)) > turnsBack;
    HasSetOff |= flees;
    DawdledFor = flees || SparedFor > 0 ? 0 : DawdledFor + (hero.IsLanded() ? dt : 0);
    return DawdledFor > (HasSetOff ? patience : looksRound);
}

/// Nobody is safe because the first stage's cut-scene has come to a stop: it begins once more.
void Mission_Chase::SetOffAnew(float dt)
{
    constexpr float patience = 3;  // seconds: it puffs itself up before it sets off

    const Vec3f place = KillMarker->GetWorldPosition();
    StoodFor          = ScenePlaying && Vec3f::Distance(std::exchange(LastPlace, place), place) < K_Epsilon ? StoodFor + dt : 0;
    if (StoodFor > patience) {
        StoodFor = 0;
        ResumeScene();
    }
}

/// Also while its cut-scene lets it flutter over a bench: right before the eye it would darken half of the picture.
void Mission_Chase::KeepShadeOnGround() const
{
    Node_K* const body  = GetBody();
    Node_K* const shade = body ? body->NextBrother : nullptr;
    if (!shade || !FirstMarker)
        return;
    const Node_K& caster = Charging.IsOn() ? *body : *KillMarker.Get();
    Vec3f         below  = caster.GetWorldPosition();
    below.y              = FirstMarker->Position.y;
    shade->SetWorldPositionRotation(below, Quat::FromTo(K_ForwardAxis, FlatDirection(caster.WorldRot.RotateVec3(K_ForwardAxis))));
    shade->UpdateTransform();
}

/// It leaves the way that its cut-scene leads it, and goes on from where its body is seen.
void Mission_Chase::HaltPursuer()
{
    const Node_K* const          seen = GetPursuer();
    const std::optional<Posture> here = seen ? std::optional(Posture::Of(*seen)) : std::nullopt;
    if (IsCutscenePlaying())
        StopScene(StageScene);  // leads it to the stage's end
    WaitsForScene &= LastLeftVolume.IsNull();
    PlaceKillMarker(here);
    Charging.BreakOff();
    if (Node_K* const body = GetBody())
        Lunging.BreakOff(*body);
    RunsHimDown = true;
}

/// However far aside he is, he sees who catches him.
void Mission_Chase::RunDown(const CreaturesMove_G& hero, float dt)
{
    constexpr float speed = 4, turn = 15;

    const Posture now      = Posture::Of(*KillMarker.Get());
    const Vec3f   way      = hero.GetPosition() - now.Position;
    const Quat    towards  = Quat::FromTo(K_ForwardAxis, FlatDirection(way));
    const float   distance = way.GetNorm();
    if (distance > Reach)
        return PlaceKillMarker(
            Posture{ now.Position + way * (speed * dt / distance), Quat::Slerp(now.Rotation, towards, K_MinFloat(turn * dt, 1)) });
    if (hero.HasStateFlags(StateFlag::Locked))
        return;
    Catch = (Catch + 1) % Lunge::WaysToGloat;
    IsHelpTold &= WasCaught;
    WasCaught = true;
    CatchHero(-way, GetCostOfCatch());
    PlaceKillMarker(Posture{ hero.GetPosition(), Quat::FromTo(K_ForwardAxis, ShowCatch(*ScriptMgr().GetPlayer(), FlatDirection(way))) });
}

/// For as long as that is seen the game waits, but neither he nor the pursuer.
void Mission_Chase::GloatOverCaught(float dt)
{
    const CreaturesMove_G* const hero = GetHeroMover();
    Node_K* const                body = KillMarker ? GetBody() : nullptr;
    if (RunsHimDown && body && hero && hero->GetState() == State::TeleportFall && !ScriptMgr().Paused)
        Lunging.Gloat(*body, *ScriptMgr().GetPlayer(), Catch, dt);
}

/// Nobody dies of one that only costs something, and beginners lose nothing. Whoever has nothing left to lose begins his lap anew.
int Mission_Chase::GetCostOfCatch()
{
    std::optional<DefineLine> costs = GetAgentDefine(GetVolumeNode(), "CATCH_COSTS", Catch);
    if (!costs)
        costs = GetAgentDefine(GetVolumeNode(), "CATCH_COSTS");
    if (!costs)
        return DeadlyDamage;
    const bool isEasy = ScriptMgr().GameMgr->GetDifficulty() < Difficulty::Normal;
    HasLostLap        = !isEasy && ScriptMgr().Life.Life <= costs->Int();
    const int cost    = isEasy || HasLostLap ? 0 : costs->Int();
    if (const int told = costs->Int(HasLostLap ? 3 : cost > 0 ? 1 : 2); told > 0)
        ScriptMgr().Hud->ShowNotice(told, 0);
    if (HasLostLap)
        GoBackToLapStart();
    return cost;
}

/// A lap has the same rules all the way.
void Mission_Chase::GoBackToLapStart()
{
    const auto isLater = [this](int end) { return KnowsTheWay(FindSonVolumeOfClass(end, EndVolumeClass)); };

    int begin = GetNextEnd() - 1;
    if (begin < 0)
        return;  // it is the first stage
    while (begin > 0 && isLater(begin - 1) == isLater(begin))
        --begin;
    LastEnteredVolume = FindSonVolumeOfClass(begin, EndVolumeClass);
    ShowWhatIsNext();
    ActivateCheckpointOf(*FindSonVolumeOfClass(begin, EndVolumeClass), ScriptMgr().GetPlayer());
}

// ---- Stages ----------------------------------------------------------------------------------------------------------

int Mission_Chase::GetNextEnd() const
{
    const Agent_K* const last = LastEnteredVolume.Get();
    return last ? IndexOfSonVolume(*last, EndVolumeClass) + 1 : 0;
}

bool Mission_Chase::IsDue(const VolumeAgent_K& end) const
{
    return !HasDefine("INORDER") || LastEnteredVolume.Get() == &end || IndexOfSonVolume(end, EndVolumeClass) == GetNextEnd();
}

/// The last one's things are seen a stage earlier, and stay for the film that is shown when he has won.
void Mission_Chase::ShowWhatIsNext(bool isOver) const
{
    if (!HasDefine("INORDER"))
        return;
    const int count = CountSonVolumesOfClass(EndVolumeClass);
    for (int end = 0; end < count; ++end) {
        const bool stands = isOver ? IsWon() && end == count - 1 : end <= GetNextEnd() + (end == count - 1);
        for (Node_K* thing = FindSonVolumeOfClass(end, EndVolumeClass)->GetNode()->FirstSon; thing; thing = thing->NextBrother)
            stands ? thing->InsertInWorld(true) : thing->RemoveFromWorld(true);
    }
}

void Mission_Chase::OnVolumeEntered(VolumeAgent_K& volume, HandleTo<Agent_K> agent)
{
    if (!IsDue(volume))
        return;

    SteeringDelay     = GraceAtVolumes;
    BetweenStages     = true;
    RunsHimDown       = false;
    ScenePlaying      = false;
    LastEnteredVolume = &volume;
    ShowWhatIsNext();

    if (LastLeftVolume.Get() == &volume)  // he has turned back
        HaltPursuer();
    ActivateCheckpointOf(volume, agent);

    if (volume.GetNode()->GetNameId() == StageEnd || IsWon() || IsLost())
        return;
    Fade::Out(ThroughTheArch);
    OnSuccess();
}

void Mission_Chase::OnVolumeLeft(VolumeAgent_K& volume, HandleTo<Agent_K> agent)
{
    if (!IsDue(volume))
        return;

    LastLeftVolume = &volume;
    if (const CreaturesMove_G* const hero = KillMarker ? GetHeroMover() : nullptr)
        LeadAtStage = K_MaxFloat(Vec3f::Distance(hero->GetPosition(), KillMarker->GetWorldPosition()), LeastHandicap);
    SteeringDelay = GraceAtVolumes;
    BetweenStages = false;
    AwaitCharge(*volume.GetNode().Get());
    if (volume.GetNode()->GetNameId() != StageEnd || !GetAgentDefine(volume.GetNode().Get(), "RTC"))
        return;

    StageScene = GetSceneOf(volume.GetNode().Get());
    if (WaitsForScene)
        return;  // begins with it
    const auto here        = KillMarker ? std::optional(Posture::Of(*KillMarker.Get())) : std::nullopt;
    const bool stoppedLast = StopScene(RunningScene);  // leads the pursuer to the stage's end, where he is
    PlaceKillMarker(here);
    if (StageScene.empty() || (IsCutscenePlaying() && !stoppedLast))
        return;
    WaitsForScene = true;
}

/// The level was reset: he stands at its start, where he would be caught again and again.
void Mission_Chase::OnGameLogicStarted()
{
    if (IsStarted() && !IsWon())
        IssueStart();
}

void Mission_Chase::OnCutsceneEnded(Name_K cutScene)
{
    if (ResumePending)
        ResumeScene();
}

void Mission_Chase::RestartFromCheckpoint()
{
    if (Player_G* const hero = ScriptMgr().GetPlayer())
        OnReturnedToCheckpoint(*hero);
}

/// However near it was when he first came there, he sets off with a full lead.
void Mission_Chase::OnReturnedToCheckpoint(Creatures_G& creature)
{
    HaltPursuer();
    if (const CreaturesMove_G* const hero = LastEnteredVolume.IsNull() ? nullptr : GetHeroMover()) {
        const Vec3f ahead = hero->GetForwardXZ();
        PlaceKillMarker(Posture{ hero->GetPosition() - ahead * FullLead, Quat::FromTo(K_ForwardAxis, ahead) });
    }
    if (std::exchange(HasLostLap, false))
        ScriptMgr().Life.AddLife(PlayerLife::MostLife);
    RunsHimDown = HasSetOff = false;
    LeadAtStage             = FullLead;
    DawdledFor              = 0;
    LastLeftVolume          = {};
    ShowLead(FullLead, AtOnce);
}

/// In the first stage it has less room behind him. In all others it is already where he gets a full lead.
Mission_Chase::AfterDeath Mission_Chase::OnPlayerDeath(Creatures_G& creature)
{
    if (LastEnteredVolume.IsNull())
        PlaceKillMarker(FirstMarker);
    return AfterDeath::GoesOn;
}

// ---- The end ---------------------------------------------------------------------------------------------------------

MissionRecord* Mission_Chase::GetAutoCompletionRecord()
{
    return Elapsed > GuidedOnlyAfter ? GetRecord() : nullptr;
}

void Mission_Chase::OnSuccess()
{
    if (IsWon())
        return;
    MissionTemplate_G::OnSuccess();
    ScriptMgr().Life.AddLife(PlayerLife::MostLife);  // he gets his breath back
    EndPursuit();
}

void Mission_Chase::Abandon()
{
    EndPursuit();
    if (Node_K* const node = GetVolumeNode())
        node->RemoveSonsFromWorld();
}

void Mission_Chase::EndPursuit()
{
    ResumePending = false;
    StopScene(StageScene);
    ShowWhatIsNext(true);
    PlaceKillMarker(FirstMarker);
    if (KillMarker)
        KillMarker->RemoveFromWorld(true);  // with who pursues
    BetweenStages = RunsHimDown = false;
    SteeringDelay               = 0;
    ShutCutscenes();
}

Vec3f Mission_Chase::GetGoal() const
{
    const int                  last = CountSonVolumesOfClass(EndVolumeClass) - 1;
    const VolumeAgent_K* const goal = FindSonVolumeOfClass(std::min(GetNextEnd() + 1, last), EndVolumeClass);
    return goal ? goal->GetNode()->GetWorldPosition() : K_ZeroVector;
}

std::optional<Vec3f> Mission_Chase::GetWayPast() const
{
    constexpr float near = 0.2f;

    const CreaturesMove_G* const hero  = GetHeroMover();
    const Agent_K* const         stage = WasCaught && KnowsTheWay(LastEnteredVolume.Get()) ? LastEnteredVolume.Get() : nullptr;
    for (const Node_K* son = hero && stage ? stage->GetNode()->FirstSon : nullptr; son; son = son->NextBrother) {
        const Vec3f place = son->GetWorldPosition(), way = place - stage->GetNode()->GetWorldPosition();
        if (son->GetNameId() == K_NameCrc("PAST") && (place - hero->GetPosition()).DotProduct(FlatDirection(way)) > near)
            return place;
    }
    return {};
}

bool Mission_Chase::GetSmellTarget(Vec3f& position) const
{
    const VolumeAgent_K* const end = FindSonVolumeOfClass(GetNextEnd(), EndVolumeClass);
    if (end)
        position = end->GetNode()->GetWorldPosition();
    return end != nullptr;
}
