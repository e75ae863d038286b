/*
 * Runs a championship in which several players take turns at each of a list of games, and the
 * lowest total time wins. Play starts the turn of PlayerIndex in the game of GameIndex; then
 * either RecordRoundResult or RecordLostRound books his time, and Advance goes on to the next
 * player or game. Names, StageTimes, TotalTimes and Played run in parallel and share one index, so
 * whatever adds, removes or reorders players must treat all four alike. Rankings are computed from
 * the times whenever they are needed, and HonourWinner ends it with the result menu.
 */
#include "Progress/ChampionshipToBePlayed.h"

#include "Flow/LevelAgent_G.h"
#include "Flow/Lines.h"
#include "Flow/ScriptManager_G.h"
#include "Interface/Drawing2D.h"
#include "Interface/Fade.h"
#include "Interface/ScarfColors.h"
#include "Interface/Words.h"
#include "Menus/Dialog_G.h"
#include "Missions/MissionManager_G.h"
#include "Missions/MissionSurroundings.h"
#include "Missions/MissionVolumeAgent_G.h"
#include "Progress/GameDefinitions.h"
#include "Progress/GameMgr_G.h"
#include "Progress/LevelData_G.h"
#include "Progress/MemoryCardManager_C.h"
#include "Progress/MissionRecord.h"
#include "Services/InputPlatForm_K.h"
#include "Vocabulary/MissionRules.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr float NoTime = MissionResult::NoTime;

}  // namespace

// ---- The definition's games in the shop ------------------------------------------------------------

PurchaseEntry* ChampionshipDef::FindGameEntry(Name_K game) const
{
    constexpr std::pair<Name_K, PurchaseKind> kinds[] = { { Cooking, PurchaseKind::Cooking },
                                                          { Dream, PurchaseKind::Dream },
                                                          { Slide, PurchaseKind::Slide } };
    // A championship of one kind looks only among the shop entries of that kind. Combo tries
    // cooking, dream and slide in that order and takes the first entry found.
    for (const auto& [championship, kind] : kinds)
        if (Id == championship || Id == Combo)
            if (PurchaseEntry* const entry = ScriptMgr().GameMgr->Shop.Find(game, kind))
                return entry;
    return nullptr;
}

bool ChampionshipDef::IsOwned(Name_K game) const
{
    const PurchaseEntry* const entry = FindGameEntry(game);
    return entry && entry->IsOwned();
}

int ChampionshipDef::CountOwnedGames() const
{
    return static_cast<int>(std::ranges::count_if(Games, [this](Name_K game) { return IsOwned(game); }));
}

// ---- Setting it up ---------------------------------------------------------------------------------

ChampionshipToBePlayed* ChampionshipToBePlayed::GetCurrent()
{
    return dynamic_cast<ChampionshipToBePlayed*>(ScriptMgr().GameToBePlayed.get());
}

ChampionshipToBePlayed* ChampionshipToBePlayed::GetInTurns()
{
    return MissionManager_G::Get().GetPlayMode() == PlayMode::Championship ? GetCurrent() : nullptr;
}

std::string_view ChampionshipToBePlayed::GetTitle(Name_K championship)
{
    switch (championship) {
    case ChampionshipDef::Cooking: return GetWords(TextId::CookingChampionship);
    case ChampionshipDef::Dream: return GetWords(TextId::DreamChampionship);
    case ChampionshipDef::Slide: return GetWords(TextId::SlideChampionship);
    default: return GetWords(TextId::ComboChampionship);
    }
}

const ChampionshipDef* ChampionshipToBePlayed::GetChampionship() const
{
    return ScriptMgr().FindChampionship(Championship);
}

void ChampionshipToBePlayed::SetOptionValue(int gameCount)
{
    OptionValue = gameCount;
    // This can only shorten the list: of 5 games, a count of 3 keeps the first 3, while a count of
    // 8 keeps all 5. A negative count is raised to 0, as it would become a huge size otherwise.
    Games.resize(std::min(Games.size(), static_cast<size_t>(std::max(gameCount, 0))));
}

