/*
 * Runs a round of throwing ingredients into a pot. Setup gathers stations and ingredients from the
 * scene, and Play then leads each turn through draw, answer, grab and flight. While TurnDelay is
 * above zero ShuffleTurn redraws everything in each frame; the draw that stands when it runs out
 * is the turn, and a derived class answers it through TakeWanted or LosePoint. Grabbing and Flying
 * hold back the next draw until Fly has counted the point and begun a new delay. When the goal is
 * reached and the gauge shows it, Celebrate and Close lead to Win.
 */
#include "Missions/MiniGames/PotGame.h"

#include "Base/Random_K.h"
#include "Creatures/Player_G.h"
#include "Flow/ScriptManager_G.h"
#include "Interface/InGamePlayer_G.h"
#include "Missions/MissionSurroundings.h"
#include "Objects/GameParticleMgr_G.h"
#include "Scene/Geometry/Spline_K.h"
#include "Scene/Node_K.h"
#include "Vocabulary/MissionRules.h"
#include "Vocabulary/Sounds.h"
#include "Vocabulary/Texts.h"

namespace {

// Seconds.
constexpr float TurnPause = 0.5f;
constexpr float WrongTime = 1.5f;  // for which a wrong button is marked among the others, while the turn goes on

}  // namespace

// Searches the scene itself, since Stations and Ingredients are filled by Setup, which may not
// have run when this is asked.
bool PotGame::HasWhatItNeeds() const
{
    return Needs(!FindStations().empty(), "station with a spline") && Needs(!FindIngredients().empty(), "ingredients");
}

void PotGame::Setup(bool restart)
{
    KitchenGame::Setup(restart);
    OpenSounds("SOUND_NODE");
    Goal       = GetGoal(GetVolumeNode(), UsualGoal);
    // The floor of 1 keeps GetHaste from slowing the game. With 4, and half the goal reached, it
    // gives 1 + (4 - 1) * 0.5 = 2.5.
    Quickening = K_MaxFloat(GetDefineNumber(GetVolumeNode(), Rule::Quickening, 1), 1);

    Ingredients = FindIngredients();
    Stations    = FindStations();
    Stations.resize(std::min(Stations.size(), Ingredients.size()));  // no ingredient stands at two of them
    HideIngredients();
    Juices = FindSonsOf("DEF_JUICE", static_cast<int>(Ingredients.size()));
    ShowJuiceOf(-1);

    Prompts.clear();
    Score = Target = FlightStation = 0;
    Grabbing = Flying = IsCooked = IsClosing = false;
    LastAnswer                               = {};
    LastWanted                               = -1;
    // BeginTurnDelay adds what lies below zero, so without this a restart would inherit the
    // overrun of the round before.
    TurnDelay                                = 0;
    BeginTurnDelay();
    PutPlayerIn(State::StaticWait);
}

void PotGame::Abandon()
{
    HideIngredients();
    ShowJuiceOf(-1);
    LeaveQuietly();
}

// Stops at the first number without a spline: with POS1 and POS3 but no POS2 there is one station.
std::vector<PotGame::Station> PotGame::FindStations() const
{
    std::vector<Station> stations;
    for (int number = 1; number <= MaxStations; ++number) {
        Node_K* const     node = FindNode("POS" + std::to_string(number));
        const MissionPath flight{ node ? node->FirstSon : nullptr };
        if (!flight.GetSpline())
            break;
        stations.push_back({ node, flight });
    }
    return stations;
}

// The order of the sons counts: an ingredient's index here also picks its icon and its juice.
MiniGame::Nodes PotGame::FindIngredients() const
{
    Nodes     ingredients;
    const int most = GetMostIngredients();
    for (Node_K* son = GetFirstSon(); son && std::ssize(ingredients) < most; son = son->NextBrother) {
        if (son->Object && son->Object->Type == GeometryType::Lod)
            ingredients.emplace_back(son);
    }
    return ingredients;
}

void PotGame::HideIngredients()
{
    std::ranges::for_each(Ingredients, HideNode);
}

void PotGame::ShowSetOut()
{
    for (const Station& station : Stations)
        ShowNode(Ingredients[station.Ingredient]);
}

