/*
 * Plays short courses on a lawn with a scripted pilot and checks how animals react to being run
 * into, struck, moved away or intruded upon. The parameterised tests take each animal from a Kind,
 * whose function puts it at Ahead. The name of its spawn point then leads AwaitCreature to the
 * live creature. A course is complete before its Pilot is built, and whatever changes later goes
 * through the pilot or the creature.
 */
#include "Creatures/Creatures_G.h"
#include "Movement/CreaturesMove_G.h"
#include "Pieces/Carriables.h"
#include "Pieces/Enemies.h"
#include "Scene/Node_K.h"
#include "Vocabulary/Sounds.h"
#include "game/Pilot/Carrying.h"
#include "game/Pilot/Enemies.h"
#include "game/Playing.h"

namespace {

// The edge, the blows and the sheep's pasture are all reckoned from this place.
constexpr Vec3f Ahead{ 0.03f, 0, 1 };

struct Kind {
    // Becomes the last part of the test's name, so it must be unique and made of letters, digits
    // or underscores.
    const char* Name;
    // A plain function pointer, so the lambdas given for it can't capture anything.
    Spot (*Put)(Spot);
    float Girth;  ///< from its middle to who touches it
};

/// Answers the name of its spawn point.
std::string Put(Course& lawn, const Kind& kind)
{
    PutLawn(lawn);
    return kind.Put(lawn)->OwnName;
}

class Livestock : public testing::TestWithParam<Kind> {};

}  // namespace

TEST_P(Livestock, JumpsAsideAndComplainsWhoeverRunsIntoIt)
{
    for (const int player : { 0, 1 }) {
        Course            lawn;
        const std::string name = Put(lawn, GetParam());
        Pilot             pilot(lawn, { .Play = "PlayLevelMulti COURSE P_PAKO P_VESK_M" });
        pilot.TakePad(player);
        const CreaturesMove_G& animal = AwaitCreature(pilot, name);
        pilot.Wait(0.5f);
        EXPECT_FALSE(animal.GetCreature()->IsSoundPlaying(Sound::Cry));

        // Points from the pilot to the animal. The product below is negative while he is short of
        // Ahead and positive once he is past: on the way from z 0 it is about -0.5 at z 0.5.
        const Vec3f way   = (Ahead - pilot.GetPosition()).Normalize();
        bool        cries = false;
        pilot.Until(
            "run past it", [&] { return (pilot.GetPosition() - Ahead).DotProduct(way) > 0; }, 1.5f,
            [&] {
                pilot.Steer(way);
                // Remembered, because the cry may be over before the run is.
                cries = cries || animal.GetCreature()->IsSoundPlaying(Sound::Cry);
                ASSERT_GT(pilot.GetDistanceTo(animal.GetPosition()), GetParam().Girth);
            });
        EXPECT_TRUE(cries);
    }
}

TEST_P(Livestock, RunsOffWhenItIsStruck)
{
    Course                 lawn;
    const std::string      name = Put(lawn, GetParam());
    Pilot                  pilot(lawn);
    const CreaturesMove_G& animal = AwaitCreature(pilot, name);
    pilot.GetMover().Teleport(Ahead - K_ForwardAxis * 0.28f);
    pilot.Wait(0.5f);
    // Standing close for half a second must not move it, or the flight below would prove nothing
    // about the blow.
    EXPECT_LT(Vec3f::Distance(animal.GetPosition(), Ahead), 0.02f) << "nobody has touched it";

    pilot.Press(Key::Context);
    pilot.Wait(0.8f);
    EXPECT_GT(animal.GetPosition().z, Ahead.z + 0.5f);
    EXPECT_TRUE(pilot.WasIn(State::Punch));
    EXPECT_EQ(pilot.GetLifeLost(), 0);
}

