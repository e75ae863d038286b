#include "Missions/Lunge.h"

#include "Camera/CameraMaths.h"
#include "Camera/CameraMove_G.h"
#include "Collision/CollisionHit_K.h"
#include "Collision/SurfaceFlag.h"
#include "Creatures/Player_G.h"
#include "Flow/ScriptManager_G.h"
#include "Flow/VibrationManager_C.h"
#include "Movement/CreaturesMove_G.h"
#include "Movement/MoveMaths.h"
#include "Scene/Node_K.h"
#include "Scene/World_K.h"
#include "Vocabulary/Sounds.h"

namespace {

// Seconds since it began.
constexpr float Snaps = 0.5f, IsBeside = 0.55f, FallsBack = 0.85f, IsBack = 1.35f;
// Until the next one begins: the nearer the pursuer really is, the sooner.
constexpr float ShortestRest = 0.3f, LongestRest = 0.6f;
// So much farther behind than where one may begin, it gives up.
constexpr float GivesUp = 0.3f;

constexpr float Fleeing = 0.6f;                    // speed, away from the eye
constexpr float Ahead = 0.25f, Aside = 0.55f;      // of the prey: the bill, at the nearest
constexpr float StraightOn = 0.2f;                 // a sine: the goal lies so far aside, at most
constexpr float AtHisHeels = 0;                    // the same while the pursuer is nearly far behind
constexpr float Above      = 1.5f;                 // on its way over the eye, which it would cover
constexpr float Inwards    = 1.8f;                 // radians: seen whole behind its bill, and no nearer to the eye than its prey
constexpr float WingSpan = 1.05f, Height = 0.4f;   // where no wall may be
constexpr float Squeezed = 0.6f, Patience = 0.7f;  // the same for who has found no such room for so many seconds
constexpr float Somersaults = 2;

float Ease(float from, float to, float time)
{
    return 0.5f - 0.5f * std::cos(K_Pi * K_Clamp((time - from) / (to - from), 0, 1));
}

/// For its wings, on that side of its prey: there are boards that don't stop the eye.
bool HasRoom(World_K& world, const Vec3f& prey, const Vec3f& ahead, float side, float span)
{
    const Vec3f    from = prey + K_UpAxis * Height + ahead * Ahead;
    CollisionHit_K hit;
    return !world.QueryRay(SegmentBetween(from, from + K_UpAxis.Cross(ahead) * (side * span)), hit,
                           { SurfaceFlag::Solid, HitKind::Scenery }, {});
}

}  // namespace

void Lunge::Step(Node_K& body, Player_G& prey, const Vec3f& goal, float dt)
{
    CreaturesMove_G& mover = *prey.GetCreatureMover();
    const Vec3f      place = mover.GetPosition(), ahead = FlatDirection(place - prey.GetCamera()->GetEye());
    const Vec3f      lead  = place - body.Father->GetWorldPosition();
    const bool       flees = mover.GetVelocity().DotProduct(ahead) > Fleeing && lead.DotProduct(ahead) > 0;

    Follow(*body.Father, dt);
    if (Side == 0) {
        Place(body, place, ahead);
        Rest -= dt;
        if (!Tumbling && (Rest > 0 || !flees || lead.GetNorm() > FarBehind))
            return;
        Span              = Rest < -Patience ? Squeezed : WingSpan;
        const float aside = K_UpAxis.Cross(ahead).DotProduct(FlatDirection(goal - place)), side = aside > 0 ? -1.0f : 1.0f;
        for (const float each : { side, -side }) {
            const bool hidesWay = each != side && std::abs(aside) > StraightOn;
            if (!hidesWay && HasRoom(*body.GetWorld(), place, ahead, each, Span))
                return Begin(each, lead.GetNorm());
        }
        Tumbling.reset();
        return;
    }

    if (std::exchange(Time, Time + dt) < Snaps && Time >= Snaps && !Tumbling)
        Snap(body, prey);
    if (Time < FallsBack && !Tumbling
        && (!flees || lead.GetNorm() > FarBehind + GivesUp || !HasRoom(*body.GetWorld(), place, ahead, Side, Span))) {
        Time = FallsBack + K_MaxFloat(IsBeside - Time, 0) * ((IsBack - FallsBack) / IsBeside);  // from where it is
        Rest = ShortestRest;
    }
    Place(body, place, ahead);
    if (Time < IsBack)
        return;
    Side = Time = 0;
    Tumbling.reset();
}

