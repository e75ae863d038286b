/*
 * Writes a message to standard error, flushed before the box opens and blocks, so the text is out
 * even while nobody answers.
 */
#include "platform/MessageBox.h"

#include "platform/Process.h"
#include "platform/Text.h"

#include <SDL.h>

#include <cstdio>

namespace platform {

void ShowMessage(std::string_view caption, std::string_view text, MessageIcon icon)
{
    const std::string title = AsUtf8(caption), body = AsUtf8(text);
    std::fprintf(stderr, "%s: %s\n", title.c_str(), body.c_str());
    std::fflush(stderr);
    if (IsUnattended())
        return;

    // Indexed by MessageIcon, so both must keep the same order.
    constexpr Uint32 icons[] = { 0, SDL_MESSAGEBOX_WARNING, SDL_MESSAGEBOX_ERROR };
    SDL_ShowSimpleMessageBox(icons[static_cast<int>(icon)], title.c_str(), body.c_str(), nullptr);
}

}  // namespace platform
