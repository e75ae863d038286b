/*
 * Spreads one fog over the nodes that carry it. ComputeBounds rebuilds the matrix, writes colour,
 * state and world matrix into the data of the given node, then does the same for the nodes it
 * remembers.
 */
#include "Scene/Lights/HFog_K.h"

#include "Base/ReadCursor_K.h"
#include "Scene/Lights/HFogData_K.h"
#include "Scene/Node_K.h"

HFog_K::HFog_K() : Object_K(GeometryType::HeightFog)
{
    Flags.Set(FlagSet<ObjectFlag>::FromWord(0x5C));
}

void HFog_K::Load(ReadCursor_K& cursor)
{
    Matrix   = cursor.Read<Mat4x4>();
    Rotation = cursor.Read<Quat>();
    Color    = cursor.Read<Vec3f>();
    Position = cursor.Read<Vec3f>();
    Scale    = cursor.Read<Vec3f>();
    Enabled  = cursor.Read<bool>();
}

void HFog_K::ApplyTo(const Node_K& node, HFogData_K& datas) const
{
    datas.FogColor    = Color;
    datas.Enabled     = Enabled;
    // Row vectors: first into the node's space, then to the world.
    datas.WorldMatrix = Matrix * node.GetWorldMatrix();
}

void HFog_K::ComputeBounds(Node_K& node, ObjectDatas_K* datas)
{
    auto* const own = dynamic_cast<HFogData_K*>(datas);
    if (!own)
        return;
    // Has to come before ApplyTo, which multiplies this matrix.
    UpdateMatrix();
    Object_K::ComputeBounds(node, datas);
    ApplyTo(node, *own);

    bool isKnown = false;
    // Runs backwards so that removing an entry does not disturb those still to be visited.
    for (int i = Nodes.GetCount() - 1; i >= 0; --i) {
        Node_K* const other = Nodes[i].Get();
        if (!other) {
            Nodes.Remove(i);
            continue;
        }
        isKnown = isKnown || other == &node;
        if (auto* const fog = dynamic_cast<HFogData_K*>(other->ObjectDatas))
            ApplyTo(*other, *fog);
    }
    if (!isKnown)
        Nodes.Add(HandleTo<Node_K>(node.GetHandle()));
}
