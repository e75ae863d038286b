// How the world answers "what is there?": candidates come from the collision grid or from a zone, and each one's
// object answers for itself.

#include "Collision/CollisionHit_K.h"
#include "Collision/ContactList_K.h"
#include "Collision/CurveHit_K.h"
#include "Collision/Primitives.h"
#include "Collision/Sphere.h"
#include "Rendering/DrawContext_K.h"
#include "Scene/Object_K.h"
#include "Scene/SeadZone_K.h"
#include "Scene/World_K.h"

namespace {

// Collision queries are put together here from two halves: a walk that picks candidate nodes by
// their place on the ground plane, and a callable that asks one node's object and returns false to
// end the walk. The callables hold the caller's hit, list or span by reference, so answers build
// up from node to node. In QueryRay and QuerySphereCast both halves also share one reach, which
// shrinks as nearer hits come in. World queries ask the ground node first, then the grid; zone
// queries go through the nodes the zone holds, and either extend it beforehand or look up the rest
// in the grid.
bool IsWanted(const Node_K& node)
{
    return node.Object && node.Flags.Has(NodeFlag::InQueries);
}

// A rectangle on the ground plane: the x of both corners is the world's x, their y is the world's
// z. Height plays no part in choosing candidates.
struct GroundRect {
    Vec2f Min, Max;
};

// A sphere at x 10, z -4 with radius 3 gives (7, -7) to (13, -1).
GroundRect RectOf(const Vec4f& sphere)
{
    return { { sphere.x - sphere.w, sphere.z - sphere.w }, { sphere.x + sphere.w, sphere.z + sphere.w } };
}

// Either end may have the smaller coordinate, so the corners are sorted before the radius widens
// them. From (0, 0) to (10, -6) with radius 1 this gives (-1, -7) to (11, 1).
GroundRect RectOf(const Segment& way)
{
    const Vec3f end = way.GetEnd();
    const Vec2f from{ way.Origin.x, way.Origin.z }, to{ end.x, end.z }, margin{ way.Radius, way.Radius };
    return { Vec2f::Min(from, to) - margin, Vec2f::Max(from, to) + margin };
}

// The union of the rectangles at the start and at the end of the move. Radius 2 at (0, 0) moved by
// (5, -3) covers (-2, -5) to (7, 2).
GroundRect RectOf(const Vec4f& sphere, const Vec3f& move)
{
    const GroundRect start = RectOf(sphere);
    const Vec2f      step{ move.x, move.z };
    return { Vec2f::Min(start.Min, start.Min + step), Vec2f::Max(start.Max, start.Max + step) };
}

// The fourth value of the point becomes the length, and the radius is zero, so on the ground plane
// the way is a single spot.
Segment StraightDown(const Vec4f& point)
{
    return { point.ToVec3(), point.w, -K_UpAxis, 0 };
}

// How an object is asked. Each answers false when the search is over.

auto AskRay(const Segment& ray, CollisionHit_K& hit, float& reach, CollisionMask include, CollisionMask exclude)
{
    return [&ray, &hit, &reach, include, exclude](Node_K& node) {
        // The minimum keeps the reach from growing again when a later node reports a farther hit.
        // With a ray of length 100, a hit at 40 lets the walk through a zone's nodes pass over
        // those that the track only meets beyond 40.
        if (node.Object->QueryRay(node, node.ObjectDatas, ray, hit, include, exclude) && hit.Found)
            reach = K_MinFloat(reach, hit.Distance);
        // When any hit will do, the first one ends the search; otherwise the remaining nodes may
        // still hold a nearer one.
        return !(hit.Found && (include.Kinds & CollisionMask::AnyHit));
    };
}

// Takes no reach, unlike AskRay: the walk keeps the full depth of the point from start to end.
auto AskVerticalRay(const Vec4f& point, CollisionHit_K& hit, CollisionMask include, CollisionMask exclude)
{
    return [&point, &hit, include, exclude](Node_K& node) {
        node.Object->QueryVerticalRay(node, node.ObjectDatas, point, hit, include, exclude);
        return !(hit.Found && (include.Kinds & CollisionMask::AnyHit));
    };
}

auto AskSphereCast(const Segment& cast, CollisionHit_K& hit, float& reach, CollisionMask include, CollisionMask exclude)
{
    return [&cast, &hit, &reach, include, exclude](Node_K& node) {
        if (node.Object->QuerySphereCast(node, node.ObjectDatas, cast, hit, include, exclude) && hit.Found)
            reach = K_MinFloat(reach, hit.Distance);
        // A hit doesn't end the search, since a later node may be struck sooner; only the
        // shrinking reach cuts the work down.
        return true;
    };
}

// Each candidate is asked with the same hit, which carries what earlier nodes left in it.
auto AskClosestPoint(const Segment& probe, CurveHit_K& hit)
{
    return [&probe, &hit](Node_K& node) {
        node.Object->QueryClosestPoint(node, node.ObjectDatas, probe, hit);
        return true;
    };
}

auto AskSphereCastContacts(const Segment& cast, ContactList_K& contacts, bool& any, CollisionMask include, CollisionMask exclude)
{
    return [&cast, &contacts, &any, include, exclude](Node_K& node) {
        // The query stands before `|| any` on purpose. The other way round, the first success
        // would short-circuit the call and later nodes would add no contacts.
        any = node.Object->QuerySphereCastContacts(node, node.ObjectDatas, cast, contacts, include, exclude) || any;
        return true;
    };
}

auto AskSweptSphere(const Vec4f& sphere, const Vec3f& direction, float distance, std::span<CollisionHit_K> hits, size_t& count,
                    CollisionMask include, CollisionMask exclude)
{
    return [&sphere, &direction, distance, hits, &count, include, exclude](Node_K& node) {
        // Each node writes behind the hits of those before it. With room for 4 and 3 found, the
        // next node gets a span of 1. An object must not return more than its span holds, or the
        // next subspan would start past the end.
        count += node.Object->QuerySweptSphere(node, node.ObjectDatas, sphere, direction, distance, hits.subspan(count), include, exclude);
        return count < hits.size();
    };
}

/// Contacts are gathered apart when they are to be merged.
class SphereContacts {
public:
    // Keeps references to the sphere and the caller's list, so it must not outlive the query. The
    // shadow is a way of zero length with the sphere's radius, which makes it a circle on the
    // ground.
    SphereContacts(const World_K& world, const Vec4f& sphere, ContactList_K& contacts, CollisionMask include, CollisionMask exclude)
        : Ground(world.GetGroundNode()), Sphere(sphere), Contacts(contacts), Merge(include.Kinds & CollisionMask::MergedPush),
          Include(include), Exclude(exclude), Shadow({ sphere.ToVec3(), 0, {}, sphere.w })
    {
        Contacts.Clear();
    }

