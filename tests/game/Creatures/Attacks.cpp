// Each enemy of the sample gets him once, misses him once, and is beaten.

#include "Animation/Skel_K.h"
#include "Cast/Beasts/Moor.h"
#include "Creatures/Creatures_G.h"
#include "Creatures/EnemyDummyGen.h"
#include "Flow/ScriptManager_G.h"
#include "Interface/GlobalInGameDatas_G.h"
#include "Kernel/Language_K.h"
#include "Movement/PlayerMove_G.h"
#include "Pieces/Carriables.h"
#include "Pieces/Enemies.h"
#include "Pieces/Pickups.h"
#include "Pieces/Waypoints.h"
#include "Vocabulary/Texts.h"
#include "game/Camera/Watching.h"
#include "game/Pilot/Carrying.h"
#include "game/Pilot/Enemies.h"
#include "game/Pilot/Missions.h"
#include "game/Pilot/Things.h"
#include "game/Playing.h"

namespace {

struct Meadow : Course {
    Meadow() { PutLawn(*this); }
};

/// Of that state's telling moment.
void Picture(Pilot& pilot, const std::string& name, State state, float time)
{
    // The state is awaited once and not checked again after the pause, so time must be shorter
    // than the state lasts, or the picture bears the name of a state that is already over.
    AwaitState(pilot, name, state);
    pilot.Wait(time);
    pilot.TakePicture(name + "_" + std::string(GetStateInfo(state).Name));
}

// True if the part has a curve in this animation whose first key is 0. A part without a curve
// counts as showing. A matching curve needs at least one key, since its front is read unasked.
bool IsHiddenAtFirst(const std::string& part, const writer::Animation& animation)
{
    return std::ranges::any_of(animation.Parts, [&](const auto& curve) { return curve.Name == part && curve.Keys.front().Value == 0; });
}

/// At the sight of him.
bool CriesOut(const CreaturesMove_G& enemy)
{
    constexpr Name_K noticeSound = 2;

    const Creatures_G& creature = *enemy.GetCreature();
    const Skel_K&      skeleton = *creature.GetSkeleton();
    // The sound is looked for on this skeleton's own HIPS bone, so the same cry from a second
    // creature is not asked about.
    return creature.IsSoundPlaying(noticeSound, nullptr, { skeleton.GetHandle(), skeleton.FindBoneIndex(K_NameCrc("HIPS")) });
}

/// The "!" over its head.
bool ShowsAlarm(const CreaturesMove_G& enemy)
{
    constexpr float least = 0.5f;

    const Skel_K& skeleton = *enemy.GetCreature()->GetSkeleton();
    // A unit vector sent through the bone's matrix comes back as long as the bone is scaled along
    // it, however the creature is turned. A bone shrunk to 0.2 gives 0.2 and counts as no alarm,
    // one at full size gives 1 and does.
    return skeleton.GetBone(skeleton.FindBoneIndex(K_NameCrc("ALERT")))->GetWorldMatrix().TransformVector(K_UpAxis).GetNorm() > least;
}

/// He lets the attack begin, and runs.
void RunFrom(Pilot& pilot, const std::string& name, State attack, const Vec3f& way)
{
    // Forgetting comes first, so that GetLifeLost afterwards speaks of this attack alone and not
    // of an earlier hit.
    pilot.Forget();
    AwaitState(pilot, name, attack);
    // This ends when the attack gives way to any other state, a successful one too. Whether he got
    // away is therefore for the caller to check, by the life he has lost.
    pilot.Until(
        "outrun it", [&] { return FindCreature(pilot, name)->GetState() != attack; }, 5, [&] { pilot.Steer(way); });
    // Without this he would run on after the attack, and the next step of the test would begin
    // from who knows where.
    pilot.Steer({});
}

}  // namespace

