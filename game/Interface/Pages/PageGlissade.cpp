#include "Interface/Pages/PageGlissade.h"

#include "Flow/ScriptManager_G.h"
#include "Interface/GlobalInGameDatas_G.h"
#include "Interface/Words.h"
#include "Missions/MissionManager_G.h"
#include "Progress/ChampionshipToBePlayed.h"

namespace {

enum Item { Panel, Clock };
constexpr int PanelBitmap = 15;

const MissionTemplate_G* FindTimedMission()
{
    const MissionManager_G& missions = MissionManager_G::Get();
    if (missions.IsToldAsStory())
        return missions.FindRunning(MissionType::Glissade);

    for (int i = 0; i < missions.GetMissionCount(); ++i) {
        const MissionTemplate_G& mission = missions.GetMission(i);
        if (mission.IsStarted() && mission.GetType() != MissionType::Global)
            return &mission;
    }
    return nullptr;
}

}  // namespace

void PageGlissade::SetOwner(InGamePlayer_G& owner)
{
    InterfacePage::SetOwner(owner);
    Box = { 0.75f, 0, 0.25f, 0.15f };

    InterfaceItem& panel = Items[AddItem(Panel)];
    panel.SetBox(0, 0, 1, 1);
    panel.BitmapIndex = PanelBitmap;

    InterfaceItem& clock = Items[AddItem(Clock)];
    clock.SetBox(0.175f, 0.2f, 0.7f, 0.6f);
    clock.Text      = &Text;
    clock.TextScale = 0.9f;
}

void PageGlissade::Reset()
{
    InterfacePage::Reset();
    Text.clear();
}

void PageGlissade::Update(float dt)
{
    InterfacePage::Update(dt);
    const MissionTemplate_G* const mission = FindTimedMission();
    if (!mission)
        return;

    if (mission->GetElapsed() == 0 && !ScriptMgr().Hud->IsCountdownRunning())
        Text.clear();  // his card is about to come
    else if (mission->GetElapsed() >= 0)
        Text = FormatTime(mission->GetElapsed(), true);
    Box.X = mission->GetTimerPageX();
    Box.Y = mission->GetTimerPageY();
}

void PageGlissade::Draw(Viewport_K& viewport)
{
    constexpr float height = 0.7f;

    if (Text.empty())
        return;
    InterfacePage::Draw(viewport);
    const bool   isAtFoot = Box.Y > 0.5f;
    const Rect2D besideClock{ 0.04f, isAtFoot ? -height : 1, 0.92f, height };

    const ChampionshipToBePlayed* const championship = ChampionshipToBePlayed::GetCurrent();
    if (const std::string best = championship ? championship->DescribeTimeToBeat('\n') : ""; !best.empty())
        DrawLabel(Box.Part(besideClock), best, Colors::Gold, 0.8f);
}

bool PageGlissade::IsToBeDrawn() const
{
    const MissionManager_G& missions = MissionManager_G::Get();
    if (!missions.IsReplayMode() || ScriptMgr().GetNbPlayers() > 1)
        return false;
    return missions.IsMissionTypeRunning(MissionType::Glissade) || !missions.IsToldAsStory();
}
