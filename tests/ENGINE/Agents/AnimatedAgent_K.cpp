/*
 * Checks what an agent can do with its animated node: play and queue animations, turn and move
 * bones, colour materials, hide parts, look up sounds, and give and take hits. In every test a
 * TestRing owns the world, and AddBoxer hands out an agent that is already playing its stand. A
 * test changes something through the agent, lets frames run or has the bone matrices computed
 * again where the result depends on them, and then reads layers, skeleton, materials, flags or
 * messages.
 */
#include "Animation/DynamicAnim2_K.h"
#include "Resources/Sound_K.h"
#include "TestRing.h"

TEST(AnimatedAgent_K, PlaysItsAnimationsByName)
{
    TestRing         scene;
    AnimatedAgent_K& boxer = scene.AddBoxer("BOXER", {});
    ASSERT_TRUE(boxer.GetPlayAnim());
    const auto plays = [&] { return boxer.GetPlayAnim()->GetLayer(0).Anim.Get(); };
    EXPECT_EQ(plays(), boxer.GetAnim(0).Get());
    ASSERT_TRUE(plays());

    // A name missing from the list that AddAnimationsOf made is answered with false.
    EXPECT_FALSE(boxer.PlayAnim(K_NameCrc("DANCE")));
    EXPECT_TRUE(boxer.PlayAnimWithMessage(K_NameCrc("PUNCH"), 77, 0, 5));
    // The punch lasts 0.5 seconds and does not loop, so the appended stand waits behind it. After
    // 0.3 seconds the punch still plays and message 77 has not come; after 0.6 seconds the layer
    // has gone on to the stand.
    boxer.AppendAnim(0);
    scene.RunSeconds(0.3f);
    EXPECT_EQ(plays(), boxer.GetAnim(K_NameCrc("PUNCH")).Get());
    EXPECT_FALSE(boxer.RemoveMessage(77));
    scene.RunSeconds(0.3f);
    EXPECT_EQ(plays(), boxer.GetAnim(0).Get());

    // This handle does not keep the player alive. Unregistering makes the agent let go of it, and
    // after CheckHandles the handle reads as empty.
    HandleTo<PlayAnim_K> player = boxer.GetPlayAnim();
    boxer.OnUnRegisterFromGame(scene.Game);
    scene.CheckHandles();
    EXPECT_FALSE(player) << "nobody holds it any more";
    EXPECT_FALSE(boxer.PlayAnim(0));
}

TEST(AnimatedAgent_K, AimsABone)
{
    TestRing         scene;
    AnimatedAgent_K& boxer           = scene.AddBoxer("BOXER", {});
    const int        hips            = scene.Animations.GetBoneNameIndex(K_NameCrc("HIPS"));
    const int        hand            = scene.Animations.GetBoneNameIndex(K_NameCrc("HANDRO"));
    Skel_K&          skeleton        = *boxer.GetPlayAnim()->GetSkel();
    // The rotation is local, and world matrices follow when UpdateBoneMatrices runs. The hand has
    // no turn of its own, so one radian about z takes its side axis from (1, 0, 0) to (cos 1, sin
    // 1, 0).
    skeleton.GetBone(hips)->Rotation = Quat::SetAxisAngle(1, { 0, 0, 1 });
    skeleton.UpdateBoneMatrices();

    Quat rotation;
    EXPECT_TRUE(boxer.GetBoneWorldRotation(hand, rotation));
    EXPECT_LT(Vec3f::Distance(rotation.RotateVec3(K_SideAxis), { std::cos(1.0f), std::sin(1.0f), 0 }), 1e-5f) << "turned with the hips";
    // Index 0 belongs to the standard bone TETE, which this skeleton lacks, so the call must
    // report failure.
    EXPECT_FALSE(boxer.GetBoneWorldRotation(0, rotation));

    const Vec3f forward{ 0, 0, 1 };
    // The line to be aimed runs from the first bone to the second. The hand follows the hips once
    // the matrices are computed again, so the direction is read after that.
    EXPECT_TRUE(boxer.AimBone(hips, hand, forward));
    skeleton.UpdateBoneMatrices();
    Vec3f direction;
    EXPECT_TRUE(boxer.GetBoneDirection(hips, hand, direction));
    EXPECT_LT(Vec3f::Distance(direction, forward), 1e-4f);
    EXPECT_FALSE(boxer.AimBone(hips, 0, forward)) << "it has no head";
}

