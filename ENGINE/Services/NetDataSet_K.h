#pragma once

#include "Base/DynArray_K.h"

#include <array>
#include <cstdint>
#include <span>

/// Layouts of the records that players of a session would share: which fields there are, how large, and where.
/// Nobody defines one as long as all players sit at this machine.
class NetDataSet_K : public EngineAllocated {
public:
    static constexpr int MaxDescriptors = 64;

    enum FieldType : uint32_t { Bytes = 1, Vector = 2, Rotation = 3 };  ///< any other type takes no room

    struct Field {
        uint16_t Id   = 0;
        uint32_t Type = 0;
        uint16_t Size = 0;  ///< of Bytes only
    };
    struct Slot {
        uint16_t Type   = 0;
        uint16_t Size   = 0;
        uint16_t Offset = 0;  ///< in the record
    };
    struct Descriptor {
        uint16_t         Id   = 0;
        uint32_t         Size = 0;  ///< of the whole record
        DynArray_K<Slot> Slots;     ///< by field id; those of ids that aren't used stay empty
        uint32_t         Param1 = 0;
        uint32_t         Param2 = 0;
    };

    /// Fields lie one behind the other, in the order of the list.
    void              SetDescriptor(int index, std::span<const Field> fields, uint16_t id, uint32_t param1, uint32_t param2);
    void              ClearDescriptor(int index) { Descriptors[static_cast<size_t>(index)] = {}; }
    const Descriptor& GetDescriptor(int index) const { return Descriptors[static_cast<size_t>(index)]; }

    static uint16_t GetFieldSize(const Field& field);

private:
    std::array<Descriptor, MaxDescriptors> Descriptors;
};
