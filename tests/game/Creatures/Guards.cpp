/*
 * Plays scenes in a barn where guards notice the hero, catch and hold him, let him go or throw
 * things at him, and where drovers and a companion react to what happens. Pieces are put into the
 * Barn course before a Pilot starts the game from it. A catch runs from a rising SightLevel
 * through the states SeenByHuman and CaughtByHuman, and the tests wait for these steps where the
 * timing depends on where a guard happens to look. Many scenes share one ward, whose near edge at
 * z 0.7 lets the hero step out of reach by going back towards his start.
 */
#include "Pieces/Guards.h"

#include "Animation/PlayAnim_K.h"
#include "Animation/Skel_K.h"
#include "Camera/CameraMove_G.h"
#include "Cast/Cries.h"
#include "Creatures/DorvauxMove.h"
#include "Creatures/EnemyDummyGen.h"
#include "Creatures/GangAgent_G.h"
#include "Creatures/GuardAgent_G.h"
#include "Creatures/GuardMove_G.h"
#include "Creatures/Player_G.h"
#include "Flow/ScriptManager_G.h"
#include "Games/Game_K.h"
#include "Kernel/ClassManager_K.h"
#include "Kernel/Globals_K.h"
#include "Movement/PlayerMove_G.h"
#include "Pieces/Carriables.h"
#include "Pieces/Enemies.h"
#include "Pieces/Missions.h"
#include "Pieces/Waypoints.h"
#include "Progress/GameMgr_G.h"
#include "Progress/LevelAdvancement_G.h"
#include "Progress/LevelData_G.h"
#include "Services/SoundManager_K.h"
#include "Vocabulary/Names.h"
#include "game/Camera/Watching.h"
#include "game/Pilot/Carrying.h"
#include "game/Pilot/Enemies.h"
#include "game/Pilot/Keyboard.h"
#include "game/Pilot/Missions.h"
#include "game/Pilot/Sneaking.h"
#include "game/Pilot/Things.h"
#include "game/Playing.h"

namespace {

/// The hero begins outside the ward, and the guards stand beyond its middle.
class Guards : public testing::Test {
protected:
    // Spans x from -2 to 2 and z from 0.7 to 4. Tests use places such as z 0.4 or 0 as cover and z
    // 4.4 as the far side, so moving an edge changes what they prove.
    static constexpr Ward  Floor{ { -2, -0.1f, 0.7f }, { 2, 1.5f, 4 } };
    static constexpr Vec3f Post{ 0, 0, 3 }, InTheOpen{ 0, 0, 1.6f };

    Guards() { PutLawn(Barn); }

    /// One who has no head to turn, and so looks at the start for ever.
    Spot PutScarecrow(const Vec3f& place, float heading, const std::string& defines)
    {
        // The prop may be defined once per course, while a test may put several scarecrows. It
        // goes by the maltster's name, so both are found in the same way.
        if (Barn.IsFirst("E_MALTSTER"))
            Barn.AddProp("E_MALTSTER", Shape().Use("PAINT").Cylinder(0.05f, 0.05f, 1));
        return Barn.Put("E_MALTSTER", place + K_UpAxis * 0.05f, heading).Define(defines);
    }

    Course Barn;
};

PlayerMove_G& HeroOf(const Pilot& pilot)
{
    // Gives the mover of whichever player the pilot steers at the moment, which changes with
    // TakePad. It must be a player's, as the pointer isn't checked.
    return *pilot.GetMover().AsPlayerMove();
}

bool Plays(const AnimatedAgent_K& agent, Anim::Id anim)
{
    // Looks at layer 0 alone and compares with this agent's own animation for the id, so an
    // animation on a higher layer goes unnoticed.
    return agent.GetPlayAnim()->GetLayer(0).Anim == agent.GetAnim(anim);
}

/// Until the guard's head gives that sound.
void Hear(Pilot& pilot, const std::string& guard, Cry cry)
{
    const HandleTo<Sound_K> sound(gData.ClassMgr->FindResource(K_NameCrc(GetCryName(cry))));
    pilot.Until("hear " + guard, [&] {
        const Node_K* const node = pilot.Find(guard);
        // The guard is looked up at every try and may not be there yet. Node and head bone are
        // part of the question, so the same cry from another guard doesn't count.
        return node && gData.SoundMgr->IsPlaying(sound, node, { PlayAnim_K::FindSkeleton(*node)->GetHandle(), Bone::Head });
    });
}

/// From the moment when the view changes until he is held.
void ExpectBothInPicture(Pilot& pilot, const std::string& catcher)
{
    // Raised from the place of each, so that it is the body that must be on the screen and not
    // just the spot he stands on.
    constexpr Vec3f head{ 0, 0.15f, 0 }, belly{ 0, 0.4f, 0 };

    pilot.WaitFor(State::SeenByHuman, 30);
    // Gives the camera a moment to leave its usual mode before that is checked.
    pilot.Wait(0.05f);
    EXPECT_NE(pilot.GetHero().GetCamera()->GetMode(), CameraOrder::FollowPlayer);
    int frames = 0;
    pilot.Until(
        "be held", [&] { return pilot.GetState() == State::CaughtByHuman; }, 5,
        [&] {
            ++frames;
            ASSERT_TRUE(IsOnScreen(pilot, pilot.GetPosition() + head)) << "he, at frame " << frames;
            ASSERT_TRUE(IsOnScreen(pilot, pilot.Locate(catcher) + belly)) << catcher << " at frame " << frames;
        });
    // The checks above run once per step of the wait. Without this one the test would also pass if
    // he were held at once and next to nothing had been looked at.
    EXPECT_GT(frames, 10);
    pilot.Wait(0.3f);
    EXPECT_TRUE(IsOnScreen(pilot, pilot.GetPosition()));
}

// These two are found through the posts that spawn them, and not by a node name as the maltster
// is.
constexpr const char *Watchman = "E_WATCHMAN_POST", *Thrower = "E_THROWER_POST";

}  // namespace

