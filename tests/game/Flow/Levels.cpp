// From a console line to a hero who stands in a level, and out again.
#include "Agents/CameraAgent_K.h"
#include "Base/Heap_K.h"
#include "Base/Hi_MemoryManager_K.h"
#include "Creatures/Player_G.h"
#include "Flow/Calm.h"
#include "Flow/GameLights.h"
#include "Flow/LevelAgent_G.h"
#include "Flow/ScriptManager_G.h"
#include "Games/GameManager_K.h"
#include "Games/Game_K.h"
#include "Interface/Fade.h"
#include "Interface/GlobalInGameDatas_G.h"
#include "Kernel/ClassManager_K.h"
#include "Menus/MenuManager_G.h"
#include "Progress/GameMgr_G.h"
#include "Progress/LevelData_G.h"
#include "Progress/MissionRecord.h"
#include "Rendering/Mat4x4Buffer_K.h"
#include "Rendering/Renderer_K.h"
#include "Scene/Lights/Omni_K.h"
#include "Scene/World_K.h"
#include "Vocabulary/Messages.h"
#include "game/CutScenes/Scenes.h"
#include "game/Playing.h"

#include <map>
#include <set>

namespace {

// A lawn with a second start base, GATE, away from the usual start at the origin, so that a hero's
// place tells which base was used.
struct Meadow : Course {
    Meadow()
    {
        PutLawn(*this);
        StartAt({ 3, 0, 3 }, 0, "GATE");
    }
};

/// As if typed: before all lines that wait.
void Type(const std::string& lines)
{
    gData.Cons->ExecuteLine(lines);
}

// The characters are classes of their own, so the class in the object's record tells which one the
// hero is.
Name_K GetClassOf(const Agent_K& agent)
{
    return gData.ClassMgr->GetClassRecord(agent.GetHandle())->Class;
}

}  // namespace

TEST(Levels, AStartEndsWithThePictureAndTheHeroFree)
{
    Meadow course;
    Pilot  pilot(course);
    pilot.Wait(0.5f);

    EXPECT_EQ(ScriptMgr().CurrentLevel->Code, "COURSE");
    EXPECT_EQ(ScriptMgr().GetPlayer(), &pilot.GetHero());
    EXPECT_EQ(ScriptMgr().GetPlayer(1), nullptr);
    EXPECT_EQ(ScriptMgr().GetObjectByIndex(0), ScriptMgr().GetFirstGame()->GetAgents()[0].Get());
    EXPECT_EQ(ScriptMgr().GetObjectByIndex(1000), nullptr);
    EXPECT_FALSE(ScriptMgr().IsGameplayBlocked());
    // Both hindrances are lifted after each round, so the strip is seen to block without help from
    // the fade.
    for (const char* hindrance : { "StartFadeToBlack", "StartSTRIP" }) {
        Type(hindrance);
        EXPECT_TRUE(ScriptMgr().IsGameplayBlocked()) << hindrance;
        Type("KillFade;EndSTRIP");
    }
}

TEST(Levels, TheirCamerasHearOfAnotherPart)
{
    Meadow        course;
    Pilot         pilot(course);
    const Game_K& game = *ScriptMgr().GetFirstGame();
    // An empty world isn't the one this game shows, so its camera must hear nothing. RemoveMessage
    // answers whether the message was there, which makes it the check in both cases.
    ScriptMgr().OnWorldMessage97({});
    EXPECT_FALSE(game.GetCameraAgent(0)->RemoveMessage(MsgSubLevelLoaded));
    ScriptMgr().OnWorldMessage97(game.GetWorld());
    EXPECT_TRUE(game.GetCameraAgent(0)->RemoveMessage(MsgSubLevelLoaded));
}

TEST(Levels, AStartBaseCountsOnce)
{
    Meadow course;
    Pilot  pilot(course, { .Play = "PlayLevel COURSE P_PAKO GATE" });
    EXPECT_LT(pilot.GetDistanceTo({ 3, 0, 3 }), 0.1f);

    // The first start used GATE. If that base were kept, this hero would stand at 3, 0, 3 again
    // and not at the origin.
    Type("PlayLevel COURSE P_PAKO NONE");
    pilot.WaitForHero();
    EXPECT_LT(pilot.GetDistanceTo({ 0, 0, 0 }), 0.1f);
}

