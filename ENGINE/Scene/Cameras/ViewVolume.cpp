/*
 * Builds the six planes of a camera's view and tests spheres, boxes and faces against them. Build
 * makes the normals in view space, turns them into the world and leaves the plane distances to
 * SetDistances, which can be called again alone while the camera keeps its rotation. The member
 * tests and the face test work in view space, with the eye at the origin and depth along z; the
 * other two take spheres in the world. Tests reject only what lies wholly beyond some plane or
 * axis, so a shape just outside a corner may still pass.
 */
#include "Scene/Cameras/ViewVolume.h"

#include "Collision/ColBox_K.h"
#include "Rendering/DrawContext_K.h"
#include "Scene/Node_K.h"

#include <algorithm>

void ViewVolume::Build(const Mat4x4& cameraMatrix, const Vec3f& position, float tanX, float tanY, float nearDistance, float farDistance)
{
    TanX      = tanX;
    TanY      = tanY;
    // Each side normal is at right angles to its plane through the eye: tangents 1 and 0.5 make
    // the left one (1, 0, 1), normalized, and the point (-5, 0, 5) on that edge gives 0. A tangent
    // of 0 would leave two normals without length.
    CamPlanes = { Vec3f{ 2 * tanY, 0, 2 * tanX * tanY },
                  Vec3f{ -2 * tanY, 0, 2 * tanX * tanY },
                  Vec3f{ 0, 2 * tanX, 2 * tanX * tanY },
                  Vec3f{ 0, -2 * tanX, 2 * tanX * tanY },
                  Vec3f{ 0, 0, 1 },
                  Vec3f{ 0, 0, -1 } };
    for (int i = 0; i < PlaneCount; ++i) {
        CamPlanes[i].Normalize();
        WorldNormals[i] = cameraMatrix.TransformVector(CamPlanes[i]);
    }
    SetDistances(position, nearDistance, farDistance);
}

void ViewVolume::SetDistances(const Vec3f& position, float nearDistance, float farDistance)
{
    Near = nearDistance;
    Far  = farDistance;
    for (int i = 0; i < PlaneCount; ++i)
        Dist[i] = WorldNormals[i].DotProduct(position);
    // The far normal points back at the eye, hence the minus: for an eye at z 10 looking along z,
    // Near 1 and Far 60 give 11 and -70, and a point at z 70 is exactly on the far plane.
    Dist[NearPlane] += nearDistance;
    Dist[FarPlane] -= farDistance;
}

// The flags mean something only when the answer is true, as a later plane may still reject the
// sphere after Sides was set.
bool ViewVolume::TestSphere(const Vec4f& sphere, FlagSet<ClipFlag>& clip) const
{
    clip               = {};
    const Vec3f centre = sphere.ToVec3();
    const float radius = sphere.w;
    if (Near - centre.z > radius || Far - centre.z < -radius)
        return false;
    for (int i = Left; i <= Top; ++i) {
        const float inside = CamPlanes[i].DotProduct(centre);
        if (inside < -radius)
            return false;
        if (inside < radius)
            clip.Set(ClipFlag::Sides);
    }
    clip.Put(ClipFlag::Near, Near - centre.z > -radius);
    clip.Put(ClipFlag::Far, Far - centre.z < radius);
    return true;
}

bool ViewVolume::TestSphereTransformed(const Mat4x4& matrix, const Vec4f& sphere, float radiusFactor, Vec4f& viewSphere,
                                       FlagSet<ClipFlag>& clip) const
{
    viewSphere   = Vec4f::FromVec3(matrix.TransformPoint(sphere.ToVec3()));
    viewSphere.w = sphere.w * radiusFactor;
    return TestSphere(viewSphere, clip);
}

