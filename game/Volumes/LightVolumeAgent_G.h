#pragma once

#include "Agents/VolumeAgent_K.h"
#include "Base/Maths_K.h"

class SeadZone_K;
class World_K;

/// A region whose characters take the light of the volume's node, whatever ground they stand on.
class LightVolumeAgent_G : public AgentClassOf<LightVolumeAgent_G, VolumeAgent_K> {
public:
    LightVolumeAgent_G() { Kind.Set(AgentKind::LightVolume); }

    // A creature that comes or goes looks for its light again.
    int  ActivateVolume(HandleTo<Agent_K> agent) override;
    void OnEnter(HandleTo<Agent_K> agent) override { ActivateVolume(agent); }
    void OnLeave(HandleTo<Agent_K> agent) override { ActivateVolume(agent); }

    /// Of its last box, the product of the half extents: where volumes overlap, the smallest counts.
    float MeasureSize();
    float GetSize() { return Size < 0 ? MeasureSize() : Size; }

    /// A step of so many seconds in which the volume's light takes over on a character or a prop.
    void BlendLightOf(Node_K& node, float dt) const;
    /// A step of so many seconds, after which the light is the node's own.
    void                   GiveLightTo(Node_K& node, float dt) const;
    static constexpr float AtOnce = 10;  ///< seconds, longer than any blend

private:
    float Size = -1;  ///< below 0: not measured yet
};

/// The smallest light volume that a sphere touches; null when there is none.
LightVolumeAgent_G* FindLightVolumeAt(SeadZone_K& zone, const Vec4f& sphere);
LightVolumeAgent_G* FindLightVolumeAtPoint(World_K& world, const Vec3f& point, float radius = 0.5f);
