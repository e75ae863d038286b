// Taking something, walking with it, and putting it down.
//
//   CARRYSTART -> CARRYPICKUP -> CARRYWAIT or CARRYHIDE <-> CARRYWALK -> CARRYUSESTICK, FLY
//                                          '-> CARRYEND -> CARRYENDDROP
//                                              without room: <-> CARRYENDBACK
//                                          '-> CARRYENDDROP, when it is thrown at another player, or onto what waits for it

#include "Movement/CreatureStates_G.h"

#include "Animation/Skel_K.h"
#include "Collision/ContactList_K.h"
#include "Creatures/Creatures_G.h"
#include "Flow/ScriptManager_G.h"
#include "Interface/GlobalInGameDatas_G.h"
#include "Interface/LostLoad.h"
#include "Missions/MissionManager_G.h"
#include "Missions/Mission_Switch.h"
#include "Movement/Aim.h"
#include "Movement/MoveMaths.h"
#include "Objects/IT_Break.h"
#include "Objects/IT_Carrying.h"
#include "Vocabulary/HudSounds.h"
#include "Vocabulary/Names.h"
#include "Vocabulary/Texts.h"

namespace {

// A walk ends when he really moves slower than 0.01. Out of a stand he has to want more than a
// twentieth of his base speed.
constexpr float StandingSpeed = 0.01f, SetsOffAbove = 0.05f;
// At this speed 1.5 seconds of backing off make about 0.35 of way, after which he gives up looking
// for room.
constexpr float BackStepSpeed = 0.235f, LongestBackStep = 1.5f;
constexpr float HeelProbeHeight = 0.1f, HeelProbeBehind = 0.05f;  // where he feels for floor as he steps back
constexpr float HeadingSmoothTime = 0.5f, Smoothing = 1.2f;
constexpr Vec3f CoverBreaksAt{ 0, 0.25f, 0 };

/// What goes through a shield. Who walks with it is open to bites, too.
constexpr FlagSet<MoveFlag> PiercesShield{ MoveFlag::BombHit,        MoveFlag::BlastHit,  MoveFlag::ThrownToPoint,
                                           MoveFlag::CaughtByChaser, MoveFlag::VolumeHit, MoveFlag::BurningHit,
                                           MoveFlag::GroundHit,      MoveFlag::BallHit,   MoveFlag::TrapHit };

/// How each kind of thing is handled.
struct Handling {
    FlagSet<CarryKind> Kind;
    // The last three are read through GetEndHandling, the others through GetHandling, so one thing
    // may be carried by one row and put down by another.
    Anim::Id           Start, PickUp, Walk, Wait, End, EndBack, EndDrop;
};

// clang-format off
constexpr Handling Handlings[] = {
    { CarryKind::Hide,  Anim::CarryHideStart,  Anim::CarryHidePickUp,  Anim::CarryHideWalk,  Anim::CarryHideWait,
                        Anim::CarryHideEnd,    Anim::CarryHideEndBack,  Anim::CarryHideEndDrop },
    { CarryKind::Stick, Anim::CarryBatonStart, Anim::CarryBatonPickUp, Anim::CarryBatonWalk, Anim::CarryBatonWait,
                        Anim::CarryBatonEnd,   Anim::CarryBatonEndBack, Anim::CarryBatonEndDrop },
    { CarryKind::Fly,   Anim::CarryFlyStart,   Anim::CarryFlyPickUp,   Anim::CarryFlyWalk,   Anim::CarryFlyWait,
                        Anim::CarryFlyEnd,     Anim::Default,           Anim::CarryFlyEndDrop },
    { CarryKind::Small, Anim::CarrySmallStart, Anim::CarrySmallPickUp, Anim::CarrySmallWalk, Anim::CarrySmallWait,
                        Anim::CarrySmallEnd,   Anim::CarrySmallEndBack, Anim::CarrySmallEndDrop },
    { CarryKind::Chili, Anim::CarryChiliStart, Anim::CarryChiliPickUp, Anim::CarryChiliWalk, Anim::CarryChiliWait,
                        Anim::CarryChiliEnd,   Anim::CarryChiliEndBack, Anim::CarryChiliEndDrop },
    { {},               Anim::CarryPlainStart, Anim::CarryPlainPickUp, Anim::CarryPlainWalk, Anim::CarryPlainWait,
                        Anim::CarryPlainEnd,   Anim::CarryPlainEndBack, Anim::CarryPlainEndDrop },
};
// clang-format on

const Handling& GetHandling(FlagSet<CarryKind> uses)
{
    // The first row whose flags are all present wins, so the order of the table decides for things
    // of several kinds: a stick that is also a cover is carried as a cover. The last row asks for
    // no flag and fits everything. It has to stay there, and stay last, because the result is
    // dereferenced unchecked.
    return *std::ranges::find_if(Handlings, [&](const Handling& row) { return uses.HasAll(row.Kind); });
}

/// What is both a stick and a cover is put down as a stick.
const Handling& GetEndHandling(FlagSet<CarryKind> uses)
{
    // Asking for Stick alone passes over the Hide row, which stands first and would win otherwise.
    return GetHandling(uses.Has(CarryKind::Stick) ? CarryKind::Stick : uses);
}

/// In front of it, with nothing in between.
bool HasRoomToPutDown(CreaturesMove_G& mover, const IT_Carrying& load)
{
    constexpr float         gap = 0.05f, ahead = 0.12f;
    constexpr CollisionMask solid{ SurfaceFlag::Solid, HitKind::Solids };

    World_K* const world = mover.GetCreatureNode()->GetWorld();
    if (!world || !load.GetNode())
        return true;
    Vec3f centre                    = mover.GetPosition() + mover.GetForward() * ahead;
    // The height comes from his position and not from where he looks, so a tilted body doesn't
    // move the spot up or down. With a grip radius of 0.2 the centre lies 0.25 up and the sphere
    // ends 0.05 above his position, clear of the floor.
    centre.y                        = mover.GetPosition().y + load.GetGripRadius() + gap;
    const std::optional<Vec4f> body = mover.GetCollisionShape(MoverShape::Body);
    Segment                    way;
    way.Set(body ? body->ToVec3() : mover.GetPosition(), centre);

    CollisionHit_K hit;
    ContactList_K  contacts;
    // The ray starts inside his own body, which would block it. Nothing may return between here
    // and ShowToQueries, or he would stay hidden from later queries.
    mover.HideFromQueries();
    // The ray finds a thin wall between him and the spot, which the sphere beyond it wouldn't
    // touch. The sphere finds what stands in the spot itself.
    const bool isBlocked = world->QueryRay(way, hit, solid, {})
                        || world->QuerySphere({ centre.x, centre.y, centre.z, load.GetGripRadius() }, contacts, solid, {});
    mover.ShowToQueries();
    return !isBlocked;
}

/// What waits for it near by; none: he lays it down before him.
std::optional<Vec3f> FindPlaceFor(const IT_Carrying& load)
{
    const auto* const errand = MissionManager_G::Get().FindRunning<Mission_Switch>();
    return errand ? errand->FindPlaceFor(load) : std::nullopt;
}

bool IsToBring(const IT_Carrying& thing)
{
    const auto* const errand = MissionManager_G::Get().FindRunning<Mission_Switch>();
    return errand && errand->IsToBring(thing);
}

}  // namespace

