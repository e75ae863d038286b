#pragma once

#include "Base/DynArray_K.h"
#include "Base/Maths_K.h"
#include "Games/ObjectGame_K.h"

#include <string_view>

class Node_K;
class ParticlesAgent_K;
class Skel_K;

/// An effect, and whose it is.
struct EffectKey {
    static constexpr int NoBone     = -1;
    static constexpr int RandomBone = -2;  ///< another one each frame

    Name_K           Effect = 0;
    HandleTo<Node_K> Node;
    HandleTo<Skel_K> Skeleton;
    int              Bone = NoBone;
    uint32_t         Key  = 0;  ///< the caller's own: tells effects of one name on one node apart
};

/// Plays the particle effects of the level's libraries by name: dust, sparks, splashes, trails.
///
/// An effect is started once (restart), or kept alive by asking for it in every frame. One that nobody asks for goes
/// back to the pool after three times its emission. The play calls answer false for a name that no library has.
class GameParticleMgr_G : public ObjectGame_K {
public:
    void SetOwnerHandle(HandleTo<Game_K> game) override;
    void Reset() override;
    void Update(float dt) override;

    // ---- Playing. At the position when there is one, else following the bone or the node. --------------------------

    /// The effect belongs to the node, whichever bone it follows.
    bool PlayEffect(Name_K effect, Node_K* node, bool restart, const Vec3f* position = nullptr, int bone = -1, Skel_K* skeleton = nullptr);
    bool PlayEffectOriented(Name_K effect, Node_K* node, bool restart, const Vec3f* position, const Quat* rotation);
    bool PlayEffectKeyed(Name_K effect, Node_K* node, uint32_t key, const Vec3f* position, bool restart);
    // With these, each bone has an effect of its own.
    bool PlayEffectByText(std::string_view effect, Node_K* node, uint32_t key, const Vec3f* position, Skel_K* skeleton, int bone,
                          bool restart);
    bool PlayEffectOnBone(Name_K effect, Node_K* node, Skel_K* skeleton, int bone, bool restart);
    bool PlayEffectOnRandomBone(Name_K effect, Node_K* node, Skel_K* skeleton, uint32_t key, bool restart);

    /// Asking keeps it alive.
    bool IsPlaying(const EffectKey& key);
    /// For who starts the agent himself: the key's own, or a free one that becomes the key's. Never makes a new one.
    ParticlesAgent_K* FindEntry(const EffectKey& key);

    // ---- Ending, whatever the caller's key. Stopped particles live out, killed ones vanish. ------------------------

    void StopEffect(Name_K effect, Node_K* node, Skel_K* skeleton = nullptr, int bone = -1);
    void KillEffect(Name_K effect, Node_K* node, Skel_K* skeleton = nullptr, int bone = -1);
    int  StopMatching(const EffectKey& key) { return ReleaseMatching(key, false); }  ///< how many there were
    void StopAllEffectsOf(const Node_K* node) { ReleaseAllOf(node, false); }
    void KillAllEffectsOf(const Node_K* node) { ReleaseAllOf(node, true); }

    // ---- The pool --------------------------------------------------------------------------------------------------

    /// One more agent for that effect. Its place in the pool, or -1.
    int LoadEffect(Name_K effect);
    int GetEntryCount() const { return Entries.GetCount(); }

    /// A bone of the limbs, the spine or the head; -1 when the skeleton lacks the one that was drawn.
    static int PickRandomBone(const Skel_K* skeleton);

private:
    struct EffectEntry {
        EffectKey                  Use;  ///< only the effect's name while it is free
        HandleTo<ParticlesAgent_K> Agent;
        float                      Age = 0;  ///< seconds since it was last asked for

        bool              IsAttached() const;
        bool              IsFree() const { return !IsAttached() && Use.Key == 0; }
        bool              IsAt(const EffectKey& key) const;  ///< the same effect at the same place, whatever the caller's key
        ParticlesAgent_K* TakeFor(const EffectKey& key);
    };

    struct Place {
        const Vec3f* Position = nullptr;
        const Quat*  Rotation = nullptr;
        Skel_K*      Skeleton = nullptr;
        int          Bone     = EffectKey::NoBone;
    };

    bool              Play(const EffectKey& key, const Place& place, bool restart);
    ParticlesAgent_K* FindRunning(const EffectKey& key);
    ParticlesAgent_K* AcquireEntry(const EffectKey& key);
    static void       ReleaseEntry(EffectEntry& entry, bool kill);
    int               ReleaseMatching(const EffectKey& key, bool kill);
    void              ReleaseAllOf(const Node_K* node, bool kill);

    DynArray_K<EffectEntry, 8> Entries;
    DynArray_K<Name_K>         FailedNames;  ///< that no library has: not tried again in this game
};
