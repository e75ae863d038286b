/*
 * Samples a node's place in the world at each update, and moves a ghost node along a saved list of
 * such samples by interpolation. Recording and playing share one clock, which Update advances
 * first. StartRecording fills Recorded, Stop hands it to Saved through KeepRecording unless the
 * run is late, and Play starts Saved from the beginning. The base IsLate returns false, so without
 * an override a stopped recording replaces the saved run.
 */
#include "Games/Ghost_K.h"

#include "Games/RecordedRun.h"
#include "Kernel/ClassManager_K.h"
#include "Kernel/Console_K.h"
#include "Kernel/Globals_K.h"
#include "Rendering/SystemDatas_K.h"
#include "Scene/World_K.h"

void Ghost_K::Init()
{
    Manipulator_K::Init();
    AnimPlayer = HandleTo<Manipulator_K>(gData.ClassMgr->NewObjectNamed(K_NameCrc("PlayAnim_K"), K_NameCrc("Ghost_PlayAnim")));
}

bool Ghost_K::MarkUsed()
{
    if (!Manipulator_K::MarkUsed())
        return false;
    if (AnimPlayer)
        AnimPlayer->MarkUsed();
    return true;
}

void Ghost_K::Reset()
{
    // Comes before the handles are cleared, because Hide needs GhostNode to take the ghost out of
    // the world.
    Hide();
    Recording    = false;
    GhostNode    = {};
    RecordedNode = {};
    Deactivate();
}

void Ghost_K::Update(float dt)
{
    Clock += dt;
    if (Recording)
        RecordSample();
    if (Playing)
        PlaySample();
}

// ---- Recording ---------------------------------------------------------------------------------------

bool Ghost_K::StartRecording(HandleTo<Node_K> node)
{
    if (!node)
        return false;
    RecordedNode = node;
    ClearRecording();
    Recording = true;
    Clock     = 0;
    Activate();
    Console_K::Print("Saving ghost");
    return true;
}

void Ghost_K::RecordSample()
{
    if (const Node_K* node = RecordedNode.Get())
        Recorded.Add({ Clock, node->GetWorldPosition(), node->WorldRot });
}

void Ghost_K::Stop()
{
    // Must come before Reset, which clears Recording.
    if (Recording && !IsLate(Clock))
        KeepRecording();
    Reset();
    Console_K::Print("Ghost Stopped");
}

// ---- Playing -----------------------------------------------------------------------------------------

bool Ghost_K::Attach(World_K& world)
{
    GhostNode = gData.SystemDatas->FindGameObj(K_NameCrc("GHOST"));
    if (!GhostNode || Saved.IsEmpty() || !world.GetRoot())
        return false;
    // Show may come while the ghost is already in the world; it mustn't be added twice.
    if (!Playing) {
        world.GetRoot()->AddSon(*GhostNode.Get(), false, true);
        GhostNode->InvalidateEnvironment();
    }
    Playing = true;
    return true;
}

void Ghost_K::Play(World_K& world)
{
    if (!Attach(world))
        return;
    Clock   = 0;
    Index   = 0;
    WasLate = false;
    Activate();
    Console_K::Print("Playing current saved ghost");
}

// Leaves the clock alone, unlike Play. Update advances it for a hidden ghost too, so the ghost
// comes back further along its run.
void Ghost_K::Show(World_K& world)
{
    Attach(world);
}

void Ghost_K::Hide()
{
    if (Playing && GhostNode)
        GhostNode->Remove(true, true);
    Playing = false;
}

void Ghost_K::PlaySample()
{
    // Without samples the upper bound is -1 and this gives 0, so the loop below ends at once.
    Index = std::max(std::min(Index, Saved.GetCount() - 1), 0);  // a shorter run may have been loaded
    while (Index < Saved.GetCount() - 1 && Saved[Index].Time < Clock)
        ++Index;
    Node_K* const node = GhostNode.Get();
    if (!node || Saved.IsEmpty())
        return;
    // Before its first sample and behind its last one the ghost stands there.
    const Sample& to   = Saved[Index];
    const Sample& from = Saved[Index > 0 ? Index - 1 : 0];
    // With samples at 1.0 and 1.5 and the clock at 1.2, t is 0.2 / 0.5 = 0.4. At index 0 both
    // samples are the same one, and t is 1 without a division by zero.
    const float   t    = to.Time > from.Time ? K_Clamp((Clock - from.Time) / (to.Time - from.Time), 0, 1) : 1;
    node->SetWorldPositionRotation(Vec3f::Lerp(from.Position, to.Position, t), Quat::Slerp(from.Rotation, to.Rotation, t));

    if (const bool late = IsLate(Clock); late != WasLate)
        SetLate(late);
}

void Ghost_K::SetLate(bool late)
{
    WasLate = late;
    Console_K::Print(late ? "You are late" : "You are ahead");
}

// ---- Files -------------------------------------------------------------------------------------------

bool Ghost_K::SaveGhost(std::string_view path) const
{
    return RecordedRun::Save(path, Saved);
}

bool Ghost_K::LoadGhost(std::string_view path)
{
    return RecordedRun::Load(path, Saved);
}
