/*
 * Runs one world as a game: holds its players, agents and managers, moves it on and off the
 * screen, and passes messages on. Movers, made by Init, carries the viewport range that IsOnScreen
 * reads, so without it the game doesn't count as shown. Activate writes the range to the managers,
 * shares it among the players and resumes them; Deactivate freezes them and sets the first
 * viewport to -1. Messages reach the agents through ForEachAgent, which skips empty handles.
 */
#include "Games/Game_K.h"

#include "Agents/ABC_ScriptManager.h"
#include "Agents/CameraAgent_K.h"
#include "Agents/LodAgent_K.h"
#include "Agents/Messages.h"
#include "Agents/RtcAgent_K.h"
#include "Games/ObjectsGameClip_K.h"
#include "Games/ObjectsGame_K.h"
#include "Kernel/ClassManager_K.h"
#include "Kernel/Globals_K.h"
#include "Movers/ObjectMove_K.h"
#include "Scene/World_K.h"

#include <algorithm>

std::string gStartPoint;

// Movers is kept apart from Managers, so it is visited separately, and last.
template <class Action>
void Game_K::ForEachManager(Action&& action) const
{
    for (int i = 0; i < Managers.GetCount(); ++i)
        if (ObjectGame_K* manager = Managers[i].Get())
            action(*manager);
    if (ObjectsGame_K* movers = Movers.Get())
        action(*movers);
}

void Game_K::Init()
{
    Movers          = gData.ClassMgr->New<ObjectsGame_K>("ObjectsGame_K");
    const auto clip = gData.ClassMgr->New<ObjectsGameClip_K>("ObjectsGameClip_K");
    if (Movers)
        Movers->SetOwnerHandle(this);
    if (clip) {
        clip->Movers = Movers;
        AddObjectGame(clip);
    }
}

bool Game_K::MarkUsed()
{
    if (!BaseObject_K::MarkUsed())
        return false;
    const auto mark = [](auto handle) {
        if (auto* object = handle.Get())
            object->MarkUsed();
    };
    for (const Player& player : Players) {
        mark(player.Mover);
        mark(player.Camera);
        mark(player.Character);
        mark(player.CameraNode);
    }
    for (const HandleTo<Agent_K> agent : Agents)
        mark(agent);
    for (const HandleTo<RtcAgent_K> agent : RtcAgents)
        mark(agent);
    for (const HandleTo<ObjectGame_K> manager : Managers)
        mark(manager);
    mark(Movers);
    return true;
}

void Game_K::SetWorld(HandleTo<World_K> world, const std::string& name)
{
    World     = world;
    WorldName = name;
    SubRoot   = world ? world->FindNodeByName(K_NameCrc("SUB_ROOT")) : HandleTo<Node_K>();
}

World_K* Game_K::GetWorld() const
{
    return World.Get();
}

void Game_K::Update(float dt)
{
    World_K* const world = GetWorld();
    // Only a game on screen runs its world. Otherwise, while an agent waits for streaming,
    // CheckEndOfStream is asked without a new agent, so that the wait can end in a hidden game
    // too.
    if (IsOnScreen() && world)
        world->Update(dt);
    else if (Waiting.Agent)
        CheckEndOfStream({});
}

void Game_K::Reset()
{
    if (World_K* world = GetWorld())
        world->Reset();
    if (ObjectsGame_K* movers = Movers.Get())
        movers->Reset();
    if (World_K* world = GetWorld())
        world->GroundLighting();  // of the places that things are back at
    // Idle cut-scenes are reset too, though messages pass them over.
    ForEachAgent(GameEverybody, IdleCutScenes::Included, [](Agent_K& agent) { agent.Reset(); });
    // ForEachManager would reset Movers a second time, so the loop takes Managers alone.
    for (int i = 0; i < Managers.GetCount(); ++i)
        if (ObjectGame_K* manager = Managers[i].Get())
            manager->Reset();
    SendMessageToAll(GameEverybody, MsgReset);
    gData.ScriptMgr->OnGameReset(*this);
}

