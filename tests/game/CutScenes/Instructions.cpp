/*
 * Plays short cut-scenes in the running game and checks when each instruction acts and what it
 * leaves behind. A Tale writes script lines onto a small lawn, while AddRawScene takes ready-made
 * tracks and messages. Markers such as WELL are hidden and shown between the waiting instructions,
 * so that the moment a marker changes tells when the wait before it was over. Scene, picture,
 * sound and console are reached through globals, so a Pilot has to be running before they are
 * asked. Many tests close with ExpectGameIsBack, which checks that the player has the game again.
 */
#include "Animation/AnimationManager_K.h"
#include "Animation/PlayAnim_K.h"
#include "Animation/Skel_K.h"
#include "Camera/CameraMove_G.h"
#include "Cast/Critters/Critter.h"
#include "Creatures/Player_G.h"
#include "Games/Game_K.h"
#include "Pieces/Enemies.h"
#include "Progress/GameMgr_G.h"
#include "Rendering/Renderer_K.h"
#include "Scene/Object_K.h"
#include "Services/SoundManager_K.h"
#include "Vocabulary/Names.h"
#include "Writer/Light.h"
#include "game/CutScenes/Scenes.h"
#include "game/Pilot/Enemies.h"
#include "game/Pilot/Keyboard.h"
#include "game/Pilot/Mishaps.h"

#include <filesystem>

namespace {

// Has to agree with the TT1515 in the script lines, which name the same text by its number.
constexpr int   SomeText = 1515;
constexpr Vec3f Well{ 1, 0, 2 };

/// A lawn with a well, and the scene "TALE" of these lines.
struct Tale {
    // The cast is entered before the lines that refer to it by name. The wait at the end keeps the
    // tracks running for that many seconds after the script's own last instruction, so a scene of
    // 30 seconds ends early only by ENDOFRTC or a skip.
    explicit Tale(std::initializer_list<const char*> lines, float seconds = 30, Scene::Mode mode = Scene::Mode::Watched)
        : Story(Ground, "TALE", mode)
    {
        PutLawn(Ground);
        Ground.Mark("WELL", Well, 1);
        Ground.Mark("CLOUD", { -1, 2, 1 }, 1);
        Story.CastHero();
        Story.Cast("WELL");
        Story.Cast("CLOUD");
        for (const char* line : lines)
            Story.Script(line);
        Story.Wait(seconds);
    }

    // Closes the scene and starts the game on the course as it then stands. Figures, creatures and
    // further lines must be added between the constructor and this call.
    Pilot& Load()
    {
        Story.Finish();
        return Player.emplace(Ground);
    }

    // Load and StartScene in one, for tests with nothing to do between the two. On return the
    // scene is already playing.
    Pilot& Begin()
    {
        StartScene(Load(), "TALE");
        return *Player;
    }

    // Story is built on Ground and therefore has to be declared after it. Player comes last and so
    // is destroyed first, while the course still exists.
    Course               Ground;
    Scene                Story;
    std::optional<Pilot> Player;
};

float TimeUntil(Pilot& pilot, const Pilot::Condition& happens)
{
    const float start = pilot.GetTime();
    pilot.Until("see it happen", happens);
    return pilot.GetTime() - start;
}

// The object name in the file and the name in the declaration must both be RAW, which is also what
// StartScene is given. The mode decides how much of the game goes on meanwhile.
void AddRawScene(Course& course, const writer::Rtc& rtc, const std::string& mode = "INGAME")
{
    writer::AddRtc(course.AddFile("RTC/RAW.DPC").File, "DB:>RTC>RAW_RTC.TRTC", rtc).SetObjectName("RAW");
    course.Declare("AddRTC % RAW " + mode + " NONE");
}

}  // namespace

