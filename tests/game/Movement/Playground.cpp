// Random hands on a course that has everything. PILOT_MINUTES=5 plays each seed for that long.

#include "Flow/ScriptManager_G.h"
#include "Movement/CreaturesMove_G.h"
#include "Pieces/Beck.h"
#include "Pieces/Bodies.h"
#include "Pieces/Carriables.h"
#include "Pieces/Climbing.h"
#include "Pieces/DeathStage.h"
#include "Pieces/Enemies.h"
#include "Pieces/Hazards.h"
#include "Pieces/Pickups.h"
#include "Pieces/Slides.h"
#include "Pieces/Spouts.h"
#include "Pieces/Springs.h"
#include "Pieces/Trails.h"
#include "Pieces/Waypoints.h"
#include "game/Pilot/Climbing.h"
#include "game/Pilot/Things.h"
#include "game/Pilot/Wishes.h"
#include "game/Playing.h"

namespace {

// The course is built from these and the Warden judges by them, so a change moves the walls and
// the limits together.
constexpr float HalfWidth = 3.4f, HalfLength = 1.8f, Depth = 0.8f, Height = 6;
constexpr float Shore = -1.9f;  ///< the pond and the pit lie beyond this x

/// All of it so close together that chance finds it: what he climbs in the middle, what he takes to the left, water to the right.
struct Playground : Course {
    Playground()
    {
        // The ground ends at the shore. The strip from x -3.4 to -1.9 stays open for the pond and
        // the pit, which PutDangers fills in.
        PutBlock(*this, { Shore, -Depth, -HalfLength }, { HalfWidth, 0, HalfLength }, "GRASS");
        // Each pass sets one wall across x and one across z. For side 1 they begin at 3.4 and 1.8,
        // so the inner faces lie exactly on the limits that the Warden checks.
        for (const float side : { -1.0f, 1.0f }) {
            const float x = side * (HalfWidth + 0.5f), z = side * (HalfLength + 0.5f);
            PutBlock(*this, { x - 0.5f, -2, -3 }, { x + 0.5f, Height, 3 });
            PutBlock(*this, { -4, -2, z - 0.5f }, { 4, Height, z + 0.5f });
        }
        PutHolds();
        PutLoads();
        PutDangers();
    }

    // The order of the Show calls here and in the next two methods is the order of Sights, from
    // which the test picks by index. Adding, removing or moving one changes what every seed plays.
    void PutHolds()
    {
        Show(PutRope(*this, { -1.2f, 0, 0.4f }, { 0.8f, 0, 0.4f }));
        Show(PutBeam(*this, { -0.5f, 0.25f, -1.5f }, { -0.5f, 0.25f, 0 }));
        Show(PutPole(*this, { 0.5f, 0.45f, -0.5f }, 0.45f));
        Show(PutLedge(*this, { -1.4f, 0, 1.2f }, { 0.8f, 0.38f, 0.6f }));
        Show(PutIvyWall(*this, { -0.5f, 0, 1.4f }, { 1, 0.8f, 0.4f }));
        Show(PutPerchPost(*this, { 0.3f, 0, 0.9f }, 0.2f));
        Show(PutSunflower(*this, { -1.1f, 0, -0.3f }));
        Show(PutToadstool(*this, { 0.7f, 0, -1.3f }, Toadstool::Red));
        Show(PutToadstool(*this, { 0.1f, 0, -1.4f }, Toadstool::Amber));
        Show(PutToadstool(*this, { -1.5f, 0, 0 }, Toadstool::Blue));
        Show(PutCatapult(*this, { 0.6f, 0, 1.5f }, { -1, 0, -1 }));
        Show(PutLever(*this, { 0, 0, -0.8f }));
        Show(PutSlide(*this, { { 1.4f, 0.3f, 1.8f }, { 1.4f, 0.01f, 0.3f } }, 0.7f));
        Show(PutOil(*this, { -1.3f, 0, -1.3f }, 0.4f));
        Show(PutTreacle(*this, { 1.4f, 0, -1 }, 0.3f));
        Show(PutHoist(*this, { 3.1f, 0.1f, 1.5f }, K_UpAxis * 2));
        Show(PutRottenBoard(*this, { 2.5f, 0.2f, 1.5f }));
    }

