/*
 * Plays short scenes on small courses and checks how the hero moves and what he suffers: steering
 * by the camera, being noticed, being pushed or thrown back, and being teleported. A test lays out
 * its course first and then sets a pilot on it, who works the pad and lets time pass. Where the
 * pad can't bring a situation about, the test calls the hero's mover directly. Levels and states
 * change with time, so the checks depend on the waits before them.
 */
#include "Creatures/Player_G.h"
#include "Movement/PlayerMove_G.h"
#include "Pieces/Enemies.h"
#include "Pieces/Springs.h"
#include "game/Pilot/Enemies.h"
#include "game/Playing.h"

namespace {

// The pilot's mover has to be a player's, because the result of the cast is dereferenced
// unchecked.
PlayerMove_G& GetPlayerMover(Pilot& pilot)
{
    return *pilot.GetMover().AsPlayerMove();
}

/// Any agent will do for somebody who watches.
HandleTo<Agent_K> GetAgent(Pilot& pilot, const char* name)
{
    return pilot.Find(name)->AgentHdl.Get();
}

}  // namespace

TEST(PlayersPad, SteersAsTheCameraLooks)
{
    Course course;
    PutLawn(course);
    Pilot pilot(course);
    // The camera turns for 0.6 seconds and then gets a second to settle, so that the direction
    // taken below still holds when he steers.
    pilot.GetPad().SetCameraStick(1, 0);
    pilot.Wait(0.6f);
    pilot.GetPad().SetCameraStick(0, 0);
    pilot.Wait(1);
    const Vec3f ahead = (pilot.GetPosition() - pilot.GetEye()).ProjectOnPlane(K_UpAxis).Normalize();
    // Makes sure that the camera did turn: below 0.9 means more than about 26 degrees off the z
    // axis. Without this, steering along the world's axes could pass too.
    ASSERT_LT(ahead.z, 0.9f);

    pilot.GetPad().SetStick(0, 0.5f);
    pilot.RunFrame();
    EXPECT_LT(Vec3f::Distance(GetPlayerMover(pilot).ReadPad().Move, ahead * 0.5f), 0.08f);
    // A stick in the corner has length 1.41, yet the move is expected to have length 1, midway
    // between ahead and right.
    pilot.GetPad().SetStick(1, 1);
    pilot.RunFrame();
    EXPECT_LT(Vec3f::Distance(GetPlayerMover(pilot).ReadPad().Move, (ahead + ahead.Cross(K_UpAxis)).Normalize()), 0.16f);
}

TEST(PlayersSight, FillsFasterNearbyHoldsAndDrains)
{
    Course course;
    PutLawn(course);
    PutLever(course, { 0.4f, 0, 0 }).Named("Near");
    PutLever(course, { 5, 0, 0 }).Named("Far");
    Pilot         pilot(course);
    PlayerMove_G& hero = GetPlayerMover(pilot);

    // Each watcher looks on for half its own filling time. The second round expects 0.5 again and
    // not 1, so the levels of the two rounds must not add up.
    for (const auto& [name, time] : { std::pair{ "Far", Tuning::SightFarTime }, { "Near", Tuning::SightNearTime } }) {
        hero.SetChasedByGuard(true, GetAgent(pilot, name));
        // The same watcher reported twice has to count once, as the single false below must leave
        // no watcher.
        hero.SetChasedByGuard(true, GetAgent(pilot, name));
        pilot.Wait(hero.GetParam(time) / 2);
        pilot.TakePicture(std::string("watched") + name);
        EXPECT_NEAR(hero.SightLevel, 0.5f, 0.04f) << name;
        hero.SetChasedByGuard(false, GetAgent(pilot, name));
        EXPECT_FALSE(hero.HasSightWatchers());
    }
    pilot.Wait(hero.GetParam(Tuning::SightHoldTime));
    EXPECT_NEAR(hero.SightLevel, 0.5f, 0.04f);
    // The decay time is that of a full level: a quarter of it takes off 0.25, so 0.5 falls to
    // 0.25.
    pilot.Wait(hero.GetParam(Tuning::SightDecayTime) / 4);
    EXPECT_NEAR(hero.SightLevel, 0.25f, 0.04f);

    hero.SetChasedByGuard(true, GetAgent(pilot, "Near"));
    pilot.WaitFor(State::SeenByHuman, hero.GetParam(Tuning::SightNearTime));
}

TEST(PlayersRoom, IsKeptBySoftPushes)
{
    Course course;
    PutLawn(course);
    Pilot         pilot(course);
    PlayerMove_G& hero = GetPlayerMover(pilot);

    constexpr float radius = 0.3f;
    pilot.Until(
        "be pushed out", [&] { return pilot.GetPosition().GetNorm() > radius; }, 2,
        [&] { hero.PushAwayFrom({}, radius, pilot.GetStep(), 10); });
    pilot.Wait(1);
    const Vec3f rest = pilot.GetPosition();
    // The centre is 0.33 above him and the radius 0.3, so he is out of reach and even a step of a
    // whole second must not move him.
    hero.PushAwayFrom(rest + K_UpAxis * radius * 1.1f, radius, 1, 10);
    pilot.Wait(0.5f);

    EXPECT_LT(Vec3f::Distance(pilot.GetPosition(), rest), 0.001f);
    EXPECT_LT(rest.GetNorm(), 3 * radius);
}

