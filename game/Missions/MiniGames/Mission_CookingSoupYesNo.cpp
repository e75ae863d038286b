#include "Missions/MiniGames/Mission_CookingSoupYesNo.h"

#include "Base/Random_K.h"
#include "Interface/InGamePlayer_G.h"
#include "Missions/MissionSurroundings.h"
#include "Movement/CreaturesMove_G.h"
#include "Vocabulary/Texts.h"

namespace {

constexpr int   PointsToWin = 10;
constexpr float GaugeSpan   = 60;  // seconds

constexpr Anim::Id Pointing = Anim::Present1;

// From a station to its button.
constexpr Vec3f PromptOffsets[] = { { 0, -0.1f, -0.07f }, { 0, -0.1f, -0.02f }, { 0, -0.1f, -0.02f }, { 0, -0.1f, 0.02f } };

}  // namespace

Mission_CookingSoupYesNo::Mission_CookingSoupYesNo() : PotGame(PointsToWin, TextId::None) {}

void Mission_CookingSoupYesNo::Setup(bool restart)
{
    PotGame::Setup(restart);
    Pointed = -1;
    if (CreaturesMove_G* const cook = GetHeroMover())
        cook->StaticActionAnim = Anim::StaticWait;
}

void Mission_CookingSoupYesNo::Play(float dt)
{
    if (Stations.empty())
        return;
    ShowTimeOf(GaugeSpan);
    if (IsBetweenTurns())
        return ShuffleTurn(dt);

    if (HasCookTouched() && Grabbing && !Flying)
        Throw();
    if (GetHeroMover()->GetState() == State::StaticWait)
        PointAround();
    if (Flying)
        Fly(dt);
    else
        AwaitAnswer();
}

void Mission_CookingSoupYesNo::ShuffleTurn(float dt)
{
    TurnDelay -= dt;
    if (const InGamePlayer_G* const hud = InGamePlayer_G::OfFirstPlayer(); IsComplete() && (!hud || hud->SoupChoice.Value >= Full))
        OnSuccess();

    KeepSounding(Sound::GameLoop);
    Prompts.clear();
    for (int station = 0; station < GetStationCount(); ++station) {
        SetOut(station, station);
        AddPrompt(station, PromptOffsets[station]);
    }
    ChooseTarget();
    if (TurnDelay <= 0)
        PlayMissionSound(Sound::GameTurn);
}

/// Four times in ten at what is wanted, and never at the same twice.
void Mission_CookingSoupYesNo::PointAround()
{
    int station = K_RandRange(0, 9) > 5 ? Target : K_RandRange(0, MaxStations - 1);
    while (station == Pointed)
        station = K_RandRange(0, MaxStations - 1);
    Pointed = station;
    LetCook(Pointing);
}

void Mission_CookingSoupYesNo::AwaitAnswer()
{
    if (IsRightPressed())
        Pointed = Target;
    if (IsWrongPressed())
        LosePoint();
    else if (IsRightPressed() && !std::exchange(Grabbing, true))
        LetCook(AnimAfter(Anim::Accept0, Target));
}
