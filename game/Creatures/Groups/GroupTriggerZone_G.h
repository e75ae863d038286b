#pragma once

#include "Agents/VolumeAgent_K.h"
#include "Collision/ColBox_K.h"

#include <span>
#include <vector>

class CreaturesGroupMove_G;
class GroupAgent_G;

/// A volume that knows which players and carriables are in it.
class GuestVolume : public AgentClassOf<GuestVolume, VolumeAgent_K> {
public:
    void Reset() override;

    int  ActivateVolume(HandleTo<Agent_K> agent) override;
    void OnEnter(HandleTo<Agent_K> agent) override;
    void OnLeave(HandleTo<Agent_K> agent) override;

    std::span<const HandleTo<Agent_K>> GetGuests() const { return Inside; }
    bool                               IsAnybodyInside() const { return !Inside.empty(); }
    bool                               HasPlayerInside() const;

private:
    std::vector<HandleTo<Agent_K>> Inside;
};

/// The son of a mean swarm's zone: the room to flee in, for as long as the danger is in it.
class FleeCollisionVolumeAgent_G : public AgentClassOf<FleeCollisionVolumeAgent_G, GuestVolume> {
public:
    FleeCollisionVolumeAgent_G() { Kind.Set(AgentKind::FleeVolume); }
};

/// Levels may hold such volumes; they do nothing.
class GroupWanderingZone_G : public AgentClassOf<GroupWanderingZone_G, VolumeAgent_K> {};

/// The home of a flock. Its volume links to the node of the first member, and its first parameter says how many there are:
/// the others are copies from the level's libraries. Children of this class give the members their nature.
class GroupTriggerZone_G : public AgentClassOf<GroupTriggerZone_G, GuestVolume> {
public:
    static constexpr int MaxMembers = 1000;

    GroupTriggerZone_G() { Kind.Set(AgentKind::GroupZone); }

    bool MarkUsed() override;
    void Reset() override;
    void OnRegisterInGame(HandleTo<Game_K> game) override;

    /// Out of the world and back, for a mission. Meanwhile the four below do nothing.
    void SetSuspended(bool suspended);
    // Frozen, and going on. They answer whether that changed anything.
    bool DeactivateMembers();
    bool ActivateMembers();
    // Frozen and unseen, and seen again.
    void HideMembers();
    void ShowMembers();

    /// Where one of them begins.
    virtual void PlaceMember(Node_K& node, int index) const;

    std::span<const HandleTo<GroupAgent_G>> GetMembers() const { return Members; }

    // Of the volume's first box, in the world. Its own coordinates run from -0.5 to 0.5.
    const ColBox_K& GetZoneBox() const { return ZoneBox; }
    Vec3f           GetBoxPoint(const Vec3f& point) const;
    Vec3f           PickFloorPoint(float shareOfWidth) const;  ///< at the height of the zone's node

    bool PairsUpdated = false;  ///< in this frame

protected:
    /// Once, when the zone joins its game.
    virtual void CreateMembers() { AddMembers(GetCountParam(0), true); }
    /// Then, and after each reset.
    virtual void SetUpMembers();
    virtual void SetUpMember(CreaturesGroupMove_G& member, int index) {}

    void AddMembers(int count, bool beginsWithTemplate);
    int  GetCountParam(int param);
    void ReportFault(const char* fault);

private:
    const Node_K* GetTemplate() const;
    template <class Action>
    void ForEachMember(Action&& action) const;

    std::vector<HandleTo<GroupAgent_G>> Members;
    ColBox_K                            ZoneBox;
    bool                                Suspended = false, Deactivated = false, Hidden = false;
    bool                                HasComplained = false;
};

/// Insects that hum about in the box, rest on the sons of its node, and look at whoever comes.
class HoveringGroupTriggerZone_G : public AgentClassOf<HoveringGroupTriggerZone_G, GroupTriggerZone_G> {
public:
    /// Seconds.
    struct Spell {
        float Pick(float factor = 1) const;

        float Usual  = 0;
        float Spread = 0;  ///< more or less
    };
    Spell Hover, Perch;  ///< parameters 1 to 4 of the volume

    const Node_K* PickPerch() const;  ///< null when there is none

protected:
    void CreateMembers() override;
    void SetUpMember(CreaturesGroupMove_G& member, int index) override;
};
