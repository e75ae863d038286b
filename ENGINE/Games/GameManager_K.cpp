/*
 * Keeps the list of running games and divides the renderer's viewports among those on screen.
 * AddGame builds a game around a world; RemoveGame hides it, empties its player slots and then
 * lets the world go. No viewport ranges are stored here: they are read from the games at each
 * count, so a game's own Activate and Deactivate change the answer. ActivateGame and
 * DeactivateGame set the split, close the gaps and place games through ShowGame.
 */
#include "Games/GameManager_K.h"

#include "Agents/ABC_ScriptManager.h"
#include "Agents/CameraAgent_K.h"
#include "Agents/LodAgent_K.h"
#include "Games/Game_K.h"
#include "Kernel/ClassManager_K.h"
#include "Kernel/Globals_K.h"
#include "Movers/ObjectMove_K.h"
#include "Rendering/MaterialManager_K.h"
#include "Rendering/Renderer_K.h"
#include "Scene/Cameras/CameraOccluder_K.h"
#include "Scene/Cameras/CameraStream_K.h"
#include "Scene/Cameras/CameraUser_K.h"
#include "Scene/Particles/ParticlesManager_K.h"
#include "Scene/WorldManager_K.h"
#include "Scene/World_K.h"
#include "Services/SoundManager_K.h"

#include <algorithm>

GameManager_K::GameManager_K()
{
    const auto make = [](auto& handle, const char* className, int viewport) {
        handle = std::remove_reference_t<decltype(handle)>(gData.ClassMgr->NewObjectByName(className));
        if (handle)
            handle->ViewportIndex = viewport;
    };
    // The loops here and in MarkUsed run to SplitViewports, which must not exceed the 4 places of
    // the header's arrays.
    for (int i = 0; i < Renderer_K::SplitViewports; ++i) {
        make(CameraOccluders[i], "CameraOccluder_K", i);
        make(CameraStreams[i], "CameraStream_K", i);
        make(CameraUsers[i], "CameraUser_K", i);
        if (CameraOccluders[i])
            CameraOccluders[i]->Activate();
        if (CameraStreams[i])
            CameraStreams[i]->Activate();
        if (CameraUsers[i])
            CameraUsers[i]->PadIndex = i;
    }
}

void GameManager_K::Update(float dt)
{
    if (Paused)
        return;
    gData.MaterialMgr->UpdateMaterialAnims(dt);
    for (int i = 0; i < Games.GetCount(); ++i)
        if (Game_K* game = Games[i].Get())
            game->Update(dt);
}

void GameManager_K::MarkUsed()
{
    for (const HandleTo<Game_K> game : Games)
        if (game)
            game->MarkUsed();
    for (int i = 0; i < Renderer_K::SplitViewports; ++i)
        for (const Handle_K handle : { Handle_K(CameraUsers[i]), Handle_K(CameraOccluders[i]), Handle_K(CameraStreams[i]) })
            gData.ClassMgr->MarkUsedIfUnmarked(handle);
}

// ---- Games ---------------------------------------------------------------------------------------------

int GameManager_K::AddGame(HandleTo<World_K> world, const std::string& name, int playerCount, bool sharedView, Name_K cameraClass)
{
    // A world that already has a game gets that game's index back, and the other arguments are
    // ignored. No game is made for an empty world.
    if (const int known = FindGameOfWorld(world); known >= 0 || !world)
        return known;
    const HandleTo<Game_K> game(gData.ClassMgr->NewObjectNamed(K_NameCrc("Game_K"), world->GetNameId()));
    if (!game)
        return -1;
    // Listed before it's set up, so code called from the steps below can already find the game by
    // its handle, and by its world once SetWorld has run.
    const int index = Games.Add(game);
    game->SetWorld(world, name);
    game->SetPlayers(playerCount, sharedView, cameraClass);
    gData.ScriptMgr->OnGameCreated(*game.Get());
    game->RegisterNodeTree(world->GetRoot(), true, false);
    gData.ScriptMgr->OnGameReady(*game.Get());
    return index;
}

bool GameManager_K::RemoveGame(int index, bool checkHandles)
{
    Game_K* const game = GetGame(index);
    if (!game)
        return false;
    gData.MainRdr->OnGameRemoved();
    gData.MainRdr->PrepareRelease();
    gData.ParticlesMgr->Shrink();
    gData.SoundMgr->StopAll();
    game->Deactivate();
    gData.ScriptMgr->OnGameRemoving(*game);
    for (int i = 0; i < game->GetPlayerSlotCount(); ++i)
        game->RemovePlayer(i, false);
    // Off the list before the world goes, so no search by index, world or viewport returns a game
    // whose world is being removed.
    Games.Remove(index);
    if (World_K* world = game->GetWorld())
        gData.WorldMgr->RemoveWorld(*world, checkHandles);
    gData.ScriptMgr->OnGameRemoved();
    return true;
}

void GameManager_K::ResetGame(int index)
{
    if (Game_K* game = GetGame(index))
        game->Reset();
}

Game_K* GameManager_K::GetGame(int game) const
{
    return game >= 0 && game < Games.GetCount() ? Games[game].Get() : nullptr;
}

int GameManager_K::FindGame(HandleTo<Game_K> game) const
{
    const auto place = std::find(Games.begin(), Games.end(), game);
    return place == Games.end() ? -1 : static_cast<int>(place - Games.begin());
}

