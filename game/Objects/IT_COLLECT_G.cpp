/*
 * Decides who may take a collectable and what follows from it. Registration gives it a save key,
 * its settings and its home; a touch then goes through CanCollect to Collect, which takes it out
 * of the world, scores it, tells the missions and runs its break actions. WasCollected, IsEnabled
 * and IsReady are the gates that CanCollect checks, while the mover does the flying, popping and
 * blinking. The static functions work on the shared list All, which an item leaves when it is
 * disabled or unregistered.
 */
#include "Objects/IT_COLLECT_G.h"

#include "Creatures/EnemyGenerator_G.h"
#include "Creatures/Player_G.h"
#include "Flow/Defines.h"
#include "Flow/ScriptManager_G.h"
#include "Interface/GlobalInGameDatas_G.h"
#include "Kernel/ClassManager_K.h"
#include "Kernel/Console_K.h"
#include "Missions/MissionManager_G.h"
#include "Movement/CreaturesMove_G.h"
#include "Movement/PlayerMove_G.h"
#include "Objects/ActionDefines.h"
#include "Objects/IT_Break.h"
#include "Objects/IT_COLLECTMove_G.h"
#include "Objects/SceneSearch.h"
#include "Progress/GameMgr_G.h"
#include "Progress/LevelAdvancement_G.h"
#include "Scene/Node_K.h"
#include "Scene/ObjectDatas_K.h"
#include "Vocabulary/Texts.h"

namespace {

/// Out of deep water by a leap that isn't his own, or back to his checkpoint: what he touches on the way isn't gathered. Nor is what lies
/// where a blow has thrown him, until he takes a step.
bool IsCarriedOff(const Creatures_G& collector)
{
    const CreaturesMove_G* const mover = collector.GetCreatureMover();
    if (!mover)
        return false;
    const State state     = mover->GetState();
    const auto  isThrown  = [](State in) { return in == State::Impact || in == State::ImpactWater; };
    // Waiting straight after an impact still counts as thrown. Once another state has come
    // between, GetPrevState no longer gives the impact and he gathers again.
    const bool  wasThrown = isThrown(state) || (state == State::Wait && isThrown(mover->GetPrevState()));
    return wasThrown || mover->HasStateFlags(StateFlag::Locked);
}

void PutAt(Node_K& node, const Vec3f& position)
{
    node.SetWorldPosition(position);
    node.UpdateTransform();
}

}  // namespace

IT_COLLECT_G::IT_COLLECT_G()
{
    Kind.Set(AgentKind::Collectable);
    AgentFlags.Set(AgentFlag::SoundSetOfNode);
}

void IT_COLLECT_G::Reset()
{
    // What is still held isn't put into the world here. The test for Node must come first, as
    // IsHeld reads its father.
    if (Node && !IsHeld())
        Node->InsertInWorld(false);
    WasCollected = false;
    Loser        = {};
}

bool IT_COLLECT_G::IsHeld() const
{
    const Node_K* const holder = Node->Father;
    // A crate answers for itself: whole, it holds the item; broken, it doesn't, and the enemies
    // aren't asked.
    if (const auto* const crate = dynamic_cast<const IT_Break*>(holder ? holder->AgentHdl.Get() : nullptr))
        return !crate->IsBroken();
    const EnemyGenerator_G* const   enemies  = ScriptMgr().Enemies.Get();
    const LevelAdvancement_G* const progress = ScriptMgr().GetCurrentLevelData();
    // The father is an enemy's generator. A position noted in the level's progress means that the
    // enemy has already left the item behind, so it no longer holds it.
    return enemies && enemies->FindGeneratorById(holder) && !(progress && progress->FindTransform(*this) >= 0);
}

