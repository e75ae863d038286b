/*
 * Keeps the list of volumes that hurt, with the cost, text and fire flag of each read from its
 * node's defines. Whoever goes through the list asks GetRoom or ContainsPoint, which work out the
 * box afresh at each call.
 */
#include "Volumes/ImpactVolumeAgent_G.h"

#include "Flow/Defines.h"
#include "Progress/PlayerLife.h"
#include "Scene/Geometry/CollisionVol_K.h"
#include "Scene/Node_K.h"

void ImpactVolumeAgent_G::OnRegisterInGame(HandleTo<Game_K> game)
{
    static constexpr DefineKey<ImpactVolumeAgent_G> keys[] = {
        { "NRJLOST", &ImpactVolumeAgent_G::EnergyLost },
        { "TEXT", &ImpactVolumeAgent_G::Text },
        { "FIRE", &ImpactVolumeAgent_G::Fire },
    };

    VolumeAgent_K::OnRegisterInGame(game);
    All.Add(*this);
    ReadAgentDefines(Node.Get(), keys, *this);
    // A negative cost would give energy: -2 becomes 0, and more than MostLife becomes MostLife.
    EnergyLost = std::clamp(EnergyLost, 0, PlayerLife::MostLife);
}

void ImpactVolumeAgent_G::OnUnRegisterFromGame(HandleTo<Game_K> game)
{
    All.Remove(*this);
    VolumeAgent_K::OnUnRegisterFromGame(game);
}

std::optional<ColBox_K> ImpactVolumeAgent_G::GetRoom() const
{
    const CollisionVol_K* const volume = GetVolume();
    // Being taken out of the world doesn't by itself remove it from the list, so the flag is asked
    // each time.
    if (!volume || volume->GetBoxCount() == 0 || Node->Flags.Has(NodeFlag::OutOfWorld))
        return {};
    const ColBox_K box = volume->GetBox(*Node.Get(), 0);
    return box.Radius > 0 ? std::optional(box) : std::nullopt;  // one without a size has no axes, and would hold everything
}

bool ImpactVolumeAgent_G::ContainsPoint(const Vec3f& point) const
{
    const std::optional<ColBox_K> room = GetRoom();
    return room && room->ContainsPoint(point);
}
