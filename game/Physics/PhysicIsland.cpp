/*
 * Steps a group of bodies as one, so that contacts and links between them see the same moment.
 * Step lends out contact memory, seats new bodies, and stops early if all can rest; otherwise it
 * gathers candidates once and runs sub-steps of contacts, forces, velocities and positions. The
 * bodies' updates come last, since they may change the list. The bounding sphere is cached, and
 * whatever moves bodies or changes the list must set IsDirty.
 */
#include "Physics/PhysicIsland.h"

#include "Agents/Agent_K.h"
#include "Collision/Sphere.h"
#include "Physics/PhysicObj_G.h"
#include "Physics/PhysicWorld_G.h"
#include "Scene/SeadZone_K.h"

#include <algorithm>

// ---- Members -------------------------------------------------------------------------------------------------------

void PhysicIsland::AddBody(PhysicObj_G& body)
{
    Bodies.Add(&body);
    body.Island = this;
    IsDirty     = true;
    IsAtRest    = false;
}

void PhysicIsland::RemoveBody(PhysicObj_G& body)
{
    // The body must be in the list: if it were not found, the index would lie one past the last
    // entry.
    Bodies.Remove(static_cast<int>(std::ranges::find(Bodies, &body) - Bodies.begin()));
    body.Island = nullptr;
    IsDirty     = true;
}

void PhysicIsland::TakeBodiesOf(PhysicIsland& other)
{
    for (PhysicObj_G* const body : other.Bodies)
        AddBody(*body);
    // AddBody has already pointed the bodies at this island, so the list is just emptied;
    // RemoveBody would set their Island back to null. The other island must not be this one.
    other.Bodies.Clear(true);
}

const Vec4f& PhysicIsland::GetSphere()
{
    if (std::exchange(IsDirty, false)) {
        for (int i = 0; i < Bodies.GetCount(); ++i)
            Bounds = i == 0 ? Bodies[i]->GetBoundingSphere() : Sphere::Merge(Bounds, Bodies[i]->GetBoundingSphere());
    }
    return Bounds;
}

// ---- The step ------------------------------------------------------------------------------------------------------

void PhysicIsland::Step(float dt)
{
    World.ReleaseScratchBlocks();
    // Comes before Settle, which already generates contacts and so needs the blocks.
    for (PhysicObj_G* const body : Bodies)
        body->LendContactBlock(World.AcquireScratchBlock());
    Settle();
    if (ComeToRest(dt))
        return;

    for (PhysicObj_G* const body : Bodies)
        body->LeaveRest();
    for (PhysicObj_G* const body : Bodies)
        body->BeginBodyStep(dt);
    const bool mayCollide  = Gather();
    // The most cautious body sets the pace for all: with dt 0.02 and one body asking for 0.005,
    // the island takes steps of 0.005.
    float      longestStep = dt;
    for (PhysicObj_G* const body : Bodies)
        longestStep = K_MinFloat(longestStep, body->SuggestStep(mayCollide, dt));
    Integrate(dt, longestStep);
    EndStep(dt, longestStep);
}

void PhysicIsland::Settle()
{
    constexpr int   passes = 5;
    constexpr float drop   = 0.01f;

    // One unseated body is enough to seat the whole island, but only once every body has ground.
    if (std::ranges::all_of(Bodies, &PhysicObj_G::IsSettled) || !std::ranges::all_of(Bodies, &PhysicObj_G::HasGround))
        return;
    for (int pass = 0; pass < passes; ++pass) {
        for (PhysicObj_G* const body : Bodies)
            body->Motion.Position.y -= drop;
        Gather();
        // Mirrored, because only the earlier body of a pair has the other as a candidate, and
        // SettleLift runs for each body by itself.
        GenerateContacts(true);
        for (PhysicObj_G* const body : Bodies)
            body->SettleLift();
    }
    for (PhysicObj_G* const body : Bodies) {
        body->IsSettled = true;
        body->WriteNode();
    }
    IsDirty = true;
}

bool PhysicIsland::ComeToRest(float dt)
{
    // Stops at the first body that refuses, so those after it are not asked in this step.
    if (!std::ranges::all_of(Bodies, [&](PhysicObj_G* body) { return body->CanRest(dt); }))
        return false;
    for (PhysicObj_G* const body : Bodies)
        body->EnterRest();
    // Bodies may rest, and the step be skipped, without the island itself counting as at rest.
    IsAtRest = IsAtRest || std::ranges::all_of(Bodies, &PhysicObj_G::LetsIslandRest);
    return true;
}

