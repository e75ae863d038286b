#include "Interface/Pages/PageCuttingPotatoes.h"

#include "Missions/MiniGames/Mission_CuttingPotatoes.h"
#include "Missions/MissionManager_G.h"
#include "Vocabulary/Texts.h"

using Potatoes = Mission_CuttingPotatoes;

namespace {

enum Id { Prompt = 2, PromptLabel, FirstRack = 6, FirstSlot = 8, FirstFinished = 16, FirstCurrent = 24 };

constexpr float LabelWidth = 0.14f, LabelWidthWithButton = 0.22f;
constexpr Vec2f ButtonPlace{ 0.195f, 0.8665f };

constexpr float RackLefts[] = { 0.885f, 0.795f };
constexpr float RackWidth   = 0.075f;
constexpr int   SlotsInRack = 4;

/// A rack fills from the bottom.
Rect2D GetSlotBox(int potato, float width, float height)
{
    constexpr float top = 0.101f, step = 0.1f;
    return { RackLefts[potato / SlotsInRack], top + step * static_cast<float>(SlotsInRack - 1 - potato % SlotsInRack), width, height };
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
        AddLabel(id++, { left, 0.075f, RackWidth, 0.478f }, TextId::GaugeLabel, PanelOpacity);
    for (int potato = 0; potato < Potatoes::PotatoCount; ++potato) {
        AddPicture(FirstSlot + potato, GetSlotBox(potato, RackWidth, 0.1f));
        AddPicture(FirstFinished + potato, GetSlotBox(potato, RackWidth, 0.1f));
        AddPicture(FirstCurrent + potato, GetSlotBox(potato, 0.076f, 0.1013f));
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
    for (int potato = 0; potato < Potatoes::PotatoCount; ++potato) {
        Item(FirstSlot + potato).Icon       = game->GetIcon(Potatoes::EmptySlot);
        Item(FirstFinished + potato).Icon   = game->GetIcon(Potatoes::FinishedPotato);
        Item(FirstCurrent + potato).Icon    = game->GetIcon(Potatoes::CurrentPotato);
        Item(FirstFinished + potato).Hidden = potato >= game->GetPotatoesDone();
        Item(FirstCurrent + potato).Hidden  = potato != game->GetPotatoesDone();
    }
}

void PageCuttingPotatoes::Draw(Viewport_K& viewport)
{
    MiniGamePage::Draw(viewport);
    if (const Potatoes* const game = MissionManager_G::Get().FindRunning<Potatoes>(); game && game->IsPressing())
        DrawButton(0, { ButtonPlace.x * VirtualScreen.Width, ButtonPlace.y * VirtualScreen.Height });
}
