/*
 * Runs a game in which potatoes are peeled by circling a stick and then sliced by tapping a
 * button. Play leads each frame to Cut or AwaitKnife, according to Stage; both strike through
 * Strike, whose Stroke counter tells when a round is full and the stage changes. A sliced potato
 * raises PotatoesDone, which picks the nodes to show and hide and which CheckEnd compares with the
 * number wanted. After that Close alone runs, through fanfare and cheering, to OnSuccess.
 */
#include "Missions/MiniGames/Mission_CuttingPotatoes.h"

#include "Agents/AnimatedAgent_K.h"
#include "Animation/Skel_K.h"
#include "Creatures/Player_G.h"
#include "Flow/Defines.h"
#include "Flow/LevelAgent_G.h"
#include "Flow/ScriptManager_G.h"
#include "Interface/GlobalInGameDatas_G.h"
#include "Missions/MissionSurroundings.h"
#include "Movement/CreaturesMove_G.h"
#include "Services/InputState.h"
#include "Vocabulary/Texts.h"

namespace {

constexpr int   MostStrokes = 8;
constexpr float ExtraTime = 6, TimeWithoutVolume = 20;  // seconds
constexpr int   WideCamera = 0, CloseCamera = 1;
constexpr int   Knife = 0, WrongButtons[] = { 1, 2, 3 };
constexpr float ToLookUp = 1;  // seconds: who still peels then hasn't seen yet that the potato is bare

}  // namespace

bool Mission_CuttingPotatoes::CircleWatch::Follow(float down, float right)
{
    constexpr float pushed          = 0.5f;
    constexpr int   changesInCircle = 5;

    const Way way = down < -pushed  ? Way::Up
                  : right > pushed  ? Way::Right
                  : down > pushed   ? Way::Down
                  : right < -pushed ? Way::Left
                                    : Way::None;
    // A stick at rest or held still neither counts nor resets anything, so a circle may pass
    // through the middle.
    if (way == Way::None || way == Last)
        return false;

    // A circle takes five changes, and the fifth mustn't turn back: Right, Down, Left, Up, Right
    // is full, but Right, Left, Right, Left, Right isn't, since its fifth way equals the one
    // before the last.
    const bool isFull = ++Changes >= changesInCircle && way != BeforeLast;
    BeforeLast        = std::exchange(Last, way);
    return isFull;
}

Mission_CuttingPotatoes::Mission_CuttingPotatoes() : KitchenGame(TextId::PotatoesStopped) {}

void Mission_CuttingPotatoes::Setup(bool restart)
{
    KitchenGame::Setup(restart);
    OpenSounds("CAMERA_POS");
    ShowThings();

    const float allowance = GetVolume() ? GetLimit() : TimeWithoutVolume;
    // A limit of 30 ends the game at 36, a missing volume at 26; 0 means that time never ends it.
    EndTime               = allowance > 0 ? allowance + ExtraTime : 0;
    GiveTimeToParents(ExtraTime);

    Sticks         = {};
    Stage          = Stages::Cutting;
    StrokesInStage = static_cast<int>(K_Clamp(GetDefineNumber(GetVolumeNode(), "STROKES", MostStrokes), 1, MostStrokes));
    const std::optional<DefineLine> last = GetAgentDefine(GetVolumeNode(), "LASTPOTATO");
    SizeOfLast                           = last ? last->Float() : 1;
    StrokesOfLast                        = last ? K_Clamp(last->Int(1), 1, MostStrokes) : StrokesInStage;
    Stroke = PotatoesDone = 0;
    Potatoes              = FindSonsOf("DEF_POTA", MostPotatoes);
    std::ranges::for_each(Potatoes, HideNode);
    Heap = FindLinksOf("DEF_HEAP", MostPotatoes);
    std::ranges::for_each(Heap, ShowNode);
    ScriptMgr().LevelAgent->SetTextValue(K_NameCrc("NBPATATE"), std::to_string(GetPotatoCount()));
}

