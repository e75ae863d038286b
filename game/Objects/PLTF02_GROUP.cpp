/*
 * Starts the default animation at the time of a clock shared through the script manager, on
 * entering the game and again on the first activation after a Deactivate.
 */
#include "Objects/PLTF02_GROUP.h"

#include "Animation/PlayAnim_K.h"
#include "Flow/ScriptManager_G.h"
#include "Vocabulary/Anims.h"

void PLTF02_GROUP::OnRegisterInGame(HandleTo<Game_K> game)
{
    AnimatedAgent_K::OnRegisterInGame(game);
    // A negative period means that none is set yet, so later platforms leave it alone.
    if (const HandleTo<Animation_K> anim = GetAnim(Anim::Default); anim && ScriptMgr().PlatformPeriod < 0)
        ScriptMgr().PlatformPeriod = anim->Duration;
    Resync();
}

void PLTF02_GROUP::Activate()
{
    AnimatedAgent_K::Activate();
    if (!AgentFlags.Has(AgentFlag::NotYetActivated))
        return;
    Resync();
    AgentFlags.Clear(AgentFlag::NotYetActivated);
}

void PLTF02_GROUP::Deactivate()
{
    AnimatedAgent_K::Deactivate();
    AgentFlags.Set(AgentFlag::NotYetActivated);
}

void PLTF02_GROUP::Resync()
{
    AnimPlayParams params;
    params.Anim = GetAnim(Anim::Default);
    if (!params.Anim)
        return;
    const float clock = ScriptMgr().PlatformClock;
    // One duration at most is taken off: with an animation of 4 seconds, a clock of 5 starts it at
    // 1.
    params.StartTime  = clock > params.Anim->Duration ? clock - params.Anim->Duration : clock;
    PlaySequence(params, 0);
}
