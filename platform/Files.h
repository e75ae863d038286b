#pragma once

#include "platform/Clock.h"

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <system_error>
#include <vector>

/// Files and folders. Every path and name here has the engine's form (see Paths.h).
/// All operations may run on any thread.
namespace platform {

enum OpenFlags : unsigned {
    OpenRead      = 0x1,   ///< other readers may come, a writer may not
    OpenWrite     = 0x2,   ///< nobody else may open it
    OpenReadWrite = 0x4,   ///< shared with everybody; wins over the two above
    OpenCreate    = 0x8,   ///< made when missing; without this it must exist
    OpenTruncate  = 0x10,  ///< emptied
    OpenHidden    = 0x20,  ///< no such thing here: changes nothing
};

enum class SeekFrom { Start, Current, End };

/// One open file. Closes itself.
class File {
public:
    File() = default;
    ~File() { Close(); }
    File(File&& other) noexcept;
    File& operator=(File&& other) noexcept;

    /// A file that somebody else holds is tried again for some 20 ms.
    bool Open(std::string_view path, unsigned flags);
    bool IsOpen() const { return Descriptor >= 0; }

    size_t  Read(void* buffer, size_t size);        ///< bytes read: fewer at the end or after an error
    size_t  Write(const void* data, size_t size);   ///< bytes written: fewer after an error
    int64_t Seek(int64_t distance, SeekFrom from);  ///< the new position; -1 (and no move) when it can't be
    int64_t Tell() const;
    int64_t GetSize() const;  ///< 0 when it can't be told
    bool    Flush();          ///< true when all that was written is on the disk
    bool    Close();          ///< false when written data may not have arrived

private:
    int Descriptor = -1;
};

struct FileEntry {
    std::string Name;
    int64_t     Size;
};

bool FileExists(std::string_view path);  ///< a file that can be opened for reading
bool PathExists(std::string_view path);  ///< a file or a folder

/// Makes a folder with its missing parents. One that exists is a success.
std::error_code MakeFolder(std::string_view path);

bool DeleteFile(std::string_view path);
bool RenameFile(std::string_view from, std::string_view to);  ///< replaces the target in one step
/// True when the folder's list of names is on the disk as it stands now.
bool FlushFolder(std::string_view path);

/// Files, no folders, whose name fits the last part of the pattern ("C:\TEMP\KUVON*.TGA"), sorted by name.
std::vector<FileEntry> ListFiles(std::string_view pattern);

/// Time of the last change in seconds since 1970.
std::optional<int64_t> GetFileTime(std::string_view path);
bool                   SetFileTime(std::string_view path, int64_t time);  ///< of last change and last access

uint64_t FreeSpace(std::string_view folder);  ///< bytes; 0 when it can't be told

}  // namespace platform
