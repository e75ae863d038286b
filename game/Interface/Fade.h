#pragma once

#include "Kernel/BaseObject_K.h"

class Creatures_G;

/// What an agent is told when a fade or the bands have come to their end.
struct EndMessage {
    Handle_K Target{};
    int      Id    = 0;  ///< 0: nothing
    float    Value = BaseObject_K::NoValue;

    /// Once; not at all when the agent has gone.
    void Send();
};

enum class FadeType : int { None, FromBlack, ToBlack, HeldBlack, FromWhite, ToWhite, HeldWhite };

struct FadeStyle {
    bool Forced     = false;  ///< runs although fades are blocked
    bool White      = false;
    bool UnderBands = false;  ///< the bands stay black over it
};

enum class BandState : int { Off, Opening, Shown, Closing };

/// The fades and bands of the game's HUD, for those who want no more of it.
namespace Fade {

inline constexpr float UsualTime     = 0.3f;   ///< seconds
inline constexpr float MenuTime      = 0.2f;   ///< into and out of a menu
inline constexpr float UsualBandSize = 0.12f;  ///< share of the screen's height

void Out(float duration, EndMessage end = {}, FadeStyle style = {});
void In(float duration, EndMessage end = {}, FadeStyle style = {});
bool IsRunning();  ///< also while black is held
/// A line that waits will darken the picture. Who has covered it until then darkens it himself, so that it doesn't flash up.
bool IsDarkNext();

// What hides a mishap: on a split screen only the view of who has it, and the others play on.
void Out(const Creatures_G& whose, float duration);
void In(const Creatures_G& whose, float duration);
bool IsRunning(const Creatures_G& whose);
bool IsDark(const Creatures_G& whose);  ///< nothing is left of the picture

void OpenBands(float duration, float size = UsualBandSize, EndMessage end = {});
void CloseBands(float duration, float size = UsualBandSize, EndMessage end = {});
bool AreBandsOpen();  ///< also while they move

}  // namespace Fade
