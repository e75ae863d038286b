/*
 * Prepares the lights for drawing an object. K_FillOmniLightRecord describes a light node in world
 * space; K_GatherObjectLights turns the lights that an object accepts into records in the object's
 * own space and selects the few it is drawn with. For an object drawn in patches,
 * K_SelectPatchLights selects again from those records, so the gathering must come first.
 * K_SumLightDirections then makes one direction out of the current selection.
 */
#include "Rendering/OmniLight_K.h"

#include "Collision/Primitives.h"
#include "Collision/Sphere.h"
#include "Rendering/DrawContext_K.h"
#include "Scene/Lights/Omni_K.h"
#include "Scene/Node_K.h"

#include <algorithm>
#include <cmath>

namespace {

// Lights that an object prefers when too many reach it.
constexpr uint32_t FirstChoice  = 0x10000000;
constexpr uint32_t SecondChoice = 0x2000000;

/// Flags by which an object refuses lights.
constexpr uint32_t RefusalFlags = 0xFFE00;

// Straight down in the world, used when the selected lights give no direction.
constexpr Vec3f DefaultDirection{ 0, -1, 0 };

// Beyond the limit a light is dropped silently, so the order of the calls decides who gets in. The
// selection points into the context's ObjectLights and holds until they are gathered again.
void Select(DrawContext_K& context, const ObjectLightRecord& light)
{
    if (context.SelectedCount < DrawContext_K::SelectedLights)
        context.Selected[context.SelectedCount++] = &light;
}

Vec4f SphereOf(const ObjectLightRecord& light)
{
    return { light.Position.x, light.Position.y, light.Position.z, light.Radius };
}

}  // namespace

LightReach OmniLightRecord::GetReach() const
{
    return { Sphere, SpotVector, SpotInvSine, SpotSineSq, SpotCosineSq };
}

OmniLightRecord K_FillOmniLightRecord(const DrawContext_K* view, const Vec4f& sphere, Node_K& node, int index)
{
    // The node must carry an Omni_K; the cast doesn't check it.
    const auto& omni  = static_cast<const Omni_K&>(*node.Object);
    const float start = node.WorldScale * omni.FadeStart;

    OmniLightRecord record;
    record.Sphere    = sphere;
    record.Position  = Vec4f::FromVec3(node.GetWorldPosition());
    record.Direction = node.WorldRotMatrix.GetRow(2);
    // Distances are kept squared, so that comparing them later needs no square root.
    record.StartSq   = start * start;
    record.Node      = &node;
    record.Omni      = &omni;
    record.Index     = index;
    if (omni.IsSpot()) {
        const Vec2f angle   = K_SinCos(omni.OuterAngle);
        // With a view the spot's axis is given in view space, while Direction stays in world
        // space. Without one both are the same.
        record.SpotVector   = view ? view->ViewMatrix.TransformVector(record.Direction) : record.Direction;
        record.SpotInvSine  = K_InverseOrZero(angle.x);
        record.SpotSineSq   = angle.x * angle.x;
        record.SpotCosineSq = angle.y * angle.y;
    }
    return record;
}

