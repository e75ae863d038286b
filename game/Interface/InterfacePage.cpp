/*
 * Gives HUD pages their common life cycle, mission queries and drawing tools. Shown is only a
 * wish: Update compares it with State and moves the page through Opening, Shown, Closing and
 * Closed, while GetOpacity turns the time spent in a state into a fade. The drawing helpers work
 * in virtual screen units through the owner's canvas, so the owner must be set before they are
 * called.
 */
#include "Interface/InterfacePage.h"

#include "Creatures/Player_G.h"
#include "Flow/GameInput.h"
#include "Flow/ScriptManager_G.h"
#include "Interface/InGamePlayer_G.h"
#include "Interface/Words.h"
#include "Missions/MiniGames/MiniGame.h"
#include "Missions/MissionManager_G.h"
#include "Rendering/Viewport_K.h"
#include "Scene/Cameras/Camera_K.h"
#include "Scene/Node_K.h"

#include <algorithm>

void InterfacePage::Reset()
{
    // The qualified call runs this class's Clear even when a page overrides it.
    InterfacePage::Clear();
    Value = 0;
}

void InterfacePage::Clear()
{
    Shown = false;
    SetState(PageState::Closed);
}

void InterfacePage::SetState(PageState state)
{
    State     = state;
    StateTime = 0;
}

void InterfacePage::Update(float dt)
{
    StateTime += dt;
    const bool isUp = State == PageState::Opening || State == PageState::Shown;
    // Only a change of mind starts a new state, and it sets the time back to 0, even halfway
    // through a fade.
    if (Shown != isUp)
        SetState(Shown ? PageState::Opening : PageState::Closing);

    // With an OpenTime of 0 this already holds in the frame that began the opening, so the page
    // goes from Closed to Shown in one Update.
    if (State == PageState::Opening && StateTime >= OpenTime)
        SetState(PageState::Shown);
    else if (State == PageState::Closing && StateTime >= CloseTime)
        SetState(PageState::Closed);
}

float InterfacePage::GetOpacity() const
{
    // With an OpenTime of 0.5 and 0.1 seconds gone, the opacity is 0.2. The test for a time above
    // 0 avoids a division by zero.
    if (State == PageState::Opening && OpenTime > 0)
        return StateTime / OpenTime;
    if (State == PageState::Closing && CloseTime > 0)
        return 1 - StateTime / CloseTime;
    return 1;
}

int InterfacePage::AddItem(int id)
{
    Items.push_back({ .Page = this, .Id = id });
    return static_cast<int>(Items.size()) - 1;
}

InterfaceItem* InterfacePage::FindItem(int id)
{
    // Of several items with the same id the first added is found. The pointer holds only until the
    // next AddItem.
    const auto found = std::ranges::find(Items, id, &InterfaceItem::Id);
    return found != Items.end() ? &*found : nullptr;
}

bool InterfacePage::IsRunning(MissionType type)
{
    const MissionTemplate_G* const mission = MissionManager_G::Get().FindRunning(type);
    // Null for a mission that isn't a mini-game; such a one counts as running for as long as it is
    // found.
    const auto* const              game    = dynamic_cast<const MiniGame*>(mission);
    return mission && !(game && game->IsSettled());
}

bool InterfacePage::IsOnePlayerGame()
{
    return ScriptMgr().GetNbPlayers() == 1;
}

const MiniGame* InterfacePage::FindMiniGame()
{
    const MissionManager_G& missions = MissionManager_G::Get();
    for (int i = 0; i < missions.GetMissionCount(); ++i) {
        const auto* const game = dynamic_cast<const MiniGame*>(&missions.GetMission(i));
        if (game && game->IsStarted())
            return game;
    }
    return nullptr;
}

// ---- Drawing ---------------------------------------------------------------------------------------

void InterfacePage::Draw(Viewport_K& viewport)
{
    for (const InterfaceItem& item : Items)
        item.Draw();
}

void InterfacePage::DrawSegmentedGauge(const SegmentedGauge& gauge) const
{
    // Written as a negation so that a NaN is turned away too.
    if (!(gauge.Fraction > 0))
        return;
    const float height = gauge.Box.Height / static_cast<float>(gauge.Segments.size());
    // The segments are stacked from the bottom up, and all are clipped at this level. With six
    // segments in a box 60 high and a fraction of 0.5, each is 10 high and the level lies 30 above
    // the bottom, so the first three are seen.
    const float level  = gauge.Box.GetBottom() - gauge.Box.Height * K_MinFloat(gauge.Fraction, 1);

    Rect2D box{ gauge.Box.X, gauge.Box.GetBottom(), gauge.Box.Width, height };
    for (const Handle_K segment : gauge.Segments) {
        box.Y -= height;
        Owner->DrawSprite({ .Icon = segment, .Box = box, .ClipTop = K_MaxFloat(level, 0), .ClipBottom = VirtualScreen.Height });
    }
}

