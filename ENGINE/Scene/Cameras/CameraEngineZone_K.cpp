/*
 * Places a viewport's camera from the camera zone in which its mover stands, or from the one at
 * the origin when it follows nobody. A running capture takes over the whole update. Otherwise
 * FollowMover lets TakeKeyWishes apply what the mover asked for, gets a placement from the zone
 * and smooths it, and Update then brings the node's transform and the effects up to date. The
 * smoothed vectors and the blend carry over from frame to frame until Reset.
 */
#include "Scene/Cameras/CameraEngineZone_K.h"

#include "Agents/Messages.h"
#include "Movers/LodMove_K.h"
#include "Rendering/Viewport_K.h"
#include "Scene/Cameras/CameraZone_K.h"
#include "Scene/Cameras/Camera_K.h"
#include "Scene/World_K.h"

namespace {

constexpr float BlendDuration = 5;

}  // namespace

void CameraEngineZone_K::Init()
{
    CameraEngine_K::Init();
    Reset();
}

void CameraEngineZone_K::Reset()
{
    // Both true means that the mover wishes nothing, so TakeKeyWishes leaves the keys alone.
    if (Follow)
        Follow->Camera.PointKeys = Follow->Camera.RadialKeys = true;
    SmoothTarget = SmoothExtra = {};
    SmoothLook                 = { 0, 1, 1 };
    BlendsIn                   = false;
    BlendTime                  = 0;
    BlendSpeed                 = 8;
    FirstUpdate                = true;
}

void CameraEngineZone_K::OnMessage(int message, float value)
{
    // The distance from the first message of a range is the argument: MsgCapture + 1 starts the
    // map of frame rates, MsgCaptureParam + 2 sets the frame rate to compare with. The tests rely
    // on the messages being numbered in this order.
    if (message >= MsgCapture && message < MsgEndCapture)
        Capture.StartCapture(static_cast<CameraCapture::Map>(message - MsgCapture));
    else if (message == MsgEndCapture)
        Capture.EndCapture();
    else if (message >= MsgCaptureParam && message < MsgJumpToTarget)
        Capture.SetCaptureParam(static_cast<CameraCapture::Param>(message - MsgCaptureParam), value);
    else if (message == MsgJumpToTarget)
        SmoothTarget = {};
}

void CameraEngineZone_K::Update(float dt)
{
    if (Capture.IsCapturing())
        return Capture.CaptureStep(*this, dt);
    Node_K* const   node   = GetViewportCamera();
    World_K* const  world  = GetViewportWorld();
    // A camera node proves that there is a viewport, so GetViewport needs no test of its own here.
    Camera_K* const camera = node ? GetViewport()->GetCamera() : nullptr;
    if (!world || !camera)
        return;
    if (LodMove_K* mover = Follow.Get()) {
        // False means that the zone gave no placement: node and effects stay as they are, and
        // FirstUpdate waits for the next frame.
        if (!FollowMover(*world, *node, *camera, *mover, dt))
            return;
        FirstUpdate = false;
    } else {
        FollowNobody(*world, *node, *camera);
    }
    // PlaceEffects reads the node's world matrix, so the transform has to be worked out before it.
    node->UpdateTransform();
    PlaceEffects(dt);
}

/// The view that the world's own origin has.
void CameraEngineZone_K::FollowNobody(World_K& world, Node_K& node, Camera_K& camera)
{
    CameraZone_K::Location    location;
    CameraZone_K::Placement   placement;
    const CameraZone_K* const zone = world.FindCameraZone({}, location);
    if (!zone || !zone->ComputeCamera({}, {}, location, placement))
        return;
    camera.SetTarget(placement.Target);
    camera.SetFov(Camera_K::LimitFov(placement.Fov));
    camera.SetFar(K_MaxFloat(placement.Far, 1));
    node.SetPosition(placement.Position);
    node.InvalidateTransform();
}

