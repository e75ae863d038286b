#pragma once

#include "Kernel/DynArray_K.h"
#include "Kernel/Maths_K.h"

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
    static constexpr int Capacity = 14000;

    Mat4x4Buffer_K();  ///< registers its console command

    /// Ends the program when the stock is used up.
    uint16_t NewSlot();
    void     FreeSlot(uint16_t slot);

    Mat4x4& GetMatrix(uint16_t slot, int parity);
    /// The slot's matrix of this frame, for whoever is about to write it.
    Mat4x4& WriteMatrix(uint16_t slot) { return GetMatrix(slot, Parity); }
    /// How many matrices the slot holds by now: 0 to 2.
    int     CountMatrices(uint16_t slot) const;

    /// At the beginning of each drawn frame.
    void SwapFrames() { Parity = 1 - Parity; }
    int  GetParity() const { return Parity; }

    int  GetUsedCount() const { return Capacity - FreeMatrices.GetCount(); }
    int  GetPeakCount() const { return Peak; }
    int  GetFreeSlotCount() const { return FreeSlots.GetCount(); }
    void PrintUsage() const;

private:
    using Pair = std::array<uint16_t, 2>;  ///< one matrix for each parity; 0: none yet

    uint16_t AllocMatrix();
    /// Adds slots, to be handed out in increasing or in decreasing order.
    void     AddSlots(int count, bool increasing);

    DynArray_K<Mat4x4>         Matrices;      ///< the first one is never handed out: 0 means none
    DynArray_K<uint16_t>       FreeMatrices;  ///< the last is handed out next
    DynArray_K<Pair, 1024>     Slots;
    DynArray_K<uint16_t, 1024> FreeSlots;
    int                        Parity = 0;
    int                        Peak   = 0;
};
