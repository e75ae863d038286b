#pragma once

#include "Kernel/ClassNameResManager_K.h"

/// Animations of all models by name, the names of bones and animated parts, and the messages that animations send.
class AnimationManager_K : public ClassNameResManager_K {
public:
    // ---- Names. Models and animations speak of bones, animated nodes and morph targets by these numbers. A name that
    // comes up for the first time gets the next one. ----

    int GetBoneNameIndex(Name_K name) { return Bones.GetIndex(name); }
    int GetNodeNameIndex(Name_K name) { return Nodes.GetIndex(name); }
    int GetMorphNameIndex(Name_K name) { return Morphs.GetIndex(name); }

    /// Once a frame: what was collected since the last call can be read until the next one.
    void SwapMessages() {}

private:
    struct NameTable {
        int GetIndex(Name_K name)
        {
            if (const auto* const known = Indices.Find(name))
                return known->Value;
            const int index = Names.Add(name);
            Indices.Insert(name, index);
            return index;
        }

        HashTableTo<int>   Indices;
        DynArray_K<Name_K> Names;
    };

    NameTable Bones, Nodes, Morphs;
};
