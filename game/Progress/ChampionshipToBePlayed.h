#pragma once

#include "Base/Name_K.h"
#include "Interface/Drawing2D.h"
#include "Progress/MultiPlayerGameToBePlayed.h"

#include <span>

class Dialog_G;
struct ChampionshipDef;
struct MissionResult;
struct PurchaseEntry;

/// Games of the shop that the players play in turns. The lowest sum of times wins.
class ChampionshipToBePlayed : public MultiPlayerGameToBePlayed {
public:
    explicit ChampionshipToBePlayed(Name_K championship) : ChampionshipToBePlayed(2, 1, championship) {}
    ChampionshipToBePlayed(int playerCount, int optionValue, Name_K championship)
        : MultiPlayerGameToBePlayed(playerCount, optionValue), Championship(championship)
    {
    }

    /// The one that is being played; null when none is.
    static ChampionshipToBePlayed* GetCurrent();
    /// Likewise, as long as its turns are played.
    static ChampionshipToBePlayed* GetInTurns();

    void Play() override;
    void SetOptionValue(int gameCount) override;  ///< games beyond that are dropped
    void RemoveLastPlayer() override;
    void AddPlayerName(std::string_view name) override;

    static std::string_view GetTitle(Name_K championship);  ///< "Slide cup"

    const ChampionshipDef* GetChampionship() const;
    void                   AddGame(Name_K game);  ///< there is room for one more than the option value
    void                   RemoveGame(Name_K game);
    void                   ClearGames() { Games.clear(); }
    Name_K                 GetRoundEntry(int round) const { return Games[static_cast<size_t>(round)]; }

    // ---- Turns -----------------------------------------------------------------------------------

    const PurchaseEntry* GetCurrentEntry() const;  ///< the game

    int GetPlayerIndex() const { return PlayerIndex; }
    /// Whose turn it is.
    std::string    GetPlayerName() const;
    const Color4f& GetPlayerColor() const;
    bool           IsLastPlayer() const;
    bool           IsLastRound() const;  ///< the last player's turn at the last game
    bool           HasOnlyGame() const { return Games.size() == 1; }
    bool           HasStandings() const;  ///< all have played the same games, and more than one, but not yet all
    void           Advance();
    void           Restart();
    bool           IsRematch() const { return Rematch; }  ///< all have read the rules
    /// After the last round all meet where it was played, the winner's hero in front, and the result is shown there.
    void HonourWinner();

    // ---- Results. Times are seconds, -1 for none. ------------------------------------------------

    /// The current player has won the current game.
    void RecordRoundResult();
    /// The current player has given the current game up.
    void RecordLostRound();
    /// What that counts, the same for all. There the clock of a turn stops, so that nobody does better by giving up, and no game decides
    /// all.
    float GetLostRoundTime() const;
    float RunClock(float time, float dt) const;
    /// The current player has lost a try. Where the clock of his next one begins.
    float       LoseTry();
    bool        IsNewBestTime() const { return NewBestTime; }
    std::string GetWinnerName() const;
    bool        HasWinner() const;  ///< not when the best has only given up
    /// The best of those who have had their turn at the current game: "To beat: Anna 00:30.28", or "Anna gave up (01:00)". The first
    /// player has no rival yet, and reads the record, which may be his own. Empty before there is one. The divider stands before the time,
    /// or what he did.
    std::string DescribeTimeToBeat(char divider = ' ') const;
    std::string GetBestBefore() const;  ///< his name; empty: none has played the current game to its end
    /// Hundredths of a second behind the best of those before him; 0: nobody has been faster.
    int GetLag(float seconds) const;
    /// The players' indices: the fastest first, of equal ones the later, those without a time last.
    static std::vector<int> ComputeRanking(std::span<const float> times);
    /// What giving up counts, into a dialog that offers it. Nothing outside a championship.
    static void AddLostRound(Dialog_G& dialog);
    /// Into a dialog's table of names and times: the totals, or the current game's up to the current player's.
    void FillResultTable(bool totals, Dialog_G& dialog) const;

    struct GamePlayed {
        std::string                                      Title;
        std::vector<std::pair<std::string, std::string>> Turns;   ///< "Anna" and "00:30.28", "Ben" and "gave up (01:00)"
        std::string                                      Winner;  ///< empty: all have given up
    };
    const std::vector<GamePlayed>& GetGamesPlayed() const { return GamesPlayed; }
    bool                           HasAnybodyGivenUp() const;
    bool                           IsGrand() const;         ///< of all games
    std::string                    FormatGamesWon() const;  ///< "4 : 2", in the order of the totals

    std::vector<float> StageTimes, TotalTimes;  ///< one for each name

private:
    /// A turn that was given up counts some time, too.
    struct Turns {
        int  GivenUp   = 0;      ///< of all
        bool GaveUpNow = false;  ///< at the current game
    };

    void                   AddTime(float seconds, bool isGivenUp);
    void                   KeepGamePlayed();  ///< all have had their turn
    void                   LetNextBegin();    ///< who has begun is the last one then: else the others would always know the time to beat
    std::span<const float> GetTimesToBeat() const;
    size_t                 GetPlace(int player) const;    ///< at the keyboard, where he stays
    const MissionResult*   GetRecord() const;             ///< of the current game; null before there is one
    std::string            FormatTurn(int player) const;  ///< at the current game, with what it counts
    std::string            FormatNameAndTurn(int player, char divider = ' ') const;

    Name_K                  Championship;
    std::vector<Name_K>     Games;
    std::vector<Turns>      Played;  ///< one for each name
    std::vector<GamePlayed> GamesPlayed;
    int                     GameIndex   = 0;
    int                     PlayerIndex = 0;
    int                     FirstPlace  = 0;  ///< of who begins the current game, counted on and on
    int                     LostTries   = 0;  ///< of the current turn
    bool                    NewBestTime = false;
    bool                    Rematch     = false;
};
