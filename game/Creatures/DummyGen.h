#pragma once

#include "Base/Maths_K.h"
#include "Base/Name_K.h"
#include "Kernel/Handle_K.h"

#include <optional>

class Agent_K;
class Node_K;

enum class SpawnState { Waiting = 1, Spawned = 2, Finished = 3 };

/// A spawn point: a node of the level at which one agent of a kind is put into the world while the place can be seen.
/// The agent comes from the pool of its kind, and reads the define text of this node as its own.
class DummyGen {
public:
    virtual ~DummyGen() = default;

    virtual void ReadParams(Node_K& node, Name_K kind);
    virtual void Update(float dt) {}

    /// It goes on waiting when the pool has no agent for it.
    virtual void Spawn();
    /// Its agent goes back to the pool.
    virtual void Release();
    /// Its agent goes back, and it takes that state. Without one it waits to spawn again, if it has any left.
    virtual void End(std::optional<SpawnState> state = {});
    void         Revive();  ///< a finished one waits again
    /// From its agent, so that it comes back where it was taken away.
    virtual void CapturePose() {}

    virtual bool  IsDead() const { return false; }
    virtual bool  IsDying() const { return false; }
    virtual bool  IsBeaten() const { return IsFinished(); }  ///< from the blow on that took its last life
    virtual bool  IsRespawnPending() const { return false; }
    virtual bool  CanDespawn() const { return true; }
    virtual bool  IsNotSaved() const { return false; }
    virtual float GetRadius() const { return 1; }
    virtual int   GetMaxVisible() const { return 16; }  ///< it doesn't spawn while so many others are seen
    // From the camera.
    virtual float GetAlwaysVisibleDistance2() const { return 1; }
    virtual float GetAppearDistance2() const { return AppearDistance2; }

    HandleTo<Node_K>  GetNode() const { return Node; }
    HandleTo<Agent_K> GetAgent() const { return Agent; }
    const Vec3f&      GetPosition() const { return Position; }
    SpawnState        GetState() const { return Status; }
    bool              IsFinished() const { return Status == SpawnState::Finished; }
    bool              IsForced() const { return Forced; }  ///< counts as seen wherever it is
    virtual void      ForgetNode();

    int    Id      = 0;  ///< given by who creates it during play
    Name_K SaveKey = 0;  ///< see MakeSaveKey; 0: it isn't the level's own

protected:
    void TakePoseOf(const Node_K* node);

    Vec3f             Position;
    Quat              Rotation;
    bool              Forced = false;
    HandleTo<Node_K>  Node;
    HandleTo<Agent_K> Agent;
    Name_K            Kind            = 0;  ///< names the library object, and its pool
    SpawnState        Status          = SpawnState::Waiting;
    float             AppearDistance2 = 100;
};
