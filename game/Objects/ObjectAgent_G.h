#pragma once

#include "Vocabulary/BaseAgent_G.h"

class Creatures_G;
class IT_COLLECTMove_G;

/// A small thing that floats in a level until a creature touches it.
class ObjectAgent_G : public AgentClassOf<ObjectAgent_G, BaseAgent_G> {
public:
    void Init() override;

    virtual void Touch(Creatures_G* collector) { Collected(); }
    void         Collected();

    bool Pulses = true;
    bool Spins  = true;

protected:
    IT_COLLECTMove_G* GetCollectMover() const;  ///< null once it has left its game
};
