#pragma once

#include "Craft/Joinery.h"
#include "Levels/Barn/BarnPlan.h"

// The barn by theme.

namespace barn {

inline constexpr Stuff Flagstones{ "BARN_FLAGS", 1.4f, FloorKind::Dust }, Limewash{ "BARN_LIMEWASH", 1.3f }, Brick{ "BARN_BRICKS", 0.6f };
inline constexpr Stuff Boards{ "BARN_BOARDS", 0.8f, FloorKind::Wood }, Oak{ "BARN_OAK", 0.7f, FloorKind::Wood };
/// Grey from the flails; and pale, for edges that he must see from above.
inline constexpr Stuff ThreshedBoards{ "BARN_THRESHED", 0.8f, FloorKind::Wood }, Ash{ "BARN_ASH", 0.7f, FloorKind::Wood };
inline constexpr Stuff Straw{ "BARN_STRAW", 0.45f, FloorKind::Grass, 0.65f }, Baled{ "BARN_BALED", 0.7f, FloorKind::Grass, 0.65f };
inline constexpr Stuff Barley{ "BARN_BARLEY", 0.3f, FloorKind::Dust, 0.65f };
inline constexpr Stuff Sacking{ "BARN_SACKING", 0.2f, FloorKind::Earth }, Iron{ "BARN_IRON", 0.5f, FloorKind::Metal };
void                   AddMaterials(Level& level);

/// Where its rays go.
inline constexpr Vec3f SunWay{ 0.36f, -0.66f, 0.66f };

/// Floor, walls, roof, lofts and kiln.
void RaiseBuilding(Joinery& joinery);
/// So that the view has room behind who stands there.
void KeepOffWalls(Level& level);
/// Bales, barley, barrels, tools and the pen.
void FillStores(Joinery& joinery);
/// Cobwebs, malt in its bed, straw under the flails, and walls that were mended.
void DressBarn(Level& level, Joinery& joinery);

/// Tied across x.
void LayBale(Joinery& joinery, const Vec3f& place, const Vec3f& size);

inline constexpr float HurdlePost = 0.44f;  ///< the height of a hurdle's posts
/// Like those around the pen. It stands across z, with its middle in the place.
Shape MakeHurdle(float length);

/// It swings in the draught.
void HangSack(Level& level, const Vec3f& hook);
/// One that sweeps over the beam, with a mouse on it, and later a second one in turn with it. Whom they strike they throw down to the
/// far spoon, which throws him up again.
void SwingSacksOverBeam(Level& level);
struct ScalesMotions {
    std::vector<std::string> Steps;  ///< at each start a sack appears in the pan, and it sinks a little
    std::vector<std::string> End;    ///< both are in it
};
/// An iron weight holds the empty pan up.
ScalesMotions HangScales(Level& level);

/// A badger who sleeps on the floor, and can be stirred and woken.
Spot PutDozer(Level& level, const Vec3f& place, float heading);

/// Windows and lanterns, the sunbeams and the dust in them.
void LetLightIn(Level& level, Joinery& joinery);
/// What they give to a surface, as a tint.
Vec3f GetLightAt(const Joinery& joinery, const Vec3f& place, const Vec3f& normal);

/// What is seen through the way out: the yard that it leads to.
void ShowOutside(Level& level);

/// Ways in, out and up; what hurts, what is found and what is played with.
void Furnish(Level& level);
/// The missions, with the vermin and the badgers.
void TellStory(Level& level, const Joinery& joinery);

// clang-format off
enum Text {
    StoppedNose = 2100, Vermin, LooseTup, SacksOfSeed, FullFlask, ToPress, AboutBeam, AboutBoards, AboutBadgers,
    AboutKiln, AboutVat, AboutFrog, AboutMole,
    ClearNose, CleanFloor, PennedRam, FilledScales, LampOil,  // titles
    AboutToad, AboutSpoon, PressComesLater, InHay, PressIsStill, NotInRing, WithoutFlask, Hush,
    OneRowLeft, PenIsOpen, OnlyFeigned, Woken, TooSoon, TooLate, OverBeam, OnPlank, StruckOutside, PastMole, TwoSacksSwing,
    AboutLevers, ShutHimIn, OutAgain, OnlyScared,
};
// clang-format on
enum Line { ChoresDone = 1540, OilWon, RamIsOut };

}  // namespace barn