void Mission_CuttingPotatoes::Start()
{
    KitchenGame::Start();
    SizePotato();
    LetCook(Anim::PotatoStart);
}

bool Mission_CuttingPotatoes::RequestStop()
{
    if (!IsStopRequested() && IsPressing())
        GlideCameraTo(WideCamera);
    return KitchenGame::RequestStop();
}

void Mission_CuttingPotatoes::Play(float dt)
{
    if (!InTrial)
        ShowTimeOf(EndTime);
    // Comes before FollowStop, so that a request to stop no longer interrupts the ending of a game
    // that is won.
    if (Stage == Stages::Fanfare || Stage == Stages::Closing)
        return Close();
    if (FollowStop())
        return;

    if (GetTouchTime(GetHeroNode()) >= 0)
        ShowLastPotato();
    if (Stage == Stages::Cutting && HasCircled())
        Cut();
    else if (Stage == Stages::Pressing)
        AwaitKnife();
    CheckEnd();
}

// ---- Strokes ---------------------------------------------------------------------------------------------------------

bool Mission_CuttingPotatoes::HasCircled()
{
    using enum InputAction;
    const auto between = [](InputAction plus, InputAction minus) { return GetAction(plus).Value - GetAction(minus).Value; };

    // Both sticks are followed before either result is used, or the second would miss changes. A
    // full circle clears both, so that turning them together gives one stroke, not two.
    const bool left   = Sticks[0].Follow(between(Down, Up), between(Right, Left));
    const bool camera = Sticks[1].Follow(between(CameraDown, CameraUp), between(CameraRight, CameraLeft));
    if (left || camera)
        Sticks = {};
    return left || camera;
}

/// Fewer strokes take off more at a time.
Anim::Id Mission_CuttingPotatoes::GetStrokeAnim(Anim::Id first) const
{
    // Spreads the strokes over the eight animations and always ends with the last: 4 strokes play
    // those at 1, 3, 5 and 7, and 3 strokes those at 1, 4 and 7.
    return AnimAfter(first, (Stroke + 1) * MostStrokes / GetStrokes() - 1);
}

bool Mission_CuttingPotatoes::Strike(Anim::Id anim, Name_K sound)
{
    PlayMissionSound(sound);
    ShowEffect(Stage == Stages::Cutting ? K_NameCrc("FX_PEEL") : K_NameCrc("FX_SLICE"), GetVolumeNode());
    LetCook(anim);
    GetHeroMover()->PlayAnim(anim);
    // Back at 0 the round is full, which the callers learn from the result. They change Stage only
    // afterwards, because the effect above is chosen by it.
    Stroke = (Stroke + 1) % GetStrokes();
    return Stroke == 0;
}

void Mission_CuttingPotatoes::Cut()
{
    if (!Strike(GetStrokeAnim(Anim::PotatoCut0), Sound::CookCut))
        return;
    Stage     = Stages::Pressing;
    BareSince = Elapsed;
    Taps      = 0;
    GlideCameraTo(CloseCamera);
}

/// The stick that peels also presses the buttons: who goes on turning it chops nothing, and who has just let go chops a moment later; or
/// at once, when he taps again. Each tap is a stroke.
void Mission_CuttingPotatoes::AwaitKnife()
{
    using enum InputAction;
    constexpr InputAction otherStick[] = { CameraLeft, CameraRight, CameraUp, CameraDown };
    constexpr float       aMoment      = 0.3f;  // seconds: nobody who goes on turning leaves as much

    const bool isWrong = std::ranges::any_of(WrongButtons, IsPressed);
    if (isWrong || std::ranges::any_of(otherStick, [](InputAction way) { return GetAction(way).Down; })) {
        // In the first second after the potato is bare a wrong button brings no refusal, but it
        // still drops the waiting taps and starts the pause again.
        if (isWrong && Elapsed > BareSince + ToLookUp)
            Refuse();
        TurnDeaf(aMoment);
        Taps = 0;
        return;
    }
    // A first tap within the pause sets it to 0.3 seconds anew, a second one ends it. Taps left
    // over are used up one a frame.
    if (IsPressed(Knife) && ++Taps <= 2 && IsDeaf())
        TurnDeaf(Taps == 1 ? aMoment : 0);
    if (Taps > 0 && !IsDeaf())
        Press();
}

