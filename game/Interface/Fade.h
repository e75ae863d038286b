#pragma once

#include "Kernel/BaseObject_K.h"

#include <cstdint>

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

/// Who holds the picture dark. It comes back with the last who lets go.
enum class Dark : uint32_t {
    Fade    = 0x1,  ///< who fades it out, until somebody fades it in, or a scene or a menu is shown
    Journey = 0x2,  ///< the player is about to be elsewhere, or another one, until he is there
    Scene   = 0x4,  ///< the level begins with one that is still on its way
    Death   = 0x8,  ///< until he is back
};

/// The fades and bands of the game's HUD, for those who want no more of it.
namespace Fade {

inline constexpr float UsualTime     = 0.3f;   ///< seconds
inline constexpr float MenuTime      = 0.2f;   ///< into and out of a menu
inline constexpr float UsualBandSize = 0.12f;  ///< share of the screen's height

void Out(float duration, EndMessage end = {});
void In(float duration);
bool IsRunning();  ///< also while black is held

// It needn't be dark yet: a scene or a menu that is being shown is seen to its end.
void Hold(Dark why);
void LetGo(Dark why);

// Those are seen whoever holds the picture dark. At their end it is dark again; or it comes back, if they have left it dark.
void BeginShow(float duration);
void EndShow(float duration);

// What hides a mishap: on a split screen only the view of who has it, and the others play on.
void Out(const Creatures_G& whose, float duration);
void In(const Creatures_G& whose, float duration);
bool IsRunning(const Creatures_G& whose);
bool IsDark(const Creatures_G& whose);  ///< nothing is left of the picture

void OpenBands(float duration, float size = UsualBandSize, EndMessage end = {});
void CloseBands(float duration, float size = UsualBandSize, EndMessage end = {});
bool AreBandsOpen();  ///< also while they move

}  // namespace Fade
