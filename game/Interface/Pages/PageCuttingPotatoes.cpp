/*
 * Shows the cutting prompt and one or two racks in which each potato's slot is empty, current or
 * finished. The racks' shape depends on the game's potato count, so SetOwner leaves the potatoes'
 * boxes empty, and Update sizes, fills and hides them. Each potato has three items, one for each
 * state, which share one box. Draw adds a button while the game is in its pressing phase.
 */
#include "Interface/Pages/PageCuttingPotatoes.h"

#include "Missions/MiniGames/Mission_CuttingPotatoes.h"
#include "Missions/MissionManager_G.h"
#include "Vocabulary/Texts.h"

using Potatoes = Mission_CuttingPotatoes;

namespace {

// The ranges from 8 and 16 have room for eight potatoes each before they run into the next.
enum Id { Prompt = 2, PromptLabel, FirstRack = 6, FirstSlot = 8, FirstFinished = 16, FirstCurrent = 24 };

constexpr float LabelWidth = 0.14f, LabelWidthWithButton = 0.22f;
constexpr Vec2f ButtonPlace{ 0.195f, 0.8665f };

constexpr float RackLefts[] = { 0.885f, 0.795f };
constexpr float RackWidth = 0.075f, RackTop = 0.075f, RackMargin = 0.026f, SlotHeight = 0.1f;
constexpr int   MostInOneRack = 5;

/// Few potatoes lie in one rack, more in two.
int GetRackSize(int potatoes)
{
    // Rounds up, so the first rack gets the odd one: 7 potatoes make 4 and 3.
    return potatoes > MostInOneRack ? (potatoes + 1) / 2 : potatoes;
}

/// A rack fills from the bottom.
Rect2D GetSlotBox(int potato, int rackSize)
{
    // With racks of 4, potato 5, counted from 0, goes to the second rack in row 2, and its top is
    // at 0.301.
    const int row = rackSize - 1 - potato % rackSize;
    return { RackLefts[potato / rackSize], RackTop + RackMargin + SlotHeight * static_cast<float>(row), RackWidth, SlotHeight };
}

}  // namespace

bool PageCuttingPotatoes::IsToBeDrawn() const
{
    return IsRunning(Potatoes::OwnType);
}

void PageCuttingPotatoes::SetOwner(InGamePlayer_G& owner)
{
    MiniGamePage::SetOwner(owner);
    AddLabel(PromptLabel, { 0.03f, 0.78f, LabelWidth, 0.173f }, TextId::PromptLabel, PanelOpacity);
    AddPicture(Prompt, { 0.05f, 0.8f, 0.1f, 0.133f });
    for (int id = FirstRack; const float left : RackLefts)
        AddLabel(id++, { left, RackTop, RackWidth, 1 - RackTop }, TextId::GaugeLabel, PanelOpacity);
    for (const Id first : { FirstSlot, FirstFinished, FirstCurrent }) {
        for (int potato = 0; potato < Potatoes::MostPotatoes; ++potato)
            AddPicture(first + potato, {});
    }
}

void PageCuttingPotatoes::Update(float dt)
{
    MiniGamePage::Update(dt);
    const Potatoes* const game = MissionManager_G::Get().FindRunning<Potatoes>();
    if (!game)
        return;

    Item(Prompt).Icon           = game->GetIcon(game->IsPressing() ? Potatoes::PressingPrompt : Potatoes::CuttingPrompt);
    Item(PromptLabel).Box.Width = game->IsPressing() ? LabelWidthWithButton : LabelWidth;
    const int count = game->GetPotatoCount(), rackSize = GetRackSize(count);
    for (int rack = 0; rack < std::ssize(RackLefts); ++rack) {
        Item(FirstRack + rack).Box.Height = 2 * RackMargin + SlotHeight * static_cast<float>(rackSize);
        // Five potatoes need one rack: 1 * 5 >= 5 hides the second. With none, both are hidden.
        Item(FirstRack + rack).Hidden     = rack * rackSize >= count;
    }
    const auto show = [&](int id, int potato, Potatoes::Icon icon, bool isThere) {
        Item(id + potato).Hidden = !isThere || potato >= count;
        // Returning here also keeps GetSlotBox from dividing by a rack size of 0 when there are no
        // potatoes.
        if (Item(id + potato).Hidden)
            return;
        Item(id + potato).Box  = GetSlotBox(potato, rackSize);
        Item(id + potato).Icon = game->GetIcon(icon);
    };
    for (int potato = 0; potato < Potatoes::MostPotatoes; ++potato) {
        show(FirstSlot, potato, Potatoes::EmptySlot, true);
        show(FirstFinished, potato, Potatoes::FinishedPotato, potato < game->GetPotatoesDone());
        // Once all are done this index equals the count, so none is current.
        show(FirstCurrent, potato, Potatoes::CurrentPotato, potato == game->GetPotatoesDone());
    }
}

void PageCuttingPotatoes::Draw(Viewport_K& viewport)
{
    MiniGamePage::Draw(viewport);
    // The place is kept in shares of the screen, but DrawButton wants units of the virtual screen.
    if (const Potatoes* const game = MissionManager_G::Get().FindRunning<Potatoes>(); game && game->IsPressing())
        DrawButton(0, { ButtonPlace.x * VirtualScreen.Width, ButtonPlace.y * VirtualScreen.Height });
}
