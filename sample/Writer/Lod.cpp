#include "Writer/Lod.h"

namespace writer {

Record& AddLod(BigFile& file, std::string_view name, const Lod& lod)
{
    constexpr uint32_t lodFlags = 0x2FFE30;  // with a default agent, and knowing its ground
    constexpr uint16_t lodType  = 5;

    const std::string dataName = std::string(name) + "_DATA";
    const auto idOf = [](const std::string& text) { return text.empty() ? Name_K{ 0 } : K_NameCrc(text); };

    Record& datas = file.Add("LodData_K", dataName);
    AddObjectDatas(datas);
    datas.Data.Add(static_cast<uint32_t>(lod.Levels.size()));
    for (const std::string& level : lod.Levels)
        datas.Data.AddName(level + "_DATA");
    datas.Data.Add(lod.Shadow.empty() ? Name_K{ 0 } : K_NameCrc(lod.Shadow + "_DATA"));
    datas.Data.Add(uint8_t{ 0 });  // it doesn't stand anywhere yet

    Record& record = file.Add("Lod_K", name);
    AddObjectHead(record, { K_NameCrc(dataName), lod.Room, lod.FarFadeStart, lodFlags, lodType });
    Block& data = record.Data;
    data.Add(uint32_t{ 0 }).Add(uint32_t{ 0 }).Add(uint32_t{ 0 }).Add(uint32_t{ 0 });  // shapes: those of the first level serve
    data.Add(lod.NearFade).Add(lod.FarCut).Add(lod.LevelDistance);
    data.Add(static_cast<uint32_t>(lod.Levels.size()));
    for (const std::string& level : lod.Levels)
        data.AddName(level);
    data.Add(idOf(lod.Shadow));
    data.Add(uint32_t{ 0 });  // sounds of its own
    data.Add(Name_K{ 0 });
    return record;
}

} // namespace writer
