#pragma once

/// The bit of an object in one of the sets that a level saves. The objects of class T are numbered once, in the order
/// in which they come into the level, so that a number stays when others leave. Counting begins anew when all have gone.
template <class T>
class SaveIndex {
public:
    SaveIndex()                            = default;
    SaveIndex(const SaveIndex&)            = delete;
    SaveIndex& operator=(const SaveIndex&) = delete;
    ~SaveIndex() { Release(); }

    void Take()
    {
        if (Index >= 0)
            return;
        Index = Next++;
        ++Holders;
    }

    void Release()
    {
        if (Index >= 0 && --Holders == 0)
            Next = 0;
        Index = -1;
    }

    int Get() const { return Index; }  ///< -1: none

private:
    static inline int Next    = 0;
    static inline int Holders = 0;

    int Index = -1;
};
