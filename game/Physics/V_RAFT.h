#pragma once

#include "Physics/IT_DYNBASE_G.h"
#include "Vocabulary/Anims.h"
#include "Vocabulary/InstanceList.h"

#include <limits>

class V_RaftMove;

/// What the rider of a raft does, in the order of his animations.
enum class RiderAnim {
    Idle,
    StrokeA,
    StrokeB,
    FastStrokeA,
    FastStrokeB,
    Strike,
    PushBehind,
    PushMinusX,
    PushPlusX,
    PushFront,
    Board,
    Blast,
};

/// How a kind of raft carries its rider and answers his stick.
struct RaftTraits {
    Anim::Id FirstAnim = Anim::RaftIdle;
    Vec3f    Seat{};
    bool     ProbesEachCorner = true;  ///< follows bent water closely
    bool     BouncesOffWalls  = false;
    bool     KeepsToCurrent   = false;  ///< a steering that is turned round only swaps its sides
    float    SteeringGain     = 0.25f;
    float    Lean             = 0.45f;  ///< into a turn; more would sink an outer log
    // Metres a second: over the water, and the least against a current.
    float IdleSpeed     = 0.75f;
    float PaddlingSpeed = 1;
};

/// Floats, and carries whoever comes near.
class V_RAFT : public AgentClassOf<V_RAFT, IT_DYNBASE_G> {
public:
    ~V_RAFT() override { All.Remove(*this); }

    void Init() override;
    void OnRegisterInGame(HandleTo<Game_K> game) override;
    void OnUnRegisterFromGame(HandleTo<Game_K> game) override;

    V_RaftMove* GetRaftMove() const;
    Anim::Id    GetRiderAnim(RiderAnim anim) const { return static_cast<Anim::Id>(Traits.FirstAnim + static_cast<int>(anim)); }

    static const InstanceList<V_RAFT>& GetAll() { return All; }
    static void                        ResetAll();  ///< back to where the level has put them
    /// Of those without a rider; the later of two that are as near.
    static V_RaftMove* FindNearestFree(const Vec3f& position, float range = std::numeric_limits<float>::infinity());

    RaftTraits Traits;

private:
    static inline InstanceList<V_RAFT> All;
};

/// An open book: slower, nimbler, and it bounces off the banks.
class V_Book : public AgentClassOf<V_Book, V_RAFT> {
public:
    V_Book()
    {
        Traits = { .FirstAnim       = Anim::BookIdle,
                   .Seat            = { 0, -0.075f, 0.13f },
                   .BouncesOffWalls = true,
                   .KeepsToCurrent  = true,
                   .SteeringGain    = 0.5f,
                   .Lean            = 1,
                   .IdleSpeed       = 0.5f };
    }
};

/// For races, where there are many.
class V_RAFTM : public AgentClassOf<V_RAFTM, V_RAFT> {
public:
    V_RAFTM() { Traits.ProbesEachCorner = false; }
};
