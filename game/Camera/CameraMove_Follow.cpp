// The frame of the follow camera: describe the character, find the eye, damp, hand over.

#include "Camera/CameraMove_G.h"

#include "Camera/CameraMaths.h"
#include "Camera/CameraQueries.h"
#include "Collision/CollisionHit_K.h"
#include "Collision/ContactList_K.h"
#include "Collision/HitKind.h"
#include "Collision/SurfaceFlag.h"
#include "Creatures/Enemies_G.h"
#include "Creatures/Groups/GroupAgent_G.h"
#include "Creatures/Groups/SwarmZones.h"
#include "Kernel/Globals_K.h"
#include "Missions/MissionManager_G.h"
#include "Missions/Mission_Chase.h"
#include "Movement/PlayerMove_G.h"
#include "Movers/LodMove_K.h"
#include "Rendering/Material_K.h"
#include "Rendering/Renderer_K.h"
#include "Rendering/SystemDatas_K.h"
#include "Scene/Cameras/Camera_K.h"
#include "Scene/SeadZone_K.h"
#include "Volumes/ImpactVolumeAgent_G.h"

namespace {

constexpr float OpticsDamping = 1.2f;  ///< of the field of view and the speed effect

/// It attacks him, or waits for him to come too near, like a sundew. So may another player, who runs beside him.
bool MayHurt(const Creatures_G& creature, const LodMove_K* him)
{
    if (creature.IsPlayer())
        return him && creature.GetCreatureMover() != him;
    const CreaturesMove_G* const mover = creature.IsEnemy() ? creature.GetCreatureMover() : nullptr;
    return mover && !mover->IsDead
        && (mover->GetCurrentOrderType() == OrderType::Tapette || static_cast<const Enemies_G&>(creature).IsAttacking());
}

/// All that stings, burns, bites or pursues him, near the eye.
std::vector<Vec4f> FindWhatHurts(const Vec3f& eye, const LodMove_K* him)
{
    constexpr float near = 2;

    std::vector<Vec4f> places;
    const auto         add = [&](const Vec3f& middle, float radius) {
        if (Vec3f::Distance(middle, eye) < near + radius)
            places.push_back({ middle.x, middle.y, middle.z, radius });
    };
    for (const ImpactVolumeAgent_G* const volume : ImpactVolumeAgent_G::GetAll())
        if (const std::optional<ColBox_K> room = volume->GetRoom())
            add(room->GetCentre(), room->Radius);
    for (const Creatures_G* const creature : Creatures_G::GetCreatures())
        if (creature->GetNode() && MayHurt(*creature, him))
            add(creature->GetNode()->BSphere.ToVec3(), creature->GetNode()->BSphere.w);
    for (const SwarmGroupTriggerZone_G* const swarm : SwarmGroupTriggerZone_G::GetBiting())
        for (const HandleTo<GroupAgent_G>& member : swarm->GetMembers())
            if (member && member->GetNode())
                add(member->GetNode()->BSphere.ToVec3(), member->GetNode()->BSphere.w);
    if (const auto* const chase = MissionManager_G::Get().FindRunning<Mission_Chase>(); chase && chase->GetPursuer())
        add(chase->GetPursuer()->BSphere.ToVec3(), chase->GetPursuer()->BSphere.w);
    return places;
}

}  // namespace

void CameraMove_G::ResetFollow()
{
    FollowReset         = true;
    FirstView           = {};
    Command.Snap        = false;
    NoPadLook           = false;
    ClearDistanceSmooth = -1;
    ProbeLift           = 0;

    UseLookDir    = false;
    FlatTarget    = false;
    NoAutoSwing   = false;
    HeightBias    = 0;
    RiseSpeed     = 0;
    StateCamTimer = -1;
    Profile       = CurveProfile::Small;
    BuildCurve();
}

