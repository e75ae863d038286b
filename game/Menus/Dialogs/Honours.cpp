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
    constexpr int times = 3;

    if (!std::exchange(AreTogether, true)) {
        BringTogether(Winner == 0);
        Fade::In(Fade::UsualTime);
    }
    CreaturesMove_G* const hero = GetHero(std::max(Winner, 0));
    if (!hero || Cheers == times || hero->GetState() == State::StaticAction)
        return;
    if (hero->GetState() == State::StaticWait)
        hero->SetState(State::Wait);
    else if (Winner >= 0 && hero->TryCheer())
        ++Cheers;
}
