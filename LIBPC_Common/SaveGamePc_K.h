#pragma once

#include "Services/SaveGame_K.h"

#include <array>

/// Keeps each saved game as one file in the user's folder: a header that a file browser can show, the game's
/// thumbnail, then the image.
///
/// A new file is written beside the old one and takes its place only when all of it is on the disk.
class SaveGamePc_K : public SaveGame_K {
public:
    bool Init() override;

    void SetExtension(std::string_view text) override { Extension = "." + std::string(text) + "SavedGame"; }
    void SetSaveName(std::string_view text) override { SaveName = text; }

    SaveResult Save(std::string_view name, std::span<const std::byte> image) override { return LastResult = Write(name, image); }
    SaveResult Load(std::string_view name, std::span<std::byte> image) override { return LastResult = Read(name, image); }
    SaveResult Delete(std::string_view name) override;
    SaveResult DeleteAll() override;
    SaveResult CreateFolder() override;
    SaveResult CheckFolder() override;

    int        GetFreeSpaceKB() override;
    uint32_t   GetFileSize(uint32_t imageSize) override;
    SaveResult GetSaveDate(std::string_view name, platform::Date& date) override;
    SaveResult ListSaves(std::span<SaveEntry> entries) override;
    SaveResult GetLastResult() override { return LastResult; }

    /// Rounded down, but never to nothing.
    static int SizeToKB(uint32_t bytes);

private:
    std::string GetPath(std::string_view name) const;
    SaveResult  Write(std::string_view name, std::span<const std::byte> image);
    SaveResult  Read(std::string_view name, std::span<std::byte> image) const;

    std::string Extension = ".SavedGame";
    std::string SaveName;
    uint32_t    ThumbnailSize = 0;
    SaveResult  LastResult    = SaveResult::Done;
};

using Guid = std::array<uint8_t, 16>;

/// "{12345678-1234-1234-1234-123456789ABC}". False, and all zeros, for any other text.
bool        GuidFromText(std::string_view text, Guid& guid);
std::string GuidToText(const Guid& guid);