// ---- On screen -----------------------------------------------------------------------------------------

int Game_K::GetFirstViewport() const
{
    return Movers ? Movers->FirstViewport : -1;
}

int Game_K::GetViewportCount() const
{
    return Movers ? Movers->ViewportCount : 0;
}

void Game_K::ShareViewports()
{
    const int first = GetFirstViewport();
    // At least 1, since the viewport is found by a remainder of this count. With first 2 and count
    // 2, players 0 to 3 get viewports 2, 3, 2, 3; a hidden game gives them -1.
    const int count = std::max(GetViewportCount(), 1);
    for (int i = 0; i < Players.GetCount(); ++i) {
        const int viewport = first < 0 ? -1 : first + i % count;
        if (auto* character = dynamic_cast<LodAgent_K*>(GetCharacter(i)))
            character->SetPlayerWordC(viewport);
        if (CameraAgent_K* camera = GetCameraAgent(i))
            camera->SetViewport(viewport);
    }
}

void Game_K::Activate(int firstViewport, int viewportCount)
{
    // Read before the range is written, because IsOnScreen looks at that range. It tells a game
    // that appears from one that only changes viewports, which gets no MsgShown.
    const bool wasOnScreen = IsOnScreen();
    for (int i = 0; i < Players.GetCount(); ++i)
        if (CameraAgent_K* camera = GetCameraAgent(i))
            camera->Deactivate();
    ForEachManager([&](ObjectGame_K& manager) {
        manager.ViewportCount = viewportCount;
        manager.FirstViewport = firstViewport;
    });
    if (World_K* world = GetWorld()) {
        world->GameLayer     = viewportCount;
        world->FirstViewport = firstViewport;
    }
    ShareViewports();
    ResumeAll();

    // A MsgHidden still waiting from an earlier Deactivate would otherwise reach the agents of a
    // game that is shown again.
    RemoveMessageFromAll(GameEverybody, MsgHidden);
    if (!wasOnScreen) {
        SendMessageToAll(GameEverybody, MsgShown);
        gData.ScriptMgr->Update(0);  // the agents react before the first picture
        gData.ScriptMgr->OnGameShown(*this);
    }
    gData.ScriptMgr->OnGameActivated(*this);
}

void Game_K::ResumeAll()
{
    for (int i = 0; i < Players.GetCount(); ++i) {
        if (Agent_K* character = GetCharacter(i))
            character->Activate();
        // With 2 viewports and 4 players, cameras 0 and 1 are restored and cameras 2 and 3 stop,
        // while all four characters are activated.
        if (i < GetViewportCount())
            RestorePlayerCamera(GetFirstViewport() + i);
        else if (CameraAgent_K* camera = GetCameraAgent(i))
            camera->Deactivate();
    }
    // The qualified name calls Manipulator_K's own version, past any override in the manager.
    ForEachManager([](ObjectGame_K& manager) { manager.Manipulator_K::Activate(); });
}

// Leaves the viewport range alone, so a frozen game still counts as on screen and ResumeAll knows
// where to restore its cameras.
void Game_K::FreezeAll()
{
    for (int i = 0; i < Players.GetCount(); ++i)
        DeactivatePlayer(i);
    ForEachManager([](ObjectGame_K& manager) { manager.Manipulator_K::Deactivate(); });
}

void Game_K::Deactivate()
{
    if (!IsOnScreen())
        return;
    FreezeAll();
    for (const HandleTo<RtcAgent_K> agent : RtcAgents)
        if (agent)
            agent->Deactivate();
    RemoveMessageFromAll(GameEverybody, MsgShown);
    // Only the first viewport is cleared. The count stays, so GameManager_K::ActivateGame can take
    // it up again when called with -1.
    ForEachManager([](ObjectGame_K& manager) { manager.FirstViewport = -1; });
    if (World_K* world = GetWorld())
        world->GameLayer = world->FirstViewport = 0;
    // With the first viewport at -1, this sets the viewport of characters and cameras to -1 as
    // well.
    ShareViewports();
    SendMessageToAll(GameEverybody, MsgHidden);
}

