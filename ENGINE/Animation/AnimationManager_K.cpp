/*
 * Hands out the numbers by which names are found, and shares bind pose entries among skeletons by
 * counting references. The constructor fills the name tables in a fixed order, which the constants
 * in the class rely on; later names get the numbers after those. Skeletons hold the index of their
 * entry, so living entries are never moved.
 */
#include "Animation/AnimationManager_K.h"

#include "Animation/BoneNode_K.h"
#include "Kernel/ClassManager_K.h"
#include "Kernel/Globals_K.h"

#include <algorithm>
#include <string_view>

namespace {

// Their order tells their numbers.

constexpr std::string_view StandardBones[] = {
    "TETE",     "POIDRO",   "POIGAU", "COUDRO",  "COUGAU", "EPADRO", "EPAGAU",  "HANDRO",   "HANGAU",   "GENDRO",
    "GENGAU",   "PIEDRO",   "PIEGAU", "BASDOS",  "SELLE",  "SOL",    "TREE",    "LINK",     "MOVE",     "CAMERA",
    "COU",      "MILDOS",   "HAUDOS", "DDPGAU",  "DDPDRO", "HIPS",   "TRONCHE", "TRONCHE1", "TRONCHE2", "TRONCHE3",
    "TRONCHE4", "TRONCHE5", "CERVO",  "DOIDRO3", "ARME01", "ARME2",  "ARME05",  "ECLAIR",
};
// The standard bones take 0 to 37, so DYN1 gets 38. A bone added or moved carelessly stops the
// build here instead of shifting the numbers.
static_assert(std::size(StandardBones) == AnimationManager_K::FirstDynBone);
static_assert(StandardBones[AnimationManager_K::HipsBone] == "HIPS");

constexpr std::string_view StandardNodes[] = { "SKIN", "SHOES", "CLOTHE", "HAIRS", "MOUTH", "FACE" };

}  // namespace

// ---- Names ---------------------------------------------------------------------------------------------

int NameTable::GetIndex(Name_K name)
{
    if (const auto* known = Numbers.Find(name))
        return static_cast<int>(known->Value);
    Add(name);
    return Names.GetCount() - 1;
}

void NameTable::Add(Name_K name)
{
    // The number is the name's place in Names. Adding a known name again would use up another
    // place and shift all names that follow.
    Numbers.Insert(name, static_cast<uint32_t>(Names.Add(name)));
}

void NameTable::Compact()
{
    Numbers.Compact();
    Names.Compact();
}

AnimationManager_K::AnimationManager_K()
{
    for (const std::string_view name : StandardBones)
        AddBoneName(K_NameCrc(name));
    for (int i = 1; i <= 16; ++i)
        AddBoneName(K_NameCrc("DYN" + std::to_string(i)));
    // Numbers below ten are padded, so the names run from HIDE_01, number 54, to HIDE_16, number
    // 69.
    for (int i = 1; i <= 16; ++i)
        AddBoneName(K_NameCrc((i < 10 ? "HIDE_0" : "HIDE_") + std::to_string(i)));
    for (const std::string_view name : StandardNodes)
        AddNodeName(K_NameCrc(name));
}

bool AnimationManager_K::MarkAllUsed()
{
    ClassNameResManager_K::MarkAllUsed();
    MarkUsedSkels();
    return true;
}

bool AnimationManager_K::Compact()
{
    ClassNameResManager_K::Compact();
    BoneNames.Compact();
    NodeNames.Compact();
    MorphNames.Compact();
    // Only free entries at the end are dropped: with reference counts 2, 0, 1, 0, 0 three entries
    // stay, and the gap waits for AddSkel.
    int used = Skels.GetCount();
    while (used > 0 && Skels[used - 1].References == 0)
        --used;
    Skels.SetSize(used);
    return true;
}

// ---- Bind poses ------------------------------------------------------------------------------------------

int AnimationManager_K::AddSkel(Name_K key)
{
    // Looks for a living entry of that name first, then for a free one, and only then adds one.
    // The new entry has no bones until SetSkelBones.
    SkelEntry* entry = std::find_if(Skels.begin(), Skels.end(), [key](const SkelEntry& e) { return e.References > 0 && e.Key == key; });
    if (entry == Skels.end())
        entry = std::find_if(Skels.begin(), Skels.end(), [](const SkelEntry& e) { return e.References == 0; });
    const int skel  = entry == Skels.end() ? Skels.Add({}) : static_cast<int>(entry - Skels.begin());
    Skels[skel].Key = key;
    ++Skels[skel].References;
    return skel;
}

void AnimationManager_K::ReleaseSkel(int skel)
{
    // The last release empties the entry, which lets go of its share of the bones and frees the
    // index for another name.
    if (--Skels[skel].References == 0)
        Skels[skel] = {};
}

void AnimationManager_K::MarkUsedSkels()
{
    for (const SkelEntry& entry : Skels) {
        if (entry.Bones)
            entry.Bones->GetRoot()->MarkUsedTree();
    }
}
