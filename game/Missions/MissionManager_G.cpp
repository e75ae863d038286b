// The list of running missions, what is asked of them and what they are told.

#include "Missions/MissionManager_G.h"

#include "Creatures/DummyGen.h"
#include "Creatures/EnemyGenerator_G.h"
#include "Flow/LevelAgent_G.h"
#include "Flow/Lines.h"
#include "Flow/ScriptManager_G.h"
#include "Kernel/Console_K.h"
#include "Missions/MissionVolumeAgent_G.h"
#include "Objects/IT_Break.h"
#include "Objects/IT_COLLECT_G.h"
#include "Progress/GameDefinitions.h"
#include "Progress/LevelAdvancement_G.h"
#include "Progress/LevelData_G.h"

using Mission = MissionTemplate_G;

// The script manager holds the one instance, and its pointer is dereferenced unchecked, so call
// this only while MissionMgr is set.
MissionManager_G& MissionManager_G::Get()
{
    return *ScriptMgr().MissionMgr.Get();
}

MissionManager_G::~MissionManager_G()
{
    // Quiet removal only empties the list: no mission is abandoned, no record is changed and no
    // interface is refreshed while the manager goes down.
    RemoveAllMissions(false, true);
}

void MissionManager_G::Init()
{
    Manipulator_K::Init();
    CreateStartMissions();
}

void MissionManager_G::Reset()
{
    // Only the pending level change, the count-in and the state of After are forgotten here; the
    // missions in the list stay.
    LevelChangeRecord = nullptr;
    AwaitsCountIn     = false;
    After             = {};
}

/// Missions that come meanwhile have their turn too; those that go have none.
template <class Action>
void MissionManager_G::ForEach(Action&& action)
{
    // The action may add or remove missions, so the place is looked up again after each call. With
    // next at 2, if the action removes mission 0, the current one is found at 1 and next becomes
    // 2. If the action removes the current one, the lookup gives -1 and next stays 2, where its
    // follower now stands.
    for (int next = 0; next < Missions.GetCount();) {
        Mission& mission = *Missions[next];
        action(mission);
        if (const int place = IndexOfMission(&mission); place >= 0)
            next = place + 1;
    }
}

template <class Action>
void MissionManager_G::ForEachLastFirst(Action&& action)
{
    // The minimum keeps the index inside a list that shrank during the action. With five missions
    // and next at 4, an action that removes three leaves a count of 2, so the walk goes on at
    // min(4, 2) - 1 = 1. Missions appended meanwhile are not visited.
    for (int next = Missions.GetCount() - 1; next >= 0; next = std::min(next, Missions.GetCount()) - 1)
        action(*Missions[next]);
}

void MissionManager_G::Update(float dt)
{
    // Missions removed since the last update are destroyed here, before any mission runs. Until
    // then they stay allocated, so one that removes itself in the middle of its own call can still
    // finish it.
    Removed.Clear();
    CountIn();

    // Both answers are taken once before the walk, so every mission updated in this frame gets the
    // same one, even if an earlier mission changes the state.
    const bool blocked      = ScriptMgr().IsGameplayBlocked();
    const bool awaitsSignal = AwaitsSignal();  // the first pictures before it are no time of play, either
    ForEach([&](Mission& mission) {
        if (mission.IsStarted())
            mission.Update(dt, blocked || awaitsSignal);
    });
    // After gets the blocked state alone; waiting for the signal does not hold it up.
    After.Update(dt, blocked);
}

// ---- Coming and going ------------------------------------------------------------------------------------------------

Mission* MissionManager_G::AddMission(MissionType type)
{
    // An unsuccessful creation gives null and leaves the list alone. The list owns the mission and
    // the caller only borrows the pointer. The mission is neither set up nor started yet; that is
    // left to the caller, in that order.
    std::unique_ptr<Mission> mission = CreateMission(type);
    return mission ? Missions[Missions.Add(std::move(mission))].get() : nullptr;
}

void MissionManager_G::CreateStartMissions()
{
    for (const auto& [type, entry] : MissionTypeTable) {
        // A type that is not created at the start, or whose creation gives null, is passed over.
        if (Mission* const mission = entry.CreatedAtStart ? AddMission(type) : nullptr) {
            mission->Setup(false);
            mission->Start();
        }
    }
}

