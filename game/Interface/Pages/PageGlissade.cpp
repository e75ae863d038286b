/*
 * Shows the time of a slide, or of a game outside the story, with the player's name and the time
 * to beat next to it. Update finds the mission and copies its time, place and championship data
 * into members; Draw lays these out. When no mission is found they keep their last values, and an
 * empty Text hides the whole page.
 */
#include "Interface/Pages/PageGlissade.h"

#include "Flow/ScriptManager_G.h"
#include "Interface/GlobalInGameDatas_G.h"
#include "Interface/Words.h"
#include "Missions/MissionManager_G.h"
#include "Missions/MissionSurroundings.h"
#include "Progress/ChampionshipToBePlayed.h"
#include "Progress/MissionRecord.h"

namespace {

enum Item { Panel, Clock };
constexpr int PanelBitmap = 15;

// In the story only a slide counts. Outside it, the first started mission that isn't of type
// Global is taken.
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

/// Of who plays alone, for as long as he can still beat it.
std::string DescribeTimeToBeat(const MissionRecord* game)
{
    const float time = game ? GetTimeToBeat(*game) : 0;
    return time > 0 ? std::string(GetWords(TextId::TimeToBeat)) + ":\n" + FormatBestTime(time) : "";
}

}  // namespace

void PageGlissade::SetOwner(InGamePlayer_G& owner)
{
    InterfacePage::SetOwner(owner);
    // A first place: Update overwrites X and Y with those of the mission, while width and height
    // stay.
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

    const ChampionshipToBePlayed* const championship = ChampionshipToBePlayed::GetInTurns();
    const MissionRecord* const          turn         = championship ? mission->GetRecord() : nullptr;
    const float                         time         = turn ? turn->CurrentTime : mission->GetElapsed();
    // Exactly 0 without a running signal empties the text; during the signal 0 is written as a
    // time. A negative time leaves the text as it was.
    if (time == 0 && !ScriptMgr().Hud->Signal.IsRunning())
        Text.clear();  // his card is about to come
    else if (time >= 0)
        Text = FormatTime(time, true);
    Box.X = mission->GetTimerPageX();
    Box.Y = mission->GetTimerPageY();

    Name        = championship ? championship->GetPlayerName() : "";
    ColorOfName = championship ? championship->GetPlayerColor() : Colors::White;
    TimeToBeat  = championship ? championship->DescribeTimeToBeat('\n') : DescribeTimeToBeat(mission->GetRecord());
}

void PageGlissade::Draw(Viewport_K& viewport)
{
    constexpr float ofName = 0.42f, ofBest = 0.7f;  // heights
    constexpr float gap = 0.22f;                    // beside the clock's panel, which keeps its shape

    if (Text.empty())
        return;
    InterfacePage::Draw(viewport);

    const bool isAtFoot = Box.Y > 0.5f;
    // The labels stack away from the clock. With the clock at the top, the name takes 0.78 to 1.2
    // of the box's height and the time to beat 1.2 to 1.9; at the foot they go from 0.22 up to
    // -0.2 and on to -0.9.
    float      edge     = isAtFoot ? gap : 1 - gap;
    const auto add      = [&](std::string_view text, const Color4f& color, float height, float scale) {
        // An empty text takes no height, so without a name the time to beat closes up to the
        // clock.
        if (text.empty())
            return;
        DrawLabel(Box.Part({ 0.04f, isAtFoot ? edge - height : edge, 0.92f, height }), text, color, scale);
        edge += isAtFoot ? -height : height;
    };
    add(Name, ColorOfName, ofName, 1);
    add(TimeToBeat, Colors::Gold, ofBest, 0.8f);
}

bool PageGlissade::IsToBeDrawn() const
{
    const MissionManager_G& missions = MissionManager_G::Get();
    if (!missions.IsReplayMode() || ScriptMgr().GetNbPlayers() > 1)
        return false;
    return missions.IsMissionTypeRunning(MissionType::Glissade) || !missions.IsToldAsStory();
}
