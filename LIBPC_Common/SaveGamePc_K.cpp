/*
 * Stores saved games as files made of a fixed header, a thumbnail and the game's image, and lists,
 * dates and deletes them. Save and Load go through Write and Read, with GetPath turning a name
 * into a path by way of the folder and the extension. Init measures the thumbnail, and GetFileSize
 * relies on that size, so Init has to run before sizes are asked for. The functions at the end
 * convert the game's identifier to and from text.
 */
#include "LIBPC_Common/SaveGamePc_K.h"

#include "Base/Assert_K.h"
#include "Base/Utf8_K.h"
#include "Kernel/Console_K.h"
#include "Kernel/Globals_K.h"
#include "LIBPC_Common/WinGlobals.h"
#include "platform/Files.h"
#include "platform/Text.h"

#include <algorithm>
#include <charconv>
#include <climits>
#include <memory>

namespace {

constexpr const char* ThumbnailPath   = "thumb.png";
// In bytes and without the extension; ListSaves leaves out longer names.
constexpr size_t      LongestListName = 39;
constexpr uint32_t    BytesAKB        = 1024;

using HeaderText = std::array<uint16_t, 1024>;

#pragma pack(push, 4)
// The struct goes to disk as it lies in memory. Packing to 4 keeps ThumbnailOffset at byte 12,
// where natural alignment would move it to 16: 40 bytes of fields and four texts of 2048 make
// 8232.
struct FileHeader {
    std::array<char, 4> Magic{ 'R', 'G', 'M', 'H' };
    uint32_t            Version         = 1;
    uint32_t            HeaderSize      = sizeof(FileHeader);
    uint64_t            ThumbnailOffset = sizeof(FileHeader);
    uint32_t            ThumbnailSize   = 0;
    Guid                GameId{};
    HeaderText          GameName{}, SaveName{}, LevelName{}, Comments{};
};
#pragma pack(pop)
static_assert(sizeof(FileHeader) == 8232);

// Gives one 16-bit unit for each character. The loop stops at 1023 of them, so the text always
// ends in a zero, however long the input is.
HeaderText ToHeaderText(std::string_view western)
{
    const std::string utf8 = platform::Utf8FromWestern(western);

    HeaderText       text{};
    std::string_view rest = utf8;
    for (size_t i = 0; i + 1 < text.size() && !rest.empty(); ++i) {
        text[i] = K_Utf8Decode(rest);
        rest.remove_prefix(static_cast<size_t>(K_Utf8CharLength(rest)));
    }
    return text;
}

// A file that can't be opened counts as 0 bytes.
uint32_t MeasureFile(std::string_view path)
{
    platform::File file;
    return file.Open(path, platform::OpenRead) ? static_cast<uint32_t>(file.GetSize()) : 0;
}

/// Empty when it can't be read.
std::vector<std::byte> ReadThumbnail()
{
    platform::File file;
    if (!file.Open(ThumbnailPath, platform::OpenRead))
        return {};
    std::vector<std::byte> bytes(static_cast<size_t>(file.GetSize()));
    // A short read counts as failure, so no half thumbnail gets into a save.
    if (file.Read(bytes.data(), bytes.size()) != bytes.size())
        return {};
    return bytes;
}

/// True when all of it is on the disk.
bool WriteWhole(const std::string& path, std::initializer_list<std::span<const std::byte>> pieces)
{
    platform::File file;
    // The pieces are written in the given order, and all_of stops at the first one that fails.
    const auto     write = [&](std::span<const std::byte> piece) { return file.Write(piece.data(), piece.size()) == piece.size(); };
    return file.Open(path, platform::OpenWrite | platform::OpenCreate | platform::OpenTruncate) && std::ranges::all_of(pieces, write)
        && file.Flush() && file.Close();
}

}  // namespace

bool SaveGamePc_K::Init()
{
    Console_K::Print("Game GUID = %s", GuidToText(gData.GameId).c_str());
    // Measured once; GetFileSize uses this value, while Write reads the thumbnail afresh and puts
    // its actual size in the header.
    ThumbnailSize = MeasureFile(ThumbnailPath);
    return true;
}

