/*
 * Gives script lines to the compiler one after the other and compares the message each becomes:
 * its id, its two parameters, its name and its number. All lines go through one compiler, which
 * remembers the names that DEFINE has given, so the order of the table is part of the test.
 */
#include "CutScenes/RtcCompiler.h"

#include "Vocabulary/Messages.h"

#include <gtest/gtest.h>

#include <iterator>
#include <sstream>

namespace {

// Splits the line at its blanks and fills Param1 and Name with 77 beforehand. A value the compiler
// forgets to set would then show up, even for a line it refuses.
TrackMessage Compile(RtcCompiler& compiler, const std::string& line)
{
    std::istringstream             text(line);
    const std::vector<std::string> words{ std::istream_iterator<std::string>(text), {} };
    TrackMessage                   instruction{ .Param1 = 77, .Name = 77 };
    compiler.CompileRtcLine(words, instruction);
    return instruction;
}

}  // namespace

TEST(RtcCompiler, PacksEachKeyword)
{
    // The DEFINE lines must stay at the top. ENDOFRTC clears the names, which is why STARTKEYFRAME
    // WELL gives 2 before it and 0xFFFF after it.
    const struct {
        const char* Line;
        // Unknown words, wrong case and empty lines all become MsgNone.
        int         Id;
        // Two values share the 32 bits, the first actor in the low half: HERO 1 and WELL 2 make
        // 0x20001. A name without a usable slot gives 0xFFFF, as does FAR_OFF with its 4000. Times
        // are in milliseconds, so text 18 for 2 seconds is 18 << 16 | 2000. GOTO puts 50 in the
        // high half if no plain number ends the line.
        uint32_t    Argument = 0;
        const char* Name     = "";
        // An effect without a number gets -1, and PLAYSOUND counts from 0, so 3 becomes 2.
        float       Number   = 0;
        uint32_t    Second   = 0;
    } cases[] = {
        { "DEFINE HERO 1", 126, 1, "HERO" },
        { "DEFINE WELL 2", 126, 2, "WELL" },
        { "DEFINE NOBODY 0", 126, 0, "NOBODY" },
        { "DEFINE FAR_OFF 4000", 126, 4000, "FAR_OFF" },
        { "WAITGOTO_B NOBODY", 157, 0xFFFF },
        { "WAITGOTO_B FAR_OFF", 157, 0xFFFF },
        { "WAITGOTO_B HERO", 157, 1 },
        { "FADE_B", 148, 4 },
        { "FADE_B TOBLACKSTRIP", 148, 9 },
        { "FADE_B FROMWHITE", 148, 5 },
        { "FADE_B PINK", MsgNone },
        { "fade_b", MsgNone },
        { "", MsgNone },
        { "HIDE WELL", 128, 0, "WELL" },
        { "UNHIDE WELL", 129, 0, "WELL" },
        { "ORIENTCHAR HERO WELL", 127, 0x20001 },
        { "ORIENTCHAR HERO CAMERA", 127, 1, "CAMERA" },
        { "ORIENTCHAR HERO MOON", 127, 0xFFFF0001 },
        { "ORIENTCHAR MOON WELL", 127, 0x1FFFF },
        { "STRIP ON", 130, 1 },
        { "STRIP OFF", 130, 0 },
        { "STRIP AJAR", MsgNone },
        { "SL 7", 162, 7 },
        { "WAIT_B 1.5", 149, 1500 },
        { "SETTEXT_B TT18 2", 150, 18 << 16 | 2000 },
        { "CAMERATYPE GAME HERO PURSUIT", 131, 1, "PURSUIT" },
        { "CAMERATYPE CHASE", 132 },
        { "CAMERATYPE TRAVELLING HERO FAR", 133, 1, "FAR" },
        { "CAMERATYPE FORCED HERO WELL", 134, 0x20001 },
        { "CAMERATYPE FOCUS WELL", 136, 2 },
        { "CAMERATYPE DIALOG HERO WELL NEAR", 137, 0x20001, "NEAR" },
        { "CAMERATYPE CRANE", MsgNone },
        { "CAMERAFORCETRAV HERO WELL 2.5", 135, 0x20001, "", 2.5f },
        { "CAMERATRANS CUT", 138 },
        { "CAMERATRANS SMOOTH", 139 },
        { "PLAYANIM HERO 3", 140, 0x20001 },
        { "PLAYANIM HERO 0", 140, 1 },
        { "WAITANIM_B HERO", 153, 1 },
        { "PLAYDIALOG_B WHO=HERO TT12", 154, 12, "HERO", -1 },
        { "POSPERSO_B HERO WELL", 155, 2, "HERO" },
        { "POSVEHICULE_B HERO WELL", MsgNone },
        { "GOTO HERO WELL", 141, 50 << 16 | 2, "HERO" },
        { "GOTO HERO WELL 80", 141, 80 << 16 | 2, "HERO" },
        { "GOTO HERO WELL 80 NOW", 141, 50 << 16 | 2, "HERO" },
        { "UNHIDEALLCREATURES", 163 },
        { "STARTMISSION", 164 },
        { "SKIP", 142 },
        { "CLEARTEXT", 143 },
        { "STARTCOUNTDOWN 3", 144, 3 },
        { "SETDOF 12.5", 145, 0, "", 12.5f },
        { "DISABLESKIP", 147 },
        { "STARTKEYFRAME WELL", 158, 2 },
        { "STARTRTCFX BLUR 0.5", 159, 4, "", 0.5f },
        { "STARTRTCFX RAIN", 159, 0, "", -1 },
        { "CHANGESMOOTHANIM 0.25", 160, 0, "", 0.25f },
        { "PLAYSOUND 3", 161, 0, "", 2 },
        { "REPLACE_SEMA POST ANIM12", 218, 0, "POST", 0, 12 },
        { "SEMA_SETCAM FOCAL 40", 219, 0, "FOCAL", 40 },
        { "SEMA_LOOKAT", 222 },
        { "SEMA_RTCEND", 223 },
        { "ENDOFRTC", 146 },
        { "STARTKEYFRAME WELL", 158, 0xFFFF },
    };

    RtcCompiler compiler;
    for (const auto& [line, id, argument, name, number, second] : cases) {
        const TrackMessage instruction = Compile(compiler, line);
        // The numbers are compared exactly, which works because values such as 12.5 and 0.25 have
        // no rounding in a float.
        EXPECT_EQ(std::tuple(instruction.Id, instruction.Param1, instruction.Name, instruction.GetFloat(), instruction.Param2),
                  std::tuple(id, argument, K_NameCrc(name), number, second))
            << line;
    }
}
