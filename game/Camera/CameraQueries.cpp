/*
 * Answers the camera's questions about the world: what blocks a line or touches a sphere, where
 * there is room, from where somebody is seen whole, and what a camera zone prescribes. Clipping,
 * room and free directions all rest on one TestSegment, so they agree on what blocks;
 * FindClearView asks the world directly, with a mask of its own. Nothing is kept between calls:
 * even the timer of IsDue is the caller's.
 */
#include "Camera/CameraQueries.h"

#include "Agents/Agent_K.h"
#include "Animation/PlayAnim_K.h"
#include "Animation/Skel_K.h"
#include "Camera/CameraMaths.h"
#include "Collision/CollisionHit_K.h"
#include "Collision/ContactList_K.h"
#include "Movers/ObjectMove_K.h"
#include "Objects/SceneSearch.h"
#include "Scene/SeadZone_K.h"
#include "Scene/World_K.h"
#include "Vocabulary/Grounds.h"
#include "Vocabulary/Names.h"

#include <algorithm>
#include <array>

namespace {

constexpr CollisionMask StopsSight{ SurfaceFlag::StopsCamera, HitKind::SolidsAndBones };
constexpr CollisionMask StopsEye{ SurfaceFlag::StopsCamera, HitKind::SolidsAndBones | CollisionMask::MergedPush };

/// Benches and posts, too, which stop no eye.
constexpr CollisionMask HidesSomebody{ SurfaceFlag::Solid | SurfaceFlag::StopsCamera, HitKind::Solids };

/// Flowers, crates and stones, solid or not.
std::vector<Vec4f> GetSmallThings(const Node_K& subject)
{
    constexpr float small = 0.25f;

    std::vector<Vec4f> spheres;
    // This walks the whole world, so a search gathers the list once. The subject's own tree is
    // left out, or his parts could hide him.
    for (const Node_K* const node : GetTree(*subject.GetWorld()->GetRoot()))
        if (node->DisplayCells.IsFiled() && node->BSphere.w < small && !IsInTree(node, subject))
            spheres.push_back(node->BSphere);
    return spheres;
}

bool IsBefore(const Vec4f& thing, const Vec3f& point, const Vec3f& sight)
{
    constexpr float halfWidth = 0.04f;  // of what is seen there

    const Vec3f centre = thing.ToVec3() - point;
    // The nearest place on the way to the eye, as a share of it: 0 at the point, 1 at the eye. A
    // thing behind the point gets 0 and doesn't count. The sight must not have length 0.
    const float along  = K_Clamp(centre.DotProduct(sight) / sight.GetNorm2(), 0, 1);
    const bool  isIn   = centre.GetNorm() < thing.w / 2;  // then it is on all sides
    return !isIn && along > 0 && Vec3f::Distance(centre, sight * along) < thing.w + halfWidth;
}

}  // namespace

Unseen::Unseen(ObjectMove_K& him) : Him(him)
{
    Him.HideFromQueries();
}

Unseen::~Unseen()
{
    Him.ShowToQueries();
}

// ---- Lines of sight ------------------------------------------------------------------------------------------------

bool TestSegment(SeadZone_K& zone, const Segment& segment, CollisionHit_K& hit)
{
    hit.Clear();
    // The flags are read only after a hit. On water the result is false although `hit` was filled,
    // so callers must go by the result.
    return zone.GetWorld().QueryRayInZone(zone, segment, hit, StopsSight, {}) && FloorKindOf(hit.Flags) != FloorKind::Water;
}

bool TestSegment(SeadZone_K& zone, const Vec3f& from, const Vec3f& to)
{
    CollisionHit_K hit;
    return TestSegment(zone, SegmentBetween(from, to), hit);
}

bool TestSegmentFan(SeadZone_K& zone, const Vec3f& from, const Vec3f& to)
{
    // About 10.8 degrees: on a level way of 5, the outer rays end some 0.93 to either side.
    const float spread = std::atan(0.19f);
    return std::ranges::none_of(std::array{ 0.0f, -spread, spread },
                                [&](float angle) { return TestSegment(zone, from, from + TurnedAboutUp(to - from, angle)); });
}

