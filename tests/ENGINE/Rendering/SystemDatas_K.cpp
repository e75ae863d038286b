/*
 * Builds the engine's shared materials, textures, lights and libraries on top of test objects, and
 * checks how they are found, loaded and removed. The fixture registers the classes, points gData
 * at the managers and then registers the console commands. Libraries are read from bytes in
 * memory; the tests hand them over by command or directly and look entries up by K_NameCrc of
 * their names. The last test reads a stored text word by word and needs none of this.
 */
#include "Rendering/SystemDatas_K.h"

#include "Rendering/Mat4x4Buffer_K.h"
#include "Rendering/MaterialAnim_K.h"
#include "Rendering/MaterialManager_K.h"
#include "Rendering/MaterialObj_K.h"
#include "Resources/Txt_K.h"
#include "Scene/GameObj_K.h"
#include "Scene/Lights/LightData_K.h"
#include "Scene/Node_K.h"
#include "TestFont.h"

#include <gtest/gtest.h>

#include <memory>

namespace {

class SystemDatas : public testing::Test {
protected:
    SystemDatas()
    {
        Objects.RegisterClass<Material_K>("Material_K", "BaseObject_K");
        Objects.RegisterClass<MaterialAnim_K>("MaterialAnim_K", "Material_K");
        Objects.RegisterClass<Bitmap_K>("Bitmap_K", "Object_K");
        Objects.RegisterClass<LightData_K>("LightData_K", "ObjectData_K");
        Objects.RegisterClass<MaterialObj_K>("MaterialObj_K", "ResourceObject_K");
        gData.MaterialMgr = &Materials;
        Datas             = std::make_unique<SystemDatas_K>();
        gData.SystemDatas = Datas.get();
        SystemDatas_K::RegisterCommands();
        Objects.Console.TakeOutput();
    }
    ~SystemDatas() override
    {
        gData.SystemDatas = nullptr;
        gData.MaterialMgr = nullptr;
    }

    // Runs one line and gives back what it printed, with "!" in front if it failed. Earlier output
    // is dropped first, so a case sees nothing but its own.
    std::string OutputOf(std::string_view line)
    {
        Objects.Console.TakeOutput();
        const bool done = Objects.Console.ExecuteLine(line, LineEcho::Silent);
        return (done ? "" : "!") + Objects.Console.TakeOutput();
    }

    /// A stored library that lists these.
    template <class T>
    HandleTo<T> MakeLibrary(const char* className, const char* path, std::vector<Name_K> entries)
    {
        const HandleTo<T> library(Objects.NewResourceObject(K_NameCrc(className), K_NameCrc(path)));
        // The stored form is a count and then the names, so three entries become { 3, a, b, c }.
        // The cursor reads from this vector, which therefore has to live until Load is done.
        entries.insert(entries.begin(), static_cast<uint32_t>(entries.size()));
        ReadCursor_K cursor(std::as_bytes(std::span(entries)));
        library->Load(cursor);
        library->PostLoad1();
        return library;
    }

    // Members go in reverse order: Datas first, then the manager, and last the objects that both
    // may still refer to.
    TestObjects                    Objects;
    MaterialManager_K              Materials;
    std::unique_ptr<SystemDatas_K> Datas;
};

}  // namespace

