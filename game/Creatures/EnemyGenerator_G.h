#pragma once

#include "Creatures/EnemyDummyGen.h"
#include "Games/ObjectGame_K.h"
#include "Vocabulary/SceneManager_G.h"

#include <memory>
#include <span>
#include <vector>

class Camera_K;
class PlayerMove_G;
class ThingMarks;

/// The spawn points of a level: the nodes with "GEN_NMY kind". Each frame it puts creatures where the first player's
/// camera looks, the nearest first, and takes back those that it no longer sees.
class EnemyGenerator_G : public ObjectGame_K, public SceneManager_G {
public:
    void Update(float dt) override;
    void OnAgentRemoved(HandleTo<Agent_K> agent) override;

    void                OnNodesAdded(Node_K& root) override;
    void                OnNodesRemoved(Node_K& root) override;
    std::vector<Name_K> GetSaveKeys() const;
    /// Of those below the node; of all without one.
    void RestoreKills(const ThingMarks& kills, const Node_K* root);

    /// One more, which spawns at once. Its index; -1 when the node has gone.
    int  CreateGenerator(int id, HandleTo<Node_K> node, Name_K kind);
    void RemoveGenerator(int id);
    void RemoveAll();  ///< their creatures stay where they are

    /// So that none of them stands where that player wakes.
    void ReturnToPosts(const PlayerMove_G& hero);

    // Null, or -1, when there is none.
    int            GetGeneratorCount() const { return static_cast<int>(SpawnPoints.size()); }
    EnemyDummyGen* GetGenerator(int index) const;
    EnemyDummyGen* GetGenerator(HandleTo<Agent_K> agent) const;
    EnemyDummyGen* FindGeneratorById(HandleTo<Node_K> node) const;
    int            IndexOfGenerator(const DummyGen* spawnPoint) const;

    bool IsSuspended = false;  ///< all are taken back, and none comes

private:
    struct Candidate {
        DummyGen* SpawnPoint;
        float     Priority;  ///< the lowest spawns first
    };

    EnemyDummyGen&  AddSpawnPoint(Node_K& node, Name_K kind);
    void            Retire(int index);
    const Camera_K* FindCamera() const;
    bool            UpdateSpawnPoint(DummyGen& spawnPoint, const Camera_K& camera, float dt);

    template <class Wanted>
    int FindIndex(Wanted isWanted) const;

    std::vector<std::unique_ptr<EnemyDummyGen>> SpawnPoints;
    std::vector<Candidate>                      SpawnQueue;
    /// Missions remove spawn points while they hear of a kill from them: these live until the next frame.
    std::vector<std::unique_ptr<EnemyDummyGen>> Retired;
};
