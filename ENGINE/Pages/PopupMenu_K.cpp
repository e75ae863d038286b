/*
 * Builds a tree of menu pages, steps through it with the keys and draws it. The pages lie in one
 * vector and name each other by index. The constructor fills them through BeginSubMenu, AddEntry
 * and EndSubMenu, which work on the page numbered Building. HandleInput turns held keys into
 * presses, and Press moves Navigated through the tree or runs an entry's action. Draw starts at
 * page 0 and follows the pages that Press marked as open.
 */
#include "Pages/PopupMenu_K.h"

#include "Games/GameManager_K.h"
#include "Kernel/Console_K.h"
#include "Kernel/Globals_K.h"
#include "Rendering/Renderer_K.h"
#include "Services/InputPlatForm_K.h"

#include <algorithm>

namespace {

// ---- The engine's pages --------------------------------------------------------------------------------

template <class Flag>
struct FlagRow {
    int         Id;
    const char* Text;
    Flag        Bit;
};

constexpr FlagRow<EngineFlag> SceneFlags[] = {
    { 40000, "Wireframe", EngineFlag::Wireframe },      { 40002, "No Texture", EngineFlag::NoTexture },
    { 40003, "1x1 Texture", EngineFlag::TinyTextures }, { 40004, "1 Triangle", EngineFlag::OneTriangle },
    { 40007, "No Omni", EngineFlag::NoOmni },           { 40009, "Lock View", EngineFlag::LockView },
    { 40017, "Occluder On", EngineFlag::Occluders },    { 40027, "StreamZone", EngineFlag::DisplayStream },
};
constexpr FlagRow<EngineFlag> DebugFlags[] = {
    { 40049, "Pos Perso", EngineFlag::PlayerPosition },        { 40050, "Profiler", EngineFlag::Profiler },
    { 40051, "Display Fps", EngineFlag::DisplayFps },          { 40052, "Disable Music", EngineFlag::MusicOff },
    { 40053, "Disable Movie", EngineFlag::MoviesOff },         { 40054, "Disable Assert", EngineFlag::AssertsOff },
    { 40055, "Ingame Console", EngineFlag::InGameConsoleOff }, { 40056, "Debug Sound", EngineFlag::DisplayVoices },
    { 40057, "Stack Trace", EngineFlag::RecordCallStacks },    { 40058, "Memory Infos", EngineFlag::DisplayMemory },
};
constexpr FlagRow<MaterialStage> StageFlags[] = {
    { 40060, "Diffuse", MaterialStage::Diffuse },
    { 40061, "Envmap", MaterialStage::EnvMap },
    { 40062, "Normal Map", MaterialStage::NormalMap },
    { 40063, "Specular Map", MaterialStage::SpecularMap },
};
constexpr FlagRow<RenderFlag> EffectFlags[] = {
    { 40108, "Bloom", RenderFlag::Glow },
    { 40109, "Depth of Field", RenderFlag::DepthOfField },
    { 40110, "Screen Distortion", RenderFlag::HdrView1 },
    { 40111, "Radial Motion Blur", RenderFlag::RadialBlur },
    { 40112, "VSync Enable", RenderFlag::VSync },
};
constexpr FlagRow<RenderFlag> LastEffectFlags[] = {
    { 40114, "Black and White", RenderFlag::HdrView2 },
    { 40115, "Debug Buffers", RenderFlag::HdrView },
};

/// One entry for each flag of a word. The word is asked for each time: the renderer comes after the menu.
template <class Rows, class GetWord>
void AddFlags(PopupMenu_K& menu, const Rows& rows, GetWord getWord)
{
    // The lambdas copy the row and getWord, so the entries outlive the table. That matters for the
    // one-row array that the constructor passes as a temporary.
    for (const auto& row : rows)
        menu.AddEntry(
            row.Id, row.Text, [=] { getWord().Toggle(row.Bit); }, [=] { return getWord().Has(row.Bit); });
}

// ---- Drawing -------------------------------------------------------------------------------------------

constexpr float LetterWidth = 8, LineHeight = 10;
constexpr Vec4f White{ 1, 1, 1, 1 };

}  // namespace

