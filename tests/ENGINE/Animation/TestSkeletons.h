/*
 * Gives the skeleton tests a scene in which a written pole becomes a loaded Skel_K. The
 * constructor puts its own animation manager into gData, because bone and morph names get their
 * numbers there. A test may change Pole until it calls Load, which writes it to records and loads
 * them; MakePart supplies meshes for the skin, and CopyOf makes further instances.
 */
#pragma once

#include "Animation/AnimationManager_K.h"
#include "Animation/Skel_K.h"
#include "Resources/UserDefine_K.h"
#include "Scene/Geometry/MeshData_K.h"
#include "TestRecords.h"
#include "TestScene.h"
#include "Writer/Skin.h"

#include <gtest/gtest.h>

/// A scene with a place for skeletons: a pole of three bones with a flag at its top, each bone one unit above the last.
class TestSkeletons : public TestScene {
public:
    TestSkeletons()
    {
        gData.AnimationMgr = &Animations;
        RegisterClass<Skel_K>("Skel_K", "ObjectData_K");
        RegisterClass<MeshData_K>("MeshData_K", "PointsData_K");
        RegisterClass<Material_K>("Material_K", "BaseObject_K");
        Pole.Bones = {
            { "SOL", "", {} }, { "HIPS", "SOL", { 0, 1, 0 } }, { "HEAD", "HIPS", { 0, 2, 0 } }, { "FLAG", "HEAD", { 1, 2, 0 } }
        };
    }
    ~TestSkeletons() override
    {
        // The roots are let go before the handles are checked, and the manager stays in gData
        // until both are done. It must be taken out here, since Animations dies with this object.
        Roots.clear();
        CheckHandles();
        gData.AnimationMgr = nullptr;
    }

    /// A triangle that follows one bone; its mesh is a part of the skeleton.
    static writer::Skin::Part MakePart(std::string name, int bone, std::vector<std::string> morphs = {})
    {
        writer::Skin::Part part{ std::move(name), "CLOTH", {}, { 0, 1, 2 }, {} };
        for (const Vec3f& place : { Vec3f{ 0, 0, 0 }, Vec3f{ 0, 1, 0 }, Vec3f{ 1, 0, 0 } }) {
            writer::SkinVertex vertex;
            vertex.Position = place;
            // With one bone in all four places the vertex follows it however its weights are
            // split.
            vertex.Bones    = { bone, bone, bone, bone };
            part.Vertices.push_back(vertex);
        }
        for (std::string& morph : morphs)
            part.Morphs.push_back({ std::move(morph), std::vector<Vec3f>(3) });
        return part;
    }

    /// The skeleton alone, with the data of its parts.
    Skel_K& Load(const char* name, const writer::Skin& skin = {})
    {
        writer::BigFile all, wanted;
        writer::AddSkin(all, name, skin, Pole);
        // Only the data is wanted: the Skin_K and Mesh_K records are left out, and the skeleton is
        // then found as POLE_DATA for the name POLE.
        for (const writer::Record& record : all.Records) {
            if (record.Class != K_NameCrc("Skin_K") && record.Class != K_NameCrc("Mesh_K"))
                wanted.Records.push_back(record);
        }
        EXPECT_EQ(LoadRecords(*this, wanted), "");
        return *dynamic_cast<Skel_K*>(FindResource(K_NameCrc(std::string(name) + "_DATA")).GetObject());
    }
    Skel_K& CopyOf(Skel_K& skeleton)
    {
        TestBall                owner;
        HandleTo<ObjectDatas_K> copy;
        skeleton.CopyTo(copy, owner);
        // Roots keeps the copy after the local handle ends, so the returned reference lasts until
        // the destructor clears them.
        Roots.push_back(copy);
        return *dynamic_cast<Skel_K*>(copy.GetObject());
    }
    static int BoneOf(const char* name) { return gData.AnimationMgr->GetBoneNameIndex(K_NameCrc(name)); }

    AnimationManager_K Animations;
    writer::Skeleton   Pole;
};

inline void ExpectNear(const Vec3f& value, const Vec3f& expected, float tolerance = 1e-4f)
{
    EXPECT_LT(Vec3f::Distance(value, expected), tolerance) << value.x << ' ' << value.y << ' ' << value.z;
}
