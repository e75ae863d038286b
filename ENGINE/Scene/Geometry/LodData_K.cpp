/*
 * Holds the data of a node whose object has several levels of detail, together with an optional
 * record of the ground under it. Copying gives the node its own data for the levels and, for some
 * objects, a fresh record; colours are passed on to the levels. SetGround takes a collision hit
 * into the record and places the shadow, UpdateShadow follows the node over that ground, and
 * UpdateGroundLight blends towards the ground's light, which ResolveLight hands to drawing.
 * PlaceShadow and TakeLight need a record and leave that check to their callers.
 */
#include "Scene/Geometry/LodData_K.h"

#include "Base/ReadCursor_K.h"
#include "Collision/CollisionHit_K.h"
#include "Kernel/ClassManager_K.h"
#include "Kernel/Globals_K.h"
#include "Rendering/DrawContext_K.h"
#include "Scene/Geometry/Lod_K.h"
#include "Scene/Node_K.h"

#include <cmath>

namespace {

constexpr float    BlendDuration = 0.2f;  // seconds from one light to the next
constexpr uint32_t PointLight    = 0x2000000;

/// The beginning of a ground record in a file.
struct StoredShadow {
    Vec3f    LocalPoint;
    float    Scale;
    Vec3f    WorldPoint;
    float    BlendTime;  ///< not taken up: no file tells which light was taking over
    Vec3f    Normal;
    uint32_t ObjectFlags;
    Vec3f    LocalPointAgain;
    float    Size;
};
// The record is read in one piece, so its layout must match the file's.
static_assert(sizeof(StoredShadow) == 64);

bool IsPointLight(const LightData_K& light)
{
    return (light.LightFlags.ToWord() & PointLight) != 0;
}

/// Where the light comes from, as seen from the node.
Vec3f GetDirectionAt(const LightData_K& light, const Node_K& node)
{
    if (!IsPointLight(light))
        return light.Direction;
    Vec3f direction = light.Position - node.GetWorldPosition();
    // A node right at the light's position gives a vector without length, so a fixed direction
    // stands in.
    return direction.SafeNormalize() ? direction : -K_UpAxis;
}

/// A size in the world as the node sees it.
float ToLocalSize(Node_K& node, float size)
{
    const Mat4x4& inverse = node.GetInvWorldMatrix();
    // The length of this column is how much the inverse scales along the node's x axis. At a node
    // scale of 2 it is 0.5, and a size of 3 becomes 1.5. Only x is measured, so the result fits
    // nodes scaled evenly.
    return size * Vec3f{ inverse.m[0][0], inverse.m[1][0], inverse.m[2][0] }.GetNorm();
}

LodData_K* DataOf(const Node_K& node)
{
    // Null for a node without data as well as for data of another kind; the copying functions
    // check for both.
    return dynamic_cast<LodData_K*>(node.ObjectDatas);
}

}  // namespace

// ---- Loading -----------------------------------------------------------------------------------------

void LodData_K::Load(ReadCursor_K& cursor)
{
    ObjectDatas_K::Load(cursor);
    SubDatas.Load(cursor);
    Skeleton.Load(cursor);
    if (cursor.Read<bool>())
        LoadGround(cursor);
}

void LodData_K::LoadGround(ReadCursor_K& cursor)
{
    constexpr size_t smallestEntry = 16;

    const auto shadow      = cursor.Read<StoredShadow>();
    const auto objectFlags = FlagSet<ObjectFlag>::FromWord(shadow.ObjectFlags);
    Ground                 = std::make_unique<LodGroundRecord>();
    Ground->LocalPoint     = shadow.LocalPoint;
    Ground->ShadowScale    = shadow.Scale;
    Ground->WorldPoint     = shadow.WorldPoint;
    Ground->Normal         = shadow.Normal;
    Ground->ShadowSize     = shadow.Size;
    Ground->KeepsLight     = objectFlags.Has(ObjectFlag::OwnLight);
    Ground->KeepsEntries   = !objectFlags.Has(ObjectFlag::NoGroundEntries);

    Ground->Light.Flags = FlagSet<DataFlag>::FromWord(cursor.Read<uint32_t>());
    Ground->Light.LoadLight(cursor);
    Ground->CurrentLight.Load(cursor);

    Ground->Entries.LoadCount(cursor, smallestEntry);
    for (LodGroundEntry& entry : Ground->Entries) {
        entry.Node.Load(cursor);
        entry.Object.Load(cursor);
        entry.Data.Load(cursor);
        entry.Primitives.Load(cursor);
    }
}

