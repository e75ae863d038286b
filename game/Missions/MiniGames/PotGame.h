#pragma once

#include "Missions/MiniGames/KitchenGame.h"
#include "Missions/MissionPath.h"

/// The two games at the soup pot. Ingredients stand at stations around it (the sons POS1 to POS4), each marked with a
/// button. What the cook grabs flies into the pot along the station's first son, a spline, and counts a point.
/// Between two turns the buttons are drawn anew in every frame, like a wheel of fortune.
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
        int GaugeTop, FirstSegment, Frame;
    };

    bool HasWhatItNeeds() const override;
    void Setup(bool restart) override;
    void Abandon() override;

    float GetCompletion() const { return K_MinFloat(static_cast<float>(Score) / static_cast<float>(Goal), 1); }
    int   GetScore() const { return Score; }
    bool  IsWaitingForButton() const { return TurnDelay <= 0 && !Grabbing && !Flying; }
    /// One for each station; none while an ingredient flies.
    const std::vector<Prompt>& GetPrompts() const { return Prompts; }
    int                        GetTargetStation() const { return Target; }
    Handle_K                   GetWantedIcon() const;
    virtual PageIcons          GetPageIcons() const = 0;

protected:
    PotGame(int goal, int stopText) : KitchenGame(stopText), Goal(goal) {}

    struct Station {
        HandleTo<Node_K> Node;
        MissionPath      Flight;
        int              Ingredient = 0;
    };

    virtual int GetMostIngredients() const = 0;

    bool IsComplete() const { return Score >= Goal; }
    int  GetStationCount() const { return static_cast<int>(Stations.size()); }
    void HideIngredients();
    void HideThrownIngredient();

    // A turn.
    bool IsBetweenTurns() const { return TurnDelay > 0 && !Grabbing; }
    void BeginTurnDelay();
    void SetOut(int station, int ingredient);
    /// With a button that no station before it has.
    void AddPrompt(int station, const Vec3f& offset);
    void ChooseTarget();
    bool IsRightPressed() const;
    bool IsWrongPressed() const;
    void LosePoint();
    void Throw();
    /// True when it has fallen into the pot.
    bool Fly(float dt);

    std::vector<Station> Stations;
    Nodes                Ingredients;  ///< each has the volume's icon of its index
    std::vector<Prompt>  Prompts;
    int                  Target    = 0;  ///< the station that holds what the soup needs
    float                TurnDelay = 0;  ///< seconds
    bool                 Grabbing  = false;
    bool                 Flying    = false;

private:
    std::vector<Station> FindStations() const;
    Nodes                FindIngredients() const;

    const int Goal;
    int       Score         = 0;
    int       TargetButton  = 0;
    int       FlightStation = 0;
    float     FlightShare   = 0;
};