void CameraMove_G::UpdateFollow(World_K& world, float dt)
{
    CameraTargetFrame frame;
    static_cast<CameraSubject&>(frame) = GetFollowed();
    if (!frame.Mover || !frame.Node)
        return;
    if (const bool isLow = HasLowPicture(); isLow != std::exchange(HadLowPicture, isLow) || Command.Snap)
        FollowReset = true;  // on a shared screen all begin with the same view
    ProbeLift = CurveRestPoint.y;

    SeadZone_K zone(world);
    if (!BuildTargetFrame(zone, frame, dt, FollowReset)) {
        UpdateClassic(zone, frame, dt);
        return ShowSubject(zone, frame, dt);
    }
    UpdateTrail(frame);

    const std::vector<Node_K*> entered = EnterSmallThings(zone, frame);
    frame.Mover->HideFromQueries();
    const Vec3f      pivot = UpdatePivot(frame, dt, FollowReset);
    const FollowStep step{ zone, frame, pivot + K_UpAxis * (frame.CentreHeightFactor * frame.Size), dt, FollowReset, entered };
    const Vec3f      eye = SolveEye(step), target = GetArmTarget(step, pivot, eye);
    const Vec3f      aside = StandOffWalls(step, target, eye);
    const Vec3f      room  = GiveWay(step, target + aside, eye + aside);
    frame.Mover->ShowToQueries();

    DampEyeAndTarget(step, target + aside - K_UpAxis * room.y, eye + aside + room);
    KeepOutOfHim(step);
    Rise(step);
    KeepAboveWater(step);
    KeepInPicture(step);
    KeepLensOutOfWalls(step);
    UpdateNearPlane(step);
    UpdateClearDistance(QueryZoneClearDistance(world, Eye), dt, step.Reset);
    const float wide = HasLowPicture() ? CameraTargetFrame::WidestFov : CameraTargetFrame::WideFov;
    const float fov  = std::lerp(frame.FovDeg, wide, K_MinFloat(GetArmBend(frame) + std::abs(ArmAside), 1));
    FovDeg           = step.Reset ? fov : DampFloat(FovDeg, fov, OpticsDamping, dt);
    ApplyToCamera(K_DegToRad(FovDeg), ClearDistanceSmooth, Near);
    UpdateSpeedEffect(step);
    for (Node_K* const node : entered)
        node->ShowToQueries();
    ShowSubject(zone, frame, dt);
    FollowReset = Command.Snap = false;
}

/// The eye keeps out of piled up bales and the like, so that whoever runs against them sees them. Once he stands, it looks through those at
/// his back, rather than down on him; and it needn't leave them at once when he goes on. Answers what is out of all queries meanwhile.
std::vector<Node_K*> CameraMove_G::EnterSmallThings(SeadZone_K& zone, const CameraTargetFrame& frame)
{
    constexpr float         inside = 0.01f, largest = 3;  // the second in sizes: it can fade as a whole
    constexpr CollisionMask stopsEye{ SurfaceFlag::StopsCamera, HitKind::MeshBox }, solid{ SurfaceFlag::Solid, 0 };

    std::vector<Node_K*> things;
    ContactList_K        contacts;
    IsInThings = frame.IsOnFoot() && !FollowReset && (SentAgo > 0 || (IsInThings && TestSphere(zone, Eye, inside, contacts)));
    if (!IsInThings)
        return things;
    const Vec3f centre = frame.GetBasePoint();
    zone.GetWorld().QuerySphereInZone(zone, { centre.x, centre.y, centre.z, frame.GetDistance() }, contacts, stopsEye, solid);
    for (const Contact_K& contact : contacts)
        if (contact.Node && contact.Node->Flags.Has(NodeFlag::InQueries) && contact.Node->BSphere.w < largest * frame.Size) {
            contact.Node->HideFromQueries();
            things.push_back(contact.Node);
        }
    return things;
}

