#pragma once

#include "Flow/ScriptManager_G.h"
#include "Kernel/Console_K.h"
#include "Progress/MissionRecord.h"
#include "game/Pilot/Session.h"

#include <gmock/gmock.h>

/// The program after its set-up scripts, with no level on: for tests of what the console declares.
/// The levels MENU02 and COURSE are declared.
class Backstage : public Session {
public:
    explicit Backstage(Course&& course = Course()) : Session(course, { .Play = "AddCharacter LAST" })
    {
        while (ScriptMgr().FindCharacterIndexById(K_NameCrc("LAST")) < 0 && GetTime() < 20)
            RunFrame();
    }

    /// At once; ';' parts the lines. The last one's answer.
    static bool Type(const std::string& lines) { return gData.Cons->ExecuteLine(lines); }

    void Wait(float seconds)
    {
        for (const float end = GetTime() + seconds; GetTime() < end;)
            RunFrame();
    }

    /// Of the course, such as "GOTO1".
    static MissionRecord& Mission(const std::string& name, const char* level = "COURSE")
    {
        MissionRecord* const record = ScriptMgr().IsMissionConditionMet(level, "MISSION_" + name);
        if (!record)
            throw std::runtime_error("no mission " + name);
        return *record;
    }
};
