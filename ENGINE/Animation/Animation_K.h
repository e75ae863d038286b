#pragma once

#include "Animation/AnimationNode_K.h"
#include "Resources/ResourceObject_K.h"

#include <span>

class Skel_K;

enum class AnimationFlag : uint16_t {
    Loops      = 0x1,
    NeverBlend = 0x2,  ///< begins at once, however it's asked for
};

/// Keys of bones, and which of them belong to which.
struct BoneClip {
    void Clear();

    DynArray_K<AnimNodeFrame> Frames;
    AnimKeySet                Keys;
};

/// A movement of a skeleton: how its bones stand over a duration, what its parts, materials and morph targets do
/// meanwhile, and what it tells on the way. It moves every skeleton that has bones of these names.
class Animation_K : public ResourceObject_K {
public:
    void Load(ReadCursor_K& cursor) override;
    void PostLoad1() override;
    void PostLoad2() override { NumberNames(); }
    void ReleaseData() override;
    void AfterReload() override;
    bool MarkUsed() override;

    /// When a message comes next, from a time on; -1: not any more. Of one bone and those behind it in the animation;
    /// a bone below 0 means all.
    float FindMessageTime(int id, int bone, float time) const;
    /// Appends the messages of one bone. False when the list is empty afterwards.
    bool                 DispatchBoneMessages(int bone, float from, float to, float end, MessageList& messages) const;
    const AnimNodeFrame* FindFrame(int bone) const;

    /// Poses all bones of the clip that the skeleton has. Their matrices stay as they are.
    static void ApplyPose(float time, const BoneClip& clip, Skel_K& skeleton, std::span<const AnimBoneOverride> offsets = {});
    /// A movement of that length from the skeleton's present pose to this animation's pose at a time.
    void        BuildTransition(float sampleTime, float length, const Skel_K& skeleton, BoneClip& transition) const;
    static void ClearKeys(AnimKeySet& keys);

    bool IsLooping() const { return Flags.Has(AnimationFlag::Loops); }

    float                       Duration = 0;  ///< seconds
    float                       TimeUnit = 1;  ///< blends into this animation count in it
    FlagSet<AnimationFlag>      Flags;
    BoneClip                    Bones;
    DynArray_K<AnimObjectFrame> ObjectFrames;  ///< materials
    DynArray_K<AnimValueFrame>  VisibilityFrames;
    DynArray_K<AnimValueFrame>  MorphFrames;
    AnimObjectKeySet            ObjectKeys;
    ScalarTrack                 VisibilityKeys;  ///< 0: the part is hidden
    ScalarTrack                 MorphKeys;

private:
    void NumberNames();
    bool DropBadRanges();
};

/// The offsets of a bone, or null.
const AnimBoneOverride* K_FindBoneOverride(std::span<const AnimBoneOverride> offsets, int bone);
