/*
 * Breaks a jar and follows it through its states: whole, in flying pieces, with the pieces gone,
 * and whole again after Reset. The part SHOW_ stands for the whole jar and the HIDE_ parts for its
 * pieces, and the two are shown in turn.
 */
#include "Agents/Breakable_K.h"

#include "TestRing.h"

TEST(Breakable_K, FliesApartAndIsWholeAgainAfterAReset)
{
    TestRing scene;
    scene.Boxer.Bones.push_back({ "HIDE_01", "SOL", { 0.5f, 0.5f, 0 } });
    scene.Boxer.Bones.push_back({ "HIDE_02", "SOL", { -0.5f, 0.5f, 0 } });
    auto& jar = scene.AddBoxer<Breakable_K>(
        "JAR", { 0, 5, 0 }, "Breakable_K", { { TestRing::MakePart("SHOW_"), TestRing::MakePart("HIDE_"), TestRing::MakePart("HIDE_01") } });
    Skel_K&    skeleton = *jar.GetPlayAnim()->GetSkel();
    const auto isHidden = [&](const char* part) { return skeleton.IsPartHidden(K_NameCrc(part)); };
    const auto placeOf  = [&](const char* bone) { return skeleton.FindBone(K_NameCrc(bone))->GetWorldMatrix().GetTranslation(); };
    EXPECT_FALSE(isHidden("SHOW_"));
    EXPECT_TRUE(isHidden("HIDE_") && isHidden("HIDE_01"));

    jar.Break();
    scene.RunSeconds(0.25f);
    EXPECT_TRUE(isHidden("SHOW_"));
    EXPECT_FALSE(isHidden("HIDE_") || isHidden("HIDE_01"));
    // The pieces start at x = 0.5 and -0.5 and must fly outwards, each to its own side.
    EXPECT_GT(placeOf("HIDE_01").x, 0.7f);
    EXPECT_LT(placeOf("HIDE_02").x, -0.7f);
    EXPECT_TRUE(jar.GetNode()->Flags.Has(NodeFlag::InQueries)) << "or nobody sees them";
    // The broken jar leaves the collision cells but stays in queries; Reset files it again.
    EXPECT_FALSE(jar.GetNode()->CollisionCells.IsFiled());

    scene.RunSeconds(1.5f);
    EXPECT_TRUE(isHidden("HIDE_") && isHidden("HIDE_01")) << "the pieces have shrunk away";

    jar.Reset();
    EXPECT_FALSE(jar.IsBroken());
    EXPECT_TRUE(jar.GetNode()->CollisionCells.IsFiled());
    EXPECT_FALSE(isHidden("SHOW_"));
    EXPECT_FLOAT_EQ(placeOf("HIDE_01").x, 0.5f);

    BoneNode_K& large = *skeleton.FindBone(K_NameCrc("HIDE_01"));
    // The scale is changed after Reset, so the second Break must start from 2 and not from 1.
    large.Scale       = { 2, 2, 2 };
    skeleton.UpdateBoneMatrices();
    jar.Break();
    scene.RunSeconds(0.25f);
    EXPECT_NEAR(large.GetWorldScale(), 2, 1e-3f) << "a piece begins as large as it was";
}
