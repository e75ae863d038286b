#pragma once

#include "Physics/IT_DYNBASE_G.h"
#include "Physics/PhysicObj_G.h"

/// A ball that the player shoves by walking into it.
class IT_BALL : public AgentClassOf<IT_BALL, IT_DYNBASE_G> {
public:
    void Init() override;
    void OnRegisterInGame(HandleTo<Game_K> game) override;

    void ReturnToStart();

    Vec3f RestartPosition;  ///< where it began, or the last checkpoint that it rolled through
};

class IT_BallMove_G : public PhysicObj_G {
    void SetUpBody() override;
    void PhysicsStep() override;
    void OnEndStep(float dt) override;

    void TakePlayersPush();
};
