// The end of a creature's step: it turns and tilts, and takes its new place.

#include "Movement/CreaturesMove_G.h"

#include "Animation/PlayAnim_K.h"
#include "Creatures/CreaturesBoneManip.h"
#include "Creatures/Creatures_G.h"
#include "Flow/ScriptManager_G.h"
#include "Movement/MoveMaths.h"
#include "Physics/PhysicWorld_G.h"

namespace {

/// A player weighs on what he stands on, and more so when he lands.
void PressOnBodies(const CreaturesMove_G& mover, float dt)
{
    // The force in PressOnBodies is mass times acceleration. Standing still gives 9.81 * 1.5,
    // about 14.7, and a landing adds its braking to gravity before the mass is applied.
    constexpr float gravity  = 9.81f;
    constexpr float mass     = 1.5f;
    constexpr float radius   = 0.05f;
    constexpr float tooShort = 0.001f;

    PhysicWorld_G* const physics = ScriptMgr().PhysicWorld.Get();
    if (!physics)
        return;
    // Only a gain in upward speed counts, so falling faster adds nothing. With Heading2.y at -5,
    // Heading.y at 0 and dt at 0.02, braking is 250. A step of 0.001 or less counts as no braking,
    // which keeps the division from blowing up.
    const float braking = dt > tooShort ? K_MaxFloat((mover.Heading.y - mover.Heading2.y) / dt, 0) : 0;
    physics->AddForceSource(mover.GetCreatureNode(), mover.GetPosition(), -K_UpAxis, (braking + gravity) * mass, dt, radius,
                            { ForceFlag::OfTheGame, ForceFlag::SparesThrown });
}

}  // namespace

// ---- Turning -------------------------------------------------------------------------------------------------------

void CreaturesMove_G::MoveSegment(SeadZone_K& zone, const Vec3f& from, const Vec3f& to, const Vec3f& facing, float dt, int item)
{
    if (!ResolveOwner())
        return;
    // With both position and rotation held there is nothing left to work out, so the step ends
    // here without turning or posing. A held position alone is dealt with in TurnAndPlace, which
    // still lets the creature turn.
    if (const HeldPlace held = Placement; held.Position && held.Rotation) {
        TeleportOriented(*held.Position, *held.Rotation, true, false);
        return CancelFaceTowards();
    }
    if (IsOnPath())
        return FollowPath(to, facing);
    if (!IsPlayer() && !HasFlag(MoverFlag::SweepsWorld))
        RestoreSavedContact();

    // The turn comes first because PoseBody needs the angle really turned, after the speed limit.
    // Attachments are updated once the bones are posed.
    const float turn = TurnAndPlace(to, dt);
    PoseBody(turn, dt);
    if (CurrentState == State::Inactive)
        Creature->OnInactiveFrame();
    else
        Creature->OnActiveFrame();
    Creature->UpdateAttachments();
    // Zero stands for no override, so a height lasts for one pass through TurnAndPlace and must be
    // set again for the next.
    HeightOverride = 0;

    if (!IsPlayer())
        return;
    CreatureNode->Invalidate(NodeFlag::NewBounds);  // his bones have moved
    PressOnBodies(*this, dt);
    if (ObjectDatas_K* datas = CreatureNode->ObjectDatas)
        datas->Flags.Put(DataFlag::Hidden, ScriptMgr().Debug.PlayerInvisible);
}

// The facing is a point, not a direction. BodyUp is read back from the new rotation, so that a
// later TurnAndPlace takes the right tilt off.
void CreaturesMove_G::FollowPath(const Vec3f& position, const Vec3f& facing)
{
    TeleportOriented(position, Quat::FromTo(GetForward(), facing - position) * GetRotation());
    BodyUp = GetRotation().RotateVec3(K_UpAxis);
    CancelFaceTowards();
}

/// Answers by how many radians it turned.
float CreaturesMove_G::TurnAndPlace(Vec3f position, float dt)
{
    constexpr float tiltDamping = 1.12f;

    // The node's rotation is tilt times yaw, so undoing the tilt leaves the yaw. This needs the
    // BodyUp of the last placement and must come before BodyUp is damped below.
    const Quat  upright = Quat::FromTo(K_UpAxis, BodyUp).Conjugate() * CreatureNode->WorldRot;
    const Vec3f current = FlatDirection(upright.RotateVec3(K_ForwardAxis));
    const Vec3f wanted  = GetWantedFacing(position, current);
    // With a TurnSpeed of 6 and a dt of 0.02 the limit is 0.12 radians, so a wanted turn of 0.5 is
    // spread over several steps.
    const float turn    = K_Clamp(YawBetween(current, wanted), -dt * TurnSpeed, dt * TurnSpeed);
    const Quat  yaw     = Quat::SetAxisAngle(std::atan2(current.x, current.z) + turn, K_UpAxis);

    const bool aligns   = AlignAlways || (AlignOnGround && IsLanded());
    BodyUp              = DampVec3(BodyUp, aligns ? AlignAxis : K_UpAxis, tiltDamping, dt);
    const Quat rotation = Quat::FromTo(K_UpAxis, BodyUp) * yaw;

    if (const std::optional<Vec3f> held = Placement.Position) {
        TeleportOriented(*held, rotation, true, false);
        CancelFaceTowards();
        return turn;
    }
    if (HeightOverride != 0)
        position.y = HeightOverride;
    TeleportOriented(position, rotation, false, false);
    return turn;
}

// A face target is a point and wins over SpinVector, which is a direction. If neither leaves a
// usable horizontal direction, the current facing is kept; the distance is then zero, and the face
// target is dropped as reached.
Vec3f CreaturesMove_G::GetWantedFacing(const Vec3f& position, const Vec3f& current)
{
    constexpr float facesItSq = 0.0001f;

    if (!FaceTargetSet && HasFlag(MoverFlag::TurnedBySupport)) {
        const Vec3f turned = GetBody().SupportTurn.RotateVec3(Flat(SpinVector));
        SpinVector         = { turned.x, SpinVector.y, turned.z };
    }
    Vec3f wanted = FaceTargetSet ? FaceTarget - position : SpinVector;
    if (!wanted.SafeNormalizeXZ())
        wanted = current;
    if (Vec3f::DistanceSq(wanted, current) < facesItSq)
        CancelFaceTowards();
    return wanted;
}

// Keeps a waiting or gesturing creature animated without moving or turning it: the pose is made
// with a turn of 0. A gesture whose time has run out is started again, and a missing animation is
// replaced by the wait that suits the state.
void CreaturesMove_G::Breathe(float dt)
{
    const bool isWaiting = CurrentState == State::Wait || CurrentState == State::StaticWait;
    const bool isGesture = CurrentState == State::StaticAction && (StaticActionAnim == Anim::Won || StaticActionAnim == Anim::CookStopped);
    if (!(isWaiting || isGesture) || !ResolveOwner())
        return;
    PlayAnim_K* const animPlayer = Creature->GetPlayAnim();
    if (!animPlayer || !animPlayer->IsActive())
        return;

    if (CreaturesBoneManip* const bones = Creature->GetBoneManip())
        bones->Tick(dt);
    if (GetAnimLength() == 0)
        PlayAnim(CurrentState == State::Wait ? Anim::Wait : StaticWaitAnim);
    else if (isGesture && animPlayer->GetLayerTime(0) >= GetAnimLength())
        PlayAnim(StaticActionAnim);
    animPlayer->Tick(dt);
    PoseBody(0, dt);
    Creature->UpdateAttachments();
    CreatureNode->Invalidate(NodeFlag::NewBounds);
}