TEST(RtcInstructions, WaitsHoldBackWhatFollows)
{
    Tale   tale({ "WAIT_B 0.5", "HIDE WELL", "SETTEXT_B TT1515 0.75", "UNHIDE WELL", "SETTEXT_B TT1515 60", "ENDOFRTC", "HIDE CLOUD" });
    Pilot& pilot = tale.Begin();

    // WELL vanishes when the half second is over and returns when the text of 0.75 seconds is
    // done, so each change times the instruction before it.
    EXPECT_NEAR(TimeUntil(pilot, [&] { return !IsThere(pilot, "WELL"); }), 0.5f, 0.05f);
    EXPECT_NEAR(TimeUntil(pilot, [&] { return IsThere(pilot, "WELL"); }), 0.75f, 0.05f);
    EXPECT_EQ(GetHud().GetBandState(), BandState::Shown);
    EXPECT_TRUE(gData.Cons->IsHeldBy(ConsoleHold::CutScene));
    // Two seconds are far less than the 60 of the second text, so the scene must still be there
    // for the message below.
    pilot.Wait(2);
    ASSERT_TRUE(GetScene()) << "a text of a minute waits until it was read";

    // Ends the long text as if it had been read. ENDOFRTC follows directly, which is why a tenth
    // of a second is enough.
    GetScene()->PostMessage(MsgTextDone, {});
    WatchScene(pilot, 0.1f);
    EXPECT_FALSE(IsThere(pilot, "CLOUD")) << "what stands behind the end is done, too";
    ExpectGameIsBack(pilot);
}

TEST(RtcInstructions, AllStandsStillWhileHeIsAskedWhetherToQuit)
{
    Tale   tale({ "WAIT_B 1", "HIDE WELL", "WAIT_B 1", "ENDOFRTC" });
    Pilot& pilot = tale.Begin();

    ScriptMgr().GameMgr->Shop.AddPoints(1);  // else there is nothing to ask about
    CloseWindow();
    WaitForDialog(pilot, "QUESTION", 0.5f);
    pilot.TakePicture("asked_in_a_scene");
    // Longer than the one second before HIDE WELL. Had the scene's clock run on behind the
    // question, the well would be gone by now.
    pilot.Wait(2);
    Choose(pilot, "No");
    Choose(pilot, "Resume");
    EXPECT_TRUE(IsThere(pilot, "WELL"));
    // Only now does the rest of the two waits pass, and the well goes.
    WatchScene(pilot, 2);
    EXPECT_FALSE(IsThere(pilot, "WELL"));
    ExpectGameIsBack(pilot);
}

TEST(RtcInstructions, FadesWaitForTheirEnd)
{
    // Five instructions make six fades: FADE_B without a word goes to black and back again, the
    // others go one way each.
    Tale   tale({ "FADE_B", "FADE_B TOWHITE", "FADE_B FROMWHITE", "FADE_B TOBLACKSTRIP", "FADE_B FROMBLACKSTRIP", "ENDOFRTC" });
    Pilot& pilot = tale.Begin();

    using enum FadeType;
    // The strip fades show up as ToBlack and FromBlack as well. Each type has to appear within 0.4
    // seconds of the one before, so no fade may be dropped or cut into by its successor.
    for (const FadeType next : { ToBlack, FromBlack, ToWhite, FromWhite, ToBlack, FromBlack })
        EXPECT_LT(TimeUntil(pilot, [&] { return GetHud().GetFadeType() == next; }), 0.4f);
    WatchScene(pilot, 0.4f);
    ExpectGameIsBack(pilot);
}

TEST(RtcInstructions, SkippingLeavesNoWhiteScreen)
{
    // The skip comes long before FROMWHITE would be reached, so the skip itself has to bring the
    // picture back.
    Tale   tale({ "FADE_B TOWHITE", "WAIT_B 20", "FADE_B FROMWHITE" });
    Pilot& pilot = tale.Begin();

    SkipScene(pilot);
    ExpectGameIsBack(pilot);
}

