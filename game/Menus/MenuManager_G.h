#pragma once

#include "Interface/BaseInGameDatas_G.h"
#include "Menus/MenuInput.h"
#include "Vocabulary/MenuMode.h"

#include <deque>
#include <memory>

class Dialog_G;
class Game_K;
class LogicAgent_G;

/// The dialogs of one game: pause, results and text boxes in a level, or the whole front end. They lie on a stack, and
/// the topmost is shown.
///
/// Console lines wait while a command's dialog is open. Every way out of a menu leads through CloseAllDialogs, which
/// lets them run again.
class MenuManager_G : public BaseInGameDatas_G {
public:
    enum class State : int { FrontEnd = 0, InGame = 6, SaveUnreadable = 466, SaveOutsideFolder = 467, SaveMissing = 468 };

    MenuManager_G();
    ~MenuManager_G() override;

    /// Of all games, the one that shows a dialog; null when none does.
    static MenuManager_G* FindOpen();
    /// The window is closed. False when the program may end: nothing is lost, or the player has been asked already. Else he is asked as
    /// soon as the game can stand still.
    static bool AskBeforeClosing();
    /// False while it can't: not during a load, a fade or a film.
    static bool OpenClosingQuestion();
    static void ReleaseConsoleHold();
    /// For a command that has held the console and asked for a dialog, which may have been refused.
    static void ReleaseConsoleHoldUnlessOpen();

    void Init() override;
    void Update(float dt) override;
    void Draw(Viewport_K& viewport) override;

    /// In a level, which the caller has paused. While a dialog is open the request waits for its turn.
    void Start(MenuMode mode, const MenuParams& params);
    void StartFrontEnd();
    bool IsOpen() const { return !Dialogs.empty(); }
    /// False while whoever plays is still surprised by the dialog.
    bool IsListening() const { return Input.IsListening(); }
    void AwaitRest() { Input.AwaitRest(); }  ///< see there
    void AwaitRestOfEach() { Input.AwaitRestOfEach(); }
    void AwaitLongRest() { Input.AwaitLongRest(); }
    void AwaitLongRestOfEach() { Input.AwaitLongRestOfEach(); }
    void HearOnlyWhoseTurnItIs() { Input.HearOnlyWhoseTurnItIs(); }

    /// At once, and without a word to the logic agent.
    void CloseAllDialogs();
    /// A movie has ended: the music comes back, and so does what the movie closed.
    void RestoreMusic();
    void OnPadClaimed(int slot);

    // ---- For dialogs. One that closes lives until its update has ended. --------------------------

    Dialog_G* GetActiveDialog() const { return IsOpen() ? Dialogs.back().get() : nullptr; }
    void      Push(std::unique_ptr<Dialog_G> dialog);
    template <class Dialog, class... Arguments>
    void Open(Arguments&&... arguments)
    {
        Push(std::make_unique<Dialog>(*this, std::forward<Arguments>(arguments)...));
    }
    /// Back to the dialog that opened this one.
    void Pop();
    /// On to the next request, or back to the game with the lines that the dialog has left.
    void Finish();
    void QuitToFrontEnd();

    HandleTo<LogicAgent_G> LogicAgent;
    HandleTo<Game_K>       Game;
    State                  FrontEndState = State::FrontEnd;
    std::array<bool, 4>    PadClaimed{};

private:
    struct Request {
        MenuMode   Mode;
        MenuParams Params;
    };

    void Show(float surprise = 0);
    void OpenRequest(const Request& request);
    void DropDialogs();
    void CloseWithoutGame();

    std::vector<std::unique_ptr<Dialog_G>> Dialogs;
    std::vector<std::unique_ptr<Dialog_G>> ClosedDialogs;
    std::deque<Request>                    Waiting;
    MenuInput                              Input;
    bool                                   Leaving       = false;  ///< the picture fades out, and nothing is heard any more
    bool                                   ClosedByMovie = false;
    bool                                   CameFromList  = false;  ///< that movie was chosen in the extras
    bool                                   IsClosing     = false;  ///< the player is asked whether the program shall end
};
