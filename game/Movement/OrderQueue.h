#pragma once

#include "Base/DynArray_K.h"
#include "Movement/CreatureOrder.h"
#include "Movement/Wandering.h"

#include <optional>

class Creatures_G;
class CreaturesMove_G;
class Enemies_G;
class PlayerMove_G;
class Spline_K;
enum class State : int32_t;
enum class StateFlag : uint32_t;
struct CreatureInput;

/// The orders that a creature follows while no pad steers it, one after the other. Few end by themselves: a wait, a restart,
/// a way whose goal is gone. The others go on until the queue is cleared.
///
/// Each type of order has a handler. It is called once a frame, and says what the creature wants; it may write into its
/// order. The handlers stand in four sources, by what they are for.
class OrderQueue {
public:
    explicit OrderQueue(CreaturesMove_G& mover) : Mover(mover) {}

    // The pushers answer the place in the queue.
    int PushOrder(bool clearFirst, const CreatureOrder& order);
    int PushGotoAbsPos(bool clearFirst, const Vec3f& position, float speed, float radius);
    int PushGotoRelDir(bool clearFirst, const Vec3f& direction, float speed, float radius);
    int PushGotoNode(bool clearFirst, Name_K node, float speed, float radius);
    int PushGotoNodeHandle(bool clearFirst, HandleTo<Node_K> node, float speed, float radius);
    int PushWaitFor(bool clearFirst, float seconds);
    int PushRestart(bool clearFirst);
    int PushAvoidNode(bool clearFirst, Name_K node, float speed, float radius, float groupDistance);
    int PushAvoidNodeHandle(bool clearFirst, HandleTo<Node_K> node, float speed, float radius, float groupDistance);
    int PushFollowSpline(bool clearFirst, Name_K spline, float speed, float jitter);
    int PushFollowSplineConstraint(bool clearFirst, Name_K spline, float speed, float jitter);
    int PushGoRound(bool clearFirst, float size, float speed);
    int PushGoLine(bool clearFirst, float size, float speed);
    int PushGoSquare(bool clearFirst, float size, float speed);
    int PushDontMove(bool clearFirst);
    int PushDoNothing(bool clearFirst);
    int PushRaceRaft(bool clearFirst);

    void      ClearOrders();
    void      RestartOrders();
    void      Reset();  ///< begins anew, and forgets all but the orders
    OrderType GetCurrentType() const;
    /// Its charge has ended before something that doesn't give way, or it guards a ground: the next one begins from its place, on a line
    /// or a square.
    void AskForRunUp();

    /// Asks the order that runs what the creature wants. False when there is none left.
    bool RunOrders(float dt, CreatureInput& input);

    /// Nobody walks into somebody else: OrderQueue_Room.cpp.
    void KeepRoom(CreatureInput& input) const;
    /// What is left of a move that would lead into the other animals, or into the players. Length 1 is full speed.
    Vec3f KeepOff(bool players, Vec3f move) const;

    /// Who has won back what a runaway thief is after isn't robbed from behind: OrderQueue_Hunt.cpp.
    bool IsBehindWhoWonItBack() const;

    /// Lets a shy animal get out of somebody's way first: OrderQueue_Shy.cpp.
    void  ShyAway(float dt, CreatureInput& input);
    float Shyness = 0;  ///< how near he may come; 0: it isn't shy

    /// Of the order that runs, which gives them their meaning.
    struct OrderRun {
        bool             Starting = false;  ///< this is its first call
        float            Time     = 0;      ///< seconds; 0 in that call
        HandleTo<Node_K> Node;              ///< that it goes to, avoids or follows
        float            Param = 0, Param2 = 0, Timer = 0;
        Vec3f            Anchor;      ///< also what State::UTurnByCommand turns to
        HandleTo<Node_K> AnchorNode;  ///< rounds, lines and squares lie around it; a thief's home
        float            JitterAmplitude = 0;
        Vec3f            JitterPrev;
        float            EyeHeight = 0;  ///< at which a wandering guard caught sight of the player
        struct {
            Vec3f Place;
            float Time = 0;
        } Search;  ///< where it saw him last, and for how many more seconds it looks there
        struct {
            Vec3f GotTo;                   ///< where it got on last ...
            float Since = 0;               ///< ... so many seconds ago
            float Turn = 0, TurnTime = 0;  ///< so far it turns aside, for so many more seconds
        } Held;
        bool                 NeedsRunUp = false;     ///< before it charges again
        std::optional<Vec3f> ChargesOnTo;            ///< in a curve, however long that takes
        std::optional<Vec3f> ChargesAt;              ///< and not at where the hero is when it paws the ground
        float                RearsLonger   = 0;      ///< seconds, before it charges; below 0: for less
        float                LiesLonger    = 0;      ///< seconds, with its hooves up, when it is dazed
        bool                 HasMissed     = false;  ///< whom it charges at: it no longer hurts him
        bool                 IsHarmless    = false;  ///< its charge throws him back, and costs no energy
        bool                 HasComplained = false;
    } Run;