// ---- Questions ----

bool CreatureStates_G::IsPlayerCarrying(CarryKind kind) const
{
    // Who isn't a player gets false even with such a load in his hands. So GetCarryRestState sends
    // him to CarryWait, and WantsStickUse never lets him strike with it.
    return IsPlayer() && GetLoad() && GetLoad()->GetUses().Has(kind);
}

Anim::Id CreatureStates_G::GetCarryWaitAnim() const
{
    return GetLoad() ? GetHandling(GetLoad()->GetUses()).Wait : Anim::Default;
}

State CreatureStates_G::GetCarryRestState() const
{
    return IsPlayerCarrying(CarryKind::Hide) ? State::CarryHide : State::CarryWait;
}

/// The same button strikes, and in a fight that is what it is pressed for, until the foe is struck. Only for a weapon there is time.
IT_Carrying* CreatureStates_G::FindThingToTake() const
{
    IT_Carrying* const found    = HasFoeInReach() ? nullptr : IT_Carrying::FindCarriableAhead(*this, IsToBring);
    const bool         isWeapon = found && found->GetUses().Has({ CarryKind::Stick, CarryKind::Chili });
    if (!found || isWeapon)
        return found;
    return IsAttackerNear() ? nullptr : found;
}

CreatureStates_G::CarryAction CreatureStates_G::CheckCarryAction(const CreatureInput& input)
{
    // With a load either button asks to put it down, but not while he is falling.
    if (GetCarried())
        return !ShouldFall(true) && (IsAsked(input, Button::Fight) || input[Button::Context].Pressed) ? CarryAction::Release
                                                                                                      : CarryAction::Keep;
    // With empty hands Release only means that nothing was asked for.
    if (!IsAsked(input, Button::Context))
        return CarryAction::Release;
    IT_Carrying* const found = FindThingToTake();
    // StateCarryStart takes its target from here. When nothing is found the old value is left as
    // it was.
    if (found)
        ReachedFor = found;
    return found ? CarryAction::PickUp : CarryAction::Keep;
}

