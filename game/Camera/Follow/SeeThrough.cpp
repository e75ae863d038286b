#include "Camera/Follow/SeeThrough.h"

#include "Camera/CameraLens.h"
#include "Camera/CameraMaths.h"
#include "Camera/CameraQueries.h"
#include "Camera/CameraShot.h"
#include "Camera/Follow/EyeArm.h"
#include "Camera/Follow/EyeOrbit.h"
#include "Camera/Follow/FollowedHero.h"
#include "Collision/CollisionHit_K.h"
#include "Collision/ContactList_K.h"
#include "Collision/HitKind.h"
#include "Collision/SurfaceFlag.h"
#include "Creatures/Enemies_G.h"
#include "Creatures/Groups/GroupAgent_G.h"
#include "Creatures/Groups/SwarmZones.h"
#include "Creatures/RepulseAnimatedAgent_G.h"
#include "Flow/ScriptManager_G.h"
#include "Interface/ActionHelper_G.h"
#include "Missions/MissionManager_G.h"
#include "Missions/Mission_Chase.h"
#include "Missions/Mission_Switch.h"
#include "Movement/PlayerMove_G.h"
#include "Movers/LodMove_K.h"
#include "Objects/IT_COLLECT_G.h"
#include "Progress/MultiGameToBePlayed.h"
#include "Rendering/Viewport_K.h"
#include "Scene/SeadZone_K.h"
#include "Scene/World_K.h"
#include "Volumes/ImpactVolumeAgent_G.h"

