#pragma once

#include "Base/BitArray.h"
#include "Base/Memory_K.h"
#include "Base/Name_K.h"
#include "Services/InputState.h"

#include <array>
#include <cstdint>
#include <string>

/// The controls of a pad, in the order in which bindings and menus count them.
enum class PadControl {
    A,
    B,
    X,
    Y,
    LB,
    RB,
    LT,
    RT,
    LStick,
    RStick,
    Back,
    Start,
    Left,
    Right,
    Up,
    Down,
    LAnalogLeft,
    LAnalogRight,
    LAnalogUp,
    LAnalogDown,
    RAnalogLeft,
    RAnalogRight,
    RAnalogUp,
    RAnalogDown,
    Count
};

/// Keys that menus read directly, whatever the bindings say.
enum class MenuKey { Return, Space, Escape, Escape2, None, Escape3, Up, Down, Left, Right, PageUp, PageDown, Minus, Plus, Count };

/// What one player's devices report in this frame.
struct InputDevice {
    static constexpr int ActionCount = 96;

    std::array<ActionValue, ActionCount>                  Actions{};
    std::array<bool, static_cast<size_t>(MenuKey::Count)> MenuKeys{};
    uint32_t                                              Activity = 0;  ///< all ones while anything of it is down
    bool                                                  Enabled  = true;
    int StartButton = 0;  ///< 2 or 4: which of the two controls is Start; 0 for a device without a choice

    void Reset() { *this = {}; }
    bool IsDown(MenuKey key) const { return MenuKeys[static_cast<size_t>(key)]; }
};

/// Sets of input states in numbered slots.
class InputStateBank {
public:
    int            New();             ///< an empty set that no pad drives, in the first free slot
    bool           Delete(int slot);  ///< false when nothing is there
    bool           IsUsed(int slot) const { return slot >= 0 && slot < Sets.GetCount() && Used.IsSet(slot); }
    int            GetNext(int from) const { return Used.FindNext(true, from); }  ///< the first slot in use from there on; -1: none
    InputStateSet& operator[](int slot) { return Sets[slot]; }

private:
    DynArray_K<InputStateSet, 4> Sets;
    BitArray                     Used;
};

/// The engine's input manager. Devices give a value from -1 to 1 to each of 96 numbered actions; the game reads them
/// through contexts: sets of filtered states, one for each player and menu, all copied from one template.
/// This class has no hardware behind it: its devices never report anything.
class InputPlatForm_K : public EngineAllocated {
public:
    /// Two controls of a pad that drive one action; -1: none.
    struct Binding {
        int  Primary   = -1;
        int  Secondary = -1;
        bool Digital   = false;
    };

    virtual ~InputPlatForm_K() = default;

    virtual bool Init();
    virtual void Close() {}
    virtual void UpdateInput(float dt);  ///< derived classes fill the devices first, then call this

    // ---- Devices -------------------------------------------------------------------------------

    virtual void       AddDevice() { Devices.Add({}); }
    virtual void       ResetDevices();
    int                GetDeviceCount() const { return Devices.GetCount(); }
    const InputDevice& GetDevice(int pad) const { return Devices[pad]; }
    void               SwapStartButton(int pad);
    void               SetDeviceEnabled(int pad, bool enabled);  ///< all of them when the pad is below 0
    /// True when a device whose activity shares a bit with the mask is being used.
    bool         FindDevice(uint32_t mask) const;
    virtual int  GetPadStatus(int pad) const { return 1; }  ///< 0: connected
    virtual void SetVibration(int pad, int intensity, bool on) {}

    /// Players take turns at a game for one: it listens to the keys of that one, and to every pad. -1: they don't.
    int Turn = -1;

    // ---- Bindings --------------------------------------------------------------------------------

    /// Name ids of controls, such as that of "LANALOG_UP"; any other binds nothing.
    void BindAction(int action, Name_K primary, Name_K secondary);
    /// The action counts as fully pressed or not at all.
    void SetActionValue(int action, bool digital);
    /// What the player of a pad presses for an action, in their language: of all their devices, on the one that they
    /// touched last. Where several play at once, those keys are preferred that leave room for the other one's hands.
    virtual std::string GetControlName(int action, int pad = 0, bool severalPlay = false) const { return {}; }
    /// Of the other key that does the same; empty for none.
    virtual std::string GetOtherControlName(int action, int pad = 0) const { return {}; }

    // ---- Contexts ----------------------------------------------------------------------------------

    int            CreateTemplate();  ///< its slot, for AddState and CreateContext
    InputStateSet& GetTemplate(int slot) { return Templates[slot]; }

    int  CreateContext(int templateSlot, int pad);  ///< inactive until SetContextPad; -1 without such a template
    bool DeleteContext(int context);
    /// Puts the context on a pad and makes it the active one in place of the previous one (-1: none).
    int SetContextPad(int context, int previous, int pad);
    /// Nothing for one that isn't there. A new one knows only after this, or the next frame, what is down already.
    void UpdateContext(int context, float dt);
    /// The state behind a handle of the template. A context or a state that isn't there reads as released.
    /// Valid until the next context is created.
    InputState& GetContextAction(int context, int stateHandle);

    /// At a handle check: gives back spare memory, nothing else.
    virtual void Clear();

    // ---- Pointer -------------------------------------------------------------------------------------

    float               CursorX = 0, CursorY = 0;  ///< shares of the window's width and height
    float               MouseX = 0, MouseY = 0;    ///< way in this frame, by the player's sensitivity
    float               MouseWheel = 0;
    std::array<bool, 8> MouseButtons{};
    /// The mouse turns the view: its pointer is unseen and doesn't leave the window.
    bool HoldsMouse = false;
    /// Somebody points with the mouse: who takes the keys or a pad has no arrow over what he reads.
    bool ShowsPointer = false;

    // ---- Typing ----------------------------------------------------------------------------------------

    /// Somebody writes: the keyboard drives no action then, only the menu keys.
    bool TakesText = false;
    /// Directions choose in a menu: of several players at one keyboard, they don't tell which keys one of them steers with.
    bool ChoosesInMenu = false;
    /// The same of up and down alone: sideways he says on his card which ones are his.
    bool ChoosesRows = false;
    /// In this frame, in UTF-8. '\b' rubs out.
    std::string TypedText;

    bool Paused = false;  ///< only contexts made for it go on

protected:
    /// The value of a pad's control, 0 to 1.
    virtual float GetControlValue(int pad, PadControl control, bool digital) const { return 0; }
    /// Fills the actions of a device from the controls that are bound to them.
    void EvaluateActions(int pad, bool clamp = true);
    /// Each device has an action as far as any of them has it.
    void ShareActions();

    DynArray_K<InputDevice, 8> Devices;
    DynArray_K<Binding>        Bindings;  ///< one for each action

private:
    InputStateBank Templates;
    InputStateBank Contexts;
    InputState     Nothing;  ///< stands for states that don't exist
};
