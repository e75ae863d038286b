// STAND-IN
#pragma once

/// True while the script of some cut-scene has taken its actors over.
inline bool IsAnyRtcActorsHandedOver()
{
    return false;
}
/// The first script agent of the games goes on with its next instruction.
inline void ContinueFirstRtcScript() {}