TEST_F(Guards, TheMaltsterCatchesHimAndHeShakesFree)
{
    // Turned by half a circle he faces towards negative z, which is where the hero comes from.
    PutMaltster(Barn, Post, K_Pi, Floor);
    Pilot pilot(Barn);
    auto& maltster = GetAgent<GuardAgent_G>(pilot, "E_MALTSTER");
    pilot.WalkTo(InTheOpen);
    pilot.TakePicture("maltster-works");

    pilot.Until(
        "be seen", [&] { return HeroOf(pilot).SightLevel > 0; }, 15);
    Hear(pilot, "E_MALTSTER", Cry::Oi);
    // Seen and caught are apart: the gauge has to fill first, and in between the guard plays the
    // reaction for one who is right in front.
    pilot.Until("see the gauge fill", [&] { return HeroOf(pilot).SightLevel > 0.6f; });
    EXPECT_TRUE(Plays(maltster, Anim::GuardReact0));
    pilot.TakePicture("maltster-sees");
    pilot.WaitFor(State::SeenByHuman);
    pilot.Wait(0.45f);
    pilot.TakePicture("maltster-grabs");
    pilot.Wait(0.6f);
    pilot.TakePicture("maltster-cowering");
    // They were 1.4 apart when he was noticed, so less than 0.7 means that the guard has run.
    EXPECT_LT(pilot.GetDistanceTo("E_MALTSTER"), 0.7f) << "he has run up to him";
    pilot.WaitFor(State::CaughtByHuman);
    pilot.Wait(0.5f);
    pilot.TakePicture("maltster-holds");
    // He is held up in the air; on the ground he would be near 0.
    EXPECT_GT(pilot.GetPosition().y, 0.6f);

    ShakeFree(pilot);
    EXPECT_GT(HeroOf(pilot).HumanImmunityTime, 0);
    // He walks back to the start meanwhile, out of the ward, so that the guard isn't kept from
    // going home by seeing him again.
    pilot.Until(
        "see him back at his post", [&] { return Vec3f::Distance(pilot.Locate("E_MALTSTER"), Post) < 0.001f; }, 15,
        [&] { pilot.SteerTo(K_ZeroVector); });
    EXPECT_TRUE(Plays(maltster, Anim::Default)) << "he doesn't run on the spot";

    EXPECT_EQ(pilot.GetLifeLost(), 0);
    EXPECT_LT(Vec3f::Distance(pilot.GetEye(), pilot.GetPosition()), 1.5f);
    EXPECT_THAT(pilot.GetErrors(), IsEmpty());
}

TEST_F(Guards, TheMaltsterStartsAndLooksAroundOnTheSideWhereHeSawHim)
{
    PutMaltster(Barn, Post, K_Pi, { { -3, -0.1f, 0.7f }, { 3, 1.5f, 5 } }).Define("GUARDVALUEMIN 99;GUARDVALUEMAX 99");
    Pilot pilot(Barn);
    auto& maltster = GetAgent<GuardAgent_G>(pilot, "E_MALTSTER");

    // The bearing is in radians from where the guard looks, and the variant is added to the first
    // id of a series, so those ids must stay in a row.
    for (const auto& [variant, bearing] : { std::pair{ 1, -0.85f }, { 2, 0.85f }, { 3, -1.75f } }) {
        SCOPED_TRACE(variant);
        // Two units from the post. For bearing 0.85 the angle is 3.99, the direction about {
        // -0.75, 0, -0.66 } and the place { -1.5, 0, 1.68 }.
        const Vec3f place = Post + Quat::SetAxisAngle(K_Pi + bearing, K_UpAxis).RotateVec3(K_ForwardAxis) * 2;
        const Vec3f cover{ place.x, 0, 0.3f };
        pilot.WalkTo(cover);
        // Kept from noticing anything until the hero stands in place, or the guard would react to
        // the bearing at which he came in.
        pilot.GetHero().SendMessage(MsgSuspendGuard, maltster);
        pilot.WalkTo(place);
        pilot.Until(  // who is out of the picture doesn't turn his head
            "look at him", [&] { return LooksAlong(pilot, Unit(Post - place)) > 0.9f; }, 3,
            [&] { pilot.GetPad().SetCameraStick(bearing < 0 ? 1 : -1, 0); });
        pilot.GetPad().Rest();
        pilot.GetHero().SendMessage(MsgResumeGuard, maltster);
        pilot.Until("be seen", [&] { return Plays(maltster, static_cast<Anim::Id>(Anim::GuardReact0 + variant)); });
        pilot.Wait(1.5f);
        EXPECT_TRUE(HeroOf(pilot).HasSightWatchers());
        // Cover has the same x and lies before the ward's edge, so he leaves sight by the shortest
        // way and the guard searches on the side where he was seen.
        pilot.WalkTo(cover);
        pilot.Until("be searched for", [&] { return Plays(maltster, static_cast<Anim::Id>(Anim::GuardLook0 + variant)); });
        pilot.Until("see him back at work", [&] { return Plays(maltster, Anim::Default); });
    }
}

TEST_F(Guards, NoneOfThemMindsWhoHasBoughtStealth)
{
    PutScarecrow({ 0, 0, 1.5f }, K_Pi, "");
    PutCollie(Barn, { { 0.3f, 0, 3.5f }, { 0.3f, 0, 2 } }, Floor);
    PutClodThrower(Barn, { -1, 0, 3 }, K_Pi, Floor);
    Pilot      pilot(Barn);
    const auto isSeenBy = [&](const char* post) { return HeroOf(pilot).IsSeenBy(GetSpawnPoint(pilot, post).GetAgent()); };
    ScriptMgr().GameMgr->Bonuses.HumanMode = true;

    pilot.WalkTo({ 0, 0, 1 });
    // Makes sure that both do look at him; an empty gauge would prove nothing if they looked
    // elsewhere.
    pilot.Until("be looked at by all", [&] { return isSeenBy("E_COLLIE_POST") && isSeenBy(Thrower); });
    pilot.Wait(2);
    EXPECT_EQ(HeroOf(pilot).SightLevel, 0);

    // The counter-check: with nothing changed but the bonus, the same place gets him seen.
    ScriptMgr().GameMgr->Bonuses.HumanMode = false;
    pilot.WaitFor(State::SeenByHuman);
}

