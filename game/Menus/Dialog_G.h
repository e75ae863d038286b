#pragma once

#include "Interface/Canvas.h"
#include "Menus/DialogLook.h"
#include "Menus/MenuInput.h"
#include "Vocabulary/HudSounds.h"

#include <functional>
#include <string>
#include <vector>

class MenuManager_G;

struct Button_G {
    std::string          Text{};
    std::string          Detail{};  ///< a smaller line below
    std::string          Value{};   ///< stands at the right
    std::optional<float> Gauge{};   ///< a bar in the value's place, filled from 0 to 1
    bool                 Selectable = true;
    bool                 OutOfReach = false;  ///< can be selected, but not had: greyed until it is
    bool                 IsBack     = false;  ///< the back press chooses it
    int                  Columns    = 1;      ///< so many like it share a row

    std::function<void()>         OnChoose{};
    std::function<void(int step)> OnShift{};  ///< left is -1, right 1
    std::function<void(float)>    OnFill{};   ///< a click on the bar, at so much of it

    // Where the dialog has put it.
    Rect2D Box{};
    int    Row    = 0;
    bool   InView = true;
};

/// What stands between a dialog's title and its buttons: a picture, a text, or a row of a table.
struct Frame_G {
    Handle_K    Icon{};
    float       IconSize = 0;
    std::string Text{};
    std::string Value{};  ///< with one, the text stands at the left and this at the right
    Color4f     Color = Colors::White;
    std::string Longest{};  ///< there is room for this, too: what stands below keeps its place when the text changes

    Rect2D Box{};  ///< where the dialog has put it
};

/// What one of several players presses for what. It stands in his own view.
struct KeySheet_G {
    std::vector<Frame_G> Rows{};  ///< his name first
    Rect2D               Box{};
};

/// A panel with a title, some frames, and buttons of which one is selected.
///
/// A dialog says what it shows in Build, which runs anew in every frame: whatever a button has changed is on the
/// screen at once, and nothing has to be kept in step.
class Dialog_G {
public:
    Dialog_G(MenuManager_G& menus, std::string name) : Menus(menus), Name(std::move(name)) {}
    virtual ~Dialog_G() = default;

    /// Once, when it lies on the stack. It may close again at once.
    virtual void Open() {}
    virtual void Update(float dt, const MenuPresses& presses);
    virtual void Draw(const Canvas& canvas) const;
    /// While it is shown, letters are letters.
    virtual bool TakesText() const { return false; }
    bool         HasChoice() const { return Buttons.size() > 1; }
    /// Its directions only choose, and say nothing of the keys that somebody plays with.
    bool ChoosesOnly() const { return HasChoice() && !FollowsHands; }
    /// Builds it, and puts everything in its place.
    void Refresh();

    const std::string&           GetName() const { return Name; }
    const std::string&           GetTitle() const { return Title; }
    const std::vector<Frame_G>&  GetFrames() const { return Frames; }
    const std::vector<Button_G>& GetButtons() const { return Buttons; }
    int                          GetSelected() const { return Selected; }
    void                         SelectFirst() { Selected = 0; }

    const std::vector<KeySheet_G>& GetKeySheets() const { return KeySheets; }

    void AddTableRow(std::string_view text, std::string_view value);

protected:
    virtual void Build() = 0;
    virtual void OnButton(int index);
    /// By itself: the button that is marked as the way back.
    virtual void OnBack();

    // ---- For Build. A button is good until the next one is added. --------------------------------

    void SetTitle(int textId);
    void AddText(std::string_view text, const Color4f& color = Colors::White, std::string_view longest = {});  ///< nothing for an empty one
    /// With the buttons that it names; where several play, a text that names any stands there for each, with his own.
    /// Before the dialog's buttons, it lets him take other keys: "No numpad? Press an arrow".
    /// Behind a '|' begins a table of keys: "Gather them!|Run [LEFT_ACTION RIGHT_ACTION]|Jump [JUMP]".
    void      AddInstructions(std::string_view text);
    void      AddPicture(Name_K material, float size = DialogLook::PictureSize);  ///< nothing when it isn't loaded
    Button_G& AddButton(std::string_view text, std::function<void()> onChoose);
    Button_G& AddButton(int textId, std::function<void()> onChoose);
    Button_G& AddBackButton(int textId, std::function<void()> onChoose);
    Button_G& AddBackButton();  ///< to the dialog before
    /// Left and right change its value.
    Button_G& AddSetting(int textId, std::string_view value, std::function<void(int step)> onShift);

    /// At the left edge, and narrow: who stands in the middle of the picture is seen.
    void StandAside();

    /// For a button that can't do now what it says.
    void Refuse() { Sound = HudSound::Refuse; }
    /// One of so many, a step further and round again.
    static int Cycle(int index, int step, int count) { return (index + step + count) % count; }

    void DrawPanel(const Canvas& canvas) const;

    MenuManager_G& Menus;
    std::string    Title;
    Color4f        ColorOfTitle = Colors::Gold;
    int            Selected     = 0;
    float          Age          = 0;  ///< seconds since it opened

    static constexpr float NarrowWidth = 300, UsualWidth = 400, WideWidth = 440;

    float                Width = UsualWidth;
    std::optional<float> Top;  ///< none: in the middle of the screen
    bool                 IsAside = false;
    /// "Up" may still, or already, mean to run: it doesn't lead round from the first button to the last, which quits.
    bool AwaitsRunners = false;

private:
    void                 AddKeys(std::string_view lines);
    std::vector<Frame_G> ListKeys(std::string_view lines, int player) const;

    float GetLeft(const Canvas& canvas) const;
    void  Layout(const Canvas& canvas);
    float LayoutFrames(const Canvas& canvas, float y);
    void  LayoutKeySheets(const Canvas& canvas);
    float LayoutButtons(float y);

    void Point(const Vec2f& pointer, bool clicks);
    void MoveAlong(int step);
    void MoveAcross(int step);
    void Shift(int step);
    void Select(int index);

    void          DrawFrame(const Canvas& canvas, const Frame_G& frame) const;
    void          DrawButton(const Canvas& canvas, const Button_G& button, bool isSelected) const;
    void          DrawValue(const Canvas& canvas, const Button_G& button, const Color4f& color, bool isSelected) const;
    void          DrawScrollMarks(const Canvas& canvas) const;
    static Rect2D GetValueBox(const Button_G& button);
    static Rect2D GetBarBox(const Button_G& button);

    std::string             Name;
    std::vector<Frame_G>    Frames;
    std::vector<Button_G>   Buttons;    ///< one at least can be selected
    std::vector<KeySheet_G> KeySheets;  ///< one for each player, or none

    Rect2D Box, TitleBox;
    bool   FollowsHands = false;  ///< its text names whichever of his keys he presses
    int    FirstRow     = 0;      ///< of the buttons that are in view

    std::optional<HudSound> Sound;  ///< for what was done in this frame
};
