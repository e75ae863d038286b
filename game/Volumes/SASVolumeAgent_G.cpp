/*
 * Counts the enemies inside that may pass, and turns the door when the count goes from none to
 * some or back. OnStay counts and sends a tick message; the behaviour answers it with StepDoor,
 * which compares the count with the one before and starts a new one. Entering and leaving send the
 * tick too, without counting. Init and Reset both begin from zero.
 */
#include "Volumes/SASVolumeAgent_G.h"

#include "Animation/AnimFrame_K.h"
#include "Creatures/Enemies_G.h"
#include "Scene/Geometry/CollisionVol_K.h"
#include "Scene/Node_K.h"
#include "Vocabulary/Messages.h"
#include "Volumes/Visitors.h"

namespace {

bool MayPass(HandleTo<Agent_K> agent)
{
    const auto* const enemy = VisitorAs<Enemies_G>(agent, AgentKind::Enemy);
    return enemy && enemy->OpensAirlocks;
}

}  // namespace

void SASVolumeAgent_G::Init()
{
    VolumeAgent_K::Init();
    StartCounting();
}

void SASVolumeAgent_G::Reset()
{
    VolumeAgent_K::Reset();
    StartCounting();
}

void SASVolumeAgent_G::StartCounting()
{
    Count = PreviousCount = 0;
    RequestBehavior(K_Behavior<&SASVolumeAgent_G::DoorBehavior>);
}

int SASVolumeAgent_G::ActivateVolume(HandleTo<Agent_K> agent)
{
    if (MayPass(agent))
        SendMessage(MsgAirlockTick, *this);
    return 0;
}

void SASVolumeAgent_G::OnStay(HandleTo<Agent_K> agent)
{
    if (!MayPass(agent))
        return;
    // A body out of the world isn't counted, so it can't hold the door open.
    if (const Node_K* const body = agent->GetNode().Get(); body && !body->Flags.Has(NodeFlag::OutOfWorld))
        ++Count;
    SendMessage(MsgAirlockTick, *this);
}

int SASVolumeAgent_G::DoorBehavior(int code, BehaviorEntry& entry)
{
    switch (code) {
    case BehaviorCode::Test: return GetMessage(MsgAirlockTick);
    case BehaviorCode::Action: StepDoor(); return 1;
    default: return NotHandled;
    }
}

void SASVolumeAgent_G::StepDoor()
{
    // The old ticks go first; removed at the end, they would take along the new one that is sent
    // below.
    RemoveMessages(MsgAirlockTick);
    // Counts of 0, 2, 1, 0 turn the door twice: at the 2 and at the last 0.
    if ((Count == 0) != (PreviousCount == 0))
        ReverseDoor();
    PreviousCount = std::exchange(Count, 0);
    if (PreviousCount > 0)
        SendMessage(MsgAirlockTick, *this);  // who dies in it, or is taken out of the world, doesn't leave it
}

void SASVolumeAgent_G::ReverseDoor()
{
    const CollisionVol_K* const volume = GetVolume();
    if (!volume)
        return;
    for (const LinkTo<AnimFrame_K>& anim : volume->Anims) {
        if (!anim)
            continue;
        if (!anim->IsRunning()) {
            anim->Start();
            continue;
        }
        // Both halves show the same openings in opposite order: stopped at 1 of 4 seconds, it goes
        // on from 3, just as far open, but the other way. The time is read before Stop.
        const float mirrored = anim->Duration - anim->Time;
        anim->Stop(0);
        anim->Start(0, mirrored, mirrored);
    }
}