// ---- Ways out ----

bool CreatureStates_G::LeaveLoadIf(bool condition, State next)
{
    // Fetched before the throw, which empties his hands: the messages below still need to know
    // what it was.
    const IT_Carrying* const load = condition ? GetLoad() : nullptr;
    if (condition)
        ThrowCarriedObject(false);
    // A blow that costs the load is told on both sides: a player hears what he lost, anyone else
    // reports that it was won from him. A fall is told to players only.
    if (load && (next == State::Impact || next == State::ImpactEnemies || (next == State::Fall && IsPlayer())))
        IsPlayer() ? TellOfFallenLoad(*load) : TellOfWonLoad();
    return LeaveIf(condition, next);
}

bool CreatureStates_G::LeaveIfPuttingDown(const CreatureInput& input)
{
    constexpr float justTaken = 1;  // seconds

    // Both buttons arrive here as Release. What follows sorts out whether the press means to lay
    // it down, to throw it or to strike.
    if (CheckCarryAction(input) != CarryAction::Release)
        return false;
    // It would vanish, and he takes his next step off the edge: the button that took it is pressed once too often.
    if (IsPlayerCarrying(CarryKind::Fly) && !IsAsked(input, Button::Fight))
        return false;
    // Reset here and not in CarryEnd or CarryEndBack: those two may take turns several times, and
    // the time has to add up over all the steps back.
    Carry.BackStepTime   = 0;
    // Context throws what is meant for rivals. Fight lays it down through CarryEnd like anything
    // else, unless a place waits for it.
    const bool hitsRival = GetLoad() && GetLoad()->IsForRivals() && !IsAsked(input, Button::Fight);
    const bool isThrown  = GetLoad() && (hitsRival || FindPlaceFor(*GetLoad()));
    // One button takes it, strikes, and is pressed once too often: what he has to bring leaves him by the other one, and not in a fight.
    if (!isThrown && GetLoad() && Mission_Switch::IsWantedElsewhere(*GetLoad())) {
        // Who was striking until he took it goes on for a moment, or while his foe lies there.
        const bool isOneTooMany = GetTimeSinceState(State::CarryPickUp) < justTaken || IsBeatenFoeInReach();
        // In a fight either button strikes, and LeaveIf lets him keep the load while he does.
        if (HasFoeInReach() || IsAttackerAround() || IsThiefAnnounced())
            return LeaveIf(true, State::Punch);
        // With Context alone he strikes at most, and not with the one press too many. Otherwise
        // this returns false and he stays as he is, load in hand. Only Fight, outside a fight,
        // gets past this to CarryEnd.
        if (!IsAsked(input, Button::Fight))
            return LeaveIf(!isOneTooMany && WantsPunch(input), State::Punch);
    }
    return LeaveIf(true, isThrown ? State::CarryEndDrop : State::CarryEnd);
}

bool CreatureStates_G::LeaveIfLoadHasLeftWorld()
{
    const Node_K* const node = GetCarried()->GetNode();
    return LeaveLoadIf(!node || node->Flags.Has(NodeFlag::OutOfWorld), State::Wait);
}

bool CreatureStates_G::LeaveIfDroppingTooFar()
{
    // The height is renewed while there is floor close by, so only the drop since the last floor
    // counts. If he walks off at height 5 with a CarryDrop of 0.5, he can lose the load only below
    // 4.5. Stairs and small steps cost him nothing.
    if (IsNearFloor())
        JumpApexY = Position.y;
    return LeaveLoadIf(!IsNearFloor() && JumpApexY - Position.y > GetParam(Tuning::CarryDrop) && ShouldFall(true), State::Fall);
}

