#include "Interface/Pages/PageHumanSight.h"

#include "Creatures/Player_G.h"
#include "Flow/ScriptManager_G.h"
#include "Interface/InGamePlayer_G.h"
#include "Movement/PlayerMove_G.h"
#include "Rendering/Viewport_K.h"
#include "Scene/Cameras/Camera_K.h"
#include "Scene/Node_K.h"

namespace {

const PlayerMove_G* GetFirstMover()
{
    const Player_G* const player = ScriptMgr().GetPlayer(0);
    return player ? player->GetPlayerMover() : nullptr;
}

/// A wedge on a circle around the middle of the screen, with its tip outwards. The angle 0 points up, and angles run clockwise.
void DrawArrow(const Canvas& canvas, float angle, const Color4f& color)
{
    constexpr float orbit = 125, length = 22, spread = 0.55f;

    const Vec2f   turn = K_SinCos(angle);
    const Vec2f   tip  = VirtualScreen.GetCentre() + Vec2f{ turn.x * canvas.GetSquareWidth(), -turn.y } * orbit;
    const Color4f shade{ color.x / 2, color.y / 2, color.z / 2, color.w };
    canvas.DrawRing({ .Centre      = tip,
                      .OuterRadius = length,
                      .StartAngle  = angle + K_Pi - spread,
                      .EndAngle    = angle + K_Pi + spread,
                      .StartColor  = shade,
                      .EndColor    = shade,
                      .Segments    = 1 });
}

/// Up is where the camera looks, as on the radar: who stands behind it is found, too.
void DrawArrowsToWatchers(const Canvas& canvas, const Camera_K& camera, const Color4f& color)
{
    const PlayerMove_G* const mover = GetFirstMover();
    const Node_K* const       hero  = mover ? ScriptMgr().GetPlayer(0)->GetNode().Get() : nullptr;
    Vec3f                     ahead = camera.GetDirection();
    if (!hero || !ahead.SafeNormalizeXZ())
        return;

    PlayerMove_G::WatcherList watchers;
    mover->GetSightWatchers(watchers);
    for (const HandleTo<Agent_K> watcher : watchers) {
        if (!watcher || !watcher->GetNode())
            continue;
        if (Vec3f way = watcher->GetNode()->GetWorldPosition() - hero->GetWorldPosition(); way.SafeNormalizeXZ())
            DrawArrow(canvas, std::atan2(camera.GetViewMatrix().TransformVector(way).x, way.DotProduct(ahead)), color);
    }
}

}  // namespace

bool PageHumanSight::IsToBeDrawn() const
{
    const PlayerMove_G* const mover = GetFirstMover();
    return IsOnePlayerGame() && mover && (mover->SightLevel > 0 || mover->HasSightWatchers()) && mover->GetState() != ::State::SeenByHuman;
}

void PageHumanSight::Update(float dt)
{
    InterfacePage::Update(dt);
    if (const PlayerMove_G* const mover = GetFirstMover())
        ShownLevel = mover->SightLevel;
}

void PageHumanSight::Draw(Viewport_K& viewport)
{
    constexpr Rect2D barBelowIcon{ -0.2f, 1.08f, 1.4f, 0.14f }, aroundBoth{ -0.42f, -0.14f, 1.84f, 1.56f };

    const Canvas canvas = Owner->GetCanvas();
    const Rect2D box    = canvas.KeepShape(VirtualScreen.Part(IconPlace));
    Owner->DrawPanel(canvas, box.Part(aroundBoth));  // or the watcher himself would stand behind his picture
    Owner->DrawSprite({ .Icon = Icon, .Box = box });

    const Color4f color = Vec4f::Lerp(Colors::Gold, Colors::Red, ShownLevel);
    Owner->DrawBar(canvas, box.Part(barBelowIcon), ShownLevel, color);
    if (const Camera_K* const camera = viewport.GetCamera())
        DrawArrowsToWatchers(canvas, *camera, color);
}
