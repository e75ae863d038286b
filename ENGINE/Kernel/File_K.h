#pragma once

#include "Kernel/FileHdl_K.h"

#include <cstddef>
#include <span>
#include <string>

/// A file outside the bigfiles: scripts, definitions, texts, fonts, screen shots.
/// Opened for reading it is loaded whole, and the file of the system closed; FileStream keeps it open instead.
/// Main thread only. Paths are disk paths: see K_ResolveDbPath.
class File_K {
public:
    File_K() = default;
    ~File_K() { Close(); }
    File_K(const File_K&)            = delete;
    File_K& operator=(const File_K&) = delete;

    /// An empty file can't be opened for reading. Opening a loaded one again changes nothing.
    bool Open(std::string_view path, unsigned flags);
    bool Close();  ///< false when something that was written may not have arrived

    /// Becomes a loaded file of that size: a copy of the data, or zeros.
    void SetMemory(size_t size, const void* data = nullptr);
    /// The bytes of a loaded file, aligned to 32.
    std::span<const std::byte> GetMemory() const { return { Memory, IsLoaded() ? Size : 0 }; }

    const std::string& GetName() const { return Name; }  ///< the path it was opened with
    int64_t            GetSize() const { return IsLoaded() ? static_cast<int64_t>(Size) : System.GetSize(); }
    int64_t            Tell() const { return IsLoaded() ? Position : System.Tell(); }
    bool               IsEof() const { return Tell() >= GetSize(); }
    int64_t            Seek(int64_t offset, int origin);  ///< origin 0: start, 1: here, 2: end. The new position
    void               SetPosition(int64_t position) { Seek(position, 0); }

    bool   Read(void* destination, size_t size);  ///< false when fewer bytes were there; those are copied
    size_t Write(const void* data, size_t size);  ///< bytes written

    // A scanner for text formats. Blanks are tabs, line ends and spaces.
    char ReadChar();                         ///< 0 at the end
    bool SkipWhiteSpace();                   ///< false: nothing but blanks was left
    bool ReadWord(std::string& text);        ///< up to the next blank, which is taken too
    bool ReadString(std::string& text);      ///< a text in double quotes, else a word
    bool ReadLine(std::string& text);        ///< up to the line's end; the blanks after it go, too: empty lines, indentation
    bool ReadNumberText(std::string& text);  ///< signs, digits, points and 'E'
    bool ReadFloat(float& number);
    bool ReadInt(int32_t& number);
    bool ReadLong(int32_t& number) { return ReadInt(number); }
    bool ReadShort(int16_t& number);

private:
    bool IsLoaded() const { return !System.IsOpen(); }
    bool Peek(char& c);  ///< the next byte; false at the end

    FileHdl_K   System;
    std::byte*  Memory   = nullptr;
    size_t      Size     = 0;
    int64_t     Position = 0;
    std::string Name;
};

bool    K_FileExists(std::string_view path);   ///< can be opened for reading
bool    K_PathExists(std::string_view path);   ///< a file or a folder
int64_t K_GetFileSize(std::string_view path);  ///< 0 when it can't be opened
int32_t K_GetFileTime(std::string_view path);  ///< time of the last change; -1 when there is no such file
bool    K_SetFileTime(std::string_view path, int32_t time);
void    K_BuildDir(std::string_view path);  ///< makes a folder with its missing parents