std::string SaveGamePc_K::GetPath(std::string_view name) const
{
    // The name may also be "*", which makes the pattern for all files with the current extension.
    return gData.SavegamePath + "\\" + std::string(name) + Extension;
}

// ---- One file --------------------------------------------------------------------------------------

SaveResult SaveGamePc_K::Write(std::string_view name, std::span<const std::byte> image)
{
    if (name.empty())
        return SaveResult::NoName;
    // The old file's room doesn't count: it stays until the new one is whole.
    if (GetFreeSpaceKB() < SizeToKB(GetFileSize(static_cast<uint32_t>(image.size()))))
        return SaveResult::NotEnoughSpace;
    const std::vector<std::byte> thumbnail = ReadThumbnail();
    // Without a thumbnail the save fails before any file is touched.
    if (thumbnail.empty())
        return SaveResult::CannotWrite;

    // The fields not named here keep their defaults, so LevelName and Comments stay empty.
    const FileHeader header{ .ThumbnailSize = static_cast<uint32_t>(thumbnail.size()),
                             .GameId        = gData.GameId,
                             .GameName      = ToHeaderText(WinGetProductName()),
                             .SaveName      = ToHeaderText(SaveName) };

    const std::string path = GetPath(name), beside = path + ".new";
    // The rename runs only after a complete write. If either fails, the file beside is removed and
    // the old save remains.
    if (!WriteWhole(beside, { std::as_bytes(std::span(&header, 1)), thumbnail, image }) || !platform::RenameFile(beside, path)) {
        platform::DeleteFile(beside);
        return SaveResult::CannotWrite;
    }
    // The rename itself is an entry in the folder and must reach the disk too. When this last step
    // fails, the new file may already be in place although the result is CannotWrite.
    return platform::FlushFolder(gData.SavegamePath) ? SaveResult::Done : SaveResult::CannotWrite;
}

SaveResult SaveGamePc_K::Read(std::string_view name, std::span<std::byte> image) const
{
    if (name.empty())
        return SaveResult::NoName;
    platform::File file;
    if (!file.Open(GetPath(name), platform::OpenRead))
        return SaveResult::CannotOpen;

    FileHeader header;
    // The order of the three tests matters, as each moves the position in the file. With a
    // thumbnail of 1000 bytes, the seek ends at 9232, and a file of 9732 bytes fits only an image
    // of 500. A read that breaks off can leave the image partly overwritten.
    const bool isWhole = file.Read(&header, sizeof header) == sizeof header
                      && file.GetSize() - file.Seek(header.ThumbnailSize, platform::SeekFrom::Current) == std::ssize(image)
                      && file.Read(image.data(), image.size()) == image.size();
    return isWhole ? SaveResult::Done : SaveResult::WrongSize;
}

SaveResult SaveGamePc_K::Delete(std::string_view name)
{
    // Records its result itself, as Save and Load do; the other operations leave LastResult alone.
    return LastResult = platform::DeleteFile(GetPath(name)) ? SaveResult::Done : SaveResult::CannotDelete;
}

SaveResult SaveGamePc_K::GetSaveDate(std::string_view name, platform::Date& date)
{
    if (name.empty())
        return SaveResult::NoName;
    const std::optional<int64_t> time = platform::GetFileTime(GetPath(name));
    if (!time || !platform::FileExists(GetPath(name)))
        return SaveResult::CannotOpen;
    date = platform::LocalDate(*time);
    return SaveResult::Done;
}

uint32_t SaveGamePc_K::GetFileSize(uint32_t imageSize)
{
    // The size of the whole file on disk, which Write compares with the free space.
    return sizeof(FileHeader) + ThumbnailSize + imageSize;
}

int SaveGamePc_K::SizeToKB(uint32_t bytes)
{
    // 500 bytes give 1, 2047 also give 1, and only 0 gives 0.
    return static_cast<int>(bytes == 0 ? 0 : std::max(bytes / BytesAKB, 1u));
}

