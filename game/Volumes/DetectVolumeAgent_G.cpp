#include "Volumes/DetectVolumeAgent_G.h"

#include "Creatures/Creatures_G.h"
#include "Movement/CreaturesMove_G.h"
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
        if (std::ranges::count(Animals, agent) == 0)
            Animals.push_back(agent);
    } else if (const CreaturesMove_G* const carrier = CarrierOf(agent); carrier && carrier->IsPlayer()) {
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

bool DetectVolumeAgent_G::GetBroughtObject(HandleTo<Agent_K>& object) const
{
    if (!BroughtObject)
        return false;
    object = BroughtObject;
    return true;
}

bool DetectVolumeAgent_G::GetBroughtObjectPosition(Vec3f& position) const
{
    const CreaturesMove_G* const carrier = CarrierOf(BroughtObject);
    if (!BroughtObject || !BroughtObject->GetNode() || (carrier && !carrier->IsPlayer()))
        return false;
    position = BroughtObject->GetNode()->GetWorldPosition();
    return true;
}

bool DetectVolumeAgent_G::HasObjectInWorld() const
{
    return BroughtObject && BroughtObject->GetNode() && !BroughtObject->GetNode()->Flags.Has(NodeFlag::OutOfWorld);
}
