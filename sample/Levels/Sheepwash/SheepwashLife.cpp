// Who lives on the moor. What bites keeps clear of the paths.

#include "Levels/Sheepwash/Sheepwash.h"

#include "Collision/SurfaceFlag.h"
#include "Craft/Spray.h"
#include "Craft/Synth.h"
#include "Levels/Sheepwash/SheepwashPlan.h"
#include "Pieces/Enemies.h"
#include "Pieces/Flocks.h"
#include "Pieces/Ground.h"
#include "Pieces/Leaps.h"
#include "Pieces/Pickups.h"
#include "Pieces/Waypoints.h"

namespace sheepwash {
namespace {

/// On the stones beyond the beck: the frog that runs there keeps up with a raft, out of reach.
std::vector<Vec3f> GetFarStones()
{
    constexpr float from = 4, to = 14, stride = 2, top = 0.17f;
    constexpr float there = -BeckLine::HalfWidth - 0.08f, back = there - 0.07f;

    const BeckLine     line = Beck.GetLine();
    std::vector<Vec3f> way;
    for (float along = from; along <= to; along += stride)
        way.push_back(line.At(along, there) + K_UpAxis * top);
    for (float along = to; along >= from; along -= stride)
        way.push_back(line.At(along, back) + K_UpAxis * top);
    return way;
}

/// Up to its belly in the water, and as solid as it is seen to reach. Whoever runs into it is shoved off.
void PutSheepInBeck(Level& level, const Vec3f& place, float heading)
{
    constexpr float wades = 0.135f, foam = 0.16f, middle = 0.07f;
    constexpr Vec4f fleece{ 0, 0.03f, middle, 0.18f }, rump{ 0, 0.03f, -middle, 0.18f }, head{ 0, 0.16f, 0.28f, 0.07f };
    constexpr Spray splash{ .Looks   = Spray::Look::Puff,
                            .Color   = { 0.85f, 0.93f, 0.97f },
                            .Count   = 26,
                            .Size    = 0.05f,
                            .Speed   = 0.9f,
                            .Spread  = 0.7f,
                            .Gravity = 3 };

    OfferEffect(level, "FX_SHEEP_SPLASH", { splash.Burst(level) });
    PutSheep(level, place - K_UpAxis * wades, heading).Define("STIRRED_FX FX_SHEEP_SPLASH");
    Shape body;
    body.Use(OfferUnseen(level)).Ball({}, { fleece.w, fleece.w, fleece.w }, 6);
    for (const Vec4f& part : { fleece, rump, head })
        body.Mesh.Spheres.push_back({ part, SurfaceFlag::Solid });
    level.Build(body, place, heading);
    PutRipples(level, place, foam);
}

/// With their faces towards who comes through; two are dry already.
void PutFlockInBeck(Level& level)
{
    const BeckLine line = Beck.GetLine();
    for (const auto& [along, left] : BeckFlock)
        PutSheepInBeck(level, line.At(along, left), line.HeadingAt(along) - std::copysign(0.65f * K_Pi, left));
    for (const auto& [along, side] : { Vec2f{ 16.2f, -1 }, { 18.6f, 1 } })
        PutSheep(level, line.OnBank(along, side), line.HeadingAt(along) + side * 0.8f * K_Pi);
}

/// Washed already: they wait on either side of where the slide ends, and leap for joy whenever somebody comes down it.
void PutWelcome(Level& level)
{
    constexpr int   leaps  = 12;
    constexpr float height = 0.28f, time = 0.5f, apart = 0.13f;
    constexpr float beforeArch = 2.2f;

    writer::AddSound(level.File, "SHEEP_HURRAY", Synth().Tone(0.45f, 420, 520, 0.4f, 0.9f).Once());
    std::vector<std::string> joy;
    for (const Vec2f& place : { Vec2f{ 0.5f, 2.2f }, { -0.8f, 2 }, { 0.95f, 2.7f }, { -1.5f, 2.5f } }) {
        const Vec3f       at{ place.x, Bottom, SlideTo + place.y };
        std::vector<Leap> hops;
        for (int leap = 0; leap < leaps; ++leap)
            hops.push_back({ at - K_ForwardAxis * (0.001f * static_cast<float>(leap + 1)), height, time, leap == leaps - 1 ? 1 : 0,
                             leap == 0 ? apart * static_cast<float>(joy.size()) : 0, "SHEEP_HURRAY" });
        writer::AnimFrame hurray = Hop(at, hops);
        hurray.NeverAgain        = false;
        joy.push_back(PutSheep(level, at, K_Pi).Named("WELCOMING_SHEEP").Animate(hurray));
    }
    PutEvent(level, OnSlide(SlideTo - beforeArch), { SlideWidth, 0.8f, 0.4f }, 0, joy).Define("ALWAYS_ACTIVE");
}

}  // namespace

void Populate(Level& level)
{
    constexpr float onWall = DryStoneWall::Top - 0.03f;

    const Land& land = GetLand();
    for (const auto& [x, z, heading] : { Vec3f{ 1.5f, -6.6f, 3.8f },
                                         { 1.3f, -5, 1 },
                                         { -1.3f, -6.2f, 2.2f },
                                         { 0.25f, -6.7f, 1.2f },
                                         { 2.9f, 28.3f, 4 },
                                         { 3.9f, 28.7f, 2.5f } })
        PutGrazingSheep(level, land.On(x, z), heading);
    PutFlockInBeck(level);
    PutWelcome(level);
    PutGrouse(level, land.On(1.4f, -2.8f), { 2.2f, 0.6f, 2 },
              { { { 0.2f, 0, 0.3f }, { 0.4f, onWall, 1.3f } }, { { -0.3f, 0, -0.2f }, { -0.3f, onWall, 1.3f } } });
    // Where the way back from the nettles begins: they go before him, from wall to wall.
    PutGrouse(level, land.On(-6.6f, LaneZ), { 2.2f, 0.6f, 1.6f },
              { { { 0.2f, 0, 0.25f }, { 1.6f, onWall, LaneHalf - 0.25f } }, { { 0, 0, -0.3f }, { 2.4f, onWall, 0.3f - LaneHalf } } });
    // They sit on either side of the pane, as if it were an egg.
    PutGrouse(level, Reeds, { 1.5f, 0.6f, 1.5f },
              { { { 0.14f, 0, 0.02f }, { -1.75f, onWall, 0.35f } }, { { -0.14f, 0, 0.02f }, { -1.75f, onWall, -0.3f } } });
    PutAnts(level, land.On(Ants.x, Ants.z), AntLane, 6);
    PutTicks(level, land.On(-2.93f, -0.5f), { 1.5f, 0.3f, 1.9f }, 6);  // all of the corner behind their sign
    PutMussels(level, Mussels, MusselBed, 6);
    PutSundew(level, land.On(Sundew.x, Sundew.z));
    // Short of the lantern: who saves there is left in peace.
    const Spot frog = LimitSight(PutFrog(level, land.On(Frog.x, Frog.z), 0, 0.5f), { 0, 0, 0.2f }, { 2, 0.6f, 2.4f });
    PutLife(frog, {});
    PutPacingFrog(level, GetFarStones());
}

}  // namespace sheepwash
