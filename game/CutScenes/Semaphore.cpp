/*
 * Lets keys of a cut-scene steer a running semaphore mission. DirectSemaphore finds the mission
 * and sorts the key: it adjusts the camera, moves the point looked at, or changes the signal and
 * puts a signaller in place. All state lives in the mission, so the outcome of a key depends on
 * its counter and on whether the signaller has already been replaced.
 */
#include "CutScenes/Semaphore.h"

#include "Animation/MessageTrack.h"
#include "Creatures/DummyGen.h"
#include "Creatures/EnemyGenerator_G.h"
#include "CutScenes/RtcActors.h"
#include "Flow/ScriptManager_G.h"
#include "Kernel/Console_K.h"
#include "Missions/MissionManager_G.h"
#include "Missions/UnavailableMissions.h"
#include "Movement/CreaturesMove_G.h"

namespace {

constexpr int      PhaseCount      = 3;
// Signal numbers are added to this, so signal 1 plays 272.
constexpr uint32_t FirstSignalAnim = 271;

void ShowNextSignal(Mission_Semaphore& mission)
{
    // Also protects the remainder below from a division by zero.
    if (mission.SignalNodes.IsEmpty())
        return;
    if (Node_K* const last = mission.SignalNodes[mission.SignalIndex].Get())
        last->RemoveFromWorld(true);
    // The old node must leave the world before the index moves on. Both index and phase wrap
    // around: with four nodes, 3 is followed by 0.
    mission.SignalIndex = (mission.SignalIndex + 1) % mission.SignalNodes.GetCount();
    if (Node_K* const next = mission.SignalNodes[mission.SignalIndex].Get())
        next->InsertInWorld(true);
    mission.Phase   = (mission.Phase + 1) % PhaseCount;
    mission.Changed = true;
}

void PostSignaller(Mission_Semaphore& mission, Node_K& post, uint32_t signal)
{
    EnemyGenerator_G* const enemies = ScriptMgr().Enemies.Get();
    const DummyGen* const   origin  = enemies ? enemies->GetGenerator(enemies->CreateGenerator(-1, &post, mission.GeneratorName)) : nullptr;
    CreaturesMove_G* const  mover   = origin && origin->GetAgent() ? GetMoverOf(origin->GetAgent()->GetNode()) : nullptr;
    // Nothing in the mission has changed yet, so Replaced stays false and a later key can try
    // again.
    if (!mover)
        return;

    mission.Signaller = mover;
    mission.LookAt    = post.GetWorldPosition();
    mission.Replaced  = true;
    // Any motion left over is cleared before he is put in place and held there.
    mover->SetVelocity({});
    mover->SetMoveVector({});
    mover->SetHeadings({});
    mover->TeleportOrientedAndHold(mission.LookAt, post.WorldRot);
    mover->SetState(State::StaticAction);
    // Signal 0 has no animation of its own: he just waits.
    mover->PlayAnim(signal != 0 ? static_cast<Anim::Id>(FirstSignalAnim + signal) : Anim::Wait);
}

// The key's name says what is set: FOCAL takes the key's number, POS and TARGET the position of
// its node. The caller has made sure that there is a node.
void SetCamera(Mission_Semaphore& mission, const CollectedMessage& message)
{
    if (message.Name == K_NameCrc("FOCAL")) {
        mission.Focal = message.GetFloat();
        Console_K::Print("FOCAL %f", static_cast<double>(mission.Focal));
    } else if (message.Name == K_NameCrc("POS") && mission.CameraPosition) {
        mission.CameraPosition->SetWorldPosition(message.Node->GetWorldPosition());
    } else if (message.Name == K_NameCrc("TARGET") && mission.CameraTarget) {
        mission.CameraTarget->SetWorldPosition(message.Node->GetWorldPosition());
    }
}

}  // namespace

void DirectSemaphore(const CollectedMessage& message)
{
    Mission_Semaphore* const mission = MissionManager_G::Get().FindRunning<Mission_Semaphore>();
    if (!mission || !message.Node)
        return;
    if (message.Id == MsgRtcSemaSetCam) {
        SetCamera(*mission, message);
    } else if (message.Id == MsgRtcSemaLookAt) {
        mission->LookAt = message.Node->GetWorldPosition();
    } else {
        // With a Limit of 5, the signal changes from a Counter of 4 on. The counter itself isn't
        // advanced here.
        if (mission->Counter + 1 >= mission->Limit)
            ShowNextSignal(*mission);
        // Later keys may still change the signal, but they don't create a second signaller.
        if (!mission->Replaced)
            PostSignaller(*mission, *message.Node.Get(), message.Param2);
    }
}
