#pragma once

#include "Kernel/Manipulator_K.h"
#include "Progress/SaveImage.h"
#include "Services/SaveGame_K.h"

#include <array>
#include <optional>

struct SaveSlot {
    enum class State {
        Missing,
        Empty,  ///< its file holds only zeros
        Usable,
        Corrupt,
        Unreadable,  ///< there, but it can't be opened
    };
    /// Saving into it would replace something.
    bool IsTaken() const { return Status != State::Missing && Status != State::Empty; }

    State       Status = State::Missing;
    SaveSummary Summary;  ///< of a usable one
};

/// The save device as four slots. Slots count from 0, their files from "Save Game 1".
class MemoryCardManager_C : public Manipulator_K {
public:
    static constexpr int      SlotCount = 4;
    static std::string        GetSlotName(int slot);
    static std::optional<int> FindSlot(std::string_view name);

    void Init() override;
    void Update(float dt) override;

    /// Tells the device how the files of this region and language end.
    void SelectDevice();

    /// Reads the slots again unless nothing was saved or deleted since.
    SaveResult      RefreshSlots();
    void            InvalidateList() { ListResult.reset(); }
    const SaveSlot& GetSlot(int slot) const { return Slots[static_cast<size_t>(slot)]; }

    /// The game changes in the next update, and only if the image is sound.
    SaveResult LoadFromSlot(int slot);
    struct LoadResult {
        bool IsSuccess() const { return Error == SaveResult::Done && !IsCorrupt; }

        enum class State { Idle, Loading, Finished } Status = State::Idle;
        SaveResult Error                                    = SaveResult::Done;
        bool       IsCorrupt                                = false;
    };
    /// Says Finished once.
    LoadResult GetLoadResult();

    /// For the program's first title: the game that was saved last is the current one again, with its options, points and
    /// purchases. Without any, the options are those that were last chosen.
    void TakeUpLastGame();

    /// Into the game's slot. Of a game without one only the options are kept, in a file of their own.
    SaveResult SavePartOfGame(SavePart part);

    // A slot that was loaded or saved is the game's current one from then on.
    SaveResult SaveToSlot(int slot);  ///< a new game
    SaveResult SaveImageToSlot(int slot, SavePart part);
    SaveResult DeleteSlot(int slot);
    SaveResult DeleteAll();
    SaveResult CreateFolder(bool notify);

private:
    SaveSlot           ReadSlot(int slot) const;
    std::optional<int> FindLastSavedSlot() const;
    SaveResult         Write(const std::string& name, const std::string& title, const SaveImage& image);

    std::array<SaveSlot, SlotCount> Slots;
    std::optional<SaveResult>       ListResult;  ///< none: the slots must be read again

    LoadResult               Loading;
    int                      LoadedSlot = 0;
    std::optional<SaveImage> LoadedImage;
};
