#pragma once

#include <string>
#include <string_view>

namespace platform {

/// The engine's texts and file names are Windows-1252, the system's are UTF-8.
std::string Utf8FromWestern(std::string_view text);

/// Characters that the code page doesn't have become '?'.
std::string WesternFromUtf8(std::string_view text);

/// A text of unknown origin: as it stands when it is valid UTF-8, else taken as Windows-1252.
std::string AsUtf8(std::string_view text);

/// Small letters for A to Z and the accented capitals of Windows-1252: two names that fold alike are one file.
std::string FoldWestern(std::string_view text);

}  // namespace platform
