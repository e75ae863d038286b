/*
 * Writes the parts that geometry records have in common: a head into the links of a record, and
 * the flags and colour that open its shared data. The bounding sphere and the box in the head come
 * from the same Bounds.
 */
#include "Writer/Object.h"

namespace writer {

void AddBox(Block& block, const Bounds& room)
{
    const Vec3f centre = room.GetCentre();
    block.AddRecord<16>(Vec4f{ 1, 0, 0, centre.x });
    block.AddRecord<16>(Vec4f{ 0, 1, 0, centre.y });
    block.AddRecord<16>(Vec4f{ 0, 0, 1, centre.z });
    block.AddRecord<12>(room.GetHalfSize());
}

void AddObjectHead(Record& record, const ObjectHead& head)
{
    const Vec3f centre = head.Room.GetCentre();
    // Half the diagonal, so the sphere holds every corner: half sizes 1, 2 and 2 give 3.
    const float radius = head.Room.GetHalfSize().GetNorm();
    record.Links.Add(head.Datas).AddRecord<16>(Vec4f{ centre.x, centre.y, centre.z, radius });
    AddBox(record.Links, head.Room);
    record.Links.Add(radius).Add(head.FarFadeStart).Add(head.Flags).Add(head.Type);
}

void AddObjectDatas(Record& record, uint32_t flags, const Vec4f& color)
{
    record.Data.Add(flags).AddRecord<16>(color);
}

}  // namespace writer
