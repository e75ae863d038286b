/*
 * Writes two kinds of light. A directional one becomes an object and a record of shared data; a
 * lamp becomes a single object whose bounds follow from its range. Both give the object colour and
 * intensity apart, and store their product as well, the first in its shared data and the second in
 * the object itself.
 */
#include "Writer/Light.h"

#include "Writer/Object.h"

namespace writer {

namespace {

constexpr uint32_t LightFlags = 0xFFE30 | 0x100000;  // lit

}  // namespace

Record& AddLight(BigFile& file, std::string_view name, const Light& light)
{
    // The object's head refers to the shared data by the CRC of this name, so both records must be
    // made from the same string.
    const std::string dataName  = std::string(name) + "_DATA";
    const Vec3f       direction = light.Orientation.RotateVec3(K_ForwardAxis);

    Record& datas = file.Add("LightData_K", dataName);
    AddObjectDatas(datas);
    datas.Data.AddRecord<12>(direction).AddRecord<12>(light.Color * light.Intensity).AddRecord<12>(Vec3f());
    datas.Data.Add(LightFlags).AddRecord<12>(light.Ambient);

    Record& record = file.Add("Light_K", name);
    AddObjectHead(record, { .Datas = K_NameCrc(dataName), .Flags = LightFlags, .Type = 12 });
    record.Data.AddRecord<16>(light.Orientation).AddRecord<12>(direction).AddRecord<12>(light.Color).Add(light.Intensity);
    record.Data.AddRecord<12>(light.Ambient).AddRecord<12>(Vec3f());
    return record;
}

Record& AddOmni(BigFile& file, std::string_view name, const Omni& omni)
{
    // A cube about the lamp's own origin that holds its whole reach: a Range of 4 gives -4 to 4 on
    // each axis.
    Bounds room;
    room.Add({ -omni.Range, -omni.Range, -omni.Range });
    room.Add({ omni.Range, omni.Range, omni.Range });
    Record&            record  = file.Add("Omni_K", name);
    constexpr uint32_t shadows = 0x400000, preferred = 0x10000000;

    uint32_t flags = 0x100030;  // without a bit of 0xFFE00: by these, objects refuse lamps
    // AddMeshBody clears RoomLampFlag from the meshes that take room lamps; a mesh that keeps the
    // bit refuses them.
    flags |= (omni.CastsShadows ? shadows : 0) | (omni.OutshinesAll ? preferred : 0) | (omni.IsRoomLamp ? RoomLampFlag : 0);
    AddObjectHead(record, { .Room = room, .Flags = flags, .Type = 16 });
    record.Data.AddRecord<64>(Mat4x4()).AddRecord<12>(omni.Color).Add(omni.Intensity).AddRecord<12>(omni.Color * omni.Intensity);
    for (const float value : { 0.0f, 0.0f, 0.0f, 0.0f, omni.FadeStart, omni.Range })
        record.Data.Add(value);
    record.Data.Add(Name_K{ 0 });  // material animation
    return record;
}

}  // namespace writer
