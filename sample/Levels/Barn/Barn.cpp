#include "Levels/Barn/Barn.h"

#include "Pieces/Carriables.h"
#include "Pieces/Daylight.h"
#include "Pieces/Ground.h"
#include "Pieces/Missions.h"
#include "Pieces/Waypoints.h"

bool WriteBarn(const std::string& folder)
{
    Level barn("MB");
    LightLevel(barn);
    PutBlock(barn, { 0, -0.2f, -1 }, { 12, 0, 8 }, "PLANKS");
    barn.StartAt({ 1, 0, 1 });
    PutExit(barn, { 1, 0, -0.3f }, K_Pi, "YARD", "MB");

    PutHarvest(barn, { 2, 0, 1 }, Find::Sneezewort, { { 3, 0, 2 } }, { 4, 0, 2 }, { .Number = 5 });
    PutCarriable(barn, Carriable::Flask, { 1, 0, 7 });
    PutErrand(barn, { 1, 0, 6 }, Errand::CarryNamed, { 1, 0, 0.5f }, { .Number = 4, .Defines = "LEVELSUCCESS" }, "IT_FLASK");
    return barn.Save(folder);
}