int GameManager_K::FindGameOfWorld(HandleTo<World_K> world) const
{
    for (int i = 0; i < Games.GetCount(); ++i)
        if (const Game_K* game = GetGame(i); game && game->GetWorldHandle() == world)
            return i;
    return -1;
}

int GameManager_K::FindGameOfViewport(int viewport) const
{
    // Goes by the viewport stored in the cameras. Game_K::Deactivate sets those to -1, so asking
    // for -1 can return a hidden game.
    for (int i = 0; i < Games.GetCount(); ++i)
        if (const Game_K* game = GetGame(i))
            for (int player = 0; player < game->GetPlayerSlotCount(); ++player)
                if (const CameraAgent_K* camera = game->GetCameraAgent(player); camera && camera->GetViewport() == viewport)
                    return i;
    return -1;
}

bool GameManager_K::FindGameForPlayer(HandleTo<World_K> world, int playerNumber, int& index) const
{
    // playerNumber counts from 1 and is compared with slots, taken or not: number 2 needs a game
    // with at least 2 slots. With an empty world the loop never starts and index stays as it was.
    for (int i = 0; world && i < Games.GetCount(); ++i)
        if (const Game_K* game = GetGame(i); game && game->GetWorldHandle() == world && game->GetPlayerSlotCount() >= playerNumber) {
            index = i;
            return true;
        }
    return false;
}

bool GameManager_K::FindPlayerOf(int viewport, PlayerPlace& place) const
{
    for (int i = 0; i < Games.GetCount(); ++i) {
        const Game_K* const game  = GetGame(i);
        World_K* const      world = game ? game->GetWorld() : nullptr;
        for (int player = 0; world && player < game->GetPlayerSlotCount(); ++player) {
            const auto* const agent = dynamic_cast<LodAgent_K*>(game->GetCharacter(player));
            if (agent && agent->GetPlayerWord() == viewport) {
                place = { game->GetPlayerMover(player), game->GetCameraAgent(player), world };
                return true;
            }
        }
    }
    return false;
}

// ---- Screen ----------------------------------------------------------------------------------------------

int GameManager_K::CountUsedViewports() const
{
    int used = 0;
    for (int i = 0; i < Games.GetCount(); ++i)
        if (const Game_K* game = GetGame(i); game && game->IsOnScreen())
            used += game->GetViewportCount();
    return used;
}

int GameManager_K::CountFreeViewports() const
{
    return Renderer_K::SplitViewports - CountUsedViewports();
}

int GameManager_K::PackGames(const Game_K* except)
{
    DynArray_K<Game_K*, 4> shown;
    for (int i = 0; i < Games.GetCount(); ++i)
        if (Game_K* game = GetGame(i); game && game != except && game->IsOnScreen())
            shown.Add(game);
    // Taken from the lowest viewport up, a game moves down without landing on one that is still to
    // be moved. With games at 0 and at 2 to 3, the second moves to 1 to 2 and the result is 3.
    std::sort(shown.begin(), shown.end(), [](const Game_K* a, const Game_K* b) { return a->GetFirstViewport() < b->GetFirstViewport(); });

    int next = 0;
    for (Game_K* game : shown) {
        const int count = game->GetViewportCount();
        if (game->GetFirstViewport() != next)
            ShowGame(*game, next, count);
        next += count;
    }
    return next;
}

void GameManager_K::ShowGame(Game_K& game, int firstViewport, int count)
{
    for (int i = 0; i < count; ++i)
        gData.MainRdr->GetViewport(firstViewport + i).SetWorld(game.GetWorldHandle());
    game.Activate(firstViewport, count);
}

void GameManager_K::ActivateGame(int index, int viewportCount)
{
    Game_K* const game = GetGame(index);
    if (!game)
        return;
    // The game's own viewports don't count against it. With 4 viewports and others holding 2, a
    // request for 4 is cut to 2; the split becomes 4 and the game goes to viewports 2 and 3.
    const int others = CountUsedViewports() - (game->IsOnScreen() ? game->GetViewportCount() : 0);
    const int count  = std::min(viewportCount == -1 ? game->GetViewportCount() : viewportCount, Renderer_K::SplitViewports - others);
    if (count <= 0)
        return;  // no room
    gData.MainRdr->SetSplitType(others + count);
    gData.MainRdr->Flags.Set(RenderFlag::ClearColor);
    // PackGames finishes before ShowGame starts, and its result is the first viewport behind the
    // others. A game that stood in front of them therefore ends up last.
    ShowGame(*game, PackGames(game), count);
}

void GameManager_K::DeactivateGame(int index)
{
    Game_K* const game = GetGame(index);
    if (!game)
        return;
    game->Deactivate();
    const int others = CountUsedViewports();
    gData.MainRdr->SetSplitType(std::max(others, 1));
    for (int i = others; i < Renderer_K::SplitViewports; ++i)
        gData.MainRdr->GetViewport(i).SetWorld({});

    // Say the hidden game had viewport 0 and another has 1 to 2: others is 2, viewports from 2 on
    // lose their world, and the other game is shown at 0 to 1.
    int next = 0;
    for (int i = 0; i < Games.GetCount(); ++i)
        if (Game_K* other = GetGame(i); other && other->IsOnScreen()) {
            ShowGame(*other, next, other->GetViewportCount());
            next += other->GetViewportCount();
        }
}

CameraUser_K* GameManager_K::GetCameraUser(int viewport) const
{
    // Null outside the split viewports, and where the constructor could not make the user.
    return viewport >= 0 && viewport < Renderer_K::SplitViewports ? CameraUsers[viewport].Get() : nullptr;
}
