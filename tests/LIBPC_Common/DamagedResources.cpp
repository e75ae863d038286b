// Whatever a file says, the engine goes on: bigfiles with wrong words in them are loaded, played for a moment and
// forgotten.

#include "Kernel/ManipulatorManager_K.h"
#include "Resources/StreamManager_K.h"
#include "Scene/Node_K.h"
#include "Scene/WorldManager_K.h"
#include "Scene/World_K.h"
#include "TestLoading.h"
#include "TestPcProgram.h"
#include "Writer/AnimFrame.h"
#include "Writer/Bitmap.h"
#include "Writer/Effects.h"
#include "Writer/Font.h"
#include "Writer/Graph.h"
#include "Writer/HField.h"
#include "Writer/Light.h"
#include "Writer/Lod.h"
#include "Writer/Material.h"
#include "Writer/MaterialAnim.h"
#include "Writer/Places.h"
#include "Writer/RotShape.h"
#include "Writer/Rtc.h"
#include "Writer/Skin.h"
#include "Writer/Sound.h"
#include "Writer/Surface.h"
#include "Writer/Zone.h"

#include "Collision/CollisionHit_K.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <bit>
#include <cstring>
#include <random>

namespace {

/// One word of a stored resource that says something else.
struct Damage {
    // If several records have this name, Apply changes each of them.
    Name_K   Resource;
    // Chooses between the two blocks of a record: its links or its data.
    bool     InLinks;
    // Counted in bytes from the start of that block, not necessarily a multiple of 4.
    size_t   Offset;
    uint32_t Word;
};

// A flat square with sides of 2 * size, made of two triangles. The collision shapes keep their
// measures whatever the size.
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

// The parts find each other by name: the library lists the node HERO, its object is HERO_LOD, and
// that names BODY, BODY_DATA and WALK. PAINT has to come from the caller.
void AddCharacter(writer::BigFile& file)
{
    writer::Skeleton skeleton;
    skeleton.Bones   = { { "SOL", "", {} }, { "HIPS", "SOL", { 0, 1, 0 } }, { "TETE", "HIPS", { 0, 2, 0 } } };
    skeleton.Spheres = { { "BODY", "HIPS", { 0, 1, 0, 0.5f } } };
    writer::Skin skin;
    skin.Parts = { { .Name = "COAT", .Material = "PAINT", .Vertices = {}, .Indices = { 0, 1, 2 } } };
    // Each vertex hangs on another bone, so the one triangle needs all three bones of the
    // skeleton.
    for (int i = 0; i < 3; ++i) {
        writer::SkinVertex vertex;
        vertex.Position = { static_cast<float>(i % 2), static_cast<float>(i), 0 };
        vertex.Normal   = { 0, 0, 1 };
        vertex.Bones    = { i, 0, 0, 0 };
        skin.Parts[0].Vertices.push_back(vertex);
    }
    writer::AddSkin(file, "BODY", skin, skeleton);
    writer::AddAnimation(file, "WALK",
                         { .Bones = { { .Name = "HIPS", .Rotation = { { 0, {} }, { 1, Quat::SetAxisAngle(1, { 0, 1, 0 }) } } } } });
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
    // Random tests draw records and offsets from this file with a fixed seed. Adding a resource or
    // changing its size therefore changes which damage they try.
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
    writer::AddShadowMesh(file, "CRATE_SHADOW", MakeMesh(1));
    crate.Levels = { "CRATE_0", "CRATE_1" };
    crate.Shadow = "CRATE_SHADOW";
    crate.Room   = { { -1, 0, -1 }, { 1, 1, 1 } };
    writer::AddLod(file, "CRATE", crate);
    writer::Surface hill;
    hill.Columns = hill.Rows = 2;
    // The height column * row / 4 is not flat, so the four corners of a cell do not lie in one
    // plane.
    hill.Place               = [](float column, float row) { return Vec3f{ column, column * row / 4, row }; };
    // Names the animation instead of a material, so the way to PAINT leads through BLINK.
    hill.Material            = [](int, int) { return "BLINK"; };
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
    writer::AddRotShape(file, "LEAVES", { .Shapes = { { .Place = { 0, 1, 0 }, .Material = "BLINK", .Spot = 1 } } });
    writer::AddTree(file, "OAK", { .Parts = { "PAINT" }, .Levels = { {} } });
    writer::AddSpline(file, "RAIL", { { 0, 0, 0 }, { 1, 0, 1 }, { 2, 0, 0 } });
    writer::AddText(file, "DB:>STORY.TXT", "Once upon a time");
    writer::AddWarp(file, "SKY", { .Faces = { "BLINK", "BLINK" }, .Root = { .Name = "SKY_ROOT" } });
    // Two halves of the yard that share the side at x = 0. The occluder and the camera zone both
    // use this map; the zone needs a list of views for each of the two rooms.
    const writer::Zone rooms{ .Rooms = { { .Corners = { { -8, 0, -8 }, { 0, 0, -8 }, { 0, 0, 8 }, { -8, 0, 8 } } },
                                         { .Corners = { { 0, 0, -8 }, { 8, 0, -8 }, { 8, 0, 8 }, { 0, 0, 8 } } } } };
    writer::AddOccluder(file, "WALLS", rooms);
    writer::AddCameraZone(file, "VIEWS", { .Map = rooms, .Views = { {} }, .ViewsOfRooms = { { 0 }, { 0 } } });

    writer::HField plain;
    plain.Columns = plain.Rows = 2;
    plain.Height               = [](float x, float) { return x / 8; };
    writer::AddHField(file, "PLAIN", plain);
    writer::AddSound(file, "BEEP", { .Samples = std::vector<float>(100) });
    writer::AddAnimFrame(file, "SWING",
                         { .Node = "TREE", .Position = { { 0, {} }, { 1, { 0, 1, 0 } } }, .Messages = { { 0.5f, 33, "BEEP" } } });

    writer::AddFont(file, "DB:>SMALL.TFONT", { .Glyphs = { { "A", 0, 0, 0, 8, 8 } }, .Pages = { "PAINT" } });
    writer::AddMaterialLibrary(file, "DB:>HERO.TBITMAP", { "PAINT" });
    writer::AddGraph(file, "PATHS", { .Vertices = { { { 0, 0, 0 } }, { { 5, 0, 0 } }, { { 5, 0, 5 } } }, .Edges = { { 0, 1 }, { 1, 2 } } });

    writer::World yard;
    // Nodes stand in a row along x, one apart: FLOOR at 0 - 5 = -5 and RAIL, the thirteenth, at 12
    // - 5 = 7, which keeps them inside the room from -8 to 8.
    for (const char* object :
         { "FLOOR", "CRATE", "HILL", "SUN", "BULB", "GATE", "SMOKE", "GLARE", "FOG", "SECTOR", "LEAVES", "OAK", "RAIL" })
        yard.Nodes.push_back(
            { .Name = std::string("N_") + object, .Object = object, .Position = { static_cast<float>(yard.Nodes.size()) - 5, 0, 0 } });
    // Nodes[1] is N_CRATE because CRATE is second in the list above. Its son TREE is the node that
    // EYE looks at, SWING moves and the scene casts, so those names lead nowhere without it.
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
    // BARREL comes into the yard with this part of the world, below its root. The scene names it
    // too and finds it only once CELLAR is loaded.
    cellar.Items = { { "YARD_ROOT", { .Name = "BARREL" } } };
    writer::AddSubWorld(file, "CELLAR", cellar);

    writer::Rtc scene;
    scene.Cast = {
        { .Name = "Tree", .MapName = "TREE" },
        { .Name = "Barrel", .Node = "BARREL", .Parent = "Tree", .Position = { { 0, {} }, { 1, { 1, 1, 1 } } }, .Messages = { { 0, 100 } } }
    };
    writer::AddRtc(file, "DB:>SCENE_RTC.TRTC", scene);
    return file;
}

void Apply(writer::BigFile& file, const Damage& damage)
{
    for (writer::Record& record : file.Records) {
        std::vector<std::byte>& bytes = (damage.InLinks ? record.Links : record.Data).Bytes;
        // A word that would stick out of the block is dropped, so a record keeps its size. The
        // copy goes byte by byte because the offset may be odd.
        if (record.Name == damage.Resource && damage.Offset + sizeof damage.Word <= bytes.size())
            std::memcpy(bytes.data() + damage.Offset, &damage.Word, sizeof damage.Word);
    }
}

class DamagedResources : public testing::Test {
protected:
    DamagedResources() : Engine(Classes) {}