TEST(AnimatedAgent_K, TurnsABoneByTwoAngles)
{
    TestRing         scene;
    AnimatedAgent_K& boxer = scene.AddBoxer("BOXER", {});
    const int        hips  = scene.Animations.GetBoneNameIndex(K_NameCrc("HIPS"));
    const int        hand  = scene.Animations.GetBoneNameIndex(K_NameCrc("HANDRO"));
    // At rest the hand lies along +x from the hips. A quarter turn about the up axis takes (1, 0,
    // 0) to (0, 0, -1), which is the local direction expected below.
    EXPECT_TRUE(boxer.SetBoneRotationAngles(hips, {}, K_Pi / 2, 1));
    EXPECT_FALSE(boxer.SetBoneRotationAngles(0, {}, 1, 1)) << "it has no head";
    boxer.GetPlayAnim()->GetSkel()->UpdateBoneMatrices();
    boxer.GetNode()->SetRotation(Quat::SetAxisAngle(K_Pi / 2, K_UpAxis));
    // The world direction also depends on the matrix of the node, so the node is marked as changed
    // and the tree updated from its root before anything is read.
    boxer.GetNode()->InvalidateTransform();
    scene.World->GetRoot()->UpdateTransform();

    Vec3f direction;
    EXPECT_TRUE(boxer.GetBoneDirectionLocal(hips, hand, direction));
    EXPECT_LT(Vec3f::Distance(direction, { 0, 0, -1 }), 1e-4f);
    // The node adds its own quarter turn about the same axis, which takes the local (0, 0, -1) on
    // to (-1, 0, 0).
    EXPECT_TRUE(boxer.GetBoneDirection(hips, hand, direction));
    EXPECT_LT(Vec3f::Distance(direction, { -1, 0, 0 }), 1e-4f);
}

TEST(AnimatedAgent_K, TakesAnimationsWithAllTheirSettings)
{
    TestRing                    scene;
    AnimatedAgent_K&            boxer = scene.AddBoxer("BOXER", {});
    const HandleTo<Animation_K> stand = boxer.GetAnim(0), punch = boxer.GetAnim(K_NameCrc("PUNCH"));
    ASSERT_TRUE(boxer.GetSequence());
    EXPECT_EQ(AnimatedAgent_K::GetAnimOfNode(*boxer.GetNode().Get(), K_NameCrc("PUNCH")), punch);

    EXPECT_EQ(AnimatedAgent_K::GetNodeNameIndex(K_NameCrc("DOOR")), scene.Animations.GetNodeNameIndex(K_NameCrc("DOOR")));
    boxer.SetLayerBlendDuration(0.25f, 1);
    EXPECT_EQ(boxer.GetPlayAnim()->GetLayer(1).BlendDuration, 0.25f);

    // Both ways of naming a successor must let the running punch finish: it is still there after
    // 0.3 seconds, and the stand has followed after 0.6. The second round starts from that stand,
    // so the punch is played anew.
    for (const auto add : { &AnimatedAgent_K::QueueSequence, &AnimatedAgent_K::SetNextSequence }) {
        EXPECT_TRUE(boxer.PlayAnimHandle(punch));
        (boxer.*add)({ .Anim = stand }, 0);
        scene.RunSeconds(0.3f);
        EXPECT_EQ(boxer.GetPlayAnim()->GetLayer(0).Anim, punch);
        scene.RunSeconds(0.3f);
        EXPECT_EQ(boxer.GetPlayAnim()->GetLayer(0).Anim, stand);
    }
}

TEST(AnimatedAgent_K, ColoursItsMaterials)
{
    TestRing         scene;
    AnimatedAgent_K& boxer = scene.AddBoxer("BOXER", {});
    Material_K&      cloth = *scene.New<Material_K>("Material_K").Get();
    const float      alpha = cloth.Color.w;
    // Two slots are made and only slot 1 is filled; slot 0 stays empty for the failing cases
    // below.
    boxer.GetPlayAnim()->GetSkel()->Materials.SetSize(2);
    boxer.SetMaterial(1, &cloth);
    EXPECT_EQ(boxer.GetMaterial(1).Get(), &cloth);
    EXPECT_TRUE(boxer.HasMaterial(1));

    Vec3f color, second;
    EXPECT_TRUE(boxer.SetMaterialVectorA({ 1, 0, 0 }, 1) && boxer.SetMaterialVectorB({ 0, 1, 0 }, 1));
    EXPECT_TRUE(boxer.GetMaterialVectorA(1, color) && boxer.GetMaterialVectorB(1, second));
    EXPECT_EQ(color.x - second.y, 0);
    EXPECT_EQ(color.y + second.x, 0);
    // The vectors carry three numbers, so the fourth part of the colour has to survive both
    // setters.
    EXPECT_EQ(cloth.Color.w, alpha);
    // Below the list, an empty slot, and one past the end: each must fail without being
    // dereferenced.
    for (const int missing : { -1, 0, 2 }) {
        EXPECT_FALSE(boxer.HasMaterial(missing));
        EXPECT_FALSE(boxer.GetMaterialVectorA(missing, color) || boxer.GetMaterialVectorB(missing, color));
        EXPECT_FALSE(boxer.SetMaterialVectorA({}, missing) || boxer.SetMaterialVectorB({}, missing));
    }
}

