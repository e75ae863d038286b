#include "Levels/Inn/Inn.h"

#include "Pieces/Ground.h"
#include "Pieces/Waypoints.h"

bool WriteInn(const std::string& folder)
{
    Level inn("KN");
    PutBlock(inn, { -6, -0.2f, -1 }, { 6, 0, 7 }, "PLANKS");
    inn.StartAt({ -3, 0, 1 });
    inn.StartAt({ 3, 0, 1 }, 0, "CELLAR");
    PutExit(inn, { -3, 0, 0 }, 0, "YARD", "KN");
    return inn.Save(folder);
}
