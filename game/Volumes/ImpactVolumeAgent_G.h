#pragma once

#include "Agents/VolumeAgent_K.h"
#include "Collision/ColBox_K.h"
#include "Vocabulary/InstanceList.h"
#include "Vocabulary/Texts.h"

#include <optional>

/// Thorns and fire. Entering does nothing by itself: a player's mover asks all of them in each frame whether he stands
/// in one. When the node's first son is a mere place, he is thrown there; else he is thrown back.
class ImpactVolumeAgent_G : public AgentClassOf<ImpactVolumeAgent_G, VolumeAgent_K> {
public:
    ~ImpactVolumeAgent_G() override { All.Remove(*this); }

    void OnRegisterInGame(HandleTo<Game_K> game) override;
    void OnUnRegisterFromGame(HandleTo<Game_K> game) override;

    void Trigger() override {}
    void PlayAnims() { VolumeAgent_K::Trigger(); }

    /// Its first box; none while the node is out of the world.
    std::optional<ColBox_K> GetRoom() const;
    bool                    ContainsPoint(const Vec3f& point) const;
    int                     GetEnergyLost() const { return EnergyLost; }
    int                     GetText() const { return Text; }
    bool                    IsFire() const { return Fire; }

    static const InstanceList<ImpactVolumeAgent_G>& GetAll() { return All; }

private:
    static inline InstanceList<ImpactVolumeAgent_G> All;

    int  EnergyLost = 1;                      ///< "NRJLOST"
    int  Text       = TextId::HurtByNettles;  ///< "TEXT": tells what has cost a heart, the first times
    bool Fire       = false;                  ///< "FIRE"
};
