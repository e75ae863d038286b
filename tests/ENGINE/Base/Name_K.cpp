/*
 * Pins the ids of names and the checksum of raw bytes as exact numbers, since ids already stored
 * must go on matching.
 */
#include "Base/Name_K.h"

#include <gtest/gtest.h>

TEST(Name, IdsAreTheStoredOnes)
{
    EXPECT_EQ(K_NameCrc("abc"), 0xF5D3E796u);
    EXPECT_EQ(K_NameCrc("ABC"), 0xF5D3E796u);
    EXPECT_EQ(K_NameCrc("a"), 0xA864DB20u);
    EXPECT_EQ(K_NameCrc("abc", 0xFFFFFFFFu), 0x262A3D24u);
    EXPECT_EQ(K_NameCrc(""), 0u);
    EXPECT_NE(K_NameCrc("\xC9"), K_NameCrc("\xE9"));  // accented letters keep their case
}

TEST(Name, BufferChecksum)
{
    const std::array bytes{ std::byte{ 'a' }, std::byte{ 'b' }, std::byte{ 'c' } };
    EXPECT_EQ(K_BufferCrc(bytes), 0x2C17398Cu);
    // Without bytes the start value comes back unchanged.
    EXPECT_EQ(K_BufferCrc({}, 7u), 7u);
}
