/*
 * Draws the kitchen rush: a counter of served orders at the upper left, and for each open order
 * its dish inside a ring that shortens and turns red. Update and Draw both go through
 * FindShownRush, so the rush is neither read nor drawn while an order cooks; when its dish is
 * done, the counter alone comes back. SetOwner lays out the places, Update writes the text and
 * hides orders that are over, and Draw paints everything itself at those places.
 */
#include "Interface/Pages/PageCookingMorventi.h"

#include "Interface/Pages/TimeRing.h"
#include "Missions/MissionManager_G.h"
#include "Missions/Mission_CookingMorventi.h"

using Rush = Mission_CookingMorventi;

namespace {

// Each order adds its index to both, so there is room for three before the icons' ids run into the
// gauges'.
enum Item { FirstIcon = 3, FirstGauge = 6 };

// Shares of the screen.
constexpr float  GaugeSize = 0.15f, GaugeGap = 0.1375f, GaugeTop = 0.18f;  // clear of the cook and her marks
constexpr float  IconMargin = 0.03f;
constexpr Rect2D CounterBox{ 0.05f, 0.085f, 0.17f, 0.08f };
constexpr Rect2D PlateOfCounter{ 0.08f, 0.05f, 0.3f, 0.9f }, CountOfCounter{ 0.36f, 0, 0.6f, 1 };  // shares of it

constexpr float CounterScale = 1.2f;

constexpr float   RingGap    = K_Pi / 16;  // to each side of the top
constexpr float   RingHollow = 0.7f;
constexpr float   Warning = 0.3f, Late = 0.15f;  // shares of its time: it begins to turn red, and is red
constexpr Color4f GroundColor{ 0.15f, 0.14f, 0.31f, 0.9f }, TroughColor{ 0, 0, 0, 0.5f };

/// Null, too, while an order is being cooked; but once its dish is done the counter tells of it.
const Rush* FindShownRush()
{
    const Rush* const rush = MissionManager_G::Get().FindRunning<Rush>();
    return rush && (!rush->IsOrderBeingCooked() || rush->IsDishDone()) ? rush : nullptr;
}

}  // namespace

void PageCookingMorventi::SetOwner(InGamePlayer_G& owner)
{
    InterfacePage::SetOwner(owner);
    for (int order = 0; order < Rush::MaxOrders; ++order) {
        // Gives left edges of 0.1375, 0.425 and 0.7125, so three gauges leave the same gap at both
        // sides of the screen.
        const float  left = static_cast<float>(order) * (GaugeSize + GaugeGap) + GaugeGap;
        const Rect2D gauge{ left, GaugeTop, GaugeSize, GaugeSize };
        Items[AddItem(FirstGauge + order)].Box = gauge;
        Items[AddItem(FirstIcon + order)].Box  = gauge.Grown(-IconMargin, -IconMargin);
    }
}

void PageCookingMorventi::Update(float dt)
{
    InterfacePage::Update(dt);
    const Rush* const rush = FindShownRush();
    if (!rush)
        return;
    Text  = std::to_string(rush->GetServed()) + " / " + std::to_string(rush->GetOrdersToWin());
    Stage = rush->IsDishDone() ? Rect2D() : CooksStage;
    for (int order = 0; order < Rush::MaxOrders; ++order)
        FindItem(FirstGauge + order)->Hidden = FindItem(FirstIcon + order)->Hidden = rush->IsOrderOver(order);
}

void PageCookingMorventi::Draw(Viewport_K& viewport)
{
    const Rush* const rush = FindShownRush();
    if (!rush)
        return;

    const Canvas canvas  = Owner->GetCanvas();
    const Rect2D counter = canvas.KeepShape(VirtualScreen.Part(CounterBox));
    Owner->DrawPanel(canvas, counter, PanelOpacity);
    Owner->DrawSprite({ .Icon = rush->GetServedIcon(), .Box = counter.Part(PlateOfCounter) });
    canvas.DrawText({ .Text = Text, .Box = counter.Part(CountOfCounter), .Color = Colors::White, .Scale = CounterScale });
    if (rush->IsDishDone())
        return;
    // All rings go first, so that no ring covers a dish.
    for (int order = 0; order < rush->GetOrderCount(); ++order)
        if (!rush->IsOrderOver(order))
            DrawRings(FindItem(FirstGauge + order)->GetRect(), rush->GetOrderProgress(order));
    for (int order = 0; order < Rush::MaxOrders; ++order) {
        if (rush->IsOrderOver(order))
            continue;
        const Rect2D box = Owner->GetCanvas().KeepShape(FindItem(FirstIcon + order)->GetRect());
        Owner->DrawSprite({ .Icon = rush->GetOrderIcon(order), .Box = box });
    }
}

void PageCookingMorventi::DrawRings(const Rect2D& box, float timeLeft) const
{
    constexpr float rim = 5;

    const Canvas canvas = Owner->GetCanvas();
    // The box's width serves for both sides, which makes the ground round, and a little larger
    // than the ring.
    canvas.DrawPicture(Owner->GetPicture(HudPicture::Dot),
                       canvas.KeepShape(Rect2D::Around(box.GetCentre(), box.Width, box.Width).Grown(rim, rim)), GroundColor);

    RingGauge ring{ .Centre      = box.GetCentre(),
                    .OuterRadius = box.Width / 2,
                    .InnerRadius = RingHollow * box.Width / 2,
                    .StartAngle  = RingGap,
                    .EndAngle    = 2 * K_Pi - RingGap,
                    .StartColor  = TroughColor,
                    .EndColor    = TroughColor };
    // The dark trough spans the whole ring, and the coloured part is drawn over it.
    DrawRingGauge(*Owner, ring);

    // EndAngle still holds the full end here. With half the time left, the arc ends at pi / 16 +
    // 0.5 * 30 pi / 16, which is pi.
    ring.EndAngle   = RingGap + timeLeft * (ring.EndAngle - RingGap);
    // With 0.3 or more left it is EarlyRing, with 0.15 or less LateRing; 0.225 gives an even mix.
    ring.StartColor = ring.EndColor = Color4f::Lerp(LateRing, EarlyRing, K_Clamp((timeLeft - Late) / (Warning - Late), 0, 1));
    DrawRingGauge(*Owner, ring);
}

bool PageCookingMorventi::IsToBeDrawn() const
{
    const Rush* const rush = FindShownRush();
    return rush && rush->GetVolume();
}