/// From chest to ears: what reaches below could be the ground in front of him.
void CameraMove_G::ShowSubject(SeadZone_K& zone, const CameraTargetFrame& frame, float dt)
{
    constexpr float height = 0.65f, radius = 0.55f;  // sizes
    constexpr float cook = 1;                        // the size that fits her: by the other one the camera keeps its distance

    Camera_K* const camera = GetViewport()->GetCamera();
    if (!camera)
        return;
    const float       size   = frame.Tall ? cook : frame.Size;
    const auto* const player = dynamic_cast<const PlayerMove_G*>(Follow.Get());
    // Whoever has plunged into water is looked for at its surface: nobody wants to see him there through the shore.
    const float                plunged = player ? player->GetImmersion() + radius * size : 0;
    const Vec3f                middle  = frame.Position + K_UpAxis * K_MaxFloat(height * size, plunged);
    const Vec4f                sphere  = { middle.x, middle.y, middle.z, radius * size };
    const ObjectThrow_K* const carried = Follow ? Follow->GetCarried() : nullptr;
    const HandleTo<Node_K>     held    = player && player->Trap         ? player->Trap
                                       : player && player->IsOnBumper() ? player->SuspendedNode
                                                                        : HandleTo<Node_K>(carried ? carried->GetNode() : nullptr);
    FadeWhatHides(zone, frame, dt);
    camera->Subject = { sphere, HandleTo<Node_K>(frame.Node), held, Faded, FindWhatHurts(Eye, Follow.Get()) };
}

bool CameraMove_G::IsSmall(const Node_K& thing, const CameraTargetFrame& frame)
{
    const float small = frame.Tall ? 0 : 6;  // sizes; the cook works behind tables, which stay whole
    return thing.BSphere.w < small * frame.Size;
}

/// With a hole in it a crate or a pile of logs would look cut out: small things fade as a whole while they hide a part of him,
/// or are right before the eye. A rock that only covers his side stays: else the ivy on it would hang in the air.
void CameraMove_G::FadeWhatHides(SeadZone_K& zone, const CameraTargetFrame& frame, float dt)
{
    constexpr Vec2f parts[]{ { 0, 0.35f }, { 0, 0.6f }, { 0, 1 }, { -0.4f, 0.6f }, { -0.2f, 0.6f }, { 0.2f, 0.6f }, { 0.4f, 0.6f } };
    constexpr float fading = 0.15f, comingBack = 0.6f;  // seconds: a post that passes between these lines stays faded
    constexpr float rightBefore = 1.5f * LeastNear;
    constexpr float rock        = 3.5f;  // sizes
    constexpr CollisionMask solid{ SurfaceFlag::Solid | SurfaceFlag::Swings, HitKind::Scenery | HitKind::LodSphere };
    constexpr CollisionMask kept{ SurfaceFlag::StopsCamera, 0 };  // a door before the eye stays shut: it can't get in

    const Node_K* const  support = frame.Mover->GetSupport();
    std::vector<Node_K*> hiding;
    const auto           add = [&](Node_K* node) {
        if (!node || node == support || !node->Flags.Has(NodeFlag::InQueries) || !IsSmall(*node, frame))
            return false;
        hiding.push_back(node);
        node->HideFromQueries();  // there may be more behind it
        return true;
    };
    frame.Mover->HideFromQueries();
    ContactList_K contacts;
    if (zone.GetWorld().QuerySphereInZone(zone, { Eye.x, Eye.y, Eye.z, rightBefore }, contacts, solid, kept))
        for (const Contact_K& contact : contacts)
            add(contact.Node);
    const Vec3f side = SideOf(frame.Position - Eye);
    for (const Vec2f& part : parts) {
        const Segment  sight = SegmentBetween(Eye, frame.Position + (side * part.x + K_UpAxis * part.y) * frame.Size);
        CollisionHit_K hit;
        while (zone.GetWorld().QueryRayInZone(zone, sight, hit, solid, {})
               && (part.x == 0 || !hit.Node || hit.Node->BSphere.w < rock * frame.Size) && add(hit.Node))
            hit.Clear();
    }
    frame.Mover->ShowToQueries();

    for (Node_K* const node : hiding)
        node->ShowToQueries();
    std::erase_if(hiding, [](const Node_K* node) { return node->Flags.Has(NodeFlag::Animated); });  // creatures fade by themselves

    const float step = FollowReset ? 1 : K_MinFloat(dt / fading, 1), stepBack = FollowReset ? 1 : dt / comingBack;
    for (Camera_K::FadedThing& thing : Faded) {
        const bool hides = std::erase(hiding, thing.Node.Get()) > 0;
        thing.Share      = K_Clamp(thing.Share + (hides ? step : -stepBack), 0, 1);
    }
    for (Camera_K::FadedThing& thing : Faded) {
        if (thing.Share > 0 || hiding.empty())
            continue;
        thing = { HandleTo<Node_K>(hiding.back()), step };
        hiding.pop_back();
    }
}

