/*
 * Times a raft ride along the path of the volume and counts the sheep that the hero touches on the
 * way. Each frame Update warns of the wrong way, counts, and shows the time. Sheep holds the
 * progress: how many were passed, how many counted, and whether a leap is still to be proved; a
 * checkpoint copies it and a return puts it back. The first end volume wins and hands the results
 * to the level agent, and Abandon chooses the scene that follows a dream.
 */
#include "Missions/Mission_Dream.h"

#include "Creatures/Player_G.h"
#include "Flow/Defines.h"
#include "Flow/LevelAgent_G.h"
#include "Flow/Lines.h"
#include "Flow/ScriptManager_G.h"
#include "Interface/GlobalInGameDatas_G.h"
#include "Interface/InGamePlayer_G.h"
#include "Kernel/Console_K.h"
#include "Missions/MissionSurroundings.h"
#include "Missions/MissionVolumeAgent_G.h"
#include "Movement/CreaturesMove_G.h"
#include "Objects/GameParticleMgr_G.h"
#include "Objects/IT_COLLECT_G.h"
#include "Physics/V_RAFT.h"
#include "Physics/V_RaftMove.h"
#include "Progress/MissionRecord.h"
#include "Vocabulary/MissionRules.h"
#include "Vocabulary/Names.h"
#include "Vocabulary/Sounds.h"

namespace {

constexpr float  WrongWayPatience = 4;  // seconds
constexpr Name_K SheepMarker      = K_NameCrc("SHEEP");

/// Also while he leaps off it.
V_RaftMove* FindRaftOf(const CreaturesMove_G& hero)
{
    constexpr float highestLeap = 1.5f;

    V_RaftMove* const ridden = hero.GetRiddenRaft();
    return ridden ? ridden : V_RAFT::FindNearestFree(hero.GetPosition(), highestLeap);
}

}  // namespace

void Mission_Dream::Setup(bool restart)
{
    MissionTemplate_G::Setup(restart);
    WrongWayTime = 0;
    Sheep = SheepAtFlag = {};
    HasPassedFlag = ReachedEnd = false;
    if (restart)
        gData.Cons->InterpretLine(Lines::StartFadeFromBlack());

    if (InGamePlayer_G* const hud = InGamePlayer_G::OfFirstPlayer()) {
        // Off until ShowTime sets it to count up, in the first Update that isn't paused.
        hud->Timer.TimerMode = PageDrawTimer::Mode::Off;
        hud->Timer.RefreshShown();
    }
    ForceOnRaft = HasDefine("FORCEONNEARESTRAFT");
    OfferTimerItem();

    if (CreaturesMove_G* const hero = GetHeroMover()) {
        if (ForceOnRaft)
            hero->BoardNearestRaft(false);
        hero->TriggerIngameDialog(TalkEvent::DreamStart);
    }
}

void Mission_Dream::IssueStart()
{
    // The picture goes dark first, so that nobody sees rafts and collectables jump back to their
    // places.
    Fade::Out(0);
    V_RAFT::ResetAll();
    gData.Cons->InterpretLine(Lines::StartFadeFromBlack());
    IT_COLLECT_G::RegenerateAll();
    MissionTemplate_G::IssueStart();
}

void Mission_Dream::Update(float dt, bool paused)
{
    MissionTemplate_G::Update(dt, paused);
    if (paused)
        return;
    WatchDirection(dt);
    CountSheep();
    ShowTime();
}

void Mission_Dream::WatchDirection(float dt)
{
    const CreaturesMove_G* const hero = GetHeroMover();
    InGamePlayer_G* const        hud  = InGamePlayer_G::OfFirstPlayer();
    if (!hero || !hud || !GetVolume() || !GetVolume()->GetSons().Path.IsUsable())
        return;

    const MissionPath& path    = GetVolume()->GetSons().Path;
    const Vec3f        way     = path.GetDirectionAt(path.FindNearest(hero->GetPosition()));
    const V_RaftMove*  raft    = hero->GetRiddenRaft();
    const bool         getsOn  = raft && way.DotProduct(raft->Motion.Velocity) > 0;  // the current turns him as it likes
    // Both must fail: a raft that drifts forward is right even if he looks back, and without one
    // it is his view that counts.
    const bool         against = !getsOn && way.DotProduct(hero->GetForwardXZ()) < 0;
    // One frame in the right direction sets it back to 0, so the sign takes more than 4 seconds
    // without a break, and goes at once.
    WrongWayTime               = against ? WrongWayTime + dt : 0;
    hud->WrongWay.Shown        = WrongWayTime > WrongWayPatience;
}

