// What the mission classes share: searches below the volume, sounds, the camera.

#include "Missions/MissionTemplate_G.h"

#include "Agents/CameraAgent_K.h"
#include "Agents/RtcAgent_K.h"
#include "Animation/Rtc_K.h"
#include "Camera/CameraCommand.h"
#include "Camera/CameraMove_G.h"
#include "Creatures/Player_G.h"
#include "Flow/Defines.h"
#include "Flow/GameLogicAgent_G.h"
#include "Flow/ScriptExternals_G.h"
#include "Flow/ScriptManager_G.h"
#include "Games/Game_K.h"
#include "Kernel/Console_K.h"
#include "Missions/MissionList.h"
#include "Missions/MissionSurroundings.h"
#include "Missions/MissionVolumeAgent_G.h"
#include "Objects/IT_COLLECT_G.h"
#include "Progress/MissionRecord.h"
#include "Scene/Geometry/CollisionVol_K.h"
#include "Scene/WorldManager_K.h"
#include "Scene/World_K.h"
#include "Vocabulary/Sounds.h"

namespace {

// Gives the mission classes their searches through the tree of nodes below the mission's volume, a
// sound source of their own and a hold on the camera. The searches walk the chain from GetFirstSon
// along NextBrother; without a volume that chain is empty, so they answer null, zero or an empty
// list. Sound and camera keep state between calls: PlayMissionSound has nothing to play on until a
// CreateSoundAgent call has filled SoundAgent, and SetMissionCamera sets HasOwnView, which
// ReleasePlayer clears when it gives the view back.
constexpr float UsualFocal = 90;  // degrees
// Heard alike wherever the camera stands.
constexpr float SoundNear = 100, SoundFar = 200;

// Adds a node before its sons and its sons before its next brother. Indices given to
// FindSonAgentOfClass count in this order, so changing it would change which node they mean.
void CollectAgentsOfClass(Node_K* first, Name_K agentClass, bool recursive, DynArray_K<Node_K*>& found)
{
    for (Node_K* node = first; node; node = node->NextBrother) {
        if (IsAgentOfClass(node, agentClass))
            found.Add(node);
        if (recursive)
            CollectAgentsOfClass(node->FirstSon, agentClass, true, found);
    }
}

VolumeAgent_K* AsVolumeOfClass(const Node_K& node, Name_K agentClass)
{
    const bool isVolume = node.Object && node.Object->Type == GeometryType::CollisionVol;
    // The static cast rests on the class test, so agentClass must be a class derived from
    // VolumeAgent_K.
    return isVolume && IsAgentOfClass(&node, agentClass) ? static_cast<VolumeAgent_K*>(node.AgentHdl.Get()) : nullptr;
}

}  // namespace

MissionTemplate_G::Posture MissionTemplate_G::Posture::Of(const Node_K& node)
{
    return { node.GetWorldPosition(), node.WorldRot };
}

// ---- Below the volume's node -----------------------------------------------------------------------------------------

Node_K* MissionTemplate_G::GetVolumeNode() const
{
    // The handle is tested on each call, because the volume can go with its level while the
    // mission lives on.
    return Volume ? Volume->GetNode().Get() : nullptr;
}

Node_K* MissionTemplate_G::GetFirstSon() const
{
    return GetVolumeNode() ? GetVolumeNode()->FirstSon : nullptr;
}

bool MissionTemplate_G::HasDefine(std::string_view key) const
{
    return GetAgentDefine(GetVolumeNode(), key).has_value();
}

bool MissionTemplate_G::Needs(bool isThere, const char* what) const
{
    // A mission without a record prints an empty name.
    if (!isThere)
        Console_K::PrintError("MISSION %s has no %s", Record ? Record->GetName().c_str() : "", what);
    return isThere;
}

int MissionTemplate_G::LimitCount(int count, int most, const char* what) const
{
    // Printed only before the start, so a count asked again during play doesn't repeat the line.
    // The cut applies either way: 12 found with at most 10 gives 10.
    if (count > most && !Started)
        Console_K::PrintError("MISSION %s has %d %s: only %d count", Record ? Record->GetName().c_str() : "", count, what, most);
    return std::min(count, most);
}

DynArray_K<Node_K*> MissionTemplate_G::FindSonAgentsOfClass(Name_K agentClass, bool recursive) const
{
    DynArray_K<Node_K*> found;
    CollectAgentsOfClass(GetFirstSon(), agentClass, recursive, found);
    return found;
}

