// What a mission volume is: its mission, its numbers, its sons, and what they show.

#include "Missions/MissionVolumeAgent_G.h"

#include "Animation/AnimFrame_K.h"
#include "Creatures/DummyGen.h"
#include "Creatures/EnemyGenerator_G.h"
#include "Creatures/Groups/GroupTriggerZone_G.h"
#include "Flow/Defines.h"
#include "Flow/ScriptExternals_G.h"
#include "Flow/ScriptManager_G.h"
#include "Interface/ActionHelper_G.h"
#include "Interface/Fade.h"
#include "Kernel/Console_K.h"
#include "Missions/MissionManager_G.h"
#include "Missions/MissionSurroundings.h"
#include "Progress/GameMgr_G.h"
#include "Progress/LevelData_G.h"
#include "Progress/MissionRecord.h"
#include "Rendering/MaterialAnim_K.h"
#include "Scene/Geometry/CollisionVol_K.h"
#include "Scene/Node_K.h"
#include "Vocabulary/Texts.h"

#include <algorithm>

namespace {

/// What an easier game adds to a limit.
struct Leniency {
    // Applied before Seconds is added: with the first entry, 60 seconds become 60 * 1.4 + 40 =
    // 124.
    float Factor;
    float Seconds;
};
// The difficulty's number is the index, so the order of these entries must follow that of the
// difficulties.
constexpr Leniency Leniencies[] = { { 1.4f, 40 }, { 1.3f, 30 }, { 1.2f, 20 }, { 1.1f, 10 } };

Leniency GetLeniency()
{
    const auto difficulty = static_cast<size_t>(ScriptMgr().GameMgr->GetDifficulty());
    // A difficulty past the end of the table leaves limits unchanged. A negative one would end
    // here too, since the cast makes it huge.
    return difficulty < std::size(Leniencies) ? Leniencies[difficulty] : Leniency{ 1, 0 };
}

int Rounded(float parameter)
{
    constexpr float limit = 1e9f;
    // For values from 0 up, halves go up: 2.5 gives 3 and 2.4 gives 2. Converting a float that
    // doesn't fit an int is undefined, hence the clamp; NaN would slip through a clamp, so it is
    // caught first.
    return std::isnan(parameter) ? 0 : static_cast<int>(K_Clamp(parameter + 0.5f, -limit, limit));
}

bool Shows(const Node_K* node, GeometryType type)
{
    return node && node->Object && node->Object->Type == type;
}

CollisionVol_K* VolumeOf(const Node_K* node)
{
    // The type test makes the cast valid. Null stands for no node, no object or an object of
    // another type.
    return Shows(node, GeometryType::CollisionVol) ? static_cast<CollisionVol_K*>(node->Object) : nullptr;
}

void SetHidden(Node_K& node, bool hidden)
{
    hidden ? node.RemoveFromWorld(false) : node.InsertInWorld(false);
}

void StartOnce(MissionVolumeAgent_G::StateAnims& anims, const char* state)
{
    // Started is set by the first call, so the refreshes that follow don't begin the animations
    // again.
    if (std::exchange(anims.Started, true))
        return;
    Console_K::PrintError("-------------- Lancement anims %s --------------", state);
    // Not tested for null: the node must be alive and show a collision volume. ReadSonVolume
    // stores no others, and the callers test the handle.
    VolumeOf(anims.Node.Get())->StartAnims();
}

// Gives the first volume in the order of GetAll that passes the test, or null. Where several would
// pass, that order decides.
template <class Test>
MissionVolumeAgent_G* FindVolume(Test&& test)
{
    const auto& all   = MissionVolumeAgent_G::GetAll();
    const auto  place = std::ranges::find_if(all, [&](const MissionVolumeAgent_G* volume) { return test(*volume); });
    return place == all.end() ? nullptr : *place;
}

}  // namespace

void MissionVolumeAgent_G::Reset()
{
    VolumeDelayedStart_G::Reset();
    // Reads the level anew: ReadDefines empties what was known of the sons before it fills it
    // again.
    ReadDefines();
}

void MissionVolumeAgent_G::OnRegisterInGame(HandleTo<Game_K> game)
{
    VolumeDelayedStart_G::OnRegisterInGame(game);
    // A new reference is drawn only when Add answers true; otherwise the volume keeps the one it
    // has.
    if (All.Add(*this))
        Reference = MissionManager_G::Get().NewVolumeReference();
    if (GetAgentDefine(Node.Get(), "FADEGAMEACTIVATED"))
        Fade::Out(0);
}

// ---- All of them -------------------------------------------------------------------------------------------------