void Lunge::Follow(const Node_K& father, float dt)
{
    constexpr float leap = 0.5f, speed = 5;  // a distance, and how fast the body makes good for it

    const Vec3f now  = father.GetWorldPosition();
    const Vec3f step = Home ? *Home - now : K_ZeroVector;
    Home             = now;
    if (step.GetNorm() > leap)
        Behind += step;
    const float left = Behind.GetNorm();
    Behind *= K_MaxFloat(left - speed * dt, 0) * K_InverseOrZero(left);
}

void Lunge::Begin(float side, float lead)
{
    const float distance = K_Clamp(lead / FarBehind, 0, 1);

    Rest  = K_MaxFloat(distance, ShortestRest) * LongestRest;
    Reach = std::lerp(Ahead, AtHisHeels, distance);
    Time  = 0;
    Side  = side;
}

void Lunge::Snap(const Node_K& body, Player_G& prey) const
{
    if (Agent_K* const agent = body.AgentHdl.Get())
        agent->PlaySound(Sound::Cry, SoundInWorld);
    ScriptMgr().Vibrate(&prey, Vibration::Tap, 0);
}

void Lunge::Place(Node_K& body, const Vec3f& prey, const Vec3f& ahead) const
{
    const Node_K& father  = *body.Father;
    const float   share   = Ease(0, IsBeside, Time) * Ease(IsBack, FallsBack, Time);
    const Vec3f   beside  = prey + ahead * Reach + K_UpAxis.Cross(ahead) * (Side * Aside);
    const Quat    inwards = Quat::SetAxisAngle(-Side * Inwards, K_UpAxis) * Quat::FromTo(K_ForwardAxis, ahead);
    const Vec3f   over    = K_UpAxis * (Above * 4 * share * (1 - share));
    const float   rolled  = Tumbling ? (Time - *Tumbling) / (IsBack - *Tumbling) : 0;
    const Quat    turn    = Quat::Slerp(father.WorldRot, inwards, share) * Quat::SetAxisAngle(Somersaults * 2 * K_Pi * rolled, K_SideAxis);
    const Vec3f   middle  = K_UpAxis * (Height / 2);  // it turns about that
    body.SetWorldPositionRotation(Vec3f::Lerp(father.GetWorldPosition() + Behind, beside, share) + over + middle - turn.RotateVec3(middle),
                                  turn);
    body.UpdateTransform();
}

void Lunge::Gloat(Node_K& body, Player_G& prey, int way, float dt)
{
    struct Way {
        float Beat;             ///< seconds
        float Hop;              ///< so high
        float OntoIt;           ///< its place is that of its bill: so far on it stands over him
        float Bow, Sway, Spin;  ///< radians: at each hop, from side to side, and a second
    };
    static constexpr Way ways[WaysToGloat] = {
        { 0.27f, 0.1f, 0, 0.55f, 0, 0 },
        { 0.4f, 0.22f, 0.45f, 0.2f, 0, 0 },
        { 0.3f, 0.14f, 0.45f, 0, 0.35f, 2.6f },
    };

    const auto& [beat, hop, onto, bow, sway, spin] = ways[way];
    const float before                             = std::exchange(Time, Time + dt);
    if (before == 0 || std::floor(before / beat) != std::floor(Time / beat))
        Snap(body, prey);
    const float lifted = std::abs(std::sin(K_Pi * Time / beat));
    const Quat  turn   = Quat::SetAxisAngle(spin * Time, K_UpAxis) * Quat::SetAxisAngle(sway * std::sin(K_Pi * Time / beat), K_ForwardAxis);
    body.SetPosition(K_UpAxis * (hop * lifted) + turn.RotateVec3(K_ForwardAxis * onto));
    body.SetRotation(turn * Quat::SetAxisAngle(bow * (0.5f - lifted), K_SideAxis));
    body.InvalidateTransform();
    body.UpdateTransform();
}

void Lunge::ComeFrom(const Node_K& body)
{
    Side = Time = 0;
    Tumbling.reset();
    Home   = body.Father->GetWorldPosition();
    Behind = body.GetWorldPosition() - *Home;
}

void Lunge::BreakOff(Node_K& body)
{
    Side = Time = 0;
    Tumbling.reset();
    Home.reset();
    Behind = {};
    body.SetPosition({});
    body.SetRotation({});
    body.InvalidateTransform();
    body.UpdateTransform();
}
