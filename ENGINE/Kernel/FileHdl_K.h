#pragma once

#include "platform/Files.h"

#include <cstdint>
#include <string_view>

/// How a file is opened; any of these together.
enum FileFlags : unsigned {
    FileRead      = platform::OpenRead,
    FileWrite     = platform::OpenWrite,
    FileReadWrite = platform::OpenReadWrite,
    FileCreate    = platform::OpenCreate,
    FileTruncate  = platform::OpenTruncate,
    FileHidden    = platform::OpenHidden,
    FileStream    = 0x80,  ///< File_K only: stays a file of the system, where reading would load it whole

    FileWriteNew = FileWrite | FileCreate | FileTruncate,
};

/// One file of the system that remembers whether something went wrong. Any thread.
class FileHdl_K {
public:
    bool     Open(std::string_view path, unsigned flags);
    uint32_t Read(void* buffer, uint32_t size);       ///< bytes read; fewer than asked for is an error
    uint32_t Write(const void* data, uint32_t size);  ///< bytes written; fewer than asked for is an error
    int64_t  Seek(int64_t distance, int origin);      ///< origin 0: start, 1: here, 2: end. -1: error, no move
    int64_t  Tell() const { return System.Tell(); }
    int64_t  GetSize() const { return System.GetSize(); }
    bool     Close();
    bool     IsOpen() const { return System.IsOpen(); }
    bool     HasError() const { return Error; }  ///< since it was opened

    /// Makes a folder with its missing parents. Main thread: prints what keeps it from doing so.
    static void BuildDir(std::string_view path);

private:
    platform::File System;
    bool           Error = false;
};
