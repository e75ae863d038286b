#pragma once

#include "Agents/AnimatedMsgAgent_K.h"
#include "Base/Maths_K.h"

class Animation_K;
class BoneNode_K;
class Material_K;
class PlayAnim_K;
class SequenceAnim_K;
struct AnimPlayParams;

/// An agent whose node shows something that moves in itself. It calls its animations by name: each model has a set of
/// its own, and name 0 is what it does while nothing else is asked for.
///
/// A player belongs to it, and as a rule a sequence player that lets animations follow each other. Without one an
/// animation begins at once on the lowest layer, whatever layer is asked for, and everything about queues does nothing.
class AnimatedAgent_K : public AgentClassOf<AnimatedAgent_K, AnimatedMsgAgent_K> {
public:
    AnimatedAgent_K();

    void Init() override;
    bool MarkUsed() override;
    void Activate() override;
    void Deactivate() override;
    void Reset() override;
    void SetNode(HandleTo<Node_K> node) override;
    void OnRegisterInGame(HandleTo<Game_K> game) override;
    void OnUnRegisterFromGame(HandleTo<Game_K> game) override;

    std::optional<int> GetImpactMsg() const override { return ImpactMsg ? std::optional(ImpactMsg) : std::nullopt; }
    void               SetImpactMsg(int id) override { ImpactMsg = id; }

    PlayAnim_K*     GetPlayAnim() const;
    SequenceAnim_K* GetSequence() const;

    // ---- Animations. They answer false for a name that the set lacks. --------------------------------------

    HandleTo<Animation_K>        GetAnim(Name_K name) const;
    static HandleTo<Animation_K> GetAnimOfNode(const Node_K& node, Name_K name);

    bool PlayAnim(Name_K name, int layer = 0);
    bool PlayAnimNoBlend(Name_K name, int layer = 0);
    bool PlayAnimHandle(HandleTo<Animation_K> anim, int layer = 0);
    /// The agent gets the message when the animation ends or begins anew for the first time.
    bool PlayAnimWithMessage(Name_K name, int message, int layer = 0, float value = NoValue);
    bool PlayAnimHandleWithMessage(HandleTo<Animation_K> anim, int message, int layer = 0, float value = NoValue);
    // After all that waits already.
    bool AppendAnim(Name_K name, int layer = 0) { return AppendAnimWithMessage(name, 0, layer); }
    bool AppendAnimWithMessage(Name_K name, int message, int layer = 0, float value = NoValue);
    // Instead of all that waits.
    bool SetNextAnim(Name_K name, int layer = 0) { return SetNextAnimWithMessage(name, 0, layer); }
    bool SetNextAnimWithMessage(Name_K name, int message, int layer = 0, float value = NoValue);
    // With everything that can be asked for.
    void PlaySequence(const AnimPlayParams& params, int layer);
    void QueueSequence(const AnimPlayParams& params, int layer);
    void SetNextSequence(const AnimPlayParams& params, int layer);
    /// Layer -1: all.
    void StopSequence(int layer, bool playStop);
    void StopAllSequences(bool playStop) { StopSequence(-1, playStop); }

    void SetLayerPlayOnce(int layer);
    void SetLayerBlendDuration(float duration, int layer);

    // ---- Bones, by the number of their name. False when the skeleton lacks one. ------------------------------

    void SetBonePositionOffset(int bone, const Vec3f& offset);
    void SetBoneScaleOffset(int bone, const Vec3f& offset);
    void RemoveBoneOverride(int index);
    bool GetBoneWorldRotation(int bone, Quat& rotation) const;
    /// The base, turned by b about X and then by a about Y.
    bool SetBoneRotationAngles(int bone, const Quat& base, float a, float b);
    /// Turns a bone so that another one lies in that direction. Directions and matrices are those of the object's space.
    bool AimBone(int bone, int other, const Vec3f& direction);
    bool GetBoneDirection(int bone, int other, Vec3f& direction) const;       ///< in the world
    bool GetBoneDirectionLocal(int bone, int other, Vec3f& direction) const;  ///< in the agent's node

    // ---- Materials of the skeleton, by the number of their name -------------------------------------------------

    static int           GetNodeNameIndex(Name_K name);
    bool                 HasMaterial(int material) const { return FindMaterial(material) != nullptr; }
    HandleTo<Material_K> GetMaterial(int material) const;
    void                 SetMaterial(int material, HandleTo<Material_K> replacement);
    // Its colours. Flashing the first one between black and white makes a part of a character blink.
    bool GetMaterialVectorA(int material, Vec3f& color) const;
    bool GetMaterialVectorB(int material, Vec3f& color) const;
    bool SetMaterialVectorA(const Vec3f& color, int material);
    bool SetMaterialVectorB(const Vec3f& color, int material);

private:
    bool        Play(HandleTo<Animation_K> anim, int layer, bool blend);
    BoneNode_K* GetBone(int bone) const;
    Material_K* FindMaterial(int material) const;

    HandleTo<SequenceAnim_K> SequenceHdl;
    HandleTo<PlayAnim_K>     AnimPlayerHdl;
    int                      AnimSet   = -1;  ///< entry of the animation manager
    int                      ImpactMsg = 0;   ///< 0: none
};
