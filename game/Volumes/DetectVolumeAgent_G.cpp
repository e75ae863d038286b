/*
 * Keeps track of the animal players in an area and of the last object a player carried in. OnEnter
 * and OnLeave maintain both, and the queries go through FindObject, which falls back on the node's
 * bait while nothing has been brought.
 */
#include "Volumes/DetectVolumeAgent_G.h"

#include "Creatures/Creatures_G.h"
#include "Flow/Defines.h"
#include "Movement/CreaturesMove_G.h"
#include "Objects/IT_Carrying.h"
#include "Scene/Node_K.h"
#include "Volumes/Visitors.h"

#include <algorithm>

namespace {

bool IsAnimalPlayer(HandleTo<Agent_K> agent)
{
    const auto* const player = VisitorAs<Creatures_G>(agent, AgentKind::Player);
    return player && !player->IsHumanCook();
}

/// Null for what is no carriable, or lies about.
const CreaturesMove_G* CarrierOf(HandleTo<Agent_K> object)
{
    const auto* const mover = MoverOfVisitor<ObjectThrow_K>(object, AgentKind::Carriable);
    // A carrier that is no creature also gives null, just as no carrier does.
    return mover ? dynamic_cast<const CreaturesMove_G*>(mover->GetCarrier()) : nullptr;
}

}  // namespace

DetectVolumeAgent_G::DetectVolumeAgent_G()
{
    Kind.Set({ AgentKind::DetectVolume, AgentKind::ReportingVolume });
}

void DetectVolumeAgent_G::Reset()
{
    VolumeAgent_K::Reset();
    Animals.clear();
    BroughtObject = {};
}

int DetectVolumeAgent_G::ActivateVolume(HandleTo<Agent_K> agent)
{
    OnEnter(agent);
    return 0;
}

void DetectVolumeAgent_G::OnEnter(HandleTo<Agent_K> agent)
{
    if (IsAnimalPlayer(agent)) {
        // ActivateVolume leads here as well, so the same player may be reported twice; he is
        // listed once.
        if (std::ranges::count(Animals, agent) == 0)
            Animals.push_back(agent);
    } else if (const CreaturesMove_G* const carrier = CarrierOf(agent); carrier && carrier->IsPlayer()) {
        // A newer object replaces the older one, whose leaving then matches nothing and changes
        // nothing.
        BroughtObject = agent;
    }
}

void DetectVolumeAgent_G::OnLeave(HandleTo<Agent_K> agent)
{
    if (IsAnimalPlayer(agent))
        std::erase(Animals, agent);
    else if (agent == BroughtObject)
        BroughtObject = {};
}

HandleTo<Agent_K> DetectVolumeAgent_G::FindObject() const
{
    // The define is looked up only while nothing has been brought; a brought object always goes
    // before the bait.
    const std::optional<DefineLine> bait = BroughtObject ? std::nullopt : GetAgentDefine(Node.Get(), "BAIT");
    return bait ? HandleTo<Agent_K>(IT_Carrying::FindByModelName(bait->Name())) : BroughtObject;
}

bool DetectVolumeAgent_G::GetBroughtObject(HandleTo<Agent_K>& object) const
{
    const HandleTo<Agent_K> found = FindObject();
    if (!found)
        return false;
    // Written only on success, so the caller's handle keeps its value otherwise.
    object = found;
    return true;
}

bool DetectVolumeAgent_G::GetBroughtObjectPosition(Vec3f& position) const
{
    const HandleTo<Agent_K>      object  = FindObject();
    const CreaturesMove_G* const carrier = CarrierOf(object);
    // No carrier is fine, as for a bait on the ground; a carrier who isn't a player makes it fail.
    if (!object || !object->GetNode() || (carrier && !carrier->IsPlayer()))
        return false;
    position = object->GetNode()->GetWorldPosition();
    return true;
}

bool DetectVolumeAgent_G::HasObjectInWorld() const
{
    const HandleTo<Agent_K> object = FindObject();
    return object && object->GetNode() && !object->GetNode()->Flags.Has(NodeFlag::OutOfWorld);
}
