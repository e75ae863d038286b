/*
 * Builds a fixed set of lamp pairs under the world's root when a game starts, and hands them out
 * afresh each frame. Update first darkens all lamps, then gives a pair to the player and further
 * pairs to the cast of running cut-scenes, until the pairs run out. A pair's index is also its
 * light channel, and the flags of the lit object decide which channels it refuses. Light volumes
 * are applied beside this: to marked props once at the start, and to the cast in each update that
 * gets as far as lighting it.
 */
#include "Objects/PersoLight_G.h"

#include "Agents/CameraAgent_K.h"
#include "Agents/RtcAgent_K.h"
#include "Animation/Rtc_K.h"
#include "Creatures/Player_G.h"
#include "Flow/Defines.h"
#include "Flow/ScriptManager_G.h"
#include "Games/Game_K.h"
#include "Kernel/ClassManager_K.h"
#include "Rendering/Renderer_K.h"
#include "Resources/UserDefine_K.h"
#include "Scene/Geometry/Lod_K.h"
#include "Scene/Lights/Omni_K.h"
#include "Scene/World_K.h"
#include "Volumes/LightVolumeAgent_G.h"

namespace {

constexpr float LampRange = 7;
constexpr Vec3f KeyColor{ 0.5f, 0.5f, 0.25f };
constexpr float KeyAbove = 3, KeyAside = 1.8f, KeyBehind = 1.5f;  // as the camera sees it
constexpr float BlackAbove = 6;

constexpr float NearlyVertical = 0.995f;
constexpr float FirstMoments   = 0.1f;  // seconds of a cut-scene in which its cast is lit without a blend

// A node that has no world, or stands in no volume, is left with the light it has.
void TakeVolumeLight(Node_K& node, float dt)
{
    World_K* const world = node.GetWorld();
    if (const LightVolumeAgent_G* const volume = world ? FindLightVolumeAtPoint(*world, node.GetWorldPosition()) : nullptr)
        volume->GiveLightTo(node, dt);
}

void LightMarkedProps(const World_K& world)
{
    DynArray_K<Handle_K> props;
    world.CollectNodesOfType(props, GeometryType::Lod);
    // Props are lit here once and not again in Update, so there is nothing to blend from.
    for (const Handle_K prop : props)
        if (Node_K* const node = HandleTo<Node_K>(prop).Get(); GetAgentDefine(node, "VOLUMELIGHT"))
            TakeVolumeLight(*node, LightVolumeAgent_G::AtOnce);
}

/// Null while the game isn't on screen.
const Node_K* FindCameraNode(const Game_K& game)
{
    const CameraAgent_K* const camera = game.GetCameraAgent(0);
    return camera && camera->GetViewport() >= 0 ? gData.MainRdr->GetViewport(camera->GetViewport()).Camera.Get() : nullptr;
}

}  // namespace

void PersoLight_G::Lamp::SwitchOff() const
{
    if (Light)
        Light->Flags.Clear(ObjectFlag::Enabled);
}

// Does nothing unless both handles still hold, as the light and its node are separate objects.
void PersoLight_G::Lamp::ShineFrom(const Vec3f& position) const
{
    if (!Light || !Node)
        return;
    Light->Flags.Set(ObjectFlag::Enabled);
    Node->SetWorldPosition(position);
    Node->UpdateTransform();
}

void PersoLight_G::Init()
{
    Manipulator_K::Init();
    SetGroup(UpdateGroup::PermanentDraw);
}

void PersoLight_G::OnGameStart(HandleTo<Game_K> game)
{
    // A second start would otherwise leave the lamps of the previous one in their world.
    RemoveLights();
    Game                       = game;
    const World_K* const world = game ? game->GetWorld() : nullptr;
    if (!world || !world->GetRoot())
        return;
    for (int pair = 0; Pair & lamps : Lights) {
        lamps.Key   = CreateLight(*world->GetRoot(), false, pair);
        lamps.Black = CreateLight(*world->GetRoot(), true, pair);
        ++pair;
    }
    LightMarkedProps(*world);
    Activate();
}

void PersoLight_G::Shutdown()
{
    RemoveLights();
    Deactivate();
}

PersoLight_G::Lamp PersoLight_G::CreateLight(Node_K& root, bool isBlack, int pair)
{
    const Lamp lamp{ gData.ClassMgr->New<Omni_K>("Omni_K"), gData.ClassMgr->New<Node_K>("Node_K") };
    Omni_K&    light = *lamp.Light.Get();
    // Lamps start dark, and stay so until ShineFrom enables them.
    light.Flags.Clear({ ObjectFlag::Enabled, ObjectFlag::SecondChoice, ObjectFlag::LightsA, ObjectFlag::LightsB });
    light.Flags.Set({ ObjectFlag::FirstChoice, K_LightChannel(pair) });
    // Only the black lamp casts a shadow; the warm one adds light without a second shadow.
    light.Flags.Put(ObjectFlag::CastsShadow, isBlack);
    light.SetIntensity(1);
    light.SetRange(LampRange);
    light.SetColor(isBlack ? K_ZeroVector : KeyColor);

    root.AddSon(*lamp.Node.Get(), false, true);
    lamp.Node->Object = &light;
    lamp.Node->UpdateTransform();
    return lamp;
}