/// A cover breaks in its bearer's place; a shield may hold.
bool CreatureStates_G::LeaveIfHurtWithLoad()
{
    if (!IsHurtByContact())
        return false;
    IT_Carrying* const load = GetLoad();
    if (!load || !load->GetUses().Has(CarryKind::Hide)) {
        // His own bomb gives the blow a fixed direction: the conjugate of his rotation turns the
        // world's forward axis into his own frame.
        if (MoveFlags.Has(MoveFlag::OwnBombExploded))
            HitVector = GetRotation().Conjugate().RotateVec3(K_ForwardAxis);
        return LeaveLoadIf(true, State::Impact);
    }
    // Asked before the cover breaks, as a shield carries the Hide flag too. It sounds at each
    // blow, but he loses it only to what pierces it, or to a bite while he walks. The same bite
    // while he stands returns false, and he goes on holding it.
    if (load->GetUses().Has(CarryKind::Shield)) {
        load->PlaySound(Sound::Break, SoundInWorld);
        return LeaveLoadIf(MoveFlags.Has(PiercesShield) || (GetState() == State::CarryWalk && MoveFlags.Has(MoveFlag::EnemyHit)),
                           State::Impact);
    }
    load->Throw(false, true);
    load->PlaySound(Sound::Break, SoundInWorld);
    const Vec3f above = Position + CoverBreaksAt;
    PlayEffect(Fx::BreakHide, &above);
    // The cover has taken the blow. If these flags stayed set, whatever asks for them next would
    // count the same blow against him.
    MoveFlags.Clear(MoveFlag::AnyHit);
    return LeaveIf(true, State::Wait);
}

bool CreatureStates_G::LeaveIfHitWithLoad()
{
    // The first that answers ends the question, so one frame doesn't throw the load twice when a
    // contact and a rival strike together.
    return LeaveIfHurtWithLoad() || LeaveLoadIf(IsHitByPlayer(), State::ImpactEnemies);
}

/// Tells whoever wants to jump or to dash with his load, unless he reads something else: that may be a warning. Who sniffs wants no dash,
/// and who uses it knows what to do with it.
void CreatureStates_G::ExplainLoad(const CreatureInput& input) const
{
    const bool isAsked = input[Button::Jump].Pressed || (input[Button::Dash].Pressed && !input[Button::Search].Down);
    if (!isAsked || input[Button::Context].Down || (GetState() != State::CarryWalk && GetState() != State::CarryWait))
        return;
    ScriptMgr().PlayHudSound(HudSound::Refuse);
    if (!ScriptMgr().Hud->IsBeingTold())
        GetLoad()->ExplainHowToPutDown();
}

// ---- Taking ----

/// What lies a step away he takes with a step towards it.
void CreatureStates_G::StateCarryStart(float dt, const CreatureInput& input)
{
    // In 0.2 seconds he gets about 0.32 nearer. After that he goes on to CarryPickUp even if the
    // thing is still out of reach.
    constexpr float stepSpeed = 1.6f, longestStep = 0.2f;  // the last one in seconds

    IT_Carrying* const  target = ReachedFor.Get();
    const Node_K* const node   = target ? target->GetNode().Get() : nullptr;
    // Only here does the thing get into his hands. GetState() already names the next state in this
    // pass, and CarryPickUp looks for the load on its entry, so it must have been picked up by
    // then.
    if (StateLeaving) {
        // Something may have interrupted him, and another one may have been quicker.
        if (node && GetState() == State::CarryPickUp && !node->Flags.Has(NodeFlag::OutOfWorld) && !target->GetCarrier()
            && !target->IsDisposed())
            target->PickUp(*this);
        ReachedFor = {};
        return;
    }
    if (StateEntered) {
        ResetStateDefaults();
        PlaySound(Sound::PickUp);
        if (LeaveIf(!node, State::Wait))
            return;
        AnimEnd = PlayAnimOnce(GetHandling(target->GetUses()).Start);
        FaceTowards(node->GetWorldPosition());
        if (IsPlayer())
            TriggerIngameDialog(TalkEvent::CatchObject);
    }
    const Vec3f way     = node ? Flat(node->GetWorldPosition() - Position) : Vec3f{};
    // A thing that vanishes counts as reached: he stands until the animation is over, CarryPickUp
    // finds his hands empty, and he goes on to Wait. Heights are left out of the distance.
    const bool  reaches = !node || way.GetNorm() < GetParam(Tuning::CarryReach) + target->GetGripRadius();
    // Both limits are counted from the entry into the state. Within reach he plays the animation
    // to its end, out of reach he steps for 0.2 seconds at most.
    if (LeaveIf(IsHurtByContact(), State::Impact) || LeaveIf(IsHitByPlayer(), State::ImpactEnemies)
        || LeaveIf(StateTime > (reaches ? AnimEnd : longestStep), State::CarryPickUp))
        return;
    SetVelocity(reaches ? Vec3f{} : FlatDirection(way) * stepSpeed);
    UpdateGroundEffects(dt);
}

/// How most of these states begin. Null when the hands are empty, and the state is left.
IT_Carrying* CreatureStates_G::EnterWithLoad()
{
    ResetStateDefaults();
    LeaveIf(!GetLoad(), State::Wait);
    return GetLoad();
}

