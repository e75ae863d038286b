#pragma once

#include "Creatures/LightVolAnimatedAgent_K.h"
#include "Vocabulary/InstanceList.h"

/// An animal is disturbed from there: it cries, and loses what STIRRED_FX names. Feathers, say.
void CryOut(Agent_K& animal, const Vec3f& place);

/// An animal or a thing that only stands there and moves in itself. A player's mover keeps him away from its spine.
/// Some stir and cry out when somebody strikes beside them; with HEARS and a distance also so much farther away, and when a player lands
/// or runs there. Who walks isn't heard. Whom he has come for STAYS_IN_SIGHT, also right before the eye.
class RepulseAnimatedAgent_G : public AgentClassOf<RepulseAnimatedAgent_G, LightVolAnimatedAgent_K> {
public:
    RepulseAnimatedAgent_G() { Kind.Set(AgentKind::Repulses); }
    ~RepulseAnimatedAgent_G() override { All.Remove(*this); }

    void Reset() override;
    void OnRegisterInGame(HandleTo<Game_K> game) override;

    static const InstanceList<RepulseAnimatedAgent_G>& GetAll() { return All; }

    bool StaysInSight() const { return IsSought; }

    /// Those whom the ball touches. Answers whether there is one that stirs.
    static bool StirAround(const Vec3f& centre, float radius);
    static void HearFeet(const Vec3f& place);

private:
    bool Stir(const Vec3f& culprit);
    bool IsWithin(float radius, const Vec3f& place) const;

    bool IsSought = false;

    static inline InstanceList<RepulseAnimatedAgent_G> All;
};
