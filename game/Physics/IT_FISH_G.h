#pragma once

#include "Agents/MovingAgent_K.h"
#include "Movers/ObjectMove_K.h"
#include "Vocabulary/InstanceList.h"

/// A fish to be angled for. It has no body: whoever plays with it moves it.
class IT_FISH_G : public AgentClassOf<IT_FISH_G, MovingAgent_K> {
public:
    ~IT_FISH_G() override { All.Remove(*this); }

    void Init() override;
    void OnRegisterInGame(HandleTo<Game_K> game) override;

    static const InstanceList<IT_FISH_G>& GetAll() { return All; }

private:
    static inline InstanceList<IT_FISH_G> All;
};

class IT_FishMove_G : public ObjectMove_K {
public:
    void Init() override;
};