bool MissionManager_G::RemoveMission(Mission& mission, bool quiet)
{
    // These calls come while the mission is still in the list. The index is looked up only
    // afterwards, because a place taken earlier would be stale if they changed the list.
    if (!quiet) {
        mission.Abandon();
        mission.ReleasePlayer();
    }
    const int index = IndexOfMission(&mission);
    // A mission that has already left the list ends here, so its record is not touched and it is
    // not put into Removed a second time.
    if (index < 0)
        return false;

    if (!quiet && mission.Record)
        mission.Record->SetStarted(false);
    // Ownership moves to Removed before the slot goes. The object lives until the next Update, so
    // the caller's reference stays usable after this call.
    Removed.Add(std::move(Missions[index]));
    Missions.Remove(index);
    // This must follow the removal, so that the interfaces are worked out without this mission.
    if (!quiet)
        ScriptMgr().UpdateInterfacesToBeDrawn();
    return true;
}

void MissionManager_G::RemoveAllMissions(bool recreate, bool quiet)
{
    // Going from the end means that each removal leaves the places still to be visited as they
    // were.
    ForEachLastFirst([&](Mission& mission) { RemoveMission(mission, quiet); });
    Missions.Compact();
    // Quiet wins over recreate: with both set, the list stays empty.
    if (recreate && !quiet)
        CreateStartMissions();
}

void MissionManager_G::OnPlayLevel()
{
    After.OnPlayLevel();
    Console_K::Print("Before Change :");
    PrintMissions();

    // All missions decide before the first one is removed, so each answer is given with the others
    // still in place. Marked is overwritten for each of them, so nothing is left over from an
    // earlier level change.
    ForEach([&](Mission& mission) { mission.Marked = mission.RemoveOnPlayLevel(LevelChangeRecord); });
    ForEachLastFirst([&](Mission& mission) {
        if (!mission.Marked) {
            // A mission that outlasts the change goes on without the volume it had.
            mission.Volume = {};
            return;
        }
        // This has to be printed before the removal, since afterwards IndexOfMission would give
        // -1.
        if (mission.Record) {
            Console_K::Print("Remove Mission %d  type:%d (id+1):%d", IndexOfMission(&mission), static_cast<int>(mission.Type),
                             mission.Record->Index + 1);
        }
        RemoveMission(mission, false);
    });

    Console_K::Print("After Change :");
    PrintMissions();
    // The record serves one level change only. It may be cleared only after the first walk, which
    // hands it to each mission.
    LevelChangeRecord = nullptr;
}

void MissionManager_G::OnLevelStarted()
{
    After.OnLevelStarted();
    // The timers are released before the missions are told, so a mission that freezes them in
    // reply is not overruled.
    TimersFrozen = false;
    ForEach([](Mission& mission) { mission.OnLevelStarted(); });
    PrintMissions();
}

int MissionManager_G::NewVolumeReference()
{
    constexpr int mostInConsoleLine = (1 << 24) - 1;  // numbers are read as floats
    // Floats hold whole numbers exactly up to 2^24, so references stay at or below 16777215. From
    // 16777214 comes 16777215, and from there the remainder is 0 and the count begins again at 1.
    // Starting from 0, the result is never 0.
    return LastVolumeReference      = LastVolumeReference % mostInConsoleLine + 1;
}

// ---- Who runs? -------------------------------------------------------------------------------------------------------

int MissionManager_G::IndexOfMission(const Mission* mission) const
{
    // Only addresses are compared and the mission is never read, so ForEach can ask about one that
    // its action has just removed.
    for (int i = 0; i < Missions.GetCount(); ++i) {
        if (Missions[i].get() == mission)
            return i;
    }
    return -1;
}

int MissionManager_G::FindMissionIndex(const MissionRecord* record) const
{
    // An unknown or null record makes FindMission give null, which ends as -1.
    return IndexOfMission(FindMission(record));
}

Mission* MissionManager_G::FindMission(const MissionRecord* record) const
{
    // Missions can be without a record, so without the null check a null record would match the
    // first of those.
    return FindFirst([&](const Mission& mission) { return record && mission.Record == record; });
}

Mission* MissionManager_G::FindMissionOfVolume(const MissionVolumeAgent_G* volume) const
{
    // The null check matters here too: missions kept by OnPlayLevel have had their volume taken
    // away, and a null volume would match them.
    return FindFirst([&](const Mission& mission) { return volume && mission.GetVolume() == volume; });
}

Mission* MissionManager_G::FindRunning(MissionType type) const
{
    // A mission of the right type that has not started yet is passed over, and the first match in
    // list order is taken.
    return FindFirst([&](const Mission& mission) { return mission.Type == type && mission.Started; });
}

bool MissionManager_G::IsVolumeMissionStarted(const MissionVolumeAgent_G* volume) const
{
    const Mission* const mission = FindMissionOfVolume(volume);
    return mission && mission->Started;
}

