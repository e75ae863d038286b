/*
 * Plays out what one press of the action key does: whom a blow reaches, whom it prefers, and when
 * taking something comes before it or after it. Most tests lay things and creatures around the
 * hero, who starts at the origin looking along +z with +x on his left, press once and look at the
 * states of both. A creature usually has to be awaited before it can be moved or asked. Whether it
 * was struck is read from its present state, so that has to be asked soon after the blow. Several
 * tests run at 30 and at 144 frames per second, as reach and timing must not depend on the rate.
 */
#include "Creatures/Player_G.h"
#include "Flow/ScriptManager_G.h"
#include "Games/Game_K.h"
#include "Interface/Fade.h"
#include "Interface/GlobalInGameDatas_G.h"
#include "Kernel/Language_K.h"
#include "Missions/MissionManager_G.h"
#include "Movement/CreaturesMove_G.h"
#include "Movement/MoveMaths.h"
#include "Pieces/Carriables.h"
#include "Pieces/Enemies.h"
#include "Pieces/Hazards.h"
#include "Pieces/Missions.h"
#include "Pieces/Pickups.h"
#include "Progress/GameMgr_G.h"
#include "Vocabulary/Texts.h"
#include "game/Pilot/Carrying.h"
#include "game/Pilot/Enemies.h"
#include "game/Pilot/Things.h"
#include "game/Playing.h"

namespace {

/// A creature that stays where it is put. The hero keeps 0.2 away from it.
CreaturesMove_G& AddBystander(Pilot& pilot, const Vec3f& place)
{
    // Added to the running game and not to the course, so the pilot has to exist already.
    const HandleTo<Agent_K> agent =
        pilot.GetHero().GetGame()->AddObject(K_NameCrc("P_PAKO"), K_NameCrc("Creatures_G"), nullptr, {}, NodeFlag::InQueries);
    // A cast to a reference throws if the agent is of another type, so a wrong name ends the test
    // here instead of further on.
    CreaturesMove_G& mover = *dynamic_cast<Creatures_G&>(*agent.Get()).GetCreatureMover();
    mover.Teleport(place);
    return mover;
}

bool IsStruck(const CreaturesMove_G& enemy)
{
    // True only while the impact lasts; a creature that has recovered no longer counts as struck.
    return enemy.IsInStates(State::ImpactEnemies, State::ImpactEjectEnemies);
}

}  // namespace