TEST(RtcInstructions, TheHeroWalksIsAwaitedTurnsAndIsPutOnTheGround)
{
    // The well marks the stages: it goes when he has arrived, comes back a second after he was
    // told to turn to CLOUD, and goes again a second after the turn to the camera.
    Tale       tale({ "GOTO P_PAKO WELL 80", "WAITGOTO_B P_PAKO", "HIDE WELL", "ORIENTCHAR P_PAKO CLOUD", "WAIT_B 1", "UNHIDE WELL",
                      "ORIENTCHAR P_PAKO CAMERA", "WAIT_B 1", "HIDE WELL", "WAIT_B 0.1", "POSPERSO_B P_PAKO CLOUD", "WAIT_B 0.5", "ENDOFRTC" });
    Pilot&     pilot = tale.Begin();
    // Gives the cosine between his forward direction and the way to a place, with height left out
    // because CLOUD and the camera are above him. A value of 0.95 allows about 18 degrees.
    const auto faces = [&](Vec3f place) {
        place -= pilot.GetPosition();
        return Vec3f{ place.x, 0, place.z }.Normalize().DotProduct(pilot.GetMover().GetForward());
    };

    EXPECT_GT(TimeUntil(pilot, [&] { return !IsThere(pilot, "WELL"); }), 1);
    // He stops half a unit short of the well, not on it.
    EXPECT_NEAR(pilot.GetDistanceTo(Well), 0.5f, 0.1f);
    TimeUntil(pilot, [&] { return IsThere(pilot, "WELL"); });
    EXPECT_GT(faces(pilot.Locate("CLOUD")), 0.95f);
    // Has to be read before he is awaited again, since it is the place he is about to turn to.
    const Vec3f eye = pilot.GetEye();
    TimeUntil(pilot, [&] { return !IsThere(pilot, "WELL"); });
    EXPECT_GT(faces(eye), 0.95f);

    WatchScene(pilot, 1);
    // CLOUD hangs at a height of 2, but he is put on the ground below it, at the same x and z.
    EXPECT_LT(Vec3f::Distance(pilot.GetPosition(), { -1, 0, 1 }), 0.02f);
    // CLOUD was marked with a turn of 1 radian, which he takes over: his forward x becomes sin(1),
    // about 0.84.
    EXPECT_NEAR(pilot.GetMover().GetForward().x, std::sin(1.0f), 0.05f);
    ExpectGameIsBack(pilot);
}

TEST(RtcInstructions, WhoIsPutSomewhereWhileHeRunsLooksWhereTheSceneWantsIt)
{
    Tale   tale({ "POSPERSO_B P_PAKO CLOUD", "WAIT_B 1", "ENDOFRTC" });
    Pilot& pilot = tale.Load();
    WaitForPlay(pilot);
    // He is running towards negative x when the scene takes him. If that direction won, his
    // forward x would be near -1 in place of 0.84.
    pilot.Steer({ -1, 0, 0 });
    StartScene(pilot, "TALE");
    // Lets go of the stick, or he would run on as soon as the scene hands him back and the
    // direction would no longer be the scene's.
    pilot.GetPad().Rest();
    WatchScene(pilot, 3);
    EXPECT_NEAR(pilot.GetMover().GetForward().x, std::sin(1.0f), 0.05f);
}

TEST(RtcInstructions, ASkippedWalkEndsAtItsGoalUnlessHeWasPutElsewhere)
{
    // SL 1 leaves him on his way, so the skip must take him to the well. POSPERSO_B comes after
    // GOTO and has to win, so the skipped walk may not drag him back from CLOUD.
    for (const auto& [line, end] : { std::pair{ "SL 1", Well }, { "POSPERSO_B P_PAKO CLOUD", Vec3f{ -1, 0, 1 } } }) {
        Tale   tale({ "GOTO P_PAKO WELL 1", line, "WAITGOTO_B P_PAKO" });
        Pilot& pilot = tale.Begin();
        SkipScene(pilot);
        EXPECT_LT(pilot.GetDistanceTo(end), 0.3f) << line;
    }
}

TEST(RtcInstructions, AnimationsAndLinesAreAwaited)
{
    // Begins without lines and without a closing wait, because the animation has to stand before
    // the instruction that waits for it. Lines and the 30 seconds are added afterwards.
    Tale tale({}, 0);
    tale.Story.Play(Actor{ 0 }, writer::Animation{ .Duration = 0.8f, .Loops = false });
    for (const char* line : { "WAITANIM_B P_PAKO 1", "PLAYDIALOG_B P_PAKO TT1515", "HIDE P_PAKO", "WAIT_B 0.2", "ENDOFRTC" })
        tale.Story.Script(line);
    tale.Story.Wait(30);
    Pilot& pilot = tale.Load();
    pilot.Command("CloseSBF");
    StartScene(pilot, "TALE");

    // The subtitle may come only after the animation of 0.8 seconds, which does not loop and so
    // has an end to wait for.
    EXPECT_NEAR(TimeUntil(pilot, [] { return GetHud().CutScene.Subtitle.Shown; }), 0.85f, 0.15f);
    EXPECT_EQ(GetHud().CutScene.Subtitle.Text, "Pako needs a little rest.");
    EXPECT_NEAR(TimeUntil(pilot, [] { return !GetHud().CutScene.Subtitle.Shown; }), 3, 0.05f) << "without a voice, by its length";
    // HIDE P_PAKO stands behind the spoken line, so his absence proves that the script went on
    // only after the subtitle was gone.
    EXPECT_TRUE(pilot.GetHero().GetNode()->Flags.Has(NodeFlag::OutOfWorld));
    WatchScene(pilot, 1);
    ExpectGameIsBack(pilot);
}