    void PutLoads()
    {
        float z = -1.5f;
        // Seven things 0.4 apart make a row from z -1.5 to 0.9, which just fits between the walls
        // at 1.8.
        for (const Carriable thing : { Carriable::Sack, Carriable::Wick, Carriable::Pail, Carriable::Cauldron, Carriable::Flail,
                                       Carriable::Puffball, Carriable::Thistledown }) {
            Show(PutCarriable(*this, thing, { 2.1f, 0, z }));
            z += 0.4f;
        }
        Show(PutUpdraft(*this, { 2.6f, 0, 0.8f }, { 0.7f, 2, 0.7f }, 7));
        Show(PutFleeceBall(*this, { 1.4f, 0, -0.3f }));
        Show(PutFootball(*this, { 2.7f, 0, 0 }));
        Show(PutBarrel(*this, { 3.1f, 0, 0.3f }));
        Show(PutPowderKeg(*this, { 3.1f, 0, -0.1f }));
        Show(PutCrate(*this, { 2.7f, 0, -0.5f }));
        Show(PutPot(*this, { 3.1f, 0, -0.6f }));
        Show(PutStar(*this, { 2.7f, 0, -1 }));
        Show(PutLife(*this, { 2.6f, 0, 0.3f }));
        // These three aren't shown, so nobody heads for them; he meets them only on his way to
        // something else.
        PutSpout(*this, { 3.2f, 0, 0.9f }, 0.5f, 0.4f, -K_Pi / 2);
        PutScent(*this, { 2, 0, 0 }, "L_OPEN COURSE");
        AddWays(*this, { { { -1, 0, 0 }, { 2, 0, 0 } } });
    }

    void PutDangers()
    {
        constexpr float pondEnd = 0.8f, water = -0.1f;

        // The water reaches from 0.7 to 0.1 below the ground, and the raft is put at the height of
        // its surface.
        PutDeepWater(*this, { -HalfWidth, -Depth + 0.1f, -HalfLength }, { Shore, water, pondEnd });
        // A bank from z 0.8 to 1.1 parts the pond from the pit. The pit takes the rest up to the
        // wall: 1.45 plus and minus half of 0.7 gives 1.1 to 1.8.
        PutBlock(*this, { -HalfWidth, -Depth, pondEnd }, { Shore, 0, pondEnd + 0.3f }, "GRASS");
        PutVolume("RaftMoveJumpAgent_G", { -2.6f, -0.5f, -0.5f }, { 2.5f, 2, 3 });
        Show(PutRaft(*this, { -2.3f, water, -0.6f }));
        Show(PutPit(*this, { -2.65f, -1.2f, 1.45f }, { 1.5f, 0.8f, 0.7f }));
        Show(PutNettles(*this, { 3.1f, 0, -1.5f }));
        Show(PutFire(*this, { 2.6f, 0, -1.5f }));
        PutBeetle(*this, { 2.7f, 0, -0.9f }, 0.2f);
        PutCheckpoint(*this, { 0, 0, 0 }, 0, 0.4f);
        PutDeathStage(*this);
    }

    // Keeps the place where the thing was put, not the thing. If a barrel rolls off or a crate
    // breaks, he still heads for where it stood.
    void Show(Spot sight) { Sights.push_back(sight->Position); }

    // Must not be empty, since the test takes a remainder by its size.
    std::vector<Vec3f> Sights;
};

/// Looks at every frame, and gives up at the first that is wrong.
class Warden {
public:
    // Keeps a reference, so the pilot has to outlive the Warden.
    explicit Warden(Pilot& pilot) : Hands(pilot) {}

