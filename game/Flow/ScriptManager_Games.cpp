// What happens to a game, in order: created, ready, shown, reset any number of times, removed.
// The managers of the whole run are bound to it on the way, and it gets some of its own.
#include "Animation/MessageTrack.h"
#include "Camera/CameraMove_G.h"
#include "Creatures/EnemyGenerator_G.h"
#include "CutScenes/RtcScriptAgent_G.h"
#include "Flow/Defines.h"
#include "Flow/GameLights.h"
#include "Flow/LogicAgent_G.h"
#include "Flow/SceneManagerList.h"
#include "Flow/ScriptManager_G.h"
#include "Games/GameManager_K.h"
#include "Games/Game_K.h"
#include "Interface/GlobalInGameDatas_G.h"
#include "Kernel/ClassManager_K.h"
#include "Missions/MissionManager_G.h"
#include "Missions/MissionVolumeAgent_G.h"
#include "Objects/IT_Break.h"
#include "Objects/IT_COLLECT_G.h"
#include "Objects/IT_Carrying.h"
#include "Objects/IT_Condition.h"
#include "Objects/IT_Switch.h"
#include "Objects/LiquidFlow_G.h"
#include "Progress/LevelAdvancement_G.h"
#include "Rendering/Renderer_K.h"
#include "Scene/World_K.h"
#include "Volumes/EvenementVolAgent_G.h"

#include <algorithm>

namespace {

constexpr float AnimFadeTime = 0.5f;

// Creates the manager by class name, keeps it in the member that was passed in and adds the same
// object to the game, so the member and the game speak of one instance.
template <class T>
void AddManager(Game_K& game, HandleTo<T>& manager, const char* className)
{
    manager = HandleTo<T>(gData.ClassMgr->NewObjectByName(className));
    game.AddObjectGame(HandleTo<ObjectGame_K>(Handle_K(manager)));
}

/// Nodes marked "VISION" stand out while the hero sniffs.
void MarkVisionNodes(Node_K& node)
{
    // One matching line is enough. The flag is only set here, not cleared, and the walk below goes
    // on through all sons whether or not their father is marked.
    if (std::ranges::any_of(GetNodeDefines(&node), [](const DefineLine& line) { return line.Is("VISION"); }))
        node.Flags.Set(NodeFlag::StandsOut);
    for (Node_K* son = node.FirstSon; son; son = son->NextBrother)
        MarkVisionNodes(*son);
}

/// A tree of nodes becomes part of the level that is played.
void TakeIn(Node_K& root)
{
    // The managers hear of the nodes before the vision marks are set and the won missions are
    // applied. Rows without a manager are skipped.
    for (const SceneManagerRow& row : SceneManagerList) {
        if (SceneManager_G* const manager = row.Get())
            manager->OnNodesAdded(root);
    }
    MarkVisionNodes(root);
    ScriptMgr().Conditions->ApplyWonMissions(root);
}

/// Takes away what was collected, broken, defeated and washed away below the node, and shows what has happened; in the whole level
/// without one.
void ApplyProgress(const LevelAdvancement_G& progress, Node_K* root)
{
    // Each of these calls gets the same root, so a part that arrives late is treated alone and the
    // rest of the level is left as it is.
    IT_COLLECT_G::RestoreCollected(progress.Collected, root);
    IT_Break::RestoreBroken(progress.Broken, root);
    if (EnemyGenerator_G* const enemies = ScriptMgr().Enemies.Get())
        enemies->RestoreKills(progress.Kills, root);
    EvenementVolAgent_G::RestoreDone(progress.Done, root);
    // Liquids have no list of their own: they read the same Done marks as the event volumes above.
    if (LiquidFlow_G* const liquids = ScriptMgr().Liquids.Get())
        liquids->RestoreWashed(progress.Done, root);
}

template <class T>
std::vector<Name_K> GetSaveKeys(const InstanceList<T>& things)
{
    std::vector<Name_K> keys;
    things.ForEach([&](const T& thing) { keys.push_back(thing.GetSaveKey()); });
    return keys;
}

void ShakeCameraOf(const Node_K* node)
{
    // Goes from the node to its world and from there to the game. Without a node the game stays
    // null, and the order is sent only if a camera comes back.
    const Game_K* game = node ? gData.GameMgr->GetGame(gData.GameMgr->FindGameOfWorld(node->GetWorld())) : nullptr;
    if (CameraMove_G* camera = CameraMove_G::OfPlayer(game, 0))
        camera->SendCommand(CameraOrder::Shake);
}

}  // namespace

