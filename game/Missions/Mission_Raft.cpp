#include "Missions/Mission_Raft.h"

#include "Animation/AnimFrame_K.h"
#include "Creatures/Creatures_G.h"
#include "Flow/Defines.h"
#include "Flow/LevelAgent_G.h"
#include "Flow/Lines.h"
#include "Flow/ScriptManager_G.h"
#include "Interface/Fade.h"
#include "Interface/GlobalInGameDatas_G.h"
#include "Interface/InGamePlayer_G.h"
#include "Interface/KeptNotice.h"
#include "Kernel/Console_K.h"
#include "Missions/MissionVolumeAgent_G.h"
#include "Movement/CreaturesMove_G.h"
#include "Physics/V_RAFT.h"
#include "Physics/V_RaftMove.h"
#include "Progress/MissionRecord.h"
#include "Scene/Object_K.h"
#include "Scene/World_K.h"
#include "Vocabulary/MissionRules.h"
#include "Vocabulary/Texts.h"

namespace {

constexpr Name_K ActionMarker = K_NameCrc("STARTACTION"), FlagMarker = K_NameCrc("RIDEFLAG");

// The guide hurries when the player is nearer than this, or past him.
constexpr float KeptDistance = 3, KeptDistanceAtGoal = 6;
constexpr float HurryRate = 3;  // of what is missing, in a second

constexpr float SharpestBend = 0.2f;
constexpr float LevelsOutAt  = 0.99f;  // share of the way

constexpr float FarBehind  = 0.8f;      // of the distance at which he is lost
constexpr float NearlyLost = 2.0f / 3;  // of the gauge

constexpr float StrokePause = 1;  // seconds between two strokes

// Seconds for who begins: until he is told what to do, and until the guide goes on without him.
constexpr float ToLookRound = 2.5f, LongestLook = 6.5f;

constexpr float AlwaysNearRaft = 2;  // squared distance
constexpr float StartFadeTime  = 0.2f;

AnimFrame_K* FindAnimOf(const Node_K& marker)
{
    return marker.GetWorld() ? marker.GetWorld()->FindAnim(marker).Get() : nullptr;
}

void MakeReady(const Node_K& marker)
{
    if (marker.Object && marker.Object->Type == GeometryType::Lod && marker.AgentHdl)
        marker.AgentHdl->Reset();
    if (AnimFrame_K* const anim = FindAnimOf(marker))
        anim->RewindWithLinked();
}

void PlaceGuide(Node_K& guide, const MissionPath& path, float share)
{
    if (share < MissionPath::LastTurn) {
        float bend = K_Clamp(path.GetBendAt(share), -SharpestBend, SharpestBend);
        if (share > LevelsOutAt)
            bend = bend * (MissionPath::LastTurn - share) / (MissionPath::LastTurn - LevelsOutAt);
        guide.SetWorldRotation(path.GetRotationAt(share, bend));
    }
    guide.SetWorldPosition(path.GetPointAt(share));
    guide.UpdateTransform();
}

const V_RaftMove* GetHeroRaft()
{
    const CreaturesMove_G* const hero = GetHeroMover();
    return hero ? hero->GetRiddenRaft() : nullptr;
}

bool IsCaughtByWhirlpool()
{
    return GetHeroRaft() && GetHeroRaft()->IsCaught();
}

bool IsSteering()
{
    constexpr float leastStick = 0.1f;

    return GetHeroRaft() && GetHeroRaft()->GetSteer().GetNorm() > leastStick;
}

bool IsTrying()
{
    return IsSteering() || (GetHeroRaft() && GetHeroMover()->Raft.StrokeTime > -StrokePause);
}

}  // namespace

const MissionPath* Mission_Raft::GetPath() const
{
    return GetVolume() && GetVolume()->GetSons().Path.IsUsable() ? &GetVolume()->GetSons().Path : nullptr;
}

// ---- Start -----------------------------------------------------------------------------------------------------------