namespace {

constexpr CollisionMask MayHide{ SurfaceFlag::Solid | SurfaceFlag::Swings, HitKind::Scenery | HitKind::LodSphere };

/// It attacks him, or waits for him to come too near, like a sundew, or like a mole that takes what he carries. On half a screen it would
/// hide too much: there a mark tells of it.
bool MayHurt(const Creatures_G& creature)
{
    const CreaturesMove_G* const mover = creature.IsEnemy() ? creature.GetCreatureMover() : nullptr;
    return mover && !mover->IsDead && !MultiGameToBePlayed::GetMatch()
        && (mover->GetCurrentOrderType() == OrderType::Tapette || mover->GetCurrentOrderType() == OrderType::Hide
            || static_cast<const Enemies_G&>(creature).IsAttacking());
}

/// All that stings, burns, bites or pursues him, or will, near the eye.
std::vector<Vec4f> FindWhatHurts(const Vec3f& eye)
{
    constexpr float near = 2, wings = 0.5f;

    std::vector<Vec4f> places;
    const auto         add = [&](const Vec3f& middle, float radius) {
        if (Vec3f::Distance(middle, eye) < near + radius)
            places.push_back({ middle.x, middle.y, middle.z, radius });
    };
    for (const ImpactVolumeAgent_G* const volume : ImpactVolumeAgent_G::GetAll())
        if (const std::optional<ColBox_K> room = volume->GetRoom())
            add(room->GetCentre(), room->Radius);
    for (const Creatures_G* const creature : Creatures_G::GetCreatures())
        if (creature->GetNode() && MayHurt(*creature))
            add(creature->GetNode()->BSphere.ToVec3(), creature->GetNode()->BSphere.w);
    for (const SwarmGroupTriggerZone_G* const swarm : SwarmGroupTriggerZone_G::GetBiting())
        for (const HandleTo<GroupAgent_G>& member : swarm->GetMembers())
            if (member && member->GetNode())
                add(member->GetNode()->BSphere.ToVec3(), member->GetNode()->BSphere.w);
    for (const RepulseAnimatedAgent_G* const animal : RepulseAnimatedAgent_G::GetAll())
        if (animal->StaysInSight() && animal->GetNode())
            add(animal->GetNode()->BSphere.ToVec3(), animal->GetNode()->BSphere.w);
    if (const auto* const chase = MissionManager_G::Get().FindRunning<Mission_Chase>(); chase && chase->GetPursuer())
        add(chase->GetPursuer()->BSphere.ToVec3(), chase->GetPursuer()->BSphere.w);
    const auto* const errand = MissionManager_G::Get().FindRunning<Mission_Switch>();
    if (const Node_K* const foe = errand ? errand->FindFoe() : nullptr)
        add(foe->GetWorldPosition(), wings);
    return places;
}

/// Like a mole that takes from him what he carries. Null for nobody.
const Node_K* FindWhoRobs(const LodMove_K* him)
{
    for (const Creatures_G* const creature : Creatures_G::GetCreatures())
        if (const CreaturesMove_G* const mover = creature->GetCreatureMover();
            mover && (mover->GetState() == State::HideAttack || mover->GetState() == State::AttackThief) && mover->GetHero() == him)
            return creature->GetNode().Get();
    return nullptr;
}

float GetTop(Node_K& thing)
{
    const ColBox_K box = thing.Object->Box.TransformScaled(thing.GetWorldMatrix());
    return box.GetCentre().y + box.AxisAlignedExtents().y;
}

bool Fades(const Node_K* node, std::span<const Camera_K::FadedThing> faded)
{
    return std::ranges::any_of(faded, [&](const Camera_K::FadedThing& thing) { return thing.Share > 0 && thing.Node.Get() == node; });
}

/// What stands right beside the eye and fills so much of the picture that one sees little else, though it hides nothing of him. What
/// fades already does so until it fills much less. What the eye looks down on stays: he may be about to jump onto it.
std::vector<Node_K*> FindWhatFillsPicture(const FollowStep& step, std::span<const Camera_K::FadedThing> faded)
{
    constexpr std::array across{ -0.9f, -0.7f, -0.5f, -0.3f, 0.3f, 0.5f, 0.7f, 0.9f };  // of the way to its edges
    constexpr std::array upwards{ -0.5f, 0.0f, 0.5f };
    constexpr int        much = 8, some = 5;  // of these places

    const float              near  = step.HasLowPicture() ? 0.5f : 0.7f;  // of the way to him
    const CameraTargetFrame& frame = step.Frame;
    const Vec3f &            eye = step.Shot.Eye, ahead = Unit(step.Shot.Target - eye), side = SideOf(ahead), up = side.Cross(ahead);
    const float              depth = near * (frame.GetBasePoint() - eye).DotProduct(ahead);
    std::vector<Node_K*>     met;
    for (const float x : across)
        for (const float y : upwards) {
            const Vec3f    way = ahead + side * (x * step.Viewport.HRatio) + up * (y * step.Viewport.VRatio);
            CollisionHit_K hit;
            if (depth > 0 && step.Zone.GetWorld().QueryRayInZone(step.Zone, SegmentBetween(eye, eye + way * depth), hit, MayHide, {})
                && hit.Node)
                met.push_back(hit.Node);
        }
    std::vector<Node_K*> filling;
    for (Node_K* const node : met)
        if (std::ranges::count(met, node) >= (Fades(node, faded) ? some : much) && std::ranges::count(filling, node) == 0
            && GetTop(*node) > eye.y)
            filling.push_back(node);
    return filling;
}

/// What he has dropped in a match, as long as it is for the others.
std::vector<HandleTo<Node_K>> FindWhatIsBarred(const Player_G* player)
{
    std::vector<HandleTo<Node_K>> barred;
    for (const IT_COLLECT_G* const item : IT_COLLECT_G::GetAll())
        if (player && item->IsBarredTo(*player))
            barred.push_back(item->GetNode());
    return barred;
}

}  // namespace

