#pragma once

#include "Physics/IT_DYNBASE_G.h"

class ThrownMove_G;

// The items that are thrown. They come from the pools, and go back there when their flight ends.

/// What all of them are, and no more than that: a piece of a wall.
class IT_WALLDEB_G : public AgentClassOf<IT_WALLDEB_G, IT_DYNBASE_G> {
public:
    void Init() override;
    void Reset() override;

    ThrownMove_G* GetThrownMove() const;

protected:
    virtual std::string_view GetMoverClass() const { return "ThrownMove_G"; }
    /// After Init and each reset, whatever the defines say.
    virtual void Tune(ThrownMove_G& body) const {}
};

/// What an enemy throws, or a sling. It sleeps until it is taken from its pool.
class IT_Stone_G : public AgentClassOf<IT_Stone_G, IT_WALLDEB_G> {
public:
    void Reset() override;
    void OnRegisterInGame(HandleTo<Game_K> game) override;
    void Disable() override;
    void Enable() override;

    /// A fast one draws a trail.
    void UpdateFlightEffects(float speed);
    void StopFlightEffects();

private:
    bool IsDisabled = true;
};

/// A cartridge case.
class IT_DOUILLE_G : public AgentClassOf<IT_DOUILLE_G, IT_WALLDEB_G> {
public:
    IT_DOUILLE_G() { Kind.Set(AgentKind::Cartridge); }

private:
    void Tune(ThrownMove_G& body) const override;
};

/// A weapon that was dropped.
class IT_AK47 : public AgentClassOf<IT_AK47, IT_WALLDEB_G> {
    void Tune(ThrownMove_G& body) const override;
};

/// A helmet.
class IT_CASQUE : public AgentClassOf<IT_CASQUE, IT_WALLDEB_G> {
    void Tune(ThrownMove_G& body) const override;
};

/// A head or a limb that was knocked off.
class IT_BODY_PART_G : public AgentClassOf<IT_BODY_PART_G, IT_WALLDEB_G> {
public:
    IT_BODY_PART_G() { Kind.Set(AgentKind::BodyPart); }

private:
    std::string_view GetMoverClass() const override { return "LinkedThrownMove_G"; }
    void             Tune(ThrownMove_G& body) const override;
};

/// A smoke grenade: it hangs about where it was thrown from.
class IT_FUMIGENE_G : public AgentClassOf<IT_FUMIGENE_G, IT_WALLDEB_G> {
public:
    void OnBodyUpdate() override;
};
