#pragma once

#include "Animation/MessageTrack.h"
#include "Animation/NodeTRS.h"
#include "Base/FlagSet.h"
#include "Resources/KeyTracks.h"

class Material_K;

/// Times of one step of an animation: values are those of the last moment, messages those of the span.
struct AnimTimes {
    float From = 0;
    float Time = 0;
    float End  = 0;  ///< length of the animation
};

/// Some keys of a list that many nodes share.
struct KeyRange {
    bool IsWithin(int total) const { return First >= 0 && Count >= 0 && First + Count <= total; }

    int16_t First = 0;
    int16_t Count = 0;
};

/// What a node takes from its bind pose when it has no keys of that kind.
enum class AnimNodeFlag : uint16_t { BindPosition = 0x1, BindRotation = 0x2, BindScale = 0x4 };

/// The keys of one bone in an animation, as files hold them.
struct AnimNodeFrame {
    Name_K                Name  = 0;
    int16_t               Index = -1;  ///< number of the name, since loading
    FlagSet<AnimNodeFlag> Flags;
    KeyRange              Position, Rotation, Euler, Scale, Messages;
};
static_assert(sizeof(AnimNodeFrame) == 28);

/// The keys of one material of the skeleton: the same record, but the ranges lie in the lists of AnimObjectKeySet.
struct AnimObjectFrame {
    Name_K   Name  = 0;
    int16_t  Index = -1;
    uint16_t Flags = 0;
    KeyRange OffsetU, SecondColor, Color, Rotation, OffsetV;
};
static_assert(sizeof(AnimObjectFrame) == 28);

/// The keys of one part's visibility, or of one morph target's weight.
struct AnimValueFrame {
    Name_K   Name     = 0;
    int16_t  Index    = -1;
    uint16_t Reserved = 0;
    KeyRange Keys;
};
static_assert(sizeof(AnimValueFrame) == 12);

/// The keys of all bones of an animation.
struct AnimKeySet {
    void Load(ReadCursor_K& cursor);

    uint16_t      Flags = 0;
    Vec3Track     Position;
    QuatKeyArray  Rotation;
    EulerKeyArray Euler;
    Vec3Track     Scale;
    MessageTrack  Messages;
};

/// The keys of all materials of an animation.
struct AnimObjectKeySet {
    void Load(ReadCursor_K& cursor);

    ScalarTrack OffsetU, OffsetV, Rotation;  ///< of the texture
    Vec3Track   Color, SecondColor;
};

/// Moves a bone beside its animation: added to what the keys say.
struct AnimBoneOverride {
    Vec3f Scale;
    Vec3f Position;
    int   Bone = -1;
};

// Where the last searches for keys ended. An animation that only runs forward finds its next keys from there.
struct AnimKeyHint3 {
    int Position = 1, Rotation = 1, Scale = 1;
};
struct AnimKeyHint5 {
    int OffsetU = 1, OffsetV = 1, Color = 1, SecondColor = 1, Rotation = 1;
};

/// What an animation makes of one bone, material, part or morph target at a time.
/// Whatever has neither keys nor a bind pose to take stays as it is.
namespace AnimationNode_K {

/// The whole pose, from wherever it was before. `bind` is null when the skeleton has no such bone in its bind pose.
void Evaluate(float time, const AnimNodeFrame& frame, const AnimKeySet& keys, const NodeTRS* bind, const AnimBoneOverride* offsets,
              NodeTRS& pose);
/// Only what moves: single keys were set when the animation began.
void EvaluateWithHints(float time, const AnimNodeFrame& frame, const AnimKeySet& keys, AnimKeyHint3& hints, const AnimBoneOverride* offsets,
                       NodeTRS& pose);
void CollectMessages(const AnimTimes& times, const AnimNodeFrame& frame, const AnimKeySet& keys, MessageList& messages);

void ApplyObjectKeys(float time, const AnimObjectFrame& frame, const AnimObjectKeySet& keys, AnimKeyHint5& hints, Material_K& material);

/// The present value of a part or morph target.
float EvaluateValue(float time, const AnimValueFrame& frame, const ScalarTrack& keys, int& hint);

}  // namespace AnimationNode_K
