/*
 * Borrows copies of a shared library object and spare nodes from the bank until it runs out, then
 * gives some back. A row is asked for first, and its number is used in the calls that take, return
 * and release. The object has to be in a loaded library that the system datas know, or the bank
 * finds no row for it.
 */
#include "Games/ObjectBankManager_K.h"

#include "Base/ReadCursor_K.h"
#include "Kernel/ClassManager_K.h"
#include "Rendering/SystemDatas_K.h"
#include "Scene/GameObj_K.h"
#include "Scene/Lights/LightData_K.h"
#include "Scene/Lights/Light_K.h"
#include "Scene/Node_K.h"
#include "TestEngine.h"

#include <gtest/gtest.h>

TEST(ObjectBankManager_K, LendsNodesAndCopies)
{
    TestEngine      engine;
    ClassManager_K& classes = *gData.ClassMgr;

    // A library with one object.
    const Name_K  stone                = K_NameCrc("STONE");
    Node_K* const source               = static_cast<Node_K*>(classes.NewResourceObject(K_NameCrc("Node_K"), stone).GetObject());
    source->Object                     = classes.New<Light_K>("Light_K").Get();
    source->ObjectDatas                = classes.New<LightData_K>("LightData_K").Get();
    // A count of one, followed by the name of that one object.
    const uint32_t            stored[] = { 1, stone };
    ReadCursor_K              cursor(std::as_bytes(std::span(stored)));
    const HandleTo<GameObj_K> library = classes.New<GameObj_K>("GameObj_K");
    library->Load(cursor);
    library->PostLoad1();
    gData.SystemDatas->AddWorldLib(library);

    ObjectBankManager_K& bank = *gData.ObjectBankMgr;
    HandleTo<Object_K>   geometry;
    EXPECT_EQ(bank.GetSharedGameObj(K_NameCrc("FEATHER"), 1, geometry), ObjectBankManager_K::NoRow);
    const int row = bank.GetSharedGameObj(stone, 2, geometry);
    ASSERT_GE(row, 0);
    EXPECT_EQ(geometry.Get(), source->Object);
    // Asking again gives the same row and raises its copies to 3, not to 2 + 3, so the fourth take
    // below comes back empty.
    EXPECT_EQ(bank.GetSharedGameObj(stone, 3, geometry), row);

    EXPECT_EQ(classes.CheckHandles(), 0);  // the bank holds what is in it
    HandleTo<ObjectDatas_K> copies[4];
    for (HandleTo<ObjectDatas_K>& copy : copies)
        copy = bank.TakeInstance(row);
    EXPECT_TRUE(copies[2]);
    EXPECT_FALSE(copies[3]);
    const HandleTo<ObjectDatas_K> first = copies[0];
    bank.ReturnInstance(row, copies[0]);
    EXPECT_EQ(bank.TakeInstance(row), first);

    // The row was asked for twice and needs two releases. After the second it can be set up anew,
    // and copies still out do not count against it.
    bank.ReleaseSharedGameObj(row);
    EXPECT_FALSE(bank.TakeInstance(row));  // all three are out still
    bank.ReleaseSharedGameObj(row);
    EXPECT_EQ(bank.GetSharedGameObj(stone, 1, geometry), row);
    EXPECT_TRUE(bank.TakeInstance(row));

    HandleTo<Node_K> nodes[ObjectBankManager_K::NodeCount + 1];
    for (HandleTo<Node_K>& node : nodes)
        node = bank.TakeNode();
    EXPECT_TRUE(nodes[ObjectBankManager_K::NodeCount - 1]);
    EXPECT_FALSE(nodes[ObjectBankManager_K::NodeCount]);
    // This node was never lent by the bank. Were it accepted, the empty bank would have a node to
    // give.
    HandleTo<Node_K> stranger(source);
    bank.ReturnNode(stranger);
    EXPECT_FALSE(bank.TakeNode());
    bank.ReturnNode(nodes[5]);
    // Returning clears the caller's handle, so the node cannot be used by mistake after it went
    // back.
    EXPECT_TRUE(nodes[5].IsNull());
    EXPECT_TRUE(bank.TakeNode());
}