TEST_F(Guards, HePassesWhileTheMaltsterLooksAway)
{
    PutMaltster(Barn, Post, K_Pi, Floor);
    Pilot pilot(Barn);
    pilot.WalkTo({ -0.8f, 0, 0.4f });

    // The destination is given too, since the whole way must be free of the guard's gaze and not
    // just the place where he starts.
    WaitUntilUnwatched(pilot, "E_MALTSTER", { -0.8f, 0, 4.4f });
    SneakTo(pilot, { -0.8f, 0, 4.4f });

    EXPECT_FALSE(pilot.WasIn(State::SeenByHuman));
}

TEST_F(Guards, AWallAndAPailHideHim)
{
    PutMaltster(Barn, Post, K_Pi, Floor);
    PutBlock(Barn, { 0.4f, 0, 1.6f }, { 1.4f, 0.6f, 1.7f });
    PutCarriable(Barn, Carriable::Pail, { 0, 0, 0.4f });
    Pilot      pilot(Barn);
    // Waits for a gaze to come and then to go, with an empty gauge all through. Being looked at
    // shows as a danger watcher, so this tells hidden from not looked at.
    const auto sitOutGaze = [&] {
        const auto staysUnseen = [&] { ASSERT_EQ(HeroOf(pilot).SightLevel, 0); };
        pilot.Until(
            "be looked at", [&] { return HeroOf(pilot).HasDangerWatchers(); }, 15, staysUnseen);
        pilot.TakePicture("maltster-looks-past");
        pilot.Until(
            "be overlooked", [&] { return !HeroOf(pilot).HasDangerWatchers(); }, 15, staysUnseen);
    };

    // Goes sideways first and then up to the wall, as the straight way would lead him past its
    // end. The wall covers x from 0.4 to 1.4 and he ends 0.15 in front of it.
    pilot.WalkTo({ 0.9f, 0, 0.4f });
    pilot.WalkTo({ 0.9f, 0, 1.45f });
    sitOutGaze();

    pilot.WalkTo({ 0.9f, 0, 0.4f });
    PickUp(pilot, "IT_PAIL");
    pilot.WalkTo({ 0, 0, 0.65f });
    pilot.Press(Key::RightStick);  // whom nobody sees turns no head
    pilot.Wait(1);
    WaitUntilUnwatched(pilot, "E_MALTSTER", { -0.3f, 0, 1.5f });
    pilot.WalkTo({ -0.3f, 0, 1.5f });
    // The pail hides him in this state, so the gaze must not be waited for until he has stopped
    // and got under it.
    pilot.WaitFor(State::CarryHide);
    sitOutGaze();
}

TEST_F(Guards, OneWithoutEyesWatchesAsItsTextSays)
{
    constexpr struct {
        // Sees stands for a danger watcher and Catches for a sight watcher. The first two rows set
        // the usual range between 1.9 and 2.1, the third shows that 0.5 radians aside is too much.
        // The last row catches without seeing, from 5 away and turned well aside.
        const char* Defines;
        float       Distance, Aside;
        bool        Sees, Catches;
    } cases[] = {
        { "", 1.9f, 0, true, true },           { "", 2.1f, 0, false, false },          { "", 1.5f, 0.5f, false, false },
        { "SEE_DIST 4", 3.5f, 0, true, true }, { "DONT_CATCH", 1.5f, 0, true, false }, { "KILLS 9", 5, 2, false, true },
    };
    for (int i = 0; const auto& each : cases) {
        const float bearing = static_cast<float>(i);
        // The guards stand round the hero, one radian apart, and face him but for Aside. Number 2
        // stands at about { 1.36, 0, -0.62 } with heading 2 + pi + 0.5.
        const Vec3f place   = Quat::SetAxisAngle(bearing, K_UpAxis).RotateVec3(K_ForwardAxis) * each.Distance;
        PutScarecrow(place, bearing + K_Pi + each.Aside, each.Defines + std::string(";GUARDVALUEMIN 99;GUARDVALUEMAX 99"))
            .Named("Guard" + std::to_string(i++));
    }
    Pilot      pilot(Barn);
    const auto tell = [&](int guard, int message) {
        pilot.GetHero().SendMessage(message, GetAgent<GuardAgent_G>(pilot, "Guard" + std::to_string(guard)));
        pilot.Wait(0.3f);
    };
    // All are put to sleep and then woken one by one, so that any watcher found belongs to the
    // guard under test.
    for (int i = 0; i < std::ssize(cases); ++i)
        tell(i, MsgSuspendGuard);
    pilot.Wait(3);  // they found no player at their first look

    for (int i = 0; const auto& each : cases) {
        // Nothing may be left of the guard before, or its watch would be taken for this one's.
        EXPECT_FALSE(HeroOf(pilot).HasDangerWatchers() || HeroOf(pilot).HasSightWatchers());
        tell(i, MsgResumeGuard);
        EXPECT_EQ(HeroOf(pilot).HasDangerWatchers(), each.Sees) << i;
        EXPECT_EQ(HeroOf(pilot).HasSightWatchers(), each.Catches) << i;
        tell(i++, MsgSuspendGuard);
    }
    EXPECT_THAT(pilot.GetErrors(), testing::AllOf(testing::SizeIs(5), testing::Each(testing::HasSubstr("no points YEUX and NUQUE"))));
}

