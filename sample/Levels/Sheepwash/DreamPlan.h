#pragma once

#include "Levels/Sheepwash/Valley.h"

inline constexpr Valley DreamBeck{ .From = -16, .To = 26, .Z = 0, .Swing = 2.8f };
inline constexpr float  DreamStart = 2.5f;  ///< from the upper bridge to the book, and from the goal to the lower one
// So far down the beck, and to the left of its middle. One winds from arrow to arrow, each below a sheep that leaps over the beck, past a
// whirlpool beside each second one.
inline constexpr Vec2f DreamSheep[]      = { { 5, -0.45f }, { 11.5f, -0.55f }, { 16, 0.55f }, { 20.5f, -0.55f },
                                             { 25, 0.55f }, { 29.5f, -0.55f }, { 34, 0.55f }, { 38.5f, -0.55f } };
inline constexpr Vec2f DreamWhirlpools[] = { { 11.5f, 0.54f }, { 20.5f, 0.54f }, { 29.5f, 0.54f }, { 38.5f, 0.54f } };
/// White water, in the second half: it carries him from sheep to sheep, so far down the beck.
struct DreamRapid {
    float From, To, Flow;
};
inline constexpr DreamRapid DreamRapids[] = {
    { 21.3f, 24.6f, 1 }, { 25.8f, 29.1f, 1.15f }, { 30.3f, 33.6f, 1.3f }, { 34.8f, 38.1f, 1.45f }
};
/// How far to the left of its middle one goes there, winding from sheep to sheep.
float GetDreamWay(float along);
// Before an arrow, where one sees them: right behind one, whoever paddles there hides them.
inline constexpr Vec2f DreamBladders[] = { { 18.5f, -0.7f }, { 22.8f, 0.7f }, { 31.8f, 0.7f }, { 36.3f, -0.7f } };
/// At the banks to which the bends carry whoever doesn't steer: from so far down the beck to there, and at its left (1) or right.
struct DreamHole {
    float From, To, Side;
};
inline constexpr DreamHole DreamHoles[] = { { 7.8f, 10.2f, 1 }, { 14.4f, 17, -1 } };
inline constexpr float     DreamFlag    = 12.6f;  ///< so far down the beck goes on who has fallen into the second one
/// Orange arrows at both banks, half way between two sheep: he crosses the middle there, and has time to find his way again.
inline constexpr float DreamTurnersAside = 0.74f;
