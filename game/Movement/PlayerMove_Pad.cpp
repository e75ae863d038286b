// The pad: what its sticks and buttons ask of the character, and of the menus.

#include "Movement/PlayerMove_G.h"

#include "Base/EnumTable.h"
#include "Camera/CameraMove_G.h"
#include "Creatures/Player_G.h"
#include "Flow/PaddleChecker_G.h"
#include "Flow/ScriptManager_G.h"
#include "Interface/GlobalInGameDatas_G.h"
#include "Kernel/Console_K.h"
#include "Missions/MissionManager_G.h"
#include "Movement/MoveMaths.h"
#include "Movement/OrderQueue.h"
#include "Physics/V_RaftMove.h"
#include "Rendering/Renderer_K.h"
#include "Scene/Node_K.h"
#include "Services/InputPlatForm_K.h"
#include "Volumes/ZoneVolumeAgent_G.h"

namespace {

constexpr EnumTable<Button, InputAction> ButtonActions{
    { Button::Fight, InputAction::Fight },
    { Button::Jump, InputAction::Jump },
    { Button::Context, InputAction::Context },
    { Button::Dash, InputAction::Dash },
    { Button::Hud, InputAction::Hud },
    { Button::Search, InputAction::Search },
    { Button::MiniGame0, InputAction::MiniGame0 },
    { Button::MiniGame1, InputAction::MiniGame1 },
    { Button::MiniGame2, InputAction::MiniGame2 },
    { Button::MiniGame3, InputAction::MiniGame3 },
    { Button::MiniGame4, InputAction::MiniGame4 },
    { Button::MiniGame5, InputAction::MiniGame5 },
    { Button::MiniGame6, InputAction::MiniGame6 },
    { Button::MiniGame7, InputAction::MiniGame7 },
};

/// A key ahead and one aside ask for more than a stick can. On a raft that is a turn, nearly as hard as with the one alone.
Vec3f ReadStick(const Creatures_G& creature, InputAction left, InputAction right, InputAction down, InputAction up, bool onRaft = false)
{
    constexpr float bothKeys = 1.9f;

    const auto value = [&](InputAction action) { return creature.GetInputAction(action).Value; };
    Vec3f      stick{ value(right) - value(left), 0, value(up) - value(down) };
    if (onRaft && std::abs(stick.x) + std::abs(stick.z) > bothKeys)
        stick.z /= 3;
    stick.ClampNormMax(1);
    return stick;
}

/// Level; nothing when the viewport has no camera, or it looks straight up or down.
Vec3f GetViewAhead(int viewport)
{
    const Node_K* const camera = viewport < Renderer_K::ViewportCount ? gData.MainRdr->GetViewport(viewport).Camera.Get() : nullptr;
    Vec3f               ahead  = camera ? camera->GetWorldMatrix().TransformVector(K_ForwardAxis) : K_ZeroVector;
    return ahead.SafeNormalizeXZ() ? ahead : K_ZeroVector;
}

Vec3f TurnTo(const Vec3f& ahead, const Vec3f& stick)
{
    return ahead * stick.z + ahead.Cross(K_UpAxis) * stick.x;
}

/// Down a slide or a river his stick counts from there, for the view looks into the next bend already. Null elsewhere.
Vec3f GetOwnWay(const CreaturesMove_G& mover)
{
    constexpr float heldUp = 1;  // units a second: he may face anywhere

    if (const V_RaftMove* const raft = mover.GetRiddenRaft())
        return raft->GetCourse();
    return mover.IsGliding() && mover.Heading.GetNormXZ() > heldUp ? mover.GetForwardXZ() : Vec3f{};
}

}  // namespace

