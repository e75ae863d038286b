// The sums behind throws, and behind the choice of a way.

#include "Base/Random_K.h"
#include "Creatures/Enemies_G.h"
#include "Creatures/WeightedChoice.h"
#include "Scene/Node_K.h"
#include "game/Playing.h"

namespace {

std::vector<WeightedChoice> Weighing(const std::vector<float>& weights)
{
    std::vector<WeightedChoice> choices;
    for (const float weight : weights)
        choices.push_back({ weight, {} });
    return choices;
}

}  // namespace

TEST(BallisticVelocity, CarriesAThrowToItsTarget)
{
    constexpr Vec3f from{ 1, 0.1f, 2 }, to{ 4, 0.7f, -2 };
    constexpr float gravity = 9.81f, step = 0.0002f;

    for (const float drag : { 0.0f, 0.2f }) {
        Vec3f velocity = ComputeBallisticVelocity(from, to, gravity, drag, 5).value(), place = from;
        // Flies the throw in small steps, velocity before place, until it passes the target's x.
        // This stop needs to.x above from.x, here 4 against 1.
        for (; place.x < to.x; place += velocity * step)
            velocity -= (K_UpAxis * gravity + velocity * drag) * step;
        EXPECT_LT(Vec3f::Distance(place, to), 0.01f) << drag;
    }
    // A target too far off and one straight overhead have no solution, and the result comes back
    // empty.
    EXPECT_FALSE(ComputeBallisticVelocity({}, { 25, 0, 0 }, gravity, 0.2f, 5));
    EXPECT_FALSE(ComputeBallisticVelocity({}, K_UpAxis, gravity, 0.2f, 5));
}

TEST(WeightedChoice, ThoseWithoutAWeightShareTheRest)
{
    // A negative weight means none was given. With 0.5, -1, -1 the remaining 0.5 is split into
    // 0.25 each. A given 0 stays 0 but still counts among the sharers, and a sum above 1 leaves a
    // negative rest: 1 - 1.3 = -0.3.
    const std::pair<std::vector<float>, std::vector<float>> cases[] = {
        { { -1, -1, -1 }, { 1 / 3.0f, 1 / 3.0f, 1 / 3.0f } },
        { { 0.5f, -1, -1 }, { 0.5f, 0.25f, 0.25f } },
        { { 0.5f, 0, -1 }, { 0.5f, 0, 0.25f } },
        { { 0.7f, 0.6f, -1 }, { 0.7f, 0.6f, -0.3f } },
        { { 0.2f, 0.3f }, { 0.2f, 0.3f } },
    };
    for (const auto& [given, wanted] : cases) {
        std::vector<WeightedChoice> choices = Weighing(given);
        NormalizeWeights(choices);
        for (size_t i = 0; i < wanted.size(); ++i)
            EXPECT_NEAR(choices[i].Weight, wanted[i], 1e-6f);
    }
}

TEST(WeightedChoice, TheLastTakesWhatTheOthersLeave)
{
    Course course;
    PutLawn(course);
    for (const char* name : { "A", "B", "C" })
        course.Mark(name, {});
    Pilot                pilot(course);
    const WeightedChoice choices[] = { { 0.2f, pilot.Find("A") }, { 0, pilot.Find("B") }, { 0.3f, pilot.Find("C") } };

    for (int seed = 1; seed < 50; ++seed) {
        K_InitRandomSeed(seed);
        const float draw = K_Rand();
        // Seeding again makes the pick draw the number just read. An empty pick that used up a
        // number would shift it.
        K_InitRandomSeed(seed);
        EXPECT_FALSE(PickWeighted({}));  // and draws nothing
        // The weights add up to 0.5 only, so a draw of 0.9 still falls to C, and B with its 0 is
        // passed over.
        EXPECT_EQ(PickWeighted(choices).Get(), pilot.Find(draw < 0.2f ? "A" : "C"));
    }
}
