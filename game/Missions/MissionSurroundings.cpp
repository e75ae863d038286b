/*
 * Small helpers through which missions reach the first player, the defines of a node, the times to
 * beat, the pages and texts on screen, and the cut-scenes. They look things up afresh through
 * ScriptMgr() and gData on each call and keep no pointers, so a hero or level that has gone shows
 * up as null, empty or the usual value. The functions about time build on each other:
 * GetTimeToBeat() picks the goal, AwaitsFirstFastRun() judges it, and EarnPointsForTime() pays for
 * it. Only SceneWatch carries state from one call to the next.
 */
#include "Missions/MissionSurroundings.h"

#include "Agents/CameraAgent_K.h"
#include "Agents/RtcAgent_K.h"
#include "Camera/CameraMove_G.h"
#include "Creatures/Player_G.h"
#include "Flow/Calm.h"
#include "Flow/Defines.h"
#include "Flow/Lines.h"
#include "Flow/ScriptExternals_G.h"
#include "Flow/ScriptManager_G.h"
#include "Games/Game_K.h"
#include "Guidance/Smell_G.h"
#include "Interface/GlobalInGameDatas_G.h"
#include "Interface/Pages/PageCollect.h"
#include "Kernel/ClassManager_K.h"
#include "Kernel/Console_K.h"
#include "Missions/MissionManager_G.h"
#include "Missions/MissionPath.h"
#include "Missions/MissionVolumeAgent_G.h"
#include "Movement/CreaturesMove_G.h"
#include "Objects/IT_COLLECT_G.h"
#include "Physics/V_RaftMove.h"
#include "Progress/GameMgr_G.h"
#include "Progress/LevelData_G.h"
#include "Progress/MissionRecord.h"
#include "Scene/Geometry/CollisionVol_K.h"
#include "Scene/Object_K.h"
#include "Vocabulary/MissionRules.h"

CreaturesMove_G* GetHeroMover()
{
    const Player_G* const hero = ScriptMgr().GetPlayer();
    return hero ? hero->GetCreatureMover() : nullptr;
}

Node_K* GetHeroNode()
{
    const Player_G* const hero = ScriptMgr().GetPlayer();
    return hero ? hero->GetNode().Get() : nullptr;
}

void ResetHeroCamera()
{
    const Player_G* const hero = ScriptMgr().GetPlayer();
    if (!hero || !hero->GetGame())
        return;
    if (CameraAgent_K* const camera = hero->GetGame()->GetCameraAgent(hero->GetPlayerIndex()))
        camera->Reset();
}

void ShowHeroHisWay()
{
    const Player_G* const      player = ScriptMgr().GetPlayer();
    CreaturesMove_G* const     hero   = GetHeroMover();
    CameraMove_G* const        camera = player ? player->GetCamera() : nullptr;
    const std::optional<Vec3f> next   = ScriptMgr().Smells->FindNextBend();
    // All three are needed before anything is changed, so he is never turned without the camera
    // following.
    if (!hero || !camera || !next)
        return;
    // The bend gives x and z, his own position gives the height: he turns on the level even if the
    // way climbs or drops.
    hero->TurnToward({ next->x, hero->GetPosition().y, next->z });
    CameraCommand behind;
    behind.Snap = true;
    camera->SendCommand(CameraOrder::FollowPlayer, behind);
}

void OfferHeroTalk(Name_K event)
{
    if (CreaturesMove_G* const hero = GetHeroMover())
        hero->TriggerIngameDialog(event);
}

void SendHeroRaftAlong(const MissionPath& path)
{
    CreaturesMove_G* const hero = GetHeroMover();
    V_RaftMove* const      raft = hero ? hero->GetRiddenRaft() : nullptr;
    if (!raft || !path.IsUsable())
        return;
    // What he has done to be faster is over: else he would be out of the picture soon.
    hero->Raft.StrokeTime = 0;
    hero->Raft.IsStroking = false;
    if (Player_G* const player = ScriptMgr().GetPlayer())
        player->RaftBonus.Speed = 0;
    // Place and direction come from the same spot of the path, the one nearest to him, so the raft
    // is in the middle and points along the way there.
    const float here = path.FindNearest(hero->GetPosition());
    raft->SendAlong(path.GetPointAt(here), path.GetDirectionAt(here));
    // The seat is asked for only after the raft has been sent along; read earlier, it would belong
    // to the raft's old place.
    hero->TeleportOrientedAndHold(raft->GetSeatPosition(), raft->Motion.Orientation);
}