void PlayerMove_G::ComputeWantedMove(float dt, CreatureInput& input)
{
    if (Orders->RunOrders(dt, input))
        return;
    input = ReadPad();
    if (const std::optional<Vec3f> way = FindWayPast(input.Move, dt))
        input.Move = *way * input.Move.GetNorm();
    StopAtHarm(input);
    if (!Detour.Corners.empty() && !GetCarried())
        input[Button::Dash] = {};  // a dash turns too slowly for them
    // On a rope he balances with the stick, but for one that he holds since before the view came round.
    if ((IsOnBeam() || (IsHangingOnRope() && StickView.Turn != 0)) && !input[Button::Jump].Down)
        input.Move = LeadAlongRope(input.Move);
    ReadSign(dt);
    if (GetState() != State::Jump && GetState() != State::DoubleJump && GetState() != State::PoleJump)
        JumpAtSign.reset();
    if (JumpAtSign || ComesDownOnCatapult())
        input[Button::Context].Down = input[Button::Context].Blocked = true;  // his hands are open, but strike nobody
    CreatureAction& action = input[Button::Context];
    action.Blocked |= action.Down && !Input[Button::Context].Down && !action.Blocked && GivePressToLabel();
}

CreatureInput PlayerMove_G::ReadPad()
{
    constexpr float lingers = 0.5f;

    const bool awaitsSignal = ScriptMgr().Hud->Signal.IsHoldingGame();  // of a start: he can only pause
    if (!ResolveOwner() || !IsPlayer() || (ScriptMgr().IsGameplayBlocked() && !awaitsSignal) || HasStateFlags(StateFlag::NoControl)) {
        EscapeWasUp = false;  // it may have skipped a film
        if (ScriptMgr().IsCutSceneRunning)
            FilmLingers = lingers;
        StickView = {};
        AskedMenu = {};
        return {};
    }
    PadInput.Move = PadInput.Stick = {};

    const auto& player = static_cast<const Player_G&>(*Creature);
    const int   pad    = player.GetPadIndex();
    if (pad < 0 || player.GetViewportIndex() < 0)
        return PadInput;
    if (pad >= gData.InputMgr->GetDeviceCount())
        return {};

    ReadSticks(player.GetViewportIndex());
    ReadButtons();
    // The key that opens the pause also closes it, and is still down then.
    const bool escapeIsDown = gData.InputMgr->GetDevice(pad).IsDown(MenuKey::Escape);
    FilmLingers -= gData.FrameStep;
    EscapeWasUp = !escapeIsDown || (EscapeWasUp && Creature->InputLock == 0 && FilmLingers <= 0);
    if (Creature->InputLock == 0 && !ScriptMgr().Paused && !MissionManager_G::Get().FreezesPlayerInput())
        OpenAskedMenu(escapeIsDown && EscapeWasUp);
    else
        AskedMenu = {};
    if (!awaitsSignal && !MissionManager_G::Get().AwaitsSignal())
        return PadInput;
    StickView = {};  // what he holds already counts as the picture stands when he may run
    return {};
}

void PlayerMove_G::ReadSticks(int viewport)
{
    using enum InputAction;
    PadInput.Stick = ReadStick(*Creature, Left, Right, Down, Up, IsOnRaft());
    if (const Vec3f way = GetOwnWay(*this); !way.IsEqual({}))
        PadInput.Move = TurnTo(way, PadInput.Stick);
    else
        PadInput.Move = TurnIntoWorld(LeadOn(PadInput.Stick), GetViewAhead(viewport));
    PadInput.SecondStick = ReadStick(*Creature, CameraLeft, CameraRight, CameraDown, CameraUp);
}

/// Once the view has come round behind who runs back, that key leads ahead until he lets it go: a second one leads to the side that he
/// sees.
Vec3f PlayerMove_G::LeadOn(const Vec3f& stick)
{
    constexpr float round = 2;  // radians

    if (stick.z >= 0) {
        if (std::exchange(StickView.LeadsOn, false))
            StickView.Held = {};
        return stick;
    }
    const Vec3f ahead{ stick.x, 0, -stick.z };
    if (!StickView.LeadsOn && std::abs(StickView.Turn) > round) {
        StickView.LeadsOn = true;
        StickView.Turn    = std::remainder(StickView.Turn - GetTurnOfStick(stick) - YawBetween(ahead, stick), 2 * K_Pi);
        StickView.Held    = ahead;
    }
    return StickView.LeadsOn ? ahead : stick;
}

/// Radians to the left, by which he has moved it with the view since that turned away from under it.
float PlayerMove_G::GetTurnOfStick(const Vec3f& stick) const
{
    return K_Clamp(YawBetween(stick, StickView.Held), K_MinFloat(StickView.Turn, 0), K_MaxFloat(StickView.Turn, 0));
}

