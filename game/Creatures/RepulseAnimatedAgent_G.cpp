/*
 * Startles animals near a blow or a footstep. They join the shared list All when they register and
 * leave it when destroyed; StirAround and HearFeet walk that list and pass those in reach to Stir,
 * which plays the agitated animation and has CryOut add sound and effect.
 */
#include "Creatures/RepulseAnimatedAgent_G.h"

#include "Animation/PlayAnim_K.h"
#include "Flow/Defines.h"
#include "Flow/ScriptManager_G.h"
#include "Objects/GameParticleMgr_G.h"
#include "Scene/Node_K.h"
#include "Vocabulary/Anims.h"
#include "Vocabulary/Sounds.h"

namespace {

float GetEars(const Node_K* node)
{
    // Without HEARS the reach is 0: blows then need to touch the animal, and feet aren't heard.
    const std::optional<DefineLine> hears = GetAgentDefine(node, "HEARS");
    return hears ? hears->Float() : 0;
}

}  // namespace

void CryOut(Agent_K& animal, const Vec3f& place)
{
    Node_K* const node = animal.GetNode().Get();
    animal.PlaySound(Sound::Cry, SoundInWorld);
    if (const auto effect = GetAgentDefine(node, "STIRRED_FX"); effect && ScriptMgr().Particles)
        ScriptMgr().Particles->PlayEffect(effect->Name(), node, true, &place);
}

void RepulseAnimatedAgent_G::Reset()
{
    LightVolAnimatedAgent_K::Reset();
    if (Node)
        Node->Flags.Set(NodeFlag::StandsOut);
}

void RepulseAnimatedAgent_G::OnRegisterInGame(HandleTo<Game_K> game)
{
    LightVolAnimatedAgent_K::OnRegisterInGame(game);
    IsSought = GetAgentDefine(Node.Get(), "STAYS_IN_SIGHT").has_value();
    All.Add(*this);
}

bool RepulseAnimatedAgent_G::Stir(const Vec3f& culprit)
{
    // If the animation doesn't start, there is no cry either, and the animal doesn't count as
    // stirred.
    if (!PlayAnimNoBlend(Anim::GangAgitated0))
        return false;
    SetNextAnim(Anim::Default);
    CryOut(*this, culprit);
    return true;
}

bool RepulseAnimatedAgent_G::StirAround(const Vec3f& centre, float radius)
{
    bool isStirred = false;
    // Stir is called for every animal in reach, since |= doesn't stop at the first success.
    for (RepulseAnimatedAgent_G* const animal : All)
        if (animal->IsWithin(radius + GetEars(animal->Node.Get()), centre))
            isStirred |= animal->Stir(centre);
    return isStirred;
}

void RepulseAnimatedAgent_G::HearFeet(const Vec3f& place)
{
    for (RepulseAnimatedAgent_G* const animal : All) {
        const float ears      = GetEars(animal->Node.Get());
        // Steps come in quick succession. Without this check, each would start the animation and
        // the cry anew.
        const bool  isStirred = animal->GetPlayAnim() && animal->GetPlayAnim()->GetLayer(0).Anim == animal->GetAnim(Anim::GangAgitated0);
        if (ears > 0 && !isStirred && animal->IsWithin(ears, place))
            animal->Stir(place);
    }
}

bool RepulseAnimatedAgent_G::IsWithin(float radius, const Vec3f& place) const
{
    // The distance is taken to the surface of the bounding sphere: with a sphere of 0.5 and a
    // radius of 1, a place up to 1.5 from its centre counts.
    return Node && !Node->Flags.Has(NodeFlag::OutOfWorld) && Vec3f::Distance(Node->BSphere.ToVec3(), place) <= Node->BSphere.w + radius;
}
