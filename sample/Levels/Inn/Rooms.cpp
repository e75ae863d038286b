#include "Levels/Inn/InnParts.h"

#include "Cast/Gander/Gander.h"
#include "Collision/SurfaceFlag.h"
#include "Craft/Attach.h"
#include "Craft/Bearings.h"
#include "Craft/Scenery.h"
#include "Craft/Spray.h"
#include "Craft/Synth.h"
#include "Levels/Inn/Furniture.h"
#include "Levels/Inn/InnPlan.h"
#include "Levels/Story.h"
#include "Pieces/Ground.h"
#include "Pieces/Guidance.h"
#include "Pieces/Hazards.h"
#include "Pieces/Larder.h"
#include "Pieces/Mice.h"
#include "Pieces/Rocks.h"
#include "Pieces/Struck.h"
#include "Vocabulary/Sounds.h"

using namespace Inn;

namespace {

// Headings for what stands with its back to a wall.
constexpr float AtHighZ = 0, AtHighX = K_Pi / 2, AtLowZ = K_Pi, AtLowX = -K_Pi / 2;

constexpr Vec3f StarCask{ 3.45f, 0, 0.4f };  ///< in the taproom

constexpr float ChuteApron = 0.45f;  ///< so much of its way there are boards beside it

constexpr float WindowHeight = 1.15f, LanternHeight = 1.25f;

void HangLantern(Level& inn, float x, float z, float range)
{
    PutLantern(inn, { x, LanternHeight, z }, Ceiling - LanternHeight, range);
}

/// Across the corner of two walls, where the view would have no room behind him. What stands there is low enough to leap onto.
void CloseCorner(Level& inn, const Vec3f& corner, const Vec3f& inwards)
{
    constexpr float across = 0.42f, unclimbable = 1.2f;

    PutRailing(inn, { corner + Vec3f{ across * inwards.x, 0, 0 }, corner + Vec3f{ 0, 0, across * inwards.z } }, unclimbable);
}

void FillCorner(Level& inn, const Vec3f& corner, const Vec3f& inwards)
{
    PutSack(inn, corner + inwards * 0.16f);
}

void PutFireplace(Level& inn, const Vec3f& place, float heading, bool isInWall = false)
{
    const Spot fireplace = inn.Build(MakeFireplace(isInWall), place, heading);
    PutHearthFire(fireplace, { 0, 0.1f, -0.27f }, { 0, 0.4f, -0.75f });

    Shape guard;  // up to the mantelpiece: nobody leaps over it into the fire
    guard.Use("METAL").Tint(Iron, 0.9f);
    for (const float height : { 0.22f, 0.78f })
        guard.Beam({ -0.5f, height, -0.48f }, { 0.5f, height, -0.48f }, 0.01f);
    for (float x = -0.45f; x < 0.5f; x += 0.1f)
        guard.Beam({ x, 0, -0.48f }, { x, 0.85f, -0.48f }, 0.006f);
    guard.Mesh.IsSolid = false;
    guard.Mesh.Boxes   = { { { { -0.5f, 0, -0.5f }, { 0.5f, 0.9f, 0 } }, SurfaceFlag::Solid } };
    fireplace.Build(guard);
}

/// A dark arch with a grating.
Shape MakeCulvert()
{
    constexpr float half = 0.36f, height = 0.55f;

    Shape culvert;
    culvert.Use("PAINT").Tint({ 0.02f, 0.04f, 0.06f }, 1).Ball({}, { half, height, 0.01f }, 20).Use("METAL").Tint(Iron, 0.9f);
    for (float x = -0.27f; x < half; x += 0.135f)
        culvert.Beam({ x, 0, -0.02f }, { x, height * std::sqrt(1 - x * x / (half * half)), -0.02f }, 0.008f);
    AddBrickArch(culvert, half, height);
    return culvert;
}

void BuildBeck(Level& inn)
{
    constexpr float middle = (Beck.Min.x + Beck.Max.x) / 2, slope = 0.2f, wall = 0.1f;

    PutShallowWater(inn, Beck.Min, Beck.Max);
    PutRamp(inn, { Beck.Max.x - slope, Beck.Min.y, (Beck.Min.z + Beck.Max.z) / 2 },
            { Beck.Max.x, CellarFloor, (Beck.Min.z + Beck.Max.z) / 2 }, Beck.Max.z - Beck.Min.z, "WET_STONE");
    PutBlock(inn, { Beck.Min.x - wall, Beck.Min.y, Beck.Min.z }, { Beck.Min.x, CellarFloor, Beck.Max.z }, "WET_STONE");
    for (const float z : { Beck.Min.z - wall, Beck.Max.z })
        PutBlock(inn, { Beck.Min.x, Beck.Min.y, z }, { Beck.Max.x, CellarFloor, z + wall }, "WET_STONE");
    inn.Build(MakeCulvert(), { middle, CellarFloor, Cellar.Min.z }, AtLowZ);
    inn.Build(MakeCulvert(), { middle, CellarFloor, Cellar.Max.z }, AtHighZ);

    constexpr Spray mist{ .Looks    = Spray::Look::Puff,
                          .Color    = { 0.6f, 0.75f, 1 },
                          .Count    = 4,
                          .Size     = 0.4f,
                          .Growth   = 2,
                          .Speed    = 0.05f,
                          .Lifetime = 5,
                          .Opacity  = 0.08f,
                          .Radius   = 0.3f };
    OfferEffect(inn, "FX_BECK_MIST", { mist.Steady(inn) });
    for (const auto& [z, inwards] : { Vec2f{ Cellar.Min.z, 1 }, { Cellar.Max.z, -1 } }) {
        const Vec3f corner{ Cellar.Min.x, CellarFloor, z };
        PutRock(inn, corner + Vec3f{ 0.1f, 0, 0.1f * inwards }, 0.27f);
        CloseCorner(inn, corner, { 1, 0, inwards });
    }
    for (const float z : { -3.3f, -2.0f, -0.7f })
        inn.Put("FX_BECK_MIST", { middle, Beck.Max.y + 0.1f, z });
}

/// Oak that holds the ceiling, with braces. It stands within the reach of the walls, where nobody gets.
Shape MakeCellarPost(float height)
{
    constexpr float half = 0.05f, brace = 0.32f;

    Shape post = Shape().Use("STONE", 0.5f).Tint({}, 0.15f).Box({ -0.09f, 0, -0.13f }, { 0.09f, 0.12f, 0 });
    post.Use("PLANKS", 0.7f).Tint(DarkOak, 0.45f).Beam({ 0, 0.12f, -half }, { 0, height, -half }, half);
    for (const float side : { -1.0f, 1.0f })
        post.Beam({ 0, height - brace - 0.1f, -half }, { side * brace, height - 0.08f, -half }, 0.032f);
    return post.Box({ -0.75f, height - 0.12f, -0.11f }, { 0.75f, height, 0 });
}

/// Each clear of the ways, and of what stands before the walls.
void DressCellarWalls(Level& inn)
{
    const Vec3f&           low = Cellar.Min;
    std::map<float, Shape> walls;  // by their headings

    const auto hang = [&](const Shape& shape, const Vec3f& place, float heading) {
        Attach(walls[heading], shape, place, TurnedTo(heading));
    };

    for (const float z : { -2.95f, -1.05f })
        hang(MakeCellarPost(Cellar.Max.y - low.y), { low.x, low.y, z }, AtLowX);
    hang(MakeCellarPost(Cellar.Max.y - low.y), { -4.05f, low.y, low.z }, AtLowZ);
    hang(MakeCellarPost(Cellar.Max.y - low.y), { Cellar.Max.x, low.y, -1.95f }, AtHighX);
    hang(MakeNiche(true), { low.x, low.y + 0.6f, -2 }, AtLowX);
    hang(MakeNiche(false), { -4.7f, low.y + 0.62f, low.z }, AtLowZ);
    hang(MakeTools(), { -3.2f, low.y + 1.15f, low.z }, AtLowZ);
    hang(MakeBrickPatch(0.9f, 0.5f, 1), { -5.3f, low.y + 1.05f, low.z }, AtLowZ);
    hang(MakeBrickPatch(0.8f, 0.6f, 2), { low.x, low.y + 0.95f, -0.55f }, AtLowX);
    hang(MakeBrickPatch(0.7f, 0.45f, 3), { low.x, low.y + 1.1f, -3.4f }, AtLowX);
    hang(MakeBrickPatch(0.9f, 0.5f, 4), { -5, low.y + 1, Cellar.Max.z }, AtHighZ);
    hang(MakeBrickPatch(0.8f, 0.6f, 5), { Cellar.Max.x, low.y + 1.05f, -2.9f }, AtHighX);
    hang(MakeNiche(true), { Cellar.Max.x, 0.55f, -0.75f }, AtHighX);  // over the landing
    for (const auto& [heading, wall] : walls)
        BuildInPlace(inn, Unsolid(wall));
}

/// As tall as a door, it leans on the wall: the mice live in it. Beside it lie two that one can look over.
void PutCheeses(Level& inn)
{
    constexpr float radius = 0.37f, deep = GreatCheeseDepth, whole = 2 * K_Pi, sixth = K_Pi / 3;
    constexpr Vec3f stack = GreatCheese + Vec3f{ -0.78f, 0, -0.28f }, reach{ 0.6f, 0.4f, 0.3f };

    const Quat onItsRind = Quat::SetAxisAngle(K_Pi / 2, K_SideAxis) * Quat::SetAxisAngle(2.4f, K_UpAxis);
    Shape      great     = Placed(MakeCheese(whole - sixth, radius, deep), { 0, radius, -deep }, 1, onItsRind);
    for (const float half : { 0.33f, 0.24f, 0.14f })
        great.Mesh.Boxes.push_back(
            { { { -half, 0, -deep }, { half, radius + std::sqrt(radius * radius - half * half), 0 } }, SurfaceFlag::Solid });
    BuildWithShadow(inn, great, GreatCheese);
    PutStruck(inn, "GREAT_CHEESE", GreatCheese - K_ForwardAxis * deep, reach,
              { Synth().Tone(0.16f, 130, 80, 0.7f).At(0.15f).Tone(0.07f, 2300, 3300, 0.2f).At(0.25f).Tone(0.09f, 3300, 2400, 0.2f),
                { .Looks = Spray::Look::Chip, .Color = { 1, 0.8f, 0.25f }, .Count = 16, .Size = 0.02f, .Speed = 0.8f, .Gravity = 3 } });

    constexpr struct {
        float Radius, Height, Left;
    } wheels[] = { { 0.25f, 0.13f, whole }, { 0.21f, 0.12f, whole - sixth } };
    for (float top = 0; const auto& [wide, high, left] : wheels) {
        Shape wheel          = MakeCheese(left, wide, high);
        wheel.Mesh.Cylinders = { { {}, K_UpAxis * high, wide, SurfaceFlag::Solid } };
        BuildRoundWithShadow(inn, wheel, stack + K_UpAxis * std::exchange(top, top + high), QuarterTurn);
    }
}

/// Boards beside its foot: also who comes from the water, and cuts the corner, gets onto it without a jump.
void WidenChute(Spot in)
{
    constexpr float wide = 0.55f;

    const Vec3f foot{ -ChuteWidth / 2, 0, 0 }, top = foot + (ChuteHead - ChuteFoot) * ChuteApron, below{ top.x, 0, top.z };
    const Vec3f out = below - Vec3f{ wide, 0, 0 };
    in.Build(Shape().Use("PLANKS", 0.5f).Quad(foot, out, top, top).Quad(out, below, top, top), ChuteFoot);
}

/// From the casks on along the wall, past the ramp and onto its landing: the way up for who likes to leap.
void PutLeapsToLanding(Level& inn)
{
    constexpr float wide = 0.19f, deep = 0.2f, batten = 0.014f;  // from the middle, clear of the rail: who runs along that isn't stopped

    for (const Vec3f& top : CellarChests) {
        const float height = top.y - CellarFloor;
        Shape       chest = Shape().Use("PLANKS", 0.35f).Tint({ 0.75f, 0.6f, 0.4f }, 0.4f).Box({ -wide, 0, -deep }, { wide, height, deep });
        chest.Use("TIMBER", 0.4f).Tint(DarkOak, 0.5f);
        for (const float side : { -deep, deep })
            chest.Beam({ -wide, height - batten, side }, { wide, height - batten, side }, batten);
        chest.Beam({ -wide, height - batten, -deep }, { -wide, height - batten, deep }, batten);
        BuildWithShadow(inn, chest, { top.x, CellarFloor, top.z });
    }
    // Whoever has run past the ramp's foot is led up by its rail. A bin fills the gap behind that.
    constexpr Vec3f byCasks{ -2.95f, CellarFloor, -3.05f }, onRamp{ ChuteFoot.x + ChuteWidth / 2 - 0.02f, CellarFloor + 0.06f, -2.33f };
    PutHandrail(inn, { byCasks, onRamp });
    PutBlock(inn, { onRamp.x, CellarFloor, byCasks.z }, { Cellar.Max.x, CellarFloor + 0.3f, ChuteFoot.z }, "PLANKS");
}

void FurnishCellar(Level& inn)
{
    BuildBeck(inn);
    DressCellarWalls(inn);
    PutRamp(inn, ChuteFoot, ChuteHead, ChuteWidth);
    WidenChute(inn);
    for (const float side : { -1.0f, 1.0f }) {
        const Vec3f        edge{ side * (ChuteWidth / 2 - 0.02f), 0, 0 };
        std::vector<Vec3f> rail{ Vec3f::Lerp(ChuteFoot, ChuteHead, side < 0 ? ChuteApron : 0.1f) + edge,
                                 Vec3f::Lerp(ChuteFoot, ChuteHead, 0.55f) + edge, ChuteHead + edge };
        if (side < 0)
            rail.push_back({ ChuteHead.x + edge.x, 0, Cellar.Max.z });  // the landing has an edge there
        PutHandrail(inn, rail);
    }
    // He may still jump onto it from the side.
    const Vec3f beside{ ChuteFoot.x - ChuteWidth / 2, CellarFloor, 0 };
    KeepOffWall(inn, beside + K_ForwardAxis * -1.7f, beside + K_ForwardAxis * ChuteHead.z, 0.2f);
    PutBlock(inn, { -3.3f, CellarFloor, ChuteHead.z }, { Cellar.Max.x, 0, Cellar.Max.z });
    // On the landing, too: whoever only runs on slides past it and through the door, and the chests lead onto it.
    PutBlock(inn, { CellarDoor.Max.x, 0, ChuteHead.z }, { Cellar.Max.x, CellarChests[0].y, Cellar.Max.z }, "PLANKS");
    PutCheeses(inn);
    PutCaskStairs(inn, CellarCasks);
    PutLeapsToLanding(inn);
    // A bin fills the gap between the ramp and the wall: he would fall in there, and hardly get out.
    PutBlock(inn, { ChuteFoot.x + ChuteWidth / 2, CellarFloor, ChuteFoot.z }, { Cellar.Max.x, CellarFloor + 0.3f, ChuteHead.z }, "PLANKS");
    // There the view from higher up shows the floor and the way out, and not only planks.
    constexpr Vec3f pastRamp{ ChuteFoot.x - 0.9f, CellarFloor, Cellar.Min.z },
        behindIt{ ChuteFoot.x + ChuteWidth / 2, CellarFloor, ChuteFoot.z };
    const auto box = [](const Vec3f& from, const Vec3f& to) { return writer::CollisionVolume::Box{ (from + to) / 2, (to - from) / 2 }; };
    inn.PutVolume({ .Boxes = { box(pastRamp, { Cellar.Max.x, Cellar.Max.y, ChuteFoot.z }),
                               box(behindIt, { Cellar.Max.x, Cellar.Max.y, ChuteHead.z }) },
                    .Id    = "PlatformCameraAgent_G" },
                  {});
    PutSack(inn, { -4.98f, CellarFloor, -0.37f });
    inn.Build(MakeHams(), { -4.2f, Cellar.Max.y, -1 });
    PutLantern(inn, { -3.7f, 0.45f, -2.1f }, Cellar.Max.y - 0.45f, 2.8f);
}

/// A hole in the panels above their foot. The kitchen's light is behind it as soon as there is something to see.
void PutKnotHole(Level& inn)
{
    constexpr Vec3f middle{ 0, 0.32f, 0 }, darkness{ 0.04f, 0.03f, 0.02f }, place{ KnotHole.x, 0, Passage.Max.z };

    const Shape light = Shape().Use("CANDLELIGHT").Ball(middle, { 0.05f, 0.065f, 0.02f }, 12);
    inn.Build(Oak().Ball(middle, { 0.085f, 0.105f, 0.012f }, 14).Tint(darkness, 1).Ball(middle, { 0.05f, 0.065f, 0.018f }, 12), place);
    ShowWhile(ShowWhile(inn.Build(Unsolid(light), place), Story::Soup.IsOpen()), Story::Soup.IsWon());
}

/// As warm as the taproom: a row of landlords, preserves, onions, and candles in their niches.
void DressPassageWalls(Level& inn)
{
    constexpr float wall = Passage.Max.z, candle = 0.72f;

    const auto hang = [&](const Shape& shape, const Vec3f& place, float heading) {
        inn.Build(InLamplight(Unsolid(shape)), place, heading);
    };
    hang(MakePanRail(), { -5.15f, 1.4f, wall }, AtHighZ);
    hang(MakeCoats(), { -4.15f, 1.25f, 0 }, AtLowZ);
    for (int sitter = 0; const Vec2f& at : { Vec2f{ -5.62f, 1.12f }, { -5.24f, 1.2f }, { -4.86f, 1.12f } })
        hang(MakePortrait("PORTRAIT" + std::to_string(++sitter)), { at.x, at.y, 0 }, AtLowZ);
    hang(MakeJarShelf(1.05f, 3), { -3.7f, 1.32f, wall }, AtHighZ);
    hang(MakeStrings(), { -2.1f, Passage.Max.y, wall - 0.1f }, AtHighZ);
    for (const auto& [x, z, heading] : { Vec3f{ -3.7f, wall, AtHighZ }, { -1.75f, 0, AtLowZ } }) {
        hang(MakeNiche(true), { x, candle, z }, heading);
        PutLight(inn, { x, candle + 0.2f, FrontDoor.z },
                 { .Color = { 0.62f, 0.36f, 0.14f }, .FadeStart = 0.5f, .Range = 2.3f, .IsRoomLamp = true, .OutshinesAll = true });
    }
    for (const float x : { -5.0f, -2.2f })
        HangLantern(inn, x, FrontDoor.z, 0.8f);
}

void FurnishPassage(Level& inn)
{
    constexpr float wall = Passage.Max.z;

    constexpr Vec3f hatch = FrontHatch.Max - FrontHatch.Min;
    inn.Build(InLamplight(MakeDoor(1.1f, 1.5f, { hatch.z, hatch.y })), { Passage.Min.x, 0, FrontDoor.z }, AtLowX);
    inn.Build(InLamplight(MakeRug(3.8f, 0.6f)), { -3.3f, 0, FrontDoor.z });
    PutKnotHole(inn);
    inn.Build(InLamplight(MakeWindow("CANDLELIGHT")), { Hatch.x, 1, wall });
    inn.Build(InLamplight(MakeDoor(0.8f, 1.4f)), { KitchenDoor.x, 0, wall });
    BuildWithShadow(inn, MakeTable(0.9f, 0.28f, 0.24f), { -5.2f, 0, 0.35f });
    for (const auto& [x, z] : { Vec2f{ -1, -1 }, { -1, 1 }, { 1, -1 }, { 1, 1 } })
        FillCorner(inn, { x < 0 ? Passage.Max.x : Passage.Min.x, 0, z < 0 ? Passage.Max.z : Passage.Min.z }, { x, 0, z });
    DressPassageWalls(inn);
    // It runs ahead of who comes up from the cellar, towards the bell.
    PutMouse(inn, { ChuteHead.x, 0, 0.5f }, { 0.9f, 1, 0.6f },
             { { -2.05f, 0, wall }, { -2.2f, 0, 1.7f }, { -3.3f, 0, 1.3f }, { -3.7f, 0, 1.7f }, { -3.75f, 0, wall } });
}

/// All that is waiting to be cooked, on a long table.
void PutLarderTable(Level& inn, const Vec3f& place)
{
    constexpr float length = 1.7f, width = 0.5f, apart = 0.11f, larger = 1.6f;  // no end of the row juts into the picture of a dish

    Shape foods = Painted({});
    for (int food = 0; food < FoodCount; ++food) {
        const float number = static_cast<float>(food), along = apart * (number - (FoodCount - 1) / 2.0f), side = food % 2 ? -0.11f : 0.11f;
        const Quat  turn = Quat::SetAxisAngle(2.4f * number, K_UpAxis);
        Attach(foods, Placed(MakeFood(food), { along, TableHeight, side }, larger, turn), {});
    }
    BuildWithShadow(inn, MakeTable(length, width, TableHeight), place, AtHighX).Build(foods, {});
}

// The cook stays between the tables. On all sides of her the eye has room behind them: what is high there hangs at the walls,
// and neither that nor the walls stop it.

constexpr float KitchenMiddle = (PotatoTable.z + PlateTable.z) / 2;

void SurroundCook(Level& inn)
{
    constexpr float beside = 0.35f, toFront = 0.3f;  // from the middle of a table
    constexpr Vec3f low{ CakeTable.x - beside, 0, PlateTable.z + toFront }, high{ PotatoTable.x + beside, 0, PotatoTable.z - toFront };

    PutBounds(inn, { low, { low.x, 0, high.z }, high, { high.x, 0, low.z } });
    for (const float x : { low.x - 0.25f, high.x + 0.25f })
        PutLarderTable(inn, { x, 0, KitchenMiddle });
    for (const float x : { PlateTable.x - 0.8f, CubsTable.x + 0.8f })
        BuildRoundWithShadow(inn, MakeCask(0.6f), { x, 0, PlateTable.z });
    PutSack(inn, { (PlateTable.x + CubsTable.x) / 2, 0, PlateTable.z });
}

void FurnishKitchenWalls(Level& inn)
{
    constexpr float hearthDepth = 0.43f, shelfHeight = 2;  // the second clear of the strip that tells her what to press
    constexpr Vec3f sacks[] = { { -7.5f, 0, 7.7f },  { -7.15f, 0, 7.75f }, { -2.5f, 0, 7.7f },
                                { -8.3f, 0, 2.75f }, { -7.9f, 0, 2.7f },   { -1.75f, 0, 3.7f } };

    const auto hang = [&](const Shape& shape, const Vec3f& place, float heading) { inn.Build(Unsolid(shape), place, heading); };
    for (const float x : { PotatoTable.x, CakeTable.x })
        hang(MakePanRail(), { x, 1.45f, Kitchen.Max.z }, AtHighZ);
    for (const float aside : { -2.7f, 0.0f, 2.7f })
        hang(MakeWindow("NIGHT_PANE"), { SoupTable.x + aside, WindowHeight, Kitchen.Max.z }, AtHighZ);
    for (const float x : { PlateTable.x, CubsTable.x })
        hang(MakePanRail(), { x, 1.45f, Kitchen.Min.z }, AtLowZ);
    hang(MakeDoor(0.8f, 1.4f), { Kitchen.Max.x - 0.7f, 0, Kitchen.Min.z }, AtLowZ);
    hang(MakePanRail(), { Kitchen.Min.x, 1.75f, KitchenMiddle }, AtLowX);
    for (const float aside : { -1.9f, 1.9f })
        hang(MakeHams(), { Kitchen.Min.x + 0.6f, Kitchen.Max.y, KitchenMiddle + aside }, AtLowX);
    for (int shelf = 0; const float aside : { -2.05f, 0.0f, 2.05f })
        hang(MakeJarShelf(1.85f, shelf++), { SoupTable.x + aside, shelfHeight, Kitchen.Max.z }, AtHighZ);
    for (const float aside : { -1.03f, 1.03f })
        hang(aside < 0 ? MakeHams() : MakeStrings(), { SoupTable.x + aside, Kitchen.Max.y, Kitchen.Max.z - 0.3f }, AtHighZ);
    for (const float aside : { -1.2f, 1.2f })
        hang(MakeJarShelf(1.7f, 7), { SoupTable.x + aside, shelfHeight, Kitchen.Min.z }, AtLowZ);
    hang(MakeStrings(), { SoupTable.x, Kitchen.Max.y, Kitchen.Min.z + 0.3f }, AtLowZ);
    hang(MakePumpkins(), { SoupTable.x, 0, Kitchen.Max.z }, AtHighZ);

    PutFireplace(inn, { Kitchen.Min.x - hearthDepth, 0, KitchenMiddle }, AtLowX, true);
    for (const float aside : { -1.3f, 1.3f })
        inn.Build(MakeLogs(0.8f), { Kitchen.Min.x, 0, KitchenMiddle + aside }, AtLowX);
    BuildWithShadow(inn, MakeDresser(), { Kitchen.Max.x, 0, KitchenMiddle }, AtHighX);
    for (const float x : { Kitchen.Min.x + 0.5f, Kitchen.Max.x - 0.5f })
        BuildWithShadow(inn, MakeTappedCask(), { x, 0, Kitchen.Max.z }, AtHighZ);
    for (const Vec3f& sack : sacks)
        PutSack(inn, sack, sack.x);
}

void FurnishKitchen(Level& inn)
{
    constexpr float lantern = 2.4f;
    constexpr Spray steam{ .Looks    = Spray::Look::Puff,
                           .Count    = 5,
                           .Size     = 0.1f,
                           .Growth   = 3,
                           .Speed    = 0.3f,
                           .Spread   = 0.2f,
                           .Lifetime = 2,
                           .Opacity  = 0.2f,
                           .Radius   = 0.08f };

    SurroundCook(inn);
    OfferEffect(inn, "FX_SOUP_STEAM", { steam.Steady(inn) });
    inn.Put("FX_SOUP_STEAM", SoupTable + Vec3f{ 0, 0.75f, 0.07f });
    inn.Build(MakeRagRug(0.62f), { Range.x, 0, Range.z - 0.25f });  // clear of the marks
    FurnishKitchenWalls(inn);
    for (const float x : { Range.x - 0.3f, Kitchen.Max.x - 1.2f })  // the hearth lights the other end
        PutLantern(inn, { x, lantern, KitchenMiddle }, Kitchen.Max.y - lantern, 3.8f);
}

/// Whoever leaps into the nest stands in its hollow, below the rim.
Shape MakeHollowOfNest(Level& inn)
{
    constexpr float rim = 0.11f, hollow = 0.055f, outer = NestRadius - 0.02f, inner = NestRadius - 0.09f;
    constexpr Vec2f profile[] = { { outer, 0 }, { outer, rim }, { inner, hollow }, { 0, hollow } };  // how far out, and how high

    Shape straw;
    straw.Use(OfferUnseen(inn));
    for (size_t ring = 1; ring < std::size(profile); ++ring)
        straw.Sheet(16, 1, { 1, 1 }, [&](float u, float v) {
            const Vec2f at = profile[ring - 1] + (profile[ring] - profile[ring - 1]) * v;
            return Vec3f{ at.x * std::cos(2 * K_Pi * u), at.y, -at.x * std::sin(2 * K_Pi * u) };
        });
    return straw;
}

/// Nobody gets into its nest while it sleeps there, and the eye never over it: so near it would be gone. Later the nest is everybody's. The
/// nooks beside it, where the view would have no room behind him, are full of sacks.
void PutGanderToBed(Level& inn)
{
    constexpr float unclimbable = 1.2f;
    constexpr int   corners     = 6;

    inn.Build(MakeNest(), GanderBed);
    PutSack(inn, { Taproom.Min.x + 0.2f, 0, 2.85f }, 2);
    PutRailing(inn, { GanderBed + Vec3f{ -0.05f, 0, NestRadius }, { Taproom.Min.x + 0.42f, 0, 3.07f } }, Ceiling);
    PutSack(inn, { Taproom.Min.x + 0.17f, 0, 1.82f }, 1);
    PutRailing(inn, { { Taproom.Min.x, 0, 1.64f }, GanderBed - Vec3f{ 0.05f, 0, NestRadius } }, Ceiling);
    inn.Build(MakeHollowOfNest(inn), GanderBed);
    inn.AddFigure("SLEEPING_GANDER", MakeGander(GanderMood::Asleep),
                  { .Spheres = { { "BODY", { 0, 0.16f, -0.02f, 0.18f } }, { "NECK", { 0, 0.36f, 0.1f, 0.1f } } },
                    .Defines = "HEARS 0.4;STAYS_IN_SIGHT",
                    .Sounds  = { { Sound::Cry, MakeGanderHiss() } },
                    .Room    = { { -0.2f, 0, -0.34f }, { 0.2f, 0.45f, 0.24f } } });

    std::vector<Vec3f> line{ { Taproom.Min.x - GanderBed.x, 0, -NestRadius } };
    for (int corner = 0; corner <= corners; ++corner) {
        const float turn = K_Pi * (static_cast<float>(corner) / corners - 0.5f);
        line.push_back(Vec3f{ std::cos(turn), 0, std::sin(turn) } * NestRadius);
    }
    line.push_back({ Taproom.Min.x - GanderBed.x, 0, NestRadius });
    Shape fence;
    fence.Use(OfferUnseen(inn));
    for (size_t i = 1; i < line.size(); ++i) {
        const Vec3f up = K_UpAxis * unclimbable;
        fence.Quad(line[i - 1], line[i], line[i] + up, line[i - 1] + up).Quad(line[i - 1] + up, line[i] + up, line[i], line[i - 1]);
    }
    fence.Mesh.Cylinders = { { {}, K_UpAxis * unclimbable, NestRadius, SurfaceFlag::StopsCamera } };

    for (const Spot& kept : { inn.Put("SLEEPING_GANDER", GanderBed, 2.2f), inn.Build(fence, GanderBed) })
        for (const std::string& awake :
             std::vector<std::string>{ Story::Gander.IsRunning(), Story::Gander.IsOver(), "R_RUNNING ROUSED", "R_RUNNING GANDER1" })
            HideWhile(kept, awake);
    ShowWhile(inn.Put("SLEEPING_GANDER", WarmPlace, WarmHeading).Named("WARM_GANDER"), Story::Beacon.IsOver());
}

/// Ale, crockery and an empty cask: each sounds like itself.
void PutStruckTableware(Level& inn)
{
    const Answer clinks{
        Synth().Tone(0.35f, 1900, 1850, 0.35f, 1).At(0.02f).Hiss(0.2f, 2500, 900, 0.2f),
        { .Looks = Spray::Look::Chip, .Color = { 1, 0.95f, 0.8f }, .Count = 22, .Size = 0.016f, .Speed = 0.8f, .Gravity = 3 },
        0.35f
    };
    const Answer rattles{
        Synth().Tone(0.2f, 2400, 2300, 0.25f, 1).At(0.07f).Tone(0.2f, 2900, 2850, 0.2f, 1).At(0.15f).Tone(0.25f, 2100, 2050, 0.2f, 1),
        { .Looks = Spray::Look::Puff, .Color = { 0.8f, 0.75f, 0.65f }, .Count = 8, .Size = 0.06f, .Speed = 0.3f, .Opacity = 0.4f }
    };
    const Answer booms{
        Synth().Tone(0.5f, 95, 62, 0.8f).At(0.01f).Hiss(0.06f, 900, 300, 0.4f),
        { .Looks = Spray::Look::Puff, .Color = { 0.7f, 0.6f, 0.45f }, .Count = 8, .Size = 0.06f, .Speed = 0.3f, .Opacity = 0.4f }
    };

    for (const float x : { -1.1f, -0.3f, 1.1f })  // clear of the cake
        PutStruck(inn, "TANKARD", MakeTankard(), LongTable + Vec3f{ x, TableHeight, 0.05f }, x * 4, clinks);
    PutStruck(inn, "DRESSER", { Taproom.Min.x + 0.2f, 0, 3.55f }, { 0.4f, 0.6f, 1 }, rattles);
    PutStruck(inn, "HOLLOW_CASK", StarCask, { 0.36f, 0.4f, 0.36f }, booms);
}

void FurnishTaproom(Level& inn)
{
    PutFireplace(inn, Hearth, AtHighZ);
    inn.Build(MakeLogs(0.6f), { 3.72f, 0, Taproom.Max.z });
    FillCorner(inn, { Taproom.Max.x, 0, Taproom.Max.z }, { -1, 0, -1 });
    // Nobody gets in beside the hearth, where the view would have no room behind him.
    PutSack(inn, { 5.78f, 0, 3.93f }, 1);
    PutRailing(inn, { { Hearth.x + 0.75f, 0, 3.9f }, { Taproom.Max.x, 0, 3.68f } }, Ceiling);
    FillCorner(inn, { Taproom.Min.x, 0, Taproom.Max.z }, { 1, 0, -1 });
    inn.Build(MakeRug(1.5f, 1), { Hearth.x, 0, 3 });
    inn.Build(MakeRug(5.4f, 0.8f), { 2.7f, 0, Flight[0][0].z });

    BuildWithShadow(inn, MakeTable(2.6f, 0.6f, TableHeight), LongTable);
    for (const float x : { -0.65f, 0.65f })  // two, since what is longer doesn't fade before who stands behind it
        BuildWithShadow(inn, MakeTable(1.3f, 0.3f, 0.26f), LongTable + Vec3f{ x, 0, 0.68f });
    for (const float x : { -0.9f, 0.7f })
        BuildWithShadow(inn, MakeStool(), LongTable + Vec3f{ x, 0, -0.55f });
    PutStruckTableware(inn);

    BuildWithShadow(inn, MakeDresser(), { Taproom.Min.x, 0, 3.55f }, AtLowX);
    BuildWithShadow(inn, MakeTappedCask(), { Taproom.Max.x, 0, 2.35f }, AtHighX);
    for (const float x : { 0.3f, 2.6f, 4.9f })
        inn.Build(MakeWindow("NIGHT_PANE"), { x, WindowHeight, 0 }, AtLowZ);
    BuildWithShadow(inn, MakeTable(1.2f, 0.28f, 0.24f), { 2.6f, 0, 0.35f });
    BuildRoundWithShadow(inn, MakeCask(0.46f), StarCask);
    inn.Build(MakePanRail(), { 1.75f, 1.6f, Taproom.Max.z });
    inn.Build(Unsolid(MakeCoats()), { 1.45f, 1.3f, 0 }, AtLowZ);
    inn.Build(Unsolid(MakeTools()), { 3.75f, 1.35f, 0 }, AtLowZ);
    inn.Build(MakeHams(), { 3.9f, Ceiling, 3.2f });
    HangLantern(inn, 1.6f, 1.9f, 3.2f);
    HangLantern(inn, 5.2f, 0.6f, 2.2f);

    PutGanderToBed(inn);
}

}  // namespace

void FurnishRooms(Level& inn)
{
    FurnishCellar(inn);
    FurnishPassage(inn);
    FurnishKitchen(inn);
    FurnishTaproom(inn);
}