Name_K GetObjectName(const Node_K* node)
{
    return node && node->Object ? node->Object->GetNameId() : 0;
}

bool IsCharacter(const std::string& name)
{
    return !name.empty() && ScriptMgr().FindCharacterIndex(name) >= 0;
}

std::string GetDefineText(const Node_K* node, std::string_view key)
{
    // An empty line stands in for a missing define, so callers can't tell "no define" from "define
    // without a value".
    return GetAgentDefine(node, key).value_or(DefineLine()).Text();
}

bool IsInBoxOf(const Node_K& volume, const Vec3f& place)
{
    // The cast is unchecked: the node must have an object, and it must be a collision volume.
    // Boxes after the first are ignored, and a volume without boxes contains nothing.
    const auto& shape = static_cast<const CollisionVol_K&>(*volume.Object);
    return shape.GetBoxCount() > 0 && shape.GetBox(volume, 0).ContainsPoint(place);
}

int GetGoal(const Node_K* volume, int usual)
{
    const std::optional<DefineLine> goal = GetAgentDefine(volume, Rule::Goal);
    // A "GOAL" of 0 or less counts as 1, so that a mission can't be won with nothing done. The
    // usual number is passed on unclamped.
    return goal ? std::max(goal->Int(), 1) : usual;
}

float GetDefineNumber(const Node_K* volume, std::string_view key, float usual)
{
    const std::optional<DefineLine> line = GetAgentDefine(volume, key);
    // The usual number serves twice: without the define, and as the fallback for a define whose
    // value isn't given.
    return line ? line->FloatOr(usual) : usual;
}

float GetTimeToBeat(const MissionRecord& game)
{
    const MissionVolumeAgent_G* const volume = MissionVolumeAgent_G::FindByMission(&game);
    const std::optional<DefineLine>   asked  = volume ? GetAgentDefine(volume->GetNode().Get(), Rule::TimeToBeat) : std::nullopt;
    const float                       best   = game.Best[0].Time;
    // Tried in the order written, up to the first gap. With "60 50 40" and no best time (below 0)
    // the goal is 60; with a best of 45 both 60 and 50 are passed over and it is 40. With a best
    // of 30 none is left and the 30 itself is returned below.
    for (int i = 0; asked && i < static_cast<int>(asked->Values.size()) && asked->Has(i); ++i)
        if (const float time = asked->Float(i); time > 0 && (best < 0 || time <= best))
            return time;
    return K_MaxFloat(best, 0);
}

bool AwaitsFirstFastRun(const MissionRecord& game)
{
    const float asked = GetTimeToBeat(game);
    // With a goal of 40 and a best of 45 this is true. With a best of 30 that nothing on the list
    // undercuts, the goal is that same 30 and it is false.
    return asked > 0 && (game.Best[0].Time < 0 || asked < game.Best[0].Time);  // else it is his own
}

bool EarnPointsForTime(const MissionRecord& game)
{
    // Both conditions compare with Best[0]. Goal 40, best 45, run 39.5: points. Were the 39.5
    // entered as best already, the goal would be 39.5 too and the run would no longer be below it.
    // A negative current time never counts.
    const bool         isBeaten = game.CurrentTime >= 0 && game.CurrentTime < GetTimeToBeat(game);
    const bool         isFirst  = AwaitsFirstFastRun(game);
    PurchaseCatalogue& shop     = ScriptMgr().GameMgr->Shop;
    if (isBeaten && isFirst)
        IsReplayMode() ? shop.AddSavedPoints(PurchaseCatalogue::PointsForBestRun) : shop.AddPoints(PurchaseCatalogue::PointsForBestRun);
    return isBeaten && isFirst;
}

