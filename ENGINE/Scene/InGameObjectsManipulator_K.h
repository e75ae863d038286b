#pragma once

#include "Kernel/Manipulator_K.h"

class InGameObjects_K;

/// Turns a scene of the interface once in six seconds.
class InGameObjectsManipulator_K final : public Manipulator_K {
public:
    void Update(float dt) override;

    void                      SetScene(HandleTo<InGameObjects_K> scene) { Scene = scene; }
    HandleTo<InGameObjects_K> GetScene() const { return Scene; }

private:
    HandleTo<InGameObjects_K> Scene;
    float                     Angle = 0;
};