    bool operator()(Node_K& node)
    {
        // Raw contacts stay out of the caller's list while merging, so that the list ends up with
        // the merged result alone.
        ContactList_K& target = Merge ? Raw : Contacts;
        // The ground node must be let through before the circle test, which relies on bounds that
        // it lacks. For the others this drops candidates that share a cell with the sphere but
        // don't touch its circle.
        if (&node == Ground || Shadow.Meets(GroundCircle(node.BSphere), 0))
            node.Object->QuerySphere(node, node.ObjectDatas, Sphere, target, Include, Exclude);
        // Looks at the list that was just filled, so a search for any hit also stops early when
        // contacts are to be merged.
        return !((Include.Kinds & CollisionMask::AnyHit) && !target.IsEmpty());
    }
    // To be called once the walk is over: until then, merged contacts exist only in the raw list.
    // The answer is taken from the caller's list after the merge.
    bool Finish()
    {
        if (Merge)
            K_MergeSphereContacts(Sphere, Raw, Contacts);
        return !Contacts.IsEmpty();
    }

private:
    const Node_K*  Ground;  ///< has no bounds: it is everywhere
    const Vec4f&   Sphere;
    ContactList_K& Contacts;
    bool           Merge;
    CollisionMask  Include, Exclude;
    GroundTrack    Shadow;
    ContactList_K  Raw;
};

// Sees only what the zone holds at this moment, so the callers extend the zone over their
// rectangle first.
template <class Ask>
void AskEach(const SeadZone_K& zone, Ask&& ask)
{
    for (Node_K* const node : zone.GetNodes())
        if (IsWanted(*node) && !ask(*node))
            return;
}

/// Along a way, a zone isn't grown: a long ray would collect half the world. What it doesn't hold yet is looked up.
template <class Ask>
void AskZoneAlong(SeadZone_K& zone, const Segment& way, const float& reach, Ask&& ask)
{
    const GroundTrack   track(way);
    const Node_K* const ground = zone.GetWorld().GetGroundNode();
    bool                goesOn = true;
    // The reach is read anew for each node, so a hit on one node can rule out those after it. Once
    // goesOn is false, the rest of the loop asks nobody.
    for (Node_K* const node : zone.GetNodes())
        if (goesOn && IsWanted(*node) && (node == ground || track.Meets(GroundCircle(node->BSphere), reach)))
            goesOn = ask(*node);

    // The rectangle spans the whole way, even if a hit has already shortened the reach. When the
    // zone covers it, the nodes asked above were all there is to ask.
    const GroundRect rect = RectOf(way);
    if (!goesOn || zone.Covers(rect.Min, rect.Max))
        return;
    World_K& world = zone.GetWorld();
    // The ground is asked separately from the grid walk, and only if the zone doesn't hold it, as
    // the loop above has then not asked it.
    if (ground && !zone.Holds(*ground) && IsWanted(*ground) && !ask(*const_cast<Node_K*>(ground)))
        return;
    // Nodes that the zone wouldn't take are passed over by returning true, so the answer stays
    // limited to the zone's kind of nodes while the walk goes on.
    world.CollisionGrid.VisitSegment(way, reach, world.NextVisit(),
                                     [&](Node_K& node) { return !zone.Takes(node) || !IsWanted(node) || ask(node); });
}

}  // namespace