void CameraEngineZone_K::TakeKeyWishes(World_K& world, LodMove_K& mover)
{
    LodMove_K::CameraWishes& wishes = mover.Camera;
    if (wishes.PointKeys && wishes.RadialKeys)
        return;
    CameraZone_K::Location location;
    // Only the keys of the cell where the mover stands are switched off. They stay so until the
    // zone's ResetCells, and ComputeCamera then places the camera by what is left of them.
    if (CameraZone_K* zone = world.FindCameraZone(mover.GetPosition(), location, mover.GetLodQuery())) {
        for (int i = 0; i < location.KeyCount; ++i) {
            const int key = location.Keys[static_cast<size_t>(i)];
            if (!wishes.PointKeys)
                zone->SetKeyFlags(key, CameraZone_K::PointSwitchedOff);
            if (!wishes.RadialKeys)
                zone->SetKeyFlags(key, CameraZone_K::RadialSwitchedOff);
        }
        // Other keys may put the camera somewhere else at once, so the blend starts over from its
        // slowest.
        BlendsIn  = true;
        BlendTime = 0;
    }
    // A wish counts once; it is dropped even if there was no zone to take it.
    wishes.PointKeys = wishes.RadialKeys = true;
}

bool CameraEngineZone_K::FollowMover(World_K& world, Node_K& node, Camera_K& camera, LodMove_K& mover, float dt)
{
    TakeKeyWishes(world, mover);
    LodMove_K::CameraWishes& wishes   = mover.Camera;
    const Vec3f              followed = mover.GetPosition() + wishes.PositionOffset + wishes.DecayingOffset;
    // Damped only after it was used, so a new offset works in full for one frame before it fades.
    wishes.DecayingOffset             = DampVec3(wishes.DecayingOffset, {}, 1.1f, dt);

    CameraZone_K::Location    location;
    const CameraZone_K* const zone = world.FindCameraZone(followed, location, mover.GetLodQuery());
    if (!zone)
        return true;  // the camera stays, and looks after it
    // The first update takes the offset as it is, since there is no earlier one to glide from.
    SmoothLook                      = FirstUpdate ? wishes.LookOffset : DampVec3(SmoothLook, wishes.LookOffset, 1.1f, dt);
    const Vec3f             forward = mover.GetRotation().RotateVec3(K_ForwardAxis);
    // Only the mover's heading turns the offset; a mover that leans or looks up does not tilt it.
    // Facing along x, atan2(1, 0) makes a quarter turn.
    const Vec3f             lookAt  = followed + Quat::SetAxisAngle(std::atan2(forward.x, forward.z), K_UpAxis).RotateVec3(SmoothLook);
    CameraZone_K::Placement placement;
    if (!zone->ComputeCamera(followed, lookAt, location, placement))
        return false;

    // Fixed cameras cut from one to the next, and so does a target that was set to zero by Reset
    // or MsgJumpToTarget.
    const bool jumps = !placement.Blended || SmoothTarget.IsEqual({});
    if (!jumps) {
        SmoothExtra = DampVec3(SmoothExtra, wishes.CameraOffset, 1.5f, dt);
        placement.Position += SmoothExtra;
    }
    // Taken before the blend below, so the mover gets the direction of the placement aimed at, not
    // that of a camera still on its way.
    Vec3f view = placement.Target - placement.Position;
    mover.LodHookB(view.Normalize());

    if (jumps) {
        SmoothTarget = placement.Target;
    } else {
        if (BlendsIn) {
            // Slowly at first, then faster and faster, until it is there.
            BlendsIn           = BlendTime < BlendDuration;
            // Keeps t at 1 or less when a long frame overshoots the end.
            BlendTime          = K_MinFloat(BlendTime, BlendDuration);
            const float t      = BlendTime / BlendDuration;
            // Grows with the square of the time: 1.01 at the start, about 2.76 after 2.5 seconds,
            // 8 after 5.
            BlendSpeed         = t * t * 6.99f + 1.01f;
            // Starts from where the node stands now. Without a blend the position is taken
            // directly and only the target is damped.
            placement.Position = DampVec3(node.LocalPos, placement.Position, BlendSpeed, dt);
            BlendTime += dt;
        }
        SmoothTarget = DampVec3(SmoothTarget, placement.Target, 1.2f, dt);
    }
    camera.SetTarget(SmoothTarget);
    camera.SetFov(Camera_K::LimitFov(placement.Fov));
    camera.SetFar(K_MaxFloat(placement.Far, 1));
    node.SetPosition(placement.Position);
    node.InvalidateTransform();
    mover.OnCameraPlaced(placement.Position, SmoothTarget);
    return true;
}
