// How objects are lit: the constants of lights, lamps and fog.

#include "Animation/Skel_K.h"
#include "Collision/ContactList_K.h"
#include "Collision/HitKind.h"
#include "Collision/ShapeHit_K.h"
#include "Collision/SurfaceFlag.h"
#include "LIBPC_Common/Renderer/D3D_Renderer_K.h"
#include "LIBPC_Common/Renderer/MirrorPair.h"
#include "Rendering/DrawContext_K.h"
#include "Rendering/MaterialAnim_K.h"
#include "Rendering/SystemDatas_K.h"
#include "Scene/Cameras/Camera_K.h"
#include "Scene/Geometry/LodData_K.h"
#include "Scene/Geometry/Lod_K.h"
#include "Scene/Geometry/Mesh_K.h"
#include "Scene/Lights/HFogData_K.h"
#include "Scene/Lights/LightData_K.h"
#include "Scene/Lights/Omni_K.h"
#include "Scene/Node_K.h"

#include <algorithm>

namespace {

constexpr float LeastInSight = 0.5f;  ///< so much is left of what may hurt the subject, and of a spring: he looks for it

/// The view's subject and what he carries, sits on or is caught in, hide nothing of him; and who robs him is in sight.
bool MayHideSubject(const DrawContext_K& context)
{
    const Camera_K* const camera = context.Camera;
    return camera && context.Node != camera->Subject.Node.Get() && context.Node != camera->Subject.Carried.Get()
        && context.Node != camera->Subject.Robber.Get();
}

// Asked for each object in view, so its type answers, and not its class.

const Mesh_K* GetMesh(const DrawContext_K& context)
{
    const Object_K* const object = context.Node->Object;
    return object && object->Type == GeometryType::Mesh ? static_cast<const Mesh_K*>(object) : nullptr;
}

const Lod_K* GetLod(const DrawContext_K& context)
{
    const Object_K* const object = context.Node->Object;
    return object && object->Type == GeometryType::Lod ? static_cast<const Lod_K*>(object) : nullptr;
}

/// The data of a prop's shadow stand where what moves by itself has its skeleton.
bool HasSkeleton(const DrawContext_K& context)
{
    const auto* const datas = GetLod(context) ? dynamic_cast<const LodData_K*>(context.Node->ObjectDatas) : nullptr;
    return datas && dynamic_cast<const Skel_K*>(datas->Skeleton.Get());
}

/// Of a spring: what he may stand on. Null for others.
const ColBox_K* FindSeat(const DrawContext_K& context)
{
    const Lod_K* const lod = GetLod(context);
    return lod && !lod->Boxes.IsEmpty() ? &lod->Boxes[0] : nullptr;
}

/// Springs are none: he is to see where he jumps.
bool IsCreature(const DrawContext_K& context)
{
    return HasSkeleton(context) && !FindSeat(context);
}

/// Like a beam, which only adds to what is behind it.
bool IsLight(const DrawContext_K& context)
{
    const Mesh_K* const mesh = GetMesh(context);
    return mesh && !mesh->Materials.IsEmpty() && std::ranges::all_of(mesh->Materials, [](const auto& material) {
               return material && material->Flags.Has(MaterialFlag::Additive);
           });
}

bool IsSeenThrough(const DrawContext_K& context)
{
    return MayHideSubject(context) && context.Camera->Subject.Sphere.w > 0 && !IsLight(context);
}

/// Flat, like ivy, and he hangs or stands at it: without its leaves the bare wall would show around him.
bool IsCreeperBehindSubject(const DrawContext_K& context)
{
    constexpr float thickest = 0.12f, flat = 0.25f;  // the second of its other sides

    const ColBox_K& box     = context.Node->Object->Box;
    const Vec3f&    half    = box.HalfExtents;
    const Vec4f&    subject = context.Camera->Subject.Sphere;
    const Vec3f     gap     = box.GetOutsideOffset(context.Node->GetInvWorldMatrix().TransformPoint(subject.ToVec3()));
    return std::min(half.x, half.z) < K_MinFloat(thickest, flat * std::min(half.y, std::max(half.x, half.z))) && gap.GetNorm() < subject.w;
}

/// Plants have leaves that are cut out of their pictures and seen from both sides, and nobody is held up by one of those. Some grass on
/// masonry doesn't make it one.
bool IsPlant(const DrawContext_K& context)
{
    const Mesh_K* const mesh = GetMesh(context);
    if (!mesh || !mesh->CollisionTree.Triangles.IsEmpty())
        return false;
    const auto leaves = std::ranges::count_if(mesh->Materials, [](const auto& material) {
        return material && material->Flags.Has(MaterialFlag::Masked) && material->Flags.Has(MaterialFlag::TwoSided);
    });
    return leaves > 0 && 2 * leaves >= mesh->Materials.GetCount();
}

/// Of their boxes, along the world's axes; below 0 where they overlap.
Vec3f GetGap(const Node_K& one, const Node_K& other)
{
    const ColBox_K a = one.Object->Box.TransformScaled(one.GetWorldMatrix()), b = other.Object->Box.TransformScaled(other.GetWorldMatrix());
    const Vec3f    way = a.GetCentre() - b.GetCentre();
    return Vec3f{ std::abs(way.x), std::abs(way.y), std::abs(way.z) } - a.AxisAlignedExtents() - b.AxisAlignedExtents();
}

bool Touches(const Node_K& one, const Node_K& other)
{
    constexpr float least = 0.01f;

    const Vec4f &a = one.BSphere, &b = other.BSphere;
    if (!other.Object || Vec3f::Distance(a.ToVec3(), b.ToVec3()) > a.w + b.w + least)
        return false;
    const Vec3f gap = GetGap(one, other);
    return std::max({ gap.x, gap.y, gap.z }) < least;
}

/// Like the cap of a post.
bool IsTopOf(const Node_K& top, const Node_K& thing)
{
    constexpr float small = 0.6f;

    const Vec4f &a = top.BSphere, &b = thing.BSphere;
    return a.w < small * b.w && a.y - b.y > std::hypot(a.x - b.x, a.z - b.z) && !top.Flags.Has(NodeFlag::Animated) && Touches(top, thing);
}

/// Like a post, a sign or a flag, however long; or like a lamp, with its foot.
bool IsSlim(const ColBox_K& box)
{
    constexpr float slim = 0.11f, foot = 0.16f, tall = 0.4f;

    const Vec3f& half = box.HalfExtents;
    return std::ranges::count_if(std::array{ half.x, half.y, half.z }, [](float extent) { return extent < slim; }) >= 2
        || (half.y > tall && std::max(half.x, half.z) < foot);
}

/// Like a flag in a heap of stones: its pole would show through them.
bool StandsIn(const DrawContext_K& context, Node_K& thing)
{
    constexpr Vec3f foot{ 0, 0.01f, 0 };

    const ColBox_K& box = context.Node->Object->Box;
    return thing.Object && !HasSkeleton(context) && IsSlim(box) && box.ContainsPoint(foot)
        && thing.Object->Box.ContainsPoint(thing.GetInvWorldMatrix().TransformPoint(context.Node->GetWorldMatrix().TransformPoint(foot)));
}

/// The small thing before the subject that this one is, belongs to or stands on or in: they fade together. Null for others.
const Camera_K::FadedThing* FindFaded(const DrawContext_K& context)
{
    const Vec4f& own = context.Node->BSphere;
    for (const Camera_K::FadedThing& thing : context.Camera->Subject.Faded) {
        Node_K* const node = thing.Node.Get();
        if (node
            && (node == context.Node || node == context.Node->Father
                || Vec3f::Distance(own.ToVec3(), node->BSphere.ToVec3()) + own.w < node->BSphere.w || IsTopOf(*context.Node, *node)
                || StandsIn(context, *node)))
            return &thing;
    }
    return nullptr;
}

/// Like what lies in a heap of mud: nobody is to see it there before he has washed that away. Below a table it is in sight anyway.
bool IsHiddenInFadedThing(const DrawContext_K& context)
{
    constexpr float         least = 0.001f;
    constexpr CollisionMask solid{ SurfaceFlag::Solid, HitKind::LodSphere | HitKind::LodBox };

    const Vec4f& own = context.Node->BSphere;
    return std::ranges::any_of(context.Camera->Subject.Faded, [&](const Camera_K::FadedThing& thing) {
        Node_K* const node = thing.Node.Get();
        if (!node || node == context.Node || thing.Share <= 0 || own.w >= node->BSphere.w || !node->Object
            || Vec3f::Distance(own.ToVec3(), node->BSphere.ToVec3()) >= node->BSphere.w)
            return false;
        ContactList_K contacts;
        return node->Object->QuerySphere(*node, node->ObjectDatas, { own.x, own.y, own.z, least }, contacts, solid, {});
    });
}

/// 0 to 1, of what moves on a thing that fades, like a lever on its board: it would float there.
float GetShareOfBoard(const DrawContext_K& context)
{
    float share = 0;
    for (const Camera_K::FadedThing& thing : context.Camera->Subject.Faded)
        if (HasSkeleton(context) && thing.Node && thing.Node.Get() == context.Node->Father)
            share = thing.Share;
    return share;
}

/// 0 to 1, of a creature: it stands before the subject, and not beside or behind him, where he may be fighting it. Only a broad one
/// hides him from there, too.
float GetShareNearer(const DrawContext_K& context)
{
    constexpr float beside = 0.2f, before = 0.55f;  // of the subject's radius

    const Vec4f& subject = context.Camera->Subject.Sphere;
    const Vec3f& half    = context.Node->Object->Box.HalfExtents;
    const Vec3f  sight = subject.ToVec3() - context.CameraPosition.ToVec3(), way = subject.ToVec3() - context.Node->GetWorldPosition();
    const float  nearer  = (way.x * sight.x + way.z * sight.z) / K_MaxFloat(sight.GetNormXZ(), K_Epsilon);
    const float  broader = K_MaxFloat(std::min(half.x, half.z) - subject.w, 0);
    return K_Clamp(((nearer + broader) / subject.w - beside) / (before - beside), 0, 1);
}

/// 0 to 1, of a creature or a spring between the eye and the subject. It grows with the way of the lines of sight through its box, or
/// through one of a spring's: its seat, or a weight. Those are low: there the line to his feet counts. A creature hides him from the
/// hips up, too, however low it is.
float GetBarringShare(const DrawContext_K& context)
{
    constexpr float wholly = 1.2f, whollySpring = 0.4f;  // of half its narrowest side
    constexpr float feet = 0.7f, hips = 0.5f;            // of the subject's radius, below its middle: it may cover his toes

    const bool    isSpring = FindSeat(context);
    const Mat4x4& into     = context.Node->GetInvWorldMatrix();
    const Vec3f   eye      = into.TransformPoint(context.CameraPosition.ToVec3());
    const Vec4f&  sphere   = context.Camera->Subject.Sphere;

    const auto getShareOf = [&](const ColBox_K& box, float below) {
        const Vec3f aim      = into.TransformPoint(sphere.ToVec3() - K_UpAxis * (below * sphere.w));
        const float length   = Vec3f::Distance(eye, aim);
        const auto  getWayTo = [&](const Vec3f& from, const Vec3f& to) {
            ShapeHit_K hit;
            return box.ContainsPoint(from) ? 0 : box.IntersectRay({ from, length, (to - from) / length }, hit) ? hit.Distance : length;
        };
        const float  through = length - getWayTo(eye, aim) - getWayTo(aim, eye);
        const Vec3f& half    = box.HalfExtents;
        return K_Clamp(through / ((isSpring ? whollySpring : wholly) * std::min({ half.x, half.y, half.z })), 0, 1);
    };
    if (!isSpring) {
        ColBox_K trunk = context.Node->Object->Box;
        if (trunk.HalfExtents.x > trunk.HalfExtents.z)
            trunk.HalfExtents.x = trunk.HalfExtents.z / 2;  // spread wings hide little
        return K_MaxFloat(getShareOf(trunk, 0), getShareOf(trunk, hips)) * GetShareNearer(context);
    }
    float share = 0;
    for (const ColBox_K& box : static_cast<const Lod_K*>(context.Node->Object)->Boxes)
        share = K_MaxFloat(share, getShareOf(box, feet));
    return share;
}

/// Higher than wide.
bool IsTall(const DrawContext_K& context)
{
    constexpr float least = 0.45f;

    const Vec3f& half = context.Node->Object->Box.HalfExtents;
    return half.y > std::max({ half.x, half.z, least });
}

/// Or piled up before his eyes; and no wall, nor a building.
bool IsTrunk(const DrawContext_K& context)
{
    constexpr float flat = 0.05f, building = 3;

    const Vec3f& half   = context.Node->Object->Box.HalfExtents;
    const Vec4f& sphere = context.Node->BSphere;
    const bool   isHigh = IsTall(context) || sphere.y > context.Camera->Subject.Sphere.y;
    return isHigh && sphere.w < building && std::min({ half.x, half.y, half.z }) > flat;
}

bool IsSmall(const DrawContext_K& context)
{
    constexpr float small = 5;  // times the subject's size
    return context.ViewSphere.w < small * context.Camera->Subject.Sphere.w;
}

/// Small and solid: the camera finds such a thing as soon as it hides the subject. Only a post gives way earlier, in a low view.
bool FadesWhole(const DrawContext_K& context)
{
    constexpr float tallest = 1.2f;  // radius of a post that it looks for

    const Mesh_K* const mesh    = GetMesh(context);
    const bool          isSolid = mesh && !mesh->CollisionTree.Triangles.IsEmpty() && context.Node->Flags.Has(NodeFlag::InQueries);
    const bool          isSmall = IsSmall(context) || (IsTall(context) && context.ViewSphere.w < tallest);
    return isSolid && isSmall && !(IsTall(context) && context.Viewport->IsLow());
}

bool IsAboveHisFeet(const DrawContext_K& context)
{
    const Vec4f&   subject = context.Camera->Subject.Sphere;
    const ColBox_K box     = context.Node->Object->Box.TransformScaled(context.Node->GetWorldMatrix());
    return box.GetCentre().y + box.AxisAlignedExtents().y > subject.y - subject.w;
}

/// Small, and nobody can touch it, like a bell: a hole would leave shards of it.
bool IsTrinket(const DrawContext_K& context)
{
    const Mesh_K* const mesh = GetMesh(context);
    return mesh && mesh->CollisionTree.Triangles.IsEmpty() && mesh->Boxes.IsEmpty() && IsSmall(context) && IsAboveHisFeet(context)
        && !context.Viewport->IsLow();
}

/// What is met as a box, and lower than wide.
bool IsLikeBale(const DrawContext_K& context)
{
    const Mesh_K* const mesh = GetMesh(context);
    return mesh && !mesh->Boxes.IsEmpty() && IsSmall(context) && !IsTall(context);
}

/// 0 to 1, in a low view: a bale so near before the eye gives way as a whole. Cut open, it would leave its cords in the air.
float GetShareOfBale(const DrawContext_K& context)
{
    constexpr float near = 0.8f, soft = 0.08f;  // the first of the way to the subject

    const Vec3f eye = context.CameraPosition.ToVec3();
    const float way = Vec3f::Distance(eye, context.Camera->Subject.Sphere.ToVec3());
    const float gap = context.Node->Object->Box.GetOutsideOffset(context.Node->GetInvWorldMatrix().TransformPoint(eye)).GetNorm();
    return K_Clamp((near * way - gap) / soft, 0, 1);
}

/// It may hurt the subject: he is to see it, also right before the eye.
bool IsHurting(const DrawContext_K& context)
{
    const Vec3f middle = context.Node->BSphere.ToVec3();
    return std::ranges::any_of(context.Camera->Subject.Hurting,
                               [&](const Vec4f& place) { return Vec3f::Distance(place.ToVec3(), middle) < place.w; });
}

/// Plants give way around the subject, springs and small things fade as a whole, and all others get a hole.
void SeeThrough(const DrawContext_K& context, ObjectLight& object)
{
    const bool        moves = HasSkeleton(context), isPlant = !moves && IsPlant(context) && !IsCreeperBehindSubject(context);
    const bool        isTrinket = !moves && !isPlant && IsTrinket(context);
    const auto* const thing     = FindFaded(context);
    const float       faded     = isPlant ? 0 : moves || (isTrinket && !thing) ? GetBarringShare(context) : thing ? thing->Share : 0;
    object.Hides                = isPlant ? (IsHurting(context) ? 2.42f : 2) : FadesWhole(context) || isTrinket ? 0 : 1 - faded;
    if (object.Hides > 2)
        object.Ghostly = 0;  // its leaves right before the lens stay, too
    object.IsTrunk = !isPlant && !moves && IsTrunk(context);
    object.Ghostly = K_MaxFloat(object.Ghostly, faded);
    if (object.IsTrunk && object.Hides > 0 && IsLikeBale(context) && context.Viewport->IsLow()) {
        object.Hides   = 0;
        object.Ghostly = K_MaxFloat(object.Ghostly, GetShareOfBale(context));
    }
}

Vec3f GetEyeInObject(const DrawContext_K& context, Node_K& node)
{
    return node.GetInvWorldMatrix().TransformPoint(context.CameraPosition.ToVec3());
}

/// 0 to 1: the eye sees even his feet over it. Such a thing hides only ground, and he may be about to jump onto it.
float GetShareBelowSight(const DrawContext_K& context, const Node_K& thing)
{
    constexpr float clearly = 0.05f;

    const Vec4f&   subject = context.Camera->Subject.Sphere;
    const ColBox_K box     = thing.Object->Box.TransformScaled(thing.GetWorldMatrix());
    const Vec3f eye = context.CameraPosition.ToVec3(), way = subject.ToVec3() - K_UpAxis * subject.w - eye, toBox = box.GetCentre() - eye;
    const float level = K_MaxFloat(way.x * way.x + way.z * way.z, K_Epsilon);
    const float sight = eye.y + way.y * K_Clamp((toBox.x * way.x + toBox.z * way.z) / level, 0, 1);
    return K_Clamp((sight - box.GetCentre().y - box.AxisAlignedExtents().y) / clearly, 0, 1);
}

constexpr float NearPlane = 0.05f;

/// From its box to the near plane, which would cut it open.
float GetGapToLens(const DrawContext_K& context)
{
    constexpr size_t corners = 4;

    const Mat4x4& into = context.Node->GetInvWorldMatrix();
    float         gap  = NearPlane;
    for (size_t corner = 0; corner < corners; ++corner)
        gap = K_MinFloat(gap,
                         context.Node->Object->Box.GetOutsideOffset(into.TransformPoint(context.Camera->GetCorners()[corner])).GetNorm());
    return gap;
}

/// In a view with a subject, a small thing where the eye passes becomes a ghost before the near plane cuts it open.
float GetShareBeforeEye(const DrawContext_K& context)
{
    constexpr float soon = 0.005f;  // half a ghost would lie over the picture for as long as he stands there

    const bool isNear = context.ViewSphere.ToVec3().GetNorm() < context.ViewSphere.w + 2 * NearPlane;
    if (!context.Camera->Subject.Node || !isNear || !(IsSmall(context) || IsSlim(context.Node->Object->Box)))
        return 0;
    return K_Clamp(1 - GetGapToLens(context) / soon, 0, 1);
}

/// How deep the eye is in its box; below 0: how far outside.
float GetDepthOfEye(const DrawContext_K& context, Node_K& node)
{
    const Vec3f     eye = GetEyeInObject(context, node);
    const ColBox_K& box = node.Object->Box;
    Vec3f           normal;
    return box.ContainsPoint(eye) ? box.GetNearestFace(eye, &normal) : -box.GetOutsideOffset(eye).GetNorm();
}

/// 0 to 1: the eye is in a thing that this one touches, like the next bale of a stack. What he may stand on stays.
float GetShareBesideEntered(const DrawContext_K& context)
{
    constexpr float wholly = 0.03f;

    float share = 0;
    for (const Camera_K::FadedThing& thing : context.Camera->Subject.Faded)
        if (Node_K* const node = thing.Node.Get(); node && thing.Share > 0 && Touches(*context.Node, *node))
            share = std::max(share, thing.Share * K_Clamp(GetDepthOfEye(context, *node) / wholly, 0, 1));
    return share > 0 && !HasSkeleton(context) && IsSmall(context) && IsAboveHisFeet(context) ? share : 0;
}

/// 0 to 1, of a creature: nearer to the eye than the subject it covers him, or so much of the picture that one sees little else. There is
/// next to nothing in between: half of it would lie over the picture for as long as it stands there.
float GetShareInTheWay(const DrawContext_K& context)
{
    constexpr float usual = 0.6f, nearHim = 0.95f;            // of the way to the subject
    constexpr float much = 0.05f, most = 0.2f, soft = 0.03f;  // of the picture

    const Viewport_K& view = *context.Viewport;
    const Vec3f       eye = context.CameraPosition.ToVec3(), toIt = context.Node->GetWorldPosition() - eye;
    const Vec3f       toHim  = context.Camera->Subject.Sphere.ToVec3() - eye;
    const float       along  = (toIt.x * toHim.x + toIt.z * toHim.z) / K_MaxFloat(toHim.x * toHim.x + toHim.z * toHim.z, K_Epsilon);
    const float       width  = context.ViewSphere.w / K_MaxFloat(context.ViewSphere.ToVec3().GetNorm(), K_Epsilon);
    const float       filled = width * width / (view.GetHRatio() * view.GetVRatio());
    const float       near   = gData.MainRdr->GetSplitCount() > 1 || filled > most ? nearHim : usual;
    return K_MaxFloat(GetBarringShare(context), K_Clamp((near - along) / soft, 0, 1) * K_Clamp((filled - much) / soft, 0, 1));
}

/// He is to see what he can take: it never gives way before him.
bool IsPickup(const DrawContext_K& context)
{
    const Lod_K* const lod = GetLod(context);
    return lod && lod->CountSpheresByFlags(SurfaceFlag::Collectable, 0) > 0;
}

/// 0 to 1: the eye is right before it, however it is turned. Soon nothing is left of it: a ghost would lie over the picture like a film.
float GetShareBeforePickup(const DrawContext_K& context)
{
    constexpr float near = 0.1f, soon = 0.03f;

    const float gap = context.ViewSphere.ToVec3().GetNorm() - context.ViewSphere.w;
    return context.Camera->Subject.Node ? K_Clamp(1 - (gap - near) / soon, 0, 1) : 0;
}

/// The subject himself, whom the eye may come close to, vanishes when it touches his chest. All others stay in sight as ghosts, so
/// that nobody loses a thing that he stands beside.
void ClearView(const DrawContext_K& context, ObjectLight& object)
{
    constexpr float usual = 0.5f, clear = 0.8f;  // what is left of a ghost, and of one that is low
    constexpr float beforeLens = 0.35f;          // what is low is a ghost only there
    constexpr float attacker   = 0.4f;           // he is to see it, but also himself
    constexpr float barred     = 0.25f;

    const Camera_K::WatchedSubject& subject = context.Camera->Subject;
    if (!MayHideSubject(context)) {
        object.Color.w *=
            1 - K_Clamp(2 - 2 * Vec3f::Distance(context.CameraPosition.ToVec3(), subject.Sphere.ToVec3()) / subject.Sphere.w, 0, 1);
        return;
    }
    if (IsPickup(context)) {
        object.Color.w *= IsHiddenInFadedThing(context) ? 0 : 1 - GetShareBeforePickup(context);
        if (std::ranges::count(subject.Barred, HandleTo<Node_K>(context.Node)) > 0)
            object.Color.w *= barred;
        return;
    }
    object.Color.w *= IsHiddenInFadedThing(context) ? 0 : 1 - GetShareOfBoard(context);
    if (IsCreature(context)) {
        constexpr float passing = 0.4f;  // who attacks and is so near to the eye is about to be past it: a ghost would scare nobody

        const bool hurts  = IsHurting(context);
        const bool isPast = hurts && context.Node->Object->Box.GetOutsideOffset(GetEyeInObject(context, *context.Node)).GetNorm() < passing;
        const float inTheWay = subject.Sphere.w <= 0 || isPast ? 0 : hurts ? GetBarringShare(context) : GetShareInTheWay(context);
        object.Color.w *= std::lerp(1.0f, hurts ? LeastInSight : 0, inTheWay);
        object.Ghostly = hurts ? attacker * inTheWay : 0;
        return;
    }
    object.Ghostly = K_MaxFloat(GetShareBeforeEye(context), GetShareBesideEntered(context));
    if (IsSeenThrough(context))
        SeeThrough(context, object);
    if (object.Ghostly <= 0)
        return;
    if (HasSkeleton(context) || IsHurting(context)) {  // a spring, or a thorn
        object.Color.w *= std::lerp(1.0f, LeastInSight, object.Ghostly);
        object.Ghostly = 0;  // it stays also right before the lens
        return;
    }
    const auto* const thing = FindFaded(context);
    const float       below = GetShareBelowSight(context, thing ? *thing->Node.Get() : *context.Node);
    object.Color.w *= std::lerp(1.0f, std::lerp(usual, clear, below), object.Ghostly);
    object.Ghostly *= std::lerp(1.0f, beforeLens, below * below);
}

/// Some of it: there a plant fades.
bool IsBeforeSubject(const DrawContext_K& context)
{
    constexpr float beforeEye = 0.62f;

    const float distance = Vec3f::Distance(context.CameraPosition.ToVec3(), context.Camera->Subject.Sphere.ToVec3());
    return context.ViewSphere.ToVec3().GetNorm() - context.ViewSphere.w < K_MaxFloat(distance, beforeEye);
}

/// Like the ground: the eye looks at him over it.
bool IsBelowSight(const DrawContext_K& context)
{
    const Vec4f&   subject = context.Camera->Subject.Sphere;
    const ColBox_K box     = context.Node->Object->Box.TransformScaled(context.Node->GetWorldMatrix());
    const float    top     = box.GetCentre().y + box.AxisAlignedExtents().y;
    return top < K_MinFloat(subject.y, context.CameraPosition.y);
}

/// Something that is small enough to be sorted among what is blended, and that gives way before him or, as a trunk, before the eye.
bool IsVeil(const DrawContext_K& context, const ObjectLight& object)
{
    constexpr float largest = 1, aside = 1.5f;  // ground comes in larger pieces; the second of his radius

    if (object.Hides <= 0 || !IsBeforeSubject(context))
        return false;
    if (object.Hides > 1 || (object.IsTrunk && context.Viewport->IsLow()))
        return true;
    if (context.ViewSphere.w >= largest || IsBelowSight(context))
        return false;
    const Vec4f& subject = context.Camera->Subject.Sphere;
    const Vec3f  place = context.ViewSphere.ToVec3(), him = context.ViewMatrix.TransformPoint(subject.ToVec3());
    const float  share = K_Clamp(place.DotProduct(him) / him.DotProduct(him), 0, 1);
    return Vec3f::Distance(place, him * share) < context.ViewSphere.w + aside * subject.w;
}

/// What a spot projects: the texture of its material. Null for one that only shines.
Bitmap_K* GetProjectedPicture(const Omni_K& lamp)
{
    const Material_K* const material = lamp.MaterialAnim ? lamp.MaterialAnim->Material.Get() : nullptr;
    Bitmap_K* const         picture  = material ? material->Textures[Material_K::Diffuse].Get() : nullptr;
    const bool              isPlain  = gData.SystemDatas && picture == gData.SystemDatas->WhiteTexture.Get();
    return lamp.OuterAngle < K_Pi / 2 && !isPlain ? picture : nullptr;
}

}  // namespace

