// What a character carries: from the pick-up into the hand, and out of it again.

#include "Agents/Messages.h"
#include "Agents/Throwable_K.h"
#include "Collision/ContactList_K.h"
#include "Movers/LodMove_K.h"
#include "Scene/Object_K.h"
#include "Scene/SeadZone_K.h"
#include "Scene/World_K.h"

namespace {

constexpr float TakeDuration = 0.2f;  ///< seconds from the pick-up into the hand
// Below 0 tells FollowHand that the hold is new and its start has yet to be recorded.
constexpr float JustTaken    = -10;

void Tell(const ObjectMove_K& from, int message, const ObjectMove_K& to)
{
    Agent_K* const sender   = from.GetOwner();
    Agent_K* const receiver = to.GetOwner();
    if (sender && receiver)
        sender->SendMessage(message, *receiver);
}

/// Carried things don't look for floors and volumes by themselves; they remember that they did.
void Suspend(ObjectThrow_K& mover, bool on)
{
    constexpr std::pair<MoverFlag, MoverFlag> pairs[] = {
        { MoverFlag::ProbesFloor, MoverFlag::HeldProbesFloor },
        { MoverFlag::TakesSurface, MoverFlag::HeldTakesSurface },
        { MoverFlag::MeetsVolumes, MoverFlag::HeldMeetsVolumes },
    };
    for (const auto& [free, held] : pairs) {
        // Read before both flags are cleared. Suspending turns ProbesFloor into HeldProbesFloor,
        // and the way back reverses that. Suspending twice in a row would forget the flag, so on
        // and off must alternate.
        const bool does = mover.HasFlag(on ? free : held);
        mover.SetFlag({ free, held }, false);
        mover.SetFlag(on ? held : free, does);
    }
}

}  // namespace

/// Would carrying the mover close a ring? Then it carries this one already, maybe through others.
bool LodMove_K::IsInChainOf(const ObjectThrow_K& mover) const
{
    // Starts with this mover, so nobody can carry himself either. If A carries B and B reaches for
    // A, the walk from B arrives at A.
    for (const ObjectThrow_K* carrier = this; carrier; carrier = carrier->GetCarrier())
        if (carrier == &mover)
            return true;
    return false;
}

// Lets go of the old thing before it looks at the new one, so null only empties the hand, and a
// refused ring leaves it empty too.
void LodMove_K::SetCarriedObject(ObjectThrow_K* mover)
{
    if (ObjectThrow_K* old = CarriedMover.Get()) {
        CarriedMover = {};
        Tell(*old, MsgLetGo, *this);
        Suspend(*old, false);
        // Cut at both ends: PickUpProbe passes over a mover that still has a Partner, unless it
        // has the Lod flag.
        if (ObjectMove_K* partner = Partner.Get()) {
            partner->Partner = {};
            Partner          = {};
        }
        old->SetCarrier(nullptr);
    }
    if (!mover || IsInChainOf(*mover))
        return;

    // A child moves along with its father, so a thing lying on an animated part of the world goes
    // under the root before the hand leads it.
    Node_K* const node = mover->GetNode();
    if (node && node->Father && node->Father->Flags.Has(NodeFlag::WorldAnimated))
        if (Node_K* root = node->GetRootHandle().Get())
            ReparentNode(*node, *root, true);
    mover->SetCarrier(this);  // first: whoever had it gives it its flags back
    Suspend(*mover, true);
    HoldTime     = JustTaken;
    CarriedMover = mover;
}