bool MissionManager_G::IsPartOfRunningMission(const MissionRecord* record) const
{
    return FindFirst([&](const Mission& mission) { return mission.Started && mission.HasPart(record); });
}

bool MissionManager_G::IsBeingPlayed(const MissionRecord& record) const
{
    const Mission* const mission = FindMission(&record);
    // A record that is started and already won counts as being played only if its mission is one
    // that is removed after the win. If the mission stays on after winning, the answer is false.
    return mission && record.IsStarted() && !(record.IsWon() && !mission->RemoveAfterWin());
}

Mission* MissionManager_G::FindHighest(bool withGlobal) const
{
    const auto priorityOf = [](const Mission& mission) { return GetMissionTypeEntry(mission.Type).Priority; };

    Mission* highest = nullptr;
    for (const std::unique_ptr<Mission>& mission : Missions) {
        // On equal priority the later mission wins: priorities 1, 3, 3 give the third. The result
        // is null for an empty list, or when only Global missions are there and they are left out.
        if ((withGlobal || mission->Type != MissionType::Global) && (!highest || priorityOf(*mission) >= priorityOf(*highest)))
            highest = mission.get();
    }
    return highest;
}

Mission* MissionManager_G::GetTopMission() const
{
    return FindHighest(false);
}

Mission* MissionManager_G::FindObjectiveTextMission() const
{
    // Text 0 is a valid one; only a negative number means that the volume has no objective text.
    return FindFirst([](const Mission& mission) { return mission.GetVolume() && mission.GetVolume()->GetSettings().ObjectiveText >= 0; });
}

bool MissionManager_G::IsBackToSearch() const
{
    const std::vector<BriefingInfo>& briefings = ScriptMgr().Definitions->Briefings;
    const LevelAdvancement_G* const  level     = ScriptMgr().GetCurrentLevelData();
    const BriefingInfo* const        next      = BriefingInfo::FindActive(briefings);
    // An active briefing that is itself tied to a mission means there is something definite to do,
    // so this is no search.
    if (!ScriptMgr().LevelAgent->ChosenLevel || !level || !next || !next->IfNotWon)
        return false;

    const auto isStillToCome = [&](const BriefingInfo& briefing) {
        return briefing.IfNotWon && !briefing.IfNotWon->IsWon() && level->Holds(briefing.IfNotWon);
    };
    const auto isHunt = [](const MissionRecord& record) {
        return (record.Type == MissionType::Collect || record.Type == MissionType::Colony) && !record.IsWon();
    };
    // Two things must hold: no briefing waits for an unwon mission of this level, and the level
    // still has an unwon Collect or Colony mission. While a briefing's mission here is unwon the
    // answer is false; once it is won, one open Collect mission is enough for true.
    return std::ranges::none_of(briefings, isStillToCome) && std::ranges::any_of(level->Missions, isHunt);
}

Mission* MissionManager_G::FindCountedMission() const
{
    const auto     isCounted = [](const Mission& mission) { return mission.Started && mission.GetVolume() && mission.GetTally(); };
    // A started mission with a volume and a tally that can be left goes first, wherever it is in
    // the list. Only if there is none does the second search take the first counted mission of any
    // kind.
    Mission* const game      = FindFirst([&](const Mission& mission) { return mission.CanBeLeft() && isCounted(mission); });
    return game ? game : FindFirst(isCounted);
}

MissionRecord* MissionManager_G::GetScoredMissionRecord() const
{
    MissionRecord* record = nullptr;
    // The assignment inside the condition is meant: it keeps the record and also ends the search
    // at the first one that is not null. If no mission has one, the last assignment leaves null.
    FindFirst([&](const Mission& mission) { return record = mission.GetScoredRecord(); });
    return record;
}

MissionRecord* MissionManager_G::GetAutoCompletionRecord()
{
    MissionRecord* record = nullptr;
    FindFirst([&](Mission& mission) { return record = mission.GetAutoCompletionRecord(); });
    return record;
}

bool MissionManager_G::GetChangeLevel(MissionDestination& destination) const
{
    // The walk goes from the end, so when several missions want a level change, the one added last
    // decides.
    for (int i = Missions.GetCount() - 1; i >= 0; --i) {
        if (Missions[i]->GetChangeLevel(destination))
            return true;
    }
    return false;
}

