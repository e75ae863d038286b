/*
 * Brings the found chicks home. Each stray, looked up by its name and so put into the yard before
 * this, starts a second chick that hops from the same place along a way of its own to the coop.
 * Once the mission is over the hopping ones are hidden, and pecking ones show in their stead.
 */
#include "Levels/Yard/Chicks.h"

#include "Craft/Bearings.h"
#include "Craft/Scenery.h"
#include "Craft/Synth.h"
#include "Levels/Story.h"
#include "Levels/Yard/YardPlan.h"
#include "Pieces/Enemies.h"
#include "Pieces/Guidance.h"
#include "Pieces/Leaps.h"
#include "Pieces/Missions.h"

namespace {

/// Round what stands in its way, in little leaps, and at last it turns to the yard.
writer::AnimFrame HopHome(const Vec3f& from, const Places& way)
{
    constexpr float stride = 0.42f, height = 0.1f, joy = 0.38f, time = 0.2f;

    std::vector<Leap> leaps(2, { from, joy, 0.4f, 0, 0, "CHICK_PEEP" });  // over his head, so that he sees it
    Vec3f             before = from;
    for (const Vec3f& corner : way) {
        // Rounded up, so no leap is longer than the stride and the last one meets the corner: a
        // distance of 1 takes three leaps of 0.33.
        const float count = std::ceil(Vec3f::Distance(before, corner) / stride);
        for (float i = 1; i <= count; ++i) {
            const Vec3f along = Vec3f::Lerp(before, corner, i / count);
            // Up on the terrace the line's own height counts; lower down the ground's does, which
            // needn't be straight between two corners.
            leaps.push_back({ along.y > TerraceHeight / 2 ? along : OnGround(along.x, along.z), height, time });
            // The two leaps for joy are counted too, so it peeps at sizes 5, 9, 13: on the third
            // hop and every fourth after that.
            if (leaps.size() % 4 == 1)
                leaps.back().Sound = "CHICK_PEEP";
        }
        before = leaps.back().To;
    }
    leaps.push_back({ before - K_ForwardAxis * 0.06f, height, time });
    return Hop(from, leaps);
}

}  // namespace

void PutChicksAtHome(Level& yard)
{
    constexpr float before = 0.45f;  // the coop

    // Those further aside stand nearer the coop: 0.45 before it in the middle, 0.3 at 0.3 aside.
    const auto atHome = [](float beside) { return OnGround(HenHouse.x + beside, HenHouse.y - before + 0.5f * std::abs(beside)); };
    const std::vector<Vec3f> chicks = GetChickPlaces();
    const Vec3f              crates = OnGround(3.6f, 1.35f);
    // Read with the chicks' index: there must be a way for each chick's place, in the same order.
    const Places             ways[] = {
                    { OnGround(3.48f, -1.2f), OnGround(3.48f, 0.2f), atHome(-0.1f) },
                    { OnGround(-2.9f, 3), OnGround(-1.75f, 2.35f), OnGround(-0.9f, 1.8f), OnGround(1.2f, 1.25f), crates, atHome(-0.2f) },
                    { OnGround(4.1f, 2.6f), OnGround(3.95f, 1.7f), atHome(-0.3f) },
                    { { 3.55f, TerraceHeight, 2.6f }, OnGround(3.75f, 2.15f), OnGround(3.95f, 1.6f), atHome(0.1f) },
                    { OnGround(-1.5f, -1), OnGround(0.4f, 0.4f), OnGround(1.3f, 1.1f), crates, atHome(0) },
    };
    writer::AddSound(yard.File, "CHICK_PEEP", Synth().Tone(0.07f, 2700, 3700, 0.3f).Once());
    PutHen(yard, OnGround(HenHouse.x - 0.3f, HenHouse.y - 1.15f), 0);  // she comes home to her coop, and not to the toadstool
    for (size_t i = 0; i < chicks.size(); ++i) {
        // Kept away from the yard until its motion starts, which begins at the stray's own place.
        const Spot hopping = HideWhile(yard.Build(Unsolid(MakeStrayChick()), chicks[i] + Gone), Story::StrayChicks.IsOver())
                                 .Named("HOMING_CHICK")
                                 .Define("HIDEBYRTC");
        yard.Find("CHICK" + std::to_string(i + 1))
            .PutVolume({ .Boxes = { { {}, {} } }, .Anims = { hopping.Animate(HopHome(chicks[i], ways[i])) } }, {});

        // One angle gives both the place on the circle and the heading. Steps of 1.1 keep five
        // chicks apart, from 0.9 to 5.3, within one turn.
        const float heading = 0.9f + 1.1f * static_cast<float>(i);
        ShowWhile(PutChick(yard, OnGround(HenHouse.x - 0.35f, HenHouse.y - 0.7f) + Around(heading, 0.2f), heading),
                  Story::StrayChicks.IsOver())
            .Define("HIDEBYRTC");
    }
}
