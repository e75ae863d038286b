/*
 * Dresses the ground around the camera with objects from a pool that is filled when the game is
 * set. Each frame Update fades the placed objects and takes back those out of reach or view, then
 * walks the squares near the camera and puts a spare object on each suitable free one. Where an
 * object stands in its square follows from the square's coordinates alone, so it comes back at the
 * same spot. The cells remember what the rays found and whether an object stands there, which
 * saves casting them again each frame.
 */
#include "Objects/ProGroundMgr_G.h"

#include "Agents/AnimatedAgent_K.h"
#include "Animation/PlayAnim_K.h"
#include "Collision/CollisionHit_K.h"
#include "Games/Game_K.h"
#include "Kernel/Globals_K.h"
#include "Objects/Running.h"
#include "Rendering/Renderer_K.h"
#include "Scene/Cameras/Camera_K.h"
#include "Scene/Geometry/LodData_K.h"
#include "Scene/SeadZone_K.h"
#include "Scene/World_K.h"
#include "Volumes/LightVolumeAgent_G.h"

namespace {

struct ProceduralKind {
    Name_K   Object;
    uint32_t Cover;  ///< in the surface flags of its ground
};
// The third cover has the bits of both others, so covers must be compared whole and not tested bit
// by bit.
constexpr ProceduralKind Kinds[] = {
    { K_NameCrc("PROCEDURAL_1"), 0x4000000 },
    { K_NameCrc("PROCEDURAL_2"), 0x8000000 },
    { K_NameCrc("PROCEDURAL_3"), 0xC000000 },
};
constexpr int ObjectsOfEachKind = 128;

constexpr float SquareSize = 1.5f;
constexpr float Reach = 4.5f, FadeStart = 3.375f;  // from the camera
constexpr float PlaneMargin = 1;                   // beside the view
constexpr float BoxMargin   = 0.6666667f;

// The rays that look for ground: one from high above, and four around what it hit.
constexpr float ProbeHeight = 20, ProbeLength = 40, ProbeSquare = 0.4f;
constexpr float RimDistance = 0.8f, RimHeight = 1, RimLength = 1.2828f;
constexpr float LeastUpward = 0.5f;    // of the normal: 60 degrees
constexpr float MostRimDrop = 0.087f;  // 5 degrees

constexpr CollisionMask Ground{ SurfaceFlag::Solid, HitKind::Scenery };

// Converting a float that doesn't fit an int is undefined, hence the clamp; 1e9 is within the
// range of a 32-bit int.
int ToInt(float value)
{
    constexpr float limit = 1e9f;
    return static_cast<int>(K_Clamp(value, -limit, limit));
}

/// Where the object of a square stands, and how it is turned.
struct Jitter {
    Jitter(float x, float z)
    {
        constexpr float shiftStep = 0.0633f, leastShift = -0.475f, turnStep = 0.41866669f;

        // Unsigned arithmetic lets the products wrap without harm. For x = 1.5 and z = 0 the hash
        // is 205 * 77999 = 15989795, whose lowest hexadecimal digits are 3, 2 and 12. The object
        // then stands near (1.07, -0.52), turned by about 5.02 radians.
        const uint32_t hash  = static_cast<uint32_t>(ToInt(x * 137)) * 77999 - static_cast<uint32_t>(ToInt(z * -151)) * 78007;
        const auto     digit = [hash](int place) { return static_cast<float>(hash >> (4 * place) & 15); };
        // A digit of 0 to 15 shifts by -0.475 to 0.4745 of a square, so the object stays less than
        // half a square from its centre. The turn goes up to 6.28 in 16 steps.
        Place = { x + SquareSize * (shiftStep * digit(0) + leastShift), 0, z + SquareSize * (shiftStep * digit(1) + leastShift) };
        Turn  = turnStep * digit(2);
    }

    Vec3f Place;
    float Turn;
};

/// Along one axis, the squares that are both near the camera and in its view.
struct SquareRange {
    SquareRange(float eye, float viewMin, float viewMax)
    {
        const auto squareOf = [&](float value) {
            // Both ends are clamped to the view's box with its margin. With the eye at 10 and a
            // wide view, 5.5 to 14.5 gives squares 3 to 9. When the box lies wholly to one side,
            // both ends meet in one square, which FillSquare still tests.
            return ToInt(std::floor(K_Clamp(value, viewMin - BoxMargin, viewMax + BoxMargin) / SquareSize));
        };
        First = squareOf(eye - Reach);
        Last  = squareOf(eye + Reach);
    }

    int First, Last;
};

bool CastDown(SeadZone_K& zone, const Vec3f& from, float length, CollisionHit_K& hit)
{
    return zone.GetWorld().QueryRayInZone(zone, { from, length, -K_UpAxis }, hit, Ground, {});
}

// Without a volume, or if the volume's node has no LightData_K, the node keeps the light it had.
void TakeVolumeLight(World_K& world, Node_K& node)
{
    const LightVolumeAgent_G* const volume = FindLightVolumeAtPoint(world, node.GetWorldPosition());
    auto* const                     light  = volume ? dynamic_cast<LightData_K*>(volume->GetNode()->LightEnv) : nullptr;
    if (!light)
        return;
    if (auto* const datas = dynamic_cast<LodData_K*>(node.ObjectDatas))
        datas->SetCurrentLight(light);
    node.LightEnv = light;
}

}  // namespace