void MissionManager_G::PrintMissions() const
{
    Console_K::Print("----- Liste des missions");
    for (const std::unique_ptr<Mission>& mission : Missions) {
        const MissionTypeEntry&    entry  = GetMissionTypeEntry(mission->Type);
        const MissionRecord* const record = mission->Record;
        // The level is looked up only for a mission with a record, so the record can be read
        // freely in this branch. A mission with no level found still prints normally if it is of a
        // start type and has no volume; the rest get the warning.
        if (const LevelData_G* const level = record ? ScriptMgr().FindLevelOfMission(record) : nullptr)
            Console_K::Print("  ----- Mission %s_%d Level %s%s", entry.Name, record->Index + 1, level->WorldName.c_str(),
                             record->IsWon() ? " -> won" : "");
        else if (!mission->GetVolume() && entry.CreatedAtStart)
            Console_K::Print("  ----- Mission %s", entry.Name);
        else
            Console_K::Print("  ----- ATTENTION !!!! : Mission non définie");
    }
}

bool MissionManager_G::AnyHandlesLevelFade() const
{
    // The mission found turns into true and null into false. The search ends at the first yes, so
    // later missions are not asked.
    return FindFirst([](const Mission& mission) { return mission.HandlesLevelFade(); });
}

bool MissionManager_G::HasAutoCompletionRecord() const
{
    return FindFirst([](const Mission& mission) { return mission.HasAutoCompletionRecord(); });
}

bool MissionManager_G::FreezesPlayerInput() const
{
    return FindFirst([](const Mission& mission) { return mission.FreezesPlayerInput(); });
}

bool MissionManager_G::BlocksEventVolume(const VolumeAgent_K& volume) const
{
    return FindFirst([&](const Mission& mission) { return mission.BlocksEventVolume(volume); });
}

bool MissionManager_G::AskRespawnAtCheckpoint(Creatures_G& creature)
{
    // Asking also acts: the first mission that takes on the respawn ends the search, so no second
    // one handles the same creature.
    return FindFirst([&](Mission& mission) { return mission.RespawnAtCheckpoint(creature); });
}

bool MissionManager_G::HidesLoadingScreen()
{
    // After is asked first, and the missions only if it says no.
    return After.HidesLoadingScreen() || FindFirst([](const Mission& mission) { return mission.HidesLoadingScreen(); });
}

// ---- What happens in the game ------------------------------------------------------------------------------------------

void MissionManager_G::NotifyGameLogicStarted()
{
    TimersFrozen = false;
    ForEach([](Mission& mission) { mission.OnGameLogicStarted(); });
}

void MissionManager_G::NotifyMenuLogicStarted()
{
    ForEach([](Mission& mission) { mission.OnMenuLogicStarted(); });
}

void MissionManager_G::NotifyPlayerAdded(Creatures_G& player)
{
    ForEach([&](Mission& mission) { mission.OnPlayerAdded(player); });
    // After ends only once the missions have heard of the player, so it still stands while they
    // react.
    After.End();
}

void MissionManager_G::NotifyCutsceneStarted(Name_K cutScene)
{
    ForEach([&](Mission& mission) { mission.OnCutsceneStarted(cutScene); });
}

void MissionManager_G::NotifyCutsceneEnded(Name_K cutScene)
{
    ForEach([&](Mission& mission) {
        // What a closing scene has shown of a success stays so from its last picture on, and not only once its line has run.
        const MissionVolumeAgent_G* const volume = mission.Won ? mission.GetVolume() : nullptr;
        // The flag is only ever set here, never cleared. It is set before the mission is told, so
        // that its own handler already finds it.
        mission.SoonToBeCleaned |= volume && K_NameCrc(volume->GetSettings().SceneBeforeClose.Name) == cutScene;
        mission.OnCutsceneEnded(cutScene);
    });
}

void MissionManager_G::NotifyEnemyKilled(DummyGen& spawnPoint)
{
    // Without an enemy generator, or for a spawn point it does not know, the kill is neither
    // counted nor passed on.
    const int index = ScriptMgr().Enemies ? ScriptMgr().Enemies->IndexOfGenerator(&spawnPoint) : -1;
    if (index < 0)
        return;
    // The kill goes into the level's progress first, so a mission that looks there in reply finds
    // it included.
    CountEnemyKill(index);
    ForEach([&](Mission& mission) { mission.OnEnemyKilled(spawnPoint); });
}

void MissionManager_G::CountEnemyKill(int generator)
{
    const DummyGen* const     spawnPoint = ScriptMgr().Enemies ? ScriptMgr().Enemies->GetGenerator(generator) : nullptr;
    LevelAdvancement_G* const progress   = ScriptMgr().GetCurrentLevelData();
    // Spawn points that are not saved, and kills without current level data, leave no trace in the
    // progress.
    if (spawnPoint && !spawnPoint->IsNotSaved() && progress)
        progress->Kills.Add(spawnPoint->SaveKey);
}

