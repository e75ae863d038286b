#pragma once

#include "Physics/PhysicObj_G.h"

/// The body of something thrown. It ends when it touches the world or hits the hero, or fades out when its time is up;
/// its item then goes back to the pool. After a reset it waits outside the world until it is launched.
class ThrownMove_G : public PhysicObj_G {
public:
    void Reset() override;

    /// It faces where it flies.
    void Launch(const Vec3f& position, const Vec3f& velocity, const Vec3f& spin);
    /// Launches it so that its way moves along with the player: running doesn't help him.
    void Throw(const Vec3f& position, const Vec3f& velocity, const Vec3f& spin);

    static constexpr float UsualAirDrag = 0.01f;

    float Lifetime = 6;  ///< seconds
    float AirDrag  = UsualAirDrag;
    float Homing   = 0;  ///< a spring that draws it back to where it began

protected:
    void SetUpBody() override;
    void PreStep(float dt) override;

private:
    void PhysicsStep() override;
    void OnEndStep(float dt) override;

    ObjectMove_K* GetPlayerMover() const;
    void          CheckImpact();
    bool          HitHero();
    void          BreakWhatItHit(Node_K& node);

    struct ThrownFlight {
        float                Age   = 0;   ///< seconds
        float                Alpha = -1;  ///< that it was given last
        std::optional<Vec3f> Start;
        std::optional<Vec3f> PlayerPosition;  ///< a frame ago, while it follows him
        Vec3f                LastPosition;
    } Flight;
};

/// Moves a piece knocked off an enemy: it lasts longer, and others can find it.
class LinkedThrownMove_G : public ThrownMove_G {
    void SetUpBody() override;
    void PreStep(float dt) override;
};
