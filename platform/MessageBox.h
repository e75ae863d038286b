#pragma once

#include <string_view>

namespace platform {

enum class MessageIcon { None, Warning, Error };

/// Shows a text and waits until the user has read it; works before a window exists and after it is gone.
/// The text also goes to standard error, and only there when nobody watches.
void ShowMessage(std::string_view caption, std::string_view text, MessageIcon icon = MessageIcon::None);

}  // namespace platform
