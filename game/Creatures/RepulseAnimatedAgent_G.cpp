#include "Creatures/RepulseAnimatedAgent_G.h"

#include "Flow/Defines.h"
#include "Flow/ScriptManager_G.h"
#include "Objects/GameParticleMgr_G.h"
#include "Scene/Node_K.h"
#include "Vocabulary/Anims.h"
#include "Vocabulary/Sounds.h"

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
    All.Add(*this);
}

void RepulseAnimatedAgent_G::StirAround(const Vec3f& centre, float radius)
{
    for (RepulseAnimatedAgent_G* const animal : All) {
        const Node_K* const node = animal->Node.Get();
        if (!node || node->Flags.Has(NodeFlag::OutOfWorld) || Vec3f::Distance(node->BSphere.ToVec3(), centre) > node->BSphere.w + radius
            || !animal->PlayAnimNoBlend(Anim::GangAgitated0))
            continue;
        animal->SetNextAnim(Anim::Default);
        CryOut(*animal, centre);
    }
}
