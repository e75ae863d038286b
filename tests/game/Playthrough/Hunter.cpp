#include "game/Playthrough/Hunter.h"

#include "Flow/ScriptManager_G.h"
#include "Guidance/Smell_G.h"
#include "Interface/ActionHelper_G.h"
#include "Movement/CreaturesMove_G.h"
#include "Vocabulary/Reachable.h"
#include "game/Pilot/Menus.h"

void Hunter::Step(Pilot& pilot)
{
    pilot.TakePad(Player);
    const std::optional<Vec3f> find = Smell_G::FindTarget(Player), bend = ScriptMgr().Smells->FindNextBend(Player);
    if (!find || !bend)
        pilot.GetPad().Rest();
    else if (pilot.GetState() == State::BumpersLink)
        LoadSpring(pilot);
    else
        Run(pilot, pilot.GetMover().IsOnBumper() ? *find : *bend);
    Place = pilot.GetPosition();
}

void Hunter::LoadSpring(Pilot& pilot)
{
    constexpr float fullyLoaded = 0.75f;  // seconds

    pilot.GetPad().Rest();
    pilot.GetPad().Hold(Key::Context, pilot.GetMover().GetStateTime() < fullyLoaded);
}

/// Whatever stops him is there to be jumped on, and a catapult is got at from above.
void Hunter::Run(Pilot& pilot, const Vec3f& to)
{
    constexpr float slow = 0.3f, highestJump = 0.8f, easeFrom = 0.3f;

    const Vec3f             way      = pilot.GetPosition() - Place;
    const float             gain     = (to - Place).GetNormXZ() - (to - pilot.GetPosition()).GetNormXZ();
    const ActionHint* const hint     = ScriptMgr().ActionHints->GetShownHint(Player);
    const bool              isSpring = hint && hint->Gives == Reachable::Bumper && ScriptMgr().Smells->GetRise(Player) > highestJump;

    pilot.SteerTo(to, isSpring ? std::min(pilot.GetDistanceTo(to) / easeFrom, 1.0f) : 1);
    pilot.GetPad().Hold(Key::Context, isSpring && !pilot.IsOnGround());
    // A jump takes a fresh press. At the top of it he jumps again.
    const bool isBlocked = isSpring || gain < slow * pilot.GetStep();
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
    for (const int player : { 1, 0 }) {
        pilot.TakePad(player);
        pilot.GetPad().Rest();
    }
}
