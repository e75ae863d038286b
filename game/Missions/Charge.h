#pragma once

#include "Base/Maths_K.h"

class CreaturesMove_G;
class Node_K;

/// Who flees and looks only ahead is surprised there: his pursuer's body flies over his head, with a cry, lands on his way, and runs at
/// him as soon as he comes near. It runs under whoever leaps in time, and he is thrown on from its back.
class Charge {
public:
    enum class Course { GoesOn, IsLeapt, Strikes, IsOver };

    /// For who comes near there.
    void Await(const Vec3f& place);
    void BreakOff();
    bool IsOn() const { return Now != Phase::None && Now != Phase::Awaits; }
    /// True when it has just begun.
    bool BeginsAt(const Node_K& body, const CreaturesMove_G& prey);

    Course Step(Node_K& body, const CreaturesMove_G& prey, bool leaps, float dt);  ///< he does, by himself

private:
    enum class Phase { None, Awaits, Flies, Stands, Runs, LiesFlat };

    void   Enter(Phase phase) { Now = phase, Time = 0; }
    Course Run(Node_K& body, const CreaturesMove_G& prey, bool leaps, float dt);

    Phase Now  = Phase::None;
    float Time = 0;  ///< seconds since the phase began
    Vec3f From, Place;
    Vec3f At;     ///< its father, who goes on, doesn't take it along
    Vec3f Ahead;  ///< it doesn't turn under who leaps over it
};
