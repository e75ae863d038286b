/*
 * Takes the bodies behind the volume's first links out of their rest when a player enters; other
 * agents change nothing.
 */
#include "Volumes/WakeUpDynVolAgent_G.h"

#include "Physics/PhysicObj_G.h"
#include "Scene/Geometry/CollisionVol_K.h"
#include "Scene/Node_K.h"
#include "Volumes/Visitors.h"

int WakeUpDynVolAgent_G::ActivateVolume(HandleTo<Agent_K> agent)
{
    constexpr size_t wokenLinks = 5;

    const CollisionVol_K* const volume = GetVolume();
    if (!volume || !IsOfKind(agent, AgentKind::Player))
        return 0;
    // VolumeLinks must hold at least five entries for first(); those that lead to no node with a
    // body are passed over.
    for (const LinkTo<BaseObject_K>& link : std::span(volume->VolumeLinks).first(wokenLinks)) {
        const auto* const node = dynamic_cast<const Node_K*>(link.Get());
        if (auto* const body = node ? MoverOfVisitor<PhysicObj_G>(node->AgentHdl, AgentKind::HasBody) : nullptr) {
            body->LeaveRest();
            body->StillTime = 0;
        }
    }
    return 0;
}