TEST(Beetle, BitesWhoStaysAndFallsToTwoPunches)
{
    Meadow course;
    PutStar(PutBeetle(course, { 0.3f, 0, 1 }), {});
    Pilot pilot(course);
    // The star belongs to the beetle's spawn point and mustn't lie about while the beetle lives.
    // At the end FindFreeCollectable has to come back empty, so the star has been given out by
    // then.
    EXPECT_FALSE(IsThere(pilot, "IT_STAR"));

    Picture(pilot, "BEETLE", State::Notice, 0.2f);
    EXPECT_TRUE(CriesOut(*FindCreature(pilot, "BEETLE")));
    RunFrom(pilot, "BEETLE", State::NearAttack, { -1, 0, 0 });
    EXPECT_EQ(pilot.GetLifeLost(), 0);

    pilot.RunThrough({ 0, 0, 0.3f });  // back into its sight
    pilot.Steer({});
    Picture(pilot, "BEETLE", State::NearAttack, 0.4f);
    AwaitState(pilot, "BEETLE", State::AttackSuccess);
    EXPECT_EQ(pilot.GetLifeLost(), 1);

    // The words are put into the text table before the blow, so that what the HUD shows can be
    // compared with something known. The same words are then asked for three times: while it
    // flies, after it has landed, and while it is dazed.
    Language_K::AddText(TextId::StrikeAgain, "Strike again!");
    Strike(pilot, "BEETLE");
    EXPECT_EQ(FindCreature(pilot, "BEETLE")->GetState(), State::ImpactEjectEnemies);
    EXPECT_EQ(ScriptMgr().Hud->GetInGameText(), "Strike again!") << "while he can still run after it";
    pilot.Until("see it land", [&] { return FindCreature(pilot, "BEETLE")->AnimId == Anim::EjectLand; });
    pilot.Wait(0.1f);
    EXPECT_EQ(ScriptMgr().Hud->GetInGameText(), "Strike again!") << "while he can still make use of it";
    Picture(pilot, "BEETLE", State::Dazed, 0.3f);
    EXPECT_EQ(ScriptMgr().Hud->GetInGameText(), "Strike again!");
    Beat(pilot, "BEETLE");
    EXPECT_TRUE(GetSpawnPoint(pilot, "BEETLE").IsFinished());
    EXPECT_EQ(GetSpawnPoint(pilot, "BEETLE").FindFreeCollectable(), nullptr);
    EXPECT_THAT(pilot.GetErrors(), IsEmpty());
}

TEST(Beetle, LeavesWhoWasBittenAloneForAWhile)
{
    Meadow course;
    PutBeetle(course, { 0.3f, 0, 1 });
    Pilot pilot(course);

    pilot.Until("be bitten", [&] { return pilot.GetLifeLost() == 1; });
    // The grace is timed from when he stands again, not from the bite, so the length of his fall
    // doesn't count towards it.
    pilot.WaitFor(State::Wait);
    const float start = pilot.GetTime(), peace = pilot.GetMover().AsPlayerMove()->EnemyGraceTime;
    pilot.GetMover().MoveFlags.Set(MoveFlag::ChargeHit);  // by another, whose attack began before the bite
    AwaitState(pilot, "BEETLE", State::NearAttack);
    // Still the one bite from above: the flag set by hand has cost him nothing during the grace.
    EXPECT_EQ(pilot.GetLifeLost(), 1);
    EXPECT_GT(peace, 1);
    // The beetle's next attack marks the end of its patience. With a grace of 2 seconds it mustn't
    // come before 1.9; the tenth allows for the frames in which the states are noticed.
    EXPECT_GT(pilot.GetTime() - start, peace - 0.1f);
}

TEST(Beetle, LosesWhoGetsAwayAndGoesBackToItsRound)
{
    Meadow course;
    PutBeetle(course, { 0, 0, 1 }).Define("FORCED;ALARM");
    Pilot pilot(course);

    AwaitState(pilot, "BEETLE", State::Notice);
    const CreaturesMove_G& beetle = *FindCreature(pilot, "BEETLE");
    pilot.Until("hear the alarm", [&] { return beetle.AnimId == Anim::Alarm; });
    // The chase is already its order while the alarm is still being played, so the alarm is no
    // pause in which it might forget him.
    EXPECT_EQ(beetle.GetCurrentOrderType(), OrderType::Chase);

    // Nothing is awaited after the walk: by the time he arrives, the beetle must already have
    // given up and dropped its Noticed flag.
    pilot.WalkTo({ 4, 0, -1 });
    EXPECT_EQ(beetle.GetCurrentOrderType(), OrderType::GoRound);
    EXPECT_FALSE(beetle.MoveFlags.Has(MoveFlag::Noticed));
}