TEST(RtcInstructions, AVoiceMovesItsSpeakersJawAndIsAwaited)
{
    constexpr float spoken = 1.5f;  // seconds
    // One and a half seconds of a loud, steady tone of about 318 hertz (2000 radians a second),
    // sampled at the rate the sound names.
    writer::Sound   voice;
    for (float time = 0; time < spoken; time += 1 / static_cast<float>(voice.Rate))
        voice.Samples.push_back(0.9f * std::sin(2000 * time));

    // Turning subtitles off may change what is shown, but neither the jaw nor the time the line
    // takes.
    for (const bool subtitles : { true, false }) {
        SCOPED_TRACE(subtitles);
        Tale tale({ "WAIT_B 0.3", "PLAYDIALOG_B COLLIE TT1515", "HIDE WELL", "WAIT_B 2", "PLAYDIALOG_B COLLIE TT1515" });
        tale.Ground.AddFigure("COLLIE", MakeCollie());
        tale.Ground.Offer("COLLIE");
        tale.Story.Bring("COLLIE", Well, 0, "COLLIE_ANIM1");
        Pilot& pilot = tale.Load();
        // The folder must exist before the file is written, and the file before the command that
        // names it.
        std::filesystem::create_directories("SOUNDS/DIALOG/01/EPI");
        ASSERT_TRUE(writer::SaveDialogues("SOUNDS/DIALOG/01/EPI/TALE.SDX", { { SomeText, voice } }));
        pilot.Command("SetRtcSBF tale");
        ScriptMgr().GameMgr->Options.Subtitles = subtitles;
        StartScene(pilot, "TALE");
        const Skel_K& collie  = *PlayAnim_K::FindSkeleton(*GetScene()->FindActor(K_NameCrc("COLLIE"), false).Get());
        const int     jaw     = gData.AnimationMgr->GetBoneNameIndex(K_NameCrc("JawDown"));
        // The jaw turns about one axis, and the absolute value makes either direction count as
        // opening.
        const auto    opening = [&] { return std::abs(collie.GetBone(jaw)->Rotation.y); };
        const auto    speaks  = [] { return gData.SoundMgr->IsAnyDialogPlaying(); };

        EXPECT_EQ(opening(), 0);
        TimeUntil(pilot, speaks);
        pilot.Wait(1);
        EXPECT_GT(opening(), 0.05f);
        EXPECT_EQ(GetHud().CutScene.Subtitle.Shown, subtitles);
        // One second of the line has passed in the wait above and is added back, so the sum is
        // compared with the full 1.5 seconds.
        EXPECT_NEAR(1 + TimeUntil(pilot, [&] { return !IsThere(pilot, "WELL"); }), spoken, 0.25f);
        EXPECT_FALSE(GetHud().CutScene.Subtitle.Shown);
        // Just short of the two seconds between the lines: the jaw has had time to close, and the
        // second line has not begun.
        pilot.Wait(1.9f);
        EXPECT_LT(opening(), 0.02f);

        TimeUntil(pilot, speaks);
        // The skip falls into the second line, whose voice must stop with the scene.
        SkipScene(pilot);
        EXPECT_FALSE(speaks());
    }
}