void CreatureStates_G::StandWithLoad(float dt)
{
    UpdateGroundEffects(dt);
    SetVelocity({});
}

void CreatureStates_G::StateCarryPickUp(float dt, const CreatureInput& input)
{
    // Used for a test that holds in one frame only: this frame has reached the mark and the last
    // had not. With an animation of 1 second and frames of 0.1, it is the one that gets from 0.7
    // to 0.8 or just past it.
    constexpr float nearlyUp = 0.8f;

    if (StateLeaving || (StateEntered && !EnterWithLoad()))
        return;
    if (StateEntered) {
        AnimEnd = PlayAnimOnce(GetHandling(GetLoad()->GetUses()).PickUp);
        SetVelocity({});
    }
    // Blows are asked for first, so one that lands in the last frame still costs him the load.
    if (LeaveIfHitWithLoad() || LeaveIf(AnimEnd < StateTime, GetCarryRestState()))
        return;
    // These words may stop the game: later he would be off with it.
    if (const float isUp = nearlyUp * AnimEnd; StateTime >= isUp && StateTime - dt < isUp)
        GetLoad()->ExplainToCarrier();
    StandWithLoad(dt);
}

// ---- Putting down ----

void CreatureStates_G::StateCarryEnd(float dt, const CreatureInput& input)
{
    if (StateLeaving || (StateEntered && !EnterWithLoad()))
        return;
    if (StateEntered) {
        // CarryEndBack leads back to this entry, so the room is tested again after each step
        // backwards.
        if (LeaveIf(!HasRoomToPutDown(*this, *GetLoad()), State::CarryEndBack))
            return;
        AnimEnd = PlayAnimOnce(GetEndHandling(GetLoad()->GetUses()).End);
        SetVelocity({});
    }
    // The end of the animation goes first here. A blow in that same frame isn't lost, as
    // CarryEndDrop asks for it again in its first frame.
    if (LeaveIf(AnimEnd <= StateTime, State::CarryEndDrop) || LeaveIfHitWithLoad())
        return;
    StandWithLoad(dt);
}

void CreatureStates_G::StateCarryEndBack(float dt, const CreatureInput& input)
{
    if (StateLeaving || (StateEntered && !EnterWithLoad()))
        return;
    if (StateEntered) {
        // Without its Fly flag the thing falls through to a later row, in the end to the plain
        // one, which does have a step back.
        AnimEnd = PlayAnimOnce(GetEndHandling(GetLoad()->GetUses() & ~FlagSet(CarryKind::Fly)).EndBack);  // flyers have none
        // Asked on entry only, so a step begun at 1.4 seconds is still finished. Then he keeps the
        // load and stands with it.
        if (LeaveIf(Carry.BackStepTime > LongestBackStep, State::CarryWait))
            return;
        // Kept from the entry, so that he backs off in a straight line even if something turns him
        // on the way.
        Carry.Ahead = GetForward();
    }
    Carry.BackStepTime += dt;
    CollisionHit_K floor;
    // The probe starts 0.1 above his position and 0.05 behind it and goes 0.2 down, so it ends 0.1
    // below him. A floor that lies deeper counts as an edge: he stops there and keeps the load.
    const Segment  behind{ Position + K_UpAxis * HeelProbeHeight - GetForwardXZ() * HeelProbeBehind, 2 * HeelProbeHeight, -K_UpAxis };
    if (LeaveIf(!ProbeRay(behind, floor), State::CarryWait) || LeaveIf(AnimEnd <= StateTime, State::CarryEnd) || LeaveIfHitWithLoad())
        return;
    UpdateGroundEffects(dt);
    FallWithVelocity(dt, Carry.Ahead * -BackStepSpeed, true);
}

/// At another player whom he steers to or else looks at, to where he will be when it comes down. Else far ahead.
void CreatureStates_G::ThrowAtOther(const CreatureInput& input)
{
    constexpr float usualRange = 1, farthest = 2.2f;
    // About 53 degrees to either side of where he aims.
    constexpr float roughly = 0.6f;  // a cosine

    const Aim aim(*this, input.Move);
    Vec3f     goal    = Position + aim.Direction * usualRange;
    float     nearest = farthest;
    for (const Creatures_G* const other : Creatures_G::GetCreatures()) {
        CreaturesMove_G* const rival = other->IsPlayer() && other != GetCreature() ? other->GetCreatureMover() : nullptr;
        const Vec3f            way   = rival ? rival->GetPosition() - Position : Vec3f();
        // The limit shrinks with each rival that fits, so the nearest one wins: after one at 1.5,
        // another at 1.8 is passed over. Before the first it is the farthest range, 2.2.
        if (!rival || way.GetNormXZ() > nearest || aim.GetCosine(rival->GetPosition()) < roughly)
            continue;
        nearest = way.GetNormXZ();
        // A rival who runs at 2 is led by twice the flight time. Only his way along the ground is
        // projected, not a jump.
        goal    = rival->GetPosition() + Flat(rival->GetVelocity()) * IT_Carrying::MissileFlight;
    }
    FaceTowards(goal);
    GetLoad()->ThrowTo(goal);
}