MissionVolumeAgent_G* MissionVolumeAgent_G::FindByMission(const MissionRecord* record)
{
    // Without the test of record, null would match the first volume that has no record.
    return FindVolume([&](const MissionVolumeAgent_G& volume) { return record && volume.Record == record; });
}

MissionVolumeAgent_G* MissionVolumeAgent_G::FindByTypeAndIndex(MissionType type, int index)
{
    // The index counts from 0; the log lines show it plus one.
    return FindVolume([&](const MissionVolumeAgent_G& volume) { return volume.Type == type && volume.Index == index; });
}

MissionVolumeAgent_G* MissionVolumeAgent_G::FindByReference(int reference)
{
    return FindVolume([&](const MissionVolumeAgent_G& volume) { return volume.Reference == reference; });
}

MissionVolumeAgent_G* MissionVolumeAgent_G::FindByNode(const Node_K* node)
{
    return All.FindByNode(node);
}

void MissionVolumeAgent_G::ReadAllDefines()
{
    All.ForEach([](MissionVolumeAgent_G& volume) { volume.ReadDefines(); });
}

void MissionVolumeAgent_G::HideWhatIsNotDue()
{
    All.ForEach([](MissionVolumeAgent_G& volume) {
        // The sons of a volume whose mission runs are spared, or its things would vanish in the
        // middle of the try.
        if (volume.Node && GetMissionTypeEntry(volume.Type).HidesSons && !MissionManager_G::Get().IsVolumeMissionStarted(&volume))
            volume.Node->RemoveSonsFromWorld();
    });
}

void MissionVolumeAgent_G::RefreshAll()
{
    // Brings what each volume shows in line with its record. A win found here plays its animations
    // from the start, whereas ReadSonVolume, which reads an earlier win, jumps to their end.
    All.ForEach([](MissionVolumeAgent_G& volume) {
        volume.UpdateOpenAnims();
        volume.PlayWinAnims(false);
        volume.UpdateOpenNotWonAnims();
        volume.KillEnemiesIfWon();
    });
}

bool MissionVolumeAgent_G::FindSmellTarget(Vec3f& position)
{
    // The first volume that qualifies is taken, not the nearest. A mission that is closed or
    // already won leads nobody.
    const MissionVolumeAgent_G* const target = FindVolume([](const MissionVolumeAgent_G& volume) {
        return volume.Settings.IsSmellTarget && volume.Node && volume.Record && volume.Record->IsOpen() && !volume.Record->IsWon();
    });
    if (target)
        position = target->Node->GetWorldPosition();
    return target != nullptr;
}

// ---- Reading -----------------------------------------------------------------------------------------------------

void MissionVolumeAgent_G::ReadDefines()
{
    Node_K* const node = Node.Get();
    if (!node)
        return;

    // Emptied before anything is read: a second reading would otherwise add the carriables twice,
    // and the animations would still count as started.
    Known    = {};
    IsInGame = true;
    if (const CollisionVol_K* const volume = GetVolume())
        ReadParameters(*volume);
    // The node's name gives type and index, by which FindRecord searches when the settings name no
    // origin.
    const MissionName name = ParseMissionName(node->GetNameId());
    Type                   = name.Type;
    Index                  = name.Index;
    Console_K::Print("Register volume mission %d (id+1):%d", static_cast<int>(Type), Index + 1);
    // Done before the record is looked for, so a volume without one knows its carriables too.
    CollectCarriables(node->FirstSon);
    // Has to precede FindRecord, which asks Origin and IsOriginUnknown, and ReadSon, which asks
    // QuestionText.
    Settings.Read(*node);

    // Without a record the sons stay unread and unhidden, and the volume still counts as in the
    // game.
    if (!FindRecord())
        return;
    if (!Record->IsOnPC()) {
        Record->SetWon(false);
        Record->SetOpen(false);
        return LeaveWorld();
    }
    // The win is taken back while the other mission isn't won. This must come before the sons are
    // read, since WIN and OPENNOTWON show what the record says at that moment.
    if (Settings.WonOnlyWith && !Settings.WonOnlyWith->IsWon())
        Record->SetWon(false);

    const MissionTypeEntry& entry = GetMissionTypeEntry(Type);
    const bool              runs  = MissionManager_G::Get().IsVolumeMissionStarted(this);  // the game was reset: it goes on
    if (entry.HidesSons && !runs)
        node->RemoveSonsFromWorld();
    for (Node_K* son = node->FirstSon; son; son = son->NextBrother) {
        ReadSon(*son);
        // Groups of creatures stay suspended until the mission runs; after a reset in the middle
        // of a mission they are left as they are.
        if (!runs)
            SuspendGroupOf(*son, true);
    }
    // The type can only switch this on: what the settings have allowed stays allowed.
    Settings.StartEvenIfWon |= entry.StartsEvenIfWon;
    // A mission object is made here only to show its win; it isn't started. It comes after the
    // sons are read, so that ShowWon can rely on them.
    if (const auto won = Record->IsWon() && !runs ? MissionManager_G::CreateMission(Type) : nullptr; won && won->BindVolume(this))
        won->ShowWon();

    // Asked after ShowWon, so that what the win has changed in the level is there even in a mode
    // without this volume.
    if (IsKeptOutOfThisMode())
        return LeaveWorld();
    StartWithLevel();
    // The volume's node leaves the world, but unlike after LeaveWorld IsInGame stays true.
    if (Settings.AutoStart)
        node->RemoveFromWorld(false);
}

