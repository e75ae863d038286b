// Input, music, vibration, the pad checker and the level agent's values, each without a level.
#include "Flow/GameInput.h"
#include "Flow/LevelAgent_G.h"
#include "Flow/LevelManipulator_G.h"
#include "Flow/MusicManager_G.h"
#include "Flow/PaddleChecker_G.h"
#include "Flow/VibrationManager_C.h"
#include "Interface/GlobalInGameDatas_G.h"
#include "Kernel/Language_K.h"
#include "Progress/GameMgr_G.h"
#include "Services/InputPlatForm_K.h"
#include "Services/SoundManager_K.h"
#include "game/Flow/Backstage.h"
#include "game/Pilot/Pad.h"
#include "game/Playing.h"

using testing::ElementsAre;

namespace {

/// Takes the place of one of the engine's managers for as long as it lives.
template <class Manager, Manager* Globals::*Place>
struct Understudy : Manager {
    // The Manager base is built first, so the slot keeps the old manager until this one can stand
    // in for it.
    Understudy() : Replaced(std::exchange(gData.*Place, this)) {}
    ~Understudy() override { gData.*Place = Replaced; }
    Manager* const Replaced;
};

// Notes what is started and claims to play until StopMusic is called or a test clears IsPlaying.
// No music ends by itself here.
struct Orchestra : Understudy<SoundManager_K, &Globals::SoundMgr> {
    void PlayMusic(std::string_view name, bool loop, float, float) override
    {
        Played.push_back(std::string(name) + (loop ? " looping" : ""));
        IsPlaying = true;
    }
    void StopMusic(float) override { IsPlaying = false; }
    bool IsMusicPlaying() override { return IsPlaying; }

    std::vector<std::string> Played;
    bool                     IsPlaying = false;
};

// Keeps just the latest order to the motors, whichever pad it was for.
struct Motors : Understudy<InputPlatForm_K, &Globals::InputMgr> {
    Motors() { AddDevice(); }
    int  GetPadStatus(int) const override { return 0; }
    void SetVibration(int, int intensity, bool on) override { Intensity = intensity, IsOn = on; }

    int  Intensity = 0;
    bool IsOn      = false;
};

// Advances this one manager in steps of a hundredth of a second, without running the rest of the
// stage. Rounding keeps the count right where the float division falls just short of a whole
// number: 0.25 s gives 25 updates.
void Step(Manipulator_K& manager, float seconds)
{
    constexpr float step = 0.01f;
    for (long steps = std::lround(seconds / step); steps > 0; --steps)
        manager.Update(step);
}

}  // namespace

TEST(GameInput, ScriptsBindControlsToActions)
{
    Backstage stage;
    Pad       pad;
    pad.Plug();
    const int context = CreateInputContext(0);
    stage.Type("InputDefAdd MENU_SELECT LB;InputDefAdd NEXTCONTEXT1 LB;InputDefAdd HUD");

    pad.Hold(Key::LB);
    // No line above binds A, so Jump shows that added bindings leave the existing ones in place.
    pad.Hold(Key::A);
    stage.Wait(0.1f);

    EXPECT_TRUE(GetInputAction(context, InputAction::MenuSelect).Down);
    EXPECT_TRUE(GetInputAction(context, InputAction::Jump).Down);
    EXPECT_FALSE(GetInputAction(context, InputAction::Hud).Down);
    // An unknown context answers with an action that isn't down.
    EXPECT_FALSE(GetInputAction(-1, InputAction::Jump).Down);
    EXPECT_EQ(FindInputContext("MINIGAME_0"), 32);
    EXPECT_EQ(FindInputContext("NEXTCONTEXT1"), -1);
}

TEST(GameInput, TokensBecomeSignsAndTexts)
{
    Backstage stage;
    // This text contains the very token that will stand for it, so replacing must not start over
    // on its own result.
    Language_K::AddText(9001, "STR_SELF again");
    stage.Type("RemapTextAdd STR_HIT SQUARE;RemapTextAdd STR_NONE EMPTY;RemapTextAdd STR_SELF 9001");
    Language_K::AddText(9002, "STR_HIT, STR_NONESTR_HIT, STR_SELF");

    // STR_HIT gives the sign \3 and STR_NONE gives nothing, so "STR_NONESTR_HIT" shrinks to one
    // sign. STR_SELF is replaced once, and the STR_SELF inside its replacement stays.
    EXPECT_STREQ(Language_K::GetText(9002), "\3, \3, STR_SELF again");
}

