/*
 * Runs a soup game without a clock for the single turn, on top of PotGame. Play adds up the time
 * spent on answers and fails the game when a limit is used up, while AwaitAnswer keeps the cook
 * pointing about until a button is pressed. PointAround and Grab share Pointed, so that she
 * doesn't point next at the station from which she has just grabbed.
 */
#include "Missions/MiniGames/Mission_CookingSoupYesNo.h"

#include "Base/Random_K.h"
#include "Creatures/Player_G.h"
#include "Interface/InGamePlayer_G.h"
#include "Missions/MissionSurroundings.h"
#include "Missions/MissionVolumeAgent_G.h"
#include "Movement/CreaturesMove_G.h"
#include "Vocabulary/Texts.h"

#include <array>
#include <numeric>

namespace {

constexpr int PointsToWin = 10;

constexpr Anim::Id Pointing = Anim::Present1;

// From a station to its button.
constexpr Vec3f PromptOffsets[] = { { 0, -0.1f, -0.07f }, { 0, -0.1f, -0.02f }, { 0, -0.1f, -0.02f }, { 0, -0.1f, 0.02f } };

}  // namespace

Mission_CookingSoupYesNo::Mission_CookingSoupYesNo() : PotGame(PointsToWin, TextId::None) {}

void Mission_CookingSoupYesNo::Setup(bool restart)
{
    PotGame::Setup(restart);
    Pointed  = -1;
    Limit    = GetVolume() && GetVolume()->HasTimeLimit() ? GetLimit() : 0;
    Answered = Before = 0;
    if (CreaturesMove_G* const cook = GetHeroMover())
        cook->StaticActionAnim = Anim::StaticWait;
}

float Mission_CookingSoupYesNo::GetShownCompletion(const InGamePlayer_G& hud) const
{
    return hud.SoupChoice.Value;
}

void Mission_CookingSoupYesNo::Play(float dt)
{
    // Before moves on while she throws, too; otherwise the first frame of the next question would
    // be charged with the whole throw.
    const float passed = Elapsed - std::exchange(Before, Elapsed);
    if (IsWaitingForButton())
        Answered += K_MaxFloat(passed, 0);
    if (HasLimit() && !IsOver())
        ShowTimeOf(Limit, Answered);
    PotGame::Play(dt);
    // Asked after PotGame::Play, so that a soup completed in the frame in which the time runs out
    // still counts.
    if (!HasLimit() || Answered < Limit || IsComplete() || IsOver())
        return;
    ShowTextBox(0, TextId::SoupStopped);
    OnFailure(true);
}

void Mission_CookingSoupYesNo::DrawTurn()
{
    std::array<int, MaxStations> dealt;
    std::iota(dealt.begin(), dealt.end(), 0);
    // Each station, from the last down, swaps with itself or one before it, so that each
    // ingredient is still dealt exactly once.
    for (int station = GetStationCount() - 1; IsPranked() && station > 0; --station)
        std::swap(dealt[station], dealt[K_RandRange(0, station)]);
    for (int station = 0; station < GetStationCount(); ++station) {
        SetOut(station, dealt[station]);
        AddPrompt(station, PromptOffsets[station]);
    }
}

void Mission_CookingSoupYesNo::BeginTurn()
{
    if (IsPranked())
        TellOfPrank(TextId::MixedUp);
}

/// Four times in ten at what is wanted, and never at the same twice.
void Mission_CookingSoupYesNo::PointAround()
{
    // 6 to 9 take Target; the other six draws can hit it as well, so it comes up in 0.4 + 0.6 / 4
    // = 55 of 100 first draws. If she pointed there last, the loop picks another.
    int station = K_RandRange(0, 9) > 5 ? Target : K_RandRange(0, MaxStations - 1);
    while (station == Pointed)
        station = K_RandRange(0, MaxStations - 1);
    Pointed = station;
    LetCook(Pointing);
}

void Mission_CookingSoupYesNo::AwaitAnswer(float dt)
{
    if (GetHeroMover()->GetState() == State::StaticWait)
        PointAround();
    if (IsWrongPressed())
        LosePoint();
    else if (IsRightPressed())
        TakeWanted();
}

void Mission_CookingSoupYesNo::Grab()
{
    Pointed = Target;
    LetCook(AnimAfter(Anim::Accept0, Target));
}
