/*
 * Reads a counted run of bytes and makes it Text's content.
 */
#include "Resources/Txt_K.h"

#include "Base/ReadCursor_K.h"

void Txt_K::Load(ReadCursor_K& cursor)
{
    const std::span<const std::byte> bytes = cursor.Take(cursor.ReadCount(1));
    Text.SetMemory(bytes.size(), bytes.data());
}