TEST(AnimatedAgent_K, HidesAPartFromOneView)
{
    constexpr Name_K     glove = K_NameCrc("GLOVE");
    TestRing             scene;
    AnimatedAgent_K&     boxer    = scene.AddBoxer("BOXER", {}, "AnimatedAgent_K", { { TestRing::MakePart("GLOVE") } });
    const Skel_K&        skeleton = *boxer.GetPlayAnim()->GetSkel();
    const ObjectDatas_K& part     = *skeleton.GetPart(skeleton.FindPart(glove));
    // Hiding comes first, so that the second round proves the flag is taken away again.
    for (const bool isVisible : { false, true }) {
        boxer.SetSkelPartVisible(glove, 1, isVisible);
        EXPECT_EQ(part.Flags.Has(K_HiddenInViewport(1)), !isVisible);
        // Being hidden in one viewport is kept apart from being hidden altogether, so IsPartHidden
        // stays false.
        EXPECT_FALSE(part.Flags.Has({ K_HiddenInViewport(0), K_HiddenInViewport(2) }) || skeleton.IsPartHidden(glove));
        // This one sets the flag on the object data of the whole node, not on the part.
        boxer.SetVisibleInViewport(2, isVisible);
        EXPECT_EQ(boxer.GetNode()->ObjectDatas->Flags.Has(K_HiddenInViewport(2)), !isVisible);
    }
}

TEST(AnimatedAgent_K, KnowsWhatKindOfSoundsItHas)
{
    TestRing         scene;
    AnimatedAgent_K& boxer  = scene.AddBoxer("BOXER", {});
    const Object_K&  object = *boxer.GetNode()->Object;
    const Name_K     record = scene.GetNameId(object.GetHandle());
    scene.RegisterClass<Sound_K>("Sound_K", "ResourceObject_K");
    const HandleTo<Sound_K> hum(scene.NewResourceObject(K_NameCrc("Sound_K"), K_NameCrc("HUM.WAV")));
    hum->Format = { SoundFormat::Loops, SoundFormat::Stereo };
    writer::Block names;
    // The list holds a count, then pairs of the name the agent asks for and the name of the
    // resource.
    names.Add(uint32_t{ 1 }).AddName("HUM").AddName("HUM.WAV");
    ReadCursor_K cursor(names.Bytes);
    gData.SoundMgr->Load(object.GetNameId(), record, cursor);
    gData.SoundMgr->ResolveLinks(object.GetNameId(), record);
    // AddBoxer set the node before this list of sounds existed, so it is set once more after the
    // links are resolved.
    boxer.SetNode(boxer.GetNode());

    EXPECT_EQ(boxer.GetSoundFlags(K_NameCrc("HUM")), 0x6);
    EXPECT_EQ(boxer.GetSoundFlags(K_NameCrc("SHOUT")), 0);
}

TEST(AnimatedAgent_K, AddsToThePlaceAndTheSizeOfABone)
{
    TestRing         scene;
    AnimatedAgent_K& boxer   = scene.AddBoxer("BOXER", {});
    const int        hips    = scene.Animations.GetBoneNameIndex(K_NameCrc("HIPS"));
    const auto       placeOf = [&](const char* bone) {
        // Offsets show up when a pose is evaluated, so the stand is restarted without a blend and
        // a few frames run before the matrix is read.
        boxer.PlayAnimNoBlend(0);
        scene.RunSeconds(0.05f);
        return boxer.GetPlayAnim()->GetSkel()->FindBone(K_NameCrc(bone))->GetWorldMatrix().GetTranslation();
    };
    boxer.SetBonePositionOffset(hips, { 0, 0.5f, 0 });
    EXPECT_TRUE(placeOf("HIPS").IsEqual({ 0, 1.5f, 0 }));
    // The offset is added to the scale, so 1 + 1 makes 2. The hand, two units to the right of the
    // hips, moves out to 4, while its height keeps the 0.5 from the position offset.
    boxer.SetBoneScaleOffset(hips, { 1, 1, 1 });
    EXPECT_TRUE(placeOf("HANDRO").IsEqual({ 4, 1.5f, 0 })) << "twice as large, and still higher";
    // The 0 is not the number of the hips, which is 25. One call takes back both the position and
    // the scale offset.
    boxer.RemoveBoneOverride(0);
    EXPECT_TRUE(placeOf("HANDRO").IsEqual({ 2, 1, 0 }));
    boxer.RemoveBoneOverride(0);  // there is none left
}

