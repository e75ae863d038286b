// Saved games: beginning one, loading, saving, deleting. Nothing is replaced without a question.

#include "Base/String_K.h"
#include "Flow/MenuLogicAgent_G.h"
#include "Flow/ScriptManager_G.h"
#include "Interface/GlobalInGameDatas_G.h"
#include "Interface/Words.h"
#include "Menus/Dialog_G.h"
#include "Menus/Dialogs/Dialogs.h"
#include "Menus/MenuManager_G.h"
#include "Progress/GameMgr_G.h"
#include "Progress/MemoryCardManager_C.h"
#include "Progress/MissionRecord.h"

namespace {

using Action = std::function<void()>;

MemoryCardManager_C& GetSlots()
{
    return *ScriptMgr().SaveSlots.Get();
}

// Labels one slot by its status, with the number counted from 1: index 0 starts with "1.  ", then
// comes the profile name or the words for a damaged, unreadable or empty slot. The questions about
// replacing and deleting quote the same text.
std::string Describe(int index)
{
    const SaveSlot&   slot   = GetSlots().GetSlot(index);
    const std::string number = std::to_string(index + 1) + ".  ";
    switch (slot.Status) {
    case SaveSlot::State::Usable: return number + FormatBestName(slot.Summary.Play.ProfileName);
    case SaveSlot::State::Corrupt: return number + std::string(GetWords(TextId::DamagedSlot));
    case SaveSlot::State::Unreadable: return number + std::string(GetWords(TextId::UnreadableSlot));
    default: return number + std::string(GetWords(TextId::EmptySlot));
    }
}

std::string DescribeProgress(const PlayRecord& play)
{
    // A LevelIndex below FirstLevel is lifted to FirstLevel, so that the lookup gets no lower
    // index than that.
    return GetLevelTitle(ScriptMgr().GetLevel(std::max(play.LevelIndex, PlayRecord::FirstLevel))) + "   -   " + FormatPlayTime(play);
}

/// The four slots, of which the first that suits is selected.
class Dialog_SLOTS : public Dialog_G {
public:
    Dialog_SLOTS(MenuManager_G& menus, int titleText) : Dialog_G(menus, "SLOTS"), TitleText(titleText) {}

    void Open() override
    {
        GetSlots().InvalidateList();
        GetSlots().RefreshSlots();
        // When no slot suits, Selected stops at SlotCount, one past the slots. That is the index
        // of the first button that Build adds after them.
        while (Selected < MemoryCardManager_C::SlotCount && !Suits(GetSlots().GetSlot(Selected)))
            ++Selected;
    }

protected:
    virtual bool Suits(const SaveSlot& slot) const = 0;
    // Suits picks the slot that is selected at first, Allows says which ones can be chosen. They
    // differ for a new game: an empty slot is preferred, but a taken one can be chosen, too.
    virtual bool Allows(const SaveSlot& slot) const { return Suits(slot); }
    virtual void Choose(int slot) = 0;
    virtual void AddOtherButtons() {}

private:
    void Build() override
    {
        SetTitle(TitleText);
        GetSlots().RefreshSlots();
        for (int index = 0; index < MemoryCardManager_C::SlotCount; ++index) {
            const SaveSlot& slot   = GetSlots().GetSlot(index);
            Button_G&       button = AddButton(Describe(index), [this, index] { Choose(index); });
            button.Selectable      = Allows(slot);
            button.Value           = " ";  // keeps all four at the left
            if (slot.Status == SaveSlot::State::Usable) {
                // Progress is a share of 1, and the cast cuts off the rest: 0.349 becomes 34.9 and
                // shows as "34%".
                button.Value  = std::to_string(static_cast<int>(slot.Summary.Play.Progress * 100)) + "%";
                button.Detail = DescribeProgress(slot.Summary.Play);
            }
        }
        AddOtherButtons();
        AddBackButton();
    }

    int TitleText;
};

/// For a game that has no slot yet.
class Dialog_FreeSlot : public Dialog_SLOTS {
public:
    Dialog_FreeSlot(MenuManager_G& menus, int titleText, std::function<void(int)> onChosen)
        : Dialog_SLOTS(menus, titleText), OnChosen(std::move(onChosen))
    {
    }

private:
    bool Suits(const SaveSlot& slot) const override { return !slot.IsTaken(); }
    bool Allows(const SaveSlot&) const override { return true; }

