// Between the turns of a championship.

#include "Flow/LevelAgent_G.h"
#include "Flow/MusicManager_G.h"
#include "Flow/ScriptManager_G.h"
#include "Interface/Words.h"
#include "Menus/DialogLook.h"
#include "Menus/Dialog_G.h"
#include "Menus/Dialogs/Dialogs.h"
#include "Menus/Dialogs/Honours.h"
#include "Menus/MenuManager_G.h"
#include "Missions/MissionManager_G.h"
#include "Progress/ChampionshipToBePlayed.h"
#include "Progress/GameDefinitions.h"
#include "Progress/MissionRecord.h"
#include "Progress/PurchaseCatalogue.h"

namespace {

// Panels shown before a turn of a championship, after it, and when all is over, with the buttons
// that lead on or out. OpenChampionshipDialog picks one by the menu mode, and all of them work on
// the same ChampionshipToBePlayed, which they hold by reference and don't own. After a turn, GoOn
// either advances the championship and plays on, or honours the winner once the last round is
// done. PlayTurn plays whatever turn the championship stands at, so Advance or Restart must come
// before it.
class Dialog_Turn : public Dialog_G {
public:
    Dialog_Turn(MenuManager_G& menus, std::string name, ChampionshipToBePlayed& championship)
        : Dialog_G(menus, std::move(name)), Championship(championship)
    {
        AwaitsRunners = true;
    }

    void Open() override { Menus.AwaitRestOfEach(); }

protected:
    size_t GetPlayer(int turnsLater = 0) const
    {
        // The sum must not be negative, as it is cast to unsigned before the remainder is taken,
        // and there must be a name to divide by. With three names and index 2, two turns later
        // gives 4 % 3 = 1.
        return static_cast<size_t>(Championship.GetPlayerIndex() + turnsLater) % Championship.GetNames().size();
    }
    std::string GetPlayerName(int turnsLater = 0) const { return FormatBestName(Championship.GetNames()[GetPlayer(turnsLater)]); }

    /// Once he has played, the next one reads it, too.
    void AddNewBestTime(int turnsLater)
    {
        // The name is counted from the current player: 0 right after his own turn, -1 when the
        // next one is already current.
        if (Championship.IsNewBestTime())
            AddText(GetPlayerName(turnsLater) + ": " + std::string(GetWords(TextId::NewBestTime)), Colors::Green);
    }

    void PlayTurn()
    {
        Championship.Play();
        Menus.Finish();
    }

    ChampionshipToBePlayed& Championship;
};

class Dialog_STARTCHAMPIONSHIP : public Dialog_Turn {
public:
    Dialog_STARTCHAMPIONSHIP(MenuManager_G& menus, ChampionshipToBePlayed& championship)
        : Dialog_Turn(menus, "STARTCHAMPIONSHIP", championship)
    {
    }

    void Open() override
    {
        Dialog_Turn::Open();
        Menus.HearOnlyWhoseTurnItIs();
    }

private:
    void Build() override
    {
        Title        = std::string(GetWords(TextId::GetReady)) + ", " + Championship.GetPlayerName();
        ColorOfTitle = Championship.GetPlayerColor();
        if (const PurchaseEntry* const game = Championship.GetCurrentEntry())
            AddText(GetMissionTitle(*game->GetRecord()), Colors::Gold);
        AddText(Championship.DescribeTimeToBeat(), Colors::Gold);
        // For the first player, one turn back would be index -1, which GetPlayer can't take; for
        // the third it is 1, the second name.
        if (GetPlayer() > 0)
            AddNewBestTime(-1);
        if (!Championship.IsRematch())
            AddRules();
        AddButton(TextId::Continue, [this] { Menus.Finish(); });
        AddBackButton(TextId::QuitToMenu, [this] { AskToQuit(Menus, [this] { Menus.QuitToFrontEnd(); }); });
    }

    /// With his own keys.
    void AddRules()
    {
        const PurchaseEntry* const     game    = Championship.GetCurrentEntry();
        const MissionTemplate_G* const mission = game ? MissionManager_G::Get().FindMission(game->GetRecord()) : nullptr;
        int                            text    = TextId::None;
        Name_K                         picture = 0;
        // Pages are asked for from 0 up until GetTutorial returns false, and each call fills in
        // the text to show. Without an entry or a mission the panel has no rules.
        for (int page = 0; mission && mission->GetTutorial(page, text, picture); ++page)
            AddInstructions(ScriptMgr().LevelAgent->ExpandText(GetWords(text)));
        Width = DialogLook::ReadingWidth;
    }
};

class Dialog_ENDCHAMPIONSHIP : public Dialog_Turn {
public:
    Dialog_ENDCHAMPIONSHIP(MenuManager_G& menus, ChampionshipToBePlayed& championship)
        : Dialog_Turn(menus, "ENDCHAMPIONSHIP", championship), Heroes(championship.HasWinner() ? 0 : -1)  // he was loaded as the first
    {
    }

    void Open() override
    {
        Menus.AwaitLongRestOfEach();
        if (Championship.HasWinner())
            ScriptMgr().MusicMgr->PlayJingle(Jingle::Success);
        Heroes.Begin();
    }

    void Update(float dt, const MenuPresses& presses) override
    {
        // Goes first, so that AreAlone answers for this frame. The long wait is asked for anew
        // while they are alone, and so runs from when the panel appears.
        Heroes.Update(dt);
        if (Heroes.AreAlone())
            Menus.AwaitLongRestOfEach();  // what the panel tells is read before any key counts
        Dialog_Turn::Update(dt, presses);
    }

