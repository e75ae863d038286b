#pragma once

#include "Base/BnkDynArray_K.h"
#include "Base/Maths_K.h"

#include <array>
#include <cstdint>

/// The engine's one stock of matrices, for whatever needs a new matrix each frame while the last one is still read:
/// nodes, bones, cameras, mirror images.
///
/// A slot stands for two matrices, one for even and one for odd frames. Only who writes takes the matrix of the
/// frame (WriteMatrix) and keeps its address; readers use the last one written, however long ago that was.
/// Matrices never move: an address is good as long as its slot.
class Mat4x4Buffer_K : public EngineAllocated {
public:
    static constexpr int Capacity = 14000;  ///< what a level should do with; the stock grows beyond it, and says so once

    Mat4x4Buffer_K();  ///< registers its console command

    uint32_t NewSlot();
    void     FreeSlot(uint32_t slot);

    Mat4x4& GetMatrix(uint32_t slot, int parity);
    /// The slot's matrix of this frame, for whoever is about to write it.
    Mat4x4& WriteMatrix(uint32_t slot) { return GetMatrix(slot, Parity); }
    /// How many matrices the slot holds by now: 0 to 2.
    int CountMatrices(uint32_t slot) const;

    /// At the beginning of each drawn frame.
    void SwapFrames() { Parity = 1 - Parity; }

    int  GetUsedCount() const { return Matrices.GetCount() - FreeMatrices.GetCount(); }
    int  GetPeakCount() const { return Matrices.GetCount(); }
    int  GetFreeSlotCount() const { return FreeSlots.GetCount(); }
    void PrintUsage() const;

private:
    using Pair = std::array<Mat4x4*, 2>;  ///< one matrix for each parity; null: none yet

    Mat4x4* AllocMatrix();
    /// Adds slots, to be handed out in increasing or in decreasing order.
    void AddSlots(int count, bool increasing);

    BnkDynArray_K<Mat4x4>       Matrices;      ///< one more whenever none is free
    DynPtrArray_K<Mat4x4, 1024> FreeMatrices;  ///< the last is handed out next
    DynArray_K<Pair, 1024>      Slots;
    DynArray_K<uint32_t, 1024>  FreeSlots;
    int                         Parity = 0;
};
