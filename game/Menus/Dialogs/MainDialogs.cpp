// The title, and the list of levels.

#include "Flow/LevelAgent_G.h"
#include "Flow/Lines.h"
#include "Flow/ScriptManager_G.h"
#include "Interface/Words.h"
#include "Kernel/Console_K.h"
#include "Menus/Dialog_G.h"
#include "Menus/Dialogs/Dialogs.h"
#include "Menus/MenuManager_G.h"
#include "Missions/MissionManager_G.h"
#include "Progress/GameDefinitions.h"
#include "Progress/GameMgr_G.h"
#include "Progress/LevelData_G.h"
#include "Progress/MissionRecord.h"
#include "Progress/SavedGame.h"

namespace {

// Shows the title with its main buttons, and the list of levels that can be played by themselves.
// Both are built from the game's definitions, and the title leaves out the levels and the game for
// several where these have no entries. A chosen level isn't started here: Play puts the kept
// progress back, leaves its lines with the level agent, and then fades out and ends the menu. The
// title's other buttons open dialogs or, after a question, exit the program.
class Dialog_LEVELS : public Dialog_G {
public:
    explicit Dialog_LEVELS(MenuManager_G& menus) : Dialog_G(menus, "LEVELS") {}

private:
    void Build() override
    {
        SetTitle(TextId::Levels);
        for (const LevelMenuEntry& entry : ScriptMgr().Definitions->LevelMenus) {
            Button_G& button = AddButton(entry.Title, [this, entry] { Play(entry); });
            // An entry with a mission shows the best time, any other what was found in its level.
            button.Detail    = entry.Mission ? DescribeBest(*entry.Mission) : DescribeHunts(entry);
            button.Value     = " ";  // keeps all at the left
        }
        AddBackButton();
    }

    /// What he has found there, as he will find it again.
    static std::string DescribeHunts(const LevelMenuEntry& entry)
    {
        // Either may be missing, an unknown level or no kept progress. The loop tests both before
        // it reads them, so the text then stays empty.
        const LevelData_G* const level = ScriptMgr().FindLevelQuietly(entry.Level);
        const SavedGame* const   kept  = ScriptMgr().GameMgr->GetKeptProgress();
        std::string              text;
        // The level's index and the mission's place must mean the same in the definitions and in
        // the kept progress. A hunt with 3 of 5 found adds its title and "3/5", with three spaces
        // before it unless it is the first; one with nothing hidden is left out.
        for (size_t i = 0; level && kept && i < level->GetAdvancement().Missions.size(); ++i)
            if (const SavedGame::Mission& hunt = kept->Levels[static_cast<size_t>(level->GetIndex())].Missions[i]; hunt.Hidden > 0)
                text += (text.empty() ? "" : "   ") + GetMissionTitle(level->GetAdvancement().Missions[i]) + ": "
                      + std::to_string(hunt.Found) + "/" + std::to_string(hunt.Hidden);
        return text;
    }

    /// What there is to beat.
    static std::string DescribeBest(const MissionRecord& mission)
    {
        // Zero means that there is no time yet, and the button then has no detail.
        const float best = mission.Best[0].Time;
        return best > 0 ? std::string(GetWords(TextId::Time)) + ": " + FormatBestTime(best) : "";
    }

    void Play(const LevelMenuEntry& entry)
    {
        // The list describes the kept progress, so this is also what makes the level match what
        // was read there.
        ScriptMgr().GameMgr->RestoreKeptProgress();  // the last game may have been quit without saving

        LevelAgent_G& levels    = *ScriptMgr().LevelAgent.Get();
        levels.MenuExitLines[0] = entry.BuildPlayLine();
        levels.ChosenLevel      = ScriptMgr().FindLevelByName(entry.Level);
        if (entry.Mission) {
            MissionManager_G::Get().BeginReplay(PlayMode::Replay, *entry.Mission);
            // The start waits in the queue until the level has begun, as it can't happen while the
            // menu is still open.
            levels.QueueAtLevelStart(Lines::StartMissionVolume(entry.Mission));
        }
        // With two characters the line is made for 2; with one or none nothing is queued. It comes
        // after the mission's start, if there is one.
        if (entry.Characters.size() > 1)  // the level begins with one view for all
            levels.QueueAtLevelStart(Lines::SwitchGameToMulti(entry.Level, entry.Characters.size()));
        Fade::Out(Fade::MenuTime);
        Menus.Finish();
    }
};

class Dialog_MAIN : public Dialog_G {
public:
    Dialog_MAIN(MenuManager_G& menus, int selected) : Dialog_G(menus, "MAIN"), FirstSelected(selected)
    {
        Width = PanelWidth;
        Top   = PanelTop;
    }

    void Draw(const Canvas& canvas) const override
    {
        constexpr Rect2D titleBox{ 50, 40, 540, 135 };
        constexpr float  plainScale = 3;

        // Without a picture the product's title is written into the same box, so the panel below
        // keeps its distance either way.
        if (Material_K* const title = Menus.GetPicture(HudPicture::Title))
            canvas.DrawPicture(title, titleBox);
        else
            canvas.DrawText({ .Text = gData.ProductTitle, .Box = titleBox, .Color = Colors::Gold, .Scale = plainScale });
        DrawPanel(canvas);
    }

private:
    static constexpr float PanelWidth = 220, PanelTop = 215;  ///< below the title, and beside the house

    void Build() override
    {
        const GameDefinitions& definitions = *ScriptMgr().Definitions;

        if (CanContinueGame())
            AddButton(TextId::Continue, [this] { ContinueGame(Menus); });
        AddButton(TextId::NewGame, [this] { OpenNewGame(Menus); });
        AddButton(TextId::LoadGame, [this] { OpenLoadGame(Menus); });
        if (!definitions.LevelMenus.empty())
            AddButton(TextId::Levels, [this] { Menus.Open<Dialog_LEVELS>(); });
        if (!definitions.MultiGames.empty() || !definitions.Championships.empty())
            AddButton(TextId::Multiplayer, [this] { OpenMultiplayer(Menus); });
        AddButton(TextId::Extras, [this] { OpenExtras(Menus); });
        AddButton(TextId::Options, [this] { OpenOptions(Menus); });
        AddButton(TextId::Quit, [this] {  // one press beside the first button
            OpenQuestion(Menus, TextId::Quit, gData.ProductTitle, [] { gData.Cons->Execute(Lines::Exit()); });
        });
        // The button is looked up by its text because its place varies: LoadGame is 2 when
        // Continue is there, otherwise 1. So this must follow the last AddButton, and the text
        // must belong to a button that was added. The exchange makes it happen in the first Build
        // only; later ones keep the player's choice.
        if (const int text = std::exchange(FirstSelected, TextId::None); text != TextId::None)
            Selected = static_cast<int>(std::ranges::find(GetButtons(), GetWords(text), &Button_G::Text) - GetButtons().begin());
    }

    int FirstSelected;  ///< by its text
};

}  // namespace

void OpenMainDialog(MenuManager_G& menus, int selected)
{
    menus.Open<Dialog_MAIN>(selected);
}
