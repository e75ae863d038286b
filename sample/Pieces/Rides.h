#pragma once

// Missions along a way: it leads from where the hero is put to the goal, on the ground or the water that the level
// builds. Their volumes stand at `place`, clear of the way's beginning.

#include "Pieces/Missions.h"

/// Down a slide, after the wisp. Who has won before finds a clock beside the start.
Spot PutGlide(Spot in, const Vec3f& place, const Places& way, const Terms& terms = {});
/// Down a river behind the wisp, on the nearest raft. If the terms have a time, the wisp takes no longer in easier games.
Spot                         PutRaftRide(Spot in, const Vec3f& place, const Places& way, const Terms& terms = {});
inline constexpr const char* RaftGuide = "RAFT_GUIDE";  ///< the wisp, for scenes
/// The same at his own pace; it starts with its level.
Spot PutDream(Spot in, const Places& way, const Terms& terms = {});
/// Lies across the way, and reaches so far to either side of it: nobody runs round it where it ends at a wall.
struct Hurdle {
    enum class Kind {
        Benches,  ///< to be jumped
        Topples,  ///< benches that stand on their end at the left, and come down before him
        Crates,   ///< to be run round
        Gander,   ///< lands there himself, in that stage, and charges: he has to be jumped, too
        Boards,   ///< along the way, from so far back to so far ahead: who turns too soon runs on beside them
        Arrows,   ///< the same outside a bend: they show who runs towards them where it leads on
        Treacle,  ///< has run out along the way: who doesn't go round it wades. Its halves: the width to the left, the length to the right
    };

    Vec3f Place;
    float Left = 0.65f, Right = 0.65f;
    Kind  Is        = Kind::Benches;
    int   FromStage = 0;  ///< isn't there before that one begins
    float Turn      = 0;  ///< from the way's heading
};
/// Along the way, in chalk that shines a little, while it runs.
void PutArrows(Spot mission, const Places& way);
/// Its arrow points that way. It stands there while a mission runs.
void PutArrowBoard(Spot mission, const Vec3f& place, float heading);
/// Before the middle of benches: whoever takes off between these clears them, at a run and in a dash.
inline constexpr float TakeOffFrom = 0.56f, TakeOffTo = 0.34f;
/// Away from the gander. Each stage begins where the one before ends, at a checkpoint. The hurdles lie there while it runs.
/// One in a level at most.
Spot PutChase(Spot in, const Vec3f& place, const std::vector<Places>& stages, const Terms& terms = {},
              const std::vector<Hurdle>& hurdles = {});