// Puts the carried thing where the hand is. The first call after the pick-up records where both
// were, the calls within TakeDuration blend, and later ones keep it at the hand. The blend runs in
// the carrier's space, so his walking and turning do not disturb it.
void LodMove_K::FollowHand(const Vec3f& position, const Quat& rotation)
{
    ObjectThrow_K* const carried = CarriedMover.Get();
    Node_K* const        node    = carried ? carried->GetNode() : nullptr;
    if (!node)
        return;
    const auto hand = GetBoneMatrix(CarryBone);
    if (!hand)
        return SetCarriedObject(nullptr);  // nothing to hold it with

    const Mat4x4 frame    = Mat4x4::FromTRUniform(position, rotation, 1);
    const Vec3f  handNow  = hand->GetTranslation();
    const Quat   handTurn = GetBoneRotationOf(*GetNode(), CarryBone);
    if (HoldTime < 0) {
        Tell(*carried, MsgTaken, *this);
        Tell(*this, MsgInReach, *carried);
        Hold.Hand           = handNow;
        Hold.Start          = frame.InvertOrthonormal().TransformPoint(node->GetWorldPosition());
        Hold.StartRotation  = rotation.Conjugate() * node->WorldRot;
        const Vec3f forward = Hold.StartRotation.RotateVec3(K_ForwardAxis);
        // Keeps only the turn about the up axis: a forward of (1, 0, 0) gives 90 degrees, one of
        // (0, 0, 1) gives 0, and any tilt is dropped.
        Hold.Heading        = Quat::SetAxisAngle(std::atan2(forward.x, forward.z), K_UpAxis);
        HoldTime            = 0;
    }

    // A smooth way to where the hand was, and a share of the hand's own motion on the way.
    const float t     = K_MinFloat(HoldTime, TakeDuration) / TakeDuration;
    Vec3f       place = handNow;
    if (HoldTime < TakeDuration) {
        // Halfway, at 0.1 s, t is 0.5: the curve has covered half the way, and 0.4 of the hand's
        // motion since the pick-up is added.
        place = Vec3f::Lerp(Hold.Start, Hold.Hand, t * t * (3 - 2 * t));
        if (t > 0.1f)
            place += (handNow - Hold.Hand) * (t - 0.1f);
    }
    const Quat wanted    = carried->HasFlag(MoverFlag::TakesHandRotation) ? handTurn : handTurn * Hold.Heading;
    Quat       worldTurn = rotation * Quat::Slerp(Hold.StartRotation, wanted, t);
    worldTurn.Normalize();
    const Vec3f worldPlace = frame.TransformPoint(place);
    carried->SetLocalRotations(worldTurn);
    node->SetWorldPositionRotation(worldPlace, worldTurn);
    node->UpdateTransform();

    // Suspend took MeetsVolumes away, so the carrier makes the check for it, once it is in place.
    if (World_K* world = node->GetWorld(); world && carried->HasFlag(MoverFlag::HeldMeetsVolumes))
        carried->CheckVolumes(*world, false);
    if (HoldTime > TakeDuration && !carried->HasFlag(MoverFlag::Held)) {
        carried->SetFlag(MoverFlag::Held);
        Tell(*this, MsgHeld, *carried);
    }
    // Whoever is carried may carry something himself; IsInChainOf keeps out rings, so this ends.
    if (auto* carrier = dynamic_cast<LodMove_K*>(carried))
        carrier->FollowHand(worldPlace, worldTurn);
}