/// The eye keeps out of piled up bales and the like, so that whoever runs against them sees them. Once he stands, or runs away from those
/// right at his back, it looks through them, rather than down on him; and it needn't leave them at once when he goes on.
void SeeThrough::EnterSmallThings(FollowStep& step)
{
    constexpr float         inside = 0.01f, largest = 3;  // the second in sizes: it can fade as a whole
    constexpr float         atBack = 0.5f;                // cosine: what is beside him stays, since it would fill the picture
    constexpr float         near   = 0.5f;                // of the way to the eye
    constexpr CollisionMask stopsEye{ SurfaceFlag::StopsCamera, HitKind::MeshBox }, solid{ SurfaceFlag::Solid, 0 };

    const CameraTargetFrame& frame  = step.Frame;
    const Vec3f              centre = frame.GetBasePoint(), back = FlatDirection(step.Orbit.ToEye);
    const auto               isBarred = [&] {
        return step.Arm.GetBend(frame) > 1 - near || TestSegment(step.Zone, centre, centre + step.Orbit.ToEye * near);
    };
    const bool    leavesThem = step.Arm.IsOn && frame.Velocity.DotProduct(back) <= 0 && isBarred();
    ContactList_K contacts;
    IsInThings = frame.IsOnFoot() && !step.Reset
              && (step.Hero.SinceSteered > 0 || leavesThem || (IsInThings && TestSphere(step.Zone, step.Shot.Eye, inside, contacts)));
    if (!IsInThings)
        return;
    step.Zone.GetWorld().QuerySphereInZone(step.Zone, { centre.x, centre.y, centre.z, frame.GetDistance() }, contacts, stopsEye, solid);
    for (const Contact_K& contact : contacts)
        if (contact.Node && contact.Node->Flags.Has(NodeFlag::InQueries) && contact.Node->BSphere.w < largest * frame.Size
            && (!step.Arm.IsOn || leavesThem || FlatDirection(contact.Point - centre).DotProduct(back) > atBack)) {
            contact.Node->HideFromQueries();
            step.Entered.push_back(contact.Node);
        }
}

/// From chest to ears: what reaches below could be the ground in front of him.
void SeeThrough::ShowSubject(const FollowStep& step, const LodMove_K* him)
{
    constexpr float height = 0.65f, radius = 0.55f;  // sizes
    constexpr float cook = 1;                        // the size that fits her: by the other one the camera keeps its distance

    std::ranges::for_each(step.Entered, &Node_K::ShowToQueries);
    Camera_K* const camera = step.Viewport.GetCamera();
    if (!camera)
        return;
    const CameraTargetFrame& frame  = step.Frame;
    const float              size   = frame.Tall ? cook : frame.Size;
    const auto* const        player = dynamic_cast<const PlayerMove_G*>(him);
    // Whoever has plunged into water is looked for at its surface: nobody wants to see him there through the shore, nor through a bog that
    // he sinks into.
    const float plunged = player ? player->GetImmersion() + radius * size : 0;
    const float now     = frame.Position.y + K_MaxFloat(height * size, plunged);
    const bool  sinks   = player && player->MoveFlags.Has(MoveFlag::IgnoresScenery);
    SoughtAt            = sinks ? K_MaxFloat(now, SoughtAt) : now;

    const Vec4f                sphere  = { frame.Position.x, SoughtAt, frame.Position.z, radius * size };
    const ObjectThrow_K* const carried = him ? him->GetCarried() : nullptr;
    const HandleTo<Node_K>     held    = player && player->Trap         ? player->Trap
                                       : player && player->IsOnBumper() ? player->SuspendedNode
                                                                        : HandleTo<Node_K>(carried ? carried->GetNode() : nullptr);
    FadeWhatHides(step, player, sphere);
    camera->Subject = { sphere,
                        HandleTo<Node_K>(frame.Node),
                        held,
                        HandleTo<Node_K>(player ? FindWhoRobs(him) : nullptr),
                        Faded,
                        Hidden,
                        FindWhatHurts(step.Shot.Eye),
                        FindWhatIsBarred(frame.GetPlayer()) };
}

