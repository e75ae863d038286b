#include "LIBPC_Common/WinConsole_K.h"

#include "Pages/PopupMenu_K.h"
#include "platform/Text.h"

#include <cstdio>

bool WinConsole_K::Open()
{
    Init();
    Popup = std::make_unique<PopupMenu_K>();
    return true;
}

void WinConsole_K::Output(std::string_view line)
{
    const std::string text = platform::AsUtf8(line.substr(0, line.find_last_not_of("\r\n") + 1));
    std::printf("%s\n", text.c_str());
    std::fflush(stdout);  // whoever follows a run reads along, and a crash loses nothing
}
