// Where the stick leads him on a beam, and when something stands in the way.

#include "Movement/PlayerMove_G.h"

#include "Collision/CollisionHit_K.h"
#include "Collision/ContactList_K.h"
#include "Movement/MoveMaths.h"
#include "Objects/IT_Break.h"
#include "Objects/Rope_G.h"
#include "Scene/Node_K.h"
#include "Scene/World_K.h"

#include <bitset>

namespace {

constexpr float HeadOn = 0.9f;  ///< against a wall: a cosine

}  // namespace

/// However the view stands, any key that isn't right across it will do.
Vec3f PlayerMove_G::LeadAlongRope(const Vec3f& move) const
{
    constexpr float across = 0.25f;  // a cosine

    const Vec3f along = FlatDirection(GetRopePoint().Direction);
    const float ahead = along.DotProduct(move), speed = move.GetNorm();
    return std::abs(ahead) > across * speed ? along * std::copysign(speed, ahead) : move;
}

std::optional<Vec3f> PlayerMove_G::FindWayPast(const Vec3f& move, float dt)
{
    constexpr float close     = 0.03f;  // to what stops him
    constexpr float elsewhere = 0.03f;
    constexpr float otherwise = 0.9f;   // a cosine
    constexpr float slanting  = 0.5f;   // likewise
    constexpr float held      = 0.06f;  // seconds in which he hasn't got on
    constexpr float atRest    = 0.15f;  // likewise
    constexpr float patience  = 0.6f;   // seconds; then he doesn't want to jump onto it, climb or strike it, but to get past

    Vec3f way = move;
    if (!way.SafeNormalizeXZ() || way.DotProduct(Detour.Way) < otherwise)
        Detour = WayRound{ way };
    if (way.IsEqual({}))
        return {};
    if (const std::optional<Vec3f> next = FollowWayRound(dt))
        return next;
    if (!HasFlag(MoverFlag::TouchedWall)) {
        Detour.TemptedTime = 0;
        return {};
    }
    if (Vec3f::Distance(GetPosition(), Detour.Place) > elsewhere) {
        Detour.Place    = GetPosition();
        Detour.HeldTime = 0;
        Detour.IsSought = false;
    }
    if (std::exchange(Detour.HeldTime, Detour.HeldTime + dt) < atRest && Detour.HeldTime >= atRest)
        Detour.IsSought = false;  // he may have slid into a nook meanwhile
    const std::optional<Vec3f>     onto = FindWayOnto(way);
    const std::optional<Contact_K> wall = FindWallAt(GetPosition() + way * close);
    const bool                     isOfUse =
        onto || (wall && (BehaviourOf(wall->Flags) == GroundBehaviour::Climbable || IT_Break::FindByNode(wall->Node) >= 0));
    if (isOfUse || Detour.TemptedTime > 0)
        Detour.TemptedTime += dt;
    const Vec3f into      = wall ? -wall->Normal : Vec3f{};
    const bool  isStopped = into.DotProduct(way) > (Detour.HeldTime > held ? slanting : HeadOn);
    const bool  mayTurn   = IsNearFloor() && HasStateFlags(StateFlag::FollowsSlope);
    if (!isStopped || !mayTurn || (Detour.TemptedTime > 0 && Detour.TemptedTime < patience) || std::exchange(Detour.IsSought, true))
        return onto;
    Detour.Corners = FindWayRound(into);
    return Detour.Corners.empty() ? onto : FollowWayRound(dt);
}

