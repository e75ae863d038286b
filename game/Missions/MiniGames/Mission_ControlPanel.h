#pragma once

#include "Missions/MiniGames/MiniGame.h"

class AnimatedAgent_K;
class IT_Switch;

/// A row of switches that must be brought into twelve patterns, or as many as "PATTERNS" says, one after the other. The player steps
/// sideways from stand to stand, and at each works the two switches in front of him. Each pattern puts out a light of the panel, and every
/// third one sets a part of the machine going: the lights stand in rows of four, or as many as "LIGHTS_IN_ROW" says, and the last one of a
/// row is for that part. It can't be lost. But with "PATIENCE" a pattern stands only for so many seconds, and rattles before it gives way
/// to another one, which then stands longer. A second number says by how many seconds each solved one shortens that.
///
/// DEFINITION_SWITCH, DEFINITION_DUMMYPOS and DEFINITION_ANIMNODE link switches, stands and the machine's parts; the
/// lights are the sons of DEFINITION_BOUTONS. DEFINITION_ASKED links switches that show the pattern, one for each.
///
/// DEFINITION_SLEEPER links somebody who sleeps beside it. A switch that is moved although it stood right makes him stir, and so does the
/// rattling; with the next one, or when the time is up, he wakes: the last pattern must be solved again, and until he has dozed off none is
/// shown, and none counts. One that is set lulls him. His "TEXT" tells of both. In the end the din wakes him anyway.
class Mission_ControlPanel : public MiniGame {
public:
    static constexpr MissionType OwnType = MissionType::ControlPanel;

    bool HasWhatItNeeds() const override;
    void Setup(bool restart) override;
    void Start() override;
    void ShowWon() override;
    void OnPlayerAdded(Creatures_G& player) override;
    bool WaitBeforeSuccess() const override { return true; }
    bool IsMiniGame() const override { return IsWon() || SuccessDelayArmed; }
    bool CanBeLeft() const override { return IsUndecided(); }

    bool IsShuffling() const { return ShuffleTime > 0; }
    int  GetSwitchCount() const { return static_cast<int>(Switches.size()); }
    /// The first that isn't as the pattern has it; none: their number.
    int FindWrongSwitch() const;

    // ---- For the player's mover ------------------------------------------------------------------------------

    int     GetStand() const { return Stand; }
    void    SetStand(int stand) { Stand = stand; }
    Node_K* GetStandNode(int stand) const;  ///< null when there is no such stand
    /// That takes him from his stand to another one in so many seconds.
    Vec3f GetStepVelocity(int stand, float duration) const;
    void  FlipSwitch(bool right);

private:
    void Play(float dt) override;

    IT_Switch* GetSwitch(int index) const;
    IT_Switch* GetSwitchInReach(bool right) const { return GetSwitch(2 * Stand + right); }
    void       ReadSwitches();
    void       ReadStands();
    void       PutPlayerAtPanel();  ///< its state and its camera
    void       TakePlayerToStand();

    void             FollowPad();
    void             Flip(bool right, Anim::Id away, Anim::Id back);
    void             DrawPattern();
    void             Shuffle(float dt);
    void             LosePatience(float dt);
    AnimatedAgent_K* FindSleeper() const;
    void             DisturbSleeper();
    void             AwaitSleep(float dt);
    void             LoseLastPattern();
    bool             IsPatternSet() const { return FindWrongSwitch() == GetSwitchCount(); }
    void             CountPattern();
    void             PutOutLight();
    void             ShowAsSet(bool isSet);
    bool             HasCheered();

    Nodes            Switches, Asked, Stands, Machines, Lights;
    std::vector<int> Pattern;            ///< the position that each switch must have
    int              PositionLimit = 0;  ///< the last one that all switches have
    int              Stand         = 0;
    int              PatternCount = 0, Solved = 0;
    size_t           LightsInRow = 0, NextLight = 0, NextMachine = 0;
    float            ShuffleTime = 0;  ///< seconds until the next pattern stands
    float            SetFor      = 0;  ///< seconds since the switches came to stand as the pattern has it
    float            AskedFor    = 0;  ///< seconds since the pattern stands
    float            Patience    = 0;  ///< seconds; 0: for ever
    float            Hurry       = 0;  ///< seconds of it that each solved pattern takes away
    float            EndDelay    = 0;
    bool             HasStirred  = false;  ///< the sleeper, since the last pattern was set
    float            AwakeFor    = 0;      ///< seconds until he sleeps again
};
