#pragma once

#include "Base/DynArray_K.h"

#include <algorithm>

class Node_K;

/// The living agents of one class, in the order in which they joined. A member leaves in its destructor at the latest;
/// the storage goes with the last one, so that a static list keeps nothing when the engine ends.
template <class T>
class InstanceList {
public:
    /// False when it is a member already.
    bool Add(T& member)
    {
        if (IndexOf(member) >= 0)
            return false;
        Members.Add(&member);
        return true;
    }

    /// Those behind it move down by one. Nothing happens for one that is no member.
    void Remove(const T& member)
    {
        const int index = IndexOf(member);
        if (index < 0)
            return;
        Members.Remove(index);
        if (Members.IsEmpty())
            Members.Compact();
    }

    int IndexOf(const T& member) const  ///< -1: no member
    {
        const auto place = std::find(begin(), end(), &member);
        return place == end() ? -1 : static_cast<int>(place - begin());
    }

    T* FindByNode(const Node_K* node) const
    {
        const auto place = std::find_if(begin(), end(), [&](T* member) { return node && member->GetNode().Get() == node; });
        return place == end() ? nullptr : *place;
    }

    /// For actions that may make members join or leave.
    template <class Action>
    void ForEach(Action&& action) const
    {
        for (int i = 0; i < GetCount(); ++i)
            action(*Members[i]);
    }

    int  GetCount() const { return Members.GetCount(); }
    bool IsEmpty() const { return Members.IsEmpty(); }
    T&   operator[](int index) const { return *Members[index]; }

    T* const* begin() const { return Members.begin(); }
    T* const* end() const { return Members.end(); }

private:
    DynPtrArray_K<T, 8> Members;
};
