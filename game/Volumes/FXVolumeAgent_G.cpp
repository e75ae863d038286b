/*
 * Lends the volume to the mover of a player who is fast enough, through the mover's FxVolume, and
 * takes it back when he leaves. Registration reads the least speed and the effect from the node's
 * defines. The mover's field is the only state that entering and leaving share.
 */
#include "Volumes/FXVolumeAgent_G.h"

#include "Flow/Defines.h"
#include "Movement/PlayerMove_G.h"
#include "Volumes/Visitors.h"

void FXVolumeAgent_G::OnRegisterInGame(HandleTo<Game_K> game)
{
    // A MINSPEED of 18 is kept as 18 / 3.6 = 5 units a second.
    static constexpr float                      kilometresAnHour = 3.6f;  // in one unit a second
    static constexpr DefineKey<FXVolumeAgent_G> keys[]           = {
                  { "MINSPEED", [](FXVolumeAgent_G& volume, const DefineLine& line) { volume.MinSpeed = line.Float() / kilometresAnHour; } },
        { "FX", &FXVolumeAgent_G::Effect },
    };

    VolumeAgent_K::OnRegisterInGame(game);
    ReadAgentDefines(Node.Get(), keys, *this);
}

int FXVolumeAgent_G::ActivateVolume(HandleTo<Agent_K> agent)
{
    if (auto* const mover = MoverOfVisitor<PlayerMove_G>(agent, AgentKind::Player); mover && IsFastEnough(*mover))
        mover->FxVolume = this;
    return 0;
}

void FXVolumeAgent_G::OnLeave(HandleTo<Agent_K> agent)
{
    // Another volume may have taken the field since; leaving this one must not stop that one's
    // effect.
    if (auto* const mover = MoverOfVisitor<PlayerMove_G>(agent, AgentKind::Player); mover && mover->FxVolume.Get() == this) {
        mover->StopFxVolumeEffect();
        mover->FxVolume = {};
    }
}

bool FXVolumeAgent_G::IsFastEnough(const CreaturesMove_G& mover) const
{
    return mover.Heading.GetNorm() >= MinSpeed;
}
