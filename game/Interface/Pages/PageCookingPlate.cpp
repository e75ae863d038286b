/*
 * Shows the needed dish in a bubble, the accept and reject buttons, and a gauge of four plates
 * read from Value. SetOwner creates the items once; Update then takes pictures and flash colours
 * from the running game, and leaves the items alone when there is none. LayOutForSide and FadeAway
 * only set the bubble's state, which UpdateZoom and UpdateBubble carry out over the next frames.
 * UpdateZoom comes first, or the bubble would be drawn at the scale of the frame before.
 */
#include "Interface/Pages/PageCookingPlate.h"

#include "Interface/Pages/TimeRing.h"
#include "Missions/MiniGames/Mission_CookingPlate.h"
#include "Missions/MissionManager_G.h"
#include "Vocabulary/Texts.h"

using Plates = Mission_CookingPlate;

namespace {

/// Segments count from the top; each is a frame and a fill.
enum Id {
    Needed = 1,
    Bubble,
    ButtonLabel,
    RejectSign,
    AcceptSign,
    AcceptButton,
    RejectButton,
    GaugeLabel,
    // Takes the ids 9 to 16, two for each of the four segments, which is why the halos go on at
    // 17.
    FirstSegment,
    RejectHalo = 17,
    AcceptHalo,
    Puff,
    SmallPuff
};

constexpr int    Segments = 4;
constexpr Rect2D RejectBox{ 0.04f, 0.865f, 0.065f, 0.0867f }, AcceptBox{ 0.155f, 0.865f, 0.065f, 0.0867f };
constexpr float  HaloWidth = 0.0125f;

}  // namespace

bool PageCookingPlate::IsToBeDrawn() const
{
    return IsRunning(Plates::OwnType);
}

void PageCookingPlate::SetOwner(InGamePlayer_G& owner)
{
    constexpr float segmentHeight = 0.12f;

    MiniGamePage::SetOwner(owner);
    Box  = { 0.04f, 0.04f, 0.92f, 0.92f };
    Rest = { .Needed = { 0.5f, 0.045f, 0.15f, 0.1995f }, .Bubble = { 0.475f, 0.02f, 0.2f, 0.26666f } };

    // The puffs have no place in the first layout, and stay hidden until LayOutForSide gives them
    // one.
    AddPicture(SmallPuff, {}).Hidden = true;
    AddPicture(Puff, {}).Hidden      = true;
    AddPicture(Bubble, Rest.Bubble, PlainBitmap);
    AddPicture(Needed, Rest.Needed);

    AddLabel(ButtonLabel, { 0.025f, 0.84f, 0.25f, 0.14f }, TextId::PromptLabel);
    AddPicture(RejectHalo, RejectBox.Grown(HaloWidth, HaloWidth));
    AddPicture(AcceptHalo, AcceptBox.Grown(HaloWidth, HaloWidth));
    AddPicture(RejectSign, RejectBox);
    AddPicture(RejectButton, { 0.09f, 0.87f, 0.06f, 0.08f });
    AddPicture(AcceptSign, AcceptBox);
    AddPicture(AcceptButton, { 0.205f, 0.87f, 0.06f, 0.08f });

    AddLabel(GaugeLabel, { 0.84f, 0.075f, 0.075f, 0.53f }, TextId::GaugeLabel, PanelOpacity);
    for (int segment = 0; segment < Segments; ++segment) {
        const float down = segmentHeight * static_cast<float>(segment);
        AddPicture(FirstSegment + 2 * segment, { 0.832f, 0.1f + down, 0.09f, segmentHeight });
        AddPicture(FirstSegment + 2 * segment + 1, { 0.837f, 0.105f + down, 0.08f, 0.1067f });
    }
}

void PageCookingPlate::Draw(Viewport_K& viewport)
{
    MiniGamePage::Draw(viewport);
    if (const Plates* const game = MissionManager_G::Get().FindRunning<Plates>())
        DrawTimeRing(*Owner, Item(Bubble), game->GetTimeToDecide());
    // Games bring pictures of their buttons, or leave it to the player's own names.
    for (const auto& [id, button] : { std::pair{ AcceptButton, Plates::AcceptKey }, { RejectButton, Plates::RejectKey } }) {
        if (!Item(id).Icon.IsValid())
            DrawButton(button, Item(id).GetRect().GetCentre());
    }
}

// Side must be 0 or 1, an index into the table below. Besides the places it restarts the bubble: a
// fade in progress ends, the neutral colour returns, and the zoom starts from nothing.
void PageCookingPlate::LayOutForSide(int side)
{
    // clang-format off
    static constexpr Layout sides[] = {
        { { 0.305f, 0.75f, 0.15f, 0.1995f }, { 0.28f, 0.725f, 0.2f, 0.26666f }, { 0.28f, 0.705f, 0.075f, 0.1f }, { 0.27f, 0.65f, 0.03f, 0.04f } },
        { { 0.425f, 0.75f, 0.15f, 0.1995f }, { 0.4f,  0.725f, 0.2f, 0.26666f }, { 0.52f, 0.695f, 0.075f, 0.1f }, { 0.55f, 0.64f, 0.03f, 0.04f } },
    };
    // clang-format on

    Rest              = sides[side];
    Item(Puff).Hidden = Item(SmallPuff).Hidden = false;
    IsFading                                   = false;
    Color                                      = Colors::Neutral;
    Scale                                      = 0;
    ZoomWay                                    = 1;
}