DynArray_K<IT_COLLECT_G*> MissionTemplate_G::FindCollectables(bool recursive) const
{
    DynArray_K<IT_COLLECT_G*> items;
    // The search lets through only agents of this class, which is what makes the cast valid.
    for (const Node_K* const node : FindSonAgentsOfClass(K_NameCrc("IT_COLLECT_G"), recursive))
        items.Add(static_cast<IT_COLLECT_G*>(node->AgentHdl.Get()));
    return items;
}

void MissionTemplate_G::LayOut(const DynArray_K<IT_COLLECT_G*>& items)
{
    for (IT_COLLECT_G* const item : items) {
        // In a replay everything is laid out again, whatever the save says was collected.
        if (!IsReplayMode() && item->IsSavedAsCollected())
            item->GetNode()->RemoveFromWorld(true);
        else
            item->Reset();
    }
}

int MissionTemplate_G::CountSonAgentsOfClass(Name_K agentClass, bool recursive) const
{
    // Counts with the same search as FindSonAgentOfClass, so with equal arguments every index from
    // 0 to below this count finds a node there.
    return FindSonAgentsOfClass(agentClass, recursive).GetCount();
}

Node_K* MissionTemplate_G::FindSonAgentOfClass(Name_K agentClass, int n, bool recursive) const
{
    const DynArray_K<Node_K*> found = FindSonAgentsOfClass(agentClass, recursive);
    return n >= 0 && n < found.GetCount() ? found[n] : nullptr;
}

int MissionTemplate_G::CountSonsNamed(Name_K name) const
{
    int count = 0;
    for (const Node_K* son = GetFirstSon(); son; son = son->NextBrother)
        count += son->GetNameId() == name;
    return count;
}

Node_K* MissionTemplate_G::FindSonNamed(Name_K name, int n) const
{
    for (Node_K* son = GetFirstSon(); son; son = son->NextBrother) {
        // The name is tested first, so n drops only on a match. With n = 1 the first match lowers
        // it to 0 and the second is returned; a negative n finds nothing.
        if (son->GetNameId() == name && n-- == 0)
            return son;
    }
    return nullptr;
}

int MissionTemplate_G::CountSonVolumesOfClass(Name_K agentClass) const
{
    int count = 0;
    for (const Node_K* son = GetFirstSon(); son; son = son->NextBrother)
        count += AsVolumeOfClass(*son, agentClass) != nullptr;
    return count;
}

VolumeAgent_K* MissionTemplate_G::FindSonVolumeOfClass(int n, Name_K agentClass) const
{
    for (const Node_K* son = GetFirstSon(); son; son = son->NextBrother) {
        // As in FindSonNamed, n counts matches only: sons that are no such volume don't use up an
        // index.
        if (VolumeAgent_K* const volume = AsVolumeOfClass(*son, agentClass); volume && n-- == 0)
            return volume;
    }
    return nullptr;
}

int MissionTemplate_G::IndexOfSonVolume(const Agent_K& agent, Name_K agentClass) const
{
    int index = 0;
    for (const Node_K* son = GetFirstSon(); son; son = son->NextBrother) {
        const VolumeAgent_K* const volume = AsVolumeOfClass(*son, agentClass);
        // Only volumes of the class raise the index: for the sons end volume, mesh, end volume,
        // the last one has index 1. FindSonVolumeOfClass counts alike, so the two can be used
        // together.
        if (volume == &agent)
            return index;
        index += volume != nullptr;
    }
    return -1;
}

Node_K* MissionTemplate_G::GetEndNode() const
{
    const VolumeAgent_K* const end = FindSonVolumeOfClass(0, EndVolumeClass);
    return end ? end->GetNode().Get() : nullptr;
}

bool MissionTemplate_G::HasEndVolume() const
{
    return Needs(GetEndNode(), "end volume");
}

bool MissionTemplate_G::IsFirstEndVolume(const VolumeAgent_K& volume) const
{
    // A volume that is no end volume of this mission gives -1 and so is never taken for the first.
    return IndexOfSonVolume(volume, EndVolumeClass) == 0;
}

bool MissionTemplate_G::IsOwnEndVolume(const VolumeAgent_K& volume) const
{
    return IndexOfSonVolume(volume, EndVolumeClass) >= 0;
}

bool MissionTemplate_G::GetEndPosition(Vec3f& position) const
{
    const Node_K* const end = GetEndNode();
    // Without an end volume the caller's position stays as it was.
    if (end)
        position = end->GetWorldPosition();
    return end != nullptr;
}