void MissionVolumeAgent_G::ReadParameters(const CollisionVol_K& volume)
{
    // Assigning the whole struct also puts Param4 back to its default, which a value below 1 then
    // leaves in place.
    Params = { .Time      = volume.Params[0],
               .Param1    = volume.Params[1],
               .Param2    = Rounded(volume.Params[2]),
               .Param3    = Rounded(volume.Params[3]),
               .StartText = Rounded(volume.Params[5]),
               .Param6    = volume.Params[6] };
    if (volume.Params[4] >= 1)
        Params.Param4 = volume.Params[4];
}

void MissionVolumeAgent_G::CollectCarriables(Node_K* first)
{
    for (Node_K* node = first; node; node = node->NextBrother) {
        // Sons go first, so the deepest carriables are listed before those above them.
        CollectCarriables(node->FirstSon);
        // Once the list is full the walk goes on but adds nothing more: the first MaxCarriables in
        // this order count.
        if (Known.Carriables.GetCount() == MaxCarriables || !IsAgentOfClass(node, K_NameCrc("IT_Carrying")))
            continue;
        // A carriable that lies directly in an end zone remembers that zone; for the others it is
        // null.
        const bool inZone = VolumeOf(node->Father) && IsAgentOfClass(node->Father, K_NameCrc("EndMissionVolumeAgent_G"));
        Known.Carriables.Add({ node->AgentHdl, inZone ? node->Father : nullptr });
    }
}

bool MissionVolumeAgent_G::FindRecord()
{
    const LevelData_G* const level = ScriptMgr().CurrentLevel.Get();
    Record                         = Settings.Origin;
    // An origin from the settings goes before type and index. If it is marked unknown, there is no
    // search, so the volume gets no record rather than another mission's.
    if (!Record && !Settings.IsOriginUnknown) {
        Record = level ? level->FindMission(Type, Index) : nullptr;
        // A mission of type Check may do without a record, so it isn't reported.
        if (!Record && Type != MissionType::Check)
            Console_K::PrintError("Mission non définie : %s %d", GetMissionTypeEntry(Type).Name, Index + 1);
    }
    Console_K::Print("currentsavedmission %s", Record ? "OK" : "NULL");
    return Record != nullptr;
}

void MissionVolumeAgent_G::ReadSon(Node_K& son)
{
    // Sons without an object come first because the tests after it go by the object's type. A
    // later son of the same kind replaces the one noted before.
    if (!son.Object) {
        ReadSonPlace(son);
    } else if (Shows(&son, GeometryType::CollisionVol)) {
        ReadSonVolume(son);
    } else if (Shows(&son, GeometryType::Spline)) {
        Known.Path.Node = &son;
    } else if (Shows(&son, GeometryType::Lod) && son.GetNameId() == K_NameCrc("F_GHOST")) {
        Known.Ghost = &son;
    } else if (Shows(&son, GeometryType::Mesh) && GetObjectName(&son) == K_NameCrc("IT_MARKER")) {
        Known.Marker            = &son;
        Known.MarkerOnlyForHero = GetAgentDefine(&son, "ONLYWITHPAKO").has_value();
        Known.MarkerOnlyForCook = GetAgentDefine(&son, "ONLYWITHMORVENTI").has_value();
        // The hint belongs to the mission volume but stands at the marker.
        if (Settings.QuestionText && ScriptMgr().ActionHints)
            ScriptMgr().ActionHints->AddHint(
                { .Owner = Node, .Position = son.LocalPos, .Gives = Reachable::Event, .Deed = TextId::FirstAction });
    }
}