// ---- The pool --------------------------------------------------------------------------------------------

void ProGroundMgr_G::SetOwnerHandle(HandleTo<Game_K> game)
{
    ObjectGame_K::SetOwnerHandle(game);
    if (!game || !game->GetWorld())
        return;
    // A failure ends only the inner loop: the next kind is still tried, and the objects made so
    // far are kept.
    for (const ProceduralKind& kind : Kinds)
        for (int i = 0; i < ObjectsOfEachKind; ++i)
            if (!AddGroundObject(kind.Object, kind.Cover))
                break;
}

bool ProGroundMgr_G::AddGroundObject(Name_K name, uint32_t cover)
{
    const HandleTo<Agent_K> agent = Game->AddObject(name, K_NameCrc("AnimatedAgent_K"), nullptr, NodeFlag::InQueries, {});
    if (!agent)
        return false;
    const GroundObject object{ agent, agent->GetNode(), cover, {} };
    // Objects wait outside the world and not running until Place brings them in.
    PutAway(object);
    Game->GetWorld()->ExcludeFromDisplayGrid(*object.Node.Get(), true);
    Objects.Add(object);
    return true;
}

void ProGroundMgr_G::ReleaseAll()
{
    // The nodes leave the world before their agents are removed. The cells are reset as well, or
    // they would still count as occupied by objects that are gone.
    for (const GroundObject& object : Objects) {
        if (object.Node)
            object.Node->RemoveFromWorld(false);
        if (Game)
            Game->RemoveAgent(object.Agent);
    }
    Objects.Clear(true);
    Cells = {};
}

void ProGroundMgr_G::PutAway(const GroundObject& object)
{
    object.Node->RemoveFromWorld(false);
    SetRunning(*object.Agent.Get(), false);
}

// ---- The ground ------------------------------------------------------------------------------------------

size_t ProGroundMgr_G::CellIndexOf(const Vec3f& point)
{
    // As the jitter is less than half a square, rounding gives back the square's own number: 1.07
    // / 1.5 rounds to 1. A negative number turns into a large unsigned one, so the remainder is
    // still a valid index.
    const auto wrap = [](float value) { return static_cast<size_t>(ToInt(std::round(value / SquareSize))) % CellsAcross; };
    return wrap(point.x) * CellsAcross + wrap(point.z);
}

const ProGroundMgr_G::GroundCell* ProGroundMgr_G::ProbeGround(World_K& world, const Vec3f& point)
{
    GroundCell& cell = Cells[CellIndexOf(point)];
    // The same square yields exactly the same floats each time, so comparing them for equality is
    // enough to recognise a cell that was probed before. Distant squares can share a cell, and
    // then the newer one replaces the older.
    if (cell.Position.x == point.x && cell.Position.z == point.z)
        return cell.Unsuitable || cell.Occupied ? nullptr : &cell;
    // The height of the point is provisional; IsGroundSuitable writes the real one when its ray
    // hits.
    cell.Position   = point;
    cell.Unsuitable = !IsGroundSuitable(world, cell);
    return cell.Unsuitable ? nullptr : &cell;
}

bool ProGroundMgr_G::IsGroundSuitable(World_K& world, GroundCell& cell) const
{
    const float x = cell.Position.x, z = cell.Position.z;
    SeadZone_K  zone(world, NodeFlag::InQueries, NodeFlag::OutOfWorld);
    zone.Extend({ x - ProbeSquare, z - ProbeSquare }, { x + ProbeSquare, z + ProbeSquare });

    CollisionHit_K centre;
    // The ray covers 20 above the eye to 20 below it; ground outside that band counts as
    // unsuitable.
    if (!CastDown(zone, { x, Eye.y + ProbeHeight, z }, ProbeLength, centre))
        return false;
    cell.Position.y = centre.Point.y;
    cell.Normal     = centre.Normal.ToVec3();
    cell.Cover      = centre.Flags & SurfaceFlag::GroundCoverMask;
    // Steep ground is turned down, and so is ground whose surface flags name no cover.
    if (cell.Normal.y < LeastUpward || cell.Cover == 0)
        return false;

    constexpr Vec3f sides[] = { { 1, 0, 0 }, { -1, 0, 0 }, { 0, 0, -1 }, { 0, 0, 1 } };
    // All four sides must be ground of the same cover, which keeps objects off ledges and away
    // from borders between covers. Each ray starts 1 above the centre's height and ends about 0.28
    // below it.
    return std::ranges::all_of(sides, [&](const Vec3f& side) {
        CollisionHit_K rim;
        if (!CastDown(zone, cell.Position + side * RimDistance + K_UpAxis * RimHeight, RimLength, rim))
            return false;
        const Vec3f way = rim.Point.ToVec3() - cell.Position;
        // The product is how far the side lies above the plane of the centre. At a distance of 0.8
        // it may be about 0.07 below; rising ground isn't limited here.
        return (rim.Flags & SurfaceFlag::GroundCoverMask) == cell.Cover && way.DotProduct(cell.Normal) >= -MostRimDrop * way.GetNorm();
    });
}