/// Forward on the stick is where the camera looks. But who holds it still keeps his way while the view turns by itself: when it cuts,
/// swings with him on a pole or a rope, comes round behind whom it saw from the side or aslant, or turns while he jumps; and with the key
/// ahead alone he runs straight on past whatever pushes the view a little aside, and leaps on past it. Who moves the stick meanwhile, as
/// the view would want it, keeps his way, too. Who sets off ahead while the view still turns means where it turns to. And who turns the
/// view himself takes his way along: ahead soon is ahead again; but on a raft he only looks round. Whom it turns to his next find, in
/// a match, is led there likewise, but not in the air. Where keys to the side have led him against something, they lead aside anew.
Vec3f PlayerMove_G::TurnIntoWorld(const Vec3f& stick, const Vec3f& ahead)
{
    constexpr float cut     = 0.7f;                    // cosine
    constexpr float sameWay = 0.45f, sameBack = 0.9f;  // radians; the second for who runs back, and takes a second key
    constexpr float alone  = 0.1f;                     // likewise, off the way ahead
    constexpr float astray = 0.4f;                     // likewise: a view that turns farther takes him along
    constexpr float fading = 1.3f, toFind = 1.15f;     // as DampFloat counts
    constexpr float there  = 0.03f;                    // radians
    constexpr float stuck  = 0.5f;                     // seconds
    constexpr float aslant = 0.8f, toTheSide = 0.5f;   // cosines, of two keys and of one
    constexpr float turning = 0.5f;                    // radians a second, of a view that hasn't come to rest

    if (StickView.Settles > 0) {  // ahead is where he looks there
        --StickView.Settles;
        return TurnTo(ahead, stick);
    }
    const Vec3f last   = std::exchange(StickView.Ahead, ahead);
    const float back   = YawBetween(ahead, last);
    float&      turn   = StickView.Turn;
    const bool  isBack = stick.z < 0 && StickView.Held.z < 0;
    const bool  isSame =
        K_AngleBetween(stick, StickView.Held) < (isBack ? sameBack : sameWay) && stick.IsNotEqual({}) && StickView.Held.IsNotEqual({});
    const bool  looksAnew  = GetState() == State::SmelloSearch || GetState() == State::DashBump;  // for the way, or startled
    const bool  isHeld     = isSame && !looksAnew;
    const bool  isCut      = !last.IsEqual({}) && last.DotProduct(ahead) < cut;
    const bool  isLed      = InBehindCameraVolume || MissionManager_G::Get().IsMissionTypeRunning(MissionType::Chase);  // by the view
    const bool  isAside    = stick.z < (isLed ? toTheSide : aslant) * stick.GetNorm();
    const bool  isStraight = !IsGliding() && (IsJumping() || isAside);
    const auto* camera     = static_cast<const Player_G&>(*Creature).GetCamera();
    const bool  isByHand   = camera && camera->IsTurnedByHand();
    const bool  isSwung    = IsOnPole() || IsTurningOnRope() || (turn != 0 && IsHangingOnRope()) || (isByHand && IsOnRaft());
    const float offAhead   = K_AngleBetween(stick, K_ForwardAxis);
    const float coming     = GetTurnToComingView(ahead, !isByHand && std::abs(back) > turning * gData.FrameStep);
    const bool  isLeap     = offAhead < sameWay && !IsGliding() && IsJumping();
    const bool  isAhead    = offAhead < alone && IsInStates(State::Wait, State::CarryHide) && !isLed && coming == 0;
    const bool  isStuck    = Detour.HeldTime > stuck && isAside && stick.z > -toTheSide * stick.GetNorm();
    const std::optional<Vec3f> find = camera && !isByHand ? camera->GetViewOfFind() : std::nullopt;
    StickView.IsLedToFind = isHeld && offAhead < sameWay && !isSwung && (find || (StickView.IsLedToFind && std::abs(turn) > there));
    if (!isHeld || isStuck)
        turn = stick.z > 0 && offAhead < sameWay ? coming : 0;
    else if (StickView.IsLedToFind) {
        const float goal = find ? YawBetween(ahead, *find) : 0, off = std::remainder(turn + back - goal, 2 * K_Pi);
        turn = goal + (IsJumping() ? off : DampFloat(off, 0, toFind, gData.FrameStep));
    } else if (isByHand && !isStraight && !isSwung)
        turn = DampFloat(turn, 0, fading, gData.FrameStep);
    else if (isSwung || (!isByHand && (isCut || (isStraight && !isLeap))))
        turn += back;
    else if ((isAhead || isLeap) && !isByHand)
        turn = K_Clamp(turn + back, K_MinFloat(turn, -astray), K_MaxFloat(turn, astray));
    else if (!isStraight && turn != 0 && coming != 0 && offAhead < sameWay)
        turn = coming;  // however the view comes there: the long way round, too
    else if (isLed && !isStraight && offAhead < sameWay)
        turn = DampFloat(turn, 0, fading, gData.FrameStep);  // what a leap in a bend has left of it would carry him out of that
    else if (!isStraight && turn * back < 0)
        turn = std::abs(turn) > std::abs(back) ? turn + back : 0;
    if (turn == 0 || !isHeld)
        StickView.Held = stick;

    const auto getWay = [&] { return TurnTo(Quat::SetAxisAngle(turn - GetTurnOfStick(stick), K_UpAxis).RotateVec3(ahead), stick); };
    if (isHeld && !isByHand && (isBack || StickView.LeadsOn) && std::abs(stick.z) > aslant * stick.GetNorm())
        turn += BehindCameraAgent_G::MeasureBend(Creature, GetPosition(), getWay());
    return getWay();
}

