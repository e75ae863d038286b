/*
 * Loads small skeletons and checks what can be asked of them, from finding bones, shapes and parts
 * to posing, hiding, morphs, bounds, queries and refused data. The written pole has to be filled
 * in before Load, which turns it into records. After a bone's local rotation changes,
 * UpdateBoneMatrices must run before world matrices are read. Expected places follow from the
 * resting world positions: SOL at the origin, HIPS (0,1,0), HEAD (0,2,0), FLAG (1,2,0).
 */
#include "TestSkeletons.h"

#include "Collision/HitKind.h"
#include "Scene/Geometry/Points_K.h"

namespace {

const Quat QuarterTurn = Quat::SetAxisAngle(K_Pi / 2, K_ForwardAxis);  // X becomes Y

}  // namespace

// A bone's number comes from its name in the animation manager, not from its place in the file:
// SOL is written first yet has number 15. A number below the count can therefore still have no
// bone.
TEST(Skel_K, KnowsItsBonesByTheNumbersOfTheirNames)
{
    TestSkeletons scene;
    const Skel_K& pole = scene.Load("POLE");
    EXPECT_EQ(pole.GetBone(25), pole.FindBone(K_NameCrc("HIPS")));
    EXPECT_EQ(pole.FindBoneIndex(K_NameCrc("SOL")), 15);
    EXPECT_EQ(pole.GetBone(-1), nullptr);
    EXPECT_EQ(pole.GetBone(pole.GetBoneCount()), nullptr);
    EXPECT_EQ(pole.GetBone(0), nullptr) << "it has no bone of the first name";
    EXPECT_EQ(pole.GetBoneIndex(pole.GetBone(25)), 25);
    ExpectNear(pole.GetBoneMatrix(scene.BoneOf("FLAG"))->GetTranslation(), { 1, 2, 0 });
    EXPECT_EQ(pole.GetBoneMatrix(0), nullptr);
}

TEST(Skel_K, BonesFollowTheirParents)
{
    TestSkeletons scene;
    Skel_K&       pole                         = scene.Load("POLE");
    BoneNode_K&   flag                         = *pole.FindBone(K_NameCrc("FLAG"));
    // FLAG lies (1,1,0) from HIPS; the turn makes that (-1,1,0), and adding the place of HIPS
    // gives (-1,2,0).
    pole.FindBone(K_NameCrc("HIPS"))->Rotation = QuarterTurn;
    pole.UpdateBoneMatrices();
    ExpectNear(flag.GetWorldMatrix().GetTranslation(), { -1, 2, 0 });
    ExpectNear(flag.WorldRotation.RotateVec3({ 1, 0, 0 }), { 0, 1, 0 });
    ExpectNear(flag.GetInvWorldMatrix().TransformPoint({ -1, 2, 0 }), {});

    flag.SetWorldPosition({ 0, 3, 0 });
    flag.SetWorldRotation({});
    // With false the update keeps the world values just set; computing FLAG from HEAD again would
    // put it back at (-1,2,0).
    flag.UpdateSubtree(false);
    ExpectNear(flag.GetWorldMatrix().GetTranslation(), { 0, 3, 0 });
    ExpectNear(flag.WorldRotation.RotateVec3({ 1, 0, 0 }), { 1, 0, 0 });

    pole.ResetPose();
    pole.UpdateBoneMatrices();
    ExpectNear(flag.GetWorldMatrix().GetTranslation(), { 1, 2, 0 });
}

