/*
 * Runs a mission of gathering: it counts the collectables, keeps a limited number of them in sight
 * and succeeds at the end volume. Setup lays them out and calls Recount, which takes Collected
 * from the items themselves; each find goes through OnItemCollected and Recount again. Success can
 * come from entering the end volume or from the last find made while standing in it, both through
 * SucceedAtEnd. The talk volume, the smell trail and the blocking of event volumes follow from
 * Collected and Total, so these have to be up to date first.
 */
#include "Missions/Mission_Tutorial.h"

#include "Creatures/Creatures_G.h"
#include "Creatures/EnemyGenerator_G.h"
#include "Flow/Defines.h"
#include "Flow/LevelAgent_G.h"
#include "Flow/Lines.h"
#include "Flow/ScriptManager_G.h"
#include "Interface/Fade.h"
#include "Interface/GlobalInGameDatas_G.h"
#include "Kernel/Console_K.h"
#include "Missions/MissionSurroundings.h"
#include "Missions/MissionVolumeAgent_G.h"
#include "Movement/CreaturesMove_G.h"
#include "Objects/IT_COLLECT_G.h"
#include "Vocabulary/MissionRules.h"
#include "Vocabulary/Names.h"
#include "Vocabulary/Texts.h"
#include "Volumes/EvenementVolAgent_G.h"

namespace {

constexpr int UsuallyVisible = 3;
// Seconds.
constexpr float FirstHintDelay = 300, LaterHintDelay = 120;
constexpr int   HintShownFor = 12;

constexpr Name_K ItemsLeft  = K_NameCrc("apples");  // in texts
constexpr Name_K TalkVolume = K_NameCrc("TT_BORIN");

bool IsDroppedByEnemy(const Node_K& item)
{
    return ScriptMgr().Enemies && ScriptMgr().Enemies->FindGeneratorById(item.Father);
}

void ShowHint(int text, int seconds)
{
    gData.Cons->Execute(Lines::AddInGameTextInfos(text, seconds));
}

}  // namespace

void Mission_Tutorial::Setup(bool restart)
{
    MissionTemplate_G::Setup(restart);
    KeepsCheckpoints = HasDefine("MISSIONRAFT");
    Total            = FindCollectables(true).GetCount();
    // A restart, also the one from RespawnAtCheckpoint, doesn't lay the items out again; Recount
    // then goes by what each item says of itself.
    if (!restart)
        LayOutCollectables();

    const std::optional<DefineLine> visible = GetAgentDefine(GetVolumeNode(), Rule::VisibleFinds);
    VisibleCount                            = visible ? visible->Int() : UsuallyVisible;
    NeedsAll                                = HasDefine("NEEDALLCOLLECT");

    // The first start stores where he stands, so a restart before any checkpoint has a place to
    // put him back to.
    if (CreaturesMove_G* const hero = GetHeroMover(); hero && restart)
        hero->TeleportOriented(CheckpointPosture.Position, CheckpointPosture.Rotation);
    else if (hero)
        CheckpointPosture = Posture::Of(*GetHeroNode());

    IdleTime  = 0;
    HintDelay = FirstHintDelay;
    Recount(true);
    // Needs the Collected that Recount has just set. At a first start with nothing to collect, 0
    // equals 0, and the check on Collected keeps the talk disabled.
    EnableTalk((restart || Collected > 0) && Collected == Total);
}

void Mission_Tutorial::LayOutCollectables()
{
    if (Node_K* const node = GetVolumeNode())
        node->InsertInWorld(true);
    LayOut(FindCollectables(true));
    // Items below an enemy generator are taken out of the world at first.
    for (IT_COLLECT_G* const item : FindCollectables(true)) {
        if (IsDroppedByEnemy(*item->GetNode().Get()))
            item->GetNode()->RemoveFromWorld(true);
    }
}

void Mission_Tutorial::Recount(bool appear)
{
    const DynArray_K<IT_COLLECT_G*> items = FindCollectables(true);
    Collected                             = static_cast<int>(std::ranges::count_if(items, &IT_COLLECT_G::IsCollected));
    ScriptMgr().LevelAgent->SetTextValue(ItemsLeft, std::to_string(Total - Collected));
    // The count and its text are still kept up; only showing and hiding is left alone.
    if (VisibleCount < 0)
        return;

    const auto first = std::ranges::find_if_not(items, &IT_COLLECT_G::IsCollected);
    for (auto place = first; place != items.end(); ++place) {
        IT_COLLECT_G& item = **place;
        Node_K&       node = *item.GetNode().Get();
        if (item.IsCollected())
            continue;
        // The window is counted from the first item not collected, and collected ones inside it
        // use up places. With 3 visible and items 0 and 2 collected, it covers 1 to 3: items 1 and
        // 3 are there, 4 and later are not.
        if (place - first >= VisibleCount) {
            node.RemoveFromWorld(true);
        } else if (appear || node.Flags.Has(NodeFlag::OutOfWorld)) {
            // During play this is reached only for items that were out of the world, so those
            // already in sight aren't shown anew.
            item.Show(!appear);  // with a fade only at the start
            node.InsertInWorld(false);
        }
    }
}

void Mission_Tutorial::EnableTalk(bool enabled)
{
    const Node_K* const node = FindWorldNode(TalkVolume).Get();
    // Does nothing if the level has no such node or its agent is of another type.
    if (auto* const talk = node ? dynamic_cast<EvenementVolAgent_G*>(node->AgentHdl.Get()) : nullptr)
        talk->IsEnabled = enabled;
}

