/*
 * Passes entering and leaving on to the mover of a player or a raft. The base keeps the list of
 * visitors and calls Tell, in which each kind of volume sets its own request on the mover it looks
 * for. The camera volumes also stand in a shared list, which the static functions search for one
 * that has the player inside, to bend his way or to turn the eye round a body.
 */
#include "Volumes/ZoneVolumeAgent_G.h"

#include "Camera/CameraMaths.h"
#include "Flow/Defines.h"
#include "Movement/CreaturesMove_G.h"
#include "Movement/MoveMaths.h"
#include "Physics/V_RaftMove.h"
#include "Scene/Node_K.h"
#include "Volumes/Visitors.h"

namespace {

CreaturesMove_G* PlayerOf(Agent_K& agent)
{
    return MoverOfVisitor<CreaturesMove_G>(&agent, AgentKind::Player);
}

V_RaftMove* RaftOf(Agent_K& agent)
{
    return MoverOfVisitor<V_RaftMove>(&agent, AgentKind::HasBody);
}

}  // namespace

void ZoneVolumeAgent_G::OnUnRegisterFromGame(HandleTo<Game_K> game)
{
    // The list is emptied before the walk, because OnLeave removes from Visitors; here it finds no
    // entry and just tells the agent.
    for (const HandleTo<Agent_K> visitor : std::exchange(Visitors, {}))
        OnLeave(visitor);
    VolumeAgent_K::OnUnRegisterFromGame(game);
}

int ZoneVolumeAgent_G::ActivateVolume(HandleTo<Agent_K> agent)
{
    if (!agent || !Node)
        return 0;
    // Entering twice makes no second entry, so a single leave is enough to be outside.
    if (!IsInside(agent))
        Visitors.Add(agent);
    Tell(*agent.Get(), true);
    return 0;
}

void ZoneVolumeAgent_G::OnLeave(HandleTo<Agent_K> agent)
{
    if (const auto* const known = std::ranges::find(Visitors, agent); known != Visitors.end())
        Visitors.Remove(static_cast<int>(known - Visitors.begin()));
    if (agent && Node)
        Tell(*agent.Get(), false);
}

void RaftMoveJumpAgent_G::Tell(Agent_K& agent, bool inside)
{
    if (CreaturesMove_G* const player = PlayerOf(agent))
        player->Raft.InJumpZone = inside;
}

void RaftImmobileAgent_G::Tell(Agent_K& agent, bool inside)
{
    if (V_RaftMove* const raft = RaftOf(agent))
        raft->SetHold(inside, Node->GetWorldPosition());
}

void RaftTourbillonAgent_G::Tell(Agent_K& agent, bool inside)
{
    if (V_RaftMove* const raft = RaftOf(agent))
        raft->SetWhirlpool(inside, Node->GetWorldPosition());
}

void RaftHideAgent_G::Tell(Agent_K& agent, bool inside)
{
    // Leaving does nothing: no call here switches the raft on again.
    if (V_RaftMove* const raft = RaftOf(agent); raft && inside)
        raft->Disable();
}

void PlatformCameraAgent_G::Tell(Agent_K& agent, bool inside)
{
    if (CreaturesMove_G* const player = PlayerOf(agent))
        player->InPlatformCameraVolume = inside;
}

void BehindCameraAgent_G::OnRegisterInGame(HandleTo<Game_K> game)
{
    ZoneVolumeAgent_G::OnRegisterInGame(game);
    All.Add(*this);
    if (const auto winds = GetAgentDefine(Node.Get(), "WINDS"))
        DistanceOfWay = winds->Float();
    if (const auto body = GetAgentDefine(Node.Get(), "BODY"))
        BodyRadius = body->Float();
}

const BehindCameraAgent_G* BehindCameraAgent_G::FindWinding(HandleTo<Agent_K> player)
{
    const BehindCameraAgent_G* tightest = nullptr;
    // Where such ways overlap, the smallest distance wins; between equal ones, the first in the
    // list.
    for (const BehindCameraAgent_G* const volume : All)
        if (volume->DistanceOfWay > 0 && volume->Node && volume->IsInside(player)
            && (!tightest || volume->DistanceOfWay < tightest->DistanceOfWay))
            tightest = volume;
    return tightest;
}

float BehindCameraAgent_G::MeasureBend(HandleTo<Agent_K> player, const Vec3f& place, const Vec3f& heading, float ahead)
{
    constexpr float halfWidth = 0.25f, askance = 1;  // a share of the way's distance from its node, and radians
    constexpr float back = 0.5f;                     // how steeply it leads back to its middle

    const BehindCameraAgent_G* const volume = FindWinding(player);
    if (!volume)
        return 0;
    const Vec3f out  = Flat(place - volume->Node->GetWorldPosition());
    // The share by which he is off the way: 1.5 from the node with a distance of 1.35 gives 0.11,
    // within the allowed 0.25.
    const float off  = out.GetNorm() / volume->DistanceOfWay - 1;
    // Tells in which sense he goes round the node, so that the tangent below points along his
    // heading.
    const float side = K_UpAxis.Cross(out).DotProduct(heading) < 0 ? -1.0f : 1.0f;
    // The direction wanted is the tangent, tilted inwards when he is too far out (off above 0) and
    // outwards when he is too near.
    const float turn = YawBetween(heading, K_UpAxis.Cross(Unit(out)) * side - Unit(out) * (back * off));
    // Going on along a circle turns by length over radius: 0.27 ahead at a distance of 1.35 adds
    // 0.2 radians.
    return std::abs(off) < halfWidth && std::abs(turn) < askance ? turn + side * ahead / volume->DistanceOfWay : 0;
}

Vec3f BehindCameraAgent_G::GoRoundBody(HandleTo<Agent_K> player, const Vec3f& from, const Vec3f& toEye)
{
    for (const BehindCameraAgent_G* const volume : All) {
        if (volume->BodyRadius <= 0 || !volume->Node || !volume->IsInside(player))
            continue;
        const Vec3f toBody = Flat(volume->Node->GetWorldPosition() - from);
        const float away = toBody.GetNorm(), length = toEye.GetNormXZ(), radius = volume->BodyRadius;
        if (away < K_Epsilon || length < K_Epsilon)
            continue;
        // By the law of cosines, the angle at which an eye that far away just touches the body:
        // with away and length 1 and radius 0.4, acos(0.92), about 0.4 radians. The clamp gives 0
        // when the eye can't reach the body, so nothing is turned.
        const float least = std::acos(K_Clamp((away * away + length * length - radius * radius) / (2 * away * length), -1, 1));
        const float off   = YawBetween(toBody, toEye);
        // Turned out on the side where the eye already is: with least 0.4 and off 0.1, by another
        // 0.3.
        if (std::abs(off) < least)
            return TurnedAboutUp(toEye, std::copysign(least, off) - off);
    }
    return toEye;
}

void BehindCameraAgent_G::Tell(Agent_K& agent, bool inside)
{
    if (CreaturesMove_G* const player = PlayerOf(agent))
        player->InBehindCameraVolume = inside;
}
