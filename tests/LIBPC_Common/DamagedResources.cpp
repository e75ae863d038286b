// Whatever a file says, the engine goes on: bigfiles with wrong words in them are loaded, played for a moment and
// forgotten.

#include "Kernel/ManipulatorManager_K.h"
#include "Resources/StreamManager_K.h"
#include "Scene/WorldManager_K.h"
#include "Scene/World_K.h"
#include "TestLoading.h"
#include "TestPcProgram.h"
#include "Writer/Bitmap.h"
#include "Writer/AnimFrame.h"
#include "Writer/Effects.h"
#include "Writer/Font.h"
#include "Writer/Graph.h"
#include "Writer/HField.h"
#include "Writer/Light.h"
#include "Writer/Lod.h"
#include "Writer/Material.h"
#include "Writer/MaterialAnim.h"
#include "Writer/Places.h"
#include "Writer/Rtc.h"
#include "Writer/Skin.h"
#include "Writer/Sound.h"
#include "Writer/Surface.h"
#include "Writer/Zone.h"

#include "Collision/CollisionHit_K.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstring>
#include <random>

namespace {

/// One word of a stored resource that says something else.
struct Damage {
    Name_K   Resource;
    bool     InLinks;
    size_t   Offset;
    uint32_t Word;
};

writer::Mesh MakeMesh(float size)
{
    writer::Mesh mesh;
    for (const Vec2f& corner : { Vec2f{ -1, -1 }, Vec2f{ -1, 1 }, Vec2f{ 1, 1 }, Vec2f{ 1, -1 } })
        mesh.Vertices.push_back({ .Position = { corner.x * size, 0, corner.y * size }, .Normal = { 0, 1, 0 }, .Uv = corner });
    mesh.Parts     = { { "PAINT", { 0, 1, 2, 0, 2, 3 } } };
    mesh.Spheres   = { { { 0, 1, 0, 1 }, 7, "BALL" } };
    mesh.Boxes     = { { { { -1, 0, -1 }, { 1, 1, 1 } }, 7, "BOX" } };
    mesh.Cylinders = { { { 0, 0, 0 }, { 0, 1, 0 }, 1, 7, "POST" } };
    return mesh;
}

void AddCharacter(writer::BigFile& file)
{
    writer::Skeleton skeleton;
    skeleton.Bones   = { { "SOL", "", {} }, { "HIPS", "SOL", { 0, 1, 0 } }, { "TETE", "HIPS", { 0, 2, 0 } } };
    skeleton.Spheres = { { "BODY", "HIPS", { 0, 1, 0, 0.5f } } };
    writer::Skin skin;
    skin.Parts = { { .Name = "COAT", .Material = "PAINT", .Vertices = {}, .Indices = { 0, 1, 2 } } };
    for (int i = 0; i < 3; ++i) {
        writer::SkinVertex vertex;
        vertex.Position = { static_cast<float>(i % 2), static_cast<float>(i), 0 };
        vertex.Normal   = { 0, 0, 1 };
        vertex.Bones    = { i, 0, 0, 0 };
        skin.Parts[0].Vertices.push_back(vertex);
    }
    writer::AddSkin(file, "BODY", skin, skeleton);
    writer::AddAnimation(file, "WALK", { .Bones = { { .Name = "HIPS", .Rotation = { { 0, {} }, { 1, Quat::SetAxisAngle(1, { 0, 1, 0 }) } } } } });
    writer::Lod hero;
    hero.Levels     = { "BODY" };
    hero.Room       = { { -1, 0, -1 }, { 1, 3, 1 } };
    hero.Skeleton   = "BODY_DATA";
    hero.Spheres    = { { "DURL", { 0, 1, 0, 0.5f } } };
    hero.Animations = { { 0, "WALK" } };
    writer::AddLod(file, "HERO_LOD", hero);
    writer::AddNodes(file, { .Name = "HERO", .Object = "HERO_LOD", .UserDefine = "SPEED 3" });
    writer::AddLibrary(file, "DB:>HERO.TGAMEOBJ", { "HERO" });
}

/// One of each.
writer::BigFile MakeFile()
{
    writer::BigFile file;
    writer::AddBitmap(file, "PICTURE", writer::Bitmap(8, 8));
    writer::Material paint;
    paint.Diffuse = "PICTURE";
    writer::AddMaterial(file, "PAINT", paint);
    writer::MaterialAnim blink{ .Material = "PAINT" };
    blink.Pictures = { { 0, "PICTURE" } };
    blink.Color    = { { 0, { 1, 1, 1, 1 } }, { 1, { 0, 0, 0, 1 } } };
    writer::AddMaterialAnim(file, "BLINK", blink);

    writer::AddMesh(file, "FLOOR", MakeMesh(8));
    writer::Lod crate;
    writer::AddMesh(file, "CRATE_0", MakeMesh(1));
    writer::AddMesh(file, "CRATE_1", MakeMesh(1));
    crate.Levels = { "CRATE_0", "CRATE_1" };
    crate.Room   = { { -1, 0, -1 }, { 1, 1, 1 } };
    writer::AddLod(file, "CRATE", crate);
    writer::Surface hill;
    hill.Columns  = hill.Rows = 2;
    hill.Place    = [](float column, float row) { return Vec3f{ column, column * row / 4, row }; };
    hill.Material = [](int, int) { return "BLINK"; };
    writer::AddSurface(file, "HILL", hill);
    AddCharacter(file);

    writer::AddLight(file, "SUN", {});
    writer::AddOmni(file, "BULB", {});
    writer::AddCamera(file, "EYE", { .Target = "TREE" });
    writer::AddCollisionVolume(file, "GATE", { .Boxes = { { { 0, 1, 0 }, { 1, 1, 1 } }, { { 2, 1, 0 }, { 1, 1, 1 } } } });
    writer::AddParticles(file, "SMOKE", { .Emitters = { { .MaterialAnim = "BLINK" } } });
    writer::AddFlare(file, "GLARE", { .Spots = { { .MaterialAnim = "BLINK" } } });
    writer::AddFog(file, "FOG", {});
    writer::AddSectorVolume(file, "SECTOR", {});
    writer::AddText(file, "DB:>STORY.TXT", "Once upon a time");
    writer::AddWarp(file, "SKY", { .Faces = { "BLINK", "BLINK" }, .Root = { .Name = "SKY_ROOT" } });
    const writer::Zone rooms{ .Rooms = { { .Corners = { { -8, 0, -8 }, { 0, 0, -8 }, { 0, 0, 8 }, { -8, 0, 8 } } },
                                         { .Corners = { { 0, 0, -8 }, { 8, 0, -8 }, { 8, 0, 8 }, { 0, 0, 8 } } } } };
    writer::AddOccluder(file, "WALLS", rooms);
    writer::AddCameraZone(file, "VIEWS", { .Map = rooms, .Views = { {} }, .ViewsOfRooms = { { 0 }, { 0 } } });

    writer::HField plain;
    plain.Columns = plain.Rows = 2;
    plain.Height  = [](float x, float) { return x / 8; };
    writer::AddHField(file, "PLAIN", plain);
    writer::AddSound(file, "BEEP", { .Samples = std::vector<float>(100) });
    writer::AddAnimFrame(file, "SWING", { .Node = "TREE", .Position = { { 0, {} }, { 1, { 0, 1, 0 } } }, .Messages = { { 0.5f, 33, "BEEP" } } });

    writer::AddFont(file, "DB:>SMALL.TFONT", { .Glyphs = { { "A", 0, 0, 0, 8, 8 } }, .Pages = { "PAINT" } });
    writer::AddMaterialLibrary(file, "DB:>HERO.TBITMAP", { "PAINT" });
    writer::AddGraph(file, "PATHS", { .Vertices = { { { 0, 0, 0 } }, { { 5, 0, 0 } }, { { 5, 0, 5 } } }, .Edges = { { 0, 1 }, { 1, 2 } } });

    writer::World yard;
    for (const char* object : { "FLOOR", "CRATE", "HILL", "SUN", "BULB", "GATE", "SMOKE", "GLARE", "FOG", "SECTOR" })
        yard.Nodes.push_back({ .Name = std::string("N_") + object, .Object = object, .Position = { static_cast<float>(yard.Nodes.size()) - 5, 0, 0 } });
    yard.Nodes[1].Sons = { { .Name = "TREE" }, { .Name = "N_EYE", .Object = "EYE", .Position = { 0, 3, -9 } } };
    yard.Room          = { { -8, 0, -8 }, { 8, 0, 8 } };
    yard.Warp          = "SKY";
    yard.HeightField   = "PLAIN";
    yard.Anims         = { "SWING" };
    yard.Graphs        = { "PATHS" };
    yard.CameraZones   = { "VIEWS" };
    yard.Occluders     = { "WALLS" };
    yard.SubLevels     = { { .Name = "CELLAR", .Id = 1, .Area = { { 0, 0 }, { 9, 0 }, { 9, 9 } }, .Links = { 1 } } };
    writer::AddWorld(file, "YARD", yard);
    writer::SubWorld cellar;
    cellar.Items = { { "YARD_ROOT", { .Name = "BARREL" } } };
    writer::AddSubWorld(file, "CELLAR", cellar);

    writer::Rtc scene;
    scene.Cast = { { .Name = "Tree", .MapName = "TREE" },
                   { .Name = "Barrel", .Node = "BARREL", .Parent = "Tree", .Position = { { 0, {} }, { 1, { 1, 1, 1 } } }, .Messages = { { 0, 100 } } } };
    writer::AddRtc(file, "SCENE", scene);
    return file;
}

void Apply(writer::BigFile& file, const Damage& damage)
{
    for (writer::Record& record : file.Records) {
        std::vector<std::byte>& bytes = (damage.InLinks ? record.Links : record.Data).Bytes;
        if (record.Name == damage.Resource && damage.Offset + sizeof damage.Word <= bytes.size())
            std::memcpy(bytes.data() + damage.Offset, &damage.Word, sizeof damage.Word);
    }
}

class DamagedResources : public testing::Test {
protected:
    DamagedResources() : Engine(Classes) {}

