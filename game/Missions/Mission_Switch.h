#pragma once

#include "Missions/MissionTemplate_G.h"

class IT_Carrying;

/// Do one thing, most often in the end volume. A define of the volume says which. With RETURNSAFTERFALL and a text's number,
/// the thing that he lets go of in a fall lies where it was at first again, and he is told so. With TTMISSED and the numbers
/// of four texts, whoever hasn't lured the enemy as he should reads why: he wasn't at the son BAIT, went from there too soon, or was
/// struck there or elsewhere; the first time that only scares him, as TTSCARE has a text for. The nose leads to that. Whom it misses there
/// it misses for good: it runs on to the goal. What a son BARRIER links bars the way: TTONWARD has a text for what is to be done when one
/// of those is broken, two, and so on; and then the enemy takes his run-up from that one of its sons RUNUP, if there is one. With TTFEINT
/// and a text's number he only makes believe that he charges, once, at somebody at BAIT when one thing is left in his way, and then comes
/// at once at where he stood meanwhile, wherever that was. With TTSHUTIN he lies where he was lured to, as its first text tells, and is to
/// be shut in with the button at the son ACTIONHELPER; with the second one he is out again. What he brings past a son LAMP lights it, for
/// good: its animations show that. Those of a son ALARM begin each time that he brings it there, and its TEXT tells what comes, so many
/// seconds later; with PEACE and seconds only when he looks there, and has had it for so long without an attack. With BOUT it begins,
/// wherever he looks, until he has beaten off who comes, and then the next one does; who comes is below a son BOUTS, which goes along with
/// him, and the view turns to it. Nobody uses what he brings before he has won them all, as the TEXT of BOUTS tells who tries. What a son
/// GUST then touches in his hands lies a step behind him, or before the wind's ALARM if he is past that, as its TEXT tells; but one with
/// animations is a foe, beaten off by who swings it in time, which the first one shows, and the second one that he hasn't: he sees the
/// button while that would be in time, which begins with the third one, and TEXTMISSED tells who has swung it too soon. TEXTUNBEATEN
/// praises who has won all bouts and never lost it to any. While such a foe comes, nobody gets to use what he brings.
class Mission_Switch : public MissionTemplate_G {
public:
    static constexpr MissionType OwnType = MissionType::Switch;

    enum class Goal {
        Now,
        Enter,
        StandOnJumpPoint,
        LandOnJumpPoint,
        Action,
        CarryOwnObject,  ///< one of those below the volume
        CarryNamedObject,
        UseNamedObject,
        DropObjects,  ///< each of those below the volume into its zone
        KillEnemies,
        LureFirstEnemy,  ///< into the end volume
        LureNamedEnemy,
        None,
    };
    struct Task {
        /// The last of its defines that names a goal counts.
        static Task Of(const Node_K* node);

        Goal   What = Goal::None;
        Name_K Name = 0;  ///< of the object or the enemy
    };

    bool HasWhatItNeeds() const override;
    void Setup(bool restart) override;
    void OnStarted() override;
    void Update(float dt, bool paused) override;

    bool                        GetSmellTarget(Vec3f& position) const override;
    std::optional<MissionTally> GetTally() const override;     ///< of enemies, things to bring, or what bars the way
    std::optional<int>          GetWordsNow() const override;  ///< how to get back what a thief has, or the way that is open
    /// Who is after what he brings, among the gusts; null while none is near.
    const Node_K* FindFoe() const;
    void          KeepFlamesOn(const Node_K* load) const;
    /// What the hero should see: who comes in a bout, until they have met; what he brings it to, as he comes there and after the last one;
    /// and the enemy to lure, while he stands at the bait.
    const Node_K* FindWhatHeAwaits() const;

    void OnGameLogicStarted() override;
    void OnEnemyKilled(DummyGen& spawnPoint) override;
    void OnVolumeEntered(VolumeAgent_K& volume, HandleTo<Agent_K> agent) override;
    void OnVolumeEnteredByEnemy(VolumeAgent_K& volume, HandleTo<Agent_K> agent) override;
    void OnVolumeLeft(VolumeAgent_K& volume, HandleTo<Agent_K> agent) override;
    void OnObjectSettled(Agent_K& object) override;
    void OnObjectBroken(IT_Break& object) override;

    /// It still has to be brought somewhere.
    bool IsToBring(const IT_Carrying& thing) const;
    /// A hero who puts that down here would have to fetch it again, for the errand that runs.
    static bool IsWantedElsewhere(const IT_Carrying& load);
    /// Where a hero who lays that down now sees it taken in; none: before him, as anywhere else.
    std::optional<Vec3f> FindPlaceFor(const IT_Carrying& load) const;

private:
    static constexpr int   MaxGenerators = 32;
    static constexpr float WayToBait     = 3.5f;  ///< seconds

    /// How he hasn't lured the enemy: the numbers of the texts about it.
    enum class Missed { WasElsewhere, LeftTooSoon, WasTooLate, WasStruckElsewhere };

    Name_K         GetFightKey() const;
    void           TakeInWhatWasBrought() const;
    void           ListGenerators();
    void           AddGenerator(const Node_K& node);
    DummyGen*      FindUnbeatenGenerator() const;
    const Agent_K* GetFirstEnemy() const;