void ScriptManager_G::OnGameCreated(Game_K& game)
{
    Lights->OnGameCreated(game);
    // The physics world is made here but joins the game only in OnGameReady, so that call must
    // come after this one.
    PhysicWorld = HandleTo<PhysicWorld_G>(gData.ClassMgr->NewObjectNamed(K_NameCrc("PhysicWorld_G"), K_NameCrc("PhysicWorld_G")));

    // The managers serve one game after another. They are emptied first, then those that draw are
    // reset and bound to the new world.
    ClearSceneManagers();
    for (const SceneManagerRow& row : SceneManagerList) {
        if (auto* const drawn = row.Get<ManipulatorSceneDraw_K>()) {
            drawn->Reset();
            game.GetWorld()->AddManipulator(drawn);
        }
    }
}

void ScriptManager_G::OnGameReady(Game_K& game)
{
    game.AddObjectGame(HandleTo<ObjectGame_K>(Handle_K(PhysicWorld)));
    AddManager(game, LevelSounds, "Game_SoundMgr");
    AddManager(game, GroundCover, "ProGroundMgr_G");
    AddManager(game, Particles, "GameParticleMgr_G");
    AddManager(game, Items, "ItemMgr_G");
    AddManager(game, Creatures, "CreaturesMgr_G");
    AddManager(game, Enemies, "EnemyGenerator_G");
}

bool ScriptManager_G::WasShown(const Game_K& game) const
{
    // Compares addresses, so it asks for this very game and not for one with the same level.
    return std::ranges::find(ShownGames, &game, &HandleTo<Game_K>::Get) != ShownGames.end();
}

void ScriptManager_G::OnGameShown(Game_K& game)
{
    // A second call for the same game must do nothing, or its nodes would be handed to the
    // managers twice.
    if (WasShown(game))
        return;
    // From here on WasShown is true, so parts linked later are taken in by OnSubLevelNodeLinked.
    // Those linked earlier already hang below the root that is taken in here.
    ShownGames.push_back(&game);

    Hud->ActivateDraw(ManipulatorDraw_K::ScreenLayer);
    ForgetSceneChanges();
    // The order matters: the managers start, then receive the nodes, and only then is the saved
    // progress applied to what stands in the level.
    StartSceneManagers(game);
    TakeIn(*game.GetWorld()->GetRoot());
    RestoreLevelObjects();
}

void ScriptManager_G::StartSceneManagers(Game_K& game)
{
    for (const SceneManagerRow& row : SceneManagerList) {
        if (auto* const manipulator = row.Get<Manipulator_K>())
            manipulator->Activate();
        if (SceneManager_G* const manager = row.Get())
            manager->OnGameStart(game);
    }
    // Activated apart from the list, after each manager in it has started.
    MissionMgr->Activate();
}

void ScriptManager_G::OnGameReset(Game_K& game)
{
    // Only the objects go back to their start. The scene managers keep running and the saved
    // progress is not applied again.
    ResetLevelObjects();
}

void ScriptManager_G::ResetLevelObjects()
{
    IT_Break::ResetAll();
    IT_Carrying::ResetAll();
    IT_Switch::ResetAll();
    MissionVolumeAgent_G::HideWhatIsNotDue();
}

void ScriptManager_G::RestoreLevelObjects()
{
    if (LevelAdvancement_G* const progress = GetCurrentLevelData()) {
        // Gets the save keys of all that stands in the level before ApplyProgress reads the marks,
        // so a change it makes to them counts at once. The enemy manager may be absent, and its
        // list is then empty.
        progress->NameOlderMarks(GetSaveKeys(IT_COLLECT_G::GetAll()), GetSaveKeys(IT_Break::GetAll()),
                                 Enemies ? Enemies->GetSaveKeys() : std::vector<Name_K>());
        ApplyProgress(*progress, nullptr);
    }
}

void ScriptManager_G::OnGameRemoving(Game_K& game)
{
    Lights->OnGameRemoving();
    for (int slot = 0; slot < game.GetRtcAgentCount(); ++slot) {
        // Slots that are empty or hold another kind of agent give null and are passed over.
        if (auto* const scene = dynamic_cast<RtcScriptAgent_G*>(game.GetRtcAgent(slot)))
            scene->BreakOff();
    }
    // Searches anew on each turn instead of walking LogicAgents, because the body erases from that
    // list and an iterator over it would become invalid.
    while (LogicAgent_G* agent = FindLogicAgentOfGame(&game)) {
        std::erase(LogicAgents, HandleTo<LogicAgent_G>(agent));
        agent->OnUnRegisterFromGame(&game);
        agent->FlushMessages(true);
    }
    // Parts that are linked to this game after this are no longer taken in.
    std::erase(ShownGames, HandleTo<Game_K>(&game));
    ClearSceneManagers();
}