    /// What a game does with a file, in short. Then everything goes.
    void Try(const std::vector<Damage>& damages)
    {
        writer::BigFile file = MakeFile();
        for (const Damage& damage : damages)
            Apply(file, damage);
        LoadAnyBigFile(Engine, file.Build());

        Engine.Execute("SetGame YARD 1");
        Engine.Execute("LoadObjectLib HERO");
        Engine.Execute("AddGamePlayer YARD 1 HERO");
        Engine.Execute("ActivateGame YARD");
        Engine.RunFrames(3);
        if (World_K* const world = FindLoaded<World_K>("YARD")) {
            Segment cast;
            cast.Set({ -7, 0.5f, -5 }, { 7, 0.2f, 5 });
            cast.Radius = 0.3f;
            CollisionHit_K hit;
            world->QuerySphereCast(cast, hit, CollisionMask{ ~0u, 0 }, {});
        }
        Engine.Execute("RemoveGame YARD");
        if (World_K* const world = FindLoaded<World_K>("YARD"))  // there was no game
            gData.WorldMgr->RemoveWorld(*world, false);
        Engine.Execute("RemoveObjectLib HERO");
        Engine.Execute("CheckHandles");
        ASSERT_EQ(gData.ClassMgr->FindResource(K_NameCrc("YARD")), Handle_K());
    }

