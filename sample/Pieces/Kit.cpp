#include "Pieces/Kit.h"

#include "Cast/Critters/Wisp.h"

bool WriteKit(const std::string& folder)
{
    Bundle kit;
    AddMaterials(kit);
    AddMissionIcons(kit);
    AddEffects(kit);
    AddGroundMaterials(kit);
    AddSmellPictures(kit);
    AddJetEffects(kit);
    OfferCompanion(kit);
    AddFont(kit);
    AddInterface(kit);
    kit.AddLibraries("KIT");
    return kit.File.Save(folder + "/DATAS/KIT.DPC");
}
