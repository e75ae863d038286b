#pragma once

#include "Pieces/Stash.h"

#include <utility>

// Where things are in the Malt Barn. The door is in the south wall (z = 0), the lofts run along the north one.
//
//   z 8  west loft, casks below   kiln   east loft with the press, flask below
//        bale stairs              beam
//   z 4  pen          threshing floor                  scales
//   z 0  door, save point     lane behind bales        hoist
//        x 0                                           x 12

namespace barn {

inline constexpr float Length = 12, Width = 8, Eaves = 2.6f, Ridge = 4.4f;
inline constexpr float DoorX = 1.4f, DoorHalf = 0.55f, DoorHeight = 1.5f, PorchDepth = 1.2f;

inline constexpr float LoftHeight = 1.2f;
inline constexpr Vec2f WestLoft{ 5, 6.3f }, EastLoft{ 7, 5.8f };  ///< the corner of each that stands free: x and z
inline constexpr float BeamZ = 6.7f;
/// From it hangs the sack that swings over the beam, between the star there and the sneezewort, and clear of the chimney. Whom the far
/// spoon throws flies over it.
inline constexpr Vec3f BeamHook{ 5.8f, Eaves, 6.3f };
/// The second one's, on the other side of the beam: between the two he has room to wait.
inline constexpr Vec3f SecondBeamHook{ 6.68f, Eaves, 7.1f };

inline constexpr int   StairSteps = 4;
inline constexpr Vec3f BaleSize{ 0.7f, 0.26f, 0.6f };
/// The middle of a step's top, counted from 1.
constexpr Vec3f StairStep(int step)
{
    const auto number = static_cast<float>(step);
    return { 4.75f - BaleSize.x * number, BaleSize.y * number, WestLoft.y - BaleSize.z / 2 };
}

inline constexpr float LaneZ = 0.9f, LaneBalesZ = 1.95f;
/// The top of half a bale, from which everybody gets up on the tall ones beside the lane.
inline constexpr float LaneStepWidth = 0.36f;
inline constexpr Vec3f LaneStep{ 5.95f - LaneStepWidth / 2, BaleSize.y, LaneBalesZ };
/// Where along the lane they are stacked, and how many.
inline constexpr std::pair<float, int> LaneBales[] = { { 3.85f, 1 }, { 4.55f, 2 }, { 6.3f, 2 }, { 7.0f, 3 }, { 8.9f, 1 } };
/// Where they stand, x and z, and how high they are.
inline constexpr Vec3f Barrels[] = { { 0.3f, 2.5f, 0.6f }, { 0.26f, 2.02f, 0.42f }, { 4.98f, 7.72f, 0.7f }, { 11.76f, 2.42f, 0.6f } };
/// Full sacks that stand there for good.
inline constexpr Vec3f Stores[] = { { 11.75f, 0, 2.8f },         { 11.75f, 0, 3.12f },       { 11.75f, 0, 3.43f }, { 9.5f, 0, 7.75f },
                                    { 9.82f, 0, 7.72f },         { 0.2f, 0, 4.98f },         { 0.17f, 0, 2.84f },  { 0.49f, 0, 2.84f },
                                    { 8.7f, LoftHeight, 7.75f }, { 2.7f, LoftHeight, 7.75f } };
inline constexpr Vec3f ThreshingFloor{ 6, 0, 3.95f }, ThreshingHalf{ 2, 0, 1.3f };
inline constexpr Vec3f Pen{ 0.9f, 0, 3.9f };
inline constexpr float PenHalf   = 0.9f;                                 ///< its east side is the gate
inline constexpr Vec3f RamGrazes = Pen + Vec3f{ PenHalf + 1.8f, 0, 0 };  ///< whoever stands between him and the gate has it behind him
inline constexpr Vec3f FlagByPen{ 3.2f, 0, 2.4f };                       ///< where one comes back, out of the ram's sight
inline constexpr Vec3f Kiln{ 6, 0, 7.55f };
inline constexpr Vec3f Treacle{ 3.9f, 0, 7.4f };
inline constexpr Vec3f Scales{ 10.6f, 0, 3.4f }, ScalesPivot = Scales + Vec3f{ 0, 1, -0.85f };  ///< before the pan; on the post
inline constexpr Vec3f OverPan = Scales + Vec3f{ 0, 0.4f, -0.31f };
inline constexpr Vec3f Molehill{ 9.4f, 0, 3 };
inline constexpr Vec3f Press{ 10.2f, LoftHeight, BeamZ };  ///< its ring; it stands east of that
inline constexpr Vec3f OilTap{ 11.3f, 0, 6.6f };
inline constexpr Vec3f Shelf{ 8.6f, 1.3f, 0.25f };  ///< on the south wall; rotten boards lead there from the hoist

inline constexpr Vec3f Doorstep{ DoorX, 0, 0.5f }, WayOut{ DoorX, 0, -0.6f };
/// Catapults onto the west loft: one that whoever comes in sees first, below where it throws him, and one that saves the way
/// round to the stairs, and throws whom the sack has knocked off the beam right before that again. The first is out of the view of whoever
/// lures the ram. A third one throws whoever has been over the beam, and fallen, right back to the plank.
inline constexpr Vec3f Spoon{ 2.9f, 0, 1.55f }, SpoonThrowsTo{ 3.5f, LoftHeight, 6.75f };
inline constexpr Vec3f FarSpoon{ 7.25f, 0, 5.55f }, FarSpoonThrowsTo{ 4.6f, LoftHeight, BeamZ };
inline constexpr Vec3f SpoonBack{ 10.6f, 0, 5.2f }, SpoonBackThrowsTo{ 9, LoftHeight, 6.2f };
/// Sticks out from the east loft, over a heap of hay.
inline constexpr Vec3f PlankEnd{ 8.4f, LoftHeight, EastLoft.y - 0.5f };
inline constexpr Vec3f Hay{ PlankEnd.x, 0, PlankEnd.z - 0.75f };  ///< he sees it from there, and lands in it with a run, too
inline constexpr float PlankHalf = 0.2f, HayRadius = 0.7f, HayHeight = 0.23f;
/// Up with the spoon, across the beam and onto the plank, from which he leaps into the hay. Who steers for the one on the plank doesn't
/// miss it, and who falls off beyond it needn't come up again.
inline constexpr Vec3f Sneezeworts[] = {
    SpoonThrowsTo, { 6, LoftHeight, BeamZ }, PlankEnd + Vec3f{ 0, 0, 0.45f }, Hay + Vec3f{ 0, HayHeight, 0 }
};
/// None on the stairs, where the spoons lead through the loft: the last ones would be a long way off.
inline constexpr Vec3f Plums[] = { { 3.9f, 0, 0.9f }, { 9, 0, 0.9f },     { 6, 0, 3.6f },     { 2.7f, 0, 4.6f },  { 9.4f, 0, 4.7f },
                                   { 0.8f, 0, 5.7f }, { 10.6f, 0, 5.4f }, { 2.2f, 0, 5.3f },  { 11.3f, 0, 2.1f }, { 5.4f, 0, 5.3f },
                                   { 4.6f, 0, 6.5f }, { 0.9f, 0, 7.1f },  { 11, 0, 6.9f },    { 7.9f, 0, 2.6f },  { 1.3f, 0, 2.3f },
                                   { 5.4f, 0, 0.5f }, { 11.4f, 0, 0.6f }, { 0.9f, 0, 3.6f },  { 3.7f, 0, 3.3f },  { 5.3f, 0, 2.2f },
                                   { 7.3f, 0, 1 },    { 10.1f, 0, 1.2f }, { 10.2f, 0, 2.8f }, { 4.1f, 0, 4.9f },  { 7.3f, 0, 4.7f },
                                   { 8.2f, 0, 5.7f }, { 10.8f, 0, 3.9f }, { 2.95f, 0, 3.3f },  // as far from both starts, like the next one
                                   { 3.4f, 0, 3.95f } };
/// Likewise, where one has to jump: on the lower bales, and over the threshing floor.
inline constexpr Vec3f PlumPerches[] = { { 3.85f, BaleSize.y, LaneBalesZ },
                                         { 4.55f, 2 * BaleSize.y, LaneBalesZ },
                                         { 6.3f, 2 * BaleSize.y, LaneBalesZ },
                                         { 8.9f, BaleSize.y, LaneBalesZ },
                                         { 5.2f, 0.6f, 4.4f },
                                         { 7.2f, 0.6f, 3.4f } };
/// For two who hunt: beside where the spoons throw them, and beyond the beam.
inline constexpr Vec3f LoftPlums[] = { { 4.2f, LoftHeight, 7.4f }, { 9.3f, LoftHeight, 6.6f } };
inline constexpr Stash Stashes[]   = { { { 3.6f, 0, 0.3f }, { 0, 0, 0.35f }, 0.2f },
                                       { { 11.6f, 0, 1.5f }, { -0.35f, 0, 0 }, -0.3f },
                                       { { 0.4f, LoftHeight, 6.7f }, { 0.35f, 0, 0 } },
                                       { .Place = { 7.6f, 0, 0.25f }, .Star = { 0, 0, 0.3f }, .IsPot = true } };
inline constexpr Vec3f Sacks[]     = { { 9.3f, 0, 5.2f }, { 8.7f, 0, 2.7f } };  ///< off the threshing floor: who strikes there takes none

}  // namespace barn
