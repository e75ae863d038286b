#pragma once

#include "Craft/Bundle.h"

/// The will-o'-the-wisp: a pale blue flame with a face, 0.13 high around the origin, or aloof from it. It flickers by itself.
Figure MakeWisp(const Vec3f& aloof = {});
/// F_DORVAUX_RTC, for the game to call when something is explained.
void OfferCompanion(Bundle& kit);