TEST(Vermin, StandAroundWhoWasBittenAndNotInHimNorInEachOther)
{
    constexpr float room    = 0.16f;  // more than when they touch
    constexpr float passing = 0.3f;   // seconds: who comes running brushes past another one

    // A coarse and a fine step, since creatures that are pushed apart once a frame could behave
    // differently at 20 frames a second than at 144.
    for (const float rate : { 20.0f, 144.0f }) {
        Meadow      course;
        const char* names[] = { "ONE", "TWO", "THREE", "TOAD" };
        PutBeetle(course, { 0.3f, 0, 1 }).Named(names[0]);
        PutBeetle(course, { 0.1f, 0, 1.1f }).Named(names[1]);
        PutBeetle(course, { -0.4f, 0, 0.9f }).Named(names[2]);
        PutToad(course, { 0, 0, 0.6f }, K_Pi).Define("SEE_DIST 0");
        Pilot pilot(course, { .FramesPerSecond = rate });
        pilot.Until("be bitten", [&] { return pilot.GetLifeLost() > 0; });
        pilot.WaitFor(State::Wait);
        // Where the toad stands once he has been bitten. The beetles that gather afterwards may
        // not shove it further than 0.01 from here.
        const Vec3f post = pilot.Locate(names[3]);
        pilot.Wait(2);

        // Crowded means within room of him or of any other of the four. Names are compared as
        // pointers, which works because both sides come from the same array; a name passed from
        // elsewhere would find itself at distance 0 and always be crowded.
        const auto isCrowded = [&](const char* name) {
            const Vec3f place = FindCreature(pilot, name)->GetPosition();
            return pilot.GetDistanceTo(place) <= room || std::ranges::any_of(names, [&](const char* other) {
                       return name != other && Vec3f::Distance(place, FindCreature(pilot, other)->GetPosition()) <= room;
                   });
        };
        // Over one second the time of each crowded frame is added up, once per frame however many
        // are too close. Counting seconds instead of frames makes one limit fit both rates: at 20
        // frames a second 5 crowded frames make 0.25 and pass, at 144 it takes 44 of them to go
        // beyond 0.3.
        float crowded = 0;
        for (const float end = pilot.GetTime() + 1; pilot.GetTime() < end; pilot.RunFrame())
            crowded += std::ranges::any_of(names, isCrowded) ? pilot.GetStep() : 0;
        EXPECT_LT(crowded, passing) << "at " << rate;
        EXPECT_LT(Vec3f::Distance(pilot.Locate(names[3]), post), 0.01f) << "it keeps its post";
    }
}

TEST(Frog, LandsOnWhoStaysAndFallsToTwoPunches)
{
    Meadow course;
    PutFrog(course, { 0.3f, 0, 1 }).Define("FORCED;SEE_DIST 2");
    Pilot pilot(course);

    // The first leap is outrun on a slant, away from the frog. RunFrom lets go of the stick at the
    // end, so he stands still for the second leap, which has to hit.
    RunFrom(pilot, "FROG", State::AttackBounce, { -0.7f, 0, -0.7f });
    EXPECT_EQ(pilot.GetLifeLost(), 0);

    Picture(pilot, "FROG", State::AttackBounce, 0.5f);
    AwaitState(pilot, "FROG", State::AttackSuccess);
    EXPECT_EQ(pilot.GetLifeLost(), 1);

    Strike(pilot, "FROG");
    EXPECT_EQ(FindCreature(pilot, "FROG")->GetState(), State::ImpactEjectEnemies);
    Picture(pilot, "FROG", State::Dazed, 0.3f);
    Beat(pilot, "FROG");
    EXPECT_TRUE(GetSpawnPoint(pilot, "FROG").IsFinished());
}

TEST(Toad, HitsWhoStandsInTheOpenAndNotWhoIsBehindAWall)
{
    Meadow course;
    PutToad(course, { 0.3f, 0, 1.2f }, K_Pi).Define("FORCED");  // also unseen
    // The wall covers x from -1.3 to -0.4 at z from 0.3 to 0.45. Seen from the toad, the line to
    // (-1, 0, 0) crosses it at x between about -0.5 and -0.7, while the line to the origin passes
    // at about 0.1, in the open. So the same toad can hit him at one place and not at the other.
    PutBlock(course, { -1.3f, 0, 0.3f }, { -0.4f, 0.6f, 0.45f });
    Pilot pilot(course);

    Picture(pilot, "TOAD", State::AttackThrow, 0.7f);
    pilot.WaitFor(State::Impact, 1);
    pilot.WaitFor(State::Wait);
    EXPECT_EQ(pilot.GetLifeLost(), 1);

    pilot.WalkTo({ -1, 0, 0 });
    // The hit from the open is wiped out here, or the zero below could never be met.
    pilot.Forget();
    pilot.Wait(6);
    // It is still spitting after six seconds, so he is unhurt because of the wall and not because
    // the toad has given up.
    EXPECT_EQ(FindCreature(pilot, "TOAD")->GetState(), State::AttackThrow);
    EXPECT_EQ(pilot.GetLifeLost(), 0);

    pilot.WalkTo({ 0, 0, 0 }, 0.2f);
    Beat(pilot, "TOAD");
    EXPECT_TRUE(GetSpawnPoint(pilot, "TOAD").IsFinished());
}

TEST(Toad, ShowsNothingOfItsBubblesBeforeItSpits)
{
    const Beast toad = MakeToad();
    // Each animation is asked, not just the one in which it spits: a slimy part that has no curve
    // in one of them would stand there in full view, and IsHiddenAtFirst says no to that.
    for (const writer::Skin::Part& part : toad.Body.Skin.Parts)
        for (const auto& [number, animation] : toad.Body.Animations)
            EXPECT_TRUE(part.Material != "SLIME" || IsHiddenAtFirst(part.Name, animation)) << part.Name << " in animation " << number;
}

