#pragma once

#include "Agents/VolumeAgent_K.h"
#include "Base/DynArray_K.h"
#include "Base/Maths_K.h"
#include "Vocabulary/InstanceList.h"

#include <algorithm>

/// Base of the volumes that only tell the mover of a player or a raft that it is inside. Nothing is counted: where two of
/// a kind overlap, leaving one of them ends the request.
class ZoneVolumeAgent_G : public VolumeAgent_K {
public:
    /// Whoever is inside has left.
    void OnUnRegisterFromGame(HandleTo<Game_K> game) override;

    int  ActivateVolume(HandleTo<Agent_K> agent) override;
    void OnEnter(HandleTo<Agent_K> agent) override { ActivateVolume(agent); }
    void OnLeave(HandleTo<Agent_K> agent) override;

    bool IsInside(HandleTo<Agent_K> agent) const { return std::ranges::count(Visitors, agent) > 0; }

private:
    virtual void Tell(Agent_K& agent, bool inside) = 0;

    DynArray_K<HandleTo<Agent_K>, 4> Visitors;
};

/// A player may jump from his raft to another one.
class RaftMoveJumpAgent_G : public AgentClassOf<RaftMoveJumpAgent_G, ZoneVolumeAgent_G> {
    void Tell(Agent_K& agent, bool inside) override;
};

/// Holds a raft at the volume's node.
class RaftImmobileAgent_G : public AgentClassOf<RaftImmobileAgent_G, ZoneVolumeAgent_G> {
    void Tell(Agent_K& agent, bool inside) override;
};

/// Draws a raft into a whirlpool around the volume's node.
class RaftTourbillonAgent_G : public AgentClassOf<RaftTourbillonAgent_G, ZoneVolumeAgent_G> {
    void Tell(Agent_K& agent, bool inside) override;
};

/// Switches a raft off, for good.
class RaftHideAgent_G : public AgentClassOf<RaftHideAgent_G, ZoneVolumeAgent_G> {
    void Tell(Agent_K& agent, bool inside) override;
};

/// The camera frames the player as it does on platforms.
class PlatformCameraAgent_G : public AgentClassOf<PlatformCameraAgent_G, ZoneVolumeAgent_G> {
    void Tell(Agent_K& agent, bool inside) override;
};

/// The camera stays behind the player. "WINDS 1.35": it leads him along a way that winds round the node at that distance, as on a rail.
/// "BODY 0.4": so thick is what stands in the node's middle, and the eye goes round it.
class BehindCameraAgent_G : public AgentClassOf<BehindCameraAgent_G, ZoneVolumeAgent_G> {
public:
    ~BehindCameraAgent_G() override { All.Remove(*this); }

    void OnRegisterInGame(HandleTo<Game_K> game) override;

    /// Radians to the left, from where he goes to where such a way leads, so far on from there. 0: he isn't on one, or crosses it.
    static float MeasureBend(HandleTo<Agent_K> player, const Vec3f& place, const Vec3f& heading, float ahead = 0);
    /// From there to an eye that follows him, which is outside the body: else it goes so far round him, and as far away as it was.
    static Vec3f GoRoundBody(HandleTo<Agent_K> player, const Vec3f& from, const Vec3f& toEye);

private:
    void Tell(Agent_K& agent, bool inside) override;
    /// The one with such a way that he is in, or the tightest of these; null: none.
    static const BehindCameraAgent_G* FindWinding(HandleTo<Agent_K> player);

    float DistanceOfWay = 0;  ///< from the node; 0: there is none
    float BodyRadius    = 0;  ///< likewise

    static inline InstanceList<BehindCameraAgent_G> All;
};