void LodData_K::PostLoad1()
{
    ObjectDatas_K::PostLoad1();
    if (Ground) {
        Ground->CurrentLight.Resolve(*this);
        for (LodGroundEntry& entry : Ground->Entries) {
            entry.Node.Resolve(*this);
            entry.Object.Resolve(*this);
            entry.Data.Resolve(*this);
        }
    }
    const auto resolve = [this](LinkTo<ObjectDatas_K>& data) {
        data.Resolve(*this);
        if (dynamic_cast<LodData_K*>(data.Get()))
            data = {};  // a level has no levels, or there might be no end
    };
    for (LinkTo<ObjectDatas_K>& data : SubDatas)
        resolve(data);
    resolve(Skeleton);
}

bool LodData_K::MarkUsed()
{
    if (!ObjectDatas_K::MarkUsed())
        return false;
    SubDatas.MarkUsed();
    Skeleton.MarkUsed();
    return true;
}

void LodData_K::CopyTo(HandleTo<ObjectDatas_K>& target, Object_K& object)
{
    const HandleTo<LodData_K> handle(gData.ClassMgr->NewObjectNamed(K_NameCrc("LodData_K"), GetNameId()));
    target = handle;
    ObjectDatas_K::CopyTo(target, object);
    LodData_K& copy = *handle.Get();

    const auto* const lod    = dynamic_cast<const Lod_K*>(&object);
    const auto        copyOf = [&](ObjectDatas_K* data, int level) {
        HandleTo<ObjectDatas_K> instance;
        // Each level's data is copied for that level's own object. Where there is none, the object
        // passed in takes its place.
        Object_K* const         owner = lod && level < lod->SubObjects.GetCount() ? lod->SubObjects[level].Get() : nullptr;
        if (data)
            data->CopyTo(instance, owner ? *owner : object);
        return instance;
    };
    copy.SubDatas.SetSize(SubDatas.GetCount());
    for (int i = 0; i < SubDatas.GetCount(); ++i) {
        // Neighbouring levels with the same data share one copy: A, A, B gives two copies. Only
        // the level just before is compared, so A, B, A gives three.
        const bool repeats = i > 0 && SubDatas[i].GetHandle() == SubDatas[i - 1].GetHandle();
        copy.SubDatas[i]   = repeats ? copy.SubDatas[i - 1] : LinkTo<ObjectDatas_K>(copyOf(SubDatas[i].Get(), i));
        // A skeleton that is also a level must stay the same data in the copy, not become a second
        // one beside it.
        if (Skeleton && SubDatas[i].GetHandle() == Skeleton.GetHandle())
            copy.Skeleton = copy.SubDatas[i];
    }
    if (!copy.Skeleton)
        copy.Skeleton = copyOf(Skeleton.Get(), 0);

    if (object.Flags.Has(ObjectFlag::DefaultAgent)) {
        copy.Flags.Set(DataFlag::DrawsItself);
        // An object that keeps its own light and wants no ground entries has no use for a record.
        // With just one of the two flags it gets one, and the other half still works.
        if (!object.Flags.HasAll({ ObjectFlag::OwnLight, ObjectFlag::NoGroundEntries })) {
            copy.Ground               = std::make_unique<LodGroundRecord>();
            copy.Ground->KeepsLight   = object.Flags.Has(ObjectFlag::OwnLight);
            copy.Ground->KeepsEntries = !object.Flags.Has(ObjectFlag::NoGroundEntries);
        }
    }
}

void LodData_K::SetColor(const Vec4f& rgba)
{
    ObjectDatas_K::SetColor(rgba);
    for (const LinkTo<ObjectDatas_K>& data : SubDatas)
        if (data)
            data->SetColor(rgba);
}

void LodData_K::SetColorRGB(const Vec3f& rgb)
{
    // The alpha stays as it was, here and in the levels.
    Color = { rgb.x, rgb.y, rgb.z, Color.w };
    for (const LinkTo<ObjectDatas_K>& data : SubDatas)
        if (data)
            data->SetColorRGB(rgb);
}

void LodData_K::SetAlpha(float alpha)
{
    Color.w = alpha;
    for (const LinkTo<ObjectDatas_K>& data : SubDatas)
        if (data)
            data->SetAlpha(alpha);
}

void LodData_K::OnNewEnvironment()
{
    if (!Ground)
        return;
    // Without a current light, the next UpdateGroundLight takes the ground's light at once instead
    // of blending. A record that keeps its light isn't affected by the call below.
    Flags.Set(DataFlag::NewLight);
    SetCurrentLight(nullptr);
}

// ---- Shadow ------------------------------------------------------------------------------------------

