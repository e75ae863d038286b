/*
 * Runs the life of things that creatures carry, throw, deliver or blow up. PickUp ties a thing to
 * its carrier; Throw launches it and then cuts that tie; bombs end in Explode. What is used up
 * goes through Dispose, which hides it, requests the behaviour RunRespawn and posts a delayed
 * message, and TryRespawn undoes this when no player is too near. Carrier, Delivered, the node's
 * InQueries flag and its alpha together decide whether it can be taken. The motion itself is left
 * to IT_CarryingMove.
 */
#include "Objects/IT_Carrying.h"

#include "Collision/Sphere.h"
#include "Creatures/Player_G.h"
#include "Creatures/Sight.h"
#include "Flow/Defines.h"
#include "Flow/ScriptManager_G.h"
#include "Interface/ActionHelper_G.h"
#include "Interface/GlobalInGameDatas_G.h"
#include "Interface/LostLoad.h"
#include "Movement/CreaturesMove_G.h"
#include "Movement/MoveMaths.h"
#include "Movement/PlayerMove_G.h"
#include "Objects/GameParticleMgr_G.h"
#include "Objects/IT_Break.h"
#include "Objects/IT_CarryingMove.h"
#include "Objects/IT_Condition.h"
#include "Progress/MultiGameToBePlayed.h"
#include "Scene/ObjectDatas_K.h"
#include "Vocabulary/Names.h"
#include "Volumes/ImpactVolumeAgent_G.h"

namespace {

constexpr Name_K FusePart = K_NameCrc("BOMBE");
constexpr Vec3f  UsualHintOffset{ 0, 0.1f, 0 };

constexpr float TossSpeed = 0.65f, HardThrowSpeed = 1.2f, TossGravity = -5, UpwardPitch = -K_Pi / 4;
constexpr float RespawnDelay = 1, MissileRespawnDelay = 20, RespawnRetry = 0.2f, DisposalRetry = 0.5f;
constexpr float MostFlyGravity   = 100;   ///< as a factor
constexpr float RespawnClearance = 0.3f;  ///< from the player
constexpr float FlyClearance     = 0.1f;  ///< what flies vanishes also where he has just picked it up, and he waits for it there
constexpr float BoastDistance    = 1.5f;  ///< he comments on a blast that near

ThrowParams MakeToss(float speed, float pitch)
{
    ThrowParams params;
    params.Gravity      = TossGravity;
    params.GroundBounce = 0;
    params.Speed = params.SecondSpeed = speed;
    params.Pitch = params.SecondPitch = pitch;
    return params;
}

/// The velocity that takes it there in so many seconds.
Vec3f AimToss(const Vec3f& from, const Vec3f& goal, float seconds)
{
    // Solves goal = from + v * t + g * t * t / 2 for v. For a place 0.8 ahead at the same height
    // and 0.4 seconds, that is 2 forward and 5 * 0.4 / 2 = 1 upward. It holds only for a flight
    // under TossGravity, and seconds must not be 0.
    return (goal - from) / seconds - K_UpAxis * (TossGravity * seconds / 2);
}

/// Beside nettles, on his side of them, if he is so near that it could fall in there: nobody would find it, or like to fetch it.
std::optional<Vec3f> FindPlaceBesideNettles(const Vec3f& carrier)
{
    constexpr float near = 0.3f, clear = 0.15f;

    for (const ImpactVolumeAgent_G* const nettles : ImpactVolumeAgent_G::GetAll()) {
        const std::optional<ColBox_K> room = nettles->IsFire() ? std::nullopt : nettles->GetRoom();
        const Vec3f                   away = room ? carrier - room->GetCentre() : K_ZeroVector;
        // With a radius of 0.5 and the carrier 0.6 from the centre at the same height, he is
        // within 0.8, and the place is 0.5 + 0.15 - 0.6 = 0.05 further out. If he is already
        // beyond 0.65, nothing is added and it falls where he stands. The first nettles that match
        // decide.
        if (room && away.GetNorm() < room->Radius + near)
            return carrier + FlatDirection(away) * K_MaxFloat(room->Radius + clear - away.GetNormXZ(), 0);
    }
    return {};
}

bool IsSpared(const CreaturesMove_G& creature)
{
    // Only players are spared: all of them while gameplay is blocked, and in a match those who
    // can't be struck just now. For any other creature this is false.
    const PlayerMove_G* const player = creature.AsPlayerMove();
    return player && (ScriptMgr().IsGameplayBlocked() || (MultiGameToBePlayed::GetMatch() && !MayBeStruckByOthers(*player)));
}

std::optional<float> GetDistanceOfPlayer(const Node_K& node)
{
    const Player_G* const player = ScriptMgr().GetPlayer();
    if (!player || !player->GetNode())
        return {};
    return Vec3f::Distance(player->GetNode()->GetWorldPosition(), node.GetWorldPosition());
}

/// The level's conditions neither hide nor move what is in somebody's hands.
void SuspendConditions(HandleTo<Node_K> node, bool suspends)
{
    if (IT_Condition* const conditions = ScriptMgr().Conditions.Get())
        suspends ? conditions->Suspend(node) : conditions->Resume(node);
}

/// Once. In a match each player has a line of his own, and nobody stops the others.
void Explain(const IT_Carrying& load, int textId, int player)
{
    if (MultiGameToBePlayed* const match = MultiGameToBePlayed::GetMatch()) {
        if (match->IsNewTo(player, textId))
            ScriptMgr().Hud->ShowNotice(textId, 0, player);
    } else if (const auto* const record = gData.ClassMgr->GetClassRecord(load.GetHandle())) {
        ShowTextInfoOnce(record->Class, textId, ScriptMgr().CarriableMarks);
    }
}

}  // namespace