void ChampionshipToBePlayed::AddGame(Name_K game)
{
    if (std::ssize(Games) <= OptionValue)
        Games.push_back(game);
}

void ChampionshipToBePlayed::RemoveGame(Name_K game)
{
    if (const auto found = std::ranges::find(Games, game); found != Games.end())
        Games.erase(found);
}

void ChampionshipToBePlayed::AddPlayerName(std::string_view name)
{
    // The three lists below get one entry for each name, so that a player's index fits all of
    // them.
    MultiPlayerGameToBePlayed::AddPlayerName(name);
    StageTimes.push_back(NoTime);
    TotalTimes.push_back(NoTime);
    Played.push_back({});
}

void ChampionshipToBePlayed::RemoveLastPlayer()
{
    // The base class goes first, since the other lists are then cut to the length that Names has
    // left.
    MultiPlayerGameToBePlayed::RemoveLastPlayer();
    StageTimes.resize(Names.size());
    TotalTimes.resize(Names.size());
    Played.resize(Names.size());
}

// ---- Turns -----------------------------------------------------------------------------------------

const PurchaseEntry* ChampionshipToBePlayed::GetCurrentEntry() const
{
    const ChampionshipDef* const definition = GetChampionship();
    // Null without a definition, with GameIndex past the last game, or if the shop has no such
    // entry. Callers that use the entry unchecked, such as KeepGamePlayed, need a valid current
    // game.
    return definition && GameIndex < std::ssize(Games) ? definition->FindGameEntry(GetRoundEntry(GameIndex)) : nullptr;
}

void ChampionshipToBePlayed::Play()
{
    if (const PurchaseEntry* const entry = GetCurrentEntry()) {
        // The place stays with a player while his index changes from game to game, so he keeps his
        // hero and his input turn.
        const size_t      place = GetPlace(PlayerIndex);
        const char* const hero  = Heroes[place % Heroes.size()];
        if (!MissionManager_G::Get().BeginNextTurn(*entry->GetRecord(), hero))
            PurchaseCatalogue::Launch(*entry, hero);
        MissionManager_G::Get().SetPlayMode(PlayMode::Championship);
        entry->GetRecord()->CurrentTime = 0;
        LostTries                       = 0;
        gData.InputMgr->Turn            = static_cast<int>(place);
    }
}

bool ChampionshipToBePlayed::IsLastPlayer() const
{
    return PlayerIndex == std::ssize(Names) - 1;
}

bool ChampionshipToBePlayed::IsLastRound() const
{
    return GameIndex == std::ssize(Games) - 1 && IsLastPlayer();
}

bool ChampionshipToBePlayed::HasStandings() const
{
    // After the first game the totals would only repeat its times, and after the last round there
    // is nothing left to play for.
    return GameIndex > 0 && IsLastPlayer() && !IsLastRound();
}

void ChampionshipToBePlayed::Advance()
{
    if (!IsLastPlayer()) {
        ++PlayerIndex;
        return;
    }
    // The results have to be kept while GameIndex still points at the game just finished, because
    // its title is looked up through it.
    KeepGamePlayed();
    PlayerIndex = 0;
    GameIndex   = IsLastRound() ? 0 : GameIndex + 1;
    LetNextBegin();
}

// Moves whoever began to the end of the order. FirstPlace goes up along with the rotation, which
// cancels it out in GetPlace: with A, B, C and FirstPlace 0, the order becomes B, C, A with
// FirstPlace 1, and A, now at index 2, still has place (2 + 1) % 3 = 0. There must be at least one
// player.
void ChampionshipToBePlayed::LetNextBegin()
{
    const auto goLast = [](auto& list) { std::ranges::rotate(list, list.begin() + 1); };
    goLast(Names);
    goLast(StageTimes);
    goLast(TotalTimes);
    goLast(Played);
    ++FirstPlace;
}

std::string ChampionshipToBePlayed::GetPlayerName() const
{
    return FormatBestName(Names[static_cast<size_t>(PlayerIndex)]);
}

