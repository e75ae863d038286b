/*
 * Plays by looking at the game after one frame and setting the pad for the next. Waiting comes
 * down to Until and Wait, which call RunFrame; there BeforeFrame lets the pads pass on what is
 * held, and AfterFrame notes new states and lost life. Goals are located afresh while he moves, so
 * a node that moves is followed. A condition not met within its patience ends in GiveUp, which
 * throws with the notes gathered so far.
 */
#include "game/Pilot/Pilot.h"

#include "Creatures/Player_G.h"
#include "Flow/ScriptManager_G.h"
#include "Games/GameManager_K.h"
#include "Movement/CreaturesMove_G.h"
#include "Movement/MoveMaths.h"
#include "Movement/PlayerMove_G.h"
#include "Physics/V_RaftMove.h"
#include "Rendering/Renderer_K.h"
#include "Scene/Cameras/Camera_K.h"

#include <sstream>

namespace {

std::string Describe(const Goal& goal)
{
    std::ostringstream text;
    text << "(" << goal.Place.x << ", " << goal.Place.y << ", " << goal.Place.z << ")";
    return goal.Name.empty() ? text.str() : goal.Name;
}

Game_K* GetGame()
{
    return gData.GameMgr->GetGame(0);
}

Player_G* FindHero(int player)
{
    return GetGame() ? dynamic_cast<Player_G*>(GetGame()->GetCharacter(player)) : nullptr;
}

// A player whose viewport has no camera of its own looks through the first one.
const Camera_K* FindCamera(int player)
{
    const Camera_K* const own = gData.MainRdr->GetViewport(player).GetCamera();
    return own ? own : gData.MainRdr->GetViewport(0).GetCamera();
}

}  // namespace

Pilot::Pilot(Course& course, const Setup& setup) : Session(course, setup)
{
    Begin(setup.AwaitsHero);
}

Pilot::Pilot(const Setup& setup) : Session(setup)
{
    Begin(setup.AwaitsHero && !setup.Play.empty());
}

void Pilot::Begin(bool awaitsHero)
{
    GetPad().Plug();
    if (!awaitsHero)
        return;
    Until(
        "see the level", [&] { return HasHero() && GetGame()->IsOnScreen(); }, 30);
    Until("see the hero", [&] { return GetMover().GetStateTime() > 0.3f || ScriptMgr().Paused; });  // under a text box
    // What happened while the level started doesn't count for the test.
    Forget();
}

// ---- Looking ----

bool Pilot::HasHero() const
{
    return FindHero(Player) && FindHero(Player)->GetCreatureMover();
}

Player_G& Pilot::GetHero() const
{
    if (!HasHero())
        GiveUp("look at the hero");
    return *FindHero(Player);
}

CreaturesMove_G& Pilot::GetMover() const
{
    return *GetHero().GetCreatureMover();
}

Vec3f Pilot::GetPosition() const
{
    return GetHero().GetNode()->GetWorldPosition();
}

// Can be asked while no hero is there, as between levels; GetMover would end the test then.
State Pilot::GetState() const
{
    return HasHero() ? GetMover().GetState() : State::InvalidState;
}

bool Pilot::IsOnGround() const
{
    return GetMover().HasFlag(MoverFlag::Landed);
}

Vec3f Pilot::GetEye() const
{
    return FindCamera(Player) ? FindCamera(Player)->GetPosition() : Vec3f();
}

Node_K* Pilot::Find(const std::string& name) const
{
    return GetGame() && GetGame()->GetWorld() ? GetGame()->GetWorld()->FindNodeByName(K_NameCrc(name)).Get() : nullptr;
}

Vec3f Pilot::Locate(const Goal& goal) const
{
    if (goal.Name.empty())
        return goal.Place;
    Node_K* const node = Find(goal.Name);
    if (!node)
        GiveUp("find " + goal.Name);
    return node->GetWorldPosition();
}

float Pilot::GetDistanceTo(const Goal& goal) const
{
    return Flat(Locate(goal) - GetPosition()).GetNorm();
}

bool Pilot::WasIn(State state) const
{
    return std::ranges::find(States, state) != States.end();
}

// The present state stays as the first entry, so WasIn is true for it straight away.
void Pilot::Forget()
{
    States   = { GetState() };
    LifeLost = 0;
}

void Pilot::BeforeFrame()
{
    for (Pad& pad : Pads)
        pad.PassOn();
}

void Pilot::AfterFrame()
{
    // Only changes are noted, and only as they stand at the end of a frame: a state that comes and
    // goes within one frame isn't seen.
    if (HasHero() && (States.empty() || States.back() != GetState()))
        States.push_back(GetState());
    const int life = ScriptMgr().Life.Life;
    // Life that falls from 5 to 3 adds 2; life that rises adds 0, so a heal never makes up for a
    // loss. Life starts at 0, which keeps the first reading from counting as a loss.
    LifeLost += std::max(std::exchange(Life, life) - life, 0);
}