TEST(Skel_K, FindsItsShapesOneAfterTheOther)
{
    constexpr Name_K     eye = K_NameCrc("EYE"), plate = K_NameCrc("PLATE");
    const writer::Bounds room{ { -1, -1, -1 }, { 1, 1, 1 } };
    TestSkeletons        scene;
    scene.Pole.Points  = { { "EYE", "HEAD", { 0, 0, 0, 0.1f }, 1 },
                           { "HAND", "HIPS", { 0, 0, 0, 0.1f }, 2 },
                           { "EYE", "FLAG", { 0, 0, 0, 0.1f }, 6 } };
    scene.Pole.Boxes   = { { "PLATE", "HIPS", room, 1 }, { "PLATE", "HEAD", room, 4 } };
    const Skel_K& pole = scene.Load("POLE");

    // A finder gets the cursor by reference and moves it past its match, so repeated calls give
    // the next one until null ends the loop.
    const auto count = [](auto&& findNext) {
        int cursor = 0, found = 0;
        while (findNext(cursor))
            ++found;
        return found;
    };
    EXPECT_EQ(count([&](int& at) { return pole.FindPoint(at, eye); }), 2);
    EXPECT_EQ(count([&](int& at) { return pole.FindBox(at, plate); }), 2);
    // One of the flags in the second argument is enough, while a flag in the third rules a shape
    // out. With 2 and 4, the point with flags 2 passes, 6 fails by its 4, and 1 lacks the 2.
    EXPECT_EQ(count([&](int& at) { return pole.FindPointByFlags(at, 3, 0); }), 3);
    EXPECT_EQ(count([&](int& at) { return pole.FindPointByFlags(at, 2, 4); }), 1);
    EXPECT_EQ(count([&](int& at) { return pole.FindBoxByFlags(at, 5, 1); }), 1);

    EXPECT_EQ(pole.GetPointInfo(eye, scene.BoneOf("FLAG")), &pole.Points[2]);
    EXPECT_EQ(pole.GetBoxInfo(plate, scene.BoneOf("HEAD")), &pole.Boxes[1]);
    EXPECT_EQ(pole.GetBoxInfo(plate, scene.BoneOf("SOL")), nullptr);
    EXPECT_EQ(pole.GetPointInfo(eye, -1), nullptr);
}

TEST(Skel_K, CopiesMoveByThemselvesAndShareTheirPose)
{
    TestSkeletons scene;
    scene.Pole.Points = { { "EYE", "HEAD", { 0, 2.5f, 0, 0.1f } } };
    Skel_K& pole      = scene.Load("POLE", { { scene.MakePart("COAT", 1) } });
    Skel_K& copy      = scene.CopyOf(pole);
    Skel_K& second    = scene.CopyOf(copy);
    EXPECT_EQ(copy.SkelId, pole.SkelId);
    EXPECT_EQ(second.SkelId, pole.SkelId);
    // The copied point has to refer to the copy's own HEAD; a pointer kept from the source would
    // follow the wrong pose.
    EXPECT_EQ(copy.Points[0].Bone, copy.FindBone(K_NameCrc("HEAD")));

    copy.FindBone(K_NameCrc("HIPS"))->Rotation = QuarterTurn;
    copy.UpdateBoneMatrices();
    const int head = scene.BoneOf("HEAD");
    ExpectNear(copy.GetBoneMatrix(head)->GetTranslation(), { -1, 1, 0 });
    ExpectNear(pole.GetBoneMatrix(head)->GetTranslation(), { 0, 2, 0 });
    EXPECT_TRUE(copy.HidePart(K_NameCrc("COAT"), false));
    EXPECT_FALSE(pole.IsPartHidden(K_NameCrc("COAT")));
    ExpectNear(copy.GetOriginalNode(head)->GetWorldMatrix().GetTranslation(), { 0, 2, 0 });
}

TEST(Skel_K, GetsOneMoreBoneAboveTheSonsOfAnother)
{
    TestSkeletons scene;
    scene.Pole.Points = { { "EYE", "HEAD", { 0, 2.5f, 0, 0.1f } } };
    Skel_K&      pole = scene.Load("POLE");
    const Name_K lean = K_NameCrc("TONCUL");
    EXPECT_FALSE(pole.InsertBone(lean, K_NameCrc("FLAG"))) << "it has no sons";
    EXPECT_FALSE(pole.InsertBone(lean, K_NameCrc("NOBODY")));
    EXPECT_EQ(pole.GetBlockNumber(), 0);

    // The new bone goes between SOL and its son, so the chain becomes SOL, TONCUL, HIPS.
    ASSERT_TRUE(pole.InsertBone(lean, K_NameCrc("SOL")));
    BoneNode_K& bone = *pole.GetBone(scene.BoneOf("TONCUL"));
    EXPECT_EQ(bone.Parent->Name, K_NameCrc("SOL"));
    EXPECT_EQ(bone.FirstSon->Name, K_NameCrc("HIPS"));
    EXPECT_EQ(pole.Points[0].Bone, pole.FindBone(K_NameCrc("HEAD")));
    const int flag = scene.BoneOf("FLAG");
    ExpectNear(pole.GetBoneMatrix(flag)->GetTranslation(), { 1, 2, 0 });
    // The new bone stands at the origin like SOL, so its turn takes FLAG from (1,2,0) to (-2,1,0).
    bone.Rotation = QuarterTurn;
    pole.UpdateBoneMatrices();
    ExpectNear(pole.GetBoneMatrix(flag)->GetTranslation(), { -2, 1, 0 });
    pole.ResetPose();  // the new bone has no pose to go back to
}