TEST_F(SystemDatas, HasWhatEveryLevelNeeds)
{
    EXPECT_EQ(Datas->DefaultMaterial->Textures[Material_K::Diffuse].Get(), Datas->WhiteTexture.Get());
    EXPECT_EQ(Datas->WhiteTexture->GetPixels().size(), 8192u);
    EXPECT_EQ(Datas->WhiteTexture->GetPixels()[8191], std::byte{ 0xFF });
    EXPECT_EQ(Datas->BlackTexture->GetPixels()[0], std::byte{ 0 });
    EXPECT_EQ(Datas->BloomMaterial->GetType(), 12);
    EXPECT_EQ(Datas->SonarMaterial->GetType(), 15);
    EXPECT_EQ(Datas->StencilMaterial->GetType(), 16);
    EXPECT_EQ(Datas->SubDefaultLight->Ambient.x, 0.3f);
    EXPECT_EQ(Datas->FindMaterial(K_NameCrc("DefaultMaterialAnim")), Datas->DefaultMaterialAnim);

    const Material_K* const debug = Datas->GetTextureDebugMat();
    EXPECT_EQ(Datas->GetTextureDebugMat(), debug);
    EXPECT_TRUE(Datas->FindSysRtc(K_NameCrc("NOTHING")).IsNull());
    // The size counts at the first call; later calls with 99 or 1 give back the same picture,
    // still 16 wide.
    Bitmap_K* const picture = Datas->GetMemDraw(16);
    EXPECT_EQ(Datas->GetMemDraw(99), picture);
    EXPECT_EQ(picture->GetWidth(), 16);

    // The handle check must not take away what Datas itself holds.
    Objects.CheckHandles();
    EXPECT_TRUE(Datas->OverdrawMaterial.IsValid());
    EXPECT_EQ(Datas->GetMemDraw(1), picture);
}

TEST_F(SystemDatas, LoadsLibrariesByCommand)
{
    const HandleTo<Material_K>     leaf(Objects.NewResourceObject(K_NameCrc("Material_K"), K_NameCrc("LEAF")));
    const HandleTo<MaterialAnim_K> shadow(Objects.NewResourceObject(K_NameCrc("MaterialAnim_K"), K_NameCrc("SHADOW")));
    // The animation refers to LEAF, and loading the library sets ShadowMaterial to LEAF itself
    // rather than to the animation.
    shadow->Material = leaf.Get();
    MakeLibrary<MaterialObj_K>("MaterialObj_K", "DB:>LEVEL>WOOD.TBITMAP", { K_NameCrc("missing"), K_NameCrc("LEAF"), K_NameCrc("SHADOW") });
    const auto font = MakeTestFont(Objects, "DB:>BIG.TFONT");

    // The cases build on each other, so their order counts. A wrong number of parameters is
    // reported but the command still counts as done, while an unknown name makes it fail. A path
    // like level\wood becomes DB:>LEVEL>WOOD.TBITMAP. Loading a material library again is silent,
    // but loading a font again is reported.
    const struct {
        const char* Line;
        const char* Output;
    } cases[] = {
        { "LoadMaterialLib", "Invalid Parameter|" },
        { "LoadMaterialLib a b", "Invalid Parameter|" },
        { "LoadMaterialLib nothing", "!? Command LoadMaterialLib|" },
        { "LoadMaterialLib level\\wood", "" },
        { "LoadMaterialLib LEVEL\\WOOD", "" },
        { "LoadFOnt BIG", "" },
        { "LFO BIG", "LoadFont already done : DB:>BIG.TFONT|" },
        { "RemoveFOnt SMALL", "!RemoveFont not found : DB:>SMALL.TFONT|? Command RemoveFOnt|" },
        { "LoadObjectLib %n%s", "!? Command LoadObjectLib|" },
    };
    for (const auto& c : cases)
        EXPECT_EQ(OutputOf(c.Line), c.Output) << c.Line;

    // K_NameCrc ignores case, so "leaf" finds what was stored as "LEAF".
    EXPECT_EQ(Datas->FindMaterial(K_NameCrc("leaf")), leaf);
    EXPECT_EQ(Datas->ShadowMaterial, leaf);
    EXPECT_EQ(Datas->GetFontIndex(font->GetNameId()), 0);
    EXPECT_EQ(Datas->GetFont(0), font.Get());
    // An unknown font has index -1 and GetFont takes -1, so the result of a search can be passed
    // on unchecked.
    EXPECT_EQ(Datas->GetFont(-1), nullptr);
    EXPECT_EQ(Datas->GetFontIndex(K_NameCrc("x")), -1);

    EXPECT_TRUE(Datas->RemoveMaterial(K_NameCrc("LEAF")));
    EXPECT_FALSE(Datas->RemoveMaterial(K_NameCrc("LEAF")));
    EXPECT_TRUE(Datas->FindMaterial(K_NameCrc("leaf")).IsNull());
    // The library is removed without complaint although LEAF was removed before it. A semicolon
    // separates two commands in one line.
    EXPECT_EQ(OutputOf("RemoveMaterialLib LEVEL\\WOOD;RemoveFOnt BIG"), "");
    EXPECT_EQ(Datas->GetFont(0), nullptr);
}

