/*
 * Reads one record of a world's sub-level table and makes its references to other records fit that
 * table. The whole table's size is passed in, so a record may name places further on that haven't
 * been read yet.
 */
#include "Scene/SubLevelRecord.h"

#include "Base/ReadCursor_K.h"

#include <algorithm>

namespace {

constexpr size_t LongestName = 255;

/// Places outside the table are dropped.
void LoadPlaces(ReadCursor_K& cursor, DynArray_K<uint32_t>& places, int count)
{
    places.Load(cursor);
    // The comparison is unsigned: with 5 records, places 5 and 0xFFFFFFFF both go.
    const auto end = std::remove_if(places.begin(), places.end(), [&](uint32_t place) { return place >= static_cast<uint32_t>(count); });
    places.SetSize(static_cast<int>(end - places.begin()));
}

}  // namespace

bool SubLevelRecord::Load(ReadCursor_K& cursor, int count)
{
    Kind     = static_cast<Type>(cursor.Read<int32_t>());
    Includer = cursor.Read<int32_t>();
    Id       = cursor.Read<int32_t>();
    cursor.ReadInto(std::span(Words));
    Outline.Load(cursor);

    const auto        text  = cursor.Take(cursor.ReadCount(1));
    const auto* const first = reinterpret_cast<const char*>(text.data());
    // The name ends at the first zero, or after 255 characters.
    Name.assign(first, std::find(first, first + std::min(text.size(), LongestName), '\0'));

    LinkedIds.Load(cursor);
    LoadPlaces(cursor, Companions, count);
    LoadPlaces(cursor, Rivals, count);
    if (Includer >= count)
        Includer = -1;
    return !cursor.Failed();
}
