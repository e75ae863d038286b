/*
 * Sets up the zones that own a swarm, and keeps each swarm's activity in step with the player's
 * distance. CreateMembers makes the members and reads what the zone's node and its sons tell.
 * SetUpMembers then starts the pair table and sends the first tick, after which WatchDistance
 * sends each next one itself. The derived zones differ in how many members they make, what each
 * becomes, and which nodes under the zone they make use of.
 */
#include "Creatures/Groups/SwarmZones.h"

#include "Base/Random_K.h"
#include "Creatures/Creatures_G.h"
#include "Creatures/Groups/CreaturesGroupMove_G.h"
#include "Creatures/Groups/GroupAgent_G.h"
#include "Flow/Defines.h"
#include "Flow/ScriptManager_G.h"
#include "Games/Game_K.h"
#include "Movement/CreaturesMove_G.h"
#include "Objects/IT_Carrying.h"
#include "Progress/GameMgr_G.h"
#include "Scene/Geometry/CollisionVol_K.h"

#include <ranges>

namespace {

constexpr float NearCheckDelay = 0.3f, FarCheckDelay = 1;  // seconds
constexpr float BirdHideDistance = 10, BirdDeactivateDistance = 9.5f;

constexpr DefineKey<SwarmGroupTriggerZone_G> Keys[] = {
    { "HIDE_DIST", &SwarmGroupTriggerZone_G::HideDistance },
    { "DEACTIVATE_DIST", &SwarmGroupTriggerZone_G::DeactivateDistance },
    { "REACH_UP", &SwarmGroupTriggerZone_G::ReachUp },
};

bool Frightens(const Agent_K& guest)
{
    if (guest.Kind.Has(AgentKind::Carriable))
        return static_cast<const IT_Carrying&>(guest).GetUses().Has(CarryKind::Light);
    const CreaturesMove_G* const player = static_cast<const Creatures_G&>(guest).GetCreatureMover();
    return player && CrushesSwarms(*player);
}

}  // namespace

bool CrushesSwarms(const CreaturesMove_G& player)
{
    return player.IsOnBall() || ScriptMgr().GameMgr->Bonuses.EnemyContact;
}

// ---- All swarms ------------------------------------------------------------------------------------------------------

void SwarmGroupTriggerZone_G::CreateMembers()
{
    GroupTriggerZone_G::CreateMembers();
    ReadAgentDefines(Node.Get(), Keys, *this);
    for (const Node_K* son = Node->FirstSon; son && !PushPoint; son = son->NextBrother) {
        if (!son->Object)
            PushPoint = son->GetWorldPosition();
    }
}

void SwarmGroupTriggerZone_G::PlaceMember(Node_K& node, int index) const
{
    constexpr float shareOfWidth = 0.9f;

    const Quat heading = Quat::SetAxisAngle(2 * K_Pi * K_Rand(), K_UpAxis);
    node.SetWorldPositionRotation(PickFloorPoint(shareOfWidth), heading);
}

void SwarmGroupTriggerZone_G::SetUpMembers()
{
    GatherPositions();
    // The table takes its number of members from this call, so the positions must be gathered
    // first, and later calls must give as many.
    Pairs.Start(Positions);
    SendMessage(MsgTick, *this);
    GroupTriggerZone_G::SetUpMembers();
}

void SwarmGroupTriggerZone_G::GatherPositions()
{
    Positions.resize(CountJostlers());
    for (size_t i = 0; i < Positions.size(); ++i) {
        // A member that is gone or has no node keeps its last position. Its slot stays, so the
        // indices in the pair table still fit.
        if (const HandleTo<GroupAgent_G> member = GetMembers()[i]; member && member->GetNode())
            Positions[i] = member->GetNode()->GetWorldPosition();
    }
}

void SwarmGroupTriggerZone_G::UpdatePairs(float dt)
{
    // With several callers in a frame, the table's clock would otherwise gain dt once for each of
    // them.
    if (std::exchange(PairsUpdated, true))
        return;
    GatherPositions();
    Pairs.Advance(Positions, dt);
}

void SwarmGroupTriggerZone_G::WatchDistance()
{
    const ObjectMove_K* const player = Game && Node ? Game->GetPlayerMover(0) : nullptr;
    // The members stay as they are while there is no player, but the tick must still be sent, or
    // the watch would end.
    if (!player)
        return SendDelayedMessage(MsgTick, *this, FarCheckDelay);

    const float distanceSq = Vec3f::DistanceSq(player->GetPosition(), Node->GetWorldPosition());
    const bool  isFar      = distanceSq > HideDistance * HideDistance;
    if (isFar)
        HideMembers();
    else
        ShowMembers();
    SendDelayedMessage(MsgTick, *this, isFar ? FarCheckDelay : NearCheckDelay);
    // With the defaults of 6 and 3, a player at 7 has them hidden and inactive, at 4 shown but
    // inactive, at 2 shown and active.
    if (distanceSq > DeactivateDistance * DeactivateDistance)
        DeactivateMembers();
    else
        ActivateMembers();
}

