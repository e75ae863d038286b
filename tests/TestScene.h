/*
 * Gives collision and scene tests a small world to query and balls to put in it. The constructor
 * publishes a set of managers through gData, registers the classes and only then creates the
 * world. Nodes join the tree through AddNode, and Shoot sends a ray through the world that ends in
 * the query overrides of whatever objects it meets. The destructor takes things down in a fixed
 * order, because the managers are reached through raw pointers in gData.
 */
#pragma once

#include "Collision/ColSurfaceCache_K.h"
#include "Collision/ColTriangleCache_K.h"
#include "Collision/HFieldCellCache.h"
#include "Rendering/Mat4x4Buffer_K.h"
#include "Rendering/MaterialManager_K.h"
#include "Run/EngineClasses_K.h"
#include "Scene/Node_K.h"
#include "Scene/Object_K.h"
#include "Scene/WorldManager_K.h"
#include "Scene/World_K.h"
#include "TestObjects.h"

#include "Collision/CollisionHit_K.h"
#include "Collision/ContactList_K.h"

/// A solid ball: the simplest thing that a world can be asked about.
class TestBall : public Object_K {
public:
    // A unit ball about its own origin. The queries below read the sphere of the node instead, so
    // they follow the node's place and scale.
    TestBall() : Object_K(GeometryType::Mesh) { BSphere = { 0, 0, 0, 1 }; }

    bool QueryRay(Node_K& node, ObjectDatas_K*, const Segment& ray, CollisionHit_K& hit, CollisionMask, CollisionMask) override
    {
        return Hit(node, ray, 0, hit);
    }
    bool QuerySphereCast(Node_K& node, ObjectDatas_K*, const Segment& cast, CollisionHit_K& hit, CollisionMask, CollisionMask) override
    {
        return Hit(node, cast, cast.Radius, hit);
    }
    // Reports how far the sphere's centre lies outside the ball. A sphere of radius 2.5 at (3, 0,
    // 0) against a unit ball at the origin gives distance 2, point (1, 0, 0) and normal (1, 0, 0).
    // The distance is negative once the centre is inside the ball.
    bool QuerySphere(Node_K& node, ObjectDatas_K*, const Vec4f& sphere, ContactList_K& contacts, CollisionMask, CollisionMask) override
    {
        const Vec3f out      = sphere.ToVec3() - node.BSphere.ToVec3();
        const float distance = out.GetNorm() - node.BSphere.w;
        // Spheres that merely touch make no contact.
        if (distance >= sphere.w)
            return false;
        Contact_K contact;
        contact.Point    = sphere.ToVec3() - out * (distance * K_InverseOrZero(out.GetNorm()));
        contact.Distance = distance;
        contact.Normal   = out * K_InverseOrZero(out.GetNorm());
        contact.Node     = &node;
        contacts.Add(contact);
        return true;
    }

    // Counts ray and sphere casts, whether they hit or miss. QuerySphere leaves it alone.
    int Asked = 0;

private:
    // Treats a moving sphere as a ray against a ball grown by its radius, which needs a
    // way.Direction of unit length. From the origin along z, a unit ball at z = 5 has along 5 and
    // off2 0, so a ray hits at 4 and a cast of radius 0.5 at 3.5.
    bool Hit(Node_K& node, const Segment& way, float radius, CollisionHit_K& hit)
    {
        ++Asked;
        const Vec3f toCentre = node.BSphere.ToVec3() - way.Origin;
        const float along    = toCentre.DotProduct(way.Direction);
        const float off2     = toCentre.GetNorm2() - along * along;
        const float reach2   = (node.BSphere.w + radius) * (node.BSphere.w + radius);
        if (off2 >= reach2)
            return false;
        const float distance = along - std::sqrt(reach2 - off2);
        // A way that starts inside the ball gives a negative distance and counts as a miss. A
        // farther hit must not replace a nearer one that is already recorded.
        if (distance < 0 || distance > way.Length || !hit.IsBeatenBy(distance))
            return false;
        hit.Found    = true;
        hit.Distance = distance;
        hit.Node     = &node;
        return true;
    }
};

