#pragma once

#include "Interface/InGamePlayer_G.h"

/// As green and as red as the bars of the HUD.
inline constexpr Color4f EarlyRing{ 0.25f, 0.43f, 0.18f, 1 }, LateRing{ 0.5f, 0.15f, 0.13f, 1 };

/// How long a player may still think, as a ring around what is wanted: it runs out, from green to red. None without a share
/// of the time.
void DrawTimeRing(const InGamePlayer_G& hud, const InterfaceItem& wanted, float left);
