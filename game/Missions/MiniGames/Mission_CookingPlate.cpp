/*
 * Runs a game in which ingredients are held up one by one, and the player accepts or rejects them
 * to fill plates in the order of their recipes. SelectPlate reads a recipe from the names of the
 * plate's parts, Present shows an ingredient, Decide turns a key into Accept or Reject, and
 * PutOnPlate follows when the presenter's hand has touched the plate. Needed, Presented and Last,
 * the thing put away before, link these steps. Stage goes from Playing over Fanfare to Closing.
 * With ANIMAL_MODE animals present instead of the cook, and the camera changes sides after each
 * accepted thing.
 */
#include "Missions/MiniGames/Mission_CookingPlate.h"

#include "Agents/AnimatedAgent_K.h"
#include "Animation/Skel_K.h"
#include "Base/Random_K.h"
#include "Creatures/Player_G.h"
#include "Flow/Defines.h"
#include "Interface/InGamePlayer_G.h"
#include "Missions/MissionSurroundings.h"
#include "Movement/CreaturesMove_G.h"
#include "Scene/Geometry/Spline_K.h"
#include "Vocabulary/Sounds.h"
#include "Vocabulary/Texts.h"

namespace {

constexpr int   MaxPlates = 10, MaxSteps = 10, MaxSplines = 12;
constexpr int   EnoughWrong = 5;     // things that all differ: then they may come again
constexpr float PlatePause  = 0.5f;  // seconds
constexpr float ToReact     = 0.4f;  // seconds for which a thing is in sight before a mistake is meant for it

constexpr Vec4f Right{ 0, 1, 0, 1 }, Wrong{ 1, 0, 0, 1 }, Ignored{ 0.4f, 0.4f, 0.45f, 1 };

/// Which animal shows an ingredient, and with which of its animations.
constexpr struct {
    // Indexed by ingredient: ingredient 1 is shown by Animals[2], with the animation that lies 8
    // after the first of its kind. The cook needs no table, since her animations are counted by
    // ingredient.
    int Animal, Pose;
} Presenters[Mission_CookingPlate::IngredientCount] = { { 1, 6 }, { 2, 8 }, { 0, 0 }, { 2, 9 }, { 0, 1 },
                                                        { 2, 7 }, { 0, 2 }, { 1, 4 }, { 1, 5 }, { 1, 3 } };

/// Counted from 1, in two digits.
std::string Numeral(int index)
{
    // 0 gives 01, 8 gives 09 and 9 gives 10.
    return (index < 9 ? "0" : "") + std::to_string(index + 1);
}

PageCookingPlate* GetPage()
{
    InGamePlayer_G* const hud = InGamePlayer_G::OfFirstPlayer();
    return hud ? &hud->Plates : nullptr;
}

}  // namespace

Mission_CookingPlate::Mission_CookingPlate() : KitchenGame(TextId::PlatesStopped) {}

bool Mission_CookingPlate::HasWhatItNeeds() const
{
    const Node_K* const list = FindNode("DEF_PLATE");
    return Needs(list && GetSkeleton(list->FirstSon), "plates");
}

void Mission_CookingPlate::Setup(bool restart)
{
    KitchenGame::Setup(restart);
    OpenSounds("CAMERA_POS");
    ShowThings();
    Plates = FindSonsOf("DEF_PLATE", MaxPlates);
    std::ranges::for_each(Plates, HideNode);
    Served.clear();

    Duration   = GetLimit();
    Pace       = ReadTurnTime(0);
    // With 0 there is no limit: ChoosePresented never forces the needed thing, and WasShown stays
    // unused.
    MostWrong  = static_cast<int>(GetDefineNumber(GetVolumeNode(), "MOSTWRONG", 0));
    WrongInRow = 0;
    Stage      = Stages::Playing;
    PlatesDone = Streak = 0;
    Needed = Presented = -1;
    PlateTimer = PlateSlide = InSight = 0;
    IsHandingOver = IsRefusing = WasNibbled = false;
    ForgetLast();
    AcceptFlash = RejectFlash = {};
    Camera                    = {};
    AnimalMode                = HasDefine("ANIMAL_MODE");
    if (AnimalMode)
        SetUpAnimals();
    if (Plates.empty())
        return;

    ShowProgress(0);  // or the plates of who played before would stand there until he begins
    // Before Present, which compares with the Needed that is found here.
    SelectAnyPlate();
    SlidePlate(0);
    Present(false);
}

