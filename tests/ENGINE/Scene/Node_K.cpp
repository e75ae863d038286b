/*
 * Checks the node tree: how world places follow from the fathers, what becomes of sons when a
 * father goes, how nodes are found, and how light and fog are passed down. Setters change the
 * local values; marking a node and updating the world then carries them to what hangs below.
 * CheckHandles frees what is no longer held, so tests about lifetime put a handle into Roots or
 * rely on links from the world's root.
 */
#include "Scene/Node_K.h"

#include "Scene/Lights/HFogData_K.h"
#include "Scene/Lights/LightData_K.h"
#include "Scene/Lights/Light_K.h"
#include "TestScene.h"

#include <gtest/gtest.h>

namespace {

void ExpectAt(const Node_K& node, const Vec3f& place)
{
    const Vec3f is = node.GetWorldPosition();
    EXPECT_NEAR(is.x, place.x, 1e-4f);
    EXPECT_NEAR(is.y, place.y, 1e-4f);
    EXPECT_NEAR(is.z, place.z, 1e-4f);
}

const Quat QuarterTurn = Quat::SetAxisAngle(K_Pi / 2, K_UpAxis);  // +z goes to +x

}  // namespace

TEST(Node_K, FollowsItsFather)
{
    TestScene     scene;
    Node_K* const arm  = scene.AddNode({ 10, 0, 0 });
    Node_K* const hand = scene.AddNode({ 0, 0, 2 }, arm);
    arm->SetRotation(QuarterTurn);
    arm->SetScale(3);
    scene.World->Update(0);

    // The hand's 2 along z is turned to +x and tripled by the arm: 10 + 2 * 3 = 16.
    ExpectAt(*hand, { 16, 0, 0 });
    EXPECT_FLOAT_EQ(hand->WorldScale, 3);
    EXPECT_TRUE(hand->GetInvWorldMatrix().TransformPoint({ 16, 0, 0 }).IsEqual({}));

    // Only what was marked is computed.
    arm->SetPosition({ 20, 0, 0 });
    scene.World->Update(0);
    ExpectAt(*hand, { 16, 0, 0 });
    // Marking the arm is enough for the hand to follow: 20 + 6 = 26.
    arm->InvalidateTransform();
    scene.World->Update(0);
    ExpectAt(*hand, { 26, 0, 0 });
}

TEST(Node_K, KeepsItsLastMatrixUntilItMoves)
{
    TestScene     scene;
    Node_K* const still = scene.AddNode({ 1, 2, 3 });
    Node_K* const moves = scene.AddNode({ 0, 0, 0 });
    scene.World->Update(0);
    for (int frame = 1; frame <= 3; ++frame) {
        gData.MatrixBuffer->SwapFrames();
        // A reference and not a copy: it stays on the matrix of the last frame, so the move below
        // has to write its result elsewhere.
        const Mat4x4& before = moves->GetWorldMatrix();
        moves->SetWorldPosition({ static_cast<float>(frame), 0, 0 });
        scene.World->Update(0);
        // It hasn't moved since the first update, yet its matrix has to outlast the swaps.
        ExpectAt(*still, { 1, 2, 3 });
        ExpectAt(*moves, { static_cast<float>(frame), 0, 0 });
        EXPECT_NEAR(before.GetTranslation().x, frame - 1, 1e-5f);  // whoever still draws the last frame reads this one
    }
}

TEST(Node_K, TakesWorldPlaces)
{
    TestScene     scene;
    Node_K* const father = scene.AddNode({ 5, 0, 5 });
    father->SetRotation(QuarterTurn);
    father->SetScale(2);
    Node_K* const son = scene.AddNode({}, father);
    scene.World->Update(0);

    const float scale = 4;
    // The world values are converted to local ones through the father: the scale becomes 4 / 2 =
    // 2, and his quarter turn is taken out of the rotation.
    son->SetWorldTransform({ 1, 2, 3 }, {}, &scale);
    scene.World->Update(0);
    ExpectAt(*son, { 1, 2, 3 });
    EXPECT_FLOAT_EQ(son->LocalScale, 2);
    EXPECT_NEAR(son->WorldRot.AngleTo({}), 0, 1e-3f);
}

TEST(Node_K, LeavesItsSonsBehindWhereTheyStand)
{
    TestScene            scene;
    Node_K* const        root   = scene.World->GetRoot();
    Node_K* const        father = scene.AddNode({ 5, 0, 0 });
    std::vector<Node_K*> sons;
    // A new son becomes the first, so the list is filled from the front to match the order of the
    // brothers. That makes sons[7] the ball with i = 32.
    for (int i = 0; i < 40; ++i)
        sons.insert(sons.begin(), scene.AddBall({ static_cast<float>(i), 0, 1 }, father));
    father->SetRotation(QuarterTurn);
    scene.World->Update(0);
    // The turn takes (32, 0, 1) to (1, 0, -32), so with the father at x = 5 it stands at (6, 0,
    // -32).
    const Vec3f place = sons[7]->GetWorldPosition();

    // Takes out the father alone. His sons go to the root in the same order and keep their world
    // places, so their local values have to change, and they stay filed for collision.
    father->Remove(false, true);
    scene.World->Update(0);

    EXPECT_EQ(father->Father, nullptr);
    EXPECT_EQ(father->FirstSon, nullptr);
    EXPECT_EQ(father->GetWorld(), nullptr);
    ExpectAt(*father, { 5, 0, 0 });
    Node_K* son = root->FirstSon;
    for (Node_K* expected : sons) {
        ASSERT_EQ(son, expected);
        son = son->NextBrother;
    }
    ExpectAt(*sons[7], place);
    EXPECT_EQ(sons[7]->GetWorld(), scene.World);
    EXPECT_TRUE(sons[7]->CollisionCells.IsFiled());
}