TEST(Toad, MissesWhoRunsAsideWhenItsBubbleIsLarge)
{
    // Seconds since the throw began. He stands still for the first 0.55, runs sideways for the
    // remaining 0.75, and what he has lost is counted at 1.3.
    constexpr float bubble = 0.55f, spitOver = 1.3f;
    for (const float distance : { 1.2f, 1.8f })
        for (const float rate : { 30.0f, 144.0f }) {
            Meadow course;
            PutToad(course, { 0, 0, distance }, K_Pi);
            Pilot pilot(course, { .FramesPerSecond = rate });

            AwaitState(pilot, "TOAD", State::AttackThrow);
            pilot.Wait(bubble);
            pilot.Steer({ 1, 0, 0 });
            pilot.Wait(spitOver - bubble);
            EXPECT_EQ(pilot.GetLifeLost(), 0) << distance << " away, at " << rate;
        }
}

TEST(Toad, IsReachedUnhurtByWhoRunsAtItAtASlant)
{
    // He keeps 30 degrees off the straight line all the way, so about 0.87 of each step brings him
    // nearer and half of it goes sideways. From 1.8 to 0.35 away that makes a path of roughly 1.7.
    constexpr float slant = 30 * K_Pi / 180, within = 0.35f;
    for (const float rate : { 15.0f, 30.0f, 144.0f }) {
        Meadow course;
        PutToad(course, { 0, 0, 1.8f }, K_Pi);
        Pilot pilot(course, { .FramesPerSecond = rate });

        AwaitState(pilot, "TOAD", State::AttackThrow);
        pilot.Until(
            "reach it", [&] { return pilot.GetDistanceTo("TOAD") < within; }, 5,
            [&] {
                // The way is taken anew while he runs, since the direction to the toad turns as he
                // passes round it. Height is left out before normalizing, so a difference in level
                // doesn't slow him. The length can't come near zero, because the run ends at 0.35.
                const Vec3f way = pilot.Locate("TOAD") - pilot.GetPosition();
                pilot.Steer(Quat::SetAxisAngle(slant, K_UpAxis).RotateVec3(Vec3f{ way.x, 0, way.z }.Normalize()));
            });
        EXPECT_EQ(pilot.GetLifeLost(), 0) << "at " << rate;
    }
}

TEST(Tup, RunsOverWhoStaysAndFallsToTheFlail)
{
    Meadow course;
    PutTup(course, { 0.3f, 0, 3.2f }, 0, 0.3f).Define("FORCED");
    PutCarriable(course, Carriable::Flail, { 0, 0, -0.5f });
    Pilot pilot(course);

    pilot.WalkTo({ 0, 0, 1.7f });
    Picture(pilot, "TUP", State::AttackCharge, 0.6f);
    DodgeCharge(pilot, "TUP");
    // The dodged charge ends in a slide and costs nothing. For the next one he stays where he is,
    // and it has to end in the impact, then the success, and cost one life.
    AwaitState(pilot, "TUP", State::AttackChargeSlide);
    EXPECT_EQ(pilot.GetLifeLost(), 0);

    AwaitState(pilot, "TUP", State::AttackChargeImpact);
    AwaitState(pilot, "TUP", State::AttackSuccess);
    EXPECT_EQ(pilot.GetLifeLost(), 1);

    PickUp(pilot, "IT_FLAIL");
    Beat(pilot, "TUP");
    EXPECT_TRUE(GetSpawnPoint(pilot, "TUP").IsFinished());
}

TEST(Tup, TakesARunUpForEachChargeAndAnnouncesIt)
{
    constexpr float nearest = 0.6f;  // there is time to step aside

    Meadow course;
    PutTup(course, { 0, 0, 1.3f }, 0, 0.3f).Define("FORCED");
    Pilot pilot(course);
    for (int charge = 0; charge < 2; ++charge) {
        AwaitState(pilot, "TUP", State::AttackCharge);
        const CreaturesMove_G& tup = *FindCreature(pilot, "TUP");
        // Checked for both charges. The first begins from where the tup was put, but the second
        // follows an impact right at him, so it must have backed off again by itself.
        EXPECT_GT(Vec3f::Distance(tup.GetPosition(), pilot.GetPosition()), nearest);
        pilot.Until(
            "see its alarm", [&] { return ShowsAlarm(tup); }, 1);
        // The alarm has to show while the tup is still in its starting animation, before it runs,
        // or it would warn nobody.
        EXPECT_EQ(tup.AnimId, Anim::ChargeStart);
        // The charge is seen through to its impact, so that the next round waits for a new one and
        // doesn't take this one for the second.
        AwaitState(pilot, "TUP", State::AttackChargeImpact);
    }
}