    void Choose(int slot) override
    {
        const auto take = [this, slot] { OnChosen(slot); };
        // An empty slot is used at once, a taken one only through the question, which gets the
        // same action as its answer. The action holds this dialog by pointer, so the dialog must
        // outlive the question.
        GetSlots().GetSlot(slot).IsTaken() ? OpenQuestion(Menus, TextId::AskToReplace, Describe(slot), take) : take();
    }

    std::function<void(int)> OnChosen;
};

// Allows isn't overridden, so an empty slot can be neither preselected nor chosen here.
class Dialog_DeleteSlot : public Dialog_SLOTS {
public:
    explicit Dialog_DeleteSlot(MenuManager_G& menus) : Dialog_SLOTS(menus, TextId::DeleteGame) {}

private:
    bool Suits(const SaveSlot& slot) const override { return slot.IsTaken(); }

    void Choose(int slot) override
    {
        OpenQuestion(Menus, TextId::AskToDelete, Describe(slot), [this, slot] {
            if (GetSlots().DeleteSlot(slot) != SaveResult::Done)
                OpenMessage(Menus, TextId::DeleteFailed);
        });
    }
};

MenuLogicAgent_G& GetFrontEnd(const MenuManager_G& menus)
{
    // The cast to a reference throws std::bad_cast when the agent is of another type, so this is
    // for menus that a MenuLogicAgent_G runs.
    return dynamic_cast<MenuLogicAgent_G&>(*menus.LogicAgent.Get());
}

// Choose merely starts the loading. Update then asks for the result in each frame and passes no
// presses on until the state is no longer Loading; success resumes the game, failure leaves the
// list open under a message.
class Dialog_LoadSlot : public Dialog_SLOTS {
public:
    /// With a wish, that one is loaded without further ado.
    explicit Dialog_LoadSlot(MenuManager_G& menus, std::optional<int> wish = {}) : Dialog_SLOTS(menus, TextId::LoadGame), Wish(wish) {}

    void Open() override
    {
        Dialog_SLOTS::Open();
        if (Wish)
            Choose(*Wish);
    }

    void Update(float dt, const MenuPresses& presses) override
    {
        if (!IsLoading)
            return Dialog_SLOTS::Update(dt, presses);

        const MemoryCardManager_C::LoadResult result = GetSlots().GetLoadResult();
        IsLoading                                    = result.Status == MemoryCardManager_C::LoadResult::State::Loading;
        if (IsLoading)
            return;
        if (result.IsSuccess())
            return GetFrontEnd(Menus).ResumeLoadedGame();
        // The list is marked as out of date, so that the next refresh doesn't go by what was known
        // before the failed attempt.
        GetSlots().InvalidateList();
        OpenMessage(Menus, TextId::SaveUnreadable);
    }

    void Draw(const Canvas& canvas) const override
    {
        // While a wished slot is loading the list stays hidden, as there is nothing to choose.
        // After a failure IsLoading is false and the list appears, so that another slot can be
        // picked.
        if (!(Wish && IsLoading))
            Dialog_SLOTS::Draw(canvas);
    }

private:
    bool Suits(const SaveSlot& slot) const override { return slot.Status == SaveSlot::State::Usable; }

    void Choose(int slot) override
    {
        GetSlots().LoadFromSlot(slot);
        IsLoading = true;
    }

    void AddOtherButtons() override
    {
        bool isAnyTaken = false;
        for (int slot = 0; slot < MemoryCardManager_C::SlotCount; ++slot)
            isAnyTaken |= GetSlots().GetSlot(slot).IsTaken();
        // With no slot taken, the dialog for deleting would have nothing to choose, so its button
        // keeps its place but can't be selected.
        AddButton(TextId::DeleteGame, [this] { Menus.Open<Dialog_DeleteSlot>(); }).Selectable = isAnyTaken;
    }

    std::optional<int> Wish;
    bool               IsLoading = false;
};

class Dialog_SAVEFAILED : public Dialog_G {
public:
    Dialog_SAVEFAILED(MenuManager_G& menus, Action retry, Action playUnsaved = {})
        : Dialog_G(menus, "SAVEFAILED"), Retry(std::move(retry)), PlayUnsaved(std::move(playUnsaved))
    {
    }

private:
    void Build() override
    {
        AddText(GetWords(TextId::SaveFailed), Colors::Red);
        // Pop comes first, so that another failure puts its dialog in the place of this one and
        // not on top of it. Retry can still be called afterwards: a popped dialog is kept until
        // the manager's next Update.
        AddButton(TextId::TryAgain, [this] {
            Menus.Pop();
            Retry();
        });
        if (PlayUnsaved)
            AddButton(TextId::PlayUnsaved, PlayUnsaved);
        AddBackButton();
    }

