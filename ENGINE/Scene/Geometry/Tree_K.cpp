/*
 * Reads a tree's four stored pieces in a fixed order; of these, only Parts is later resolved and
 * marked.
 */
#include "Scene/Geometry/Tree_K.h"

void Tree_K::Load(ReadCursor_K& cursor)
{
    Parts.Load(cursor);
    Word = cursor.Read<uint32_t>();
    cursor.ReadInto(std::span(Settings));
    Branches.Load(cursor);
}

void Tree_K::PostLoad1()
{
    Object_K::PostLoad1();
    Parts.Resolve(*this);
}

bool Tree_K::MarkUsed()
{
    if (!Object_K::MarkUsed())
        return false;
    Parts.MarkUsed();
    return true;
}