/// A character who is suddenly far from his trail was put elsewhere: the camera begins anew.
void CameraMove_G::UpdateTrail(const CameraTargetFrame& frame)
{
    constexpr float markEvery = 0.5f, leap = 10;  // sizes

    const Vec3f centre = frame.GetBasePoint();
    const float way    = Trail ? Vec3f::Distance(*Trail, centre) : 0;
    if (!Trail || way > markEvery * frame.Size)
        Trail = centre;
    if (way > leap * frame.Size)
        FollowReset = true;
}

void CameraMove_G::DampEyeAndTarget(const FollowStep& step, const Vec3f& target, const Vec3f& eye)
{
    constexpr float offsetDamping = 2, hurriedDamping = 30, hurrying = 0.15f;  // the last in seconds
    constexpr float quickeningDelay = 1, quickening = 1.05f;
    constexpr float fastest = 2.4f;  // radians a second

    const bool cuts       = std::exchange(ArmCuts, false) || step.Reset;
    const bool snapOffset = std::exchange(SnapOffset, false) || cuts;
    OffsetHaste           = K_Clamp(OffsetHaste + (std::exchange(HurryOffset, false) ? step.Dt : -step.Dt) / hurrying, 0, 1);
    const float damping   = std::lerp(offsetDamping, hurriedDamping, OffsetHaste * OffsetHaste);
    const Vec3f before =
        std::exchange(EyeTargetOffset, snapOffset ? eye - target : DampVec3(EyeTargetOffset, eye - target, damping, step.Dt));

    // Where he runs round a corner, that pushes the eye after him all at once: the view comes round as calmly as it can.
    const float turn = YawBetween(before, EyeTargetOffset), most = fastest * step.Dt;
    if (!snapOffset && step.Frame.IsOnFoot() && !IsSteered(step.Frame) && std::abs(turn) > most)
        EyeTargetOffset = TurnedAboutUp(EyeTargetOffset, std::copysign(most, turn) - turn);

    // It slows down at once, and takes its time to get quick again.
    if (step.Reset || step.Frame.EyeDamping <= Damping) {
        Damping      = step.Frame.EyeDamping;
        DampingTimer = 0;
    } else if ((DampingTimer += step.Dt) > quickeningDelay) {
        Damping = DampFloat(Damping, step.Frame.EyeDamping, quickening, step.Dt);
    }

    const auto dampLevel = [&](const Vec3f& current, const Vec3f& wanted) {
        const Vec3f damped = cuts ? wanted : DampVec3(current, wanted, Damping, step.Dt);
        return Vec3f{ damped.x, wanted.y, damped.z };
    };
    Target = dampLevel(Target, target);
    Eye    = dampLevel(Eye, target + EyeTargetOffset);

    // Only the room around the wanted eye is known to be free: the damped one must not lag through a wall.
    const Vec3f    lag    = Eye - eye;
    const float    length = lag.GetNorm();
    CollisionHit_K hit;
    if (length > (OnArm ? K_Epsilon : step.Frame.GetRadius() / 2) && TestSegment(step.Zone, { eye, length + LeastNear, Unit(lag) }, hit)) {
        const float share = K_Clamp((hit.Distance - LeastNear) / length, 0, 1);
        Eye               = Vec3f::Lerp(eye, Eye, share);
        Target            = OnArm ? Eye - EyeTargetOffset : Vec3f::Lerp(target, Target, share);
        EyeTargetOffset   = Eye - Target;
    }
}

