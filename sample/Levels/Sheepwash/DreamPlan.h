#pragma once

#include "Levels/Sheepwash/Valley.h"

inline constexpr Valley DreamBeck{ .From = -16, .To = 26, .Z = 0, .Swing = 2.8f };
inline constexpr float  DreamStart = 2.5f;  ///< from the upper bridge to the book, and from the goal to the lower one
// So far down the beck, and to the left of its middle. One winds from arrow to arrow, and the dream grows stranger from sheep to sheep:
// five leap over the beck, each larger than the last; then Pako leaps, and the sheep count him; and the last one stands across the beck.
inline constexpr Vec2f  DreamSheep[]      = { { 5, -0.55f }, { 11.5f, -0.55f }, { 16, 0.55f }, { 20.5f, -0.55f },
                                              { 25, 0.55f }, { 29.5f, -0.55f }, { 34, 0.55f }, { 40, 0 } };
inline constexpr size_t DreamLeapers      = 5;  ///< of them
inline constexpr Vec2f  DreamGiant        = DreamSheep[7];
inline constexpr Vec2f  DreamWhirlpools[] = { { 11.5f, 0.54f }, { 20.5f, 0.54f } };
/// White water, in the second half: it carries him from sheep to sheep, so far down the beck.
struct DreamRapid {
    float From, To, Flow;
};
inline constexpr DreamRapid DreamRapids[] = { { 21.3f, 24.6f, 1 }, { 30.3f, 33.2f, 1.15f }, { 34.8f, 39.4f, 1.45f } };
/// How far to the left of its middle one goes there, winding from sheep to sheep.
float GetDreamWay(float along);
// Before an arrow, where one sees them: right behind one, whoever paddles there hides them.
inline constexpr Vec2f DreamBladders[] = { { 18.5f, -0.7f }, { 22.8f, 0.7f } };
/// At its left (1) or right bank: from so far down the beck to there.
struct DreamHole {
    float From, To, Side;
    float Middle = 0.79f, HalfWidth = 0.34f;  ///< across, from the beck's middle to that side
};
/// Where the bends carry whoever doesn't steer.
inline constexpr DreamHole DreamHoles[] = { { 7.8f, 10.2f, 1, 0.5f, 0.62f }, { 14.4f, 17, -1, 0.66f, 0.5f } };
/// Below two of the rings. They leave room beside them for who doesn't leap.
inline constexpr DreamHole DreamLeaps[] = { { 29.15f, 29.85f, -1, 0.56f, 0.54f }, { 33.6f, 34.4f, 1, 0.56f, 0.54f } };
/// The same way without any leap.
float GetCalmDreamWay(float along);
/// So far down the beck goes on who has fallen into a hole behind them.
inline constexpr float DreamFlags[] = { 12.6f, 26.6f, 30.5f };
/// Orange arrows at both banks, half way between two sheep: he crosses the middle there, and has time to find his way again.
inline constexpr float DreamTurnersAside = 0.74f;
