#pragma once

#include "Agents/Agent_K.h"
#include "Vocabulary/InstanceList.h"
#include "Vocabulary/Messages.h"

struct DefineLine;

/// A thing that explodes when it is told to. Its defines say what that means: world animations start ("STARTANIM"), its
/// sons go ("HIDESONS"), an item takes its place ("REPLACE"), an effect plays ("EXPLOFX"), bodies fly ("DAMAGE"), and
/// it ticks for a while ("OBJECT", "NUMBER", "DELAY").
class IT_BREAKBASE_G : public AgentClassOf<IT_BREAKBASE_G, Agent_K> {
public:
    IT_BREAKBASE_G() { Kind.Set({ AgentKind::Breakable, AgentKind::ExplodingSpawner }); }
    ~IT_BREAKBASE_G() override { All.Remove(*this); }

    void Init() override;
    void Reset() override;
    void OnRegisterInGame(HandleTo<Game_K> game) override;
    void OnUnRegisterFromGame(HandleTo<Game_K> game) override;

    void Explode();  ///< once, until it is reset
    void Tick();

    static constexpr const BehaviorHandler& ExplodeBehavior = K_OnMessage<MsgExplode, &IT_BREAKBASE_G::Explode>;
    static constexpr const BehaviorHandler& SpawnBehavior   = K_OnMessage<MsgSpawnTick, &IT_BREAKBASE_G::Tick>;
    static constexpr BehaviorList           OwnBehaviors{ &ExplodeBehavior, &SpawnBehavior };

    int GetTicksLeft() const { return Count; }

    static const InstanceList<IT_BREAKBASE_G>& GetAll() { return All; }

private:
    void ReadSpawnDefines();
    void StartWorldAnims();
    void StartTicking(const DefineLine&);
    void Replace(const DefineLine& line);
    void ReleaseReplacement(HandleTo<Game_K> game);

    static inline InstanceList<IT_BREAKBASE_G> All;

    static constexpr float DefaultDelay = 0.2f;

    int               Count = 1;             ///< ticks left
    float             Delay = DefaultDelay;  ///< seconds between ticks
    HandleTo<Agent_K> Replacement;
};