FlagSet<NodeFlag> World_K::GetHiddenFlags() const
{
    FlagSet<NodeFlag> hidden = NodeFlag::OutOfWorld;
    // Layer 0 means that no game plays the world, so there is no layer flag to add.
    if (GameLayer > 0)
        hidden.Set(K_HiddenInLayer(GameLayer));
    return hidden;
}

// The reach is a reference because the callable may shorten it during the walk. The ground goes
// first: a false answer there skips the grid altogether, and a near hit on it shortens the way.
template <class Ask>
void World_K::AskAlong(const Segment& way, const float& reach, Ask&& ask)
{
    if (Node_K* const ground = GetGroundNode())
        if (IsWanted(*ground) && !ask(*ground))
            return;
    const FlagSet<NodeFlag> hidden = GetHiddenFlags();
    // A skipped node returns true, which means "go on"; only the callable's own false ends the
    // walk. Each search takes a fresh visit number.
    CollisionGrid.VisitSegment(way, reach, NextVisit(),
                               [&](Node_K& node) { return !IsWanted(node) || node.Flags.Has(hidden) || ask(node); });
}

// For queries that cover an area instead of following a line. Whole cells are visited, so
// candidates may lie outside the rectangle and the objects must do the exact test.
template <class Ask>
void World_K::AskOver(const Vec2f& min, const Vec2f& max, Ask&& ask)
{
    if (Node_K* const ground = GetGroundNode())
        if (IsWanted(*ground) && !ask(*ground))
            return;
    const FlagSet<NodeFlag> hidden = GetHiddenFlags();
    CollisionGrid.VisitCells(CollisionGrid.GetCellRange(min, max), NextVisit(),
                             [&](Node_K& node) { return !IsWanted(node) || node.Flags.Has(hidden) || ask(node); });
}