TEST(Tup, MissesWhoStepsAsideAtItsAlarm)
{
    // Six pairs of a quick to slow reaction and a short or long step, each on a fresh lawn, since
    // a charge leaves both of them in other places.
    for (const float reaction : { 0.15f, 0.3f, 0.55f })
        for (const float step : { 0.5f, 0.9f }) {  // seconds
            Meadow course;
            PutTup(course, { 0, 0, 1.1f }, 0, 0.3f).Define("FORCED");
            Pilot pilot(course);
            AwaitState(pilot, "TUP", State::AttackCharge);
            // A moment passes before the alarm is looked for, so that what the bone shows just as
            // the state begins isn't taken for it.
            pilot.Wait(0.2f);
            const CreaturesMove_G& tup = *FindCreature(pilot, "TUP");
            pilot.Until(
                "see its alarm", [&] { return ShowsAlarm(tup); }, 1);
            pilot.Wait(reaction);
            pilot.GetPad().SetStick(1, 0);
            pilot.Wait(step);
            pilot.GetPad().Rest();
            // The state that follows the charge tells how it ended: the slide means that it ran
            // past him. Waiting for the slide itself would hide a hit and end in a timeout
            // instead.
            pilot.Until("see the charge end", [&] { return tup.GetState() != State::AttackCharge; });
            EXPECT_EQ(tup.GetState(), State::AttackChargeSlide) << reaction << ", " << step;
        }
}

TEST(Tup, IsDodgedByWhoRunsAsideWhenItRearsUpAndTheViewStaysCalm)
{
    constexpr float rears = 0.8f, reaction = 0.25f, running = 0.9f;

    Meadow course;
    PutTup(course, { 0, 0, 1.3f }, 0, 0.3f).Define("FORCED");
    Pilot pilot(course);
    AwaitState(pilot, "TUP", State::AttackCharge);
    const Vec3f view = LensOf(pilot).GetDirection();
    // He begins to run 1.05 seconds after the charge has, and 0.9 seconds later both the view and
    // his life are looked at.
    pilot.Wait(rears + reaction);
    pilot.GetPad().SetStick(1, 0);
    pilot.Wait(running);
    // Compared with the flattened view from before the charge. As a cosine, 0.995 allows a turn of
    // less than 6 degrees.
    EXPECT_GT(LooksAlong(pilot, Flat(view)), 0.995f);
    EXPECT_EQ(pilot.GetLifeLost(), 0);
}

TEST(Tup, GoesRoundTheFenceThatItHasRunAgainst)
{
    Meadow course;
    PutBlock(course, { -0.6f, 0, 0.5f }, { 0.6f, 0.4f, 0.6f });
    PutTup(course, { 1.5f, 0, 0.3f }, 0, 0.3f).Define("FORCED");
    Pilot pilot(course);
    // The tup is at home on his side of the fence and is then set down behind it, straight across
    // from him. The fence spans x from -0.6 to 0.6, so the direct charge runs into it.
    AwaitCreature(pilot, "TUP").TeleportOriented({ 0, 0, 1.2f }, {});

    AwaitState(pilot, "TUP", State::AttackChargeSlide);
    EXPECT_EQ(pilot.GetLifeLost(), 0);
    // He hasn't moved, so a tup that kept charging straight would slide at the fence for ever.
    // Only by going round can it strike him within the 12 seconds.
    pilot.Until(
        "be struck", [&] { return pilot.GetLifeLost() == 1; }, 12);
}

TEST(Tup, OpensAnAirlockThatStaysShutForTheHero)
{
    Meadow course;
    PutAirlock(course, { 0, 0, 0.5f });
    PutTup(course, { 0, 0, 1.8f }, K_Pi).Define("STAY_ATTACK;DONTMOVE");
    Pilot       pilot(course);
    const float shut = pilot.Locate("AIRLOCK_DOOR").y;

    AwaitState(pilot, "TUP", State::AttackCharge);
    // He has stood half a step before the door since the beginning and it hasn't stirred, hence
    // the exact comparison. It goes up for the tup on the other side.
    EXPECT_EQ(pilot.Locate("AIRLOCK_DOOR").y, shut);
    pilot.Until("see the door go up", [&] { return pilot.Locate("AIRLOCK_DOOR").y > shut + 0.3f; });
    pilot.Until(
        "see it shut behind the tup", [&] { return pilot.Locate("AIRLOCK_DOOR").y < shut + 0.01f; }, 20);
}

TEST(Tup, LeavesNoAirlockOpenWhenItIsTakenOutOfIt)
{
    Meadow course;
    PutAirlock(course, { 0, 0, 0.5f });
    PutTup(course, { 0, 0, 0.9f }, K_Pi).Define("DONTMOVE;SEE_DIST 0");
    Pilot      pilot(course);
    // Measured from the ground and not from a first reading as in the test before, because the tup
    // stands so near that the door may already be moving.
    const auto isOpen = [&] { return pilot.Locate("AIRLOCK_DOOR").y > 0.3f; };

    CreaturesMove_G& tup = AwaitCreature(pilot, "TUP");
    pilot.Until("see the door go up", isOpen);
    // The tup leaves the world without ever walking out of the doorway. The door mustn't wait for
    // it to do so.
    tup.GetNode()->RemoveFromWorld(true);
    pilot.Until("see it shut", [&] { return pilot.Locate("AIRLOCK_DOOR").y < 0.01f; });
}

