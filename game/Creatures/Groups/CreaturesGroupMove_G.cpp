/*
 * Moves one member of a group according to its nature, which is a pair of member functions: a
 * steering that yields the velocity and a step that carries out the move. Update asks the
 * steering, Integrate may cancel the move that results, and MoveSegment hands both its ends to the
 * step, which has to place the member itself. A member must join a zone before it takes a nature,
 * since natures read the zone and the index. Without a zone its velocity stays zero.
 */
#include "Creatures/Groups/CreaturesGroupMove_G.h"

#include "Agents/AnimatedAgent_K.h"
#include "Animation/PlayAnim_K.h"
#include "Base/Random_K.h"
#include "Creatures/Groups/GroupTriggerZone_G.h"
#include "Creatures/Sight.h"
#include "Movement/PlayerMove_G.h"
#include "Scene/SeadZone_K.h"
#include "Volumes/LightVolumeAgent_G.h"

float CreaturesGroupMove_G::Spread::Pick() const
{
    return Low + (High - Low) * K_Rand();
}

void CreaturesGroupMove_G::Init()
{
    ObjectMove_K::Init();
    TurnPeriod = K_Rand();
    Activate();
    ClearNature();
}

void CreaturesGroupMove_G::Reset()
{
    RestoreLink();
    // Draws a usual scale and sets the mode to Gone. The zone isn't let go, but without a step
    // MoveSegment only sets the position.
    TakeNature(nullptr, nullptr, UsualScale);
    Limit.reset();
    ClearNature();
}

void CreaturesGroupMove_G::ClearNature()
{
    GetVelocity()  = {};
    NatureStep     = nullptr;
    NatureSteering = nullptr;
    SetFlag(MoverFlag::NeedsZone, false);
    // Makes the next ProbeFloor look up the light once more.
    LightPending     = true;
    Index            = -1;
    AnimFollowsSpeed = false;
}

void CreaturesGroupMove_G::Join(GroupTriggerZone_G& zone, int index)
{
    Zone  = &zone;
    Index = index;
}

void CreaturesGroupMove_G::TakeNature(Step CreaturesGroupMove_G::*step, Steering CreaturesGroupMove_G::*steering, Spread scale)
{
    NatureStep     = step;
    NatureSteering = steering;
    Steers         = true;
    Target         = {};
    ModeDuration   = 0;
    Scale          = scale.Pick();
    // Only a placeholder: whoever calls this with a real nature has to set its first mode
    // afterwards.
    SetMode(GroupMode::Gone);
}

void CreaturesGroupMove_G::SetMode(GroupMode mode)
{
    Mode     = mode;
    // Both clocks restart even when the mode stays the same, as when a wander follows a wander.
    ModeTime = TargetTime = 0;
}

// ---- The frame -----------------------------------------------------------------------------------------------------

void CreaturesGroupMove_G::Update(float dt)
{
    constexpr Spread turnRate{ 1.05f, 1.25f };

    // The clock runs only for natures that ask for it. After a random time of up to a second the
    // member gets another turn rate, so a group doesn't turn as one.
    if (RandomTurn && (TurnClock += dt) > TurnPeriod) {
        TurnPeriod = K_Rand();
        TurnRate   = turnRate.Pick();
        TurnClock  = 0;
    }
    // Cleared first, so that a member without a zone, without a steering or with Steers off stands
    // still instead of keeping its last velocity.
    GetVelocity() = {};
    if (!Zone)
        return;
    if (NatureSteering && Steers)
        GetVelocity() = (this->*NatureSteering)();
    Zone->PairsUpdated = false;
}

void CreaturesGroupMove_G::Integrate(const Vec3f& position, Vec3f& to, Vec3f& direction, float dt, int item)
{
    ObjectMove_K::Integrate(position, to, direction, dt, item);
    // Only a step from inside to outside is refused. One that is already outside may move, or it
    // could never come back in.
    const bool wouldLeave = Limit && !Limit->ContainsPoint(to) && Limit->ContainsPoint(position);
    // The whole step is dropped; it doesn't slide along the edge or the obstacle.
    if (wouldLeave || (Mode == GroupMode::Flee && RunsIntoObstacle(position, to)))
        to = position;
}

void CreaturesGroupMove_G::MoveSegment(SeadZone_K& zone, const Vec3f& from, const Vec3f& to, const Vec3f& facing, float dt, int item)
{
    if (NatureStep && Zone)
        (this->*NatureStep)(from, to, dt);
    else
        SetPosition(to);
}

void CreaturesGroupMove_G::ProbeFloor(SeadZone_K& zone, float dt, int item)
{
    constexpr float radius = 0.3f;

    ObjectMove_K::ProbeFloor(zone, dt, item);
    // Reads the flag and clears it in one go, so the search below runs once after each
    // ClearNature, even if it finds no volume.
    if (!std::exchange(LightPending, false))
        return;
    SetFlag(MoverFlag::TakesGroundLight, false);
    if (const LightVolumeAgent_G* volume = FindLightVolumeAtPoint(zone.GetWorld(), GetPosition() + K_UpAxis * (radius / 2), radius))
        volume->BlendLightOf(*GetNode(), LightVolumeAgent_G::AtOnce);
}