// ---- Among all nodes -----------------------------------------------------------------------------------

bool World_K::QueryRay(const Segment& ray, CollisionHit_K& hit, CollisionMask include, CollisionMask exclude)
{
    // Must be cleared before the walk: the callables read Found, and a leftover true would end a
    // search for any hit at the first node.
    hit.Found     = false;
    float   reach = ray.Length;
    Segment thin  = ray;
    // Only the walk uses the thin copy; the objects are still given the caller's ray, radius
    // included.
    thin.Radius   = 0;
    AskAlong(thin, reach, AskRay(ray, hit, reach, include, exclude));
    return hit.Found;
}

bool World_K::QuerySphereCast(const Segment& cast, CollisionHit_K& hit, CollisionMask include, CollisionMask exclude)
{
    hit.Found   = false;
    float reach = cast.Length;
    AskAlong(cast, reach, AskSphereCast(cast, hit, reach, include, exclude));
    return hit.Found;
}

bool World_K::QueryVerticalRay(const Vec4f& point, CollisionHit_K& hit, CollisionMask include, CollisionMask exclude)
{
    hit.Found = false;
    AskAlong(StraightDown(point), point.w, AskVerticalRay(point, hit, include, exclude));
    return hit.Found;
}

bool World_K::QueryClosestPoint(const Segment& probe, CurveHit_K& hit)
{
    hit.Found             = false;
    // The nearest curve may lie in any direction, so the probe's length serves as a radius around
    // its origin.
    const GroundRect rect = RectOf(Vec4f{ probe.Origin.x, probe.Origin.y, probe.Origin.z, probe.Length });
    AskOver(rect.Min, rect.Max, AskClosestPoint(probe, hit));
    return hit.Found;
}

bool World_K::QuerySphere(const Vec4f& sphere, ContactList_K& contacts, CollisionMask include, CollisionMask exclude)
{
    SphereContacts   ask(*this, sphere, contacts, include, exclude);
    const GroundRect rect = RectOf(sphere);
    // The callable is passed by name, not as a copy, so Finish() finds the contacts that the walk
    // gathered in it.
    AskOver(rect.Min, rect.Max, ask);
    return ask.Finish();
}

bool World_K::QuerySphereCastContacts(const Segment& cast, ContactList_K& contacts, CollisionMask include, CollisionMask exclude)
{
    contacts.Clear();
    bool             any  = false;
    const GroundRect rect = RectOf(cast);
    AskOver(rect.Min, rect.Max, AskSphereCastContacts(cast, contacts, any, include, exclude));
    return any;
}

int World_K::QuerySweptSphere(const Vec4f& sphere, const Vec3f& direction, float distance, std::span<CollisionHit_K> hits,
                              CollisionMask include, CollisionMask exclude)
{
    size_t           count = 0;
    const GroundRect rect  = RectOf(sphere, direction * distance);
    // Without room for a hit nobody is asked, and the result is 0. The callable checks for a full
    // span only after asking a node.
    if (!hits.empty())
        AskOver(rect.Min, rect.Max, AskSweptSphere(sphere, direction, distance, hits, count, include, exclude));
    return static_cast<int>(count);
}

void World_K::CollectLights(const Vec4f& sphere, DynArray_K<OmniLightRecord, 64>& lights)
{
    lights.Clear(true);
    const GroundRect        rect   = RectOf(sphere);
    const FlagSet<NodeFlag> hidden = GetHiddenFlags();
    // Lamps aren't collided with: the grid of what is drawn has them.
    DisplayGrid.VisitCells(DisplayGrid.GetCellRange(rect.Min, rect.Max), NextVisit(), [&](Node_K& node) {
        // The cheap tests come first; a lamp's record is filled only when its bounds touch the
        // sphere. Returning true moves on to the next node.
        if (!IsWanted(node) || node.Flags.Has(hidden) || node.Object->Type != GeometryType::Omni
            || !node.Object->Flags.Has(ObjectFlag::Enabled) || !Sphere::Intersects(node.BSphere, sphere))
            return true;
        const OmniLightRecord light = K_FillOmniLightRecord(nullptr, node.BSphere, node, lights.GetCount());
        // Touching the bounds isn't enough: the reach worked out in the record decides whether the
        // lamp counts.
        if (K_SphereReachesLight(sphere, light.GetReach()))
            lights.Add(light);
        // The walk ends once the list is full. Lamps are taken in the order the grid yields them
        // and aren't ranked by distance or brightness.
        return lights.GetCount() < DrawContext_K::MaxLights;
    });
}