TEST(Tup, SmashesACrateThatStandsInItsWay)
{
    Meadow course;
    PutCrate(course, { 0, 0, 0.6f });
    PutTup(course, { 0, 0, 1.8f }, K_Pi).Define("STAY_ATTACK;DONTMOVE");
    Pilot pilot(course);
    // If the crate had never been there, finding it gone at the end would prove nothing.
    ASSERT_TRUE(IsThere(pilot, "IT_CRATE"));

    AwaitState(pilot, "TUP", State::AttackChargeImpact);
    pilot.Wait(0.8f);
    EXPECT_FALSE(IsThere(pilot, "IT_CRATE"));
    EXPECT_EQ(pilot.GetLifeLost(), 0);
}

TEST(Stoat, MissesWhoGetsOutOfItsGroundInTimeAndTakesWhatItGetsToItsDen)
{
    // The den is counted from the lair, which puts it at (-1, 0, 3.6). The ground is 2.5 deep
    // around z 2.6 and so begins at 1.35: at 1.55 he is inside, at 0.6 outside.
    constexpr Vec3f lair{ 0, 0, 2.6f }, den{ -1, 0, 1 };
    Meadow          course;
    PutStoat(course, lair, { 2.5f, 0.6f, 2.5f }, den).Define("FORCED");
    PutCarriable(course, Carriable::Sack, { 0, 0, 0.4f });
    Pilot                  pilot(course);
    const CreaturesMove_G& stoat = AwaitCreature(pilot, "STOAT");
    PickUp(pilot, "IT_SACK");

    pilot.WalkTo({ 0, 0, 1.55f });
    AwaitState(pilot, "STOAT", State::Notice);
    pilot.WalkTo({ 0, 0, 0.6f });
    pilot.Until("be forgotten", [&] { return stoat.GetCurrentOrderType() == OrderType::GoRound; });
    EXPECT_NE(pilot.GetMover().GetLoad(), nullptr);

    pilot.WalkTo({ 0, 0, 1.7f });
    // Both at once: it has the sack, and it is near the den. Height is left out of the distance.
    pilot.Until("see the sack in the den", [&] { return stoat.GetLoad() && (stoat.GetPosition() - lair - den).GetNormXZ() < 0.35f; });
}

TEST(Stoat, StealsWhatIsCarriedIntoItsGroundUntilItIsHit)
{
    Meadow course;
    PutStar(PutStoat(course, { 0, 0, 2.6f }), {});
    PutCarriable(course, Carriable::Sack, { 0, 0, 0.4f });
    Pilot                  pilot(course);
    const CreaturesMove_G& stoat = AwaitCreature(pilot, "STOAT");

    PickUp(pilot, "IT_SACK");
    // With the sack in his hands but still outside its ground, he must be left alone, even after
    // two seconds.
    pilot.WalkTo({ 0, 0, 1 });
    pilot.Wait(2);
    EXPECT_FALSE(stoat.MoveFlags.Has(MoveFlag::Noticed));

    pilot.WalkTo({ 0.3f, 0, 1.7f });
    ScriptMgr().Hud->ShowInGameText(TextId::HowToSkip, 20);  // which doesn't keep him from reading what has happened
    Picture(pilot, "STOAT", State::AttackThief, 0.25f);
    Picture(pilot, "STOAT", State::CarryWalk, 0.4f);
    EXPECT_NE(stoat.GetLoad(), nullptr);
    EXPECT_EQ(pilot.GetMover().GetLoad(), nullptr);
    // Looks for the words anywhere in what the HUD shows at the moment of asking, so the rest of
    // the sentence may change.
    const auto reads = [](const char* words) { return ScriptMgr().Hud->GetInGameText().find(words) != std::string::npos; };
    EXPECT_TRUE(reads("Stolen"));
    // A piece of news that matters less than the theft. It has to wait while the stoat has the
    // sack and until he has read where it lies, and the wait below checks that as it goes.
    Language_K::AddText(900, "Stars buy games");
    ScriptMgr().Hud->ShowNews(900, 0);

    Strike(pilot, "STOAT");
    pilot.Wait(0.1f);
    EXPECT_EQ(stoat.GetLoad(), nullptr);
    Beat(pilot, "STOAT");
    EXPECT_TRUE(IsThere(pilot, "IT_SACK"));
    pilot.Until(
        "read where it is", [&] { return reads("has dropped it"); }, 5, [&] { EXPECT_FALSE(reads("Stars")) << "he has no time for it"; });
    PickUp(pilot, "IT_SACK");
    ScriptMgr().Hud->ShowNews(900, 0);  // the thief has sulked for longer than those wait
    pilot.Wait(1);
    EXPECT_TRUE(reads("Stars"));
}

