#pragma once

#include "Animation/Animation_K.h"
#include "Kernel/Manipulator_K.h"

#include <array>

class BoneNode_K;
class DynamicAnim_K;
class Node_K;
class SequenceAnim_K;
struct ForceCone;

/// How an animation is to be played.
struct AnimPlayParams {
    HandleTo<Animation_K> Anim;             ///< null: the layer stops
    int                   EndMessage  = 0;  ///< 0: none; sent by sequence players
    float                 EndValue    = 0;
    float                 BlendFactor = 0.1f;  ///< length of the blend, in the animation's own unit
    float                 BlendSpeed  = 1;
    float                 StartTime   = 0;      ///< seconds
    bool                  Blend       = true;   ///< from the present pose
    bool                  PlayOnce    = false;  ///< ends although the animation loops
    float                 Speed       = 1;
};

enum class LayerFlag : uint16_t {
    JustStarted  = 0x1,  ///< since the last advance
    InLoop       = 0x2,  ///< within a part that is marked to be played several times
    CountsLoops  = 0x4,
    Blends       = 0x8,
    NoLoopScan   = 0x10,  ///< somebody else sets the time
    Fresh        = 0x20,  ///< nothing was played yet: there is no pose to blend from
    PlaysOnce    = 0x40,
    TakesBind    = 0x80,   ///< bones without keys go back to their bind pose
    TakesBindNow = 0x100,  ///< in the next step, bones without keys go back to their bind pose
};

/// One animation on its way.
struct AnimLayer {
    HandleTo<Animation_K> Anim;
    float                 Time          = 0;
    float                 Speed         = 1;
    float                 LoopStart     = 0;
    float                 BlendDuration = 0.1f;
    float                 BlendClock    = 0;
    float                 BlendSpeed    = 1;
    float                 BlendEnd      = 0;
    uint16_t              LoopCounter   = 0;  ///< how often the marked part still begins anew
    FlagSet<LayerFlag>    Flags;
    BoneClip              BlendSource;  ///< leads from the pose at the start into the animation

    // Where the searches for keys go on: one for each record of the animation.
    DynArray_K<AnimKeyHint3> BoneHints;
    DynArray_K<AnimKeyHint5> ObjectHints;
    DynArray_K<int>          VisibilityHints, MorphHints;
};

/// Plays animations on the skeleton of one node, up to three at a time. What a later layer moves wins over the
/// earlier ones: a character waves while it runs.
class PlayAnim_K final : public Manipulator_K {
public:
    static constexpr int LayerCount = 3;

    void Init() override;
    bool MarkUsed() override;
    void Reset() override;
    void OnActivate() override;
    void OnDeactivate() override;
    void Update(float dt) override;

    /// What moves the thing that the node shows; null when nothing does.
    static Skel_K* FindSkeleton(const Node_K& node);
    /// False when the node shows nothing with a skeleton.
    bool             SetNode(HandleTo<Node_K> node);
    HandleTo<Node_K> GetNode() const { return Node; }
    Skel_K*          GetSkel() const;

    void Play(const AnimPlayParams& params, int layer);
    void PlayAnim(HandleTo<Animation_K> anim, int layer, bool blend, float startTime);

    /// Seconds; while the animation is blended in, those of the blend.
    float            GetLayerTime(int layer) const;
    const AnimLayer& GetLayer(int layer) const { return Layers[static_cast<size_t>(layer)]; }
    void             SetLayerSpeed(int layer, float speed) { At(layer).Speed = speed; }
    void             SetLayerPlayOnce(int layer) { At(layer).Flags.Set(LayerFlag::PlaysOnce); }
    void             SetLayerBlendDuration(int layer, float duration) { At(layer).BlendDuration = duration; }
    /// For whoever keeps the time itself.
    void SetLayersTime(float time);
    /// From now on marked loops are played through. True when one was being played.
    bool StopMarkerScan();

    // Beside what the animations say. They answer the place in the list of offsets.
    int  SetBoneScaleOffset(int bone, const Vec3f& offset);
    int  SetBonePositionOffset(int bone, const Vec3f& offset);
    void RemoveBoneOverride(int index);

    /// After bones were moved by hand.
    void UpdateMatrices();
    /// In the world: where a bone is, and the direction to it from the bone above. False without such a bone.
    bool GetBoneSegment(const BoneNode_K* bone, Vec3f& start, Vec3f& direction) const;

    // Of what hangs loose on the skeleton. Nothing happens when nothing does.
    void AddForceCone(const ForceCone& cone);
    void AddForceSphere(const Vec4f& sphere, float strength);
    void ResetSecondary();
    void ForwardSecondary(const Vec3f& groundNormal);

    void SetSequence(HandleTo<SequenceAnim_K> sequence) { Sequence = sequence; }

    float UpdatePeriod = 0;  ///< seconds between two steps; 0: each frame

private:
    AnimLayer& At(int layer) { return Layers[static_cast<size_t>(layer)]; }

    void        Advance(int layer, float dt);
    bool        AdvanceBlend(AnimLayer& layer, float dt);
    void        End(int layer);
    void        Interrupt(int layer);
    void        ApplyWithLoops(int layer, float from);
    void        Apply(int layer, float from);
    void        ApplyBones(AnimLayer& layer, const AnimTimes& times);
    void        ApplyRest(AnimLayer& layer);
    static void ResetHints(AnimLayer& layer);
    static void ShowPart(Skel_K& skeleton, Name_K part, float value);

    /// Acts on the messages that were collected since then, and tells them to the node's agent.
    void HandleMessages(int first, int bone, bool isInterrupted);
    bool ActOn(CollectedMessage& message, bool isInterrupted);

    float                             Accumulated = 0;  ///< seconds since the last step
    std::array<AnimLayer, LayerCount> Layers;
    HandleTo<Skel_K>                  Skeleton;
    HandleTo<Node_K>                  Node;
    HandleTo<DynamicAnim_K>           Secondary;
    DynArray_K<AnimBoneOverride, 1>   Overrides;
    HandleTo<SequenceAnim_K>          Sequence;
    MessageList                       Markers{ 32 };  ///< of loops, in one step
};
