#pragma once

#include "Craft/Level.h"

/// Little blue ones that sit by the apples of the breakfast, and get away from whoever comes, each in its own way. So does the
/// last of the apples.
void PutFrogs(Level& yard, Spot breakfast);
/// One more runs the race, in so many seconds: who is behind him is too slow. Before the first one he shows the way.
void PutRival(Level& yard, Spot race, float time);