void Mission_Dream::ShowTime() const
{
    InGamePlayer_G* const hud = InGamePlayer_G::OfFirstPlayer();
    // After the win the display keeps the last time.
    if (!hud || IsWon())
        return;
    hud->Timer.TimerMode = PageDrawTimer::Mode::CountsUp;
    hud->Timer.TimeLeft  = GetElapsed();
}

/// As soon as he is near enough, whichever way he goes on. Each that is counted pushes him on: who steers is faster than who only paddles.
void Mission_Dream::CountSheep()
{
    constexpr float below = 0.49f, push = 1.7f;  // the first: his raft touches the ring, and the green arrow in it flies to him

    const CreaturesMove_G* const hero = GetHeroMover();
    if (!hero || !GetVolume() || !GetVolume()->GetSons().Path.IsUsable())
        return;
    // Has to come before the loop, which moves Passed on and may set IsLeptFor for another sheep.
    CountLeap(*hero);
    const MissionPath& path = GetVolume()->GetSons().Path;
    const float        here = path.FindNearest(hero->GetPosition());
    // Passed is the index of the next sheep, so the sons have to be in the order of the path: the
    // loop stops at the first that is still ahead. Several can be dealt with in one frame.
    for (; Sheep.Passed < CountSonsNamed(SheepMarker); ++Sheep.Passed) {
        const Node_K& sheep   = *FindSonNamed(SheepMarker, Sheep.Passed);
        const Vec3f   leap    = sheep.GetWorldPosition();
        const bool    isBelow = (leap - hero->GetPosition()).GetNormXZ() < below;
        // Not touched and still ahead: wait for a later frame. With him at 0.40 of the path, a
        // sheep at 0.42 waits, while one at 0.38 that is farther off than 0.49 is missed.
        if (!isBelow && path.FindNearest(leap) >= here)
            return;
        // Missed: Passed moves on, but it isn't counted.
        if (!isBelow)
            continue;
        if (V_RaftMove* const raft = FindRaftOf(*hero))
            raft->Motion.Velocity += path.GetDirectionAt(here) * push;
        // A sheep over a hole gives its push at once, but counts only when CountLeap finds him on
        // a raft beyond it.
        Sheep.IsLeptFor = GetAgentDefine(&sheep, "OVERHOLE").has_value();
        if (!Sheep.IsLeptFor)
            Count();
    }
}

void Mission_Dream::CountLeap(const CreaturesMove_G& hero)
{
    constexpr float beyond = 0.35f;  // there whoever still sat on his raft has fallen

    const V_RaftMove* const raft = hero.GetRiddenRaft();
    // In the air or on a falling raft nothing is decided yet; the leap stays open for the next
    // frame.
    if (!Sheep.IsLeptFor || !raft || raft->IsFalling())
        return;
    const MissionPath& path = GetVolume()->GetSons().Path;
    const float        ring = path.FindNearest(FindSonNamed(SheepMarker, Sheep.Passed - 1)->GetWorldPosition());
    // Positions on the path are shares of it, so the length turns them into a distance. On a path
    // of 50, a ring at 0.40 and a hero at 0.41 are 0.5 apart, which is enough; at 0.405 it is
    // 0.25, and he waits.
    if ((path.FindNearest(hero.GetPosition()) - ring) * path.GetLength() < beyond)
        return;
    Sheep.IsLeptFor = false;
    Count();
}

void Mission_Dream::Count()
{
    // Compared exactly, so the words come when the number is reached and not with each sheep after
    // it. They can come again after a return to the flag.
    if (++Sheep.Counted == 1)
        Tell("TEXTFIRST");
    else if (Sheep.Counted == CountSonsNamed(SheepMarker))
        CheerForAll();
}

void Mission_Dream::Tell(const char* words) const
{
    constexpr float toRead = 3;

    // A volume without this define says nothing.
    if (const std::optional<DefineLine> text = GetAgentDefine(GetVolumeNode(), words))
        ScriptMgr().Hud->ShowNotice(text->Int(), toRead);
}

/// While he drifts on.
void Mission_Dream::CheerForAll() const
{
    // Needs no test: the only way here is through CountSheep, which has returned already if there
    // is no hero.
    CreaturesMove_G& hero = *GetHeroMover();
    hero.PlaySound(Sound::GameWon);
    if (GameParticleMgr_G* const particles = ScriptMgr().Particles.Get())
        particles->PlayEffect(Fx::Cheer, hero.GetNode(), true, nullptr, Bone::Head, hero.GetSkeleton());
    Tell("TEXTALL");
}

std::optional<MissionTally> Mission_Dream::GetTally() const
{
    const int flock = CountSonsNamed(SheepMarker);
    // A dream without sheep has no tally, rather than 0 of 0.
    return flock > 0 ? std::optional(MissionTally{ Sheep.Counted, flock }) : std::nullopt;
}