DynArray_K<MissionVolumeAgent_G*> MissionTemplate_G::FindLinkedVolumes(Name_K son) const
{
    DynArray_K<MissionVolumeAgent_G*> volumes;
    const Node_K* const               node = FindSonNamed(son);
    // A missing son, or one whose object is no collision volume, leaves the list empty.
    if (const auto* const links = node ? dynamic_cast<const CollisionVol_K*>(node->Object) : nullptr) {
        // A linked node without a mission volume still takes its place, as null, so an index in
        // the list is also the index of the link.
        for (const Node_K* const linked : MissionVolumeAgent_G::GetLinkedNodes(*links))
            volumes.Add(MissionVolumeAgent_G::FindByNode(linked));
    }
    return volumes;
}

MissionList MissionTemplate_G::FindSonMissions(int most) const
{
    DynArray_K<MissionVolumeAgent_G*> volumes;
    // Sons that are no mission volumes come in as null; ListRecords drops them.
    for (const Node_K* son = GetFirstSon(); son; son = son->NextBrother)
        volumes.Add(MissionVolumeAgent_G::FindByNode(son));
    return ListRecords(volumes, most);
}

MissionList MissionTemplate_G::FindLinkedMissions(Name_K son, int most) const
{
    return ListRecords(FindLinkedVolumes(son), most);
}

MissionList MissionTemplate_G::ListRecords(const DynArray_K<MissionVolumeAgent_G*>& volumes, int most) const
{
    MissionList records;
    for (const MissionVolumeAgent_G* const volume : volumes) {
        // Dropped before the limit is applied, so they cost no place: three volumes, one without a
        // record, still fit a limit of 2.
        if (volume && volume->GetRecord())
            records.Add(volume->GetRecord());
    }
    // The cut falls at the end, so the first ones in order are kept.
    records.SetSize(LimitCount(records.GetCount(), most, "sub-missions"));
    return records;
}

// ---- In the volume's world -------------------------------------------------------------------------------------------

void MissionTemplate_G::FindMissionNode(std::string_view name)
{
    // Assigned in either case, so a node found earlier doesn't linger when there are no sons.
    MissionNode = GetFirstSon() ? GetFirstSon()->FindByName(name) : HandleTo<Node_K>();
}

World_K* MissionTemplate_G::GetVolumeWorld() const
{
    // Without a volume this falls back to world 0.
    return GetVolumeNode() ? GetVolumeNode()->GetWorld() : gData.WorldMgr->GetWorld(0);
}

HandleTo<Node_K> MissionTemplate_G::FindWorldNode(Name_K name) const
{
    // Volume is asked first, so the fallback of GetVolumeWorld isn't searched: no volume, no node.
    return Volume && GetVolumeWorld() ? GetVolumeWorld()->FindNodeByName(name) : HandleTo<Node_K>();
}

void MissionTemplate_G::OfferTimerItem()
{
    Node_K* const timer = FindWorldNode(TimerItem).Get();
    if (!timer)
        return;
    // Record must be bound by now. Until it is won, the clock is taken out of the world.
    if (!Record->IsWon())
        return timer->RemoveFromWorld(true);

    // An earlier call, before the win, may have removed it.
    timer->InsertInWorld(false);
    if (IT_COLLECT_G* const item = IT_COLLECT_G::FindByNode(timer))
        item->Reset();  // it may have been taken in the try before
}

// ---- Sound -----------------------------------------------------------------------------------------------------------

void MissionTemplate_G::CreateSoundAgent(std::string_view object)
{
    // Without a mission node nothing happens at all: a sound agent made earlier stays.
    if (MissionNode)
        CreateSoundAgentAt(object, MissionNode->GetWorldPosition());
}

void MissionTemplate_G::CreateSoundAgentAtPlayer(std::string_view object)
{
    if (const Node_K* const hero = GetHeroNode())
        CreateSoundAgentAt(object, hero->GetWorldPosition());
}

void MissionTemplate_G::CreateSoundAgentAt(std::string_view object, const Vec3f& position)
{
    RemoveSoundAgent();  // of the try before
    // Without a game SoundAgent stays empty, and the test of the node below reports it.
    if (Game_K* const game = ScriptMgr().GetFirstGame())
        SoundAgent = game->AddObject(K_NameCrc(object), 0, nullptr, NodeFlag::InQueries, {});
    Node_K* const node = SoundAgent ? SoundAgent->GetNode().Get() : nullptr;
    if (!node)
        return Console_K::PrintError("No agent for the sounds of %s", std::string(object).c_str());

    // Flags, place and range of hearing are set first, so that Activate and WakeUp find them
    // ready.
    SoundAgent->AgentFlags.Set({ AgentFlag::KeepsRunning, AgentFlag::SoundSetOfNode });
    node->SetWorldPosition(position);
    node->UpdateTransform();
    node->SoundNear = SoundNear;
    node->SoundFar  = SoundFar;
    SoundAgent->Activate();
    SoundAgent->WakeUp();
}

