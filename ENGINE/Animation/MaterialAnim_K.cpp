/*
 * Keeps the clock of a material's animation: while Playing is set, Advance moves Time on, wraps or
 * stops it at Length, and passes it to the virtual Apply.
 */
#include "Animation/MaterialAnim_K.h"

#include <cmath>

using enum MaterialAnimFlag;

FlagSet<MaterialAnimFlag> MaterialAnim_K::Play()
{
    const bool ended    = Flags.HasAll({ Finished, StopsAtEnd });
    const bool mayBegin = ended ? !Flags.Has(PlaysOnce) : !Flags.Has(Playing);
    if (mayBegin) {
        Time = 0;
        Flags.Clear(Finished);
        Flags.Set(Playing);
    }
    return Flags;
}

void MaterialAnim_K::Restart()
{
    Apply(0);
    Time  = 0;
    Flags = Flags & FlagSet(StopsAtEnd, PlaysOnce, AutoStart);
    if (Flags.Has(AutoStart) && Length != 0)
        Flags.Set(Playing);
}

void MaterialAnim_K::Advance(float dt)
{
    if (!Flags.Has(Playing))
        return;

    Time += dt;
    if (Time > Length) {
        if (Flags.Has(StopsAtEnd)) {
            Time = Length;
            Flags.Clear(Playing);
            Flags.Set(Finished);
        } else {
            // With a Length of 2, a Time of 2.5 goes on at 0.5; without a length it stays at 0.
            Time = Length > 0 ? std::fmod(Time, Length) : 0;
        }
    }
    Apply(Time);
}
