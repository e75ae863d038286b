#pragma once

#include "Vocabulary/InstanceList.h"
#include "Volumes/VolumeDelayedStart_G.h"

class CreaturesMove_G;
class IT_Switch;
class ThingMarks;
struct MissionRecord;

/// The level designer's volume for everything. A player who enters gets a text and fires its event: the volume's
/// animations start, its "PLAYMPEG" and "PLAYRTC" lines play, and it leaves the world. That is remembered: wherever the level is
/// rebuilt, all stands as the event has left it.
///
/// Parameters of the volume: 0 the text, 1 above 0 when only he who comes from behind it gets the text (a sign also speaks to
/// who stops before it), 2 is 1 when the companion speaks it, 3 a state: who has been in that knows what a text that is told once
/// has to say.
class EvenementVolAgent_G : public AgentClassOf<EvenementVolAgent_G, VolumeDelayedStart_G> {
public:
    ~EvenementVolAgent_G() override { All.Remove(*this); }

    void Reset() override;
    void OnRegisterInGame(HandleTo<Game_K> game) override;
    void OnUnRegisterFromGame(HandleTo<Game_K> game) override;

    void OnEnter(HandleTo<Agent_K> agent) override;
    void OnStay(HandleTo<Agent_K> agent) override;
    void OnLeave(HandleTo<Agent_K> agent) override;
    void DelayedStart(HandleTo<Agent_K> agent) override;

    void Fire(HandleTo<Agent_K> agent);
    /// Shows what has happened, in all of them below the node; in the whole level without one.
    static void RestoreDone(const ThingMarks& done, const Node_K* root);

    bool AwaitsButtonOf(const CreaturesMove_G& mover) const override;
    void OnButton(HandleTo<Agent_K> agent) override;  ///< fires it, or lets him read its sign

    /// Fires when a player inside turns to the volume's node and presses the action button.
    int FacingBehavior(int code, BehaviorEntry& entry);
    /// Fires when the waited agent has left the world.
    int WaitBehavior(int code, BehaviorEntry& entry);

    static constexpr BehaviorList OwnBehaviors{
        &K_Behavior<&EvenementVolAgent_G::FacingBehavior>,
        &K_Behavior<&EvenementVolAgent_G::WaitBehavior>,
    };

    HandleTo<Agent_K> WaitedAgent;
    bool              IsEnabled = true;  ///< a mission may keep it silent

private:
    bool IsSilenced() const;
    bool StopsGame() const { return !IsPlainText && !IsSpoken; }  ///< its text does, in a box
    bool AddWaitingPlayer(HandleTo<Agent_K> player);
    bool IsKnownTo(const CreaturesMove_G& reader) const;
    bool SaysWhatToDo() const;  ///< and doesn't only tell something
    bool IsDue() const;         ///< its mission is on, if it belongs to one
    bool IsTextNeeded(const CreaturesMove_G& reader) const;
    bool IsAskedForText(const CreaturesMove_G& reader) const;
    bool IsLookingAhead(const CreaturesMove_G& reader) const;
    bool IsReadBy(const CreaturesMove_G& reader) const;  ///< he stands beside the sign, or a step away and looks at it
    bool MayBeReadAgain(const CreaturesMove_G& reader) const;
    void ShowText(const Agent_K& player) const;
    void SpeakText() const;
    bool FireForFacingPlayer();
    bool IsFacedBy(const CreaturesMove_G& mover) const;
    void RunActionLines() const;
    void ShowDone();

    IT_Switch* FindSwitch() const;

    static inline InstanceList<EvenementVolAgent_G> All;

    bool NeedsPreviousDone = false;  ///< "ACTIVE_IF_PREVIOUS_DONE": the brother before it must have left the world
    bool NeedsAction       = false;  ///< "ACTION_DANS_VOLUME"
    bool IsAlwaysActive    = false;  ///< "ALWAYS_ACTIVE": stays in the world
    bool FlipsSwitch       = false;  ///< "SWITCH_MODE": the one of its son "SWITCH"
    bool IsPlainText       = false;  ///< "INGAME_TEXT_NO_DORVAUX": over the picture, without a box
    bool IsTextLocal       = false;  ///< "TEXT_ONLY_HERE": that goes soon after he has left
    bool IsToldOnce        = false;  ///< "TEXT_ONCE": to who needs it, but in no fight or race
    bool IsOfMoment        = false;  ///< "TEXT_AT_ONCE": that is of no use later, waits for nothing, and doesn't come back
    bool IsOnSign          = false;  ///< "TEXT_ON_SIGN": that is told again to who stops at it, or presses the button there
    bool IsUnlabelled      = false;  ///< "UNLABELLED": no board is to be seen there, and none is offered to be read
    bool HasSpoken         = false;  ///< since the level began
    bool IsRead            = false;  ///< and he hasn't taken a step since the words went
    bool IsSpoken          = false;
    bool TextNeedsFacing   = false;
    bool IsDone            = false;  ///< outlasts a reset
    int  TextId            = 0;      ///< 0: none
    int  KnownFrom         = 0;      ///< the state; 0: none

    Name_K SaveKey = 0;  ///< see MakeSaveKey

    float QuietTime = 0;  ///< seconds without any words on the screen, while he is there

    const MissionRecord*             Mission = nullptr;  ///< "ONLYWHENMISSION": that must run, but not for who asks
    DynArray_K<HandleTo<Agent_K>, 4> Waiting;            ///< players inside who haven't fired it
};
