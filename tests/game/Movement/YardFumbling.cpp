// Random sticks and buttons in the yard. PILOT_MINUTES=10 plays it for longer, PILOT_SEED=7 with other hands.

#include "Collision/CollisionHit_K.h"
#include "Flow/ScriptManager_G.h"
#include "Levels/Yard/YardPlan.h"
#include "Movement/CreaturesMove_G.h"
#include "Scene/World_K.h"
#include "game/Pilot/Missions.h"
#include "game/Pilot/Wishes.h"
#include "game/Playing.h"

#include <bit>

namespace {

constexpr Vec3f         BodyMiddle{ 0, 0.1f, 0 }, Sky{ 0, 10, 0 };
constexpr CollisionMask Scenery{ SurfaceFlag::Solid, HitKind::Patch | HitKind::MeshShapes };

/// By the ground's own triangles: around the pond they cut a few hundredths off the curve of GroundHeight.
/// Nobody stands on what is too steep: his feet may be behind it when he hangs above a bed.
bool IsAboveGround(World_K& world, const Vec3f& place, float lookFrom)
{
    constexpr float sunkIn = 0.02f, steep = 0.5f;

    CollisionHit_K ground;
    return world.QueryRay({ place + K_UpAxis * lookFrom, Sky.y, -K_UpAxis }, ground, Scenery, {})
        && (ground.Distance > lookFrom - sunkIn || ground.Normal.y < steep);
}

/// Faces stop only what comes from their front: so the way there is blocked, and the way back is free.
/// Of things that are larger than that.
bool LeadsIntoScenery(World_K& world, const Vec3f& from, const Vec3f& to, float radius = 0)
{
    const auto isBlocked = [&](const Vec3f& start, const Vec3f& end) {
        Segment way;
        way.Set(start, end);
        CollisionHit_K hit;
        return world.QueryRay(way, hit, Scenery, {}) && (!hit.Node || hit.Node->BSphere.w > radius);
    };
    return isBlocked(from, to) && !isBlocked(to, from);
}

/// Looks at each frame, and keeps what was wrong in the first one of each mishap.
class Warden {
public:
    explicit Warden(const Pilot& pilot) : Hands(pilot) {}

    void Look()
    {
        const bool isPlaying = Hands.HasHero() && !ScriptMgr().Life.IsDead() && !ScriptMgr().IsGameplayBlocked();
        const auto wrong     = isPlaying ? FindFault() : std::string();
        if (std::exchange(LastFault, wrong) != wrong && !wrong.empty())
            Faults.push_back(testing::PrintToString(
                std::tuple(wrong, Hands.GetTime(), Hands.GetState(), Tell(Hands.GetPosition()), Tell(Hands.GetEye()))));
        LastBody = isPlaying ? std::optional(Hands.GetPosition() + BodyMiddle) : std::nullopt;
    }

    std::vector<std::string> Faults;

private:
    static std::array<float, 3> Tell(const Vec3f& place) { return { place.x, place.y, place.z }; }

    std::string FindFault() const
    {
        constexpr float lanes      = 1.3f;  // lead out of the side walls
        constexpr float longestWay = 0.5f;  // in a frame: beyond it he was put elsewhere
        constexpr float bush       = 3;     // as large as a border of them: it fades where the eye passes

        World_K&    world = *Hands.GetMover().GetNode()->GetWorld();
        const Vec3f feet = Hands.GetPosition(), body = feet + BodyMiddle, eye = Hands.GetEye();
        if (!IsAboveGround(world, feet, BodyMiddle.y))
            return "he is under the ground";
        if (!(std::abs(feet.x) < HalfYard + lanes && feet.z < HalfYard + 0.1f))
            return "he has left the yard";
        if (LastBody && Vec3f::Distance(*LastBody, body) < longestWay && LeadsIntoScenery(world, *LastBody, body))
            return "he has gone into a wall";
        if (!IsAboveGround(world, eye, 0))
            return "the eye is under the ground";
        if (LeadsIntoScenery(world, body, eye, bush)
            && LeadsIntoScenery(world, eye + Sky, eye, bush))  // from one side only it may be behind a sheet
            return "the eye is inside something";
        return {};
    }

    const Pilot&         Hands;
    std::optional<Vec3f> LastBody;
    std::string          LastFault;
};

/// Answers the bits of where he and the eye end.
auto FumbleInTheYard()
{
    std::filesystem::remove_all(std::getenv("XDG_DATA_HOME"));  // random hands may have saved the game

    const int seed = GetWishedSeed(1);
    Pilot     pilot({ .Play = "PlayLevel YARD P_PAKO", .Seed = seed, .AwaitsHero = false });
    WaitForControl(pilot, 40);

    Warden       warden(pilot);
    std::mt19937 dice(static_cast<unsigned>(seed));
    pilot.Fumble(GetWishedSeconds(30), dice, [&] { warden.Look(); });

    EXPECT_THAT(warden.Faults, IsEmpty());
    return std::bit_cast<std::array<uint32_t, 6>>(std::array{ pilot.GetPosition(), pilot.GetEye() });
}

}  // namespace

TEST(YardFumbling, KeepsHeroAndEyeInTheOpenAndEndsAtTheSameBits)
{
    const auto first = FumbleInTheYard();
    if (HasFailure())
        return;
    EXPECT_EQ(FumbleInTheYard(), first);
}

TEST(YardFumbling, TheFirstStepsAheadDoNoHarm)
{
    Pilot pilot({ .Play = "PlayLevel YARD P_PAKO", .AwaitsHero = false });
    WaitForControl(pilot, 40);
    const Vec3f start = pilot.GetPosition();

    pilot.GetPad().SetStick(0, 1);
    pilot.Wait(4);

    EXPECT_EQ(pilot.GetLifeLost(), 0);
    EXPECT_GT(pilot.GetDistanceTo(start), 3);
}