bool MissionTemplate_G::RemoveSoundAgent()
{
    // The member is emptied before the removal is tried. Whatever the outcome, the mission holds
    // no agent afterwards, and a second call answers false.
    const HandleTo<Agent_K> agent = std::exchange(SoundAgent, {});
    return agent && agent->GetGame() && agent->GetGame()->RemoveAgent(agent);
}

bool MissionTemplate_G::PlayMissionSound(Name_K sound)
{
    if (SoundAgent)
        SoundAgent->PlaySound(sound, SoundInWorld);
    // Tells whether there is an agent to play on, not whether the sound was found.
    return SoundAgent.IsValid();
}

void MissionTemplate_G::StopMissionSound(Name_K sound)
{
    if (SoundAgent)
        SoundAgent->StopSound(sound);
}

bool MissionTemplate_G::IsMissionSoundPlaying(Name_K sound) const
{
    return SoundAgent && SoundAgent->IsSoundPlaying(sound);
}

// ---- Camera and cut-scenes -------------------------------------------------------------------------------------------

bool MissionTemplate_G::SetMissionCamera(int index, float eyeDamping, float targetDamping)
{
    // Index 0 looks for CAMERA_POS and CAMERA_TARGET, index 2 for CAMERA_POS2 and CAMERA_TARGET2.
    const std::string suffix = index != 0 ? std::to_string(index) : std::string();
    CameraCommand     command;
    command.EyeNode  = FindSonNamed(K_NameCrc("CAMERA_POS" + suffix));
    command.LookNode = FindSonNamed(K_NameCrc("CAMERA_TARGET" + suffix));
    // Nothing has been sent yet, so a failed call leaves the present view and HasOwnView alone.
    if (!command.EyeNode || !command.LookNode || !ScriptMgr().GetPlayer())
        return false;
    CameraMove_G* const camera = ScriptMgr().GetPlayer()->GetCamera();
    if (!camera)
        return false;

    const std::optional<DefineLine> focal = GetAgentDefine(GetVolumeNode(), "CAM_FOCAL");
    // CAM_FOCAL is in degrees and the command takes radians: the usual 90 become about 1.57.
    command.Fov                           = (focal ? focal->Float() : UsualFocal) * K_Pi / 180;
    // One damping other than 0 is enough to send both. With two zeros the command keeps its own
    // defaults and only the forced order goes out.
    if (eyeDamping != 0 || targetDamping != 0) {
        command.EyeDamping    = eyeDamping;
        command.TargetDamping = targetDamping;
        camera->SendCommand(CameraOrder::Smooth, command);
    }
    camera->SendCommand(CameraOrder::Forced, command);
    HasOwnView = true;
    return true;
}

void MissionTemplate_G::ReleasePlayer()
{
    const Player_G* const player = ScriptMgr().GetPlayer();
    // The flag is cleared even when there is no player or camera, so the view is given back at
    // most once for each time it was taken.
    if (CameraMove_G* const camera = std::exchange(HasOwnView, false) && player ? player->GetCamera() : nullptr)
        camera->SendCommand(CameraOrder::FollowPlayer, {});
}

bool MissionTemplate_G::ShowCutsceneObject(Name_K cutScene, Name_K object, bool show)
{
    const GameLogicAgent_G* const logic = ScriptMgr().GetGameLogicAgent();
    const RtcAgent_K* const       agent = logic ? FindCutSceneAgent(logic->GetGame().Get(), cutScene) : nullptr;
    // Without a game logic agent or a cut-scene agent the loop doesn't run and the answer is
    // false.
    for (int i = 0; agent && i < agent->GetEntryCount(); ++i) {
        Node_K* const node = agent->GetEntryNode(i);
        // Entries marked FromMap are passed over, even when the name fits. The first other match
        // is switched and ends the search.
        if (node && !agent->GetEntry(i)->FromMap && GetObjectName(node) == object) {
            show ? node->InsertInWorld(false) : node->RemoveFromWorld(false);
            return true;
        }
    }
    return false;
}