TEST(PaddleChecker, AWaitingPlayerGetsHisPadWhenItIsFreeAndTouched)
{
    Backstage        stage;
    PaddleChecker_G& checker = *ScriptMgr().PadChecker.Get();
    Pad              first, second;
    first.Plug();
    second.Plug();
    checker.WaitForPad(1, false);
    stage.Wait(0.1f);
    EXPECT_EQ(checker.GetPad(1), -1);

    // Another watch now holds pad 1, so touching it isn't enough.
    checker.Watches[2].Pad = 1;
    second.Hold(Key::A);
    stage.Wait(0.1f);
    EXPECT_EQ(checker.GetPad(1), -1);

    // The key is still held, so freeing the pad is all that was lacking.
    checker.Watches[2].Pad = -1;
    stage.Wait(0.1f);
    EXPECT_EQ(checker.GetPad(1), 1);
}

TEST(PaddleChecker, CountsPadsAndTheTimeThatNobodyTouchesThem)
{
    Backstage              stage;
    const PaddleChecker_G& checker = *ScriptMgr().PadChecker.Get();
    Pad                    first, second;
    first.Plug();
    second.Plug();
    // Longer than the 0.4 s expected below, which leaves room for a few frames.
    stage.Wait(0.5f);
    EXPECT_EQ(checker.GetNbPadsConnected(), 2);
    EXPECT_EQ(checker.GetNbPadsNeeded(), 1);
    EXPECT_GT(checker.GetIdleTime(), 0.4f);

    second.Hold(Key::A);
    stage.Wait(0.1f);
    EXPECT_EQ(checker.GetIdleTime(), 0);
}

TEST(MusicManager, TheZoneComesBackAfterAJingle)
{
    Backstage       stage;
    Orchestra       orchestra;
    MusicManager_G& music = *ScriptMgr().MusicMgr.Get();
    Step(music, 3);
    EXPECT_TRUE(orchestra.Played.empty());

    music.SetMusicZone(music.FindOrAddMusicName("MOOR"));
    Step(music, 0.1f);
    // The same name in other letters is the same music, so it isn't started again: MOOR appears
    // once in the list below.
    music.SetMusicZone(music.FindOrAddMusicName("moor"));
    Step(music, 0.1f);
    music.PlayJingle(Jingle::Success);
    Step(music, 1);
    // Asking again while the jingle plays adds no second SUCCESS.
    music.PlayJingle(Jingle::Success);
    Step(music, 4);
    // The jingle ends here. The zone's music is still absent 1.9 s later and back after 2.2 s, so
    // the pause lies between the two.
    orchestra.IsPlaying = false;
    Step(music, 1.9f);
    EXPECT_THAT(orchestra.Played, ElementsAre("\\MUSIC\\MOOR looping", "\\MUSIC\\SUCCESS"));
    Step(music, 0.3f);
    EXPECT_EQ(orchestra.Played.back(), "\\MUSIC\\MOOR looping");
}

TEST(MusicManager, ACutScenesMusicWaitsForItsMoment)
{
    Backstage       stage;
    Orchestra       orchestra;
    MusicManager_G& music = *ScriptMgr().MusicMgr.Get();
    // With no music named yet, this start has nothing to play, and it isn't remembered when the
    // name arrives.
    music.StartRtcMusic();
    stage.Type("SetRtcMusic pond");
    Step(music, 5);
    EXPECT_TRUE(orchestra.Played.empty());

    // Plays at once, without an update, in capitals and not looping. The skip below is given an
    // update to take effect.
    music.StartRtcMusic();
    EXPECT_THAT(orchestra.Played, ElementsAre("\\MUSIC\\POND"));
    music.SkipRtcMusic();
    Step(music, 0.1f);
    EXPECT_FALSE(orchestra.IsPlaying);
}

TEST(VibrationManager, PlaysPatternsByPriority)
{
    Backstage           stage;
    Motors              motors;
    VibrationManager_C& shaker = *ScriptMgr().VibrationMgr.Get();
    shaker.Reset();

    EXPECT_TRUE(shaker.StartVibrationOfPad(0, Vibration::Hum, 5));
    Step(shaker, 4.5f);
    EXPECT_NEAR(motors.Intensity, 6, 1);
    // A running pattern yields to an equal or higher priority: 4 loses to the Hum's 5, while the
    // Hit with 5 further down replaces it. Pad 1 is refused even with 9.
    EXPECT_FALSE(shaker.StartVibrationOfPad(0, Vibration::Hit, 4));
    EXPECT_FALSE(shaker.StartVibrationOfPad(1, Vibration::Hit, 9));

    EXPECT_TRUE(shaker.StartVibrationOfPad(0, Vibration::Hit, 5));
    Step(shaker, 0.2f);
    EXPECT_TRUE(motors.IsOn && motors.Intensity == 200);
    // 0.45 s after its start the Hit is over, and the strength must be back to 0 as well.
    Step(shaker, 0.25f);
    EXPECT_TRUE(!motors.IsOn && motors.Intensity == 0);
}

