/*
 * Turns a list of fields into a table indexed by field id, giving each field its offset and the
 * record its total size.
 */
#include "Services/NetDataSet_K.h"

#include "Base/Assert_K.h"

#include <algorithm>

uint16_t NetDataSet_K::GetFieldSize(const Field& field)
{
    switch (field.Type) {
    case Bytes: return field.Size;
    case Vector: return 12;
    case Rotation: return 16;
    default: return 0;
    }
}

void NetDataSet_K::SetDescriptor(int index, std::span<const Field> fields, uint16_t id, uint32_t param1, uint32_t param2)
{
    K_Assert(index >= 0 && index < MaxDescriptors, "HandleGOD<NB_MAX_DESCRIPTORS", "NetDataSet: To few Descriptors");
    // Resets Size to 0, from which the offsets below are counted.
    ClearDescriptor(index);
    Descriptor& descriptor = Descriptors[static_cast<size_t>(index)];
    descriptor.Id          = id;
    descriptor.Param1      = param1;
    descriptor.Param2      = param2;

    uint16_t highest = 0;
    for (const Field& field : fields)
        highest = std::max(highest, field.Id);
    // Ids 2 and 5 make six slots, of which four stay empty.
    descriptor.Slots.SetSize(highest + 1);
    for (const Field& field : fields) {
        const uint16_t size        = GetFieldSize(field);
        // The size so far is the offset: 6 Bytes, then a Vector, lie at 0 and 6 and make 18.
        descriptor.Slots[field.Id] = { static_cast<uint16_t>(field.Type), size, static_cast<uint16_t>(descriptor.Size) };
        descriptor.Size += size;
    }
}