void IT_COLLECT_G::OnRegisterInGame(HandleTo<Game_K> game)
{
    All.Add(*this);
    ObjectAgent_G::OnRegisterInGame(game);
    if (!Node)
        return;

    // The key is made from the place where the item was laid out. This has to come before
    // RestoreTransform, which may move it: a key from the new place wouldn't match the one in the
    // saved game.
    if (SaveKey == 0)
        SaveKey = MakeSaveKey(Node->GetWorldPosition(), All, &IT_COLLECT_G::SaveKey);
    ReadSettings();
    // A step of no time sets the first pose, and alpha 0 while FadeIn is still 0, so it fades in
    // from nothing.
    if (IdleAnim)
        GetCollectMover()->IdleStep(0);
    if (const LevelAdvancement_G* const progress = ScriptMgr().GetCurrentLevelData(); progress && progress->RestoreTransform(*this))
        Console_K::Print("Collect Position Restored");
    // Read after the restoring, so that one with a saved position has its home there and later
    // flights and pops end there.
    Home = Node->GetWorldPosition();
}

void IT_COLLECT_G::OnUnRegisterFromGame(HandleTo<Game_K> game)
{
    All.Remove(*this);
    // Cleared so that the next registration makes a new key from the place it has then.
    SaveKey = 0;
    ObjectAgent_G::OnUnRegisterFromGame(game);
}

void IT_COLLECT_G::ReadSettings()
{
    static constexpr DefineKey<IT_COLLECT_G> keys[] = {
        { "NOANIM", [](IT_COLLECT_G& item, const DefineLine&) { item.IdleAnim = false; } },
        { "NEEDSAVE", &IT_COLLECT_G::IsSaved },
        { "VISION", [](IT_COLLECT_G& item, const DefineLine&) { item.Node->Flags.Set(NodeFlag::StandsOut); } },
    };

    // Set back first, because the defines can only turn it off.
    IdleAnim = true;
    ReadDefines(GetObjectDefines(Node.Get()), keys, *this);
    // Read after the table, so it wins when a node has both this and "NEEDSAVE".
    if (GetAgentDefine(Node.Get(), "DONTNEEDSAVE"))
        IsSaved = false;
    if (const std::optional<DefineLine> far = GetAgentDefine(Node.Get(), "FARCOLLECT"))
        FarCollectRadius = far->Float();
}

// ---- Taking it -------------------------------------------------------------------------------------------

void IT_COLLECT_G::Touch(Creatures_G* collector)
{
    if (CanCollect(collector, true))
        Collect(collector, false);
}

bool IT_COLLECT_G::CanCollect(Creatures_G* collector, bool forced)
{
    IT_COLLECTMove_G* const mover = GetCollectMover();
    // These refusals are silent, with neither blink nor text. An item in flight is refused to an
    // unforced caller, so AttractNear can't pull it away from the one it is flying to.
    if (!mover || WasCollected || !IsEnabled || !IsReady || (mover->GetAttractor() && !forced) || (collector && IsCarriedOff(*collector)))
        return false;
    // Nobody in particular takes it, so the rules about the taker don't apply.
    if (!collector)
        return true;
    // He sees it blink when he touches it, but AttractNear, which asks unforced, leaves it still.
    if (collector->IsPlayer() && IsBarredTo(static_cast<const Player_G&>(*collector))) {
        if (forced)
            mover->Blink();
        return false;
    }
    const CreaturesMove_G* const    taker     = collector->GetCreatureMover();
    const bool                      isLife    = Player_G::IsLifePickup(gData.ClassMgr->GetClassRecord(GetHandle())->Class);
    // It bars only a creature that has a mover and isn't on a ball; one without a mover may take
    // it.
    const std::optional<DefineLine> forRiders = GetAgentDefine(Node.Get(), "ONLYONBALL");  // and the text for others
    if (!isLife && !(forRiders && taker && !taker->IsOnBall()))
        return true;
    if (forced) {
        mover->Blink();
        const bool isRacing       = MissionManager_G::Get().IsMissionTypeRunning(MissionType::TimeCount);
        const bool isWorthTelling = !isRacing && (!isLife || ScriptMgr().GetNbPlayers() < 2);  // several have no hearts to lose
        const bool stops          = taker && taker->GetState() == State::Wait;
        // When it isn't a life, forRiders is surely set, since the function would have returned
        // above otherwise. Its value is the id of the text.
        const int  text           = isLife ? static_cast<int>(TextId::FullHeart) : forRiders->Int();
        const bool asks           = taker && (taker->Input[Button::Context].Down || taker->GetState() == State::Punch);
        // Once more to who stops there, and wonders why; and to who tries to take it, each time.
        if (isWorthTelling && ScriptMgr().Hud->GetInGameText().empty() && (IsNewToPlayer(text, stops ? 2 : 1) || asks))
            ScriptMgr().Hud->ShowNotice(text, 0);
    }
    return false;
}

