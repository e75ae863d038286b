#include "Missions/MiniGames/Mission_CookingSoup.h"

#include "Base/Random_K.h"
#include "Creatures/Player_G.h"
#include "Flow/Defines.h"
#include "Interface/InGamePlayer_G.h"
#include "Missions/MissionVolumeAgent_G.h"
#include "Vocabulary/Sounds.h"
#include "Vocabulary/Texts.h"

namespace {

constexpr int   PointsToWin = 12, TurnLimit = 15;
constexpr int   MaxIngredients = 10, MaxLinks = 12;
constexpr float TimeToDecide = 2, GaugeSpan = 20;  // seconds

// From a station to its button.
constexpr Vec3f PromptOffsets[] = { { -0.03f, 0.1f, -0.1f }, { -0.1f, 0.05f, -0.1f }, { -0.1f, 0.08f, -0.1f }, { -0.1f, 0.08f, -0.1f } };
constexpr Vec3f HeistPromptOffsets[] = { { 0, 0.23f, 0.05f }, { 0, 0.2f, 0 }, { 0, 0.2f, 0 }, { 0, 0.2f, 0 } };

}  // namespace

Mission_CookingSoup::Mission_CookingSoup() : PotGame(PointsToWin, TextId::SoupStopped) {}

int Mission_CookingSoup::GetMostIngredients() const
{
    const std::optional<DefineLine> count = GetAgentDefine(GetVolumeNode(), "NB_COMPONENT");
    return count ? std::min({ count->Int(), MaxIngredients, GetVolume()->CountIcons() }) : 0;
}

PotGame::PageIcons Mission_CookingSoup::GetPageIcons() const
{
    const int first = static_cast<int>(Ingredients.size());
    return { .GaugeTop = first, .FirstSegment = first + 1, .Frame = first + 7 };
}

void Mission_CookingSoup::Setup(bool restart)
{
    PotGame::Setup(restart);
    Turns    = 0;
    IsCooked = IsClosing = false;
    ShowCompletion();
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
    Animals.resize(MaxStations);
}

void Mission_CookingSoup::Play(float dt)
{
    if (Stations.empty())
        return;
    if (!IsPartOfAnother())
        ShowTimeOf(GaugeSpan);
    if (IsBetweenTurns())
        return ShuffleTurn(dt);

    if (HasGrabberTouched() && !Flying)
        Throw();
    if (FollowStop())
        return;
    if (IsCooked)
        return Close();

    if (!Flying)
        AwaitAnswer(dt);
    else if (Fly(dt))
        ShowCompletion();
    if (IsGaugeFull())
        Celebrate();
}

// ---- Between turns ---------------------------------------------------------------------------------------------------

void Mission_CookingSoup::ShuffleTurn(float dt)
{
    TurnDelay -= dt;
    DecisionTime = TimeToDecide;
    if (IsGaugeFull())
        Celebrate();
    if (IsComplete())
        return;
    if (Turns == TurnLimit && !IsPartOfAnother())
        return OnFailure(true);

    DrawTurn();
    if (TurnDelay <= 0) {
        ++Turns;
        PlayMissionSound(Sound::GameTurn);
    }
}

void Mission_CookingSoup::DrawTurn()
{
    HideIngredients();
    Prompts.clear();
    for (int station = 0; station < GetStationCount(); ++station) {
        int ingredient = 0;
        do
            ingredient = K_RandRange(0, static_cast<int>(Ingredients.size()) - 1);
        while (std::ranges::count(Stations.begin(), Stations.begin() + station, ingredient, &Station::Ingredient) > 0);

        SetOut(station, ingredient);
        AddPrompt(station, (InHeist ? HeistPromptOffsets : PromptOffsets)[station]);
    }
    KeepSounding(Sound::GameLoop);
    ChooseTarget();
}

// ---- A turn ----------------------------------------------------------------------------------------------------------

bool Mission_CookingSoup::HasGrabberTouched() const
{
    return Grabbing && (TivelleMode ? HasAnimalTouched(Animals[Target]) : HasCookTouched());
}

void Mission_CookingSoup::AwaitAnswer(float dt)
{
    if (IsComplete() || Grabbing)
        return;

    DecisionTime -= dt;
    if (IsWrongPressed() || DecisionTime < 0) {
        LosePoint();
        BeginTurnDelay();
        ShowCompletion();
    } else if (IsRightPressed()) {
        TivelleMode ? LetAnimal(Animals[Target], Anim::Accept0) : LetCook(AnimAfter(Anim::StaticAction0, Target));
        Grabbing = true;
    }
}

void Mission_CookingSoup::ShowCompletion() const
{
    if (InGamePlayer_G* const hud = InGamePlayer_G::OfFirstPlayer())
        hud->MiniGameGauge.SecondValue = GetCompletion();
}

// ---- The end ---------------------------------------------------------------------------------------------------------

bool Mission_CookingSoup::IsGaugeFull() const
{
    const InGamePlayer_G* const hud = InGamePlayer_G::OfFirstPlayer();
    return IsComplete() && (!hud || hud->Soup.Value >= Full);
}

void Mission_CookingSoup::Celebrate()
{
    SetTimersFrozen(true);
    if (IsCooked)
        HideThrownIngredient();
    else if (MissionNode && PlayMissionSound(Sound::GameWon))
        IsCooked = true;
    else
        Win();
}

void Mission_CookingSoup::Close()
{
    if (IsMissionSoundPlaying(Sound::GameWon))
        return;
    if (!std::exchange(IsClosing, true)) {
        LetCook(Anim::CookWon);
        ShowTextBox(0, TextId::SoupDone);
    } else if (!IsCookAt(Anim::CookWon)) {
        Win();
    }
}

void Mission_CookingSoup::Win()
{
    GiveTimeToParents(GetBonusTime());
    OnSuccess();
}
