/*
 * Lets the pilot hunt for stars by what the game's guidance tells him. In Hunt, both hunters take
 * their turn at each step: Step rests, loads a spring or runs for the next bend, and Run compares
 * the new position with the last one to see whether something stops him. Place and Jumps therefore
 * carry over from step to step. FindByLookingAhead tries another way for the first player: he only
 * pushes forward, and turns by asking the camera where to look.
 */
#include "game/Playthrough/Hunter.h"

#include "Creatures/Player_G.h"
#include "Flow/ScriptManager_G.h"
#include "Guidance/SmellWays.h"
#include "Guidance/Smell_G.h"
#include "Interface/ActionHelper_G.h"
#include "Movement/CreaturesMove_G.h"
#include "Movement/MoveMaths.h"
#include "Movement/PlayerMove_G.h"
#include "Objects/IT_COLLECT_G.h"
#include "Scene/Node_K.h"
#include "Vocabulary/Reachable.h"
#include "game/Camera/Watching.h"
#include "game/Pilot/Menus.h"

void Hunter::Step(Pilot& pilot)
{
    // Must come first: the position, state and pad asked for below are those of the player whose
    // pad is taken.
    pilot.TakePad(Player);
    const std::optional<Vec3f> find = Smell_G::FindTarget(Player), bend = ScriptMgr().Smells->FindNextBend(Player);
    // On a bumper he heads for the find itself, not for the next bend.
    if (!find || !bend)
        pilot.GetPad().Rest();
    else if (pilot.GetState() == State::BumpersLink)
        LoadSpring(pilot);
    else
        Run(pilot, pilot.GetMover().IsOnBumper() ? *find : *bend);
    // Set last, since Run needs the place of the step before.
    Place = pilot.GetPosition();
}

void Hunter::LoadSpring(Pilot& pilot)
{
    constexpr float fullyLoaded = 0.75f;  // seconds

    pilot.GetPad().Rest();
    // Held for the first 0.75 seconds in this state, then let go.
    pilot.GetPad().Hold(Key::Context, pilot.GetMover().GetStateTime() < fullyLoaded);
}

/// Whatever stops him is there to be jumped on, and a catapult is got at from above.
void Hunter::Run(Pilot& pilot, const Vec3f& to)
{
    constexpr float slow = 0.3f, highestJump = 0.8f, easeFrom = 0.3f;

    const Vec3f             way      = pilot.GetPosition() - Place;
    // How much nearer he came since the last step, seen from above; negative if he was driven
    // back.
    const float             gain     = (to - Place).GetNormXZ() - (to - pilot.GetPosition()).GetNormXZ();
    const ActionHint* const hint     = ScriptMgr().ActionHints->GetShownHint(Player);
    const bool              isSpring = hint && hint->Gives == Reachable::Bumper && ScriptMgr().Smells->GetRise(Player) > highestJump;

    // Within 0.3 of a spring the stick eases off, to a half at 0.15, so that he doesn't overshoot
    // it.
    pilot.SteerTo(to, isSpring ? std::min(pilot.GetDistanceTo(to) / easeFrom, 1.0f) : 1);
    pilot.GetPad().Hold(Key::Context, isSpring && !pilot.IsOnGround());
    // A jump takes a fresh press. At the top of it he jumps again.
    const bool isBlocked = isSpring || gain < slow * pilot.GetStep();
    // On the ground the key goes down for one step when he is blocked, and up in the next. In the
    // air it stays down while he rises; the first step of falling lets go, and the one after
    // presses afresh for the second jump. Blocked means gaining less than 0.3 a second, which is
    // 0.005 in a step of a sixtieth.
    Jumps                = pilot.GetMover().IsJumping() ? way.y >= 0 || !Jumps : isBlocked && !Jumps;
    pilot.GetPad().Hold(Key::Jump, Jumps);
}

void Hunt(Pilot& pilot)
{
    constexpr float patience = 240;

    std::array hunters{ Hunter(0), Hunter(1) };
    pilot.Until("win the hunt", GetDialog, patience, [&] {
        for (Hunter& hunter : hunters)
            hunter.Step(pilot);
    });
    // Player 0 comes last, so that his pad is the one in hand afterwards.
    for (const int player : { 1, 0 }) {
        pilot.TakePad(player);
        pilot.GetPad().Rest();
    }
}