    Wandering Wander;

private:
    /// True when it has moved the queue on.
    using Handler = bool(float dt, CreatureInput& input, CreatureOrder& order);
    static Handler OrderQueue::*GetHandler(OrderType type);

    Handler     OrderWaitFor, OrderSay, OrderRestart, OrderDoNothing, SkipOrder;
    bool        CompleteOrder();
    bool        OrderMayAct();
    void        Complain(const char* problem);
    void        ResolveNode(const CreatureOrder& order);
    static void SetOrderMove(CreatureInput& input, const Vec3f& direction, float speed);
    /// To the order's position. False once it is within the order's radius.
    bool Steer(CreatureInput& input, const CreatureOrder& order) const;

    // ---- To a place, away from one or around one: OrderQueue_Patrol.cpp ---------------------------------------------

    Handler       OrderGotoAbsPos, OrderGotoRelDir, OrderGotoNode, OrderAvoidNode, OrderGoRound, OrderGoLine, OrderGoSquare, OrderDontMove;
    const Node_K* AimAtNode(CreatureOrder& order);
    Vec3f         TurnAsideWhenHeld(float dt, const Vec3f& direction);
    bool          TakeAnchor(CreatureOrder& order);
    bool          PrepareLegs(CreatureOrder& order);
    bool          TakeRunUp(float dt, CreatureInput& input);

    // ---- Along a spline: OrderQueue_Trail.cpp -----------------------------------------------------------------------

    Handler         OrderFollowSpline, OrderFolloSplineConstraint, OrderChaseOnSpline, OrderRespawnOnSpline, OrderRaceRaft;
    const Spline_K* GetSpline() const;
    void            BeginSpline(const CreatureOrder& order);
    float           GetLookAhead(const Spline_K& spline, float atRest) const;
    void            AimAlongSpline(const Spline_K& spline, float lookAhead, bool loops, const Vec3f& offset, CreatureOrder& order);
    Vec3f           AdvanceJitter(float dt);
    float           GetChaseSpeed(const CreatureOrder& order) const;

    // ---- After the player, or what he has brought: OrderQueue_Hunt.cpp ----------------------------------------------

    Handler              OrderStayAttack, OrderChase, OrderHide, OrderThief, OrderTapette;
    void                 OrderEngageCheck();
    std::optional<float> SenseHero(const Enemies_G& enemy, const PlayerMove_G& hero) const;
    const Enemies_G*     GoOnPursuing();
    void                 RunAt(const Vec3f& target, CreatureInput& input, CreatureOrder& order);
    void                 SnapAt(Creatures_G& prey);

    // ---- On watch: OrderQueue_Watch.cpp -----------------------------------------------------------------------------

    Handler OrderWanderingSpline, OrderThrowingGuard;
    void    BeginWandering(CreatureOrder& order);
    bool    WatchWhileWandering();
    bool    LeaveStation();
    void    WalkToStation(const Spline_K& spline, CreatureInput& input, CreatureOrder& order);
    void    SearchHero(float dt, const Spline_K& spline, CreatureInput& input, CreatureOrder& order);
    void    TurnRoundTo(const Vec3f& target);
    bool    Watch(PlayerMove_G& hero, const Vec3f& eye, float range, bool needsNoRay);
    void    CatchSight(PlayerMove_G& hero, State surprise, StateFlag alreadySurprised);
    void    ReturnToPost();

    void TakeFright(const Vec3f& way, float time);

    struct {
        Vec3f Way;
        float Time = 0;  ///< seconds left
    } Fright;

    CreaturesMove_G& Mover;

    DynArray_K<CreatureOrder, 1> Orders;
    int                          CurOrder     = 0;   ///< their count when all are done
    int                          StartedOrder = -1;  ///< that had its first call
};