void PhysicIsland::Integrate(float dt, float longestStep)
{
    constexpr float shortestStep = 0.0001f;

    // With dt 0.02 and a longest step of 0.008 this runs 0.008, 0.008 and 0.004. A remainder up to
    // 0.0001, such as rounding leaves, is dropped. The longest step must be above zero, or the
    // loop would not end.
    for (float left = dt; left > shortestStep;) {
        const float step = K_MinFloat(longestStep, left);
        ComputeForces();
        for (PhysicObj_G* const body : Bodies)
            body->IntegrateVelocity(step);
        for (PhysicObj_G* const body : Bodies)
            body->SolveContacts();
        for (PhysicObj_G* const body : Bodies)
            IntegratePosition(body->Motion, step);
        left -= step;
    }
    IsDirty = true;
}

void PhysicIsland::ComputeForces()
{
    GenerateContacts();
    // Cleared before links and PreparePhysicsStep run, so that no force they add is wiped.
    for (PhysicObj_G* const body : Bodies)
        body->ClearForces();
    SolveLinks();
    for (PhysicObj_G* const body : Bodies)
        body->ClampSpeeds();
    for (PhysicObj_G* const body : Bodies)
        body->PreparePhysicsStep();
    for (PhysicObj_G* const body : Bodies)
        body->ComputeAccelerations();
}

void PhysicIsland::SolveLinks()
{
    constexpr int passes = 20;

    if (std::ranges::none_of(Bodies, &PhysicObj_G::HasLinks))
        return;
    // Solving one link can upset its neighbour, so the passes repeat to let corrections travel
    // along a chain.
    for (int pass = 0; pass < passes; ++pass) {
        for (PhysicObj_G* const body : Bodies) {
            if (body->HasLinks()) {
                body->SolveLinks();
                body->ClampSpeeds();
            }
        }
    }
}

/// What a body does now may take it, or others, out of the island.
void PhysicIsland::EndStep(float dt, float longestStep)
{
    for (int i = 0; i < Bodies.GetCount(); ++i) {
        PhysicObj_G* const body = Bodies[i];
        body->LastStep          = longestStep;
        body->UpdateBody(dt);
        // If B leaves A, B, C at index 1, C may now stand there; stepping back keeps it from being
        // skipped. The old pointer is only compared, so the body may be gone by now.
        if (i >= Bodies.GetCount() || Bodies[i] != body)
            --i;
    }
}

// ---- What may touch, and what does ---------------------------------------------------------------------------------

bool PhysicIsland::Gather()
{
    IsDirty             = true;
    const bool hasWorld = CollectWorldPrimitives();
    GatherCandidates();
    return hasWorld || Bodies.GetCount() > 1;
}

bool PhysicIsland::CollectWorldPrimitives()
{
    // Cleared before the scene is looked up, so that without a scene nothing of an earlier
    // gathering remains. Bodies keep pointers into these lists, which hold only until the next
    // clearing.
    World.Primitives.Clear();
    World_K* const scene = World.GetScene();
    if (!scene)
        return false;

    const Vec4f sphere = GetSphere();
    SeadZone_K  zone(*scene, NodeFlag::InQueries, NodeFlag::OutOfWorld);
    zone.Extend({ sphere.x - sphere.w, sphere.z - sphere.w }, { sphere.x + sphere.w, sphere.z + sphere.w });
    for (Node_K* const node : zone.GetNodes()) {
        const Agent_K* const agent = node->AgentHdl.Get();
        // Items with a body are left out here, as bodies meet each other through
        // GatherBodyCandidates. Primitives of creatures are marked.
        if (node->Object && !(agent && agent->Kind.Has(AgentKind::HasBody)))
            World.Primitives.Collect(*node, sphere, agent && agent->Kind.Has(AgentKind::Creature));
    }
    return !World.Primitives.IsEmpty();
}

void PhysicIsland::GatherCandidates()
{
    const bool hasSources = World.IsAnySourceNear(GetSphere());
    // Must finish for all bodies before the pairs below, which read the Near volumes of both. Each
    // body then gets only those after it: three bodies give the pairs 0-1, 0-2 and 1-2.
    for (PhysicObj_G* const body : Bodies)
        body->GatherWorldCandidates(World.Primitives, hasSources);
    for (int i = 0; i < Bodies.GetCount(); ++i)
        Bodies[i]->GatherBodyCandidates(std::span(Bodies).subspan(static_cast<size_t>(i) + 1));
}

void PhysicIsland::GenerateContacts(bool mirror)
{
    // A loop of its own: colliding reads the other body's shapes, and a mirrored contact goes into
    // the other's list, where a later clearing would wipe it.
    for (PhysicObj_G* const body : Bodies) {
        body->UpdateWorldInertia();
        body->UpdateWorldShapes();
        body->ClearContacts();
    }
    for (PhysicObj_G* const body : Bodies) {
        body->CollideWorld();
        body->CollideBodies(mirror);
    }
}