TEST_F(Guards, ACatchShowsHimAndWhoComesForHimAndHeIsSafeAsHeDrops)
{
    PutMaltster(Barn, Post, K_Pi, Floor);
    Pilot pilot(Barn);
    pilot.WalkTo(InTheOpen);
    ExpectBothInPicture(pilot, "E_MALTSTER");
    EXPECT_GT(pilot.GetEye().y, pilot.GetPosition().y - 0.5f);

    // Flips the stick five times a second: at 2.0 seconds the product is 10 and he pulls one way,
    // at 2.2 it is 11 and he pulls the other way.
    pilot.Until(
        "be let go", [&] { return pilot.GetState() != State::CaughtByHuman; }, 10,
        [&] { pilot.GetPad().SetStick(static_cast<int>(pilot.GetTime() * 5) % 2 == 0 ? 1 : -1, 0); });
    pilot.GetPad().Rest();
    // Fakes a hit in the moment he is dropped. It must have no effect, as he would otherwise pay
    // for a catch that he has just escaped.
    pilot.GetMover().MoveFlags.Set(MoveFlag::EnemyHit);
    pilot.RunFrame();
    EXPECT_NE(pilot.GetState(), State::Impact);
}

TEST_F(Guards, LoseHimOnceOthersAreNearer)
{
    PutCollie(Barn, { { 0, 0, 3.5f }, { 0, 0, 2 } }, Floor);
    // Two rows of seven. Number 9 has the remainder 2 and the whole quotient 1, so it stands at x
    // -0.4, z -3.4; the division must stay one of integers.
    for (int i = 0; i < 14; ++i)
        PutBeetle(Barn, { 0.3f * static_cast<float>(i % 7) - 1, 0, -3 - 0.4f * static_cast<float>(i / 7) })
            .Define("FORCED;DONOTHING;SEE_DIST 0");
    Pilot pilot(Barn);
    pilot.WalkTo({ 0, 0, 1 });
    pilot.Until(
        "be seen", [&] { return HeroOf(pilot).HasSightWatchers(); }, 30);

    // Runs up to the beetles, which are then much nearer than the collie, and their number is what
    // should push it out of his watchers.
    pilot.RunThrough({ 0, 0, -2.3f });
    pilot.Steer({});
    pilot.Wait(0.5f);
    EXPECT_FALSE(HeroOf(pilot).HasSightWatchers());
}

TEST_F(Guards, OneSwingTooFewCostsEnergyAndAtLastHisLife)
{
    PutScarecrow({ 0, 0, 1 }, K_Pi, "");
    Pilot pilot(Barn);
    pilot.WaitFor(State::CaughtByHuman);
    EXPECT_LT(pilot.GetDistanceTo("E_MALTSTER"), 1.1f);  // it has no hand

    // EscapeSwings itself is one too few, so he is still held after this loop. Rewriting the bound
    // as "or equal" would free him.
    for (int swing = 0; swing < static_cast<int>(HeroOf(pilot).GetParam(Tuning::EscapeSwings)); ++swing) {
        pilot.GetPad().SetStick(swing % 2 == 0 ? 1 : -1, 0);
        pilot.Wait(0.2f);
    }
    EXPECT_EQ(pilot.GetState(), State::CaughtByHuman);
    EXPECT_EQ(pilot.GetLifeLost(), 0);
    pilot.Wait(HeroOf(pilot).GetParam(Tuning::CatchTime));
    EXPECT_EQ(pilot.GetLifeLost(), 1);

    // Changed while the game runs, so that the next catch by the same guard is fatal and leads to
    // the checkpoint.
    ScriptMgr().GameMgr->Options.Mode = Difficulty::Nightmare;
    pilot.WaitFor(State::Checkpoint, 30);
    EXPECT_EQ(HeroOf(pilot).DeathCause, Death::Human);
}

TEST_F(Guards, QuickTapsFreeHimHoweverSlowThePicturesCome)
{
    constexpr int taps = 4;  // of each key

    PutScarecrow({ 0, 0, 1 }, K_Pi, "");
    Pilot pilot(Barn, { .FramesPerSecond = 15 });
    pilot.WaitFor(State::CaughtByHuman);
    pilot.Wait(0.5f);
    pilot.TakePicture("held");
    for (int tap = 0; tap < taps; ++tap) {
        // Both keys go down and up before the next frame runs. Whoever asks just for the state of
        // the keys at a frame would find none pressed, so the taps have to be counted from the
        // events.
        for (const SDL_Scancode key : { SDL_SCANCODE_RIGHT, SDL_SCANCODE_LEFT })
            for (const bool down : { true, false })
                HoldKey(key, down);
        for (int frame = 0; frame < 2; ++frame)
            pilot.RunFrame();
        pilot.TakePicture("wriggles-" + std::to_string(tap));
    }
    EXPECT_FALSE(IsCaught(pilot));
}

TEST_F(Guards, OneThatIsHiddenAwayFromHisPostStandsThereAgain)
{
    PutMaltster(Barn, Post, K_Pi, Floor);
    Pilot pilot(Barn);
    pilot.WalkTo(InTheOpen);
    pilot.WaitFor(State::CaughtByHuman, 20);
    ShakeFree(pilot);
    Node_K& maltster = *pilot.Find("E_MALTSTER");
    // A precondition: if he were at his post already, the check at the end would prove nothing.
    ASSERT_GT(Vec3f::Distance(maltster.GetWorldPosition(), Post), 0.2f);

    // Out of the world he can't walk home, so standing at his post once he is back means that he
    // was put there.
    maltster.RemoveFromWorld(true);
    pilot.Wait(3.1f);
    maltster.InsertInWorld(true);
    pilot.Wait(0.1f);
    EXPECT_LT(Vec3f::Distance(maltster.GetWorldPosition(), Post), 0.01f);
}