    /// Their picture stays bright.
    void Draw(const Canvas& canvas) const override
    {
        if (Heroes.AreAlone())
            Heroes.DrawTitle(canvas, Title);
        else
            DrawPanel(canvas);
    }

private:
    void Build() override
    {
        Title                     = Championship.HasWinner() ? std::string(GetWords(TextId::Winner)) + ": " + Championship.GetWinnerName()
                                                             : std::string(GetWords(TextId::TryAgain)) + "!";  // all have given up
        constexpr size_t mostRows = 13;
        constexpr float  smallestCup = 40;

        const size_t players      = Championship.GetNames().size();
        // One row for each player's total, then for each game its title and a row for each player.
        // Three players and two games make 3 + 2 * 4 = 11 rows, which fit; four players and two
        // games make 14, and the games are not listed.
        const size_t rows         = players + Championship.GetGamesPlayed().size() * (1 + players);
        const bool   isNews       = !Championship.HasOnlyGame() || Championship.HasAnybodyGivenUp();  // the totals don't say it
        const bool   tellsOfGames = isNews && rows <= mostRows;
        // The cup gets the height of the rows that aren't needed, less RowHeight and Gap; with all
        // 13 in use nothing is left for it.
        const float room = tellsOfGames ? static_cast<float>(mostRows - rows) * Canvas::LineHeight - DialogLook::RowHeight - DialogLook::Gap
                                        : DialogLook::PictureSize;
        if (Championship.HasWinner() && room >= smallestCup)
            AddPicture(Championship.IsGrand() ? K_NameCrc("ICON_GRANDCUP") : K_NameCrc("ICON_CUP"),
                       std::min(room, DialogLook::PictureSize));
        if (!tellsOfGames)
            AddText(ChampionshipToBePlayed::GetTitle(Championship.GetChampionship()->Id), Colors::Gold);
        Championship.FillResultTable(true, *this);
        if (tellsOfGames)
            AddGames();
        else if (!Championship.HasOnlyGame())
            AddTableRow(GetWords(TextId::GamesWon), Championship.FormatGamesWon());
        // For an only game the panel after the turn is skipped, so the best time is told here.
        if (Championship.HasOnlyGame())
            AddNewBestTime(0);
        AddButton(TextId::PlayAgain, [this] {
            Championship.Restart();
            PlayTurn();
        });
        // No question is asked, since the result stands. It isn't marked as the way back, either.
        AddButton(TextId::QuitToMenu, [this] { Menus.QuitToFrontEnd(); });
        StandAside();
    }

    void AddGames()
    {
        // This must add just what Build has counted as rows, a title and a line for each player,
        // or the list outgrows its space.
        for (const auto& [title, turns, winner] : Championship.GetGamesPlayed()) {
            AddText(title, Colors::Gold);
            for (const auto& [name, turn] : turns)
                AddTableRow(name, turn);
        }
    }

    Honours Heroes;
};

class Dialog_NEXTPLAYER : public Dialog_Turn {
public:
    Dialog_NEXTPLAYER(MenuManager_G& menus, ChampionshipToBePlayed& championship) : Dialog_Turn(menus, "NEXTPLAYER", championship) {}

    /// While the game stays the same, the next player reads the time to beat when he is to begin, and the winner's card has
    /// the times of an only game: once is enough.
    void Open() override
    {
        Dialog_Turn::Open();
        // With three players, the first two turns go straight on, and the panel shows only after
        // the third, if there are several games.
        if (!Championship.IsLastPlayer() || Championship.HasOnlyGame())
            GoOn();
    }

    void Draw(const Canvas& canvas) const override { DrawPanel(canvas); }  // he stays bright

private:
    void Build() override
    {
        if (const PurchaseEntry* const game = Championship.GetCurrentEntry())
            Title = GetMissionTitle(*game->GetRecord());
        Championship.FillResultTable(false, *this);
        AddNewBestTime(0);
        if (Championship.HasStandings()) {
            AddText(GetWords(TextId::SoFar), Colors::Gold);
            Championship.FillResultTable(true, *this);
        }
        // The panel is seen only after the last player's turn: with three names his index is 2,
        // and (2 + 2) % 3 = 1 is the second name.
        if (!Championship.IsLastRound())
            AddTableRow(GetWords(TextId::NextPlayer), GetPlayerName(2));  // who was the second begins
        AddBackButton(TextId::Continue, [this] { GoOn(); });
        StandAside();  // who has just played is in the middle of the picture
    }

    void GoOn()
    {
        if (Championship.IsLastRound()) {
            Championship.HonourWinner();
            return Menus.Finish();
        }
        Championship.Advance();
        PlayTurn();
    }
};

}  // namespace

// Returns false, with no dialog opened, when there is no championship, nobody in it, or a mode
// that isn't one of its own. The check for names matters to GetPlayer, which divides by their
// number.
bool OpenChampionshipDialog(MenuManager_G& menus, MenuMode mode)
{
    ChampionshipToBePlayed* const championship = ChampionshipToBePlayed::GetCurrent();
    if (!championship || championship->GetNames().empty())
        return false;

    switch (mode) {
    case MenuMode::StartChampionship: menus.Open<Dialog_STARTCHAMPIONSHIP>(*championship); return true;
    case MenuMode::ChampNextPlayer: menus.Open<Dialog_NEXTPLAYER>(*championship); return true;
    case MenuMode::ChampResult: menus.Open<Dialog_ENDCHAMPIONSHIP>(*championship); return true;
    default: return false;
    }
}
