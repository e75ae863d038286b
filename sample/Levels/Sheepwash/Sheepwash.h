#pragma once

#include "Craft/Level.h"

// WORLD\SW and WORLD\DREAM, with their scenes and their music. False when a file can't be written.
bool WriteSheepwash(const std::string& folder);
bool WriteDream(const std::string& folder);

namespace sheepwash {

// What the first is made of.
void BuildScenery(Level& level);
void Furnish(Level& level);
void Populate(Level& level);
void PutDryingLine(Level& level);  ///< over the rope between the tors
void PutFrogChoir(Level& level);   ///< in the wash pool
void PutStoneRow(Level& level);    ///< beside the way to the slide
bool IsInStoneRow(float x, float z);
void AddScenes(Level& level);

}  // namespace sheepwash
