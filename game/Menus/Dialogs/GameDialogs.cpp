// What interrupts a level: the pause, texts to read, questions.

#include "Creatures/Creatures_G.h"
#include "Creatures/DorvauxMove.h"
#include "Creatures/Player_G.h"
#include "Flow/Defines.h"
#include "Flow/GameInput.h"
#include "Flow/LevelAgent_G.h"
#include "Flow/Lines.h"
#include "Flow/ScriptManager_G.h"
#include "Interface/InGamePlayer_G.h"
#include "Interface/Words.h"
#include "Menus/DialogLook.h"
#include "Menus/Dialog_G.h"
#include "Menus/Dialogs/Dialogs.h"
#include "Menus/MenuManager_G.h"
#include "Missions/MiniGames/MiniGame.h"
#include "Missions/MissionManager_G.h"
#include "Missions/MissionSurroundings.h"
#include "Missions/MissionVolumeAgent_G.h"
#include "Movement/CreaturesMove_G.h"
#include "Progress/ChampionshipToBePlayed.h"
#include "Progress/GameDefinitions.h"
#include "Progress/LevelData_G.h"
#include "Progress/MissionRecord.h"
#include "Progress/MultiGameToBePlayed.h"
#include "Vocabulary/MissionRules.h"
#include "Volumes/ChangeLevelVolumeAgent_G.h"

namespace {

// Builds the dialogs that stop a level, from the pause to the splash picture. OpenGameDialog picks
// one by its mode and passes on the words that it needs; a mode it doesn't know is tried as a
// result, then as a championship. Build reads the running mission and the level's volumes at the
// moment it is called, so the rows and buttons follow the state of the game. Actions that lead out
// of the level don't happen inside the dialog: they are written as a line for the level agent, and
// the menu finishes afterwards.
std::string Expand(int textId)
{
    return ScriptMgr().LevelAgent->ExpandText(GetWords(textId));
}

/// What his keys do; a mission in which they do something else has a table of its own.
int GetKeyTable(const MissionTemplate_G* mission)
{
    // No mission, no volume, or no such define on the volume's node: in each case the common table
    // of keys is used, so null may be passed.
    const MissionVolumeAgent_G* const volume = mission ? mission->GetVolume() : nullptr;
    const std::optional<DefineLine>   own    = volume ? GetAgentDefine(volume->GetNode().Get(), Rule::KeysText) : std::nullopt;
    return own ? own->Int() : TextId::KeyTable;
}

// What it offers depends on who plays what: a match adds scores and a new beginning, and a mission
// that can be left adds a way out. Resume, options and quitting are there in every case.
class Dialog_PAUSE : public Dialog_G {
public:
    /// Over a text, it leads back to it.
    explicit Dialog_PAUSE(MenuManager_G& menus, bool isOverText = false) : Dialog_G(menus, "PAUSEMAIN"), IsOverText(isOverText)
    {
        Width = NarrowWidth;
    }

