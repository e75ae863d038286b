/*
 * Steps the bodies frame by frame. Bodies that may touch are gathered into islands, and an island
 * is stepped as a whole or left at rest. A frame first clears removed bodies, then places those
 * that moved or have no island, steps the islands, and last ages the force sources and the scratch
 * blocks. Bodies are not owned here: they are added and removed by reference, and a removed one
 * leaves a null in the list until the next frame, so loops over the list check for null.
 */
#include "Physics/PhysicWorld_G.h"

#include "Collision/Sphere.h"
#include "Flow/ScriptManager_G.h"
#include "Games/Game_K.h"
#include "Kernel/Console_K.h"
#include "Movement/MainPlayer.h"
#include "Physics/IT_DYNBASE_G.h"
#include "Physics/PhysicObj_G.h"
#include "Services/Movie_K.h"

#include <algorithm>

namespace {

void LeaveIsland(PhysicObj_G& body)
{
    if (body.Island)
        body.Island->RemoveBody(body);
}

// What stays keeps its order.
template <class List, class Unwanted>
void RemoveIf(List& list, Unwanted unwanted)
{
    list.SetSize(static_cast<int>(std::remove_if(list.begin(), list.end(), unwanted) - list.begin()), true);
}

}  // namespace

PhysicWorld_G* GetPhysicWorld()
{
    return ScriptMgr().PhysicWorld.Get();
}

PhysicWorld_G::~PhysicWorld_G()
{
    // Bodies may outlive the world, so they must not keep pointers to it or to its islands.
    for (PhysicObj_G* const body : Bodies) {
        if (body) {
            body->World  = nullptr;
            body->Island = nullptr;
        }
    }
}

// The bodies stay in the world but lose their islands, so the next frame places those that take
// part afresh.
void PhysicWorld_G::Reset()
{
    Time = RestCheckTimer = 0;
    for (PhysicObj_G* const body : Bodies) {
        if (body)
            LeaveIsland(*body);
    }
    Sources.Clear(true);
}

World_K* PhysicWorld_G::GetScene() const
{
    return Game ? Game->GetWorld() : nullptr;
}

void PhysicWorld_G::AddBody(PhysicObj_G& body)
{
    // A body belongs to one world at a time, so adding it again does nothing and the list holds no
    // duplicates.
    if (body.World || !body.GetOwner())
        return;
    Bodies.Add(&body);
    body.GetOwner()->Kind.Set(AgentKind::HasBody);
    body.World = this;
}

void PhysicWorld_G::RemoveBody(PhysicObj_G& body)
{
    if (body.World != this)
        return;
    LeaveIsland(body);
    body.World = nullptr;
    // Links point straight at other bodies, so each one that leads here has to go. The slot
    // becomes null instead of being closed up, so that a loop under way over the list doesn't lose
    // its place.
    for (PhysicObj_G*& each : Bodies) {
        if (each)
            each->DropLinksTo(body);
        if (each == &body)
            each = nullptr;
    }
}

// ---- The frame -----------------------------------------------------------------------------------------------------

void PhysicWorld_G::Update(float dt)
{
    constexpr float shortestStep = 0.001f;

    // While paused, nothing ages either: sources keep their lifetime.
    if (ScriptMgr().Debug.DynamicsPaused || (gData.MovieMgr && gData.MovieMgr->IsPlaying()))
        return;
    // A frame of zero length still counts as a millisecond.
    const float step = K_MaxFloat(dt, shortestStep);
    Time += step;
    UpdateBodies(step);
    UpdateSources(step);
    AgeScratchBlocks(step);
}

void PhysicWorld_G::UpdateBodies(float dt)
{
    RemoveIf(Bodies, [](const PhysicObj_G* body) { return !body; });
    if (Bodies.IsEmpty())
        return;
    PlayerPosition = GetMainPlayerPosition();
    FindBodiesToPlace(dt);
    PlaceBodies();
    StepIslands(dt);
    for (int i = Bodies.GetCount() - 1; i >= 0; --i) {
        if (Bodies[i])
            Bodies[i]->UpdateActivity(dt);
    }
}