TEST(PlayersRoom, WhoLandsOnAnothersHeadTeetersAndSlipsOff)
{
    Course course;
    PutLawn(course);
    Pilot       pilot(course, { .Play = "PlayLevelMulti COURSE P_PAKO P_VESK_M" });
    const Vec3f cousin = Friends_G::GetPlayer(1)->GetNode()->GetWorldPosition();

    // Almost balanced, 2 mm off the other's middle. He must end on the lawn at height 0, not on
    // the head.
    pilot.GetMover().TeleportAndHold(cousin + Vec3f{ 0.002f, 0.19f, 0 });
    pilot.Wait(2);

    EXPECT_THAT(pilot.GetStates(), PassesThrough(State::Repulsed, State::Wait));
    EXPECT_NEAR(pilot.GetPosition().y, 0, 0.002f);
    EXPECT_EQ(pilot.GetLifeLost(), 0);
}

TEST(PlayersRoom, IsFoundAgainByWhoIsInsideABeastAtAWall)
{
    // The beast's centre is 0.09 from the face of the wall, less than the 0.11 that counts as out.
    // So he can't get free by going straight back, only sideways or forwards.
    constexpr float wall = 0.95f, beast = 0.86f, isOut = 0.11f;
    for (const char* const name : { "DUCK", "FROG" }) {
        Course course;
        PutLawn(course);
        PutBlock(course, { -1, 0, wall }, { 1, 0.6f, 1.2f });
        PutDuck(course, { 0, 0, beast }, K_Pi / 2, "FORCED;DONOTHING");
        PutFrog(course, { 0.5f, 0, beast }, K_Pi / 2).Define("FORCED;DONOTHING;SEE_DIST 0");
        Pilot                  pilot(course);
        const CreaturesMove_G& other = AwaitCreature(pilot, name);
        for (const Vec3f& steering : { Vec3f{}, K_ForwardAxis })
            for (const float behind : { 0.05f, 0.02f, -0.02f }) {
                pilot.GetMover().Teleport(other.GetPosition() + K_ForwardAxis * behind);
                pilot.Until(
                    std::string("leave the ") + name, [&] { return pilot.GetDistanceTo(other.GetPosition()) > isOut; }, 1,
                    [&] { pilot.Steer(steering); });
                pilot.Steer({});
                pilot.Wait(0.5f);
            }
    }
}

TEST(PlayersTouch, OfAThornyThingHurtsAndOfARepellingOneDoesNot)
{
    for (const GroundBehaviour behaviour : { GroundBehaviour::Hurts, GroundBehaviour::Repels }) {
        Course course;
        PutLawn(course);
        course.AddProp("BURR", Shape().Use("PAINT").Ball({ 0, 0.1f, 0 }, { 0.1f, 0.1f, 0.1f }),
                       { .Spheres = { { "SPINES", { 0, 0.1f, 0, 0.1f }, ToSurfaceFlags(behaviour) } } });
        course.Put("BURR", { 0, 0, 1 });
        Pilot pilot(course);

        pilot.Until(
            "be thrown back", [&] { return pilot.GetMover().Heading.z < -0.1f; }, 3, [&] { pilot.Steer(K_ForwardAxis); });
        pilot.Steer({});
        pilot.WaitFor(State::Wait, 3);

        EXPECT_EQ(pilot.GetLifeLost() > 0, behaviour == GroundBehaviour::Hurts);
        // The ball begins at z 0.9, so he must come to rest clear of it and not merely have been
        // turned round.
        EXPECT_LT(pilot.GetPosition().z, 0.8f);
    }
}

TEST(PlayersTeleport, TakesHimToAPlaceByNumberOrName)
{
    Course course;
    PutLawn(course);
    const Spot places = course.Mark("DUMMY_TELEP", {});
    places.Mark("WELL", { 2, 0, 0 });
    places.Mark("GATE", { 0, 0, 3 });
    Pilot pilot(course);

    pilot.Command("ActiveTeleport");
    // Numbers count from zero in the order of marking: 1 is the second place, GATE.
    for (const auto& [word, place] : { std::pair{ "1", "GATE" }, { "WELL", "WELL" } }) {
        pilot.Command(std::string("GotoDummyTeleport ") + word);
        pilot.Until("arrive", [&, place = place] { return pilot.GetDistanceTo(place) < 0.01f && pilot.GetState() == State::Wait; });
    }
}