IT_Carrying::IT_Carrying()
{
    AgentFlags.Clear(AgentFlag::ThrownMover);
    AgentFlags.Set(AgentFlag::SoundSetOfNode);
    Kind.Set(AgentKind::Carriable);
}

void IT_Carrying::Init()
{
    Throwable_K::Init();
    SetMover(gData.ClassMgr->New<IT_CarryingMove>("IT_CarryingMove"));
}

void IT_Carrying::OnRegisterInGame(HandleTo<Game_K> game)
{
    MovingAgent_K::OnRegisterInGame(game);
    Node_K* const node = Node.Get();
    if (!node)
        return;
    // Add tells whether it is new to the list, so the defines are read once and not again if it is
    // registered twice. What follows is done each time.
    if (All.Add(*this)) {
        node->RemoveSonsFromWorld();
        ReadActionDefines(*node, Defines);
        if (const auto line = GetAgentDefine(node, "FLYCOEFGRAVITY"))
            FlyGravityFactor = K_Clamp(line->Float(), -MostFlyGravity, MostFlyGravity);
    }
    InitialPosition = node->GetWorldPosition();
    InitialRotation = node->WorldRot;
    if (GetAgentDefine(node, "VISION"))
        node->Flags.Set(NodeFlag::StandsOut);

    const Vec4f grip   = GetActionSphere(*node, true);
    // The centre is kept in the node's own space, so FindCarriableAhead can find it again wherever
    // the thing lies and however it is turned. The radius stays as it was measured.
    const Vec3f centre = node->GetWorldMatrix().InvertAffine().TransformPoint(grip.ToVec3());
    GripSphere         = { centre.x, centre.y, centre.z, grip.w };
    // Zero stands for "no magnet", and GetMagnetWorldPoint reads it that way; a magnet exactly at
    // the node's origin would count as none.
    MagnetPoint        = FindObjectSphere(*node, K_NameCrc("MAGNET")).value_or(Vec4f()).ToVec3();

    if (ActionHelper_G* const hints = ScriptMgr().ActionHints.Get())
        hints->AddHint(
            { .Owner = Node, .Position = GetMagnetWorldPoint() ? MagnetPoint : UsualHintOffset, .State = 1, .Gives = Reachable::Load });
    if (Defines.Uses.Has(CarryKind::AnyDirection))
        GetOwnMover().SetFlag(MoverFlag::TakesHandRotation, false);
}

void IT_Carrying::OnUnRegisterFromGame(HandleTo<Game_K> game)
{
    // First of all, while the node is still at hand: the carrier must not go on holding something
    // that leaves the game.
    LeaveCarrier();
    All.Remove(*this);
    Throwable_K::OnUnRegisterFromGame(game);
}

void IT_Carrying::Reset()
{
    LeaveCarrier();
    Node_K* const node = Node.Get();
    if (!node)
        return;
    // This puts the node back into queries and into the world and resumes its conditions, which
    // LeaveCarrier does only for what was in somebody's hands.
    if (IsKept())
        SetKeeper({});
    Delivered = false;
    EnableHint(true);
    GetOwnMover().Reset();  // who had it may have thrown it just now
    node->SetWorldPositionRotation(InitialPosition, InitialRotation);
    node->UpdateTransform();
    node->InsertInWorld(false);
    node->RemoveSonsFromWorld();
    ShowFuse(true);
}