void Mission_Raft::Setup(bool restart)
{
    Ride          = {};
    Guide         = {};
    GuideDistance = 0;
    LooksRound    = 0;
    LeftBehind = IsAwaited = false;
    MissionTemplate_G::Setup(restart);
    PutPlayerOnRaft(restart);

    const std::optional<DefineLine> killDistance = GetAgentDefine(GetVolumeNode(), Rule::LostFromRaft);
    KillDistance                                 = killDistance ? killDistance->Float() : -1;
    const std::optional<DefineLine> patience     = GetAgentDefine(GetVolumeNode(), "GUIDEWAITS");
    Patience                                     = patience ? patience->Float() : 0;
    if (const MissionPath* const path = GetPath()) {
        Needs(IsStarted() || GetTimeAllowance() > 0, "time limit");  // then only the player drives the guide on
        Guide = path->Node->FirstSon;
        if (Guide)
            Guide->InsertInWorld(true);
        ReadActions(*path);
        StepGuide(0);
    }

    Fade::In(StartFadeTime);
    FailScene        = GetDefineText(GetVolumeNode(), Rule::FailScene);
    FailScenePlaying = false;
}

void Mission_Raft::PutPlayerOnRaft(bool atCheckpoint)
{
    CreaturesMove_G* const hero = GetHeroMover();
    if (!hero)
        return;

    if (atCheckpoint) {
        hero->TeleportOriented(CheckpointPosture.Position, CheckpointPosture.Rotation);
        Ride = CheckpointRide;
        hero->BoardNearestRaft(true);
    } else {
        hero->BoardNearestRaft(false);
        CheckpointPosture = Posture::Of(*GetHeroNode());
        CheckpointRide    = {};  // the guide belongs to the place
        FlagsPassed       = 0;
        SetOffAt          = IsStarted() ? GetElapsed() : 0;
    }
}

void Mission_Raft::ReadActions(const MissionPath& path)
{
    Actions.Clear();
    const int count = LimitCount(CountSonsNamed(ActionMarker), MaxActions, "actions");
    for (int i = 0; i < count; ++i) {
        const Node_K& marker = *FindSonNamed(ActionMarker, i);
        const float   share  = path.FindNearest(marker.GetWorldPosition());
        Actions.Add({ share, &marker });
        if (share >= Ride.Last)
            MakeReady(marker);
    }
}

void Mission_Raft::BeginAgain()
{
    constexpr float toldFor = 4;

    Fade::Out(0);  // until the view has come after him
    gData.Cons->Execute(Lines::ResetGame(1));
    ScriptMgr().RestoreLevelObjects();  // at once: nothing that he has is counted anew
    Setup(FlagsPassed > 0);
    if (const std::optional<DefineLine> words = GetAgentDefine(GetVolumeNode(), "TEXTFAIL"))
        ScriptMgr().Hud->ShowNotice(words->Int(), toldFor);
}

void Mission_Raft::ReleasePlayer()
{
    MissionTemplate_G::ReleasePlayer();
    CreaturesMove_G* const hero = IsLost() ? GetHeroMover() : nullptr;
    if (!hero || !hero->HasStateFlags(StateFlag::OnRaft))
        return;
    hero->Reset();  // or the raft would take him along
    V_RAFT::ResetAll();
}

// ---- The guide -------------------------------------------------------------------------------------------------------

/// Who loses again and again is given more time, but an easier game alone gives so little that one must steer.
float Mission_Raft::GetGuideTime() const
{
    const float usual = GetVolume()->GetTimeByDifficulty(), most = GetVolume()->GetParam1();
    return most > 0 && usual > most ? GetTimeAllowance() * most / usual : GetTimeAllowance();
}

void Mission_Raft::StepGuide(float dt)
{
    const MissionPath* const path = GetPath();
    const Node_K* const      hero = GetHeroNode();
    if (!Guide || !path || !hero)
        return;

    const bool looksRound = IsToLookRound(dt);
    IsAwaited             = HasToWait();
    if (IsCaughtByWhirlpool())
        Ride.Waited = 0;  // who gets out of it has time to catch up, whatever he has lost before
    else if (IsAwaited)
        Ride.Waited += dt;
    if (!IsAwaited && !looksRound)
        Ride.Time += dt;
    const float duration = GetGuideTime();
    const float schedule = duration > 0 ? Ride.Time / duration : 0;
    CatchUp(*path, hero->GetWorldPosition(), schedule, dt);

    const float share = std::min(Ride.Offset + schedule, 1.0f);
    GuideDistance     = Vec3f::Distance(hero->GetWorldPosition(), path->GetPointAt(share));
    StartActions(share);
    PlaceGuide(*Guide.Get(), *path, share);
    ShowLag(dt);
}

