#pragma once

#include "Base/DynArray_K.h"
#include "Scene/Lights/LightData_K.h"
#include "Scene/ObjectDatas_K.h"

#include <memory>

/// Something on the ground under a node's shadow.
struct LodGroundEntry {
    LinkTo<Node_K>          Node;
    LinkTo<Object_K>        Object;
    LinkTo<ObjectDatas_K>   Data;
    DynArray_K<uint32_t, 4> Primitives;  ///< of the object
};

/// What a node knows of the ground below it: where its shadow falls, and the light that it shares with the ground.
struct LodGroundRecord : EngineAllocated {
    Vec3f LocalPoint;       ///< in the node's space
    float ShadowScale = 0;  ///< full on the ground, half from 2.5 units up
    Vec3f WorldPoint;
    float BlendTime = 0;  ///< seconds since a new light began to take over; 0: the light is steady
    Vec3f Normal;
    float ShadowSize   = 0;      ///< in the node's space
    bool  KeepsLight   = false;  ///< never takes the ground's
    bool  KeepsEntries = true;   ///< remembers what lies under the shadow

    LightData_K                   Light;  ///< what the node is lit by while lights change
    LinkTo<LightData_K>           CurrentLight;
    DynArray_K<LodGroundEntry, 1> Entries;
};

/// A node's own data of a character or a prop: the data of each level, and what it knows of the ground.
class LodData_K : public ObjectDatas_K {
public:
    void Load(ReadCursor_K& cursor) override;
    void PostLoad1() override;
    bool MarkUsed() override;
    void CopyTo(HandleTo<ObjectDatas_K>& target, Object_K& object) override;

    void SetColor(const Vec4f& rgba) override;
    void SetColorRGB(const Vec3f& rgb) override;
    void SetAlpha(float alpha) override;
    void OnNewEnvironment() override;

    // ---- Ground. Nothing happens without a ground record. ----------------------------------------------

    void SetGround(Node_K& node, const Vec3f& point, const CollisionHit_K& hit, float size) override;
    void UpdateShadow(Node_K& node, const Vec3f& point, float size) override;
    void RefreshLocalPoint(Node_K& node, const Vec3f& point) override;

    /// The ground's light takes over within 0.2 seconds. False without a ground record.
    bool UpdateGroundLight(Node_K& node, Node_K& ground, float dt);
    /// At once, unless the node keeps its own. Null: the next ground's.
    void SetCurrentLight(LightData_K* light);
    /// The light that the node is drawn with.
    void ResolveLight(DrawContext_K& context);

    // For a node that takes the place of another one.
    static void CopyShadowTo(Node_K& source, Node_K& target);
    static void CopyGroundLightTo(Node_K& source, Node_K& target);
    static void CopyGroundTo(Node_K& source, Node_K& target);

    /// The data of a level, or null.
    ObjectDatas_K* GetSubData(int level) const { return level < SubDatas.GetCount() ? SubDatas[level].Get() : nullptr; }

    LinkArray<ObjectDatas_K, 4>      SubDatas;  ///< one for each level of the object
    LinkTo<ObjectDatas_K>            Skeleton;  ///< of a character; else the data of its shadow
    std::unique_ptr<LodGroundRecord> Ground;

private:
    void LoadGround(ReadCursor_K& cursor);
    void PlaceShadow(Node_K& node, const Vec3f& point, float size);
    void TakeLight(LightData_K& light, const Node_K& node);
};
