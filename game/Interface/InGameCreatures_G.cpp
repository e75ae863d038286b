#include "Interface/InGameCreatures_G.h"

#include "Agents/Agent_K.h"
#include "Flow/ScriptManager_G.h"
#include "Interface/GlobalInGameDatas_G.h"
#include "Scene/Node_K.h"

void InGameCreatures_G::Init()
{
    InGameDatas_K::Init();
    SetGroup(UpdateGroup::Hud);
}

void InGameCreatures_G::SetGauge(Gauge gauge, float value, float secondValue)
{
    Bars[gauge] = { value, secondValue, true };
    On          = Bars[First].IsSet && Bars[Second].IsSet;
}

void InGameCreatures_G::ClearGauge(Gauge gauge)
{
    Bars[gauge] = {};
    On          = false;
}

void InGameCreatures_G::Draw(Viewport_K& viewport)
{
    constexpr float   width = 64, height = 6, step = 10;
    constexpr Color4f colors[] = { Colors::Green, Colors::Gold };

    const Node_K* const node = Owner ? Owner->GetNode().Get() : nullptr;
    if (!On || !node || ScriptMgr().Hud->IsHudHidden())
        return;

    const Canvas canvas(viewport);
    const auto   head = canvas.Project(node->BSphere.ToVec3() + K_UpAxis * node->BSphere.w);
    if (!head)
        return;
    for (size_t i = 0; i < Bars.size(); ++i) {
        const Vec2f centre = *head - Vec2f{ 0, step * static_cast<float>(Bars.size() - i) };
        const float full   = Bars[i].SecondValue > 0 ? Bars[i].SecondValue : 1;
        ScriptMgr().Hud->DrawBar(canvas, Rect2D::Around(centre, width, height), Bars[i].Value / full, colors[i]);
    }
}
