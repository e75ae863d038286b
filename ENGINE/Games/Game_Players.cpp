// The players of a game: their characters, their cameras, and where they stand.

#include "Agents/ABC_ScriptManager.h"
#include "Agents/CameraAgent_K.h"
#include "Agents/LodAgent_K.h"
#include "Games/Game_K.h"
#include "Games/ObjectsGame_K.h"
#include "Kernel/ClassManager_K.h"
#include "Kernel/Globals_K.h"
#include "Movers/LodMove_K.h"
#include "Movers/ObjectMove_K.h"
#include "Rendering/Renderer_K.h"
#include "Rendering/SystemDatas_K.h"
#include "Scene/Cameras/Camera_K.h"
#include "Scene/World_K.h"

#include <algorithm>
#include <cstdio>

// Makes the player slots with their camera nodes and camera agents; the characters come later
// through AddPlayer. It works once per set of slots, since it returns when Players is not empty,
// and it needs a world with a root to hang the cameras into.
void Game_K::SetPlayers(int count, bool sharedView, Name_K cameraClass)
{
    World_K* const world = GetWorld();
    if (!Players.IsEmpty() || !world || !world->GetRoot())
        return;
    if (Movers)
        Movers->ViewportCount = sharedView ? 1 : count;

    // Cameras begin at the Start_Base node, or else in the middle of the display grid at height 0.
    // A grid from (-100, 0) to (300, 200) gives (100, 0, 100), its second axis becoming z.
    Vec3f start;
    if (const HandleTo<Node_K> base = world->FindNodeByName(K_NameCrc("Start_Base"))) {
        start = base->GetWorldPosition();
    } else {
        const Vec2f middle = (world->DisplayGrid.GetMin() + world->DisplayGrid.GetMax()) * 0.5f;
        start              = { middle.x, 0, middle.y };
    }

    Players.SetSize(count);
    for (int i = 0; i < count; ++i) {
        // Node and camera object share one name per player, such as the world's name followed by
        // _CAMERA_VP_0, and differ by class.
        const std::string        name = WorldName + "_CAMERA_VP_" + std::to_string(i);
        const HandleTo<Node_K>   node(gData.ClassMgr->NewObjectNamed(K_NameCrc("Node_K"), K_NameCrc(name)));
        const HandleTo<Camera_K> camera(gData.ClassMgr->NewObjectNamed(K_NameCrc("Camera_K"), K_NameCrc(name)));
        if (!node || !camera)
            return;
        node->SetName(K_NameCrc(name), false);
        node->Object = camera.Get();
        node->SetPosition(start);
        world->GetRoot()->AddSon(*node.Get(), false, true);
        node->UpdateTransform();
        Players[i].CameraNode = node;

        HandleTo<ABC_Agent> agent = gData.ScriptMgr->NewAgent(cameraClass, "CameraAgent");
        // The requested class may be unknown or make something other than a CameraAgent_K, so the
        // standard class is the fallback.
        if (!dynamic_cast<CameraAgent_K*>(agent.Get()))
            agent = gData.ScriptMgr->NewAgent(K_NameCrc("CameraAgent_K"), "CameraAgent");
        auto* const cameraAgent = dynamic_cast<CameraAgent_K*>(agent.Get());
        // A player without a camera agent still keeps the camera node, which is why users of
        // GetCameraAgent test for null.
        if (!cameraAgent)
            continue;
        Players[i].Camera = cameraAgent;
        cameraAgent->SetNode(node);
        cameraAgent->OnRegisterInGame(this);
    }
}

