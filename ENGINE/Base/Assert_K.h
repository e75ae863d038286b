#pragma once

#include <source_location>
#include <string_view>

/// Shows a fatal text to whoever runs the program. It may decide that nobody is there to read it
/// (console output silenced, automated run); the program ends all the same.
using FatalTextHook = void (*)(const char* text);

/// Replaces the way fatal texts are shown; the first one writes to standard error. Answers the hook that was there.
FatalTextHook K_SetFatalTextHook(FatalTextHook hook);

/// How this room, which knows no console, prints a line.
using PrintHook = void (*)(const char* line);
PrintHook                          K_SetPrintHook(PrintHook hook);
[[gnu::format(printf, 1, 2)]] void K_PrintLine(const char* format, ...);

/// Ends the program, exit code 1, after showing the broken condition, where it stands, and the comment.
/// For what only broken code can do: a bad file or console line prints a line and goes on.
[[noreturn]] void K_AssertFailed(const char* condition, std::string_view comment = {},
                                 std::source_location where = std::source_location::current());

inline void K_Assert(bool holds, const char* condition, std::string_view comment = {},
                     std::source_location where = std::source_location::current())
{
    if (!holds) [[unlikely]]
        K_AssertFailed(condition, comment, where);
}

/// Ends the program, exit code 1, after showing the formatted text (at most 2,047 characters).
[[noreturn, gnu::format(printf, 1, 2)]] void K_FatalError(const char* format, ...);
