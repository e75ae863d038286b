// A player's gauge is full: a short scene shows who comes for him, and then he hangs in that one's hand.
//
//   SeenByHuman --> CaughtByHuman -he shakes free-> Wait, or from a dog ReleasedByDog --> Run, Impact
//                        '-no energy left-> DeathBlur

#include "Movement/CreatureStates_G.h"

#include "Camera/CameraMaths.h"
#include "Camera/CameraMove_G.h"
#include "Camera/CameraQueries.h"
#include "Creatures/Creatures_G.h"
#include "Creatures/GuardAgent_G.h"
#include "Creatures/GuardMove_G.h"
#include "Flow/Defines.h"
#include "Flow/LevelManipulator_G.h"
#include "Flow/ScriptManager_G.h"
#include "Flow/VibrationManager_C.h"
#include "Interface/InGamePlayer_G.h"
#include "Movement/MoveMaths.h"
#include "Movement/PlayerMove_G.h"
#include "Progress/GameMgr_G.h"
#include "Scene/Node_K.h"
#include "Services/InputState.h"
#include "Vocabulary/Names.h"

namespace {

// LowestEye is a floor, not an aim: PlaceCamera lifts an eye that would come lower than half the
// body's height.
constexpr float ChestHeight = 0.8f, LowestEye = 0.5f;  // shares of the body's height
constexpr float HeldEyeDistance = 0.5f;
constexpr float HalfTurn        = 3.14f;

constexpr float SwingStick = 0.8f, OtherStickSlack = 0.3f;
// The index is the difficulty, and each factor stretches the time between two losses of energy.
// With a CatchTime of 3, the first entry gives 24 seconds and the last about one.
constexpr float CatchTimeFactors[DifficultyCount] = { 8, 4, 1, 0.66f, 0.33f };
constexpr float CatchMishap                       = 20;

// Distances, not speeds: StateReleasedByDog spreads them over the length of its animation.
constexpr float GetAwayLength = 1.5f, GetAwayFromKiller = 3;
constexpr float ImmunityAfterDog = 0.3f;  ///< share of the usual

/// One of the scene's two shots: the camera moves, fast at first, and then stands.
struct Shot {
    // These are keys, not values: they are looked up through the hero's GetParam whenever a shot
    // is measured or filmed.
    Tuning MoveTime, HoldTime, StartDistance, EndDistance, StartFov, EndFov;
};
constexpr Shot HandShot{ Tuning::CatchHandMoveTime,    Tuning::CatchHandHoldTime, Tuning::CatchHandStartDistance,
                         Tuning::CatchHandEndDistance, Tuning::CatchHandStartFov, Tuning::CatchHandEndFov };
constexpr Shot HeroShot{ Tuning::CatchHeroMoveTime,    Tuning::CatchHeroHoldTime, Tuning::CatchHeroStartDistance,
                         Tuning::CatchHeroEndDistance, Tuning::CatchHeroStartFov, Tuning::CatchHeroEndFov };

float GetLength(const Shot& shot, const CreaturesMove_G& hero)
{
    return hero.GetParam(shot.MoveTime) + hero.GetParam(shot.HoldTime);
}

// Sends IgnorePad on each call, so whoever films with this has to end with GiveCameraBack, or the
// pad stays cut off from the camera. The eye is a copy and may be raised here; a null camera is
// passed over.
void PlaceCamera(Vec3f eye, float lowest, const Vec3f& target, float fov)
{
    eye.y = K_MaxFloat(eye.y, lowest);
    if (CameraMove_G* const camera = CameraMove_G::OfPlayer(ScriptMgr().GetFirstGame(), 0)) {
        camera->SendCommand(CameraOrder::IgnorePad);
        camera->ShowFrom(eye, target, fov);
    }
}

Vec3f GetChest(const CreaturesMove_G& hero)
{
    return hero.GetPosition() + K_UpAxis * (ChestHeight * hero.GetHeight());
}

/// From his chest to behind one of his shoulders, where there is room: over that he and who comes for him are seen at once.
Vec3f FindShoulder(CreaturesMove_G& hero, const Vec3f& catcher)
{
    constexpr float rise = 0.35f, room = 1.4f;
    // Zero is left out, as a view from straight behind him would hide the catcher behind his body.
    constexpr float turns[]{ 0.5f, -0.5f, 0.9f, -0.9f, 1.3f, -1.3f };

    // The way back is flat and points from the catcher through him, so the camera ends up on his
    // far side.
    const Vec3f chest = GetChest(hero), back = FlatDirection(chest - catcher);
    const auto  eye = FindClearView(hero, { &chest, 1 }, chest, Unit(back + K_UpAxis * rise) * room, turns);
    // The answer is a direction of length one, not a place, so that Film can stretch it to each
    // shot's own distances. With no clear view it falls back to straight behind him and slanting
    // upwards.
    return Unit(eye ? *eye - chest : back + K_UpAxis);
}

/// The camera stands behind him on that way, and looks past him to the hand.
void Film(const Shot& shot, const CreaturesMove_G& hero, float time, const Vec3f& shoulder, const Vec3f& hand)
{
    constexpr float aim = 0.5f;

    const float moveTime = hero.GetParam(shot.MoveTime);
    // The fourth root makes the start fast: after a sixteenth of the move time half the way is
    // done. From moveTime on it stays at 1, which also keeps a move time of zero out of the
    // division.
    const float progress = time < moveTime ? std::sqrt(std::sqrt(time / moveTime)) : 1;
    const auto  between  = [&](Tuning start, Tuning end) { return std::lerp(hero.GetParam(start), hero.GetParam(end), progress); };
    const Vec3f chest    = GetChest(hero);
    // The distance and the field of view share one progress, so they come to rest together. The
    // target lies halfway between chest and hand, to keep both in the picture.
    PlaceCamera(chest + shoulder * between(shot.StartDistance, shot.EndDistance), hero.GetPosition().y + LowestEye * hero.GetHeight(),
                Vec3f::Lerp(chest, hand, aim), between(shot.StartFov, shot.EndFov));
}

// Undoes what PlaceCamera has ordered: the pad counts again, and the camera snaps back to the
// player rather than gliding from the scene's last view.
void GiveCameraBack()
{
    if (CameraMove_G* const camera = CameraMove_G::OfPlayer(ScriptMgr().GetFirstGame(), 0)) {
        camera->SendCommand(CameraOrder::ObeyPad);
        camera->SendCommand(CameraOrder::FollowPlayer, { .Snap = true });
    }
}

void RefreshCatchPages()
{
    if (InGamePlayer_G* const hud = InGamePlayer_G::OfFirstPlayer()) {
        hud->Sight.RefreshShown();
        hud->ShakePad.RefreshShown();
    }
}

// Only a human can be a killer here: without one in SeenByHuman the cast gives null and the answer
// is false, as it is for a kill time of zero.
bool IsCaughtByKiller(const PlayerMove_G& player)
{
    const auto* const human = dynamic_cast<const GuardAgent_G*>(player.SeenByHuman.Get());
    return human && human->GetKillTime();
}

bool IsCaughtByDog(const PlayerMove_G& player)
{
    // The human's slot goes first, and the dog's is looked at only if that is empty. What decides
    // is the define on the catcher's node, not the slot it was found in.
    const Agent_K* const catcher = player.SeenByHuman ? player.SeenByHuman.Get() : player.SeenByDog.Get();
    return catcher && GetAgentDefine(catcher->GetNode().Get(), "ISDOG");
}

/// Answers the node of the one who watched; null when that one has gone.
Node_K* SetOffCatcher(PlayerMove_G& player)
{
    if (const auto* const human = dynamic_cast<const GuardAgent_G*>(player.SeenByHuman.Get())) {
        // A guard without a mover isn't told of the catch, but his node is still answered, so the
        // scene goes on.
        if (GuardMove_G* const move = human->GetGuardMove())
            move->OnPlayerCaught(player);
        return human->GetNode().Get();
    }
    const auto* const      creature = dynamic_cast<const Creatures_G*>(player.SeenByDog.Get());
    CreaturesMove_G* const mover    = creature ? creature->GetCreatureMover() : nullptr;
    if (!mover)
        return nullptr;
    // The creature is forced into its own half of the scene, whatever it was doing.
    mover->ForceState(State::SurprisedByAnimalCaught);
    return mover->GetCreatureNode();
}

Vec3f GetForwardOf(const Node_K& node)
{
    return node.WorldRot.RotateVec3(K_ForwardAxis);
}

}  // namespace

