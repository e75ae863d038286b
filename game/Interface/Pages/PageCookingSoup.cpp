/*
 * Adds a swaying frame and a time ring to the pot page, at one of two places depending on whether
 * the game has animals. Update moves the items, and Draw then gives the moved frame to the ring.
 */
#include "Interface/Pages/PageCookingSoup.h"

#include "Interface/Pages/TimeRing.h"
#include "Missions/MiniGames/Mission_CookingSoup.h"

namespace {

struct Layout {
    Rect2D Frame, Wanted;
};
constexpr Layout ForCook{ { 0.4125f, 0.05f, 0.175f, 0.23275f }, { 0.44f, 0.086f, 0.12f, 0.1596f } };
constexpr Layout ForAnimals{ { 0.4125f, 0.75f, 0.175f, 0.23275f }, { 0.44f, 0.81f, 0.1f, 0.133f } };

constexpr float FillingSpeed = 0.4f;
constexpr float FrameSway = 0.005f, WantedSway = 0.01f;

}  // namespace

PageCookingSoup::PageCookingSoup() : PotGamePage(MissionType::CookingSoup, FillingSpeed) {}

void PageCookingSoup::SetOwner(InGamePlayer_G& owner)
{
    PotGamePage::SetOwner(owner);
    Item(GaugeTop).SetBox(0.837f, 0.58f, 0.09f, 0.12f);
}

void PageCookingSoup::Update(float dt)
{
    PotGamePage::Update(dt);
    // The cast relies on FindGame returning the mission type that the constructor named.
    const auto* const soup = static_cast<const Mission_CookingSoup*>(FindGame());
    if (!soup)
        return;
    Swaying.Advance(dt);

    const Layout& rest  = soup->HasAnimals() ? ForAnimals : ForCook;
    const Rect2D  frame = Swaying.Sway(rest.Frame, FrameSway), wanted = Swaying.Sway(rest.Wanted, WantedSway);
    Item(Frame).Box = frame;
    // Its place sways but its size doesn't. Half of the frame's growth is added, so a frame wider
    // by 0.004 moves it 0.002 to the right.
    Item(Wanted).SetBox(wanted.X + (frame.Width - rest.Frame.Width) / 2, wanted.Y + (frame.Height - rest.Frame.Height) / 2,
                        rest.Wanted.Width, rest.Wanted.Height);
}

void PageCookingSoup::Draw(Viewport_K& viewport)
{
    PotGamePage::Draw(viewport);
    if (const auto* const soup = static_cast<const Mission_CookingSoup*>(FindGame()))
        DrawTimeRing(*Owner, Item(Frame), soup->GetTimeToDecide());
}
