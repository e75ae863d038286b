/*
 * Runs a match between several players and keeps its score. Names and Scores grow and shrink
 * together, so one index means the same player in both. Play looks up the level by Game and Stage
 * and queues the lines that start it. Ranks, winner, lead and match point are worked out from
 * Scores on each call, so nothing has to be refreshed after a point. Rounds won and what players
 * have been told are kept in GameMgr, outside this object.
 */
#include "Progress/MultiGameToBePlayed.h"

#include "Creatures/Player_G.h"
#include "Flow/LevelAgent_G.h"
#include "Flow/Lines.h"
#include "Flow/PaddleChecker_G.h"
#include "Flow/ScriptManager_G.h"
#include "Interface/Fade.h"
#include "Kernel/Language_K.h"
#include "Missions/MissionManager_G.h"
#include "Movement/CreaturesMove_G.h"
#include "Progress/GameDefinitions.h"
#include "Progress/GameMgr_G.h"
#include "Progress/LevelAdvancement_G.h"
#include "Progress/LevelData_G.h"
#include "Vocabulary/Texts.h"

#include <numeric>
#include <set>

MultiGameToBePlayed::MultiGameToBePlayed(int playerCount, int optionValue, Name_K game, int stage)
    : MultiPlayerGameToBePlayed(playerCount, optionValue), Stage(stage), Game(game)
{
    // From here on PlayerCount includes the computer players, so the number of people is
    // PlayerCount minus CountComputerPlayers. The count is looked up by Game, which has to be set
    // before it.
    PlayerCount += CountComputerPlayers();
}

MultiGameToBePlayed* MultiGameToBePlayed::GetCurrent()
{
    // Null both when there is no game and when the game is of another kind.
    return dynamic_cast<MultiGameToBePlayed*>(ScriptMgr().GameToBePlayed.get());
}

MultiGameToBePlayed* MultiGameToBePlayed::GetMatch()
{
    return ScriptMgr().GetNbPlayers() > 1 ? GetCurrent() : nullptr;
}

const MultiGameDef* MultiGameToBePlayed::GetDefinition() const
{
    return ScriptMgr().FindMultiGame(Game);
}

int MultiGameToBePlayed::CountComputerPlayers() const
{
    const MultiGameDef* const definition = GetDefinition();
    // A number in the definition beyond the places there are is cut down; without a definition
    // there are no computer players.
    return definition ? std::clamp(definition->ComputerPlayers, 0, PaddleChecker_G::PlayerCount) : 0;
}

LevelData_G* MultiGameToBePlayed::GetLevel(int stage) const
{
    const MultiGameDef* const definition = GetDefinition();
    const bool                isThere    = definition && stage >= 0 && stage < std::ssize(definition->Levels);
    return isThere ? definition->Levels[static_cast<size_t>(stage)].Get() : nullptr;
}

void MultiGameToBePlayed::AddPlayerName(std::string_view name)
{
    MultiPlayerGameToBePlayed::AddPlayerName(name);
    // One score for each name: the ranking and the point methods take the size of Scores as the
    // number of players.
    Scores.push_back(0);
}

void MultiGameToBePlayed::RemoveLastPlayer()
{
    MultiPlayerGameToBePlayed::RemoveLastPlayer();
    Scores.resize(Names.size());
}

void MultiGameToBePlayed::AddComputerPlayers()
{
    // Computer players take the last places. With a PlayerCount of 4 and two of them, the loop
    // runs over places 2 and 3, so the people's names have to be added before.
    for (int place = PlayerCount - CountComputerPlayers(); place < PlayerCount; ++place)
        AddPlayerName(Language_K::GetText(place == 2 ? TextId::ThirdPlayer : place == 3 ? TextId::FourthPlayer : TextId::None));
}

void MultiGameToBePlayed::Play()
{
    ScriptManager_G&         scripts = ScriptMgr();
    const LevelData_G* const level   = GetLevel(Stage);
    // A stage beyond the last level ends here, before anything is queued or changed.
    if (!level)
        return;

    const std::vector<std::string> two(Heroes.begin(), Heroes.end()), four = { "P_PAKO", "P_BORIN", "P_AIBROM", "P_AIVESK" };
    scripts.LevelAgent->MenuExitLines[0] = Lines::PlayLevelMulti(level->Code, CountComputerPlayers() == 2 ? four : two);
    // The level begins with one view for all.
    scripts.LevelAgent->QueueAtLevelStart(Lines::SwitchGameToMulti(level->Code, static_cast<size_t>(PlayerCount - CountComputerPlayers())));
    Fade::Out(Fade::MenuTime);
    // SetOpen below chooses the story or the replay half by the play mode, so the mode has to
    // change first.
    scripts.MissionMgr->SetPlayMode(PlayMode::Extra);
    scripts.LevelAgent->PlacePlayer = false;
    for (MissionRecord& mission : level->GetAdvancement().Missions)
        if (mission.Type != MissionType::Check)
            mission.SetOpen(true);
}

