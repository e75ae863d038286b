/*
 * Reads a file through the same calls whether it is a copy in memory or an open file of the
 * system. Which one it is depends on System alone: when that isn't open, Memory, Size and Position
 * count. Open and SetMemory choose the form, and Close ends both. The scanner is built on Peek and
 * ReadChar, so it works on either form, and the number readers share ReadNumberText.
 */
#include "Kernel/File_K.h"

#include "Base/Memory_K.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <limits>

namespace {

constexpr size_t MemoryAlignment = 32;

bool IsBlank(char c)
{
    return c == '\t' || c == '\n' || c == '\r' || c == ' ';
}

bool IsNumberPart(char c)
{
    // A small 'e' isn't part of a number: "1e5" is read as 1, and "e5" is left.
    return (c >= '0' && c <= '9') || c == '+' || c == '-' || c == '.' || c == 'E';
}

}  // namespace

bool File_K::Open(std::string_view path, unsigned flags)
{
    if (Memory)
        return true;
    System.Close();
    if (!System.Open(path, flags & ~FileStream))
        return false;
    Name     = path;
    Position = 0;
    // Only a file opened purely for reading is loaded; the others stay with the system.
    if ((flags & (FileWrite | FileStream)) || !(flags & FileRead))
        return true;

    const int64_t size = System.GetSize();
    // The upper limit keeps the size within the 32 bits that FileHdl_K::Read takes.
    if (size <= 0 || size > std::numeric_limits<int32_t>::max()) {
        System.Close();
        return false;
    }
    // Moved out first, because SetMemory calls Close, which would shut the file before it is read.
    FileHdl_K source = std::move(System);
    SetMemory(static_cast<size_t>(size));
    if (source.Read(Memory, static_cast<uint32_t>(size)) == size)
        return true;
    Close();
    return false;
}

bool File_K::Close()
{
    K_Free(Memory);
    Memory            = nullptr;
    Size              = 0;
    Position          = 0;
    // Asked before closing, so that a write that failed earlier still makes the result false.
    const bool failed = System.IsOpen() && System.HasError();
    return System.Close() && !failed;
}

void File_K::SetMemory(size_t size, const void* data)
{
    // The data may be part of the copy that is replaced.
    const size_t room   = std::max<size_t>((size + MemoryAlignment - 1) & ~(MemoryAlignment - 1), MemoryAlignment);
    // Rounded up to whole blocks of 32 bytes, with at least one: 33 bytes take 64, and none take
    // 32. So even an empty text has memory.
    auto*        memory = static_cast<std::byte*>(K_Alloc(room, MemoryAlignment));
    std::memset(memory, 0, room);
    if (data)
        std::memcpy(memory, data, size);
    // This closes an open system file as well, which makes the object count as loaded.
    Close();
    Memory   = memory;
    Size     = size;
    Position = 0;
}

int64_t File_K::Seek(int64_t offset, int origin)
{
    // After a failed seek the caller gets the position where the file still is, not -1.
    if (!IsLoaded()) {
        System.Seek(offset, origin);
        return System.Tell();
    }
    const int64_t size      = GetSize();
    const int64_t origins[] = { 0, Position, size };
    // The offset is limited before it is added, so the sum can't overflow and the position stays
    // from 0 to the size. At 40 of 100 bytes, -50 from here becomes -40 and leads to 0.
    if (origin >= 0 && origin <= 2)
        Position = origins[origin] + std::clamp(offset, -origins[origin], size - origins[origin]);
    return Position;
}

bool File_K::Read(void* destination, size_t size)
{
    if (size == 0)
        return true;
    if (!IsLoaded())
        return System.Read(destination, static_cast<uint32_t>(size)) == size;
    // Position never passes Size, so the subtraction can't wrap around.
    const size_t present = std::min(size, Size - static_cast<size_t>(Position));
    if (present > 0)
        std::memcpy(destination, Memory + Position, present);
    Position += static_cast<int64_t>(present);
    return present == size;
}

size_t File_K::Write(const void* data, size_t size)
{
    // A loaded file can't be written to; 0 tells the caller so.
    return IsLoaded() || size == 0 ? 0 : System.Write(data, static_cast<uint32_t>(size));
}