TEST(RtcInstructions, OthersActLikeTheHeroWhetherItIsWatchedOrSkipped)
{
    for (const bool skips : { false, true }) {
        SCOPED_TRACE(skips);
        Tale tale({}, 0);
        // Set up as DONTMOVE, so a change of the duck's place below comes from the scene.
        PutDuck(tale.Ground, { -2, 0, 3 }, 0, "DONTMOVE;FORCED");
        tale.Ground.AddFigure("STATUE", MakeSheep());
        tale.Ground.Put("STATUE", { 3, 0, 3 });
        // As with the hero's animation above, this has to be entered before the lines, so the Tale
        // starts empty.
        tale.Story.Play(tale.Story.Cast("E_DUCK"), writer::Animation{ .Duration = 0.5f, .Loops = false });
        for (const char* line : { "HIDE E_DUCK", "WAIT_B 0.5", "UNHIDE E_DUCK", "WAITANIM_B E_DUCK 1", "GOTO E_DUCK WELL 100",
                                  "WAITGOTO_B E_DUCK", "HIDE WELL", "POSPERSO_B STATUE CLOUD", "WAIT_B 0.2", "ENDOFRTC" })
            tale.Story.Script(line);
        tale.Story.Wait(30);
        Pilot&                 pilot = tale.Load();
        const CreaturesMove_G& duck  = AwaitCreature(pilot, "DUCK");
        const auto             isOut = [&] { return duck.GetNode()->Flags.Has(NodeFlag::OutOfWorld); };
        StartScene(pilot, "TALE");

        EXPECT_TRUE(isOut());
        EXPECT_NEAR(TimeUntil(pilot, std::not_fn(isOut)), 0.5f, 0.05f);
        // The duck stands at x = -2. Passing -1.95 shows that GOTO has begun, which WAITANIM_B
        // must hold back until the animation is over.
        EXPECT_NEAR(TimeUntil(pilot, [&] { return duck.GetPosition().x > -1.95f; }), 0.8f, 0.3f) << "after its animation";
        // Skipped or watched, the same checks follow: the duck near the well, the well hidden, the
        // statue on the ground below CLOUD.
        skips ? SkipScene(pilot) : WatchScene(pilot, 15);

        EXPECT_LT(Vec3f::Distance(duck.GetPosition(), Well), 0.6f);
        EXPECT_FALSE(IsThere(pilot, "WELL"));
        ExpectGameIsBack(pilot);
        EXPECT_LT(Vec3f::Distance(pilot.Locate("STATUE"), { -1, 0, 1 }), 0.02f);
        // A duck still in WaitRtc would stand waiting for a scene that is gone.
        EXPECT_NE(duck.GetState(), State::WaitRtc);
    }
}

TEST(RtcInstructions, TheHeroPlaysOnUnderTheScenesCamera)
{
    constexpr Vec3f eye{ 2, 1, -2 };
    Course          course;
    PutLawn(course);
    writer::AddNodes(course.File, { .Name = "AIM" });
    writer::AddNodes(course.File, { .Name = "EYE", .Object = "LENS" });
    writer::AddCamera(course.File, "LENS", { .Target = "AIM" });
    // The camera is a cast member like any other, with one key for its place and a flag that makes
    // it the scene's view. LENS looks at AIM, which is in the cast as well.
    const writer::Rtc::Actor camera{ .Name = "EYE", .Node = "EYE", .Position = { { 0, eye } }, .IsCamera = true };
    AddRawScene(course, { .Duration = 4, .Cast = { { .Name = "AIM", .Node = "AIM" }, camera } }, "INGAMEACTIVPLAYERRTCCAM");
    Pilot pilot(course);
    StartScene(pilot, "RAW");

    // Under this mode the scene has the camera, but the pad still moves the hero and the console
    // is not held.
    pilot.WalkTo({ 0, 0, 0.8f });
    EXPECT_LT(Vec3f::Distance(pilot.GetEye(), eye), 0.01f);
    EXPECT_FALSE(gData.Cons->IsHeld());
    // Pausing opens the usual dialog here. Once it is closed, the scene must still be running with
    // its camera where it was.
    Pause(pilot);
    EXPECT_TRUE(GetDialog());
    WaitForControl(pilot);
    ASSERT_TRUE(GetScene());
    EXPECT_LT(Vec3f::Distance(pilot.GetEye(), eye), 0.01f);

    WatchScene(pilot, 4);
    ExpectGameIsBack(pilot);
}

TEST(RtcInstructions, EffectsGoWithTheCastAndItsBonesAndEndWithTheScene)
{
    Course course;
    PutLawn(course);
    course.AddFigure("SHEEP", MakeSheep());
    course.Offer("SHEEP");
    writer::AddNodes(course.File, { .Name = "EWE", .Object = "SHEEP", .Flags = course.GetNodeFlags("SHEEP") });
    // This effect hangs on a message of the HEAD bone inside the animation, not on the actor's own
    // track.
    writer::AddAnimation(course.File, "SNEEZE",
                         { .Duration = 5, .Bones = { { .Name = "HEAD", .Messages = { { 0.3f, MsgStartEffect, 0u, 0, 0, "FX_Jump" } } } } });
    // Of these messages only the first may add an effect. FX_NOSUCH does not exist and the rest
    // start nothing, so the count rises by one at 0.6 seconds.
    const writer::Rtc::Actor ewe{ .Name     = "EWE",
                                  .Node     = "EWE",
                                  .Geometry = "SHEEP",
                                  .Anim     = "SNEEZE",
                                  .Position = { { 0, Well } },
                                  .Messages = { { 0.6f, MsgPlaceEffect, 0u, 0, 0, "FX_Jump" },
                                                { 0.6f, MsgStartEffect, 0u, 0, 0, "FX_NOSUCH" },
                                                { 0.6f, MsgRtcReplaceSema },
                                                { 0.6f, MsgRtcSemaSetCam },
                                                { 0.6f, MsgRtcSemaEnd },
                                                { 0.6f, MsgRtcNothing } } };
    AddRawScene(course, { .Duration = 1, .Cast = { ewe } });
    Pilot pilot(course);
    StartScene(pilot, "RAW");
    const auto countAgents = [] { return ScriptMgr().GetFirstGame()->GetAgents().GetCount(); };
    const int  agents      = countAgents();

    EXPECT_NEAR(TimeUntil(pilot, [&] { return countAgents() == agents + 1; }), 0.3f, 0.05f);
    // Measured from the first effect: 0.6 - 0.3 = 0.3 seconds.
    EXPECT_NEAR(TimeUntil(pilot, [&] { return countAgents() == agents + 2; }), 0.3f, 0.05f);
    WatchScene(pilot, 1);
    EXPECT_EQ(countAgents(), agents);
}

