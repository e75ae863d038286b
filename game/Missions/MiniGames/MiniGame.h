#pragma once

#include "Missions/MissionTemplate_G.h"
#include "Vocabulary/Anims.h"
#include "Vocabulary/InputActions.h"
#include "Vocabulary/States.h"

#include <vector>

struct InputState;

/// A mission that is played at one place, with a camera and buttons of its own. Its things lie below its volume's node.
class MiniGame : public MissionTemplate_G {
public:
    void Setup(bool restart) override;
    /// Plays while there is a player and nothing blocks the game.
    void Update(float dt, bool paused) override;
    void Abandon() override;
    /// He leaves the place, unless somebody has sent him away already.
    void ReleasePlayer() override;

    /// Nothing that the player does counts any longer: its pages close.
    virtual bool IsSettled() const { return IsWon() || IsLost(); }
    /// A picture of the volume, for the page. Null past the end.
    Handle_K GetIcon(int index) const;

protected:
    using Nodes = std::vector<HandleTo<Node_K>>;

    static constexpr std::string_view SoundObject = "SOUND_SOUP";

    /// The player is there.
    virtual void Play(float dt) = 0;

    // At any depth below the volume; the lists hold at most so many.
    Node_K* FindNode(std::string_view name) const;
    Nodes   FindSonsOf(std::string_view name, int most) const;
    Nodes   FindLinksOf(std::string_view name, int most) const;
    // The node alone; nothing for one that has gone.
    static void ShowNode(HandleTo<Node_K> node);
    static void HideNode(HandleTo<Node_K> node);

    static const InputState& GetAction(InputAction action);
    static bool              IsPressed(int button);  ///< of the mini-games, from 0
    /// Afresh, when he is in that state already.
    static void PutPlayerIn(State state);
    /// Unless it plays.
    void KeepSounding(Name_K sound);

    /// What a win adds to the time of the mission that it is part of.
    float       GetBonusTime() const;
    static void GiveTimeToTrial(float seconds);
    static void GiveTimeToHeist(float seconds);

private:
    Nodes Limited(Nodes nodes, int most, std::string_view name) const;
};