IT_CarryingMove& IT_Carrying::GetOwnMover() const
{
    // Init must have run, for it sets the mover, and that has to stay an IT_CarryingMove for the
    // cast to hold.
    return static_cast<IT_CarryingMove&>(*GetMover().Get());
}

CreaturesMove_G* IT_Carrying::GetCarrier() const
{
    return Carrier.Get();
}

bool IT_Carrying::IsCarriedByPlayer() const
{
    return Carrier && Carrier->IsPlayer();
}

bool IT_Carrying::IsDisposed() const
{
    // There is no flag of its own for this: it is true from the request in Dispose until
    // TryRespawn cancels the behaviour.
    const BehaviorEntry* const respawn = FindBehavior(K_Behavior<&IT_Carrying::RunRespawn>);
    return respawn && respawn->Flags.Has(EntryFlag::Requested);
}

std::optional<Vec3f> IT_Carrying::GetMagnetWorldPoint() const
{
    if (!Node || MagnetPoint.GetNorm2() == 0)
        return {};
    return Node->GetWorldMatrix().TransformPoint(MagnetPoint);
}

// ---- In a creature's hands ----

void IT_Carrying::PickUp(CreaturesMove_G& carrier)
{
    carrier.SetCarriedObject(&GetOwnMover());
    Carrier = &carrier;
    SuspendConditions(Node, true);
    PlayAnim(Anim::ObjectTaken);
    // A stick leaves the queries while it is in his hands, and LeaveCarrier puts it back. Other
    // things stay in them, and CanBeTaken refuses those because they have a carrier.
    if (Defines.Uses.Has(CarryKind::Stick))
        Node->Flags.Clear(NodeFlag::InQueries);  // it is still drawn
    EnableHint(false);
    if (carrier.IsPlayer())
        ForgetLostLoad();
    if (World_K* const world = Game ? Game->GetWorld() : nullptr)
        GetOwnMover().CheckVolumes(*world, false);
    ReleaseRiders();
}

void IT_Carrying::ExplainToCarrier() const
{
    if (Defines.TextId > 0 && Carrier)
        Explain(*this, Defines.TextId, Carrier->GetPlayerIndex());
}

void IT_Carrying::ExplainHowToPutDown() const
{
    if (Carrier)
        ScriptMgr().Hud->ShowNotice(TextId::FullHands, 0, Carrier->GetPlayerIndex());
}

void IT_Carrying::EndExplanation() const
{
    if (Carrier && Carrier->IsPlayer())
        ScriptMgr().Hud->EndInGameText(TextId::FullHands, 0, Carrier->GetPlayerIndex());
}

/// What lay on it stays behind.
void IT_Carrying::ReleaseRiders()
{
    for (Node_K *son = Node->Father ? Node->FirstSon : nullptr, *next; son; son = next) {
        // Read before the son is moved to another father, since that changes its place among the
        // brothers. Without a father of its own the thing has nowhere to leave them, and the loop
        // doesn't run.
        next = son->NextBrother;
        GetOwnMover().ReparentNode(*son, *Node->Father, true);
        Agent_K* const rider = son->AgentHdl.Get();
        // Another carriable gets a small hop so that it falls properly; anything else is only
        // woken.
        if (auto* const carriable = dynamic_cast<IT_Carrying*>(rider))
            carriable->Hop();
        else if (rider)
            rider->Activate();
    }
}

void IT_Carrying::Hop()
{
    ThrowParams hop = MakeToss(TossSpeed, UpwardPitch);
    hop.Velocity    = K_UpAxis;
    GetOwnMover().TakeThrowParams(hop);
    GetOwnMover().BeginFlight();
    // What had been delivered becomes free again, and its hint comes back. Others keep their hint
    // as it is.
    if (std::exchange(Delivered, false))  // it may land elsewhere
        EnableHint(true);
    Activate();
}

