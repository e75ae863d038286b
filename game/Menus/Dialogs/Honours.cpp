#include "Menus/Dialogs/Honours.h"

#include "Creatures/Player_G.h"
#include "Flow/ScriptManager_G.h"
#include "Interface/Fade.h"
#include "Menus/MenuManager_G.h"
#include "Missions/MissionManager_G.h"
#include "Movement/CreaturesMove_G.h"

namespace {

CreaturesMove_G* GetHero(int player)
{
    const Player_G* const hero = ScriptMgr().GetPlayer(player);
    return hero ? hero->GetCreatureMover() : nullptr;
}

void PlaceAsSeen(CreaturesMove_G& hero, const Vec3f& position, const Vec3f& forward)
{
    hero.TeleportOriented(position, Quat::SetAxisAngle(std::atan2(forward.x, forward.z), K_UpAxis));
}

/// The second to the first one's right, or the panel would hide him. Who doesn't cheer looks back at the camera, too.
void BringTogether(bool hasFirstWon)
{
    constexpr float aside = 0.4f;

    CreaturesMove_G* const first  = GetHero(0);
    CreaturesMove_G* const second = GetHero(1);
    if (!first || !second)
        return;
    const Vec3f place = first->GetPosition(), ahead = first->GetForwardXZ();
    PlaceAsSeen(*second, place + ahead.Cross(K_UpAxis) * aside, -ahead);
    if (!hasFirstWon)
        PlaceAsSeen(*first, place, -ahead);
}

}  // namespace

void Honours::Begin() const
{
    MissionManager_G::Get().Transition = true;
    K_EndPause();
}

void Honours::Update()
{
    constexpr int aloud = 3;  // then he dances on without a sound

    if (!std::exchange(AreTogether, true)) {
        BringTogether(Winner == 0);
        Fade::In(Fade::UsualTime);
    }
    for (const int player : { 0, 1 }) {
        CreaturesMove_G* const hero = GetHero(player);
        if (!hero || hero->GetState() == State::StaticAction)
            continue;
        if (hero->GetState() == State::StaticWait)
            hero->SetState(State::Wait);
        else if (player == Winner && Cheers < aloud)
            Cheers += hero->TryCheer();
        else if (Winner >= 0 && hero->GetState() == State::Wait) {
            hero->StaticActionAnim = player == Winner ? Anim::Won : Anim::CookStopped;
            hero->SetState(State::StaticAction);
        }
    }
}
