#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <string_view>

namespace platform {

/// The product's settings: a text file that the program only reads.
///
///     [Brindlemoor]
///     VideoResolution = 1280x720    ; a number: decimal, 0x..., or WIDTHxHEIGHT
///     UserLanguageID  = 1036
///
/// Names and sections ignore letter case. A ';' after a blank, or at the start of a line, begins a remark.
class Settings {
public:
    /// Reads "Settings.txt" in the user's configuration folder, beside the game data, and the defaults that come
    /// with the program. A value of an earlier file hides those of later ones.
    static Settings Load();

    /// Adds what isn't set yet.
    void AddText(std::string_view text);

    bool                       HasSection(std::string_view section) const;
    std::optional<std::string> GetText(std::string_view section, std::string_view name) const;
    std::optional<uint32_t>    GetNumber(std::string_view section, std::string_view name) const;

private:
    std::map<std::string, std::map<std::string, std::string>> Sections;  ///< names in small letters
};

}  // namespace platform