void IT_COLLECT_G::DropFrom(const Player_G& loser)
{
    Loser = loser.GetNode();
}

bool IT_COLLECT_G::IsBarredTo(const Player_G& player) const
{
    // Only the one who dropped it is barred, and only while his grace time runs. Reset clears
    // Loser, so one laid out again is free to everybody.
    return Loser && Loser == player.GetNode() && player.GetPlayerMover()->EnemyGraceTime > 0;
}

void IT_COLLECT_G::Collect(Creatures_G* collector, bool restore)
{
    if (!Node || (!restore && ScriptMgr().IsGameplayBlocked()))
        return;
    // Kept before AttractTo, which sends a flying item home at once. With its home at (0, 1, 0)
    // and taken at (2, 1, 0), the break actions run at (2, 1, 0), and the node then goes back to
    // (0, 1, 0), where a later Reset shows it again.
    const Vec3f reached = Node->GetWorldPosition();
    AttractTo(nullptr);
    Node->RemoveFromWorld(true);
    AgentFlags.Clear(AgentFlag::KeepsRunning);
    WasCollected = true;

    // Restoring skips all this: the points were given and the missions told when it was really
    // taken.
    if (!restore) {
        if (LevelAdvancement_G* const progress = ScriptMgr().GetCurrentLevelData())
            progress->ForgetTransform(*this);
        if (IsSaved)  // a star: it can be taken only once in a game
            ScriptMgr().GameMgr->Shop.AddPoints(PurchaseCatalogue::PointsForStar);
        MissionManager_G::Get().NotifyItemCollected(*this, collector);
    }
    // Tested again, because the missions have run in between and the node may be gone.
    if (!Node)
        return;
    const Vec3f rest = Node->GetWorldPosition();
    PutAt(*Node.Get(), reached);  // it bursts where he gets it, and not where it once hung
    DoBreakActions(*Node.Get(), restore);
    PutAt(*Node.Get(), rest);
}

void IT_COLLECT_G::AttractTo(Creatures_G* creature)
{
    AgentFlags.Put(AgentFlag::KeepsRunning, creature);  // also when a quick one leaves it behind
    if (creature)
        Activate();
    if (IT_COLLECTMove_G* const mover = GetCollectMover())
        mover->SetAttractor(creature);
}

bool IT_COLLECT_G::IsFar() const
{
    // One without a mover counts as far, which keeps AttractNear away from it.
    return !GetMover() || GetCollectMover()->IsFar();
}

bool IT_COLLECT_G::IsSavedAsCollected() const
{
    const LevelAdvancement_G* const progress = ScriptMgr().GetCurrentLevelData();
    return progress && progress->Collected.Has(SaveKey);
}

void IT_COLLECT_G::NoteCollected() const
{
    LevelAdvancement_G* const progress = ScriptMgr().GetCurrentLevelData();
    // A replay leaves no mark, and a key that is already there isn't added twice.
    if (progress && !IsReplayMode() && !IsSavedAsCollected())
        progress->Collected.Add(SaveKey);
}

// ---- Showing it --------------------------------------------------------------------------------------------

void IT_COLLECT_G::SetHomePosition(const Vec3f& position)
{
    Home = position;
    if (Node)
        PutAt(*Node.Get(), position);
}

void IT_COLLECT_G::SetEnabled(bool enabled)
{
    constexpr float disabledAlpha = 0.2f;

    IsEnabled = enabled;
    if (!Node)
        return;
    // Done for a disabled one, too: it is meant to be seen, at an alpha of 0.2, though CanCollect
    // refuses it.
    Node->InsertInWorld(false);
    if (Node->ObjectDatas)
        Node->ObjectDatas->SetColor({ 1, 1, 1, enabled ? 1 : disabledAlpha });
}

