/*
 * Shows the cake's completion as a gauge that fills smoothly: Update lets Value follow the game's
 * figure, and Draw passes the game's icons on to DrawGauge, which shows Value.
 */
#include "Interface/Pages/PageCookingCakeJauge.h"

#include "Missions/MiniGames/Mission_CookingCake.h"
#include "Missions/MissionManager_G.h"
#include "Vocabulary/Texts.h"

using Cake = Mission_CookingCake;

namespace {

enum Id { Top = 4, Label };

// Share per second: a step of 0.15 in the completion takes half a second to be shown in full.
constexpr float FillingSpeed = 0.3f;

}  // namespace

bool PageCookingCakeJauge::IsToBeDrawn() const
{
    return IsRunning(Cake::OwnType);
}

void PageCookingCakeJauge::SetOwner(InGamePlayer_G& owner)
{
    MiniGamePage::SetOwner(owner);
    OpenTime = CloseTime = FadeTime;
    AddLabel(Label, { 0.85f, 0.154f, 0.075f, 0.466f }, TextId::GaugeLabel);
    AddPicture(Top, { 0.837f, 0.584f, 0.09f, 0.12f }, PlainBitmap);
}

void PageCookingCakeJauge::Update(float dt)
{
    MiniGamePage::Update(dt);
    if (const Cake* const cake = MissionManager_G::Get().FindRunning<Cake>())
        FollowCompletion(*cake, cake->GetCompletion(), FillingSpeed, dt);
}

void PageCookingCakeJauge::Draw(Viewport_K& viewport)
{
    const Cake* const cake = MissionManager_G::Get().FindRunning<Cake>();
    if (!cake)
        return;
    // Set before the drawing, since DrawGauge takes this item to close the gauge.
    Item(Top).Icon = cake->GetIcon(Cake::GaugeTop);
    MiniGamePage::Draw(viewport);
    DrawGauge(*cake, Cake::FirstSegment, { 0.86f, 0.164f, 0.055f, 0.44f }, Item(Top));
}
