#pragma once

#include "Base/Name_K.h"
#include "Progress/MultiPlayerGameToBePlayed.h"

class LevelData_G;
struct MultiGameDef;

/// A game that all players play at once, over the levels of its definition.
class MultiGameToBePlayed : public MultiPlayerGameToBePlayed {
public:
    /// The definition's computer players come on top of the count.
    MultiGameToBePlayed(int playerCount, int optionValue, Name_K game, int stage = 0);

    /// The one that is being played; null when none is.
    static MultiGameToBePlayed* GetCurrent();
    /// The one that several are at right now; null in any other game.
    static MultiGameToBePlayed* GetMatch();

    void Play() override;
    void MoveTo(Name_K game);   ///< the same players go on there
    void PlacePlayers() const;  ///< where they have begun
    void AddComputerPlayers() override;
    void RemoveLastPlayer() override;
    void AddPlayerName(std::string_view name) override;

    const MultiGameDef* GetDefinition() const;
    LevelData_G*        GetLevel(int stage) const;  ///< null beyond the last
    int                 GetRoundEntry(int player) const { return Scores[static_cast<size_t>(player)]; }
    void                AddPoint(int player);
    bool                TakePoint(int player);  ///< false when he has none
    int                 CountPoints() const;    ///< of all players
    /// For each player: 0 for the highest score; equal scores share a rank, and no rank is left out.
    std::vector<int> RankScores() const;
    /// The best of the others; -1: he plays alone.
    int FindRival(int player) const;
    int GetLead(int player) const;  ///< over that one; below 0: he is behind. Of who plays alone, the least that can be
    /// The view of each turns to the next find by itself at first, and later only that of who is far behind: the others look out for it.
    bool IsShownFinds(int player) const;
    /// -1: several have the highest score.
    int FindWinner() const;
    /// Nobody else can win any more with so many points to come.
    bool IsDecided(int pointsLeft) const;
    /// The next point would decide it for him.
    bool WinsNext(int player, int pointsLeft) const;
    bool IsMatchPoint(int pointsLeft) const;  ///< for anybody

    static constexpr int FarAhead = 3;  ///< points: who leads by so many may lose two, and his rival sees the prize again

    /// Seconds into a hunt after which finds are dropped only by who is hit by another player: so it comes to its end.
    static constexpr float LongestFight = 180;
    /// It is over: who has won it, if anybody has, has won one more.
    void RecordRound();

    /// True for as many times as a player is to be told something, in all matches. -1: all of them.
    bool IsNewTo(int player, int textId, int times = 1);

    int              Stage;
    std::vector<int> Scores;            ///< one for each name
    int              PrizeWinner = -1;  ///< who has taken the golden find of this round
    int              Rounds      = 0;   ///< that are over, here

private:
    int CountComputerPlayers() const;

    Name_K Game;
};