TEST(Levels, WhatDoesNotExistIsToldAndTheGameGoesOn)
{
    constexpr Vec3f usualStart{ 1, 0, 0 };

    Meadow course;
    course.StartAt(usualStart);
    Pilot pilot(course);

    // The handle goes empty when its object is deleted. That it still gives the hero after all
    // these lines proves that no level was started anew.
    const HandleTo<Player_G> hero = &pilot.GetHero();
    // The picture is made black first, as it is on the way to another level. The lines that fail
    // must not leave it so, or the game would go on unseen.
    Type("StartFadeToBlack 0;PlayLevel NOWHERE;PlayLevel COURSE NOBODY;PlayLevelMulti COURSE P_PAKO NOBODY;ChangeCurrentPerso "
         "NOBODY;StackPlayRtc COURSE "
         "NOTHING");
    pilot.WalkTo({ 0, 0, 1 });
    EXPECT_FALSE(Fade::IsRunning());
    EXPECT_EQ(&pilot.GetHero(), hero.Get());
    for (const char* line : { "Nom de big File inconu NOWHERE", "Unknown perso : NOBODY", "Unkown RTC NOTHING in World COURSE" })
        EXPECT_TRUE(pilot.HasPrinted(line)) << line;

    // The level exists, so it does start: an unknown base is told and the usual start serves
    // instead.
    Type("PlayLevel COURSE P_PAKO NOGATE");
    pilot.WaitForHero();
    EXPECT_TRUE(pilot.HasPrinted("No start base _NOGATE"));
    EXPECT_LT(pilot.GetDistanceTo(usualStart), 0.1f);
    pilot.WalkTo({ 0, 0, 1 });
}

TEST(Levels, TwentyStartsLeaveNothingBehind)
{
    // The same blocks, in other holes: each may keep a rest of 16 bytes that is too small to split off, and a few do.
    constexpr uint32_t unsplitRests = 32 * 16;

    Meadow course;
    Pilot  pilot(course);

    // Counts after the hero has stood for half a second and the handles have been checked, so that
    // each round is measured at the same point. The names in the map show which count has grown.
    const auto countAfterAStart = [&] {
        Type("PlayLevel COURSE P_PAKO");
        pilot.WaitForHero();
        pilot.Wait(0.5f);
        pilot.Command("CheckHandles");
        return std::map<std::string, int>{ { "objects", gData.ClassMgr->GetHandleCount() },
                                           { "heap blocks", Hi_MemoryManager_K::GetCurrent()->GetNbAlloc() },
                                           { "matrices", gData.MatrixBuffer->GetUsedCount() },
                                           { "matrices ever", gData.MatrixBuffer->GetPeakCount() } };
    };
    // The pilot has already started the level once, so this count too comes after a restart, like
    // those it is compared with. The peak of the matrices is among them: it would rise if a later
    // start needed more of them at one time.
    const auto     first = countAfterAStart();
    const uint32_t bytes = s_GetAllocated();
    for (int round = 2; round <= 20; ++round) {
        EXPECT_EQ(countAfterAStart(), first) << "round " << round;
        // The number of blocks must match exactly, while the bytes may differ by 32 * 16 = 512
        // either way. EXPECT_NEAR works in double, so a smaller total doesn't wrap around.
        EXPECT_NEAR(s_GetAllocated(), bytes, unsplitRests) << "round " << round;
    }
}

TEST(Levels, ASecondStartWaitsForTheFirst)
{
    Meadow course;
    Pilot  pilot(course);

    // The second PlayLevel comes while the first is still to be done. One game must be left at the
    // end, with the second line's character at the second line's base.
    Type("PlayLevel COURSE P_PAKO;ReadParameters 1;PlayLevel COURSE P_VESK_M GATE");
    pilot.WaitForHero();

    EXPECT_EQ(gData.GameMgr->GetGameCount(), 1);
    EXPECT_EQ(GetClassOf(pilot.GetHero()), K_NameCrc("P_VESK_M"));
    EXPECT_LT(pilot.GetDistanceTo({ 3, 0, 3 }), 0.1f);
}

