#pragma once

#include "Agents/Agent_K.h"
#include "Base/Maths_K.h"

class CameraEngine_K;
class LodMove_K;
class ObjectMove_K;
class ParticlesAgent_K;

/// Owns the camera of a player: it runs while the player is on screen, but for cut-scenes with a camera of their own.
/// A child that brings another camera clears AgentFlag::EngineCamera in its constructor.
class CameraAgent_K : public AgentClassOf<CameraAgent_K, Agent_K> {
public:
    CameraAgent_K() { AgentFlags.Set(AgentFlag::EngineCamera); }

    void Init() override;
    bool MarkUsed() override;
    void Activate() override;
    void Deactivate() override;
    void Reset() override;                                  ///< the camera only
    void OnRegisterInGame(HandleTo<Game_K> game) override;  ///< brings the library's effects for its viewport
    void OnUnRegisterFromGame(HandleTo<Game_K> game) override;

    CameraEngine_K* GetCamera() const;
    virtual void    SetViewport(int viewport);
    int             GetViewport() const { return ViewportIndex; }
    /// Null: it stays where it is.
    void         SetFollow(ObjectMove_K* mover);
    virtual void SendCameraMessage(int message, float value);

    // Effects right in front of the camera, seen in its viewport only. They run while the camera does.
    void StartAllEffects();
    void StopAllEffects();
    void PlaceEffects(const Vec3f& position, const Quat& rotation);

    /// Steps aside for a cut-scene in its viewport.
    virtual int                   RunCamera(int code, BehaviorEntry& entry);
    static constexpr BehaviorList OwnBehaviors{ &K_Behavior<&CameraAgent_K::RunCamera> };

protected:
    HandleTo<CameraEngine_K> Camera;

private:
    void ShowEffects(bool on);

    DynArray_K<HandleTo<ParticlesAgent_K>, 8> Effects;
    int                                       ViewportIndex = -1;
};
