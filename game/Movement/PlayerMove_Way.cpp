// Where the stick leads him when something stands in the way.

#include "Movement/PlayerMove_G.h"

#include "Collision/CollisionHit_K.h"
#include "Collision/ContactList_K.h"
#include "Movement/MoveMaths.h"
#include "Objects/IT_Break.h"
#include "Scene/Node_K.h"
#include "Scene/World_K.h"

std::optional<Vec3f> PlayerMove_G::FindWayPast(const Vec3f& move, float dt)
{
    constexpr float close     = 0.03f;                    // to what stops him
    constexpr float hugging   = 0.2f;                     // so that he stays at it while he goes round
    constexpr float elsewhere = 0.15f, otherwise = 0.9f;  // the second a cosine
    constexpr int   mostTurns = 3;                        // at one place; then he stays there, or he would dither
    constexpr float patience  = 0.6f;  // seconds; then he doesn't want to jump onto it, climb or strike it, but to get past

    Vec3f way = move;
    if (!way.SafeNormalizeXZ()) {
        Detour = {};
        return {};
    }
    if (Vec3f::Distance(GetPosition(), Detour.Place) > elsewhere || way.DotProduct(Detour.Way) < otherwise) {
        Detour.Place = GetPosition();
        Detour.Way   = way;
        Detour.Turns = 0;
    }
    if (!HasFlag(MoverFlag::TouchedWall)) {
        Detour.TakeSide({});
        Detour.TemptedTime = 0;
        return {};
    }
    const std::optional<Vec3f>     onto = FindWayOnto(way);
    const std::optional<Contact_K> wall = FindWallAt(GetPosition() + way * close);
    const bool                     isOfUse =
        onto || (wall && (BehaviourOf(wall->Flags) == GroundBehaviour::Climbable || IT_Break::FindByNode(wall->Node) >= 0));
    if (isOfUse)
        Detour.TemptedTime += dt;
    const bool  goesRound = wall && (!isOfUse || Detour.TemptedTime > patience) && Detour.Turns < mostTurns;
    const Vec3f along     = goesRound ? FindWayRound(way, wall->Normal) : Vec3f{};
    Detour.TakeSide(along);
    return along.IsEqual({}) ? onto : std::optional(FlatDirection(along - wall->Normal * hugging));
}

/// Another one than before, or none, counts as a turn.
void PlayerMove_G::WayRound::TakeSide(const Vec3f& along)
{
    Turns += !Along.IsEqual({}) && along.DotProduct(Along) <= 0;
    Along = along;
}

/// Who runs at a slant against something that he could jump onto turns to it; he would slide along and end up past it. None:
/// the way is free, or leads along a wall, round a post, or to what is too high for him.
std::optional<Vec3f> PlayerMove_G::FindWayOnto(const Vec3f& way)
{
    constexpr float slant = 0.7f;   // cosine between his way and the one straight at it
    constexpr float reach = 0.2f;   // from his middle, at that slant
    constexpr float waist = 0.08f;  // what is lower is no wall to him
    constexpr float leap  = 0.62f;  // what he gets onto with two jumps
    constexpr float aside = 0.12f;  // it is flat at least so far to both sides
    constexpr float flat  = 0.98f;

    if (!(HasStateFlags(StateFlag::FollowsSlope) || IsJumping()) || GetCarried())
        return {};
    const Vec3f    middle = GetPosition() + K_UpAxis * waist;
    CollisionHit_K wall, beside;
    if (!QueryRayWithFlags({ middle, reach, way }, wall))
        return {};
    const Vec3f into = -wall.Normal.ToVec3();
    if (into.DotProduct(way) < slant || into.GetNormXZ() < flat)
        return {};
    const Vec3f along = into.Cross(K_UpAxis) * aside;
    for (const Vec3f& side : { along, -along })
        if (!QueryRayWithFlags({ middle + side, reach, into }, beside) || into.DotProduct(-beside.Normal.ToVec3()) < flat)
            return {};
    const Vec3f above = GetPosition() + K_UpAxis * (leap - K_Clamp(GroundHeight, 0, leap - waist));
    return QueryRayWithFlags({ above, 2 * reach, into }, beside) ? std::nullopt : std::optional(FlatDirection(into));
}

/// Who runs head on at a post, a trunk or a bush is led round its nearer side, and round the end of a wall that is as near. None:
/// he slides past it anyway, it is wide, or there is no firm ground beside it.
Vec3f PlayerMove_G::FindWayRound(const Vec3f& way, const Vec3f& out)
{
    constexpr float headOn   = 0.5f;   // cosine between his way and the one straight at it
    constexpr float leaning  = 0.35f;  // its sine; he isn't led to the other side
    constexpr float stride   = 0.04f;
    constexpr float farthest = 0.36f;  // to its side
    constexpr float gap      = 0.03f;  // that he keeps while he looks for it

    if (-out.DotProduct(way) < headOn || !IsNearFloor() || !HasStateFlags(StateFlag::FollowsSlope) || IsDashing())
        return {};

    const float girth  = GetCollisionShape(MoverShape::Body)->w;
    const auto  isFree = [&](const Vec3f& place) {
        const std::optional<Vec3f> ground = FindFirmGround(place);
        return ground && !FindWallAt(*ground);
    };
    const auto findEnd = [&](const Vec3f& along) {
        for (float aside = stride; aside <= farthest; aside += stride) {
            const Vec3f beside = GetPosition() + along * aside + out * gap;
            if (!isFree(beside))
                break;
            if (isFree(beside + way * girth) && isFree(beside + way * (2 * girth)))
                return aside;
        }
        return HUGE_VALF;
    };
    const Vec3f left    = out.Cross(K_UpAxis);
    float       nearest = HUGE_VALF;
    Vec3f       side;
    for (const Vec3f& along : { left, -left }) {
        const float end = along.DotProduct(way) > -leaning ? findEnd(along) : HUGE_VALF;
        if (end < HUGE_VALF && along.DotProduct(Detour.Along) > 0)
            return along;  // he keeps to the side that he has begun with
        if (end < nearest)
            side = along;
        nearest = K_MinFloat(nearest, end);
    }
    return side;
}

/// The scenery that stops his body there; its normal is level. None when he has room.
std::optional<Contact_K> PlayerMove_G::FindWallAt(const Vec3f& place)
{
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
        if (away.DotProduct(contact.Normal) < 0 || away.y > GetWallCosine())
            continue;
        out += Flat(away) * (body->w - contact.Distance);
        if (!wall)
            wall = contact;
    }
    if (!wall || !out.SafeNormalizeXZ())
        return {};
    wall->Normal = out;
    return wall;
}

/// Beside him, and neither far below nor deep under water.
std::optional<Vec3f> PlayerMove_G::FindFirmGround(const Vec3f& place)
{
    constexpr float climb = 0.2f, drop = 0.2f;

    CollisionHit_K ground;
    if (!QueryRay({ place + K_UpAxis * climb, climb + drop, -K_UpAxis }, ground,
                  { SurfaceFlag::Solid | SurfaceFlag::Water, HitKind::Solids })
        || BehaviourOf(ground.Flags) == GroundBehaviour::DeepWater)
        return {};
    return ground.Point.ToVec3();
}
