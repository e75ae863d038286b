/*
 * Checks the containers that hand out places for elements: one keeps addresses fixed, one hands
 * out pointers to linked records, and one hands out 16-bit indices with 0 for none. Freed places
 * are used again and start with fresh values. A text of fixed size is tested beside them.
 */
#include "Base/BnkDynArray_K.h"
#include "Base/BnkLinkArray_K.h"
#include "Base/Memlist_K.h"
#include "Base/String_K.h"

#include <gtest/gtest.h>

#include <memory>

TEST(BnkDynArray, ElementsKeepTheirAddresses)
{
    BnkDynArray_K<int> list;
    int&               first = list.Add();
    first                    = 7;
    for (int i = 1; i < 3000; ++i)
        list.Add() = i;
    EXPECT_EQ(&list[0], &first);
    EXPECT_EQ(first, 7);
    EXPECT_EQ(list[2999], 2999);
    list.Clear();
    // Clear keeps the memory, so the first place returns, with its value reset to 0.
    EXPECT_EQ(&list.Add(), &first);
    EXPECT_EQ(first, 0);
    EXPECT_EQ(list.GetCount(), 1);
}

namespace {

struct Island {
    std::shared_ptr<int> Bodies;
    uint16_t             Next = 0, Previous = 0;
};

template <class Pool>
std::vector<int> Walk(const Pool& pool)
{
    std::vector<int> seen;
    for (uint16_t i = pool.GetFirst(); i; i = pool[i].Next)
        seen.push_back(i);
    return seen;
}

}  // namespace

TEST(BnkLinkArray, TakesTheLowestRecordAndGivesBackWholeChains)
{
    struct Letter {
        Letter* Next = nullptr;
        int     Text = 3;
    };
    BnkLinkArray_K<Letter> pool;
    Letter* const          first = pool.Alloc();
    EXPECT_EQ(pool.GetCapacity(), 256);
    EXPECT_EQ(pool.GetUsed(), 1);
    first->Text = 5;

    Letter* last = first;
    for (int i = 1; i < 300; ++i) {
        last = last->Next = pool.Alloc();
        // Records are neighbours within the first bank of 256; the next bank may lie anywhere.
        EXPECT_TRUE(i >= 256 || last == first + i) << i;
    }
    EXPECT_EQ(pool.GetCapacity(), 512);
    EXPECT_EQ(pool.GetUsed(), 300);

    // Free follows Next to the end of the chain. Cutting the link first saves the first record,
    // while the other 299 go.
    pool.Free(std::exchange(first->Next, nullptr));
    EXPECT_EQ(pool.GetUsed(), 1);
    pool.Trim();
    EXPECT_EQ(pool.GetCapacity(), 256);
    EXPECT_EQ(first->Text, 5);
    pool.Free(first);
    EXPECT_EQ(pool.Alloc(), first);
    EXPECT_EQ(first->Text, 3);
}

TEST(Memlist, GivesIndicesAndWalksTheNewestFirst)
{
    Memlist_K<Island> pool;
    EXPECT_EQ(pool.Alloc(), 1);
    EXPECT_EQ(pool.GetCapacity(), 2);
    pool[1].Bodies                  = std::make_shared<int>(5);
    const std::weak_ptr<int> bodies = pool[1].Bodies;
    EXPECT_EQ(pool.Alloc(), 2);
    EXPECT_EQ(pool.GetCapacity(), 6);
    // Growing must carry live elements over with what they own.
    EXPECT_EQ(*pool[1].Bodies, 5);
    for (int i = 3; i < 10; ++i)
        pool.Alloc();

    pool.Free(1);
    pool.Free(9);
    pool.Free(4);
    // Freeing an index releases what its element held at once, without waiting for reuse.
    EXPECT_TRUE(bodies.expired());
    EXPECT_EQ(Walk(pool), (std::vector<int>{ 8, 7, 6, 5, 3, 2 }));
    // The index freed last is handed out first, and the walk then begins with it.
    EXPECT_EQ(pool.Alloc(), 4);
    EXPECT_EQ(Walk(pool), (std::vector<int>{ 4, 8, 7, 6, 5, 3, 2 }));

    pool.Clear(true);
    EXPECT_EQ(pool.GetCapacity(), 2);
    EXPECT_EQ(pool.Alloc(), 1);
}

TEST(Memlist, AnswersNoneWhenEveryIndexIsUsed)
{
    Memlist_K<Island> pool;
    // Ends at the first 0, which is the answer when no index is left.
    while (pool.Alloc())
        ;
    EXPECT_EQ(pool.GetCount(), 65'529);
}

TEST(String, CutsWhatDoesNotFit)
{
    String_K<8> text;
    text.Sprintf("%d%s", 12, "345678");
    // Eight places hold seven characters and the closing zero, so the eighth digit is lost.
    EXPECT_STREQ(text.Get(), "1234567");
    text.Sprintf("%s", "ab");
    text.CatSprintf("%03d", 4);
    text.Cat(std::string_view("xyz-"));
    EXPECT_STREQ(text.Get(), "ab004xy");
}
