/*
 * Keeps bystanders moving with a loop that feeds itself: each animation is played with MsgTick as
 * its message, RunIdling answers that message, and PlayNextAnim picks the next one. StartleAround
 * goes through the static list of all bystanders and plays a reaction with the same message, so
 * the loop goes on after it.
 */
#include "Creatures/GangAgent_G.h"

#include "Base/Random_K.h"
#include "Creatures/AnimationDetail.h"
#include "Games/Game_K.h"
#include "Missions/MissionManager_G.h"
#include "Missions/MissionVolumeAgent_G.h"
#include "Vocabulary/Anims.h"

/// A reset drops the animation whose end keeps it going.
void GangAgent_G::Reset()
{
    LightVolAnimatedAgent_K::Reset();
    BeginIdling();
}

void GangAgent_G::OnRegisterInGame(HandleTo<Game_K> game)
{
    LightVolAnimatedAgent_K::OnRegisterInGame(game);
    All.Add(*this);
    BeginIdling();
    // Stays null when the parent node has no agent or one of another class; PlayNextAnim then goes
    // by the message alone.
    MissionVolume = dynamic_cast<MissionVolumeAgent_G*>(Node && Node->Father ? Node->Father->AgentHdl.Get() : nullptr);
}

void GangAgent_G::BeginIdling()
{
    RequestBehavior(K_Behavior<&GangAgent_G::RunIdling>);
    // No animation has been started by the loop yet, so the first tick must be sent by hand.
    SendMessage(MsgTick, *this);
    if (Node)
        Node->Flags.Set(NodeFlag::StandsOut);
}

int GangAgent_G::RunIdling(int code, BehaviorEntry& entry)
{
    switch (code) {
    case BehaviorCode::Test: return GetMessage(MsgTick) || GetMessage(MsgMissionStarts);
    case BehaviorCode::Action: PlayNextAnim(); return 1;
    default: return NotHandled;
    }
}

void GangAgent_G::StartleAround(const Vec3f& centre, float radius, const Vec3f& culprit)
{
    constexpr uint32_t sides = 4;  // before him, to his left, behind him, to his right
    constexpr float    ears  = 0.4f;

    for (GangAgent_G* const bystander : All) {
        const Node_K* const node = bystander->Node.Get();
        if (!node || node->Flags.Has(NodeFlag::OutOfWorld)
            || Vec3f::Distance(node->BSphere.ToVec3(), centre) > node->BSphere.w + radius + ears)
            continue;
        // The conjugate undoes his own rotation, so the culprit's place is seen from where he
        // faces.
        const Vec3f way   = node->WorldRot.Conjugate().RotateVec3(culprit - node->GetWorldPosition());
        // The added 1 keeps the value positive for the unsigned cast. A quarter turn gives 1.25
        // turns, rounded to 5 sides, and 5 % 4 is 1; a quarter the other way gives 0.75, so 3.
        const float turns = std::atan2(way.x, way.z) / (2 * K_Pi) + 1;
        const auto  side  = static_cast<uint32_t>(std::lround(turns * sides)) % sides;
        bystander->PlayAnimWithMessage(Anim::GuardReact0 + side, MsgTick);
    }
}

void GangAgent_G::PlayNextAnim()
{
    constexpr float waitForPlayer = 1;

    // Without this delayed tick the loop would end here, as no animation is played.
    if (!Game || !Game->GetPlayerMover(0))
        return SendDelayedMessage(MsgTick, *this, waitForPlayer);
    const bool isAgitated =
        GetMessage(MsgMissionStarts) || (MissionVolume && MissionManager_G::Get().IsVolumeMissionStarted(MissionVolume.Get()));
    if (Node)
        ThinOutAnimation(*this, Node->GetWorldPosition());
    PlayAnimWithMessage(isAgitated ? K_RandRange(Anim::GangAgitated0, Anim::GangAgitated1) : K_RandRange(Anim::GangIdle0, Anim::GangIdle2),
                        MsgTick);
}