    void Update(float dt, const MenuPresses& presses) override
    {
        // Start is handed on as Back, and alone, so whatever else was pressed in the same step is
        // dropped.
        Dialog_G::Update(dt, presses.Has(MenuPress::Start) ? MenuPresses{ MenuPress::Back, {} } : presses);
    }

private:
    void Build() override
    {
        SetTitle(TextId::Pause);
        if (const ChampionshipToBePlayed* const championship = ChampionshipToBePlayed::GetInTurns())
            AddText(championship->GetPlayerName(), championship->GetPlayerColor());
        // Null when no mission runs. Each use below is guarded by a test of it or by canBeLeft,
        // which can only be true when there is a mission.
        MissionTemplate_G* const game      = MissionManager_G::Get().GetTopMission();
        const bool               canBeLeft = game && game->CanBeLeft();
        // Names and scores share their index, the player's place, so both lists must have the same
        // order.
        if (const MultiGameToBePlayed* const match = MultiGameToBePlayed::GetMatch(); match && game)
            for (size_t player = 0; player < match->Scores.size(); ++player)
                AddTableRow(match->GetNames()[player], std::to_string(match->Scores[player]));
        // Over a text only the pause is taken off the stack, and the text beneath shows again;
        // otherwise the whole menu ends.
        AddBackButton(TextId::Resume, [this] { IsOverText ? Menus.Pop() : Menus.Finish(); });
        // A match is begun anew as a whole and after a question. Once its mission is won, this
        // isn't offered any more.
        if (MultiGameToBePlayed::GetMatch() && game && !game->IsWon())
            AddButton(TextId::BeginAnew, [this] { AskToBeginAnew(); });
        // Here only the mission itself starts again, without a question. Players who take turns in
        // a championship don't get it, as it would give one of them a second try.
        if (canBeLeft && GetMissionTypeEntry(game->GetType()).RestartsOnRelaunch && !ChampionshipToBePlayed::GetInTurns())
            AddButton(TextId::BeginAnew, [this, game] {
                game->IssueStart();
                Menus.Finish();
            });
        if (canBeLeft)
            AddButton(TextId::LeaveGame, [this, game] {
                // The callback may come at once or after a question. It leaves the mission first
                // and ends the menu last, and it uses the mission that was on top when the buttons
                // were built.
                AskToGiveUp(Menus, [this, game] {
                    game->Leave();
                    Menus.Finish();
                });
            });
        AddButton(TextId::Options, [this] { OpenOptions(Menus); });
        AddButton(TextId::QuitToMenu, [this] { AskToQuit(Menus, [this] { Menus.QuitToFrontEnd(); }); });
        // After the buttons, among which the arrows choose.
        if (dynamic_cast<const MiniGame*>(game))  // they have keys of their own
            AddRules(*game);
        else
            AddKeysOfHero(GetKeyTable(game));
        if (canBeLeft)
            ChampionshipToBePlayed::AddLostRound(*this);
    }

    /// From their places, as after a hunt that is over.
    void AskToBeginAnew()
    {
        SelectFirst();  // who then answers no wants to go on
        OpenQuestion(Menus, TextId::AskToBeginAnew, {}, [this] {
            // The match is fetched again rather than kept from Build. It isn't tested, as the
            // button that leads here exists only during a match.
            MultiGameToBePlayed::GetMatch()->Play();
            Menus.Finish();
        });
        Menus.AwaitRest();
    }

    void AddRules(const MissionTemplate_G& game)
    {
        // Without a volume there is no text of rules, and the panel stays as narrow as the
        // constructor made it. With one it is widened for reading.
        if (!game.GetVolume())
            return;
        Width = DialogLook::ReadingWidth;
        AddInstructions(Expand(game.GetVolume()->GetSettings().ObjectiveText));
    }

    void AddKeysOfHero(int table)
    {
        constexpr int starsSoFar = 7267;  // a text

        AddInstructions(Expand(table));
        if (ScriptMgr().GetNbPlayers() > 1)  // the second player has no keys for the rest
            return;
        // The names come from the keys as they are set now. An action for which NameButtons
        // returns nothing gets no row, rather than one with an empty key.
        for (const auto& [text, button] : { std::pair<int, const char*>{ TextId::Objective, "[INFOS]" }, { starsSoFar, "[HUD]" } })
            if (const std::string key = NameButtons(button); !key.empty())
                AddTableRow(GetWords(text), key);
        // Fixed, and not looked up as the two above are.
        AddTableRow(GetWords(TextId::FillScreen), "Alt+Enter");
    }

