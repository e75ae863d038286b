#pragma once

#include "Base/DynArray_K.h"
#include "Base/Name_K.h"
#include "Kernel/Handle_K.h"

#include <array>

class Node_K;
class ObjectDatas_K;
class Object_K;

/// Ready nodes and object data for short-lived things, so that throwing a handful of stones allocates nothing.
/// Whoever throws asks for a row of copies of a library object once, and takes and returns nodes and copies as needed.
class ObjectBankManager_K : public EngineAllocated {
public:
    static constexpr int NodeCount = 128;
    static constexpr int NoRow     = -1;

    ObjectBankManager_K();

    /// A row with at least so many copies of the object's data, shared by all who ask for that object.
    /// NoRow when no loaded library has it.
    int GetSharedGameObj(Name_K object, int count, HandleTo<Object_K>& geometry);
    /// Once for each time it was asked for. The last one frees the row.
    void ReleaseSharedGameObj(int row);

    // Null when all are in use.
    HandleTo<Node_K>        TakeNode();
    HandleTo<ObjectDatas_K> TakeInstance(int row);
    // What isn't from the bank is ignored. The caller's handle becomes null.
    void ReturnNode(HandleTo<Node_K>& node);
    void ReturnInstance(int row, HandleTo<ObjectDatas_K>& instance);

    void MarkUsed();  ///< the handle manager's mark pass
    void Minimize();

private:
    template <class T>
    struct Item {
        HandleTo<T> Handle;
        bool        IsTaken = false;
    };
    struct Row {
        Name_K                             Object = 0;
        int                                Users  = 0;  ///< 0: free
        DynArray_K<Item<ObjectDatas_K>, 8> Instances;
    };
    bool IsRow(int row) const { return row >= 0 && row < Rows.GetCount() && Rows[row].Users > 0; }

    DynArray_K<Row, 16>                 Rows;
    std::array<Item<Node_K>, NodeCount> Nodes;
};
