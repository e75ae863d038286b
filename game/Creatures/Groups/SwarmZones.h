#pragma once

#include "Creatures/Groups/GroupTriggerZone_G.h"
#include "Creatures/Groups/PairTable.h"
#include "Vocabulary/InstanceList.h"
#include "Vocabulary/Messages.h"

#include <optional>

class CreaturesMove_G;

/// He rides a ball, or has bought the wrath.
bool CrushesSwarms(const CreaturesMove_G& player);

/// A group whose members mind the player and each other. They freeze when he is far off, and farther still they are hidden.
class SwarmGroupTriggerZone_G : public AgentClassOf<SwarmGroupTriggerZone_G, GroupTriggerZone_G> {
public:
    ~SwarmGroupTriggerZone_G() override { Biting.Remove(*this); }

    /// Those that bite who comes among them, and nobody else.
    static const InstanceList<SwarmGroupTriggerZone_G>& GetBiting() { return Biting; }

    void PlaceMember(Node_K& node, int index) const override;

    /// Only the first call of a frame counts.
    void             UpdatePairs(float dt);
    const PairTable& GetPairs() const { return Pairs; }

    /// The first son of the zone's node that shows nothing: it says which way a player is knocked.
    const std::optional<Vec3f>& GetPushPoint() const { return PushPoint; }
    /// The last to come in of those who frighten: a light, or a player who crushes swarms. Null for none.
    Agent_K* FindFleeTrigger() const { return FindFleeTriggerIn(*this); }

    void                          WatchDistance();
    static constexpr BehaviorList OwnBehaviors{ &K_OnMessage<MsgTick, &SwarmGroupTriggerZone_G::WatchDistance> };

    float HideDistance       = 6;
    float DeactivateDistance = 3;
    float ReachUp            = 0.5f;  ///< "REACH_UP": clams snap at who is less far above them

protected:
    void CreateMembers() override;
    void SetUpMembers() override;

    /// How many of the members, from the first one on, make room for each other.
    virtual size_t  CountJostlers() const { return GetMembers().size(); }
    static Agent_K* FindFleeTriggerIn(const GuestVolume& volume);

    static inline InstanceList<SwarmGroupTriggerZone_G> Biting;

private:
    void GatherPositions();

    std::optional<Vec3f> PushPoint;
    PairTable            Pairs;
    std::vector<Vec3f>   Positions;
};

/// They creep about, and snap at who comes near.
class SwarmClamsGroupTriggerZone_G : public AgentClassOf<SwarmClamsGroupTriggerZone_G, SwarmGroupTriggerZone_G> {
protected:
    void CreateMembers() override;
    void SetUpMember(CreaturesGroupMove_G& member, int index) override;
};

/// They run at who comes: slow ones with food, and as many quick ones without as the volume's second parameter says.
class AntSwarmGroupTriggerZone_G : public AgentClassOf<AntSwarmGroupTriggerZone_G, SwarmGroupTriggerZone_G> {
protected:
    void   CreateMembers() override;
    void   SetUpMember(CreaturesGroupMove_G& member, int index) override;
    size_t CountJostlers() const override { return CarrierCount; }

private:
    size_t CarrierCount = 0;
};

/// They chase who comes, and flee from a light. Volumes under the zone's node are in their way then, but for a flee volume.
class SwarmMeanGroupTriggerZone_G : public AgentClassOf<SwarmMeanGroupTriggerZone_G, SwarmGroupTriggerZone_G> {
public:
    Agent_K*                  FindFleeTriggerInVolume() const;
    const ColBox_K&           GetFleeBox() const { return FleeBox; }
    std::span<const ColBox_K> GetObstacles() const { return Obstacles; }

protected:
    void CreateMembers() override;
    void SetUpMember(CreaturesGroupMove_G& member, int index) override;

private:
    HandleTo<FleeCollisionVolumeAgent_G> FleeVolume;  ///< null: the zone serves
    ColBox_K                             FleeBox;
    std::vector<ColBox_K>                Obstacles;
};

/// Birds. Each son of the zone's node is the home of one, and has a son to which that one escapes.
class PigeonGroupTriggerZone_G : public AgentClassOf<PigeonGroupTriggerZone_G, SwarmGroupTriggerZone_G> {
public:
    // Null for a bird that has none.
    const Node_K* GetHomePerch(int index) const;
    const Node_K* GetEscapeSpot(int index) const;

protected:
    void CreateMembers() override;
    void SetUpMember(CreaturesGroupMove_G& member, int index) override;

private:
    std::vector<HandleTo<Node_K>> HomePerches;
};