void PersoLight_G::RemoveLights()
{
    // The exchange empties the array first, so no lamp can be reached through it once its node is
    // removed.
    for (const Pair& lamps : std::exchange(Lights, {}))
        for (const Lamp& lamp : { lamps.Key, lamps.Black })
            if (lamp.Node)
                lamp.Node->Remove(true, true);
}

void PersoLight_G::Update(float dt)
{
    const Node_K* const camera = Game ? FindCameraNode(*Game.Get()) : nullptr;
    if (!camera)
        return;
    // Lamps must be claimed anew each frame, so a character that has gone doesn't leave its pair
    // burning. Without a camera the lamps stay as they were.
    for (const Pair& lamps : Lights) {
        lamps.Key.SwitchOff();
        lamps.Black.SwitchOff();
    }
    // Leaving here keeps all lamps dark, and also skips the volume light of the cast.
    if (ScriptMgr().Debug.NoBackOmniInRtc)
        return;

    const Vec3f eye  = camera->GetWorldPosition();
    int         used = 0;
    // The player comes first, so a large cast can't take its pair. Without a player the cast
    // begins at pair 0.
    if (const Player_G* const player = ScriptMgr().GetPlayer(); player && player->GetNode())
        PositionLights(eye, player->GetNode()->GetWorldPosition(), *player->GetNode().Get(), used++);
    for (int slot = 0; slot < Game->GetRtcAgentCount(); ++slot)
        if (const RtcAgent_K* const cutScene = Game->GetRtcAgent(slot))
            used = LightCast(*cutScene, eye, used, dt);
}

int PersoLight_G::LightCast(const RtcAgent_K& cutScene, const Vec3f& eye, int used, float dt)
{
    // In the first 0.1 seconds the cast takes its volume light at once, and after that it blends
    // by the frame time.
    const float blend = cutScene.GetTime() < FirstMoments ? LightVolumeAgent_G::AtOnce : dt;
    for (int i = 0; i < cutScene.GetEntryCount(); ++i) {
        Node_K* const node = cutScene.GetEntryNode(i);
        // Entries that come from the map are passed over, and so is whatever isn't drawn as a
        // Lod_K.
        auto* const   lod  = node && !cutScene.GetEntry(i)->FromMap ? dynamic_cast<Lod_K*>(node->Object) : nullptr;
        if (!lod)
            continue;
        lod->Flags.Set(ObjectFlag::MiddleLayer);
        const bool wantsLamps = !lod->UserDefine || !lod->UserDefine->HasKey("NOPERSOLIGHT");
        // The sphere is asked for last, as it fills the body that the lamps are aimed at. A node
        // that gets no pair still takes volume light below.
        if (Vec4f body; used < PairCount && wantsLamps && lod->GetAttachedSphere(*node, body))
            PositionLights(eye, body.ToVec3(), *node, used++);
        TakeVolumeLight(*node, blend);
    }
    return used;
}

void PersoLight_G::PositionLights(const Vec3f& eye, const Vec3f& target, Node_K& character, int pair)
{
    const Vec3f ahead = (target - eye).Normalize();
    Vec3f       side, up;
    // Within about 6 degrees of the vertical, the cross product with the up axis shrinks towards
    // zero and gives no dependable side, so the side axis is used to build the frame instead.
    if (std::abs(ahead.y) < NearlyVertical) {
        side = ahead.Cross(K_UpAxis).Normalize();
        up   = side.Cross(ahead).Normalize();
    } else {
        up   = K_SideAxis.Cross(ahead).Normalize();
        side = ahead.Cross(up).Normalize();
    }

    const Pair& lamps = Lights[static_cast<size_t>(pair)];
    // The direction ahead runs from the eye to the target, so adding it puts the lamp beyond the
    // character. For a level view along +z, the offset is (-1.8, 3, 1.5), about 3.8 long and well
    // within the lamp's range of 7.
    lamps.Key.ShineFrom(target + up * KeyAbove + side * KeyAside + ahead * KeyBehind);
    lamps.Black.ShineFrom(target + K_UpAxis * BlackAbove);

    // It refuses the lamps of the other characters, but not the level's own, which use the last channel.
    if (Object_K* const object = character.Object) {
        // All channels are refused first and two are then let in again: pair 3 leaves channels 3
        // and 10 open.
        object->Flags.Set(ObjectFlag::LightChannels);
        object->Flags.Clear({ K_LightChannel(pair), K_LightChannel(PairCount) });
    }
}