void IT_Carrying::DropAllUnsupported()
{
    for (IT_Carrying* const thing : All) {
        Node_K* const support = thing->Node && !thing->Carrier && !thing->IsDisposed() ? thing->Node->Father : nullptr;
        const bool    isGone  = support && support->Father && support->Flags.Has(NodeFlag::OutOfWorld);
        // Left alone are things that are out of the world themselves and those whose support is
        // their home parent. The support also needs a father of its own, because that is where the
        // thing is hung before it hops.
        if (!isGone || thing->Node->Flags.Has(NodeFlag::OutOfWorld) || support == thing->GetOwnMover().GetBody().HomeParent.Get())
            continue;
        thing->GetOwnMover().ReparentNode(*thing->Node.Get(), *support->Father, true);
        thing->Hop();
    }
}

void IT_Carrying::Throw(bool tilt, bool dispose, float speed)
{
    CreaturesMove_G* const carrier = Carrier.Get();
    if (!carrier)
        return;
    // One that is already disposed isn't launched again, but the carrier still has to let go of it
    // below. Launch must come before LeaveCarrier, because ThrowCarried works only while the
    // creature holds the load.
    if (!IsDisposed())
        Launch(*carrier, tilt, dispose, speed);

    IT_CarryingMove& mover = GetOwnMover();
    LeaveCarrier();
    carrier->Partner = &mover;
    mover.Partner    = carrier;
    if (World_K* const world = Game ? Game->GetWorld() : nullptr)
        mover.CheckVolumes(*world, false);
}

void IT_Carrying::ThrowTo(const Vec3f& goal)
{
    Throw(true, false);
    // Set after Throw, since Launch gives a velocity of its own. What was disposed on the way,
    // such as a thing that flies, keeps the course it got there.
    if (!IsDisposed())
        GetOwnMover().GetVelocity() = AimToss(Node->GetWorldPosition(), goal, MissileFlight);
}

void IT_Carrying::LayInto(const Vec3f& place)
{
    constexpr float flight = 0.35f;  // so low that he and the player see it all the way

    Throw(true, false);
    if (IsDisposed())
        return;
    // The upward part is 5 * 0.35 / 2 = 0.875, so to a place of the same height it rises only
    // about 0.08. RestAfter then ends the flight at the moment it arrives.
    GetOwnMover().GetVelocity() = AimToss(Node->GetWorldPosition(), place, flight);
    GetOwnMover().RestAfter(flight);
}

void IT_Carrying::LeaveCarrier()
{
    // Needs Carrier, so it comes before the exchange below clears it.
    EndExplanation();
    CreaturesMove_G* const carrier = std::exchange(Carrier, {}).Get();
    if (!carrier)
        return;
    // He may have something else in his hands by now, and that mustn't be taken from him.
    if (carrier->GetLoad() == this)
        carrier->SetCarriedObject(nullptr);
    SuspendConditions(Node, false);
    // After a launch that disposed of it, it must stay out of the queries; Dispose has just taken
    // it out.
    if (Node && !IsDisposed())
        Node->Flags.Set(NodeFlag::InQueries);
}

void IT_Carrying::Launch(CreaturesMove_G& carrier, bool tilt, bool dispose, float speed)
{
    constexpr float fallsBeside = 0.4f;  // seconds

    // Kept after the carrier has gone: StrikeRivals leaves him out, and so does BlastCreatures for
    // a missile.
    LastThrower = &carrier;
    if (carrier.GetCarried())
        carrier.ThrowCarried(MakeToss(speed >= 0 ? std::max(speed, HardThrowSpeed) : TossSpeed, tilt ? UpwardPitch : 0));
    // Only a plain toss is steered away from nettles. It has to follow ThrowCarried, as it
    // replaces the velocity.
    if (const std::optional<Vec3f> place = speed < 0 && Node ? FindPlaceBesideNettles(carrier.GetPosition()) : std::nullopt)
        GetOwnMover().GetVelocity() = AimToss(Node->GetWorldPosition(), *place, fallsBeside);
    EnableHint(true);
    PlayAnim(Anim::ObjectThrown);

    if (const bool flies = Defines.Uses.Has(CarryKind::Fly); flies || dispose)
        Dispose(flies, flies);
    else if (Defines.Uses.Has(CarryKind::Chili))
        GetOwnMover().LightFuse();
    GetOwnMover().BeginFlight();
    Activate();
}

// ---- Gone, and back again ----

bool IT_Carrying::IsForRivals() const
{
    return MultiGameToBePlayed::GetMatch() && !Defines.Uses.Has(CarryKind::Stick);
}

bool IT_Carrying::IsMissile() const
{
    return Defines.Uses.Has(CarryKind::Chili) && IsForRivals();
}

