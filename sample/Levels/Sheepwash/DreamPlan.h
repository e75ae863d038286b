#pragma once

#include "Levels/Sheepwash/Valley.h"

inline constexpr Valley DreamBeck{ .From = -16, .To = 26, .Z = 0, .Swing = 2.8f };
inline constexpr float  DreamStart = 2.5f;  ///< from the upper bridge to the book, and from the goal to the lower one
// So far down the beck, and to the left of its middle. One winds from arrow to arrow, each below a sheep that leaps over the beck, past a
// whirlpool beside each second one.
inline constexpr Vec2f DreamSheep[]      = { { 7, 0.5f },  { 11.5f, -0.5f }, { 16, 0.5f }, { 20.5f, -0.5f },
                                             { 25, 0.5f }, { 29.5f, -0.5f }, { 34, 0.5f }, { 38.5f, -0.5f } };
inline constexpr Vec2f DreamWhirlpools[] = { { 11.5f, 0.54f }, { 20.5f, 0.54f }, { 29.5f, 0.54f }, { 38.5f, 0.54f } };
inline constexpr Vec2f DreamBladders[]   = { { 9.5f, 0.75f }, { 22, 0.7f }, { 30, -0.7f }, { 37.3f, 0.7f } };
// Orange arrows, near both banks: whoever only paddles ahead slips along those.
inline constexpr Vec2f DreamTurners[] = { { 13.75f, -0.55f }, { 13.75f, 0.55f }, { 18.25f, -0.55f }, { 18.25f, 0.55f }, { 22.75f, -0.55f },
                                          { 27.25f, -0.55f }, { 27.25f, 0.55f }, { 31.75f, 0.55f },  { 36.25f, -0.55f } };
