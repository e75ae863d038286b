// Setting up a game for several players: together on a split screen, or in turns.

#include "Flow/PaddleChecker_G.h"
#include "Flow/ScriptManager_G.h"
#include "Interface/Words.h"
#include "Menus/Dialog_G.h"
#include "Menus/Dialogs/Dialogs.h"
#include "Menus/MenuManager_G.h"
#include "Progress/ChampionshipToBePlayed.h"
#include "Progress/GameDefinitions.h"
#include "Progress/GameMgr_G.h"
#include "Progress/LevelData_G.h"
#include "Progress/MultiGameToBePlayed.h"

namespace {

// The upper bound follows the pad checker, so a loop up to MostPlayers may hand each index on to
// it.
constexpr int FewestPlayers = 2, MostPlayers = PaddleChecker_G::PlayerCount;

// Common ground of the two set-up dialogs. Their Build functions read Chosen and PlayerCount, the
// callbacks of the rows change them, and Begin turns them into a game. The last game is read
// during construction only and no pointer to it is kept, so Begin may replace it.
class Dialog_SetUp : public Dialog_G {
protected:
    /// With a game that has been played, it begins with the same players.
    Dialog_SetUp(MenuManager_G& menus, std::string name, const MultiPlayerGameToBePlayed* last)
        : Dialog_G(menus, std::move(name)), PlayerCount(last ? static_cast<int>(last->GetNames().size()) : FewestPlayers)
    {
        Width = WideWidth;
    }

    /// The label says what is chosen: a game, or where one is played.
    void AddGameSetting(int label, std::string_view title, size_t count)
    {
        // With one definition there is nothing to choose from, so the title becomes a plain row
        // without a callback.
        if (count < 2)
            return AddTableRow(GetWords(label), title);
        // Chosen is used as an index without a further check, so it has to stay between 0 and
        // count - 1.
        AddSetting(label, title, [this, count](int step) { Chosen = Cycle(Chosen, step, static_cast<int>(count)); });
    }

    void AddNameButtons()
    {
        for (int player = 0; player < PlayerCount; ++player) {
            const std::string label = GetPlayerLabel(player), name = GetPlayerName(player);
            // A name equal to the label means that none was entered, and the button then offers to
            // rename. The player is captured by value, because the loop variable is gone when the
            // button is pressed.
            AddButton(label, [this, player] { AskName(player); }).Value = name == label ? GetWords(TextId::Rename) : name;
        }
    }

    /// The dialog opens on it.
    void AddStartButton(bool isPossible, std::function<void()> onStart)
    {
        AddButton(TextId::Start, std::move(onStart)).Selectable = isPossible;
        // The button just added is the last, so its index is the size less one. At any later age
        // the selection stays where the player has moved it.
        if (Age == 0)
            Selected = static_cast<int>(GetButtons().size()) - 1;
    }

    // Order matters here: the names are complete before the game is handed over, and it is played
    // before the menus close.
    void Begin(std::unique_ptr<MultiPlayerGameToBePlayed> game)
    {
        for (int player = 0; player < PlayerCount; ++player)
            game->AddPlayerName(GetPlayerName(player));
        // The people are entered first, so that a player's number in this dialog is also his place
        // in the game.
        game->AddComputerPlayers();
        // Ownership passes to the script manager. The local pointer is empty afterwards, which is
        // why Play is called through the manager.
        ScriptMgr().GameToBePlayed = std::move(game);
        ScriptMgr().GameToBePlayed->Play();
        Menus.Finish();
    }

