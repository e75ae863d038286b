/*
 * Turns paths in the engine's form, and names given by the user, into real paths on disk. RealPath
 * cuts the text into components, picks a place from the leading ones and lets Below walk the rest,
 * where FindEntry matches the steps against the folders that exist. The folder functions ask the
 * environment or the system anew at each call, so nothing is kept between calls. No folder is
 * created here; a path that comes back may lead to something that doesn't exist yet.
 */
#include "platform/Paths.h"

#include "platform/Text.h"

#include <cstdlib>
#include <filesystem>
#include <unistd.h>
#include <vector>

namespace fs = std::filesystem;

namespace platform {

namespace {

// The views point into the given path, which has to outlive them. Empty pieces are dropped:
// "C:\GAME\\a>b" gives "C:", "GAME", "a" and "b".
std::vector<std::string_view> Components(std::string_view path)
{
    std::vector<std::string_view> result;
    while (!path.empty()) {
        const size_t end = std::min(path.find_first_of("\\/>"), path.size());
        if (end > 0)
            result.push_back(path.substr(0, end));
        // The last component has no separator behind it, and removing more than is left would be
        // undefined.
        path.remove_prefix(std::min(end + 1, path.size()));
    }
    return result;
}

// The second name must come in small letters, as the component alone is folded.
bool IsNamed(std::string_view component, std::string_view lowerCaseName)
{
    return FoldWestern(component) == lowerCaseName;
}

/// A folder of the user's environment, or its customary place below the home folder.
std::string EnvironmentFolder(const char* variable, const char* belowHome)
{
    // The standard for these variables has relative values ignored.
    if (const char* value = std::getenv(variable); value && value[0] == '/')
        return std::string(value) + "/brindlemoor";
    if (const char* home = std::getenv("HOME"); home && home[0] == '/')
        return std::string(home) + belowHome + "/brindlemoor";
    return TempFolder();
}

/// The entry of a folder whose name differs from the given one in letter case at most.
std::string FindEntry(const std::string& folder, std::string_view name)
{
    const std::string asGiven = Utf8FromWestern(name);
    std::error_code   error;
    // A direct hit spares the search through the folder. The link itself is asked about, not its
    // target, so a link that leads nowhere counts as an entry too.
    if (fs::symlink_status(folder + '/' + asGiven, error).type() != fs::file_type::not_found)
        return asGiven;

    const std::string wanted = FoldWestern(name);
    std::string       found;
    // A folder that can't be read ends the loop through the error, and the name then stays as
    // given.
    for (fs::directory_iterator entry(folder, error), end; !error && entry != end; entry.increment(error)) {
        std::string candidate = entry->path().filename().string();
        // The order of a folder's entries is chance: the smallest name wins on every machine.
        if ((found.empty() || candidate < found) && FoldWestern(WesternFromUtf8(candidate)) == wanted)
            found = std::move(candidate);
    }
    return found.empty() ? asGiven : found;
}

/// Follows the components below a place.
std::string Below(std::string place, const std::vector<std::string_view>& components, size_t first)
{
    std::vector<std::string_view> steps;
    // Dots are resolved on the text alone, before the disk is asked, so "a\..\b" leads to "b" even
    // where "a" doesn't exist. A ".." with no step left to take back is dropped: "..", "..", "b"
    // leaves "b".
    for (size_t i = first; i < components.size(); ++i) {
        if (components[i] == ".")
            continue;
        if (components[i] != "..")
            steps.push_back(components[i]);
        else if (!steps.empty())
            steps.pop_back();
    }
    // One step at a time, because the next search needs the real spelling of the folder found
    // before it.
    for (const std::string_view step : steps)
        place += '/' + FindEntry(place, step);
    return place;
}

}  // namespace

std::string UserFolder()
{
    return EnvironmentFolder("XDG_DATA_HOME", "/.local/share");
}
std::string ConfigFolder()
{
    return EnvironmentFolder("XDG_CONFIG_HOME", "/.config");
}

std::string TempFolder()
{
    const char*       value  = std::getenv("TMPDIR");
    // A relative TMPDIR counts as unset. User 1000 then gets "/tmp/brindlemoor-1000".
    const std::string common = value && value[0] == '/' ? value : "/tmp";
    return common + "/brindlemoor-" + std::to_string(getuid());  // other users share the common folder
}

std::string ProgramFolder()
{
    std::error_code error;
    // Empty when the link can't be read.
    return fs::read_symlink("/proc/self/exe", error).parent_path().string();
}

std::string RealPath(std::string_view path)
{
    const std::vector<std::string_view> components = Components(path);
    // The pair is looked for anywhere and before the drive is checked, so what precedes it doesn't
    // matter: "D:\x\LIBPC_Common\Shaders\a" ends as "a" in the program's shader folder.
    for (size_t i = 1; i < components.size(); ++i) {
        if (IsNamed(components[i - 1], "libpc_common") && IsNamed(components[i], "shaders"))
            return Below(ProgramFolder() + "/LIBPC_Common/Shaders", components, i + 1);
    }

    const bool hasDrive = !components.empty() && components[0].ends_with(':');
    const bool fromTop  = !path.empty() && (path[0] == '\\' || path[0] == '/');
    if (!hasDrive && !fromTop)
        return path.empty() ? std::string() : Below(".", components, 0);

    // Index of the component that names the place: 1 in "C:\USER\a", 0 in "\USER\a". A drive
    // alone, or one other than C:, leads nowhere.
    const size_t place = hasDrive ? 1 : 0;
    if ((hasDrive && !IsNamed(components[0], "c:")) || place >= components.size())
        return {};
    if (IsNamed(components[place], "game"))
        return Below(".", components, place + 1);
    if (IsNamed(components[place], "user"))
        return Below(UserFolder(), components, place + 1);
    if (IsNamed(components[place], "temp"))
        return Below(TempFolder(), components, place + 1);
    return {};
}

std::string FindNamedFile(std::string_view name)
{
    std::error_code ignored;
    // The system's form is tried first and wins when both forms lead to a file.
    for (const std::string& path : { std::string(name), RealPath(name) })
        if (std::filesystem::is_regular_file(path, ignored))
            return std::filesystem::canonical(path, ignored);
    return {};
}

}  // namespace platform