/// Else they would fly on over the empty table.
void Mission_CookingPlate::Abandon()
{
    std::ranges::for_each(Plates, HideNode);
    KitchenGame::Abandon();
}

void Mission_CookingPlate::SetUpAnimals()
{
    for (size_t i = 0; i < Animals.size(); ++i) {
        const std::optional<DefineLine> name = GetAgentDefine(GetVolumeNode(), "DEF_ANIMAL" + std::to_string(i + 1));
        Animals[i]                           = name ? FindNode(name->Text()) : nullptr;
        LetAnimal(Animals[i], Anim::Wait);
    }
    if (PageCookingPlate* const page = GetPage())
        page->LayOutForSide(0);
    for (const HandleTo<Node_K> son : FindSonsOf("DEF_SPLINE", MaxSplines)) {
        // The first son with a spline becomes the path of the eye, the next one that of the
        // target; sons without a spline are passed over. Any further one would replace the target.
        if (const MissionPath path{ son }; path.GetSpline())
            (Camera.Eye.Node ? Camera.Target : Camera.Eye) = path;
    }
}

void Mission_CookingPlate::Play(float dt)
{
    if (Stage == Stages::Closing) {
        if (!IsCookCheering())
            OnSuccess();
        return;
    }
    if (FollowStop()) {
        if (HasStopped() && !IsPartOfAnother())  // nobody else would end it
            OnFailure(true);
        return;
    }
    if (Plates.empty())
        return;

    // Both the sound and the last hand-over have to end before the cheering starts.
    if (Stage == Stages::Fanfare && !IsMissionSoundPlaying(Sound::GameWon) && !IsPresenterAt(Anim::Accept0))
        return Celebrate();
    ShowProgress(dt);
    FollowHands(dt);
    // True in one frame only, as the timer isn't above 0 afterwards. What it has run below 0
    // shortens the next pause, because FinishPlate adds to it.
    if (PlateTimer > 0 && (PlateTimer -= dt) <= 0)
        ChangePlate();
    SlidePlate(dt);
    if (Stage != Stages::Playing)
        return;

    // While the camera swings, no key is read and no patience runs out.
    if (!Camera.IsMoving)
        Decide();
    if (Duration > 0 && Elapsed >= Duration && !IsPartOfAnother())
        RequestStop();
}

void Mission_CookingPlate::ShowProgress(float dt)
{
    constexpr float fading = 1.1f;  // a second

    if (!IsPartOfAnother())
        ShowTimeOf(Duration);
    for (Vec4f* const flash : { &AcceptFlash, &RejectFlash })
        flash->w = K_MaxFloat(flash->w - fading * dt, 0);
    if (Camera.IsMoving)
        MoveCamera(dt);
    // Streak rises in Accept, before the thing lies on the plate. With the last of four steps it
    // adds 4 / 4, which FinishPlate then swaps for one whole plate, so the value doesn't jump. The
    // max guards against a recipe without steps.
    if (PageCookingPlate* const page = GetPage())
        page->Value =
            (static_cast<float>(PlatesDone) + static_cast<float>(Streak) / static_cast<float>(std::max(StepCount, 1))) / PlatesToWin;
}

Handle_K Mission_CookingPlate::GetNeededIcon() const
{
    return Needed < 0 ? Handle_K() : GetIcon(Needed + (AnimalMode && Camera.Side == 1 ? OtherSide : 0));
}

// ---- The plate -------------------------------------------------------------------------------------------------------

/// None twice, as long as there is another.
void Mission_CookingPlate::SelectAnyPlate()
{
    // Emptied when all were served, so that the loop below finds a plate that isn't in the list.
    // The one served last may then come again at once.
    if (Served.size() == Plates.size())
        Served.clear();
    int plate = 0;
    do
        plate = K_RandRange(0, static_cast<int>(Plates.size()) - 1);
    while (std::ranges::count(Served, plate) > 0);
    Served.push_back(plate);
    SelectPlate(plate);
}

