#include "Creatures/Player_G.h"
#include "Flow/ScriptManager_G.h"
#include "Games/Game_K.h"
#include "Interface/Fade.h"
#include "Movement/CreaturesMove_G.h"
#include "Pieces/Pickups.h"
#include "Progress/GameMgr_G.h"
#include "game/Pilot/Things.h"
#include "game/Playing.h"

namespace {

/// A creature that stays where it is put. The hero keeps 0.2 away from it.
CreaturesMove_G& AddBystander(Pilot& pilot, const Vec3f& place)
{
    const HandleTo<Agent_K> agent =
        pilot.GetHero().GetGame()->AddObject(K_NameCrc("P_PAKO"), K_NameCrc("Creatures_G"), nullptr, {}, NodeFlag::InQueries);
    CreaturesMove_G& mover = *dynamic_cast<Creatures_G&>(*agent.Get()).GetCreatureMover();
    mover.Teleport(place);
    return mover;
}

}  // namespace

TEST(Punch, StrikesTheHarderTheNearerToTheFist)
{
    const std::pair<Vec3f, float> cases[] = {
        { { 0, 0, 0.25f }, 10 }, { { 0.2f, 0, 0.15f }, 5 }, { { 0, 0, 0.2f }, 20 }, { { 0, 0, 0.38f }, 0 }, { { 0, 0, -0.2f }, 0 },
    };
    Course course;
    PutLawn(course);
    Pilot pilot(course);
    WaitForPlay(pilot);
    std::vector<CreaturesMove_G*> bystanders;
    for (const auto& [place, force] : cases)
        bystanders.push_back(&AddBystander(pilot, place));

    pilot.Press(Key::Context);
    pilot.WaitFor(State::Wait);

    for (size_t i = 0; i < std::size(cases); ++i)
        EXPECT_NEAR(bystanders[i]->HitVector.z, cases[i].second, 0.1f) << i;
}

TEST(Punch, ReachesToBothSidesAndNotWhileThePictureIsAway)
{
    Course course;
    PutLawn(course);
    PutCrate(course, { 0.3f, 0, 0 }).Named("LEFT");
    PutCrate(course, { -0.3f, 0, 0 }).Named("RIGHT");
    PutCrate(course, { 0, 0, -0.3f }).Named("BEHIND");
    Pilot pilot(course);
    ScriptMgr().GameMgr->Bonuses.OtherPunch = true;
    WaitForPlay(pilot);

    Fade::Out(0.2f);
    pilot.Press(Key::Context);
    EXPECT_FALSE(pilot.WasIn(State::Punch));
    Fade::In(0.2f);
    WaitForPlay(pilot);

    pilot.Press(Key::Context);
    EXPECT_EQ(pilot.GetMover().AnimId, Anim::PunchBonus);
    pilot.WaitFor(State::Wait);
    EXPECT_FALSE(IsThere(pilot, "LEFT"));
    EXPECT_FALSE(IsThere(pilot, "RIGHT"));
    EXPECT_TRUE(IsThere(pilot, "BEHIND"));
}
