/*
 * Finds characters whose skeleton spheres touch and tells both sides what hit them. FindImpacts
 * goes through the animation players, Describe turns each suitable one into a Body with spheres in
 * world space, and Meet compares it with the earlier bodies whose bounds it touches. The impacts
 * themselves are stored in the animation manager and linked by index, so that one message can
 * carry a whole chain by its first index.
 */
#include "Agents/Agent_K.h"
#include "Agents/Messages.h"
#include "Animation/AnimationManager_K.h"
#include "Animation/PlayAnim_K.h"
#include "Animation/Skel_K.h"
#include "Collision/Sphere.h"
#include "Games/ObjectsGame_K.h"
#include "Kernel/ClassManager_K.h"
#include "Kernel/Globals_K.h"
#include "Scene/Node_K.h"
#include "Scene/Object_K.h"

namespace {

constexpr int MostPairs = 32;  ///< of two characters

/// The impacts that one character hears of in one message.
class ImpactChain {
public:
    void Add(SkelImpact impact)
    {
        // An impact that gets no index is left out, and the chain stays whole. Indexes 5, 6 and 9
        // give First = 5, with 5 linked to 6 and 6 to 9.
        const int index = gData.AnimationMgr->AddImpact(impact);
        if (index < 0)
            return;
        if (First < 0)
            First = index;
        else
            gData.AnimationMgr->GetWrittenImpact(Last).Next = index;
        Last = index;
    }
    void Tell(Agent_K& sender, Agent_K& receiver) const
    {
        // An empty chain sends nothing. The sender may have an impact message of its own;
        // otherwise MsgImpact is used.
        if (First >= 0)
            sender.SendMessage(sender.GetImpactMsg().value_or(MsgImpact), receiver, static_cast<float>(First));
    }

private:
    int First = -1;
    int Last  = -1;
};

}  // namespace

bool ObjectsGame_K::Describe(PlayAnim_K& player, Body& body)
{
    const Node_K* const node     = player.GetNode().Get();
    const Skel_K* const skeleton = player.GetSkel();
    body.Player                  = &player;
    body.Agent                   = node ? node->AgentHdl.Get() : nullptr;
    // A missing node leaves Agent null, so this also guards the uses of node below.
    if (!player.IsActive() || !skeleton || !body.Agent || !body.Agent->AgentFlags.Has(AgentFlag::SkeletonOverlaps))
        return false;

    body.Bound = node->BSphere;
    body.Parts.Clear(true);
    for (int i = 0; i < skeleton->Spheres.GetCount(); ++i) {
        const SkelSphere& sphere = skeleton->Spheres[i];
        if (!sphere.Bone || sphere.Bone->Flags.Has(BoneFlag::NoQueries))
            continue;
        // In two steps: from the bone to the object, then from the object to the world.
        const Vec4f inObject = Sphere::Transform(sphere.Bone->GetWorldMatrix(), sphere.Sphere);
        // The index is the sphere's place in the skeleton, not in Parts. If sphere 1 of 0, 1 and 2
        // is skipped, the parts carry 0 and 2, and Meet can still look them up.
        body.Parts.Add({ Sphere::Transform(node->GetWorldMatrix(), inObject), i, sphere.Bone->Flags.Has(BoneFlag::Marked) });
    }
    return !body.Parts.IsEmpty();
}

void ObjectsGame_K::Meet(Body& newer, Body& earlier)
{
    const auto side = [](const Body& body, const Body::Part& part) {
        const Skel_K&     skeleton = *body.Player->GetSkel();
        const SkelSphere& sphere   = skeleton.Spheres[part.Index];
        return SkelImpact::Side{ part.Index, sphere.Id, skeleton.GetBoneIndex(sphere.Bone), part.Hits, body.Player };
    };
    // The receiver's side comes first, then the hitting side with its agent and object name.
    const auto impact = [&side](const Body& receiver, const Body::Part& hit, const Body& sender, const Body::Part& hitting) {
        const Object_K* const object = sender.Player->GetNode()->Object;
        return SkelImpact{ 0, side(receiver, hit), side(sender, hitting), sender.Agent, object ? object->GetNameId() : 0 };
    };

    ImpactChain toEarlier, toNewer;
    int         pairs = 0;
    for (const Body::Part& a : newer.Parts) {
        for (const Body::Part& b : earlier.Parts) {
            // Only touching pairs with a hitting part count towards the limit. A pair in which
            // both parts hit counts once but adds an impact to each chain.
            if (!(a.Hits || b.Hits) || !Sphere::Intersects(a.Sphere, b.Sphere) || ++pairs > MostPairs)
                continue;
            if (a.Hits)
                toEarlier.Add(impact(earlier, b, newer, a));
            if (b.Hits)
                toNewer.Add(impact(newer, a, earlier, b));
        }
    }
    // Sent after the loops, so that each receiver hears of all its impacts at once.
    toEarlier.Tell(*newer.Agent, *earlier.Agent);
    toNewer.Tell(*earlier.Agent, *newer.Agent);
}

void ObjectsGame_K::FindImpacts()
{
    int count = 0;
    for (const HandleTo<Manipulator_K> handle : AnimPlayers) {
        auto* const player = dynamic_cast<PlayAnim_K*>(handle.Get());
        if (!player)
            continue;
        // Bodies are reused from frame to frame, and the list grows only when more are needed. If
        // Describe fails, count stays and the next player overwrites the slot.
        if (count == Bodies.GetCount())
            Bodies.Add({});
        if (!Describe(*player, Bodies[count]))
            continue;
        // Looking only at earlier bodies lets each pair meet once: 1 with 0, then 2 with 1 and 2
        // with 0.
        for (int i = count - 1; i >= 0; --i)
            if (Sphere::Intersects(Bodies[i].Bound, Bodies[count].Bound))
                Meet(Bodies[count], Bodies[i]);
        ++count;
    }
}