    void Try(const std::vector<Damage>& damages)
    {
        // Built anew for each try, so that the damage of one does not add to the next.
        writer::BigFile file = MakeFile();
        for (const Damage& damage : damages)
            Apply(file, damage);
        LoadAnyBigFile(Engine, file.Build());
        Play();
    }

    /// What a game does with a file, in short. Then everything goes.
    void Play()
    {
        // None of the commands is checked: with a damaged file the world, the hero or the scene
        // may be absent, and the commands must cope with that. What counts is getting through and
        // leaving nothing behind.
        Engine.Execute("SetGame YARD 1");
        Engine.Execute("LoadObjectLib HERO");
        Engine.Execute("AddGamePlayer YARD 1 HERO");
        Engine.Execute("ActivateGame YARD");
        Engine.Execute("LoadSubLevel YARD CELLAR 1");
        Engine.RunFrames(3);
        // Comes after LoadSubLevel because the cast includes BARREL.
        Engine.Execute("SetRTC YARD 1;LoadRTC YARD 1 SCENE;PlayRTC YARD 1");
        Engine.RunFrames(3);
        if (World_K* const world = FindLoaded<World_K>("YARD")) {
            Segment cast;
            // The cast runs slantwise across the yard, close to the ground, with each bit of the
            // first mask set, so that it meets as many collision shapes as possible. The hit
            // itself does not matter.
            cast.Set({ -7, 0.5f, -5 }, { 7, 0.2f, 5 });
            cast.Radius = 0.3f;
            CollisionHit_K hit;
            world->QuerySphereCast(cast, hit, CollisionMask{ ~0u, 0 }, {});
        }
        Engine.Execute("RemoveGame YARD");
        // Without a game RemoveGame leaves the world alone, and the check at the end would still
        // find it. So it is removed by hand.
        if (World_K* const world = FindLoaded<World_K>("YARD"))  // there was no game
            gData.WorldMgr->RemoveWorld(*world, false);
        Engine.Execute("RemoveObjectLib HERO");
        Engine.Execute("CheckHandles");
        // An empty handle means that the yard is gone and the next try starts from nothing. A
        // failure here leaves Play but not its caller, so the loops of the tests go on.
        ASSERT_EQ(gData.ClassMgr->FindResource(K_NameCrc("YARD")), Handle_K());
    }

