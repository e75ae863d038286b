#pragma once

#include "Missions/MiniGames/KitchenGame.h"
#include "Missions/MissionPath.h"

#include <array>
#include <optional>

/// A game of judgement. The cook holds up an ingredient; the player takes it (first button) when it is the one that the
/// plate needs next, and refuses it (fourth button) when it isn't. A mistake empties the plate, except the first; four full ones win.
/// What counts is what he sees: who errs about a thing that has just come in sight has answered for the one before, unless
/// that is wrong, too: then he hasn't looked.
/// With a TURN_TIME she puts away by herself what has been in sight for so long. Nothing is lost by that, and for a moment
/// it can still be taken. With a MOSTWRONG of 2 no more than two wrong things come in a row, and others each time.
/// Its prank: once a plate is nibbled empty before it is full, unless he is quicker.
///
/// A plate is a son of DEF_PLATE whose parts tell its recipe: HIDE_02_07 is its second step, the seventh ingredient.
/// Each plate comes from the son PLATES_FROM, and when it is full she pushes it to the son PLATES_TO, if those are there.
/// In the end all that have an animation for it (Anim::Won) come back, full.
/// With ANIMAL_MODE three animals show the ingredients, and the camera changes sides along the splines of DEF_SPLINE.
class Mission_CookingPlate : public KitchenGame {
public:
    static constexpr MissionType OwnType         = MissionType::CookingPlate;
    static constexpr int         IngredientCount = 10;
    static constexpr int         PlatesToWin     = 4;
    static constexpr int         AcceptKey = 0, RejectKey = 3;  ///< of the four buttons

    /// The ingredients come first.
    enum Icon { AcceptSign = 10, RejectSign, Bubble, FirstFill, LastFill = 18, GaugeBase, AcceptButton, RejectButton, Halo, OtherSide };

    Mission_CookingPlate();

    bool HasWhatItNeeds() const override;
    void Setup(bool restart) override;
    void Abandon() override;
    bool IsMiniGame() const override { return Stage == Stages::Closing || IsStopRequested(); }

    int      GetNeeded() const { return Needed; }  ///< -1: none
    int      GetPresented() const { return Presented; }
    Handle_K GetNeededIcon() const;
    /// The ingredient is in sight, and can be taken.
    bool IsPresenting() const;
    bool HasAnimals() const { return AnimalMode; }
    /// The share of its time for which she will still hold it up; 0 while there is none.
    float GetTimeToDecide() const;

    /// Green after a right decision, red after a wrong one, grey after one that counts for nothing; they fade.
    Vec4f AcceptFlash, RejectFlash;

private:
    enum class Stages { Playing, Fanfare, Closing };
    /// A part of the plate, and the ingredient that it shows.
    struct Slot {
        Name_K Part;
        int    Ingredient;
    };

    void Play(float dt) override;

    void   SetUpAnimals();
    void   SelectPlate(int plate);
    void   SelectAnyPlate();
    void   ReadRecipe(const Skel_K& plate);
    Name_K GetPartOf(int ingredient) const;
    void   UpdateNeeded();

    void             Present(bool retry);
    void             ChoosePresented(bool retry);
    HandleTo<Node_K> GetPresenter() const;
    Anim::Id         GetPresenterAnim(Anim::Id first) const;
    bool             IsPresenterAt(Anim::Id first) const;

    void ShowProgress(float dt);
    void FollowHands(float dt);
    void PutOnPlate();
    void NibbleOff();
    void FinishPlate();
    void Celebrate();
    void LetPlatesFly();
    void ChangePlate();
    void SlidePlate(float dt);

    void Decide();
    void AnswerForLast(bool rejects);
    void WaitForQuiet(bool rejects);
    bool IsCookCross() const;
    void AwaitPatience();
    bool IsAsking() const;  ///< and her time runs
    void Accept();
    void Reject();
    void PutAway();
    void EmptyPlate();
    void ForgetLast();
    void SpoilPlate();

    void SwitchCamera();
    void MoveCamera(float dt);

    Nodes                             Plates;
    std::vector<int>                  Served;  ///< plates that were begun, until it was the turn of each
    int                               CurrentPlate = 0;
    std::vector<Slot>                 Slots;  ///< the steps, then what doesn't belong on the plate
    int                               StepCount = 0, StepsDone = 0;
    std::array<bool, IngredientCount> Available{};  ///< not yet on the plate
    std::array<bool, IngredientCount> WasShown{};   ///< in vain
    int                               MostWrong = 0, WrongInRow = 0;
    int                               Needed = -1, Presented = -1;
    int                               PlatesDone    = 0;
    int                               Streak        = 0;      ///< ingredients taken for this plate
    bool                              IsHandingOver = false;  ///< what is presented, onto the plate
    bool                              WasNibbled    = false;
    float                             InSight       = 0;  ///< seconds for which he has seen it
    TurnTime                          Pace;
    float                             Patience = 0;   ///< seconds for which she holds it up; 0: until he has decided
    int                               Last     = -1;  ///< what she has put away before, for him or by herself
    std::optional<bool>               WasLastNeeded;  ///< that, or what he took; none after a mistake
    Stages                            Stage      = Stages::Playing;
    float                             Duration   = 0;  ///< seconds; 0: no limit
    float                             PlateTimer = 0;  ///< seconds for which a full plate is still shown
    float                             PlateSlide = 0;  ///< from -1, where they come from, past 0, before her, to 1, where they go

    bool                            AnimalMode = false;
    std::array<HandleTo<Node_K>, 3> Animals;
    bool                            IsRefusing = false;  ///< the animal puts its ingredient away

    struct SlidingCamera {
        MissionPath Eye, Target;
        int         Side     = 0;
        float       Share    = 0;  ///< of the way from side 0 to side 1
        bool        IsMoving = false;
    } Camera;
};
