/*
 * Turns the pads of two players, the keyboard and the mouse into the presses of one frame. Open
 * creates an input context for each player, Read is then called once a frame, and Close gives the
 * contexts back. Each player's presses count once his countdown, Surprise, has run out, and
 * Startle lengthens it when hands go on pressing. The Await methods set how long that lasts and
 * whose presses prolong it; they belong after Open, which resets all of this.
 */
#include "Menus/MenuInput.h"

#include "Flow/GameInput.h"
#include "Flow/PaddleChecker_G.h"
#include "Flow/ScriptManager_G.h"
#include "Interface/Canvas.h"
#include "Kernel/Globals_K.h"
#include "Rendering/Renderer_K.h"
#include "Services/InputPlatForm_K.h"

#include <algorithm>
#include <utility>

namespace {

constexpr float FirstRepeatDelay = 0.4f, RepeatPeriod = 0.1f;  // seconds

// Who taps a button or steers in play goes on for a while when a menu interrupts him. Hands that rest, or
// only hold a key, have stopped.
constexpr float              LongestHaste = 3, RestTime = 0.45f, LongRestTime = 1.2f, LongRestOfEach = 2;  // seconds
constexpr FlagSet<MenuPress> Directions{ MenuPress::Up, MenuPress::Down, MenuPress::Left, MenuPress::Right };

struct Source {
    MenuPress   Press;
    InputAction Action;
    MenuKey     Key = MenuKey::None;  ///< works without any binding
};

constexpr Source Sources[] = {
    { MenuPress::Up, InputAction::MenuUp, MenuKey::Up },
    { MenuPress::Down, InputAction::MenuDown, MenuKey::Down },
    { MenuPress::Right, InputAction::MenuRight, MenuKey::Right },
    { MenuPress::Left, InputAction::MenuLeft, MenuKey::Left },
    { MenuPress::Valid, InputAction::MenuValid, MenuKey::Return },
    { MenuPress::Valid, InputAction::MenuValid2 },
    { MenuPress::Back, InputAction::MenuCancel, MenuKey::Escape },
    { MenuPress::Back, InputAction::MenuBack },
    { MenuPress::Start, InputAction::MenuStart },
    { MenuPress::Select, InputAction::MenuSelect },
};

Vec2f ReadCursor()
{
    return { gData.InputMgr->CursorX, gData.InputMgr->CursorY };
}

}  // namespace

void MenuInput::Open(float surprise)
{
    Close();
    HearsOnlyFirst = false;
    for (size_t pad = 0; pad < Players.size(); ++pad) {
        Hands& hands = Players[pad];
        // With no surprise the hands count at once. Otherwise they wait at least that long, or for
        // what is missing of the rest: with 0.2 asked for and 0.05 seconds idle, 0.45 - 0.05 =
        // 0.4.
        hands        = { .Context  = CreateInputContext(static_cast<int>(pad)),
                         .Surprise = surprise > 0 ? std::max(surprise, RestTime - ScriptMgr().PadChecker->GetIdleTime()) : 0 };
        gData.InputMgr->UpdateContext(hands.Context, 0);
        // What is held at this moment goes into WasDown, so Read doesn't take it for a new press.
        hands.WasDown = ReadDown(hands);
    }
    Haste     = surprise > 0 ? surprise + LongestHaste : 0;
    Rest      = RestTime;
    NeedsRest = RestsAlone = false;
    Repeating              = {};
    Cursor                 = ReadCursor();
    PointerHasCome         = false;
}

void MenuInput::AwaitRest()
{
    for (Hands& hands : Players)
        hands.Surprise = RestTime;
    Haste      = LongestHaste;
    NeedsRest  = true;
    RestsAlone = false;
    Repeating  = {};
}

void MenuInput::AwaitRestOfEach()
{
    NeedsRest = RestsAlone = true;
}

void MenuInput::AwaitLongRestOfEach()
{
    // This must come first: AwaitLongRest looks at RestsAlone and then takes 2 seconds instead of
    // 1.2.
    AwaitRestOfEach();
    AwaitLongRest();
}

void MenuInput::AwaitLongRest()
{
    Rest = RestsAlone ? LongRestOfEach : LongRestTime;
    for (Hands& hands : Players)
        hands.Surprise = std::max(hands.Surprise, Rest);  // also for who only waited for the next thing to jump over
}

void MenuInput::ForgetPresses()
{
    // With everything marked as down, the next Read finds no new press, and then stores what is
    // really held.
    for (Hands& hands : Players)
        hands.WasDown = ~FlagSet<MenuPress>();
}