    bool IsOverText;
};

/// High on the screen, and without darkening it: the hero, and who speaks to him, stand below it. A cook is taller: it is below her face.
class Dialog_TEXTBOX : public Dialog_G {
public:
    Dialog_TEXTBOX(MenuManager_G& menus, int prompt, int text) : Dialog_G(menus, "TEXTBOX"), Prompt(prompt), Text(text)
    {
        const Player_G* const player = ScriptMgr().GetPlayer();
        Width                        = DialogLook::ReadingWidth;
        // With no player the usual margin applies, the same as for a hero who isn't a cook.
        Top                          = player && player->IsHumanCook() ? VirtualScreen.Height : DialogLook::ScreenMargin;
    }

    void Update(float dt, const MenuPresses& presses) override
    {
        // The dialog's own step comes first. Breathe is then driven from here with the same dt, so
        // that the creatures don't freeze while the text is read; those without a mover are passed
        // over.
        Dialog_G::Update(dt, presses);
        for (Creatures_G* const creature : Creatures_G::GetCreatures())
            if (CreaturesMove_G* const mover = creature->GetCreatureMover())
                mover->Breathe(dt);
    }

    void Draw(const Canvas& canvas) const override { DrawPanel(canvas); }

private:
    void Build() override
    {
        AddInstructions(Expand(Text));
        // A prompt whose words are empty would give a blank button, so Continue stands in for it.
        AddBackButton(GetWords(Prompt).empty() ? TextId::Continue : Prompt, [this] {
            SendSpeakerAway();
            Menus.Finish();
        });
    }

    /// Before a race or a flight, who puts it away so wants a rest, and not to begin.
    void OnBack() override
    {
        // Back and the button part ways here. While a mission that can be left is on top, Back
        // opens the pause above this text, and Resume there returns to it; the text's own button
        // ends the menu. Without such a mission, Back does what it does in the base class.
        const MissionTemplate_G* const mission = MissionManager_G::Get().GetTopMission();
        if (!mission || !mission->CanBeLeft())
            return Dialog_G::OnBack();
        SendSpeakerAway();
        Menus.Open<Dialog_PAUSE>(true);
    }

    static void SendSpeakerAway()
    {
        // May run twice for one text, first on Back and again on the button after the pause was
        // closed. The companion may also be missing.
        if (DorvauxMove* const companion = ScriptMgr().GetDorvauxMove())
            companion->Show(false);
    }

    int Prompt, Text;
};

/// A volume asks before it leads to another level, or before it launches its mission.
class Dialog_YESNO : public Dialog_G {
public:
    // The second word has two meanings, chosen by the third. With 12 and 1, text 12 is the
    // question of a mission; with 12 and 0, an exit leads to the level of index 12. The fourth
    // matters only for an exit, where zero or less means that it has no text of its own.
    Dialog_YESNO(MenuManager_G& menus, const MenuParams& params)
        : Dialog_G(menus, "YESNO"), Volume(params.Words[0]), Subject(params.Words[1]), IsMission(params.Words[2] == 1),
          Question(params.Words[3])
    {
    }

    /// Whoever runs past a way out in the middle of a job doesn't lose it by a hasty press.
    void Open() override { Selected = !IsMission && MissionManager_G::Get().GetTopMission() ? 1 : 0; }

private:
    void Build() override
    {
        // The level's title is added only under the general question. An exit with its own text
        // shows that text alone.
        AddInstructions(Expand(IsMission ? Subject : Question > 0 ? Question : TextId::AskToGoToLevel));
        if (!IsMission && Question <= 0)
            AddText(GetLevelTitle(ScriptMgr().GetLevel(Subject)), Colors::Gold);
        // Yes has to be button 0 and No button 1, as Open selects by these numbers.
        AddButton(TextId::Yes, [this] {
            IsMission ? LaunchMission() : ChangeLevel();
            Menus.Finish();
        });
        AddBackButton(TextId::No, [this] { Menus.Finish(); });
    }

    void LaunchMission() const
    {
        // Nothing is launched here, only a line left for when the menu exits. If no volume has
        // this reference, no line is written, and Yes merely closes the dialog.
        if (MissionVolumeAgent_G::FindByReference(Volume))
            ScriptMgr().LevelAgent->MenuExitLines[0] = Lines::LaunchMission(Volume);
    }