void LodData_K::PlaceShadow(Node_K& node, const Vec3f& point, float size)
{
    constexpr float highest = 5;
    const float     height  = K_Clamp(point.y - Ground->WorldPoint.y, 0, highest);
    // The shadow shrinks with height down to half its size. For size 2, a height of 1 gives 2 *
    // 0.8 = 1.6, and from 2.5 upwards it stays at 1. Below the ground point the height counts as
    // 0.
    Ground->ShadowScale     = size * K_MaxFloat(0.5f, 1 - height / highest);
    Ground->LocalPoint      = node.GetInvWorldMatrix().TransformPoint(Ground->WorldPoint);
    Ground->ShadowSize      = ToLocalSize(node, size);
}

void LodData_K::SetGround(Node_K& node, const Vec3f& point, const CollisionHit_K& hit, float size)
{
    constexpr uint32_t boxKinds = HitKind::MeshBox | HitKind::LodBox;
    constexpr uint32_t noShadow = 0x100;

    if (!Ground)
        return;
    // Must be set before PlaceShadow, which measures the height from it.
    Ground->WorldPoint = hit.Point.ToVec3();
    Ground->Normal     = hit.Normal.ToVec3();
    PlaceShadow(node, point, size);
    node.Flags.Set(NodeFlag::LitByGround);

    // The entry of the last ground goes in any case, so there is one at most. Without entries,
    // UpdateShadow leaves the shadow as SetGround placed it.
    Ground->Entries.Clear(true);
    if (!Ground->KeepsEntries)
        return;
    LodGroundEntry& entry = Ground->Entries[Ground->Entries.Add({})];
    entry.Node            = HandleTo<Node_K>(hit.Node);
    entry.Object          = HandleTo<Object_K>(hit.Object);
    entry.Data            = HandleTo<ObjectDatas_K>(hit.Data);
    const bool isSurface  = hit.Object && hit.Object->Type == GeometryType::Surface;
    // A box hit names its primitive unless its flags forbid it; other kinds do so only on a
    // surface. Otherwise the entry still tells node, object and data, but has no primitives.
    if (hit.Index >= 0 && ((hit.Kind & boxKinds) ? !(hit.Flags & noShadow) : isSurface))
        entry.Primitives.Add(static_cast<uint32_t>(hit.Index));
}

void LodData_K::UpdateShadow(Node_K& node, const Vec3f& point, float size)
{
    if (Ground && node.Flags.Has(NodeFlag::LitByGround) && !Ground->Entries.IsEmpty())
        PlaceShadow(node, point, size);
}

void LodData_K::RefreshLocalPoint(Node_K& node, const Vec3f&)
{
    // The point stays where it is in the world while the node moves, so its local position has to
    // be worked out anew.
    if (Ground && Flags.Has(DataFlag::GroundLit))
        Ground->LocalPoint = node.GetInvWorldMatrix().TransformPoint(Ground->WorldPoint);
}

// ---- Light of the ground -----------------------------------------------------------------------------

void LodData_K::TakeLight(LightData_K& light, const Node_K& node)
{
    Ground->CurrentLight     = HandleTo<LightData_K>(&light);
    // Zero also means that no blend is running, which lets UpdateGroundLight pick a new target.
    Ground->BlendTime        = 0;
    Ground->Light.Direction  = GetDirectionAt(light, node);
    Ground->Light.LightColor = light.LightColor;
    Ground->Light.Ambient    = light.Ambient;
    Ground->Light.Position   = light.Position;
}

bool LodData_K::UpdateGroundLight(Node_K& node, Node_K& ground, float dt)
{
    if (!Ground)
        return false;
    if (Ground->KeepsLight)
        return true;
    if (!ground.LightEnv)
        ground.LightEnv = LightData_K::GetDefault();
    node.FogEnv             = ground.FogEnv;
    auto* const groundLight = dynamic_cast<LightData_K*>(ground.LightEnv);
    if (!groundLight)
        return true;

    LightData_K* const current = Ground->CurrentLight.Get();
    // There is nothing to blend from, so the first light is taken whole.
    if (!current) {
        node.LightEnv = groundLight;
        TakeLight(*groundLight, node);
        return true;
    }
    // During a blend node.LightEnv is the light being blended to. Both are compared so that a
    // ground going back to the current light midway doesn't freeze the blend; it runs to its end
    // and then turns back.
    if (groundLight == current && node.LightEnv == current)
        return true;

    // A third light waits until the second has taken over.
    if (Ground->BlendTime == 0)
        node.LightEnv = groundLight;
    auto& next = static_cast<LightData_K&>(*node.LightEnv);
    // At 0.1 seconds a call, the first gives a share of 0.5 and the second reaches 0.2, where the
    // new light is taken over and the time returns to 0.
    Ground->BlendTime += dt;
    if (Ground->BlendTime >= BlendDuration) {
        TakeLight(next, node);
        return true;
    }
    const float share        = Ground->BlendTime / BlendDuration;
    const Quat  from         = Quat::FromTo(K_ForwardAxis, GetDirectionAt(*current, node));
    const Quat  to           = Quat::FromTo(K_ForwardAxis, GetDirectionAt(next, node));
    // Turning keeps the direction's length. Mixing the two vectors would shorten it on the way,
    // down to nothing between opposite ones.
    Ground->Light.Direction  = Quat::Slerp(from, to, share).RotateVec3(K_ForwardAxis);
    Ground->Light.LightColor = Vec3f::Lerp(current->LightColor, next.LightColor, share);
    Ground->Light.Ambient    = Vec3f::Lerp(current->Ambient, next.Ambient, share);
    Ground->Light.Position   = next.Position;
    return true;
}

