#pragma once

#include "Base/FlagSet.h"
#include "Base/Maths_K.h"

#include <array>

class DrawContext_K;
class Node_K;
struct ColBox_K;
enum class ClipFlag : uint32_t;

/// What a camera can see: a pyramid cut off at two distances. Everything that is drawn is tested against it.
///
/// A test answers false when nothing of the shape is inside; else the clip flags tell which planes it crosses.
struct ViewVolume {
    enum Plane { Left, Right, Bottom, Top, NearPlane, FarPlane, PlaneCount };

    /// The tangents are those of half the view, across and upwards.
    void Build(const Mat4x4& cameraMatrix, const Vec3f& position, float tanX, float tanY, float nearDistance, float farDistance);
    /// The view stays as it was built, with other distances.
    void SetDistances(const Vec3f& position, float nearDistance, float farDistance);

    /// A point of the world lies inside a plane when its distance isn't negative.
    float GetDistance(int plane, const Vec3f& point) const { return WorldNormals[plane].DotProduct(point) - Dist[plane]; }

    /// In view space.
    bool TestSphere(const Vec4f& sphere, FlagSet<ClipFlag>& clip) const;
    /// Takes the sphere into view space on the way; radiusFactor is the scale in the matrix.
    bool TestSphereTransformed(const Mat4x4& matrix, const Vec4f& sphere, float radiusFactor, Vec4f& viewSphere,
                               FlagSet<ClipFlag>& clip) const;
    /// An object's box; scale is the one in the matrix from the object to view space.
    bool TestBox(const Mat4x4& modelView, const ColBox_K& box, float scale, FlagSet<ClipFlag>& clip) const;

    std::array<Vec3f, PlaneCount> CamPlanes;     ///< unit normals that point inwards, in view space
    std::array<Vec3f, PlaneCount> WorldNormals;  ///< unit normals that point inwards, in the world
    std::array<float, PlaneCount> Dist{};        ///< of each plane from the world's origin
    float                         Near = 0;
    float                         Far  = 0;
    float                         TanX = 0;
    float                         TanY = 0;
};

/// Is any of a flat face in view? The matrix takes its corners into view space.
bool K_BoxFaceInView(const ViewVolume& volume, const Mat4x4& matrix, const std::array<Vec3f, 4>& corners);
/// A sphere in the world.
bool K_FrustumTestSphere(const ViewVolume& volume, const Vec4f& sphere, FlagSet<ClipFlag>& clip);
/// Tests the node's bounding sphere and gives the context what drawing the node needs to know of the view.
bool K_CullObjectSphere(const ViewVolume& volume, DrawContext_K& context, const Node_K& node);