    void ChangeLevel() const
    {
        // The handle travels as an int and is turned back here. The cast gives null when the
        // object is gone or is no exit.
        const auto* const exit  = dynamic_cast<ChangeLevelVolumeAgent_G*>(Handle_K(static_cast<uint32_t>(Volume)).GetObject());
        const auto* const level = ScriptMgr().GetLevel(Subject);
        // Both are needed before anything is touched, so that a missing one leaves the level as it
        // was; the caller still ends the menu.
        if (!exit || !level)
            return;
        exit->PrepareLevelChange();
        ScriptMgr().LevelAgent->MenuExitLines[0] = Lines::PlayLevel(level->Code);
        // Zero time makes it dark at once, so the old level isn't seen between the menu and the
        // change.
        Fade::Out(0);
    }

    int  Volume;   ///< an exit's handle, or a mission volume's reference
    int  Subject;  ///< the level's index, or the question's text
    bool IsMission;
    int  Question;  ///< an exit's own text, if any
};

class Dialog_TUTORIAL : public Dialog_G {
public:
    // The pages are gathered once, at the start. The next index is the number of pages found so
    // far, and the first refusal ends the loop: for two pages it asks for 0, 1 and 2, and the last
    // fails.
    Dialog_TUTORIAL(MenuManager_G& menus, const MissionRecord* record) : Dialog_G(menus, "TUTORIAL"), Record(record)
    {
        Width = DialogLook::ReadingWidth;

        const MissionTemplate_G* const mission = record ? MissionManager_G::Get().FindMission(record) : nullptr;
        for (Page page; mission && mission->GetTutorial(static_cast<int>(Pages.size()), page.Text, page.Picture);)
            Pages.push_back(page);
    }

    void Open() override
    {
        // A null record, an unknown mission or one without a tutorial all end up here with no
        // pages. Build reads the record and the shown page without a test, so it relies on there
        // being at least one.
        if (Pages.empty())
            Menus.Finish();
    }

private:
    void Build() override
    {
        Title = GetMissionTitle(*Record);
        AddPicture(Pages[Shown].Picture);
        AddInstructions(Expand(Pages[Shown].Text));
        // Of three pages, 0 and 1 get Next and 2 gets Continue. Next only counts up; the following
        // Build shows the page, so Shown never passes the last one.
        if (Shown + 1 < Pages.size())
            AddButton(TextId::Next, [this] { ++Shown; });
        else
            AddButton(TextId::Continue, [this] { Menus.Finish(); });
    }

    /// Who doesn't like what he reads can leave it.
    void OnBack() override { Menus.Open<Dialog_PAUSE>(true); }

    struct Page {
        int    Text    = TextId::None;
        Name_K Picture = 0;
    };
    const MissionRecord* Record;
    std::vector<Page>    Pages;
    size_t               Shown = 0;
};

class Dialog_SAVE : public Dialog_G {
public:
    explicit Dialog_SAVE(MenuManager_G& menus) : Dialog_G(menus, "SAVE") {}

private:
    void Build() override
    {
        // Both answers end alike, but No does so at once, while Yes leaves it to SaveGame to call
        // this when the game is saved.
        const auto finish = [this] { Menus.Finish(); };

        SetTitle(TextId::AskToSave);
        AddButton(TextId::Yes, [=, this] { SaveGame(Menus, finish); });
        AddBackButton(TextId::No, finish);
    }
};

/// Any press closes it.
class Dialog_Passing : public Dialog_G {
public:
    using Dialog_G::Dialog_G;