/// Who runs towards the eye would see no ground before his paws: it goes back from him, and up, as far as it has room and sees him, and
/// he gets into the upper half of the picture. Right beside a wall it does so, too: that fills less of the picture then.
Vec3f CameraMove_G::GiveWay(const FollowStep& step, const Vec3f& target, const Vec3f& eye)
{
    constexpr float higher = 1, farther = 1.5f;      // sizes
    constexpr float coming = 1.5f, going = 2;        // seconds
    constexpr float slow = 2, running = 4;           // sizes a second
    constexpr float across = 0.3f, straight = 0.8f;  // cosines, between his way and that to the eye
    constexpr float shrinking = 2, growing = 1.03f;
    constexpr float besideWall = 0.9f, onArm = 4;  // the second: for how little the eye must be bent in

    const CameraTargetFrame& frame = step.Frame;
    const Vec3f              back = FlatDirection(eye - target), run = Flat(frame.Velocity);
    const float              haste  = K_Clamp((run.GetNorm() / frame.Size - slow) / (running - slow), 0, 1);
    const float              comes  = K_Clamp((Unit(run).DotProduct(back) - across) / (straight - across), 0, 1);
    const float              wanted = frame.IsOnFoot() && !frame.Gliding ? haste * comes : 0;
    GivesWay                        = step.Reset ? 0 : GivesWay + K_Clamp(wanted - GivesWay, -step.Dt / going, step.Dt / coming);

    const float gives =
        K_MaxFloat(GivesWay, HasLowPicture() || ShowsWay ? 0 : besideWall * BesideWall * K_MaxFloat(1 - onArm * GetArmBend(frame), 0));
    const float share  = gives * gives * (3 - 2 * gives);  // begins and ends softly
    const Vec3f whole  = (back * farther + K_UpAxis * higher) * (share * frame.Size);
    const float length = whole.GetNorm(), margin = frame.GetRadius();
    if (length <= 0) {
        RoomToGive = 1;
        return {};
    }
    CollisionHit_K hit;
    const bool     isBarred = TestSegment(step.Zone, { eye, length + margin, Unit(whole) }, hit);
    const float    room     = isBarred ? K_Clamp((hit.Distance - margin) / length, 0, 1) : 1;
    float          seen     = room;
    while (seen > 0 && TestSegment(step.Zone, frame.GetBasePoint(), eye + whole * seen))
        seen = K_MaxFloat(seen - 0.2f, 0);
    RoomToGive = K_MinFloat(DampFloat(RoomToGive, seen, seen < RoomToGive ? shrinking : growing, step.Dt), room);
    return whole * RoomToGive;
}

/// Beside a wall he may jump, or be thrown, at the eye: it goes up before him, as far as there is room.
void CameraMove_G::KeepOutOfHim(const FollowStep& step)
{
    constexpr float height = 0.65f, radius = 1.2f, overHead = 1, margin = 0.3f;  // sizes

    const CameraTargetFrame& frame  = step.Frame;
    const Vec3f              middle = frame.Position + K_UpAxis * (height * frame.Size);
    const float              aside = (Eye - middle).GetNormXZ(), reach = std::lerp(radius, overHead, ArmLift) * frame.Size;
    const float              rise = aside < reach ? middle.y + std::sqrt(reach * reach - aside * aside) - Eye.y : 0;
    if (frame.Tall || rise <= 0 || rise > 2 * reach)
        return;
    CollisionHit_K hit;
    const float    wanted = rise + margin * frame.Size;
    Eye.y += TestSegment(step.Zone, { Eye, wanted, K_UpAxis }, hit) ? K_MaxFloat(hit.Distance - margin * frame.Size, 0) : rise;
}

