/*
 * Checks how a material decides whether it is seen through, how it is cloned and compared, and how
 * a bitmap loads its levels. Objects are made through the fixture, which registers their classes
 * first and keeps each one as a root. The tests then set fields directly and let SetTexture, Clone
 * or Load derive the rest.
 */
#include "Rendering/Material_K.h"

#include "TestObjects.h"

#include <gtest/gtest.h>

#include <cstring>
#include <span>

namespace {

class MaterialTest : public testing::Test {
protected:
    MaterialTest()
    {
        Objects.RegisterClass<Bitmap_K>("Bitmap_K", "Object_K");
        Objects.RegisterClass<Material_K>("Material_K", "BaseObject_K");
    }

    template <class T>
    T& Make(const char* className)
    {
        const HandleTo<T> handle = Objects.New<T>(className);
        // As a root the object outlives the local handle, so the returned reference stays valid
        // for the whole test.
        Objects.Roots.push_back(handle);
        return *handle.Get();
    }

    TestObjects Objects;
};

}  // namespace

TEST_F(MaterialTest, IsSeenThroughByOpacityBlendingOrTexture)
{
    struct Case {
        float                 Opacity;
        FlagSet<MaterialFlag> Flags;
        Transparency          Texture;
        FlagSet<MaterialFlag> Class;
    };
    // Any opacity below 1 means blended, even 0.999 with a masked texture, and so does additive
    // drawing without a texture. At full opacity the texture alone decides.
    const Case cases[] = {
        { 1, {}, Transparency::None, {} },
        { 1, {}, Transparency::Masked, MaterialFlag::Masked },
        { 1, {}, Transparency::Blended, MaterialFlag::Blended },
        { 0.999f, {}, Transparency::Masked, MaterialFlag::Blended },
        { 1, MaterialFlag::Additive, Transparency::None, MaterialFlag::Blended },
    };
    Material_K& material = Make<Material_K>("Material_K");
    Bitmap_K&   bitmap   = Make<Bitmap_K>("Bitmap_K");
    for (const Case& c : cases) {
        material.Color.w = c.Opacity;
        // Set anew for each case, since SetTexture adds the class to these flags and the result of
        // the last case would remain.
        material.Flags   = c.Flags;
        bitmap.Kind      = c.Texture;
        // The class is worked out here, so opacity, flags and the bitmap's kind have to be set
        // before.
        material.SetTexture(Material_K::Diffuse, &bitmap);
        EXPECT_EQ(material.Flags & FlagSet<MaterialFlag>(MaterialFlag::Blended, MaterialFlag::Masked), c.Class);
        // Setting the same texture slot again leaves the one bit as it is.
        EXPECT_EQ(material.TextureBits, 1);
    }
}

TEST_F(MaterialTest, CloneIsAMaterialOfItsOwn)
{
    Material_K& material             = Make<Material_K>("Material_K");
    material.Rotation                = 0;
    material.Scale                   = { 2, 3 };
    material.TextureBits             = 0x10;
    const HandleTo<Material_K> clone = material.Clone();
    ASSERT_TRUE(clone);
    EXPECT_TRUE(material.IsSame(*clone.Get()));
    EXPECT_FLOAT_EQ(clone->TextureMatrix[0].x, 2);
    // Scaling by 3 about the centre 0.5 gives an offset of 0.5 - 3 * 0.5 = -1.
    EXPECT_FLOAT_EQ(clone->TextureMatrix[2].y, -1);  // scaled about the centre
    clone->Color.x = 1;
    // Changing the clone's colour must not reach the first material, or the two would still be the
    // same.
    EXPECT_FALSE(material.IsSame(*clone.Get()));
}

TEST_F(MaterialTest, BitmapLoadsItsLevelsAndRefusesDamage)
{
    std::vector<std::byte> stored(20 + 2 * 2 * 4 + 128);  // levels begin at multiples of 128 bytes
    const uint32_t         size[] = { 2, 2, 0 };
    std::memcpy(stored.data(), size, sizeof size);
    stored[12] = stored[13] = std::byte{ 12 };
    stored[16]              = std::byte{ 1 };
    stored[20]              = std::byte{ 77 };
    // The second level starts 128 bytes after the header of 20, though the first fills only 16 of
    // them.
    stored[20 + 128]        = std::byte{ 88 };

    Bitmap_K&    bitmap = Make<Bitmap_K>("Bitmap_K");
    ReadCursor_K whole(stored);
    bitmap.Load(whole);
    EXPECT_EQ(bitmap.GetLevel(0).size(), 16u);
    EXPECT_EQ(bitmap.GetLevel(0)[0], std::byte{ 77 });
    EXPECT_EQ(bitmap.GetLevel(1)[0], std::byte{ 88 });

    Objects.Console.TakeOutput();
    // 100 of the 164 bytes: the header is whole, but the levels are cut short.
    ReadCursor_K cut(std::span<const std::byte>(stored).first(100));
    bitmap.Load(cut);
    // The bitmap was loaded before, so a refused load also gives up the old contents.
    EXPECT_EQ(bitmap.GetWidth(), 0);
    EXPECT_NE(Objects.Console.TakeOutput(), "");
}
