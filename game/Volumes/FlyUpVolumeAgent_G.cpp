/*
 * Keeps a list of the registered volumes and answers how strongly the air lifts at a point.
 * Registration stores the first box and its heights once, so GetFlyUpForce needs no look at the
 * node. The first volume in the list that holds the point decides; overlapping lifts aren't added
 * up.
 */
#include "Volumes/FlyUpVolumeAgent_G.h"

#include "Kernel/Console_K.h"
#include "Scene/Geometry/CollisionVol_K.h"
#include "Scene/Node_K.h"

void FlyUpVolumeAgent_G::OnRegisterInGame(HandleTo<Game_K> game)
{
    constexpr float usualStrength = 2;

    VolumeAgent_K::OnRegisterInGame(game);
    All.Add(*this);
    const CollisionVol_K* const volume = GetVolume();
    if (!volume || volume->GetBoxCount() == 0)
        return;
    Box      = volume->GetBox(*Node.Get(), 0);
    Bottom   = Box.GetCentre().y - Box.HalfExtents.y;
    Top      = Box.GetCentre().y + Box.HalfExtents.y;
    Strength = volume->Params[0] > 0 ? volume->Params[0] : usualStrength;
}

void FlyUpVolumeAgent_G::OnUnRegisterFromGame(HandleTo<Game_K> game)
{
    All.Remove(*this);
    VolumeAgent_K::OnUnRegisterFromGame(game);
}

float GetFlyUpForce(const Vec3f& point)
{
    for (const FlyUpVolumeAgent_G* const volume : FlyUpVolumeAgent_G::All) {
        const float height = volume->Top - volume->Bottom;
        // A volume without a box stays in the list with both heights at 0; this skips it before
        // the division.
        if (!(height > 0) || !volume->Box.ContainsPoint(point))
            continue;
        // With strength 2 between heights 0 and 10, a point at 5 gets 2 * 5 / 10 = 1.
        const float lift = volume->Strength * (volume->Top - point.y) / height;
        Console_K::Print("Fly Up %f", double{ lift });
        return lift;
    }
    return 0;
}
