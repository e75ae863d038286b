/*
 * Checks the register of classes: which is a kind of which, how clones relate to their source, and
 * how objects are made, named and found. TestObjects is the manager under test, with a console
 * that takes commands and keeps their output for comparison. Classes are registered before
 * anything is made from them, parents before children.
 */
#include "Kernel/ClassManager_K.h"

#include "Resources/ResourceObject_K.h"
#include "Run/EngineClasses_K.h"
#include "TestObjects.h"

#include <gtest/gtest.h>

namespace {

TEST(ClassManager, KindsFollowTheRegisteredParents)
{
    TestObjects objects;
    K_RegisterEngineClasses();

    const struct {
        const char *name, *base;
        bool        isKind;
    } cases[] = {
        { "ObjectsBreak_K", "ObjectMove_K", true },
        { "ObjectsBreak_K", "Manipulator_K", true },
        { "ObjectsBreak_K", "Object_K", false },
        { "Occluder_K", "Object_K", true },
        { "World_K", "World_K", false },  // a proper ancestor only
    };
    for (const auto& c : cases)
        EXPECT_EQ(objects.IsKindOf(K_NameCrc(c.name), K_NameCrc(c.base)), c.isKind) << c.name << " " << c.base;

    EXPECT_TRUE(objects.NewObjectByName("Manipulator_K").IsNull());  // abstract
    EXPECT_TRUE(objects.NewObjectByName("Nothing_K").IsNull());
}

TEST(ClassManager, ACloneIsAKindOfItsSource)
{
    TestObjects objects;
    // Registered without a function to make it, so Root serves as a parent only.
    objects.RegisterClass("Root", "", nullptr);
    objects.RegisterClass<ResourceObject_K>("Guard", "Root");
    objects.Console.ExecuteLine("CloneClass Soldier Guard");
    // The second try must be refused and leave one clone, which CollectClones confirms below. The
    // third names a source that does not exist.
    objects.Console.ExecuteLine("CloneClass Soldier Guard");
    objects.Console.ExecuteLine("CloneClass Other Nobody");
    const std::string output = objects.Console.TakeOutput();
    EXPECT_NE(output.find("Class already a clone|"), std::string::npos) << output;
    EXPECT_NE(output.find("Unknow Class to be cloned|"), std::string::npos) << output;

    const Handle_K soldier = objects.NewObjectByName("Soldier");
    for (const char* kind : { "Soldier", "Guard", "Root" })
        EXPECT_TRUE(objects.IsObjectKindOf(soldier, K_NameCrc(kind))) << kind;
    // Asked by class names alone, the clone is no kind of its source. Only the question about an
    // object follows the clone to Guard and on to Root.
    EXPECT_FALSE(objects.IsKindOf(K_NameCrc("Soldier"), K_NameCrc("Guard")));

    DynArray_K<Name_K> clones;
    EXPECT_EQ(objects.CollectClones(K_NameCrc("Guard"), clones), 1);
    Name_K source = 0;
    EXPECT_TRUE(objects.GetCloneSource(*objects.GetClassRecord(soldier), source));
    EXPECT_EQ(source, K_NameCrc("Guard"));
}

TEST(ClassManager, ObjectsAreFoundByNameAndClass)
{
    TestObjects objects;
    objects.RegisterClass("Root", "", nullptr);
    objects.RegisterClass<ResourceObject_K>("A", "Root");
    objects.RegisterClass<ResourceObject_K>("B", "Root");
    const Name_K   a = K_NameCrc("A"), b = K_NameCrc("B"), tom = K_NameCrc("Tom"), tim = K_NameCrc("Tim");
    const Handle_K first = objects.NewObjectNamed(a, tom), second = objects.NewObjectNamed(b, tom);
    // From here the object is called Tim while its record says Tom. FindObjectByNameId and
    // FindObjectInClass go by the record, FindObject and FindObjectByObjectName by the object
    // itself.
    second.GetObject()->SetName(tim, false);  // its record keeps the first name

    // Both records are called Tom, and the object made first is found.
    EXPECT_EQ(objects.FindObjectByNameId(tom), first);
    EXPECT_EQ(objects.FindObjectInClass(tom, b), second);
    EXPECT_EQ(objects.FindObject(tim, b), second);
    EXPECT_TRUE(objects.FindObject(tom, b).IsNull());
    EXPECT_EQ(objects.FindObjectByObjectName(tim), second);
    // A name of 0 matches nothing.
    EXPECT_TRUE(objects.FindObjectByNameId(0).IsNull());

    objects.Console.TakeOutput();
    EXPECT_TRUE(objects.AssumeGetResourceObject("DB:>NOTHING").IsNull());
    EXPECT_EQ(objects.Console.TakeOutput(), "AssumeGetResourceObject Failed DB:>NOTHING|");

    DynArray_K<Handle_K> found;
    // Objects of derived classes are not collected, so Root gives an empty list. The call still
    // returns true, as the class is known.
    EXPECT_TRUE(objects.CollectObjectsOfClass(K_NameCrc("Root"), found));
    EXPECT_TRUE(found.IsEmpty());
    EXPECT_TRUE(objects.CollectObjectsOfClass(a, found));
    EXPECT_EQ(found.GetCount(), 1);
}

TEST(ClassManager, GeneratedNamesCountObjects)
{
    TestObjects objects;
    const int   index = objects.RegisterClass<ResourceObject_K>("Box", "");
    EXPECT_EQ(objects.NewObjectByName("Box").GetObject()->GetNameId(), K_NameCrc(K_MakeObjectName(index, 0)));
    // The second box gets 2 and not 1, so the numbers in generated names must not be taken as
    // consecutive.
    EXPECT_EQ(objects.NewObjectByName("Box").GetObject()->GetNameId(), K_NameCrc(K_MakeObjectName(index, 2)));
}

}  // namespace