// ---- Where to --------------------------------------------------------------------------------------------------------

Vec3f CreaturesGroupMove_G::RandomPointInBox() const
{
    constexpr Spread inside{ -0.45f, 0.45f };
    return Zone->GetBoxPoint({ inside.Pick(), inside.Pick(), inside.Pick() });
}

Vec3f CreaturesGroupMove_G::RandomPointOnBoxFloor() const
{
    return Zone->PickFloorPoint(1);
}

void CreaturesGroupMove_G::TurnToward(const Vec3f& position, float dt)
{
    Vec3f direction = Target - position;
    // A target straight above or below gives no direction to turn to, so the member is placed and
    // keeps its rotation.
    if (!direction.SafeNormalizeXZ())
        return Place(position);
    const Vec3f forward = GetForward();
    PlaceTurned(position, forward, DampVec3Linear(forward, direction, TurnRate, dt));
}

void CreaturesGroupMove_G::TurnAlongMove(const Vec3f& from, const Vec3f& to, float dt)
{
    Vec3f       direction{ to.x - from.x, 0, to.z - from.z };
    const float distance = direction.GetNorm();
    // The share of its full speed that it really moved: with speed 2 and a frame of 0.1 s, a move
    // of 0.1 gives 0.5. It comes before the return below so that a member that is held up gets 0.
    if (AnimFollowsSpeed)
        SetAnimSpeed(distance * K_InverseOrZero(Speed * dt));
    if (distance < K_Epsilon)
        return Place(to);
    direction /= distance;

    const Vec3f forward = GetForward();
    Vec3f       wanted  = DampVec3Linear(forward, direction, TurnRate, dt);
    if (direction.DotProduct(forward) < 0) {  // a blend to what lies straight behind would only shorten the axis
        // The change is as long as the blend's own step, but is turned sideways. If forward is (0,
        // 0, 1) and the blend gives (0, 0, 0.9), the change is 0.1 and nothing lies across;
        // forward.Cross(K_UpAxis) then supplies a side, and the result is 0.1 to that side and 0.9
        // ahead.
        const float change = Vec3f::Distance(wanted, forward);
        const Vec3f along  = forward * wanted.DotProduct(forward);
        Vec3f       across = wanted - along;
        if (across.GetNorm() < change)
            wanted = along + (across.SafeNormalize() ? across : forward.Cross(K_UpAxis)) * change;
    }
    PlaceTurned(to, forward, wanted);
}

void CreaturesGroupMove_G::PlaceTurned(const Vec3f& position, const Vec3f& forward, const Vec3f& wanted)
{
    const Vec3f axis = forward.Cross(wanted);
    // Rounding can make the axis slightly longer than 1; the lower bound of 0 keeps the root from
    // becoming NaN.
    const Quat  turn{ axis.x, axis.y, axis.z, std::sqrt(K_MaxFloat(1 - axis.GetNorm(), 0)) };
    // The turn isn't of length 1, so the product must be normalised to serve as a rotation. If
    // forward and wanted are parallel the axis is zero and the rotation stays as it was.
    SetTransform(position, (turn * GetRotation()).Normalize(), Scale);
}

// ---- The member ------------------------------------------------------------------------------------------------------

AnimatedAgent_K* CreaturesGroupMove_G::GetMember() const
{
    // A null owner stays null through the cast, and PlayAnim and SetAnimSpeed test for that. The
    // owner's class isn't checked.
    return static_cast<AnimatedAgent_K*>(GetOwner());
}

void CreaturesGroupMove_G::PlayAnim(Anim::Id anim)
{
    if (AnimatedAgent_K* const member = GetMember())
        member->PlayAnim(anim);
}

void CreaturesGroupMove_G::SetAnimSpeed(float speed)
{
    if (PlayAnim_K* const animPlayer = GetMember() ? GetMember()->GetPlayAnim() : nullptr)
        animPlayer->SetLayerSpeed(0, speed);
}

void CreaturesGroupMove_G::SetAnimSpeedFromClimb()
{
    constexpr float level = 0.9f, steepestSink = -0.7f, steepestClimb = 0.9f;
    // Level flight plays at 0.9. The limits keep the result between 0.2 in a steep descent and 1.8
    // in a steep climb, so the wings never stop.
    SetAnimSpeed(level + K_Clamp(GetVelocity().y, steepestSink, steepestClimb));
}

CreaturesMove_G* CreaturesGroupMove_G::GetPlayer() const
{
    // Zone is dereferenced without a test: only a member that has joined one may ask.
    return GetHeroOf(*Zone.Get());
}
