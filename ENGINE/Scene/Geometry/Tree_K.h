#pragma once

#include "Scene/Object_K.h"

#include <array>

/// A tree: the resources that it uses, and one record for each level of its branches. Nothing in the engine draws it;
/// the records are kept as they are stored.
class Tree_K : public Object_K {
public:
    Tree_K() : Object_K(GeometryType::Tree) {}

    void Load(ReadCursor_K& cursor) override;
    void PostLoad1() override;
    bool MarkUsed() override;

    /// Settings of one level: how its branches grow, where its leaves sit, and the picture that stands for it far away.
    struct Branch {
        std::array<int32_t, 3>   Indices{ -1, -1, -1 };
        std::array<char, 8>      Name{ 'B', 'r', 'a', 'n', 'c', 'h' };
        std::array<uint8_t, 776> Settings{};
    };
    static_assert(sizeof(Branch) == 796);

    LinkArray<ResourceObject_K> Parts;
    DynArray_K<Branch>          Branches;
    uint32_t                    Word = 0;
    std::array<uint8_t, 20>     Settings{};
};