// Has to run before Catcher.Hand or Catcher.HandRotation is read in a frame, since the catcher
// goes on moving during the scene and the hold.
void CreatureStates_G::FollowCatcherHand()
{
    GuardAgent_G::GetLinkTransform(Catcher.Hand, Catcher.HandRotation, Catcher.Node);
}

// Catcher.Node is left alone on purpose: on the way from the scene to the hold, BeginBeingCaught
// takes the node from there again.
void CreatureStates_G::LeaveCatcher()
{
    SuspendedNode = {};
    ForgetGround();
}

// ---- Seen ----------------------------------------------------------------------------------------------------------

void CreatureStates_G::StateSeenByHuman(float dt, const CreatureInput& input)
{
    PlayerMove_G* const player = AsPlayerMove();
    // Leaving is dealt with before anything else, as the checks below would otherwise ask for
    // another state in the middle of a change. For a creature that is no player nothing was set
    // up, so nothing is undone.
    if (StateLeaving)
        return player ? EndBeingSeen() : void();
    if (LeaveIf(!player, State::Wait))
        return;
    if (StateEntered)
        return BeginBeingSeen(*player);

    const Node_K* const catcher = Catcher.Node.Get();
    if (LeaveIf(!catcher, State::Wait))
        return;
    StopOnGround(dt);
    UpdateGroundEffects(dt);
    FollowCatcherHand();
    Catcher.Way = (GetChest(*this) - Catcher.Hand).Normalize();
    // The scene is cut short when his chest is already behind the hand, seen along the catcher's
    // forward axis, or when he is in deep water. Way then takes the catcher's forward axis,
    // because the one just computed points backwards or was meant for the scene.
    if (Catcher.Way.DotProduct(GetForwardOf(*catcher)) < 0 || GetGroundBehaviour() == GroundBehaviour::DeepWater) {
        Catcher.Way = GetForwardOf(*catcher);
        return ChangeState(State::CaughtByHuman);
    }
    TurnToward(catcher->GetWorldPosition());

    // Negative while the hand's shot lasts. If that takes 1.5 seconds, a StateTime of 1 gives
    // -0.5, and a StateTime of 2 puts the hero's shot at 0.5.
    const float heroTime = StateTime - GetLength(HandShot, *this);
    if (LeaveIf(heroTime >= 0 && heroTime >= GetLength(HeroShot, *this), State::CaughtByHuman))
        return;
    if (heroTime < 0)
        return Film(HandShot, *this, StateTime, Catcher.Shoulder, Catcher.Hand);
    // The exchange sets the flag as it reads it, so the sound starts with the first frame of the
    // second shot and not again.
    if (!std::exchange(Catcher.IsHeroShown, true))
        PlaySound(Sound::Seen);
    Film(HeroShot, *this, heroTime, Catcher.Shoulder, Catcher.Hand);
}