void PotGame::ShowJuiceOf(int ingredient)
{
    for (int i = 0; i < std::ssize(Juices); ++i)
        i == ingredient ? ShowNode(Juices[i]) : HideNode(Juices[i]);
}

Handle_K PotGame::GetWantedIcon() const
{
    return Stations.empty() ? Handle_K() : GetIcon(Stations[Target].Ingredient);
}

// ---- A turn ----------------------------------------------------------------------------------------------------------

void PotGame::Play(float dt)
{
    if (Stations.empty())
        return;
    // A wrong answer in a turn that goes on fades over 1.5 seconds, anything else over the 0.5 of
    // the pause. A frame of 0.1 takes 0.067 or 0.2 from the glow.
    const bool turnGoesOn = !LastAnswer.IsRight && !IsDrawingLots();
    LastAnswer.Glow       = K_MaxFloat(LastAnswer.Glow - dt / (turnGoesOn ? WrongTime : TurnPause), 0);
    if (IsDrawingLots())
        return ShuffleTurn(GetHaste() * dt);

    if (Grabbing && !Flying && HasTouched(GetGrabber(), dt))
        Throw();
    if (FollowStop())
        return;
    if (IsCooked)
        return Close();

    if (Flying)
        Fly(GetHaste() * dt);
    else if (!IsComplete() && !Grabbing)
        AwaitAnswer(dt);
    // Fly may just have made the last point. Until the gauge has caught up no answer is awaited,
    // as IsComplete already holds.
    if (IsGaugeFull())
        Celebrate();
}

void PotGame::BeginTurnDelay()
{
    TurnDelay = TurnPause + K_MinFloat(TurnDelay, 0);
}

void PotGame::ShuffleTurn(float dt)
{
    if (LastAnswer.IsGiven && !LastAnswer.IsRight && LastAnswer.Glow > 0)
        return;  // what he has pressed stays where it is until he has seen that it was wrong
    TurnDelay -= dt;
    if (IsGaugeFull())
        Celebrate();
    if (IsComplete())
        return;
    if (IsLastTurnOver()) {
        ShowTextBox(0, TextId::SoupStopped);
        return OnFailure(true);
    }

    // The order matters: DrawTurn fills the emptied prompts, and ChooseTarget reads the button of
    // its station from them.
    Prompts.clear();
    DrawTurn();
    ChooseTarget();
    KeepSounding(Sound::GameLoop);
    if (TurnDelay <= 0) {
        LastWanted = Stations[Target].Ingredient;
        LastAnswer = {};  // else its button hides a new one
        BeginTurn();
        PlayMissionSound(Sound::GameTurn);
    }
}

void PotGame::SetOut(int station, int ingredient)
{
    Stations[station].Ingredient = ingredient;

    const Node_K* const place = Stations[station].Node.Get();
    Node_K* const       node  = Ingredients[ingredient].Get();
    if (!place || !node)
        return;
    node->InsertInWorld(false);
    node->SetWorldPositionRotation(place->GetWorldPosition(), place->WorldRot);
    node->UpdateTransform();
}

void PotGame::AddPrompt(int station, const Vec3f& offset)
{
    // Draws again until the button is new, so fewer prompts than ButtonCount may stand when this
    // is called.
    int button = 0;
    do
        button = K_RandRange(0, ButtonCount - 1);
    while (std::ranges::count(Prompts, button, &Prompt::Button) > 0);

    const Node_K* const place = Stations[station].Node.Get();
    Prompts.push_back({ button, place ? place->GetWorldPosition() + offset : offset });
}

/// Nothing twice running, as long as there is something else.
void PotGame::ChooseTarget()
{
    // With several stations at least one must hold something other than LastWanted, or the draw
    // would not end. Prompts is read by station number, so DrawTurn has to add one for each, in
    // their order.
    do
        Target = K_RandRange(0, GetStationCount() - 1);
    while (GetStationCount() > 1 && Stations[Target].Ingredient == LastWanted);
    TargetButton = Prompts[Target].Button;
}

