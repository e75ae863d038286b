#pragma once

#include "Craft/Level.h"

/// Little blue ones that sit by the apples of the breakfast, and get away from whoever comes, each in its own way. So does the
/// last of the apples.
void PutFrogs(Level& yard, Spot breakfast);
/// One lives in a flowerpot, and walks away with it from whoever comes, as far as a tree that answers blows. When the pot breaks, or there,
/// he sees who was in it; what the pot hides is his.
void PutHermit(Level& yard);
/// One more runs the race, in so many seconds: who is behind him is too slow. Before the first one he shows the way.
void PutRival(Level& yard, Spot race, float time);
