#pragma once

#include "Movement/CreatureStates_G.h"
#include "Movement/MoveMaths.h"

/// Of a stick that reaches so far.
constexpr StrikeBall GetStickTip(float reach)
{
    return { 0.9f * reach, 0.2f };
}

/// Where a strike or a throw goes, and whom it may be for. Who stands may mean anybody around him; who steers means nobody
/// whom he leaves behind.
struct Aim {
    Aim(const CreaturesMove_G& mover, const Vec3f& steering)
        : From(mover.GetPosition()), Steers(steering.GetNormXZ() > LeastStick),
          Direction(Steers ? FlatDirection(steering) : mover.GetForwardXZ())
    {
    }

    /// The cosine between his direction and the way there.
    float GetCosine(const Vec3f& place) const { return FlatDirection(place - From).DotProduct(Direction); }
    bool  MayMean(const Vec3f& place) const { return !Steers || GetCosine(place) > JustBehind; }

    Vec3f From;
    bool  Steers;
    Vec3f Direction;  ///< where he steers, or else looks; unit

private:
    static constexpr float LeastStick = 0.3f;
    static constexpr float JustBehind = -0.25f;  ///< a cosine: who runs beside him isn't left behind
};
