#pragma once

#include "Craft/Level.h"

/// Little blue ones that sit by the apples of the breakfast, and get away from whoever comes, each in its own way. So does the
/// last of the apples.
void PutFrogs(Level& yard, Spot breakfast);
