#pragma once

#include "Interface/InGamePlayer_G.h"

/// How long a player may still think, as a ring around what is wanted: it runs out, from green to red. None without a share
/// of the time.
void DrawTimeRing(const InGamePlayer_G& hud, const InterfaceItem& wanted, float left);
