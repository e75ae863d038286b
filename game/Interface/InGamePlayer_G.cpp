/*
 * Runs one player's HUD. Start fills the page list and hands each page its owner; Update first
 * asks the pages whether they are wanted and then advances their opening or closing; Draw paints
 * the open ones in list order, with the fade on top. Apart from the pages, the state kept here is
 * the reference of the guide mission. Until Start has run the page list is empty, and the loops
 * over it do nothing.
 */
#include "Interface/InGamePlayer_G.h"

#include "Creatures/Player_G.h"
#include "Flow/ScriptManager_G.h"
#include "Interface/ActionHelper_G.h"
#include "Missions/MissionManager_G.h"
#include "Progress/LevelAdvancement_G.h"

#include <algorithm>

namespace {

bool IsLeftToWin(const MissionRecord* mission)
{
    return mission && mission->IsOpen() && !mission->IsWon();
}

MissionRecord* FindNextMission()
{
    // The search has a fixed order: a top mission whose type has a priority above 1, then the
    // auto-completion record, then the first guidable mission of the level that is open and not
    // won. A top mission of priority 1 or less is passed over here.
    constexpr int ordinaryPriority = 1;

    MissionManager_G& missions = MissionManager_G::Get();
    if (const MissionTemplate_G* const top = missions.GetTopMission();
        top && GetMissionTypeEntry(top->GetType()).Priority > ordinaryPriority)
        return top->GetRecord();
    if (missions.HasAutoCompletionRecord())
        return missions.GetAutoCompletionRecord();

    if (LevelAdvancement_G* const level = ScriptMgr().GetCurrentLevelData())
        for (MissionRecord& mission : level->Missions)
            if (IsLeftToWin(&mission) && GetMissionTypeEntry(mission.Type).CanGuide)
                return &mission;
    return nullptr;
}

}  // namespace

InGamePlayer_G* InGamePlayer_G::OfFirstPlayer()
{
    const Player_G* const player = ScriptMgr().GetPlayer(0);
    return player ? player->GetHud() : nullptr;
}

void InGamePlayer_G::Init()
{
    BaseInGameDatas_G::Init();
    SetGroup(UpdateGroup::Hud);
}

void InGamePlayer_G::Start()
{
    Pages = {
        &Energy,     &Collect,   &Colony, &Container, &Task,       &Match,    &Timer,     &TimeCount, &MiniGameGauge,
        &JudgeGauge, &WrongWay,  &Radar,  &Sight,     &Danger,     &ShakePad, &Stopwatch, &Orders,    &Trial,
        &CakeTrack,  &CakeGauge, &Plates, &Soup,      &SoupChoice, &Potatoes, &Plums,     &Pause,
    };
    Container.Above = &Task;
    Collect.Above   = &Container;
    Colony.Above    = &Collect;
    Plums.Above     = &Colony;

    LookUpMaterials();
    for (InterfacePage* const page : Pages)
        page->SetOwner(*this);
    UpdateInterfacesToBeDrawn();
}

void InGamePlayer_G::Reset()
{
    StopFade(false);
    for (InterfacePage* const page : Pages)
        page->Reset();
}

void InGamePlayer_G::AttachToViewport(int index)
{
    DeactivateDraw();
    if (index >= 0)
        ActivateDraw(index);
}

void InGamePlayer_G::UpdateInterfacesToBeDrawn()
{
    for (InterfacePage* const page : Pages)
        page->RefreshShown();
    ChooseGuide();
}

/// Only when the last one is done with: each time that a container is asked, it opens one more of its missions.
void InGamePlayer_G::ChooseGuide()
{
    // A reference that resolves to null also counts as done with, so a search follows at each call
    // until one is found.
    if (!IsLeftToWin(GetGuideRecord()))
        GuideReference = MissionRecord::GetReference(FindNextMission());
}

MissionRecord* InGamePlayer_G::GetGuideRecord() const
{
    return MissionRecord::FromReference(GuideReference);
}

void InGamePlayer_G::Update(float dt)
{
    UpdateFade(dt);
    // RefreshShown would overwrite Shown, so WrongWay keeps here whatever was last written to it.
    for (InterfacePage* const page : Pages)
        if (page != &WrongWay)
            page->RefreshShown();
    // A second loop, so that each page's Update compares its state with the Shown of this frame.
    for (InterfacePage* const page : Pages)
        page->Update(dt);
}

void InGamePlayer_G::CloseWhatIsOver()
{
    // Clear goes straight to Closed and skips CloseTime. IsToBeDrawn is asked afresh, because
    // Shown may still hold the answer of the last refresh.
    for (InterfacePage* const page : Pages)
        if (page != &WrongWay && page->IsOpen() && !page->IsToBeDrawn())
            page->Clear();
}

bool InGamePlayer_G::IsWatched(const Rect2D& box) const
{
    constexpr Rect2D onSlide[] = { { 0, 0, 1, 0.09f }, { 0.25f, 0.45f, 0.5f, 0.55f } };  // hearts and clock; himself, and what he comes to

    if (MissionManager_G::Get().IsMissionTypeRunning(MissionType::Glissade)
        && std::ranges::any_of(onSlide, [&](const Rect2D& part) { return VirtualScreen.Part(part).Overlaps(box); }))
        return true;
    // A page that is closing has lost Shown, so it no longer keeps a text away, though it is still
    // drawn.
    return std::ranges::any_of(Pages, [&](const InterfacePage* page) {
        const auto isThere = [&](const InterfaceItem& item) { return !item.Hidden && item.GetRect().Overlaps(box); };
        return page->Shown && (VirtualScreen.Part(page->Stage).Overlaps(box) || std::ranges::any_of(page->Items, isThere));
    });
}

void InGamePlayer_G::Draw(Viewport_K& viewport)
{
    const bool isResultDue = AfterMission::Get().IsCardDue();  // until it is read, he doesn't look as if he could run
    if (!IsHudHidden() && !isResultDue) {
        DrawPages(viewport);
        if (const ActionHelper_G* const hints = ScriptMgr().ActionHints.Get())
            hints->DrawFor(PlayerIndex, viewport);
    }
    // Outside the condition above: the fade is drawn even when the pages are hidden or a result is
    // due.
    if (!ScriptMgr().Debug.NoFadeAndStrip)
        DrawFade(Canvas(viewport));
}

void InGamePlayer_G::DrawPages(Viewport_K& viewport)
{
    for (InterfacePage* const page : Pages) {
        DrawOpacity = page->GetOpacity();
        if (page->IsOpen())
            page->Draw(viewport);
    }
    // DrawOpacity is shared by what this HUD draws; without this, later drawing would keep the
    // last page's opacity.
    DrawOpacity = 1;
}