TEST(Node_K, StaysWholeWhenItsFatherIsDeleted)
{
    TestScene     scene;
    Node_K* const father = scene.AddNode({ 5, 0, 0 });
    Node_K* const son    = scene.AddBall({}, father);
    scene.World->Update(0);
    // Holds the son, so that the check of handles frees the father but not him.
    scene.Roots.push_back(son->GetHandle());

    father->Remove(true, true);
    EXPECT_GT(scene.CheckHandles(), 0);
    EXPECT_EQ(son->Father, nullptr);
    // Would reach into the freed father if the link to him were still there.
    son->UpdateTransform();
}

TEST(Node_K, FindsNodesInItsTree)
{
    TestScene     scene;
    Node_K* const branch = scene.AddNode({});
    Node_K* const leaf   = scene.AddBall({}, branch);
    Node_K* const other  = scene.AddNode({});
    leaf->SetName(K_NameCrc("LEAF"), true);
    leaf->AddFlags(NodeFlag::NoAgent, false);

    Node_K* const root = scene.World->GetRoot();
    // The name was given as "LEAF", so the search doesn't care about case.
    EXPECT_EQ(root->FindByName("leaf").Get(), leaf);
    EXPECT_FALSE(branch->FindByNameId(other->GetNameId()));  // stands before it among the brothers
    EXPECT_EQ(root->FindByObjectName(leaf->Object->GetNameId()).Get(), leaf);
    // The root counts as well: root, branch, leaf and other.
    EXPECT_EQ(root->CountNodes(false), 4);
    EXPECT_TRUE(leaf->HasAncestor(*root));
    EXPECT_FALSE(leaf->HasAncestor(*other));
    EXPECT_EQ(leaf->GetRootHandle().Get(), root);

    DynArray_K<Handle_K> found;
    root->CollectByGeometryType(found, GeometryType::Mesh, false);
    // One of the two flags is enough, since the leaf was given NoAgent alone. The result is added
    // behind that of the first call, so the leaf is found twice.
    root->CollectByFlags(found, { NodeFlag::NoAgent, NodeFlag::LodAgent }, NodeFlag::OutOfWorld, false);
    ASSERT_EQ(found.GetCount(), 2);
    EXPECT_EQ(found[0], leaf->GetHandle());
    EXPECT_EQ(found[1], leaf->GetHandle());
}

TEST(Node_K, ARootHoldsItsBrothersAndForgetsThoseThatEnd)
{
    TestScene              scene;
    Node_K&                root    = *scene.World->GetRoot();
    const HandleTo<Node_K> brother = scene.NewNode();
    // The links are set by hand in both directions. The brother isn't put into Roots, so it's the
    // link from the world's root that has to keep it through the check.
    root.NextBrother               = brother.Get();
    brother->PrevBrother           = &root;

    scene.CheckHandles();
    ASSERT_TRUE(brother);
    // The world index has to reach the brother too, which got its place without AddSon.
    root.SetWorldIndex(root.WorldIndex, true);
    EXPECT_EQ(brother->GetWorld(), scene.World);

    // Becoming a son takes the brother out of the row, so the root's link to it has to be cleared.
    root.AddSon(*brother.Get(), false, true);
    EXPECT_EQ(root.NextBrother, nullptr);
}

TEST(Node_K, LightAndFogReachWhatHangsBelowThemWhileTheyAreOn)
{
    TestScene     scene;
    Node_K* const lamp         = scene.AddNode({});
    lamp->Object               = scene.New<Object_K>("Light_K").Get();
    lamp->ObjectDatas          = scene.New<LightData_K>("LightData_K").Get();
    Node_K* const mist         = scene.AddNode({}, lamp);
    auto* const   fog          = scene.New<HFogData_K>("HFogData_K").Get();
    mist->ObjectDatas          = fog;
    const Node_K* const below  = scene.AddNode({}, mist);
    const Node_K* const beside = scene.AddNode({});

    // Going off and on again shows that a change is also taken back. Marking the lamp is enough
    // for what hangs below it, while the node beside it must get neither light nor fog from there.
    for (const bool on : { true, false, true }) {
        lamp->Object->Flags.Put(ObjectFlag::Enabled, on);
        fog->Enabled = on;
        lamp->InvalidateEnvironment();
        scene.World->UpdateEnvironment(true);
        EXPECT_EQ(below->LightEnv == lamp->ObjectDatas, on);
        EXPECT_EQ(below->FogEnv == fog, on);
        EXPECT_NE(beside->LightEnv, lamp->ObjectDatas);
        EXPECT_EQ(beside->FogEnv, nullptr);
    }
}
