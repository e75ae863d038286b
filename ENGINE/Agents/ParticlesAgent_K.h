#pragma once

#include "Agents/Agent_K.h"
#include "Base/Maths_K.h"

class ObjectDatas_K;
class PlayParticles_K;

/// Owns the effect of particles that its node shows: runs it while the agent is active, and lets it follow another
/// node or a bone.
class ParticlesAgent_K : public AgentClassOf<ParticlesAgent_K, Agent_K> {
public:
    ParticlesAgent_K() { AgentFlags.Set(AgentFlag::Emitter); }

    void Init() override;
    bool MarkUsed() override;
    void Activate() override;
    void Deactivate() override;
    void Reset() override;  ///< the effect stands still until the agent is activated
    void SetNode(HandleTo<Node_K> node) override;
    void OnRegisterInGame(HandleTo<Game_K> game) override;
    void OnUnRegisterFromGame(HandleTo<Game_K> game) override;

    void Start();         ///< goes on where it was
    void Restart();       ///< from the beginning
    void StopEmitting();  ///< particles that fly live on
    bool IsStopped() const;

    // ---- Where it is ------------------------------------------------------------------------------------

    /// Follows a node, or the bone of a skeleton that the node shows; a bone that isn't there means the node itself.
    /// Without a node it stays where it is.
    void AttachTo(Node_K* node, ObjectDatas_K* skeleton = nullptr, int bone = -1);
    /// Once a frame while it follows.
    virtual void UpdateAttachment();

    /// From the beginning at a node's place. From then on the effect runs on when the agent is deactivated.
    void StartAt(const Node_K& node);
    void PlaceAt(const Node_K& node, const ObjectDatas_K* skeleton = nullptr, int bone = -1);
    void SetWorldPosition(const Vec3f& position);
    void SetWorldPositionRotation(const Vec3f& position, const Quat& rotation);

    // ---- The effect ---------------------------------------------------------------------------------------

    Name_K GetEffectName() const;  ///< 0 without a node
    void   SetEmitter(HandleTo<PlayParticles_K> player) { Emitter = player; }
    /// A node with a spline.
    void  SetEmitterSourceNode(HandleTo<Node_K> node);
    float GetEmissionDuration(int emitter) const;
    float GetEmissionTime(int emitter) const;
    void  SetEmissionVector(const Vec3f& colour, int emitter);

private:
    HandleTo<PlayParticles_K> Emitter;
    HandleTo<Node_K>          Followed;
    HandleTo<ObjectDatas_K>   FollowedSkeleton;  ///< null: the node itself
    int                       FollowedBone = -1;
};
