#pragma once

// Missions on foot. The first place is where it starts; all places count from `in`, but what is put into the answer
// counts from that first one.

#include "Pieces/MissionFrame.h"

using Places = std::vector<Vec3f>;

enum class Find { Star, Apple, Plum, Chick, Pane, Sneezewort };

/// One more, to be put into a mission that gathers such.
Spot PutFind(Spot in, const Vec3f& place, Find what);

/// The level's stars, counted from its start on. More may be put into the answer, also inside crates.
Spot  PutStarHunt(Spot in, const Places& stars, const Terms& terms = {});
Shape MakeStrayChick();  ///< looks along z
/// Chicks that have strayed from their coop, counted from the level's start on. Animations in a volume that is put into one of them, named
/// CHICK1 and so on, run when it is found.
Spot PutColony(Spot in, const Vec3f& coop, const Places& chicks, const Terms& terms = {});
/// The first lesson: gather them, of which three are to be seen at a time, and bring them to a basket.
Spot PutHarvest(Spot in, const Vec3f& place, Find what, const Places& finds, const Vec3f& basket, const Terms& terms = {});
/// The same without a basket: each appears once the one before is taken, and it is won where the last one lies.
Spot PutTrail(Spot in, const Vec3f& place, Find what, const Places& finds, const Terms& terms = {});
/// They appear when it starts: gather them all.
Spot PutSweep(Spot in, const Vec3f& place, Find what, const Places& finds, const Terms& terms = {});
/// The same for several players, only outside the story. Of more than twelve places some are drawn each time, and a
/// golden plum comes before it is decided. Something else has to start it.
Spot PutPlumHunt(Spot in, const Vec3f& place, const Places& plums, Terms terms);
/// With what does. Answers the hunt, too.
Spot PutMatch(Spot in, const Vec3f& place, const Places& plums, const Terms& terms = {});
/// Where some plums lie, too, and the golden one: up on something, or so high that one has to jump.
void PutPerches(Spot hunt, const Places& plums);
/// With what players can do to each other while it runs, for who is hurt drops a plum: a ram, who runs after whoever leads, and what
/// bursts.
void PutMischief(Spot in, Spot hunt, const Vec3f& ram, const Places& puffballs);
/// Visit each cairn.
Spot PutCairnTour(Spot in, const Vec3f& place, const Places& cairns, const Terms& terms = {});
/// Against the clock from flag to flag, as often as he likes; the last one is the goal.
Spot PutLap(Spot in, const Vec3f& place, const Places& flags, const Terms& terms = {});

enum class Errand {
    Reach,
    Perch,     ///< the goal is a jump point
    Press,     ///< the action button
    CarryOwn,  ///< something that is put into the answer
    CarryNamed,
    UseNamed,
    Deliver,  ///< what is put into the goal lies elsewhere, and must be dropped in it
    Defeat,   ///< the enemies of the spawn points that are put into the answer
    Lure,     ///< the first of them into the goal
    LureNamed,
};
struct ErrandSpots {
    Spot Mission;
    Spot Goal;
};
/// One thing to do at a flag. Some name an object or an enemy.
ErrandSpots PutErrand(Spot in, const Vec3f& place, Errand what, const Vec3f& goal, const Terms& terms = {}, const std::string& object = "");
/// Missions that are put into the answer, with Terms::IsPart, start one after the other; it is won with the last.
Spot PutErrands(Spot in, const Vec3f& place, const Terms& terms = {});

/// Unseen: notes that the hero has been here, for conditions and cut-scenes ("RTCSTART WISP").
Spot PutCheck(Spot in, const Vec3f& place, const Vec3f& size, int number, const std::string& defines = "");