    void Update(float dt, const MenuPresses& presses) override
    {
        // The base class sees one Back or nothing, never the real press. Time that has run out
        // counts as a press, so both ways of closing are the same. The dialogs derived from this
        // add no buttons and depend on it to be left.
        Dialog_G::Update(dt, { presses.Pressed.IsEmpty() && !IsOver() ? FlagSet<MenuPress>() : MenuPress::Back, {} });
    }

protected:
    virtual bool IsOver() const { return false; }
};

class Dialog_INFOS : public Dialog_Passing {
public:
    explicit Dialog_INFOS(MenuManager_G& menus) : Dialog_Passing(menus, "INFOS") { Width = DialogLook::ReadingWidth; }

private:
    void Build() override
    {
        SetTitle(TextId::Objective);
        // The first that applies wins: a mission with an objective, the search after one, an
        // active briefing, then the next mission's volume if its text isn't negative. Only if all
        // fail does it say that there is none. The rows after the chain are added in any case.
        if (const MissionTemplate_G* const mission = MissionManager_G::Get().FindObjectiveTextMission())
            AddTask(*mission);
        else if (MissionManager_G::Get().IsBackToSearch())
            AddInstructions(Expand(TextId::SearchHere));
        else if (const BriefingInfo* const next = BriefingInfo::FindActive(ScriptMgr().Definitions->Briefings))
            AddObjective(next->TextId, next->SecondName);
        else if (const MissionVolumeAgent_G* const first = FindNextVolume(); first && first->GetSettings().ObjectiveText >= 0)
            AddObjective(first->GetSettings().ObjectiveText, first->GetSettings().ObjectivePicture);
        else
            AddText(GetWords(TextId::NoObjective));
        AddAsides();
        AddHunts();
        AddPlumsAndRaces(*this);
    }

    /// For who has chosen a level that comes later in the story.
    static const MissionVolumeAgent_G* FindNextVolume()
    {
        const InGamePlayer_G* const hud = InGamePlayer_G::OfFirstPlayer();
        // Without a display for the first player there is no guide to ask, and the caller takes
        // null as no next mission.
        return hud ? MissionVolumeAgent_G::FindByMission(hud->GetGuideRecord()) : nullptr;
    }

    void AddTask(const MissionTemplate_G& mission)
    {
        // The volume isn't tested, so FindObjectiveTextMission must only return missions that have
        // one.
        const MissionSettings& settings = mission.GetVolume()->GetSettings();
        // Words that the mission has for the moment replace the text of its settings, but the
        // picture stays the same.
        AddObjective(mission.GetWordsNow().value_or(settings.ObjectiveText), settings.ObjectivePicture);
        if (const std::optional<MissionTally> tally = mission.GetTally(); tally && !MultiGameToBePlayed::GetMatch())  // there they see it
            AddTableRow(GetWords(TextId::SoFar), tally->GetText());
    }

    /// What can be done here besides.
    void AddAsides()
    {
        const MissionManager_G& missions = MissionManager_G::Get();
        for (int i = 0; i < missions.GetMissionCount(); ++i) {
            const MissionTemplate_G& mission = missions.GetMission(i);
            // Missions without a volume or a record can't be asked about and are skipped, as are
            // those not being played now.
            if (!mission.GetVolume() || !mission.GetRecord() || !missions.IsBeingPlayed(*mission.GetRecord()))
                continue;
            // A negative number means no text; zero would count as one.
            if (const int text = mission.GetVolume()->GetSettings().AsideText; text >= 0) {
                // An empty Value marks the last row as plain text, which needs a gap after it.
                // After a table row, or as the first row of all, the text follows directly.
                if (!GetFrames().empty() && GetFrames().back().Value.empty())  // a table stands apart by itself
                    AddText(" ");
                AddInstructions(Expand(text));
            }
        }
    }