// ---- Managers --------------------------------------------------------------------------------------------

void Game_K::AddObjectGame(HandleTo<ObjectGame_K> manager)
{
    // A second entry would make ForEachManager call the manager twice for each action.
    if (!manager || std::find(Managers.begin(), Managers.end(), manager) != Managers.end())
        return;
    Managers.Add(manager);
    manager->SetOwnerHandle(this);
}

void Game_K::AddObjectToGames(HandleTo<ObjectMove_K> mover)
{
    ForEachManager([&](ObjectGame_K& manager) { manager.AddMover(mover); });
}

void Game_K::RemoveObjectFromGames(HandleTo<ObjectMove_K> mover)
{
    ForEachManager([&](ObjectGame_K& manager) { manager.RemoveMover(mover); });
}

void Game_K::AddMoverAndAnimPlayer(HandleTo<ObjectMove_K> mover, HandleTo<Manipulator_K> animPlayer)
{
    // The mover goes to all managers, the animation player only to Movers.
    AddObjectToGames(mover);
    AddAnimPlayer(animPlayer);
}

void Game_K::AddClipNode(HandleTo<Node_K> node)
{
    if (Movers)
        Movers->AddClipNode(node);
}

void Game_K::RemoveClipNode(HandleTo<Node_K> node)
{
    if (Movers)
        Movers->RemoveClipNode(node);
}

void Game_K::AddAnimPlayer(HandleTo<Manipulator_K> player)
{
    if (Movers && player)
        Movers->AddAnimPlayer(player);
}

void Game_K::RemoveAnimPlayer(HandleTo<Manipulator_K> player)
{
    if (Movers)
        Movers->RemoveAnimPlayer(player);
}

void Game_K::AddClipMover(HandleTo<Manipulator_K> mover, HandleTo<Node_K> node)
{
    if (Movers && mover)
        Movers->AddClipMover(mover, node);
}

void Game_K::RemoveClipMover(HandleTo<Manipulator_K> mover)
{
    if (Movers)
        Movers->RemoveClipMover(mover);
}

// ---- Messages ----------------------------------------------------------------------------------------------

/// Lists may grow and shrink on the way.
template <class Action>
void Game_K::ForEachAgent(unsigned lists, IdleCutScenes idle, Action&& action) const
{
    // The count and the handle are read again at each step, so an action can change the lists
    // without leaving a stale iterator. An agent in two chosen lists is visited twice.
    for (int i = 0; (lists & GamePlayers) && i < Players.GetCount(); ++i)
        if (Agent_K* agent = GetCharacter(i))
            action(*agent);
    for (int i = 0; (lists & GameCameras) && i < Players.GetCount(); ++i)
        if (CameraAgent_K* agent = GetCameraAgent(i))
            action(*agent);
    for (int i = 0; (lists & GameCutScenes) && i < RtcAgents.GetCount(); ++i)
        if (RtcAgent_K* agent = RtcAgents[i].Get(); agent && (idle == IdleCutScenes::Included || agent->IsPlaying()))
            action(*agent);
    for (int i = 0; (lists & GameAgents) && i < Agents.GetCount(); ++i)
        if (Agent_K* agent = Agents[i].Get())
            action(*agent);
}

void Game_K::SendMessageFrom(unsigned lists, Handle_K sender, int message, float value)
{
    // Cut-scenes that aren't playing when this is called get no message.
    ForEachAgent(lists, IdleCutScenes::Skipped, [&](Agent_K& agent) { agent.PostMessage(message, sender, value); });
}

void Game_K::RemoveMessageFromAll(unsigned lists, int message)
{
    ForEachAgent(lists, IdleCutScenes::Skipped, [&](Agent_K& agent) { agent.RemoveMessage(message); });
}
