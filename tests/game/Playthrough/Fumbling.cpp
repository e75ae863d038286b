// Sticks and buttons at random, menus included. Every seed that ever broke the game stays here.

#include "Flow/ScriptManager_G.h"
#include "Kernel/Console_K.h"
#include "Levels/Barn/BarnPlan.h"
#include "Levels/Inn/InnPlan.h"
#include "Levels/Sheepwash/DreamPlan.h"
#include "Levels/Sheepwash/SheepwashPlan.h"
#include "Levels/Yard/YardPlan.h"
#include "Movement/CreaturesMove_G.h"
#include "game/Pilot/Riding.h"
#include "game/Pilot/Things.h"
#include "game/Pilot/Wishes.h"
#include "game/Playing.h"
#include "game/Playthrough/Errands.h"

namespace {

constexpr float Give = 0.1f;  // how far he may press into the ground or a wall

// The sides are bounded but the height isn't, so a high jump is no escape. The ground is measured
// below him, since it isn't level.
bool IsInYard(const Vec3f& at)
{
    return at.y > GroundHeight(at.x, at.z) - Give && std::abs(at.x) < HalfYard + 1.3f && at.z < HalfYard + Give && at.z > -15.4f;
}

bool IsInBarn(const Vec3f& at)
{
    return at.y > -Give && at.x > 0 && at.x < barn::Length && at.z > -barn::PorchDepth && at.z < barn::Width;
}

// Give is allowed beyond the outline, seen from above; the floor is a flat limit for the whole
// valley.
bool IsInValley(const Valley& beck, const Vec3f& at)
{
    return at.y > -1 && DistanceOutside(beck.GetOutline(), at.x, at.z) < Give;
}

bool IsOnMoor(const Vec3f& at)
{
    using namespace sheepwash;
    constexpr float roughness = 0.35f;  // of the land's mesh
    // One of three places is enough: the pasture above its land, the beck's valley, or the round
    // gully about the stack, whose floor is measured down from the tops.
    return (at.y > GetLand().Height(at.x, at.z) - roughness && DistanceOutside(GetPasture(), at.x, at.z) < Give) || IsInValley(Beck, at)
        || (std::hypot(at.x - Stack.x, at.z - Stack.z) < GullyRadius && at.y > Tops - GullyDepth - Give);
}

bool IsAtInn(const Vec3f& at)
{
    using namespace Inn;
    // Each room is widened by Grid on all four sides, so that a gap of less than twice that
    // between two neighbours still counts as inside.
    return std::ranges::any_of(std::array{ Cellar, Beck, Passage, Kitchen, Taproom, Court }, [&](const writer::Bounds& room) {
        return at.y > room.Min.y - Give && at.x > room.Min.x - Grid && at.x < room.Max.x + Grid && at.z > room.Min.z - Grid
            && at.z < room.Max.z + Grid;
    });
}

void CheckHeIsInTheWorld(const Pilot& pilot)
{
    // In these moments his position isn't the result of his own moves, or there is none to ask
    // for.
    if (!pilot.HasHero() || ScriptMgr().IsGameplayBlocked() || gData.Cons->GetPendingCommandCount() > 0 || IsOnDeathStage(pilot))
        return;
    const Vec3f at = pilot.GetPosition();
    // In the barn his eye must stay inside, too. A level that isn't named here passes unchecked,
    // so a new one needs its own line.
    if ((IsIn("YARD") && !IsInYard(at)) || (IsIn("MB") && !(IsInBarn(at) && IsInBarn(pilot.GetEye()))) || (IsIn("SW") && !IsOnMoor(at))
        || (IsIn("DREAM") && !IsInValley(DreamBeck, at)) || (IsIn("KN") && !IsAtInn(at)))
        pilot.GiveUp("stay in the world");
}

/// Out of all menus, and away from where he is; or the game is at its title.
void CheckHeCanGoOn(Pilot& pilot, std::mt19937& dice)
{
    constexpr float away     = 0.5f;
    constexpr int   patience = 40;

    if (pilot.HasEnded())
        return;
    pilot.Until(
        "see a dialog or the hero", [&] { return GetDialog() || pilot.HasHero(); }, 30);
    if (!pilot.HasHero())
        return;
    // The distance is taken from this one place through all tries, so going to and fro doesn't add
    // up.
    const Vec3f from = pilot.GetPosition();
    for (int tries = 0; pilot.HasHero() && pilot.GetDistanceTo(from) < away && !pilot.HasEnded(); ++tries) {
        if (tries == patience)
            pilot.GiveUp("get away from there");
        // For the first 20 tries chance alone must do. Then a raft is paddled towards a place 1.5
        // further in x, and in treacle the stick is held forward. The second test takes a range of
        // states, so it relies on their order in the enum.
        if (tries >= patience / 2 && pilot.GetState() == State::Raft)  // a whirlpool only lets go of who means it
            PaddleAlong(pilot, { from + Vec3f{ 3 * away, 0, 0 } }, [&] { return pilot.GetDistanceTo(from) > away; });
        else if (tries >= patience / 2 && pilot.GetState() >= State::StickyWait
                 && pilot.GetState() <= State::StickyJumpTry)  // so does treacle
            pilot.Until(
                "wade out", [&] { return pilot.GetDistanceTo(from) > away; }, 10, [&] { pilot.GetPad().SetStick(0, 1); });
        else
            pilot.Fumble(1, dice, {}, tries > patience / 2);  // a game that can't be lost is left by the pause
    }
}

// One run of the test. Play is what follows the PlayLevel command, and Won only matters together
// with a Place, since the story is skipped ahead only then.
struct Start {
    const char*              Play;
    unsigned                 Seed;
    std::vector<const char*> Won{};  ///< missions of its level
    std::optional<Vec3f>     Place{};
    float                    Seconds = 45;
};

// GoogleTest finds this through the type of its argument, so it must stay in the namespace of
// Start. It names the start when a run fails.
void PrintTo(const Start& start, std::ostream* stream)
{
    *stream << start.Play << ", seed " << start.Seed;
}

// The same level comes with several seeds, and some rows begin further on in the story, at places
// that random steps would hardly reach in 45 seconds.
const Start Starts[] = {
    { "MENU02", 1 },
    { "MENU02", 2 },
    { "YARD P_PAKO", 1 },
    { "YARD P_PAKO", 2, { "MISSION_TUTORIAL1" }, Vec3f{ 3.1f, 0.8f, 0.1f } },
    { "MB P_PAKO", 1 },
    { "MB P_PAKO", 2, { "MISSION_TUTORIAL5" }, barn::StairStep(4) },
    { "SW P_PAKO", 1 },
    { "SW P_PAKO", 2, {}, Vec3f{ sheepwash::TorsX, sheepwash::Tops + sheepwash::TorHeight + sheepwash::LedgeHeight, -2.4f } },
    { "SW P_PAKO", 3, { "MISSION_GOTO1", "MISSION_GLISSADE1" }, sheepwash::Hut + K_UpAxis },
    { "DREAM P_PAKO", 1 },
    { .Play = "DREAM P_PAKO", .Seed = 12, .Seconds = 150 },  // ends in the whirlpool
    { "KN P_PAKO CELLAR", 1 },
    { "KN P_PAKO", 2 },
    { "KN P_PAKO", 3, { "MISSION_CHASE2" }, Inn::OnRamp(1) },
};

}  // namespace