/// Empty.
void Mission_CookingPlate::SelectPlate(int plate)
{
    // Also used to empty the plate that stands there: its steps, Streak and marks start over,
    // while PlatesDone and Presented stay as they are.
    CurrentPlate = plate;
    Slots.clear();
    StepCount = StepsDone = Streak = 0;
    Available.fill(true);
    WasShown.fill(false);
    ShowNode(Plates[plate]);

    if (const Skel_K* const skeleton = GetSkeleton(Plates[plate]))
        ReadRecipe(*skeleton);
    for (const Slot& slot : Slots)
        ShowPart(Plates[plate], slot.Part, false);
    UpdateNeeded();
}

void Mission_CookingPlate::ReadRecipe(const Skel_K& plate)
{
    // HIDE_02_05 is step 1 with ingredient 4. The steps are read in ascending order, so Slots is
    // sorted by when a thing is due, and two parts of one step become two steps.
    const auto addParts = [&](const std::string& prefix) {
        for (int ingredient = 0; ingredient < IngredientCount; ++ingredient) {
            if (const Name_K part = K_NameCrc(prefix + Numeral(ingredient)); plate.FindPart(part) >= 0)
                Slots.push_back({ part, ingredient });
        }
    };
    for (int step = 0; step < MaxSteps; ++step)
        addParts("HIDE_" + Numeral(step) + "_");
    // Taken before the HIDE_NO_ parts are added: those are hidden with the others but never become
    // due, since UpdateNeeded stops at StepCount.
    StepCount = static_cast<int>(Slots.size());
    addParts("HIDE_NO_");
}

/// That of the step which is due, when a recipe has the ingredient twice.
Name_K Mission_CookingPlate::GetPartOf(int ingredient) const
{
    // Starting at StepsDone skips the parts that are already shown.
    const auto found = std::ranges::find(Slots.begin() + StepsDone, Slots.end(), ingredient, &Slot::Ingredient);
    return found != Slots.end() ? found->Part : 0;
}

void Mission_CookingPlate::UpdateNeeded()
{
    Needed = StepsDone < StepCount ? Slots[StepsDone].Ingredient : -1;
}

// ---- Presenting ------------------------------------------------------------------------------------------------------

/// Six times in eleven what is needed; else anything that isn't on the plate yet. A retry brings something else.
void Mission_CookingPlate::ChoosePresented(bool retry)
{
    // With a MostWrong of 3, three wrong things in a row force the needed one, unless a retry has
    // just shown it.
    const bool offersNeeded = K_RandRange(0, 10) <= 5 || (MostWrong > 0 && WrongInRow >= MostWrong);
    if (offersNeeded && Needed >= 0 && !(retry && Presented == Needed)) {
        Presented = Needed;
        return;
    }

    std::vector<int> choice;
    // The needed thing may be drawn here too. One that a recipe needs twice is no longer Available
    // after its first time and comes again only through the branch above.
    for (int ingredient = 0; ingredient < IngredientCount; ++ingredient) {
        if (Available[ingredient] && !WasShown[ingredient])
            choice.push_back(ingredient);
    }
    // With a single choice left a retry could loop forever, so what was presented stays.
    if (choice.size() <= 1)
        return;
    const int before = Presented;
    do
        Presented = choice[K_RandRange(0, static_cast<int>(choice.size()) - 1)];
    while (retry && Presented == before);
}

void Mission_CookingPlate::Present(bool retry)
{
    ChoosePresented(retry);
    WrongInRow = Presented == Needed ? 0 : WrongInRow + 1;
    if (MostWrong > 0 && Presented != Needed) {
        // After five different wrong things the marks are cleared, and then only the present one
        // is marked.
        if (std::ranges::count(WasShown, true) == EnoughWrong)
            WasShown.fill(false);
        WasShown[Presented] = true;
    }
    if (AnimalMode) {
        for (const HandleTo<Node_K> animal : Animals)
            LetAnimal(animal, animal.Get() == GetPresenter().Get() ? GetPresenterAnim(Anim::Present0) : Anim::Wait);
    } else {
        LetCook(GetPresenterAnim(Anim::Present0));
        ShowStartOf(GetPresenterAnim(Anim::Present0));  // her paw is empty at once
    }
    InSight       = 0;
    // The share runs from 0 at the first plate to 1 at the last, when PlatesDone is PlatesToWin -
    // 1.
    Patience      = Pace.At(static_cast<float>(PlatesDone) / (PlatesToWin - 1));
    IsHandingOver = IsRefusing = false;
    PlayMissionSound(Sound::CookServe);
}

