#include "Menus/Dialogs/Honours.h"

#include "Camera/CameraMove_G.h"
#include "Creatures/Player_G.h"
#include "Flow/ScriptManager_G.h"
#include "Interface/Fade.h"
#include "Menus/MenuManager_G.h"
#include "Missions/MissionManager_G.h"
#include "Movement/CreaturesMove_G.h"
#include "Movement/MoveMaths.h"
#include "Objects/GameParticleMgr_G.h"
#include "Vocabulary/Names.h"
#include "Vocabulary/Sounds.h"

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

/// To the right of the first one, as the picture shows them, or the panel would hide him. Both look at the camera.
void PutBeside(CreaturesMove_G& second, const CreaturesMove_G& first, const Vec3f& toCamera)
{
    constexpr float aside = 0.28f;

    PlaceAsSeen(second, first.GetPosition() + K_UpAxis.Cross(toCamera) * aside, toCamera);
}

/// The camera is behind the first one still; who doesn't cheer looks back at it, too.
void BringTogether(bool hasFirstWon)
{
    CreaturesMove_G* const first  = GetHero(0);
    CreaturesMove_G* const second = GetHero(1);
    if (!first || !second)
        return;
    const Vec3f toCamera = -first->GetForwardXZ();
    PutBeside(*second, *first, toCamera);
    if (!hasFirstWon)
        PlaceAsSeen(*first, first->GetPosition(), toCamera);
}

/// Between walls the camera goes to another side of him than where it was: there they would stand in each other's way.
void FollowCameraOf(const CreaturesMove_G& first)
{
    CreaturesMove_G* const second = GetHero(1);
    CameraMove_G* const    camera = ScriptMgr().GetPlayer()->GetCamera();
    if (second && camera)
        PutBeside(*second, first, FlatDirection(camera->GoWhereHeIsSeenWhole() - first.GetPosition()));
}

/// On the spot: the camera stays where it is.
void CheerAgain(CreaturesMove_G& hero)
{
    hero.PlaySound(Sound::GameWon);
    if (GameParticleMgr_G* const particles = ScriptMgr().Particles.Get())
        particles->PlayEffect(Fx::Cheer, hero.GetCreatureNode(), true, nullptr, Bone::Head, hero.GetSkeleton());
}

}  // namespace

void Honours::Begin() const
{
    AfterMission::Get().ShowHonours();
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
        else if (player == Winner && Cheers == 0) {
            Cheers = hero->TryCheer();
            if (Cheers > 0 && player == 0)
                FollowCameraOf(*hero);
        } else if (Winner >= 0 && hero->GetState() == State::Wait) {
            if (player == Winner && Cheers++ < aloud)
                CheerAgain(*hero);
            hero->StaticActionAnim = player == Winner ? Anim::Won : Anim::CookStopped;
            hero->SetState(State::StaticAction);
        }
    }
}