bool File_K::Peek(char& c)
{
    if (!IsLoaded()) {
        // The end is tested first because a read that comes up short would set the error flag for
        // good. The byte is then given back by stepping back one.
        if (IsEof() || !Read(&c, 1))
            return false;
        System.Seek(-1, 1);
        return true;
    }
    if (IsEof())
        return false;
    c = static_cast<char>(Memory[Position]);
    return true;
}

char File_K::ReadChar()
{
    char c = 0;
    // A zero byte in the file looks the same as the end; callers that must tell them apart ask
    // IsEof.
    return Peek(c) ? Read(&c, 1), c : '\0';
}

bool File_K::SkipWhiteSpace()
{
    char c;
    while (Peek(c)) {
        if (!IsBlank(c))
            return true;
        ReadChar();
    }
    return false;
}

bool File_K::ReadWord(std::string& text)
{
    text.clear();
    if (!SkipWhiteSpace())
        return false;
    while (!IsEof()) {
        const char c = ReadChar();
        if (IsBlank(c))
            break;
        text += c;
    }
    return true;
}

bool File_K::ReadString(std::string& text)
{
    text.clear();
    char c;
    if (!SkipWhiteSpace() || !Peek(c))
        return false;
    // Only a quote at the very start counts. There is no escape sign, and a text that is never
    // closed runs to the end of the file.
    if (c != '"')
        return ReadWord(text);
    ReadChar();
    while (!IsEof()) {
        c = ReadChar();
        if (c == '"')
            break;
        text += c;
    }
    return true;
}

bool File_K::ReadLine(std::string& text)
{
    text.clear();
    if (IsEof())
        return false;
    while (!IsEof()) {
        const char c = ReadChar();
        if (c == '\r' || c == '\n')
            break;
        text += c;
    }
    // Takes the '\n' of a "\r\n" too, since the loop stops at the '\r'. Indentation before the
    // first line of a file stays, as nothing has skipped it.
    SkipWhiteSpace();
    return true;
}

bool File_K::ReadNumberText(std::string& text)
{
    text.clear();
    if (!SkipWhiteSpace())
        return false;
    // Peeking leaves the character that ends the number for the next call. Without any number part
    // the text is empty, yet the result is true, and ReadInt and ReadFloat then give 0.
    for (char c; Peek(c) && IsNumberPart(c); ReadChar())
        text += c;
    return true;
}

bool File_K::ReadFloat(float& number)
{
    std::string text;
    if (!ReadNumberText(text))
        return false;
    number = std::strtof(text.c_str(), nullptr);
    return true;
}

bool File_K::ReadInt(int32_t& number)
{
    std::string text;
    if (!ReadNumberText(text))
        return false;
    using Limits = std::numeric_limits<int32_t>;
    // Large values stop at the limits: "3000000000" gives 2147483647. "1.5" gives 1, though all
    // three characters are taken.
    number       = static_cast<int32_t>(std::clamp<long>(std::strtol(text.c_str(), nullptr, 10), Limits::min(), Limits::max()));
    return true;
}

bool File_K::ReadShort(int16_t& number)
{
    int32_t whole;
    if (!ReadInt(whole))
        return false;
    number = static_cast<int16_t>(whole);
    return true;
}

bool K_FileExists(std::string_view path)
{
    return platform::FileExists(path);
}
bool K_PathExists(std::string_view path)
{
    return platform::PathExists(path);
}

int64_t K_GetFileSize(std::string_view path)
{
    platform::File file;
    // An empty file gives 0 as well, so 0 doesn't prove that the file is missing.
    return file.Open(path, platform::OpenRead) ? file.GetSize() : 0;
}

int32_t K_GetFileTime(std::string_view path)
{
    const std::optional<int64_t> time = platform::GetFileTime(path);
    return time ? static_cast<int32_t>(*time) : -1;
}

bool K_SetFileTime(std::string_view path, int32_t time)
{
    return platform::SetFileTime(path, time);
}
void K_BuildDir(std::string_view path)
{
    FileHdl_K::BuildDir(path);
}
