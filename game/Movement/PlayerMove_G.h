#pragma once

#include "Movement/FriendsMove_G.h"
#include "Vocabulary/MenuMode.h"

#include <functional>

class Agent_K;
class FXVolumeAgent_G;
class ImpactVolumeAgent_G;
enum class InputAction : int;
enum class Reachable;

/// Moves a player's character. To all that a creature does it adds what only a player has: the pad, what he catches hold
/// of, the gauge that fills while he is watched, hurting ground and volumes, and room to stand among the others.
class PlayerMove_G : public FriendsMove_G {
public:
    using WatcherList = DynArray_K<HandleTo<Agent_K>, 2>;

    void  Init() override;
    void  Reset() override;
    void  Update(float dt) override;
    float GetGroundProbeHeight() const override { return GetParam(Tuning::WaterDrag); }

    using FriendsMove_G::AsPlayerMove;
    PlayerMove_G* AsPlayerMove() override { return this; }
    void          TakeLeave() override;

    // ---- The pad -----------------------------------------------------------------------------------

    /// Orders come first: the pad is read only while none runs.
    void ComputeWantedMove(float dt, CreatureInput& input) override;
    /// Also opens the menus that its buttons ask for.
    CreatureInput ReadPad();

    // ---- What he could get hold of -----------------------------------------------------------------

    /// The button that gets him hold of the node now. What is only caught in the air takes two: on the ground the jump,
    /// which he steers there, and then the one that catches. None: no button does.
    std::optional<InputAction> FindButtonFor(Reachable thing, const Node_K& node, const Vec3f& place);
    /// To the perch that a jump from this one leads on to, and never back; at a row's end straight on.
    Vec3f GetWayOnFromPerch() const;
    /// A sign tells him now, or has just told him, to jump onto what it stands at.
    bool IsToldToJump() const { return Told.Since < Told.Lately; }
    /// Who presses that button jumps onto it, however fast he came and wherever he runs, and takes hold of it.
    void AimJumpAtSign();
    /// There is room for one on it: he has just landed there, and whoever else is there jumps off.
    void TakePerchAlone();
    void FollowSign(float dt);
    /// Thrown up, he gets onto the edge that he steers at, however late, unless he is too far below it.
    /// True: he has touched it from below, and stands on it now.
    bool ReachLedgeInThrow();
    void MarkWayAshore();  ///< he has just fallen into deep water
    /// To where he last stood firmly, wherever he steers: as a share of his speed, which fades as he comes there. Whom the last
    /// leap didn't take anywhere, as below a bank that hangs over, first leaps back from it.
    std::optional<Vec3f> FindWayAshore() const;
    int                  LeapsInVain = 0;      ///< since he stood firmly
    bool                 IsLedAshore = false;  ///< by that, since he stood firmly: if he sinks again it isn't his fault
    /// Once for a fall: who sinks again pays only after some time to get out, if he steers himself.
    bool PaysForWater();

    // ---- Being watched. Guards and enemies enter themselves, and leave. ---------------------------------

    // They see him: the gauge fills.
    void SetChasedByGuard(bool add, HandleTo<Agent_K> guard) { PutWatcher(SightGuards, add, guard); }
    void SetChasedBy(bool add, HandleTo<Agent_K> creature) { PutWatcher(SightCreatures, add, creature); }
    bool IsChasedBy(Handle_K creature) const;
    // They are about to.
    void SetSeenByGuard(bool add, HandleTo<Agent_K> guard) { PutWatcher(DangerGuards, add, guard); }
    void SetSeenBy(bool add, HandleTo<Agent_K> creature) { PutWatcher(DangerCreatures, add, creature); }
    bool IsSeenBy(Handle_K creature) const;

    /// Appends who sees him, creatures first. The list's new count.
    int  GetSightWatchers(WatcherList& watchers) const;
    bool HasSightWatchers() const { return !SightGuards.IsEmpty() || !SightCreatures.IsEmpty(); }
    bool HasDangerWatchers() const { return !DangerGuards.IsEmpty() || !DangerCreatures.IsEmpty(); }

    bool CanBeCaught() const;
    bool IsBeingWatched() const;
    /// The gauge is full, and somebody is there who catches.
    bool IsSpottedByHuman() const;
    void ClearSightGauge();  ///< he is caught
    void ClearDetection();   ///< he comes back at a checkpoint, or has gone: nobody has seen him

    float             SightLevel = 0;  ///< 0 to 1; at 1 he is caught
    HandleTo<Agent_K> SeenByHuman;     ///< the guard that the gauge runs for
    HandleTo<Agent_K> SeenByDog;       ///< the creature that the gauge runs for, when no guard watches

    bool  HumanProtected    = false;  ///< just let go: contacts and landings don't hurt
    float HumanImmunityTime = 0;      ///< seconds until humans may see him again
    float EnemyGraceTime    = 0;      ///< seconds until enemies attack him again, or hurt him
    float PeaceTime         = 0;      ///< in a match, seconds until they look out for him again

    // ---- Room among the others ---------------------------------------------------------------------