// ---- Hands ----

void Pilot::TakePad(int player)
{
    Player = player;
    GetPad().Plug();
}

void Pilot::Press(Key key, float seconds)
{
    Hold(key);
    Wait(seconds);
    Release(key);
    // One frame with the key up, or a second Press right after this one would look like a single
    // long one.
    RunFrame();
}

void Pilot::Steer(const Vec3f& direction)
{
    const auto* hero   = HasHero() ? dynamic_cast<const PlayerMove_G*>(&GetMover()) : nullptr;
    const bool  slides = hero && hero->IsGliding() && hero->Heading.GetNormXZ() > 1;  // there it counts from where he goes
    const auto* raft   = hero ? hero->GetRiddenRaft() : nullptr;
    // The stick is read relative to a direction that depends on how he moves: his own forward in a
    // fast glide, the raft's course if it has one, else the camera's view without its tilt. The
    // world's axis is left for when there is no camera.
    const Vec3f ahead  = slides                                 ? hero->GetForwardXZ()
                       : raft && !raft->GetCourse().IsEqual({}) ? raft->GetCourse()
                       : FindCamera(Player)                     ? Flat(FindCamera(Player)->GetDirection()).Normalize()
                                                                : K_ForwardAxis;
    // Splits the direction into its parts across and along that view. A direction of length 1
    // straight ahead becomes 0 and 1, the stick fully up.
    const Vec3f stick{ direction.DotProduct(ahead.Cross(K_UpAxis)), 0, direction.DotProduct(ahead) };
    // The same stick may still lead him where it led before the view turned: to go back he lets go of it first.
    const bool isLedAway = hero && hero->KeepsWay() && hero->RawStick.DotProduct(direction) < 0 && hero->Input.Stick.DotProduct(stick) > 0;
    isLedAway ? GetPad().SetStick(0, 0) : GetPad().SetStick(stick.x, stick.z);
}

void Pilot::SteerTo(const Goal& goal, float speed)
{
    const Vec3f way = Flat(Locate(goal) - GetPosition());
    // A way 2 long at speed 0.5 is scaled by 0.25 to length 0.5. The lower bound keeps the
    // division defined when he stands exactly on the goal.
    Steer(way * (speed / std::max(way.GetNorm(), 0.001f)));
}

// ---- Time ----

void Pilot::Wait(float seconds)
{
    // Half a step less keeps rounding from adding a frame: at 60 frames a second, 0.05 s ends
    // after the third frame, not the fourth.
    for (const float end = GetTime() + seconds - GetStep() / 2; GetTime() < end;)
        RunFrame();
}

void Pilot::Until(const std::string& what, const Condition& done, float patience, const std::function<void()>& doing)
{
    // The condition is asked before the clock, so one that already holds costs no frame, and one
    // that comes true in the last frame still counts. Patience is measured in the game's time, not
    // the wall's.
    for (const float end = GetTime() + patience; !done(); RunFrame()) {
        if (GetTime() > end)
            GiveUp(what);
        if (doing)
            doing();
    }
}

void Pilot::WaitFor(State state, float patience)
{
    Until(
        "come to " + std::string(GetStateInfo(state).Name), [&] { return GetState() == state; }, patience);
}

void Pilot::WaitForHero(float patience)
{
    constexpr float calm    = 0.3f;  // lines that belong together follow each other sooner
    float           since   = GetTime();
    // A single frame that isn't ready starts the count again, so the hero must be free for more
    // than 0.3 s without a break. If a second text box opens 0.2 s after the first has closed, the
    // wait goes on.
    const auto      isReady = [&] {
        if (!HasHero() || !GetGame()->IsOnScreen() || gData.Cons->IsHeld()
            || (GetState() != State::Wait && GetState() != State::StaticWait))
            since = GetTime();
        return GetTime() - since > calm;
    };
    Until("have the hero at hand", isReady, patience);
}

// ---- On foot ----

void Pilot::WalkTo(const Goal& goal, float within)
{
    constexpr float brakeFrom = 0.3f, slowest = 0.35f;
    // Patience is reckoned once, from the distance at the start: 4 away gives 18 s. On the way the
    // stick eases off, half at 0.15, but from about 0.1 inwards it stays at 0.35, so that he
    // doesn't stall short of the goal.
    Until(
        "walk to " + Describe(goal), [&] { return GetDistanceTo(goal) < within; }, 6 + 3 * GetDistanceTo(goal),
        [&] { SteerTo(goal, K_Clamp(GetDistanceTo(goal) / brakeFrom, slowest, 1)); });
    Steer({});
    // Letting go of the stick isn't enough: he may still take steps, and the next move should
    // begin from a stand.
    Until(
        "stop", [&] { return GetState() != State::Walk && GetState() != State::Run; }, 2);
}