TEST(RtcInstructions, AScriptThatIsNeverWokenIsFinishedWithTheTracks)
{
    Course course;
    PutLawn(course);
    course.Mark("WELL", Well);
    // All three messages stand at time 0, but the first makes the script wait and nothing answers
    // it. The end of the tracks, after one second, has to carry out the rest, and only then does
    // the well vanish.
    AddRawScene(course,
                { .Duration = 1,
                  .Messages = { { 0, MsgRtcPlaceVehicle, 0u, 0, 0, "WELL" }, { 0, MsgRtcHide, 0u, 0, 0, "WELL" }, { 0, MsgRtcEnd } } });
    Pilot pilot(course);
    StartScene(pilot, "RAW");

    EXPECT_NEAR(TimeUntil(pilot, [&] { return !IsThere(pilot, "WELL"); }), 1, 0.05f);
    ExpectGameIsBack(pilot);
}

TEST(RtcInstructions, DirectThePlayersCamera)
{
    Tale   tale({ "CAMERATRANS CUT", "CAMERATYPE FORCED WELL CLOUD", "WAIT_B 0.2", "CAMERATRANS SMOOTH", "CAMERATYPE FOCUS P_PAKO NEAR",
                  "WAIT_B 0.2", "CAMERATYPE DIALOG P_PAKO WELL", "WAIT_B 0.2", "CAMERATYPE TRAVELLING P_PAKO WELL FAR", "WAIT_B 0.2",
                  "CAMERATYPE CHASE P_PAKO", "CAMERAFORCETRAV P_PAKO WELL 1", "PLAYSOUND 1", "CAMERATYPE GAME P_PAKO", "ENDOFRTC" });
    Pilot& pilot               = tale.Begin();
    const CameraMove_G& camera = *pilot.GetHero().GetCamera();

    pilot.Wait(0.1f);
    // CUT allows no gliding, so after a tenth of a second the eye is already at CLOUD, the second
    // of the two places named.
    EXPECT_LT(Vec3f::Distance(pilot.GetEye(), pilot.Locate("CLOUD")), 0.01f);
    using enum CameraOrder;
    // The waits of 0.2 seconds keep each mode long enough to be seen, and 0.3 is the limit for
    // each change. The last lines follow without a wait and end in FollowPlayer.
    for (const CameraOrder next : { Forced, Focus, Dialog, Travelling, FollowPlayer })
        EXPECT_LT(TimeUntil(pilot, [&] { return camera.GetMode() == next; }), 0.3f);
    ExpectGameIsBack(pilot);
}

TEST(RtcInstructions, ACameraThatStandsSomewhereAtTheEndGoesBackToThePlayer)
{
    for (const char* line : { "CAMERATYPE FORCED WELL CLOUD", "CAMERATYPE FOCUS WELL", "CAMERATYPE TRAVELLING P_PAKO WELL FAR" }) {
        SCOPED_TRACE(line);
        Tale   tale({ line, "WAIT_B 1", "ENDOFRTC" });
        Pilot& pilot = tale.Begin();
        WatchScene(pilot, 2);

        // He walks off with the scene over, and a camera left standing at its last place would
        // show in its mode.
        pilot.WalkTo({ 0, 0, -2 });

        EXPECT_EQ(pilot.GetHero().GetCamera()->GetMode(), CameraOrder::FollowPlayer);
        ExpectGameIsBack(pilot);
    }
}

