#pragma once

#include "Base/Maths_K.h"
#include "Kernel/Manipulator_K.h"
#include "Vocabulary/SceneManager_G.h"

#include <array>
#include <span>

/// A square on the ground that fades.
struct FootPrint {
    /// Lays it on the ground. The size must be set.
    void SetOrientation(const Vec3f& groundNormal, const Vec3f& forward);
    /// False when its time is over.
    bool Age(float dt);

    Vec3f Position;
    Vec3f ForwardAxis;  ///< from the centre to the edges
    Vec3f SideAxis;
    float Size     = 0.1f;  ///< half of it
    float Lifetime = 1;     ///< seconds
    float MaxAlpha = 1;
    float Alpha    = 1;
    float Time     = 0;  ///< seconds since it was made
};

/// Keeps and draws the prints of all creatures, and shows where players in the air will land.
class FootPrints_G : public ManipulatorSceneDraw_K, public SceneManager_G {
public:
    void Update(float dt) override;
    void DrawScene(DrawContext_K& context) override;

    void Clear() override { Count = 0; }

    /// Dropped when there is no room, or a fresh one lies there already.
    void                       AddPrint(FootPrint print);
    std::span<const FootPrint> GetPrints() const { return { Prints.data(), Count }; }

    static constexpr size_t MaxPrints = 128;

private:
    std::array<FootPrint, MaxPrints> Prints;
    size_t                           Count = 0;
};