/// Radians to the left, from the view to the one that it is turning to: behind him, or along a trail that he has just smelled. Whoever
/// looks round first, until it has come to rest, means what he sees.
float PlayerMove_G::GetTurnToComingView(const Vec3f& ahead, bool stillTurns) const
{
    constexpr float atOnce = 0.4f;  // seconds

    const auto&                player  = static_cast<const Player_G&>(*Creature);
    const std::optional<Vec3f> behind  = player.GetCamera() ? player.GetCamera()->GetComingView() : std::nullopt;
    const bool                 follows = stillTurns || GetTimeSinceState(State::SmelloSearch) < atOnce;
    const std::optional<Vec3f> way     = behind ? behind : follows ? player.GetSmellDirection() : std::nullopt;
    return way ? YawBetween(ahead, FlatDirection(*way)) : 0;
}

void PlayerMove_G::ReadButtons()
{
    const bool isLocked = Creature->InputLock > 0;
    if (isLocked)
        --Creature->InputLock;
    for (const auto& [button, action] : ButtonActions) {
        const InputState& state  = Creature->GetInputAction(action);
        PadInput[button].Down    = state.Down;
        PadInput[button].Blocked = isLocked && !state.Pressed;  // what goes down now is meant for him
    }
}

void PlayerMove_G::OpenAskedMenu(bool escapes)
{
    constexpr float patience = 1;  // seconds

    if (escapes)
        Creature->OpenGameMenu(MenuMode::Pause);

    const bool isStory = MissionManager_G::Get().IsToldAsStory(), isMatch = !isStory && ScriptMgr().GetNbPlayers() > 1;
    if (Creature->GetInputAction(InputAction::PauseMode).Pressed)
        AskedMenu = { MenuMode::Pause, patience };
    else if ((isStory || isMatch) && Creature->GetInputAction(InputAction::Infos).Pressed)
        AskedMenu = { isMatch || ScriptMgr().GetGameProgress() < 1 ? MenuMode::Infos : MenuMode::Pause, patience };
    if (AskedMenu.TimeLeft > 0 && gData.Cons->GetPendingCommandCount() == 0)
        Creature->OpenGameMenu(std::exchange(AskedMenu, {}).Mode);
    AskedMenu.TimeLeft -= gData.FrameStep;

    if (ScriptMgr().PadChecker && ScriptMgr().PadChecker->AnyPadDisconnected())
        Creature->OpenGameMenu(MenuMode::Pause);
}