    // The count must be at least 1: with 0, count - 1 would wrap round to the largest size_t.
    size_t   Below(size_t count) { return std::uniform_int_distribution<size_t>(0, count - 1)(Random); }
    uint32_t PickWord()
    {
        // Limits of bytes, 16-bit and 32-bit words, where counts and offsets overflow or change
        // sign. The floats are infinity, not a number, the largest finite value and -100.
        constexpr uint32_t words[] = {
            0,          1,          2,          0xFF,       0xFFFF,     0x7FFF,     0x10000,   0x7FFFFFFF,
            0x80000000, 0xFFFFFFFE, 0xFFFFFFFF, 0x7F800000, 0x7FC00000, 0x7F7FFFFF, 0xC2C80000
        };  // the last ones are floats
        return words[Below(std::size(words))];
    }

    // Must stay before Engine, which gets it in its constructor: members are built in this order
    // and destroyed in the reverse one.
    PcProgram    Classes;
    TestEngine   Engine;
    // A fixed seed makes each test draw the same series in each run, so a failure can be repeated.
    std::mt19937 Random{ 1 };
};

// Goes through the same steps as the other tests without any damage. If this fails, their failures
// say nothing about wrong words.
TEST_F(DamagedResources, TheFileItselfIsSound)
{
    LoadBigFile(Engine, MakeFile());
    Try({});
}

TEST_F(DamagedResources, WhatOnceBrokeTheEngine)
{
    // Offsets are those at which the writers put the words. When a layout changes, the cases hit
    // something else and have to be adapted.
    const Damage cases[] = {
        { K_NameCrc("TREE"), false, 0, K_NameCrc("TREE") },               // its own father
        { K_NameCrc("CRATE_DATA"), false, 24, K_NameCrc("CRATE_DATA") },  // its own first level
    };
    for (const Damage& damage : cases)
        Try({ damage });
    // Both words go into one try, since it takes the two together, 4000 * 4000 = 16 million, to
    // make the grid too large.
    Try({ { K_NameCrc("YARD"), false, 32, 4000 }, { K_NameCrc("YARD"), false, 36, 4000 } });  // a grid larger than the heap
}

TEST_F(DamagedResources, ObjectsWithTheDataOfOthers)
{
    constexpr size_t      dataLink = 8;  // behind the name and the number of links, which is 0
    const writer::BigFile file     = MakeFile();
    std::vector<Name_K>   objects, datas;
    for (const writer::Record& record : file.Records) {
        Name_K data = 0;
        if (record.Links.GetSize() > 100)  // only objects have bounds
            std::memcpy(&data, record.Links.Bytes.data() + dataLink, sizeof data);
        if (data != 0) {
            objects.push_back(record.Name);
            datas.push_back(data);
        }
    }
    // Keeps the loops below from passing with little or nothing to do, should the layout of the
    // links change.
    ASSERT_GT(objects.size(), 8u);
    // Pairs each object with each data found, its own included; nine objects would already make 81
    // tries.
    for (const Name_K object : objects)
        for (const Name_K data : datas)
            Try({ { object, true, dataLink, data } });
}

/// One resource after the other gets its links: whoever quits meanwhile leaves some with and some without.
TEST_F(DamagedResources, ALoadMayEndBetweenTwoResources)
{
    writer::BigFile file = MakeFile();
    // A father read before its sons would have to wait for them; reversed, the file brings the
    // sons first.
    std::reverse(file.Records.begin(), file.Records.end());  // fathers behind their sons
    platform::MakeFolder("C:\\TEMP");
    ASSERT_TRUE(writer::SaveFile(platform::RealPath("C:\\TEMP\\TEST.DPC"), file.Build()));
    gData.ClassMgr->IsBigFileRead = true;
    gData.ClassMgr->BigFileRoot   = "C:\\TEMP\\";
    // Moves only the streaming on, without the rest of a frame, so that the test decides how far
    // loading gets between two steps.
    const auto step               = [](float dt) {
        gData.StreamMgr->Update(dt);
        gData.ManipulatorMgr->UpdateGroupOf(UpdateGroup::Streaming, dt);
    };

    int  wanted = 0;
    bool isOver = false;
    // Each round opens the file again and goes one step further than the round before, until
    // loading ends by itself within the steps. So the load is broken off once at each point in
    // between.
    for (; !isOver; ++wanted) {
        ASSERT_TRUE(Engine.Execute("OpenBF TEST"));
        while (!FindLoaded<World_K>("YARD")) {
            // Waits with no time to spend, so that the counted steps below begin soon after the
            // yard has appeared.
            step(0);
            platform::SleepMilliseconds(0);
        }
        for (int taken = 0; taken < wanted; ++taken)
            step(1e-9f);  // time for one
        isOver = !gData.ClassMgr->IsBigFileOpened();
        gData.ClassMgr->CloseBigFile();
        // A load that was broken off has to take the yard along; one that had ended must leave it
        // there.
        ASSERT_EQ(FindLoaded<World_K>("YARD") != nullptr, isOver) << wanted;
    }
    // Shows that there were really many points at which to break off, not one large step.
    EXPECT_GT(wanted, 100);
}

TEST_F(DamagedResources, WrongWordsAnywhere)
{
    constexpr int         files = 500;
    const writer::BigFile file  = MakeFile();
    for (int i = 0; i < files; ++i) {
        std::vector<Damage> damages;
        // One to three words are changed together, as some faults need more than one.
        for (size_t n = 1 + Below(3); n > 0; --n) {
            // This file stays whole and serves for names and sizes. Try builds an equal one and
            // damages that.
            const writer::Record& record  = file.Records[Below(file.Records.size())];
            const bool            inLinks = Below(6) == 0;
            const size_t          size    = (inLinks ? record.Links : record.Data).GetSize();
            // One word in four is the name of a record, so that a link leads to something that
            // exists but may be of the wrong kind. The others come from the list of limits.
            const uint32_t        word    = Below(4) == 0 ? file.Records[Below(file.Records.size())].Name : PickWord();
            size_t                offset  = size == 0 ? 0 : Below(size);
            // Half of the offsets are rounded down to a multiple of 4, such as 13 to 12, to hit
            // whole words more often. The others also hit the middle of words.
            if (Below(2) == 0)
                offset &= ~size_t{ 3 };
            damages.push_back({ record.Name, inLinks, offset, word });
            // Written in the form of a Damage and before the try, so it is there even if the try
            // ends the program.
            std::fprintf(stderr, "{ 0x%08X, %s, %zu, 0x%X }, ", record.Name, inLinks ? "true" : "false", offset, word);
        }
        std::fprintf(stderr, "\n");  // the last line tells what to keep as a case
        Try(damages);
    }
}

/// Headers, tables and packed data, which lie around the resources.
TEST_F(DamagedResources, WrongWordsInTheFileItself)
{
    constexpr size_t sector = 2048, afterVersion = 256;
    writer::BigFile  file               = MakeFile();
    // Brings packed data and a list of companions into the file, so that the wrong words can hit
    // these as well.
    file.Packed                         = true;
    file.ChunkSize                      = 3000;
    file.Companions[K_NameCrc("PAINT")] = { K_NameCrc("PICTURE"), K_NameCrc("BLINK") };

    for (const BigFileForm form : { BigFileForm::Chunks, BigFileForm::Indexed }) {
        const std::vector<std::byte> sound = form == BigFileForm::Indexed ? file.BuildIndexed() : file.Build();
        for (int i = 0; i < (form == BigFileForm::Indexed ? 100 : 300); ++i) {
            std::vector<std::byte> bytes    = sound;
            // Four kinds of places: words at 256 to 380, words of the second sector, the first six
            // words of some sector, or any byte. All four are drawn in each round although one is
            // used, so a change here shifts the whole random series. The file must have at least
            // two full sectors, or a word could land behind its end.
            const size_t           places[] = { afterVersion + 4 * Below(32), sector + 4 * Below(sector / 4),
                                                sector * Below(bytes.size() / sector) + 4 * Below(6), Below(bytes.size() - 4) };
            const size_t           offset   = places[Below(std::size(places))];
            // Half of the words are numbers below 4 * 2048 = 8192, which can pass for a real
            // offset or size and get further than the limits do.
            const uint32_t         word     = Below(2) == 0 ? PickWord() : static_cast<uint32_t>(Below(4 * sector));
            std::memcpy(bytes.data() + offset, &word, sizeof word);
            if (Below(10) == 0)
                bytes.resize(Below(bytes.size()));
            std::fprintf(stderr, "0x%X at %zu of %zu bytes\n", word, offset, bytes.size());
            LoadAnyBigFile(Engine, bytes, form);
            Play();
        }
    }
}

// ---- Files that are too much of a good thing -------------------------------------------------------

TEST_F(DamagedResources, AChainOfLinksMayBeOfAnyLength)
{
    // Each text links to the next, and the library names just the first. A walk that calls itself
    // for each link would be 300,000 calls deep and run out of stack.
    constexpr Name_K last = 300'000;
    writer::BigFile  file;
    for (Name_K name = 1; name <= last; ++name)
        file.Add("Txt_K", name, std::array{ name + 1 }).Data.AddText("");
    file.Add("MaterialObj_K", K_NameCrc("DB:>CHAIN.TBITMAP"), std::array{ Name_K{ 1 } }).Data.Add(0u);
    LoadBigFile(Engine, file);

    Engine.Execute("LoadMaterialLib CHAIN;CheckHandles");
    // Finding the last one after CheckHandles shows that both loading and the check for what is
    // still in use followed the chain to its end.
    EXPECT_TRUE(gData.ClassMgr->FindResource(last).IsValid());
}

TEST_F(DamagedResources, TreesAreCutWhereTheyGoTooDeepOrInARing)
{
    writer::Node tree{ .Name = "LEAF" };
    // Built from the inside out, so LEVEL1 ends up on top and LEAF at the bottom. With LEAF that
    // makes MaxDepth + 10 nodes in one line; the lowest ten are cut.
    for (int level = Node_K::MaxDepth + 9; level > 0; --level)
        tree = { .Name = "LEVEL" + std::to_string(level), .Sons = { std::move(tree) } };
    writer::BigFile file = MakeFile();
    writer::AddNodes(file, tree);
    // HEAD is to hang below TAIL, which is its own son. The link that would close the ring is
    // refused, and HEAD stays without a father.
    writer::AddSubWorld(file, "RING", { .Items = { { "TAIL", { .Name = "HEAD", .Sons = { { .Name = "TAIL" } } } } } });
    LoadAnyBigFile(Engine, file.Build());
    EXPECT_EQ(FindLoaded<Node_K>("LEVEL1")->CountNodes(false), Node_K::MaxDepth);

    Engine.Execute("SetGame YARD 1;LoadSubLevel YARD RING 1");
    EXPECT_TRUE(Engine.Printed("can't hang below itself"));
    EXPECT_EQ(FindLoaded<Node_K>("HEAD")->Father, nullptr);
}

TEST_F(DamagedResources, WhatTheHeapCannotHoldIsLeftOut)
{
    // Two bytes in the file for each emitter, and a hundred times as many in memory.
    constexpr uint32_t emitters = 4'000'000;
    writer::BigFile    file     = MakeFile();
    writer::Block&     crowd    = file.Add("ParticlesData_K", "CROWD").Data;
    crowd.AddBytes(std::array<std::byte, 44>{}).Add(emitters).AddBytes(std::vector<std::byte>(2 * emitters)).Add(0u);
    // Has to be the last Txt_K in the file, because the search below takes the last place where
    // that class name occurs and goes back 16 bytes to the start of the header.
    file.Add("Txt_K", "TALL_STORY").Data.AddText("");
    std::vector<std::byte> bytes = file.Build();

    // The last record says that it is larger than the heap when it is unpacked.
    const auto     header          = std::ranges::find_end(bytes, std::bit_cast<std::array<std::byte, 4>>(K_NameCrc("Txt_K"))).begin() - 16;
    // Replaces two neighbouring words of the header: a size of 1 GiB unpacked and 1 byte packed.
    const uint32_t sizeAndPacked[] = { 1u << 30, 1 };
    std::memcpy(&header[8], sizeAndPacked, sizeof sizeAndPacked);

    LoadAnyBigFile(Engine, bytes);
    EXPECT_FALSE(FindLoaded<BaseObject_K>("CROWD"));
    EXPECT_FALSE(FindLoaded<BaseObject_K>("TALL_STORY"));
    EXPECT_TRUE(Engine.Printed("not enough memory"));
    // Leaving out the two resources must not cost the others: the yard is loaded all the same.
    EXPECT_TRUE(FindLoaded<World_K>("YARD"));
}

}  // namespace