TEST(Levels, AStartUnderAnOpenMenuEndsThePause)
{
    Meadow course;
    Pilot  pilot(course);
    Type("AskMenuSave 0 MENU_SAVE");
    pilot.Wait(0.2f);
    // The open menu holds the console, so a line that only waited its turn would not come through.
    // Type runs its line at once, and the start has to close the menu and end the pause itself.
    EXPECT_TRUE(ScriptMgr().Paused && gData.Cons->IsHeld());

    Type("PlayLevel COURSE P_PAKO");
    pilot.WaitForHero();
    EXPECT_EQ(MenuManager_G::FindOpen(), nullptr);
    pilot.WalkTo({ 0, 0, 1 });
}

TEST(Levels, AStartInACutSceneEndsIt)
{
    Meadow course;
    Scene(course, "WAVE").Wait(30).Finish();
    Pilot pilot(course);
    StartScene(pilot, "WAVE");
    pilot.Wait(1);

    Type("PlayLevel COURSE P_PAKO");
    // The scene lasts 30 seconds and has played for one. A hero within 5 seconds can't come from
    // the scene's own end.
    pilot.WaitForHero(5);
    EXPECT_FALSE(ScriptMgr().IsCutSceneRunning);
    ExpectGameIsBack(pilot);
}

TEST(Levels, MessagesPlayLevelsByTheirIndex)
{
    Meadow        course;
    Pilot         pilot(course);
    LevelAgent_G& agent = *ScriptMgr().LevelAgent.Get();

    // No level has the index 77, so nothing starts after the fade, and the picture has to come
    // back by itself.
    Fade::Out(0, { agent.GetHandle(), MsgPlayLevel, 77 });
    pilot.Until(
        "see the picture again", [] { return !Fade::IsRunning(); }, 1);

    // Queued once for two starts. The command is a switch, so a line that was kept and run again
    // would turn the flag off.
    agent.QueueAtLevelStart("PlayerInvincible");
    for (int time = 0; time < 2; ++time) {
        const HandleTo<Player_G> hero = &pilot.GetHero();
        // The index travels as a float, and 0.6 has to be rounded to 1 to reach the level. Cut
        // off, it would be 0.
        Fade::Out(0, { agent.GetHandle(), MsgPlayLevel, 0.6f });
        pilot.Until("see a new level", [&] { return !hero && !ScriptMgr().IsGameplayBlocked(); });
        EXPECT_TRUE(ScriptMgr().Debug.PlayerInvincible) << "the line would switch it off the second time";
    }
}

TEST(Levels, AnExitLeadsOnThroughAPause)
{
    Meadow        course;
    Pilot         pilot(course);
    LevelAgent_G& agent = *ScriptMgr().LevelAgent.Get();

    const HandleTo<Player_G> hero = &pilot.GetHero();
    // The message is posted during the pause, and its 0.3 seconds must run out all the same, or
    // the exit would lead nowhere.
    K_BeginPause();
    // The message carries no index, so the next level must be set before it arrives. It is the
    // same level again, and the lost handle to the old hero shows that it was really reloaded.
    agent.SetNextLevel(ScriptMgr().CurrentLevel->GetIndex());
    ScriptMgr().PostDelayedMessage(MsgChangeLevel, agent, 0.3f);
    pilot.Until("see a new level", [&] { return !hero && !ScriptMgr().IsGameplayBlocked(); });
    EXPECT_EQ(GetClassOf(pilot.GetHero()), K_NameCrc("P_PAKO"));
}

