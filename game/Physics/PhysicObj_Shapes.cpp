// What a body is made of: its shapes, and the bounds, mass and inertia that follow from them.

#include "Physics/PhysicObj_G.h"

#include "Collision/Sphere.h"
#include "Physics/MassProps.h"
#include "Scene/Geometry/Lod_K.h"
#include "Scene/Node_K.h"

#include <algorithm>

namespace {

// The rows of the quaternion's matrix are the body's axes, as ApplyWaterForces also takes them for
// its box.
Mat3x3 RotationOf(const Quat& orientation)
{
    const Mat4x4 axes = orientation.ToMat4x4();
    return RotationOntoAxes(axes.GetRow(0), axes.GetRow(1), axes.GetRow(2));
}

}  // namespace

// The order matters: bounds and mass are worked out from the local shapes, and the world shapes
// need the bounding centre and radius.
void PhysicObj_G::BuildBody()
{
    SetupShapes();
    ComputeBounds();
    ComputeMassProperties();
    UpdateWorldShapes();
    Status.IsBuilt = true;
}

void PhysicObj_G::SetupShapes()
{
    constexpr Lod_K::ShapeFilter solid{ .AnyOf = SurfaceFlag::Solid };

    LocalSpheres.Clear(true);
    LocalBoxes.Clear(true);
    // A node without a Lod_K leaves both lists empty. Such a body still gets the least radius and
    // the least volume further on.
    if (const auto* const lod = dynamic_cast<const Lod_K*>(GetNode()->Object)) {
        for (int at = 0; const ColSphere_K* const sphere = lod->NextSphere(at, solid);)
            LocalSpheres.Add(sphere->Sphere);
        for (int at = 0; const ColBox_K* const box = lod->NextBox(at, solid);)
            LocalBoxes.Add(OrientedBox::FromColBox(*box));
    }
    // The copies give both pairs of lists equal counts, which UpdateWorldShapes relies on when it
    // indexes them together. The half extents of the world boxes come from here alone, as later
    // updates write just axes and centres.
    Spheres = LocalSpheres;
    Boxes   = LocalBoxes;
}

void PhysicObj_G::ComputeBounds()
{
    constexpr float leastRadius = 0.01f;

    DynArray_K<Vec4f> extremes;
    for (const Vec4f& sphere : LocalSpheres)
        extremes.Add(sphere);
    for (const OrientedBox& box : LocalBoxes) {
        // A corner counts as a sphere of radius zero, so that one loop serves shapes and parts
        // alike.
        for (const Vec3f& corner : box.GetCorners())
            extremes.Add(SphereAt(corner, 0));
    }
    for (const PhysicPart& part : Parts) {
        if (part.IsEnabled)
            extremes.Add(part.LocalSphere);
    }

    // Starting from a real centre keeps the body's origin out of the bounds unless a shape reaches
    // it.
    BoundsMin = BoundsMax = extremes.IsEmpty() ? Vec3f{} : extremes[0].ToVec3();
    for (const Vec4f& sphere : extremes) {
        const Vec3f reach{ sphere.w, sphere.w, sphere.w };
        BoundsMin = Vec3f::Min(BoundsMin, sphere.ToVec3() - reach);
        BoundsMax = Vec3f::Max(BoundsMax, sphere.ToVec3() + reach);
    }
    BoundsCentre = (BoundsMin + BoundsMax) / 2;
    // Measured to the far side of each sphere, not to the corner of the bounds: a lone sphere of
    // radius 1 gives 1, where half the diagonal would give 1.73.
    Radius       = leastRadius;
    for (const Vec4f& sphere : extremes)
        Radius = K_MaxFloat(Radius, Vec3f::Distance(sphere.ToVec3(), BoundsCentre) + sphere.w);
}

void PhysicObj_G::ComputeMassProperties()
{
    // The least volume keeps the mass of a body without shapes above zero, so that with a positive
    // density its inverse is finite.
    constexpr float leastVolume = 0.0001f, unitSphereVolume = 3.14f * 1.33f;

    MassProps whole, solid;
    Volume = leastVolume;
    for (const Vec4f& sphere : LocalSpheres) {
        const float radius = K_MaxFloat(sphere.w, 0);
        Volume += unitSphereVolume * radius * radius * radius;
        // Each solid has density 1, so its mass equals its volume. SetMass scales the sum to the
        // real mass at the end. Shapes that overlap count twice.
        solid.SetSphere(1, radius);
        solid.Translate(sphere.ToVec3());
        whole.Add(solid);
    }
    for (const OrientedBox& box : LocalBoxes) {
        solid.SetBox(1, Vec3f::Max(box.HalfExtents, {}) * 2);
        Volume += solid.Mass;
        // Turned while still centred on the origin; after the move, the turn would swing the box
        // around the body.
        solid.Rotate(RotationOntoAxes(box.Axes[0], box.Axes[1], box.Axes[2]));
        solid.Translate(box.Centre);
        whole.Add(solid);
    }
    Mass        = Settings.Density * Volume;
    InverseMass = 1 / Mass;
    whole.SetMass(Mass);

    // Both matrices fall back together when the inertia can't be inverted, so that they remain a
    // pair.
    const std::optional<Mat3x3> inverse = InvertInertia(whole.Inertia);
    LocalInertia                        = inverse ? whole.Inertia : Mat3x3();
    LocalInverseInertia                 = inverse.value_or(Mat3x3());
}

// The inverse of a turned inertia is the turned inverse, so nothing is inverted again here.
// GetLever reads the result, which has to follow each change of orientation.
void PhysicObj_G::UpdateWorldInertia()
{
    const Mat3x3 rotation = RotationOf(Motion.Orientation);
    Inertia               = RotateInertia(LocalInertia, rotation);
    InverseInertia        = RotateInertia(LocalInverseInertia, rotation);
}

// Everything is worked out afresh from the local shapes, so rounding doesn't build up from step to
// step. Each part also starts again without a push.
void PhysicObj_G::UpdateWorldShapes()
{
    const Mat3x3 rotation = RotationOf(Motion.Orientation);
    const auto   toWorld  = [&](const Vec3f& point) { return Motion.Position + rotation.Transform(point); };

    TightSphere = SphereAt(toWorld(BoundsCentre), Radius);
    for (int i = 0; i < Spheres.GetCount(); ++i)
        Spheres[i] = SphereAt(toWorld(LocalSpheres[i].ToVec3()), LocalSpheres[i].w);
    for (int i = 0; i < Boxes.GetCount(); ++i) {
        std::ranges::transform(LocalBoxes[i].Axes, Boxes[i].Axes, [&](const Vec3f& axis) { return rotation.Transform(axis); });
        Boxes[i].Centre = toWorld(LocalBoxes[i].Centre);
    }
    for (PhysicPart& part : Parts) {
        part.Sphere = SphereAt(toWorld(part.LocalSphere.ToVec3()), part.LocalSphere.w);
        part.Spin   = rotation.Transform(part.LocalSpin);
        part.Push   = {};
    }
}

// This tests the world shapes as UpdateWorldShapes last left them, without the parts. A body with
// no spheres or boxes overlaps nothing, so TakeIfStronger finds no source for it.
bool PhysicObj_G::OverlapsSphere(const Vec4f& sphere) const
{
    return std::ranges::any_of(Spheres, [&](const Vec4f& own) { return Sphere::Intersects(sphere, own); })
        || std::ranges::any_of(Boxes, [&](const OrientedBox& box) { return OverlapSphereBox(sphere, box); });
}