TEST(Stoat, LetsGoOfWhatItHasHardlySnatchedWhenItIsStruck)
{
    Meadow course;
    PutStoat(course, { 0, 0, 2.6f });
    PutCarriable(course, Carriable::Sack, { 0, 0, 0.4f });
    Pilot                  pilot(course);
    const CreaturesMove_G& stoat = AwaitCreature(pilot, "STOAT");
    PickUp(pilot, "IT_SACK");
    pilot.WalkTo({ 0.3f, 0, 1.7f });

    for (int theft = 1; theft <= 2; ++theft) {  // the second time he stands beside it, ready
        // He strikes as soon as the load is seen, without waiting for it to be carried off as in
        // the test above.
        pilot.Until("see it taken", [&] { return stoat.GetLoad() != nullptr; });
        Strike(pilot, "STOAT");
    }
    pilot.Wait(0.1f);
    EXPECT_EQ(stoat.GetLoad(), nullptr);
}

TEST(Mole, KeepsWhatItSnatchesUntilItSwallowsABomb)
{
    Meadow course;
    PutStar(PutMole(course, { 0.2f, 0, 1.8f }), {});
    PutCarriable(course, Carriable::Sack, { 0, 0, 0.4f });
    PutCarriable(course, Carriable::Puffball, { -0.8f, 0, 0.6f });
    Pilot pilot(course);

    PickUp(pilot, "IT_SACK");
    // About 0.72 from the mole, near enough for it to rattle but not to snatch. The next walk
    // brings him to about 0.32, and there it does.
    pilot.WalkTo({ -0.2f, 0, 1.2f });
    Picture(pilot, "MOLE", State::HideRattle, 1);
    EXPECT_NE(pilot.GetMover().GetLoad(), nullptr);

    pilot.WalkTo({ -0.1f, 0, 1.7f });
    Picture(pilot, "MOLE", State::HideAttack, 0.4f);
    EXPECT_EQ(LensOf(pilot).Subject.Robber.Get(), FindCreature(pilot, "MOLE")->GetCreatureNode()) << "it doesn't fade before him";
    pilot.Until("be told how to get it back", [] { return GetDialog(); });
    EXPECT_LT(Vec3f::Distance(pilot.Locate("IT_SACK"), pilot.Locate("MOLE")), 0.15f) << "it is in its paws";
    // The dialog takes the controls from him, and he needs them back to fetch the puffball.
    WaitForControl(pilot);
    AwaitState(pilot, "MOLE", State::HideAttackEnd);
    // The sack has been taken down with the mole. It is back in the world only after the bomb has
    // gone off.
    EXPECT_FALSE(IsThere(pilot, "IT_SACK"));

    PickUp(pilot, "IT_PUFFBALL");
    AwaitState(pilot, "MOLE", State::HideWait);
    pilot.WalkTo({ 0, 0, 1.55f });
    AwaitState(pilot, "MOLE", State::HideDeathAnim);
    AwaitState(pilot, "MOLE", State::HideDeath);
    pilot.Wait(1.5f);
    EXPECT_THAT(ScriptMgr().Hud->GetInGameText(), testing::StartsWith("The mole gives back"));
    EXPECT_TRUE(GetSpawnPoint(pilot, "MOLE").IsFinished());
    EXPECT_TRUE(IsThere(pilot, "IT_SACK"));
    EXPECT_TRUE(IsOnScreen(pilot, pilot.Locate("IT_SACK"))) << "it lies in plain view";
    EXPECT_EQ(GetSpawnPoint(pilot, "MOLE").FindFreeCollectable(), nullptr);
}

TEST(Mole, DucksFromABlowAndComesUpAgain)
{
    Meadow course;
    PutMole(course, { 0, 0, 1.2f });
    Pilot pilot(course);
    pilot.WalkTo({ 0, 0, 0.95f });
    AwaitState(pilot, "MOLE", State::HideRattle);

    const CreaturesMove_G& mole   = *FindCreature(pilot, "MOLE");
    // Below the ground it plays the Wait animation, so that one tells whether it has ducked.
    const auto             isDown = [&] { return mole.AnimId == Anim::Wait; };
    pilot.Press(Key::Context);
    pilot.Until("see it duck", isDown, 0.5f);
    pilot.Wait(0.5f);
    // Asked again after half a second, so a mole that bobs up at once fails. It then has one
    // second to show itself.
    EXPECT_TRUE(isDown());
    pilot.Until("see it again", std::not_fn(isDown), 1);
}

TEST(Mole, IsBlownOutByABombThatIsLeftNearby)
{
    Meadow course;
    PutMole(course, { 0, 0, 1.8f }).Define("HIDE 1 0");  // it reaches for nothing
    PutCarriable(course, Carriable::Puffball, { 0, 0, 0.4f });
    Pilot pilot(course);

    PickUp(pilot, "IT_PUFFBALL");
    // He leaves the bomb 0.25 from the mole and goes back to 0.2, well away, so it works without
    // him holding it.
    CarryTo(pilot, { 0, 0, 1.55f });
    pilot.WalkTo({ 0, 0, 0.2f });
    AwaitState(pilot, "MOLE", State::HideDeathAnim);
    pilot.Until("see it go", [&] { return GetSpawnPoint(pilot, "MOLE").IsFinished(); });
}