HandleTo<Node_K> Mission_CookingPlate::GetPresenter() const
{
    return AnimalMode ? Animals[Presenters[Presented].Animal] : HandleTo<Node_K>(GetHeroNode());
}

Anim::Id Mission_CookingPlate::GetPresenterAnim(Anim::Id first) const
{
    return AnimAfter(first, AnimalMode ? Presenters[Presented].Pose : Presented);
}

bool Mission_CookingPlate::IsPresenterAt(Anim::Id first) const
{
    const Anim::Id anim = GetPresenterAnim(first);
    return AnimalMode ? IsAnimalAt(GetPresenter(), anim) : IsCookAt(anim);
}

bool Mission_CookingPlate::IsPresenting() const
{
    return Presented >= 0 && (IsPresenterAt(Anim::Present0) || IsPresenterAt(Anim::Refuse0));
}

void Mission_CookingPlate::FollowHands(float dt)
{
    // InSight starts with the animation and not with Present, and stands still during an
    // explanation. Both the time to react and the patience are measured by it.
    if ((IsRefusing || HasBegun(GetPresenter(), GetPresenterAnim(Anim::Present0))) && !IsBeingExplained())
        InSight += dt;
    // The refusal is over. For an animal that has put something away, this is where the next thing
    // comes from.
    if (IsRefusing && !IsPresenterAt(Anim::Refuse0))
        return Present(true);
    if (IsHandingOver && HasTouched(GetPresenter(), dt))
        PutOnPlate();
    else if (!IsHandingOver && InSight > ToReact)
        NibbleOff();
}

/// What he presses at that moment was meant for the plate as it was.
void Mission_CookingPlate::NibbleOff()
{
    const bool isHalfFull = StepsDone > 0 && StepsDone < StepCount;
    // The exchange stands last, so the one prank of a game is used up only when it really happens.
    if (!isHalfFull || !IsPranked(static_cast<float>(PlatesDone) / PlatesToWin) || std::exchange(WasNibbled, true))
        return;
    SelectPlate(CurrentPlate);
    ForgetLast();
    // The thing in sight now faces an empty plate, so the time to react begins again.
    InSight = 0;
    PlayMissionSound(Sound::CookCut);
    TellOfPrank(TextId::NibbledOff);
}

void Mission_CookingPlate::PutOnPlate()
{
    IsHandingOver = false;
    // Before StepsDone rises, because GetPartOf searches from the step that is due.
    ShowPart(Plates[CurrentPlate], GetPartOf(Presented), true);
    // After the last step nothing new is presented here; ChangePlate does that after the pause.
    if (++StepsDone == StepCount)
        return FinishPlate();
    UpdateNeeded();
    Present(false);
}

void Mission_CookingPlate::FinishPlate()
{
    Streak = 0;
    PlayMissionSound(Sound::GameWon);
    ShowEffect(K_NameCrc("FX_SERVED"), Plates[CurrentPlate]);
    if (++PlatesDone < PlatesToWin) {
        PlateTimer += PlatePause;
        if (!AnimalMode && GetHeroMover() && GetHeroMover()->GetAnimDuration(Anim::StaticAction0) > 0)
            LetCook(Anim::StaticAction0);
    } else {
        // The last plate starts no timer, so it isn't changed and stays for the Fanfare.
        GiveTimeToParents(PlatePause);
        Stage = Stages::Fanfare;
    }
}

void Mission_CookingPlate::Celebrate()
{
    GiveTimeToParents(GetBonusTime());
    Stage = Stages::Closing;
    LetPlatesFly();
    LetCookCheer(TextId::PlatesDone);
}

void Mission_CookingPlate::LetPlatesFly()
{
    for (int plate = 0; plate < std::ssize(Plates); ++plate) {
        if (AnimatedAgent_K* const flier = GetAnimal(Plates[plate]); !flier || !flier->GetAnim(static_cast<Name_K>(Anim::Won)))
            continue;
        // Makes this plate the current one, since SlidePlate moves only that. Then the parts of
        // its recipe are shown, without the HIDE_NO_ ones that follow them in Slots.
        SelectPlate(plate);
        for (const Slot& slot : std::span(Slots).first(StepCount))
            ShowPart(Plates[plate], slot.Part, true);
        SlidePlate(0);
        LetAnimal(Plates[plate], Anim::Won);
    }
    // SelectPlate has set it for the last flier, and GetNeededIcon would show that.
    Needed = -1;
}

