/*
 * Shows how far the first player has been noticed, with a bar under the watcher's picture and
 * arrows to watchers outside the view. Update copies the mover's SightLevel to ShownLevel, from
 * which Draw takes the bar's length and the colour of bar and arrows. Draw needs a mover, which
 * IsToBeDrawn has asked for.
 */
#include "Interface/Pages/PageHumanSight.h"

#include "Creatures/Player_G.h"
#include "Creatures/Sight.h"
#include "Flow/ScriptManager_G.h"
#include "Interface/InGamePlayer_G.h"
#include "Movement/PlayerMove_G.h"
#include "Rendering/Viewport_K.h"
#include "Scene/Node_K.h"

namespace {

const PlayerMove_G* GetFirstMover()
{
    const Player_G* const player = ScriptMgr().GetPlayer(0);
    return player ? player->GetPlayerMover() : nullptr;
}

// A little above the ground, so the test of what is in view goes by the body and not by the feet.
Vec3f GetBodyOf(const Agent_K& watcher)
{
    constexpr float middle = 0.3f;
    return watcher.GetNode()->GetWorldPosition() + K_UpAxis * middle;
}

}  // namespace

bool PageHumanSight::IsToBeDrawn() const
{
    const PlayerMove_G* const mover = GetFirstMover();
    // A level above 0 keeps the page up even after the last watcher has gone, until the state
    // becomes SeenByHuman.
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

    PlayerMove_G::WatcherList watchers;
    GetFirstMover()->GetSightWatchers(watchers);
    // Empty handles and watchers without a node are skipped. Without a camera a watcher counts as
    // out of view.
    for (const HandleTo<Agent_K> watcher : watchers)
        if (watcher && watcher->GetNode() && !(viewport.GetCamera() && IsBallInView(*viewport.GetCamera(), GetBodyOf(*watcher.Get()), 0)))
            DrawArrowTo(watcher->GetNode()->GetWorldPosition(), viewport, color);
}
