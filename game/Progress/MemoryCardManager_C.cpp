/*
 * Presents the save device as a few numbered slots and moves whole images between it and the game.
 * The slots are read once and remembered until a write or a deletion drops the list. Loading takes
 * two steps: LoadFromSlot fetches the image, and the next Update gives it to the game, after which
 * GetLoadResult reports the outcome. Saving builds the image in the game and writes it under the
 * slot's name; the game's current slot changes only if that succeeds.
 */
#include "Progress/MemoryCardManager_C.h"

#include "Flow/ScriptManager_G.h"
#include "Kernel/Console_K.h"
#include "Kernel/Language_K.h"
#include "Progress/GameMgr_G.h"
#include "Progress/MissionRecord.h"
#include "Vocabulary/Texts.h"

#include <algorithm>
#include <tuple>
#include <utility>

namespace {

constexpr const char* OptionsName = "Options";

SaveGame_K& GetDevice()
{
    return *gData.SavingMgr;
}

/// However many they are: a slot that was overlooked would be offered as free.
SaveResult ListAllSaves(std::vector<SaveEntry>& entries)
{
    SaveResult result = SaveResult::Done;
    do {
        // An empty last entry shows that everything fitted. If it is filled, the list grows and is
        // read again: 8 entries, then 24, then 56.
        entries.assign(2 * entries.size() + 2 * MemoryCardManager_C::SlotCount, {});
        result = GetDevice().ListSaves(entries);
    } while (result == SaveResult::Done && !entries.back().Name.empty());
    return result;
}

}  // namespace

std::string MemoryCardManager_C::GetSlotName(int slot)
{
    return "Save Game " + std::to_string(slot + 1);
}

std::optional<int> MemoryCardManager_C::FindSlot(std::string_view name)
{
    // The name must match a slot's whole name, in capitals or not. Other files, such as the
    // options, give none.
    for (int slot = 0; slot < SlotCount; ++slot)
        if (K_StrICmp(name, GetSlotName(slot)) == 0)
            return slot;
    return {};
}

void MemoryCardManager_C::Init()
{
    Manipulator_K::Init();
    SetGroup(UpdateGroup::Menus);
}

void MemoryCardManager_C::SelectDevice()
{
    // The ending depends on region and language, so it is set anew before slots are read, written
    // or deleted.
    const bool isPal = gData.GameFlag.Has(GameFlagBit::Pal);
    GetDevice().SetExtension(Language_K::GetText(isPal ? TextId::SaveExtensionPal : TextId::SaveExtension));
}

// ---- Listing ---------------------------------------------------------------------------------------

SaveResult MemoryCardManager_C::RefreshSlots()
{
    SelectDevice();
    // A failure is remembered as well: the same error comes back until InvalidateList is called.
    if (ListResult)
        return *ListResult;

    std::vector<SaveEntry> entries;
    ListResult = ListAllSaves(entries);
    // Slots without a file stay Missing, and after a failed listing all of them do.
    Slots      = {};
    if (ListResult == SaveResult::Done)
        for (const SaveEntry& entry : entries)
            if (const std::optional<int> slot = FindSlot(entry.Name))
                Slots[static_cast<size_t>(*slot)] = ReadSlot(*slot);
    return *ListResult;
}

SaveSlot MemoryCardManager_C::ReadSlot(int slot) const
{
    using enum SaveSlot::State;

    SaveImage        image;
    const SaveResult result = GetDevice().Load(GetSlotName(slot), image.Bytes);
    if (result != SaveResult::Done)
        return { result == SaveResult::WrongSize ? Corrupt : Unreadable, {} };
    // Asked before the header is read, so that a file of zeros counts as empty and not as corrupt.
    if (image.IsBlank())
        return { Empty, {} };
    const std::optional<SaveSummary> summary = GameMgr_G::ReadSaveHeader(image);
    return { summary ? Usable : Corrupt, summary.value_or(SaveSummary()) };
}

std::optional<int> MemoryCardManager_C::FindLastSavedSlot() const
{
    // Usable comes first in the comparison, so a usable slot beats an unusable one whatever its
    // time. TimeOrder decides between equal times.
    const auto last = std::ranges::max_element(Slots, {}, [](const SaveSlot& slot) {
        return std::tuple(slot.Status == SaveSlot::State::Usable, slot.Summary.Time, slot.Summary.TimeOrder);
    });
    // The array is never empty, so there is always a largest slot, but it may be unusable.
    if (last->Status != SaveSlot::State::Usable)
        return {};
    return static_cast<int>(last - Slots.begin());
}

// ---- Loading ---------------------------------------------------------------------------------------