PopupMenu_K::PopupMenu_K()
{
    // The return type has to be a reference: with a copy, Toggle would change a word that is
    // thrown away.
    const auto engineFlags = []() -> auto&
    {
        return gData.EngineFlags;
    };
    const auto effects = []() -> auto&
    {
        return gData.MainRdr->Flags;
    };

    BeginSubMenu("Debug");
    BeginSubMenu("Scene");
    AddFlags(*this, SceneFlags, engineFlags);
    EndSubMenu();
    AddFlags(*this, DebugFlags, engineFlags);
    EndSubMenu();
    AddSeparator();

    BeginSubMenu("Material");
    BeginSubMenu("Lighting type");
    // The entries exclude each other without any code for it: all compare the same LightingType
    // with their own number, so choosing one unticks the rest.
    const auto addLighting = [this](int id, const char* text, int type) {
        AddEntry(
            id, text, [type] { gData.MainRdr->LightingType = type; }, [type] { return gData.MainRdr->LightingType == type; });
    };
    addLighting(40011, "(slit 0) Pixel + Radiosity", 0);
    addLighting(40012, "(slit 1) Pixel", 1);
    addLighting(40013, "(slit 3) Vertex + Radiosity", 3);
    addLighting(40014, "(slit 2) Vertex", 2);
    EndSubMenu();
    BeginSubMenu("Stages");
    AddFlags(
        *this, StageFlags, []() -> auto& { return gData.MaterialStages; });
    EndSubMenu();
    EndSubMenu();

    BeginSubMenu("Renderer Effects");
    AddFlags(*this, EffectFlags, effects);
    // This flag lives in another word than its neighbours. Adding it between the two tables keeps
    // 40113 after 40112 and before 40114 on the page.
    AddFlags(
        *this, std::array{ FlagRow<GameFlagBit>{ 40113, "2 Frames", GameFlagBit::TwoFrames } }, []() -> auto& { return gData.GameFlag; });
    AddFlags(*this, LastEffectFlags, effects);
    EndSubMenu();
    AddSeparator();

    // The ids run on from firstId. The two pages start at 40116 and 40120, so more than four
    // viewports would give both pages the same ids, and FindEntry would find the first page's
    // entry.
    const auto addViewports = [this](const char* text, int firstId, bool switchesCamera) {
        BeginSubMenu(text);
        for (int i = 0; i < Renderer_K::SplitViewports; ++i) {
            // The line is made now and copied into the action. The first page sends the viewport's
            // index, as in "SwitchCameraUser 0", and the second sends -1 from all its entries.
            const std::string line = "SwitchCameraUser " + std::to_string(switchesCamera ? i : -1);
            AddEntry(
                firstId + i, "Viewport " + std::to_string(i + 1), [line] { gData.Cons->Execute(line); },
                switchesCamera ? State([i] { return gData.GameMgr->UserCameraOn[i]; }) : State());
        }
        EndSubMenu();
    };
    addViewports("Camera User", 40116, true);
    addViewports("Reset Game", 40120, false);
}

// ---- Building --------------------------------------------------------------------------------------------

void PopupMenu_K::AddSeparator()
{
    Pages[Building].Items.push_back({ Separator, "", {}, {} });
}

void PopupMenu_K::AddEntry(int id, std::string_view text, Action action, State state)
{
    Pages[Building].Items.push_back({ id, std::string(text), std::move(action), std::move(state) });
}

void PopupMenu_K::BeginSubMenu(std::string_view text)
{
    // Taken before the push, so the entry can name the page that follows. In the constructor
    // "Debug" becomes page 1 and "Scene" page 2 with parent 1; "Material" is then page 3 with
    // parent 0.
    const int page = static_cast<int>(Pages.size());
    Pages[Building].Items.push_back({ SubMenu, std::string(text), {}, {}, page });
    Pages.push_back({ {}, Building });
    // Changed last, because the lines above still need Building as the parent.
    Building = page;
}

void PopupMenu_K::EndSubMenu()
{
    const Page& closed = Pages[Building];
    // The root has no parent, so one EndSubMenu too many does nothing.
    if (closed.Parent < 0)
        return;
    // Copied, because pop_back below destroys the page that closed refers to.
    const int parent = closed.Parent;
    // Taking away the last page leaves the other indices as they are. From the middle, it would
    // shift the pages that SubPage and Parent name.
    if (closed.Items.empty() && Building + 1 == static_cast<int>(Pages.size())) {
        Pages.pop_back();
        // The parent's last item is the one BeginSubMenu added, as nothing goes to the parent
        // while its sub-page is being built.
        Pages[parent].Items.pop_back();
    }
    Building = parent;
}

const PopupMenu_K::Item* PopupMenu_K::FindEntry(int id) const
{
    // Pages are searched in the order they were begun, and the first match wins. The pointer leads
    // into a vector, so adding entries later can make it invalid.
    for (const Page& page : Pages)
        for (const Item& item : page.Items)
            if (item.Id == id)
                return &item;
    return nullptr;
}

// ---- Input -----------------------------------------------------------------------------------------------

