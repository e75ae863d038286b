#pragma once

#include "Scene/Node_K.h"
#include "Vocabulary/BaseAgent_G.h"

#include <optional>
#include <string_view>

class PhysicObj_G;

/// An item with a rigid body. Its defines say what the body is made of and how it ends (BodySettings); when it ends,
/// another item may fade in and take its place. Children differ in the mover that they make.
class IT_DYNBASE_G : public AgentClassOf<IT_DYNBASE_G, BaseAgent_G> {
public:
    IT_DYNBASE_G() { AgentFlags.Clear(AgentFlag::LodMover); }

    void Init() override;
    void Reset() override;
    void OnRegisterInGame(HandleTo<Game_K> game) override;
    void OnUnRegisterFromGame(HandleTo<Game_K> game) override;
    void Disable() override { ReleaseReplacement(); }
    void Enable() override;

    PhysicObj_G* GetBody() const;
    bool         IsExpired() const;

    // In the world, by the bones of an item that has some.
    std::optional<Vec3f> GetGripPosition() const;
    std::optional<Vec3f> GetSecondGripPosition() const;

    // ---- What its body tells and asks ------------------------------------------------------------------------------

    virtual void OnBodyUpdate() {}
    // 0: the usual one.
    virtual Name_K GetImpactSound() const { return 0; }
    virtual Name_K GetScrapeSound() const { return 0; }

    /// False when its body names none, or there is no such item.
    bool SpawnReplacement(bool atOnce);
    /// The replacement goes wherever the unseen item goes.
    void SyncReplacement();
    void CrossFade(float dt);

protected:
    void CreateBody(std::string_view moverClass);
    void ReadDefines();

private:
    Node_K*              GetReplacementNode() const { return Replacement ? Replacement->GetNode().Get() : nullptr; }
    void                 ReleaseReplacement();
    std::optional<Vec3f> GetPointOfBone(int bone, const Vec3f& point) const;

    HandleTo<Agent_K> Replacement;
    float             FadeTime = 0;  ///< seconds since the replacement came
    bool              IsFading = false;
};