struct WithMatrices {
    Mat4x4Buffer_K     Matrices;
    ColSurfaceCache_K  Patches;
    ColTriangleCache_K Triangles;
    WorldManager_K     Worlds;
    MaterialManager_K  Materials;
};

/// An empty world of 256 x 256 units around the origin, and what nodes need.
class TestScene : public TestObjects {
public:
    TestScene() : TestScene(256, 64) {}
    // The size is the length of a side and the cells are counted per side: 256 and 64 make cells
    // of 4 units.
    TestScene(float size, int cells)
    {
        More                   = std::make_unique<WithMatrices>();
        gData.MatrixBuffer     = &More->Matrices;
        gData.ColSurfaceCache  = &More->Patches;
        gData.ColTriangleCache = &More->Triangles;
        gData.WorldMgr         = &More->Worlds;
        gData.MaterialMgr      = &More->Materials;
        K_RegisterEngineClasses();
        // Comes after the engine's classes because it names Object_K as its parent, and AddBall
        // creates its balls by this name.
        RegisterClass<TestBall>("TestBall", "Object_K");

        World = New<World_K>("World_K").Get();
        Roots.push_back(World->GetHandle());
        World->DisplayGrid.Init(cells, cells, { -size / 2, -size / 2 }, { size / 2, size / 2 });
        World->CollisionGrid.Init(cells, cells, { -size / 2, -size / 2 }, { size / 2, size / 2 });
        World->Root = NewNode();
        More->Worlds.AddWorld(*World);
        // Drops what the set-up printed, so that a test reads only its own output.
        Console.TakeOutput();
    }
    // The worlds and roots are let go before CheckHandles looks for leftovers, while the other
    // managers can still be reached. More is a member and so outlives this whole body.
    ~TestScene() override
    {
        gData.WorldMgr = nullptr;  // holds the worlds
        Roots.clear();
        CheckHandles();
        gData.MaterialMgr      = nullptr;
        gData.MatrixBuffer     = nullptr;
        gData.ColSurfaceCache  = nullptr;
        gData.ColTriangleCache = nullptr;
        // The constructor doesn't set this one, so it may still be null here, which delete
        // accepts.
        delete gData.HFieldCache;
        gData.HFieldCache = nullptr;
    }

    Node_K* NewNode(const Vec3f& place = {})
    {
        Node_K* const node = New<Node_K>("Node_K").Get();
        node->SetPosition(place);
        node->InvalidateTransform();
        return node;
    }
    // Without a father the node goes under the root of the world.
    Node_K* AddNode(const Vec3f& place, Node_K* father = nullptr)
    {
        Node_K* const node = NewNode(place);
        (father ? father : World->GetRoot())->AddSon(*node, false, true);
        return node;
    }
    /// Of radius 1.
    Node_K* AddBall(const Vec3f& place, Node_K* father = nullptr)
    {
        Node_K* const node = AddNode(place, father);
        node->Object       = New<TestBall>("TestBall").Get();
        return node;
    }
    /// With data of its own, and filed where queries find it.
    Node_K& Place(Object_K& object, const Vec3f& at = {}, float scale = 1)
    {
        Node_K* const node = AddNode(at);
        node->SetScale(scale);
        node->Object = &object;
        node->InstanceDatas(false, false);
        node->InvalidateTransform();
        // Runs from the root after place, scale and object are set, so that the query that follows
        // sees the final bounds.
        World->GetRoot()->UpdateTransform();
        return *node;
    }

    // A ray that meets nothing returns the hit just as it was constructed.
    CollisionHit_K Shoot(const Vec3f& from, const Vec3f& to, CollisionMask include, CollisionMask exclude = {})
    {
        Segment ray;
        ray.Set(from, to);
        CollisionHit_K hit;
        World->QueryRay(ray, hit, include, exclude);
        return hit;
    }

    World_K* World = nullptr;

private:
    std::unique_ptr<WithMatrices> More;
};
