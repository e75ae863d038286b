#pragma once

#include "Base/FlagSet.h"
#include "Base/Maths_K.h"
#include "Resources/ResourceObject_K.h"

class DrawContext_K;
class Node_K;
class Object_K;
struct CollisionHit_K;

enum class DataFlag : uint32_t {
    Hidden         = 0x2,
    HiddenToo      = 0x4,  ///< set and cleared together with Hidden
    Instance       = 0x8,  ///< belongs to one node
    GroundLit      = 0x20,
    GroundShadow   = 0x40,
    DrawsItself    = 0x100,
    NoFog          = 0x200,
    NewLight       = 0x400,    ///< its node got another light environment
    NewBounds      = 0x800,    ///< of a skeleton: its next bounding sphere replaces the last one
    HiddenLayer0   = 0x1000,   ///< hidden in game layer 0; the next three bits: layers 1 to 3
    FirstLevelOnly = 0x10000,  ///< of a LOD object: however far away
    NoShadow       = 0x20000,  ///< of a LOD object: casts no shadow
};

/// What hides the data in one viewport, or in the game layer of that number.
constexpr DataFlag K_HiddenInViewport(int viewport)
{
    return static_cast<DataFlag>(static_cast<uint32_t>(DataFlag::HiddenLayer0) << viewport);
}

/// The data of a geometry object that may differ from node to node. An object has one shared
/// instance; each node that shows it normally gets its own, made by CopyTo.
class ObjectDatas_K : public ResourceObject_K {
public:
    void Load(ReadCursor_K& cursor) override;

    /// After a node's instance was made.
    virtual void Attach(Object_K& object) {}
    /// Copies this data to the target; with an empty target a new object of the same class is made there.
    /// A subclass makes the object, calls this, then copies its own fields.
    virtual void CopyTo(HandleTo<ObjectDatas_K>& target, Object_K& object);
    // Where a bone is in the object's space. False when the data has no such bone: only skeletons have any.
    virtual bool GetBoneWorldMatrix(int bone, Mat4x4* matrix) const { return false; }
    virtual bool GetBoneWorldRotation(int bone, Quat* rotation) const { return false; }
    /// For data that draws itself.
    virtual void Draw(DrawContext_K& context) {}

    virtual void Hide() { Flags.Set({ DataFlag::Hidden, DataFlag::HiddenToo }); }
    virtual void Show() { Flags.Clear({ DataFlag::Hidden, DataFlag::HiddenToo }); }

    /// The ground below a moving node, for its lighting and its shadow.
    virtual void SetGround(Node_K& node, const Vec3f& point, const CollisionHit_K& hit, float radius) {}
    virtual void UpdateShadow(Node_K& node, const Vec3f& point, float radius) {}
    virtual void RefreshLocalPoint(Node_K& node, const Vec3f& point) {}

    /// Of a skeleton: where a bone is in the object's space. Null for anything else, and for a bone that isn't there.
    virtual const Mat4x4* GetBoneMatrix(int bone) const { return nullptr; }

    /// The node got its light and fog anew.
    virtual void OnNewEnvironment() {}
    /// True for the data of a fog that is on: everything below its node lies in it.
    virtual bool IsFogEnabled() const { return false; }

    virtual void SetColor(const Vec4f& rgba) { Color = rgba; }
    virtual void SetColorRGB(const Vec3f& rgb) { SetColor({ rgb.x, rgb.y, rgb.z, Color.w }); }
    virtual void SetAlpha(float alpha) { SetColor({ Color.x, Color.y, Color.z, alpha }); }

    FlagSet<DataFlag> Flags;
    Vec4f             Color{ 1, 1, 1, 1 };
};
