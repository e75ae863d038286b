/*
 * Tells what surrounds the running program, from environment variables, its arguments and /proc,
 * and keeps a second instance apart by a lock file in the user's folder. The free functions hold
 * no state; the lock lasts as long as its object keeps the descriptor open.
 */
#include "platform/Process.h"

#include "platform/Paths.h"

#include <cerrno>
#include <cstdlib>
#include <fcntl.h>
#include <filesystem>
#include <fstream>
#include <sys/file.h>
#include <unistd.h>

namespace platform {

bool IsUnattended()
{
    // An unset variable reads as an empty one, so both count the same below.
    const auto value = [](const char* name) {
        const char* text = std::getenv(name);
        return std::string_view(text ? text : "");
    };
    const std::string_view driver = value("SDL_VIDEODRIVER");
    return !value("CI").empty() || driver == "offscreen" || driver == "dummy"
        || (value("DISPLAY").empty() && value("WAYLAND_DISPLAY").empty());
}

std::string CommandLine(int count, const char* const* arguments)
{
    std::string line;
    for (int i = 1; i < count; ++i) {
        const std::string_view word  = arguments[i];
        // An empty word is quoted too, or it would vanish from the line.
        const char* const      quote = word.empty() || word.find_first_of(" \t") != word.npos ? "\"" : "";
        line.append(i > 1 ? " " : "").append(quote).append(word).append(quote);
    }
    return line;
}

uint64_t AvailableMemory()
{
    std::ifstream file("/proc/meminfo");
    // Reading the rest of the line puts the next round at the start of a new name.
    for (std::string name, unit; file >> name; std::getline(file, unit)) {
        uint64_t kilobytes = 0;
        if (name == "MemAvailable:" && file >> kilobytes)
            return kilobytes * 1024;
    }
    // No such line, or no such file: 0 stands for unknown.
    return 0;
}

InstanceLock::InstanceLock(std::string_view name)
{
    std::error_code ignored;
    std::filesystem::create_directories(UserFolder(), ignored);
    const std::string path = UserFolder() + '/' + std::string(name) + ".lock";
    Descriptor             = open(path.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600);
    // Busy is the one failure that means another holder; others leave the flag false. The system
    // drops the lock when the descriptor is closed, also when the program dies.
    HeldByOther            = Descriptor >= 0 && flock(Descriptor, LOCK_EX | LOCK_NB) != 0 && errno == EWOULDBLOCK;
}

InstanceLock::~InstanceLock()
{
    if (Descriptor >= 0)
        close(Descriptor);  // the file stays: deleting it would let two programs hold two files of one name
}

}  // namespace platform