// ---- The folder ------------------------------------------------------------------------------------

SaveResult SaveGamePc_K::CheckFolder()
{
    return platform::PathExists(gData.SavegamePath) ? SaveResult::Done : SaveResult::NoFolder;
}

SaveResult SaveGamePc_K::CreateFolder()
{
    K_Assert(!gData.GameFlag.Has(GameFlagBit::Demo), "!(gData.GameFlag&FL_DEMO)", "On ne devrais pas passer là en mode Démo");
    return platform::MakeFolder(gData.SavegamePath) ? SaveResult::CannotMakeFolder : SaveResult::Done;
}

int SaveGamePc_K::GetFreeSpaceKB()
{
    const uint64_t bytes = platform::FreeSpace(gData.UserApplPath);
    return bytes >= INT_MAX ? INT_MAX : static_cast<int>(bytes / BytesAKB);
}

// Fills the entries from the front. Files beyond the last entry are dropped without an error, and
// an empty name marks each unused entry.
SaveResult SaveGamePc_K::ListSaves(std::span<SaveEntry> entries)
{
    auto entry = entries.begin();
    for (const platform::FileEntry& file : platform::ListFiles(GetPath("*"))) {
        std::string name = file.Name;
        // Both texts are folded first, so an extension in different letter case is still cut off.
        if (const size_t at = platform::FoldWestern(name).find(platform::FoldWestern(Extension)); at != std::string::npos)
            name.erase(at, Extension.size());
        // A name that is empty or too long uses up no entry.
        if (entry != entries.end() && !name.empty() && name.size() <= LongestListName)
            *entry++ = { std::move(name), static_cast<uint32_t>(file.Size) };
    }
    for (; entry != entries.end(); ++entry)
        entry->Name.clear();
    return SaveResult::Done;
}

SaveResult SaveGamePc_K::DeleteAll()
{
    SaveResult result = SaveResult::Done;
    // One file that can't be deleted doesn't stop the rest; the result only remembers that it
    // happened.
    for (const platform::FileEntry& file : platform::ListFiles(GetPath("*")))
        if (!platform::DeleteFile(gData.SavegamePath + "\\" + file.Name))
            result = SaveResult::CannotDelete;
    return result;
}

// ---- The game's identifier -------------------------------------------------------------------------

namespace {

constexpr std::string_view GuidPattern = "{xxxxxxxx-xxxx-xxxx-xxxx-xxxxxxxxxxxx}";

/// Where each byte stands in the text. The first three numbers are stored with their lowest byte first.
constexpr size_t GuidPlaces[] = { 7, 5, 3, 1, 12, 10, 17, 15, 20, 22, 25, 27, 29, 31, 33, 35 };

}  // namespace

bool GuidFromText(std::string_view text, Guid& guid)
{
    // Cleared first, so that every refusal leaves zeros.
    guid            = {};
    const auto fits = [](char c, char wanted) { return wanted == 'x' ? std::isxdigit(static_cast<unsigned char>(c)) != 0 : c == wanted; };
    // The comparison covers the length as well, so after it each place in GuidPlaces is known to
    // hold two hexadecimal digits.
    if (!std::ranges::equal(text, GuidPattern, fits))
        return false;
    // In "{12345678-..." byte 0 is read at place 7 and becomes 0x78, and byte 3 at place 1 becomes
    // 0x12.
    for (size_t i = 0; i < guid.size(); ++i)
        std::from_chars(&text[GuidPlaces[i]], &text[GuidPlaces[i] + 2], guid[i], 16);
    return true;
}

std::string GuidToText(const Guid& guid)
{
    constexpr const char* digits = "0123456789ABCDEF";

    // The pattern supplies the braces and dashes, and the loop overwrites each x. Letters come out
    // as capitals, whatever the case of the text the identifier was read from.
    std::string text(GuidPattern);
    for (size_t i = 0; i < guid.size(); ++i) {
        text[GuidPlaces[i]]     = digits[guid[i] / 16];
        text[GuidPlaces[i] + 1] = digits[guid[i] % 16];
    }
    return text;
}