/// To the next corner, until he is past it. None: he has got round, or something else holds him up.
std::optional<Vec3f> PlayerMove_G::FollowWayRound(float dt)
{
    constexpr float at = 0.04f, beside = 0.12f, stepBack = 0.06f, farthest = 0.6f;
    constexpr float hugging = 0.3f;  // a cosine
    constexpr float longest = 1;     // seconds

    std::vector<Vec3f>& corners = Detour.Corners;
    Detour.Time                 = corners.empty() ? 0 : Detour.Time + dt;
    const auto isPast           = [&] {
        const Vec3f to = Flat(corners.back() - GetPosition()), on = corners.size() > 1 ? corners.end()[-2] - corners.back() : Detour.Way;
        return to.GetNorm() < (to.DotProduct(on) < 0 ? beside : at);
    };
    while (!corners.empty() && isPast())
        corners.pop_back();
    const bool isElsewhere = !corners.empty() && Vec3f::Distance(corners.back(), GetPosition()) > farthest;  // he was put there
    if (Detour.Time > longest || !IsNearFloor() || isElsewhere)
        corners.clear();
    if (corners.empty())
        return {};
    // Only a real step back turns him away from it: by a hair he would skid.
    const Vec3f way = Flat(corners.back() - GetPosition()), to = FlatDirection(way);
    const float ahead = to.DotProduct(Detour.Way);
    return way.DotProduct(Detour.Way) < -stepBack ? to : FlatDirection(to + Detour.Way * K_MaxFloat(hugging - ahead, 0));
}

/// Who runs at a slant against something that he could jump onto turns to it; he would slide along and end up past it. None:
/// the way is free, or leads along a wall or a long edge, round a post, or to what is too high for him.
std::optional<Vec3f> PlayerMove_G::FindWayOnto(const Vec3f& way)
{
    constexpr float slant  = 0.7f;   // cosine between his way and the one straight at it
    constexpr float reach  = 0.2f;   // from his middle, at that slant
    constexpr float waist  = 0.08f;  // what is lower is no wall to him
    constexpr float leap   = 0.62f;  // what he gets onto with two jumps
    constexpr float aside  = 0.12f;  // it is flat at least so far to both sides
    constexpr float flat   = 0.98f;
    constexpr float behind = 0.06f;  // its edge there is a place to stand: a rail has none
    constexpr float wide   = 0.45f;  // along that he slides until he jumps

    if (!(HasStateFlags(StateFlag::FollowsSlope) || IsJumping()) || GetCarried())
        return {};
    const Vec3f    middle = GetPosition() + K_UpAxis * waist;
    CollisionHit_K wall, beside;
    if (!QueryRayWithFlags({ middle, reach, way }, wall) || BehaviourOf(wall.Flags) == GroundBehaviour::Smooth)
        return {};  // what is smooth is there to lead him past
    const Vec3f into = -wall.Normal.ToVec3();
    if (into.DotProduct(way) < slant || into.GetNormXZ() < flat)
        return {};
    const Vec3f along    = into.Cross(K_UpAxis);
    const auto  isFlatAt = [&](float side) {
        return QueryRayWithFlags({ middle + along * side, reach, into }, beside) && into.DotProduct(-beside.Normal.ToVec3()) >= flat;
    };
    if (!isFlatAt(aside) || !isFlatAt(-aside))
        return {};
    const bool isWide = isFlatAt(wide) || isFlatAt(-wide) || (isFlatAt(wide / 2) && isFlatAt(-wide / 2));
    if (isWide && !IsJumping() && into.DotProduct(way) < HeadOn)
        return {};
    const float height = leap - K_Clamp(GroundHeight, 0, leap - waist);
    const Vec3f above  = GetPosition() + K_UpAxis * height;
    const Vec3f top    = above + into * (wall.Distance * into.DotProduct(way) + behind);
    if (QueryRayWithFlags({ above, 2 * reach, into }, beside) || !QueryRayWithFlags({ top, height - waist, -K_UpAxis }, beside))
        return {};
    return FlatDirection(into);
}