int PotGame::FindWrongPress() const
{
    for (int button = 0; button < ButtonCount; ++button) {
        if (button != TargetButton && IsPressed(button))
            return button;
    }
    return -1;
}

void PotGame::ShowAnswer(int button, bool isRight)
{
    // A button of -1, or one that no station shows, falls back to the prompt of the target; only
    // -1 counts as not given.
    const auto given = std::ranges::find(Prompts, button, &Prompt::Button);
    LastAnswer       = { given != Prompts.end() ? *given : Prompts[Target], isRight, button >= 0, 1 };
}

HandleTo<Node_K> PotGame::GetGrabber() const
{
    return GetHeroNode();
}

void PotGame::TakeWanted()
{
    ShowAnswer(TargetButton, true);
    PlayMissionSound(Sound::GameRight);
    Grabbing = true;
    Grab();
}

bool PotGame::LosePoint()
{
    ShowAnswer(FindWrongPress(), false);
    PlayMissionSound(Sound::GameWrong);
    LetCookRefuse();
    TurnDeaf();
    if (ForgivesSlip())
        return false;
    Score = std::max(Score - 1, 0);
    return true;
}

void PotGame::Throw()
{
    Flying        = true;
    FlightShare   = 0;
    FlightStation = Target;
    Prompts.clear();
    PlayMissionSound(Sound::GameThrow);
}

void PotGame::Fly(float dt)
{
    constexpr float speed = 1.5f;  // flights a second

    FlightShare += speed * dt;
    const bool hasLanded = FlightShare > 1;

    MoveFlying(K_MinFloat(FlightShare, 1));
    if (!hasLanded)
        return;

    ++Score;
    ShowJuiceOf(Stations[FlightStation].Ingredient);
    Flying = Grabbing = false;
    // The overshoot is turned back into seconds: a share of 1.03 is 0.03 / 1.5 = 0.02 too late,
    // and from a TurnDelay of 0 the next pause lasts 0.48.
    TurnDelay -= (FlightShare - 1) / speed;
    BeginTurnDelay();
    if (GameParticleMgr_G* const particles = ScriptMgr().Particles.Get())
        particles->PlayEffect(K_NameCrc("FX_SOUPLOUF"), GetVolumeNode(), true);
    PlayMissionSound(Sound::CookSplash);
}

void PotGame::MoveFlying(float share)
{
    for (int station = 0; station < GetStationCount(); ++station) {
        const MissionPath&    flight = Stations[station].Flight;
        const Spline_K* const spline = station == FlightStation || IsThrownByAll() ? flight.GetSpline() : nullptr;
        if (Node_K* const node = spline ? Ingredients[Stations[station].Ingredient].Get() : nullptr) {
            node->SetWorldPosition(spline->WorldPositionAtDistance(*flight.Node.Get(), share));
            node->UpdateTransform();
        }
    }
}

// ---- The end ---------------------------------------------------------------------------------------------------------

bool PotGame::IsGaugeFull() const
{
    const InGamePlayer_G* const hud = InGamePlayer_G::OfFirstPlayer();
    return IsComplete() && (!hud || GetShownCompletion(*hud) >= Full);
}

void PotGame::Celebrate()
{
    // Comes again in each frame of the pause after the last point. The first time starts the sound
    // and sets IsCooked, later ones hide what was thrown; if no sound can be played, it is won at
    // once.
    SetTimersFrozen(true);
    if (IsCooked)
        IsThrownByAll() ? HideIngredients() : HideNode(Ingredients[Stations[FlightStation].Ingredient]);
    else if (MissionNode && PlayMissionSound(Sound::GameWon))
        IsCooked = true;
    else
        Win();
}

void PotGame::Close()
{
    if (IsMissionSoundPlaying(Sound::GameWon))
        return;
    // The exchange lets the cheer begin once, after the sound; the frames that follow wait for its
    // end before they win.
    if (!std::exchange(IsClosing, true)) {
        LetCookCheer(TextId::SoupDone);
    } else if (!IsCookCheering()) {
        Win();
    }
}

void PotGame::Win()
{
    GiveTimeToParents(GetBonusTime());
    OnSuccess();
}