    /// Softly, out of a standing cylinder around the point that reaches as far up and down as it is wide.
    void  PushAwayFrom(const Vec3f& point, float radius, float dt, float strength);
    float GetPushTime() const { return PushTime; }  ///< seconds since the pushing began; 0: not pushed

    // ---- Others ----------------------------------------------------------------------------------------

    /// His stick leads where it led before the view turned, or to where it is turning.
    bool KeepsWay() const { return StickView.Turn != 0; }
    /// He has held his stick ahead since the view began to turn to his next find: his way comes along with it.
    bool IsLedToFind() const { return StickView.IsLedToFind; }
    void StopFxVolumeEffect();
    /// Done with his next update, while teleports are switched on.
    void RequestTeleport(const Vec3f& target) { TeleportTarget = target; }

    int                       VolumeText = 0;  ///< what the volume that hurt him says of it
    HandleTo<Node_K>          Trap;            ///< has snapped shut on him, and holds him for a while; the dead stay in it
    Handle_K                  BallHandle;      ///< the ball that he lands on or rides
    HandleTo<FXVolumeAgent_G> FxVolume;        ///< whose effect plays on him; the volume sets and clears it

private:
    void ClearPlayerFields();

    void  ReadSticks(int viewport);
    Vec3f TurnIntoWorld(const Vec3f& stick, const Vec3f& ahead);
    Vec3f LeadOn(const Vec3f& stick);
    float GetTurnOfStick(const Vec3f& stick) const;
    float GetTurnToComingView(const Vec3f& ahead, bool stillTurns) const;
    void  ReadButtons();
    void  OpenAskedMenu(bool escapes);

    void UpdateFxVolume();
    void TouchHurtingGround();
    void TouchImpactVolumes();
    void UpdateDebugTeleport(float dt);
    void GlitterWhileSpared();
    void HurtBy(const Contact_K& contact);
    void HurtBy(ImpactVolumeAgent_G& volume);

    static void PutWatcher(WatcherList& list, bool add, HandleTo<Agent_K> watcher);
    void        UpdateSightGauge(float dt);
    void        ForgetGoneWatchers();
    void        FollowWatcher(const Agent_K& watcher);
    void        FillSightGauge(const Agent_K& watcher, float dt);
    void        DrainSightGauge(float dt);
    void        UpdateDangerPage();
    void        LetHimselfBeCaught();

    void UpdatePushes(float dt);
    void PushAwayFromBone(const Agent_K& agent, int bone, float radius, float dt, float strength);
    void PushAwayFromCreature(Creatures_G& creature, float dt);
    void StrikeDownOnContact(Creatures_G& creature);

    CreatureInput PadInput;
    struct {
        Vec3f Ahead;                ///< of the view, in the last frame
        Vec3f Held;                 ///< the stick, as it was when the view turned away from under it
        float Turn        = 0;      ///< radians to the left, from the view to where it leads when it is held forward
        bool  LeadsOn     = false;  ///< the view has come round behind who runs back
        bool  IsLedToFind = false;  ///< his way comes round with the view
        int   Settles     = 0;      ///< frames: he was just put elsewhere, and his view follows
    } StickView;
    bool Glitters = false;
    struct {
        MenuMode Mode{};
        float    TimeLeft = 0;  ///< seconds: it opens when no console line waits
    } AskedMenu;
    bool                 EscapeWasUp = true;  ///< since a menu closed
    float                FilmLingers = 0;     ///< seconds for which he may still mean to skip one
    std::optional<Vec3f> TeleportTarget;

    WatcherList      SightGuards, SightCreatures, DangerGuards, DangerCreatures;
    HandleTo<Node_K> SightWatcherNode;   ///< another watcher begins with an empty gauge
    float            SightHoldTime = 0;  ///< seconds that the level stays after the watchers have gone
    float            SightLostTime = 0;  ///< seconds in which a new look goes on from the level shown
    bool             InSight       = false;
    bool             WasInSight    = false;
    bool             InDanger      = false;

    Vec3f PushVelocity;
    bool  Pushed   = false;  ///< in this frame
    float PushTime = 0;

    // ---- What takes hold of him: PlayerMove_Catch.cpp ---------------------------------------------

    void          PlayerStep(float dt, const CreatureInput& input) override;
    void          FreeIfStuck(float dt);
    void          MarkFirmGround();
    void          StopAtHarm(CreatureInput& input);
    void          StartFallOverlay();
    void          StopFallOverlay();
    void          CatchAlongJump();
    void          CatchPerchAlong(std::span<const Vec3f> flight);
    void          CatchRopeAlong(std::span<const Vec3f> flight);
    void          CatchRopeInFall();
    void          StepOntoBeam();
    void          StepOntoPerch();
    void          HopOntoPerch(const JumpPoint& point, const Vec3f& from);
    const Rope_G* FindBeamUnderfoot(float aside = 0) const;
    bool          ComesDownOnCatapult() const;

    const Node_K* GetRopeToPass() const;
    JumpPoint     GetPerchToPass() const;
    void          TakeRope(const Rope_G& rope, float parameter, State state);
    void          MakeRoomOnRope(float dt);