void ScriptManager_G::ClearSceneManagers()
{
    // Also drops the record of reparented nodes, so it must not outlive the game whose nodes it
    // names.
    ForgetSceneChanges();
    for (const SceneManagerRow& row : SceneManagerList) {
        if (SceneManager_G* const manager = row.Get())
            manager->Clear();
    }
}

// ---- Parts of the world that come and go ---------------------------------------------------------------------

void ScriptManager_G::OnSubLevelNodeLinked(Game_K& game, Node_K& itemRoot)
{
    // Happens even if the game was not shown yet. Nodes moved before this stay where they are,
    // since RestoreReparentedNodes no longer knows them.
    ForgetSceneChanges();
    if (!WasShown(game))
        return;  // it comes with the whole world
    TakeIn(itemRoot);
    // Limited to the new part. Without a current level there is no progress to apply.
    if (const LevelAdvancement_G* const progress = GetCurrentLevelData())
        ApplyProgress(*progress, &itemRoot);
}

void ScriptManager_G::OnSubLevelNodeUnlinked(Game_K& game, Node_K& itemRoot)
{
    // Unlike linking, this does not ask whether the game was shown.
    for (const SceneManagerRow& row : SceneManagerList) {
        if (SceneManager_G* const manager = row.Get())
            manager->OnNodesRemoved(itemRoot);
    }
}

void ScriptManager_G::OnWorldMessage97(HandleTo<World_K> world)
{
    if (Game_K* game = gData.GameMgr->GetGame(gData.GameMgr->FindGameOfWorld(world)))
        game->SendMessageToAll(GameCameras, MsgSubLevelLoaded, -1);
}

void ScriptManager_G::OnAnimMessage(const CollectedMessage& message)
{
    // Other messages are ignored. For black and white, a Param1 of 1 switches the flag on and any
    // other value switches it off.
    switch (message.Id) {
    case MsgShakeCamera: return ShakeCameraOf(message.Node.Get());
    case MsgFadeFromBlack: return Fade::In(AnimFadeTime);
    case MsgFadeToBlack: return Fade::Out(AnimFadeTime);
    case MsgBlackAndWhite: return gData.MainRdr->Flags.Put(RenderFlag::HdrView2, message.Param1 == 1);
    }
}

// ---- Nodes that hang elsewhere for a while -------------------------------------------------------------------

bool ScriptManager_G::ReparentNode(Node_K& node, Node_K& newFather, bool updateNow)
{
    const Game_K* game = GetFirstGame();
    // Each refusal comes before the first change, so false means that the tree and the record are
    // as they were.
    if ((game && game->IsSubLevelPending()) || node.Flags.Has(NodeFlag::KeepFather) || node.Father == &newFather)
        return false;
    // A node hung below itself or one of its own descendants would form a ring cut off from the
    // root, and walks over it would not end.
    if (&newFather == &node || newFather.HasAncestor(node))
        return false;

    // Only the first move is recorded. A node that goes from A to B and then to C still has A as
    // its entry, so it returns to A in one step.
    if (std::ranges::find(MovedNodes, HandleTo<Node_K>(&node), &MovedNode::Node) == MovedNodes.end())
        MovedNodes.push_back({ &node, node.Father });
    node.Remove(true, false);
    newFather.AddSon(node, true, true);
    if (updateNow)
        node.UpdateTransform();
    return true;
}

void ScriptManager_G::RestoreReparentedNodes()
{
    // The list is emptied before the first node moves. Entries whose node or old father is gone
    // are skipped. The nodes are hung back directly, because ReparentNode would record them again
    // and might refuse.
    for (const auto& [node, father] : std::exchange(MovedNodes, {})) {
        if (node && father) {
            node->Remove(true, false);
            father->AddSon(*node.Get(), true, true);
        }
    }
}

void ScriptManager_G::ForgetSceneChanges()
{
    // Forgets the moves without undoing them. To bring the nodes home, RestoreReparentedNodes has
    // to run first.
    MovedNodes.clear();
    Lights->ForgetTimedLights();
}