TEST(Skel_K, HidesPartsByNumberedNamesAndByForce)
{
    TestSkeletons scene;
    writer::Skin  skin;
    for (const char* name : { "HAT", "HAT01", "HAT02", "HAT04" })
        skin.Parts.push_back(scene.MakePart(name, 2));
    Skel_K& pole = scene.Load("POLE", skin);

    // The bare name comes first, then 01, 02 and so on until a number is absent. There is no
    // HAT03, so three parts are hidden and HAT04 stays visible.
    EXPECT_EQ(pole.HideParts("HAT", false), 3);
    EXPECT_TRUE(pole.IsPartHidden(K_NameCrc("HAT02")));
    EXPECT_FALSE(pole.IsPartHidden(K_NameCrc("HAT04")));
    EXPECT_FALSE(pole.HidePart(K_NameCrc("HAT03"), true));

    const Name_K hat = K_NameCrc("HAT04");
    // Force outranks plain calls both ways: a plain show can't undo a forced hide, nor a plain
    // hide a forced show.
    pole.HidePart(hat, true);
    pole.ShowPart(hat, false);
    EXPECT_TRUE(pole.IsPartHidden(hat)) << "hidden by force";
    pole.ShowPart(hat, true);
    EXPECT_FALSE(pole.IsPartHidden(hat));
    pole.HidePart(hat, false);
    EXPECT_FALSE(pole.IsPartHidden(hat)) << "still under force";
    pole.HidePart(hat, true);
    // ResetPose lifts the force but not the hiding, so a plain show works again afterwards.
    pole.ResetPose();
    EXPECT_TRUE(pole.IsPartHidden(hat));
    pole.ShowPart(hat, false);
    EXPECT_FALSE(pole.IsPartHidden(hat));
}

TEST(Skel_K, KnowsWhichBonesAPartUses)
{
    TestSkeletons scene;
    // MakePart takes a bone's place in the written pole, so 1 is HIPS and 2 is HEAD, whereas
    // BoneOf gives the numbers used after loading.
    Skel_K&       pole = scene.Load("POLE", { { scene.MakePart("COAT", 1), scene.MakePart("HAT", 2) } });
    const int     coat = pole.FindPart(K_NameCrc("COAT")), hat = pole.FindPart(K_NameCrc("HAT"));
    const int     hips = scene.BoneOf("HIPS"), flag = scene.BoneOf("FLAG");
    EXPECT_EQ(pole.FindPartOfBone(hips), coat);
    EXPECT_EQ(pole.FindPartOfBone(scene.BoneOf("HEAD")), hat);
    EXPECT_EQ(pole.FindPartOfBone(flag), -1);

    // A repeated bone and a negative number add nothing, so HAT ends with two bones, HEAD and
    // FLAG.
    for (const int bone : { flag, flag, -1 })
        pole.AddPartBone(bone, hat);
    EXPECT_EQ(pole.FindPartOfBone(flag), hat);
    EXPECT_EQ(pole.GetPartBones(hat).GetCount(), 2);
}

TEST(Skel_K, BonesHangWhereTheyAreTold)
{
    TestSkeletons scene;
    Skel_K&       pole = scene.Load("POLE");
    BoneNode_K &  hips = *pole.FindBone(K_NameCrc("HIPS")), &head = *pole.FindBone(K_NameCrc("HEAD"));
    BoneNode_K&   flag = *pole.FindBone(K_NameCrc("FLAG"));

    flag.Unlink();
    // FLAG now hangs on HIPS without having moved; its old offset of (1,0,0) from HEAD, if kept,
    // would put it at (1,1,0).
    head.AddSibling(flag, true);
    EXPECT_EQ(flag.Parent, &hips);
    pole.UpdateBoneMatrices();
    ExpectNear(flag.GetWorldMatrix().GetTranslation(), { 1, 2, 0 });

    BoneNode_K::List bones;
    hips.CollectTree(bones, false);
    EXPECT_EQ(BoneNode_K::FindInList(bones, K_NameCrc("FLAG")), &flag);
    EXPECT_EQ(BoneNode_K::FindInList(bones, K_NameCrc("SOL")), nullptr);

    hips.SetWorldRotationQuat(QuarterTurn);  // what hangs on it follows; its own pose stays
    flag.UpdateMatrix();
    ExpectNear(flag.WorldRotation.RotateVec3({ 1, 0, 0 }), { 0, 1, 0 });
    ExpectNear(hips.Rotation.RotateVec3({ 1, 0, 0 }), { 1, 0, 0 });
}