int Mission_CuttingPotatoes::GetAdvice() const
{
    const int howTo = OpeningWords::GetText(GetVolumeNode());
    return howTo > 0 ? howTo : KitchenGame::GetAdvice();
}

void Mission_CuttingPotatoes::Press()
{
    --Taps;
    // Asked before Strike, which sets Stroke back to 0 with the last stroke.
    const bool isVeryLast = Stroke == GetStrokes() - 1 && IsAtLast();
    if (!Strike(isVeryLast ? Anim::PotatoLastPress : GetStrokeAnim(Anim::PotatoPress0), Sound::CookPress))
        return;
    Stage = Stages::Cutting;
    GlideCameraTo(WideCamera);
    // Needs the count before it grows: the first potato done takes away Heap[0]. SizePotato needs
    // it afterwards, to size the potato that comes next.
    TakeNextPotato();
    ++PotatoesDone;
    SizePotato();
    PlayMissionSound(Sound::CookServe);
}

void Mission_CuttingPotatoes::SizePotato() const
{
    const Skel_K* const skeleton = GetSkeleton(GetHeroNode());
    const int           potato   = skeleton ? skeleton->FindBoneIndex(K_NameCrc("POTATO")) : -1;
    if (potato < 0)
        return;
    // What is set is an offset, not a scale: a size of 1.5 gives 0.5, and 0 leaves the potato as
    // it is.
    const float more = IsAtLast() ? SizeOfLast - 1 : 0;
    GetAnimal(GetHeroNode())->SetBoneScaleOffset(potato, { more, more, more });
    if (more > 0)
        ScriptMgr().Hud->ShowNotice(TextId::LargePotato, 0);
}

void Mission_CuttingPotatoes::Refuse()
{
    PlayMissionSound(Sound::GameWrong);
    LetCookRefuse();
    ForgivesSlip();
}

void Mission_CuttingPotatoes::GlideCameraTo(int index)
{
    constexpr float damping = 1.5f;
    SetMissionCamera(index, damping, damping);
}

void Mission_CuttingPotatoes::ShowLastPotato()
{
    if (PotatoesDone > 0 && PotatoesDone <= std::ssize(Potatoes))
        ShowNode(Potatoes[PotatoesDone - 1]);
}

void Mission_CuttingPotatoes::TakeNextPotato()
{
    if (PotatoesDone < std::ssize(Heap))
        HideNode(Heap[PotatoesDone]);
}

// ---- The end ---------------------------------------------------------------------------------------------------------

void Mission_CuttingPotatoes::CheckEnd()
{
    // Asked before the time, so that a last stroke in the very frame in which time runs out still
    // wins.
    if (PotatoesDone == GetPotatoCount()) {
        if (InTrial)
            GiveTimeToTrial(GetBonusTime());
        Stage = Stages::Fanfare;
        PlayMissionSound(Sound::GameWon);
        // From the next frame on Play goes straight to Close and no longer waits for the touch
        // that would show this potato.
        ShowLastPotato();
    } else if (EndTime > 0 && Elapsed >= EndTime && !InTrial) {
        GlideCameraTo(WideCamera);
        ShowTextBox(0, TextId::TimeIsUp);
        OnFailure(true);
    }
}

void Mission_CuttingPotatoes::Close()
{
    // Two steps in two frames at least: when the fanfare has ended she starts to cheer, and only a
    // later frame asks whether she has finished.
    if (Stage == Stages::Closing) {
        if (!IsCookCheering())
            OnSuccess();
    } else if (!IsMissionSoundPlaying(Sound::GameWon)) {
        Stage = Stages::Closing;
        LetCookCheer(TextId::PotatoesDone);
    }
}
