#pragma once

#include "Creatures/DummyGen.h"

#include <vector>

class CreaturesMove_G;
class IT_Carrying;
class IT_COLLECT_G;
class PlayerMove_G;
struct DefineLine;

/// The spawn point of an enemy or an ally. It has so many lives to give, with a pause after each, and the collectables
/// among its node's sons are what they leave behind.
class EnemyDummyGen final : public DummyGen {
public:
    void ReadParams(Node_K& node, Name_K kind) override;
    void Update(float dt) override;
    void Spawn() override;
    void End(std::optional<SpawnState> state = {}) override;
    void ForgetNode() override;
    void CapturePose() override;
    /// That player comes back from a mishap: an enemy that isn't after another one is at its post again.
    void ReturnToPost(const PlayerMove_G& hero);

    bool  IsDead() const override;
    bool  IsDying() const override;
    bool  IsBeaten() const override { return IsFinished() || (IsDying() && Count != Endless && Killed + 1 >= Count); }
    bool  IsRespawnPending() const override { return RespawnCountdown > 0; }
    bool  CanDespawn() const override;
    bool  IsNotSaved() const override { return DontSave; }
    float GetRadius() const override { return Radius; }
    float GetAlwaysVisibleDistance2() const override { return AlwaysVisibleDistance2; }

    int  GetCount() const { return Count; }
    int  GetKilled() const { return Killed; }
    void RestoreKills(int killed);  ///< of a saved game

    /// The first reward that is neither taken nor lying about; null when there is none.
    IT_COLLECT_G* FindFreeCollectable() const;
    /// That one jumps from one place to the other, and stays there in saved games too.
    void DropReward(const Vec3f& from, const Vec3f& to) const;

    /// Its hiding enemy has taken that from the player. What it never gives back returns to its place when it is beaten.
    void                               Keep(IT_Carrying& loot);
    std::vector<HandleTo<IT_Carrying>> Loot;

    /// Where a wandering guard was when it was taken away.
    struct WanderingPlace {
        HandleTo<Node_K> Spline;
        int              Station = -1;  ///< -1: it begins at the spawn point
        bool             Forward = false;
    } Resume;

private:
    static constexpr int Endless = 255;

    CreaturesMove_G* GetMover() const;
    void             ReadSettings(const Node_K* node);
    void             HideRewards();
    void             ReturnLoot();
    void             RefuseKind(const char* reason);
    bool             IsUsedUp() const { return Count != Endless && Killed >= Count; }

    int   Count                  = 1;
    int   Killed                 = 0;
    bool  IsKindUsable           = true;
    float Radius                 = 1;
    float RespawnCountdown       = -1;  ///< seconds
    float RespawnTime            = 5;
    bool  DontSave               = false;
    float SoundNear              = 0.5f;
    float SoundFar               = 3;
    float AlwaysVisibleDistance2 = 4;
};
