/*
 * Loads a tree's settings and links to its parts, resolves those links, and passes the mark on to
 * the parts so that they stay alive.
 */
#include "Scene/Tree_K.h"

#include "Kernel/Console_K.h"

void Tree_K::Load(ReadCursor_K& cursor)
{
    Parts.SetSize(static_cast<int>(cursor.ReadCount(sizeof(Name_K))));
    for (auto& part : Parts)
        part.Load(cursor);
    Word = cursor.Read<uint32_t>();
    cursor.ReadInto(std::span(Settings));
    Branches.Load(cursor);
    // Damage is reported and nothing more: the tree keeps what was read.
    if (cursor.Failed())
        Console_K::PrintError("Tree %s is damaged", GetName().c_str());
}

void Tree_K::PostLoad1()
{
    Object_K::PostLoad1();
    for (auto& part : Parts)
        part.Resolve(*this);
}

bool Tree_K::MarkUsed()
{
    if (!Object_K::MarkUsed())
        return false;
    for (const auto& part : Parts)
        part.MarkUsed();
    return true;
}
