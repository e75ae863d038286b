/*
 * Puts a clip onto a skeleton and makes short clips that lead from one pose to another. ApplyPose
 * evaluates each frame into the bone of the same index; BuildTransition evaluates the animation
 * into a copy instead and stores the present and the target value as two keys. Its result is a
 * BoneClip like any other, so ApplyPose can play it.
 */
#include "Animation/Animation_K.h"
#include "Animation/Skel_K.h"

#include <algorithm>

const AnimBoneOverride* K_FindBoneOverride(std::span<const AnimBoneOverride> offsets, int bone)
{
    // The first match wins. The pointer leads into the caller's array and is good only as long as
    // that.
    const auto found = std::find_if(offsets.begin(), offsets.end(), [bone](const AnimBoneOverride& o) { return o.Bone == bone; });
    return found == offsets.end() ? nullptr : &*found;
}

void Animation_K::ApplyPose(float time, const BoneClip& clip, Skel_K& skeleton, std::span<const AnimBoneOverride> offsets)
{
    for (const AnimNodeFrame& frame : clip.Frames) {
        BoneNode_K* const       bone = skeleton.GetBone(frame.Index);
        const BoneNode_K* const bind = skeleton.GetOriginalNode(frame.Index);
        if (bone && bind)  // one that was added to the skeleton later has no bind pose
            AnimationNode_K::Evaluate(time, frame, clip.Keys, bind, K_FindBoneOverride(offsets, frame.Index), *bone);
    }
}

void Animation_K::BuildTransition(float sampleTime, float length, const Skel_K& skeleton, BoneClip& transition) const
{
    AnimKeySet& keys = transition.Keys;
    keys.Flags       = 0;
    keys.Position.Clear(true);
    keys.Rotation.Clear(true);
    keys.Scale.Clear(true);
    transition.Frames.SetSize(Bones.Frames.GetCount(), true);

    // The curve leaves the present pose at the speed of a straight way and overshoots a little before it settles.
    const auto addKeys = [length](Vec3Track& track, const Vec3f& from, const Vec3f& to) {
        constexpr float reachOfKeys = 8;
        if (from.IsEqual(to) && to.GetNorm() >= reachOfKeys)
            return KeyRange{};  // it stays where no key could hold it
        // Taken before the keys are added: with 4 keys in the track the range is { 4, 2 }. The
        // start is an int16_t, which limits how many keys a track may hold.
        const KeyRange range{ static_cast<int16_t>(track.GetCount()), 2 };
        Vec3Key        first, last;
        first.Set(from, {}, to - from);
        last.Set(to, from - to, {});
        last.Time = length;
        track.Add(first);
        track.Add(last);
        return range;
    };

    for (int i = 0; i < Bones.Frames.GetCount(); ++i) {
        const AnimNodeFrame& source = Bones.Frames[i];
        // Frames stay parallel to the source's. A bone the skeleton lacks keeps its index with
        // empty ranges, and no keys are added for it.
        AnimNodeFrame&       frame = transition.Frames[i] = {};
        frame.Index                                       = source.Index;
        const BoneNode_K* const bone                      = skeleton.GetBone(source.Index);
        const BoneNode_K* const bind                      = skeleton.GetOriginalNode(source.Index);
        if (!bone || !bind)
            continue;

        // Starts as the present pose, so a value that Evaluate leaves alone gets equal start and
        // end keys. The skeleton itself isn't moved.
        NodeTRS target = *bone;
        AnimationNode_K::Evaluate(sampleTime, source, Bones.Keys, bind, nullptr, target);
        frame.Name     = bone->Name;
        frame.Rotation = { static_cast<int16_t>(keys.Rotation.GetCount()), 2 };
        QuatKey first, last;
        first.Set(bone->Rotation);
        last.Set(target.Rotation);
        last.Time = length;
        keys.Rotation.Add(first);
        keys.Rotation.Add(last);
        frame.Position = addKeys(keys.Position, bone->Position, target.Position);
        frame.Scale    = addKeys(keys.Scale, bone->Scale, target.Scale);
    }
}