SaveResult MemoryCardManager_C::LoadFromSlot(int slot)
{
    SelectDevice();
    LoadedSlot = slot;
    // The image is a member because it must last until Update. An error also passes through the
    // Loading state, so GetLoadResult reports it like any other outcome.
    Loading    = { LoadResult::State::Loading, GetDevice().LoadAndNotify(GetSlotName(slot), LoadedImage.emplace().Bytes) };
    return Loading.Error;
}

void MemoryCardManager_C::Update(float dt)
{
    if (Loading.Status != LoadResult::State::Loading)
        return;
    GameMgr_G& game = *ScriptMgr().GameMgr;

    Loading.Status    = LoadResult::State::Finished;
    // The image is given to the game only if the device read it without error; if the game refuses
    // it, it is corrupt.
    Loading.IsCorrupt = Loading.Error == SaveResult::Done && !game.RestoreImage(*LoadedImage);
    LoadedImage.reset();
    // After a failure the game keeps the slot it had.
    if (Loading.IsSuccess())
        game.SetCurrentSaveSlot(LoadedSlot);
}

MemoryCardManager_C::LoadResult MemoryCardManager_C::GetLoadResult()
{
    // Handing out a finished result sets the state back to Idle; in other states a copy is given
    // and nothing changes.
    return Loading.Status == LoadResult::State::Finished ? std::exchange(Loading, {}) : Loading;
}

void MemoryCardManager_C::TakeUpLastGame()
{
    RefreshSlots();
    // The game is only fetched here and takes effect in the next Update. The options file is read
    // only if no slot is usable.
    if (const std::optional<int> slot = FindLastSavedSlot())
        LoadFromSlot(*slot);
    else if (SaveImage image; GetDevice().Load(OptionsName, image.Bytes) == SaveResult::Done)
        ScriptMgr().GameMgr->RestoreOptions(image);
}

// ---- Saving and deleting ---------------------------------------------------------------------------

SaveResult MemoryCardManager_C::SaveToSlot(int slot)
{
    // Must come before the image is built, so that the slot receives the new game. The old one is
    // gone even if saving fails.
    ScriptMgr().GameMgr->BeginNewGame();
    return SaveImageToSlot(slot, SavePart::Everything);
}

SaveResult MemoryCardManager_C::SaveImageToSlot(int slot, SavePart part)
{
    GameMgr_G& game = *ScriptMgr().GameMgr;

    // The title is for display and counts from 1: slot 0 begins with "1 - ".
    const std::string title  = std::to_string(slot + 1) + " - " + FormatBestName(game.Play.ProfileName);
    const SaveResult  result = game.Save(part, [&](const SaveImage& image) { return Write(GetSlotName(slot), title, image); });
    if (result == SaveResult::Done)
        game.SetCurrentSaveSlot(slot);
    return result;
}

SaveResult MemoryCardManager_C::SavePartOfGame(SavePart part)
{
    GameMgr_G& game = *ScriptMgr().GameMgr;

    if (const std::optional<int> slot = game.GetCurrentSaveSlot())
        return SaveImageToSlot(*slot, part);
    // Without a slot there is no place for other parts. That is no error, so the caller is told
    // Done.
    if (part != SavePart::Options)
        return SaveResult::Done;
    const std::optional<SaveImage> image = game.BuildSaveImage(part);
    return image ? Write(OptionsName, OptionsName, *image) : SaveResult::CannotWrite;
}

SaveResult MemoryCardManager_C::Write(const std::string& name, const std::string& title, const SaveImage& image)
{
    SelectDevice();
    // This also drops the remembered list, so the next RefreshSlots sees the new file. Its own
    // result is ignored; that of Save is what counts.
    CreateFolder(false);
    GetDevice().SetSaveName(title);
    return GetDevice().Save(name, image.Bytes);
}

SaveResult MemoryCardManager_C::DeleteSlot(int slot)
{
    GameMgr_G& game = *ScriptMgr().GameMgr;

    SelectDevice();
    CreateFolder(false);
    const SaveResult result = GetDevice().Delete(GetSlotName(slot));
    // Otherwise later partial saves would bring the deleted file back. Deleting another slot
    // leaves the current one alone.
    if (result == SaveResult::Done && game.GetCurrentSaveSlot() == slot)
        game.SetCurrentSaveSlot({});
    return result;
}

SaveResult MemoryCardManager_C::DeleteAll()
{
    SelectDevice();
    // The list and the current slot are given up before the attempt, whatever its result, since a
    // failure may have deleted some files already.
    InvalidateList();
    ScriptMgr().GameMgr->SetCurrentSaveSlot({});
    return GetDevice().DeleteAll();
}

SaveResult MemoryCardManager_C::CreateFolder(bool notify)
{
    // The list is dropped even if the folder can't be created.
    InvalidateList();
    return notify ? GetDevice().CreateFolderAndNotify() : GetDevice().CreateFolder();
}