TEST_F(Guards, OneOfTwoPlayersIsForgottenWhenTheOtherOneIsNearer)
{
    PutMaltster(Barn, Post, K_Pi, Floor).Define("GUARDVALUEMIN 99;GUARDVALUEMAX 99");
    Pilot pilot(Barn, { .Play = "PlayLevelMulti COURSE P_PAKO P_VESK_M" });
    pilot.WalkTo({ -0.5f, 0, 1.4f });
    // Taken before the pad changes hands, since HeroOf gives the second player afterwards.
    const PlayerMove_G& first = HeroOf(pilot);
    pilot.Until(
        "be seen", [&] { return first.HasSightWatchers(); }, 20);

    pilot.TakePad(1);
    // About 0.7 from the guard, against nearly 1.7 for the first player. He is behind the guard,
    // so nearness counts here and not who is in view.
    pilot.GetMover().TeleportOriented({ 0.5f, 0, 3.5f }, {});  // behind its back
    pilot.Wait(0.5f);
    EXPECT_FALSE(first.HasSightWatchers() || first.HasDangerWatchers());
}

TEST_F(Guards, HeIsFreeWhenHisCatcherGoes)
{
    PutScarecrow({ 0, 0, 1 }, K_Pi, "");
    Pilot pilot(Barn);
    pilot.WaitFor(State::CaughtByHuman);

    // Takes the guard away while he holds the hero, whose state must not wait for a catcher that
    // is gone.
    pilot.GetHero().GetGame()->RemoveAgent(pilot.Find("E_MALTSTER")->AgentHdl);
    pilot.Command("CheckHandles");
    pilot.Wait(0.5f);

    EXPECT_FALSE(IsCaught(pilot));
    // Getting there shows that he can be steered again and hasn't just changed state.
    pilot.WalkTo({ 1, 0, 0 });
}

TEST_F(Guards, TheWatchGoesOnAfterAResetAndEndsWithTheLevel)
{
    PutMaltster(Barn, Post, K_Pi, Floor);
    Pilot pilot(Barn);
    // Reset before the hero has gone anywhere, so the catch that follows depends on the guard
    // taking up its watch anew.
    pilot.GetHero().GetGame()->Reset();
    pilot.WaitForHero();
    pilot.WalkTo(InTheOpen);
    pilot.WaitFor(State::CaughtByHuman, 20);

    pilot.Command("PlayLevel COURSE");
    pilot.WaitForHero();
    pilot.WalkTo({ 0.5f, 0, 0 });

    // The list is shared by all guards and outlasts a level, so those of the level before must
    // have left it.
    EXPECT_EQ(GuardAgent_G::GetAll().GetCount(), 1);
    EXPECT_LT(Vec3f::Distance(pilot.GetEye(), pilot.GetPosition()), 1.5f);
}

TEST_F(Guards, TheLevelMayEndAtEachMomentOfACatch)
{
    PutCollie(Barn, { { 0, 0, 3 }, { 0, 0, 2 } }, Floor);
    Pilot pilot(Barn);

    // Once while the collie is on its way to him and once while it holds him. Both leave things to
    // undo: watchers, the colour of the hero and the control over him.
    for (const State state : { State::SeenByHuman, State::CaughtByHuman }) {
        pilot.WalkTo({ 0, 0, 1 });
        pilot.WaitFor(state, 20);
        pilot.Wait(0.2f);
        pilot.Command("PlayLevel COURSE");
        pilot.WaitForHero();
        WaitForPlay(pilot);

        EXPECT_FALSE(HeroOf(pilot).IsBeingWatched());
        EXPECT_EQ(pilot.GetHero().GetNode()->ObjectDatas->Color.w, 1);
        EXPECT_TRUE(HasControl(pilot));
    }
    EXPECT_THAT(pilot.GetErrors(), IsEmpty());
}

TEST_F(Guards, TheWatchmanTurnsToHimGivesUpAndCatchesHimNextTime)
{
    PutWatchman(Barn, { { 1.5f, 0, 2.2f }, { -1.5f, 0, 2.2f } }, Floor);
    Pilot pilot(Barn);
    // First the stop at the end of his way, then the turn, so the picture shows him after he has
    // set out again.
    AwaitState(pilot, Watchman, State::StaticAction);
    AwaitState(pilot, Watchman, State::UTurnByCommand);
    pilot.Wait(2.5f);
    pilot.TakePicture("watchman-patrols");

    pilot.WalkTo({ 0.8f, 0, 0.5f });
    pilot.WalkTo({ 1.2f, 0, 1.0f });
    pilot.Until(
        "be seen", [&] { return HeroOf(pilot).SightLevel > 0; }, 30,
        [&] {
            // The comparison serves as the strength of the stick: 1 until he is within 0.1 of the
            // place, then 0, so that he stops there.
            pilot.SteerTo({ 0.6f, 0, 1.7f }, pilot.GetDistanceTo({ 0.6f, 0, 1.7f }) > 0.1f);
        });
    AwaitState(pilot, Watchman, State::SurprisedByAnimal);
    // Leaves at once, before the gauge is full, which is what makes the watchman give up.
    pilot.Steer({ 0, 0, -1 });
    AwaitState(pilot, Watchman, State::SurprisedByAnimalEnd);
    pilot.Steer({});
    // The turn may be over by the time the end state is seen, so it is asked for from the record
    // and not awaited.
    EXPECT_GE(FindCreature(pilot, Watchman)->GetTimeSinceState(State::SurprisedByAnimalTurn), 0);

    SneakTo(pilot, { 0, 0, 1.7f });
    pilot.Until(
        "be seen", [&] { return HeroOf(pilot).SightLevel > 0.7f; }, 30);
    pilot.TakePicture("watchman-sees");
    AwaitState(pilot, Watchman, State::SurprisedByAnimalCaught);
    pilot.WaitFor(State::CaughtByHuman);
    pilot.Wait(0.4f);
    pilot.TakePicture("watchman-holds");
    ShakeFree(pilot);
    // Being let go by a watchman must not send him flying as the collie does.
    EXPECT_FALSE(pilot.WasIn(State::ReleasedByDog));
    AwaitState(pilot, Watchman, State::SurprisedByAnimalCaughtEnd);
    AwaitState(pilot, Watchman, State::Run);
}

