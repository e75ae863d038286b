#pragma once

#include "Levels/Sheepwash/Valley.h"

inline constexpr Valley DreamBeck{ .From = -16, .To = 40, .Z = 0, .Swing = 2.8f };
inline constexpr float  DreamStart = 2.5f;  ///< from the upper bridge to the book, and from the goal to the lower one
// So far down the beck, and to the left of its middle. One winds from arrow to arrow, and the dream grows stranger from sheep to sheep: six
// leap over the beck, each larger than the last; then Pako leaps, in the end thrice in a row, and the sheep count him; and the last one
// stands across the beck. The first two only show what a ring does.
inline constexpr Vec2f  DreamSheep[]      = { { 5, 0.4f },       { 10, -0.55f }, { 16.5f, -0.55f }, { 21, 0.55f },
                                              { 25.5f, -0.55f }, { 30, 0.55f },  { 34.5f, -0.55f }, { 39, 0.55f },
                                              { 44, -0.55f },    { 47, -0.55f }, { 50, -0.55f },    { 55.5f, 0 } };
inline constexpr size_t DreamLeapers      = 6;  ///< of them
inline constexpr Vec2f  DreamGiant        = DreamSheep[11];
inline constexpr Vec2f  DreamWhirlpools[] = { { 16.5f, 0.54f }, { 25.5f, 0.54f } };
/// White water, in the second half: it carries him from sheep to sheep, so far down the beck.
struct DreamRapid {
    float From, To, Flow;
};
inline constexpr DreamRapid DreamRapids[] = { { 26.3f, 29.6f, 1 }, { 35.3f, 38.2f, 1.15f }, { 41.5f, 54.9f, 1.45f } };
/// How far to the left of its middle one goes there, winding from sheep to sheep.
float GetDreamWay(float along);
// Before an arrow, where one sees them: right behind one, whoever paddles there hides them.
inline constexpr Vec2f DreamBladders[] = { { 23.5f, -0.7f }, { 27.8f, 0.7f } };
/// At its left (1) or right bank: from so far down the beck to there.
struct DreamHole {
    float From, To, Side;
    float Middle = 0.79f, HalfWidth = 0.34f;  ///< across, from the beck's middle to that side
};
/// Before whoever only goes straight on. The ring before each leads past it.
inline constexpr DreamHole DreamHoles[] = { { 12.8f, 15.2f, 1, 0.5f, 0.7f }, { 20.2f, 22.6f, -1, 0.5f, 0.62f } };
/// Below some of the rings. They leave room beside them for who doesn't leap.
inline constexpr DreamHole DreamLeaps[] = { { 34.15f, 34.85f, -1, 0.56f, 0.54f },
                                            { 38.6f, 39.4f, 1, 0.56f, 0.54f },
                                            { 43.6f, 44.4f, -1, 0.56f, 0.54f },
                                            { 46.6f, 47.4f, -1, 0.56f, 0.54f },
                                            { 49.6f, 50.4f, -1, 0.56f, 0.54f } };
/// The same way without any leap.
float GetCalmDreamWay(float along);
/// So far down the beck goes on who has fallen into a hole behind them.
inline constexpr float DreamFlags[] = { 8.8f, 17.6f, 31.6f, 35.5f, 41.2f };
/// Orange arrows at both banks, half way between two sheep: he crosses the middle there, and has time to find his way again.
inline constexpr float  DreamTurnersAside = 0.74f;
inline constexpr size_t FirstBehindTurner = 3;  ///< sheep