void CreatureStates_G::BeginBeingSeen(PlayerMove_G& player)
{
    ResetStateDefaults();
    ThrowCarriedObject(true);
    PlayAnim(Anim::GuardCatch);
    // Has to come before Catcher is filled: without a node there is nobody to film, and the scene
    // is given up before the gauge is cleared.
    Node_K* const catcher = SetOffCatcher(player);
    if (LeaveIf(!catcher, State::Wait))
        return;
    // Until FollowCatcherHand first runs, the node's own place and rotation stand in for the hand.
    // The shoulder is searched for just this once, so the camera keeps its side through both
    // shots.
    Catcher             = { catcher, catcher->GetWorldPosition(), catcher->WorldRot, FindShoulder(*this, catcher->GetWorldPosition()) };
    SuspendedNode       = catcher;
    Catcher.IsHeroShown = false;
    // Cleared before the pages are refreshed, so that they are drawn from the empty gauge.
    player.ClearSightGauge();
    RefreshCatchPages();
    ScriptMgr().Vibrate(Creature, Vibration::Tap, VibrationManager_C::TopPriority);
}

void CreatureStates_G::EndBeingSeen()
{
    LeaveCatcher();
    // While a state is being left, GetState already names the next one. The hold places the camera
    // itself, so it is given back only if the scene leads elsewhere.
    if (GetState() != State::CaughtByHuman)
        GiveCameraBack();
    StopBurning();
}

