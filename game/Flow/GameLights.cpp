/*
 * Keeps one light for the player and a list of timed lights, each an omni held by a node in the
 * world. Starting a timed light goes through SwitchOn, which takes the slot of the given index or
 * allocates one; Update then dims the light by its age and frees the slot when its time is over.
 * Slots are reused and not erased one by one, so an index stays valid until the whole list is
 * cleared.
 */
#include "Flow/GameLights.h"

#include "Games/Game_K.h"
#include "Kernel/ClassManager_K.h"
#include "Kernel/Globals_K.h"
#include "Rendering/MaterialAnim_K.h"
#include "Scene/Lights/Omni_K.h"
#include "Scene/World_K.h"

#include <cmath>

namespace {

constexpr float FirstIntensity    = 2;
constexpr float FirstRange        = 5;
constexpr float IntensityPerRange = 0.33f;

constexpr FlagSet<ObjectFlag> LightsObjects{ ObjectFlag::LightsA, ObjectFlag::LightsB };

float Ease(float share)
{
    // A quarter of a sine wave: 0 gives 0, 0.5 gives about 0.71 and 1 gives 1.
    return std::sin(K_Pi / 2 * share);
}

/// What is left of a light when a share of its time is gone.
float GetBrightness(LightFade fade, float gone)
{
    const float left = 1 - gone;
    switch (fade) {
    case LightFade::Linear: return left;
    case LightFade::Sine: return Ease(left);
    // Eased twice, it holds on longer: with half the time left it still has about 0.9, where Sine
    // has 0.71.
    case LightFade::LateSine: return Ease(Ease(left));
    case LightFade::Blinking: {
        // Over 2 seconds it is dark from 0.1 to 0.2 and from 0.4 to 0.5.
        const bool isDark = (gone >= 0.05f && gone < 0.1f) || (gone >= 0.2f && gone < 0.25f);
        return isDark ? 0 : Ease(Ease(left));
    }
    default: return 1;
    }
}

}  // namespace

GameLights::Light GameLights::MakeLight(Game_K& game)
{
    const Light light{ gData.ClassMgr->New<Omni_K>("Omni_K"), gData.ClassMgr->New<Node_K>("Node_K") };
    light.Omni->SetColor({ 1, 1, 1 });
    light.Omni->SetIntensity(FirstIntensity);
    light.Omni->SetRange(FirstRange);
    // Dark until SwitchOn or ShowPlayerLight enables it.
    light.Omni->Flags.Clear(ObjectFlag::Enabled);
    light.Node->Object = light.Omni.Get();
    game.GetWorld()->GetRoot()->AddSon(*light.Node.Get(), false, true);
    return light;
}

void GameLights::OnGameCreated(Game_K& game)
{
    if (!PlayerLight.Node)
        PlayerLight = MakeLight(game);
}

void GameLights::OnGameRemoving()
{
    for (const TimedLight& light : Timed) {
        if (light.Node)
            light.Node->Remove(false, true);
    }
    Timed.clear();
    PlayerLight = {};
}

void GameLights::MarkUsed()
{
    if (PlayerLight.Node)
        PlayerLight.Node->MarkUsed();
}

void GameLights::Update(float dt)
{
    for (TimedLight& light : Timed) {
        if (!light.IsActive || !light.Node)
            continue;
        // Checked before the brightness, so the share that is gone never exceeds 1. A duration of
        // 0 gets into neither branch, which keeps the light on and avoids dividing by 0.
        if (light.Duration != 0 && light.Duration < light.Elapsed) {
            light.Omni->Flags.Clear(ObjectFlag::Enabled);
            light.IsActive = false;
        } else if (light.Duration != 0) {
            light.Omni->SetColor(light.Color * GetBrightness(light.Fade, light.Elapsed / light.Duration));
            light.Node->UpdateTransform();
        }
        light.Elapsed += dt;
    }
}

void GameLights::AttachPlayerLight(Node_K& father)
{
    Node_K* const node = PlayerLight.Node.Get();
    if (!node || node->Father == &father)
        return;
    // The node leaves its old father first, and its own place is reset so that the light sits at
    // the origin of the new one.
    node->Remove(true, false);
    node->SetPosition({});
    node->SetRotation({});
    node->SetScale(1);
    father.AddSon(*node, false, true);
}

