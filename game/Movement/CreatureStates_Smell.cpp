// Standing still: to sniff, or for as long as a cut-scene lasts.
//
//   SMELLOSEARCH -> WAIT, CARRYWAIT, IMPACT
//   WAITRTC      -> WAIT

#include "Movement/CreatureStates_G.h"

#include "Creatures/Creatures_G.h"
#include "Flow/Defines.h"
#include "Flow/ScriptManager_G.h"
#include "Guidance/Smell_G.h"
#include "Interface/GlobalInGameDatas_G.h"
#include "Missions/MissionManager_G.h"
#include "Missions/MissionVolumeAgent_G.h"
#include "Missions/Mission_Tutorial.h"
#include "Objects/IT_Carrying.h"
#include "Progress/LevelData_G.h"
#include "Progress/MissionRecord.h"
#include "Vocabulary/HudSounds.h"
#include "Vocabulary/MissionRules.h"
#include "Vocabulary/Texts.h"

namespace {

/// False also in a game that has no such level or mission.
bool IsWon(std::string_view level, std::string_view mission)
{
    const MissionRecord* const record = ScriptMgr().FindLevelQuietly(level) ? ScriptMgr().IsMissionConditionMet(level, mission) : nullptr;
    return record && record->IsWon();
}

/// Who jumps on a slide, or skids, has a flight of his own.
bool FollowsJumpCurve(State jump)
{
    return GetStateInfo(jump).Flags.Has(StateFlag::Jumping) && jump != State::GlisJump && jump != State::SkidJump
        && jump != State::SkidDoubleJump;
}

/// In one level, until a mission there has cleared it.
bool IsNoseDusty()
{
    const LevelData_G* const dustyLevel = ScriptMgr().FindLevelQuietly("MB");
    const bool               isStory    = ScriptMgr().GetNbPlayers() < 2;  // what would clear it isn't offered to several
    return isStory && dustyLevel && dustyLevel == ScriptMgr().CurrentLevel.Get() && !IsWon("MB", "MISSION_TUTORIAL5");
}

/// The story also takes the hero's nose for good after one mission.
bool IsNoseBlocked()
{
    return IsWon("KN", "MISSION_CHASE1") || IsNoseDusty();
}

/// Why he can't smell anything; and from the dust what leads to the next find that helps.
int GetTextOfRefusal()
{
    const MissionRecord* const        cure   = IsNoseDusty() ? ScriptMgr().IsMissionConditionMet("MB", "MISSION_TUTORIAL5") : nullptr;
    const MissionVolumeAgent_G* const volume = cure ? MissionVolumeAgent_G::FindByMission(cure) : nullptr;
    if (!volume)
        return TextId::NoScent;
    const auto* const search = MissionManager_G::Get().FindRunning<Mission_Tutorial>();
    return (search ? search->GetWordsNow() : std::nullopt).value_or(volume->GetSettings().ObjectiveText);
}

}  // namespace

bool CreatureStates_G::WantsSmellSearch(const CreatureInput& input) const
{
    return IsPlayer() && !GetCreature()->IsHumanCook() && input[Button::Search].Down && !SniffIsOver && !IsNoseBlocked();
}

bool CreatureStates_G::StartsSmellSearch(const CreatureInput& input) const
{
    return WantsSmellSearch(input) || SniffWish > 0;
}

void CreatureStates_G::HearSniffWish(float dt, const CreatureInput& input)
{
    constexpr float memory = 0.5f;                  // seconds: he may still have to come to rest
    constexpr float glance = 0.25f, steers = 0.3f;  // the first in seconds, in which the trail begins to show

    const bool isSniffing = GetState() == State::SmelloSearch || SniffsOnPerch;
    SniffIsOver = input[Button::Search].Down && (SniffIsOver || (isSniffing && StateTime > glance && input.Move.GetNorm() > steers));
    if (!IsJumping() && !IsDashing() && GetState() != State::Fall)  // it waits for his feet to come to rest
        SniffWish = std::max(SniffWish - dt, 0.0f);
    if (!input[Button::Search].Pressed || Creature->IsHumanCook())
        return;
    const bool hasFooting = (!IsHangingOnRope() || IsOnBeam()) && !IsOnPole() && !IsOnRaft();
    if (hasFooting && !IsNoseBlocked()) {
        SniffWish = GetState() == State::SmelloSearch ? 0 : memory;
        return;
    }
    if (hasFooting)
        ScriptMgr().Smells->Point(GetPlayerIndex());
    ScriptMgr().PlayHudSound(HudSound::Refuse);
    ScriptMgr().Hud->ShowNotice(GetTextOfRefusal(), 0, GetPlayerIndex());
}

void CreatureStates_G::SniffOnPerch(bool wants)
{
    if (wants) {
        SniffWish = 0;
        PlaySound(Sound::Sniff);
    }
    if (std::exchange(SniffsOnPerch, wants) == wants)
        return;
    if (wants) {
        PlayOverlayAnim(Anim::SmellOverlay);
        return ScriptMgr().Smells->Start(GetPlayerIndex());
    }
    ScriptMgr().Smells->Stop(GetPlayerIndex());
    StopSound(Sound::Sniff);
    StopOverlayAnim();
}

void CreatureStates_G::StateSmelloSearch(float dt, const CreatureInput& input)
{
    const IT_Carrying* const load = GetLoad();
    if (StateLeaving) {
        if (IsPlayer())
            ScriptMgr().Smells->Stop(GetPlayerIndex());
        StopSound(Sound::Sniff);
        return StopOverlayAnim();
    }
    if (StateEntered) {
        SniffWish = 0;
        ResetStateDefaults();
        PlayAnim(load ? GetCarryWaitAnim() : Anim::Smell);
        if (load && !load->GetUses().Has(CarryKind::Hide))
            PlayOverlayAnim(Anim::SmellOverlay);
        if (IsPlayer())  // a scene may put anybody into this state
            ScriptMgr().Smells->Start(GetPlayerIndex());
    }
    PlaySound(Sound::Sniff);
    if (LeaveIf(!WantsSmellSearch(input), load ? State::CarryWait : State::Wait))
        return;
    if (LeaveLoadIf(IsHurtByContact(), State::Impact))
        return;
    StopOnGround(dt);
    UpdateGroundEffects(dt);
}

void CreatureStates_G::StateWaitRtc(float dt, const CreatureInput& input)
{
    if (StateLeaving)
        return;
    if (StateEntered) {
        LetGo();
        FallsIntoScene = FollowsJumpCurve(GetPrevState());
    }
    // Whom the scene takes out of the air comes down first.
    if (IsLanded())
        SetVelocity({});
    else if (FallsIntoScene)
        StepJumpSteered(dt, false, false, 0, 0);
    else if (Velocity.IsNotEqual({}))
        SetVelocity(Velocity + GetGravityStep(dt));
    LeaveIf(!ScriptMgr().IsCutSceneRunning && !ScriptMgr().IsGameplayBlocked(), State::Wait);
}
