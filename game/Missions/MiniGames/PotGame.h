#pragma once

#include "Missions/MiniGames/KitchenGame.h"
#include "Missions/MissionPath.h"

class InGamePlayer_G;

/// The two games at the soup pot. Ingredients stand at stations around it (the sons POS1 to POS4), each marked with a
/// button. What the cook grabs flies into the pot along the station's first son, a spline, and counts a point.
/// Between two turns they are drawn anew in every frame, like a wheel of fortune; nothing is asked until it stands still.
/// The sons of the son DEF_JUICE, one for each ingredient, are seen in the pot after it.
/// With a QUICKENING of 4 what passes from one answer to the next question becomes quicker with each point, up to four times.
class PotGame : public KitchenGame {
public:
    static constexpr int MaxStations = 4;

    /// A button, and where in the world it is shown.
    struct Prompt {
        int   Button = 0;
        Vec3f Anchor;
    };
    /// Places among the volume's icons.
    struct PageIcons {
        int GaugeTop, FirstSegment, Frame, Halo;
    };
    /// The button that was pressed last, or should have been.
    struct Answer {
        Prompt Given;
        bool   IsRight = false;
        bool   IsGiven = false;  ///< else his time has run out
        float  Glow    = 0;      ///< from 1 to 0, while it is shown
    };

    bool HasWhatItNeeds() const override;
    void Setup(bool restart) override;
    void Abandon() override;
    bool WaitBeforeSuccess() const override { return true; }

    float GetCompletion() const { return K_MinFloat(static_cast<float>(Score) / static_cast<float>(Goal), 1); }
    int   GetScore() const { return Score; }
    bool  IsDrawingLots() const { return TurnDelay > 0 && !Grabbing; }  ///< between two turns
    bool  IsWaitingForButton() const { return TurnDelay <= 0 && !Grabbing && !Flying; }
    /// One for each station; none while an ingredient flies.
    const std::vector<Prompt>& GetPrompts() const { return Prompts; }
    int                        GetTargetStation() const { return Target; }
    Handle_K                   GetWantedIcon() const;
    const Answer&              GetLastAnswer() const { return LastAnswer; }
    bool                       IsOver() const { return IsCooked || IsWon() || IsLost() || SuccessDelayArmed; }
    virtual PageIcons          GetPageIcons() const = 0;

protected:
    PotGame(int usualGoal, int stopText) : KitchenGame(stopText), UsualGoal(usualGoal) {}

    struct Station {
        HandleTo<Node_K> Node;
        MissionPath      Flight;
        int              Ingredient = 0;
    };

    virtual int   GetMostIngredients() const                          = 0;
    virtual float GetShownCompletion(const InGamePlayer_G& hud) const = 0;

    int  GetStationCount() const { return static_cast<int>(Stations.size()); }
    bool IsComplete() const { return Score >= Goal; }
    bool IsPranked() const { return KitchenGame::IsPranked(GetCompletion()); }

    // ---- A turn ----------------------------------------------------------------------------------------------

    void Play(float dt) override;
    /// Sets out ingredients and buttons, for one frame or for the turn.
    virtual void             DrawTurn() = 0;
    virtual void             BeginTurn() {}
    virtual bool             IsLastTurnOver() const { return false; }  ///< the soup is lost
    virtual void             AwaitAnswer(float dt) = 0;
    virtual void             Grab()                = 0;  ///< what is wanted
    virtual HandleTo<Node_K> GetGrabber() const;
    virtual bool             IsThrownByAll() const { return false; }  ///< all that was set out flies with what is wanted
    bool                     IsLastThrow() const { return Score + 1 >= Goal; }

    void HideIngredients();
    void ShowSetOut();                 ///< again, after it was hidden
    void ShowJuiceOf(int ingredient);  ///< -1: of none
    void SetOut(int station, int ingredient);
    /// With a button that no station before it has.
    void AddPrompt(int station, const Vec3f& offset);
    void ChooseTarget();
    bool IsRightPressed() const { return !IsDeaf() && IsPressed(TargetButton); }
    bool IsWrongPressed() const { return FindWrongPress() >= 0; }
    // The two ways to answer.
    void TakeWanted();
    bool LosePoint();       ///< false: it was his first slip, and he keeps it
    void BeginTurnDelay();  ///< shorter by what the last pause and the last flight took too long

    std::vector<Station> Stations;
    Nodes                Ingredients;  ///< each has the volume's icon of its index
    Nodes                Juices;       ///< of each ingredient, where there are any
    std::vector<Prompt>  Prompts;
    int                  Target    = 0;  ///< the station that holds what the soup needs
    float                TurnDelay = 0;  ///< seconds
    bool                 Grabbing  = false;
    bool                 Flying    = false;

private:
    std::vector<Station> FindStations() const;
    Nodes                FindIngredients() const;

    int  FindWrongPress() const;  ///< a button; -1: none
    void ShowAnswer(int button, bool isRight);
    /// So many times as quick as at first.
    float GetHaste() const { return std::lerp(1.0f, Quickening, GetCompletion()); }
    void  ShuffleTurn(float dt);
    void  Throw();
    void  Fly(float dt);
    void  MoveFlying(float share);

    bool IsGaugeFull() const;
    void Celebrate();
    void Close();
    void Win();

    const int UsualGoal;
    int       Goal          = UsualGoal;
    float     Quickening    = 1;
    int       Score         = 0;
    int       TargetButton  = 0;
    int       LastWanted    = -1;  ///< the ingredient of the last turn; -1: none yet
    int       FlightStation = 0;
    float     FlightShare   = 0;
    Answer    LastAnswer;
    bool      IsCooked  = false;
    bool      IsClosing = false;
};