void PageCookingPlate::Update(float dt)
{
    MiniGamePage::Update(dt);
    const Plates* const game = MissionManager_G::Get().FindRunning<Plates>();
    if (!game)
        return;
    UpdateButtons(*game);
    UpdateGauge(*game);
    UpdateZoom(dt);
    UpdateBubble(*game, dt);
}

void PageCookingPlate::UpdateButtons(const Plates& game)
{
    Item(RejectSign).Icon   = game.GetIcon(Plates::RejectSign);
    Item(AcceptSign).Icon   = game.GetIcon(Plates::AcceptSign);
    Item(RejectButton).Icon = game.GetIcon(Plates::RejectButton);
    Item(AcceptButton).Icon = game.GetIcon(Plates::AcceptButton);
    Item(RejectHalo).Icon = Item(AcceptHalo).Icon = game.GetIcon(Plates::Halo);
    Item(RejectHalo).Color                        = game.RejectFlash;
    Item(AcceptHalo).Color                        = game.AcceptFlash;
}

/// Plates below the one that is being filled are full, those above it empty.
void PageCookingPlate::UpdateGauge(const Plates& game)
{
    constexpr float stage = 0.05f, rounding = 0.01f, quarter = 1.0f / Segments;
    constexpr int   lastStage = Plates::LastFill - Plates::FirstFill;

    // The small addition keeps a share that lies just under a step from showing one stage too few.
    // A Value of 0.6 gives 0.61: current is 2 and reached is 2, so two plates are full, the third
    // is at stage 2 and the fourth is empty.
    const float level   = K_Clamp(Value, 0, 2) + rounding;
    // A Value of 1 would give index 4, so it is held at the last plate.
    const int   current = std::min(static_cast<int>(level / quarter), Segments - 1);
    const int   reached = static_cast<int>((level - quarter * static_cast<float>(current)) / stage);
    for (int plate = 0; plate < Segments; ++plate) {
        // Plates count from the bottom but ids from the top: plate 0 has frame 15 and fill 16.
        const int frame      = FirstSegment + 2 * (Segments - 1 - plate);
        const int fill       = plate < current ? lastStage : plate == current ? reached : 0;
        Item(frame).Icon     = game.GetIcon(Plates::GaugeBase);
        Item(frame).Hidden   = plate != current;
        // Value may go past 1, and the top plate's stage then runs beyond the last picture; it
        // gets an empty handle instead of an icon from outside the fills.
        Item(frame + 1).Icon = fill <= lastStage ? game.GetIcon(Plates::FirstFill + fill) : Handle_K();
    }
}

void PageCookingPlate::UpdateZoom(float dt)
{
    constexpr float speed = 5, largest = 1.2f;

    // After LayOutForSide it grows from 0 to just over 1.2 in about a quarter of a second, then
    // shrinks to 1 and stays, as a ZoomWay of 0 stops it.
    Scale += static_cast<float>(ZoomWay) * speed * dt;
    if (Scale > largest) {
        ZoomWay = -1;
    } else if (Scale < 1 && ZoomWay < 0) {
        // Reached only on the way back: while it grows, Scale is below 1 too, and must not be cut
        // short.
        Scale   = 1;
        ZoomWay = 0;
    }
}

void PageCookingPlate::UpdateBubble(const Plates& game, float dt)
{
    constexpr float fading = 2.5f, sway = 0.005f;

    if (IsFading)
        Color.w = K_MaxFloat(Color.w - fading * dt, 0);
    Swaying.Advance(dt);

    const auto show = [&](Id id, const Rect2D& box, Handle_K icon) {
        Item(id).Box   = Rect2D::Around(box.GetCentre(), box.Width * Scale, box.Height * Scale);
        Item(id).Icon  = icon;
        Item(id).Color = Color;
    };
    const Handle_K bubble = game.GetIcon(Plates::Bubble);
    show(Needed, Swaying.Sway(Rest.Needed, sway), game.GetNeededIcon());
    show(Bubble, Swaying.Sway(Rest.Bubble, sway), bubble);
    show(Puff, Rest.Puff, bubble);
    show(SmallPuff, Rest.SmallPuff, bubble);

    // There he looks: it turns green for a moment when he was right, and red when he wasn't.
    constexpr float strength = 0.65f;
    const Vec4f&    flash    = game.AcceptFlash.w > game.RejectFlash.w ? game.AcceptFlash : game.RejectFlash;
    // Has to follow show, which has just given the bubble the plain colour. Red, green and blue
    // are mixed, by 65 percent at a flash w of 1; the opacity stays that of Color, so a flash
    // can't bring back a faded bubble.
    Item(Bubble).Color       = Vec4f::Lerp(Color, { flash.x, flash.y, flash.z, Color.w }, strength * flash.w);
}