/// With a hole in it a crate or a pile of logs would look cut out: small things fade as a whole, but only while they cover a good part of
/// him, or the lens would cut them open, or they fill the picture. What is no higher than his hips stays: he may be about to step onto it.
/// So does what stands beside him, unless it hides what he could use now. What is large gets a hole, but only when nothing of him is in
/// sight.
void SeeThrough::FadeWhatHides(const FollowStep& step, const PlayerMove_G* player, const Vec4f& sought)
{
    constexpr float         across[]{ -0.4f, -0.2f, 0, 0.2f, 0.4f }, upwards[]{ -0.5f, -0.05f, 0.4f, 0.85f };  // radii: his outline
    constexpr int           much = 5, some = 2;                 // of its points; the second while it fades
    constexpr float         fading = 0.15f, comingBack = 0.6f;  // seconds: a post that passes between these points stays faded
    constexpr float         rightBefore = 1.5f * CameraLens::LeastNear;
    constexpr float         hips = 0.5f, beside = 1;              // sizes
    constexpr CollisionMask kept{ SurfaceFlag::StopsCamera, 0 };  // a door before the eye stays shut: it can't get in

    const CameraTargetFrame& frame   = step.Frame;
    const Vec3f&             eye     = step.Shot.Eye;
    SeadZone_K&              zone    = step.Zone;
    const Node_K* const      support = frame.Mover->GetSupport();
    const auto               mayFade = [&](Node_K* node) {
        return node && node != support && node->Flags.Has(NodeFlag::InQueries) && step.MayFade(*node)
            && GetTop(*node) >= frame.Position.y + hips * frame.Size;
    };
    std::vector<Node_K*> hiding;
    const auto           add = [&](Node_K* node) {
        if (std::ranges::count(hiding, node) == 0)
            hiding.push_back(node);
    };

    const Unseen he(*frame.Mover);
    for (Node_K* const node : FindWhatFillsPicture(step, Faded))
        if (mayFade(node))
            add(node);
    ContactList_K contacts;
    if (zone.GetWorld().QuerySphereInZone(zone, { eye.x, eye.y, eye.z, rightBefore }, contacts, MayHide, kept))
        for (const Contact_K& contact : contacts)
            if (mayFade(contact.Node) && (contact.Point - eye).DotProduct(step.Shot.Target - eye) > 0)
                add(contact.Node);

    // True when all that stands before the place may fade.
    const auto lookPast = [&](const Vec3f& place, std::vector<Node_K*>& things) {
        const Segment  sight = SegmentBetween(eye, place);
        const auto     first = std::ssize(things);
        CollisionHit_K hit;
        bool           isClear = true;
        while (zone.GetWorld().QueryRayInZone(zone, sight, hit, MayHide, {}) && (isClear = mayFade(hit.Node))) {
            things.push_back(hit.Node);
            hit.Node->HideFromQueries();  // there may be more behind it
            hit.Clear();
        }
        std::for_each(things.begin() + first, things.end(), [](Node_K* node) { node->ShowToQueries(); });
        return isClear;
    };
    const Vec3f          side      = SideOf(frame.Position - eye);
    bool                 isInSight = false;
    std::vector<Node_K*> before;
    for (const float x : across)
        for (const float y : upwards)
            isInSight |= lookPast(sought.ToVec3() + (side * x + K_UpAxis * y) * sought.w, before);
    for (Node_K* const node : before)
        if (std::ranges::count(before, node) >= (Fades(node, Faded) ? some : much))
            add(node);

    const ActionHelper_G* const signs = ScriptMgr().ActionHints.Get();
    const ActionHint* const     sign  = player && signs ? signs->GetNearHint(player->GetPlayerIndex()) : nullptr;
    if (sign) {
        const Vec3f          place = sign->GetPlace(), front = place - Unit(place - eye) * frame.Size;  // what holds it stays
        std::vector<Node_K*> beforeSign;
        for (const float part : { -beside, -beside / 2, 0.0f, beside / 2, beside })
            lookPast(front + side * (part * frame.Size), beforeSign);
        for (Node_K* const node : beforeSign)
            if (!node->AgentHdl && node->BSphere.w > frame.Size && std::ranges::count(beforeSign, node) >= some)
                add(node);
    }
    std::erase_if(hiding, [](const Node_K* node) { return node->Flags.Has(NodeFlag::Animated); });  // creatures fade by themselves

    const bool  atOnce = step.Shot.BeginsAnew;
    const float more = atOnce ? 1 : K_MinFloat(step.Dt / fading, 1), less = atOnce ? 1 : step.Dt / comingBack;
    Hidden = K_Clamp(Hidden + (isInSight ? -less : more), 0, 1);
    for (Camera_K::FadedThing& thing : Faded) {
        const bool hides = std::erase(hiding, thing.Node.Get()) > 0;
        thing.Share      = K_Clamp(thing.Share + (hides ? more : -less), 0, 1);
    }
    for (Camera_K::FadedThing& thing : Faded) {
        if (thing.Share > 0 || hiding.empty())
            continue;
        thing = { HandleTo<Node_K>(hiding.back()), more };
        hiding.pop_back();
    }
}
