// What happens to a game, in order: created, ready, shown, reset any number of times, removed.
// The managers of the whole run are bound to it on the way, and it gets some of its own.
#include "Animation/MessageTrack.h"
#include "Camera/CameraMove_G.h"
#include "Creatures/EnemyGenerator_G.h"
#include "Creatures/WanderingPath_G.h"
#include "CutScenes/RtcScriptAgent_G.h"
#include "Flow/Defines.h"
#include "Flow/GameLights.h"
#include "Flow/LogicAgent_G.h"
#include "Flow/ScriptManager_G.h"
#include "Games/GameManager_K.h"
#include "Games/Game_K.h"
#include "Interface/ActionHelper_G.h"
#include "Interface/GlobalInGameDatas_G.h"
#include "Interface/InGameFX_G.h"
#include "Interface/TextGameDraw_G.h"
#include "Kernel/ClassManager_K.h"
#include "Missions/MissionManager_G.h"
#include "Missions/MissionVolumeAgent_G.h"
#include "Objects/FootPrints_G.h"
#include "Objects/IT_Break.h"
#include "Objects/IT_COLLECT_G.h"
#include "Objects/IT_Carrying.h"
#include "Objects/IT_Condition.h"
#include "Objects/IT_Switch.h"
#include "Objects/LiquidFlow_G.h"
#include "Objects/PointJump_G.h"
#include "Objects/Ropes_G.h"
#include "Objects/Smell_G.h"
#include "Progress/LevelAdvancement_G.h"
#include "Rendering/Renderer_K.h"
#include "Scene/World_K.h"

#include <algorithm>

namespace {

constexpr float AnimFadeTime = 0.5f;

template <class T>
void AddManager(Game_K& game, HandleTo<T>& manager, const char* className)
{
    manager = HandleTo<T>(gData.ClassMgr->NewObjectByName(className));
    game.AddObjectGame(HandleTo<ObjectGame_K>(Handle_K(manager)));
}

/// Nodes marked "VISION" stand out while the hero sniffs.
void MarkVisionNodes(Node_K& node)
{
    if (std::ranges::any_of(GetNodeDefines(&node), [](const DefineLine& line) { return line.Is("VISION"); }))
        node.Flags.Set(NodeFlag::StandsOut);
    for (Node_K* son = node.FirstSon; son; son = son->NextBrother)
        MarkVisionNodes(*son);
}

void ApplyWonMissions(IT_Condition& conditions)
{
    for (const MissionVolumeAgent_G* volume : MissionVolumeAgent_G::GetAll()) {
        if (const MissionRecord* record = volume->GetRecord(); record && record->IsWon())
            conditions.ApplyAll(ConditionContext(ConditionKind::MissionEnds, record));
    }
}

void ShakeCameraOf(const Node_K* node)
{
    const Game_K* game = node ? gData.GameMgr->GetGame(gData.GameMgr->FindGameOfWorld(node->GetWorld())) : nullptr;
    if (CameraMove_G* camera = CameraMove_G::OfPlayer(game, 0))
        camera->SendCommand(CameraOrder::Shake);
}

}  // namespace

void ScriptManager_G::OnGameCreated(Game_K& game)
{
    Lights->OnGameCreated(game);
    PhysicWorld = HandleTo<PhysicWorld_G>(gData.ClassMgr->NewObjectNamed(K_NameCrc("PhysicWorld_G"), K_NameCrc("PhysicWorld_G")));

    using Managers = std::initializer_list<HandleTo<Manipulator_K>>;
    for (const HandleTo<Manipulator_K> manager :
         Managers{ SceneTexts, ActionHints, FootPrints, Ropes, Smells, JumpPoints, Conditions, Liquids })
        manager->Reset();
    for (const HandleTo<Manipulator_K> drawn : Managers{ SceneTexts, ActionHints, FootPrints, Ropes, Effects, Smells, Liquids })
        game.GetWorld()->AddManipulator(drawn);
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
    return std::ranges::find(ShownGames, &game, &HandleTo<Game_K>::Get) != ShownGames.end();
}

void ScriptManager_G::OnGameShown(Game_K& game)
{
    if (WasShown(game))
        return;
    ShownGames.push_back(&game);

    Node_K& root = *game.GetWorld()->GetRoot();
    if (Hud)
        Hud->ActivateDraw(ManipulatorDraw_K::ScreenLayer);
    StartSceneManagers(game);
    ForgetSceneChanges();
    if (Enemies)
        Enemies->ScanNodes(root);
    MarkVisionNodes(root);
    ApplyWonMissions(*Conditions.Get());
    RestoreLevelObjects();
}