TEST(Skel_K, DrivesTheFirstFourMorphsOfAMesh)
{
    TestSkeletons scene;
    Skel_K&       pole = scene.Load("POLE", { { scene.MakePart("FACE", 2, { "A", "B", "C", "D", "E", "F" }) } });
    struct Face : Points_K {
        Face() : Points_K(GeometryType::Mesh) {}
    } face;
    ActiveMorphs active;
    EXPECT_FALSE(pole.GetMorphWeights(face, active));
    // The order of these groups decides the order of the active targets. The skeleton has no morph
    // called OTHER, so setting it fails and it takes none of the four places.
    for (const char* name : { "A", "B", "C", "OTHER", "D", "E", "F" })
        face.Groups.Add({ K_NameCrc(name), gData.AnimationMgr->GetMorphNameIndex(K_NameCrc(name)), {} });

    EXPECT_FALSE(pole.SetMorphWeightByName(K_NameCrc("OTHER"), 1));
    EXPECT_TRUE(pole.SetMorphWeightByName(K_NameCrc("E"), 0.5f));
    EXPECT_TRUE(pole.GetMorphWeights(face, active));
    EXPECT_EQ(active.Targets, (std::array<Name_K, 4>{ K_NameCrc("E") }));
    EXPECT_EQ(active.Weights, (std::array<float, 4>{ 0.5f }));
    // Six morphs now have weight: A, B, C and D fill the four places, and E drops out although it
    // was set first.
    for (const char* name : { "A", "B", "C", "D", "F" })
        pole.SetMorphWeightByName(K_NameCrc(name), 1);
    pole.GetMorphWeights(face, active);
    EXPECT_EQ(active.Targets[3], K_NameCrc("D"));
    pole.ResetPose();
    pole.GetMorphWeights(face, active);
    EXPECT_EQ(active.Weights[0], 0);
}

TEST(Skel_K, BoundsFollowThePoseButNotThePlaces)
{
    TestSkeletons scene;
    scene.Pole.Spheres = { { "BODY", "FLAG", { 1, 2, 0, 0.5f } } };
    scene.Pole.Points  = { { "SHADOW", "SOL", { 0, -50, 0, 1 } } };
    Skel_K& pole       = scene.Load("POLE");
    // This asks for fresh bounds. It isn't set again before the second ComputeBound, which adds to
    // the sphere already there.
    pole.Flags.Set(DataFlag::NewBounds);
    EXPECT_TRUE(pole.ComputeBound());
    ExpectNear(pole.BSphere.ToVec3(), { 1, 2, 0 });
    EXPECT_NEAR(pole.BSphere.w, 0.5f, 1e-5f);
    pole.FindBone(K_NameCrc("HIPS"))->Rotation = QuarterTurn;
    pole.UpdateBoneMatrices();
    pole.ComputeBound();  // around both
    // FLAG's sphere has moved to (-1,2,0). Two spheres of radius 0.5 with centres 2 apart need a
    // radius of 1 + 0.5 = 1.5.
    EXPECT_NEAR(pole.BSphere.w, 1.5f, 1e-4f);
}