const Color4f& ChampionshipToBePlayed::GetPlayerColor() const
{
    return ScarfColors[GetPlace(PlayerIndex) % ScarfColors.size()];
}

size_t ChampionshipToBePlayed::GetPlace(int player) const
{
    return static_cast<size_t>(player + FirstPlace) % Names.size();
}

void ChampionshipToBePlayed::Restart()
{
    // A rematch keeps players and games but begins with the next player. The rotation also moves
    // the old times, which are wiped right after.
    LetNextBegin();
    std::ranges::fill(StageTimes, NoTime);
    std::ranges::fill(TotalTimes, NoTime);
    std::ranges::fill(Played, Turns());
    GamesPlayed.clear();
    GameIndex = PlayerIndex = 0;
    Rematch                 = true;
}

void ChampionshipToBePlayed::HonourWinner()
{
    MissionRecord* const game   = GetCurrentEntry()->GetRecord();
    // ComputeRanking gives an index in the present order, which GetPlace turns into the place that
    // decides the hero. The winner's hero comes first in the list, and 1 - winner picks the other
    // one of the two.
    const size_t         winner = GetPlace(ComputeRanking(TotalTimes).front()) % Heroes.size();
    const std::string    heroes[]{ Heroes[winner], Heroes[1 - winner] };
    LevelAgent_G&        levels = *ScriptMgr().LevelAgent.Get();

    // Advance keeps the games before; this one is kept here, with GameIndex still on it.
    KeepGamePlayed();
    game->SetOpen(false);          // or some would begin with the level
    gData.InputMgr->Turn    = -1;  // everybody's keys count again
    levels.MenuExitLines[0] = Lines::PlayLevelMulti(ScriptMgr().FindLevelOfMission(game)->Code, heroes);
    levels.QueueAtLevelStart(Lines::AskMenuSave(game, "MENU_CHAMPRESULT"));
    Fade::Out(Fade::MenuTime);
}

// ---- Results ---------------------------------------------------------------------------------------

/// The total is that of the times as the players have read them.
void ChampionshipToBePlayed::AddTime(float seconds, bool isGivenUp)
{
    constexpr float inTheMiddle = 0.5f;  // of a hundredth: no rounding shows another one

    const auto player  = static_cast<size_t>(PlayerIndex);
    // Adds whole hundredths rather than raw seconds, so the total matches the sum of the times
    // shown: 1234 and 4567 make 5801, stored as 58.015. A negative total counts as 0.
    const int  total   = GetHundredths(std::max(TotalTimes[player], 0.0f)) + GetHundredths(seconds);
    StageTimes[player] = seconds;
    TotalTimes[player] = (static_cast<float>(total) + inTheMiddle) / 100;
    // GivenUp counts over the whole championship, while GaveUpNow tells only of his latest turn.
    Played[player]     = { Played[player].GivenUp + isGivenUp, isGivenUp };
}

void ChampionshipToBePlayed::RecordRoundResult()
{
    const PurchaseEntry* const entry   = GetCurrentEntry();
    MissionRecord* const       mission = entry ? entry->GetRecord() : nullptr;
    if (!mission || PlayerIndex >= std::ssize(Names))
        return;
    AddTime(mission->CurrentTime, false);
    // Another second changes nothing only once the clock stands at its limit. With a limit of
    // 29.99, a time of 12 would become 13, but 29.99 stays 29.99. Such a time counts for the
    // championship but isn't entered among the best times.
    const bool hasStopped = RunClock(mission->CurrentTime, 1) == mission->CurrentTime;  // and isn't the time that he needed
    NewBestTime =
        !hasStopped && mission->InsertBestTime(mission->CurrentTime, FormatBestName(Names[static_cast<size_t>(PlayerIndex)])) == 0;
    ScriptMgr().SaveSlots->SavePartOfGame(SavePart::Results);
}