void CreatureStates_G::StateCarryEndDrop(float dt, const CreatureInput& input)
{
    if (StateLeaving || (StateEntered && !EnterWithLoad()))
        return;
    if (StateEntered) {
        AnimEnd = PlayAnimOnce(GetEndHandling(GetLoad()->GetUses()).EndDrop);
        // A place that waits for the thing goes before everything, even for a missile. It is
        // thrown at a rival only if he didn't come through CarryEnd, since that is the way of the
        // Fight button, which means to lay it down.
        if (const std::optional<Vec3f> place = FindPlaceFor(*GetLoad())) {
            FaceTowards(*place);
            GetLoad()->LayInto(*place);
        } else if (GetLoad()->IsForRivals() && GetPrevState() != State::CarryEnd) {
            ThrowAtOther(input);
        } else {
            ThrowCarriedObject(false);
        }
        SetVelocity({});
    }
    // The load was given away on entry, so these are plain ways out with nothing left to drop.
    if (LeaveIf(AnimEnd <= StateTime, State::Wait) || LeaveIf(IsHurtByContact(), State::Impact)
        || LeaveIf(IsHitByPlayer(), State::ImpactEnemies))
        return;
    StandWithLoad(dt);
}

// ---- Walking and standing ----

void CreatureStates_G::StateCarryWalk(float dt, const CreatureInput& input)
{
    if (StateLeaving || (StateEntered && !EnterWithLoad()))
        return;
    if (StateEntered) {
        PlayAnim(GetHandling(GetLoad()->GetUses()).Walk);
        // The slide starts from the speed he arrives with. If the ground is slippery from the
        // first frame, SkidWithLoad goes on from that and not from an older slide.
        Slide.Velocity = Flat(SmoothedVelocity);
        SetVelocity({});
        JumpApexY        = Position.y;
        Carry.IsSkidding = false;
        Carry.TurnTime   = HeadingSmoothTime;
    }
    // Empty hands come first, since the next question reads the load's node without asking. The
    // use of a stick has to come before LeaveIfPuttingDown: both listen to Context, and the press
    // would lay the stick down instead of swinging it.
    if (LeaveIf(!GetLoad(), State::Wait) || LeaveIfLoadHasLeftWorld() || LeaveIf(CanFlyWithObject(), State::Fly)
        || LeaveIf(WantsStickUse(input), State::CarryUseStick) || LeaveIfDroppingTooFar())
        return;
    // In the frame in which it sets off, no step has been measured yet.
    if (LeaveIf(!StateEntered && IsNearFloor() && Heading.GetNormXZ() < StandingSpeed, GetCarryRestState()) || LeaveIfPuttingDown(input)
        || LeaveIf(CanThiefAttack(), State::AttackThief) || LeaveIf(MoveFlags.Has(MoveFlag::KnockedDown), State::ImpactHide)
        || LeaveIfHitWithLoad())
        return;

    const Vec3f headingBefore = SpinVector;
    // Sticky ground wins over slippery ground. The old value tells SkidWithLoad whether the slide
    // has just begun.
    const bool  wasSkidding   = std::exchange(Carry.IsSkidding, !CanStick() && CanSkid());
    if (CanStick())
        WadeWithLoad(dt, input);
    else if (Carry.IsSkidding)
        SkidWithLoad(dt, input, wasSkidding);
    else
        WalkWithLoad(dt, input);
    // WalkWithLoad refills this time each frame, so a walk always turns smoothly. A slide fills it
    // only as it begins, and sticky ground not at all: there the smoothing runs out after half a
    // second and he turns at once.
    if (Carry.TurnTime > 0) {
        Carry.TurnTime -= dt;
        SetHeading(DampVec3(headingBefore, SpinVector, Smoothing, dt));
    }
    UpdateGroundEffects(dt, GroundEffect::Walk);
}

