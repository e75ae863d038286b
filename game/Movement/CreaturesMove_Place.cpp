// A creature is put somewhere, or handed to a cut-scene.

#include "Movement/CreaturesMove_G.h"

#include "Creatures/Player_G.h"
#include "Flow/ScriptManager_G.h"
#include "Guidance/Smell_G.h"
#include "Interface/InGamePlayer_G.h"
#include "Missions/MissionManager_G.h"
#include "Movement/MoveMaths.h"
#include "Objects/SceneSearch.h"
#include "Scene/Node_K.h"

namespace {

/// The way on is in his picture when he comes back, with room behind him for the eye. On a path he looks along it.
Quat FindFirstView(const Player_G& player)
{
    // About 37 degrees to either side.
    constexpr float inPicture = 0.8f;                             // a cosine
    constexpr float aside[]   = { 0, 0.3f, -0.3f, 0.6f, -0.6f };  // radians
    constexpr Vec3f head{ 0, 0.25f, 0 };
    constexpr float toEye = 1.1f, above = 0.3f;

    const MissionManager_G& missions = MissionManager_G::Get();
    // In these missions no bend is looked up, so next stays empty and the checkpoint's own
    // rotation is returned below.
    const bool hasPath = missions.IsMissionTypeRunning(MissionType::Chase) || missions.IsMissionTypeRunning(MissionType::Glissade)
                      || missions.IsMissionTypeRunning(MissionType::Dream);
    const auto  next = hasPath ? std::nullopt : ScriptMgr().Smells->FindNextBend(player.GetPlayerIndex());
    const Vec3f way  = next ? FlatDirection(*next - player.RestartPosition) : Vec3f();
    if (!next || way.DotProduct(FlatDirection(player.RestartRotation.RotateVec3(K_ForwardAxis))) > inPicture)
        return player.RestartRotation;
    // Straight along the way comes first, then about 17 and 34 degrees to either side, so the
    // smallest turn with room for the eye wins.
    for (const float angle : aside) {
        // Measured from the z axis: a way along x gives a quarter turn, one along z none.
        const Quat  view = Quat::SetAxisAngle(std::atan2(way.x, way.z) + angle, K_UpAxis);
        const Vec3f from = player.RestartPosition + head;
        // The eye is taken to be 1.1 behind the head and 0.3 above it. Scenery on that line would
        // block the picture.
        if (!IsSceneryBetween(player.GetNode()->GetWorld(), from, from - view.RotateVec3(K_ForwardAxis) * toEye + K_UpAxis * above))
            return view;
    }
    // All five views are blocked, so he looks the way the checkpoint says.
    return player.RestartRotation;
}

}  // namespace

// ---- Places --------------------------------------------------------------------------------------------------------

void CreaturesMove_G::Teleport(const Vec3f& position, bool withAttachments, bool resetMeasure)
{
    if (!ResolveOwner())
        return;
    SetPosition(position);
    // The transform must be up to date before FinishPlacing, which moves the attachments.
    CreatureNode->UpdateTransform();
    FinishPlacing(withAttachments, resetMeasure);
}

void CreaturesMove_G::TeleportOriented(const Vec3f& position, const Quat& rotation, bool withAttachments, bool resetMeasure)
{
    if (!ResolveOwner())
        return;
    // The caller's rotation may be off unit length, so a normalized copy goes to the node and to
    // FollowHand.
    const Quat unit = Quat(rotation).Normalize();
    CreatureNode->SetWorldPositionRotation(position, unit);
    CreatureNode->UpdateTransform();
    FollowHand(position, unit);
    FinishPlacing(withAttachments, resetMeasure);
}

void CreaturesMove_G::TurnToward(const Vec3f& point, bool withAttachments)
{
    if (!ResolveOwner())
        return;
    // A point at his own position gives no direction, so the rotation stays. Height counts here,
    // so he may tilt up or down towards the point.
    if (const Vec3f way = point - GetPosition(); way.IsNotEqual({})) {
        CreatureNode->SetWorldRotation(Quat::FromTo(K_ForwardAxis, way));
        CreatureNode->UpdateTransform();
    }
    // Otherwise the last heading would remain and could turn him away from the point again.
    SpinVector = {};
    FinishPlacing(withAttachments, false);
}