void IT_Carrying::StrikeRivals()
{
    constexpr float body = 0.12f;

    const Vec3f own = Node->GetWorldPosition();
    for (const Player_G* const player : Friends_G::GetPlayers()) {
        CreaturesMove_G* const mover = player->GetCreatureMover();
        if (!IsForRivals() || mover == LastThrower.Get() || IsSpared(*mover)
            || Vec3f::Distance(own, mover->GetPosition() + K_UpAxis * body) > body + GetGripRadius())
            continue;
        mover->MoveFlags.Set(MoveFlag::BombHit);
        // Points from him to the thing and lies flat, as seen from the one who is hit.
        mover->HitVector = FlatDirection(own - mover->GetPosition());
        mover->HitDamage = 1;
    }
}

void IT_Carrying::Deliver()
{
    // CanBeTaken refuses it from now on, until Hop, Dispose or Reset clears this.
    Delivered = true;
    EnableHint(false);
}

void IT_Carrying::SetKeeper(HandleTo<Node_K> keeper)
{
    // Set first, because the steps below all ask IsKept. An empty keeper turns each of them round:
    // back into queries and world, with its conditions resumed.
    Keeper = keeper;
    if (!Node)
        return;
    Node->Flags.Put(NodeFlag::InQueries, !IsKept());
    IsKept() ? Node->RemoveFromWorld(false) : Node->InsertInWorld(false);
    SuspendConditions(Node, IsKept());
}

bool IT_Carrying::IsKept() const
{
    return Keeper.Get() != nullptr;
}

const Node_K* IT_Carrying::FindWhereabouts() const
{
    const bool isInWorld = Node && !Node->Flags.Has(NodeFlag::OutOfWorld);
    // The keeper comes first, since SetKeeper has taken the thing's own node out of the world.
    // Null means that it is nowhere to be found just now.
    return IsKept() ? Keeper.Get() : isInWorld ? Node.Get() : nullptr;
}

void IT_Carrying::Dispose(bool withEffect, bool withSound)
{
    if (!Node || !Node->ObjectDatas)
        return;
    IT_CarryingMove& mover = GetOwnMover();
    mover.Vanish();
    AgentFlags.Set(AgentFlag::KeepsRunning);
    Delivered = false;
    if (withEffect)
        PlayEffect(Fx::Vanish, false);
    if (withSound)
        PlaySound(Sound::Vanish, SoundInWorld);

    Node->Flags.Clear(NodeFlag::InQueries);
    Node->ObjectDatas->Flags.Set(DataFlag::NoShadow);
    mover.SetFlag(MoverFlag::SweepsWorld, false);
    // From here on IsDisposed is true. The message wakes the behaviour after 1 second, or after 20
    // for a missile.
    RequestBehavior(K_Behavior<&IT_Carrying::RunRespawn>);
    SendLater(MsgRespawn, IsMissile() ? MissileRespawnDelay : RespawnDelay);
    EnableHint(false);
}

int IT_Carrying::RunRespawn(int code, BehaviorEntry& entry)
{
    switch (code) {
    case BehaviorCode::Create:
    case BehaviorCode::ListEvents: return 1;
    // Any of the three messages starts a try. If the player is too near, the behaviour stays
    // requested and waits for the next one.
    case BehaviorCode::Test: return GetMessage(MsgRespawn) || GetMessage(MsgShownByCondition) || GetMessage(MsgLanded);
    case BehaviorCode::Action: TryRespawn(); return 1;
    default: return NotHandled;
    }
}

void IT_Carrying::TryRespawn()
{
    if (!Node)
        return;
    IT_CarryingMove& mover = GetOwnMover();
    mover.RestoreLink();
    // The try may have been started by another message while a MsgRespawn was still on its way;
    // that one would start a second try later.
    gData.ScriptMgr->CancelDelayedMessagesTo(*this, MsgRespawn);
    const float clearance = Defines.Uses.Has(CarryKind::Fly) ? FlyClearance : RespawnClearance;
    // He must be more than 0.1 away from what flies and 0.3 from anything else. Without a player
    // the distance counts as 0, so it keeps asking every 0.2 seconds until there is one.
    if (GetDistanceOfPlayer(*Node.Get()).value_or(0) <= clearance)
        return SendLater(MsgRespawn, RespawnRetry);

    PlayEffect(Fx::Respawn, false);
    PlaySound(Sound::Respawn, SoundInWorld);
    // From here on it takes back, step by step, what Dispose had switched off. Cancelling the
    // behaviour at the end makes IsDisposed false.
    EnableHint(true);
    mover.FadeIn();
    mover.EndPath();
    ShowFuse(true);
    Node->Flags.Set(NodeFlag::InQueries);
    Node->ObjectDatas->Flags.Clear(DataFlag::NoShadow);
    mover.SetFlag(MoverFlag::SweepsWorld);
    CancelBehavior(K_Behavior<&IT_Carrying::RunRespawn>);
}

