// The files in data/ were written by a separate program, from the formats alone. They are kept as they are, so that
// our loaders and our writer can't drift together. All three hold the same records: one or two of each stored class,
// with numbers that tell their fields apart.
//
//   OTHER.DPC       four chunks for the fixed buffers; some records packed, in all four variants, and some padded
//   LOOSE.DPC       chunks with buffers of their own; nothing packed
//   OTHER.DPC.STR   indexed, with dependency lists; the last entry lies first

#include "Animation/AnimationManager_K.h"
#include "Animation/Rtc_K.h"
#include "Animation/Skel_K.h"
#include "LIBPC_Common/Renderer/MeshPc_K.h"
#include "Rendering/Bitmap_K.h"
#include "Rendering/MaterialAnim_K.h"
#include "Rendering/MaterialObj_K.h"
#include "Rendering/Material_K.h"
#include "Resources/Sound_K.h"
#include "Resources/Txt_K.h"
#include "Resources/UserDefine_K.h"
#include "Scene/Cameras/CameraZone_K.h"
#include "Scene/GameObj_K.h"
#include "Scene/Geometry/CollisionVol_K.h"
#include "Scene/Geometry/HField_K.h"
#include "Scene/Geometry/LodData_K.h"
#include "Scene/Geometry/Lod_K.h"
#include "Scene/Geometry/MeshData_K.h"
#include "Scene/Geometry/RotShapeData_K.h"
#include "Scene/Geometry/RotShape_K.h"
#include "Scene/Geometry/Skin_K.h"
#include "Scene/Geometry/Spline_K.h"
#include "Scene/Geometry/Surface_K.h"
#include "Scene/Geometry/Tree_K.h"
#include "Scene/Lights/Flare_K.h"
#include "Scene/Lights/HFogData_K.h"
#include "Scene/Lights/HFog_K.h"
#include "Scene/Lights/Light_K.h"
#include "Scene/Node_K.h"
#include "Scene/Occluder_K.h"
#include "Scene/Particles/Emiter_K.h"
#include "Scene/Particles/ParticlesData_K.h"
#include "Scene/Particles/Particles_K.h"
#include "Scene/Warp_K.h"
#include "Services/SoundManager_K.h"
#include "TestLoading.h"
#include "TestPcProgram.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <stdexcept>

namespace {

/// A resource of the file. The test ends here when there is none of that class.
template <class T = BaseObject_K>
T& Loaded(std::string_view name)
{
    // The result is a reference and can't be null, so a missing resource becomes an exception.
    // GoogleTest, left at its defaults, reports it as a failure of the running test and goes on
    // with the next.
    T* const resource = FindLoaded<T>(name);
    return resource ? *resource : throw std::runtime_error("not loaded: " + std::string(name));
}

// Compares addresses and not names: the link must have been resolved to the very object that a
// search by name finds. An empty link fails, because Loaded gives an object or throws.
template <class Link>
bool LeadsTo(const Link& link, std::string_view name)
{
    return link.Get() == &Loaded(name);
}

testing::AssertionResult Is(const Vec3f& found, const Vec3f& expected)
{
    return testing::AssertionResult(Vec3f::DistanceSq(found, expected) == 0) << found.x << ", " << found.y << ", " << found.z;
}

// The parameter is the console command that opens one of the three forms. Program and engine are
// members, so a test starts with new ones and loads the file again before its body runs.
class ForeignBigFile : public testing::TestWithParam<const char*> {
protected:
    ForeignBigFile() : Engine(Classes) {}