TEST(Levels, ALoadedGamePutsTheHeroOnTheGroundWhereItWasSaved)
{
    Meadow course;
    Pilot  pilot(course);
    // Saved 2 above the lawn. The hero is expected at height 0 with x and z unchanged, so he is
    // set down on the ground and doesn't begin in the air.
    ScriptMgr().GameMgr->SavedPosition  = { -2, 2, 1 };
    ScriptMgr().LevelAgent->PlacePlayer = true;

    Type("PlayLevel COURSE P_PAKO");
    // Waits for the hero alone and not for control, so that his place is checked as soon as he is
    // there.
    pilot.Until("see the hero", [&] { return pilot.HasHero(); });
    EXPECT_LT(Vec3f::Distance(pilot.GetPosition(), { -2, 0, 1 }), 0.05f);
}

TEST(Levels, ALoadedGameBeginsWithoutAPostBeforeTheEye)
{
    // The post stands at -1.85, 0, 0.5: half a unit behind a hero who looks along z, and a little
    // to the side, where it would come between him and the eye.
    constexpr Vec3f place{ -2, 0, 1 }, post = place + Vec3f{ 0.15f, 0, -0.5f };

    Meadow course;
    PutBlock(course, post - Vec3f{ 0.02f, 0, 0.02f }, post + Vec3f{ 0.02f, 1, 0.02f });
    Pilot pilot(course);
    ScriptMgr().GameMgr->SavedPosition  = place;
    ScriptMgr().GameMgr->SavedRotation  = {};
    ScriptMgr().LevelAgent->PlacePlayer = true;

    Type("PlayLevel COURSE P_PAKO");
    pilot.Until("see the hero", [&] { return pilot.HasHero(); });
    EXPECT_LT(Vec3f::Distance(pilot.GetPosition(), place), 0.05f);
    // The saved rotation is empty, which would leave him looking along z with a value of 1. Less
    // than 0.8 means that he was turned by more than about 37 degrees to get the post out of the
    // way.
    EXPECT_LT(pilot.GetMover().GetForward().z, 0.8f);
}

TEST(Levels, AResetKeepsWhatWasWon)
{
    Meadow course;
    course.Declare("AddMISSION % MISSION_GOTO1");
    Pilot          pilot(course);
    // The reference is used again after the reset, so the record itself has to outlive it, and not
    // just its state.
    MissionRecord& mission = *ScriptMgr().IsMissionConditionMet({}, "MISSION_GOTO1");
    mission.SetWon(true);

    pilot.Command("ResetGame 1");
    pilot.WaitForHero();
    EXPECT_TRUE(mission.IsWon());
    pilot.WalkTo({ 0, 0, 1 });
}

TEST(Levels, AnotherCharacterTakesOver)
{
    Meadow course;
    Pilot  pilot(course);

    // Lower case and the leading underscore make no difference: this is P_VESK_M at GATE.
    Type("ChangeCurrentPerso p_vesk_m _gate");
    pilot.WaitForHero();

    EXPECT_EQ(GetClassOf(pilot.GetHero()), K_NameCrc("P_VESK_M"));
    EXPECT_LT(pilot.GetDistanceTo({ 3, 0, 3 }), 0.1f);
    pilot.WalkTo({ 3, 0, 4 });

    EXPECT_TRUE(ScriptMgr().IsCharacterLoaded("P_PAKO")) << "he may soon be back";
    // Changing the character keeps the old one loaded, but a start that doesn't name him lets him
    // go.
    Type("PlayLevel COURSE P_VESK_M");
    pilot.Until("begin anew", [&] { return !pilot.HasHero(); });
    pilot.WaitForHero();
    EXPECT_FALSE(ScriptMgr().IsCharacterLoaded("P_PAKO"));
}