    void               ShowButton(bool works) const;
    bool               IsDoneInEndVolume(const CreaturesMove_G& player) const;
    Agent_K*           GetWantedLoad() const;
    const Node_K*      FindZoneOfLoad() const;
    const Node_K*      FindPlaceInZone() const;
    bool               MayUseLoad() const;
    bool               IsArriving() const;
    bool               HoldsOverZone(const CreaturesMove_G& player) const;
    void               HandOver(Agent_K& load) const;
    void               WatchLoad(const CreaturesMove_G& player, float dt);
    void               WatchGusts(const CreaturesMove_G& player, float dt);
    void               WatchCharge(CreaturesMove_G& hero, float dt);
    void               WatchBait(const CreaturesMove_G& enemy, const CreaturesMove_G& hero);
    void               RunOn(CreaturesMove_G& enemy, const CreaturesMove_G& hero) const;
    void               TellWhyNot(Missed how, bool isScared = false) const;
    void               GiveTime(CreaturesMove_G& enemy, CreaturesMove_G& hero, float dt);
    void               ShowCrash(CreaturesMove_G& enemy, CreaturesMove_G& hero, float dt);
    void               LightLamps(const CreaturesMove_G* bearer);
    Vec3f              FindPlaceInLee() const;
    void               DropSpent(CreaturesMove_G& bearer) const;
    bool               ShowWhenToSwing(Node_K& foe, bool comes, float away, float dt);
    int                CountBouts() const;
    bool               MayCome(const Node_K& foe) const;
    void               TurnBouts(const CreaturesMove_G& bearer) const;
    void               RaiseAlarms(const CreaturesMove_G& bearer, float dt);
    void               Feint(CreaturesMove_G& enemy, CreaturesMove_G& hero);
    void               ComeAtOnce(CreaturesMove_G& enemy, const CreaturesMove_G& hero, float dt);
    bool               IsByBait(const CreaturesMove_G& enemy, const CreaturesMove_G& hero, float there) const;
    bool               IsTrapped(const Agent_K* lured, const CreaturesMove_G& hero) const;
    bool               CanShutIn(const CreaturesMove_G& hero) const;
    bool               IsShutIn(const CreaturesMove_G& hero, float dt);
    const Node_K*      FindSmellNode() const;
    int                FindNearestEnemy() const;
    const IT_Carrying* FindThingToFetch() const;
    std::optional<int> GetWordsOfThief() const;

    DynArray_K<Node_K*>         FindGusts() const;
    DynArray_K<const IT_Break*> FindBarriers() const;
    int                         CountBroken() const;
    std::optional<Vec3f>        FindGoalOfCharge(const CreaturesMove_G& enemy) const;

    Task               Wanted;
    DynArray_K<int, 8> Generators;              ///< places in the level's list
    int                Prey = -1;               ///< the one of them that the nose leads to, until it is beaten
    HandleTo<Agent_K>  Held;                    ///< the wanted load, in the last frame
    HandleTo<Agent_K>  Lured;                   ///< the wanted enemy, once it has been in the end volume
    bool               IsSkidding     = false;  ///< the enemy to lure, after a charge
    bool               IsButting      = false;  ///< the same, the hero
    bool               HasFeinted     = false;
    bool               MeansIt        = false;      ///< the same, and comes at him wherever he is
    float              LiesFor        = 0;          ///< seconds, where he was lured to
    bool               HasButted      = false;      ///< the same, since something has burst
    bool               HasWaited      = false;      ///< the hero, at the bait, when it began to charge
    bool               IsAtBait       = false;      ///< still, when it reared up
    float              ReadsOn        = 0;          ///< seconds, about that
    float              AwaitsIt       = 0;          ///< seconds, at the bait or between it and what bars the way
    float              TimeToGetThere = WayToBait;  ///< until it charges wherever he is
    struct {
        float Lasts = 0;  ///< seconds; 0: none is seen
        Vec3f Eye;
        bool  HasBurst = false;               ///< in the last frame
    } Crash;                                  ///< of the enemy to lure, into what bars the way
    uint32_t             LitLamps   = 0;      ///< a bit for each
    float                TouchedFor = 0;      ///< seconds, by the foe among the gusts
    float                FoeAway    = 0;      ///< in the last frame
    bool                 IsSwinging = false;  ///< what he brings, in the last frame
    float                SwungFor   = 0;      ///< seconds, then
    bool                 IsTooSoon  = false;  ///< that swing
    bool                 IsAtNobody = false;  ///< the same: no foe was there when it began
    int                  Misjudged  = 0;      ///< such ones, since he has last met a foe
    float                Winded     = 0;      ///< seconds, by such a one: the next swing is none
    float                Calm       = 0;      ///< seconds after a foe, before any wind
    int                  BoutsWon   = 0;
    bool                 IsWindTold = false;  ///< of the alarms of the wind only the first one tells what comes
    bool                 IsUnbeaten = true;   ///< no foe has put out what he brings
    bool                 HasStruck  = false;  ///< a foe: the next ones leave him less time
    bool                 IsInBout   = false;  ///< since the last alarm, until who comes has met him
    bool                 HasSeenWay = false;  ///< since he holds what he brings
    bool                 LooksForIt = false;  ///< since that was put out, until he has come to himself, and no key is held
    float                Peace      = 0;      ///< seconds since he took what he brings, or was attacked
    std::array<Vec3f, 2> Trail;               ///< where he has just been with it, the last one first
    int                  FallText      = -1;  ///< below 0: what falls stays where it lands
    int                  WarningText   = -1;  ///< of the last alarm
    float                WarnsIn       = -1;  ///< seconds; below 0: it has been told
    bool                 StopsCarrying = true;
    bool                 HidesCarried  = false;
    float                SincePlace    = 1;      ///< seconds since he could put what he brings where it belongs
    bool                 IsInside      = false;  ///< the player, in the end volume
};
