#pragma once

#include "Cast/Beasts/Beast.h"

// The beasts that the hero meets one by one.

/// A kind as a level's library holds it. Its defines are its character; where it goes, a spawn point says.
struct Beast {
    Figure Body;
    Traits Nature;
};

Beast MakeBeetle();  ///< crimson, with two horns: rears up, and bites
Beast MakeFrog();    ///< bright green: crouches, and leaps at him
Beast MakeToad();    ///< fat and olive: its throat swells, and it spits a clod
Beast MakeTup();     ///< a ram: paws the ground, and charges
Beast MakeStoat();   ///< long and chestnut: snatches what he carries, and runs
Beast MakeMole();    ///< under its hill: pulls down what he carries past
Beast MakeSundew();  ///< two red leaves that close on who steps between them
Beast MakeDuck();    ///< white, and harmless

/// For the makers above. The radius is that of its body on the ground; its cries lie around the pitch.
Beast FinishBeast(Figure figure, const BeastMoves& moves, float radius, float pitch, const std::string& defines);
/// With its signs, what all enemies play when they are hit, and a cry when it notices the hero: he may not see it come.
Beast FinishEnemy(const std::string& kind, Figure figure, const BeastMoves& moves, float radius, float pitch, const std::string& defines);

/// The cry of the kind with that library name, by which an animation warns of an attack.
void AddWarning(writer::Animation& animation, const std::string& kind, float time = 0.02f);
/// Between these moments its bite hurts.
void AddStrike(writer::Animation& animation, float from, float to);
/// Then its mouth lets go of what it spits, or takes hold of what it steals.
void AddTouch(writer::Animation& animation, float time);
