// Dialogs that others use: a message, a question, the entry of a name.

#include "Creatures/Player_G.h"
#include "Flow/LevelAgent_G.h"
#include "Flow/ScriptManager_G.h"
#include "Interface/Words.h"
#include "Menus/Dialog_G.h"
#include "Menus/Dialogs/Dialogs.h"
#include "Menus/MenuManager_G.h"
#include "Missions/MiniGames/MiniGame.h"
#include "Missions/MissionManager_G.h"
#include "Movement/CreaturesMove_G.h"
#include "Progress/ChampionshipToBePlayed.h"
#include "Progress/GameMgr_G.h"
#include "Progress/LevelData_G.h"
#include "Progress/MemoryCardManager_C.h"
#include "Progress/MultiGameToBePlayed.h"

#include <algorithm>
#include <cmath>

namespace {

// Small dialogs for a message, a question, unsaved progress and a name, with the functions that
// open them. AskToQuit and AskToGiveUp first find out whether something would be lost: if not,
// they run the caller's function at once, else they open a question that runs it after a yes. Yes
// and Done take their dialog off the stack before they call back, so the callback can open
// another.
class Dialog_MESSAGE : public Dialog_G {
public:
    Dialog_MESSAGE(MenuManager_G& menus, int textId) : Dialog_G(menus, "MESSAGE"), Text(textId) {}

private:
    void Build() override
    {
        AddText(GetWords(Text));
        AddBackButton(TextId::Continue, [this] { Menus.Pop(); });
    }

    int Text;
};

class Dialog_QUESTION : public Dialog_G {
public:
    Dialog_QUESTION(MenuManager_G& menus, int textId, std::string subject, std::function<void()> onYes)
        : Dialog_G(menus, "QUESTION"), Text(textId), Subject(std::move(subject)), OnYes(std::move(onYes))
    {
        // The index of the second button that AddAnswers adds; a subclass that puts one in front
        // must set it anew.
        Selected = 1;  // no
    }

protected:
    void Build() override
    {
        AddText(ScriptMgr().LevelAgent->ExpandText(GetWords(Text)));
        AddText(Subject, Colors::Gold);
        AddAnswers();
    }

    virtual void AddAnswers()
    {
        AddButton(TextId::Yes, [this] {
            // The pop comes first: if OnYes opens a dialog, that one would otherwise be taken off
            // the stack.
            Menus.Pop();
            OnYes();
        });
        AddBackButton(TextId::No, [this] { Menus.Pop(); });
    }

private:
    int                   Text;
    std::string           Subject;
    std::function<void()> OnYes;
};

/// Where a saved game can go on: he stands where he went himself, and nothing runs that begins anew when one has left it. In a scene, and
/// when he dies, he may be far outside the level.
bool CanBeSavedHere()
{
    const MissionTemplate_G* const mission = MissionManager_G::Get().GetTopMission();
    const Player_G* const          player  = ScriptMgr().GetPlayer(0);
    const CreaturesMove_G* const   mover   = player ? player->GetCreatureMover() : nullptr;
    // Without a player or his mover the answer is no. A top mission stands in the way only when
    // CanBeLeft is true for it.
    return mover && mover->HasFlag(MoverFlag::Landed) && !mover->HasStateFlags(StateFlag::NoControl) && !ScriptMgr().Life.IsDead()
        && !ScriptMgr().LevelAgent->IsHeldByHud() && !(mission && mission->CanBeLeft());
}

/// Of who would lose what he has done.
class Dialog_UNSAVED : public Dialog_QUESTION {
public:
    Dialog_UNSAVED(MenuManager_G& menus, const std::function<void()>& onQuit)
        : Dialog_QUESTION(menus, TextId::AskToQuit, {},
                          [onQuit] {
                              // What the shop holds unsaved is dropped before leaving; the way
                              // through SaveGame gets onQuit without this step.
                              ScriptMgr().GameMgr->Shop.ForgetUnsaved();
                              onQuit();
                          }),
          OnSaved(onQuit)
    {
        // With saving, the buttons are SaveFirst 0, Yes 1, No 2; without it, Yes 0 and No 1. So
        // neither case starts at Yes, as long as AddAnswers builds the same list.
        Selected = CanBeSavedHere() ? 0 : 1;  // a hasty press loses nothing
    }

private:
    void AddAnswers() override
    {
        if (CanBeSavedHere())
            AddButton(TextId::SaveFirst, [this] { SaveGame(Menus, OnSaved); });
        Dialog_QUESTION::AddAnswers();
    }