int IT_Carrying::RunDisposal(int code, BehaviorEntry& entry)
{
    switch (code) {
    case BehaviorCode::Create:
    case BehaviorCode::ListEvents: entry.AddStartEvent(EventDefault); return 1;
    case BehaviorCode::Test: return GetMessage(MsgRespawnAtSender) || GetMessage(MsgDispose) || GetMessage(MsgDisposeNow);
    case BehaviorCode::Action:
        gData.ScriptMgr->CancelDelayedMessagesTo(*this, MsgDispose);
        // Nothing vanishes out of somebody's hands: it asks again every 0.5 seconds until he has
        // let go. Only MsgDisposeNow doesn't wait.
        if (Carrier && !GetMessage(MsgDisposeNow))
            SendLater(MsgDispose, DisposalRetry);
        else if (!IsDisposed()) {
            // In this order, since LeaveCarrier puts the node back into the queries and Dispose
            // then takes it out.
            LeaveCarrier();
            Dispose(true, true);
        }
        return 1;
    default: return NotHandled;
    }
}

// ---- Bombs ----

void IT_Carrying::ShowFuse(bool show)
{
    // Acts only on a change. Hidden and asked to show, the old value true equals show and the part
    // appears; when it is already visible, false differs from true and nothing happens.
    if (std::exchange(IsFuseHidden, !show) == show)
        show ? GetOwnMover().ShowPart(FusePart) : GetOwnMover().HidePart(FusePart);
}

void IT_Carrying::Explode()
{
    // Neither a disposal nor a respawn that is still on its way may hit it later; Dispose posts
    // its own respawn below.
    gData.ScriptMgr->CancelDelayedMessagesTo(*this, MsgDispose);
    gData.ScriptMgr->CancelDelayedMessagesTo(*this, MsgRespawn);
    PlayEffect(Fx::Bomb, true);
    PlaySound(Sound::Break, SoundInWorld);
    if (Carrier && !IsSpared(*Carrier.Get()))
        Carrier->MoveFlags.Set(MoveFlag::OwnBombExploded);

    const bool hitSomebody = BlastCreatures();
    IT_Break::GetAll().ForEach([&](IT_Break& breakable) {
        const Node_K* const node = breakable.GetNode().Get();
        // The same radius, ChiliValues[1], serves for breakables and creatures. Only those that a
        // bomb can break and that are still in the world are touched.
        if (node && breakable.GetConditions().Has(ActionKind::Bomb) && !node->Flags.Has(NodeFlag::OutOfWorld)
            && Vec3f::Distance(node->GetWorldPosition(), Node->GetWorldPosition()) < Defines.ChiliValues[1])
            breakable.Break(false);
    });
    ShowFuse(true);
    // With the effect but without the vanishing sound, since the blast has just been heard.
    Dispose(true, false);

    // A distance exists only when there is a player with a node, so GetPlayer can be used below
    // without another test.
    if (const auto distance = GetDistanceOfPlayer(*Node.Get()); hitSomebody && distance && *distance < BoastDistance)
        ScriptMgr().GetPlayer()->GetCreatureMover()->TriggerIngameDialog(TalkEvent::KillEnemy);
}

bool IT_Carrying::BlastCreatures()
{
    bool hitSomebody = false;
    for (const Creatures_G* const creature : Creatures_G::GetCreatures()) {
        CreaturesMove_G* const mover    = creature->GetCreatureMover();
        const bool             isHisOwn = IsMissile() && mover == LastThrower.Get();  // he may run on below it
        if (!mover || !creature->GetNode() || IsSpared(*mover) || isHisOwn)
            continue;
        Vec3f toBomb = Node->GetWorldPosition() - creature->GetNode()->GetWorldPosition();
        if (toBomb.GetNorm() >= Defines.ChiliValues[1])
            continue;
        // Made a direction only after its length has been compared with the radius. A creature
        // exactly at the bomb gives a length of 0, hence the safe form.
        toBomb.SafeNormalize();
        mover->MoveFlags.Set(MoveFlag::BombHit);
        mover->HitVector = toBomb;
        mover->HitDamage = 1;
        hitSomebody      = true;
    }
    return hitSomebody;
}

