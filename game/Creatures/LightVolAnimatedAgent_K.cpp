/*
 * Gives an animated object the light of the volume around it, once, when it is registered; without
 * a world or a volume nothing is blended.
 */
#include "Creatures/LightVolAnimatedAgent_K.h"

#include "Scene/Node_K.h"
#include "Volumes/LightVolumeAgent_G.h"

void LightVolAnimatedAgent_K::OnRegisterInGame(HandleTo<Game_K> game)
{
    constexpr float radius = 0.3f;

    AnimatedAgent_K::OnRegisterInGame(game);
    Kind.Clear(AgentKind::DynamicItem);
    World_K* const world = Node ? Node->GetWorld() : nullptr;
    if (!world)
        return;
    // The search is made 0.15 above the node, half the radius.
    if (const LightVolumeAgent_G* volume = FindLightVolumeAtPoint(*world, Node->GetWorldPosition() + K_UpAxis * (radius / 2), radius))
        volume->BlendLightOf(*Node.Get(), LightVolumeAgent_G::AtOnce);
}
