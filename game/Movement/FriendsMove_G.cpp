/*
 * Lets the collecting sphere touch agents only for a player; without an owner nothing happens.
 */
#include "Movement/FriendsMove_G.h"

#include "Agents/Agent_K.h"

void FriendsMove_G::OnCollectShape(SeadZone_K& zone, const Vec4f& sphere)
{
    if (const Agent_K* owner = GetOwner(); owner && owner->Kind.Has(AgentKind::Player))
        TouchAgentsAround(zone, sphere);
}