TEST(RtcInstructions, ASceneBesideTheGameGivesBackWhomItHasSent)
{
    // Nothing waits for the walk and no ENDOFRTC is given, so the scene ends with its tracks after
    // one second and must release him then.
    Tale   tale({ "GOTO P_PAKO WELL 80" }, 1, Scene::Mode::PlayedThrough);
    Pilot& pilot = tale.Begin();
    WatchScene(pilot, 2);
    ExpectGameIsBack(pilot);
}

TEST(RtcInstructions, ASceneBesideTheGameDisturbsNoJump)
{
    Tale   tale({ "WAIT_B 0.4", "ENDOFRTC" }, 1, Scene::Mode::PlayedThrough);
    Pilot& pilot = tale.Begin();
    pilot.Forget();
    // The button stays down, so the jump covers the whole scene of 0.4 seconds. Its state is read
    // as soon as the scene is gone, while he is still in the air.
    pilot.Hold(Key::A);

    pilot.Until(
        "see it end", [] { return !GetScene(); }, 2);

    EXPECT_EQ(pilot.GetState(), State::Jump);
}

TEST(RtcInstructions, OnlyWhomTheSceneHasHiddenIsShownAgain)
{
    Tale tale({ "HIDE E_DUCK", "WAIT_B 1", "ENDOFRTC" });
    PutDuck(tale.Ground, { 2, 0, 3 }, 0, "WAITFOR 60");
    PutBeetle(tale.Ground, { -2, 0, 3 });
    Pilot& pilot = tale.Load();
    // Hero, duck and beetle. The search below has no end of its own and relies on both creatures
    // being there.
    pilot.Until("see both", [] { return Creatures_G::GetCreatureCount() == 3; });
    const auto find = [](const char* object) {
        for (int i = 0;; ++i)
            if (Creatures_G* const creature = Creatures_G::GetCreatureAt(i); creature->GetNode()->Object->GetNameId() == K_NameCrc(object))
                return creature;
    };
    const auto         isThere = [](const Creatures_G* creature) { return !creature->GetNode()->Flags.Has(NodeFlag::OutOfWorld); };
    Creatures_G *const duck = find("E_DUCK"), *const beetle = find("E_BEETLE");
    // Hidden by the game and not by the scene. The same flag marks both creatures, so the scene
    // has to remember which one it hid.
    beetle->Hide();

    StartScene(pilot, "TALE");
    EXPECT_FALSE(isThere(duck));
    WatchScene(pilot, 2);

    EXPECT_TRUE(isThere(duck));
    EXPECT_FALSE(isThere(beetle));
}

TEST(RtcInstructions, EffectsCountdownAndKeyFrames)
{
    // WAIT_B 1 cuts the list in two. What stands before it has acted when Begin returns, and what
    // follows takes the first half back.
    Tale tale({ "SETDOF 12", "STARTRTCFX BLUR 1", "STARTRTCFX GLOW", "STARTRTCFX SHAKECAM", "STARTRTCFX SHAKEPAD 1", "STARTCOUNTDOWN 1",
                "STARTMISSION", "DISABLESKIP", "DEFINE LIFT 9", "STARTKEYFRAME LIFT", "WAIT_B 1", "SETDOF -1", "STARTRTCFX BLUR 0",
                "STARTRTCFX GLOW 1", "STARTRTCFX SHAKEPAD", "UNHIDEALLCREATURES" });
    // Lies still until STARTKEYFRAME because it does not start by itself, then rises from 0 to 1
    // in a second and stays there. Tale does not cast it, so the script gives it a slot with
    // DEFINE.
    tale.Ground.Mark("LIFT", {}).Animate({ .Position = { { 0, {} }, { 1, { 0, 1, 0 } } }, .AutoStart = false, .PlaysOnce = true });
    Pilot&      pilot = tale.Begin();
    const auto& flags = gData.MainRdr->Flags;

    EXPECT_EQ(gData.MainRdr->EffectValue, 12);
    EXPECT_TRUE(flags.HasAll({ RenderFlag::DepthOfField, RenderFlag::Blur }));
    // GLOW without a number does not switch the glow on; the later GLOW 1 does.
    EXPECT_FALSE(flags.Has(RenderFlag::Glow));
    EXPECT_TRUE(GetHud().Signal.IsRunning());
    EXPECT_TRUE(GetScene()->IsMissionRequested());
    pilot.Wait(1.2f);
    EXPECT_FALSE(flags.Has({ RenderFlag::DepthOfField, RenderFlag::Blur }));
    EXPECT_TRUE(flags.Has(RenderFlag::Glow));
    EXPECT_GT(pilot.Locate("LIFT").y, 0.9f);

    pilot.Press(Key::A, 0.2f);
    EXPECT_TRUE(GetScene()) << "it can't be skipped";
}

