#pragma once

#include "Craft/Bundle.h"

/// DATAS\KIT: what is loaded at the start and stays. False when it can't be written.
bool WriteKit(const std::string& folder);

// What it is made of. Each offers what must outlive a level.

/// GRASS, EARTH, BRICKS, PLANKS, STONE, GRIT, FUR, WET_STONE, LEAVES, TILES, PLASTER, METAL, GLASS, GLOW; PAINT, which takes any tint;
/// SPRIGS, TUFT, FLOWERS and NETTLE, which stop nobody; WATER and DEEP_WATER, and their animations (WATER_ANIM).
void AddMaterials(Bundle& kit);
/// The dust, splashes and sparks that the game asks for by name, and IT_SOUND, which holds the sounds of things that collide.
void AddEffects(Bundle& kit);
/// MEADOW, SHINGLE and HEATH, on which things grow; LAWN, a mown MEADOW; MUD, which marks the feet, and their FOOTPRINT.
void AddGroundMaterials(Bundle& kit);
/// SMELL_RIBBON and SMELL_GLOW, of the trail that the hero's nose finds.
void AddSmellPictures(Bundle& kit);
/// JET_WATER, and the splashes of jets.
void AddJetEffects(Bundle& kit);

/// As "LoadFOnt KIT" finds it.
void AddFont(Bundle& kit);
/// The pictures and sounds of menus and pages.
void AddInterface(Bundle& kit);
/// "ICON_" and STAR, APPLE, PLUM, CHICK, PANE, FLOWER, FLAG, CAIRN, CLOCK; SOUP, POTATOES, CAKE, PLATE, these also with "_DONE";
/// what signposts speak of, SPOON, ROPE, LEAP; and LAMP0 to LAMP3, the beacon's, which fills in the course of the story.
void AddMissionIcons(Bundle& kit);