void Mission_CookingPlate::ChangePlate()
{
    SelectPlate(CurrentPlate);
    HideNode(Plates[CurrentPlate]);  // with what is always on it
    SelectAnyPlate();
    PlateSlide = -1;
    // As a retry, so that the thing just handed over isn't the first one for the new plate.
    Present(true);
}

void Mission_CookingPlate::SlidePlate(float dt)
{
    constexpr float time = 0.3f;  // seconds

    // -1 is at PLATES_FROM, 0 at the plate's father and 1 at PLATES_TO. Of a pause of 0.5 seconds
    // the plate stands still for 0.2 and leaves in 0.3: with 0.15 left PlateSlide is 0.5 and the
    // share 0.25. The next plate comes from -1 to 0 in 0.3 seconds.
    PlateSlide = PlateTimer > 0 ? K_MaxFloat(1 - PlateTimer / time, 0) : K_MinFloat(PlateSlide + dt / time, 0);

    Node_K* const       plate = Plates[CurrentPlate].Get();
    const Node_K* const there = FindNode(PlateSlide < 0 ? "PLATES_FROM" : "PLATES_TO");
    if (!plate || !plate->Father || !there)
        return;
    const float share = PlateSlide * PlateSlide;  // gently
    plate->SetWorldPosition(Vec3f::Lerp(plate->Father->GetWorldPosition(), there->GetWorldPosition(), share));
    plate->UpdateTransform();
}

// ---- Deciding --------------------------------------------------------------------------------------------------------

void Mission_CookingPlate::Decide()
{
    // When both keys are pressed in one frame, the rejection counts.
    const bool rejects = IsPressed(RejectKey), accepts = !rejects && IsPressed(AcceptKey);
    if (!rejects && !accepts)
        return AwaitPatience();

    // True for rejecting what is needed and for accepting what isn't.
    const bool isMistake = rejects == (Presented == Needed);
    // An early mistake is taken as an answer to the last thing if it would have been right there.
    // An empty WasLastNeeded differs from either answer, so with no last thing an early mistake is
    // ignored. What is wrong for both things counts at once.
    if (!IsPresenting() || (isMistake && InSight < ToReact && rejects != WasLastNeeded))
        AnswerForLast(rejects);
    else if (isMistake || (!IsDeaf() && !IsCookCross()))
        rejects ? Reject() : Accept();
    else
        WaitForQuiet(rejects);
}

/// He hasn't seen yet what comes now. If he was right about the last one, it still counts.
void Mission_CookingPlate::AnswerForLast(bool rejects)
{
    if (Last < 0 || rejects == WasLastNeeded) {
        WaitForQuiet(rejects);
    } else if (rejects) {
        RejectFlash = Ignored;  // she has put it away already: green would mean what she holds now
    } else {
        // Last is still the needed thing: a step forward or an emptied plate would have reset it.
        Presented = Last;
        Accept();
    }
}

/// It counts for nothing, and he sees that, unless he has just been answered: who hammers on isn't heard at all.
void Mission_CookingPlate::WaitForQuiet(bool rejects)
{
    constexpr float fresh = 0.7f;

    if (!IsCookCross())
        TurnDeaf();
    // A flash of 1 takes about 0.27 seconds to fall below 0.7. Until then the colour of the real
    // answer stays.
    Vec4f& flash = rejects ? RejectFlash : AcceptFlash;
    if (flash.w < fresh)
        flash = Ignored;
}

/// After a mistake. Another one makes her so again, and nothing else counts: who presses on without looking gets nowhere.
bool Mission_CookingPlate::IsCookCross() const
{
    // Animals also refuse what was rightly put away, so their refusing is no sign of a mistake.
    return IsRefusing && !AnimalMode;
}

void Mission_CookingPlate::AwaitPatience()
{
    if (IsAsking() && InSight >= Patience)
        PutAway();
}

bool Mission_CookingPlate::IsAsking() const
{
    // A Patience of 0 means that there is no limit; GetTimeToDecide then gives 0 and doesn't
    // divide by it.
    return Patience > 0 && Stage == Stages::Playing && Presented >= 0 && !IsRefusing
        && HasBegun(GetPresenter(), GetPresenterAnim(Anim::Present0));
}