void D3D_Renderer_K::SetObjectLight(const ObjectLight& object)
{
    LightRegisters block;
    block.Color       = object.Color;
    block.Direction   = { -object.Way.x, -object.Way.y, -object.Way.z, object.Ghostly };
    const float hides = object.Hides + (object.IsVeil ? 4 : 0);
    block.Light       = { object.Light.x, object.Light.y, object.Light.z, object.IsTrunk ? -hides : hides };
    block.Ambient     = { object.Ambient.x, object.Ambient.y, object.Ambient.z, object.IsInMaps ? 0.0f : 1.0f };
    Constants.Use<LightConstant_K>(LightCst, block);
}

void D3D_Renderer_K::SetOmniLights(const DrawContext_K& context)
{
    const int count = std::min(context.SelectedCount, DrawContext_K::SelectedLights);
    for (int i = 0; i < DrawContext_K::SelectedLights; ++i) {
        Bitmaps[FirstSpotMap + i] = nullptr;
        if (i >= count) {
            Constants.SetCurrentConstant(OmniCst + i, &Constants.NoLight);
            continue;
        }
        const ObjectLightRecord& lamp   = *context.Selected[i];
        auto&                    block  = Constants.Acquire<OmniConstant_K>(static_cast<ConstantKind>(OmniCst + i));
        const Vec3f&             color  = lamp.Light->Omni->LitColor;
        const bool               isSpot = lamp.SpotInvSine != 0;
        const auto               has    = [&](ObjectFlag flag) { return lamp.Light->Omni->Flags.Has(flag) ? 1.0f : 0.0f; };
        block.Position                  = { lamp.Position.x, lamp.Position.y, lamp.Position.z, lamp.Attenuation };
        block.Direction                 = { lamp.Direction.x, lamp.Direction.y, lamp.Direction.z, has(ObjectFlag::LightsB) };
        block.Color                     = { color.x, color.y, color.z, has(ObjectFlag::LightsA) };
        block.Shape                     = { lamp.StartSq, isSpot ? lamp.SpotScale : 0, isSpot ? lamp.SpotOffset : 1, 0 };
        if (Bitmap_K* const picture = isSpot ? GetProjectedPicture(*lamp.Light->Omni) : nullptr) {
            SetTexture(picture, FirstSpotMap + i);
            block.Projector.Set(context.Node->GetWorldMatrix() * lamp.Light->Omni->Projector.Transpose());
        }
    }
    Constants.Current.LightCount = count;
}

