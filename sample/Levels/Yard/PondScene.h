#pragma once

#include "Craft/Level.h"

/// "POND", with which the story begins: the hero sits by the water, hears a bird, and takes heart. It leaves him there.
void AddPondScene(Level& yard);
