#pragma once

#include "Kernel/Manipulator_K.h"
#include "Movement/CreatureMotion.h"

class GuardAgent_G;
class PlayerMove_G;

/// Plays what a guard does about the hero, and turns its head to him. It rests while the guard is idle.
///
///     idle -> reacts -> looks around -> idle, from where it was interrupted
///               '-> runs up to him -> catches -> holds -> lets go -> walks back -> looks around
class GuardMove_G : public Manipulator_K {
public:
    void Reset() override;
    void Update(float dt) override;

    /// Nothing while a reaction runs.
    void React();
    /// Only when the reaction has lasted a while.
    void LookAround();
    void OnPlayerCaught(PlayerMove_G& player);

    bool IsReacting() const { return Now.Elapsed > K_Epsilon; }
    bool IsCatching() const { return Now.Catching; }

    HandleTo<GuardAgent_G> Owner;

private:
    /// An idle animation tells by its keys which of four reactions fits the pose.
    int   PickReactionVariant() const;
    float GetAnimLength(int anim) const;
    void  FollowCatch(float dt);
    /// True when it is there, but for `distance`.
    bool GoTo(const Vec3f& place, float distance, float speed, float dt);
    bool ReturnToPost(float dt);
    void PlayLookAround(float dt);

    struct Reaction {
        float    Elapsed  = 0;  ///< seconds since it began; 0: none runs
        int      Variant  = 0;
        float    IdleTime = 0;  ///< at which the idle animation goes on
        HeadLook Head{ {}, true };

        bool  Catching    = false;
        bool  RunsUp      = false;
        bool  GoesBack    = false;
        bool  Holding     = false;
        float ReleaseTime = 0;  ///< seconds left of letting go; below 0 afterwards

        bool  Looking     = false;
        bool  LookStarted = false;
        float LookTime    = 0;  ///< seconds since it gave up
        float LookLeft    = 0;  ///< seconds left of the animation
    } Now;

    struct Stance {
        Vec3f Place;
        Quat  Facing;
    };
    std::optional<Stance>  Post;    ///< that it has left
    HandleTo<PlayerMove_G> Caught;  ///< by it
};
