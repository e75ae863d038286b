/*
 * Runs a soup game of timed turns on top of PotGame. DrawTurn sets out a different ingredient at
 * each station, BeginTurn counts the turn and winds up its clock, and AwaitAnswer lets that run
 * down until a button is pressed or the time is spent. TimeToDecide holds the turn's full length
 * and DecisionTime what is left of it; the gauges and the prank are worked out from these two. In
 * TIVELLE_MODE linked animals grab in place of the cook.
 */
#include "Missions/MiniGames/Mission_CookingSoup.h"

#include "Base/Random_K.h"
#include "Creatures/Player_G.h"
#include "Flow/Defines.h"
#include "Flow/ScriptManager_G.h"
#include "Interface/GlobalInGameDatas_G.h"
#include "Interface/InGamePlayer_G.h"
#include "Missions/MissionSurroundings.h"
#include "Missions/MissionVolumeAgent_G.h"
#include "Vocabulary/Sounds.h"
#include "Vocabulary/Texts.h"

namespace {

constexpr int   PointsToWin = 12, TurnLimit = 15;
constexpr int   MaxIngredients = 10, MaxLinks = 12;
constexpr float UsualTurn = 2;     // seconds
constexpr int   TooSlow   = 3645;  // a text

// Seconds of a turn with a prank.
constexpr float InSight = 0.9f, ToRemember = 0.8f;

// From a station to its button.
constexpr Vec3f PromptOffsets[] = { { -0.03f, 0.1f, -0.1f }, { -0.1f, 0.05f, -0.1f }, { -0.1f, 0.08f, -0.1f }, { -0.1f, 0.08f, -0.1f } };
constexpr Vec3f HeistPromptOffsets[] = { { 0, 0.23f, 0.05f }, { 0, 0.2f, 0 }, { 0, 0.2f, 0 }, { 0, 0.2f, 0 } };

}  // namespace

Mission_CookingSoup::Mission_CookingSoup() : PotGame(PointsToWin, TextId::SoupStopped) {}

int Mission_CookingSoup::GetMostIngredients() const
{
    // Without an NB_COMPONENT there are none; otherwise the smallest of three bounds counts: a
    // define of 12 with 9 icons gives 9.
    const std::optional<DefineLine> count = GetAgentDefine(GetVolumeNode(), "NB_COMPONENT");
    return count ? std::min({ count->Int(), MaxIngredients, GetVolume()->CountIcons() }) : 0;
}

PotGame::PageIcons Mission_CookingSoup::GetPageIcons() const
{
    // The other icons follow right after the ingredients: with 8 of these the top is 8, the
    // segments 9 to 14, the frame 15 and the halo 16.
    const int first = static_cast<int>(Ingredients.size());
    return { .GaugeTop = first, .FirstSegment = first + 1, .Frame = first + 7, .Halo = first + 8 };
}

void Mission_CookingSoup::Setup(bool restart)
{
    PotGame::Setup(restart);
    Turns        = 0;
    Pace         = ReadTurnTime(UsualTurn);
    TimeToDecide = Pace.First;
    if (InGamePlayer_G* const hud = InGamePlayer_G::OfFirstPlayer())
        hud->Soup.Value = 0;

    TivelleMode = HasDefine("TIVELLE_MODE");
    Animals.clear();
    if (!TivelleMode)
        return;
    Animals = FindLinksOf("DEF_ANIMALS", MaxStations);
    for (const Nodes& helpers : { FindLinksOf("DEF_TIVELLE", MaxLinks), Animals }) {
        for (const HandleTo<Node_K> helper : helpers)
            LetAnimal(helper, Anim::Wait);
    }
    // Filled up after the loop above, so that Animals[station] stays in range when fewer are
    // linked than there are stations.
    Animals.resize(MaxStations);
}

float Mission_CookingSoup::GetShownCompletion(const InGamePlayer_G& hud) const
{
    return hud.Soup.Value;
}

float Mission_CookingSoup::GetTimeToDecide() const
{
    return IsWaitingForButton() && !IsComplete() ? K_Clamp(DecisionTime / TimeToDecide, 0, 1) : 0;
}

