/*
 * Tells whether a world point lies in a node's upright sector, by bringing it into node space and
 * testing radius, height and the two side planes.
 */
#include "Scene/Particles/Emiter_K.h"

#include "Base/ReadCursor_K.h"
#include "Scene/Node_K.h"

void Emiter_K::Load(ReadCursor_K& cursor)
{
    Width  = cursor.Read<float>();
    Height = cursor.Read<float>();
    Radius = cursor.Read<float>();
    Angle  = cursor.Read<float>();
}

bool Emiter_K::ContainsPoint(Node_K& node, const Vec3f& point, float* distance) const
{
    const Vec3f local = node.GetInvWorldMatrix().TransformPoint(point);
    // The share is written even when the answer is false, so `distance` must not be null.
    const float out   = local.GetNormXZ();
    *distance         = out * K_InverseOrZero(Radius);
    if (!(out <= Radius && std::abs(local.y) <= Height * 0.5f))
        return false;

    // Each side is an upright plane from the edge of the middle part to the turned end of the radius.
    const auto isInside = [&](float side) {
        const Vec3f end  = Quat::SetAxisAngle(side * Angle * 0.5f, K_UpAxis).RotateVec3({ 0, 0, Radius });
        const float edge = side * Width * 0.5f;
        return side * ((end.x - edge) * local.z - end.z * (local.x - edge)) >= 0;
    };
    const bool inLeft = isInside(-1), inRight = isInside(1), inFront = local.z >= 0;
    // Beyond half a turn the sector is what either plane lets in, else what both do. With a Width,
    // the space between the planes goes on behind the node, so z decides there.
    if (Angle > 3.1415927f)
        return inLeft || inRight || (Width != 0 && inFront);
    return inLeft && inRight && (Width == 0 || inFront);
}
