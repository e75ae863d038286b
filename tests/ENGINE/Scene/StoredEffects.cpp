// Effects, fog and zones that the writer makes, as the engine finds them after loading.

#include "Collision/ColBox_K.h"
#include "Rendering/MaterialAnim_K.h"
#include "Scene/Cameras/CameraZone_K.h"
#include "Scene/Geometry/Tree_K.h"
#include "Scene/Lights/Flare_K.h"
#include "Scene/Lights/HFogData_K.h"
#include "Scene/Lights/HFog_K.h"
#include "Scene/Node_K.h"
#include "Scene/Occluder_K.h"
#include "Scene/Particles/Emiter_K.h"
#include "Scene/Particles/ParticlesData_K.h"
#include "Scene/Particles/Particles_K.h"
#include "TestLoading.h"
#include "Writer/Effects.h"
#include "Writer/World.h"
#include "Writer/Zone.h"

#include <gtest/gtest.h>

namespace {

// Each test writes records into File, loads them into Engine and looks up the results by name. The
// classes are registered first, since loading has to create objects from their names.
class StoredEffects : public testing::Test {
protected:
    StoredEffects()
    {
        gData.ClassMgr->RegisterClass<Material_K>("Material_K", "BaseObject_K");
        gData.ClassMgr->RegisterClass<Particles_K>("Particles_K", "Object_K");
        gData.ClassMgr->RegisterClass<ParticlesData_K>("ParticlesData_K", "ObjectData_K");
        gData.ClassMgr->RegisterClass<Flare_K>("Flare_K", "Object_K");
        gData.ClassMgr->RegisterClass<ObjectDatas_K>("FlareData_K", "ObjectData_K");
    }

    TestEngine      Engine;
    writer::BigFile File;
};

}  // namespace

