/*
 * Builds a playable world on top of a test scene. The constructor enters scripts, services and
 * managers in gData; Play then makes a game, and agents added after it take part in that game.
 * RunFrame passes the time step to scripts, games and manipulators in turn. Collision comes from
 * simple planes whose answers can be worked out by hand.
 */
#pragma once

#include "Agents/ABC_ScriptManager.h"
#include "Agents/AgentClasses_K.h"
#include "Agents/LodAgent_K.h"
#include "Games/GameManager_K.h"
#include "Games/Game_K.h"
#include "Movers/LodMove_K.h"
#include "Rendering/Renderer_K.h"
#include "Rendering/SystemDatas_K.h"
#include "Scene/GameObj_K.h"
#include "Scene/Geometry/LodData_K.h"
#include "Scene/Particles/ParticlesManager_K.h"
#include "Services/InputPlatForm_K.h"
#include "Services/SoundManager_K.h"
#include "TestScene.h"

/// An endless floor at the height of its node; or a wall, when the node is turned.
class TestPlane : public Object_K {
public:
    // The queries below never look at this radius of 100: the plane itself has no edge.
    TestPlane() : Object_K(GeometryType::Mesh) { BSphere = { 0, 0, 0, 100 }; }

    bool QueryRay(Node_K& node, ObjectDatas_K*, const Segment& ray, CollisionHit_K& hit, CollisionMask, CollisionMask) override
    {
        // A ray is a sphere of radius 0, so both casts share one calculation.
        return Hit(node, ray, 0, hit);
    }
    bool QuerySphereCast(Node_K& node, ObjectDatas_K*, const Segment& cast, CollisionHit_K& hit, CollisionMask, CollisionMask) override
    {
        return Hit(node, cast, cast.Radius, hit);
    }
    bool QuerySphere(Node_K& node, ObjectDatas_K*, const Vec4f& sphere, ContactList_K& contacts, CollisionMask, CollisionMask) override
    {
        // Row 1 is the node's own Y axis in the world, the plane's normal. Turning the node thus
        // turns the floor into a wall.
        const Vec3f up     = node.WorldRotMatrix.GetRow(1);
        const float height = (sphere.ToVec3() - node.GetWorldPosition()).DotProduct(up);
        // Works on both sides: a sphere whose centre is behind the plane touches it too, with a
        // negative height. With radius 1 and height 0.4 the contact has Distance 0.4, which is the
        // height of the centre and not the depth of the overlap.
        if (std::abs(height) >= sphere.w)
            return false;
        Contact_K contact;
        contact.Point    = sphere.ToVec3() - up * height;
        contact.Distance = height;
        contact.Normal   = up;
        contact.Node     = &node;
        contacts.Add(contact);
        return true;
    }

private:
    static bool Hit(Node_K& node, const Segment& way, float radius, CollisionHit_K& hit)
    {
        const Vec3f up     = node.WorldRotMatrix.GetRow(1);
        // The gap between the plane and the sphere's nearest point. A sphere of radius 1 that
        // starts at height 5 and goes straight down by a unit direction has a gap of 4 and speed
        // 1: it hits at distance 4, with its centre at height 1.
        const float height = (way.Origin - node.GetWorldPosition()).DotProduct(up) - radius;
        const float speed  = -way.Direction.DotProduct(up);
        // Nothing is hit when the way leads along the plane or away from it, which also keeps the
        // divisions from a zero speed. The same holds when the centre starts behind the plane,
        // when the way is too short, or when an earlier hit is nearer.
        if (speed <= 0 || height < -radius || height > way.Length * speed || !hit.IsBeatenBy(height / speed))
            return false;
        hit.Found    = true;
        // A sphere that already overlaps the plane at its start has a negative gap and hits at
        // distance 0.
        hit.Distance = std::max(height / speed, 0.0f);
        hit.Point    = Vec4f::FromVec3(way.Origin + way.Direction * hit.Distance);  // the centre of a sphere
        hit.Normal   = Vec4f::FromVec3(up);
        hit.Flags    = 2;
        hit.Node     = &node;
        return true;
    }
};

