/*
 * Joins what the scripts declare about a level with the progress made in it. Init creates the
 * progress object, which SetIndex and the mission lookups use without a test, so Init must come
 * first. Music and cut-scenes are chosen from the level's lists by what is running now. Material
 * libraries are loaded and removed through console lines, mostly queued, so whether one is there
 * is found out by looking for its object.
 */
#include "Progress/LevelData_G.h"

#include "Agents/RtcAgent_K.h"
#include "Flow/Lines.h"
#include "Flow/ScriptManager_G.h"
#include "Games/GameManager_K.h"
#include "Games/Game_K.h"
#include "Kernel/ClassManager_K.h"
#include "Kernel/Console_K.h"
#include "Missions/MissionManager_G.h"
#include "Progress/LevelAdvancement_G.h"

#include <algorithm>

namespace {

constexpr Name_K BriefKey = K_NameCrc("BRIEF");

// Places in a level's list of music.
constexpr size_t UsualMusic = 0, HeistMusic = 1, FeastMusic = 2;

// Goes through the games in order and through the slots of each, passing over missing games and
// empty slots.
const RtcAgent_K* FindFirstCutSceneAgent()
{
    for (int index = 0; index < gData.GameMgr->GetGameCount(); ++index) {
        const Game_K* game = gData.GameMgr->GetGame(index);
        for (int slot = 0; game && slot < game->GetRtcAgentCount(); ++slot) {
            if (const RtcAgent_K* agent = game->GetRtcAgent(slot))
                return agent;
        }
    }
    return nullptr;
}

// Several entries may share a key; the first that also passes the test is taken. The pointer leads
// into the list and is good only until the list changes.
template <class Test>
const MaterialLibEntry* FindLib(const std::vector<MaterialLibEntry>& libs, Name_K key, Test test)
{
    const auto found = std::ranges::find_if(libs, [&](const MaterialLibEntry& lib) { return lib.Key == key && test(lib); });
    return found == libs.end() ? nullptr : &*found;
}

}  // namespace

Handle_K MaterialLibEntry::FindMaterialObj() const
{
    // The object is looked up by the checksum of the library's name. An entry without a name
    // counts as not loaded.
    return Name.empty() ? Handle_K() : gData.ClassMgr->FindObject(K_NameCrc(Name), K_NameCrc("MaterialObj_K"));
}

void MaterialLibEntry::Load() const
{
    if (Name.empty())
        return;
    gData.Cons->InterpretLine(Lines::OpenBF("DATAS\\" + Name));
    gData.Cons->InterpretLine(Lines::LoadMaterialLib(Path + Name));
    gData.Cons->InterpretLine(Lines::CloseBF());
}

void MaterialLibEntry::Remove(bool atOnce) const
{
    if (Name.empty())
        return;
    // Both lines go the same way, at once or queued, so the handles are checked after the removal
    // in either case.
    for (const std::string& line : { Lines::RemoveMaterialLib(Path + Name), Lines::CheckHandles() })
        atOnce ? gData.Cons->Execute(line) : gData.Cons->InterpretLine(line);
}

void LevelData_G::Init()
{
    Advancement = gData.ClassMgr->New<LevelAdvancement_G>("LevelAdvancement_G");
}

bool LevelData_G::MarkUsed()
{
    // The progress is marked along with its level, and only when the base class accepts the mark.
    if (!BaseObject_K::MarkUsed())
        return false;
    Advancement->MarkUsed();
    return true;
}

void LevelData_G::SetIndex(int index)
{
    // The progress must know the index before missions are added, since their references are made
    // from it. A second call would add the Check missions again.
    Index = Advancement->LevelIndex = index;
    for (int check = 0; check < MaxMissionsPerType; ++check)
        Advancement->AddMission(MissionType::Check, check, true);
}

// ---- Progress --------------------------------------------------------------------------------------

LevelAdvancement_G& LevelData_G::GetAdvancement() const
{
    return *Advancement.Get();
}

void LevelData_G::ResetProgress()
{
    Advancement->Reset();
}

MissionRecord* LevelData_G::FindMission(MissionType type, int index) const
{
    return Advancement->FindMission(type, index);
}

MissionRecord* LevelData_G::FindMission(std::string_view name) const
{
    // The name is split into type and index by its checksum, so no text is compared with the
    // records.
    const MissionName mission = ParseMissionName(K_NameCrc(name));
    return FindMission(mission.Type, mission.Index);
}