void MissionVolumeAgent_G::ReadSonVolume(Node_K& son)
{
    switch (son.GetNameId()) {
    // The first three show their state at once, so Record must be known by now. The others are
    // only noted for later; other names are ignored.
    case K_NameCrc("OPENNOTWON"): Known.OpenNotWon.Node = &son; return UpdateOpenNotWonAnims();
    case K_NameCrc("OPEN"): Known.Open.Node = &son; return UpdateOpenAnims();
    // The win is from before this reading, so the animations are shown finished. That also marks
    // them as started, and RefreshAll doesn't play them again.
    case K_NameCrc("WIN"): Known.Win.Node = &son; return PlayWinAnims(true);
    case K_NameCrc("START"): Known.StartAnims = &son; break;
    case K_NameCrc("ABANDON"): Known.AbandonAnims = &son; break;
    case K_NameCrc("HIDEBYRTC"): Known.HiddenByCutScenes = &son; break;
    case K_NameCrc("MISSIONUNHIDE"): Known.ShownByMission = &son; break;
    case K_NameCrc("MISSIONHIDE"): Known.HiddenByMission = &son; break;
    }
}

void MissionVolumeAgent_G::ReadSonPlace(Node_K& son)
{
    const Name_K name = son.GetNameId();
    // In a replay both names count, and the one that comes later among the sons is kept.
    if (name == K_NameCrc("START") || (name == K_NameCrc("STARTFORREPLAY") && IsReplayMode()))
        Known.StartPoint = &son;
    else if (name == K_NameCrc("ACTIONHELPER") && ScriptMgr().ActionHints) {
        // The define is looked up at the mission volume, not at this son. With it the hint belongs
        // to the volume and shows that deed; without it the son itself is the owner.
        const std::optional<DefineLine> deed = GetAgentDefine(Node.Get(), "NAMESBUTTON");
        ScriptMgr().ActionHints->AddHint(
            deed ? ActionHint{ .Owner = Node, .Position = son.LocalPos, .Gives = Reachable::Event, .Deed = deed->Int() }
                 : ActionHint{ .Owner = &son });
    }
}

void MissionVolumeAgent_G::LeaveWorld()
{
    // Set even when there is no node to remove.
    IsInGame = false;
    if (Node)
        Node->RemoveFromWorld(true);
}

// ---- Numbers and icons ---------------------------------------------------------------------------------------------

float MissionVolumeAgent_G::GetTimeByDifficulty() const
{
    const Leniency leniency = GetLeniency();
    // With the third entry 100 seconds become 100 * 1.2 + 20 = 140. A time of 0 isn't treated
    // apart: the first entry makes 40 of it.
    return Params.Time * leniency.Factor + leniency.Seconds;
}

float MissionVolumeAgent_G::GetScaledParam4() const
{
    // Only the factor counts here, not the seconds: with the second entry 10 becomes 13.
    return Params.Param4 * GetLeniency().Factor;
}

int MissionVolumeAgent_G::CountIcons() const
{
    return GetVolume() ? GetVolume()->MaterialAnims.GetCount() : 0;
}

Handle_K MissionVolumeAgent_G::GetIcon(int index) const
{
    // CountIcons is 0 without a collision volume, so GetVolume is never null once the index has
    // passed.
    return index >= 0 && index < CountIcons() ? Handle_K(GetVolume()->MaterialAnims[index].GetHandle()) : Handle_K();
}

// ---- Sons ----------------------------------------------------------------------------------------------------------

MissionPath MissionVolumeAgent_G::FindSonObject(Name_K name) const
{
    for (Node_K* son = Node ? Node->FirstSon : nullptr; son; son = son->NextBrother) {
        // A son that has the name but is no spline is passed over, and the search goes on.
        if (son->GetNameId() == name && Shows(son, GeometryType::Spline))
            return { son };
    }
    return {};
}

bool MissionVolumeAgent_G::IsMissionCarriable(const Agent_K* agent) const
{
    // Null is refused first: the handle of a carriable that is gone also gives null and would
    // match it.
    return agent && std::ranges::any_of(Known.Carriables, [&](const Carriable& own) { return own.Agent.Get() == agent; });
}

void MissionVolumeAgent_G::SetSonVolumesHidden(bool hidden)
{
    for (Node_K* son = Node ? Node->FirstSon : nullptr; son; son = son->NextBrother) {
        if (VolumeOf(son))
            SetHidden(*son, hidden);
    }
}

void MissionVolumeAgent_G::SetNodeGroupHidden(const Node_K* group, bool hidden)
{
    if (const CollisionVol_K* const volume = VolumeOf(group))
        SetNodeGroupHidden(*volume, hidden);
}