    Action Retry, PlayUnsaved;
};

/// The game goes on, and tells so over its picture.
void SaveInto(MenuManager_G& menus, int slot, const Action& onSaved)
{
    constexpr float noticeTime = 2;  // seconds

    if (GetSlots().SaveImageToSlot(slot, SavePart::Everything) == SaveResult::Done) {
        ScriptMgr().Hud->ShowNotice(TextId::Saved, noticeTime);
        return onSaved();
    }
    // The lambda holds its own copy of onSaved, because the reference may be gone when the player
    // tries again. A later success thus still runs it.
    menus.Open<Dialog_SAVEFAILED>([&menus, slot, onSaved] { SaveInto(menus, slot, onSaved); });
}

/// A new game has the usual options; but who has just turned the music down doesn't want it loud again.
bool SaveNewGame(int slot)
{
    GameMgr_G&        game   = *ScriptMgr().GameMgr;
    // The options are copied before SaveToSlot and put back even if that fails, so a game played
    // unsaved keeps them, too. They must be back before the second write, which stores them in the
    // slot.
    const GameOptions chosen = game.Options;

    const bool isSaved = GetSlots().SaveToSlot(slot) == SaveResult::Done;
    game.SetOptions(chosen);
    return isSaved && GetSlots().SaveImageToSlot(slot, SavePart::Options) == SaveResult::Done;
}

// Trying again repeats both writes of SaveNewGame, also when just the second one failed. The same
// play action serves for success and for going on unsaved.
void BeginGame(MenuManager_G& menus, int slot)
{
    const auto play = [&menus] { GetFrontEnd(menus).ResumeSavedGame(-1); };

    if (SaveNewGame(slot))
        return play();
    menus.Open<Dialog_SAVEFAILED>([&menus, slot] { BeginGame(menus, slot); }, play);
}

}  // namespace

void OpenNewGame(MenuManager_G& menus)
{
    // The order is slot, name, save: the label of the slot goes to the name entry, and the name
    // must be in Play before BeginGame writes.
    menus.Open<Dialog_FreeSlot>(TextId::NewGame, [&menus](int slot) {
        OpenNameEntry(menus, GetPlayerLabel(slot), {}, [&menus, slot](const std::string& name) {
            ScriptMgr().GameMgr->Play.ProfileName = name;
            BeginGame(menus, slot);
        });
    });
}

void OpenLoadGame(MenuManager_G& menus)
{
    menus.Open<Dialog_LoadSlot>();
}

bool CanContinueGame()
{
    const std::optional<int> slot = ScriptMgr().GameMgr->GetCurrentSaveSlot();
    GetSlots().RefreshSlots();
    // Without a current slot the first test ends it, and the empty optional isn't read.
    return slot && GetSlots().GetSlot(*slot).Status == SaveSlot::State::Usable;
}

void ContinueGame(MenuManager_G& menus)
{
    // If there is no current slot the wish is empty, and the dialog opens as the ordinary list for
    // loading.
    menus.Open<Dialog_LoadSlot>(ScriptMgr().GameMgr->GetCurrentSaveSlot());
}

std::string FormatPlayTime(const PlayRecord& play)
{
    constexpr int secondsAMinute = 60;

    String_K<> text;
    // Seconds is taken as what goes beyond the full hours, and is cut to whole minutes: 3 hours
    // and 754 seconds give 754 / 60 = 12, so "3:12".
    text.Sprintf("%d:%02d", static_cast<int>(play.Hours), static_cast<int>(play.Seconds) / secondsAMinute);
    return text.Get();
}

void SaveGame(MenuManager_G& menus, std::function<void()> onSaved)
{
    if (const std::optional<int> slot = ScriptMgr().GameMgr->GetCurrentSaveSlot())
        return SaveInto(menus, *slot, onSaved);
    // A game without a slot has to choose one first. The pop comes before SaveInto, so that
    // onSaved or the dialog about a failure finds the chosen-from dialog gone from the top.
    menus.Open<Dialog_FreeSlot>(TextId::ChooseSlot, [&menus, onSaved](int slot) {
        menus.Pop();
        SaveInto(menus, slot, onSaved);
    });
}

void SavePartOfGame(MenuManager_G& menus, SavePart part)
{
    // Success passes without a notice, unlike in SaveInto. A failure offers the same part again.
    if (GetSlots().SavePartOfGame(part) != SaveResult::Done)
        menus.Open<Dialog_SAVEFAILED>([&menus, part] { SavePartOfGame(menus, part); });
}
