#pragma once

#include "platform/Settings.h"

#include <cstdint>
#include <string>
#include <string_view>

/// A key of the product's settings, read only: "Kelvo Studio\Brindlemoor" or a key below it.
/// The settings file has one section for each, without the maker's name: [Brindlemoor], [Brindlemoor\Controls00].
class RegistryKey_K {
public:
    bool Open(std::string_view path);  ///< false when there is no such key: nothing can be read then
    void Close() { *this = {}; }
    bool IsOpen() const { return !Section.empty(); }

    // False, and the value left as it is, when it is missing or of another kind.
    bool ReadDword(std::string_view name, uint32_t& value) const;
    bool ReadString(std::string_view name, std::string& value) const;

private:
    platform::Settings Settings;
    std::string        Section;
};