TEST(VibrationManager, RestsForAGameUntilTheNextStart)
{
    Course lawn;
    PutLawn(lawn);
    Pilot pilot(lawn);
    pilot.Wait(1);  // nothing shakes while the picture fades in
    Motors              motors;
    VibrationManager_C& shaker = *ScriptMgr().VibrationMgr.Get();
    shaker.Reset();
    shaker.StartVibrationOfPad(0, Vibration::Hit, 5);
    Step(shaker, 0.2f);
    ASSERT_TRUE(motors.IsOn);

    shaker.SuspendVibrations(*ScriptMgr().GetFirstGame());
    Step(shaker, 0.1f);
    EXPECT_FALSE(motors.IsOn);
    // A new start is enough to end the rest; nothing else resumes the game's vibrations.
    shaker.StartVibrationOfPad(0, Vibration::Hit, 5);
    Step(shaker, 0.2f);
    EXPECT_TRUE(motors.IsOn);
}

TEST(VibrationManager, RestsAfterAStopAndDuringFades)
{
    Backstage           stage;
    Motors              motors;
    VibrationManager_C& shaker = *ScriptMgr().VibrationMgr.Get();

    shaker.StopAllVibrations();
    // The rest after a stop outlasts 0.85 s but not 0.95 s.
    Step(shaker, 0.85f);
    EXPECT_FALSE(shaker.StartVibrationOfPad(0, Vibration::Tap, 0));
    Step(shaker, 0.1f);
    EXPECT_TRUE(shaker.StartVibrationOfPad(0, Vibration::Tap, 0));
    // The same call has just succeeded, so only the fade can be what refuses it now.
    ScriptMgr().GameMgr->SetFadeVolume(0.9f);
    EXPECT_FALSE(shaker.StartVibrationOfPad(0, Vibration::Tap, 0));
}

TEST(LevelAgent, TextsShowItsValues)
{
    Backstage     stage;
    LevelAgent_G& agent = *ScriptMgr().LevelAgent.Get();
    agent.SetTextValue(K_NameCrc("apples"), "3");
    // Setting a value again replaces it, so 12 is shown and not 3.
    agent.SetTextValue(K_NameCrc("apples"), "12");
    agent.SetTextValue(K_NameCrc("ring"), "{ring}");

    // Names match in any case. An unknown name leaves the whole text as it was, even the known
    // {apples} after it. A value that looks like a token isn't expanded again, and lone braces
    // stay.
    const std::pair<const char*, const char*> cases[] = {
        { "{apples} of {APPLES}", "12 of 12" },
        { "{pears} {apples}", "{pears} {apples}" },
        { "{ring} {apples}", "{ring} 12" },
        { "} {apples} {", "} 12 {" },
    };
    for (const auto& [text, shown] : cases)
        EXPECT_EQ(agent.ExpandText(text), shown);
}

TEST(LevelManipulator, ChannelsFollowTheirPulses)
{
    Backstage           stage;
    LevelManipulator_G& level = *ScriptMgr().GetLevelManipulator();
    level.AddChannelPulse(LeniencyChannel::Missions, 0.25f, 20);
    level.AddChannelPulse(LeniencyChannel::Missions, 0.25f, 20);

    // Both pulses of 0.25 still count after 19 of their 20 seconds and add up to 0.5. After 39
    // seconds they are gone.
    Step(level, 19);
    EXPECT_NEAR(level.GetChannel(LeniencyChannel::Missions), 0.5f, 0.02f);
    EXPECT_EQ(level.GetChannel(LeniencyChannel::Creatures), 0);
    Step(level, 20);
    EXPECT_NEAR(level.GetChannel(LeniencyChannel::Missions), 0, 0.02f);
}

TEST(LevelManipulator, NoScreenStaysBlackForEver)
{
    Backstage stage;
    stage.Type("StartFadeToBlack 0");
    // The fade still runs after 19 s and has been ended by 21 s, with only the level manipulator
    // updated.
    Step(*ScriptMgr().GetLevelManipulator(), 19);
    EXPECT_TRUE(Fade::IsRunning());
    Step(*ScriptMgr().GetLevelManipulator(), 2);
    EXPECT_FALSE(Fade::IsRunning());
}

TEST(GameClasses, ThoseThatNoLevelUsesCanBeCreatedToo)
{
    Backstage stage;
    // Creation goes by name, so the class manager has to know each of these.
    for (const char* name : { "IT_SOURCEENERGYMove_G", "EnemiesMove_G", "BaseInGameDatas_G" })
        EXPECT_TRUE(gData.ClassMgr->NewObjectByName(name).IsValid()) << name;
}