void LodData_K::SetCurrentLight(LightData_K* light)
{
    if (Ground && !Ground->KeepsLight)
        Ground->CurrentLight = light;
}

void LodData_K::ResolveLight(DrawContext_K& context)
{
    if (!Ground || context.Pass.Has(DrawPass::OwnColour))
        return;
    LightData_K* const current = Ground->CurrentLight.Get();
    if (!current) {
        if (!context.LightEnv)
            context.LightEnv = LightData_K::GetDefault();
        return;
    }
    if (context.LightEnv == current) {
        // A directional light is the same everywhere, so the context can keep it. A point light's
        // direction depends on where the node is now and is worked out for this draw.
        if (!IsPointLight(*current))
            return;
        Ground->Light.Direction = GetDirectionAt(*current, *context.Node);
    }
    context.LightEnv = &Ground->Light;
}

// ---- Copies ------------------------------------------------------------------------------------------

void LodData_K::CopyShadowTo(Node_K& source, Node_K& target)
{
    constexpr FlagSet<DataFlag> shadow{ DataFlag::GroundLit, DataFlag::GroundShadow };
    LodData_K* const            from = DataOf(source);
    LodData_K* const            to   = DataOf(target);
    if (!from || !to)
        return;
    // Replaces just the two shadow flags; the target keeps its others.
    to->Flags = (to->Flags & ~shadow) | (from->Flags & shadow);
    if (from->Ground && to->Ground && to->Flags.Has(shadow)) {
        to->Ground->Normal = from->Ground->Normal;
        // The two nodes have different spaces, so the point goes through the world.
        to->Ground->LocalPoint =
            target.GetInvWorldMatrix().TransformPoint(source.GetWorldMatrix().TransformPoint(from->Ground->LocalPoint));
    }
}

void LodData_K::CopyGroundLightTo(Node_K& source, Node_K& target)
{
    const LodData_K* const from = DataOf(source);
    LodData_K* const       to   = DataOf(target);
    if (!from || !to || !from->Ground || !to->Ground)
        return;
    // Goes along with CurrentLight, since UpdateGroundLight compares both with the ground's light.
    target.LightEnv              = source.LightEnv;
    target.FogEnv                = source.FogEnv;
    to->Ground->CurrentLight     = from->Ground->CurrentLight;
    to->Ground->Light.Direction  = from->Ground->Light.Direction;
    to->Ground->Light.LightColor = from->Ground->Light.LightColor;
    to->Ground->Light.Ambient    = from->Ground->Light.Ambient;
}

void LodData_K::CopyGroundTo(Node_K& source, Node_K& target)
{
    const LodData_K* const from = DataOf(source);
    LodData_K* const       to   = DataOf(target);
    if (!from || !to || !from->Ground || !to->Ground)
        return;
    target.SetWorldPosition(source.GetWorldMatrix().TransformPoint(from->Ground->LocalPoint));
    // The new position must be in the matrices before the inverse is used below and in
    // CopyShadowTo.
    target.UpdateTransform();
    target.Flags.Put(NodeFlag::LitByGround, source.Flags.Has(NodeFlag::LitByGround));
    to->Ground->WorldPoint  = from->Ground->WorldPoint;
    to->Ground->LocalPoint  = target.GetInvWorldMatrix().TransformPoint(from->Ground->WorldPoint);
    to->Ground->Normal      = from->Ground->Normal;
    to->Ground->ShadowSize  = from->Ground->ShadowSize;
    to->Ground->ShadowScale = from->Ground->ShadowScale;
    to->Ground->Entries     = from->Ground->Entries;
    CopyGroundLightTo(source, target);
    CopyShadowTo(source, target);
}