void PhysicWorld_G::FindBodiesToPlace(float dt)
{
    BodiesToPlace.Clear(true);
    for (int i = Bodies.GetCount() - 1; i >= 0; --i) {
        PhysicObj_G* const body = Bodies[i];
        if (!body)
            continue;
        body->PreStep(dt);
        if (IT_DYNBASE_G* const item = body->GetItem())
            item->CrossFade(dt);

        // Read before PrepareStep, so that nothing this call does to the flag can hide the move.
        const bool hasMoved  = body->NeedsNewIsland;
        const bool takesPart = body->PrepareStep();
        if (hasMoved || !takesPart)
            LeaveIsland(*body);
        // A body that hasn't moved keeps its island and needs no search for neighbours.
        if (takesPart && !body->Island)
            BodiesToPlace.Add(body);
    }
}

void PhysicWorld_G::PlaceBodies()
{
    DropEmptyIslands();
    if (BodiesToPlace.IsEmpty())
        return;

    // Filled once for all searches, and not at all when nobody needs a place.
    Neighbours.Fill(Bodies);
    for (PhysicObj_G* const body : BodiesToPlace)
        PlaceBody(*body);
    // Merging in PlaceBody leaves islands empty, hence a second sweep.
    DropEmptyIslands();
}

/// It joins the island of a body that it may touch, and makes one of all such islands.
void PhysicWorld_G::PlaceBody(PhysicObj_G& body)
{
    // The first island found takes the body in, and each further one is emptied into it. If the
    // body touches islands 1 and 2, it joins 1, which then takes the bodies of 2. A neighbour
    // without an island is passed over; if it is still waiting for a place, its own search comes
    // later.
    Neighbours.ForEachTouching(body.GetBoundingSphere(), [&](const PhysicObj_G& neighbour) {
        PhysicIsland* const island = neighbour.Island;
        if (!island || island == body.Island)
            return;
        if (body.Island)
            body.Island->TakeBodiesOf(*island);
        else
            island->AddBody(body);
    });
    if (!body.Island)
        AddIsland().AddBody(body);
}

// Islands past IslandCount are empty spares, used again before a new one is made.
PhysicIsland& PhysicWorld_G::AddIsland()
{
    if (IslandCount == Islands.GetCount())
        Islands.Add(std::make_unique<PhysicIsland>(*this));
    return *Islands[IslandCount++];
}

// Swapping moves the empty ones behind the count, where AddIsland finds them. From A, empty, B it
// makes A, B, empty, with a count of 2.
void PhysicWorld_G::DropEmptyIslands()
{
    int kept = 0;
    for (int i = 0; i < IslandCount; ++i) {
        if (!Islands[i]->IsEmpty())
            std::swap(Islands[kept++], Islands[i]);
    }
    IslandCount = kept;
}

void PhysicWorld_G::StepIslands(float dt)
{
    constexpr float restCheckPeriod = 0.25f, restCheckRange = 20;

    RestCheckTimer -= dt;
    const bool checksResting = RestCheckTimer <= 0;
    const auto isNearPlayer  = [&](PhysicIsland& island) {
        return !PlayerPosition || Vec3f::Distance(*PlayerPosition, island.GetSphere().ToVec3()) <= restCheckRange;
    };
    // Islands at rest are stepped just when the timer runs out, four times a second at most, and
    // then within 20 metres of the player, or everywhere if there is no player.
    for (int i = 0; i < IslandCount; ++i) {
        PhysicIsland& island = *Islands[i];
        if (!island.IsEmpty() && (!island.IsAtRest || (checksResting && isNearPlayer(island))))
            island.Step(dt);
    }
    if (checksResting)
        RestCheckTimer = restCheckPeriod;
}

// ---- Force sources -------------------------------------------------------------------------------------------------

void PhysicWorld_G::AddForceSource(Node_K* owner, const Vec3f& position, const Vec3f& force, float power, float lifetime, float radius,
                                   FlagSet<ForceFlag> flags)
{
    constexpr float leastDirection = 0.1f;
    constexpr float mostPower      = 1e15f;  // times any mass it is still a number

    // Written so that a radius that isn't a number is refused too.
    if (!(radius > 0))
        return;
    // The length of the force decides this flag, whatever the caller passed.
    flags.Put(ForceFlag::Directional, force.GetNorm() > leastDirection);
    Sources.Add({ position, force, K_Clamp(power, -mostPower, mostPower), radius, lifetime, owner, flags });

    // Resting bodies within reach are woken, or they might not feel a short source before it ends.
    // The island's sphere rules out whole groups first.
    const Vec4f sphere = SphereAt(position, radius);
    for (int i = 0; i < IslandCount; ++i) {
        if (!Sphere::Intersects(sphere, Islands[i]->GetSphere()))
            continue;
        for (PhysicObj_G* const body : Islands[i]->GetBodies()) {
            if (Sphere::Intersects(sphere, body->GetBoundingSphere()))
                body->LeaveRest();
        }
    }
}