void MissionVolumeAgent_G::SetNodeGroupHidden(const CollisionVol_K& group, bool hidden)
{
    for (Node_K* const node : GetLinkedNodes(group))
        hidden ? node->RemoveFromWorld(true) : node->InsertInWorld(true);
}

DynArray_K<Node_K*> MissionVolumeAgent_G::GetLinkedNodes(const CollisionVol_K& volume)
{
    DynArray_K<Node_K*> nodes;
    for (const LinkTo<BaseObject_K>& link : volume.VolumeLinks) {
        auto* const node = dynamic_cast<Node_K*>(link.Get());
        // Stops at the first link that is empty or no node instead of skipping it: of A, B,
        // nothing, C only A and B are found.
        if (!node)
            break;
        nodes.Add(node);
    }
    return nodes;
}

void MissionVolumeAgent_G::SuspendGroupOf(const Node_K& node, bool suspended)
{
    Agent_K* const agent = node.AgentHdl.Get();
    // The kind is tested before the cast, so this may be called for any son, also for one without
    // an agent.
    if (agent && agent->Kind.Has(AgentKind::GroupZone))
        static_cast<GroupTriggerZone_G*>(agent)->SetSuspended(suspended);
}

// ---- What the sons show --------------------------------------------------------------------------------------------

void MissionVolumeAgent_G::UpdateOpenAnims()
{
    if (!Known.Open.Node || !Record)
        return;
    if (Record->IsOpen())
        return StartOnce(Known.Open, "OPEN");
    // Cleared so that the animations play again when the mission is opened the next time.
    Known.Open.Started = false;
    VolumeOf(Known.Open.Node.Get())->RewindAnims();
}

void MissionVolumeAgent_G::UpdateOpenNotWonAnims()
{
    if (!Known.OpenNotWon.Node || !Record)
        return;
    // A win ends this state even while the record stays open.
    if (Record->IsOpen() && !Record->IsWon())
        return StartOnce(Known.OpenNotWon, "OPENNOTWON");
    VolumeOf(Known.OpenNotWon.Node.Get())->RewindAnims();
}

void MissionVolumeAgent_G::PlayWinAnims(bool jumpToEnd)
{
    CollisionVol_K* const win = VolumeOf(Known.Win.Node.Get());
    // Started is exchanged last, so calls that come before the win don't use up the one playing.
    if (!win || !Record || !Record->IsWon() || std::exchange(Known.Win.Started, true))
        return;

    Console_K::PrintError("-------------- Lancement anims WIN --------------");
    jumpToEnd ? win->EndAnims() : win->StartAnims();
}

void MissionVolumeAgent_G::PlayStartAnims()
{
    // There is no Started flag here: the animations play at every call, from the beginning.
    if (CollisionVol_K* const start = VolumeOf(Known.StartAnims.Get())) {
        Console_K::PrintError("-------------- Lancement anims START --------------");
        start->RewindAnims();  // of the last try
        start->StartAnims();
    }
}

void MissionVolumeAgent_G::HastenStartAnims(float seconds)
{
    if (CollisionVol_K* const start = VolumeOf(Known.StartAnims.Get()))
        for (const auto& anim : start->Anims)
            if (anim && anim->IsRunning()) {
                anim->Advance(seconds);
                anim->Apply();
            }
}

void MissionVolumeAgent_G::ResetAbandonAnims()
{
    if (CollisionVol_K* const abandon = VolumeOf(Known.AbandonAnims.Get())) {
        Console_K::PrintError("-------------- Reset anims ABANDON --------------");
        abandon->RewindAnims();
    }
    // Runs with or without a son ABANDON, and hides every direct son that is a collision volume,
    // ABANDON included.
    SetSonVolumesHidden(true);
}

void MissionVolumeAgent_G::KillEnemiesIfWon()
{
    if (!Settings.KillsEnemiesIfWon || !Record || !Record->IsWon() || !Node)
        return;

    EnemyGenerator_G* const enemies = ScriptMgr().Enemies.Get();
    for (Node_K* son = Node->FirstSon; son; son = son->NextBrother) {
        // Only a son without an object can be a spawn point. Without the enemies' generator none
        // is found, but the groups below are still suspended.
        if (DummyGen* const spawnPoint = enemies && !son->Object ? enemies->FindGeneratorById(son) : nullptr) {
            const int index = enemies->IndexOfGenerator(spawnPoint);
            Console_K::Print("Enemy %d killed", index);
            spawnPoint->End(SpawnState::Finished);
            // These enemies weren't killed in play, so their end is reported to the manager here.
            MissionManager_G::Get().CountEnemyKill(index);
        }
        SuspendGroupOf(*son, true);
    }
}