using FumblingFrom = testing::TestWithParam<Start>;
// Without a name generator the tests are numbered by their rows, so a row added at the end leaves
// the other names as they are.
INSTANTIATE_TEST_SUITE_P(Playthrough, FumblingFrom, testing::ValuesIn(Starts));

TEST_P(FumblingFrom, NeitherBreaksTheGameNorLeavesTheWorld)
{
    const Start& start = GetParam();
    // The same seed gives the same throws. The one generator serves both the fumbling and the
    // check after it, so a change in how many throws the first takes also changes the second.
    std::mt19937 dice(static_cast<unsigned>(GetWishedSeed(static_cast<int>(start.Seed))));

    // A start in the menus has no hero to wait for, so the next step is content with a dialog.
    Pilot pilot({ .Play = std::string("PlayLevel ") + start.Play, .AwaitsHero = false });
    pilot.Until(
        "see a dialog or the hero", [&] { return GetDialog() || pilot.HasHero(); }, 30);
    if (start.Place)
        SkipTo(pilot, *start.Place, start.Won);
    // The world check is handed along to run during the fumbling, so that leaving the world is
    // noticed where it happens and not only at the end.
    pilot.Fumble(
        GetWishedSeconds(start.Seconds), dice, [&] { CheckHeIsInTheWorld(pilot); }, true);
    CheckHeCanGoOn(pilot, dice);
    EXPECT_THAT(pilot.GetErrors(), IsEmpty());
}
