/*
 * Copies the console's current line into parallel lists of texts and numbers, so that a handler
 * can ask for its arguments by number and in the form it needs. The readers build on operator[]
 * and Value, whose check with Has turns an argument past the end into an empty text or 0. Handlers
 * can thus read optional arguments without testing for them first. The free functions at the end
 * are shared by the handlers: they print a refusal or flip a debug switch.
 */
#include "Flow/Commands/CommandWords.h"

#include "Flow/Defines.h"
#include "Flow/ScriptExternals_G.h"
#include "Flow/ScriptManager_G.h"
#include "Progress/MissionRecord.h"

#include <algorithm>
#include <cmath>

CommandWords::CommandWords()
{
    const Console_K& line = *gData.Cons;
    for (int word = 0; word < line.GetCount(); ++word) {
        Texts.push_back(line.GetText(word));
        // A number that is infinite or not a number is stored as 0, since neither could be clamped
        // and rounded sensibly later.
        Values.push_back(std::isfinite(line.GetValue(word)) ? line.GetValue(word) : 0);
    }
}

const std::string& CommandWords::operator[](int argument) const
{
    // The result is a reference, so the empty text must outlive the call.
    static const std::string none;
    return Has(argument) ? Texts[static_cast<size_t>(argument)] : none;
}

std::span<const std::string> CommandWords::From(int argument) const
{
    // The start is capped at the number of words: From(7) on a line of four words is an empty
    // span, where an uncapped subspan would be undefined.
    return std::span(Texts).subspan(std::min(static_cast<size_t>(argument), Texts.size()));
}

std::string CommandWords::Capitals(int argument) const
{
    std::string word = (*this)[argument];
    std::ranges::transform(word, word.begin(), [](char c) { return c >= 'a' && c <= 'z' ? static_cast<char>(c - 'a' + 'A') : c; });
    return word;
}

bool CommandWords::Is(int argument, std::string_view word) const
{
    return K_StrICmp((*this)[argument], word) == 0;
}

int CommandWords::Int(int argument) const
{
    return TextToInt((*this)[argument]);
}

float CommandWords::Float(int argument) const
{
    return TextToFloat((*this)[argument]);
}

float CommandWords::Value(int argument) const
{
    return Has(argument) ? Values[static_cast<size_t>(argument)] : 0;
}

int CommandWords::Rounded(int argument) const
{
    constexpr float largest = 1e9f;
    // Halves go up: 2.5 gives 3, and -2.5 gives -2. The clamp comes first because converting a
    // float that doesn't fit an int is undefined.
    return static_cast<int>(std::floor(std::clamp(Value(argument), -largest, largest) + 0.5f));
}

MissionRecord* CommandWords::Mission(int argument) const
{
    return MissionRecord::FromReference(Int(argument));
}

Game_K* CommandWords::Game(int argument, const char* noGameText) const
{
    const std::string& world = (*this)[argument];
    Game_K* const      game  = FindGameByWorldName(world);
    // An unknown world and a known world without a game get different messages; the caller sees
    // null for the latter and should not print again.
    if (!FindWorldByName(world).IsValid())
        Console_K::PrintError("World %s does not exists...", world.c_str());
    else if (!game)
        Refuse(noGameText);
    return game;
}

bool Refuse(const char* why)
{
    Console_K::PrintError("%s", why);
    return false;
}

bool FlipSwitch(bool DebugFlags::*flag)
{
    bool& isOn  = ScriptMgr().Debug.*flag;
    return isOn = !isOn;
}

bool FlipAndTell(bool DebugFlags::*flag, const char* whenOn, const char* whenOff)
{
    Console_K::Print("%s", FlipSwitch(flag) ? whenOn : whenOff);
    return true;
}
