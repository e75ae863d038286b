/*
 * Builds the text of console commands; nothing here runs one. A function hands its command word
 * and its arguments to Join, which appends them through the Add overload for text, for a mission
 * or for a number, with a space before a word that isn't empty. Functions without arguments answer
 * a fixed string. There is no shared state, so the order of calls is free, and the returned string
 * belongs to the caller. The command word may differ from the function's name, so search for the
 * string itself when tracing a command.
 */
#pragma once

#include <span>
#include <string>
#include <string_view>
#include <type_traits>

struct MissionRecord;

/// The console lines that the game sends to itself. Each function is named like its command, whose table tells what it
/// does, and answers the line. The sender says when it runs:
///
///     gData.Cons->Execute(Lines::CheckHandles());              at once
///     gData.Cons->InterpretLine(Lines::CheckHandles());        after all lines that wait
///     gData.Cons->InterpretLine(Lines::CheckHandles(), true);  before them
///
/// A level is named by its code ("MB"), a world by its name ("BARN"). Slots, players and viewports count from 1.
/// What may be left out may also be empty.
struct Lines {
    using Text = std::string_view;

    // ---- Levels and players -----------------------------------------------------------------------------

    static std::string PlayLevel(Text level, Text character = {}, Text startBase = {}, Text cutScene = {})
    {
        // An empty argument adds neither a word nor a space, so the words behind it move up: level
        // "MB" with no character and start base "B2" gives "PlayLevel MB B2", where B2 stands in
        // the character's place. Fill the arguments from the left.
        return Join("PlayLevel", level, character, startBase, cutScene);
    }
    static std::string PlayLevelMulti(Text level, std::span<const std::string> characters);
    static std::string BackToMenu() { return "BackToMenu"; }

    static std::string SetGame(Text level, size_t players, Text camera) { return Join("SetGame", level, players, camera); }
    static std::string SetGameLogicAgent(Text level, Text agent) { return Join("SetGameLogicAgent", level, agent); }
    static std::string ActivateGame(Text level) { return Join("ActivateGame", level); }
    static std::string ResetGame(int viewport) { return Join("ResetGame", viewport); }
    static std::string RemoveGame(Text level) { return Join("RemoveGame", level); }
    static std::string SwitchGameToMono(Text level) { return Join("SwitchGameToMono", level); }
    static std::string SwitchGameToMulti(Text level, size_t players) { return Join("SwitchGameToMUlti", level, players); }

    // The player's number is written as it comes: level "MB", player 2 and character "X" give
    // "AddGamePlayer MB 2 X". A caller that holds an index from 0 must add one.
    static std::string AddGamePlayer(Text level, size_t player, Text character) { return Join("AddGamePlayer", level, player, character); }
    static std::string ActivateGamePlayer(Text level, size_t player) { return Join("ActivateGamePlayer", level, player); }
    static std::string RemoveGamePlayer(Text level, size_t player) { return Join("RemoveGamePlayer", level, player); }
    static std::string ChangeStartBase() { return "ChangeStartBase"; }
    static std::string GotoDummyName(Text dummy) { return Join("GotoDummyName", dummy); }

    // ---- Missions. Null is none. ------------------------------------------------------------------------

    static std::string StartMission(const MissionRecord* mission, bool restarts)
    {
        // The flag goes out as a word because a bool passed to Join would take the overload for
        // numbers and be written as 1 or 0.
        return Join("StartMission", mission, restarts ? "TRUE" : "FALSE");
    }
    static std::string StartMissionVolume(const MissionRecord* mission) { return Join("StartMissionVolume", mission); }
    static std::string LaunchMission(int volume) { return Join("LaunchMission", volume); }  ///< by the volume's reference
    static std::string CheckAutoStart() { return "CheckAutoStart"; }
    static std::string MissionSoonToBeCleaned(const MissionRecord* mission) { return Join("MissionSoonToBeCleaned", mission); }
    static std::string ContinueAfterMission(const MissionRecord* mission) { return Join("ContinueAfterMission", mission); }
    static std::string UpdateInterfaceToBeDraw() { return "UpdateInterfaceToBeDraw"; }

    // ---- Dialogs and texts. The lines behind them wait until the player has closed them. ----------------

    static std::string AskMenuSave(const MissionRecord* mission, Text menu = {}) { return Join("AskMenuSave", mission, menu); }
    static std::string AskFailureMenu(const MissionRecord* mission) { return Join("AskFailureMenu", mission); }
    static std::string StartTutorial(const MissionRecord* mission) { return Join("StartTUTORIAL", mission); }
    static std::string AddTextInfos(int speaker, int text) { return Join("AddTextInfos", speaker, text); }
    // Takes whole or fractional seconds: 3 is written as "3", 2.5f as "2.500000".
    static std::string AddInGameTextInfos(int text, auto seconds) { return Join("AddInGameTextInfos", text, seconds); }
    static std::string Void() { return "VOID"; }  ///< nothing, for one step of the queue

    // ---- Picture and sound ------------------------------------------------------------------------------