TEST(Punch, StrikesTheHarderTheNearerToTheFist)
{
    // The first two are both 0.25 away from him, but the one aside gets 5 and the one straight
    // ahead 10, so it isn't the distance from his body that counts. At 0.2 ahead it is 20, and at
    // 0.38 or behind him nothing.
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
    // The blow has to be over before the forces are read, as it doesn't land in the frame of the
    // press.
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
    // The wide blow is a bonus, which also shows in the animation checked below.
    ScriptMgr().GameMgr->Bonuses.OtherPunch = true;
    WaitForPlay(pilot);

    // While the picture fades, the press must be lost altogether: neither a punch now nor one kept
    // for when the picture is back.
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

TEST(Punch, IsForTheEnemyInReachUnlessHeSteersAway)
{
    // No angle but a mark for a stick at rest, since 0 already means steering straight ahead.
    constexpr float distance = 0.25f, atRest = -1;
    constexpr struct {
        const char* What;
        float       Bearing, Steering;  ///< degrees from where he looks
        bool        Hits;
    } cases[] = {
        { "ahead", 0, atRest, true },          { "a little aside", 40, atRest, true }, { "to the left", 90, atRest, true },
        { "to the right", 270, atRest, true }, { "at his heel", 225, atRest, true },   { "behind", 180, atRest, true },
        { "steers at it", 180, 180, true },    { "steers past it", 90, 40, true },     { "steers the other way", 90, 270, false },
        { "runs from it", 180, 0, false },
    };
    for (const float rate : { 30.0f, 144.0f }) {
        Course course;
        PutLawn(course);
        PutFrog(course, { distance, 0, 0 }).Define("FORCED;DONOTHING;SEE_DIST 0;PUNCH_IMPACT 0;DAZED 0");
        Pilot                  pilot(course, { .FramesPerSecond = rate });
        CreaturesMove_G&       frog = AwaitCreature(pilot, "FROG");
        const CreaturesMove_G& hero = pilot.GetMover();
        for (const auto& [what, bearing, steering, hits] : cases) {
            // The same frog serves for all cases, so it needs time to get over the last blow, or
            // an old impact would count for the next case.
            pilot.Wait(0.5f);
            // Taken anew in each case, because the last blow may have turned him. Positive degrees
            // go to his left: 90 turns +z into +x.
            const auto turned = [forward = hero.GetForwardXZ()](float degrees) {
                return Quat::SetAxisAngle(degrees * K_Pi / 180, K_UpAxis).RotateVec3(forward);
            };
            frog.Teleport(hero.GetPosition() + turned(bearing) * distance);
            // Steering is judged against the bearing: 40 against 90 is 50 degrees off and still
            // hits, while 270 against 90 is the opposite way and doesn't.
            pilot.Steer(steering == atRest ? Vec3f{} : turned(steering));
            pilot.Press(Key::Context);
            pilot.Steer({});
            pilot.WaitFor(State::Wait);
            EXPECT_EQ(IsStruck(frog), hits) << what << ", at " << rate;
        }
    }
}

TEST(Punch, IsForWhoTouchesHimRatherThanForWhoSitsFartherAhead)
{
    constexpr char idle[] = "FORCED;DONOTHING;SEE_DIST 0";

    Course course;
    PutLawn(course);
    PutFrog(course, { 0, 0, 0.34f }).Define(idle);
    // About 0.23 away and slightly behind his side, against 0.34 for the frog, which is straight
    // before him.
    PutToad(course, { 0.22f, 0, -0.05f }).Define(idle);
    Pilot pilot(course);
    AwaitCreature(pilot, "FROG");
    AwaitCreature(pilot, "TOAD");

    pilot.Press(Key::Context);
    pilot.WaitFor(State::Wait);
    EXPECT_TRUE(IsStruck(*FindCreature(pilot, "TOAD")));
    EXPECT_FALSE(IsStruck(*FindCreature(pilot, "FROG")));
}

TEST(Punch, IsForTheEnemyBehindRatherThanForTheCrateAhead)
{
    Course course;
    PutLawn(course);
    PutCrate(course, { 0, 0, 0.3f });
    PutFrog(course, { 0, 0, -0.25f }).Define("FORCED;DONOTHING;SEE_DIST 0");
    Pilot pilot(course);
    AwaitCreature(pilot, "FROG");

    pilot.Press(Key::Context);
    pilot.WaitFor(State::Wait);
    EXPECT_TRUE(IsStruck(*FindCreature(pilot, "FROG")));
    // The crate is within reach of a blow ahead, so finding it whole shows that he turned round
    // before he struck.
    EXPECT_TRUE(IsThere(pilot, "IT_CRATE"));
}

TEST(Punch, IsNotForTheMoleWhomNobodyCanStrike)
{
    Course course;
    PutLawn(course);
    PutMole(course, { 0, 0, -0.28f }).Define("FORCED");
    Pilot pilot(course);
    AwaitCreature(pilot, "MOLE");

    pilot.Press(Key::Context);
    // Looks in the middle of the blow rather than after it, when he would be turned towards the
    // mole if it had been chosen.
    pilot.Wait(0.2f);
    EXPECT_TRUE(pilot.WasIn(State::Punch));
    EXPECT_GT(pilot.GetMover().GetForwardXZ().z, 0.9f) << "he goes on looking ahead";
}

TEST(Punch, BeginsWithAStepToAnEnemyWhoStandsALittleTooFar)
{
    enum class Ground { Firm, Gap, Water };
    // On firm ground he closes up on an enemy 0.62 away, ahead or behind, but not on one 0.8 away.
    // Over a gap or water the same 0.62 is out of the question.
    constexpr struct {
        float  Distance, Bearing;  ///< degrees from where he looks
        Ground Between;
        bool   Hits;
    } cases[] = {
        { 0.4f, 0, Ground::Firm, true },    { 0.5f, 90, Ground::Firm, true }, { 0.62f, 0, Ground::Firm, true },
        { 0.62f, 180, Ground::Firm, true }, { 0.8f, 0, Ground::Firm, false }, { 0.62f, 0, Ground::Gap, false },
        { 0.62f, 0, Ground::Water, false },
    };
    for (const float rate : { 30.0f, 144.0f })
        for (const auto& [distance, bearing, between, hits] : cases) {
            // The ground is missing from 0.08 to 0.5 before him, so the frog at 0.62 stands on the
            // far bank and the step would take him over the edge.
            constexpr float near = 0.08f, far = 0.5f, side = 3;
            Course          course;
            if (between == Ground::Firm) {
                PutLawn(course);
            } else {
                PutBlock(course, { -side, -1, -side }, { side, 0, near });
                PutBlock(course, { -side, -1, far }, { side, 0, side });
            }
            // Comes on top of the gap made above, filling it to just below the banks.
            if (between == Ground::Water)
                PutDeepWater(course, { -side, -1, near }, { side, -0.02f, far });
            const float angle = bearing * K_Pi / 180;
            PutFrog(course, Vec3f{ std::sin(angle), 0, std::cos(angle) } * distance).Define("FORCED;DONOTHING;SEE_DIST 0");
            Pilot                  pilot(course, { .FramesPerSecond = rate });
            const CreaturesMove_G& frog = AwaitCreature(pilot, "FROG");
            const Vec3f            from = pilot.GetPosition();

            pilot.Press(Key::Context);
            pilot.WaitFor(State::Wait);
            EXPECT_EQ(IsStruck(frog), hits) << distance << " away, at " << rate;
            // The step and the hit go together: where he can't reach the enemy he must stay within
            // 0.02 of his place instead of stepping in vain.
            EXPECT_EQ(pilot.GetDistanceTo(from) > 0.02f, hits) << distance << " away, at " << rate;
            EXPECT_EQ(pilot.GetLifeLost(), 0);
        }
}

TEST(Punch, ReachesFartherOutOfARun)
{
    // He presses 0.75 before the toad, farther than the 0.62 that a step from standing is known to
    // cover above.
    constexpr float toad = 1.5f, away = 0.75f;

    for (const float rate : { 30.0f, 144.0f }) {
        Course course;
        PutLawn(course);
        PutToad(course, { 0, 0, toad }).Define("FORCED;DONOTHING;SEE_DIST 0");
        Pilot                  pilot(course, { .FramesPerSecond = rate });
        const CreaturesMove_G& enemy = AwaitCreature(pilot, "TOAD");

        // Passes the point without stopping, since the speed he has there is what lengthens the
        // reach.
        pilot.RunThrough({ 0, 0, toad - away }, 0.02f);
        pilot.Press(Key::Context);
        pilot.Until(
            "strike it", [&] { return IsStruck(enemy); }, 0.5f);
    }
}

TEST(Punch, ComesBeforeTakingWhatLiesThereWhileAnEnemyIsUponHim)
{
    // The flail is always there to be taken, so the frog decides. One that has seen him counts at
    // 0.6 but not at 0.9; one that hasn't counts at 0.3, where they touch, but not at 0.5. Dazed
    // or unable to feel a blow, it doesn't count at all.
    constexpr struct {
        const char* What;
        float       Distance;
        const char* Nature;
        bool        IsDazed, Strikes;
    } cases[] = {
        { "at his heel", 0.3f, "", false, true },
        { "a step away", 0.6f, "", false, true },
        { "farther", 0.9f, "", false, false },
        { "dazed", 0.3f, "", true, false },
        { "hasn't seen him, but touches him", 0.3f, ";SEE_DIST 0", false, true },
        { "hasn't seen him", 0.5f, ";SEE_DIST 0", false, false },
        { "doesn't feel it", 0.3f, ";NO_PUNCH_IMPACT", false, false },
    };
    for (const auto& [what, distance, nature, isDazed, strikes] : cases) {
        Course course;
        PutLawn(course);
        PutCarriable(course, Carriable::Flail, { 0, 0, 0.2f });
        PutFrog(course, { 0, 0, -distance }).Define(std::string("FORCED;DONTMOVE;STAY_ATTACK;BOUNCE_ATTACK 0;DAZED 9") + nature);
        Pilot            pilot(course);
        CreaturesMove_G& frog = AwaitCreature(pilot, "FROG");
        // The frog needs time to notice him, which the cases without SEE_DIST 0 depend on.
        pilot.Wait(2.5f);
        if (isDazed)
            frog.SetState(State::Dazed);
        pilot.Wait(0.1f);

        pilot.Press(Key::Context);
        // One press does exactly one of the two, so both are checked: neither a blow with the
        // flail taken as well, nor nothing at all.
        EXPECT_EQ(pilot.WasIn(State::Punch), strikes) << what;
        EXPECT_EQ(pilot.WasIn(State::CarryStart), !strikes) << what;
    }
}

TEST(Punch, ComesBeforeTakingAnythingButAWeaponWhileAnEnemyIsNear)
{
    // Here the sack lies at his side. A frog at 0.95 comes first, before or behind him, unless he
    // steers away from it; at 1.6 it no longer matters. The flail is taken even with the frog at
    // 0.95, as it is a weapon.
    constexpr struct {
        Carriable What;
        float     Ahead;
        bool      Strikes;
        Vec3f     Steering{};
    } cases[] = {
        { Carriable::Sack, 0.95f, true },
        { Carriable::Sack, -0.95f, true },
        { Carriable::Sack, -0.95f, false, { 1, 0, 1 } },  // he leaves it behind
        { Carriable::Sack, 1.6f, false },
        { Carriable::Flail, 0.95f, false },
    };
    for (const auto& [what, ahead, strikes, steering] : cases) {
        Course course;
        PutLawn(course);
        PutCarriable(course, what, { 0.2f, 0, 0 });
        PutFrog(course, { 0, 0, ahead }).Define("FORCED;DONTMOVE;STAY_ATTACK;BOUNCE_ATTACK 0");
        Pilot pilot(course);
        AwaitCreature(pilot, "FROG");
        pilot.Wait(2.6f);

        pilot.Steer(steering);
        pilot.Press(Key::Context);
        pilot.Steer({});
        EXPECT_EQ(pilot.WasIn(State::Punch), strikes) << ahead;
        EXPECT_EQ(pilot.WasIn(State::CarryStart), !strikes) << ahead;
        if (strikes) {
            pilot.Wait(0.2f);
            // The factor takes care of the side: for a frog at -0.95 his z has to be below -0.9,
            // for one at 0.95 above 0.9.
            EXPECT_GT(pilot.GetMover().GetForwardXZ().z * ahead, 0.9f * std::abs(ahead)) << "he faces it";
        }
    }
}

TEST(Punch, GivesWayToTakingWhatABeatenEnemyHasDropped)
{
    // In every case the thing wins, whatever else differs, because the enemy is already beaten.
    // The stick at rest is the zero vector.
    constexpr struct {
        const char* What;
        Carriable   Thing;
        Vec3f       Steering;
        const char* Nature;
        bool        IsToBring = false;
    } cases[] = {
        { "at his heel", Carriable::Sack, {}, "" },
        { "he has to bring it", Carriable::Sack, {}, "", true },
        { "he turns away from it", Carriable::Sack, { 0, 0, 1 }, "" },
        { "it doesn't feel a blow", Carriable::Sack, {}, ";NO_PUNCH_IMPACT" },
        { "it is a weapon", Carriable::Flail, {}, "" },
    };
    // Both states are tried with each case, as a frog that is just being hit and one that is dazed
    // must give way alike.
    for (const State beaten : { State::ImpactEnemies, State::Dazed })
        for (const auto& [what, thing, steering, nature, isToBring] : cases) {
            Course course;
            PutLawn(course);
            PutCarriable(course, thing, { 0, 0, 0.2f });
            if (isToBring)
                PutErrand(course, Below, Errand::CarryNamed, { 0, 0, 4 }, { .Defines = Rules{ Rule::AutoStart }, .Text = -1 }, "IT_SACK");
            PutFrog(course, { 0, 0, -0.3f }).Define(std::string("FORCED;DONOTHING;SEE_DIST 0;DAZED 9") + nature);
            Pilot            pilot(course);
            CreaturesMove_G& frog = AwaitCreature(pilot, "FROG");
            frog.SetState(beaten);
            pilot.Wait(0.2f);
            // Checks the setting before the press: the errand runs in the one case that asks for
            // it and in no other, or that case would prove nothing.
            ASSERT_EQ(MissionManager_G::Get().IsMissionTypeRunning(MissionType::Switch), isToBring);

            pilot.Steer(steering);
            pilot.Press(Key::Context);
            pilot.Steer({});
            EXPECT_FALSE(pilot.WasIn(State::Punch)) << what;
            EXPECT_TRUE(pilot.WasIn(State::CarryStart)) << what;
        }
}

TEST(Punch, ComesAtOnceAndLeavesHimWhatHeBrings)
{
    Course course;
    PutLawn(course);
    PutCarriable(course, Carriable::Sack, { 0, 0, 0.3f });
    PutErrand(course, Below, Errand::CarryNamed, { 0, 0, 4 }, { .Defines = Rules{ Rule::AutoStart }, .Text = -1 }, "IT_SACK");
    // Far enough behind to leave the picking up alone; it is brought near only once he has the
    // sack.
    PutFrog(course, { 0, 0, -1.5f }).Define("FORCED;DONOTHING;SEE_DIST 0");
    Pilot pilot(course);
    PickUp(pilot, "IT_SACK");
    pilot.Wait(0.5f);
    CreaturesMove_G& frog = AwaitCreature(pilot, "FROG");
    // Placed by where he stands and looks now, since picking up the sack may have moved and turned
    // him.
    frog.Teleport(pilot.GetPosition() + pilot.GetMover().GetForwardXZ() * 0.3f);
    pilot.Press(Key::Context);
    pilot.Until(
        "strike it", [&] { return IsStruck(frog); }, 0.5f);
    // He must be back to carrying afterwards, and not merely have struck: the sack stays in his
    // hands through the blow.
    pilot.WaitFor(State::CarryWait);
    EXPECT_TRUE(pilot.GetMover().GetLoad());
}

TEST(Flail, IsForTheEnemyBehindToo)
{
    Course course;
    PutLawn(course);
    PutCarriable(course, Carriable::Flail, { 0, 0, 0.3f });
    PutFrog(course, { 0, 0, -1 }).Define("FORCED;DONOTHING;SEE_DIST 0;STICK_IMPACT 0.5");
    Pilot pilot(course);
    PickUp(pilot, "IT_FLAIL");
    pilot.Wait(0.5f);
    CreaturesMove_G& frog = AwaitCreature(pilot, "FROG");
    // Behind him as he now stands, so the blow with the flail has to find it by itself, as the
    // stick is at rest.
    frog.Teleport(pilot.GetPosition() - pilot.GetMover().GetForwardXZ() * 0.35f);

    pilot.Press(Key::Context);
    pilot.WaitFor(State::CarryWait);
    EXPECT_TRUE(IsStruck(frog));
}

TEST(Flail, IsToBePutDownBeforeADash)
{
    Course course;
    PutLawn(course);
    PutCarriable(course, Carriable::Flail, { 0, 0, 0.3f });
    Pilot pilot(course);
    // Gives the hint a text of its own, by which the checks below can tell it from others and from
    // none.
    Language_K::AddText(TextId::FullHands, "Free your hands!");
    PickUp(pilot, "IT_FLAIL");
    pilot.Steer(K_ForwardAxis);
    pilot.Wait(0.5f);
    // Merely walking with the flail must not bring up the hint.
    EXPECT_NE(ScriptMgr().Hud->GetInGameText(), "Free your hands!");

    // Dash is held while he strikes with the flail. Someone who is using his weapon shouldn't be
    // told to put it down.
    pilot.Hold(Key::Dash);
    pilot.Press(Key::Context);
    pilot.Release(Key::Dash);
    pilot.WaitFor(State::CarryWalk);
    EXPECT_NE(ScriptMgr().Hud->GetInGameText(), "Free your hands!") << "he has just used it";

    constexpr int warning = 1;
    Language_K::AddText(warning, "Watch out for the stoat!");
    // A text already on show has to stay when he presses the dash key; the hint must not push it
    // aside.
    ScriptMgr().Hud->ShowInGameText(warning, 1);
    pilot.Press(Key::Dash);
    EXPECT_EQ(ScriptMgr().Hud->GetInGameText(), "Watch out for the stoat!") << "he needs it now";
    // The warning has to be gone first, or the next press would meet it again and the hint
    // couldn't appear.
    pilot.Until("have read it", [] { return ScriptMgr().Hud->GetInGameText().empty(); });

    pilot.Press(Key::Dash);
    pilot.Wait(0.2f);
    EXPECT_EQ(ScriptMgr().Hud->GetInGameText(), "Free your hands!");
    pilot.Press(Key::Fight);
    pilot.Wait(1);
    // With the flail put down the hint has lost its point, so it must go too and not wait for its
    // time to run out.
    EXPECT_FALSE(pilot.GetMover().GetLoad());
    EXPECT_EQ(ScriptMgr().Hud->GetInGameText(), "") << "they are free";
}

TEST(Punch, FollowsWhomHeThrowsBackSoThatOneOfTheNextQuickBlowsLands)
{
    constexpr float beat = 0.3f, seconds = 2;

    for (const float rate : { 30.0f, 144.0f }) {
        Course course;
        PutLawn(course);
        // The beetle is thrown back by each blow, so the next one lands only if he goes after it.
        PutBeetle(course, { 0, 0, 0.35f }).Define("FORCED;DONOTHING;SEE_DIST 0;PUNCH_EJECT 0.3 0.4 0.9");
        Pilot                  pilot(course, { .FramesPerSecond = rate });
        const CreaturesMove_G& beetle = AwaitCreature(pilot, "BEETLE");

        int         blows = 0;
        const float end   = pilot.GetTime() + seconds;
        for (bool isStruck = false; pilot.GetTime() < end; pilot.RunFrame()) {
            // Down for the first half of each 0.3 seconds, which makes about seven presses in the
            // two seconds.
            pilot.GetPad().Hold(Key::Context, std::fmod(pilot.GetTime(), beat) < beat / 2);
            // Counts the start of an impact, not its frames. The left side runs first and yields
            // the old value while storing the new, which the right side then reads: false before
            // and true now adds one.
            blows += !std::exchange(isStruck, IsStruck(beetle)) && isStruck;
        }
        // Two of about seven are enough, as the blows between may fall while he is still catching
        // up.
        EXPECT_GE(blows, 2) << "at " << rate;
    }
}