Vec3f ClipSegment(SeadZone_K& zone, const Vec3f& from, const Vec3f& to)
{
    constexpr float margin = 0.1f;

    const Segment  way = SegmentBetween(from, to);
    CollisionHit_K hit;
    // A way of almost no length has no usable direction, so its end is returned untested. A hit at
    // 3 gives a point at 2.9.
    return way.Length >= K_Epsilon && TestSegment(zone, way, hit) ? from + way.Direction * (hit.Distance - margin) : to;
}

float MeasureRoom(SeadZone_K& zone, const Segment& way, float margin)
{
    CollisionHit_K hit;
    // The ray runs past the end by the margin, so a wall just beyond it shortens the way too: with
    // length 5 and margin 0.5, a hit at 5.2 leaves 4.7.
    return TestSegment(zone, { way.Origin, way.Length + margin, way.Direction }, hit) ? K_MaxFloat(hit.Distance - margin, 0) : way.Length;
}

Vec3f FindFreeDirection(SeadZone_K& zone, const Vec3f& centre, float radius, float lift)
{
    constexpr size_t count = 16;
    struct Probe {
        Vec3f End;
        bool  Blocked;
        float Room;
    };

    std::array<Probe, count> probes;
    Vec3f                    reach{ radius, radius * lift, 0 };
    for (Probe& probe : probes) {
        CollisionHit_K hit;
        const bool     blocked = TestSegment(zone, SegmentBetween(centre, centre + reach), hit);
        probe                  = { centre + reach, blocked, blocked ? hit.Distance : radius };
        reach                  = TurnedAboutUp(reach, 2 * K_Pi / count);
    }

    // Tries each probe as the start of a free arc and wraps past the last: with 14, 15, 0, 1 and 2
    // free, start 14 gives width 5 and middle 0. The limit on width ends the loop when all are
    // free. Of equal arcs the first stays.
    size_t widest = 0, middle = 0;
    for (size_t first = 0; first < count; ++first) {
        size_t width = 0;
        while (width < count && !probes[(first + width) % count].Blocked)
            ++width;
        if (width > widest) {
            widest = width;
            middle = (first + width / 2) % count;
        }
    }
    // With none free, this is still the full end of the probe and not its hit, so the point lies
    // beyond what blocks it.
    return widest > 0 ? probes[middle].End : std::ranges::max_element(probes, {}, &Probe::Room)->End;
}

std::optional<Vec3f> FindClearView(ObjectMove_K& subject, std::span<const Vec3f> points, const Vec3f& centre, const Vec3f& way,
                                   std::span<const float> turns)
{
    constexpr float behindEye = 0.15f;

    World_K&                 world  = *subject.GetNode()->GetWorld();
    const std::vector<Vec4f> things = GetSmallThings(*subject.GetNode());
    const auto               isOpen = [&](float turn) {
        return std::ranges::all_of(points, [&](const Vec3f& point) {
            // From the point to the eye. The ray goes 0.15 further, so that a wall right behind
            // the eye also rules the place out.
            const Vec3f    sight = centre + TurnedAboutUp(way, turn) - point;
            CollisionHit_K hit;
            return !world.QueryRay(SegmentBetween(point, point + sight + Unit(sight) * behindEye), hit, HidesSomebody, {})
                && std::ranges::none_of(things, [&](const Vec4f& thing) { return IsBefore(thing, point, sight); });
        });
    };
    // Must come before the search, which is what runs isOpen and its rays. The first open angle
    // wins, so the caller puts the preferred ones first.
    const Unseen he(subject);
    const auto   turn = std::ranges::find_if(turns, isOpen);
    return turn == turns.end() ? std::nullopt : std::optional(centre + TurnedAboutUp(way, *turn));
}

bool TestSphere(SeadZone_K& zone, const Vec3f& centre, float radius, ContactList_K& contacts)
{
    return zone.GetWorld().QuerySphereInZone(zone, { centre.x, centre.y, centre.z, radius }, contacts, StopsEye, {});
}