    static std::string StartFadeToBlack() { return "StartFadeToBlack"; }
    // A number is never an empty word, so 0 seconds sends "StartFadeToBlack 0", which isn't the
    // same line as that of the overload without an argument.
    static std::string StartFadeToBlack(int seconds) { return Join("StartFadeToBlack", seconds); }
    static std::string StartFadeFromBlack() { return "StartFadeFromBlack"; }
    static std::string UnPauseFade() { return "UnPauseFade"; }
    static std::string StartStrip() { return "StartStrip"; }
    static std::string EnableBloomEffect(bool on) { return Join("ebe", on ? "on" : "off"); }
    static std::string ChoosePlayMovie(Text movie) { return Join("ChoosePlayMovie", movie); }
    static std::string PlayLevelMusic() { return "PlayLevelMUSIC"; }
    static std::string UnMuteSounds() { return "UnMuteSounds"; }

    // ---- Cut-scenes -------------------------------------------------------------------------------------

    static std::string StackPlayRtc(Text level, Text scene) { return Join("StackPlayRtc", level, scene); }
    static std::string SetRtc(Text world, int slot) { return Join("SetRtc", world, slot); }
    // The agent's class is a fixed last word. With an empty file it would move up into the file's
    // place, so the file has to be given.
    static std::string LoadRtc(Text world, int slot, Text file) { return Join("LoadRtc", world, slot, file, "RtcScriptAgent_G"); }
    // Join would drop an empty dummy and send the bare command, so having none is said with a word
    // of its own.
    static std::string SetRtcFatherDummy(Text dummy) { return Join("SetRtcFatherDummy", dummy.empty() ? "NONE" : dummy); }
    static std::string PlayRtc(Text world, int slot) { return Join("PlayRtc", world, slot); }
    static std::string ShutRtc(Text world, int slot) { return Join("ShutRtc", world, slot); }
    static std::string MakeRtcBF(Text world) { return Join("MakeRTCBF", world); }

    static std::string InitPreLoadingRtc() { return "INITPreLoadingRTC"; }
    static std::string PreLoadingRtc(Text scene, Text world) { return Join("PreLoadingRTC", scene, world); }
    static std::string StartPreLoadedRtc(Text scene, Text world) { return Join("StartPreLoadedRTC", scene, world); }
    static std::string KeepPreLoadedRunningRtc(Text scene, Text world) { return Join("KeepPreloadedRunningRTC", scene, world); }
    static std::string ShutPreLoadedRtc(Text scene, Text world) { return Join("ShutPreloadedRTC", scene, world); }
    static std::string ShutPreLoadingRtc(Text world) { return Join("ShutPreloadingRTC", world); }

    // ---- Files and memory -------------------------------------------------------------------------------

    static std::string OpenBF(Text file, Text agent = {}) { return Join("OpenBF", file, agent); }
    static std::string ForceBF(Text file, Text agent = {}, Text script = {}) { return Join("ForceBF", file, agent, script); }
    static std::string CloseBF() { return "CloseBF"; }
    static std::string LoadObjectLib(Text library) { return Join("LoadObjectLib", library); }
    static std::string RemoveObjectLib(Text library) { return Join("RemoveObjectLib", library); }
    static std::string LoadMaterialLib(Text library) { return Join("LoadMaterialLib", library); }
    static std::string RemoveMaterialLib(Text library) { return Join("RemoveMaterialLib", library); }
    static std::string CheckHandles() { return "CheckHandles"; }
    static std::string AsynchCheckHandles() { return "AsynchCheckHandles"; }
    static std::string PrintFreeMem() { return "PrintFreeMem"; }

    // ---- The program ------------------------------------------------------------------------------------

    static std::string BSource(Text script) { return Join("BSource", script); }
    // The factors are written out as text; a float passed to Join would come out as "1.500000".
    static std::string SetTimeFactor(bool isFast) { return isFast ? "stf 1.5" : "STF 1.0"; }
    static std::string SetFrame(int rate) { return Join("sf", rate); }
    static std::string DeltaTime() { return "deltatime"; }
    // The value keeps six digits after the point: 0.25f becomes "0.250000", and 0.0000001f becomes
    // "0.000000".
    static std::string PutParameter(long parameter, float value) { return Join("PP", parameter, value); }
    static std::string DisplayFps() { return "DisplayFPS on"; }
    static std::string Exit() { return "eXit"; }

private:
    // Takes the line by value, starting with the command word. The comma fold calls Add for one
    // argument after another from left to right, so the words keep the order in which they are
    // passed.
    template <class... Words>
    static std::string Join(std::string line, const Words&... words)
    {
        (Add(line, words), ...);
        return line;
    }
    // The space goes before the word and only with it, so an empty argument leaves no blank at the
    // end and no double one in the middle. Words aren't quoted: a text that holds spaces is
    // written as it stands.
    static void Add(std::string& line, Text word) { line.append(word.empty() ? "" : " ").append(word); }
    // Writes the mission's reference instead of the pointer; a null pointer is passed on to
    // GetReference as well.
    static void Add(std::string& line, const MissionRecord* mission);
    // The constraint keeps string literals out, which go to the text overload instead. The
    // temporary string lives until the inner Add has copied it into the line.
    template <class Number>
    requires std::is_arithmetic_v<Number>
    static void Add(std::string& line, Number number) { Add(line, Text(std::to_string(number))); }
};
