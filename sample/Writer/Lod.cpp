#include "Writer/Lod.h"

namespace writer {

Record& AddLod(BigFile& file, std::string_view name, const Lod& lod)
{
    constexpr uint32_t lodFlags = 0x2FFE30;  // with a default agent, and knowing its ground
    constexpr uint32_t skinned  = 0x100100;  // drawn behind the shadows, so that its own doesn't fall on it
    constexpr uint16_t lodType  = 5;

    const std::string dataName = std::string(name) + "_DATA";
    const auto        idOf     = [](const std::string& text) { return text.empty() ? Name_K{ 0 } : K_NameCrc(text); };

    Record& datas = file.Add("LodData_K", dataName);
    AddObjectDatas(datas);
    datas.Data.Add(static_cast<uint32_t>(lod.Levels.size()));
    for (const std::string& level : lod.Levels)
        datas.Data.Add(lod.Skeleton.empty() ? K_NameCrc(level + "_DATA") : K_NameCrc(lod.Skeleton));
    datas.Data.Add(!lod.Skeleton.empty() ? K_NameCrc(lod.Skeleton) : lod.Shadow.empty() ? Name_K{ 0 } : K_NameCrc(lod.Shadow + "_DATA"));
    datas.Data.Add(uint8_t{ 0 });  // it doesn't stand anywhere yet

    Record& record = file.Add("Lod_K", name);
    AddObjectHead(record,
                  { K_NameCrc(dataName), lod.Room, lod.FarFadeStart, lod.Skeleton.empty() ? lodFlags : lodFlags | skinned, lodType });
    Block& data = record.Data;
    data.Add(uint32_t{ 0 });  // no sphere for its shadow
    data.Add(static_cast<uint32_t>(lod.Spheres.size()));
    for (const Lod::Sphere& sphere : lod.Spheres)
        data.AddRecord<16>(sphere.Place).Add(sphere.Flags).AddName(sphere.Name);
    data.Add(uint32_t{ 0 }).Add(uint32_t{ 0 });  // no boxes, no cylinders
    data.Add(lod.NearFade).Add(lod.FarCut).Add(lod.LevelDistance);
    data.Add(static_cast<uint32_t>(lod.Levels.size()));
    for (const std::string& level : lod.Levels)
        data.AddName(level);
    data.Add(idOf(lod.Shadow));
    if (!lod.Skeleton.empty()) {
        data.Add(static_cast<uint32_t>(lod.Animations.size()));
        for (const auto& [number, animation] : lod.Animations)
            data.Add(number).AddName(animation);
    }
    data.Add(uint32_t{ 0 });  // sounds of its own
    data.Add(Name_K{ 0 });
    return record;
}

}  // namespace writer