void CreaturesMove_G::FinishPlacing(bool withAttachments, bool resetMeasure)
{
    // Ends a hold from an earlier placing. The two methods that hold therefore set Placement after
    // they have teleported, not before.
    Placement = {};
    if (resetMeasure)
        Measure.Restarts = true;
    if (withAttachments)
        Creature->UpdateAttachments();
}

void CreaturesMove_G::TeleportAndHold(const Vec3f& position, bool resetMeasure)
{
    Teleport(position, true, resetMeasure);
    Placement.Position = position;
}

void CreaturesMove_G::TeleportOrientedAndHold(const Vec3f& position, const Quat& rotation, bool resetMeasure)
{
    TeleportOriented(position, rotation, true, resetMeasure);
    // Holds the rotation too, where TeleportAndHold holds the position alone.
    Placement   = { position, rotation };
    LightSearch = LightSnap = true;
}

void CreaturesMove_G::PlaceAt(const Vec3f& position, const Quat& rotation)
{
    LodMove_K::PlaceAt(position, rotation);
    if (Creatures_G* creature = GetCreature())
        creature->UpdateAttachments();
}

// Does nothing for a creature without a player, as the checkpoint is kept with the player.
void CreaturesMove_G::RespawnAtCheckpoint()
{
    constexpr Vec3f head{ 0, 0.25f, 0 };
    constexpr float reach = 1;

    Player_G* const player = GetPlayer();
    if (!player)
        return;
    // He is placed twice: first as the checkpoint says, then with the view that was found for that
    // place.
    TeleportOrientedAndHold(player->RestartPosition, player->RestartRotation);
    SetMoveVector({});
    CollisionHit_K ground;
    // The ray starts 0.25 above the checkpoint and is 1 long, so it finds a slide down to 0.75
    // below it.
    const bool     isOnSlide = QueryRayWithFlags({ player->RestartPosition + head, reach, -K_UpAxis }, ground, GroundBehaviour::Slide);
    const Quat     view      = isOnSlide ? player->RestartRotation : FindFirstView(*player);  // there is but one way on
    TeleportOrientedAndHold(player->RestartPosition, view);
    // Sets the heading to match the new view, or the one from before his return would turn him
    // back.
    SetHeading(view.RotateVec3(K_ForwardAxis));
    MissionManager_G::Get().NotifyReturnedToCheckpoint(*player);
}

// ---- Cut-scenes ----------------------------------------------------------------------------------------------------

void CreaturesMove_G::EnterCutScene()
{
    if (!ResolveOwner())
        return;
    if (const Player_G* const player = GetPlayer(); player && player->GetHud())
        player->GetHud()->StopFade(false);  // all players watch
    // On a ball or a rope he keeps both his hold and his state through the cut-scene.
    if (!IsOnBall() && !IsHangingOnRope()) {
        LetGo();
        // A dead creature stays in DeathEnd, by which LeaveCutScene knows to send it to the
        // checkpoint.
        if (CurrentState != State::DeathEnd)
            SetState(State::WaitRtc);
    }
    CreatureNode->InsertInWorld(false);
}

void CreaturesMove_G::LeaveCutScene()
{
    if (!ResolveOwner())
        return;
    const Player_G* const player = GetPlayer();
    // Creatures and players driven by the computer start over from Init and keep their orders.
    if (!player || player->IsComputerDriven())
        return SetState(State::Init);

    // A player is steered by his pad again, so orders left from the scene must not go on moving
    // him.
    ClearOrders();
    // With a load, on a ball or on a rope, he goes on in the state he is in. In a Chase he does so
    // too, unless he is dead.
    if (!GetCarried() && !IsOnBall() && !IsHangingOnRope()) {
        if (CurrentState == State::DeathEnd)
            SetState(State::Checkpoint);
        else if (!MissionManager_G::Get().IsMissionTypeRunning(MissionType::Chase))
            SetState(State::Init);
    }
    CreatureNode->InsertInWorld(false);
}

// ---- Axes ------------------------------------------------------------------------------------------------

Vec3f CreaturesMove_G::GetForwardXZ() const
{
    return FlatDirection(GetForward());
}
