/*
 * Prints lines and ends the program on broken conditions and fatal errors. How text is shown
 * depends on two replaceable hooks, which both write to standard error at first. Both fatal paths
 * format into a buffer on the stack and end in ShowAndEnd, which never returns.
 */
#include "Base/Assert_K.h"

#include <cstdarg>
#include <cstdio>
#include <cstdlib>
#include <utility>

namespace {

constexpr int MaxText = 2048;

void WriteToStandardError(const char* text)
{
    std::fprintf(stderr, "%s\n", text);
}

FatalTextHook ShowFatalText = &WriteToStandardError;
PrintHook     PrintLine     = &WriteToStandardError;

// Ends without running destructors: they would work on whatever state broke.
[[noreturn]] void ShowAndEnd(const char* text)
{
    // std::_Exit need not flush streams, so output still waiting is written first.
    std::fflush(stdout);
    if (ShowFatalText)
        ShowFatalText(text);
    std::_Exit(1);
}

}  // namespace

FatalTextHook K_SetFatalTextHook(FatalTextHook hook)
{
    const FatalTextHook before = ShowFatalText;
    ShowFatalText              = hook;
    return before;
}

PrintHook K_SetPrintHook(PrintHook hook)
{
    return std::exchange(PrintLine, hook);
}

void K_PrintLine(const char* format, ...)
{
    char    text[MaxText];
    va_list arguments;
    va_start(arguments, format);
    // Longer text is cut to 2,047 characters and still ends in a zero.
    std::vsnprintf(text, sizeof text, format, arguments);
    va_end(arguments);
    PrintLine(text);
}

void K_AssertFailed(const char* condition, std::string_view comment, std::source_location where)
{
    char text[MaxText];
    // The comment needn't end in a zero, so its length is passed along.
    std::snprintf(text, sizeof text, "%s in file %s (line %d)\n\n%.*s", condition, where.file_name(), static_cast<int>(where.line()),
                  static_cast<int>(comment.size()), comment.data());
    ShowAndEnd(text);
}

void K_FatalError(const char* format, ...)
{
    char    text[MaxText];
    va_list arguments;
    va_start(arguments, format);
    std::vsnprintf(text, sizeof text, format, arguments);
    va_end(arguments);
    ShowAndEnd(text);
}