float Mission_CookingPlate::GetTimeToDecide() const
{
    return IsAsking() ? K_Clamp(1 - InSight / Patience, 0, 1) : 0;
}

void Mission_CookingPlate::Accept()
{
    // From here on a key pressed during the hand-over finds no last thing to answer and ends in
    // WaitForQuiet.
    Last = -1;
    if (Presented != Needed) {
        AcceptFlash = Wrong;
        return SpoilPlate();
    }

    WasLastNeeded = true;
    PlayMissionSound(Sound::GameRight);
    ++Streak;
    Available[Needed] = false;
    AcceptFlash       = Right;
    IsHandingOver     = true;
    IsRefusing        = false;
    if (!AnimalMode)
        return LetCook(GetPresenterAnim(Anim::Accept0));
    LetAnimal(GetPresenter(), GetPresenterAnim(Anim::Accept0));
    SwitchCamera();
}

void Mission_CookingPlate::Reject()
{
    const bool isMistake = Presented == Needed;
    RejectFlash          = isMistake ? Wrong : Right;
    // Only the cook has a scene of her own for a mistake. With the animals the plate is emptied
    // and the thing put away like any other.
    if (isMistake && !AnimalMode)
        return SpoilPlate();
    if (isMistake)
        EmptyPlate();
    else
        PlayMissionSound(Sound::GameRight);
    PutAway();
}

void Mission_CookingPlate::PutAway()
{
    Last          = Presented;
    // Compared with the plate as it is now, which EmptyPlate may just have set back to its first
    // step.
    WasLastNeeded = Presented == Needed;
    // The cook shows the next thing at once. An animal plays its refusal first, and a second call
    // while that runs doesn't start it again.
    if (!AnimalMode)
        Present(true);
    else if (!std::exchange(IsRefusing, true))
        LetAnimal(GetPresenter(), GetPresenterAnim(Anim::Refuse0));
}

void Mission_CookingPlate::EmptyPlate()
{
    PlayMissionSound(Sound::GameWrong);
    // A forgiven slip still sounds wrong, but what lies on the plate stays there.
    if (!ForgivesSlip())
        SelectPlate(CurrentPlate);
    ForgetLast();
}

void Mission_CookingPlate::ForgetLast()
{
    Last = -1;
    WasLastNeeded.reset();
}

/// The next ingredient comes when the cook has said what she thinks of it.
void Mission_CookingPlate::SpoilPlate()
{
    EmptyPlate();
    if (AnimalMode || !LetCookRefuse(Presented))
        return Present(true);
    // FollowHands counts InSight up during her refusal and presents the next thing when it ends.
    // Starting from 0, a wrong key in the first 0.4 seconds isn't taken as another mistake.
    IsRefusing = true;
    InSight    = 0;
}

// ---- The camera among the animals ------------------------------------------------------------------------------------

void Mission_CookingPlate::SwitchCamera()
{
    // Starts from the side where the camera stands; Side itself changes only on arrival.
    Camera.Share    = static_cast<float>(Camera.Side);
    Camera.IsMoving = true;
    if (PageCookingPlate* const page = GetPage())
        page->FadeAway();
}

/// It takes a second.
void Mission_CookingPlate::MoveCamera(float dt)
{
    const int goal = 1 - Camera.Side;
    Camera.Share   = K_Clamp(Camera.Share + (goal == 1 ? dt : -dt), 0, 1);
    // The clamp gives exactly 0 or 1 at the end, so the comparison for equality does come true.
    if (Camera.Share == static_cast<float>(goal)) {
        Camera.Side     = goal;
        Camera.IsMoving = false;
        if (PageCookingPlate* const page = GetPage())
            page->LayOutForSide(goal);
    }

    for (const auto& [name, path] : { std::pair("CAMERA_POS", Camera.Eye), std::pair("CAMERA_TARGET", Camera.Target) }) {
        // Without its spline or its node, this end of the camera stays where it is.
        if (Node_K* const node = path.GetSpline() ? FindNode(name) : nullptr) {
            node->SetWorldPosition(path.GetSpline()->WorldPositionAtDistance(*path.Node.Get(), Camera.Share));
            node->UpdateTransform();
        }
    }
    SetMissionCamera(0, 0, 0);
}
