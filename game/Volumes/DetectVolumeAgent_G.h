#pragma once

#include "Agents/VolumeAgent_K.h"
#include "Base/Maths_K.h"

#include <vector>

/// The ground that a guard or an enemy watches: knows whether an animal player is in it, and what one carried in.
/// "BAIT IT_WICK": as long as nobody has brought anything, it is that thing, wherever it lies.
class DetectVolumeAgent_G : public AgentClassOf<DetectVolumeAgent_G, VolumeAgent_K> {
public:
    DetectVolumeAgent_G();

    void Reset() override;

    int  ActivateVolume(HandleTo<Agent_K> agent) override;
    void OnEnter(HandleTo<Agent_K> agent) override;
    void OnLeave(HandleTo<Agent_K> agent) override;

    bool IsAnimalInside() const { return !Animals.empty(); }
    /// A carriable that a player brought in, until it leaves. False when there is none.
    bool GetBroughtObject(HandleTo<Agent_K>& object) const;
    /// False, too, while someone else than a player carries it.
    bool GetBroughtObjectPosition(Vec3f& position) const;
    bool HasObjectInWorld() const;

private:
    HandleTo<Agent_K> FindObject() const;

    std::vector<HandleTo<Agent_K>> Animals;  ///< the players inside
    HandleTo<Agent_K>              BroughtObject;
};