/// The corners of the shortest way round a post, a sign, a bush or the end of a wall, the last one first. It may begin with a step
/// back, out of a nook. Empty: what stops him is wide, or there is no firm ground beside it.
std::vector<Vec3f> PlayerMove_G::FindWayRound(const Vec3f& into)
{
    constexpr float               stride = 0.04f, gap = 0.01f, kerb = 0.06f;  // the second to what stops him
    constexpr float               past = 0.1f;                     // the line of a wall that he meets at a slant: along it he slides anyway
    constexpr int                 back = 4, ahead = 6, aside = 9;  // strides
    constexpr int                 rows = back + ahead + 1, columns = 2 * aside + 1;
    constexpr std::pair<int, int> turns[]{ { 0, 1 }, { 1, 1 }, { -1, 1 }, { 1, 0 }, { -1, 0 }, { 1, -1 }, { -1, -1 }, { 0, -1 } };

    const auto isOpen = [&](const Vec3f& from, const Vec3f& to) {
        const float parts = std::ceil(Vec3f::Distance(from, to) / stride);
        for (float part = 1; part < parts; ++part)
            if (const auto ground = FindFirmGround(Vec3f::Lerp(from, to, part / parts)); !ground || FindWallAt(*ground))
                return false;
        return true;
    };
    struct Step {
        Vec3f Place;
        int   Column, Row, Before;
    };
    const Vec3f                 way   = Detour.Way;
    const Vec3f                 right = way.Cross(K_UpAxis);
    std::vector<Step>           steps{ { GetPosition() - way * gap, aside, back, -1 } };
    std::bitset<rows * columns> seen;
    for (size_t at = 0; at < steps.size(); ++at) {
        const Step from = steps[at];
        if (from.Row == rows - 1 && (from.Place - GetPosition()).DotProduct(into) > past) {
            std::vector<Vec3f> corners{ from.Place };
            Vec3f              last = from.Place;
            for (int step = from.Before; step >= 0; step = steps[static_cast<size_t>(step)].Before) {
                const Vec3f& place = steps[static_cast<size_t>(step)].Place;
                if (!isOpen(corners.back(), place))
                    corners.push_back(last);
                last = place;
            }
            return corners;
        }
        for (const auto& [x, z] : turns) {
            const int column = from.Column + x, row = from.Row + z;
            if (column < 0 || column >= columns || row < 0 || row >= rows || seen[static_cast<size_t>(row * columns + column)])
                continue;
            seen.set(static_cast<size_t>(row * columns + column));
            const std::optional<Vec3f> ground =
                FindFirmGround(from.Place + (right * static_cast<float>(x) + way * static_cast<float>(z)) * stride);
            // What rises there stands in his way before he is up.
            if (ground && std::abs(ground->y - from.Place.y) < kerb
                && !FindWallAt({ ground->x, K_MinFloat(ground->y, from.Place.y), ground->z }))
                steps.push_back({ *ground, column, row, static_cast<int>(at) });
        }
    }
    return {};
}

/// The scenery that stops his body there; its normal is level, and zero right above him. None when he has room.
std::optional<Contact_K> PlayerMove_G::FindWallAt(const Vec3f& place)
{
    constexpr float gentle = 0.8f;  // a slope that he runs up; the edge of a low stone already holds him

    World_K* const world = GetCreatureNode()->GetWorld();
    const auto     body  = GetCollisionShape(MoverShape::Body);
    if (!world || !body)
        return {};
    const Vec3f   centre = body->ToVec3() + place - GetPosition();
    ContactList_K contacts;
    HideFromQueries();
    world->QuerySphere({ centre.x, centre.y, centre.z, body->w }, contacts,
                       { SurfaceFlag::Solid, HitKind::SceneryAndFences | HitKind::MergedPush }, { SurfaceFlag::Water, 0 });
    ShowToQueries();

    std::optional<Contact_K> wall;
    Vec3f                    out;
    for (const Contact_K& contact : contacts) {
        const Vec3f away = Vec3f(centre - contact.Point).Normalize();
        if (away.DotProduct(contact.Normal) < 0 || away.y > gentle)
            continue;
        out += Flat(away) * (body->w - contact.Distance);
        if (!wall)
            wall = contact;
    }
    if (wall)
        wall->Normal = FlatDirection(out);
    return wall;
}

/// Beside him, neither far below nor deep under water, and nothing that throws him.
std::optional<Vec3f> PlayerMove_G::FindFirmGround(const Vec3f& place)
{
    constexpr float climb = 0.2f, drop = 0.2f;

    CollisionHit_K ground;
    if (!QueryRay({ place + K_UpAxis * climb, climb + drop, -K_UpAxis }, ground,
                  { SurfaceFlag::Solid | SurfaceFlag::Water, HitKind::Solids })
        || BehaviourOf(ground.Flags) == GroundBehaviour::DeepWater)
        return {};
    const Agent_K* const agent = ground.Node ? ground.Node->AgentHdl.Get() : nullptr;
    if (agent && agent->Kind.Has(AgentKind::Bumper))
        return {};
    return ground.Point.ToVec3();
}