bool ViewVolume::TestBox(const Mat4x4& modelView, const ColBox_K& box, float scale, FlagSet<ClipFlag>& clip) const
{
    clip                              = {};
    const Vec3f                centre = modelView.TransformPoint(box.GetCentre());
    const std::array<Vec3f, 3> axes{ modelView.TransformVector(box.Row0.ToVec3()), modelView.TransformVector(box.Row1.ToVec3()),
                                     modelView.TransformVector(box.Row2.ToVec3()) };  // as long as the scale
    // Half the box's extent along a normal. The axes carry the matrix's scale, so the result is in
    // view units.
    const auto                 reach = [&](const Vec3f& normal) {
        return std::abs(normal.DotProduct(axes[0])) * box.HalfExtents.x + std::abs(normal.DotProduct(axes[1])) * box.HalfExtents.y
             + std::abs(normal.DotProduct(axes[2])) * box.HalfExtents.z;
    };

    for (int i = Left; i <= Top; ++i) {
        const float size   = reach(CamPlanes[i]);
        const float inside = CamPlanes[i].DotProduct(centre);
        if (inside < -size)
            return false;
        if (inside < size)
            clip.Set(ClipFlag::Sides);
    }
    const float depth = reach(CamPlanes[NearPlane]);
    // The front limit is the eye's own plane at depth 0, not Near, so a box between the two
    // passes.
    if (centre.z < -depth || centre.z > Far + depth)
        return false;
    clip.Put(ClipFlag::Near, centre.z < depth);

    // A long box beside the view may cross every plane far away from it: then one of its own axes separates them.
    const std::array<float, 3> halfExtents{ box.HalfExtents.x, box.HalfExtents.y, box.HalfExtents.z };
    for (int i = 0; i < 3; ++i) {
        const float middle = Far * axes[i].z;
        // Seen along the axis, the view spans the eye at 0 and the four far corners. For an axis
        // (1, 0, 0), Far 60 and TanX 1 that is -60 to 60.
        const float spread = Far * (std::abs(axes[i].x) * TanX + std::abs(axes[i].y) * TanY);
        const float low    = K_MinFloat(0, middle - spread);
        const float high   = K_MaxFloat(0, middle + spread);
        const float at     = axes[i].DotProduct(centre);
        // The axis is as long as the scale and so is the box's step along it, hence the square:
        // half extent 3 at scale 2 reaches 12.
        const float size   = halfExtents[i] * scale * scale;
        if (at + size < low || at - size > high)
            return false;
    }
    return true;
}

// False only when all four corners lie beyond the same side plane. Near and far aren't tested.
bool K_BoxFaceInView(const ViewVolume& volume, const Mat4x4& matrix, const std::array<Vec3f, 4>& corners)
{
    const auto isBeyond = [&](int plane) {
        return std::all_of(corners.begin(), corners.end(),
                           [&](const Vec3f& corner) { return volume.CamPlanes[plane].DotProduct(matrix.TransformPoint(corner)) < 0; });
    };
    return !isBeyond(ViewVolume::Left) && !isBeyond(ViewVolume::Right) && !isBeyond(ViewVolume::Bottom) && !isBeyond(ViewVolume::Top);
}

bool K_FrustumTestSphere(const ViewVolume& volume, const Vec4f& sphere, FlagSet<ClipFlag>& clip)
{
    clip = {};
    for (int i = 0; i < ViewVolume::PlaneCount; ++i) {
        const float inside = volume.GetDistance(i, sphere.ToVec3());
        if (inside < -sphere.w)
            return false;
        // Crossing the far plane is reported as Sides here, while TestSphere sets Far for it.
        if (inside < sphere.w)
            clip.Set(i == ViewVolume::NearPlane ? ClipFlag::Near : ClipFlag::Sides);
    }
    return true;
}

// On false, the context's clip flags have changed but its ViewSphere hasn't. The radius is taken
// over without scaling.
bool K_CullObjectSphere(const ViewVolume& volume, DrawContext_K& context, const Node_K& node)
{
    if (!K_FrustumTestSphere(volume, node.BSphere, context.Clip))
        return false;
    context.ViewSphere   = Vec4f::FromVec3(context.ViewMatrix.TransformPoint(node.BSphere.ToVec3()));
    context.ViewSphere.w = node.BSphere.w;
    return true;
}