TEST(Levels, TheLastOfSeveralCharactersTakesOver)
{
    // The cases run one after another in the same game, so each begins with the character that the
    // one before left. The third therefore changes to the hero who is already there, and its
    // PlayLevel without a character must still give P_PAKO.
    const struct {
        const char* Lines;
        const char* Character;
    } cases[] = {
        { "ChangeCurrentPerso P_VESK_M;ChangeCurrentPerso P_PAKO", "P_PAKO" },
        { "ChangeCurrentPerso P_VESK_M;ChangeCurrentPerso P_PAKO;ChangeCurrentPerso P_VESK_M", "P_VESK_M" },
        { "ChangeCurrentPerso P_VESK_M;PlayLevel COURSE", "P_PAKO" },
        { "ChangeCurrentPerso P_VESK_M;PlayLevel COURSE P_VESK_M", "P_VESK_M" },
    };
    Meadow course;
    Pilot  pilot(course);
    for (const auto& row : cases) {
        SCOPED_TRACE(row.Lines);
        Type(row.Lines);
        // The queue has to be empty first. A hero may show up between two of the lines, and he
        // would be the wrong one.
        pilot.Until("see all lines run", &IsQueueIdle, 30);
        pilot.WaitForHero();
        EXPECT_EQ(GetClassOf(pilot.GetHero()), K_NameCrc(row.Character));
        pilot.WalkTo({ 0, 0, 1 });
    }
}

TEST(Levels, ASavedPlaceOutsideTheWorldGivesWayToTheStart)
{
    Meadow course;
    Pilot  pilot(course);
    // Far off to the side, high in the air and below the lawn. A saved place 2 above the ground is
    // still accepted, as an earlier test shows, but 20 is too far to be set down.
    for (const Vec3f& place : { Vec3f{ 300, 50, 300 }, { 0, 20, 0 }, { 0, -3, 0 } }) {
        ScriptMgr().GameMgr->SavedPosition  = place;
        ScriptMgr().LevelAgent->PlacePlayer = true;
        Type("PlayLevel COURSE P_PAKO");
        pilot.WaitForHero();
        EXPECT_LT(Vec3f::Distance(pilot.GetPosition(), {}), 0.1f);
    }
}

TEST(Levels, EachPlayerHasAViewACameraAndAHud)
{
    for (const std::string characters : { "P_PAKO P_VESK_M", "P_PAKO P_VESK_M P_PAKO P_VESK_M" }) {
        // One blank parts two names, so the blanks plus one give the players: 2 for the first text
        // and 4 for the second.
        const int count = static_cast<int>(std::ranges::count(characters, ' ')) + 1;
        Meadow    course;
        Pilot     pilot(course, { .Play = "PlayLevelMulti COURSE " + characters });
        // Starting with several players doesn't split the picture yet; the command below does.
        EXPECT_EQ(ScriptMgr().GetFirstGame()->GetViewportCount(), 1);
        pilot.Command("SwitchGameToMUlti COURSE " + std::to_string(count));

        std::set<const void*> own;
        for (int index = 0; index < count; ++index) {
            const Player_G& player = *ScriptMgr().GetPlayer(index);
            EXPECT_EQ(player.GetViewportIndex(), index);
            own.insert({ gData.MainRdr->GetViewport(index).GetCamera(), player.GetCamera(), player.GetHud() });
        }
        // The set keeps equal pointers once, so a camera or a hud shared by two players would make
        // it smaller than 3 * count. For two players it must hold 6 and for four 12, with no null
        // among them.
        EXPECT_THAT(own, testing::AllOf(testing::SizeIs(3 * count), testing::Not(testing::Contains(nullptr))));

        const Vec3f first = pilot.GetPosition();
        // From here on the pilot steers the second player and reads that one's position. Back at
        // the first pad, the first hero must not have moved.
        pilot.TakePad(1);
        pilot.WalkTo(pilot.GetPosition() + Vec3f{ 0, 0, 1 });
        pilot.TakePicture("players" + std::to_string(count));
        pilot.TakePad(0);
        EXPECT_LT(pilot.GetDistanceTo(first), 0.01f);
    }
}