/// Whoever begins, until he sets off or has had time enough.
bool Mission_Raft::IsToLookRound(float dt)
{
    if (IsSteering())  // also who only paddles: he goes ahead
        LooksRound = -1;
    else if (LooksRound >= 0)
        LooksRound += dt;
    return Patience > 0 && LooksRound >= 0 && LooksRound < LongestLook;
}

float Mission_Raft::GetLag() const
{
    return K_Clamp((GuideDistance - KeptDistance) / (GetVolume()->GetScaledParam4() - KeptDistance), 0, 1);
}

/// The bar fills up only for who paddles: who drifts gains nothing of his own while the guide waits for him. In a bend, where the guide is
/// suddenly far off, it follows in its own time.
void Mission_Raft::ShowLag(float dt)
{
    constexpr float catchesUp = 0.8f, fallsBack = 0.8f;  // of the bar, in a second

    InGamePlayer_G* const        hud  = InGamePlayer_G::OfFirstPlayer();
    const CreaturesMove_G* const hero = GetHeroMover();
    if (!hud || !hero)
        return;
    float&      shown = hud->MiniGameGauge.Value;
    const float lag   = GetLag();
    if (dt == 0)
        shown = lag;
    else if (lag > shown)
        shown = K_MinFloat(shown + fallsBack * dt, lag);
    else if (hero->Raft.IsStroking)
        shown = K_MaxFloat(shown - catchesUp * dt, lag);
}

/// Until he is near again, not only a little nearer. It doesn't wait for who lets himself drift.
bool Mission_Raft::HasToWait() const
{
    const bool isPatient = (Ride.Waited < Patience && IsTrying()) || (Patience > 0 && IsCaughtByWhirlpool());
    return isPatient && GuideDistance > (IsAwaited ? KeptDistance : FarBehind * GetVolume()->GetScaledParam4());
}

void Mission_Raft::CatchUp(const MissionPath& path, const Vec3f& player, float schedule, float dt)
{
    const float share    = Ride.Offset + schedule;
    const Vec3f toGuide  = path.GetPointAt(share) - player;
    const float distance = toGuide.GetNorm();
    const float kept     = SuccessDelayArmed ? KeptDistanceAtGoal : KeptDistance;
    const float hurry    = dt * HurryRate / path.GetLength();

    if (path.GetDirectionAt(share).DotProduct(toGuide) < 0)
        Ride.Offset += distance * hurry;
    else if (distance < kept)
        Ride.Offset += (kept - distance) * hurry;
    else if (Ride.Offset < 0)
        Ride.Offset -= hurry;
}

void Mission_Raft::StartActions(float share)
{
    for (const Action& action : Actions) {
        const bool isPassed = action.Marker && Ride.Last < action.Share && action.Share <= share;
        if (AnimFrame_K* const anim = isPassed ? FindAnimOf(*action.Marker.Get()) : nullptr)
            anim->Start();
    }
    Ride.Last = share;
}

// ---- The ride --------------------------------------------------------------------------------------------------------

void Mission_Raft::Update(float dt, bool paused)
{
    MissionTemplate_G::Update(dt, paused);
    if (FailScenePlaying && Watch.IsInVain(dt)) {
        Fade::CloseBands(0);
        return BeginAgain();
    }
    if (paused)
        return;

    if (Guide && GetPath()) {
        StepGuide(dt);
        NoticeFlag();
        FailIfLeftBehind();
    }
    if (HasLeftRaftBehind())
        BeginAgain();
}

/// The guide will be as near there as it is to who keeps up with it, however far behind he was when he passed it.
void Mission_Raft::NoticeFlag()
{
    constexpr float patienceLeft = 0.1f;  // seconds: the way is short from there, and is to be steered, too

    const MissionPath&  path = *GetPath();
    const Node_K* const flag = FindSonNamed(FlagMarker, FlagsPassed);
    const Node_K* const hero = flag ? GetHeroNode() : nullptr;
    if (!hero || path.FindNearest(hero->GetWorldPosition()) < path.FindNearest(flag->GetWorldPosition()))
        return;
    const float guide = path.FindNearest(flag->GetWorldPosition()) + KeptDistance / path.GetLength();
    ++FlagsPassed;
    CheckpointPosture = Posture::Of(*flag);
    CheckpointRide    = { .Waited = K_MaxFloat(Patience - patienceLeft, 0), .Offset = guide, .Last = guide };
}

