/*
 * Wraps the system's file calls for paths in the engine's form, which RealPath turns into real
 * ones; an empty result means failure in the functions that test for it. File owns one descriptor
 * and opens it through OpenOnce, which locks the file and refuses what isn't a regular one. While
 * somebody else holds the lock, Open waits and tries again. The free functions work on names alone
 * and keep no state between calls.
 */
#include "platform/Files.h"

#include "platform/Paths.h"
#include "platform/Text.h"

#include <algorithm>
#include <cerrno>
#include <fcntl.h>
#include <filesystem>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>
#include <utility>

namespace fs = std::filesystem;

namespace platform {

namespace {

// Each refused try is followed by a pause, so a held file costs up to 11 times 2 ms, or 22 ms.
constexpr int OpenTries   = 11;
constexpr int OpenPauseMs = 2;

/// Opens and locks once. errno is EWOULDBLOCK when somebody else holds the file.
int OpenOnce(const std::string& path, unsigned flags)
{
    // OpenReadWrite reads and writes whatever the other flags say, and it takes no lock below.
    const bool shared = flags & OpenReadWrite;
    const bool writes = shared || (flags & (OpenWrite | OpenTruncate));
    const bool reads  = shared || (flags & OpenRead);

    // Non-blocking, so that the name of a pipe can't hang the game.
    int mode = O_CLOEXEC | O_NONBLOCK | (writes ? (reads ? O_RDWR : O_WRONLY) : O_RDONLY);
    if (flags & OpenCreate)
        mode |= O_CREAT;
    const int descriptor = open(path.c_str(), mode, 0666);
    if (descriptor < 0)
        return -1;

    struct stat status;
    // Folders, pipes and devices are turned away with EINVAL, which Open doesn't try again.
    const bool  regular = fstat(descriptor, &status) == 0 && S_ISREG(status.st_mode);
    // File systems without locks must not keep the game from its data: only a held lock refuses.
    const bool held = regular && !shared && flock(descriptor, (writes ? LOCK_EX : LOCK_SH) | LOCK_NB) != 0 && errno == EWOULDBLOCK;
    // Emptied only now: not under the eyes of whoever holds it.
    if (regular && !held && (!(flags & OpenTruncate) || ftruncate(descriptor, 0) == 0))
        return descriptor;

    // Closing also drops the lock. errno is set afterwards, since close may change it and Open
    // decides by it.
    close(descriptor);
    errno = held ? EWOULDBLOCK : EINVAL;
    return -1;
}

bool FitsPattern(std::string_view name, std::string_view pattern)
{
    // Only the last star is remembered. On a mismatch it swallows one more character and the match
    // resumes behind it: for "KUVON*.TGA" and "KUVON.1.TGA" it first takes nothing, then ".", then
    // ".1", and the rest fits.
    size_t n = 0, p = 0, star = std::string_view::npos, afterStar = 0;
    while (n < name.size()) {
        if (p < pattern.size() && pattern[p] == '*') {
            star      = p++;
            afterStar = n;
        } else if (p < pattern.size() && (pattern[p] == '?' || pattern[p] == name[n])) {
            ++p;
            ++n;
        } else if (star != std::string_view::npos) {
            p = star + 1;
            n = ++afterStar;
        } else {
            return false;
        }
    }
    // The name is used up, so what is left of the pattern may consist of stars alone.
    return pattern.find_first_not_of('*', p) == std::string_view::npos;
}

}  // namespace

File::File(File&& other) noexcept : Descriptor(std::exchange(other.Descriptor, -1)) {}

File& File::operator=(File&& other) noexcept
{
    // The file that was open here goes to the other object, which closes it in its turn.
    std::swap(Descriptor, other.Descriptor);
    return *this;
}

bool File::Open(std::string_view path, unsigned flags)
{
    // What was open is closed even when the new path then can't be opened.
    Close();
    const std::string real = RealPath(path);
    if (real.empty())
        return false;
    for (int i = 0; i < OpenTries; ++i) {
        Descriptor = OpenOnce(real, flags);
        if (Descriptor >= 0 || errno != EWOULDBLOCK)
            break;
        SleepMilliseconds(OpenPauseMs);
    }
    return IsOpen();
}

size_t File::Read(void* buffer, size_t size)
{
    size_t done = 0;
    while (IsOpen() && done < size) {
        // The system may deliver less than was asked for, or be interrupted by a signal; then the
        // rest is asked for again. 0 is the end of the file.
        const ssize_t count = read(Descriptor, static_cast<char*>(buffer) + done, size - done);
        if (count > 0)
            done += static_cast<size_t>(count);
        else if (count == 0 || errno != EINTR)
            break;
    }
    return done;
}

size_t File::Write(const void* data, size_t size)
{
    size_t done = 0;
    while (IsOpen() && done < size) {
        // A short write goes on with the rest, so fewer bytes than asked for mean that the system
        // refused.
        const ssize_t count = write(Descriptor, static_cast<const char*>(data) + done, size - done);
        if (count > 0)
            done += static_cast<size_t>(count);
        else if (count == 0 || errno != EINTR)
            break;
    }
    return done;
}

int64_t File::Seek(int64_t distance, SeekFrom from)
{
    // Indexed by SeekFrom, so the order must be that of the enum.
    constexpr int origins[] = { SEEK_SET, SEEK_CUR, SEEK_END };
    return IsOpen() ? lseek(Descriptor, distance, origins[static_cast<int>(from)]) : -1;
}

int64_t File::Tell() const
{
    return IsOpen() ? lseek(Descriptor, 0, SEEK_CUR) : -1;
}

int64_t File::GetSize() const
{
    struct stat status;
    return IsOpen() && fstat(Descriptor, &status) == 0 ? status.st_size : 0;
}

bool File::Flush()
{
    return IsOpen() && fsync(Descriptor) == 0;
}

bool File::Close()
{
    // The descriptor is given up before closing, so a second Close, as from the destructor, does
    // nothing and succeeds.
    const int descriptor = std::exchange(Descriptor, -1);
    return descriptor < 0 || close(descriptor) == 0;
}

bool FileExists(std::string_view path)
{
    const std::string real = RealPath(path);
    std::error_code   error;
    return !real.empty() && fs::is_regular_file(real, error) && access(real.c_str(), R_OK) == 0;
}

bool PathExists(std::string_view path)
{
    const std::string real = RealPath(path);
    std::error_code   error;
    return !real.empty() && fs::exists(real, error);
}

std::error_code MakeFolder(std::string_view path)
{
    const std::string real = RealPath(path);
    if (real.empty())
        return std::make_error_code(std::errc::no_such_file_or_directory);
    std::error_code error;
    fs::create_directories(real, error);
    return error;
}

bool DeleteFile(std::string_view path)
{
    const std::string real = RealPath(path);
    return !real.empty() && unlink(real.c_str()) == 0;
}

bool RenameFile(std::string_view from, std::string_view to)
{
    const std::string realFrom = RealPath(from), realTo = RealPath(to);
    return !realFrom.empty() && !realTo.empty() && rename(realFrom.c_str(), realTo.c_str()) == 0;
}

bool FlushFolder(std::string_view path)
{
    // Flushing a file doesn't cover its name. After RenameFile the folder must be flushed too, or
    // a power cut may bring the old name back.
    const int descriptor = open(RealPath(path).c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    if (descriptor < 0)
        return false;
    const bool flushed = fsync(descriptor) == 0 || errno == EINVAL;  // some file systems have no such thing
    close(descriptor);
    return flushed;
}

std::vector<FileEntry> ListFiles(std::string_view pattern)
{
    // The separator stays with the folder: "C:\TEMP\KUVON*.TGA" becomes "C:\TEMP\" and
    // "KUVON*.TGA". Without one, the folder is ".".
    const size_t           separator = pattern.find_last_of("\\/>");
    const std::string_view folder    = separator == std::string_view::npos ? "." : pattern.substr(0, separator + 1);
    const std::string      wanted    = FoldWestern(pattern.substr(separator == std::string_view::npos ? 0 : separator + 1));

    std::vector<FileEntry> result;
    std::error_code        error;
    // An error ends the walk with what was found so far; a folder that can't be opened gives an
    // empty list.
    for (fs::directory_iterator entry(RealPath(folder), error), end; !error && entry != end; entry.increment(error)) {
        std::error_code ignored;
        std::string     name = WesternFromUtf8(entry->path().filename().string());
        // Name and pattern are folded alike before they are compared, but the entry keeps the
        // unfolded name.
        if (entry->is_regular_file(ignored) && FitsPattern(FoldWestern(name), wanted))
            result.push_back({ std::move(name), static_cast<int64_t>(entry->file_size(ignored)) });
    }
    std::sort(result.begin(), result.end(), [](const FileEntry& a, const FileEntry& b) {
        // The unfolded name decides between names that fold alike, so the order doesn't depend on
        // how the folder lists them.
        return std::pair(FoldWestern(a.Name), a.Name) < std::pair(FoldWestern(b.Name), b.Name);
    });
    return result;
}

std::optional<int64_t> GetFileTime(std::string_view path)
{
    const std::string real = RealPath(path);
    struct stat       status;
    if (real.empty() || stat(real.c_str(), &status) != 0)
        return std::nullopt;
    return status.st_mtim.tv_sec;
}

bool SetFileTime(std::string_view path, int64_t time)
{
    const std::string real    = RealPath(path);
    // Last access comes first, then last change. Both are whole seconds, which is what GetFileTime
    // reads back.
    const timespec    times[] = { { time, 0 }, { time, 0 } };
    return !real.empty() && utimensat(AT_FDCWD, real.c_str(), times, 0) == 0;
}

uint64_t FreeSpace(std::string_view folder)
{
    const std::string    real = RealPath(folder);
    std::error_code      error;
    const fs::space_info space = fs::space(real, error);
    // Counts what an ordinary process may use, which can be less than all that is free.
    return real.empty() || error ? 0 : space.available;
}

}  // namespace platform