void IT_COLLECT_G::Show(bool noFade)
{
    IT_COLLECTMove_G* const mover = GetCollectMover();
    if (!mover || !Node)
        return;
    mover->Restart(noFade);
    if (IdleAnim) {
        // Pose and alpha are set before the node enters the world, so it isn't seen for a moment
        // as it was before. Alpha is 0 with a fade and about 0.997 without one.
        mover->IdleStep(0);
        Node->InsertInWorld(false);
    }
}

// ---- All collectables ----------------------------------------------------------------------------------------

int IT_COLLECT_G::IndexOfNode(const Node_K* node)
{
    const IT_COLLECT_G* const item = FindByNode(node);
    // The index may change whenever an item joins or leaves All, as Disable and Enable make it do,
    // so it isn't for keeping.
    return item ? All.IndexOf(*item) : -1;
}

void IT_COLLECT_G::SetEnabledByNode(const Node_K* node, bool enabled)
{
    if (IT_COLLECT_G* const item = FindByNode(node))
        item->SetEnabled(enabled);
}

void IT_COLLECT_G::Pop(const Node_K* node, float time, const Vec3f& start)
{
    IT_COLLECT_G* const item = FindByNode(node);
    if (!item)
        return;
    item->GetCollectMover()->StartPop(time, start);
    // Stays so until the mover's StepPop calls OnPopEnded; CanCollect refuses it all the while.
    item->IsReady = false;
    item->AgentFlags.Set(AgentFlag::KeepsRunning);
}

/// Of two players who can reach it the nearer one gets it, and not the first.
void IT_COLLECT_G::AttractNear(Creatures_G& creature)
{
    if (!creature.GetNode())
        return;
    constexpr float ankles = 0.03f;

    const auto getWay = [](const Creatures_G& taker, const IT_COLLECT_G& item) {
        return Vec3f::DistanceSq(item.Node->GetWorldPosition(), taker.GetNode()->GetWorldPosition());
    };
    const auto reaches = [&](Creatures_G& taker, IT_COLLECT_G& item) {
        // The search for scenery comes last, so it runs only for items that may be taken and are
        // in range.
        return item.CanCollect(&taker, false) && getWay(taker, item) < item.FarCollectRadius * item.FarCollectRadius
            && !IsSceneryBetween(taker.GetNode()->GetWorld(), taker.GetNode()->GetWorldPosition() + K_UpAxis * ankles,
                                 item.Node->GetWorldPosition());  // he isn't up there yet
    };
    for (IT_COLLECT_G* const item : All) {
        // The sign is tested first because reaches squares the radius: -1 would become a reach of
        // 1. IsFar also spares the rest of the work for what stands still.
        if (item->FarCollectRadius < 0 || item->IsFar() || !reaches(creature, *item))
            continue;
        // A rival counts only if he could get it himself, so one who is nearer but behind a wall
        // doesn't block it. The item is then left for the rival's own call. At equal distance
        // neither is nearer, and the first to call gets it.
        const bool isRivalNearer = creature.IsPlayer() && std::ranges::any_of(Friends_G::GetPlayers(), [&](Player_G* rival) {
                                       return rival->GetNode() && getWay(*rival, *item) < getWay(creature, *item) && reaches(*rival, *item);
                                   });
        if (!isRivalNearer)
            item->AttractTo(&creature);
    }
}

void IT_COLLECT_G::DropAttractedBy(const Creatures_G* creature)
{
    for (IT_COLLECT_G* const item : All)
        if (item->GetMover() && item->GetCollectMover()->GetAttractor() == creature)
            item->AttractTo(nullptr);
}

void IT_COLLECT_G::RegenerateAll()
{
    for (IT_COLLECT_G* const item : All)
        if (!item->IsSaved)
            item->Reset();
}

void IT_COLLECT_G::RestoreCollected(const ThingMarks& collected, const Node_K* root)
{
    All.ForEach([&](IT_COLLECT_G& item) {
        // Going through Collect with restore set gives the look of a taken item without adding
        // points again. Without a root the whole level is restored.
        if (collected.Has(item.SaveKey) && (!root || IsInTree(item.Node.Get(), *root)))
            item.Collect(nullptr, true);
    });
}
