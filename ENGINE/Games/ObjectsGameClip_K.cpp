/*
 * Decides at each update which agents of a game run and which sleep, from what the cameras of the
 * game's viewports see. GatherViews collects the cameras, LookAt sums up what they see of one
 * node, and Update applies a different rule to each of three lists in the ObjectsGame_K that
 * Movers refers to. An agent found in more than one list keeps the answer of the last loop that
 * sets it.
 */
#include "Games/ObjectsGameClip_K.h"

#include "Agents/Agent_K.h"
#include "Games/ObjectsGame_K.h"
#include "Kernel/Globals_K.h"
#include "Movers/ObjectMove_K.h"
#include "Rendering/Renderer_K.h"
#include "Scene/Cameras/Camera_K.h"
#include "Scene/DistanceFade.h"
#include "Scene/Node_K.h"

#include <algorithm>
#include <limits>

namespace {

/// Null for an agent that runs and rests as game code says.
Agent_K* ClippedAgentOf(const Node_K& node)
{
    Agent_K* const agent = node.AgentHdl.Get();
    return agent && !agent->AgentFlags.Has({ AgentFlag::KeepsRunning, AgentFlag::StaysInactive }) ? agent : nullptr;
}

void SetAwake(Agent_K& agent, bool awake)
{
    awake ? agent.Activate() : agent.Deactivate();
}

}  // namespace

void ObjectsGameClip_K::Init()
{
    ObjectGame_K::Init();
    SetGroup(UpdateGroup::Clipping);
    // Movers has to be set after Init; until then Update does nothing.
    Movers = {};
}

void ObjectsGameClip_K::GatherViews()
{
    // The views point into the cameras, so they are gathered anew for each update and not used
    // beyond it.
    Views.Clear(true);
    for (int i = 0; i < ViewportCount; ++i) {
        const int index = FirstViewport + i;
        // A game that isn't on screen has -1 as its first viewport and gets no view from it.
        if (index < 0 || index >= Renderer_K::ViewportCount)
            continue;
        const Viewport_K& viewport = gData.MainRdr->GetViewport(index);
        if (const Camera_K* camera = viewport.GetCamera())
            Views.Add({ &camera->GetViewVolume(), &camera->GetViewMatrix(), viewport.GetInvDTang() });
    }
}

ObjectsGameClip_K::Sight ObjectsGameClip_K::LookAt(const Node_K& node) const
{
    const float fadeFactor = gData.MainRdr->GetFadeFactor();

    constexpr float never = std::numeric_limits<float>::max();
    // These values stand when there are no views: both distances fail any test for being near, and
    // a fade of 0 means not visible.
    Sight           sight{ false, never, never, 0 };
    for (const View& view : Views) {
        Vec4f             sphere;
        FlagSet<ClipFlag> clip;
        const bool        inView     = view.Volume->TestSphereTransformed(*view.ToView, node.BSphere, 1, sphere, clip);
        const float       distanceSq = view.ToView->TransformPoint(node.BSphere.ToVec3()).GetNorm2();
        // Counted before the test for being in view. If a camera 10 away looks elsewhere and one
        // 30 away sees the node, AnyNearestSq is 100 and NearestSq is 900.
        sight.AnyNearestSq           = std::min(sight.AnyNearestSq, distanceSq);
        if (!inView)
            continue;
        sight.InView          = true;
        sight.NearestSq       = std::min(sight.NearestSq, distanceSq);
        const float fadeStart = node.Object ? node.Object->FarFadeStart : 0;
        const float fade =
            K_DistanceFade({ .FarFade = std::max(fadeStart, 0.0f) }, fadeFactor, view.InvDTang * node.WorldScale, std::sqrt(distanceSq), 1);
        // The view that shows the node most clearly decides.
        sight.Fade = std::max(sight.Fade, fade);
    }
    return sight;
}

void ObjectsGameClip_K::Update(float dt)
{
    ObjectsGame_K* const game = Movers.Get();
    if (!game)
        return;
    const ObjectsGame_K::Pass pass(*game);  // agents that wake or sleep may add and remove movers
    GatherViews();

    for (int i = game->Movers.GetCount() - 1; i >= 0; --i) {
        ObjectMove_K* const mover = game->Movers[i].Get();
        Node_K* const       node  = mover ? mover->GetNode() : nullptr;
        if (!node)
            continue;
        const bool wasDrawn = node->Flags.Has(NodeFlag::Drawn);
        // Cleared for players and for nodes without a clipped agent too, so that the next update
        // finds the flag only where it has been set again since.
        node->Flags.Clear(NodeFlag::Drawn);
        Agent_K* const agent = ClippedAgentOf(*node);
        if (!agent || mover->HasFlag(MoverFlag::Player))
            continue;
        const Sight sight = LookAt(*node);
        // A node that was drawn stays awake while it is in view and near enough, or without any
        // limit when ClipDistanceHidden isn't above 0. One that wasn't drawn wakes by nearness to
        // any camera, even one that looks away, and sleeps when ClipDistanceShown is 0.
        if (wasDrawn)
            SetAwake(*agent, !(agent->ClipDistanceHidden > 0) || (sight.InView && sight.NearestSq < agent->ClipDistanceHidden));
        else
            SetAwake(*agent, agent->ClipDistanceShown > 0 && sight.AnyNearestSq < agent->ClipDistanceShown);
    }

    for (int i = 0; i < game->ClipNodes.GetCount(); ++i) {
        const Node_K* const node  = game->ClipNodes[i].Get();
        Agent_K* const      agent = node ? ClippedAgentOf(*node) : nullptr;
        if (!agent)
            continue;
        const Sight sight = LookAt(*node);
        // Here a ClipDistanceHidden of 0 means asleep, not unlimited as for movers.
        SetAwake(*agent, !node->Flags.Has(NodeFlag::OutOfWorld) && sight.Fade > 0 && sight.NearestSq < agent->ClipDistanceHidden);
    }

    // Runs backwards, so that an entry removed when its agent wakes or sleeps shifts only entries
    // already handled.
    for (int i = game->ClipMovers.GetCount() - 1; i >= 0; --i) {
        const Node_K* const node  = game->ClipMovers[i].Node.Get();
        Agent_K* const      agent = node ? ClippedAgentOf(*node) : nullptr;
        // An agent out of the world keeps its present state here, while the loop above puts it to
        // sleep.
        if (agent && !node->Flags.Has(NodeFlag::OutOfWorld))
            SetAwake(*agent, LookAt(*node).Fade > 0);
    }
}
