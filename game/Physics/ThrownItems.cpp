/*
 * Sets up the pooled items that are thrown and lets each kind adjust its flight. Init creates the
 * body that GetMoverClass names, and Tune then writes the kind's own lifetime and density into it,
 * and again after each reset. The flight itself is run by that body. A stone also switches itself
 * off until it is enabled, and the smoke grenade sets its body's values whenever OnBodyUpdate is
 * called.
 */
#include "Physics/ThrownItems.h"

#include "Flow/ScriptManager_G.h"
#include "Objects/GameParticleMgr_G.h"
#include "Objects/Running.h"
#include "Physics/ThrownMove_G.h"
#include "Scene/Node_K.h"

namespace {

constexpr Name_K StoneTrails[] = { K_NameCrc("FX_LANCPIERRE_N01"), K_NameCrc("FX_LANCPIERRE_N02") };
constexpr Name_K GrenadeSmoke  = K_NameCrc("FX_GRENAD01_FUMI02");

constexpr float LongLifetime = 10;
// A fifth of the 5000 that ThrownMove_G::SetUpBody gives.
constexpr float LightDensity = 1000;

}  // namespace

void IT_WALLDEB_G::Init()
{
    IT_DYNBASE_G::Init();
    CreateBody(GetMoverClass());
    if (ThrownMove_G* const body = GetThrownMove())
        Tune(*body);
}

void IT_WALLDEB_G::Reset()
{
    IT_DYNBASE_G::Reset();
    if (ThrownMove_G* const body = GetThrownMove())
        Tune(*body);
}

ThrownMove_G* IT_WALLDEB_G::GetThrownMove() const
{
    // The cast is unchecked, so each GetMoverClass must name ThrownMove_G or a class derived from
    // it.
    return static_cast<ThrownMove_G*>(GetBody());
}

// ---- The stone -----------------------------------------------------------------------------------------------------

void IT_Stone_G::Reset()
{
    IT_WALLDEB_G::Reset();
    Disable();
}

void IT_Stone_G::OnRegisterInGame(HandleTo<Game_K> game)
{
    IT_WALLDEB_G::OnRegisterInGame(game);
    Disable();
}

void IT_Stone_G::Disable()
{
    // Only the first call after an Enable reaches SetRunning, so a reset and a registration may
    // both come here.
    if (!std::exchange(IsDisabled, true))
        SetRunning(*this, false);
}

void IT_Stone_G::Enable()
{
    SetRunning(*this, true);
    if (Node)
        Node->InsertInWorld(false);
    IsDisabled = false;
}

void IT_Stone_G::UpdateFlightEffects(float speed)
{
    constexpr float trailSpeed = 20;

    GameParticleMgr_G* const particles = ScriptMgr().Particles.Get();
    if (!particles)
        return;
    for (const Name_K trail : StoneTrails) {
        if (speed > trailSpeed)
            particles->PlayEffect(trail, Node.Get(), false);
        else
            particles->StopEffect(trail, Node.Get());
    }
}

void IT_Stone_G::StopFlightEffects()
{
    // A speed of 0 is below trailSpeed, so both trails are stopped.
    UpdateFlightEffects(0);
}

// ---- The others ----------------------------------------------------------------------------------------------------

void IT_DOUILLE_G::Tune(ThrownMove_G& body) const
{
    body.Lifetime = 1.5f;
}

void IT_AK47::Tune(ThrownMove_G& body) const
{
    body.Lifetime = LongLifetime;
}

void IT_CASQUE::Tune(ThrownMove_G& body) const
{
    body.Lifetime         = LongLifetime;
    body.Settings.Density = LightDensity;
}

void IT_BODY_PART_G::Tune(ThrownMove_G& body) const
{
    body.Lifetime         = 4;
    body.Settings.Density = LightDensity;
}

void IT_FUMIGENE_G::OnBodyUpdate()
{
    if (GameParticleMgr_G* const particles = ScriptMgr().Particles.Get())
        particles->PlayEffect(GrenadeSmoke, Node.Get(), false);
    ThrownMove_G& body     = *GetThrownMove();
    body.Homing            = 0.5f;
    body.AirDrag           = 100;
    body.Settings.Material = { .Friction = 0.66f, .Absorption = -2 };
}