class TestDatas : public ObjectDatas_K {
public:
    void CopyTo(HandleTo<ObjectDatas_K>& target, Object_K& object) override
    {
        // Makes an object of this class before the base copies into it; a target that is already
        // there is kept. The name must be registered, as TestGame's constructor does.
        if (!target)
            target = gData.ClassMgr->New<ObjectDatas_K>("TestDatas");
        ObjectDatas_K::CopyTo(target, object);
    }
};

/// A skeleton whose bones all stand still at one place.
class TestBones : public ObjectDatas_K {
public:
    // Bones below 18 share the one matrix; from 18 on there is none.
    const Mat4x4* GetBoneMatrix(int bone) const override { return bone < 18 ? &Matrix : nullptr; }
    Mat4x4        Matrix;
};

/// Agents that are asked what they heard.
class TestAgent : public AgentClassOf<TestAgent, LodAgent_K> {
public:
    // Takes the messages out while counting, so a second call at once returns 0.
    int Count(int message)
    {
        int count = 0;
        while (RemoveMessage(message))
            ++count;
        return count;
    }
    // Answers 1 for the kind set in RefusedContact and ignores the others.
    int QueryContact(Handle_K other, int kind, float value) override { return kind == RefusedContact ? 1 : ContactIgnored; }

    int RefusedContact = -1;  ///< its kind
};

// Enters the services in gData while it lives. The entries are cleared before the members are
// destroyed.
struct WithServices {
    WithServices()
    {
        gData.MainRdr      = &Renderer;
        gData.SoundMgr     = &Sounds;
        gData.InputMgr     = &Input;
        gData.ParticlesMgr = &Particles;
        Renderer.SetScreenSize(800, 600);
    }
    ~WithServices()
    {
        gData.MainRdr      = nullptr;
        gData.SoundMgr     = nullptr;
        gData.InputMgr     = nullptr;
        gData.ParticlesMgr = nullptr;
    }
    Renderer_K         Renderer;
    SoundManager_K     Sounds;
    InputPlatForm_K    Input;
    ParticlesManager_K Particles;
};

/// A world that can be played: agents, movers, players and cameras, without a picture.
class TestGame : public TestScene {
public:
    explicit TestGame(float size = 256, int cells = 64) : TestScene(size, cells)
    {
        RegisterClass<TestPlane>("TestPlane", "Object_K");
        RegisterClass<TestDatas>("TestDatas", "ObjectData_K");
        gData.ScriptMgr = &Scripts;
        Scripts.Init();
        K_RegisterAgentClasses(TestClasses);
        gData.SystemDatas = new SystemDatas_K;
        gData.GameMgr     = new GameManager_K;
        World->SetName(K_NameCrc("TEST"), true);
    }
    ~TestGame() override
    {
        // The managers go first, while scripts and agent classes still exist. Then the objects are
        // let go, and only after that the class tables that agents rely on.
        delete gData.GameMgr;
        gData.GameMgr = nullptr;
        delete gData.SystemDatas;
        gData.SystemDatas = nullptr;
        gData.WorldMgr    = nullptr;
        Roots.clear();
        CheckHandles();
        K_ReleaseAgentClasses(TestClasses);
        Scripts.ReleaseEngineClassTables();
        gData.ScriptMgr = nullptr;
    }

    Node_K* AddFloor(float height = 0)
    {
        Node_K* const node = AddNode({ 0, height, 0 });
        node->Object       = New<TestPlane>("TestPlane").Get();
        return node;
    }