TEST(Skel_K, RaysAndSpheresMeetWhatHangsOnBones)
{
    TestSkeletons scene;
    scene.Pole.Spheres = { { "KNOB", "FLAG", { 1, 2, 0, 0.5f }, 0x2 } };
    scene.Pole.Boxes   = { { "CHEST", "HIPS", { { -0.5f, 0.5f, -0.5f }, { 0.5f, 1.5f, 0.5f } }, 0x2 } };
    Skel_K& pole       = scene.Load("POLE");
    Node_K& node       = *scene.AddNode({ 10, 0, 0 });
    // The node's scale and place apply to the shapes: KNOB lies at (1,2,0) * 2 + (10,0,0) =
    // (12,4,0) with radius 1, and CHEST spans x 9 to 11, y 1 to 3, z -1 to 1.
    node.SetScale(2);
    scene.World->Update(0);
    constexpr CollisionMask all{ 0x2, HitKind::BoneBox | HitKind::BonePoint | HitKind::BoneSphere };

    Segment ray;
    ray.Set({ 12, 4, -10 }, { 12, 4, 10 });
    CollisionHit_K hit;
    ASSERT_TRUE(pole.RayQuery(node, ray, hit, all, {}));
    ExpectNear(hit.Point.ToVec3(), { 12, 4, -1 }, 1e-3f);
    ExpectNear(hit.Normal.ToVec3(), { 0, 0, -1 }, 1e-3f);
    EXPECT_NEAR(hit.Distance, 9, 1e-3f);
    EXPECT_EQ(hit.Bone, pole.FindBone(K_NameCrc("FLAG")));
    EXPECT_EQ(hit.Kind, HitKind::BoneSphere);
    EXPECT_FALSE(pole.RayQuery(node, ray, hit, all, {})) << "not nearer than what it holds";

    ContactList_K contacts;
    EXPECT_TRUE(pole.ContactQuery(node, { 10, 2, -1.5f, 1 }, contacts, all, {}));
    // The query sphere reaches from z -2.5 to -0.5, past the front of CHEST at -1. KNOB is about
    // 3.2 from its centre, more than both radii together, so there is one contact.
    ASSERT_EQ(contacts.GetCount(), 1);
    ExpectNear(contacts[0].Normal, { 0, 0, -1 }, 1e-3f);
    EXPECT_NEAR(contacts[0].Distance, 0.5f, 1e-3f);
    EXPECT_EQ(contacts[0].Kind, HitKind::BoneBox);

    pole.FindBone(K_NameCrc("HIPS"))->Flags.Set(BoneFlag::NoQueries);
    contacts.Clear();
    EXPECT_FALSE(pole.ContactQuery(node, { 10, 2, -1.5f, 1 }, contacts, all, {}));
}

TEST(Skel_K, BonesSwingByNameOrByTheirText)
{
    TestSkeletons scene;
    scene.Pole.Bones.push_back({ "DYN3", "HEAD", { 0, 3, 0 } });
    scene.Pole.Bones.push_back({ "DYNAMO", "HEAD", { 0, 3, 0 } });
    scene.Pole.Bones[3].Text = "DYNAMICON;DYN_TENSION5";
    const Skel_K& pole       = scene.Load("POLE");
    const auto    swings     = [&](const char* bone) {
        return pole.FindBone(K_NameCrc(bone))->Flags.HasAll({ BoneFlag::Swings, BoneFlag::SwingsNow });
    };
    // In a name, DYN counts when a number follows, which DYNAMO lacks. FLAG, the pole's bone 3,
    // swings by its text alone.
    EXPECT_TRUE(swings("DYN3"));
    EXPECT_TRUE(swings("FLAG"));
    EXPECT_FALSE(swings("DYNAMO"));
    EXPECT_FALSE(swings("HEAD"));
}

TEST(Skel_K, RefusesBonesThatAreNoTree)
{
    TestSkeletons    scene;
    // Offsets into the written record: the bones begin at byte 40, and the links of a bone 228
    // bytes into its 248.
    constexpr size_t bones = 20 + 16 + 4, boneSize = 248, links = 228;
    struct Case {
        const char* What;
        size_t      Bone, Link;
        int32_t     Value;
    };
    // The four bones have places 0 to 3, so 4 is the first one outside. Giving FLAG, bone 3, the
    // son HIPS, bone 1, closes a ring; that case writes at 40 + 3 * 248 + 228 = 1012.
    for (const Case& c : { Case{ "a son beyond the last bone", 0, 0, 4 }, Case{ "a ring", 3, 0, 1 }, Case{ "a negative place", 2, 1, -7 },
                           Case{ "a bone that nobody holds", 0, 0, -1 }, Case{ "a root below another bone", 0, 1, 2 } }) {
        writer::BigFile file;
        writer::AddSkin(file, "POLE", {}, scene.Pole);
        std::vector<std::byte>& data = file.Records.front().Data.Bytes;
        std::memcpy(&data[bones + c.Bone * boneSize + links + c.Link * 4], &c.Value, 4);
        ReadCursor_K cursor(data);
        Skel_K       skeleton;
        skeleton.Load(cursor);
        EXPECT_TRUE(cursor.Failed()) << c.What;
    }
}
