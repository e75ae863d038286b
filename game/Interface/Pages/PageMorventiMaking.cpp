/*
 * Shows a running trial's clock and a board of finished dishes, and gives way while a dish is
 * being made. Update sets the board's visibility and Stage anew on each call, while Draw asks the
 * trial which dishes it has and sizes the board to fit. SetOwner must come first, since it adds
 * the board that both look up and dereference unchecked.
 */
#include "Interface/Pages/PageMorventiMaking.h"

#include "Interface/InGamePlayer_G.h"
#include "Missions/MissionManager_G.h"
#include "Missions/Mission_MorventiMaking.h"

#include <algorithm>

using Trial = Mission_MorventiMaking;

namespace {

enum Item { Board = 2 };
constexpr int BoardBitmap = 16;

// Shares of the screen. The board is as wide as its dishes.
constexpr Rect2D ClockBox{ 0.4f, 0.02f, 0.2f, 0.08f };
constexpr float  BoardLeft = 0.02f, BoardTop = 0.02f, BoardHeight = 0.17f, BoardMargin = 0.02f;
constexpr float  DishTop = BoardTop + 0.01f, DishWidth = 0.1f, DishHeight = 0.133f, DishStep = 0.12f;

/// From left to right. Of three dishes, the plates come first.
constexpr MissionType DishOrder[]    = { MissionType::CookingSoup, MissionType::CookingPlate, MissionType::CuttingPotatoes,
                                         MissionType::CookingCake };
// Must hold the same types as DishOrder, which does the counting, and just as many: the loop in
// Draw picks one of the two arrays with ?:, which yields an array only if both have the same
// length.
constexpr MissionType OrderOfThree[] = { MissionType::CookingPlate, MissionType::CookingSoup, MissionType::CuttingPotatoes,
                                         MissionType::CookingCake };

bool IsDishBeingMade()
{
    return std::ranges::any_of(DishOrder, [](MissionType type) { return MissionManager_G::Get().IsMissionTypeRunning(type); });
}

}  // namespace

void PageMorventiMaking::SetOwner(InGamePlayer_G& owner)
{
    InterfacePage::SetOwner(owner);
    InterfaceItem& board = Items[AddItem(Board)];
    board.BitmapIndex    = BoardBitmap;
    board.Color          = Faded(Colors::White, PanelOpacity);
}

void PageMorventiMaking::Update(float dt)
{
    InterfacePage::Update(dt);
    FindItem(Board)->Hidden = IsDishBeingMade();
    Stage                   = IsDishBeingMade() ? Rect2D() : CooksStage;
}

void PageMorventiMaking::SetTimeLeft(float seconds, const Color4f& color, float scale, bool isShort)
{
    // An empty text is what tells Draw to leave the clock out.
    Text  = isShort ? FormatTime(seconds) : "";
    Color = color;
    Scale = scale;
}

void PageMorventiMaking::Draw(Viewport_K& viewport)
{
    const Trial* const trial = MissionManager_G::Get().FindRunning<Trial>();
    if (!trial || trial->IsDecided())
        return;
    if (IsDishBeingMade())  // it has the bar
        return;
    if (!Text.empty())
        DrawLabel(ClockBox, Text, Color, Scale);

    // The clock is already drawn by now, so it shows even before the first dish is done.
    const auto count = std::ranges::count_if(DishOrder, [&](MissionType type) { return trial->HasDishOfType(type); });
    if (count == 0)
        return;

    // Each step is a dish and the gap after it, so one more margin closes the left side: three
    // dishes give 3 * 0.12 + 0.02 = 0.38.
    const float    width = static_cast<float>(count) * DishStep + BoardMargin;
    InterfaceItem& board = *FindItem(Board);
    board.SetBox(BoardLeft, BoardTop, width, BoardHeight);
    board.Draw();

    Rect2D place{ board.Box.X + BoardMargin, DishTop, DishWidth, DishHeight };
    for (const MissionType type : count == 3 ? OrderOfThree : DishOrder) {
        if (!trial->HasDishOfType(type))
            continue;
        Owner->DrawSprite({ .Icon = trial->GetDishIcon(type), .Box = Owner->GetCanvas().KeepShape(VirtualScreen.Part(place)) });
        // Moves on only after a dish that is drawn, so missing ones leave no gap.
        place.X += DishStep;
    }
}

bool PageMorventiMaking::IsToBeDrawn() const
{
    return MissionManager_G::Get().IsMissionTypeRunning(MissionType::MorventiMaking);
}