TEST(Levels, AnAnimationFadesThePictureTakesItsColoursAndShakesIt)
{
    Meadow course;
    course.Mark("CLOCK", {})
        .Animate({ .Duration  = 7,
                   .Position  = { { 0, {} }, { 7, {} } },
                   .Messages  = { { 1, MsgFadeToBlack },
                                  { 3, MsgFadeFromBlack },
                                  { 4, MsgBlackAndWhite, 1 },
                                  { 5, MsgBlackAndWhite },
                                  { 6, MsgShakeCamera } },
                   .PlaysOnce = true });
    Pilot pilot(course);

    // The flag is set while the picture is grey, so having colours means that it is clear.
    const auto hasColours = [] { return !gData.MainRdr->Flags.Has(RenderFlag::HdrView2); };
    pilot.Until(
        "see it go dark", [] { return Fade::IsRunning(); }, 8);
    // The fade began at second 1 and is lifted at second 3, so a second later the picture must be
    // fully covered.
    pilot.Wait(1);
    EXPECT_TRUE(ScriptMgr().Hud->IsCoveringPicture());
    pilot.Until(
        "see the picture again", [] { return !Fade::IsRunning(); }, 3);
    EXPECT_TRUE(hasColours());
    pilot.Until(
        "see it grey", [&] { return !hasColours(); }, 2);
    pilot.Until("see its colours", hasColours, 2);

    // Taken while the camera is at rest, before the message at second 6. The shake is over when
    // the eye is back at this very place.
    const Vec3f eye      = pilot.GetEye();
    const auto  isShaken = [&] { return Vec3f::Distance(pilot.GetEye(), eye) > 0.002f; };
    EXPECT_FALSE(isShaken());
    pilot.Until("see it shake", isShaken, 2);
    pilot.Wait(1);
    EXPECT_LT(Vec3f::Distance(pilot.GetEye(), eye), 0.0001f) << "for a second";
}

TEST(Levels, APadMayBePulledAndPluggedIn)
{
    Meadow course;
    Pilot  pilot(course);
    pilot.RunThrough({ 0, 0, 1 });

    pilot.GetPad().Pull();
    // The pad goes while the hero runs, and he must come to a stand and not keep the last
    // direction of the stick.
    pilot.WaitFor(State::Wait, 2);
    pilot.GetPad().Plug();
    pilot.WalkTo({ 1, 0, 2 });
}

TEST(GameLights, TimedLightsFadeGoOutAndServeAgain)
{
    Meadow      course;
    Pilot       pilot(course);
    GameLights& lights = *ScriptMgr().Lights;
    Game_K&     game   = *ScriptMgr().GetFirstGame();

    // A duration of 0 means that the light doesn't go out by itself.
    const int brief = lights.StartTimedLight(game, { .Duration = 1 }), lasting = lights.StartTimedLight(game, { .Duration = 0 });
    pilot.Wait(0.5f);
    // Half of its single second has passed, so the colour has gone from 1 to about 0.5.
    EXPECT_NEAR(lights.GetTimedLight(brief)->Color.x, 0.5f, 0.05f);
    pilot.Wait(0.6f);
    EXPECT_FALSE(lights.GetTimedLight(brief)->Flags.Has(ObjectFlag::Enabled));
    EXPECT_TRUE(lights.GetTimedLight(lasting)->Flags.Has(ObjectFlag::Enabled));
    // The light that went out is handed out again before a new one is made, and the lasting one
    // isn't touched.
    EXPECT_EQ(lights.AllocTimedLight(game), brief);
}

