/*
 * Writes an object with several levels of detail: a record of shared data, the object itself and,
 * if there is any text for the game, a third record for that. They refer to each other by the CRC
 * of their names. Whether a skeleton is named decides which data the levels refer to, which flags
 * the object gets and whether animations are written.
 */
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
    // Without a skeleton, level "A" refers to "A_DATA". With one, its CRC is repeated for each
    // level, so that the entries still match the count.
    for (const std::string& level : lod.Levels)
        datas.Data.Add(lod.Skeleton.empty() ? K_NameCrc(level + "_DATA") : K_NameCrc(lod.Skeleton));
    // The skeleton goes first here too, even if there is no shadow; 0 is written when both are
    // empty.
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
    data.Add(static_cast<uint32_t>(lod.Boxes.size()));
    for (const Lod::Box& box : lod.Boxes)
        AddCollisionBox(data, box);
    data.Add(uint32_t{ 0 });  // no cylinders
    data.Add(lod.NearFade).Add(lod.FarCut).Add(lod.LevelDistance);
    data.Add(static_cast<uint32_t>(lod.Levels.size()));
    for (const std::string& level : lod.Levels)
        data.AddName(level);
    data.Add(idOf(lod.Shadow));
    // The map hands out its numbers in rising order and each one once, so the entries are sorted
    // in the file.
    const auto addNumbered = [&](const std::map<uint32_t, std::string>& resources) {
        data.Add(static_cast<uint32_t>(resources.size()));
        for (const auto& [number, resource] : resources)
            data.Add(number).AddName(resource);
    };
    // Without a skeleton even the count of animations is missing, rather than 0.
    if (!lod.Skeleton.empty())
        addNumbered(lod.Animations);
    addNumbered(lod.Sounds);
    const std::string defineName = lod.UserDefine.empty() ? "" : std::string(name) + "_DEFINE";
    data.Add(idOf(defineName));
    // The references to the object's record are still in use here, so adding another one must
    // leave it in place.
    if (!defineName.empty())
        file.Add("UserDefine_K", defineName).Data.AddText(lod.UserDefine);
    return record;
}

}  // namespace writer