    std::function<void()> OnSaved;
};

/// A name, typed or spelt from a board of letters. Each word begins with a capital.
class Dialog_PROFILE : public Dialog_G {
public:
    Dialog_PROFILE(MenuManager_G& menus, std::string name, std::vector<std::string> taken, std::function<void(const std::string&)> onDone)
        : Dialog_G(menus, "PROFILE"), Entered(std::move(name)), Taken(std::move(taken)), OnDone(std::move(onDone))
    {
        Selected = DoneButton;
    }

    void Update(float dt, const MenuPresses& presses) override
    {
        // The letters go in before the base handles the presses, so a "Return" of the same frame
        // finds Done selected and the name complete.
        for (const char typed : presses.Typed) {
            // Small letters pass, too, though the board has only capitals; the cast keeps a
            // negative char from toupper, which isn't defined for one. Other characters are passed
            // over without a refusal.
            if (typed == '\b')
                Erase();
            else if (Letters.find(static_cast<char>(std::toupper(static_cast<unsigned char>(typed)))) != Letters.npos)
                Append(typed);
            Selected = DoneButton;  // who types ends with "Return", wherever he has been on the board
        }
        Dialog_G::Update(dt, presses);
    }

    bool TakesText() const override { return true; }

private:
    static constexpr std::string_view Letters    = "ABCDEFGHIJKLMNOPQRSTUVWXYZ-.' 1234567890";
    // The 40 letters are buttons 0 to 39, in four rows of ten; Erase is 40 and Done 41. This holds
    // only while Build adds them in that order.
    static constexpr int              DoneButton = static_cast<int>(Letters.size()) + 1;

    void Build() override
    {
        constexpr int lettersInRow = 10, buttonsInRow = 3;

        SetTitle(TextId::YourName);
        AddText(Entered + "_");
        AddText(GetWords(Refusal), Colors::Red);
        for (const char letter : Letters)
            AddButton(std::string(1, letter == ' ' ? '_' : letter), [this, letter] { Append(letter); }).Columns = lettersInRow;
        AddButton(TextId::Erase, [this] { Erase(); }).Columns = buttonsInRow;
        AddButton(TextId::Done, [this] { Accept(); }).Columns = buttonsInRow;
        AddBackButton().Columns                               = buttonsInRow;
    }

    void Append(char letter)
    {
        // The suggestion goes before the length is checked, so a long one doesn't keep out the
        // first letter.
        if (std::exchange(IsSuggested, false))
            Entered.clear();
        const bool beginsWord = Entered.empty() || Entered.back() == ' ';
        if (Entered.size() >= PlayRecord::MaxNameLength || (letter == ' ' && beginsWord))
            return Refuse();
        // Typing "anna-LENA b" gives "Anna-lena B": only a space begins a new word. Digits stay as
        // they are.
        Entered += static_cast<char>(beginsWord ? std::toupper(letter) : std::tolower(letter));
        Refusal = TextId::None;
    }

    void Erase()
    {
        if (Entered.empty())
            return Refuse();
        std::exchange(IsSuggested, false) ? Entered.clear() : Entered.pop_back();
        Refusal = TextId::None;
    }

    void Accept()
    {
        // The first reason that applies is the one shown, by the next Build, and the dialog stays
        // open. A taken name has to match exactly, capitals included.
        Refusal = IsForbiddenName(Entered)           ? TextId::NameForbidden
                : Entered.empty()                    ? TextId::NameEmpty
                : std::ranges::count(Taken, Entered) ? TextId::NameTaken
                                                     : TextId::None;
        if (Refusal != TextId::None)
            return Refuse();
        Menus.Pop();
        OnDone(Entered);
    }

    std::string                             Entered;
    bool                                    IsSuggested = true;  ///< the first letter replaces it, and the first erasing takes it all
    std::vector<std::string>                Taken;
    std::function<void(const std::string&)> OnDone;
    int                                     Refusal = TextId::None;
};

}  // namespace

void OpenMessage(MenuManager_G& menus, int textId)
{
    menus.Open<Dialog_MESSAGE>(textId);
}

void OpenQuestion(MenuManager_G& menus, int textId, std::string subject, std::function<void()> onYes)
{
    menus.Open<Dialog_QUESTION>(textId, std::move(subject), std::move(onYes));
}