TEST_F(StoredEffects, ParticlesKnowTheirMaterial)
{
    // The material is nothing but zeros, so the values found in it after Apply must come from the
    // animation.
    File.Add("Material_K", "SPARK").Data.AddBytes(std::vector<std::byte>(161));
    writer::AddMaterialAnim(File, "GLOW",
                            { .Material = "SPARK",
                              .Length   = 3,
                              .Pictures = { { 1, "NOT THERE" } },
                              .Rotation = { { 0, { 0.5f, 0, 0, 0 } } },
                              .Effect   = { { 0, { 1, 2, 3, 4 } } } });
    writer::Particles fountain;
    fountain.Planes.resize(1);
    fountain.Emitters = { { .MaterialAnim = "GLOW",
                            .MaxParticles = 65'000,
                            .Lifetime     = 2,
                            .Flags        = 0x401,
                            .From         = writer::Particles::Shape::Disc,
                            .Color        = { { 0, { 1, 0.5f, 0, 0 } } },
                            .Factors      = { { 0, { 1, 1, 1, 1 } }, { 1, { 3, 1, 1, 0 } } } } };
    writer::AddParticles(File, "FOUNTAIN", fountain);
    LoadBigFile(Engine, File);

    MaterialAnim_K& glow = *FindLoaded<MaterialAnim_K>("GLOW");
    EXPECT_FLOAT_EQ(glow.Length, 3);
    // A picture that names a missing texture leaves the reference empty and doesn't stop the
    // loading.
    EXPECT_FALSE(glow.TextureTrack[0].Texture);
    // Each track has one key, at time 0, whose value still holds at time 1. The effect's fourth
    // number, 4, ends up as the scalar.
    glow.Apply(1);
    EXPECT_FLOAT_EQ(glow.Material->Rotation, 0.5f);
    EXPECT_FLOAT_EQ(glow.Material->EffectScalar, 4);

    Particles_K&              effect  = *FindLoaded<Particles_K>("FOUNTAIN");
    const ParticleEmitterDef& emitter = effect.Emitters[0];
    // The emitter names only the animation; it gets its material by way of that.
    EXPECT_EQ(emitter.Material.Get(), FindLoaded<Material_K>("SPARK"));
    // The 65,000 asked for come back limited to 32,000.
    EXPECT_EQ(emitter.Values.MaxParticles, 32'000);
    EXPECT_TRUE(emitter.Values.Flags.HasAll({ EmitterFlag::Collides, EmitterFlag::Disc }));
    // Colours are written from 0 to 1 and kept from 0 to 255, so 0.5 becomes 127.5.
    EXPECT_FLOAT_EQ(emitter.Color.Evaluate(0.5f).y, 127.5f);
    // The first factor goes from 1 at time 0 to 3 at time 1, hence 2 halfway.
    EXPECT_FLOAT_EQ(emitter.HeightFactor.Evaluate(0.5f), 2);  // as the width
    EXPECT_FLOAT_EQ(emitter.GravityFactor.Evaluate(0.5f), 1);
    // The writer adds the data as a record of its own, under the effect's name with _DATA behind
    // it, and links the two.
    EXPECT_EQ(effect.Datas.Get(), FindLoaded<ParticlesData_K>("FOUNTAIN_DATA"));
}

TEST_F(StoredEffects, FogLiesAroundItsNode)
{
    writer::AddFog(File, "MIST", { .Color = { 0, 0, 1 }, .Position = { 0, -2, 0 }, .Height = 4 });
    writer::AddNodes(File, { .Name = "VALLEY", .Object = "MIST", .Position = { 0, 10, 0 } });
    LoadBigFile(Engine, File);

    Node_K& valley     = *FindLoaded<Node_K>("VALLEY");
    // The node's record names only its object, so the data is attached by hand. The transform is
    // brought up to date before the plane is computed, because the fog lies relative to the node.
    valley.ObjectDatas = FindLoaded<HFogData_K>("MIST_DATA");
    valley.InvalidateTransform();
    valley.UpdateTransform();
    EXPECT_TRUE(valley.ObjectDatas->IsFogEnabled());
    const Vec4f plane    = K_ComputeFogPlane({}, static_cast<HFogData_K*>(valley.ObjectDatas));
    const auto  heightAt = [&](float y) { return plane.Dot(Vec4f::FromVec3({ 7, y, 3 })) + plane.w; };
    // The node at 10 and the offset of -2 put the bottom at 8, and a height of 4 puts the top at
    // 12. The plane's value grows from 0 to 256 between them; x and z make no difference.
    EXPECT_NEAR(heightAt(8), 0, 1e-3f);
    EXPECT_NEAR(heightAt(12), 256, 1e-3f);
}

TEST_F(StoredEffects, VolumesFlaresAndTreesComeBack)
{
    writer::AddSectorVolume(File, "SECTOR", { .Width = 1, .Height = 2, .Radius = 3, .Angle = 4 });
    writer::AddFlare(File, "GLARE", { .Spots = { { .HalfSize = 0.25f, .Place = 1 } } });
    writer::Tree oak{ .Parts = { "SECTOR" }, .Levels = std::vector<writer::Tree::Level>(2) };
    oak.Levels[1][12] = std::byte{ 'O' };
    writer::AddTree(File, "OAK", oak);
    LoadBigFile(Engine, File);

    const Emiter_K& sector = *FindLoaded<Emiter_K>("SECTOR");
    // Each field has a decimal place of its own, 1 + 20 + 300 + 4000, so two swapped fields would
    // change the sum.
    EXPECT_FLOAT_EQ(sector.Width + sector.Height * 10 + sector.Radius * 100 + sector.Angle * 1000, 4321);
    EXPECT_FLOAT_EQ(FindLoaded<Flare_K>("GLARE")->Elements[0].HalfSize, 0.25f);
    const Tree_K& tree = *FindLoaded<Tree_K>("OAK");
    EXPECT_EQ(tree.Parts[0].Get(), FindLoaded<Emiter_K>("SECTOR"));
    // The byte set at offset 12 of the second level is the first letter of its name.
    EXPECT_EQ(tree.Branches[1].Name[0], 'O');
}

TEST_F(StoredEffects, RoomsOfAZoneLeadIntoEachOther)
{
    writer::Zone house;
    for (const float x : { 0.0f, 10.0f, 20.0f })
        house.Rooms.push_back({ .Corners = { { x, 5, 0 }, { x + 10, 5, 0 }, { x + 10, 5, 10 }, { x, 5, 10 } } });
    house.Rooms[1].IsSolid = true;
    writer::AddOccluder(File, "HOUSE", house);
    writer::AddCameraZone(File, "VIEWS",
                          { .Map = house, .Views = { { .Room = 2, .Side = 1, .Distance = 7 } }, .ViewsOfRooms = { {}, {}, { 0 } } });
    LoadBigFile(Engine, File);

    const Occluder_K& occluder = *FindLoaded<Occluder_K>("HOUSE");
    // Three rooms have 12 corners and 12 sides. Neighbours share two corners and one side at each
    // of the two joints, which leaves 8 and 10.
    EXPECT_EQ(occluder.Vertices.GetCount(), 8);
    EXPECT_EQ(occluder.Edges.GetCount(), 10);
    int cell = -1;
    ASSERT_TRUE(occluder.FindCell({ 15, 1, 5 }, cell));
    EXPECT_EQ(cell, 1);
    const SplineZone_K::Cell& middle = occluder.Cells[1];
    EXPECT_TRUE(middle.Flags & SplineZone_K::Solid);
    EXPECT_EQ(middle.EdgeCodes, 0b01'10'01'10);  // neighbours at its second and fourth sides
    // Links follow one another in the order of the sides: the second side, at x = 20, leads to
    // cell 2 and the fourth, at x = 10, to cell 0.
    EXPECT_EQ(occluder.Links[middle.FirstLink].Cell, 2);
    EXPECT_EQ(occluder.Links[middle.FirstLink + 1].Cell, 0);

    const CameraZone_K&     views = *FindLoaded<CameraZone_K>("VIEWS");
    CameraZone_K::Location  location;
    CameraZone_K::Placement camera;
    // This place lies in a room, but the list of views for room 0 is empty, so there is nothing to
    // locate. Room 2 has view 0, with its distance of 7.
    EXPECT_FALSE(views.Locate({ 5, 1, 5 }, location));
    ASSERT_TRUE(views.Locate({ 25, 1, 5 }, location));
    ASSERT_TRUE(views.ComputeCamera({ 25, 1, 5 }, { 25, 1, 5 }, location, camera));
    EXPECT_FLOAT_EQ(camera.Distance, 7);
}

TEST_F(StoredEffects, SoundsGoAroundWalls)
{
    // Two rooms side by side, each open to the corridor behind them.
    writer::Zone house;
    house.Rooms.push_back({ .Corners = { { 0, 5, 0 }, { 10, 5, 0 }, { 10, 5, 10 }, { 0, 5, 10 } } });
    house.Rooms.push_back({ .Corners = { { 11, 5, 0 }, { 21, 5, 0 }, { 21, 5, 10 }, { 11, 5, 10 } } });
    // The corridor's outline repeats the corners at x = 10 and 11, so that each room's end is a
    // side shared with it. It is solid, and so closed until it is opened.
    house.Rooms.push_back(
        { .Corners = { { 0, 5, 10 }, { 10, 5, 10 }, { 11, 5, 10 }, { 21, 5, 10 }, { 21, 5, 20 }, { 0, 5, 20 } }, .IsSolid = true });
    writer::AddOccluder(File, "HOUSE", house);
    LoadBigFile(Engine, File);

    Occluder_K& walls = *FindLoaded<Occluder_K>("HOUSE");
    // Without a way the factor is 1, as if nothing stood between the two places.
    EXPECT_FLOAT_EQ(walls.FindSoundPath({ 5, 1, 5 }, { 16, 1, 5 }), 1);  // no way known
    ColBox_K corridor;
    // Centre (10, 5, 15) with these half extents spans z from 9 to 21. The box also cuts into both
    // rooms, but they aren't solid, so the count is 1.
    corridor.Row0        = { 1, 0, 0, 10 };
    corridor.Row1        = { 0, 1, 0, 5 };
    corridor.Row2        = { 0, 0, 1, 15 };
    corridor.HalfExtents = { 12, 1, 6 };
    EXPECT_EQ(walls.OpenCellsInBox(corridor), 1);
    // The way bends at the middles of the two shared sides, (5, 10) and (16, 10): 5 + 11 + 5 = 21,
    // against 11 in a straight line.
    EXPECT_FLOAT_EQ(walls.FindSoundPath({ 5, 1, 5 }, { 16, 1, 5 }), 21 / 11.0f);
    EXPECT_FLOAT_EQ(walls.FindSoundPath({ 5, 1, 5 }, { 9, 1, 5 }), 1);
    // Resetting closes the corridor again, and with it the way.
    walls.ResetCells();
    EXPECT_FLOAT_EQ(walls.FindSoundPath({ 5, 1, 5 }, { 16, 1, 5 }), 1);
}