// ---- Music and cut-scenes ----------------------------------------------------------------------------

int LevelData_G::GetMusicZone(int index) const
{
    if (static_cast<size_t>(index) >= MusicZones.size())
        return 0;
    // The feast is asked first and wins if a heist runs too. Music that the list is too short for
    // is passed over: with two entries, a running MorventiMaking gets the heist's music if there
    // is a heist, else the usual one.
    const MissionManager_G& missions = *ScriptMgr().MissionMgr.Get();
    if (MusicZones.size() > FeastMusic && missions.IsMissionTypeRunning(MissionType::MorventiMaking))
        return MusicZones[FeastMusic];
    if (MusicZones.size() > HeistMusic && missions.IsMissionTypeRunning(MissionType::Heist))
        return MusicZones[HeistMusic];
    return MusicZones[UsualMusic];
}

int LevelData_G::FindCutScene(Name_K name) const
{
    // Names are compared by checksum; of two equal entries the first counts.
    const auto found = std::ranges::find_if(CutScenes, [&](const CutSceneEntry& entry) { return K_NameCrc(entry.Name) == name; });
    return found == CutScenes.end() ? -1 : static_cast<int>(found - CutScenes.begin());
}

int LevelData_G::FindRunningCutScene(const RtcAgent_K* agent) const
{
    if (!ScriptMgr().IsCutSceneRunning)
        return -1;
    // The caller's agent is used if there is one. A cut-scene that plays but isn't in this level's
    // list also gives -1.
    if (!agent)
        agent = FindFirstCutSceneAgent();
    return agent ? FindCutScene(agent->GetRtcName()) : -1;
}

const CutSceneEntry* LevelData_G::GetCutScene(int index) const
{
    // As an unsigned number -1 is huge, so one comparison catches both ends.
    return static_cast<size_t>(index) < CutScenes.size() ? &CutScenes[static_cast<size_t>(index)] : nullptr;
}

// ---- Material libraries --------------------------------------------------------------------------------

const MaterialLibEntry* LevelData_G::FindMaterialLib(Name_K key) const
{
    return FindLib(MaterialLibs, key, [](const MaterialLibEntry&) { return true; });
}

const MaterialLibEntry* LevelData_G::FindMaterialLib(std::string_view name, Name_K key) const
{
    return FindLib(MaterialLibs, key, [&](const MaterialLibEntry& lib) { return K_StrICmp(lib.Name, name) == 0; });
}

const MaterialLibEntry* LevelData_G::FindLoadedMaterialLib(Name_K key) const
{
    // Entries with the same key that aren't loaded are passed over, unlike in IsMaterialLibLoaded,
    // which looks at the first one only.
    return FindLib(MaterialLibs, key, [](const MaterialLibEntry& lib) { return lib.FindMaterialObj().IsValid(); });
}

void LevelData_G::LoadMaterialLib(Name_K key) const
{
    if (const MaterialLibEntry* lib = FindMaterialLib(key))
        lib->Load();
}

void LevelData_G::RemoveMaterialLib(Name_K key, bool atOnce) const
{
    if (const MaterialLibEntry* lib = FindMaterialLib(key))
        lib->Remove(atOnce);
}

bool LevelData_G::IsMaterialLibLoaded(Name_K key) const
{
    const MaterialLibEntry* lib = FindMaterialLib(key);
    return lib && lib->FindMaterialObj().IsValid();
}

void LevelData_G::LoadBriefLib()
{
    // The lines are only queued here, so the library isn't there yet on return. IsBriefLibLoaded
    // is to be asked until it says so.
    LoadMaterialLib(BriefKey);
    WaitsForBriefLib = true;
}

bool LevelData_G::IsBriefLibLoaded()
{
    const MaterialLibEntry* lib = FindMaterialLib(BriefKey);
    // A level without such a library has nothing to wait for, and a caller that waits would
    // otherwise never go on.
    if (!lib || lib->Name.empty())
        return true;
    // While the asynchronous check runs the answer is no, and the flag stays as it was.
    if (gData.ClassMgr->IsAsynchCheckRunning())
        return false;
    WaitsForBriefLib = !IsMaterialLibLoaded(BriefKey);
    return !WaitsForBriefLib;
}

void LevelData_G::UnloadBriefLib()
{
    WaitsForBriefLib = false;
    RemoveMaterialLib(BriefKey, false);
}
