#include "Creatures/AnimationDetail.h"

#include "Agents/AnimatedAgent_K.h"
#include "Animation/PlayAnim_K.h"
#include "Kernel/Globals_K.h"
#include "Rendering/Renderer_K.h"
#include "Scene/Node_K.h"

void ThinOutAnimation(const AnimatedAgent_K& character, const Vec3f& position)
{
    constexpr float usualPeriod   = 0.03f;
    constexpr float periodPerRoot = 0.015f;  // of the distance
    constexpr float longestPeriod = 0.1f;

    PlayAnim_K* const animPlayer = character.GetPlayAnim();
    if (!animPlayer)
        return;
    animPlayer->UpdatePeriod = usualPeriod;
    if (const Node_K* camera = gData.MainRdr ? gData.MainRdr->GetViewport(0).Camera.Get() : nullptr) {
        const float distance     = Vec3f::Distance(camera->GetWorldPosition(), position);
        animPlayer->UpdatePeriod = K_MinFloat(periodPerRoot * std::sqrt(distance), longestPeriod);
    }
}
