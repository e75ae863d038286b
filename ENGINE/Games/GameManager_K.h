#pragma once

#include "Base/DynArray_K.h"
#include "Base/Name_K.h"
#include "Kernel/Handle_K.h"

#include <array>
#include <string>

class CameraAgent_K;
class CameraOccluder_K;
class CameraStream_K;
class CameraUser_K;
class Game_K;
class ObjectMove_K;
class World_K;

/// The games that are being played, one for each loaded world, and what of them is on screen.
///
/// Games on screen lie side by side in the renderer's viewports, in the order in which they came there. Most operations
/// take a game's index in the list; a wrong one does nothing.
class GameManager_K : public EngineAllocated {
public:
    GameManager_K();

    void Update(float dt);
    void MarkUsed();  ///< the handle manager's mark pass

    // ---- Games -------------------------------------------------------------------------------------------

    /// The game of a world, made when there is none. Its players get cameras of the given class; with sharedView they
    /// have one viewport together.
    int  AddGame(HandleTo<World_K> world, const std::string& name, int playerCount, bool sharedView, Name_K cameraClass);
    bool RemoveGame(int game, bool checkHandles);
    bool RemoveGameOfWorld(HandleTo<World_K> world, bool checkHandles) { return RemoveGame(FindGameOfWorld(world), checkHandles); }
    void ResetGame(int game);

    Game_K* GetGame(int game) const;
    int     GetGameCount() const { return Games.GetCount(); }

    // -1: none
    int FindGame(HandleTo<Game_K> game) const;
    int FindGameOfWorld(HandleTo<World_K> world) const;
    int FindGameOfViewport(int viewport) const;
    /// A game of that world with at least so many players.
    bool FindGameForPlayer(HandleTo<World_K> world, int playerNumber, int& game) const;

    struct PlayerPlace {
        ObjectMove_K*  Mover  = nullptr;
        CameraAgent_K* Camera = nullptr;
        World_K*       World  = nullptr;
    };
    /// The player that is seen in a viewport.
    bool FindPlayerOf(int viewport, PlayerPlace& place) const;

    // ---- Screen --------------------------------------------------------------------------------------------

    /// With -1 the game keeps its number of viewports.
    void ActivateGame(int game, int viewportCount);
    void DeactivateGame(int game);
    int  CountUsedViewports() const;
    int  CountFreeViewports() const;

    /// Which viewports are watched through the free camera of a user instead of the players'.
    std::array<bool, 4> UserCameraOn{};
    CameraUser_K*       GetCameraUser(int viewport) const;

    /// For developers: where the players stand in each view, and how far its camera sees.
    void DrawDebugOverlay() const;

    bool Paused = false;

private:
    /// Closes the gaps that other games left. How many viewports are taken then.
    int  PackGames(const Game_K* except);
    void ShowGame(Game_K& game, int firstViewport, int count);

    DynArray_K<HandleTo<Game_K>, 8> Games;

    std::array<HandleTo<CameraUser_K>, 4>     CameraUsers;
    std::array<HandleTo<CameraOccluder_K>, 4> CameraOccluders;
    std::array<HandleTo<CameraStream_K>, 4>   CameraStreams;
};