TEST_F(SystemDatas, FindsObjectsInLoadedLibrariesFirst)
{
    Mat4x4Buffer_K matrices;
    gData.MatrixBuffer = &matrices;
    Objects.RegisterClass<Node_K>("Node_K", "Object_K");
    Objects.RegisterClass<GameObj_K>("GameObj_K", "Object_K");
    const HandleTo<Node_K> hero(Objects.NewResourceObject(K_NameCrc("Node_K"), K_NameCrc("HERO")));
    const HandleTo<Node_K> rope(Objects.NewResourceObject(K_NameCrc("Node_K"), K_NameCrc("ROPE")));
    // Both libraries list HERO but ROPE is in the world's alone, which lets the checks below tell
    // which library answered. The name "nobody" has no resource and does not stop the rest from
    // loading.
    const auto             world  = MakeLibrary<GameObj_K>("GameObj_K", "WORLDLIB", { K_NameCrc("HERO"), K_NameCrc("ROPE") });
    const auto             loaded = MakeLibrary<GameObj_K>("GameObj_K", "DB:>HERO.TGAMEOBJ", { K_NameCrc("nobody"), K_NameCrc("HERO") });
    EXPECT_EQ(hero->LightEnv, Datas->DefaultLight.Get());

    Datas->AddWorldLib(world);
    EXPECT_EQ(Datas->FindGameObjLib(K_NameCrc("HERO")), world);
    EXPECT_EQ(OutputOf("LoadObjectLib HERO"), "");
    EXPECT_EQ(OutputOf("LoadObjectLib HERO"), "LoadObjects already done : DB:>HERO.TGAMEOBJ|");
    // The loaded library now comes before the world's, though the world's was added first. ROPE is
    // still found because the search goes on to the world's library.
    EXPECT_EQ(Datas->FindGameObjLib(K_NameCrc("HERO")), loaded);
    EXPECT_EQ(Datas->FindGameObj(K_NameCrc("HERO")), hero);
    EXPECT_EQ(Datas->FindGameObj(K_NameCrc("ROPE")), rope);
    EXPECT_FALSE(Datas->FindGameObj(K_NameCrc("HERO"), GeometryType::Lod));
    // This takes HERO from the loaded library, so the same search falls back to the world's.
    EXPECT_TRUE(Datas->RemoveGameObj(K_NameCrc("HERO")));
    EXPECT_EQ(Datas->FindGameObjLib(K_NameCrc("HERO")), world);
    Datas->RemoveWorldLib(world);
    EXPECT_FALSE(Datas->FindGameObj(K_NameCrc("ROPE")));

    // Datas gives up its objects first, and the handle check then runs while the matrix buffer is
    // still set.
    Datas.reset();
    gData.SystemDatas = nullptr;
    Objects.CheckHandles();
    gData.MatrixBuffer = nullptr;
}

TEST(Txt, KeepsItsText)
{
    TestObjects  objects;
    Txt_K        text;
    // Four bytes of length, lowest first, and then five characters. The space at the end closes
    // "bc" and does not begin a third word.
    const char   stored[] = { 5, 0, 0, 0, 'a', ' ', 'b', 'c', ' ' };
    ReadCursor_K cursor(std::as_bytes(std::span(stored)));
    text.Load(cursor);
    std::string word;
    EXPECT_TRUE(text.Text.ReadWord(word) && text.Text.ReadWord(word));
    EXPECT_EQ(word, "bc");
    EXPECT_FALSE(text.Text.ReadWord(word));
}
