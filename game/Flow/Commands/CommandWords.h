#pragma once

#include "Base/Name_K.h"
#include "Kernel/CommandRow.h"

#include <span>
#include <string>
#include <type_traits>
#include <vector>

class Game_K;
struct DebugFlags;
struct MissionRecord;

/// The line that a command was called with: a copy, which outlasts the lines that the command runs itself.
/// Arguments count from 1. One that isn't there is empty, and 0 as a number.
class CommandWords {
public:
    CommandWords();

    int  GetCount() const { return static_cast<int>(Texts.size()) - 1; }  ///< of arguments
    bool Has(int argument) const { return argument <= GetCount(); }

    const std::string&           operator[](int argument) const;
    std::span<const std::string> From(int argument) const;
    std::string                  Capitals(int argument) const;
    bool                         Is(int argument, std::string_view word) const;  ///< letter case ignored

    Name_K Name(int argument) const { return K_NameCrc((*this)[argument]); }
    int    Int(int argument) const;
    float  Float(int argument) const;
    float  Value(int argument) const;    ///< as the console reads it: "TRUE" and "On" are 1
    int    Rounded(int argument) const;  ///< that value's nearest whole number

    MissionRecord* Mission(int argument) const;  ///< by its reference; null: none
    /// That of a world. Null, with a printed line, when there is none.
    Game_K* Game(int argument, const char* noGameText = "Game Not Found..") const;

private:
    std::vector<std::string> Texts;
    std::vector<float>       Values;
};

/// Prints why a command fails, and answers false.
bool Refuse(const char* why = "Invalid Parameter");

/// The console's handler for a function that may take the words, and may answer whether it succeeded.
template <auto Function>
bool Command()
{
    const auto call = [] {
        if constexpr (std::is_invocable_v<decltype(Function)>)
            return Function();
        else
            return Function(CommandWords());
    };
    if constexpr (std::is_void_v<decltype(call())>) {
        call();
        return true;
    } else {
        return call();
    }
}

inline bool DoNothing()
{
    return true;
}

/// Answers what the switch is now.
bool FlipSwitch(bool DebugFlags::*flag);

template <bool DebugFlags::*Flag>
bool Flip()
{
    FlipSwitch(Flag);
    return true;
}

/// Flips the switch, and prints one of two texts.
bool FlipAndTell(bool DebugFlags::*flag, const char* whenOn, const char* whenOff);
