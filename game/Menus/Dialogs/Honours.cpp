#include "Menus/Dialogs/Honours.h"

#include "Camera/CameraMove_G.h"
#include "Creatures/Player_G.h"
#include "Flow/ScriptManager_G.h"
#include "Interface/Canvas.h"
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

/// Before a view in which all are seen, the light on their faces. A second one stands to the right of the first, as the picture shows them,
/// or the panel would hide him; and who has won a little before the other.
void BringTogether(int winner)
{
    constexpr float aside = 0.28f, before = 0.08f;

    CreaturesMove_G* const first  = GetHero(0);
    CreaturesMove_G* const second = GetHero(1);
    CameraMove_G* const    camera = ScriptMgr().GetPlayer() ? ScriptMgr().GetPlayer()->GetCamera() : nullptr;
    if (!first || !camera)
        return;
    const Vec3f place = first->GetPosition(), toCamera = FlatDirection(camera->GoWhereHeIsSeenWhole() - place);
    PlaceAsSeen(*first, place, toCamera);
    if (second)
        PlaceAsSeen(*second, place + K_UpAxis.Cross(toCamera) * aside + toCamera * (winner == 1 ? before : -before), toCamera);
    camera->BeginFrom(-toCamera);
    camera->SendCommand(CameraOrder::FollowPlayer, { .Snap = true });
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

void Honours::End()
{
    AfterMission::Get().End();
    for (const int player : { 0, 1 })
        if (CreaturesMove_G* const hero = GetHero(player))
            hero->SetState(State::Wait);
}

void Honours::Update(float dt)
{
    constexpr int aloud = 3;  // then he dances on without a sound

    if (Time == 0) {
        BringTogether(Winner);
        Fade::In(Fade::UsualTime);
    }
    Time += dt;
    for (const int player : { 0, 1 }) {
        CreaturesMove_G* const hero = GetHero(player);
        if (!hero || hero->GetState() == State::StaticAction)
            continue;
        if (hero->GetState() == State::StaticWait)
            hero->SetState(State::Wait);
        else if (player == Winner && Cheers == 0) {
            Cheers = hero->TryCheer();
        } else if (Winner >= 0 && hero->GetState() == State::Wait) {
            if (player == Winner && Cheers++ < aloud)
                CheerAgain(*hero);
            hero->StaticActionAnim = player == Winner ? Anim::Won : Anim::CookStopped;
            hero->SetState(State::StaticAction);
        }
    }
}

bool Honours::AreAlone() const
{
    constexpr float theirMoment = 2.5f;

    return Winner >= 0 && Time < theirMoment;
}

/// It comes towards who looks on.
void Honours::DrawTitle(const Canvas& canvas, std::string_view title) const
{
    constexpr Rect2D above{ 0, 0.08f, 1, 0.14f };
    constexpr float  scale = 3, growing = 0.3f;  // the second in seconds

    const float grown = K_MinFloat(Time / growing, 1);
    canvas.DrawText({ .Text = title, .Box = VirtualScreen.Part(above), .Color = Colors::Gold, .Scale = scale * grown });
}