Agent_K* SwarmGroupTriggerZone_G::FindFleeTriggerIn(const GuestVolume& volume)
{
    for (const HandleTo<Agent_K> guest : volume.GetGuests() | std::views::reverse) {
        if (guest && Frightens(*guest.Get()))
            return guest.Get();
    }
    return nullptr;
}

// ---- Clams and ants --------------------------------------------------------------------------------------------------

void SwarmClamsGroupTriggerZone_G::CreateMembers()
{
    Biting.Add(*this);
    SwarmGroupTriggerZone_G::CreateMembers();
}

void SwarmClamsGroupTriggerZone_G::SetUpMember(CreaturesGroupMove_G& member, int index)
{
    member.BecomeClam();
}

void AntSwarmGroupTriggerZone_G::CreateMembers()
{
    Biting.Add(*this);
    SwarmGroupTriggerZone_G::CreateMembers();
    // The members made so far are the carriers. The count must be fixed before AddMembers, since
    // SetUpMember and CountJostlers go by it: with 4 carriers and 6 others, indices 0 to 3 are
    // carriers, and only those enter the pair table.
    CarrierCount = GetMembers().size();
    AddMembers(GetCountParam(1), CarrierCount == 0);
}

void AntSwarmGroupTriggerZone_G::SetUpMember(CreaturesGroupMove_G& member, int index)
{
    member.BecomeAnt(static_cast<size_t>(index) < CarrierCount);
}

// ---- Mean ones -------------------------------------------------------------------------------------------------------

void SwarmMeanGroupTriggerZone_G::CreateMembers()
{
    Biting.Add(*this);
    SwarmGroupTriggerZone_G::CreateMembers();
    // Stands unless a flee volume with a box is found among the sons. Should there be several, the
    // last one counts.
    FleeBox = GetZoneBox();
    for (const Node_K* son = Node->FirstSon; son; son = son->NextBrother) {
        const auto* const volume = dynamic_cast<const CollisionVol_K*>(son->Object);
        if (!volume || volume->GetBoxCount() == 0)
            continue;
        if (auto* const room = dynamic_cast<FleeCollisionVolumeAgent_G*>(son->AgentHdl.Get())) {
            FleeVolume = room;
            FleeBox    = volume->GetBox(*son, 0);
        } else {
            Obstacles.push_back(volume->GetBox(*son, 0));
        }
    }
}

void SwarmMeanGroupTriggerZone_G::SetUpMember(CreaturesGroupMove_G& member, int index)
{
    member.BecomeMean();
}

Agent_K* SwarmMeanGroupTriggerZone_G::FindFleeTriggerInVolume() const
{
    return FleeVolume ? FindFleeTriggerIn(*FleeVolume.Get()) : FindFleeTrigger();
}

// ---- Birds -----------------------------------------------------------------------------------------------------------

void PigeonGroupTriggerZone_G::CreateMembers()
{
    HomePerches.clear();
    for (Node_K* son = Node->FirstSon; son && std::ssize(HomePerches) < MaxMembers; son = son->NextBrother) {
        // A son with no son of its own offers no place to escape to, and is not taken as a perch.
        // A perch's place in this list is the index of its bird.
        if (son->FirstSon)
            HomePerches.emplace_back(son);
    }
    if (HomePerches.empty())
        ReportFault("has no perch");
    // Without perches the volume's count parameter serves instead, and GetHomePerch and
    // GetEscapeSpot then answer null for those birds.
    AddMembers(HomePerches.empty() ? GetCountParam(0) : static_cast<int>(HomePerches.size()), true);
    // The distances are fixed here, as this method does not go through the swarm's own
    // CreateMembers, which reads them from the defines.
    HideDistance       = BirdHideDistance;
    DeactivateDistance = BirdDeactivateDistance;
}

void PigeonGroupTriggerZone_G::SetUpMember(CreaturesGroupMove_G& member, int index)
{
    member.BecomePigeon();
}

const Node_K* PigeonGroupTriggerZone_G::GetHomePerch(int index) const
{
    return index >= 0 && index < std::ssize(HomePerches) ? HomePerches[static_cast<size_t>(index)].Get() : nullptr;
}

const Node_K* PigeonGroupTriggerZone_G::GetEscapeSpot(int index) const
{
    const Node_K* const home = GetHomePerch(index);
    return home ? home->FirstSon : nullptr;
}
