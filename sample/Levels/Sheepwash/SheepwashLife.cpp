// Who lives on the moor. What bites keeps clear of the paths.

#include "Levels/Sheepwash/Sheepwash.h"

#include "Levels/Sheepwash/SheepwashPlan.h"
#include "Pieces/Enemies.h"
#include "Pieces/Flocks.h"

namespace sheepwash {

void Populate(Level& level)
{
    constexpr float onWall = DryStoneWall::Top - 0.03f;

    const Land& land = GetLand();
    for (const auto& [x, z, heading] :
         { Vec3f{ 1.5f, -6.6f, 3.8f }, { 1.3f, -5, 1 }, { -1.3f, -6.2f, 2.2f }, { 2.9f, 28.3f, 4 }, { 3.9f, 28.7f, 2.5f } })
        PutSheep(level, land.On(x, z), heading);
    PutGrouse(level, land.On(1.4f, -2.8f), { 2.2f, 0.6f, 2 },
              { { { 0.2f, 0, 0.3f }, { 0.4f, onWall, 1.3f } }, { { -0.3f, 0, -0.2f }, { -0.3f, onWall, 1.3f } } });
    PutAnts(level, land.On(Ants.x, Ants.z), AntLane, 6);
    PutTicks(level, land.On(-3.1f, -0.6f), { 0.9f, 0.3f, 0.9f }, 3);
    PutMussels(level, Mussels, { 0.7f, 0.3f, 1.4f }, 6);
    PutSundew(level, land.On(Sundew.x, Sundew.z));
    PutPacingFrog(level, { land.On(1, 27.4f), land.On(1.9f, 27.7f), land.On(1.7f, 28.8f), land.On(0.9f, 28.6f) });
}

}  // namespace sheepwash