void Mission_Dream::OnCutsceneStarted(Name_K cutScene)
{
    MissionTemplate_G::OnCutsceneStarted(cutScene);
    // The raft mustn't stop in the scene after the win, so it is sent on along the path.
    if (IsWon() && GetVolume())
        SendHeroRaftAlong(GetVolume()->GetSons().Path);
}

void Mission_Dream::OnVolumeEntered(VolumeAgent_K& volume, HandleTo<Agent_K> agent)
{
    if (!IsFirstEndVolume(volume))
        return;
    // The scene that follows tells them.
    ScriptMgr().LevelAgent->SetTextValue(K_NameCrc("counted"), std::to_string(Sheep.Counted));
    ScriptMgr().LevelAgent->SetTextValue(K_NameCrc("runtime"), std::to_string(std::lround(GetElapsed())));
    OnSuccess();
    // Asks for the result instead of assuming it; points, record and the choice of scene in
    // Abandon depend on it.
    ReachedEnd = IsWon();
    if (const std::optional<MissionTally> tally = GetTally())  // its result is told in the level that follows
        GetRecord()->CurrentTally = tally->GetText();
    // Asked before RecordResult enters this ride in the record.
    ScriptMgr().LevelAgent->SetTextValue(K_NameCrc("tobeat"), FormatBestTime(GetTimeToBeat(*GetRecord())));
    if (ReachedEnd && GetPlayMode() == PlayMode::Story) {  // whoever dreams it again finds his time in the list of levels
        EarnPointsForTime(*GetRecord());
        GetRecord()->RecordResult();
    }
    OfferHeroTalk(TalkEvent::SubEnd);
}

void Mission_Dream::OnPlayerAdded(Creatures_G& player)
{
    if (ForceOnRaft && player.GetCreatureMover())
        player.GetCreatureMover()->BoardNearestRaft(false);
}

void Mission_Dream::OnCheckpoint(Creatures_G& creature, VolumeAgent_K& checkpoint)
{
    // Copies all of it, so that the index of the next sheep fits the place to which he returns.
    SheepAtFlag   = Sheep;
    HasPassedFlag = true;
}

/// His raft comes along, and what he has counted up to there stays counted. Who is back at the start begins anew, with the clock, too.
void Mission_Dream::OnReturnedToCheckpoint(Creatures_G& creature)
{
    // Without a flag this is still the empty state from Setup. With one, sheep beyond it can be
    // counted again, as Passed goes back too.
    Sheep = SheepAtFlag;
    if (!HasPassedFlag)
        Elapsed = 0;
    IT_COLLECT_G::RegenerateAll();  // the rings of the others shine again
    // Before he boards: the rafts have to be back at their places when the nearest is looked for.
    V_RAFT::ResetAll();
    CreaturesMove_G* const hero = creature.GetCreatureMover();
    if (hero && hero->IsPlayer())
        static_cast<Player_G&>(creature).RaftBonus = {};  // an orange arrow has turned his steering round for long enough
    if (HasPassedFlag && ForceOnRaft && hero && GetVolume() && hero->BoardNearestRaft(true))
        SendHeroRaftAlong(GetVolume()->GetSons().Path);
}

MissionTemplate_G::AfterDeath Mission_Dream::OnPlayerDeath(Creatures_G& creature)
{
    if (ForceOnRaft && creature.GetCreatureMover())
        creature.GetCreatureMover()->BoardNearestRaft(false);
    // A death doesn't end the mission; in the story OnPlayerRespawn makes it a loss afterwards.
    return AfterDeath::GoesOn;
}

void Mission_Dream::OnPlayerRespawn()
{
    if (GetPlayMode() == PlayMode::Story)
        OnFailure(false);
}

bool Mission_Dream::GetChangeLevel(MissionDestination& destination) const
{
    // Without a next level the destination stays untouched.
    if (GetNextLevelName().empty())
        return false;
    destination = GetDestination();
    return true;
}

void Mission_Dream::Abandon()
{
    MissionTemplate_G::Abandon();
    if (InGamePlayer_G* const hud = InGamePlayer_G::OfFirstPlayer())
        hud->WrongWay.Shown = false;  // nobody else would take it away

    // Only a dream of the story that was finished or lost has a scene after it; who leaves halfway
    // gets none.
    if (GetPlayMode() != PlayMode::Story || GetCurrentWorldName().find("DREAM") == std::string::npos || (!ReachedEnd && !IsLost()))
        return;
    if (const std::optional<DefineLine> scene = GetAgentDefine(GetVolumeNode(), ReachedEnd ? Rule::DreamWinScene : Rule::DreamLoseScene))
        ScriptMgr().LevelAgent->SetStartCutScene(scene->Text(0), scene->Text(1));
}
