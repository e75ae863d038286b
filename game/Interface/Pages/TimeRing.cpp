/*
 * Turns the share of time that is left into one ring gauge, its length and its colour both taken
 * from that share.
 */
#include "Interface/Pages/TimeRing.h"

void DrawTimeRing(const InGamePlayer_G& hud, const InterfaceItem& wanted, float left)
{
    constexpr float inner = 0.88f;
    constexpr int   round = 48;

    if (left <= 0)
        return;
    const Rect2D  box   = wanted.GetRect();
    const Color4f color = Color4f::Lerp(LateRing, EarlyRing, left);
    // With left at 0.25 it spans a quarter turn, 0.06 of the box's height thick.
    DrawRingGauge(hud, { .Centre      = box.GetCentre(),
                         .OuterRadius = box.Height / 2,
                         .InnerRadius = inner * box.Height / 2,
                         .EndAngle    = 2 * K_Pi * left,
                         .StartColor  = color,
                         .EndColor    = color,
                         .Segments    = round });
}