    /// A ball of radius 1 with an agent and its mover, in the game. It lies around its node, or stands on it.
    TestAgent& AddMoving(const Vec3f& place, bool stands = false)
    {
        Node_K* const node      = AddBall(place);
        // The sphere's centre moves up by its radius of 1, so that its lowest point is at the
        // node.
        node->Object->BSphere.y = stands ? 1 : 0;
        // Brings the world positions up to date before the agent gets its node.
        World->GetRoot()->UpdateTransform();
        auto* const agent = static_cast<TestAgent*>(Scripts.NewAgentOfClassName("TestAgent").Get());
        Roots.push_back(agent->GetHandle());
        agent->SetNode(node);
        // Without an earlier Play the agent has its node but belongs to no game and isn't
        // activated.
        if (Game) {
            agent->OnRegisterInGame(Game);
            Game->AddAgent(agent);
            agent->Activate();
            agent->AgentFlags.Set({ AgentFlag::KeepsRunning, AgentFlag::StaysInactive });  // nobody sees it
        }
        return *agent;
    }

    /// Gives a character a skeleton.
    void AddBones(Node_K& node, const Vec3f& place)
    {
        RegisterClass<TestBones>("TestBones", "ObjectData_K");
        RegisterClass<LodData_K>("TestLodData", "ObjectData_K");
        auto* const bones = New<TestBones>("TestBones").Get();
        auto* const datas = New<LodData_K>("TestLodData").Get();
        bones->Matrix.SetTranslation(place);
        // The bones are not the node's data themselves but hang below a LodData_K, as its only
        // entry.
        datas->SubDatas.Add(LinkTo<ObjectDatas_K>(bones));
        node.ObjectDatas = datas;
    }

    /// A ball of that name in an object library, for who makes copies of it.
    void AddToLibrary(std::string_view name, std::string_view objectClass = "TestBall", std::string_view datasClass = "TestDatas")
    {
        const HandleTo<Node_K> node(NewResourceObject(K_NameCrc("Node_K"), K_NameCrc(name)));
        node->SetName(K_NameCrc(name), false);
        node->Object        = New<Object_K>(objectClass).Get();
        node->ObjectDatas   = New<ObjectDatas_K>(datasClass).Get();
        // The object refers to the same data as the node.
        node->Object->Datas = node->ObjectDatas;
        Roots.push_back(node);
        GameObj_K& library = *New<GameObj_K>("GameObj_K").Get();
        Roots.push_back(library.GetHandle());
        // The library's stored form: a count of 1, then the CRC under which the node was made
        // above. The node must therefore exist before the library is loaded.
        const std::array<uint32_t, 2> stored{ 1, K_NameCrc(name) };
        ReadCursor_K                  cursor(std::as_bytes(std::span(stored)));
        library.Load(cursor);
        library.PostLoad1();
        gData.SystemDatas->AddWorldLib(&library);
    }

    Game_K& Play(int players = 1)
    {
        const int index = gData.GameMgr->AddGame(World, "TEST", players, false, K_NameCrc("CameraAgent_K"));
        // Kept for AddMoving. Another call adds another game, and Game then points to the newest.
        Game            = gData.GameMgr->GetGame(index);
        gData.GameMgr->ActivateGame(index, -1);
        return *Game;
    }

    void RunFrame(float dt = 1 / 60.0f)
    {
        Renderer.BeginRender();
        Scripts.Update(dt);
        gData.GameMgr->Update(dt);
        Manipulators.Update(dt);
    }
    void RunSeconds(float seconds)
    {
        // Rounds to whole frames at 60 a second: 0.02 s is 1.2 frames, plus 0.5 makes 1.7, so one
        // frame runs.
        for (int i = 0; i < static_cast<int>(seconds * 60 + 0.5f); ++i)
            RunFrame();
    }

    // Registering and releasing must use this same table.
    static constexpr AgentClass TestClasses[] = { K_AgentClass<TestAgent>("TestAgent", "LodAgent_K") };

    // Must stay above Renderer, which refers to a part of it, and above Scripts, so that the
    // services are destroyed after the scripts.
    WithServices      Services;
    Renderer_K&       Renderer = Services.Renderer;
    ABC_ScriptManager Scripts;
    Game_K*           Game = nullptr;
};