/// Who paddles all the time lags behind because he brushes along the banks.
void Mission_Raft::FailIfLeftBehind()
{
    const CreaturesMove_G* const hero = GetHeroMover();
    if (SuccessDelayArmed || LeftBehind || !hero)
        return;
    const float limit     = GetVolume()->GetScaledParam4();
    const bool  isWhirled = GetHeroRaft() && GetHeroRaft()->IsInWhirlpool() && !hero->Raft.IsStroking;  // which is told of there
    const bool  isSlow    = GuideDistance > FarBehind * limit && !hero->Raft.IsStroking;
    if ((isSlow || GetLag() > NearlyLost || LooksRound > ToLookRound) && !isWhirled)
        KeepNotice(hero->Raft.StrokeTime > -StrokePause ? TextId::KeepOffBanks : TextId::KeepUp);
    const InGamePlayer_G* const hud = InGamePlayer_G::OfFirstPlayer();
    if (GuideDistance <= limit || (hud && hud->MiniGameGauge.Value < 1))
        return;

    LeftBehind = true;
    if (FailScene.empty())
        return OnFailure(true);
    if (std::exchange(HasSeenFailure, true))
        return BeginAgain();
    gData.Cons->Execute(Lines::StartStrip());
    FailScenePlaying = true;
    Guide->RemoveFromWorld(true);  // the scene brings its own
    PlayLevelScene({ FailScene, {} });
}

bool Mission_Raft::HasLeftRaftBehind() const
{
    const CreaturesMove_G* const hero = GetHeroMover();
    if (KillDistance < 0 || !hero || hero->HasStateFlags(StateFlag::OnRaft))
        return false;

    std::optional<float> nearest;
    for (const V_RAFT* const raft : V_RAFT::GetAll()) {
        if (!raft->GetMover())
            continue;
        const float distance = Vec3f::DistanceSq(hero->GetPosition(), raft->GetMover()->GetPosition());
        nearest              = std::min(nearest.value_or(distance), distance);
    }
    return nearest > std::max(AlwaysNearRaft, KillDistance);
}

void Mission_Raft::OnCutsceneStarted(Name_K cutScene)
{
    MissionTemplate_G::OnCutsceneStarted(cutScene);
    if (IsWon() && GetPath())
        SendHeroRaftAlong(*GetPath());
}

void Mission_Raft::OnCutsceneEnded(Name_K cutScene)
{
    MissionTemplate_G::OnCutsceneEnded(cutScene);
    if (FailScenePlaying)
        BeginAgain();
}

void Mission_Raft::OnVolumeEntered(VolumeAgent_K& volume, HandleTo<Agent_K> agent)
{
    if (!IsFirstEndVolume(volume))
        return;
    if (CreaturesMove_G* const hero = IsUndecided() ? GetHeroMover() : nullptr)
        hero->PlaySound(Sound::GameWon);  // before the picture goes dark
    // The scene that follows tells it.
    ScriptMgr().LevelAgent->SetTextValue(K_NameCrc("runtime"), std::to_string(std::lround(GetElapsed() - SetOffAt)));
    OnSuccess();
}

void Mission_Raft::OnCheckpoint(Creatures_G& creature, VolumeAgent_K& checkpoint)
{
    if (!creature.GetNode())
        return;
    CheckpointRide    = Ride;
    CheckpointPosture = Posture::Of(*creature.GetNode().Get());
}

bool Mission_Raft::RespawnAtCheckpoint(Creatures_G& creature)
{
    if (!IsStarted())
        return false;  // it knows no place yet

    Fade::In(Fade::UsualTime);
    if (CreaturesMove_G* const hero = GetHeroMover())
        hero->TeleportOriented(CheckpointPosture.Position, CheckpointPosture.Rotation);
    Ride = CheckpointRide;
    StepGuide(0);
    ResetHeroCamera();
    Setup(true);
    return true;
}