namespace {

/// From 0 to 1. The less there is, the less the scales of the light take away: else nothing could be made out in a dim room.
float MeasureDaylight(const Vec3f& light)
{
    constexpr float dim = 0.4f, bright = 1.1f;
    return K_Clamp(((light.x + light.y + light.z) / 3 - dim) / (bright - dim), 0, 1);
}

}  // namespace

bool D3D_Renderer_K::SetLightingWithColour(DrawContext_K& context, const Vec4f& color)
{
    SetOmniLights(context);
    return SetObjectLighting(context, color);
}

bool D3D_Renderer_K::SetObjectLighting(DrawContext_K& context, const Vec4f& color)
{
    Node_K* const node  = context.Node;
    const auto*   light = static_cast<const LightData_K*>(context.LightEnv);  // nothing else is a light environment
    if (!light)
        light = LightData_K::GetDefault();

    const Vec3f lightColor = light ? light->LightColor : Vec3f{ 1, 1, 1 }, ambient = light ? light->Ambient : Vec3f{};
    const float daylight = MeasureDaylight(lightColor + ambient);

    ObjectLight object{ .Way      = light ? light->Direction : K_ForwardAxis,
                        .Light    = lightColor * std::lerp(1.0f, LightScale, daylight),
                        .Ambient  = ambient * std::lerp(1.0f, AmbientScale, daylight),
                        .Color    = { color.x, color.y, color.z, context.Alpha },
                        .IsInMaps = light && !light->LightFlags.Has(ObjectFlag::LightsB) };
    if (node && context.Camera)
        ClearView(context, object);
    object.IsVeil = IsVeil(context, object);
    if (node)
        object.Way = node->GetInvRotationMatrix().TransformVector(object.Way);
    const bool isFixed = Flags.Has({ RenderFlag::Sonar, RenderFlag::FixedLight }) && !context.Pass.Has(DrawPass::OwnColour);
    if (isFixed && node && node->Flags.Has(NodeFlag::StandsOut)) {
        object.Ambient = FixedColors.Marked1;
        object.Light   = FixedColors.Marked2;
    }
    SetObjectLight(object);

    const auto* const fog = static_cast<const HFogData_K*>(context.FogEnv);  // nothing else is a fog environment
    if (fog && fog->Enabled && node) {
        const Vec4f plane = K_FogPlane(fog->WorldMatrix * node->GetInvWorldMatrix());
        SetFog(&plane, fog->FogColor);
    } else {
        SetFog(nullptr);
    }

    // The node's own light maps, one for plain materials and one for those with a normal map.
    SetTexture(node ? dynamic_cast<Bitmap_K*>(node->Link1) : nullptr, 1);
    SetTexture(node ? dynamic_cast<Bitmap_K*>(node->Link2) : nullptr, 2);
    return object.Color.w < 1 || object.Ghostly > 0 || object.IsVeil;
}

void D3D_Renderer_K::SetNodeWorld(const DrawContext_K& context, const MirrorPair* mirrored)
{
    Node_K&           node = *context.Node;
    const auto* const fog  = static_cast<const HFogData_K*>(context.FogEnv);
    if (!fog || !mirrored || !mirrored->HasReflection()) {
        SetWorld(node.GetWorldMatrix(), &node.GetInvWorldMatrix());
        return;
    }
    SetWorld(mirrored->GetReflectedWorldMatrix(), &node.GetInvWorldMatrix());
    IsMirrored        = true;
    const Vec4f plane = K_FogPlane(fog->WorldMatrix * mirrored->GetReflectionMatrix() * node.GetInvWorldMatrix());
    SetFog(&plane, fog->FogColor);
}

Material_K* D3D_Renderer_K::GetHighlight(const Node_K& node) const
{
    const bool standsOut = Flags.Has(RenderFlag::FixedLight) && node.Flags.Has(NodeFlag::StandsOut);
    return standsOut && gData.SystemDatas ? gData.SystemDatas->FlashMaterial.Get() : nullptr;
}
