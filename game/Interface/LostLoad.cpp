/*
 * Tells the player what has become of a load he lost, by a sound and a text. Most calls go through
 * Tell, which replaces the earlier message; ForgetLostLoad ends them all.
 */
#include "Interface/LostLoad.h"

#include "Flow/ScriptManager_G.h"
#include "Interface/GlobalInGameDatas_G.h"
#include "Objects/IT_Carrying.h"
#include "Progress/MultiGameToBePlayed.h"
#include "Vocabulary/HudSounds.h"

namespace {

constexpr int HasFallen = 1255, IsStolen = 1256, IsReturned = 1257, IsWonBack = 1258, IsInBurrow = 1259, IsWantedAgain = 1260;
constexpr int GivesUp = 1261, GivesItUp = 1262;

void Tell(int textId)
{
    // In a match nothing is said, and texts already up are left alone.
    if (MultiGameToBePlayed::GetMatch())
        return;
    // Has to precede the new text: afterwards it would end that one too.
    ForgetLostLoad();
    ScriptMgr().PlayHudSound(HudSound::Refuse);
    ScriptMgr().Hud->ShowInGameText(textId, 0);
}

}  // namespace

void TellOfFallenLoad(const IT_Carrying& load)
{
    if (!load.IsDisposed() && !load.GetUses().Has({ CarryKind::Fly, CarryKind::Chili }))
        Tell(HasFallen);
}

void TellOfStolenLoad()
{
    Tell(IsStolen);
}

void TellOfWonLoad()
{
    Tell(IsWonBack);
}

void TellOfBeatenThief(bool hasIt)
{
    Tell(hasIt ? GivesUp : GivesItUp);
}

void TellOfBurrow()
{
    Tell(IsInBurrow);
}

void TellOfWantedLoad()
{
    constexpr float told = 3;  // seconds

    // Goes round Tell: a notice for three seconds, without the sound and without ending the other
    // texts.
    if (!MultiGameToBePlayed::GetMatch())
        ScriptMgr().Hud->ShowNotice(IsWantedAgain, told);
}

bool IsThiefAnnounced()
{
    return ScriptMgr().Hud->IsStillTold(IsWantedAgain);
}

void TellOfReturnedLoad()
{
    Tell(IsReturned);
}

void ForgetLostLoad()
{
    for (const int text : { HasFallen, IsStolen, IsReturned, IsWonBack, IsInBurrow, IsWantedAgain, GivesUp, GivesItUp })
        ScriptMgr().Hud->EndInGameText(text, 0);
}