// Fills an existing slot with a character cloned from its game object. Numbers count from 1 and
// slots from 0, so number 1 goes into slot 0 and its node is called PLAYER01. A slot that has a
// mover counts as taken.
bool Game_K::AddPlayer(int number, Name_K character, int startBase)
{
    const int      player = number - 1;
    World_K* const world  = GetWorld();
    if (!IsPlayer(player) || Players[player].Mover || !world || !world->GetRoot())
        return false;
    Node_K* const object = gData.SystemDatas->FindGameObj(character).Get();
    Node_K* const node   = object ? object->Clone(true).Get() : nullptr;
    if (!node)
        return false;
    char name[24];
    std::snprintf(name, sizeof name, "PLAYER%02d", number);
    node->SetName(K_NameCrc(name), false);
    world->GetRoot()->AddSon(*node, true, true);
    world->GetRoot()->UpdateTransform();

    auto* agent = dynamic_cast<LodAgent_K*>(gData.ScriptMgr->NewAgent(character).Get());
    if (agent) {
        agent->SetNode(node);
        agent->SetPlayerWordA(player);
        agent->SetPlayerWordB(startBase - 1);
        agent->SetPlayerWordC(player);
    } else {
        // No agent class bears the character's name, so a plain LodAgent_K steps in, and its mover
        // is entered in the slot at once.
        agent = static_cast<LodAgent_K*>(gData.ScriptMgr->NewAgentOfClassName("LodAgent_K").Get());
        if (!agent)
            return false;
        agent->AgentFlags.Clear({ AgentFlag::LodMover, AgentFlag::AnimationPlayer });
        agent->SetNode(node);
        SetPlayerMover(player, {}, agent->GetMover());
    }
    // The slot must hold the character before PlacePlayer runs, because that fetches it through
    // GetCharacter.
    Players[player].Character = agent;
    // The player's number picks the plot, and -1 the Start_Base without a number. The result is
    // not tested: with no such plot the character stays where it is.
    PlacePlayer(player, number, -1);  // first: the character notes where it begins
    agent->OnRegisterInGame(this);
    // A mover may have been entered by now, above or while the agent was told; only an empty slot
    // takes the agent's own.
    if (!Players[player].Mover)
        SetPlayerMover(player, {}, agent->GetMover());

    CameraAgent_K* const camera = GetCameraAgent(player);
    // The mover is read back from the slot, since it need not be the agent's own. With none, the
    // player is still added but the camera gets nothing to follow.
    if (ObjectMove_K* mover = GetPlayerMover(player)) {
        mover->SetNode(node);
        if (auto* lodMover = dynamic_cast<LodMove_K*>(mover); lodMover && camera)
            lodMover->LodHookA(camera->GetHandle());
        if (camera)
            camera->SetFollow(mover);
    }
    return true;
}

// The slot takes the mover in any case; only the entry in the list of movers depends on Movers
// being there.
void Game_K::SetPlayerMover(int player, HandleTo<Manipulator_K> animPlayer, HandleTo<ObjectMove_K> mover)
{
    if (!IsPlayer(player))
        return;
    Players[player].Mover = mover;
    if (Movers) {
        Movers->AddPlayerMover(mover);
        AddAnimPlayer(animPlayer);
    }
}

// Puts the character on the node named Plot plus the number plus gStartPoint, turned towards the
// start base. Plot 3 with base 2 looks for Plot3 and Start_Base2, each followed by gStartPoint. A
// missing plot fails with nothing moved; a missing base only keeps the present rotation.
bool Game_K::PlacePlayer(int player, int plot, int startBase)
{
    World_K* const world     = GetWorld();
    auto* const    character = dynamic_cast<MovingAgent_K*>(GetCharacter(player));
    if (!world || !character || !character->GetNode())
        return false;
    const auto             find  = [&](const std::string& name) { return world->FindNodeByName(K_NameCrc(name + gStartPoint)); };
    const HandleTo<Node_K> place = find("Plot" + std::to_string(plot));
    const HandleTo<Node_K> base  = find(startBase == -1 ? "Start_Base" : "Start_Base" + std::to_string(startBase));
    if (!place)
        return false;

    Vec3f position = place->GetWorldPosition();
    position.y += 0.05f;
    Quat rotation = character->GetNode()->WorldRot;
    if (base) {
        const Vec3f way = base->GetWorldPosition() - position;
        // The angle about the up axis is measured from z towards x: a base straight along +z gives
        // 0, one along +x a quarter turn. A difference in height does not tilt the character.
        rotation        = Quat::SetAxisAngle(std::atan2(way.x, way.z), K_UpAxis);
    }
    if (ObjectMove_K* const mover = character->GetMover().Get()) {
        mover->PlaceOnGround(*world, position, rotation, 0.15f, 10);
        mover->SetNode(mover->GetNodeHandle());  // it belongs here from now on
    } else {
        character->GetNode()->SetWorldPositionRotation(position, rotation);
        character->GetNode()->UpdateTransform();
    }
    return true;
}

// Empties the slot but keeps it, with its camera, so AddPlayer can fill it again. It gives true
// even when the slot had no character.
bool Game_K::RemovePlayer(int player, bool checkHandles)
{
    if (!IsPlayer(player))
        return false;
    DeactivatePlayer(player);
    // The handle is copied because UnRegisterFromGame, reached through RemoveAgent, may clear
    // Character in the slot.
    if (const HandleTo<Agent_K> character = Players[player].Character) {
        if (CameraAgent_K* camera = GetCameraAgent(player))
            camera->SetFollow({});
        // The mover is taken off the list while the slot still names it, and after the camera has
        // stopped following it.
        if (Movers)
            Movers->RemoveMover(Players[player].Mover);
        Players[player].Mover = {};
        RemoveAgent(character);
        if (checkHandles)
            gData.ClassMgr->CheckHandles();
    }
    return true;
}