void LodMove_K::ThrowCarried(ThrowParams params)
{
    ObjectThrow_K* const carried     = CarriedMover.Get();
    Node_K* const        node        = GetNode();
    Node_K* const        carriedNode = carried ? carried->GetNode() : nullptr;
    World_K* const       world       = carriedNode ? carriedNode->GetWorld() : nullptr;  // who is taken away has left it already
    if (!node || !world)
        return;

    // The hand may reach through a wall: the thing starts on the carrier's side, between floor and ceiling.
    node->HideFromQueries();
    // Otherwise the casts could meet the two bodies themselves. No return may come between here
    // and ShowToQueries, or both stay hidden.
    carriedNode->HideFromQueries();
    const auto ownBody = GetCollisionShape(MoverShape::Body);
    const auto body    = carried->GetCollisionShape(MoverShape::Body);
    if (ownBody && body) {
        constexpr CollisionMask include{ SurfaceFlag::Solid, HitKind::Shapes | HitKind::WallCurve }, exclude{ SurfaceFlag::Water, 0 };
        SeadZone_K              zone(*world, NodeFlag::InQueries, NodeFlag::OutOfWorld);
        Vec3f                   place  = carried->GetPosition();
        const Vec3f             offset = body->ToVec3() - place;
        CollisionHit_K          hit;
        Segment                 way;
        way.Set(ownBody->ToVec3(), body->ToVec3());
        way.Radius = body->w;
        if (world->QuerySphereCastInZone(zone, way, hit, include, exclude))
            place = hit.Point.ToVec3() - offset + hit.Normal.ToVec3() * 0.02f;
        hit.Clear();
        // Looks from the sphere's centre down to the height of the position: with place.y at 1 and
        // offset.y 0.5, a floor at 1.2 lifts it to 1.2.
        if (world->QueryRayInZone(zone, { place + offset, offset.y, -K_UpAxis, 0 }, hit, include, exclude))
            place.y = hit.Point.y;
        hit.Clear();
        const float height = offset.y + body->w;
        // The height reaches to the top of the sphere. If it is 0.8 and the ceiling lies 0.6 up,
        // the thing sinks by 0.2.
        if (world->QueryRayInZone(zone, { place, height, K_UpAxis, 0 }, hit, include, exclude))
            place.y -= height - hit.Distance;
        carried->SetPosition(place);
        carriedNode->UpdateTransform();
    }
    node->ShowToQueries();
    carriedNode->ShowToQueries();

    // Pitches the speed in the carrier's own space and only then turns it into the world, so it
    // tilts about his side axis.
    params.Velocity = node->WorldRot.RotateVec3(Quat::SetAxisAngle(params.Pitch, K_SideAxis).RotateVec3({ 0, 0, params.Speed }));
    params.Thrower  = this;
    carried->TakeThrowParams(params);
    if (auto* agent = dynamic_cast<Throwable_K*>(carried->GetOwner())) {
        agent->OnThrown();
        SendMessage(MsgThrow, *agent);
        agent->RetriggerEvent(EventCheckThrown);
    }
    Partner = carried;
}

void LodMove_K::PickUpProbe(SeadZone_K& zone)
{
    const auto     shape = GetCollisionShape(MoverShape::Collect);
    Agent_K* const owner = GetOwner();
    if (!shape || !owner)
        return;
    Vec4f sphere = *shape;
    sphere.w *= 1.1f;
    zone.Extend({ sphere.x - sphere.w, sphere.z - sphere.w }, { sphere.x + sphere.w, sphere.z + sphere.w });

    Node_K* nearest  = nullptr;
    float   distance = 0;
    for (Node_K* node : zone.GetNodes()) {
        ContactList_K contacts;
        if (!node->AgentHdl || !node->Object
            || !node->Object->QuerySphere(*node, node->ObjectDatas, sphere, contacts, { SurfaceFlag::Pickable, HitKind::LodShapes }, {}))
            continue;
        if (!nearest || contacts[0].Distance < distance) {
            nearest  = node;
            distance = contacts[0].Distance;
        }
    }
    if (!nearest)
        return;

    Agent_K& found = *nearest->AgentHdl.Get();
    // Either side can end it by its answer. This comes before the look at the hand, so it happens
    // even when that is full.
    if (owner->QueryContact(found.GetHandle(), 1, 0) == 1 || found.QueryContact(owner->GetHandle(), 2, 0) == 1)
        return;
    if (CarriedMover || nearest->FirstSon || !found.AgentFlags.Has(AgentFlag::HasMover))
        return;
    auto* const agent = dynamic_cast<MovingAgent_K*>(&found);
    auto* const mover = agent ? dynamic_cast<ObjectThrow_K*>(agent->GetMover().Get()) : nullptr;
    // A mover with the Lod flag may be taken from another carrier; anything else must be free of
    // carrier and partner.
    if (mover && (mover->HasFlag(MoverFlag::Lod) || (!mover->GetCarrier() && !mover->Partner)))
        SetCarriedObject(mover);
}