// ---- The frame ---------------------------------------------------------------------------------------------

void ProGroundMgr_G::Update(float dt)
{
    if (Objects.IsEmpty() || FirstViewport < 0)
        return;
    const Viewport_K&     viewport = gData.MainRdr->GetViewport(FirstViewport);
    const Camera_K* const camera   = viewport.GetCamera();
    World_K* const        world    = Game ? Game->GetWorld() : nullptr;
    if (!camera || !world)
        return;
    // Must be set before anything below, as the view test, the fade and the rays all measure from
    // it.
    Eye = viewport.Camera->GetWorldPosition();

    // Comes before the filling, so that objects taken back now can be placed again in the same
    // frame.
    FadeOrWithdraw(*camera);
    const SquareRange alongX(Eye.x, camera->GetBoxMin().x, camera->GetBoxMax().x);
    const SquareRange alongZ(Eye.z, camera->GetBoxMin().z, camera->GetBoxMax().z);
    for (int x = alongX.First; x <= alongX.Last; ++x)
        for (int z = alongZ.First; z <= alongZ.Last; ++z)
            FillSquare(*world, *camera, static_cast<float>(x) * SquareSize, static_cast<float>(z) * SquareSize);
}

bool ProGroundMgr_G::IsInView(const Camera_K& camera, const Vec3f& point) const
{
    // The near and far planes are left out; the distance to the eye bounds the depth instead.
    constexpr ViewVolume::Plane sides[] = { ViewVolume::Left, ViewVolume::Right, ViewVolume::Bottom, ViewVolume::Top };
    return Vec3f::DistanceSq(point, Eye) <= Reach * Reach
        && std::ranges::all_of(sides, [&](int plane) { return camera.GetViewVolume().GetDistance(plane, point) >= -PlaneMargin; });
}

void ProGroundMgr_G::FadeOrWithdraw(const Camera_K& camera)
{
    for (GroundObject& object : Objects) {
        if (!object.Placed || !object.Node || !object.Agent)
            continue;
        // Fade reads this flag, so it is updated first: an object being withdrawn gets an alpha of
        // 0.
        object.Placed = IsInView(camera, object.Position);
        Fade(object);
        if (!object.Placed) {
            SetCellOccupied(object.Position, false);
            PutAway(object);
        }
    }
}

void ProGroundMgr_G::Fade(const GroundObject& object) const
{
    // Opaque up to 3.375 from the eye, and gone at 4.5: at a distance of 4 the alpha is 0.5 /
    // 1.125, about 0.44.
    const float alpha = K_Clamp((Reach - Vec3f::Distance(object.Position, Eye)) / (Reach - FadeStart), 0, 1);
    if (ObjectDatas_K* const datas = object.Node->ObjectDatas)
        datas->SetAlpha(object.Placed ? alpha : 0);
}

void ProGroundMgr_G::FillSquare(World_K& world, const Camera_K& camera, float x, float z)
{
    const Jitter jitter(x, z);
    // The height isn't known yet, so this measures along the ground only, and spares far squares
    // the rays.
    if (Vec3f::GetDist2XZ(jitter.Place, Eye) > Reach * Reach)
        return;
    const GroundCell* const cell = ProbeGround(world, jitter.Place);
    // Now that the height is known, this is the same test that FadeOrWithdraw makes, so nothing is
    // placed that would be withdrawn at once for the same view.
    if (!cell || !IsInView(camera, cell->Position))
        return;
    // The cover must match exactly, as it ties the object's kind to its ground. If no such object
    // is spare, the square stays empty and is tried again in a later frame.
    const auto isSpare = [&](const GroundObject& object) {
        return !object.Placed && object.Cover == cell->Cover && object.Node && object.Agent;
    };
    if (GroundObject* const spare = std::ranges::find_if(Objects, isSpare); spare != Objects.end())
        Place(world, *spare, *cell, jitter.Turn);
}

void ProGroundMgr_G::Place(World_K& world, GroundObject& object, const GroundCell& cell, float turn)
{
    Agent_K& agent = *object.Agent.Get();
    Node_K&  node  = *object.Node.Get();
    // A reused object would otherwise carry on with the animation state of its last place.
    if (const auto* const animated = dynamic_cast<AnimatedAgent_K*>(&agent); animated && animated->GetPlayAnim())
        animated->GetPlayAnim()->Reset();
    node.InsertInWorld(false);
    SetRunning(agent, true);

    object.Position = cell.Position;
    node.SetWorldPositionRotation(cell.Position, Quat::FromTo(K_UpAxis, cell.Normal) * Quat::SetAxisAngle(turn, K_UpAxis));
    node.UpdateTransform();
    // The volume is looked up at the node's world position, so the node must have been moved
    // first.
    TakeVolumeLight(world, node);

    // Set before Fade, which would otherwise make the new object invisible.
    object.Placed = true;
    SetCellOccupied(object.Position, true);
    Fade(object);
}