TEST(RtcInstructions, LaterOnesActAtTheirTimeInAFilmThatEndsWithItsTracks)
{
    Course course;
    PutLawn(course);
    course.Mark("WELL", Well);
    writer::AddOmni(course.File, "LAMP", {});
    course.Put("LAMP", Well);
    writer::AddNodes(course.File, { .Name = "SPARK" });
    const writer::Message burn(0.5f, MsgStartEffect, 0u, 0, 0, "FX_Jump"), stop(1, MsgStopEffect, 0u, 0, 0, "FX_Jump");
    // No message ends this scene, so it runs for its full 2 seconds. At 0.5 the effect, the
    // hiding, the dark and the text begin, and at 1 all but the hiding are undone.
    AddRawScene(course, { .Duration = 2,
                          .Cast     = { { .Name = "SPARK", .Node = "SPARK", .Messages = { burn, stop, { 1, MsgRtcSemaLookAt } } } },
                          .Messages = { { 0.5f, MsgRtcHide, 0u, 0, 0, "WELL" },
                                        { 0.5f, MsgRtcLightsOff },
                                        { 0.5f, MsgDialogue, uint32_t{ SomeText } },
                                        { 1, MsgRtcClearText },
                                        { 1, MsgRtcLightsOn } } });
    Pilot pilot(course);
    auto& lamp = pilot.Find("LAMP")->Object->Flags;
    lamp.Set(ObjectFlag::SecondChoice);
    StartScene(pilot, "RAW");
    const auto countAgents = [] { return ScriptMgr().GetFirstGame()->GetAgents().GetCount(); };
    const int  agents      = countAgents();

    EXPECT_TRUE(IsAnyRtcPlayingWithoutEnd());
    EXPECT_NEAR(TimeUntil(pilot, [&] { return !IsThere(pilot, "WELL"); }), 0.5f, 0.05f);
    EXPECT_TRUE(GetHud().CutScene.Subtitle.Shown);
    EXPECT_FALSE(lamp.Has(ObjectFlag::Enabled));
    EXPECT_EQ(countAgents(), agents + 1) << "the effect";
    // From 0.5 to about 1.1 seconds, just past the messages at 1.
    pilot.Wait(0.6f);
    EXPECT_FALSE(GetHud().CutScene.Subtitle.Shown);
    EXPECT_TRUE(lamp.Has(ObjectFlag::Enabled));

    pilot.Press(Key::A);
    // After the wait and the press about 0.8 of the 2 seconds are left. An end much earlier would
    // mean that the button had skipped the scene.
    EXPECT_NEAR(TimeUntil(pilot, [] { return !GetScene(); }), 0.8f, 0.1f) << "nothing says that it may be skipped";
    EXPECT_EQ(countAgents(), agents);
    ExpectGameIsBack(pilot);
}

TEST(RtcInstructions, ActorsAndSlotsThatAreNotThereAreLeftOut)
{
    Course course;
    PutLawn(course);
    writer::Rtc rtc{ .Duration = 1.5f };
    // Runs the instructions through slots that are empty or out of range, alone and in both halves
    // of the argument. Odd arguments act at once, even ones after half a second.
    for (const uint32_t argument : { 0u, 7u, 32u, 0xFFFFu, 0x7FFF7FFFu, ~0u })
        for (int id = MsgRtcDefine; id <= MsgRtcStartMission; ++id)
            if (id != MsgRtcEnd && id != MsgRtcStartCountdown)
                rtc.Messages.push_back({ argument % 2 ? 0 : 0.5f, id, argument, 0, 0, "NOBODY" });
    // Gives the camera back to the player after the camera instructions among the others have had
    // their turn.
    rtc.Messages.push_back({ 1, MsgRtcCameraGame });
    AddRawScene(course, rtc);
    Pilot pilot(course);

    StartScene(pilot, "RAW");
    WatchScene(pilot, 2);

    // The name NOBODY belongs to no node: the game reports that and goes on.
    EXPECT_TRUE(pilot.HasPrinted("Node non trouve"));
    ExpectGameIsBack(pilot);
}