/// The nearer it has to be, the higher: then he is seen from above, with what is around him, and never large. In a low picture an edge
/// that he has dropped from would hide him, too, and its stones fill the lower half, while the eye is still right above them.
void CameraMove_G::Rise(const FollowStep& step)
{
    constexpr float chest = 0.65f, nearest = 0.56f;                       // sizes, and of the wanted distance
    constexpr float room = 1.5f, low = 0.5f, high = 1.5f, margin = 0.5f;  // sizes; low and high: the edge, above his feet
    constexpr float level = 0.7f;                                         // height of a normal
    constexpr float knees = 0.2f, steepestLow = 1.2f;                     // sizes, and a slope down to them: he fits a low picture
    constexpr float head = 0.8f, steepestShown = 1.5f;                    // likewise, while it shows a way
    constexpr float damping = 1.3f;

    const CameraTargetFrame& frame = step.Frame;
    if (frame.Tall)
        return;
    const Vec3f    middle = frame.Position + K_UpAxis * (chest * frame.Size);
    const float    reach = nearest * frame.GetDistance(), aside = K_MinFloat((Eye - middle).GetNormXZ(), reach);
    float          wanted = K_MaxFloat(middle.y + std::sqrt(reach * reach - aside * aside) - Eye.y, 0);
    const Segment  down{ Eye, room * frame.Size, -K_UpAxis };
    CollisionHit_K hit;
    if (HasLowPicture())
        wanted = K_Clamp(frame.Position.y + knees * frame.Size + steepestLow * aside - Eye.y, 0, wanted);
    if (ShowsWay) {  // to a scent it looks over his head, and sees that
        const float most = frame.Position.y + head * frame.Size + steepestShown * aside - Eye.y;
        wanted           = HasLowPicture() || !OnArm || ArmShows < 1 ? 0 : K_Clamp(most, 0, wanted);
    }
    if (TestSegment(step.Zone, middle, Eye + K_UpAxis * wanted))
        wanted = 0;
    if (HasLowPicture() && TestSegment(step.Zone, down, hit) && hit.Normal.y > level) {
        const float height = (hit.Point.y - frame.Position.y) / frame.Size;
        wanted             = K_MaxFloat(wanted, (down.Length - hit.Distance) * K_Clamp((height - low) / (high - low), 0, 1));
    }
    Risen = step.Reset ? wanted : DampFloat(Risen, wanted, damping, step.Dt);
    if (Risen < K_Epsilon)
        return;
    CollisionHit_K ceiling;
    if (TestSegment(step.Zone, { Eye, Risen + margin * frame.Size, K_UpAxis }, ceiling))
        Risen = K_MaxFloat(ceiling.Distance - margin * frame.Size, 0);
    Eye.y += Risen;
}

/// Water stops no eye, but its surface would cut the picture.
void CameraMove_G::KeepAboveWater(const FollowStep& step)
{
    constexpr float deepest = 1, room = 0.14f;

    const Segment  down{ Eye + K_UpAxis * deepest, deepest + room, -K_UpAxis };
    CollisionHit_K hit;
    if (step.Zone.GetWorld().QueryRayInZone(step.Zone, down, hit, { SurfaceFlag::Water, HitKind::Patch }, {}))
        Eye.y = hit.Point.y + room;
}

/// He may jump or fall faster than the point that it looks at: the view tilts after him.
void CameraMove_G::KeepInPicture(const FollowStep& step)
{
    constexpr float tallest = 1.2f, knees = 0.2f;                     // sizes
    constexpr float share = 0.85f, fromAbove = 0.8f, ofCook = 0.77f;  // of the way to the picture's edge
    constexpr float steepest = -1, steepestShown = -0.45f;            // radians: one sees where he runs; the second: to a scent
    constexpr float steepestLow = -0.5f, chest = 0.7f;                // likewise, in a low picture that shows so much of him, in sizes
    constexpr float steepestUsual = -0.65f, ears = 1.1f;              // likewise, in others
    constexpr float heel   = 0.3f;                                    // a low picture, or one from above, needs room below his heels
    constexpr float atEdge = 0.95f;                                   // like share: no slow tilt leaves his toes below it

    const CameraTargetFrame& frame = step.Frame;

    // On a short arm the eye looks down on him: then he is seen whole only well within the picture.
    const float bent = GetArmBend(frame), above = K_MaxFloat(ArmLift, K_MinFloat(Risen / frame.Size, 1));
    const float half = (frame.Tall ? ofCook : std::lerp(share, fromAbove, bent)) * std::atan(GetViewport()->VRatio);
    const Vec3f way  = Target - Eye;
    if (half <= 0 || way.GetNormXZ() < K_Epsilon)
        return;
    const Vec3f ahead   = FlatDirection(way);
    const auto  pitchTo = [&](const Vec3f& point) { return std::atan2(point.y - Eye.y, (point - Eye).DotProduct(ahead)); };
    const Vec3f lowest  = !frame.Tall && HasLowPicture() ? ahead * -heel
                        : OnArm                          ? Vec3f::Lerp(K_UpAxis * knees, ahead * -heel, above)
                                                         : Vec3f{};
    const float feet = pitchTo(frame.Position + lowest * frame.Size), head = pitchTo(frame.Position + K_UpAxis * (tallest * frame.Size));
    const float pitch   = std::atan2(way.y, way.GetNormXZ());
    const bool  isLow   = HasLowPicture();
    const Vec3f shown   = frame.Position + K_UpAxis * ((isLow ? chest : ears) * frame.Size);
    const float usual   = frame.Tall ? steepest : K_Clamp(pitchTo(shown) + half, steepest, isLow ? steepestLow : steepestUsual);
    const float least   = std::lerp(usual, steepestShown, isLow ? ArmLift : K_MaxFloat(ArmLift, ArmShows));
    const float cramped = frame.Tall ? feet + half : (head + feet) / 2;  // a cook steps on marks
    const float wanted  = K_MaxFloat(head - half > feet + half ? cramped : K_Clamp(pitch, head - half, feet + half), least);
    Tilt                = StepTilt(step, wanted - pitch);
    if (OnArm) {
        const float toes = pitchTo(frame.Position - ahead * (heel * frame.Size));
        Tilt             = K_MinFloat(Tilt, K_MaxFloat(toes + atEdge * std::atan(GetViewport()->VRatio), least) - pitch);
    }
    if (Tilt != 0)
        Target.y = Eye.y + std::tan(pitch + Tilt) * way.GetNormXZ();
}