std::string GetCurrentWorldName()
{
    const LevelData_G* const level = ScriptMgr().CurrentLevel.Get();
    return level ? level->WorldName : std::string();
}

void QueueTextBox(int text)
{
    constexpr int withCompanion = 165, alone = -1;

    gData.Cons->InterpretLine(Lines::AddTextInfos(ScriptMgr().IsLevelSWOpen() ? withCompanion : alone, text));
    gData.Cons->InterpretLine(Lines::Void());
}

void ShowCountOn(PageCollect& page, int count, int total, const Node_K* target)
{
    page.SetCount(count, total, target ? std::optional(target->GetWorldPosition()) : std::nullopt);
}

void TellAboutFirst(const Node_K* kind, const IT_COLLECT_G& item)
{
    if (const std::optional<DefineLine> request = GetAgentDefine(kind, Rule::AsideText))
        IsNewToPlayer(request->Int());  // no longer, now that he has one
    const std::optional<DefineLine> text    = GetAgentDefine(kind, "FIRSTFIND");
    const MissionTemplate_G* const  mission = MissionManager_G::Get().GetTopMission();
    // Leaves before IsNewToPlayer() is asked about the text, so the text isn't used up during such
    // a mission and can still come with a later find.
    if (!text || (mission && mission->CanBeLeft()))
        return;
    // Older saved games know what was told by its class.
    const auto mark =
        std::ranges::find(ScriptMgr().CollectableMarks, gData.ClassMgr->GetClassRecord(item.GetHandle())->Class, &ClassMark::Class);
    // The question about newness comes last, because asking it also uses it up. A class without a
    // mark counts as not told yet.
    if ((mark == ScriptMgr().CollectableMarks.end() || !mark->Shown) && IsNewToPlayer(text->Int()))
        ScriptMgr().Hud->ShowNews(text->Int(), 0);
}

void EndTellingAboutFirst(const Node_K* volume)
{
    if (const std::optional<DefineLine> text = GetAgentDefine(volume, "FIRSTFIND"))
        ScriptMgr().Hud->EndInGameText(text->Int(), 0);
}

void ShowIconsOn(PageCollect& page, const MissionVolumeAgent_G& volume)
{
    // The first icon goes everywhere, then the second and third replace it in their own places, so
    // this order matters. Without icons the page is left as it is.
    const int count = volume.CountIcons();
    if (count >= 1)
        page.SetAllIcons(volume.GetIcon(0));
    if (count >= 2)
        page.SetIcon(volume.GetIcon(1));
    if (count >= 3)
        page.SetSecondIcon(volume.GetIcon(2));
}

bool WillBePlayed(const CutSceneCue& scene)
{
    return scene.IsSet() && !ScriptMgr().Debug.CheatNoRtc;
}

bool PlayLevelScene(const CutSceneCue& scene)
{
    return scene.IsSet() && PlayRtcByName(scene.Name, GetCurrentWorldName(), scene.Father);
}

RtcAgent_K* FindCutSceneAgent(const Game_K* game, Name_K cutScene)
{
    // Without a game the loop doesn't run. Slots may be empty, so each agent is checked before its
    // name is read.
    for (int slot = 0; game && slot < game->GetRtcAgentCount(); ++slot) {
        RtcAgent_K* const agent = game->GetRtcAgent(slot);
        if (agent && agent->GetRtcName() == cutScene)
            return agent;
    }
    return nullptr;
}

bool SceneWatch::IsInVain(float dt)
{
    constexpr float patience = 0.5f;  // seconds

    // A single moment of activity starts the count afresh. With steps of 0.2 the sum goes 0.2,
    // 0.4, 0.6, and the third idle call reports.
    IdleTime = IsSceneAtWork() ? 0 : IdleTime + dt;
    if (IdleTime < patience)
        return false;
    // Starts over after reporting, so a caller that goes on asking hears it once per spell of
    // patience and not on each call.
    IdleTime = 0;
    return true;
}