    // Indices into its vectors are gained by subtracting their data pointers, so the dialogs need
    // the definitions to stay in place while they are open.
    const GameDefinitions& Definitions = *ScriptMgr().Definitions;
    int                    Chosen      = 0;  ///< among the definitions
    int                    PlayerCount;

private:
    void AskName(int player)
    {
        // All other places count, also those beyond PlayerCount, since the number of players can
        // still be raised afterwards.
        std::vector<std::string> others;
        for (int other = 0; other < MostPlayers; ++other)
            if (other != player)
                others.push_back(GetPlayerName(other));
        OpenNameEntry(Menus, GetPlayerName(player), others, [place = static_cast<size_t>(player)](const std::string& name) {
            GameMgr_G&        game   = *ScriptMgr().GameMgr;
            // The exchange stores the new name and returns the old one. A first name or an
            // unchanged one ends here and keeps the rounds won; going from "Ann" to "Ben" sets
            // them to 0.
            const std::string before = std::exchange(game.PlayerNames[place], name);
            if (before.empty() || before == name)
                return;
            // Somebody else has sat down.
            game.RoundsWon[place] = 0;
            std::erase_if(game.ToldInMatches, [place](const auto& told) { return told.first == static_cast<int>(place); });
        });
    }
};

class Dialog_MULTIGAME : public Dialog_SetUp {
public:
    // The last match only supplies the number of players. Which place is marked comes from
    // LastMatch instead.
    explicit Dialog_MULTIGAME(MenuManager_G& menus, const MultiGameToBePlayed* last = nullptr) : Dialog_SetUp(menus, "MULTIGAME", last)
    {
        // The definition found is an element of MultiGames, so its distance from the start is its
        // index: the third gives 2. If none is found, Chosen stays 0.
        if (const MultiGameDef* const played = ScriptMgr().FindMultiGame(ScriptMgr().GameMgr->LastMatch))
            Chosen = static_cast<int>(played - Definitions.MultiGames.data());
    }

private:
    void Build() override
    {
        // Needs at least one definition; Dialog_MULTI keeps its button unselectable when there is
        // none.
        const MultiGameDef&      game  = Definitions.MultiGames[static_cast<size_t>(Chosen)];
        // The first level stands for the whole game. Without one the pointer is null and the start
        // button cannot be selected.
        const LevelData_G* const level = game.Levels.empty() ? nullptr : game.Levels.front().Get();

        ScriptMgr().GameMgr->LastMatch = game.Id;  // it opens on that one again
        SetTitle(TextId::Together);
        AddText(GetWords(TextId::PlumHunt), Colors::Gold);
        AddGameSetting(TextId::Place, GetLevelTitle(level), Definitions.MultiGames.size());
        AddNameButtons();
        AddStartButton(level != nullptr, [this, id = game.Id] { Start(id); });
        AddBackButton();
    }

    void Start(Name_K id)
    {
        // Every pad is reset, not just those of the players taking part, and before Begin sets the
        // game going.
        for (int player = 0; player < MostPlayers; ++player)
            ScriptMgr().PadChecker->ResetPlayer(player);
        Begin(std::make_unique<MultiGameToBePlayed>(PlayerCount, 0, id));
    }
};

class Dialog_CHAMPIONSHIP : public Dialog_SetUp {
public:
    explicit Dialog_CHAMPIONSHIP(MenuManager_G& menus, const ChampionshipToBePlayed* last = nullptr)
        : Dialog_SetUp(menus, "CHAMPIONSHIP", last)
    {
        const std::vector<ChampionshipDef>& cups   = Definitions.Championships;
        const ChampionshipDef* const        played = ScriptMgr().FindChampionship(ScriptMgr().GameMgr->LastCup);
        // The cup played last comes first, then the first cup with an owned game, else index 0.
        // With 0, 0 and 2 owned games and no last cup, Chosen becomes 2. The iterator is
        // dereferenced only if no cup was played, and then the condition has ruled out the end.
        const auto playable = std::ranges::find_if(cups, [](const ChampionshipDef& cup) { return cup.CountOwnedGames() > 0; });
        if (played || playable != cups.end())
            Chosen = static_cast<int>((played ? played : &*playable) - cups.data());
    }

private:
    const ChampionshipDef& GetCup() const { return Definitions.Championships[static_cast<size_t>(Chosen)]; }

