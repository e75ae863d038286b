/*
 * Gives agent tests a small game in which boxers can be made with one call. The constructor sets
 * the animation manager, registers the classes and describes a skeleton in Boxer; AddBoxer writes
 * that skeleton to records, loads them, builds a node around them and starts an agent on it. A
 * test that wants other bones changes Boxer before it calls AddBoxer.
 */
#pragma once

#include "Agents/AnimatedAgent_K.h"
#include "Animation/AnimationManager_K.h"
#include "Animation/PlayAnim_K.h"
#include "Animation/Skel_K.h"
#include "Scene/Geometry/MeshData_K.h"
#include "TestGame.h"
#include "TestRecords.h"
#include "Writer/Animation.h"
#include "Writer/Skin.h"

#include <gtest/gtest.h>

class TestSkin : public Object_K {
public:
    TestSkin() : Object_K(GeometryType::Skin) { BSphere = { 0, 1, 0, 2 }; }
};

/// A game with boxers: a body, and an arm with a fist at its end that reaches two units to the right.
class TestRing : public TestGame {
public:
    TestRing()
    {
        gData.AnimationMgr = &Animations;
        RegisterClass<Skel_K>("Skel_K", "ObjectData_K");
        RegisterClass<MeshData_K>("MeshData_K", "PointsData_K");
        RegisterClass<Material_K>("Material_K", "BaseObject_K");
        RegisterClass<TestSkin>("TestSkin", "Object_K");
        Boxer.Bones   = { { "SOL", "", {} }, { "HIPS", "SOL", { 0, 1, 0 } }, { "HANDRO", "HIPS", { 2, 1, 0 } } };
        // A boxer placed two units to the right of another has its body exactly where the other's
        // fist is.
        Boxer.Spheres = { { "BODY", "HIPS", { 0, 1, 0, 0.5f } }, { "FIST", "HANDRO", { 2, 1, 0, 0.2f } } };
        Play();
    }
    ~TestRing() override
    {
        // Animations is destroyed before the TestGame base, so the objects held by Roots are let
        // go here, while gData.AnimationMgr still points to a living manager.
        Roots.clear();
        CheckHandles();
        gData.AnimationMgr = nullptr;
    }

    /// Of a skin.
    static writer::Skin::Part MakePart(const char* name)
    {
        writer::Skin::Part part{ name, "CLAY", {}, { 0, 1, 2 }, {} };
        for (const Vec3f& place : { Vec3f{ 0, 0, 0 }, Vec3f{ 0, 1, 0 }, Vec3f{ 1, 0, 0 } })
            part.Vertices.emplace_back().Position = place;
        return part;
    }

    template <class T = AnimatedAgent_K>
    T& AddBoxer(const char* name, const Vec3f& place, const char* agentClass = "AnimatedAgent_K", const writer::Skin& skin = {})
    {
        writer::BigFile all, wanted;
        writer::AddSkin(all, name, skin, Boxer);
        // The Skin_K and Mesh_K records are left out, since a TestSkin made below serves as the
        // object. The remaining records still provide the skeleton and the data named after the
        // boxer with _DATA.
        for (const writer::Record& record : all.Records)
            if (record.Class != K_NameCrc("Skin_K") && record.Class != K_NameCrc("Mesh_K"))
                wanted.Records.push_back(record);
        EXPECT_EQ(LoadRecords(*this, wanted), "");

        Node_K* const node = AddNode(place);
        node->Flags.Set(NodeFlag::Animated);
        node->Object      = New<TestSkin>("TestSkin").Get();
        node->ObjectDatas = static_cast<ObjectDatas_K*>(FindResource(K_NameCrc(std::string(name) + "_DATA")).GetObject());
        // The animations are listed before the agent gets its node, so it can begin with name 0 at
        // once.
        AddAnimationsOf(*node->Object);
        World->GetRoot()->UpdateTransform();

        auto* const agent = static_cast<T*>(Scripts.NewAgentOfClassName(agentClass).Get());
        // Roots keeps the agent alive when CheckHandles runs.
        Roots.push_back(agent->GetHandle());
        agent->SetNode(node);
        agent->OnRegisterInGame(Game);
        agent->Activate();
        agent->AgentFlags.Set({ AgentFlag::KeepsRunning, AgentFlag::StaysInactive });  // nobody sees it
        return *agent;
    }

    /// Name 0: it stands. "PUNCH" and 5: the fist hits, for half a second.
    void AddAnimationsOf(const Object_K& object)
    {
        // The animations are shared: a second boxer finds A_STAND loaded and gets only a list of
        // names of its own.
        if (!FindResource(K_NameCrc("A_STAND")).IsValid()) {
            writer::BigFile file;
            writer::AddAnimation(file, "A_STAND", { .Bones = { { .Name = "HIPS" } } });
            writer::Animation punch{ .Duration = 0.5f, .Loops = false };
            // The fist hits from the start until 0.4 of the 0.5 seconds.
            punch.Bones.push_back({ .Name = "HANDRO", .Messages = { { 0, MsgSetHitting }, { 0.4f, MsgClearHitting } } });
            writer::AddAnimation(file, "A_PUNCH", punch);
            EXPECT_EQ(LoadRecords(*this, file), "");
        }
        writer::Block names;
        // First the number of pairs, then each name with its animation: 0 to A_STAND, PUNCH to
        // A_PUNCH and, on the next line, 5 to A_PUNCH as well.
        names.Add(uint32_t{ 3 }).Add(uint32_t{ 0 }).AddName("A_STAND").AddName("PUNCH").AddName("A_PUNCH");
        names.Add(uint32_t{ 5 }).AddName("A_PUNCH");
        ReadCursor_K cursor(names.Bytes);
        const Name_K record = GetNameId(object.GetHandle());
        Animations.Load(object.GetNameId(), record, cursor);
        Animations.ResolveLinks(object.GetNameId(), record);
    }

    AnimationManager_K Animations;
    writer::Skeleton   Boxer;
};
