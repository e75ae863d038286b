/*
 * Brings about interruptions in the middle of play: pausing, dying, and leaving for the title.
 * Those that must succeed repeat their attempt until the game's state shows it, since a single
 * press or blow may go unheard.
 */
#include "game/Pilot/Mishaps.h"

#include "Flow/ScriptManager_G.h"
#include "Interface/Fade.h"
#include "Interface/Words.h"
#include "Kernel/Console_K.h"
#include "Movement/CreaturesMove_G.h"
#include "Progress/LevelData_G.h"

namespace {

/// Of the dialog that is open: on, and not into a list of slots.
Key GetWayOut()
{
    // A dialog has to be open, as it isn't checked here.
    return GetDialog()->GetButtons().size() > 1 ? Key::B : Key::A;
}

}  // namespace

void Pause(Pilot& pilot)
{
    pilot.Press(Key::Pause);
    pilot.Wait(0.5f);
}

void InsistOnPause(Pilot& pilot)
{
    const auto isPaused = [] { return GetDialog() && GetDialog()->GetTitle() == GetWords(TextId::Pause); };
    pilot.Until("pause", isPaused, 15, [&] { pilot.Press(GetDialog() ? GetWayOut() : Key::Pause); });
}

void DealDeadlyBlow(Pilot& pilot)
{
    constexpr int allHisLife = 1000;

    if (!pilot.HasHero())
        return;
    // The damage is written straight into the mover, and the flag reports the hit.
    pilot.GetMover().HitDamage = allHisLife;
    pilot.GetMover().MoveFlags.Set(MoveFlag::VolumeHit);
}

void StrikeDead(Pilot& pilot)
{
    // Remembered, because the moment of death may be over by the next look; a changed number of
    // tries proves it as well.
    const int tries = ScriptMgr().Life.Tries;
    pilot.Until(
        "die", [&] { return ScriptMgr().Life.IsDead() || ScriptMgr().Life.Tries != tries; }, 15,
        [&] {
            DealDeadlyBlow(pilot);
            if (GetDialog())
                pilot.Press(GetWayOut());
        });
}

void QuitAndComeBack(Pilot& pilot)
{
    InsistOnPause(pilot);
    AnswerDialog(pilot, TextId::Pause, TextId::QuitToMenu);
    LoseUnsaved(pilot);
    // The command waits until the fade is over and the console is no longer held.
    pilot.Until("see the title",
                [] { return ScriptMgr().CurrentLevel->IsFrontEnd() && GetDialog() && !Fade::IsRunning() && !gData.Cons->IsHeld(); });
    pilot.Command("PlayLevel COURSE P_PAKO");
}
