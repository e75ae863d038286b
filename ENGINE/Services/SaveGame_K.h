#pragma once

#include "Base/Memory_K.h"
#include "Kernel/Handle_K.h"
#include "platform/Clock.h"

#include <cstddef>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>

class ABC_Agent;

/// Answer of every operation on saved games.
enum class SaveResult : int {
    Done             = 0,
    NoFolder         = 3,
    CannotOpen       = 6,
    CannotWrite      = 9,
    NoName           = 11,
    CannotMakeFolder = 16,
    CannotDelete     = 18,
    WrongSize        = 20,  ///< damaged, or of another version
    NotEnoughSpace   = 25,
};

struct SaveEntry {
    std::string Name;      ///< empty: no saved game
    uint32_t    Size = 0;  ///< of the whole file
};

/// Where saved games are kept. This one belongs to an engine standing alone: everything succeeds, nothing is stored.
class SaveGame_K : public EngineAllocated {
public:
    virtual ~SaveGame_K() = default;

    virtual bool Init() { return true; }
    virtual void Update(float dt) {}

    virtual void SetExtension(std::string_view text) {}
    virtual void SetSaveName(std::string_view text) {}  ///< shown with the saves written from now on

    virtual SaveResult Save(std::string_view name, std::span<const std::byte> image) { return SaveResult::Done; }
    /// Fills the whole buffer, or fails.
    virtual SaveResult Load(std::string_view name, std::span<std::byte> image) { return SaveResult::Done; }
    virtual SaveResult Delete(std::string_view name) { return SaveResult::Done; }
    virtual SaveResult DeleteAll() { return SaveResult::Done; }
    virtual SaveResult CreateFolder() { return SaveResult::Done; }
    virtual SaveResult CheckFolder() { return SaveResult::Done; }

    virtual int      GetFreeSpaceKB() { return 102400; }
    virtual uint32_t GetFileSize(uint32_t imageSize) { return imageSize; }  ///< of the file that holds such an image
    /// When it was last written, in local time.
    virtual SaveResult GetSaveDate(std::string_view name, platform::Date& date) { return SaveResult::Done; }
    /// Fills the entries from the first; what is left over gets an empty name.
    virtual SaveResult ListSaves(std::span<SaveEntry> entries) { return SaveResult::Done; }
    virtual SaveResult GetLastResult() { return SaveResult::Done; }

    /// Who hears of the three operations below: the message arrives with the result as its value.
    void       SetListener(ABC_Agent* agent, int message);
    SaveResult SaveAndNotify(std::string_view name, std::span<const std::byte> image) { return Notify(Save(name, image)); }
    SaveResult LoadAndNotify(std::string_view name, std::span<std::byte> image) { return Notify(Load(name, image)); }
    SaveResult CreateFolderAndNotify() { return Notify(CreateFolder()); }

private:
    SaveResult Notify(SaveResult result);

    Handle_K Listener;
    int      ListenerMessage = 0;
};