// ---- Caught --------------------------------------------------------------------------------------------------------

// AnimEnd: seconds towards the next loss of energy.
void CreatureStates_G::StateCaughtByHuman(float dt, const CreatureInput& input)
{
    PlayerMove_G* const player = AsPlayerMove();
    if (StateLeaving)
        return player ? EndBeingCaught(*player) : void();
    if (LeaveIf(!player || !Catcher.Node, State::Wait))
        return;
    if (StateEntered)
        return BeginBeingCaught();

    const bool byDog = IsCaughtByDog(*player);
    // A human's Way is renewed each frame, so the camera turns with him. For a catcher in the
    // dog's slot the Way from BeginBeingCaught stays.
    if (player->SeenByHuman)
        Catcher.Way = GetForwardOf(*Catcher.Node.Get());
    PlayAnimCutIfNew(byDog ? Anim::HeldByDog : Anim::Hold);
    HangInHand(dt);
    CountSwings(input);
    // He has to go beyond the number: with EscapeSwings at 10 the eleventh swing frees him. Swings
    // are counted first, so the freeing one spares him this frame's loss.
    if (static_cast<float>(Catcher.Swings) <= GetParam(Tuning::EscapeSwings))
        return EndureCatch(dt, byDog ? Death::Dog : Death::Human);
    if (!byDog)
        TriggerIngameDialog(TalkEvent::AfterHuman);
    ChangeState(byDog ? State::ReleasedByDog : State::Wait);
}

void CreatureStates_G::BeginBeingCaught()
{
    ResetStateDefaults();
    RefreshCatchPages();
    SuspendedNode      = Catcher.Node;
    Catcher.Swings     = 0;
    Catcher.SwungRight = false;
    AnimEnd            = 0;
    // Flattened and then tipped down by 45 degrees: a Way of (0, 0, 1) becomes about (0, -0.71,
    // 0.71).
    Catcher.Way        = (Vec3f{ Catcher.Way.x, 0, Catcher.Way.z }.Normalize() - K_UpAxis).Normalize();

    GetBody().Support.Reference.y = 0;
}

void CreatureStates_G::EndBeingCaught(PlayerMove_G& player)
{
    LeaveCatcher();
    // A killer's victim gets no immunity on the way out. With others it is granted whatever state
    // comes next.
    if (!IsCaughtByKiller(player)) {
        player.HumanImmunityTime = GetParam(Tuning::HumanImmunityTime);
        player.HumanProtected    = true;
    }
    RefreshCatchPages();
    // On the way to DeathBlur the camera stays where it is, so the picture doesn't jump before it
    // fades.
    if (GetState() != State::DeathBlur)
        GiveCameraBack();
}

void CreatureStates_G::HangInHand(float dt)
{
    // One swing tilts him by 0.38, five by 0.7, and from the seventh on the limit of 0.8 holds.
    constexpr float leastTilt = 0.3f, tiltPerSwing = 0.08f, mostTilt = 0.8f;  // radians
    constexpr float quickness = 20;                                           // shares of the way, a second

    FollowCatcherHand();
    PlaceCamera(Catcher.Hand + Catcher.Way * HeldEyeDistance, Catcher.Hand.y + LowestEye * GetHeight(), Catcher.Hand, 0);
    // The more often he has swung himself to and fro, the farther.
    const float struggle = Catcher.Swings == 0 ? 0 : K_MinFloat(leastTilt + tiltPerSwing * static_cast<float>(Catcher.Swings), mostTilt);
    // The half turn about the up axis makes him face against the hand's own direction.
    const Quat  upright  = Catcher.HandRotation * Quat::SetAxisAngle(HalfTurn, K_UpAxis);
    const Quat  tilted   = upright * Quat::SetAxisAngle(Catcher.SwungRight ? struggle : -struggle, K_ForwardAxis);
    // Before the first swing he takes the hand's rotation at once; afterwards he nears the tilt by
    // a share of the rest. At 0.02 seconds a frame that is 0.4, and from 0.05 on the cap of 1
    // keeps a slow frame from overshooting.
    TeleportOrientedAndHold(Catcher.Hand, struggle > 0 ? Quat::Slerp(GetRotation(), tilted, K_MinFloat(quickness * dt, 1)) : upright);
    // His place comes from the hand alone, so no speed or heading may be left over to carry him
    // off it.
    SetVelocity({});
    SetHeading({});
    CaughtFlag = true;
    UpdateGroundEffects(dt);
}

