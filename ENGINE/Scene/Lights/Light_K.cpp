/*
 * Keeps the light data of the nodes that carry a light in step with it. ComputeBounds derives the
 * direction from the orientation, then RefreshData turns the light's values into world space for
 * each remembered node.
 */
#include "Scene/Lights/Light_K.h"

#include "Base/ReadCursor_K.h"
#include "Scene/Lights/LightData_K.h"
#include "Scene/Node_K.h"

#include <algorithm>

Light_K::Light_K() : Object_K(GeometryType::Light)
{
    Flags.Set({ ObjectFlag::NotInDisplay, ObjectFlag::NotInCollision, ObjectFlag::CulledByBox, ObjectFlag::Enabled });
    BSphere = { 0, 0, 0, 1 };
}

void Light_K::Load(ReadCursor_K& cursor)
{
    Orientation = cursor.Read<Quat>();
    Direction   = cursor.Read<Vec3f>();
    Color       = cursor.Read<Vec3f>();
    Intensity   = cursor.Read<float>();
    Ambient     = cursor.Read<Vec3f>();
    Position    = cursor.Read<Vec3f>();
}

void Light_K::ComputeBounds(Node_K& node, ObjectDatas_K* datas)
{
    if (!datas)
        return;
    BSphere = { Position.x, Position.y, Position.z, 1 };
    Object_K::ComputeBounds(node, datas);
    // Replaces the loaded direction, and must precede RefreshData, which rotates it.
    Direction = Orientation.RotateVec3(K_ForwardAxis);

    const HandleTo<Node_K> handle(&node);
    bool                   known = false;
    for (int i = LitNodes.GetCount() - 1; i >= 0; --i) {
        Node_K* const lit = LitNodes[i].Get();
        // A node that is gone or has been given another object leaves the list.
        if (lit && lit->Object == this)
            RefreshData(*lit);
        else
            LitNodes.Remove(i);
        known = known || lit == &node;
    }
    if (!known) {
        RefreshData(node);
        LitNodes.Add(handle);
    }
}

void Light_K::RefreshData(Node_K& node) const
{
    auto* const data = dynamic_cast<LightData_K*>(node.ObjectDatas);
    if (!data)
        return;
    // The direction is only rotated, so the node's scale and place leave it alone; the position
    // needs the whole matrix.
    data->Direction  = node.WorldRot.RotateVec3(Direction);
    data->Position   = node.GetWorldMatrix().TransformPoint(Position);
    // Colour (1, 0.5, 0) at intensity 2 is stored as (2, 1, 0).
    data->LightColor = Color * Intensity;
    data->Ambient    = Ambient;
    data->LightFlags = Flags;
}
