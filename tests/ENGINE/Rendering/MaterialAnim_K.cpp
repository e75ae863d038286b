/*
 * Checks an animation that plays key tracks into the material it points to. The fixture builds one
 * whose colour falls from 1 to 0 over two seconds, so the material's red tells the time reached: 1
 * - time / 2. The tests move it with Play, Advance, Stop and Restart, or set a time directly with
 * Apply.
 */
#include "Rendering/MaterialAnim_K.h"

#include "Rendering/MaterialManager_K.h"
#include "TestObjects.h"

#include <gtest/gtest.h>

#include <vector>

using enum MaterialAnimFlag;

namespace {

class MaterialAnimTest : public testing::Test {
protected:
    MaterialAnimTest()
    {
        gData.MaterialMgr = &Materials;
        Objects.RegisterClass<Bitmap_K>("Bitmap_K", "Object_K");
        Objects.RegisterClass<Material_K>("Material_K", "BaseObject_K");
        Objects.RegisterClass<MaterialAnim_K>("MaterialAnim_K", "Material_K");
        Anim = Objects.New<MaterialAnim_K>("MaterialAnim_K").Get();
        // Only the animation is made a root here; the material is reached through it.
        Objects.Roots.push_back(Anim->GetHandle());
        Anim->Material = Objects.New<Material_K>("Material_K").Get();

        // Grows darker for two seconds.
        Anim->Length = 2;
        for (const float time : { 0.0f, 2.0f }) {
            Vec3LinearKey key;
            key.Time  = time;
            key.Value = Vec3f{ 1, 1, 1 } * (1 - time / 2);
            Anim->ColorTrack.Add(key);
        }
    }
    // gData must not keep a pointer to Materials once the fixture is gone.
    ~MaterialAnimTest() override { gData.MaterialMgr = nullptr; }

    float GetRed() const { return Anim->Material->Color.x; }

    MaterialManager_K Materials;
    TestObjects       Objects;
    MaterialAnim_K*   Anim = nullptr;
};

}  // namespace

TEST_F(MaterialAnimTest, TellsWhatItsMaterialEverBecomes)
{
    Anim->Material->CollisionWord = 4;
    Anim->Material->Flags.Set(MaterialFlag::ClampU);
    WordKey clampsToo;
    clampsToo.Value = static_cast<uint32_t>(MaterialFlag::ClampV);
    Anim->FlagsBTrack.Add(clampsToo);
    // A flag counts as used if either the material has it now or a key of the track would set it.
    EXPECT_TRUE(Anim->UsesFlagsA(4) && Anim->UsesFlagsB(MaterialFlag::ClampU) && Anim->UsesFlagsB(MaterialFlag::ClampV));
    EXPECT_FALSE(Anim->UsesFlagsA(8) || Anim->UsesFlagsB(MaterialFlag::BorderU) || Anim->UsesFlagsC(~0u));

    Anim->Material->Rotation = 0;
    EXPECT_TRUE(Anim->IsUVIdentity());
    ScalarLinearKey turned;
    turned.Value = 1;
    Anim->UVRotationTrack.Add(turned);
    // The mere presence of the key decides, as nothing has been played yet.
    EXPECT_FALSE(Anim->IsUVIdentity());

    Anim->StripTracks();
    EXPECT_TRUE(Anim->IsUVIdentity());
    EXPECT_TRUE(Anim->UsesFlagsA(0x800) && Anim->UsesFlagsB(MaterialFlag::NotDrawn));
    const float red = GetRed();
    Anim->Play();
    Anim->Advance(1);
    // With the colour track gone, playing leaves the red as it was.
    EXPECT_EQ(GetRed(), red);
    EXPECT_TRUE(Anim->Material->Flags.Has(MaterialFlag::NotDrawn));
}

TEST_F(MaterialAnimTest, PlaysRoundAndRound)
{
    Anim->Play();
    Anim->Advance(0.5f);
    EXPECT_FLOAT_EQ(GetRed(), 0.75f);
    // Play on a running animation doesn't rewind it: 0.5 + 1.5 reaches 2, where red is 0. The
    // exact end is still the end and not yet the beginning of the next round.
    Anim->Play();  // goes on
    Anim->Advance(1.5f);
    EXPECT_FLOAT_EQ(GetRed(), 0);
    Anim->Advance(5);
    // 2 + 5 = 7 seconds, which is 1 second into a round of 2.
    EXPECT_FLOAT_EQ(GetRed(), 0.5f);
    Anim->Stop();
    Anim->Advance(0.5f);
    EXPECT_FLOAT_EQ(GetRed(), 0.5f);
}

TEST_F(MaterialAnimTest, StopsAtItsEnd)
{
    for (const bool once : { false, true }) {
        // Assigning the whole set also drops the flags left by the pass before.
        Anim->Flags = once ? FlagSet(StopsAtEnd, PlaysOnce) : FlagSet(StopsAtEnd);
        Anim->Play();
        Anim->Advance(9);
        EXPECT_TRUE(Anim->Flags.Has(Finished));
        // The time is held at the length instead of running on to 9.
        EXPECT_FLOAT_EQ(Anim->Time, 2);
        // After the end, Play starts it again unless PlaysOnce is set.
        EXPECT_EQ(Anim->Play().Has(Playing), !once);
        Anim->Restart();
        EXPECT_FALSE(Anim->Flags.Has({ Playing, Finished }));
        EXPECT_FLOAT_EQ(GetRed(), 1);
    }
}

TEST_F(MaterialAnimTest, WithoutALengthItStandsAtItsBeginning)
{
    Anim->Length = 0;
    Anim->Play();
    Anim->Advance(1);
    // A round of length 0 has no remainder to take, so the time has to stay at the first key.
    EXPECT_FLOAT_EQ(GetRed(), 1);
}

TEST_F(MaterialAnimTest, ItsOpacityDecidesWhetherTheMaterialIsSeenThrough)
{
    ScalarLinearKey key;
    key.Value = 0.5f;
    Anim->AlphaTrack.Add(key);
    Anim->Apply(0);
    // The opacity of 0.5 comes from the track, and Apply has to bring the material's blending flag
    // in line with it.
    EXPECT_TRUE(Anim->Material->Flags.Has(MaterialFlag::Blended));
}

TEST_F(MaterialAnimTest, CloneChangesAMaterialOfItsOwn)
{
    const HandleTo<MaterialAnim_K> clone = Anim->Clone();
    ASSERT_TRUE(clone);
    EXPECT_EQ(clone->GetNameId(), Anim->GetNameId());
    clone->Apply(2);
    EXPECT_FLOAT_EQ(clone->Material->Color.x, 0);
    // The original was never applied, so 0.5 is the red its material had from the beginning; a
    // shared material would show 0.
    EXPECT_FLOAT_EQ(GetRed(), 0.5f);
}

TEST_F(MaterialAnimTest, EmptyTracksTake73Bytes)
{
    const std::vector<std::byte> stored(73);
    ReadCursor_K                 cursor(stored);
    // The two colour keys of the fixture must be replaced, not added to, and exactly 73 bytes
    // read.
    Anim->Load(cursor);
    EXPECT_FALSE(cursor.Failed());
    EXPECT_EQ(cursor.Left(), 0u);
    EXPECT_TRUE(Anim->ColorTrack.IsEmpty());
}
