/*
 * A surprise attack in phases: the body waits for the prey to come near a place, flies there over
 * his head in an arc, stands and looks round, runs at him, and lies flat once he has leapt over
 * it. Await sets the place, BeginsAt starts the flight, and from then on Step is to be called each
 * frame with the same body and acts on what it returns. Time starts again at zero with each phase,
 * and At carries the body's place from one frame to the next. After Strikes or IsOver the phase
 * stays as it is, so the caller ends it with BreakOff or a new Await.
 */
#include "Missions/Charge.h"

#include "Agents/Agent_K.h"
#include "Camera/CameraMaths.h"
#include "Movement/CreaturesMove_G.h"
#include "Movement/MoveMaths.h"
#include "Scene/Node_K.h"
#include "Vocabulary/Sounds.h"

namespace {

constexpr float Near = 4.5f;  // where it will land: there is a bench in between, which he sees it fly over

// Seconds.
constexpr float Flight = 0.8f, LooksRound = 0.7f, LiesFor = 0.7f, Patience = 5;
constexpr float Overhead = 1.3f;

// It doesn't run before he is over his bench.
constexpr float Within = 2.3f;
constexpr float Pace = 0.85f, UnderWhoLeaps = 3.2f;   // speeds
constexpr float InTime = 1.8f;                        // of who leaps: it sees to it that he comes down on its back
constexpr float Touch = 0.2f, BillToShoulder = 0.4f;  // its place is that of its bill
constexpr float Lowers = 0.3f, Flattened = 0.7f;      // radians

void Cry(const Node_K& body)
{
    if (Agent_K* const agent = body.AgentHdl.Get())
        agent->PlaySound(Sound::Cry, SoundInWorld);
}

void Put(Node_K& body, const Vec3f& place, const Vec3f& ahead, float bow)
{
    body.SetWorldPositionRotation(place, Quat::FromTo(K_ForwardAxis, ahead) * Quat::SetAxisAngle(bow, K_SideAxis));
    body.UpdateTransform();
}

}  // namespace

void Charge::Await(const Vec3f& place)
{
    Place = place;
    Enter(Phase::Awaits);
}

void Charge::BreakOff()
{
    Enter(Phase::None);
}

bool Charge::BeginsAt(const Node_K& body, const CreaturesMove_G& prey)
{
    // Leaving Awaits makes this true once for each Await, so the cry isn't repeated.
    if (Now != Phase::Awaits || Vec3f::Distance(prey.GetPosition(), Place) > Near)
        return false;
    // It takes off from where the body is seen now, so that it doesn't jump.
    From = At = body.GetWorldPosition();
    Enter(Phase::Flies);
    Cry(body);
    return true;
}

Charge::Course Charge::Step(Node_K& body, const CreaturesMove_G& prey, bool leaps, float dt)
{
    Time += dt;
    const Vec3f toPrey = prey.GetPosition() - At;
    switch (Now) {
    case Phase::Flies: {
        const float share = K_MinFloat(Time / Flight, 1);
        // 4 * share * (1 - share) is 0 at both ends and 1 halfway: after 0.4 of the 0.8 seconds it
        // is 1.3 above the straight line, and it lands exactly on Place.
        At                = Vec3f::Lerp(From, Place, share) + K_UpAxis * (Overhead * 4 * share * (1 - share));
        Put(body, At, FlatDirection(Place - From), 0);
        if (share == 1)
            Enter(Phase::Stands);
        break;
    }
    case Phase::Stands:
        Ahead = FlatDirection(toPrey);
        Put(body, At, Ahead, 0);
        // It stands for 0.7 seconds at least, then until he is within 2.3 on the ground, but no
        // longer than 5 seconds in all.
        if (Time < LooksRound || (Time < Patience && toPrey.GetNormXZ() > Within))
            break;
        Enter(Phase::Runs);
        Cry(body);
        break;
    case Phase::Runs: return Run(body, prey, leaps, dt);
    case Phase::LiesFlat:
        Put(body, At, Ahead, Flattened);
        if (Time > LiesFor)
            return Course::IsOver;
        break;
    case Phase::None:
    case Phase::Awaits: break;
    }
    return Course::GoesOn;
}

Charge::Course Charge::Run(Node_K& body, const CreaturesMove_G& prey, bool leaps, float dt)
{
    const Vec3f toPrey = prey.GetPosition() - At;
    // Negative while the prey is still in front of it, positive once he is behind its bill.
    const float past   = -toPrey.DotProduct(Ahead);  // only who leaps gets there: it runs at everybody else
    if (!leaps && past < 0)
        Ahead = FlatDirection(toPrey);
    const float speed = leaps && toPrey.GetNormXZ() < InTime ? UnderWhoLeaps : Pace;
    At += Ahead * (speed * dt);
    Put(body, At, Ahead, Lowers * K_MinFloat(Time / LooksRound, 1));
    if (!leaps && past < 0)
        return toPrey.GetNormXZ() < Touch ? Course::Strikes : Course::GoesOn;
    // In the air he must be 0.4 past the bill. Who has landed behind the bill gets by this line,
    // too, and counts as having leapt over it.
    if (leaps && past < BillToShoulder)
        return Course::GoesOn;
    Enter(Phase::LiesFlat);
    Cry(body);
    return Course::IsLeapt;
}
