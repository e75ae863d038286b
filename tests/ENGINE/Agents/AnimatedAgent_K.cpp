#include "Agents/AnimatedAgent_K.h"

#include "Animation/AnimationManager_K.h"
#include "Animation/PlayAnim_K.h"
#include "Animation/Skel_K.h"
#include "TestGame.h"
#include "TestRecords.h"
#include "Writer/Animation.h"
#include "Writer/Skin.h"

#include <gtest/gtest.h>

namespace {

class TestSkin : public Object_K {
public:
    TestSkin() : Object_K(GeometryType::Skin) { BSphere = { 0, 1, 0, 2 }; }
};

/// A game with boxers: a body, and an arm with a fist at its end that reaches two units to the right.
class TestRing : public TestGame {
public:
    TestRing()
    {
        gData.AnimationMgr = &Animations;
        RegisterClass<Skel_K>("Skel_K", "ObjectData_K");
        RegisterClass<Material_K>("Material_K", "BaseObject_K");
        RegisterClass<TestSkin>("TestSkin", "Object_K");
        Boxer.Bones = { { "SOL", "", {} }, { "HIPS", "SOL", { 0, 1, 0 } }, { "HANDRO", "HIPS", { 2, 1, 0 } } };
        Boxer.Spheres = { { "BODY", "HIPS", { 0, 1, 0, 0.5f } }, { "FIST", "HANDRO", { 2, 1, 0, 0.2f } } };
        Play();
    }
    ~TestRing() override
    {
        Roots.clear();
        CheckHandles();
        gData.AnimationMgr = nullptr;
    }

    AnimatedAgent_K& AddBoxer(const char* name, const Vec3f& place)
    {
        writer::BigFile all, wanted;
        writer::AddSkin(all, name, {}, Boxer);
        for (const writer::Record& record : all.Records)
            if (record.Class == K_NameCrc("Skel_K"))
                wanted.Records.push_back(record);
        EXPECT_EQ(LoadRecords(*this, wanted), "");

        Node_K* const node = AddNode(place);
        node->Flags.Set(NodeFlag::Bit4000);
        node->Object      = New<TestSkin>("TestSkin").Get();
        node->ObjectDatas = static_cast<ObjectDatas_K*>(FindResource(wanted.Records[0].Name).GetObject());
        AddAnimationsOf(*node->Object);
        World->GetRoot()->UpdateTransform();

        auto* const agent = static_cast<AnimatedAgent_K*>(Scripts.NewAgentOfClassName("AnimatedAgent_K").Get());
        Roots.push_back(agent->GetHandle());
        agent->SetNode(node);
        agent->OnRegisterInGame(Game);
        agent->Activate();
        agent->AgentFlags.Set({ AgentFlag::KeepsRunning, AgentFlag::StaysInactive });  // nobody sees it
        return *agent;
    }

    /// Name 0: it stands. "PUNCH": the fist hits, for half a second.
    void AddAnimationsOf(const Object_K& object)
    {
        if (!FindResource(K_NameCrc("A_STAND")).IsValid()) {
            writer::BigFile file;
            writer::AddAnimation(file, "A_STAND", { .Bones = { { .Name = "HIPS" } } });
            writer::Animation punch{ .Duration = 0.5f, .Loops = false };
            punch.Bones.push_back({ .Name = "HANDRO", .Messages = { { 0, MsgSetHitting }, { 0.4f, MsgClearHitting } } });
            writer::AddAnimation(file, "A_PUNCH", punch);
            EXPECT_EQ(LoadRecords(*this, file), "");
        }
        writer::Block names;
        names.Add(uint32_t{ 2 }).Add(uint32_t{ 0 }).AddName("A_STAND").AddName("PUNCH").AddName("A_PUNCH");
        ReadCursor_K cursor(names.Bytes);
        const Name_K record = GetNameId(object.GetHandle());
        Animations.Load(object.GetNameId(), record, cursor);
        Animations.ResolveLinks(object.GetNameId(), record);
    }

    AnimationManager_K Animations;
    writer::Skeleton   Boxer;
};

} // namespace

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