// ---- All carriables ----

void IT_Carrying::ResetAll()
{
    All.ForEach([](IT_Carrying& carriable) { carriable.Reset(); });
}

bool IT_Carrying::CanBeTaken() const
{
    return Node && Node->Flags.Has(NodeFlag::InQueries) && !Node->Flags.Has(NodeFlag::OutOfWorld) && !Carrier && !Delivered
        && Node->ObjectDatas && Node->ObjectDatas->Color.w >= 1;
}

IT_Carrying* IT_Carrying::FindCarriableAhead(const CreaturesMove_G& creature, bool (*isWanted)(const IT_Carrying&))
{
    constexpr float first = 2;      // more than two cosines differ
    constexpr float step  = 0.25f;  // that he takes for what he is after: who stops short of it means it, too

    const Vec3f  chest    = creature.GetPosition() + K_UpAxis * (creature.GetHeight() / 2);
    IT_Carrying* found    = nullptr;
    float        bestView = -HUGE_VALF;
    for (IT_Carrying* const carriable : All) {
        if (!carriable->CanBeTaken())
            continue;
        // What he stands on himself ends the search, with whatever has been found up to then.
        if (carriable->Node == creature.Contact)
            return found;  // it stands on it
        const Vec3f centre = carriable->Node->GetWorldMatrix().TransformPoint(carriable->GripSphere.ToVec3());
        Vec3f       way    = centre - chest;
        way.SafeNormalizeXZ();
        const Vec4f grip{ centre.x, centre.y, centre.z, carriable->GripSphere.w * carriable->Defines.RadiusFactor };
        const bool  isAfterIt = isWanted(*carriable);
        // A wanted thing at his side has a cosine of 0 and scores 2, while an unwanted one
        // straight ahead scores only 1.
        const float view      = way.DotProduct(creature.GetForward()) + (isAfterIt ? first : 0);
        const float reach     = creature.GetParam(Tuning::CarryReach) + (isAfterIt ? step : 0);
        // The segment runs toward the thing and not along his view, so the view only ranks what is
        // in reach. Something behind him can be found, too, when nothing better is there.
        if (view > bestView && Sphere::IntersectsSegment({ chest, reach, way }, grip)) {
            bestView = view;
            found    = carriable;
        }
    }
    return found;
}

IT_Carrying* IT_Carrying::FindNearest(const Vec3f& position)
{
    const auto distance2 = [&](const IT_Carrying* carriable) {
        return carriable->Node ? (carriable->Node->GetWorldPosition() - position).GetNorm2() : HUGE_VALF;
    };
    // The minimum of an empty range is undefined, hence the test. Things without a node count as
    // infinitely far and lose to any that has one.
    return All.IsEmpty() ? nullptr : std::ranges::min(All, {}, distance2);
}

IT_Carrying* IT_Carrying::FindByModelName(Name_K name)
{
    for (IT_Carrying* const carriable : All) {
        const Node_K* const node = carriable->Node.Get();
        // One that is neither kept nor in the world is passed over, so another of the same model
        // can be found instead.
        if (node && node->Object && node->Object->GetNameId() == name && carriable->FindWhereabouts())
            return carriable;
    }
    return nullptr;
}

// ---- Helpers ----

void IT_Carrying::EnableHint(bool on)
{
    // Without the helper, or without a hint for this node, nothing happens, so callers needn't ask
    // first.
    if (ActionHint* const hint = ScriptMgr().ActionHints ? ScriptMgr().ActionHints->FindHint(Node) : nullptr)
        hint->Disabled = !on;
}

void IT_Carrying::PlayEffect(Name_K effect, bool followsNode)
{
    const Vec3f position = Node->GetWorldPosition();
    // Without following, the effect gets the place as it is at this moment; otherwise it gets only
    // the node.
    if (GameParticleMgr_G* const particles = ScriptMgr().Particles.Get())
        particles->PlayEffect(effect, Node.Get(), true, followsNode ? nullptr : &position);
}

void IT_Carrying::SendLater(int message, float delay)
{
    gData.ScriptMgr->PostDelayedMessage(message, *this, delay);
}
