/*
 * Turns the tally that SetCount receives into text and draws it at the top right beside one or two
 * icons. Two countdowns join the methods: InterestTime decides whether the page is seen, and
 * TargetTime runs the flight of the first icon from the world to the counter. SetCount starts them
 * and Update runs them down. Open counters stack downwards through Above, so the row is worked out
 * anew in each Update.
 */
#include "Interface/Pages/PageCollect.h"

#include "Creatures/Player_G.h"
#include "Interface/InGamePlayer_G.h"
#include "Missions/MissionTemplate_G.h"
#include "Movement/CreaturesMove_G.h"

namespace {

constexpr Rect2D TopRow{ 0.78f, 0.03f, 0.2f, 0.08f };
constexpr float  RowStep = 0.09f;

// Seconds.
constexpr float TargetDuration   = 1;
constexpr float FlightDuration   = 0.6f;
constexpr float InterestDuration = 5;
constexpr float FadeDuration     = 0.25f;

}  // namespace

void PageCollect::SetOwner(InGamePlayer_G& owner)
{
    InterfacePage::SetOwner(owner);
    Box      = TopRow;
    OpenTime = CloseTime = FadeDuration;

    for (const Item item : { FirstIcon, SecondIcon, Counter })
        AddItem(item);
    Items[FirstIcon].SetBox(0.07f, 0.1f, 0.24f, 0.8f);
    Items[SecondIcon].SetBox(0.19f, 0.48f, 0.135f, 0.45f);
    Items[Counter].SetBox(0.32f, 0, 0.6f, 1);
}

bool PageCollect::IsToBeDrawn() const
{
    return IsRunning(MissionType::Collect) && IsOfInterest();
}

void PageCollect::SetCount(int count, int total, std::optional<Vec3f> target)
{
    const std::string text = MissionTally{ count, total }.GetText();
    // Only a new text wakes the counter: the same count reported twice leaves the running five
    // seconds alone.
    if (std::exchange(Text, text) != text)
        InterestTime = InterestDuration;
    if (target) {
        Target     = *target;
        TargetTime = TargetDuration;
    }
}

void PageCollect::SetAllIcons(Handle_K icon)
{
    SetIcon(icon);
    SetSecondIcon(icon);
}

void PageCollect::SetIcon(Handle_K icon)
{
    Items[FirstIcon].Icon = icon;
}

void PageCollect::SetSecondIcon(Handle_K icon)
{
    Items[SecondIcon].Icon = icon;
}

void PageCollect::Update(float dt)
{
    InterfacePage::Update(dt);
    Box.Y      = TopRow.Y + RowStep * static_cast<float>(GetRow());
    TargetTime = K_MaxFloat(TargetTime - dt, 0);

    const CreaturesMove_G* const player = Owner->Owner ? Owner->Owner->GetCreatureMover() : nullptr;
    // While the button is down the time is filled up again. It stands still while the HUD is
    // hidden, so that a change made meanwhile can be seen afterwards.
    if (player && player->Input[Button::Hud].Down)
        InterestTime = InterestDuration;
    else if (!Owner->IsHudHidden())
        InterestTime = K_MaxFloat(InterestTime - dt, 0);
}

Rect2D PageCollect::GetPanel(const Canvas& canvas) const
{
    // KeepShape may change the width, so the right edge is put back where it was.
    Rect2D panel = canvas.KeepShape(GetRect());
    panel.X      = GetRect().GetRight() - panel.Width;
    return panel;
}

void PageCollect::Draw(Viewport_K& viewport)
{
    if (Text.empty() || FindMiniGame())
        return;
    const Canvas canvas = Owner->GetCanvas();
    const Rect2D panel  = GetPanel(canvas);

    Owner->DrawPanel(canvas, panel, PanelOpacity);
    Owner->DrawSprite({ .Icon = Items[FirstIcon].Icon, .Box = panel.Part(Items[FirstIcon].Box) });
    // Two equal icons, as SetAllIcons sets them, are drawn once.
    if (Items[SecondIcon].Icon != Items[FirstIcon].Icon)
        Owner->DrawSprite({ .Icon = Items[SecondIcon].Icon, .Box = panel.Part(Items[SecondIcon].Box) });
    canvas.DrawText({ .Text = Text, .Box = panel.Part(Items[Counter].Box), .Color = TargetTime > 0 ? Colors::Gold : Colors::White });
    DrawIconAtTarget(canvas);
}

/// It flies from there to the counter.
void PageCollect::DrawIconAtTarget(const Canvas& canvas)
{
    // The flight takes the first 0.6 of the 1 second; the last 0.4 only keeps the text gold. At a
    // TargetTime of 0.7, left is 0.3 and flown 0.5, and the square puts the icon a quarter of the
    // way: it starts slowly and speeds up.
    const float left  = TargetTime - (TargetDuration - FlightDuration);
    const auto  point = left > 0 ? canvas.Project(Target) : std::nullopt;
    if (!point)
        return;
    const Rect2D size    = Items[FirstIcon].GetRect();
    const float  flown   = 1 - left / FlightDuration;
    const Vec2f  counter = GetPanel(canvas).Part(Items[FirstIcon].Box).GetCentre();
    const Vec2f  place   = *point + (counter - *point) * (flown * flown);
    Owner->DrawSprite({ .Icon = Items[FirstIcon].Icon, .Box = canvas.KeepShape(Rect2D::Around(place, size.Width, size.Height)) });
}