void Mission_Tutorial::Update(float dt, bool paused)
{
    constexpr float lingering = 1;  // seconds

    if (const CreaturesMove_G* const hero = GetHeroMover(); hero && hero->GetState() == State::SmelloSearch)
        ScriptMgr().Hud->EndInGameText(TextId::CollectHint, lingering);  // he follows it
    if (!paused)
        IdleTime += dt;
    // The first hint comes after 300 seconds without a find, later ones after 120. A find sets
    // IdleTime back but not HintDelay; only Setup does that.
    if (IdleTime <= HintDelay)
        return;

    ShowHint(TextId::CollectHint, HintShownFor);
    IdleTime  = 0;
    HintDelay = LaterHintDelay;
}

void Mission_Tutorial::OnGameLogicStarted()
{
    if (!IsStarted())
        return;
    LayOutCollectables();
    Recount(true);
    EnableTalk(false);
}

void Mission_Tutorial::OnItemCollected(IT_COLLECT_G& item, Creatures_G* collector)
{
    if (!IsStarted())
        return;  // its things aren't laid out yet

    // Tells the last find from other things picked up later, when Collected equals Total as well:
    // the task is shown only if the count has just risen to it.
    const int  before = Collected;  // other things are found too
    const bool isOwn  = std::ranges::count(FindCollectables(true), &item) > 0;
    // Before Recount, which asks each item whether it is collected.
    if (isOwn)
        item.NoteCollected();
    Recount(false);
    IdleTime = 0;
    if (CreaturesMove_G* const mover = collector ? collector->GetCreatureMover() : nullptr)
        mover->TriggerIngameDialog(TalkEvent::CollectStar);
    if (Collected == Total) {
        EnableTalk(true);
        EndTellingAboutFirst(GetVolumeNode());
        if (IsAtEnd)
            SucceedAtEnd();
        else if (before < Total)
            ScriptMgr().Hud->ShowTask(TextId::AllFound);
    } else if (isOwn) {
        TellAboutFirst(GetVolumeNode(), item);
        if (const std::optional<int> text = GetWordsNow())
            ScriptMgr().Hud->ShowNotice(*text, 0);
    }
}

void Mission_Tutorial::OnVolumeEntered(VolumeAgent_K& volume, HandleTo<Agent_K> agent)
{
    if (!IsFirstEndVolume(volume))
        return;
    IsAtEnd = true;
    SucceedAtEnd();
}

void Mission_Tutorial::OnVolumeLeft(VolumeAgent_K& volume, HandleTo<Agent_K> agent)
{
    // Leaving another volume keeps the flag as it is.
    IsAtEnd &= !IsFirstEndVolume(volume);
}

void Mission_Tutorial::SucceedAtEnd()
{
    // Without NeedsAll he may finish with items left. OnItemCollected calls this again, so he
    // needn't leave and come back after the last find.
    if (NeedsAll && Collected < Total)
        return;
    for (const int hint : { TextId::CollectHint, TextId::AllFound })
        ScriptMgr().Hud->EndInGameText(hint, 0);
    OnSuccess();
}

void Mission_Tutorial::OnCheckpoint(Creatures_G& creature, VolumeAgent_K& checkpoint)
{
    if (KeepsCheckpoints && creature.GetNode())
        CheckpointPosture = Posture::Of(*creature.GetNode().Get());
}

bool Mission_Tutorial::RespawnAtCheckpoint(Creatures_G& creature)
{
    if (!KeepsCheckpoints)
        return false;

    Fade::In(Fade::UsualTime);
    if (CreaturesMove_G* const hero = GetHeroMover())
        hero->TeleportOriented(CheckpointPosture.Position, CheckpointPosture.Rotation);
    ResetHeroCamera();
    // Comes after the move and recounts the items; it also starts the hint times afresh.
    Setup(true);
    return true;
}

bool Mission_Tutorial::GetSmellTarget(Vec3f& position) const
{
    // With all found the trail leads to the end, otherwise to the first item not collected, where
    // the window of Recount begins.
    if (Collected >= Total)
        return GetEndPosition(position);

    for (const IT_COLLECT_G* const item : FindCollectables(true)) {
        if (!item->IsCollected()) {
            position = item->GetNode()->GetWorldPosition();
            return true;
        }
    }
    return false;
}

std::optional<int> Mission_Tutorial::GetWordsNow() const
{
    const std::optional<DefineLine> texts = GetAgentDefine(GetVolumeNode(), Rule::OnwardTexts);
    const DynArray_K<IT_COLLECT_G*> finds = FindCollectables(true);
    const auto                      next  = static_cast<int>(std::ranges::find_if_not(finds, &IT_COLLECT_G::IsCollected) - finds.begin());
    // Texts go by the items' order: with only item 0 collected, next is 1 and text 0 is told. If
    // item 0 is still missing, next is 0 and nothing is told, however many others were found.
    return texts && next > 0 && texts->Has(next - 1) ? std::optional(texts->Int(next - 1)) : std::nullopt;
}

bool Mission_Tutorial::BlocksEventVolume(const VolumeAgent_K& volume) const
{
    const Node_K* const node = volume.GetNode().Get();
    if (!node)
        return false;
    // The talk waits for the last find, while volumes directly below the mission's are blocked
    // from then on. The check on Father keeps a node without one from matching a missing mission
    // volume.
    if (node->GetNameId() == TalkVolume)
        return Collected < Total;
    return node->Father && node->Father == GetVolumeNode() && Collected == Total;
}

void Mission_Tutorial::Abandon()
{
    MissionTemplate_G::Abandon();
    // Found or not, all go, and the count of those left goes from the texts.
    for (const IT_COLLECT_G* const item : FindCollectables(true))
        item->GetNode()->RemoveFromWorld(true);
    ScriptMgr().LevelAgent->RemoveTextValue(ItemsLeft);
}
