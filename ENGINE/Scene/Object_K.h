#pragma once

#include "Base/FlagSet.h"
#include "Base/Maths_K.h"
#include "Collision/ColBox_K.h"
#include "Collision/CollisionMask.h"
#include "Rendering/GeometryType.h"
#include "Resources/LinkTo.h"
#include "Resources/ResourceObject_K.h"
#include "Scene/ObjectDatas_K.h"

#include <span>

class ContactList_K;
class DrawContext_K;
class Node_K;
struct CollisionHit_K;
struct CurveHit_K;
struct QueryBox;
struct QueryFace;
struct QuerySphere;
struct ShapeHit_K;

enum class ObjectFlag : uint32_t {
    NewBounds       = 0x1,       ///< the next bounding sphere replaces the last one; else it encloses both
    AnimatedNodes   = 0x2,       ///< stored words name animated nodes
    NotInDisplay    = 0x4,       ///< never filed in the display grid
    NotInCollision  = 0x8,       ///< never filed in the collision grid
    CulledByBox     = 0x10,      ///< by its box as well as its sphere
    Drawn           = 0x20,      ///< the world draw prepares its nodes
    Effect          = 0x40,      ///< particles and flares; only kept
    MiddleLayer     = 0x100,     ///< of a character: drawn behind the shadows, so that its own doesn't fall on it
    Enabled         = 0x100000,  ///< a light lights; a LOD object's node may get an automatic agent
    DefaultAgent    = 0x200000,  ///< of a LOD object: when no agent is named it gets the default one, and it knows the ground below it
    OwnLight        = 0x400000,  ///< of a LOD object: doesn't take the ground's light
    NoGroundEntries = 0x800000,  ///< of a LOD object: doesn't remember what lies under its shadow
    ClosedSpline    = 0x200000,  ///< a spline that ends where it begins

    // Of lights.
    LightChannels     = 0xFFE00,  ///< on another object: it refuses the lights of these channels
    CastsShadow       = 0x400000,
    LightsA           = 0x800000,
    LightsB           = 0x1000000,
    SecondChoice      = 0x2000000,
    StaysOnInCutScene = 0x4000000,
    SpotLight         = 0x8000000,
    FirstChoice       = 0x10000000,
};

constexpr ObjectFlag K_LightChannel(int channel)
{
    return static_cast<ObjectFlag>(0x200u << channel);
}

/// Base of every geometry object that a node can carry. Holds what all share (bounds, flags, the data
/// that nodes instance) and answers the collision queries; the base is hit by nothing.
///
/// The queries take the node that carries the object and that node's data, points in world space, and what to
/// include and to exclude. Ray and cast keep the nearest hit: they write only what is nearer than the record holds.
class Object_K : public ResourceObject_K {
public:
    void LoadLinks(ReadCursor_K& cursor) override;  ///< also the shared data's name and the bounds
    void PostLoad1() override;
    bool MarkUsed() override;

    /// Prepares drawing of one visible node.
    virtual void Prepare(DrawContext_K& context, ObjectDatas_K* datas) {}
    /// Draws the node into the shadow volumes.
    virtual void Hook12(DrawContext_K& context, ObjectDatas_K* datas) {}
    /// The node's bounding sphere in the world.
    virtual void ComputeBounds(Node_K& node, ObjectDatas_K* datas);
    /// Of what a skeleton moves: the bounding sphere grows around it as it stands now; see ObjectFlag::NewBounds.
    virtual void UpdateBounds(ObjectDatas_K* datas) {}
    void         GrowBounds(const Vec4f& sphere);
    /// The node that an object carries within itself. Only a height field does: it lies under its whole world.
    virtual Node_K* GetOwnNode() { return nullptr; }

    /// Straight down from the point, as far as its fourth value says.
    bool         QueryVerticalRay(Node_K& node, ObjectDatas_K* datas, const Vec4f& point, CollisionHit_K& hit, CollisionMask include,
                                  CollisionMask exclude);
    virtual bool QueryRay(Node_K& node, ObjectDatas_K* datas, const Segment& ray, CollisionHit_K& hit, CollisionMask include,
                          CollisionMask exclude);
    virtual bool QueryClosestPoint(Node_K& node, ObjectDatas_K* datas, const Segment& probe, CurveHit_K& hit);
    virtual bool QuerySphere(Node_K& node, ObjectDatas_K* datas, const Vec4f& sphere, ContactList_K& contacts, CollisionMask include,
                             CollisionMask exclude);
    virtual bool QuerySphereCast(Node_K& node, ObjectDatas_K* datas, const Segment& cast, CollisionHit_K& hit, CollisionMask include,
                                 CollisionMask exclude);
    virtual bool QuerySphereCastContacts(Node_K& node, ObjectDatas_K* datas, const Segment& cast, ContactList_K& contacts,
                                         CollisionMask include, CollisionMask exclude);

    // Append the object's parts that the sphere touches; their number.
    virtual int CollectBoxes(Node_K& node, ObjectDatas_K* datas, const Vec4f& sphere, DynArray_K<QueryBox>& boxes, CollisionMask include,
                             CollisionMask exclude);
    virtual int CollectTriangles(Node_K& node, ObjectDatas_K* datas, const Vec4f& sphere, DynArray_K<QueryFace>& faces,
                                 CollisionMask include, CollisionMask exclude);
    virtual int CollectSpheres(Node_K& node, ObjectDatas_K* datas, const Vec4f& sphere, DynArray_K<struct QuerySphere>& spheres,
                               CollisionMask include, CollisionMask exclude);
    /// Writes at most as many hits as the span holds; their number.
    virtual int QuerySweptSphere(Node_K& node, ObjectDatas_K* datas, const Vec4f& sphere, const Vec3f& direction, float distance,
                                 std::span<CollisionHit_K> hits, CollisionMask include, CollisionMask exclude);

    Vec4f                 BSphere;           ///< in object space, radius in w
    ColBox_K              Box;               ///< oriented, in object space
    float                 FarFadeStart = 0;  ///< distance from which the object fades out
    FlagSet<ObjectFlag>   Flags        = FlagSet<ObjectFlag>::FromWord(0xFFE30);
    GeometryType          Type         = GeometryType::None;
    LinkTo<ObjectDatas_K> Datas;  ///< the shared data

protected:
    explicit Object_K(GeometryType type) : Type(type) {}

    /// Last step of a ray or a cast: brings the nearest hit from the node's space to the world, when it is nearer than
    /// what the record holds. `found` names the primitive.
    bool TakeHit(Node_K& node, ObjectDatas_K* datas, const ShapeHit_K& nearest, const CollisionHit_K& found, CollisionHit_K& hit);
};