void ScriptManager_G::StartSceneManagers(Game_K& game)
{
    Node_K& root = *game.GetWorld()->GetRoot();
    SceneTexts->Start(game);
    SceneTexts->ScanWorld(root, false);
    ActionHints->Start(game);
    ActionHints->ScanWorld(root, false);
    FootPrints->Start();
    Ropes->Start();
    Ropes->OnGameStart(&game);
    Smells->Activate();
    Smells->OnGameStart(&game);
    JumpPoints->Start();
    JumpPoints->OnGameStart(&game);
    Conditions->Activate();
    Conditions->SetupForGame(&game);
    Liquids->Start();
    Liquids->OnGameStart(&game);
    MissionMgr->Activate();
    Effects->Start(game);
    WanderingPaths->SetWorld(game.GetWorldHandle());
}

void ScriptManager_G::OnGameReset(Game_K& game)
{
    ResetLevelObjects();
}

void ScriptManager_G::ResetLevelObjects()
{
    IT_Break::ResetAll();
    IT_Carrying::ResetAll();
    IT_Switch::ResetAll();
}

void ScriptManager_G::RestoreLevelObjects()
{
    const LevelAdvancement_G* progress = GetCurrentLevelData();
    if (!progress)
        return;
    IT_COLLECT_G::RestoreCollected(progress->Collected);
    IT_Break::RestoreBroken(progress->Broken);
    if (Enemies)
        Enemies->RestoreKillCounts(progress->Kills);
}

void ScriptManager_G::OnGameRemoving(Game_K& game)
{
    Lights->OnGameRemoving();
    for (int slot = 0; slot < game.GetRtcAgentCount(); ++slot) {
        if (auto* const scene = dynamic_cast<RtcScriptAgent_G*>(game.GetRtcAgent(slot)))
            scene->BreakOff();
    }
    while (LogicAgent_G* agent = FindLogicAgentOfGame(&game)) {
        std::erase(LogicAgents, HandleTo<LogicAgent_G>(agent));
        agent->OnUnRegisterFromGame(&game);
        agent->FlushMessages(true);
    }
    std::erase(ShownGames, HandleTo<Game_K>(&game));
    ClearSceneManagers();
}

void ScriptManager_G::ClearSceneManagers()
{
    SceneTexts->Clear();
    ActionHints->Clear();
    FootPrints->Clear();
    ForgetSceneChanges();
    Ropes->Clear();
    Smells->Clear();
    Liquids->Clear();
    Conditions->Clear();
    WanderingPaths->Clear();
    JumpPoints->Clear();
}

// ---- Parts of the world that come and go ---------------------------------------------------------------------

void ScriptManager_G::OnSubLevelNodeLinked(Game_K& game, Node_K& itemRoot)
{
    ForgetSceneChanges();
    SceneTexts->ScanWorld(itemRoot, false);
    ActionHints->ScanWorld(itemRoot, false);
    if (WasShown(game)) {  // else the scan of the whole world is still to come
        Ropes->AddWorldRopes(&itemRoot);
        JumpPoints->AddWorldPoints(&itemRoot);
        if (Enemies)
            Enemies->ScanNodes(itemRoot);
    }
    MarkVisionNodes(itemRoot);
}

void ScriptManager_G::OnSubLevelNodeUnlinked(Game_K& game, Node_K& itemRoot)
{
    SceneTexts->ScanWorld(itemRoot, true);
    ActionHints->ScanWorld(itemRoot, true);
    Ropes->RemoveWorldRopes(&itemRoot);
    JumpPoints->RemoveWorldPoints(&itemRoot);
    if (Enemies)
        Enemies->ForgetNodesUnder(itemRoot);
}

void ScriptManager_G::OnWorldMessage97(HandleTo<World_K> world)
{
    if (Game_K* game = gData.GameMgr->GetGame(gData.GameMgr->FindGameOfWorld(world)))
        game->SendMessageToAll(GameCameras, MsgSubLevelLoaded, -1);
}

void ScriptManager_G::OnAnimMessage(const CollectedMessage& message)
{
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
    if ((game && game->IsSubLevelPending()) || node.Flags.Has(NodeFlag::KeepFather) || node.Father == &newFather)
        return false;
    if (&newFather == &node || newFather.HasAncestor(node))
        return false;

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
    for (const auto& [node, father] : std::exchange(MovedNodes, {})) {
        if (node && father) {
            node->Remove(true, false);
            father->AddSon(*node.Get(), true, true);
        }
    }
}

void ScriptManager_G::ForgetSceneChanges()
{
    MovedNodes.clear();
    Lights->ForgetTimedLights();
}