void CreatureStates_G::CountSwings(const CreatureInput& input)
{
    for (int key = 0; key < 2; ++key) {                            // quick hands press both between two pictures
        // SwungRight starts false, so the first swing is to the right, and after that only the
        // opposite side counts. Holding one side therefore gives a single swing.
        const float side     = Catcher.SwungRight ? -1.0f : 1.0f;  // that comes next
        const bool  isTapped = Creature->GetInputAction(Catcher.SwungRight ? InputAction::Left : InputAction::Right).Pressed;
        // A tap is enough by itself. Without one the stick has to be pushed to the due side, and
        // the second stick must not be pulled clearly against it.
        if (!isTapped && (side * input.Stick.x <= SwingStick || side * input.SecondStick.x <= -OtherStickSlack))
            return;
        Catcher.SwungRight = !Catcher.SwungRight;
        ++Catcher.Swings;
        PlaySound(Sound::StickSwing);
    }
}

void CreatureStates_G::EndureCatch(float dt, Death cause)
{
    const GameMgr_G& game       = *ScriptMgr().GameMgr;
    const auto       difficulty = static_cast<size_t>(game.GetDifficulty());
    AnimEnd += dt;
    // A difficulty outside the table is read as the first entry, the most lenient one.
    if (AnimEnd < GetParam(Tuning::CatchTime) * CatchTimeFactors[difficulty < DifficultyCount ? difficulty : 0])
        return;

    AnimEnd = 0;
    // Either bonus spares him the energy and the vibration, but the timer has started anew, and
    // the cause and the mishap are noted all the same.
    if (!game.Bonuses.AttackProtection && !game.Bonuses.EnergyProtection) {
        Creature->LoseEnergy(1, TextId::HurtByCatch);
        ScriptMgr().Vibrate(Creature, Vibration::Tap, VibrationManager_C::TopPriority);
    }
    // Has to be set before the change to DeathBlur, which picks its cut-scene by it.
    DeathCause = cause;
    CountMishap(LeniencyChannel::Creatures, CatchMishap);
    LeaveIf(IsDeadPlayer(), State::DeathBlur);
}

// ---- Let go by a dog -----------------------------------------------------------------------------------------------

void CreatureStates_G::StateReleasedByDog(float dt, const CreatureInput& input)
{
    if (StateLeaving)
        return TriggerIngameDialog(TalkEvent::AfterDog);
    PlayerMove_G* const player = AsPlayerMove();
    if (LeaveIf(!player, State::Wait))
        return;
    if (StateEntered) {
        ResetStateDefaults();
        StopBurning();
        AnimEnd     = PlayAnimOnce(Anim::ReleasedByDog);
        // Kept from the first frame, so he is driven the same way throughout, even if his heading
        // changes.
        Catcher.Way = GetForwardXZ();
    }

    const bool byKiller = IsCaughtByKiller(*player);
    // Distance over the animation's length: 1.5 units in half a second make a speed of 3. An
    // animation of no length gives zero instead of a division by it.
    FallWithVelocity(dt, Catcher.Way * ((byKiller ? GetAwayFromKiller : GetAwayLength) * K_InverseOrZero(AnimEnd)));
    UpdateGroundEffects(dt);
    player->HumanProtected    = true;
    // Renewed each frame, so the time starts to count only once he has left this state. It
    // replaces the full time from EndBeingCaught, and it protects him from a killer too.
    player->HumanImmunityTime = GetParam(Tuning::HumanImmunityTime) * ImmunityAfterDog;
    // A contact hurt goes before the end of the animation, but beside a killer it is ignored, so
    // that he gets the whole distance.
    if (!LeaveIf(!byKiller && IsHurtByContact(), State::Impact))
        LeaveIf(AnimEnd < StateTime, State::Run);
}