// Returns with the stick still pushed, so the caller has to steer on or let go.
void Pilot::RunThrough(const Goal& goal, float within)
{
    Until(
        "run through " + Describe(goal), [&] { return GetDistanceTo(goal) < within; }, 6 + 3 * GetDistanceTo(goal), [&] { SteerTo(goal); });
}

void Pilot::JumpTo(const Goal& goal)
{
    FlyTo(goal, false);
}

void Pilot::DoubleJumpTo(const Goal& goal)
{
    FlyTo(goal, true);
}

void Pilot::FlyTo(const Goal& goal, bool jumpsAgain)
{
    constexpr float easeFrom = 0.12f, takeOff = 0.15f;
    // Full stick until 0.12 from the goal, then less in proportion, half at 0.06, so that he comes
    // down on it rather than beyond.
    const auto      steer = [&] { SteerTo(goal, std::min(GetDistanceTo(goal) / easeFrom, 1.0f)); };
    const auto      jump  = [&] {
        const float start = GetTime();
        // The button stays down for just over 0.15 s while he already steers.
        Hold(Key::Jump);
        Until(
                  "take off", [&] { return GetTime() - start > takeOff; }, 1, steer);
        Release(Key::Jump);
    };
    jump();
    if (jumpsAgain) {
        // Compares the last frame's height with this one's and ends when he no longer rises: after
        // 1.0 and 1.2, another 1.2 is the top. The very low start makes the first comparison fail.
        Until(
            "reach the top", [&, height = -1e9f]() mutable { return std::exchange(height, GetPosition().y) >= GetPosition().y; }, 2, steer);
        jump();
    }
    // A state in the air that is neither a jump nor a fall ends the flight too, so arriving
    // needn't mean standing on the ground.
    const auto flies = [&] { return !IsOnGround() && (GetMover().IsJumping() || GetState() == State::Fall); };
    Until("land at " + Describe(goal), std::not_fn(flies), 5, steer);
    Steer({});
}

void Pilot::Fumble(float seconds, std::mt19937& dice, const std::function<void()>& check, bool mayPause)
{
    // From -1 to 1 in steps of a thousandth. Its size is even over 0 to 1, so once(0.7) holds in
    // about 2.4 of 100 frames at 60 a second, which is once in 0.7 s on average at other rates
    // too.
    const auto roll = [&] { return static_cast<float>(dice() % 2001) / 1000 - 1; };
    const auto once = [&](float every) { return std::abs(roll()) < GetStep() / every; };
    // The random presses may end the program, and running a frame after that would throw.
    for (const float end = GetTime() + seconds; GetTime() < end && !HasEnded(); RunFrame()) {
        if (once(0.7f)) {
            // Rolled in a line of its own because C++ leaves open which argument is worked out
            // first; the same seed must give the same moves. Up to 1.4 is asked for, so that the
            // pad's end is reached often.
            const float x = 1.4f * roll();
            GetPad().SetStick(x, 1.4f * roll());
        }
        if (once(2)) {
            // About half the time the camera stick goes back to the middle, since y is scaled by x
            // and is 0 with it.
            const float x = roll() < 0 ? 0 : roll();
            GetPad().SetCameraStick(x, x * roll());
        }
        // When a key's turn comes it goes down with a chance of about 35 in 100, else up, so keys
        // are held for uneven times.
        for (const Key key :
             { Key::A, Key::B, Key::X, Key::Y, Key::RB, Key::LB, Key::RightStick, Key::Up, Key::Down, Key::Left, Key::Right })
            if (once(key == Key::A ? 0.2f : 0.6f))
                GetPad().Hold(key, roll() > 0.3f);
        // Set anew in each frame, so a pause press usually lasts one frame. Without mayPause no
        // dice are rolled here, and the same seed then gives another sequence.
        GetPad().Hold(Key::Pause, mayPause && once(15));
        if (check)
            check();
    }
    GetPad().Rest();
}

void Pilot::GiveUp(const std::string& what) const
{
    constexpr size_t   shown = 8;
    std::ostringstream text;
    text << "after " << GetTime() << " s the pilot could not " << what << ". ";
    // Asking for the position without a hero would call GiveUp again, without end.
    if (HasHero())
        text << "The hero is at " << Describe(GetPosition()) << "; last states:";
    // The smaller of the two sizes is taken off, so a short list starts at 0 instead of wrapping
    // below it.
    for (size_t i = States.size() - std::min(States.size(), shown); i < States.size(); ++i)
        text << " " << GetStateInfo(States[i]).Name;
    if (gData.Cons->IsHeld())
        text << ". The console is held";
    const std::vector<std::string> errors = GetErrors();
    for (size_t i = errors.size() - std::min(errors.size(), shown); i < errors.size(); ++i)
        text << "\n  " << errors[i];
    throw std::runtime_error(text.str());
}

void PrintTo(State state, std::ostream* stream)
{
    *stream << GetStateInfo(state).Name;
}
