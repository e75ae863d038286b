/*
 * Sets how long a character waits between two poses by its distance from the first viewport's
 * camera, and shrinks the sign bone over its head when that camera is close.
 */
#include "Creatures/AnimationDetail.h"

#include "Agents/AnimatedAgent_K.h"
#include "Animation/PlayAnim_K.h"
#include "Animation/Skel_K.h"
#include "Kernel/Globals_K.h"
#include "Rendering/Renderer_K.h"
#include "Scene/Node_K.h"

namespace {

/// Right before the eye the sign over its head would hide all else.
void KeepSignSmall(const AnimatedAgent_K& character, float distance)
{
    constexpr float largest = 1.5f;  // seen from 1 away

    const Skel_K* const skeleton = PlayAnim_K::FindSkeleton(*character.GetNode().Get());
    BoneNode_K* const   sign     = skeleton ? skeleton->FindBone(K_NameCrc("ALERT")) : nullptr;
    // The limit grows with the distance: 0.75 at 0.5 away, 3 at 2 away. A smaller sign is left
    // alone, so this never enlarges it.
    if (!sign || sign->Scale.x <= largest * distance)
        return;
    sign->Scale = Vec3f{ 1, 1, 1 } * (largest * distance);
    sign->UpdateSubtree(false);
}

}  // namespace

void ThinOutAnimation(const AnimatedAgent_K& character, const Vec3f& position)
{
    constexpr float usualPeriod   = 0.03f;
    constexpr float periodPerRoot = 0.015f;  // of the distance
    constexpr float longestPeriod = 0.1f;

    PlayAnim_K* const animPlayer = character.GetPlayAnim();
    if (!animPlayer)
        return;
    // This value stays when there is no camera to measure from.
    animPlayer->UpdatePeriod = usualPeriod;
    if (const Node_K* camera = gData.MainRdr ? gData.MainRdr->GetViewport(0).Camera.Get() : nullptr) {
        const float distance     = Vec3f::Distance(camera->GetWorldPosition(), position);
        // At a distance of 4 the period is 0.03; from about 44 on it stays at 0.1.
        animPlayer->UpdatePeriod = K_MinFloat(periodPerRoot * std::sqrt(distance), longestPeriod);
        KeepSignSmall(character, distance);
    }
}