void ChampionshipToBePlayed::RecordLostRound()
{
    if (PlayerIndex < std::ssize(Names))
        AddTime(GetLostRoundTime(), true);
    NewBestTime = false;
}

/// Half a minute, or more in a long game: few, so that who has given up short ones still catches up.
float ChampionshipToBePlayed::GetLostRoundTime() const
{
    constexpr float halfMinute = 30;

    const PurchaseEntry* const        entry  = GetCurrentEntry();
    const MissionVolumeAgent_G* const volume = entry ? MissionVolumeAgent_G::FindByMission(entry->GetRecord()) : nullptr;
    // A most time of 90 gives 90; one of 20, or no volume at all, gives 30.
    return std::max(volume ? GetDefineNumber(volume->GetNode().Get(), Rule::MostTime, 0) : 0, halfMinute);
}

// The clock stops a hundredth short of the time for a lost round, so playing on to the end always
// beats giving up: with 30 for a lost round, 29.8 and a step of 0.5 give 29.99.
float ChampionshipToBePlayed::RunClock(float time, float dt) const
{
    constexpr float leastGain = 0.01f;  // of who comes to the end
    return std::min(std::max(time, 0.0f) + dt, GetLostRoundTime() - leastGain);
}

// Returns the time to go on from after a failed try. With 30 for a lost round, the first gives 10,
// the second 20 and the third 29.99, as a step of 0 only applies the limit. Play sets the count
// back for each turn.
float ChampionshipToBePlayed::LoseTry()
{
    constexpr float secondsATry = 10;
    return RunClock(static_cast<float>(++LostTries) * secondsATry, 0);
}

void ChampionshipToBePlayed::AddLostRound(Dialog_G& dialog)
{
    if (const ChampionshipToBePlayed* const current = GetInTurns())
        dialog.AddTableRow(GetWords(TextId::LostTurn), FormatTime(current->GetLostRoundTime()));
}

// Player indices, fastest first, with those who have no time at the end. They are listed backwards
// before a stable sort, so of equal times the later player's ranks higher: 20, 15, 20 gives 1, 2,
// 0. No times give an empty ranking, so callers that take its front need a player.
std::vector<int> ChampionshipToBePlayed::ComputeRanking(std::span<const float> times)
{
    std::vector<int> ranking;
    for (int player = static_cast<int>(times.size()) - 1; player >= 0; --player)
        ranking.push_back(player);
    std::ranges::stable_sort(ranking, {}, [times](int player) {
        const float time = times[static_cast<size_t>(player)];
        return std::pair(time == NoTime, time);
    });
    return ranking;
}

std::string ChampionshipToBePlayed::GetWinnerName() const
{
    return FormatBestName(Names.empty() ? std::string() : Names[static_cast<size_t>(ComputeRanking(TotalTimes).front())]);
}

bool ChampionshipToBePlayed::HasWinner() const
{
    // The leader must have finished at least one game. In the third game GameIndex is 2: giving up
    // 2 still lets him win, giving up all 3 doesn't.
    return !Names.empty() && Played[static_cast<size_t>(ComputeRanking(TotalTimes).front())].GivenUp <= GameIndex;
}

bool ChampionshipToBePlayed::HasAnybodyGivenUp() const
{
    return std::ranges::any_of(Played, [](const Turns& turns) { return turns.GivenUp > 0; });
}

std::span<const float> ChampionshipToBePlayed::GetTimesToBeat() const
{
    // Only those before the current player have played this game; the entries from him on may
    // still hold times of the game before.
    return std::span(StageTimes).first(std::min(static_cast<size_t>(PlayerIndex), StageTimes.size()));
}

const MissionResult* ChampionshipToBePlayed::GetRecord() const
{
    const PurchaseEntry* const entry = GetCurrentEntry();
    const MissionRecord* const game  = entry ? entry->GetRecord() : nullptr;
    return game && game->Best[0].Time != NoTime ? &game->Best[0] : nullptr;
}