std::optional<Vec3f> GetPush(const Contact_K& contact, const Vec3f& centre, float radius)
{
    Vec3f toContact = contact.Point - centre;
    if (!toContact.NormalizeByMax())
        toContact = -contact.Normal;
    const float facing = toContact.DotProduct(contact.Normal);
    const float depth  = radius - contact.Distance;
    // Facing is negative in front of the surface, which turns the push away from the contact.
    // Radius 0.5 and distance 0.3 give 0.2 head-on, but 0.1 at a facing of -0.5.
    return facing < 0 && depth > 0 ? std::optional(toContact * (depth * facing)) : std::nullopt;
}

Vec3f GetPushOut(SeadZone_K& zone, const Vec3f& centre, float radius)
{
    ContactList_K contacts;
    Vec3f         sum;
    if (TestSphere(zone, centre, radius, contacts))
        for (const Contact_K& contact : contacts)
            sum += GetPush(contact, centre, radius).value_or(Vec3f{});
    return sum;
}

// ---- Probes -----------------------------------------------------------------------------------------------------

bool IsDue(float& timer, float dt)
{
    // With steps of 0.02 the third call is due, at 0.06; what exceeds the period is dropped.
    if ((timer += dt) <= ProbePeriod)
        return false;
    timer = 0;
    return true;
}

// ---- Camera zones --------------------------------------------------------------------------------------------------

std::optional<ZoneCamera> QueryZoneCamera(const World_K& world, const Vec3f& position)
{
    CameraZone_K::Location    location;
    CameraZone_K::Placement   placement;
    const CameraZone_K* const zone = world.FindCameraZone(position, location);
    if (!zone || !zone->ComputeCamera(position, position, location, placement))
        return {};

    ZoneCamera camera;
    camera.Eye           = placement.Position;
    camera.ClearDistance = placement.Far;
    // One key with the Point flag is enough to fix the eye; of several Radial keys the last sets
    // the point.
    for (const int index : std::span(location.Keys).first(static_cast<size_t>(location.KeyCount))) {
        const CameraZone_K::Key& key = zone->GetKey(index);
        if (key.Flags & CameraZone_K::Point)
            camera.FixesEye = true;
        if (key.Flags & CameraZone_K::Radial)
            camera.Point = zone->Vertices[key.PointIndex];
    }
    return camera;
}

std::optional<Vec3f> QueryZoneFixedEye(const World_K& world, const Vec3f& position)
{
    const std::optional<ZoneCamera> camera = QueryZoneCamera(world, position);
    return camera && camera->FixesEye ? std::optional(camera->Eye) : std::nullopt;
}

float QueryZoneClearDistance(const World_K& world, const Vec3f& position)
{
    constexpr float inTheOpen = 100;

    const std::optional<ZoneCamera> camera = QueryZoneCamera(world, position);
    // It is also 100 when a zone was found but gave no camera.
    return camera ? camera->ClearDistance : inTheOpen;
}

// ---- Characters ----------------------------------------------------------------------------------------------------

Vec3f GetAgentLookPoint(const Node_K& node)
{
    constexpr float headOverNeck = 0.2f;
    constexpr float headOverFeet = 0.8f;

    const Agent_K* const agent    = node.AgentHdl.Get();
    const Skel_K* const  skeleton = agent && agent->AgentFlags.Has(AgentFlag::AnimationPlayer) ? PlayAnim_K::FindSkeleton(node) : nullptr;
    if (!skeleton)
        return node.GetWorldPosition();

    const auto placeOf = [&](const BoneNode_K& bone) {
        // The bone's matrix is taken as relative to the node, so the node's own is applied on top.
        return node.GetWorldMatrix().TransformPoint(bone.GetWorldMatrix().GetTranslation());
    };
    if (const BoneNode_K* head = skeleton->GetBone(Bone::Head))
        return placeOf(*head);
    if (const BoneNode_K* neck = skeleton->GetBone(Bone::Neck))
        return placeOf(*neck) + K_UpAxis * headOverNeck;
    return node.GetWorldPosition() + K_UpAxis * headOverFeet;
}
