/*
 * Checks the text that the Lines functions build against literals, then types it into a Backstage
 * to see that the console knows the command. One table drives both halves: the functions run while
 * the table is initialised, and the loop at the end compares and types the results in table order.
 * The stage must therefore exist, and hold a mission, before the table is built. The rows share
 * that stage, so whatever one command leaves behind is still there for the next.
 */
#include "Flow/Lines.h"

#include "game/Flow/Backstage.h"

/// Each line is one that its command finds. They name what isn't there, so that little happens.
TEST(Lines, AreWhatTheirCommandsTake)
{
    Backstage stage;
    // The mission has to be added before its reference can be read. It is added as MISSION_GOTO1
    // but looked up as GOTO1, without the prefix.
    stage.Type("AddMISSION COURSE MISSION_GOTO1");
    const MissionRecord* const mission = &stage.Mission("GOTO1");
    // The reference is given out at run time, so the expected texts are put together from it. The
    // leading space lets it follow a command directly: with reference 7, the StartMission row
    // expects "StartMission 7 TRUE". A null mission is written as 0.
    const std::string          goTo    = " " + std::to_string(mission->GetReference());
    const std::string          two[]   = { "P_PAKO", "P_VESK_M" };

    // Line is what the function returned, Text what it must be. The comparison minds case, so odd
    // spellings such as "SwitchGameToMUlti" and "eXit" are part of what is checked. The overloads
    // matter too: 12 stays "12", while 1.5f becomes "1.500000". Arguments left out either vanish,
    // as in AskMenuSave(mission), or are filled in, as LoadRtc does with RtcScriptAgent_G; an
    // empty dummy name turns into NONE.
    const struct {
        std::string Line, Text;
    } cases[] = {
        { Lines::PlayLevel("NO"), "PlayLevel NO" },
        { Lines::PlayLevel("NO", "P_PAKO", "NONE", "WAVE"), "PlayLevel NO P_PAKO NONE WAVE" },
        { Lines::PlayLevelMulti("NO", two), "PlayLevelMulti NO P_PAKO P_VESK_M" },
        { Lines::SetGame("NO", 2, "CameraAgent_G"), "SetGame NO 2 CameraAgent_G" },
        { Lines::SetGameLogicAgent("NO", "GameLogicAgent_G"), "SetGameLogicAgent NO GameLogicAgent_G" },
        { Lines::ActivateGame("NO"), "ActivateGame NO" },
        { Lines::ResetGame(1), "ResetGame 1" },
        { Lines::RemoveGame("NO"), "RemoveGame NO" },
        { Lines::SwitchGameToMono("NO"), "SwitchGameToMono NO" },
        { Lines::SwitchGameToMulti("NO", 2), "SwitchGameToMUlti NO 2" },
        { Lines::AddGamePlayer("NO", 2, "P_VESK_M"), "AddGamePlayer NO 2 P_VESK_M" },
        { Lines::ActivateGamePlayer("NO", 1), "ActivateGamePlayer NO 1" },
        { Lines::RemoveGamePlayer("NO", 1), "RemoveGamePlayer NO 1" },
        { Lines::ChangeStartBase(), "ChangeStartBase" },
        { Lines::GotoDummyName("Plot1"), "GotoDummyName Plot1" },

        { Lines::StartMission(mission, true), "StartMission" + goTo + " TRUE" },
        { Lines::StartMission(nullptr, false), "StartMission 0 FALSE" },
        { Lines::StartMissionVolume(mission), "StartMissionVolume" + goTo },
        { Lines::LaunchMission(5), "LaunchMission 5" },
        { Lines::CheckAutoStart(), "CheckAutoStart" },
        { Lines::MissionSoonToBeCleaned(mission), "MissionSoonToBeCleaned" + goTo },
        { Lines::ContinueAfterMission(mission), "ContinueAfterMission" + goTo },
        { Lines::UpdateInterfaceToBeDraw(), "UpdateInterfaceToBeDraw" },

        { Lines::AskMenuSave(nullptr, "MENU_SAVE"), "AskMenuSave 0 MENU_SAVE" },
        { Lines::AskMenuSave(mission), "AskMenuSave" + goTo },
        { Lines::AskFailureMenu(mission), "AskFailureMenu" + goTo },
        { Lines::StartTutorial(mission), "StartTUTORIAL" + goTo },
        { Lines::AddTextInfos(-1, 7), "AddTextInfos -1 7" },
        { Lines::AddInGameTextInfos(7, 12), "AddInGameTextInfos 7 12" },
        { Lines::AddInGameTextInfos(7, 1.5f), "AddInGameTextInfos 7 1.500000" },
        { Lines::Void(), "VOID" },

        { Lines::StartFadeToBlack(), "StartFadeToBlack" },
        { Lines::StartFadeToBlack(0), "StartFadeToBlack 0" },
        { Lines::StartFadeFromBlack(), "StartFadeFromBlack" },
        { Lines::UnPauseFade(), "UnPauseFade" },
        { Lines::StartStrip(), "StartStrip" },
        { Lines::EnableBloomEffect(false), "ebe off" },
        { Lines::ChoosePlayMovie("NO"), "ChoosePlayMovie NO" },
        { Lines::PlayLevelMusic(), "PlayLevelMUSIC" },
        { Lines::UnMuteSounds(), "UnMuteSounds" },

        { Lines::StackPlayRtc("NO", "WAVE"), "StackPlayRtc NO WAVE" },
        { Lines::SetRtc("NO", 2), "SetRtc NO 2" },
        { Lines::LoadRtc("NO", 2, "RTC\\WAVE"), "LoadRtc NO 2 RTC\\WAVE RtcScriptAgent_G" },
        { Lines::SetRtcFatherDummy(""), "SetRtcFatherDummy NONE" },
        { Lines::PlayRtc("NO", 2), "PlayRtc NO 2" },
        { Lines::ShutRtc("NO", 2), "ShutRtc NO 2" },
        { Lines::MakeRtcBF("NO"), "MakeRTCBF NO" },
        { Lines::InitPreLoadingRtc(), "INITPreLoadingRTC" },
        { Lines::PreLoadingRtc("WAVE", "NO"), "PreLoadingRTC WAVE NO" },
        { Lines::StartPreLoadedRtc("WAVE", "NO"), "StartPreLoadedRTC WAVE NO" },
        { Lines::KeepPreLoadedRunningRtc("WAVE", "NO"), "KeepPreloadedRunningRTC WAVE NO" },
        { Lines::ShutPreLoadedRtc("WAVE", "NO"), "ShutPreloadedRTC WAVE NO" },
        { Lines::ShutPreLoadingRtc("NO"), "ShutPreloadingRTC NO" },

        { Lines::OpenBF("NO", "StreamGameAgent_G"), "OpenBF NO StreamGameAgent_G" },
        { Lines::ForceBF("NO"), "ForceBF NO" },
        { Lines::CloseBF(), "CloseBF" },
        { Lines::LoadObjectLib("NO"), "LoadObjectLib NO" },
        { Lines::RemoveObjectLib("NO"), "RemoveObjectLib NO" },
        { Lines::LoadMaterialLib("NO"), "LoadMaterialLib NO" },
        { Lines::RemoveMaterialLib("NO"), "RemoveMaterialLib NO" },
        { Lines::CheckHandles(), "CheckHandles" },
        { Lines::AsynchCheckHandles(), "AsynchCheckHandles" },
        { Lines::PrintFreeMem(), "PrintFreeMem" },

        { Lines::BSource("NO.PC"), "BSource NO.PC" },
        { Lines::SetTimeFactor(true), "stf 1.5" },
        { Lines::SetTimeFactor(false), "STF 1.0" },
        { Lines::SetFrame(4), "sf 4" },
        { Lines::DeltaTime(), "deltatime" },
        { Lines::PutParameter(0, 0.5f), "PP 0 0.500000" },
        { Lines::DisplayFps(), "DisplayFPS on" },
        { Lines::BackToMenu(), "BackToMenu" },
        { Lines::Exit(), "eXit" },
    };
    // BackToMenu and Exit stand last, so the other rows have been typed before them.
    for (const auto& [line, text] : cases) {
        // A mismatch doesn't end the loop, so the line is still typed and the remaining rows still
        // run.
        EXPECT_EQ(line, text);
        stage.Type(line);
        // The echo with "! " in front is taken as proof that the command was found. It doesn't
        // tell whether the command achieved anything.
        EXPECT_TRUE(stage.HasPrinted("! " + line)) << "no such command: " << line;
    }
}