    // Copies the data to where the engine looks, opens it through the console and waits for the
    // end of the load. A failed ASSERT in here keeps the test's body from running, so the tests
    // can count on a finished load.
    void SetUp() override
    {
        using enum std::filesystem::copy_options;
        // The folder has to be there before the copy. Overwriting is needed because this runs for
        // each test: without it, copy reports an error for a file that an earlier test left.
        platform::MakeFolder("C:\\TEMP");
        std::filesystem::copy(FOREIGN_FILES, platform::RealPath("C:\\TEMP"), recursive | overwrite_existing);
        gData.ClassMgr->IsBigFileRead = true;
        gData.ClassMgr->BigFileRoot   = "C:\\TEMP\\";

        // Counted before the command, so that messages from the engine's start don't matter: with
        // 2 errors here, 3 are expected below.
        const size_t faults = gData.Cons->GetErrors().size();
        ASSERT_TRUE(Engine.Execute(GetParam()));
        // The bound turns a load that never ends into a failed ASSERT below instead of a hanging
        // test. 10,000 passes sleep for at least 10 seconds in all.
        for (int frame = 0; gData.Cons->IsHeld() && frame < 10'000; ++frame) {
            Engine.RunFrames(1);
            platform::SleepMilliseconds(1);  // the worker thread reads
        }
        ASSERT_FALSE(gData.Cons->IsHeld());

        // Their one fault: the sky's list of animations names a node.
        ASSERT_EQ(gData.Cons->GetErrors().size(), faults + 1);
        EXPECT_TRUE(gData.Cons->GetErrors().back().ends_with("which is of another class"));
    }