    /// What the level still hides; or that it hides nothing any more.
    void AddHunts()
    {
        const InGamePlayer_G* const hud     = InGamePlayer_G::OfFirstPlayer();
        // Two flags, because a level without hunts would otherwise pass for one where all is
        // found. If the display is missing, every volume is skipped, hasHunt stays false, and
        // nothing is claimed.
        bool                        hasHunt = false, isAllFound = true;
        for (const MissionVolumeAgent_G* const volume : MissionVolumeAgent_G::GetAll()) {
            const MissionRecord* const record = volume->GetRecord();
            if (!hud || !record || !volume->IsOffered() || (record->Type != MissionType::Collect && record->Type != MissionType::Colony))
                continue;
            hasHunt = true;
            if (record->IsWon())
                continue;
            isAllFound = false;
            AddTableRow(GetMissionTitle(*record), record->Type == MissionType::Colony ? hud->Colony.Text : hud->Collect.Text);
        }
        // The plums must be complete as well. With two hunts won and plums at 3 of 3 the line
        // appears; at 2 of 3 it doesn't. A level without plums passes, as 0 equals 0.
        if (const MissionTally plums = PagePlums::Count(); hasHunt && isAllFound && plums.Done == plums.Total)
            AddText(GetWords(TextId::AllFoundHere));
    }

    void AddObjective(int text, Name_K picture)
    {
        AddPicture(picture);
        AddInstructions(Expand(text));
    }
};

class Dialog_SPLASH : public Dialog_Passing {
public:
    explicit Dialog_SPLASH(MenuManager_G& menus) : Dialog_Passing(menus, "SPLASH") {}

    void Draw(const Canvas& canvas) const override
    {
        // Black goes first and hides the level wherever the picture doesn't. No panel is drawn.
        canvas.Fill(canvas.GetViewportBox(), Colors::Black);
        canvas.DrawPicture(Menus.GetPicture(HudPicture::Splash), canvas.GetViewportBox());
    }

private:
    static constexpr float Duration = 3;  ///< seconds

    void Build() override {}
    // At an age of 2.9 seconds it stays; from 3 on, the next Update turns this into a Back.
    bool IsOver() const override { return Age >= Duration; }
};

}  // namespace

void AddPlumsAndRaces(Dialog_G& dialog)
{
    constexpr int goldenPlums = 1055;  // a text

    // A level without plums gets no row, rather than one of nothing out of nothing.
    if (const MissionTally plums = PagePlums::Count(); plums.Total > 0)
        dialog.AddTableRow(GetWords(goldenPlums), plums.GetText());
    for (const MissionVolumeAgent_G* const volume : MissionVolumeAgent_G::GetAll()) {
        const MissionRecord* const record = volume->GetRecord();
        const bool                 isRace = record && record->Type == MissionType::TimeCount && record->IsOpen() && volume->IsOffered();
        // Zero stands both for a volume that is no open race on offer and for a race without a
        // time to beat; neither gets a row. The record is read only when isRace has shown that it
        // exists.
        if (const float time = isRace ? GetTimeToBeat(*record) : 0; time > 0)  // won or not, he can run it again
            dialog.AddTableRow(GetMissionTitle(*record), std::string(GetWords(TextId::TimeToBeat)) + " " + FormatBestTime(time));
    }
}

bool OpenGameDialog(MenuManager_G& menus, MenuMode mode, const MenuParams& params)
{
    switch (mode) {
    case MenuMode::Pause: menus.Open<Dialog_PAUSE>(); break;
    case MenuMode::TextBox: menus.Open<Dialog_TEXTBOX>(params.Words[1], params.Words[2]); break;
    case MenuMode::YesNo: menus.Open<Dialog_YESNO>(params); break;
    // The reference may lead to no record; the dialog accepts null and closes again by itself.
    case MenuMode::Tutorial: menus.Open<Dialog_TUTORIAL>(MissionRecord::FromReference(params.Words[0])); break;
    case MenuMode::Save: menus.Open<Dialog_SAVE>(); break;
    case MenuMode::Infos: menus.Open<Dialog_INFOS>(); break;
    case MenuMode::SplashScreen: menus.Open<Dialog_SPLASH>(); break;
    default: return OpenResultDialog(menus, mode, params) || OpenChampionshipDialog(menus, mode);
    }
    return true;
}
