/*
 * Deals out matrices through numbered slots, with room in a slot for one matrix per frame parity.
 * One free list holds slot numbers and another holds matrices that were given back. A new slot
 * gets a matrix for the current parity only, GetMatrix adds the other at first need, and FreeSlot
 * puts both back on the list.
 */
#include "Rendering/Mat4x4Buffer_K.h"

#include "Animation/Skel_K.h"
#include "Kernel/ClassManager_K.h"
#include "Kernel/Console_K.h"
#include "Kernel/Globals_K.h"
#include "Scene/Node_K.h"

namespace {

// 14000 / 3 gives 4666 slots to begin with.
constexpr int FirstSlots = Mat4x4Buffer_K::Capacity / 3;
constexpr int MoreSlots  = 1024;

}  // namespace

Mat4x4Buffer_K::Mat4x4Buffer_K()
{
    // Must come before NewSlot. The free list is filled from 4665 down to 0, and NewSlot takes
    // from its end, so it gets slot 0.
    AddSlots(FirstSlots, true);
    NewSlot();  // slot 0 stays ours: whoever holds it by mistake writes nobody's matrix

    gData.Cons->AddCommand(
        "GetMatrixUsage",
        [] {
            gData.MatrixBuffer->PrintUsage();
            return true;
        },
        "No Comment");
}

void Mat4x4Buffer_K::AddSlots(int count, bool increasing)
{
    const int first = Slots.GetCount();
    Slots.SetSize(first + count);
    for (int i = 0; i < count; ++i)
        FreeSlots.Add(static_cast<uint32_t>(first + (increasing ? count - 1 - i : i)));
}

Mat4x4* Mat4x4Buffer_K::AllocMatrix()
{
    if (FreeMatrices.IsEmpty()) {
        // Nothing here shrinks Matrices, so its count equals Capacity only once, when matrix 14001
        // is wanted. The matrix is added all the same.
        if (Matrices.GetCount() == Capacity)
            Console_K::PrintError("Increase User_NbMatrix in your Config_K.cpp");
        return &Matrices.Add();
    }
    // A matrix from the free list still holds its last owner's values, so it is reset before it
    // goes out.
    Mat4x4* const matrix = FreeMatrices[FreeMatrices.GetCount() - 1];
    FreeMatrices.SetSize(FreeMatrices.GetCount() - 1, true);
    *matrix = {};
    return matrix;
}

uint32_t Mat4x4Buffer_K::NewSlot()
{
    if (FreeSlots.IsEmpty())
        AddSlots(MoreSlots, false);
    const uint32_t slot = FreeSlots[FreeSlots.GetCount() - 1];
    FreeSlots.SetSize(FreeSlots.GetCount() - 1, true);
    Slots[slot][Parity] = AllocMatrix();
    return slot;
}

void Mat4x4Buffer_K::FreeSlot(uint32_t slot)
{
    for (Mat4x4* const matrix : Slots[slot])
        if (matrix)
            FreeMatrices.Add(matrix);
    // NewSlot fills one parity only, so an old pointer left in the other would let two slots write
    // the same matrix once it is handed out again.
    Slots[slot] = {};
    FreeSlots.Add(slot);
}

Mat4x4& Mat4x4Buffer_K::GetMatrix(uint32_t slot, int parity)
{
    // A reference to the pointer, so that the new matrix stays in the slot for later calls.
    Mat4x4*& matrix = Slots[slot][parity];
    if (!matrix)
        matrix = AllocMatrix();
    return *matrix;
}

int Mat4x4Buffer_K::CountMatrices(uint32_t slot) const
{
    return (Slots[slot][0] != nullptr) + (Slots[slot][1] != nullptr);
}

void Mat4x4Buffer_K::PrintUsage() const
{
    Console_K::PrintError("Matrix Usage");

    DynArray_K<Handle_K> nodes;
    gData.ClassMgr->CollectObjectsOfClass(K_NameCrc("Node_K"), nodes);
    int matrices = 0;
    for (Handle_K node : nodes)
        matrices += CountMatrices(static_cast<const Node_K*>(node.GetObject())->GetMatrixSlot());
    Console_K::PrintError("%d Nodes - %d/%d Matrix", nodes.GetCount(), matrices, 2 * nodes.GetCount());

    DynArray_K<Handle_K> skeletons;
    gData.ClassMgr->CollectObjectsOfClass(K_NameCrc("Skel_K"), skeletons);
    int bones = 0;
    matrices  = 0;
    for (Handle_K skeleton : skeletons) {
        if (const BoneNode_K* const root = static_cast<const Skel_K*>(skeleton.GetObject())->GetRoot()) {
            // The running totals go in as arguments and are replaced by the result, not added to
            // it.
            bones    = root->CountTree(bones);
            matrices = root->CountMatrices(matrices);
        }
    }
    Console_K::PrintError("%d Skel - %d Bones - %d/%d Matrix", skeletons.GetCount(), bones, matrices, 2 * bones);
}