void Game_K::ActivatePlayer(int player)
{
    Agent_K* const       character = GetCharacter(player);
    CameraAgent_K* const camera    = GetCameraAgent(player);
    // Players beyond the number of viewports wrap around: with the first viewport 0 and two of
    // them, player 3 gets 0 + 3 % 2 = 1. The lower bound of 1 avoids a division by zero.
    const int            viewport  = GetFirstViewport() + player % std::max(GetViewportCount(), 1);
    if (character) {
        character->Activate();
        if (auto* lodAgent = dynamic_cast<LodAgent_K*>(character))
            lodAgent->SetPlayerWordC(viewport);
    }
    if (camera) {
        camera->SetViewport(viewport);
        camera->Activate();
    }
}

void Game_K::DeactivatePlayer(int player)
{
    if (Agent_K* character = GetCharacter(player))
        character->Deactivate();
    if (CameraAgent_K* camera = GetCameraAgent(player))
        camera->Deactivate();
}

void Game_K::RestorePlayerCamera(int viewport)
{
    // The plain reverse of the numbering, without wrapping: if the first viewport is 2, viewport 3
    // belongs to player 1.
    const int player = viewport - GetFirstViewport();
    if (!IsPlayer(player) || viewport < 0 || viewport >= Renderer_K::ViewportCount)
        return;
    gData.MainRdr->GetViewport(viewport).SetCamera(Players[player].CameraNode);
    gData.MainRdr->GetViewport(viewport).SetWorld(World);
    if (CameraAgent_K* camera = GetCameraAgent(player))
        camera->Activate();
}

void Game_K::DeactivateViewportCamera(int viewport)
{
    // The search goes on after a match, because ActivatePlayer can give one viewport to several
    // players.
    for (int i = 0; i < Players.GetCount(); ++i)
        if (CameraAgent_K* camera = GetCameraAgent(i); camera && camera->GetViewport() == viewport)
            camera->Deactivate();
}

void Game_K::PutPlayerInFrontOfCamera(int player)
{
    const int           viewport = player + GetFirstViewport();
    World_K* const      world    = GetWorld();
    ObjectMove_K* const mover    = GetPlayerMover(player);
    Node_K* const       node     = mover ? mover->GetNode() : nullptr;
    if (!world || !node || !GetCameraAgent(player) || !IsOnScreen() || viewport >= Renderer_K::ViewportCount)
        return;
    const Node_K* const camera = gData.MainRdr->GetViewport(viewport).Camera.Get();
    if (!camera)
        return;
    // Aims at the point 3 units ahead of the camera and casts down from 5 units above it, so
    // ground somewhat higher than that point is found too. With a level view from height 2 the ray
    // starts at height 7. Without a hit the player stays put.
    const Vec3f    target = camera->GetWorldPosition() + 3 * camera->WorldRot.RotateVec3(K_ForwardAxis);
    CollisionHit_K hit;
    if (world->QueryRay({ target + 5 * K_UpAxis, 50, -K_UpAxis, 0 }, hit, { SurfaceFlag::Solid, 0 },
                        { SurfaceFlag::Water, HitKind::WallCurve }))
        node->SetWorldPosition(hit.Point.ToVec3());
}

// ---- Who is there? -------------------------------------------------------------------------------------

Agent_K* Game_K::GetCharacter(int player) const
{
    return IsPlayer(player) ? Players[player].Character.Get() : nullptr;
}

ObjectMove_K* Game_K::GetPlayerMover(int player) const
{
    return IsPlayer(player) ? Players[player].Mover.Get() : nullptr;
}

CameraAgent_K* Game_K::GetCameraAgent(int player) const
{
    return IsPlayer(player) ? Players[player].Camera.Get() : nullptr;
}

// Counts slots by their mover, the same test by which AddPlayer takes a slot for occupied.
int Game_K::CountPlayers() const
{
    return static_cast<int>(std::count_if(Players.begin(), Players.end(), [](const Player& player) { return player.Mover.IsValid(); }));
}

int Game_K::FindPlayerIndex(HandleTo<Agent_K> character) const
{
    // An empty handle must not be searched for, as it would match the first slot without a
    // character.
    for (int i = 0; character && i < Players.GetCount(); ++i)
        if (Players[i].Character == character)
            return i;
    return -1;
}

// When there is no character or no node, position is left as it was and the result is false.
bool Game_K::GetPlayerPosition(Vec3f& position, int player) const
{
    const Agent_K* const character = GetCharacter(player);
    const Node_K* const  node      = character ? character->GetNode().Get() : nullptr;
    if (node)
        position = node->GetWorldPosition();
    return node != nullptr;
}

// Gives -1 when the player has no position. Callers must test for that before comparing with a
// radius, since -1 is below any of them.
float Game_K::GetPlayerDistance(const Vec3f& point, int player) const
{
    Vec3f position;
    return GetPlayerPosition(position, player) ? Vec3f::Distance(point, position) : -1;
}
