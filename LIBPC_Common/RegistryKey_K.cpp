/*
 * Reads typed values from one section of the settings. Open loads the settings and keeps the
 * section's name only if it exists; the reads test that name first.
 */
#include "LIBPC_Common/RegistryKey_K.h"

namespace {

template <class T>
bool Take(const std::optional<T>& found, T& value)
{
    if (found)
        value = *found;
    return found.has_value();
}

}  // namespace

bool RegistryKey_K::Open(std::string_view path)
{
    Close();
    std::string_view section = path.substr(path.find('\\') + 1);  // the whole path when it has no backslash
    if (section.ends_with('\\'))
        section.remove_suffix(1);
    Settings = platform::Settings::Load();
    if (Settings.HasSection(section))
        Section = section;
    return IsOpen();
}

bool RegistryKey_K::ReadDword(std::string_view name, uint32_t& value) const
{
    return IsOpen() && Take(Settings.GetNumber(Section, name), value);
}

bool RegistryKey_K::ReadString(std::string_view name, std::string& value) const
{
    return IsOpen() && Take(Settings.GetText(Section, name), value);
}