    void Build() override
    {
        const int games = GetCup().CountOwnedGames();

        ScriptMgr().GameMgr->LastCup = GetCup().Id;  // it opens on that one again
        SetTitle(TextId::Championship);
        AddGames(games > 0);
        AddGameSetting(TextId::Game, ChampionshipToBePlayed::GetTitle(GetCup().Id), Definitions.Championships.size());
        // Cycle counts from zero, so the fewest players are taken off before and added again
        // after. If four were the most, it would work on the three values 0 to 2, which stand for
        // 2 to 4 players.
        AddSetting(TextId::Players, std::to_string(PlayerCount), [this](int step) {
            PlayerCount = FewestPlayers + Cycle(PlayerCount - FewestPlayers, step, MostPlayers - FewestPlayers + 1);
        });
        AddNameButtons();
        AddStartButton(games > 0, [this] { Start(); });
        AddBackButton();
    }

    /// Those that can be played, or else the prices of all.
    static std::string ListGames(const ChampionshipDef& cup)
    {
        // Ownership of a single game switches the whole list: owned games by title alone, or, with
        // none owned, every game found as "title: price". Games without a purchase entry are left
        // out.
        const bool  isPlayable = cup.CountOwnedGames() > 0;
        std::string names;
        for (const Name_K game : cup.Games)
            if (const PurchaseEntry* const entry = cup.FindGameEntry(game); entry && (entry->IsOwned() || !isPlayable))
                names +=
                    (names.empty() ? "" : ", ") + GetMissionTitle(*entry->GetRecord()) + (isPlayable ? "" : ": " + entry->FormatPrice());
        return names;
    }

    /// The rows below stay where they are, whichever cup is looked at.
    void AddGames(bool isPlayable)
    {
        // The longest list is sought over all cups, by the length of the finished strings with
        // their prices, and goes to AddText beside the one that is shown.
        std::string longest;
        for (const ChampionshipDef& cup : Definitions.Championships)
            if (const std::string names = ListGames(cup); names.size() > longest.size())
                longest = names;
        AddText(ListGames(GetCup()), Colors::Gold, longest);
        AddText(GetWords(isPlayable ? TextId::LeastTimeWins : TextId::NoGamesOwned));
    }

    void Start()
    {
        const ChampionshipDef& cup = GetCup();

        auto championship = std::make_unique<ChampionshipToBePlayed>(PlayerCount, cup.CountOwnedGames(), cup.Id);
        // Only owned games are entered, in the order of the cup, which matches the count given to
        // the constructor above.
        for (const Name_K game : cup.Games)
            if (cup.IsOwned(game))
                championship->AddGame(game);
        Begin(std::move(championship));
    }
};

class Dialog_MULTI : public Dialog_G {
public:
    /// Who comes back from a cup finds the cups marked.
    explicit Dialog_MULTI(MenuManager_G& menus, bool isForCup = false) : Dialog_G(menus, "MULTI")
    {
        Width    = NarrowWidth;
        // These are positions in the order in which Build adds its buttons, so a button put before
        // them would shift the mark.
        Selected = isForCup ? 1 : 0;
    }

private:
    void Build() override
    {
        const GameDefinitions& definitions = *ScriptMgr().Definitions;

        SetTitle(TextId::Multiplayer);
        // An empty list must not be entered, as the dialog behind this button indexes it at once.
        AddButton(TextId::Together, [this] { Menus.Open<Dialog_MULTIGAME>(); }).Selectable        = !definitions.MultiGames.empty();
        AddButton(TextId::Championship, [this] { Menus.Open<Dialog_CHAMPIONSHIP>(); }).Selectable = !definitions.Championships.empty();
        AddBackButton();
    }
};

}  // namespace

void OpenMultiplayer(MenuManager_G& menus, const IsToBePlayed* last)
{
    // The general dialog is opened first and the one for the last game on top of it, so that going
    // back leads there. A null pointer makes both casts null, and just the general dialog opens.
    const auto* const championship = dynamic_cast<const ChampionshipToBePlayed*>(last);
    menus.Open<Dialog_MULTI>(championship != nullptr);
    if (championship)
        menus.Open<Dialog_CHAMPIONSHIP>(championship);
    else if (const auto* const match = dynamic_cast<const MultiGameToBePlayed*>(last))
        menus.Open<Dialog_MULTIGAME>(match);
}