    PcProgram  Classes;
    TestEngine Engine;
};

TEST_F(DamagedResources, TheFileItselfIsSound)
{
    LoadBigFile(Engine, MakeFile());
    Try({});
}

TEST_F(DamagedResources, WhatOnceBrokeTheEngine)
{
    const Damage cases[] = {
        { K_NameCrc("TREE"), false, 0, K_NameCrc("TREE") },               // its own father
        { K_NameCrc("CRATE_DATA"), false, 24, K_NameCrc("CRATE_DATA") },  // its own first level
    };
    for (const Damage& damage : cases)
        Try({ damage });
}

TEST_F(DamagedResources, ObjectsWithTheDataOfOthers)
{
    constexpr size_t dataLink = 8;  // behind the name and the number of links, which is 0
    const writer::BigFile file = MakeFile();
    std::vector<Name_K> objects, datas;
    for (const writer::Record& record : file.Records) {
        Name_K data = 0;
        if (record.Links.GetSize() > 100)  // only objects have bounds
            std::memcpy(&data, record.Links.Bytes.data() + dataLink, sizeof data);
        if (data != 0) {
            objects.push_back(record.Name);
            datas.push_back(data);
        }
    }
    ASSERT_GT(objects.size(), 8u);
    for (const Name_K object : objects)
        for (const Name_K data : datas)
            Try({ { object, true, dataLink, data } });
}

/// One resource after the other gets its links: whoever quits meanwhile leaves some with and some without.
TEST_F(DamagedResources, ALoadMayEndBetweenTwoResources)
{
    writer::BigFile file = MakeFile();
    std::reverse(file.Records.begin(), file.Records.end());  // fathers behind their sons
    platform::MakeFolder("C:\\TEMP");
    ASSERT_TRUE(writer::SaveFile(platform::RealPath("C:\\TEMP\\TEST.DPC"), file.Build()));
    gData.ClassMgr->IsBigFileRead = true;
    gData.ClassMgr->BigFileRoot   = "C:\\TEMP\\";
    const auto step = [](float dt) {
        gData.StreamMgr->Update(dt);
        gData.ManipulatorMgr->UpdateGroupOf(UpdateGroup::Streaming, dt);
    };

    int  wanted = 0;
    bool isOver = false;
    for (; !isOver; ++wanted) {
        ASSERT_TRUE(Engine.Execute("OpenBF TEST"));
        while (!FindLoaded<World_K>("YARD")) {
            step(0);
            platform::SleepMilliseconds(0);
        }
        for (int taken = 0; taken < wanted; ++taken)
            step(1e-9f);  // time for one
        isOver = !gData.ClassMgr->IsBigFileOpened();
        gData.ClassMgr->CloseBigFile();
        ASSERT_EQ(FindLoaded<World_K>("YARD") != nullptr, isOver) << wanted;
    }
    EXPECT_GT(wanted, 100);
}

TEST_F(DamagedResources, WrongWordsAnywhere)
{
    constexpr int      files   = 500;
    constexpr uint32_t words[] = { 0, 1, 2, 0xFF, 0xFFFF, 0x7FFF, 0x10000, 0x7FFFFFFF, 0x80000000, 0xFFFFFFFE, 0xFFFFFFFF,
                                   0x7F800000, 0x7FC00000, 0x7F7FFFFF, 0xC2C80000 };  // the last ones are floats
    const writer::BigFile file = MakeFile();
    std::mt19937 random(1);
    const auto below = [&](size_t count) { return std::uniform_int_distribution<size_t>(0, count - 1)(random); };
    for (int i = 0; i < files; ++i) {
        std::vector<Damage> damages;
        for (size_t n = 1 + below(3); n > 0; --n) {
            const writer::Record& record  = file.Records[below(file.Records.size())];
            const bool            inLinks = below(6) == 0;
            const size_t          size    = (inLinks ? record.Links : record.Data).GetSize();
            const uint32_t        word    = below(4) == 0 ? file.Records[below(file.Records.size())].Name : words[below(std::size(words))];
            size_t offset = size == 0 ? 0 : below(size);
            if (below(2) == 0)
                offset &= ~size_t{ 3 };
            damages.push_back({ record.Name, inLinks, offset, word });
            std::fprintf(stderr, "{ 0x%08X, %s, %zu, 0x%X }, ", record.Name, inLinks ? "true" : "false", offset, word);
        }
        std::fprintf(stderr, "\n");  // the last line tells what to keep as a case
        Try(damages);
    }
}

} // namespace
