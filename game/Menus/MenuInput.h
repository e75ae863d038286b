#pragma once

#include "Base/FlagSet.h"
#include "Base/Maths_K.h"

#include <array>
#include <cstdint>
#include <optional>
#include <string>

enum class MenuPress : uint16_t {
    Up     = 0x1,
    Down   = 0x2,
    Right  = 0x4,
    Left   = 0x8,
    Valid  = 0x10,
    Back   = 0x20,
    Start  = 0x40,
    Click  = 0x80,
    Select = 0x100,
};

/// What the players did in one frame.
struct MenuPresses {
    bool Has(FlagSet<MenuPress> anyOf) const { return Pressed.Has(anyOf); }

    FlagSet<MenuPress>   Pressed;
    std::optional<Vec2f> Pointer{};  ///< on the virtual screen, when the mouse has moved or clicked
    std::string          Typed{};    ///< '\b' rubs out
};

/// Pads, keyboard and mouse of the first two players, as a menu hears them.
class MenuInput {
public:
    ~MenuInput() { Close(); }

    /// No press counts before it was up once: the key that opened the menu is still down. Whoever is surprised by a menu
    /// also has so many seconds to see it, in which nothing counts; and more until hands that were playing have come to rest.
    void Open(float surprise);
    /// Nothing counts until the hands of all have rested: not one of those that still play may answer. Held buttons wait no longer
    /// than for any other menu, or a stick that doesn't return to its middle would keep it for ever.
    void AwaitRest();
    /// What one does counts once his own hands have rested: who has had his turn may still play, and the next one answers.
    void AwaitRestOfEach();
    /// Likewise, at a moment that all want to see: who only pauses for breath still plays.
    void AwaitLongRestOfEach();
    /// For a result: who has only paused for breath still plays, too, but for some seconds at the most.
    void AwaitLongRest();
    /// Until it opens anew, only he answers whose turn it is, with his own keys or any pad. Return and the mouse are everybody's.
    void HearOnlyWhoseTurnItIs() { HearsOnlyFirst = true; }
    /// Whatever is down now must come up before it counts.
    void ForgetPresses();
    void Close();

    /// Once a frame. A direction that is held comes again and again.
    MenuPresses Read(float dt);
    bool        IsListening() const;
    bool        IsMouseInUse() const { return MouseInUse; }
    Vec2f       GetPointer() const;

private:
    /// Of one player. What belongs to nobody alone, like the mouse, is the last one's.
    struct Hands {
        int                Context = -1;
        FlagSet<MenuPress> WasDown{};
        float              Surprise = 0;  ///< seconds until they count
    };

    FlagSet<MenuPress> ReadDown(const Hands& hands) const;
    static bool        StillPlays(const Hands& hands);
    void               Startle(Hands& hands);

    std::array<Hands, 2> Players;
    FlagSet<MenuPress>   Repeating;               ///< the direction that was pressed last, while it is held
    float                RepeatTime     = 0;      ///< seconds until a held direction comes again
    float                Rest           = 0;      ///< seconds in which hands must do nothing, to have come to it
    float                Haste          = 0;      ///< seconds in which presses still make the surprise longer
    bool                 NeedsRest      = false;  ///< after those, new presses still do
    bool                 RestsAlone     = false;  ///< and only that of who has pressed
    bool                 HearsOnlyFirst = false;  ///< who has the first pad while players take turns
    Vec2f                Cursor;                  ///< as the input manager had it in the last frame
    bool                 PointerHasCome = false;  ///< a window that opens below it, or lets go of it, moves it once
    bool                 MouseInUse     = false;
};