    /// Where a fall stopped getting anywhere.
    struct StuckMark {
        Vec3f Position;
        float Time   = 0;
        bool  Flails = false;
    } FallMark;

    static constexpr Vec3f Nowhere{ 10000, 10000, 10000 };
    Vec3f                  FirmGround = Nowhere;  ///< where he stood last
    Vec3f                  LeapPlace  = Nowhere;  ///< where his last leap out of the water began
    bool                   LeapsBack  = false;
    Vec3f                  PerchedFrom;     ///< where he took off before he caught the perch that he is on
    float                  WaterGrace = 0;  ///< seconds until deep water costs again
    Vec3f                  LedIntoHarm;     ///< the stick that did, into deep water or thorns, as long as it is held on

    // ---- What he could get hold of: PlayerMove_Reach.cpp ------------------------------------------

    static constexpr size_t FlightSteps = 16;
    using Flight                        = std::array<Vec3f, 2 * FlightSteps>;
    struct SignedJump {
        Vec3f Target;
        Vec3f Way;  ///< there, or as he steered when he took off: so he may steer on
    };
    struct ToldJump {
        static constexpr float Lately = 0.3f;  ///< seconds: he presses the button that he has read a moment ago

        Vec3f Target;
        Vec3f Wish;  ///< as he steered then
        float Since = Lately;
    } Told;
    std::optional<SignedJump> JumpAtSign;  ///< until he steers elsewhere, or lands
    std::optional<Vec3f>      PushedOff;   ///< the way down that his next jump takes: another one has landed on his perch

    bool   GivePressToLabel();
    bool   IsStickAtRest() const;
    bool   FollowsViewToPerch() const;
    bool   SteersElsewhere(const Vec3f& way, float roughly) const;  ///< by that cosine
    void   ReadSign(float dt);
    bool   IsToPass(Reachable thing, const Node_K& node, const Vec3f& place);
    Flight PredictFlight(const Vec3f& stick) const;
    Flight PredictJumpAlong(const Vec3f& way, Tuning length, Tuning height) const;
    Flight PredictJumpTo(const Vec3f& place) const
    {
        return PredictJumpAlong(place - GetPosition(), Tuning::JumpLength, Tuning::JumpHeight);
    }
    bool LeadsOnFromPole(const Node_K& node) const;

    std::optional<Vec3f> FindWayToPerch(const std::function<std::optional<float>(const Vec3f& way)>& getEffort) const;
    std::optional<Vec3f> FindWayToPerchAhead(const Vec3f& ahead) const;
    bool                 LeadsElsewhereFromPerch(Reachable thing, const Vec3f& place) const;

    std::optional<Vec3f> FindHighFloor(const Vec3f& away);
    void                 StayAboveTop();
    std::optional<Vec3f> FindLedgeAhead(const Vec3f& way);
    IT_Bumper*           FindBumperInReach(bool isMeant) const;

    // ---- Where the stick leads him when something stands in the way: PlayerMove_Way.cpp ----------

    Vec3f                    LeadAlongRope(const Vec3f& move) const;
    std::optional<Vec3f>     FindWayPast(const Vec3f& move, float dt);  ///< none: as he steers
    std::optional<Vec3f>     FindWayOnto(const Vec3f& way);
    std::optional<Vec3f>     FollowWayRound(float dt);
    std::vector<Vec3f>       FindWayRound(const Vec3f& into);
    std::optional<Contact_K> FindWallAt(const Vec3f& place);
    std::optional<Vec3f>     FindFirmGround(const Vec3f& place);

    struct WayRound {
        explicit WayRound(const Vec3f& way = {}) : Way(way) {}

        Vec3f              Way;                  ///< in which he steers
        std::vector<Vec3f> Corners;              ///< the last comes first; empty: he isn't led
        float              Time = 0;             ///< seconds that he has been led
        Vec3f              Place;                ///< where something has stopped him
        float              HeldTime    = 0;      ///< seconds there
        bool               IsSought    = false;  ///< none leads round it from there
        float              TemptedTime = 0;      ///< seconds that he has run against what he could jump onto, climb or strike
    } Detour;

    // ---- His body: PlayerMove_Body.cpp ------------------------------------------------------------

    void PoseBody(float turn, float dt) override;
    void TurnBone(int bone, const Quat& rotation, float weight);
    void RollIntoTurn(float turn, float dt);
    void UpdateSlopePosture(float dt);
    void LiftFootOutOfSlope(int foot, const Vec3f& normal);
    void PutHipsBack();
    void UpdateLookAndLean(float dt);
    void UpdatePlayerHeadLook(float dt, std::optional<Vec3f> direction, float weight);
    void LeanToStick(float dt, bool followsStick);

    struct BodyPosture {
        float Roll       = 0;  ///< radians
        float Lean       = 0;
        float SlopeBlend = 0;  ///< 0 to 1
        float LookWeight = 0;

        struct HipsLift {
            Vec3f Posed, Lifted;
        };
        std::optional<HipsLift> Hips;
    } Posture;
};

// What the first player's gauge shows.
float GetSightGaugeLevel();
bool  GetSightGaugeShown();