void PopupMenu_K::HandleInput()
{
    if (!gData.EngineFlags.Has(EngineFlag::PopupMenu) || !gData.InputMgr) {
        Visible = false;
        return;
    }

    const InputPlatForm_K& input   = *gData.InputMgr;
    // WasDown has room for MaxDevices, so further devices are ignored.
    const int              devices = std::min(input.GetDeviceCount(), MaxDevices);
    Visible                        = input.MouseButtons[1] && !gData.EngineFlags.Has(EngineFlag::FullScreen);
    for (int pad = 0; pad < devices; ++pad)
        Visible = Visible || input.GetDevice(pad).IsDown(MenuKey::PageUp);

    // In the order of the enum Button, whose values index this array, pressed and WasDown.
    constexpr MenuKey             keys[ButtonCount] = { MenuKey::Up, MenuKey::Down, MenuKey::Left, MenuKey::Return };
    std::array<bool, ButtonCount> pressed{};
    for (int pad = 0; pad < devices; ++pad) {
        for (int button = 0; button < ButtonCount; ++button) {
            const bool isDown    = input.GetDevice(pad).IsDown(keys[button]);
            // A press counts in the frame the key goes down. Held for three frames, it gives true,
            // false, false.
            pressed[button]      = pressed[button] || (isDown && !WasDown[pad][button]);
            // Kept up to date while the menu is hidden too, so a key already held when it appears
            // isn't taken for a press.
            WasDown[pad][button] = isDown;
        }
    }
    // Moves come before the choice: with Down and Return in one frame, the next entry is the one
    // chosen.
    for (const Button button : { Down, Up, Select, Back })
        if (Visible && pressed[button])
            Press(button);
}

void PopupMenu_K::Press(Button button)
{
    Page& page = Pages[Navigated];
    switch (button) {
    case Up: Move(-1); break;
    case Down: Move(1); break;
    case Back:
        // On the root Back does nothing. Current isn't reset, so a page opens again at the entry
        // where it was left.
        if (page.Parent >= 0) {
            page.IsOpen = false;
            Navigated   = page.Parent;
        }
        break;
    case Select: {
        const Item& item = page.Items[page.Current];
        if (item.SubPage < 0) {
            // Adding entries can move the items and destroy item.Run in the middle of its call;
            // the copy lives on.
            const Action run = item.Run;  // whoever it calls may add entries
            run();
        } else if (!Pages[item.SubPage].Items.empty()) {
            // Reached only for a page with items, since the next press of Select reads
            // Items[Current].
            Navigated               = item.SubPage;
            Pages[Navigated].IsOpen = true;
        }
        break;
    }
    default: break;
    }
}

/// To the next entry that can be chosen, around the ends of the page.
void PopupMenu_K::Move(int step)
{
    Page&     page  = Pages[Navigated];
    const int count = static_cast<int>(page.Items.size());
    // At most one round: an empty page never gets to the division by count, and a page of
    // separators ends where it began.
    for (int moves = 0; moves < count; ++moves) {
        // Adding count keeps the remainder from going negative. Up from entry 0 of the 8 in
        // "Scene" gives (0 - 1 + 8) % 8 = 7.
        page.Current = (page.Current + step + count) % count;
        if (page.Items[page.Current].Id != Separator)
            return;
    }
}

// ---- Drawing ---------------------------------------------------------------------------------------------

void PopupMenu_K::Draw(float x, float y) const
{
    if (Visible)
        DrawPage(x, y, Pages[0]);
}

void PopupMenu_K::DrawPage(float x, float y, const Page& page) const
{
    constexpr Vec4f ground{ 0.2f, 0.2f, 0.2f, 1 }, selected{ 0, 1, 1, 1 }, green{ 0, 1, 0, 1 }, red{ 1, 0, 0, 1 };

    size_t longest = 0;
    // Entries with a negative id count two letters more, for the arrow behind a sub-menu's name.
    for (const Item& item : page.Items)
        longest = std::max(longest, item.Text.size() + (item.Id < 0 ? 2 : 0));
    // The 18 is a margin of 4 on both sides and a gap of 10, before the arrow or for the tick.
    // "Debug" needs 8 * 7 + 18 = 74.
    const float width = LetterWidth * static_cast<float>(longest) + 18;

    // The renderer must exist by the time a visible menu is drawn.
    Renderer_K& renderer = *gData.MainRdr;
    renderer.SetDefaultMaterial();
    renderer.DrawRect2D({ x, y }, { x + width, y + LineHeight * static_cast<float>(page.Items.size()) + 4 }, ground, 1.001f);

    float line = y + 2;
    for (int i = 0; i < static_cast<int>(page.Items.size()); ++i, line += LineHeight) {
        const Item&  item  = page.Items[i];
        // Open parents show their current entry too, which marks the path to the navigated page.
        const Vec4f& color = i == page.Current ? selected : White;
        const auto   print = [&](float left, std::string_view text, const Vec4f& textColor) {
            renderer.DrawText2D({ x + 4 + left, line }, text, textColor, 0.1f);
        };
        if (item.Id == Separator) {
            print(0, "-----------", color);
        } else if (item.SubPage >= 0) {
            print(0, item.Text, color);
            print(LetterWidth * static_cast<float>(item.Text.size()) + 10, "->", color);
            // The sub-page adds 2 to its y again, so its first line stands level with the entry
            // that opened it.
            if (Pages[item.SubPage].IsOpen)
                DrawPage(x + width + 4, line - 2, Pages[item.SubPage]);
        } else {
            // The state is asked for at each drawing, so a flag changed elsewhere shows at once.
            // The text is indented even without a tick, to keep one column.
            if (item.IsTicked)
                item.IsTicked() ? print(0, "X", green) : print(0, "0", red);
            print(LineHeight, item.Text, color);
        }
    }
}
