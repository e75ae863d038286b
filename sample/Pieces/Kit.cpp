#include "Pieces/Kit.h"

bool WriteKit(const std::string& folder)
{
    Bundle kit;
    AddMaterials(kit);
    AddMissionIcons(kit);
    AddEffects(kit);
    AddGroundMaterials(kit);
    AddSmellPictures(kit);
    AddJetEffects(kit);
    AddFont(kit);
    AddInterface(kit);
    kit.AddLibraries("KIT");
    return kit.File.Save(folder + "/DATAS/KIT.DPC");
}