    // Must stay above Engine: members are built in the order of their declaration, and Engine's
    // constructor takes Classes.
    PcProgram  Classes;
    TestEngine Engine;
};

// Each TEST_P here runs once per command, so an expected value has to hold in all three files. A
// record changed in one of them must be changed in the others too.
INSTANTIATE_TEST_SUITE_P(EachForm, ForeignBigFile, testing::Values("OpenBF OTHER", "OpenBF LOOSE", "OpenBFS OTHER"));

TEST_P(ForeignBigFile, PicturesAndMaterials)
{
    EXPECT_EQ(Loaded<Bitmap_K>("Masked").GetLevel(1)[3], std::byte{ 0x77 });
    EXPECT_EQ(Loaded<Bitmap_K>("Mipped").GetLevel(3)[3], std::byte{ 3 });
    EXPECT_EQ(Loaded<Bitmap_K>("Filed").GetLevel(0).back(), std::byte{ 6 });
    EXPECT_EQ(Loaded<Bitmap_K>("Nibbles").Kind, Transparency::Blended);
    // ConvertTo32 gives four bytes a pixel, so byte 31 is the fourth byte of pixel 7: 7 * 4 + 3.
    EXPECT_EQ(Loaded<Bitmap_K>("Paletted").ConvertTo32()[31], std::byte{ 4 });  // its last pixel has the last colour

    const auto& stone = Loaded<Material_K>("Stone");
    EXPECT_TRUE(Is(stone.SecondColor, { 0.4f, 0.5f, 0.6f }));
    EXPECT_EQ(stone.EffectScalar, 33);
    EXPECT_EQ(stone.Offset.y, 42);
    EXPECT_EQ(stone.CollisionWord, 0x107u);
    EXPECT_TRUE(stone.Flags.Has(MaterialFlag::Masked));
    EXPECT_TRUE(LeadsTo(stone.Textures[Material_K::SpecularMap], "Filed"));
    EXPECT_EQ(Loaded<Material_K>("Water").GetType(), MaterialType::Water);

    const auto& flow = Loaded<MaterialAnim_K>("Flow");
    EXPECT_TRUE(LeadsTo(flow.TextureTrack.Evaluate(2), "Mipped"));
    EXPECT_EQ(flow.UVOffsetTrack.Evaluate(0.5f).x, 2);
    EXPECT_EQ(flow.UVScaleTrack.Evaluate(0.5f).x, 5);  // held
    EXPECT_EQ(flow.AlphaTrack.Evaluate(2), 0.75f);
    EXPECT_EQ(flow.BlockBTrack.Evaluate(0).x, 1500);
    EXPECT_EQ(flow.FlagsCTrack.Find(0), 0xB1u);
    EXPECT_TRUE(LeadsTo(flow.Material, "Painted"));

    // The container has this name in LOOSE.DPC as well; it doesn't follow the name of the file
    // that was opened. Materials are found in it by the CRC of their names.
    EXPECT_EQ(Loaded<MaterialObj_K>("DB:>OTHER.TBITMAP").FindMaterial(K_NameCrc("Painted")).GetObject(), &Loaded("Painted"));
}

TEST_P(ForeignBigFile, TextsAndSounds)
{
    const auto words = Loaded<Txt_K>("Words").Text.GetMemory();
    // The view takes its length from the loaded block, so a terminating zero counted in the size
    // would make this fail.
    EXPECT_EQ(std::string_view(reinterpret_cast<const char*>(words.data()), words.size()), "written by other hands");
    // An empty text is still a resource. If its record were dropped, Loaded would throw before the
    // size is compared.
    EXPECT_EQ(Loaded<Txt_K>("NoWords").Text.GetSize(), 0);

    const auto& beep = Loaded<Sound_K>("Beep");
    EXPECT_EQ(beep.Rate, 22050u);
    EXPECT_EQ(beep.Format.ToWord(), 7);
    EXPECT_EQ(beep.Data[10], std::byte{ 0xFA });
}

TEST_P(ForeignBigFile, Meshes)
{
    auto& floor = Loaded<MeshPc_K>("Floor");
    EXPECT_EQ(floor.Links[1].GetObject(), &Loaded("Painted"));
    EXPECT_TRUE(Is(floor.Box.HalfExtents, { 4, 5, 6 }));
    EXPECT_EQ(floor.FarFadeStart, 76);
    EXPECT_EQ(floor.Groups[1].NameId, K_NameCrc("Frown"));
    EXPECT_TRUE(Is(floor.Normals[1], { 1, 0, 0 }));
    EXPECT_EQ(floor.IndexLists[1].ExtraWord, 24u);
    EXPECT_EQ(floor.FarCut, 250);
    EXPECT_EQ(floor.Cylinders[0].Radius, 20);
    EXPECT_EQ(floor.CollisionTree.Triangles[1].Material, 1);
    EXPECT_EQ(floor.GetPrimitiveMaterial(0), &Loaded("Painted"));
    EXPECT_EQ(floor.GetPrimitives()[1].StartIndex, 1);
    EXPECT_EQ(floor.GetPrimitives()[1].PrimitiveCount, 2);
    EXPECT_EQ(floor.GetPrimitives()[1].Stride, 36);
    // NodeWord is a number in the animation manager's table of node names. The expected one is
    // looked up by the name's CRC, so the test doesn't depend on the place that the name got in
    // the table.
    EXPECT_EQ(static_cast<int>(Loaded<Mesh_K>("Body").IndexLists[1].NodeWord), gData.AnimationMgr->GetNodeNameIndex(K_NameCrc("Painted")));
    EXPECT_EQ(Loaded<Points_K>("Dots").Groups[0].Records[0][3], 16u);

    const auto& data = Loaded<MeshData_K>("FloorData");
    EXPECT_EQ(floor.Datas.Get(), &data);
    EXPECT_EQ(data.Color.w, 0.75f);
    EXPECT_EQ(data.Silhouette.Vertices2[0].x, 60);
    EXPECT_EQ(data.Silhouette.Edges[1].Vertices[1], 2u);
}

TEST_P(ForeignBigFile, Grounds)
{
    const auto& hill = Loaded<Surface_K>("Hill");
    EXPECT_EQ(hill.ClingSplines[0].Edge, 2u);
    EXPECT_EQ(hill.Patches[0].GetColumns(), 3);
    EXPECT_TRUE(Is(hill.Patches[0].Box.HalfExtents, { 2, 0.5f, 2.5f }));
    EXPECT_EQ(hill.Patches[0].TexCoords2[0], 3);
    EXPECT_TRUE(Is(hill.GetPatchNet(hill.Patches[0])[14], { 2, 0, 3 }));  // on an edge that is walked backwards
    // Conditions says where the patch's own list starts in the surface's array, so + 2 takes the
    // third entry of patch 1.
    EXPECT_EQ(hill.ConditionLists[hill.Patches[1].Conditions + 2], 9);
    EXPECT_TRUE(LeadsTo(hill.Patches[1].Material, "Stone"));
    EXPECT_TRUE(hill.CollisionTree);
    EXPECT_TRUE(LeadsTo(hill.Datas, "HillData"));
    // The tree is optional. Hill has one and Bare has none, so both cases are covered.
    EXPECT_FALSE(Loaded<Surface_K>("Bare").CollisionTree);

    const HField_K::HFieldGrid& land = Loaded<HField_K>("Land").Grids[0];
    EXPECT_EQ(land.Header.BlockSize, 16);
    EXPECT_EQ(land.Header.OriginColumn, 1);
    EXPECT_EQ(land.Header.Columns, 2);
    EXPECT_TRUE(LeadsTo(land.Links[3], "Mipped"));
}

TEST_P(ForeignBigFile, ZonesAndVolumes)
{
    const auto& zone = Loaded<SplineZone_K>("Zone");
    // Starts at a number that is no index, so that a FindCell that says yes without writing the
    // cell is noticed.
    int         cell = -1;
    EXPECT_TRUE(zone.FindCell({ 4, 0, 1 }, cell));
    EXPECT_EQ(cell, 1);
    EXPECT_TRUE(Is(zone.GetEdgeStart(zone.Cells[0], 2), { 3, 3, 3 }));
    EXPECT_EQ(zone.GetLinks(zone.Cells[1])[0].Z, 1.75f);
    EXPECT_EQ(Loaded<Occluder_K>("Walls").NodeCells[2], 103u);

    CameraZone_K::Location view;
    EXPECT_TRUE(Loaded<CameraZone_K>("Views").Locate({ 1, 0, 1 }, view));
    EXPECT_EQ(view.KeyCount, 1);
    EXPECT_EQ(Loaded<CameraZone_K>("Views").GetKeyFlags(view.Keys[0]), CameraZone_K::Radial);

    const auto& trigger = Loaded<CollisionVol_K>("Trigger");
    EXPECT_EQ(trigger.GetBoxCount(), 2);
    EXPECT_EQ(trigger.LeaveMessage, 56);
    EXPECT_TRUE(LeadsTo(trigger.VolumeLinks[11], "Beep"));
    EXPECT_EQ(trigger.Params[11], 12);
    EXPECT_TRUE(LeadsTo(trigger.MaterialAnims[1], "Still"));
    EXPECT_EQ(trigger.StartDelay, 2.5f);

    EXPECT_EQ(Loaded<Emiter_K>("Cone").Height, 2);
    EXPECT_EQ(Loaded<Emiter_K>("Cone").Angle, 0.75f);
    EXPECT_TRUE(Is(Loaded<Spline_K>("Path").Segments[1].Steps[7].End, { 8, 0, 16 }));
    EXPECT_EQ(Loaded<Spline_K>("Path").GetLength(), 24);
}

TEST_P(ForeignBigFile, LightAndAir)
{
    EXPECT_EQ(Loaded<Light_K>("Sun").Intensity, 2);
    EXPECT_TRUE(Is(Loaded<Light_K>("Sun").Position, { 7, 8, 9 }));
    EXPECT_TRUE(Is(Loaded<LightData_K>("SunData").Position, { 11, 12, 13 }));
    EXPECT_TRUE(Is(Loaded<LightData_K>("SunData").Ambient, { 0.7f, 0.8f, 0.9f }));
    EXPECT_TRUE(Is(Loaded<HFog_K>("Fog").Scale, { 24, 25, 26 }));
    EXPECT_TRUE(Loaded<HFog_K>("Fog").Enabled);
    EXPECT_TRUE(Is(Loaded<HFogData_K>("FogData").FogColor, { 0.4f, 0.5f, 0.6f }));
    EXPECT_TRUE(Loaded<HFogData_K>("FogData").Enabled);

    const FlareElement& spot = Loaded<Flare_K>("Glare").Elements[1];
    EXPECT_EQ(spot.HalfSize, 25);
    EXPECT_TRUE(LeadsTo(spot.Material, "Stone"));

    const auto& heaven = Loaded<Warp_K>("Heaven");  // its list names a node
    EXPECT_TRUE(Is(heaven.Corners[7], { 22, 23, 24 }));
    EXPECT_TRUE(LeadsTo(heaven.FaceAnims[5], "Flow"));
    EXPECT_TRUE(LeadsTo(heaven.Root, "Sky"));
    // The entry names a node where an animation belongs, which is the one error that SetUp counts.
    // The link stays empty, while the corners, face animations and root of the same record still
    // have to be right.
    EXPECT_FALSE(heaven.Anims[0]);
}

TEST_P(ForeignBigFile, ParticlesAndPlants)
{
    const auto&               sparks  = Loaded<Particles_K>("Sparks");
    const ParticleEmitterDef& emitter = sparks.Emitters[1];
    EXPECT_EQ(emitter.Values.Lifetime, 8);
    EXPECT_EQ(emitter.Values.Friction, 16);
    EXPECT_EQ(emitter.EmissionFactors.Evaluate(0).z, 3);
    EXPECT_EQ(emitter.HeightFactor.Evaluate(0), 1.5f);
    EXPECT_TRUE(Is(emitter.Color.Evaluate(0), { 100, 200, 250 }));
    EXPECT_EQ(emitter.GravityFactor.Evaluate(0), -2.5f);
    EXPECT_EQ(sparks.Reserved, 0xFEEDu);
    EXPECT_EQ(Loaded<ParticlesData_K>("SparksData").NearFade, 6);
    EXPECT_TRUE(Is(Loaded<ParticlesData_K>("SparksData").Planes[0].Normal, { 0, 0.6f, 0.8f }));

    const auto& leaves = Loaded<RotShape_K>("Leaves");
    EXPECT_EQ(leaves.GetShapeMaterial(0), &Loaded("Stone"));
    EXPECT_TRUE(Is(leaves.ShapeCorners[1].Second, { 19, 20, 21 }));
    EXPECT_TRUE(leaves.IsOriented);
    EXPECT_EQ(Loaded<RotShape_K>("NamedLeaves").NearFade, 3.5f);
    EXPECT_TRUE(Loaded<RotShapeData_K>("LeavesData").IsHidden(1));
    EXPECT_EQ(Loaded<RotShapeData_K>("LeavesData").Spots[1].HalfSize, 66);

    EXPECT_TRUE(LeadsTo(Loaded<Tree_K>("Oak").Parts[1], "Masked"));
    EXPECT_EQ(Loaded<Tree_K>("Oak").Branches[0].Settings[773], 0xCA);
}

TEST_P(ForeignBigFile, ACharacter)
{
    const Node_K* const hero = Loaded<GameObj_K>("DB:>OTHER.TGAMEOBJ").FindNode(K_NameCrc("Hero")).Get();
    // An ASSERT, because the lines after it follow the pointer; an EXPECT would go on with null.
    ASSERT_TRUE(hero);
    EXPECT_EQ(hero->Object, &Loaded("HeroLod"));
    EXPECT_EQ(hero->Link2, &Loaded("Beep"));
    EXPECT_TRUE(Is(hero->LocalPos, { 1, 2, 3 }));
    EXPECT_EQ(hero->SoundFar, 30);

    const auto& lod = Loaded<Lod_K>("HeroLod");
    EXPECT_EQ(lod.AttachedSphere.value().Bone, 25);
    EXPECT_TRUE(Is(lod.Boxes[0].GetCentre(), { 9, 10, 11 }));
    EXPECT_EQ(lod.LevelDistance, 12);
    EXPECT_TRUE(LeadsTo(lod.Shadow, "Shade"));
    EXPECT_TRUE(LeadsTo(lod.UserDefine, "Define"));
    EXPECT_TRUE(LeadsTo(Loaded<Lod_K>("RockLod").SubObjects[1], "Leaves"));

    const auto& skin = Loaded<Skin_K>("Hide");
    // Bone is a number in the animation manager, like a mesh's NodeWord, and is turned back into
    // the CRC of a name before it is compared.
    EXPECT_EQ(gData.AnimationMgr->GetBoneName(skin.BoneEntries[1].Bone), K_NameCrc("TETE"));
    EXPECT_EQ(skin.BoneEntries[1].Parts[0].Points[0].Weight, 0.75f);
    // Two lods and a skin each have a table of sounds, found by the owner's name. Beep goes by
    // another name in each: Cry, Roll and Step. Only the first pair spells out its type; the
    // others take it from there.
    for (const auto& [owner, sound] : { std::pair{ "HeroLod", "Cry" }, { "RockLod", "Roll" }, { "Hide", "Step" } }) {
        int table = -1;
        gData.SoundMgr->FindEntry(K_NameCrc(owner), K_NameCrc(owner), table);
        EXPECT_EQ(gData.SoundMgr->FindResource(table, K_NameCrc(sound)).GetObject(), &Loaded("Beep")) << owner;
    }

    const auto&             skeleton = Loaded<Skel_K>("Bones");
    const BoneNode_K* const tail     = skeleton.FindBone(K_NameCrc("Tail"));
    ASSERT_TRUE(tail);
    EXPECT_TRUE(Is(tail->GetWorldMatrix().GetTranslation(), { 0, 1, -4 }));
    EXPECT_TRUE(tail->Flags.Has(BoneFlag::Swings));  // its text says so
    // Points and boxes refer to bones by pointer. Comparing addresses shows that they lead to the
    // bones of this skeleton itself and not to copies.
    EXPECT_EQ(skeleton.Points[0].Bone, tail);
    EXPECT_EQ(skeleton.Boxes[0].Bone, tail->Parent);
}

TEST_P(ForeignBigFile, WhatACharacterKnowsOfTheGround)
{
    EXPECT_FALSE(Loaded<LodData_K>("RockData").Ground);

    const auto& data = Loaded<LodData_K>("HeroData");
    EXPECT_TRUE(LeadsTo(data.Skeleton, "Bones"));
    // Ground is optional: RockData lacks it and HeroData has it. The lines below follow it, hence
    // the ASSERT.
    ASSERT_TRUE(data.Ground);
    EXPECT_TRUE(Is(data.Ground->LocalPoint, { 1, 2, 3 }));
    EXPECT_TRUE(Is(data.Ground->Normal, { 9, 10, 11 }));
    EXPECT_EQ(data.Ground->ShadowSize, 16);
    EXPECT_TRUE(Is(data.Ground->Light.Ambient, { 0.7f, 0.8f, 0.9f }));
    EXPECT_TRUE(LeadsTo(data.Ground->CurrentLight, "SunData"));
    // The count is asserted because the entries are indexed next. Entry 0 is checked through its
    // object and entry 1 through its node.
    ASSERT_EQ(data.Ground->Entries.GetCount(), 2);
    EXPECT_TRUE(LeadsTo(data.Ground->Entries[0].Object, "Floor"));
    EXPECT_EQ(data.Ground->Entries[0].Primitives[0], 1u);
    EXPECT_TRUE(LeadsTo(data.Ground->Entries[1].Node, "Rock"));
}

TEST_P(ForeignBigFile, ACutScene)
{
    const auto& scene = Loaded<Rtc_K>("Scene");
    EXPECT_EQ(scene.ObjectTracks[0].Scale.Evaluate(0).x, 2);
    EXPECT_TRUE(Is(scene.ObjectTracks[0].Position.Evaluate(2), { 21, 22, 23 }));
    EXPECT_EQ(scene.CameraTracks[0].FieldOfView.Evaluate(0), 1);
    EXPECT_EQ(scene.CameraTracks[0].Near.Evaluate(0), 0.5f);
    EXPECT_EQ(scene.OmniTracks[0].Range.Evaluate(0), 6);
    EXPECT_EQ(scene.Objects[0].MapName, K_NameCrc("MapRock"));
    EXPECT_TRUE(LeadsTo(scene.Objects[1].Node, "Star"));
    EXPECT_TRUE(LeadsTo(scene.Animations[0].Geometry, "RockLod"));
    EXPECT_TRUE(LeadsTo(scene.ScriptResources[1], "Words"));

    // The second message of the second key, so a key or message before it that is read wrongly can
    // show up here.
    const TrackMessage& last = scene.Messages.Keys[1].Messages[1];
    EXPECT_EQ(last.GetResource().GetObject(), &Loaded("Beep"));
    EXPECT_EQ(last.Name, K_NameCrc("Last"));
}

}  // namespace