void PhysicWorld_G::AddBlast(Node_K* owner, const Vec3f& position, float strength, float radius)
{
    constexpr float unitPower = 50000, lifetime = 0.1f;
    // The force is zero, so a blast is not directional. A strength of 2 gives a power of 100000.
    AddForceSource(owner, position, {}, unitPower * strength, lifetime, radius, ForceFlag::Blast);
}

bool PhysicWorld_G::IsAnySourceNear(const Vec4f& sphere) const
{
    return std::ranges::any_of(Sources, [&](const ForceSource& source) { return Sphere::Intersects(sphere, source.GetSphere()); });
}

// The list holds indices, which are good just until Sources next changes.
void PhysicWorld_G::CollectSourcesNear(const Vec4f& sphere, SourceList& sources) const
{
    for (int i = Sources.GetCount() - 1; i >= 0; --i) {
        if (Sphere::Intersects(sphere, Sources[i].GetSphere()))
            sources.Add(i);
    }
}

void PhysicWorld_G::TakeIfStronger(const ForceSource& source, const PhysicObj_G& body, float reach, std::optional<SourceForce>& best) const
{
    constexpr float absurdForce = 1e10f;

    if (!Sphere::Intersects(source.GetSphere(), SphereAt(body.Motion.Position, reach)))
        return;
    SourceForce force = source.GetForceOn(SphereAt(body.Motion.Position, body.GetRadius()), body.GetMass());
    // The test against the real shapes comes last, for a source that would win. On a tie the
    // earlier source stays.
    if ((best && force.Magnitude <= best->Magnitude) || !body.OverlapsSphere(source.GetSphere()))
        return;
    // The warning is given once, but the force is still used.
    if (force.Force.GetNorm() >= absurdForce && !std::exchange(HasWarned, true))
        Console_K::Print("A force source of %g newtons", force.Magnitude);
    // The winner also carries the flags of the one it beats.
    if (best)
        force.Flags.Set(best->Flags);
    best = force;
}

std::optional<SourceForce> PhysicWorld_G::StrongestSourceOnBody(const PhysicObj_G& body, const SourceList& sources) const
{
    std::optional<SourceForce> best;
    for (const int source : sources)
        TakeIfStronger(Sources[source], body, body.GetRadius(), best);
    return best;
}

std::optional<SourceForce> PhysicWorld_G::StrongestSourceAt(const PhysicObj_G& body) const
{
    constexpr float margin = 1;

    std::optional<SourceForce> best;
    for (int i = Sources.GetCount() - 1; i >= 0; --i) {
        // A source on the body's own node is left out here, which StrongestSourceOnBody doesn't
        // do.
        if (Sources[i].Owner != body.GetNodeHandle())
            TakeIfStronger(Sources[i], body, body.GetRadius() + margin, best);
    }
    return best;
}

void PhysicWorld_G::UpdateSources(float dt)
{
    for (ForceSource& source : Sources)
        source.Lifetime -= dt;
    // A blast of 0.1 seconds in steps of 0.04 has 0.06, then 0.02 left, and goes in the third
    // step.
    RemoveIf(Sources, [](const ForceSource& source) { return !(source.Lifetime >= 0); });
}

// ---- Room for contacts ---------------------------------------------------------------------------------------------

ContactBlock& PhysicWorld_G::AcquireScratchBlock()
{
    // The block lies behind its own pointer, so a reference to it survives the growth of the list.
    if (BlocksInUse == Blocks.GetCount())
        Blocks.Add({ std::make_unique<ContactBlock>() });
    PhysicScratchBlock& entry = Blocks[BlocksInUse++];
    entry.Age                 = 0;
    return *entry.Block;
}

void PhysicWorld_G::AgeScratchBlocks(float dt)
{
    constexpr float keptFor = 1;

    for (PhysicScratchBlock& entry : Blocks)
        entry.Age += dt;
    // A block goes after more than a second without use, since handing it out sets its age to
    // zero. References from AcquireScratchBlock must not be kept past this point.
    RemoveIf(Blocks, [](const PhysicScratchBlock& entry) { return entry.Age > keptFor; });
    ReleaseScratchBlocks();
}
