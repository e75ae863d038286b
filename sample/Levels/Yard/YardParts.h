#pragma once

#include "Craft/Level.h"

// The yard by theme.

/// Borders, beds, hives and washing.
void PlantGarden(Level& yard);

/// Missions, ways out, and things to play with.
void FurnishYard(Level& yard);

/// Late morning: sky, sun and haze, and the lamp's light and glare.
void LightYard(Level& yard);

/// YARD_SMOKE of the chimney, YARD_POLLEN over the lawn, YARD_MIDGES over the pond.
void AddYardParticles(Level& yard);

writer::AnimFrame FloatOnPond();
writer::AnimFrame SwingInTheWind();
writer::AnimFrame SwingWhenPushed();  ///< on top of that
/// A wing, between two headings.
writer::AnimFrame OpenGate(float closed, float open);

/// YARD_CREAK, of wood.
void AddYardSounds(writer::BigFile& file);

/// Its tune, in MUSIC below the data folder. False when a file can't be written.
bool WriteYardSound(const std::string& folder);
