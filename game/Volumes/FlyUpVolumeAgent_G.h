#pragma once

#include "Agents/VolumeAgent_K.h"
#include "Collision/ColBox_K.h"
#include "Vocabulary/InstanceList.h"

/// Rising air for whoever flies through its first box: as strong as parameter 0 at the bottom, still at the top.
class FlyUpVolumeAgent_G : public AgentClassOf<FlyUpVolumeAgent_G, VolumeAgent_K> {
public:
    ~FlyUpVolumeAgent_G() override { All.Remove(*this); }

    void OnRegisterInGame(HandleTo<Game_K> game) override;
    void OnUnRegisterFromGame(HandleTo<Game_K> game) override;

private:
    friend float GetFlyUpForce(const Vec3f& point);

    static inline InstanceList<FlyUpVolumeAgent_G> All;

    ColBox_K Box;  ///< in the world
    float    Bottom   = 0;
    float    Top      = 0;
    float    Strength = 0;
};

/// The lift of the first volume that holds the point; 0 outside all of them.
float GetFlyUpForce(const Vec3f& point);