void GameLights::ShowPlayerLight(bool shown)
{
    if (PlayerLight.Omni)
        PlayerLight.Omni->Flags.Put(ObjectFlag::Enabled, shown);
}

int GameLights::AllocTimedLight(Game_K& game)
{
    for (size_t index = 0; index < Timed.size(); ++index) {
        if (TimedLight& light = Timed[index]; !light.IsActive && light.Node) {
            light.IsActive = true;
            light.Omni->Flags.Clear(ObjectFlag::SecondChoice);
            return static_cast<int>(index);
        }
    }
    // Fills in the omni and the node and leaves the other members at their defaults. The list may
    // move when it grows, so references to its lights don't outlast this call.
    static_cast<Light&>(Timed.emplace_back()) = MakeLight(game);
    return static_cast<int>(Timed.size()) - 1;
}

Omni_K* GameLights::GetTimedLight(int index) const
{
    // A negative index such as NewLight turns into a huge number here and counts as not found.
    return static_cast<size_t>(index) < Timed.size() ? Timed[static_cast<size_t>(index)].Omni.Get() : nullptr;
}

GameLights::TimedLight& GameLights::SwitchOn(int& index, Game_K& game, const Vec3f& position, const Vec3f& color)
{
    // The caller's index is changed as well, and that is the one it answers.
    if (!GetTimedLight(index))
        index = AllocTimedLight(game);
    TimedLight& light = Timed[static_cast<size_t>(index)];
    light.IsActive    = true;
    light.Elapsed     = 0;
    light.Color       = color;
    light.Omni->SetColor(color);
    light.Omni->Flags.Set(ObjectFlag::Enabled);
    light.Node->SetWorldPosition(position);
    light.Node->Flags.Clear(NodeFlag::WorldAnimated);
    return light;
}

int GameLights::StartTimedLightEx(int index, Game_K& game, const TimedLightDesc& desc)
{
    TimedLight& light = SwitchOn(index, game, desc.Position, desc.Color);
    light.Duration    = desc.Duration;
    light.Fade        = desc.Fade;

    Omni_K& omni = *light.Omni.Get();
    omni.ClearSpot();
    // The default range of 5 gives an intensity of 1.65.
    omni.SetIntensity(desc.Range * IntensityPerRange);
    omni.SetRange(desc.Range);
    omni.Flags.Put(ObjectFlag::SecondChoice, desc.IsSecondChoice && !desc.IsFirstChoice);
    omni.Flags.Put(ObjectFlag::FirstChoice, desc.IsFirstChoice);
    omni.Flags.Put(LightsObjects, !desc.IsFirstChoice);
    if (desc.IsFirstChoice)
        omni.Flags.Put(ObjectFlag::CastsShadow, desc.CastsShadow);
    light.Node->Flags.Put(desc.NodeFlags, desc.IsFirstChoice);
    light.Node->UpdateTransform();
    return index;
}

int GameLights::StartTimedSpot(int index, Game_K& game, const TimedSpotDesc& desc)
{
    TimedLight& light = SwitchOn(index, game, desc.Position, desc.Color);
    // Without fading, it shines at full strength for a second. Starting it again by its index sets
    // the elapsed time back to 0, which keeps it lit.
    light.Duration    = 1;
    light.Fade        = LightFade::None;

    Omni_K& omni = *light.Omni.Get();
    omni.Flags.Set(LightsObjects | FlagSet<ObjectFlag>{ ObjectFlag::FirstChoice, ObjectFlag::CastsShadow });
    omni.Flags.Clear(ObjectFlag::SecondChoice);
    omni.SetSpot(desc.InnerAngle, desc.OuterAngle);
    omni.SetIntensity(desc.Intensity);
    omni.SetRange(desc.Range);
    if (desc.Projected.IsValid())
        omni.SetMaterialAnim(desc.Projected.Get());
    // Turns about the up axis alone, from x and z: (0, 0, 1) is no turn and (1, 0, 0) a quarter
    // turn.
    light.Node->SetWorldRotation(Quat::SetAxisAngle(std::atan2(desc.Direction.x, desc.Direction.z), K_UpAxis));
    light.Node->UpdateTransform();
    return index;
}