TEST_F(Guards, AWatchmanWhoSearchesGoesAndLooksWhereHeSawHim)
{
    constexpr Vec3f seen{ 0, 0, 1.5f };

    PutWatchman(Barn, { { 1.5f, 0, 2.2f }, { -1.5f, 0, 2.2f } }, Floor).Define("SEARCHES 2");
    Pilot pilot(Barn);
    AwaitState(pilot, Watchman, State::StaticAction);
    // Put there and taken away without a walk, so the place where he was seen is known exactly and
    // he leaves no trail to follow.
    pilot.GetMover().TeleportOriented(seen, {});
    pilot.Until(
        "be seen", [&] { return HeroOf(pilot).SightLevel > 0.1f; }, 30);
    pilot.GetMover().TeleportOriented({ 0, 0, -0.8f }, {});
    pilot.Until(
        "see him look there",
        [&] {
            const CreaturesMove_G& watchman = *FindCreature(pilot, Watchman);
            const Vec3f            way      = Flat(seen - watchman.GetPosition());
            // Near him sideways and turned to the place within about 32 degrees, whose cosine is
            // 0.85. Looking there from the end of his round isn't enough.
            return std::abs(way.x) < 0.4f && FlatDirection(way).DotProduct(watchman.GetForwardXZ()) > 0.85f;
        },
        12);
}

TEST_F(Guards, AWatchmanWithGoodEarsTurnsToWhoRunsRightBehindHimWhereverHeIs)
{
    constexpr float behind = 0.9f;

    PutWatchman(Barn, { { 1.5f, 0, 2.2f }, { -1.5f, 0, 2.2f } }, Floor).Define("SEARCHES 1;HEARS 1.3");
    for (const float rate : { 30.0f, 144.0f })
        for (const float where : { 0.8f, 0.3f, -0.2f })
            for (const float pace : { 0.3f, 1.0f }) {
                SCOPED_TRACE(testing::Message() << "at " << where << ", pace " << pace << ", rate " << rate);
                // A game of its own for each of the twelve cases, as the rate is set when it
                // starts.
                Pilot                  pilot(Barn, { .FramesPerSecond = rate });
                const CreaturesMove_G& watchman = AwaitCreature(pilot, Watchman);
                pilot.Until(
                    "see him walk there",
                    [&] { return watchman.GetForwardXZ().x < -0.9f && std::abs(watchman.GetPosition().x - where) < 0.05f; }, 30);
                pilot.GetMover().TeleportOriented(watchman.GetPosition() + Vec3f{ behind, 0, 0 }, Quat::SetAxisAngle(-K_Pi / 2, K_UpAxis));
                bool turns = false;
                for (const float end = pilot.GetTime() + 0.8f; pilot.GetTime() < end; pilot.RunFrame()) {
                    pilot.Steer({ -pace, 0, 0 });
                    // Kept once it has been true, since the surprise may be over before the 0.8
                    // seconds are.
                    turns |= watchman.HasStateFlags(StateFlag::Surprised);
                }
                // At a pace of 0.3 he must go unheard, at full pace he must be heard, at either
                // rate and at all three places.
                EXPECT_EQ(turns, pace == 1);
            }
}

TEST_F(Guards, AWatchmanWhoHasHadHimGoesOnAndLeavesHimTimeToTakeWhatHeHasDropped)
{
    PutWatchman(Barn, { { 1.5f, 0, 2.2f }, { -1.5f, 0, 2.2f } }, Floor).Define("SEARCHES 5;HEARS 1.3");
    Pilot pilot(Barn);
    pilot.WalkTo({ 0, 0, 1.5f });
    pilot.WaitFor(State::CaughtByHuman, 30);
    ShakeFree(pilot);
    const CreaturesMove_G& watchman = *FindCreature(pilot, Watchman);
    // A copy of where he stood as he let go, while the reference to the watchman goes on following
    // him.
    const Vec3f            place    = watchman.GetPosition();
    pilot.Until(
        "see him walk on", [&] { return Vec3f::Distance(watchman.GetPosition(), place) > 0.7f; }, 5);
}

TEST_F(Guards, TheCollieFlingsHimAway)
{
    PutCollie(Barn, { { 0, 0, 3.5f }, { 0, 0, 2 } }, Floor);
    Pilot pilot(Barn);
    pilot.WalkTo({ 0, 0, 1 });
    pilot.TakePicture("collie-patrols");
    pilot.Until(
        "be seen", [&] { return HeroOf(pilot).SightLevel > 0.5f; }, 30);
    pilot.TakePicture("collie-sees");
    Hear(pilot, "E_COLLIE", Cry::Bark);
    pilot.WaitFor(State::SeenByHuman, 30);
    // Taken as he is noticed, to show later that the collie came nearer and didn't pull him over
    // from afar.
    const float away = pilot.GetDistanceTo("E_COLLIE");
    ExpectBothInPicture(pilot, "E_COLLIE");
    EXPECT_LT(Vec3f::Distance(pilot.Locate("E_COLLIE"), { 0, 0, 1 }), std::min(away, 0.8f)) << "it runs up to him";
    pilot.TakePicture("collie-holds");

    pilot.Until(
        "be flung away", [&] { return pilot.GetState() == State::ReleasedByDog; }, 10,
        [&] { pilot.GetPad().SetStick(static_cast<int>(pilot.GetTime() * 5) % 2 == 0 ? 1 : -1, 0); });
    pilot.GetPad().Rest();
    // A hit in mid-flight must not replace the state of being flung, or he would drop short.
    pilot.GetMover().MoveFlags.Set(MoveFlag::EnemyHit);
    pilot.RunFrame();
    EXPECT_EQ(pilot.GetState(), State::ReleasedByDog) << "nothing hurts him meanwhile";
    pilot.Until(
        "land", [&] { return pilot.GetState() == State::Wait; }, 10,
        [&] {
            // Checks a point half his height below his place, so that he can't sit right at the
            // lower edge.
            ASSERT_TRUE(IsOnScreen(pilot, pilot.GetPosition() - K_UpAxis * (pilot.GetMover().GetHeight() / 2))) << "well in the picture";
        });

    EXPECT_THAT(pilot.GetStates(), PassesThrough(State::SeenByHuman, State::CaughtByHuman, State::ReleasedByDog, State::Wait));
    // Held, he was within 0.8 of where he had stood; this is clearly further off than a mere drop
    // would leave him.
    EXPECT_GT(pilot.GetDistanceTo("E_COLLIE"), 1.2f);
}

