// STAND-IN
#pragma once

#include "Creatures/BaseAgent_G.h"
#include "Objects/ActionDefines.h"

/// Something to pick up and carry.
class IT_Carrying : public AgentClassOf<IT_Carrying, BaseAgent_G> {
public:
    static void ResetAll() {}
    /// The first one that shows that object and is in the world.
    static IT_Carrying* FindByModelName(Name_K name) { return nullptr; }
    static IT_Carrying* FindNearest(const Vec3f& position) { return nullptr; }

    FlagSet<CarryKind> GetUses() const { return {}; }

    void Throw(bool tilt, bool dispose, float speed = -1) {}
};