void MenuInput::Close()
{
    // The context becomes -1 as it is given back, so closing twice, as by Open or the destructor,
    // deletes nothing again.
    for (Hands& hands : Players)
        if (const int closed = std::exchange(hands.Context, -1); closed >= 0 && gData.InputMgr)
            gData.InputMgr->DeleteContext(closed);
}

bool MenuInput::IsListening() const
{
    return std::ranges::any_of(Players, [](const Hands& hands) { return hands.Surprise <= 0; });
}

FlagSet<MenuPress> MenuInput::ReadDown(const Hands& hands) const
{
    const InputPlatForm_K& input  = *gData.InputMgr;
    // Players are told apart by address, so hands must be an element of Players and not a copy.
    const bool             isLast = &hands == &Players.back(), isHeard = !HearsOnlyFirst || &hands == &Players.front();

    FlagSet<MenuPress> down;
    for (const Source& source : Sources) {
        if (isHeard && GetInputAction(hands.Context, source.Action).Down)
            down.Set(source.Press);
        if (isLast && source.Key != MenuKey::None && input.GetDeviceCount() > 0 && input.GetDevice(0).IsDown(source.Key))
            down.Set(source.Press);
    }
    down.Put(MenuPress::Click, isLast && input.MouseButtons[0]);
    return down;
}

/// Also with buttons that mean nothing to a menu.
bool MenuInput::StillPlays(const Hands& hands)
{
    constexpr InputAction played[]{ InputAction::CameraReset, InputAction::Context, InputAction::Jump, InputAction::Fight,
                                    InputAction::Dash };

    return std::ranges::any_of(played, [&](InputAction action) { return GetInputAction(hands.Context, action).Pressed; });
}

void MenuInput::Startle(Hands& hands)
{
    for (Hands& one : Players)
        if (&one == &hands || !RestsAlone)
            one.Surprise = std::max(one.Surprise, Rest);
}

MenuPresses MenuInput::Read(float dt)
{
    FlagSet<MenuPress> down, pressed;
    Haste -= dt;
    for (Hands& hands : Players) {
        // WasDown is renewed even while the surprise lasts. A button pressed in that time and
        // still held afterwards is therefore no new press; it must come up first.
        const FlagSet<MenuPress> own = ReadDown(hands), isNew = own & ~std::exchange(hands.WasDown, own);
        if ((hands.Surprise -= dt) <= 0) {
            down.Set(own);
            pressed.Set(isNew);
        } else if ((Haste > 0 || NeedsRest) && (!isNew.IsEmpty() || StillPlays(hands))) {
            Startle(hands);
        }
    }
    // The cursor is followed while nobody is heard, so that a movement from that time isn't
    // reported later.
    if (!IsListening()) {
        Cursor = ReadCursor();
        return {};
    }
    MenuPresses presses{ .Pressed = pressed, .Typed = gData.InputMgr->TypedText };

    // A direction held from 0 comes again after 0.4 seconds and then about every 0.1. Letting go
    // removes it from Repeating, and a new direction starts the long delay afresh.
    RepeatTime -= dt;
    Repeating = Repeating & down;
    if (presses.Has(Directions)) {
        Repeating  = presses.Pressed & Directions;
        RepeatTime = FirstRepeatDelay;
    } else if (RepeatTime <= 0) {
        presses.Pressed.Set(Repeating);
        RepeatTime = RepeatPeriod;
    }

    // The wheel is added after the repeating is settled, so a turn of it counts once and doesn't
    // start a repeat.
    if (const float wheel = gData.InputMgr->MouseWheel; wheel != 0)
        presses.Pressed.Set(wheel > 0 ? MenuPress::Up : MenuPress::Down);

    const bool hasMoved = !std::exchange(Cursor, ReadCursor()).IsEqual(ReadCursor());
    // The first movement just sets PointerHasCome and reports nothing; later ones give the
    // pointer. A click gives it in any case.
    if ((hasMoved && std::exchange(PointerHasCome, true)) || presses.Has(MenuPress::Click))
        presses.Pointer = GetPointer();
    if (presses.Pointer || !presses.Pressed.IsEmpty())
        MouseInUse = presses.Pointer.has_value();
    return presses;
}

Vec2f MenuInput::GetPointer() const
{
    return Canvas::Upright(gData.MainRdr->GetViewport(Renderer_K::ScreenLayer)).FromShares(Cursor);
}