TEST_F(Guards, TheThrowerHitsOnlyWhoStaysInHisSight)
{
    PutClodThrower(Barn, Post, K_Pi, Floor);
    Pilot pilot(Barn);
    // Steers without stopping, since the thrower has to notice him on the way; the stick is let go
    // as soon as he does.
    pilot.SteerTo({ 0, 0, 1 });
    AwaitState(pilot, Thrower, State::SurpriseThrowingGuard);
    pilot.Steer({});
    AwaitState(pilot, Thrower, State::PrepareThrowingGuard);
    pilot.Wait(0.4f);
    pilot.TakePicture("thrower-winds-up");
    AwaitState(pilot, Thrower, State::ShootThrowingGuard);
    pilot.Wait(0.4f);
    pilot.TakePicture("thrower-throws");
    AwaitState(pilot, Thrower, State::TauntThrowingGuard);
    pilot.Wait(0.5f);
    // One clod costs one life, so the throw and the taunt that follows must not hurt him twice.
    EXPECT_EQ(pilot.GetLifeLost(), 1);

    pilot.WalkTo({ 0, 0, 0 });
    pilot.Until("be forgotten", [&] { return !HeroOf(pilot).IsBeingWatched(); });
    AwaitState(pilot, Thrower, State::Wait);

    // A clod can't be outrun, but the wind-up can.
    pilot.SteerTo({ 0, 0, 1 });
    AwaitState(pilot, Thrower, State::SurpriseThrowingGuard);
    pilot.Steer({});
    AwaitState(pilot, Thrower, State::PrepareThrowingGuard);
    // Leaves during the wind-up. The thrower has to go back to waiting without a throw, and the
    // loss stays at the 1 from before.
    pilot.WalkTo({ 0, 0, 0 });
    AwaitState(pilot, Thrower, State::Wait);
    pilot.Wait(1);
    EXPECT_EQ(pilot.GetLifeLost(), 1);
    // He is hurt from afar but not caught, unlike with the other guards.
    EXPECT_FALSE(pilot.WasIn(State::SeenByHuman));
}

TEST_F(Guards, TheThrowerTurnsWithHimAndBackToHisPostAndMissesWhoIsBehindAWall)
{
    PutClodThrower(Barn, Post, K_Pi, Floor).Define("GUARDVALUEMIN 99;GUARDVALUEMAX 99");
    PutBlock(Barn, { -1.2f, 0, 1.3f }, { -0.3f, 0.4f, 1.4f });
    Pilot                  pilot(Barn);
    const CreaturesMove_G& thrower = AwaitCreature(pilot, Thrower);

    pilot.WalkTo({ -0.8f, 0, 0.4f });
    pilot.WalkTo({ -0.8f, 0, 1.1f });
    pilot.Wait(1);
    // The thrower looks his way, but the wall is 0.4 high and lies between them, so he must stay
    // in his waiting state.
    EXPECT_TRUE(HeroOf(pilot).HasDangerWatchers());
    EXPECT_EQ(thrower.GetState(), State::Wait);

    pilot.WalkTo({ 0.3f, 0, 1 });
    pilot.WalkTo({ 1.7f, 0, 3 });
    // Seen from the post, the hero now stands exactly along x, and the thrower has to have
    // followed him there.
    EXPECT_GT(thrower.GetForward().x, 0.95f);
    // Beyond the ward's side at x 2, after which the thrower has to face his first way again,
    // without having shifted from the spot.
    pilot.WalkTo({ 2.5f, 0, 3 });
    pilot.Wait(1.5f);
    EXPECT_LT(thrower.GetForward().z, -0.99f);
    EXPECT_LT((thrower.GetPosition() - Post).GetNormXZ(), 0.01f);
    EXPECT_FALSE(HeroOf(pilot).HasDangerWatchers() || HeroOf(pilot).HasSightWatchers());
}

TEST_F(Guards, DroversUnderAMissionCheerForAsLongAsItRuns)
{
    // The first drover is put under the mission and the second straight under the course, so that
    // one hears of its start and the other doesn't.
    const Spot mission = PutErrand(Barn, { 0, 0, 1 }, Errand::Reach, { 0, 0, 2 }, { .Defines = "DONTASKFORSAVE" }).Mission;
    PutDrover(mission, { 1, 0, 2.5f }, K_Pi, 0);
    PutDrover(Barn, { -1, 0, 3.5f }, K_Pi, 1);
    Pilot      pilot(Barn);
    // Either of the two animations counts, as a cheering drover may switch between them.
    const auto cheers = [&](const char* name) {
        const auto& drover = GetAgent<GangAgent_G>(pilot, name);
        return Plays(drover, Anim::GangAgitated0) || Plays(drover, Anim::GangAgitated1);
    };
    WaitForPlay(pilot);
    EXPECT_FALSE(cheers("E_DROVER0"));

    BeginMission(pilot, "MISSION_SWITCH1");
    pilot.Wait(4);  // several rounds of it
    EXPECT_TRUE(cheers("E_DROVER0"));
    EXPECT_FALSE(cheers("E_DROVER1"));

    WinMission(pilot, "MISSION_SWITCH1", { "GOAL" });
    WaitForControl(pilot);
    pilot.Until(
        "see him calm down", [&] { return !cheers("E_DROVER0"); }, 3);
}