/// The story has gone on since it was last saved. At the title it was left already.
static bool HasProgressToLose()
{
    const LevelData_G* const level = ScriptMgr().CurrentLevel.Get();
    return level && !level->IsFrontEnd() && MissionManager_G::Get().GetPlayMode() == PlayMode::Story
        && ScriptMgr().GameMgr->HasUnsavedProgress();
}

/// Several are at it, or on their way from one turn to the next.
static bool HasMatchToLose()
{
    const ChampionshipToBePlayed* const cup     = ChampionshipToBePlayed::GetInTurns();
    const MissionTemplate_G* const      mission = MissionManager_G::Get().GetTopMission();
    // Between turns there is no mission, and a cup counts once somebody has a time above 0. During
    // a turn the times aren't asked, so even the very first one counts until it is won.
    if (!mission)
        return cup && std::ranges::any_of(cup->TotalTimes, [](float time) { return time > 0; });
    return !mission->IsWon() && (MultiGameToBePlayed::GetMatch() || MissionManager_G::Get().GetPlayMode() == PlayMode::Championship);
}

bool IsAnythingToLose()
{
    return HasProgressToLose() || HasMatchToLose();
}

/// Of play, since this game was last saved, or else since it began. One that has begun counts.
static int CountUnsavedMinutes()
{
    constexpr float minutesAnHour = 60, secondsAMinute = 60;

    const auto               count = [](const PlayRecord& play) { return play.Hours * minutesAnHour + play.Seconds / secondsAMinute; };
    const std::optional<int> slot  = ScriptMgr().GameMgr->GetCurrentSaveSlot();
    ScriptMgr().SaveSlots->RefreshSlots();
    const float saved = slot ? count(ScriptMgr().SaveSlots->GetSlot(*slot).Summary.Play) : 0;
    // Rounded up, and 1 at least: saved at 1 h 10 min and now at 1 h 12 min 20 s, 72.33 - 70 =
    // 2.33 gives 3. Without a slot, all play since the beginning counts.
    return std::max(static_cast<int>(std::ceil(count(ScriptMgr().GameMgr->Play) - saved)), 1);
}

void AskToQuit(MenuManager_G& menus, std::function<void()> onQuit)
{
    // Must come before a question is opened, which would then itself be the active dialog.
    if (Dialog_G* const asking = menus.GetActiveDialog())
        asking->SelectFirst();  // who then answers no wants to go on
    if (HasProgressToLose()) {
        // Build expands the text in every frame, so the value has to be there before the dialog
        // opens.
        ScriptMgr().LevelAgent->SetTextValue(K_NameCrc("unsaved"), std::to_string(CountUnsavedMinutes()));
        menus.Open<Dialog_UNSAVED>(onQuit);
    } else if (HasMatchToLose()) {
        OpenQuestion(menus, TextId::AskToEndGame, {}, std::move(onQuit));
        menus.AwaitRest();
    } else {
        onQuit();
    }
}

void AskToGiveUp(MenuManager_G& menus, std::function<void()> onGiveUp)
{
    const ChampionshipToBePlayed* const championship = ChampionshipToBePlayed::GetInTurns();
    const MissionTemplate_G* const      mission      = MissionManager_G::Get().GetTopMission();
    // A dish is soon begun anew, in the same place.
    const bool isStory  = MissionManager_G::Get().GetPlayMode() == PlayMode::Story;
    // A mini-game, or a mission without a record, is left without a question; the record is needed
    // for the title below.
    const bool losesWay = isStory && mission && mission->GetRecord() && !dynamic_cast<const MiniGame*>(mission);
    if (!championship && !losesWay)
        return onGiveUp();
    if (Dialog_G* const asking = menus.GetActiveDialog())
        asking->SelectFirst();
    // One of the two conditions holds here, so without a championship there is a mission with a
    // record, and both pointers can be followed unchecked.
    if (championship)
        OpenQuestion(menus, TextId::AskToGiveUp, FormatTime(championship->GetLostRoundTime()), std::move(onGiveUp));
    else
        OpenQuestion(menus, TextId::AskToLeave, GetMissionTitle(*mission->GetRecord()), std::move(onGiveUp));
    menus.AwaitRest();
}

void OpenNameEntry(MenuManager_G& menus, std::string name, std::vector<std::string> takenNames,
                   std::function<void(const std::string&)> onDone)
{
    menus.Open<Dialog_PROFILE>(std::move(name), std::move(takenNames), std::move(onDone));
}