TEST(GameLights, OneIsCarriedAndASpotShinesItsWayForASecond)
{
    // Looks at the direct sons only and gives the first with an Omni, or with the wanted one if it
    // is named. Null means that there is none.
    const auto findLight = [](const Node_K& father, const Object_K* wanted) {
        const Node_K* son = father.FirstSon;
        while (son && !(son->Object && son->Object->Type == GeometryType::Omni && (!wanted || son->Object == wanted)))
            son = son->NextBrother;
        return son;
    };
    Meadow      course;
    Pilot       pilot(course);
    GameLights& lights = *ScriptMgr().Lights;
    Game_K&     game   = *ScriptMgr().GetFirstGame();
    Node_K&     hero   = *pilot.GetHero().GetNode().Get();

    lights.AttachPlayerLight(hero);
    // Attached a second time on purpose: the light that is found on the hero must still be the one
    // that ShowPlayerLight switches.
    lights.AttachPlayerLight(hero);
    const Node_K* const carried = findLight(hero, nullptr);
    ASSERT_TRUE(carried);
    for (const bool shown : { true, false }) {
        lights.ShowPlayerLight(shown);
        EXPECT_EQ(carried->Object->Flags.Has(ObjectFlag::Enabled), shown);
    }
    pilot.WalkTo({ 1, 0, 1 });
    EXPECT_LT(pilot.GetDistanceTo(carried->GetWorldPosition()), 0.01f);

    const int     spot = lights.StartTimedSpot(GameLights::NewLight, game, { .Position = { 0, 1, 0 }, .Direction = { 1, 0, 0 } });
    const Omni_K& lamp = *lights.GetTimedLight(spot);
    const Node_K* node = findLight(*game.GetWorld()->GetRoot(), &lamp);
    ASSERT_TRUE(node);
    // The direction is given along x, so turning the forward axis by the node's rotation has to
    // give nearly 1 in x.
    EXPECT_GT(node->WorldRot.RotateVec3(K_ForwardAxis).x, 0.99f);
    // 0.9 and 0.2 seconds lie on both sides of the end at 1 second: full colour before it,
    // switched off after it.
    pilot.Wait(0.9f);
    EXPECT_EQ(lamp.Color.x, 1) << "it doesn't fade";
    pilot.Wait(0.2f);
    EXPECT_FALSE(lamp.Flags.Has(ObjectFlag::Enabled));
}

TEST(Levels, LoadAndForgetThePictureOfTheirBriefing)
{
    Pilot pilot(AtTheTitle);
    WaitForDialog(pilot, "MAIN");
    LevelData_G& level  = *ScriptMgr().FindLevelByName("MENU02");
    const Name_K brief  = K_NameCrc("BRIEF");
    const auto   isFree = [] { return gData.Cons->GetPendingCommandCount() == 0; };
    // A level without a briefing picture counts as loaded, so whoever waits for the picture
    // doesn't wait for good.
    EXPECT_TRUE(level.IsBriefLibLoaded()) << "it has none";

    Type("AddMaterialLib MENU02 YARD_L LEVELS\\ BRIEF");
    level.LoadBriefLib();
    EXPECT_FALSE(level.IsBriefLibLoaded());
    pilot.Until("have the picture", [&] { return level.IsBriefLibLoaded(); });
    // Unloading goes through the console too, so the check has to wait until no line is left.
    level.UnloadBriefLib();
    pilot.Until("have forgotten it", isFree);
    EXPECT_FALSE(level.IsMaterialLibLoaded(brief));
}

TEST(Levels, ANodeGoesBackToItsFirstFather)
{
    Meadow course;
    // The second Mark is chained to the first, which makes the jar a son of the shelf: at 1, 1, 0
    // in the world.
    course.Mark("Shelf", { 1, 0, 0 }).Mark("Jar", { 0, 1, 0 });
    course.Mark("Hand", { 2, 0, 0 });
    course.Mark("Bag", { 3, 0, 0 });
    Pilot   pilot(course);
    Node_K& jar = *pilot.Find("Jar");

    // The jar hangs below the shelf, so this would close a ring of fathers and sons. It must be
    // refused.
    EXPECT_FALSE(ScriptMgr().ReparentNode(*pilot.Find("Shelf"), jar, true));
    EXPECT_TRUE(ScriptMgr().ReparentNode(jar, *pilot.Find("Hand"), true));
    EXPECT_TRUE(ScriptMgr().ReparentNode(jar, *pilot.Find("Bag"), true));
    // The jar has gone to the hand at 2 and then to the bag at 3, but it keeps its place in the
    // world at x = 1.
    EXPECT_NEAR(jar.GetWorldPosition().x, 1, 1e-4f);
    // After two moves the jar goes back to the shelf, where it began, and not to the hand, its
    // father just before the bag.
    ScriptMgr().RestoreReparentedNodes();
    EXPECT_EQ(jar.Father, pilot.Find("Shelf"));
}