void CreatureStates_G::WalkWithLoad(float dt, const CreatureInput& input)
{
    Carry.TurnTime = HeadingSmoothTime;
    // Kept up to date while he walks, so that a slide can begin in any frame with the speed he
    // has.
    Slide.Velocity = Flat(SmoothedVelocity);
    MoveUnlessSniffing(dt, input);
    SetAnimSpeed(DivideOr(Heading.GetNormXZ(), Creature->GetRunSpeedScale(), 1));
}

void CreatureStates_G::WadeWithLoad(float dt, const CreatureInput& input)
{
    constexpr float leastStick = 0.2f, animSpeed = 0.5f;
    // A stick pushed by less than 0.2 counts as let go.
    const Vec3f     move = MoveVector.GetNorm() < leastStick ? Vec3f() : MoveVector * GetParam(Tuning::StickySpeed);
    if (WantsSmellSearch(input))
        StopOnGround(dt);
    else
        SetVelocity(move);
    SetHeading(move);
    SetAnimSpeed(animSpeed);
}

void CreatureStates_G::SkidWithLoad(float dt, const CreatureInput& input, bool wasSkidding)
{
    constexpr float pushGain = 1.1f, leastStick = 0.1f;
    if (wasSkidding) {
        // Draws the slide towards how he really moved, so that speed which a wall has stopped
        // doesn't go on building up.
        Slide.Velocity = DampVec3(Slide.Velocity, Heading, Smoothing, dt);
    } else {
        Carry.TurnTime = HeadingSmoothTime;
        // Friction starts from nothing and grows to its full value, so he glides freely at first.
        Carry.Friction = 0;
    }
    Carry.Friction   = DampFloat(Carry.Friction, GetParam(Tuning::SkidFriction), Smoothing, dt);
    const Vec3f push = WantsSmellSearch(input) ? Vec3f() : MoveVector * (pushGain * GetParam(Tuning::SkidPush));
    // Friction takes off a share of the speed: at a friction of 2 and a speed of 3 that is 6 per
    // second, or 0.06 in a frame of 0.01. So the slide settles where push, slope and friction
    // balance, and doesn't grow without end.
    Slide.Velocity += (push - K_UpAxis * GetParam(Tuning::SkidGravity) - Slide.Velocity * Carry.Friction) * dt;
    SetVelocity(Slide.Velocity);

    if (MoveVector.GetNorm() <= leastStick)
        return SetHeading(GetForward());
    // Only a slide against the stick changes the pace of his legs. With a gain of 0.5, sliding at
    // 1 against it gives 1.5; sliding along with it leaves 1.
    SetAnimSpeed(1 - GetParam(Tuning::SkidAnimGain) * std::min(Slide.Velocity.DotProduct(MoveVector), 0.0f));
    SetHeading(MoveVector);
}

void CreatureStates_G::StateCarryWait(float dt, const CreatureInput& input)
{
    if (StateLeaving || (StateEntered && !EnterWithLoad()))
        return;
    if (StateEntered) {
        PlayAnim(GetCarryWaitAnim());
        SetVelocity({});
        JumpApexY = Position.y;
    }
    if (LeaveIf(!GetLoad(), State::Wait))
        return;
    TalkWhenBored();
    // CarryEndBack and the stick come back to CarryWait whatever he holds, so a cover is sent on
    // to CarryHide from here. As in the walk, the stick is asked for before LeaveIfPuttingDown,
    // because both listen to Context.
    if (LeaveIf(StartsSmellSearch(input), State::SmelloSearch) || LeaveIfLoadHasLeftWorld()
        || LeaveIf(WantsStickUse(input), State::CarryUseStick) || LeaveIf(CanThiefAttack(), State::AttackThief) || LeaveIfPuttingDown(input)
        || LeaveIf(IsPlayerCarrying(CarryKind::Hide), State::CarryHide) || LeaveLoadIf(IsHitByPlayer(), State::ImpactEnemies)
        || LeaveIf(MoveFlags.Has(MoveFlag::KnockedDown), State::ImpactHide) || LeaveIfHurtWithLoad())
        return;

    // Who has just come to a halt may still be turning, or push against a wall: he stands until he gets away.
    const bool isHeld = GetPrevState() == State::CarryWalk && Heading.GetNormXZ() < StandingSpeed;
    MoveOnGround(dt);
    // With a base speed of 2 he sets off when he wants more than 0.1.
    if (LeaveIfDroppingTooFar() || LeaveIf(IsNearFloor() && !isHeld && GetWantedSpeed() > SetsOffAbove * GetBaseSpeed(), State::CarryWalk))
        return;
    UpdateGroundEffects(dt);
}