/// An eye that is near tilts smoothly, and slower while the player turns it: a quick turn leaves the view nearly level.
float CameraMove_G::StepTilt(const FollowStep& step, float wanted) const
{
    constexpr float whileTurned = 3, otherwise = 12;  // radians a second
    constexpr float turning = 0.05f;

    if (step.Reset || !OnArm || step.Frame.GroundHeight > CameraTargetFrame::Airborne)
        return wanted;
    const float most = (std::abs(YawSpeed) > turning ? whileTurned : otherwise) * step.Dt;
    return K_Clamp(wanted, Tilt - most, Tilt + most);
}

/// Right beside a wall the corners of the near plane would reach through it, and show what is behind.
void CameraMove_G::KeepLensOutOfWalls(const FollowStep& step)
{
    constexpr float margin = 1.1f;

    if (!OnArm)
        return;
    const Viewport_K& viewport = *GetViewport();
    const Vec3f       ahead = Unit(Target - Eye), side = SideOf(ahead), up = side.Cross(ahead);
    const float       wide = viewport.HRatio, high = viewport.VRatio;
    // Small things first: between one and a wall there isn't always room, and the wall doesn't fade.
    for (const bool small : { true, false }) {
        for (const Vec2f corner : { Vec2f{ -wide, -high }, Vec2f{ wide, -high }, Vec2f{ -wide, high }, Vec2f{ wide, high } }) {
            const Vec3f    way = (ahead + side * corner.x + up * corner.y) * (margin * LeastNear);
            CollisionHit_K hit;
            if (!TestSegment(step.Zone, SegmentBetween(Eye, Eye + way), hit) || (hit.Node && IsSmall(*hit.Node, step.Frame)) != small)
                continue;
            const Vec3f normal = hit.Normal.ToVec3();
            const Vec3f push   = normal * (std::abs(way.DotProduct(normal)) * (1 - hit.Distance / way.GetNorm()));
            if (small && TestSegment(step.Zone, Eye, Eye + push))
                continue;
            Eye += push;
            Target += push;
        }
    }
}

void CameraMove_G::UpdateSpeedEffect(const FollowStep& step)
{
    constexpr float faintest = 0.01f, strength = 0.75f, blurParam = 64;

    SpeedEffect = step.Reset ? step.Frame.SpeedEffect : DampFloat(SpeedEffect, step.Frame.SpeedEffect, OpticsDamping, step.Dt);
    if (Camera_K* const camera = GetViewport()->GetCamera())
        camera->Blur = SpeedEffect >= faintest ? SpeedEffect * strength : 0;

    if (Material_K* const blur = gData.SystemDatas->RadialMBlurMaterial.Get()) {
        blur->Color       = { 1, 1, 1, blur->Color.w };
        blur->SecondColor = { 1, 1, 1 };
        blur->EffectParams.fill(blurParam);
    }
}
