/*
 * Names the playable characters from the game's texts and makes P_PAKO's bones movable by code.
 * P_BORIN, P_VESK_M and the computer's racers derive from P_PAKO and so register the same bones,
 * while P_PAKO_R only shares his name.
 */
#include "Creatures/PlayerCharacters.h"

#include "Animation/AnimationManager_K.h"
#include "Creatures/CreaturesBoneManip.h"
#include "Kernel/Globals_K.h"
#include "Kernel/Language_K.h"
#include "Vocabulary/Names.h"
#include "Vocabulary/Texts.h"

void P_PAKO::OnRegisterInGame(HandleTo<Game_K> game)
{
    Player_G::OnRegisterInGame(game);
    CreaturesBoneManip* const bones = GetBoneManip();
    if (!bones)
        return;
    // The base has to register first. Without a bone manipulator he simply goes without these
    // three bones.
    bones->AddBone(Bone::Pelvis);
    bones->AddBone(Bone::Neck);
    bones->AddBone(gData.AnimationMgr->GetBoneNameIndex(Names::RollBone));
}

std::string P_PAKO::GetDisplayName() const
{
    return Language_K::GetText(TextId::FirstPlayer);
}

std::string P_PAKO_R::GetDisplayName() const
{
    return Language_K::GetText(TextId::FirstPlayer);
}

std::string P_BORIN::GetDisplayName() const
{
    return Language_K::GetText(TextId::SecondPlayer);
}

std::string P_VESK_M::GetDisplayName() const
{
    return Language_K::GetText(TextId::ThirdPlayer);
}

std::string P_AIBROM::GetDisplayName() const
{
    return Language_K::GetText(TextId::FourthPlayer);
}

std::string P_AIVESK::GetDisplayName() const
{
    return Language_K::GetText(TextId::ThirdPlayer);
}
