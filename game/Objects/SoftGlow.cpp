/*
 * Makes an object pulse by writing a grey into its node's colour. Init gives it a random phase and
 * speed, and Update moves the colour towards a wanted brightness that depends on the nearest
 * player.
 */
#include "Objects/SoftGlow.h"

#include "Base/Random_K.h"
#include "Creatures/Player_G.h"
#include "Scene/Node_K.h"
#include "Scene/ObjectDatas_K.h"

namespace {

constexpr float SlowestPulse = 2, PulseSpread = 1;
constexpr float AtRest = 0.8f, FastestChange = 0.5f;  // of the brightness, the second in a second
constexpr float Near = 1, Far = 2;                    // there it glows fully, and no more

/// From 0 to 1.
float GetNearness(const Node_K& node)
{
    // Starting at Far gives 0 when there are no players. One at a distance of 1.5 gives 0.5.
    float distance = Far;
    for (const Player_G* const player : Friends_G::GetPlayers())
        if (const Node_K* const hero = player->GetNode().Get())
            distance = K_MinFloat(distance, Vec3f::Distance(hero->GetWorldPosition(), node.GetWorldPosition()));
    return K_Clamp((Far - distance) / (Far - Near), 0, 1);
}

}  // namespace

void SoftGlow::Init()
{
    Phase = 2 * K_Pi * K_Rand();
    Speed = SlowestPulse + PulseSpread * K_Rand();
}

void SoftGlow::Update(const Node_K& node, float dt, bool isOffered)
{
    if (!node.ObjectDatas)
        return;
    Phase = std::fmod(Phase + Speed * dt, 2 * K_Pi);

    // Beside a player it swings between 0.8 and 1; from Far on it rests at 0.8.
    const float wanted = isOffered ? std::lerp(AtRest, 1.0f, GetNearness(node) * (0.5f + 0.5f * std::sin(Phase))) : 1;
    // The colour itself holds the last brightness. A frame of 0.1 seconds moves it by 0.05 at
    // most.
    const float before = node.ObjectDatas->Color.x, step = FastestChange * dt, now = before + K_Clamp(wanted - before, -step, step);
    node.ObjectDatas->SetColorRGB({ now, now, now });
}
