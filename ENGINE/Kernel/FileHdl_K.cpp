/*
 * Passes calls on to one platform file and gathers their failures in a flag. Open sets the flag
 * afresh and the other calls only add to it, so a caller can write many pieces and ask HasError
 * once.
 */
#include "Kernel/FileHdl_K.h"

#include "Base/Assert_K.h"
#include "Kernel/Console_K.h"

#include <string>

bool FileHdl_K::Open(std::string_view path, unsigned flags)
{
    K_Assert(!IsOpen(), "!IsOpen()", path);
    Error = !System.Open(path, flags);
    return !Error;
}

uint32_t FileHdl_K::Read(void* buffer, uint32_t size)
{
    const size_t done = System.Read(buffer, size);
    Error |= done < size;
    return static_cast<uint32_t>(done);
}

uint32_t FileHdl_K::Write(const void* data, uint32_t size)
{
    const size_t done = System.Write(data, size);
    Error |= done < size;
    return static_cast<uint32_t>(done);
}

int64_t FileHdl_K::Seek(int64_t distance, int origin)
{
    // An origin outside 0 to 2 counts as a failed seek and never reaches the cast.
    const int64_t position = origin < 0 || origin > 2 ? -1 : System.Seek(distance, static_cast<platform::SeekFrom>(origin));
    Error |= position < 0;
    return position;
}

bool FileHdl_K::Close()
{
    const bool closed = System.Close();
    Error |= !closed;
    return closed;
}

void FileHdl_K::BuildDir(std::string_view path)
{
    constexpr int tries = 10, pauseMs = 100;
    // Ten tries with pauses of 100 ms can hold the caller for about a second.
    for (int i = 0; i < tries; ++i) {
        const std::error_code error = platform::MakeFolder(path);
        if (!error)
            return;
        Console_K::Print("FileHdl_K::BuildDir Error(%s) %s", error.message().c_str(), std::string(path).c_str());
        platform::SleepMilliseconds(pauseMs);
    }
}