TEST_F(Guards, DroversIdleUntilTheyAreRoused)
{
    for (int i = 0; i < 3; ++i)
        PutDrover(Barn, { static_cast<float>(i - 1), 0, 2 }, K_Pi, i);
    Pilot      pilot(Barn);
    auto&      drover = GetAgent<GangAgent_G>(pilot, "E_DROVER1");
    const auto idles  = [&] { return Plays(drover, Anim::GangIdle0) || Plays(drover, Anim::GangIdle1) || Plays(drover, Anim::GangIdle2); };
    // The patience is long because drinking is one of several idle animations and it may take many
    // rounds until it comes up.
    pilot.Until(
        "see him drink", [&] { return Plays(drover, Anim::GangIdle1); }, 90);
    pilot.Wait(1.5f);
    pilot.TakePicture("drovers-idle");

    for (GangAgent_G* each : GangAgent_G::GetAll())
        each->SendMessage(MsgMissionStarts, *each);
    pilot.Wait(0.5f);
    pilot.TakePicture("drovers-roused");
    EXPECT_TRUE(Plays(drover, Anim::GangAgitated0) || Plays(drover, Anim::GangAgitated1));
    pilot.Until("see him calm down", idles, 3);

    // Follows a rousing, so it also shows that a reset leaves him idle and not cheering.
    pilot.GetHero().GetGame()->Reset();
    pilot.Wait(0.5f);
    EXPECT_TRUE(idles());
}

TEST_F(Guards, DroversLookAtWhoStrikesThem)
{
    constexpr struct {
        Vec3f    From;
        // Four blows round the drover: from in front, from negative x, from behind and from
        // positive x, each with the animation that turns him that way.
        Anim::Id Start;
    } blows[] = { { { 0, 0, 1.8f }, Anim::GuardReact0 },
                  { { -0.7f, 0, 2.3f }, Anim::GuardReact1 },
                  { { 0, 0, 3 }, Anim::GuardReact2 },
                  { { 0.7f, 0, 2.3f }, Anim::GuardReact3 } };

    PutDrover(Barn, { 0, 0, 2.3f }, K_Pi);
    Pilot       pilot(Barn);
    const auto& drover = GetAgent<GangAgent_G>(pilot, "E_DROVER0");
    pilot.Wait(1.5f);  // he has seen who plays
    for (const auto& [from, start] : blows) {
        // Turns the hero to face the drover, so that his blow lands. From { -0.7, 0, 2.3 } this is
        // atan2(0.7, 0), a quarter turn towards positive x.
        pilot.GetMover().TeleportOriented(from, Quat::SetAxisAngle(std::atan2(-from.x, 2.3f - from.z), K_UpAxis));
        pilot.Wait(0.3f);
        pilot.Press(Key::Context);
        pilot.Wait(1);
        pilot.TakePicture("drover-struck" + std::to_string(start));
        EXPECT_TRUE(Plays(drover, start)) << "from " << from.x << ", " << from.z;
        // The next blow must find him in his first pose, or the side would be judged from a body
        // that is still turned.
        pilot.Until(
            "see him turn back to his ale", [&] { return !Plays(drover, start); }, 4);
    }
}

TEST_F(Guards, TheCompanionComesOutOfTheCameraAndFadesAway)
{
    Pilot pilot(Barn, { .FramesPerSecond = 30 });  // it is as quick at any rate
    WaitForPlay(pilot);
    DorvauxMove& wisp   = *ScriptMgr().GetDorvauxMove();
    const auto   isSeen = [&] { return !wisp.GetNode()->Flags.Has(NodeFlag::OutOfWorld); };
    EXPECT_FALSE(isSeen());

    // Noted before the companion appears, as both its starting point and the stillness of the
    // camera are measured against it.
    const Vec3f eye = pilot.GetEye();
    wisp.ShowFor(2);
    pilot.RunFrame();
    EXPECT_LT(Vec3f::Distance(wisp.GetPosition(), eye), 0.01f);
    pilot.Wait(0.1f);
    EXPECT_LT(Vec3f::Distance(pilot.GetEye(), eye), 0.01f) << "the camera has made room for it";
    pilot.Wait(1);
    pilot.TakePicture("wisp");
    pilot.Wait(0.7f);
    EXPECT_NEAR(pilot.GetDistanceTo(wisp.GetPosition()), 0.15f, 0.03f);
    pilot.Wait(0.9f);
    // Some 2.7 seconds after a call for 2 it is still in the world, and by 3.2 it must be gone:
    // the fading comes on top of the time asked for.
    EXPECT_TRUE(isSeen());
    pilot.Wait(0.5f);
    EXPECT_FALSE(isSeen());
}

TEST_F(Guards, TheCompanionComesWithAHintOnceHeHasMetIt)
{
    // Two events in a row, so that walking on after the first hint sets off another one for the
    // second round.
    for (const float z : { 1.0f, 2.0f })
        PutEvent(Barn, { 0, 0, z }, { 1, 1, 0.3f }, MissionText::Harvest);
    Pilot pilot(Barn, { .Lines = "AddLevel SW SW 0 3" });
    WaitForPlay(pilot);
    const DorvauxMove& wisp = *ScriptMgr().GetDorvauxMove();

    for (const bool hasMetIt : { false, true }) {
        // Whether he has met the companion is read from this level's progress, so the test sets it
        // by hand before each hint.
        ScriptMgr().FindLevelByName("SW")->GetAdvancement().Opened = hasMetIt;
        pilot.Until(
            "be told something", [] { return GetDialog() != nullptr; }, 10, [&] { pilot.Steer(K_ForwardAxis); });
        pilot.Steer({});
        pilot.Wait(2);
        pilot.TakePicture("wisp-hint");
        // Compares the whole condition with hasMetIt: in the first round the hint must come
        // without a companion close to him, in the second with one.
        EXPECT_EQ(wisp.IsVisible() && pilot.GetDistanceTo(wisp.GetPosition()) < 0.2f, hasMetIt);
        WaitForControl(pilot);
        pilot.Wait(0.2f);
        // It must go when the hint does, and in the first round it must not turn up late.
        EXPECT_FALSE(wisp.IsVisible());
    }
}