TEST(Sundew, KillsWhoStepsIntoItAndFallsToTheFlail)
{
    Meadow course;
    PutSundew(course, { 0.3f, 0, 1 });
    PutCarriable(course, Carriable::Flail, { -0.5f, 0, 0.2f });
    Pilot pilot(course);
    WaitForPlay(pilot);

    pilot.WalkTo({ 0, 0, 1 });
    EXPECT_EQ(pilot.GetLifeLost(), 0);
    // He stands 0.3 beside it unharmed, and is then steered in until it snaps.
    AwaitState(pilot, "SUNDEW", State::TapetteAttack, [&] { pilot.SteerTo("SUNDEW"); });
    pilot.Steer({});
    Picture(pilot, "SUNDEW", State::TapetteAttack, 0.2f);
    // Together with the picture's pause this is 0.7 seconds into the attack, with the stick let
    // go. He is still within 0.2 because the plant keeps him.
    pilot.Wait(0.5f);
    EXPECT_LT(pilot.GetDistanceTo("SUNDEW"), 0.2f) << "it holds him";
    EXPECT_EQ(LensOf(pilot).Subject.Carried.Get(), AwaitCreature(pilot, "SUNDEW").GetNode()) << "and doesn't fade before him";
    // It has killed him: he goes by the checkpoint and must stand and be in play again before he
    // can fetch the flail.
    pilot.WaitFor(State::Checkpoint);
    pilot.WaitFor(State::Wait, 20);
    WaitForPlay(pilot);

    PickUp(pilot, "IT_FLAIL");
    Beat(pilot, "SUNDEW");
    EXPECT_TRUE(GetSpawnPoint(pilot, "SUNDEW").IsFinished());
}

TEST(Sundew, BitesWhoeverStandsInIt)
{
    constexpr float reach = 0.2f, body = 0.05f;

    Meadow course;
    PutSundew(course, { 0, 0, 1 });
    Pilot pilot(course);
    WaitForPlay(pilot);

    const ColBox_K& looks = AwaitCreature(pilot, "SUNDEW").GetNode()->Object->Box;
    // The plant may not look wider than it bites: from its centre to its side there must be less
    // than its reach and his own body together, 0.25.
    EXPECT_LT(std::max(looks.HalfExtents.x, looks.HalfExtents.z), reach + body);
    // That is 0.18 from the centre, just within the reach of 0.2.
    pilot.GetMover().TeleportOriented({ 0, 0, 1.02f - reach }, {});
    pilot.WaitFor(State::Impact, 1);
}

TEST(Sundew, AndTheBeetleThatIsLedIntoItEndEachOther)
{
    Meadow course;
    PutSundew(course, { 0, 0, 0.45f });
    // The sundew stands between him and the beetle, on the straight line from one to the other. He
    // never moves, and the beetle runs into it on its way.
    PutBeetle(course, { 0, 0, 0.95f }).Define("DONTMOVE");
    Pilot pilot(course);

    pilot.Until("see both go", [&] { return GetSpawnPoint(pilot, "SUNDEW").IsFinished() && GetSpawnPoint(pilot, "BEETLE").IsFinished(); });
    EXPECT_EQ(pilot.GetLifeLost(), 0);
}

TEST(Beasts, StandForTheirPicture)
{
    Meadow course;
    // These five are told to do nothing and are all turned by the same angle. The mole, the sundew
    // and the duck below are put without that order.
    for (const Spot& beast : { PutBeetle(course, { 0.55f, 0, 0.35f }), PutFrog(course, { 0.25f, 0, 0.3f }),
                               PutToad(course, { -0.25f, 0, 0.3f }), PutStoat(course, { -0.6f, 0, 0.4f }), PutTup(course, { 0.5f, 0, 1 }) })
        beast.Define("DONOTHING")->Rotation = Quat::SetAxisAngle(0.8f * K_Pi, K_UpAxis);
    PutMole(course, { -0.9f, 0, 1 });
    PutSundew(course, { -0.35f, 0, 0.9f });
    PutDuck(course, { 0.9f, 0, 0.8f }, 1.2f * K_Pi, "");
    Pilot pilot(course);

    pilot.Wait(2);
    pilot.TakePicture("beasts");
    for (const char* name : { "BEETLE", "FROG", "TOAD", "STOAT", "TUP", "MOLE", "SUNDEW", "DUCK" })
        EXPECT_NEAR(Vec3f::Distance(AwaitCreature(pilot, name).GetPosition(), pilot.Locate(name)), 0, 0.02f) << name;
    EXPECT_THAT(pilot.GetErrors(), IsEmpty());
}
