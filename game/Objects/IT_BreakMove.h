#pragma once

#include "Kernel/Manipulator_K.h"
#include "Objects/SoftGlow.h"

class IT_Break;
class Node_K;

/// Lets a breakable glow.
class IT_BreakMove : public Manipulator_K {
public:
    void Init() override;
    void Update(float dt) override;

    void ShineFully();

    HandleTo<IT_Break> Owner;

private:
    const Node_K* GetLitNode() const;  ///< null when there's nothing to be lit

    SoftGlow Glow;
};