void MultiGameToBePlayed::MoveTo(Name_K game)
{
    // Game and Stage have to be set before Play, which finds the level by them.
    ScriptMgr().GameMgr->LastMatch = Game = game;
    Stage = Rounds = 0;
    Play();
}

void MultiGameToBePlayed::PlacePlayers() const
{
    for (int player = 0; player < ScriptMgr().GetNbPlayers(); ++player) {
        Player_G* const hero = ScriptMgr().GetPlayer(player);
        // A player without a hero or a mover is passed over; the others are still placed.
        if (!hero || !hero->GetCreatureMover())
            continue;
        hero->GetCreatureMover()->Reset();  // he slides, rides and carries no further
        hero->GetGame()->PlacePlayer(player, player + 1, -1);
        hero->ResetCamera();
    }
}

void MultiGameToBePlayed::AddPoint(int player)
{
    // An index outside Scores, such as -1, is ignored.
    if (player >= 0 && player < std::ssize(Scores))
        ++Scores[static_cast<size_t>(player)];
}

bool MultiGameToBePlayed::TakePoint(int player)
{
    // The range is tested before the score is read, and a score of 0 stays 0.
    const bool hasAny = player >= 0 && player < std::ssize(Scores) && Scores[static_cast<size_t>(player)] > 0;
    if (hasAny)
        --Scores[static_cast<size_t>(player)];
    return hasAny;
}

int MultiGameToBePlayed::CountPoints() const
{
    return std::accumulate(Scores.begin(), Scores.end(), 0);
}

std::vector<int> MultiGameToBePlayed::RankScores() const
{
    // A sorted set without duplicates: the distance from its start is the number of different
    // scores that are higher. Scores 5, 3, 5, 1 give the set 5, 3, 1 and the ranks 0, 1, 0, 2.
    const std::set<int, std::greater<>> different(Scores.begin(), Scores.end());

    std::vector<int> ranks;
    for (const int score : Scores)
        ranks.push_back(static_cast<int>(std::distance(different.begin(), different.find(score))));
    return ranks;
}

int MultiGameToBePlayed::FindRival(int player) const
{
    int rival = -1;
    // Of several others with the same score, the first is taken, since a later one must have more.
    for (int other = 0; other < std::ssize(Scores); ++other)
        if (other != player && (rival < 0 || Scores[static_cast<size_t>(other)] > Scores[static_cast<size_t>(rival)]))
            rival = other;
    return rival;
}

int MultiGameToBePlayed::FindWinner() const
{
    const std::vector<int> ranks = RankScores();
    // Exactly one player may have rank 0. At 0 to 0 both have it, so there is no winner.
    return std::ranges::count(ranks, 0) == 1 ? static_cast<int>(std::ranges::find(ranks, 0) - ranks.begin()) : -1;
}

void MultiGameToBePlayed::RecordRound()
{
    // A drawn round counts as over too, but adds to nobody's rounds won.
    ++Rounds;
    if (const int winner = FindWinner(); winner >= 0)
        ++ScriptMgr().GameMgr->RoundsWon[static_cast<size_t>(winner)];
}

bool MultiGameToBePlayed::IsDecided(int pointsLeft) const
{
    const int winner = FindWinner();
    // The lead must be greater than the points left: with a lead of 3 and 3 to come, the rival can
    // still draw level.
    return winner >= 0 && GetLead(winner) > pointsLeft;
}

bool MultiGameToBePlayed::WinsNext(int player, int pointsLeft) const
{
    // Looks one point ahead: the lead grows by one and one point fewer is left. With 3 to come, a
    // lead of 2 gives 3 > 2, so the next point decides; a lead of 1 gives 2 > 2, which doesn't.
    return pointsLeft > 0 && !IsDecided(pointsLeft) && GetLead(player) + 1 > pointsLeft - 1;
}

bool MultiGameToBePlayed::IsMatchPoint(int pointsLeft) const
{
    for (int player = 0; player < std::ssize(Scores); ++player)
        if (WinsNext(player, pointsLeft))
            return true;
    return false;
}

int MultiGameToBePlayed::GetLead(int player) const
{
    const int rival = FindRival(player);
    // The least int fails every test for a decided match, and WinsNext can add 1 to it without
    // overflow.
    return rival >= 0 ? GetRoundEntry(player) - GetRoundEntry(rival) : std::numeric_limits<int>::min();
}

bool MultiGameToBePlayed::IsShownFinds(int player) const
{
    constexpr int atFirst = 4;  // points of all players

    // At 3 to 1 four points have been made and the second player is 2 behind, so he isn't shown
    // finds. At 4 to 1 he is 3 behind and is shown them again.
    return CountPoints() < atFirst || GetLead(player) <= -FarAhead;
}

bool MultiGameToBePlayed::IsNewTo(int player, int textId, int times)
{
    std::vector<std::pair<int, int>>& told  = ScriptMgr().GameMgr->ToldInMatches;
    // The list holds one pair for each time something was told, so counting equal pairs gives how
    // often. Asking counts as telling: a true answer adds the pair at once.
    const bool                        isNew = std::ranges::count(told, std::pair(player, textId)) < times;
    if (isNew)
        told.emplace_back(player, textId);
    return isNew;
}