std::string ChampionshipToBePlayed::DescribeTimeToBeat(char divider) const
{
    const auto describe = [&](int text, const std::string& time) { return std::string(GetWords(text)) + ":" + divider + time; };

    const std::span<const float> played = GetTimesToBeat();
    // The first to play has only the record to beat, and gets an empty text if there is none.
    if (played.empty()) {
        const MissionResult* const record = GetRecord();
        return record ? describe(TextId::Record, FormatBestTime(record->Time)) : std::string();
    }
    const int best = ComputeRanking(played).front();
    return Played[static_cast<size_t>(best)].GaveUpNow ? FormatNameAndTurn(best, divider)
                                                       : describe(TextId::TimeToBeat, FormatNameAndTurn(best));
}

std::string ChampionshipToBePlayed::GetBestBefore() const
{
    const std::span<const float> played = GetTimesToBeat();
    const int                    best   = played.empty() ? -1 : ComputeRanking(played).front();
    return best < 0 || Played[static_cast<size_t>(best)].GaveUpNow ? "" : FormatBestName(Names[static_cast<size_t>(best)]);
}

int ChampionshipToBePlayed::GetLag(float seconds) const
{
    int lag = 0;
    // The greatest lag is the one behind the fastest who finished: at 22.5 against 20 and 25 the
    // differences are 250 and -250 hundredths, so it is 250. Ahead of them all it stays 0.
    for (size_t player = 0; player < GetTimesToBeat().size(); ++player)
        if (!Played[player].GaveUpNow)
            lag = std::max(lag, GetHundredths(seconds) - GetHundredths(StageTimes[player]));
    return lag;
}

std::string ChampionshipToBePlayed::FormatTurn(int player) const
{
    const auto index = static_cast<size_t>(player);
    return Played[index].GaveUpNow ? std::string(GetWords(TextId::GaveUp)) + " (" + FormatTime(StageTimes[index]) + ")"
                                   : FormatBestTime(StageTimes[index]);
}

std::string ChampionshipToBePlayed::FormatNameAndTurn(int player, char divider) const
{
    return FormatBestName(Names[static_cast<size_t>(player)]) + divider + FormatTurn(player);
}

void ChampionshipToBePlayed::KeepGamePlayed()
{
    GamePlayed&            game    = GamesPlayed.emplace_back(GetMissionTitle(*GetCurrentEntry()->GetRecord()));
    const std::vector<int> ranking = ComputeRanking(StageTimes);
    for (const int player : ranking)
        game.Turns.emplace_back(FormatBestName(Names[static_cast<size_t>(player)]), FormatTurn(player));
    // If even the best has given up, the game has no winner and Winner stays as it was created.
    if (!Played[static_cast<size_t>(ranking.front())].GaveUpNow)
        game.Winner = game.Turns.front().first;
}

bool ChampionshipToBePlayed::IsGrand() const
{
    return Championship == ChampionshipDef::Combo;
}

std::string ChampionshipToBePlayed::FormatGamesWon() const
{
    std::string text;
    for (const int player : ComputeRanking(TotalTimes)) {
        const std::string name = FormatBestName(Names[static_cast<size_t>(player)]);
        // Wins are found by name, so it must be formatted just as KeepGamePlayed formats it for
        // Winner. The order is that of the totals, not of the wins: a leader with one win against
        // two reads "1 : 2".
        text += (text.empty() ? "" : " : ") + std::to_string(std::ranges::count(GamesPlayed, name, &GamePlayed::Winner));
    }
    return text;
}

void ChampionshipToBePlayed::FillResultTable(bool totals, Dialog_G& dialog) const
{
    // Without totals the table ends with the current player, whose turn must be booked already;
    // those after him haven't played this game.
    const std::span<const float> times = totals ? std::span(TotalTimes) : std::span(StageTimes).first(static_cast<size_t>(PlayerIndex) + 1);
    for (const int player : ComputeRanking(times))
        dialog.AddTableRow(FormatBestName(Names[static_cast<size_t>(player)]),
                           totals ? FormatBestTime(times[static_cast<size_t>(player)]) : FormatTurn(player));
}