// ---- Among those of a zone -----------------------------------------------------------------------------

bool World_K::QueryRayInZone(SeadZone_K& zone, const Segment& ray, CollisionHit_K& hit, CollisionMask include, CollisionMask exclude)
{
    hit.Found     = false;
    float   reach = ray.Length;
    Segment thin  = ray;
    thin.Radius   = 0;
    // The same reach goes to the walk and to the callable, so a hit in the zone also shortens the
    // later look in the grid.
    AskZoneAlong(zone, thin, reach, AskRay(ray, hit, reach, include, exclude));
    return hit.Found;
}

bool World_K::QuerySphereCastInZone(SeadZone_K& zone, const Segment& cast, CollisionHit_K& hit, CollisionMask include,
                                    CollisionMask exclude)
{
    hit.Found   = false;
    float reach = cast.Length;
    AskZoneAlong(zone, cast, reach, AskSphereCast(cast, hit, reach, include, exclude));
    return hit.Found;
}

bool World_K::QueryVerticalRayInZone(SeadZone_K& zone, const Vec4f& point, CollisionHit_K& hit, CollisionMask include,
                                     CollisionMask exclude)
{
    hit.Found = false;
    AskZoneAlong(zone, StraightDown(point), point.w, AskVerticalRay(point, hit, include, exclude));
    return hit.Found;
}

bool World_K::QueryClosestPointInZone(SeadZone_K& zone, const Segment& probe, CurveHit_K& hit)
{
    hit.Found             = false;
    const GroundRect rect = RectOf(Vec4f{ probe.Origin.x, probe.Origin.y, probe.Origin.z, probe.Length });
    // Has to come before AskEach, which would otherwise miss nodes under the rectangle that the
    // zone doesn't hold yet.
    zone.Extend(rect.Min, rect.Max);
    AskEach(zone, AskClosestPoint(probe, hit));
    return hit.Found;
}

bool World_K::QuerySphereInZone(SeadZone_K& zone, const Vec4f& sphere, ContactList_K& contacts, CollisionMask include,
                                CollisionMask exclude)
{
    // Constructing this clears the caller's contacts, so nothing from an earlier query remains
    // even if no node is asked.
    SphereContacts   ask(*this, sphere, contacts, include, exclude);
    const GroundRect rect = RectOf(sphere);
    zone.Extend(rect.Min, rect.Max);
    AskEach(zone, ask);
    return ask.Finish();
}

bool World_K::QuerySphereCastContactsInZone(SeadZone_K& zone, const Segment& cast, ContactList_K& contacts, CollisionMask include,
                                            CollisionMask exclude)
{
    contacts.Clear();
    bool             any  = false;
    const GroundRect rect = RectOf(cast);
    zone.Extend(rect.Min, rect.Max);
    AskEach(zone, AskSphereCastContacts(cast, contacts, any, include, exclude));
    return any;
}

int World_K::QuerySweptSphereInZone(SeadZone_K& zone, const Vec4f& sphere, const Vec3f& direction, float distance,
                                    std::span<CollisionHit_K> hits, CollisionMask include, CollisionMask exclude)
{
    size_t           count = 0;
    const GroundRect rect  = RectOf(sphere, direction * distance);
    // The zone grows even when the span is empty and no node gets asked.
    zone.Extend(rect.Min, rect.Max);
    if (!hits.empty())
        AskEach(zone, AskSweptSphere(sphere, direction, distance, hits, count, include, exclude));
    return static_cast<int>(count);
}
