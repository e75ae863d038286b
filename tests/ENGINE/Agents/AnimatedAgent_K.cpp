#include "TestRing.h"

TEST(AnimatedAgent_K, PlaysItsAnimationsByName)
{
    TestRing scene;
    AnimatedAgent_K& boxer = scene.AddBoxer("BOXER", {});
    ASSERT_TRUE(boxer.GetPlayAnim());
    const auto plays = [&] { return boxer.GetPlayAnim()->GetLayer(0).Anim.Get(); };
    EXPECT_EQ(plays(), boxer.GetAnim(0).Get());
    ASSERT_TRUE(plays());

    EXPECT_FALSE(boxer.PlayAnim(K_NameCrc("DANCE")));
    EXPECT_TRUE(boxer.PlayAnimWithMessage(K_NameCrc("PUNCH"), 77, 0, 5));
    boxer.AppendAnim(0);
    scene.RunSeconds(0.3f);
    EXPECT_EQ(plays(), boxer.GetAnim(K_NameCrc("PUNCH")).Get());
    EXPECT_FALSE(boxer.RemoveMessage(77));
    scene.RunSeconds(0.3f);
    EXPECT_EQ(plays(), boxer.GetAnim(0).Get());

    HandleTo<PlayAnim_K> player = boxer.GetPlayAnim();
    boxer.OnUnRegisterFromGame(scene.Game);
    scene.CheckHandles();
    EXPECT_FALSE(player) << "nobody holds it any more";
    EXPECT_FALSE(boxer.PlayAnim(0));
}

TEST(AnimatedAgent_K, AimsABone)
{
    TestRing scene;
    AnimatedAgent_K& boxer = scene.AddBoxer("BOXER", {});
    const int hips = scene.Animations.GetBoneNameIndex(K_NameCrc("HIPS"));
    const int hand = scene.Animations.GetBoneNameIndex(K_NameCrc("HANDRO"));
    Skel_K& skeleton = *boxer.GetPlayAnim()->GetSkel();
    skeleton.GetBone(hips)->Rotation = Quat::SetAxisAngle(1, { 0, 0, 1 });
    skeleton.UpdateBoneMatrices();

    const Vec3f forward{ 0, 0, 1 };
    EXPECT_TRUE(boxer.AimBone(hips, hand, forward));
    skeleton.UpdateBoneMatrices();
    Vec3f direction;
    EXPECT_TRUE(boxer.GetBoneDirection(hips, hand, direction));
    EXPECT_LT(Vec3f::Distance(direction, forward), 1e-4f);
    EXPECT_FALSE(boxer.AimBone(hips, 0, forward)) << "it has no head";
}

TEST(AnimatedAgent_K, HearsWhenItIsHit)
{
    TestRing scene;
    AnimatedAgent_K& attacker = scene.AddBoxer("ATTACKER", {});
    AnimatedAgent_K& victim   = scene.AddBoxer("VICTIM", { 2, 0, 0 });
    scene.RunSeconds(0.1f);
    EXPECT_FALSE(victim.RemoveMessage(29)) << "the fist only touches";

    attacker.SetImpactMsg(40);
    attacker.PlayAnimNoBlend(K_NameCrc("PUNCH"));
    scene.RunFrame();
    EXPECT_TRUE(victim.RemoveMessages(40, &attacker));
    EXPECT_FALSE(attacker.RemoveMessage(29));

    scene.Animations.SwapMessages();
    victim.CurrentValue = 0;
    const SkelImpact& impact = victim.GetSkelMessage();
    EXPECT_EQ(impact.Sender.Name, K_NameCrc("FIST"));
    EXPECT_EQ(impact.Receiver.Name, K_NameCrc("BODY"));
    EXPECT_EQ(impact.SenderAgent, attacker.GetHandle());
}