/// The one that runs is used up as he dawdles.
float Mission_CookingSoup::GetUsedTurns() const
{
    // In the third turn, with 1.5 of 2 seconds left, this is 3 - 0.75 = 2.25. The clamp keeps a
    // clock below zero from using up more than its turn.
    return Turns > 0 ? static_cast<float>(Turns) - K_Clamp(DecisionTime / TimeToDecide, 0, 1) : 0;
}

void Mission_CookingSoup::Play(float dt)
{
    if (InGamePlayer_G* const hud = InGamePlayer_G::OfFirstPlayer(); hud && !IsPartOfAnother()) {
        hud->MiniGameGauge.Value       = GetUsedTurns() / TurnLimit;
        hud->MiniGameGauge.SecondValue = GetCompletion();
    }
    // Asked before PotGame::Play and again after it, so that the animals join in just once, in the
    // frame in which her cheering begins.
    const bool wasCheering = IsCookCheering();
    PotGame::Play(dt);
    if (wasCheering || !IsCookCheering() || Animals.empty())
        return;
    HideIngredients();  // their paws are free
    for (const HandleTo<Node_K> animal : Animals)
        LetAnimal(animal, Anim::Accept0);  // all of them, with her
}

void Mission_CookingSoup::DrawTurn()
{
    HideIngredients();
    for (const HandleTo<Node_K> animal : Animals)
        if (IsAnimalAt(animal, Anim::Accept0))  // what it holds out next comes sooner than its paws are down again
            LetAnimal(animal, Anim::Wait);
    for (int station = 0; station < GetStationCount(); ++station) {
        int ingredient = 0;
        // Draws again while an earlier station has the same one, which ends only if there are at
        // least as many ingredients as stations.
        do
            ingredient = K_RandRange(0, static_cast<int>(Ingredients.size()) - 1);
        while (std::ranges::count(Stations.begin(), Stations.begin() + station, ingredient, &Station::Ingredient) > 0);

        SetOut(station, ingredient);
        AddPrompt(station, (InHeist ? HeistPromptOffsets : PromptOffsets)[station]);
    }
}

void Mission_CookingSoup::BeginTurn()
{
    ++Turns;
    // With the prank a turn of 2 seconds lasts 2.8: the ingredients are in sight for 0.9, and 1.9
    // remain to answer from memory.
    DecisionTime = TimeToDecide = Pace.At(GetCompletion()) + (IsPranked() ? ToRemember : 0);
}

bool Mission_CookingSoup::IsLastTurnOver() const
{
    return Turns == TurnLimit && !IsPartOfAnother();
}

void Mission_CookingSoup::AwaitAnswer(float dt)
{
    if (!IsBeingExplained())
        DecisionTime -= dt;
    // Spent time is a wrong answer, and a wrong button outdoes a right one pressed in the same
    // frame.
    const bool isWrong = IsWrongPressed() || DecisionTime < 0, isRight = !isWrong && IsRightPressed();
    if (isWrong || isRight)
        ShowSetOut();
    else if (IsPranked() && TimeToDecide - DecisionTime > InSight)
        HideFruit();
    if (isWrong) {
        if (LosePoint() && DecisionTime < 0)
            ScriptMgr().Hud->ShowNotice(TooSlow, 0);
        BeginTurnDelay();
    } else if (isRight) {
        TakeWanted();
    }
}

/// Behind their backs: he must remember who has what.
void Mission_CookingSoup::HideFruit()
{
    HideIngredients();
    TellOfPrank(TextId::HiddenFruit);
}

void Mission_CookingSoup::Grab()
{
    if (!TivelleMode)
        return LetCook(AnimAfter(Anim::StaticAction0, Target));
    for (int station = 0; station < GetStationCount(); ++station)
        if (station == Target || IsThrownByAll())
            LetAnimal(Animals[station], Anim::Accept0);
}

HandleTo<Node_K> Mission_CookingSoup::GetGrabber() const
{
    return TivelleMode ? Animals[Target] : PotGame::GetGrabber();
}