void MissionManager_G::NotifyItemCollected(IT_COLLECT_G& item, Creatures_G* collector)
{
    LevelAdvancement_G* const progress = ScriptMgr().GetCurrentLevelData();
    // Only items that need saving are recorded, but the missions below hear of each item, even
    // without level data.
    if (progress && item.NeedsSave())
        progress->Collected.Add(item.GetSaveKey());
    ForEach([&](Mission& mission) { mission.OnItemCollected(item, collector); });
}

void MissionManager_G::NotifyObjectBroken(IT_Break& object)
{
    LevelAdvancement_G* const progress = ScriptMgr().GetCurrentLevelData();
    if (progress && object.NeedsSave())
        progress->Broken.Add(object.GetSaveKey());
    ForEach([&](Mission& mission) { mission.OnObjectBroken(object); });
}

bool MissionManager_G::QueryBreakable(IT_Break& object)
{
    bool answer = false;
    ForEach([&](Mission& mission) { answer = mission.QueryBreakable(object); });
    return answer;
}

void MissionManager_G::NotifyVolumeEntered(VolumeAgent_K& volume, HandleTo<Agent_K> agent)
{
    // Missions may remove themselves or add others in reply to this or the other events; ForEach
    // finds its place again after each call.
    ForEach([&](Mission& mission) { mission.OnVolumeEntered(volume, agent); });
}

void MissionManager_G::NotifyVolumeEnteredByEnemy(VolumeAgent_K& volume, HandleTo<Agent_K> agent)
{
    ForEach([&](Mission& mission) { mission.OnVolumeEnteredByEnemy(volume, agent); });
}

void MissionManager_G::NotifyVolumeEnteredByObject(VolumeAgent_K& volume, HandleTo<Agent_K> agent)
{
    ForEach([&](Mission& mission) { mission.OnVolumeEnteredByObject(volume, agent); });
}

void MissionManager_G::NotifyVolumeLeft(VolumeAgent_K& volume, HandleTo<Agent_K> agent)
{
    ForEach([&](Mission& mission) { mission.OnVolumeLeft(volume, agent); });
}

void MissionManager_G::NotifyObjectSettled(Agent_K& object)
{
    ForEach([&](Mission& mission) { mission.OnObjectSettled(object); });
}

void MissionManager_G::NotifyObjectDropped(Agent_K& object, CreaturesMove_G& mover)
{
    ForEach([&](Mission& mission) { mission.OnObjectDropped(object, mover); });
}

void MissionManager_G::NotifyCheckpoint(Creatures_G& creature, VolumeAgent_K& checkpoint)
{
    ForEach([&](Mission& mission) { mission.OnCheckpoint(creature, checkpoint); });
}

void MissionManager_G::NotifyReturnedToCheckpoint(Creatures_G& creature)
{
    ForEach([&](Mission& mission) { mission.OnReturnedToCheckpoint(creature); });
}

void MissionManager_G::NotifyCreatureEvent(Creatures_G& creature)
{
    ForEach([&](Mission& mission) { mission.OnCreatureEvent(creature); });
}

void MissionManager_G::NotifyMissionWon(Mission& won)
{
    // The winner is not left out, so while it is in the list it hears of its own win too.
    ForEach([&](Mission& mission) { mission.OnOtherMissionWon(won); });
}

void MissionManager_G::NotifyPlayerRespawn()
{
    // The walk goes backwards, so a mission added in reply to the respawn is not told of it.
    ForEachLastFirst([](Mission& mission) { mission.OnPlayerRespawn(); });
}

void MissionManager_G::NotifyPlayerHurt(Creatures_G& creature)
{
    ForEach([&](Mission& mission) { mission.OnPlayerHurt(creature); });
}

void MissionManager_G::OnPlayerDeath(Creatures_G& creature)
{
    // Going backwards lets a mission be removed without disturbing those still to be asked. The
    // mission only reports its fate, and the change to the list is made here, after its call has
    // returned. A restarted mission keeps its place, and any other fate leaves it as it is.
    ForEachLastFirst([&](Mission& mission) {
        const Mission::AfterDeath fate = mission.OnPlayerDeath(creature);
        if (fate == Mission::AfterDeath::Removed)
            RemoveMission(mission, false);
        else if (fate == Mission::AfterDeath::Restarted)
            mission.IssueStart();
    });
}