void InterfacePage::DrawLabel(const Rect2D& shares, std::string_view text, const Color4f& color, float scale) const
{
    constexpr float margin = 8;

    const Canvas canvas = Owner->GetCanvas();
    const Rect2D box    = canvas.KeepShape(VirtualScreen.Part(shares));
    Owner->DrawPanel(canvas, box, PanelOpacity);
    canvas.DrawText({ .Text = text, .Box = box.Grown(-margin * canvas.GetSquareWidth(), 0), .Color = color, .Scale = scale });
}

void InterfacePage::DrawCall(const Vec2f& centre, int textId, const Color4f& color, float scale) const
{
    constexpr float margin = 20;

    const Canvas      canvas = Owner->GetCanvas();
    const std::string text   = NameButtons(GetWords(textId), Owner->PlayerIndex);
    // The margin is added on both sides. Horizontal distances are multiplied by the square width,
    // vertical ones are not.
    const float       width  = canvas.GetTextWidth(text, scale) + 2 * margin * canvas.GetSquareWidth();
    const Rect2D      box    = Rect2D::Around(centre, width, Canvas::LineHeight * scale + margin);
    Owner->DrawPanel(canvas, box, PanelOpacity);
    canvas.DrawText({ .Text = text, .Box = box, .Color = color, .Scale = scale });
}

std::optional<float> InterfacePage::FindBearing(const Vec3f& place, const Viewport_K& viewport) const
{
    const Camera_K* const camera = viewport.GetCamera();
    const Node_K* const   player = Owner->Owner ? Owner->Owner->GetNode().Get() : nullptr;
    Vec3f                 ahead  = camera ? camera->GetDirection() : Vec3f();
    Vec3f                 way    = player ? place - player->GetWorldPosition() : Vec3f();
    // Without a camera or a player the vector keeps its default and can't be normalised. The use
    // of camera below relies on this return.
    if (!ahead.SafeNormalizeXZ() || !way.SafeNormalizeXZ())
        return {};
    // The sideways share goes first and the forward share second: equal shares to the right and
    // ahead give Pi/4, and a place straight behind gives Pi or -Pi.
    return std::atan2(camera->GetViewMatrix().TransformVector(way).x, way.DotProduct(ahead));
}

void InterfacePage::DrawArrow(const Vec2f& tip, float angle, float length, const Color4f& color) const
{
    constexpr float spread  = 0.3f;  // so slim that its tip can't be mistaken
    constexpr float farSide = 0.6f;  // the light falls on one side of its ridge

    const Canvas canvas = Owner->GetCanvas();
    const Vec2f  turn   = K_SinCos(angle);
    const auto   draw   = [&](float beforeTip, float size, const Color4f& shade, float other = 1) {
        // The arrow is two sectors of one segment each, either side of its ridge. They are centred
        // on the tip and open backwards, hence the added Pi.
        for (const auto& [from, light] : { Vec2f{ -spread, 1 }, { 0, other } }) {
            const Color4f lit{ shade.x * light, shade.y * light, shade.z * light, shade.w };
            canvas.DrawRing({ .Centre      = tip + Vec2f{ turn.x * canvas.GetSquareWidth(), -turn.y } * beforeTip,
                                  .OuterRadius = size,
                                  .StartAngle  = angle + K_Pi + from,
                                  .EndAngle    = angle + K_Pi + from + spread,
                                  .StartColor  = lit,
                                  .EndColor    = lit,
                                  .Segments    = 1 });
        }
    };
    const auto drawRim = [&](float width, const Color4f& shade) {
        // Moving the tip forward by width / sin(spread) makes the rim equally wide along both
        // slanted edges; for a width of 1.6 that is about 5.4. Dividing by cos(spread) lets the
        // rear corners reach one width further back as well.
        const float beforeTip = width / std::sin(spread);
        draw(beforeTip, length + (beforeTip + width) / std::cos(spread), shade);
    };
    const float rim = length / 20;
    // From the widest to the narrowest, as each layer is painted over the one before.
    drawRim(2 * rim, Faded(Colors::Black, color.w / 2));
    drawRim(rim, { 0.5f, 0.5f, 0.5f, color.w });  // white: a red arrow may lie on something red
    // Colours are halved because 0.5 is full brightness here, as in the white rim above.
    draw(0, length, { color.x / 2, color.y / 2, color.z / 2, color.w }, farSide);
}

void InterfacePage::DrawArrowTo(const Vec3f& place, const Viewport_K& viewport, const Color4f& color) const
{
    constexpr float orbit = 130, length = 32;

    const std::optional<float> angle = FindBearing(place, viewport);
    if (!angle)
        return;
    const Vec2f turn = K_SinCos(*angle);
    // The tip lies 130 from the centre and the body points back inwards, to about 98.
    DrawArrow(VirtualScreen.GetCentre() + Vec2f{ turn.x * Owner->GetCanvas().GetSquareWidth(), -turn.y } * orbit, *angle, length, color);
}