void CreatureStates_G::StateCarryHide(float dt, const CreatureInput& input)
{
    if (StateLeaving)
        return;
    if (StateEntered) {
        ResetStateDefaults();
        // Straight from CarryPickUp he is under the cover already and needn't slip under it. The
        // length matters only for the slipping under, which is timed by it below.
        Carry.HiddenFrom = PlayAnimOnce(GetPrevState() == State::CarryPickUp ? Anim::CarryHideWait : Anim::CarryHideEnter);
    }
    if (LeaveIf(!GetLoad(), State::Wait) || LeaveIfPuttingDown(input) || LeaveIfHurtWithLoad())
        return;

    const bool wantsToMove = input.Move.GetNorm2() > K_Epsilon;
    // The animation serves as an inner state: he slips under, waits, gets up, and then leaves for
    // CarryWalk.
    if (AnimId == Anim::CarryHideEnter) {
        if (StateTime > Carry.HiddenFrom)
            PlayAnim(Anim::CarryHideWait);
    } else if (AnimId == Anim::CarryHideWait) {
        // Wanting to move isn't enough, he has to get away from the spot: who pushes against a
        // wall stays hidden. The length is added to StateTime, which runs from the entry: hidden
        // for 4 seconds, with an animation of 0.5, he walks at 4.5.
        if (wantsToMove && Heading.GetNormXZ() >= StandingSpeed)
            AnimEnd = StateTime + PlayAnimOnce(Anim::CarryHideMove);
    } else if (LeaveIf(AnimEnd < StateTime, State::CarryWalk)) {
        return;
    }
    if (LeaveLoadIf(ShouldFall(true), State::Fall) || LeaveIf(StartsSmellSearch(input), State::SmelloSearch))
        return;

    // He already moves while the waiting animation plays. He must, since the change to
    // CarryHideMove above waits for a movement it can measure.
    if (AnimId == Anim::CarryHideEnter || !wantsToMove)
        StopOnGround(dt);
    else
        MoveOnGround(dt);
    UpdateGroundEffects(dt);
}

// ---- The stick ----

bool CreatureStates_G::WantsStickUse(const CreatureInput& input) const
{
    return input[Button::Context].Pressed && IsPlayerCarrying(CarryKind::Stick);
}

void CreatureStates_G::StateCarryUseStick(float dt, const CreatureInput& input)
{
    if (StateLeaving) {
        EndStrike();
        // A spent stick goes only as he leaves, so the swing can use it to its end. The hands are
        // asked again because a blow or a fall may have taken it already. The node is fetched
        // before the throw, after which GetCarried() no longer leads to it.
        if (Node_K* const stick = Carry.IsStickSpent && GetCarried() ? GetCarried()->GetNode() : nullptr) {
            ThrowCarriedObject(false);
            stick->RemoveFromWorld(false);
        }
        return;
    }
    if (StateEntered) {
        ResetStateDefaults();
        AnimEnd            = PlayAnimOnce(Heading.GetNorm2XZ() < K_Epsilon ? Anim::StickHit : Anim::StickHitMoving);
        Carry.IsStickSpent = false;
        PlaySound(Sound::StickSwing);
        if (GetLoad()) {
            GetLoad()->EndExplanation();
            BeginStrike(input, GetStickTip(GetLoad()->GetStickReach()));
        }
    }
    // Empty hands end the state before the stick's reach is read below. A bite or a bounce doesn't
    // break off the swing, while other contacts knock the stick from his hands.
    if (LeaveIf(!GetLoad() || AnimEnd < StateTime, State::CarryWait) || LeaveLoadIf(ShouldFall(true), State::Fall)
        || LeaveLoadIf(IsHurtByContact() && !MoveFlags.Has({ MoveFlag::EnemyHit, MoveFlag::BounceHit }), State::Impact))
        return;

    StrikeWithStick(GetLoad()->GetStickReach());
    UpdateGroundEffects(dt, GroundEffect::Walk);
    // When he goes for a foe, that has moved him for this frame, and no second movement may
    // follow.
    if (GoForFoe(dt))
        return;
    // The blow from a stand keeps him in place. On slippery or sticky ground a moving one carries
    // him on the way he faces at the speed he had, and elsewhere he can still steer.
    if (AnimId == Anim::StickHit)
        StopOnGround(dt);
    else if (CanSkid() || CanStick())
        FallWithVelocity(dt, GetForwardXZ() * SmoothedVelocity.GetNormXZ());
    else
        MoveOnGround(dt);
}
