/*
 * Puts a vehicle straight where its course says, without sweeping the world; facing and dt count
 * just while it is thrown.
 */
#include "Movers/VehiculeMove_K.h"

#include "Scene/Node_K.h"

void VehiculeMove_K::Init()
{
    LodMove_K::Init();
    SetFlag({ MoverFlag::SweepsWorld, MoverFlag::MeetsVolumes }, false);
}

void VehiculeMove_K::Reset()
{
    LodMove_K::Reset();
    SetFlag({ MoverFlag::SweepsWorld, MoverFlag::MeetsVolumes }, false);
}

void VehiculeMove_K::MoveTo(const Vec3f& from, const Vec3f& to, const Vec3f& facing, float dt, int item)
{
    // The order matters: a throw wins over a carrier, and a carried vehicle stays at from.
    if (IsThrown())
        ObjectThrow_K::MoveTo(from, to, facing, dt, item);
    else if (GetCarrier())
        ObjectMove_K::SetPosition(from, item);
    else if (IsPassedThrough())
        ObjectMove_K::SetPosition(to, item);
    else
        SetPosition(to, item);
}
