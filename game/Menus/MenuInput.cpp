#include "Menus/MenuInput.h"

#include "Flow/GameInput.h"
#include "Flow/PaddleChecker_G.h"
#include "Flow/ScriptManager_G.h"
#include "Interface/Canvas.h"
#include "Kernel/Globals_K.h"
#include "Rendering/Renderer_K.h"
#include "Services/InputPlatForm_K.h"

#include <utility>

namespace {

constexpr float FirstRepeatDelay = 0.4f, RepeatPeriod = 0.1f;  // seconds

// Who taps a button or steers in play goes on for a while when a menu interrupts him. Hands that rest, or
// only hold a key, have stopped.
constexpr float LongestHaste = 3, RestTime = 0.6f;  // seconds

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
    for (size_t pad = 0; pad < Contexts.size(); ++pad)
        Contexts[pad] = CreateInputContext(static_cast<int>(pad));
    ForgetPresses();
    Surprise  = surprise > 0 ? std::max(surprise, RestTime - ScriptMgr().PadChecker->GetIdleTime()) : 0;
    Haste     = surprise > 0 ? surprise + LongestHaste : 0;
    NeedsRest = false;
    Repeating = {};
    IsFresh   = true;
    Cursor    = ReadCursor();
}

void MenuInput::AwaitRest()
{
    Surprise  = RestTime;
    Haste     = LongestHaste;
    NeedsRest = true;
    Repeating = {};
}

void MenuInput::Close()
{
    for (int& context : Contexts)
        if (const int closed = std::exchange(context, -1); closed >= 0 && gData.InputMgr)
            gData.InputMgr->DeleteContext(closed);
}

FlagSet<MenuPress> MenuInput::ReadDown() const
{
    const InputPlatForm_K& input = *gData.InputMgr;

    FlagSet<MenuPress> down;
    for (const Source& source : Sources) {
        for (const int context : Contexts)
            if (GetInputAction(context, source.Action).Down)
                down.Set(source.Press);
        if (source.Key != MenuKey::None && input.GetDeviceCount() > 0 && input.GetDevice(0).IsDown(source.Key))
            down.Set(source.Press);
    }
    down.Put(MenuPress::Click, input.MouseButtons[0]);
    return down;
}

MenuPresses MenuInput::Read(float dt)
{
    if (std::exchange(IsFresh, false))
        return {};

    const FlagSet<MenuPress> down = ReadDown();
    if ((Surprise -= dt) > 0) {
        const FlagSet<MenuPress> isNew = down & ~std::exchange(WasDown, down);
        Cursor                         = ReadCursor();
        if (((Haste -= dt) > 0 || NeedsRest) && !isNew.IsEmpty())
            Surprise = std::max(Surprise, RestTime);
        return {};
    }
    MenuPresses presses{ .Pressed = down & ~std::exchange(WasDown, down), .Typed = gData.InputMgr->TypedText };

    RepeatTime -= dt;
    Repeating = Repeating & down;
    if (presses.Has(Directions)) {
        Repeating  = presses.Pressed & Directions;
        RepeatTime = FirstRepeatDelay;
    } else if (RepeatTime <= 0) {
        presses.Pressed.Set(Repeating);
        RepeatTime = RepeatPeriod;
    }

    if (const float wheel = gData.InputMgr->MouseWheel; wheel != 0)
        presses.Pressed.Set(wheel > 0 ? MenuPress::Up : MenuPress::Down);

    const bool hasMoved = !std::exchange(Cursor, ReadCursor()).IsEqual(ReadCursor());
    if (hasMoved || presses.Has(MenuPress::Click))
        presses.Pointer = GetPointer();
    if (presses.Pointer || !presses.Pressed.IsEmpty())
        MouseInUse = presses.Pointer.has_value();
    return presses;
}

Vec2f MenuInput::GetPointer() const
{
    return Canvas::Upright(gData.MainRdr->GetViewport(Renderer_K::ScreenLayer)).FromShares(Cursor);
}