TEST_P(Livestock, StopsAtAnEdge)
{
    // The block ends 0.3 beyond the animal, less than the 0.5 that a blow drives it in the test
    // above.
    constexpr float top = 0.5f, edge = Ahead.z + 0.3f;

    Course            lawn;
    const std::string name = Put(lawn, GetParam());
    PutBlock(lawn, { -2, 0, 0 }, { 2, top, edge });
    Pilot            pilot(lawn);
    CreaturesMove_G& animal = AwaitCreature(pilot, name);
    // Its spawn point is at height 0, inside the block, so it has to be lifted onto the top.
    animal.Teleport(Ahead + K_UpAxis * top);
    pilot.GetMover().Teleport(Ahead + Vec3f{ 0, top, -0.28f });
    pilot.Wait(0.5f);
    for (int blow = 0; blow < 3; ++blow) {
        pilot.Press(Key::Context);
        pilot.Wait(1);
        EXPECT_NEAR(animal.GetPosition().y, top, 0.02f);
    }
}

INSTANTIATE_TEST_SUITE_P(Kinds, Livestock,
                         testing::Values(Kind{ "duck", [](Spot in) { return PutDuck(in, Ahead, 1, "FORCED;DONOTHING"); }, 0.12f },
                                         Kind{ "sheep", [](Spot in) { return PutGrazingSheep(in, Ahead, 1); }, 0.2f }),
                         [](const auto& each) { return each.param.Name; });

TEST(Livestock, DucksGoRoundWhoStandsInTheirWay)
{
    constexpr float girth = 0.12f, width = 1.8f;

    Course lawn;
    PutLawn(lawn);
    PutDucks(lawn, { { 0, 0, 0 }, { width, 0, 0 }, { width, 0, -width }, { 0, 0, -width } }, 1).Named("DUCK");
    Pilot                  pilot(lawn);
    const CreaturesMove_G& duck = AwaitCreature(pilot, "DUCK");
    pilot.GetMover().Teleport({ width / 2, 0, 0.2f });
    // These are the middles of two opposite sides. To get from the second back to the third, the
    // duck must pass the side where the pilot stands.
    for (const Vec3f& corner : { Vec3f{ width, 0, -width / 2 }, { 0, 0, -width / 2 }, { width, 0, -width / 2 } })
        pilot.Until(
            "see it come by", [&] { return Vec3f::Distance(duck.GetPosition(), corner) < 0.5f; }, 15,
            [&] { ASSERT_GT(pilot.GetDistanceTo(duck.GetPosition()), girth); });
}

TEST(Livestock, SheepComeBackToTheirPasture)
{
    Course lawn;
    PutLawn(lawn);
    const std::string name = PutGrazingSheep(lawn, Ahead)->OwnName;
    Pilot             pilot(lawn);
    CreaturesMove_G&  sheep = AwaitCreature(pilot, name);
    sheep.Teleport({ 2, 0, 2 });
    pilot.Wait(5);
    EXPECT_LT(Vec3f::Distance(sheep.GetPosition(), Ahead), 0.6f);
    EXPECT_EQ(sheep.GetState(), State::Wait);
}

TEST(AngryHen, PecksWhoStaysOnHerGroundButLetsHimTakeThings)
{
    // Her ground is 1.3 across. Around Ahead it begins at z 0.35, so the sack at z 0.5 lies on it.
    constexpr float half = 0.65f;

    Course lawn;
    PutLawn(lawn);
    PutAngryHen(lawn, Ahead, { 2 * half, 0.6f, 2 * half });
    PutCarriable(lawn, Carriable::Sack, Ahead - K_ForwardAxis * 0.5f);
    Pilot pilot(lawn);
    AwaitCreature(pilot, "ANGRY_HEN");
    pilot.Wait(4);
    EXPECT_EQ(pilot.GetLifeLost(), 0) << "he is outside";

    PickUp(pilot, "IT_SACK");
    pilot.Until(
        "be pecked", [&] { return pilot.GetLifeLost() > 0; }, 8);
    // Starts the count of lost life again, so that the zero below speaks only of the time after
    // the first peck.
    pilot.Forget();
    pilot.WalkTo({ 0, 0, -1 });
    pilot.Wait(3);
    EXPECT_EQ(pilot.GetLifeLost(), 0) << "she is back with them";
}
