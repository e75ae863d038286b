#pragma once

#include "Scene/InGameObjects_K.h"

/// The small scene as the renderer on the graphics device draws it.
class InGameObjectsPc_K final : public InGameObjects_K {
protected:
    void BeginScene(const Viewport_K& view) override;
    void EndScene() override;
};
