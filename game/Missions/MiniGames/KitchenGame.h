#pragma once

#include "Missions/MiniGames/MiniGame.h"
#include "Missions/OpeningWords.h"

class AnimatedAgent_K;
class Skel_K;

/// A mini-game of the cook, who stands at her table while the game tells her what to do. In some, animals work for her.
/// Whoever DEF_ONLOOKER names laughs at her slips, and has a surprise when the dish is done: what it leaps into, or out of, splashes.
/// It is played alone, or as a part of the trial (MODE_MORVENTIMAKING) or of a heist (MODE_HEIST), which keep the time.
class KitchenGame : public MiniGame {
public:
    void Setup(bool restart) override;
    void OnStarted() override;
    void Update(float dt, bool paused) override;
    void OnFailure(bool ask) override;
    bool SkipsStartTutorials() const override { return OpeningWords::AreThere(GetVolumeNode()); }
    /// Tells the player, and lets the cook give up. True once she has.
    bool RequestStop() override;
    /// In the story, as long as it isn't over.
    bool CanBeLeft() const override;
    bool IsSettled() const override { return CookKnows || MiniGame::IsSettled(); }
    /// The button of the pause goes on like any other while she cheers.
    bool FreezesPlayerInput() const override { return !IsWon() && IsCookCheering(); }
    /// Asked in each frame once the trial's time is up: what he has begun then may still count.
    virtual bool HasLastTurn() { return false; }

    /// Seconds for a task in the kitchen; 0: no limit. In a normal game no more than its volume's MOSTTIME: of half a minute, that adds
    /// half.
    static float GetLimitOf(const MissionTemplate_G& task);

protected:
    /// The text tells that it was stopped.
    explicit KitchenGame(int stopText) : StopText(stopText) {}

    static constexpr int   ButtonCount = 4, AllButtons = 8;
    static constexpr float Full = 0.99f;  ///< a gauge or a dish that has come so far

    /// Its sounds come from that son.
    void OpenSounds(std::string_view son);
    /// The volume's node, and all below it.
    void ShowThings();
    /// In place of Abandon, for games that leave the level's conditions and groups as they are.
    void LeaveQuietly();

    bool        IsPartOfAnother() const { return InTrial || InHeist; }
    float       GetLimit() const { return GetLimitOf(*this); }
    static void GiveTimeToParents(float seconds);
    /// On the bar that all mini-games have. Without a span it stays full.
    void ShowTimeOf(float span) const { ShowTimeOf(span, Elapsed); }
    void ShowTimeOf(float span, float used) const;

    /// Seconds that a turn leaves him, as TURN_TIME says: at the beginning, and with a second number fewer at the end.
    struct TurnTime {
        float At(float completion) const { return std::lerp(First, Last, K_Clamp(completion, 0, 1)); }

        float First = 0, Last = 0;
    };
    TurnTime ReadTurnTime(float least) const;

    /// After a wrong press she hears no right one for a moment, and another wrong one begins it anew: nobody hammers his way through.
    void        TurnDeaf(float seconds = ToBeHeard) { Deafness = seconds; }
    bool        IsDeaf() const { return Deafness > 0; }
    static bool IsAnyPressed(int buttons = ButtonCount);  ///< of the first ones
    /// He reads how it goes, and hasn't begun to play: nothing runs out yet.
    bool IsBeingExplained() const { return IsReading; }
    /// To who hammers on his buttons.
    virtual int GetAdvice() const;

    /// False while nobody has asked for a stop.
    bool FollowStop();
    bool IsStopRequested() const { return StopRequested; }
    bool HasStopped() const { return Stopped; }

    // ---- The cook --------------------------------------------------------------------------------------------

    /// The animation of so many numbers further.
    static Anim::Id AnimAfter(Anim::Id first, int offset) { return static_cast<Anim::Id>(first + offset); }
    static void     LetCook(Anim::Id action);
    static void     ShowStartOf(Anim::Id action);
    bool            LetCookRefuse(int ingredient = 0) const;  ///< false: she has never learned to
    void            LetOnlookerLaugh() const;
    /// With PRANKS the cubs play tricks from the middle of a game on, unless it is to be easy. He is told of them once.
    bool IsPranked(float completion) const { return HasPranks && completion >= 0.5f; }
    void TellOfPrank(int text);
    /// His first slip costs nothing, and he is told once more how it goes. False from then on.
    bool ForgivesSlip();
    /// She has done it! The praise comes while her paws are up: a text box holds her still. Any press goes on.
    void        LetCookCheer(int praiseText);
    bool        IsCookCheering() const { return PraiseText >= 0 || ReadPraise >= 0 || IsCookAt(Anim::Won); }
    static bool IsCookBusy();
    static bool IsCookAt(Anim::Id action);  ///< the cook does that, or is about to begin it

    static void ShowEffect(Name_K effect, HandleTo<Node_K> place);

    // ---- Animals and dishes: nodes with a skeleton. Any of them may have gone. -------------------------------

    static AnimatedAgent_K* GetAnimal(HandleTo<Node_K> node);
    static void             LetAnimal(HandleTo<Node_K> node, Anim::Id anim);
    static bool             IsAnimalAt(HandleTo<Node_K> node, Anim::Id anim);
    /// And is seen to: the pose before it is left.
    static bool HasBegun(HandleTo<Node_K> node, Anim::Id anim);
    /// When the animation that the node plays reaches its target; below 0: it never does.
    static float   GetTouchTime(HandleTo<Node_K> node);
    static Skel_K* GetSkeleton(HandleTo<Node_K> node);
    static void    ShowPart(HandleTo<Node_K> node, Name_K part, bool show);

    /// The cook, or an animal, has got hold of what it reaches for. Asked in each frame until it has: what whole frames
    /// make a touch late by, the next one comes earlier.
    bool HasTouched(HandleTo<Node_K> node, float dt);

    bool InTrial = false;
    bool InHeist = false;

private:
    static constexpr float ToBeHeard = 0.5f;  ///< seconds

    void        FollowReader(float dt);
    void        KeepExplaining(bool plays);
    void        FollowDeafness(float dt);
    void        FollowCheer(float dt);
    void        FollowLeap();
    int         JudgeTime(MissionRecord& record, int praiseText) const;  ///< a text, or none
    static bool CompareWithCook(MissionRecord& record);

    const int    StopText;
    OpeningWords Words;
    bool         IsReading     = false;
    float        ReadingTime   = 0;   ///< seconds
    int          Explanation   = -1;  ///< the text that tells how it goes, until he plays on
    bool         HasPranks     = false;
    bool         IsPrankTold   = false;
    bool         StopRequested = false;
    bool         Stopped       = false;
    bool         CookKnows     = false;  ///< how it ends: she cheers, or gives up
    float        TouchLag      = 0;      ///< seconds that touches have come too late, all together
    int          PraiseText    = -1;     ///< still to be shown
    int          ReadPraise    = -1;     ///< is shown: she cheers until he has read it
    float        PraiseDelay   = 0;      ///< seconds
    float        CheerTime     = 0;      ///< seconds
    bool         HasSlipped    = false;
    float        Deafness      = 0;  ///< seconds left
    int          Unheard       = 0;  ///< presses, one after the other

    HandleTo<Node_K> Onlooker;
    bool             HasLeapt = false;  ///< into the dish
};
