#pragma once

#include "Agents/Throwable_K.h"

/// A character or prop that walks, rides and carries. Players are such agents: the game tells them their place.
class LodAgent_K : public AgentClassOf<LodAgent_K, Throwable_K> {
public:
    LodAgent_K();

    void Init() override;

    // Only the game's players keep these.
    virtual void SetPlayerWordA(int playerIndex) {}
    virtual void SetPlayerWordB(int startBase) {}
    virtual void SetPlayerWordC(int viewport) {}
    virtual int  GetPlayerWord() const { return 0; }  ///< the viewport
};
