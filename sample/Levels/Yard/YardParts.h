#pragma once

#include "Writer/BigFile.h"

#include <string>
#include <vector>

// Objects of the yard, by theme. Yard.cpp gives them their places.

/// YARD_ and GRASS, BRICKS, PLANKS, ... : what the things are made of.
void AddYardMaterials(writer::BigFile& file);

/// YARD_SKY; YARD_SUN, SHADOWS and LAMPLIGHT; YARD_HAZE in the distance; YARD_GLARE of the lamp.
void AddYardLight(writer::BigFile& file);

/// YARD_SMOKE of the chimney, YARD_POLLEN over the lawn, YARD_MIDGES over the pond.
void AddYardParticles(writer::BigFile& file);

/// What the raft and the swing do, and the two wings of the gate when somebody comes into YARD_GATE_VOLUME.
/// While one looks on from within YARD_HILL_VOLUME, the hill is there.
/// The names of the animations.
std::vector<std::string> AddYardMotion(writer::BigFile& file);

/// YARD_LAPPING of water, YARD_CREAK of wood.
void AddYardSounds(writer::BigFile& file);

/// YARD_STROLL, the way that the hero takes, and YARD_CAMERAS that follow him.
void AddYardWalk(writer::BigFile& file);

/// Wind and birds, in MUSIC below the data folder. False when a file can't be written.
bool WriteYardSound(const std::string& folder);