TEST(AnimatedAgent_K, HearsWhenItIsHit)
{
    TestRing         scene;
    AnimatedAgent_K& attacker = scene.AddBoxer("ATTACKER", {});
    AnimatedAgent_K& victim   = scene.AddBoxer("VICTIM", { 2, 0, 0 });
    scene.RunSeconds(0.1f);
    // The fist reaches two units to the right, just where the victim's body is, so the spheres
    // overlap from the start. Overlap alone must not count as a hit.
    EXPECT_FALSE(victim.RemoveMessage(29)) << "the fist only touches";

    attacker.SetImpactMsg(40);
    attacker.PlayAnimNoBlend(K_NameCrc("PUNCH"));
    // The punch has MsgSetHitting at time 0, so a single frame is enough for the hit.
    scene.RunFrame();
    EXPECT_TRUE(victim.RemoveMessages(40, &attacker));
    EXPECT_FALSE(attacker.RemoveMessage(29));

    // Records of a frame can be read after the swap, so it has to come before GetSkelMessage.
    scene.Animations.SwapMessages();
    victim.CurrentValue      = 0;
    const SkelImpact& impact = victim.GetSkelMessage();
    EXPECT_EQ(impact.Sender.Name, K_NameCrc("FIST"));
    EXPECT_EQ(impact.Receiver.Name, K_NameCrc("BODY"));
    EXPECT_EQ(impact.SenderAgent, attacker.GetHandle());
}

/// Something soft: whoever comes near touches it.
class TestBush : public TestSkin {
public:
    // The sphere is not looked at: a query whose include mask has the surface bit gets one contact
    // at the position of the node, and other queries find nothing.
    bool QuerySphere(Node_K& node, ObjectDatas_K*, const Vec4f& sphere, ContactList_K& contacts, CollisionMask include,
                     CollisionMask) override
    {
        constexpr uint32_t swings = 0x10000;
        if (!(include.Surface & swings))
            return false;
        Contact_K contact;
        contact.Point = node.GetWorldPosition();
        contact.Node  = &node;
        contacts.Add(contact);
        return true;
    }
};

TEST(AnimatedAgent_K, GivesWayToWhoBrushesPast)
{
    TestRing scene;
    scene.RegisterClass<DynamicAnim2_K>("DynamicAnim2_K", "DynamicAnim_K");
    scene.RegisterClass<TestBush>("TestBush", "Object_K");
    // AddBoxer writes the skeleton from scene.Boxer, so the bones have to be added before it is
    // called.
    scene.Boxer.Bones.push_back({ "TWIG", "HIPS", { 0, 1, 0 }, "DYNAMICON" });
    scene.Boxer.Bones.push_back({ "TWIGEND", "TWIG", { 0, 2, 0 } });
    auto& bush             = scene.AddBoxer<>("BUSH", {});
    // AddBoxer gives the node a TestSkin and lists the animations under that object, so the bush
    // replaces it only afterwards.
    bush.GetNode()->Object = scene.New<TestBush>("TestBush").Get();
    const auto tip = [&] { return bush.GetPlayAnim()->GetSkel()->FindBone(K_NameCrc("TWIGEND"))->GetWorldMatrix().GetTranslation(); };
    // The twig may settle first; otherwise its own swinging would be taken for a push.
    scene.RunSeconds(1);
    const Vec3f rest = tip();

    TestAgent& walker   = scene.AddMoving({ -0.5f, 1.8f, -1 });
    float      furthest = 0;
    for (int i = 0; i < 60; ++i) {
        // The velocity is set again before each frame, so the walker keeps its pace past the twig
        // whatever the last frame did to it.
        walker.GetMover()->GetVelocity() = { 0, 0, 2 };
        scene.RunFrame();
        // The walker passes at x = -0.5, so giving way means moving towards +x. The largest value
        // is kept because the twig may have swung back by the end.
        furthest = std::max(furthest, tip().x - rest.x);
    }
    EXPECT_GT(furthest, 0.02f);
}