int K_GatherObjectLights(const ColBox_K& box, DrawContext_K& context, bool keepAll, LightMask mask)
{
    context.SelectedCount    = 0;
    context.ObjectLightCount = 0;
    context.LightFlags       = 0;
    Node_K& node             = *context.Node;

    // The object's refusal bits are the same bits that lights carry in their own flags, so one AND
    // finds a light that is refused.
    const uint32_t refused = mask.Exclude | (node.Object ? node.Object->Flags.ToWord() & RefusalFlags : 0);
    for (int i = 0; i < context.LightCount; ++i) {
        const OmniLightRecord& light = *context.Lights[i];
        const uint32_t         flags = light.Omni->Flags.ToWord();
        // One excluded bit is enough to reject a light, and at least one included bit is needed:
        // an Include of 0 accepts none.
        if ((flags & refused) || !(flags & mask.Include))
            continue;
        // Collects the flags of the accepted lights before any test of reach, so it may name kinds
        // that end up unselected.
        context.LightFlags |= flags;

        ObjectLightRecord& record = context.ObjectLights[context.ObjectLightCount++];
        record.Position           = node.GetInvWorldMatrix().TransformPoint(light.Position.ToVec3());
        // Lengths are scaled once and squared lengths twice. For an object at world scale 2, a
        // radius of 10 becomes 5 and a StartSq of 16 becomes 4.
        record.Radius             = light.Sphere.w * node.InvWorldScale;
        record.Direction          = node.GetInvRotationMatrix().TransformVector(light.Direction);
        record.SpotInvSine        = light.SpotInvSine;
        record.SpotSineSq         = light.SpotSineSq;
        record.SpotCosineSq       = light.SpotCosineSq;
        record.StartSq            = light.StartSq * node.InvWorldScale * node.InvWorldScale;
        // The light fades over the squared distance between start and radius: 25 - 4 = 21 gives an
        // attenuation of 1 / 21. When the fade has no width, 0 takes the place of a division by
        // zero.
        const float fading        = record.Radius * record.Radius - record.StartSq;
        record.Attenuation        = fading > 0 ? 1 / fading : 0;
        record.SpotScale          = light.Omni->SpotScale;
        record.SpotOffset         = light.Omni->SpotOffset;
        record.Flags              = flags;
        record.Light              = &light;
    }
    // The selection stays empty here; the count returned is that of the gathered lights.
    if (keepAll)
        return context.ObjectLightCount;

    const std::span<const ObjectLightRecord> lights(context.ObjectLights.data(), static_cast<size_t>(context.ObjectLightCount));
    // When they fit, they are taken without testing whether they reach the box.
    if (lights.size() <= DrawContext_K::SelectedLights) {
        for (const ObjectLightRecord& light : lights)
            Select(context, light);
        return context.SelectedCount;
    }
    const auto selectWhere = [&](auto&& isWanted) {
        for (const ObjectLightRecord& light : lights)
            if (isWanted(light.Flags) && Sphere::IntersectsBox(SphereOf(light), box))
                Select(context, light);
    };
    // Three passes, from most to least preferred. Each takes only lights that the others leave
    // out, so a light with both preference flags is selected once, in the first pass.
    selectWhere([](uint32_t flags) { return (flags & FirstChoice) != 0; });
    selectWhere([](uint32_t flags) { return (flags & (FirstChoice | SecondChoice)) == SecondChoice; });
    selectWhere([](uint32_t flags) { return (flags & (FirstChoice | SecondChoice)) == 0; });
    return context.SelectedCount;
}

int K_SelectPatchLights(const Vec4f& sphere, const ColBox_K& box, DrawContext_K& context, LightMask mask)
{
    const std::span<const ObjectLightRecord> lights(context.ObjectLights.data(), static_cast<size_t>(context.ObjectLightCount));
    const auto reaches = [&](const ObjectLightRecord& light) { return Sphere::IntersectsBox(SphereOf(light), box); };

    int count             = 0;
    context.SelectedCount = 0;
    for (const ObjectLightRecord& light : lights)
        if ((light.Flags & mask.Include) && !(light.Flags & mask.Exclude) && Sphere::Intersects(SphereOf(light), sphere)
            && reaches(light)) {
            Select(context, light);
            // Counts on after Select has begun to drop lights; that is how the overflow is noticed
            // below.
            ++count;
        }
    if (count <= DrawContext_K::SelectedLights)
        return count;

    // Too many: those that are preferred first.
    context.SelectedCount = 0;
    // The selection is filled again from the start, since the first pass took lights in list
    // order, whatever their preference.
    for (const uint32_t choice : { FirstChoice, SecondChoice, 0u })
        for (const ObjectLightRecord& light : lights) {
            // Sorts a light into exactly one round: FirstChoice wins over SecondChoice, and 0
            // stands for neither.
            const uint32_t preferred = light.Flags & FirstChoice ? FirstChoice : light.Flags & SecondChoice;
            if (preferred == choice && (light.Flags & (mask.Include | FirstChoice)) && !(light.Flags & mask.Exclude) && reaches(light))
                Select(context, light);
        }
    return context.SelectedCount;
}

Vec4f K_SumLightDirections(const DrawContext_K& context)
{
    constexpr float noDirection = 0.0001f;  // squared

    Vec3f sum;
    for (int i = 0; i < context.SelectedCount; ++i) {
        const ObjectLightRecord& light    = *context.Selected[i];
        // Strength at the object's origin: 1 up to the start of the fade, 0 from the radius on.
        // With StartSq 4 and an attenuation of 1 / 21, a squared distance of 14.5 gives 1 - 10.5 /
        // 21 = 0.5.
        const float              strength = K_Clamp(1 - (light.Position.GetNorm2() - light.StartSq) * light.Attenuation, 0, 1);
        // Points from the light to the object's origin, the way the light travels, as
        // DefaultDirection does.
        Vec3f                    towards  = -light.Position;
        sum += strength * towards.Normalize();  // a light in the very middle has no direction and adds nothing
    }
    // Lights from opposite sides can cancel out; a sum shorter than 0.01 would give a meaningless
    // direction when normalized.
    if (sum.GetNorm2() >= noDirection) {
        sum.Normalize();
        return { sum.x, sum.y, sum.z, 0 };
    }
    // The default is a world direction, so it is turned into the object's space like the lights'
    // own.
    return Vec4f::FromVec3(context.Node->GetInvRotationMatrix().TransformVector(DefaultDirection));
}
