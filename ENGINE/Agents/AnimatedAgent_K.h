#pragma once

#include "Agents/AnimatedMsgAgent_K.h"

/// An agent whose node shows something that moves in itself.
class AnimatedAgent_K : public AnimatedMsgAgent_K {
public:
    AnimatedAgent_K();

    static ClassBehaviors ClassTable;
    ClassBehaviors& GetClassBehaviors() const override { return ClassTable; }

    void Reset() override;
    void OnRegisterInGame(HandleTo<Game_K> game) override;
    void OnUnRegisterFromGame(HandleTo<Game_K> game) override;

    std::optional<int> GetImpactMsg() const override { return ImpactMsg ? std::optional(ImpactMsg) : std::nullopt; }
    void SetImpactMsg(int id) override { ImpactMsg = id; }

private:
    int ImpactMsg = 0;  ///< 0: none
};