    void operator()()
    {
        constexpr float longestState = 30, longestOffHisFeet = 90, settled = 0.1f;

        const CreaturesMove_G& hero  = Hands.GetMover();
        const Vec3f            place = Hands.GetPosition();
        // The death stage is exempt from the limits. Anywhere else he must be inside the walls,
        // above -1.6 and below 6, so falling through the ground shows up here.
        if (!(std::abs(place.x) < HalfWidth && std::abs(place.z) < HalfLength && place.y > -2 * Depth && place.y < Height)
            && !IsOnDeathStage(Hands))
            Hands.GiveUp("stay on the playground");

        if (std::exchange(Current, hero.GetState()) != Current)
            Entered = Hands.GetTime();
        if (Hands.GetTime() > Entered + longestState)
            Hands.GiveUp("leave this state");

        // On his feet for more than 0.1 seconds, he may have nothing left over from earlier
        // states. The delay spares the moment of the change itself. Each such frame also restarts
        // the count for the longer limit below.
        if ((Current == State::Wait || Current == State::Walk || Current == State::Run) && hero.GetStateTime() > settled) {
            OnHisFeet = Hands.GetTime();
            if (const std::string leftovers = GetLeftovers(Hands); !leftovers.empty())
                Hands.GiveUp("get rid of " + leftovers);
        }
        // Catches him going round among several states, each of them left soon enough, without
        // ever standing, walking or running for a while.
        if (Hands.GetTime() > OnHisFeet + longestOffHisFeet)
            Hands.GiveUp("get out of these states");
    }

private:
    Pilot& Hands;
    State  Current = State::Wait;
    float  Entered = 0, OnHisFeet = 0;
};

/// For some seconds, and with a hop whenever he is held up.
void HeadFor(Pilot& pilot, const Vec3f& sight, Warden& warden)
{
    constexpr float patience = 4, near = 0.25f, heldUp = 0.2f, beat = 0.4f;

    // Ends after four seconds even if he hasn't arrived, because many sights can't be walked up
    // to. The Warden looks after the steering and before the frame is run.
    for (const float end = pilot.GetTime() + patience; pilot.GetTime() < end && pilot.GetDistanceTo(sight) > near; pilot.RunFrame()) {
        pilot.SteerTo(sight);
        // The key is down for the first 0.2 seconds of each 0.4, so that he presses it again and
        // again instead of holding it while he is stuck.
        pilot.GetPad().Hold(Key::Jump, pilot.GetMover().SmoothedSpeed < heldUp && std::fmod(pilot.GetTime(), beat) < beat / 2);
        warden();
    }
    pilot.GetPad().Rest();
}

void JumpAt(Pilot& pilot, const Vec3f& sight, Warden& warden)
{
    constexpr float flight = 0.7f, takeOff = 0.1f, easeFrom = 0.12f;

    // A frame passes between the pad's rest in HeadFor and the new press, so that a jump held
    // there doesn't run on into this one.
    pilot.RunFrame();
    pilot.Hold(Key::Jump);
    for (const float start = pilot.GetTime(); pilot.GetTime() < start + flight; pilot.RunFrame()) {
        // Full stick until 0.12 away, then less in proportion: at 0.06 it is half. That keeps him
        // from shooting past what he wants to land on.
        pilot.SteerTo(sight, std::min(pilot.GetDistanceTo(sight) / easeFrom, 1.0f));
        // Held only from 0.1 seconds after the jump, when he should be in the air; at once, it
        // could act on something beside him on the ground.
        pilot.GetPad().Hold(Key::Context, pilot.GetTime() > start + takeOff);
        warden();
    }
}

class PlaygroundFumbling : public testing::TestWithParam<int> {};
INSTANTIATE_TEST_SUITE_P(WithSeed, PlaygroundFumbling, testing::Values(1, 2, 3));

}  // namespace

TEST_P(PlaygroundFumbling, NeverHoldsHimForGood)
{
    // The seed picks the rate as well: 1 plays at 60 frames per second, 2 at 30 and 3 at 144.
    constexpr float rates[] = { 144, 60, 30 }, stay = 3;

    const float  end = GetWishedSeconds(30);
    Playground   course;
    Pilot        pilot(course, { .FramesPerSecond = rates[GetParam() % std::size(rates)], .Seed = GetParam() });
    // This generator gives the same numbers with every standard library, and so does a plain
    // remainder. A distribution from the library wouldn't promise that, and a seed could then play
    // differently elsewhere.
    std::mt19937 dice(static_cast<unsigned>(GetParam()));
    Warden       warden(pilot);

    while (pilot.GetTime() < end) {
        const Vec3f sight = course.Sights[dice() % course.Sights.size()];
        HeadFor(pilot, sight, warden);
        if (dice() % 2 == 0)
            JumpAt(pilot, sight, warden);
        else
            pilot.Hold(Key::Context);
        // Passed by reference so that the same Warden goes on watching; a copy would start with
        // the old times and lose what it learns here.
        pilot.Fumble(stay, dice, std::ref(warden));
    }
    EXPECT_THAT(pilot.GetErrors(), IsEmpty());
}