void FindByLookingAhead(Pilot& pilot, const Vec3f& from, const Vec3f& find)
{
    constexpr float usually = 1.3f, soon = 0.6f, press = 0.07f;  // seconds between two questions, and for each
    constexpr float astray = 0.5f, roughly = 0.8f;               // radians
    constexpr float up = 0.2f, near = 0.6f, slow = 0.25f, there = 0.3f;
    constexpr float fair = 3, perUnit = 1.4f;  // seconds

    // The star that the guidance leads to at present is the one to be moved; the others are
    // collected, so that it stays the nearest.
    IT_COLLECT_G* item = nullptr;
    for (IT_COLLECT_G* const each : IT_COLLECT_G::GetAll())
        if (!each->IsCollected() && Vec3f::Distance(each->GetNode()->GetWorldPosition(), *Smell_G::FindTarget(0)) < there)
            item = each;
    ASSERT_TRUE(item);
    for (IT_COLLECT_G* const other : IT_COLLECT_G::GetAll())
        if (other != item && !other->IsCollected())
            other->Collect(nullptr, true);  // it may lie nearer
    item->SetHomePosition(find);
    item->SetEnabled(false);  // so that it stays the one that he hunts for
    pilot.TakePad(0);
    pilot.GetMover().ForceState(State::Wait);
    pilot.GetMover().TeleportOriented(from, TurnAbout(K_UpAxis, from.x));
    pilot.GetMover().AsPlayerMove()->EnemyGraceTime = HUGE_VALF;
    pilot.GetHero().ResetCamera();
    pilot.Wait(0.6f);

    // Measured along the ways from where he stands after the wait, not as the crow flies: a way of
    // 10 gives him 17 seconds.
    const float patience = fair + perUnit * SmellWays(*pilot.GetHero().GetNode()->GetWorld(), pilot.GetPosition()).Measure(find);
    // Set back far enough for the first question and the first jump to come at once.
    float       asked = -usually, jumped = -usually, stopped = pilot.GetTime();
    Vec3f       last = pilot.GetPosition();
    pilot.Until(
        "come to what he looks at", [&] { return pilot.GetDistanceTo(find) < there && find.y - pilot.GetPosition().y < there; }, patience,
        [&] {
            const float now    = pilot.GetTime();
            const Vec3f way    = ScriptMgr().Smells->FindNextBend(0).value_or(find) - pilot.GetPosition();
            const float off    = std::abs(YawBetween(Flat(LensOf(pilot).GetDirection()), Flat(way)));
            const float speed  = (pilot.GetPosition() - std::exchange(last, pilot.GetPosition())).GetNormXZ() / pilot.GetStep();
            const bool  stands = speed < slow && now - asked > soon / 2;
            // Follows the clock while he moves and stays put while he stands, so that now -
            // stopped is how long he has been stuck.
            stopped            = stands ? stopped : now;
            // He asks again after 0.6 seconds if the view is more than half a radian off the way,
            // otherwise after 1.3.
            if (now - asked > (off > astray ? soon : usually))
                asked = now;
            const bool isUp = way.y > up && way.GetNormXZ() < near && off < roughly;
            // He jumps for a bend that is above, close and roughly ahead, after 0.2 seconds of
            // standing, or when the state waits for a jump. The 0.3 seconds between jumps outlast
            // the 0.14 that the key is held, so each one is a fresh press.
            if (now - jumped > soon / 2 && (isUp || now - stopped > soon / 3 || pilot.GetState() == State::WaitPointJump))
                jumped = now;
            pilot.GetPad().Hold(Key::RightStick, now - asked < press);
            pilot.GetPad().Hold(Key::Jump, now - jumped < 2 * press);
            // The stick never turns aside; what steers him is the view that the questions turn.
            pilot.GetPad().SetStick(0, 1);
        });
    pilot.GetPad().Rest();
    // Only now, with the way behind him, can the star be taken again.
    item->SetEnabled(true);
}
