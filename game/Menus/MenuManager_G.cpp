/*
 * Keeps a stack of dialogs and hands each frame's presses to the top one. Start opens the dialog
 * for a mode, or queues the request while another is open; Finish opens the next in the queue or
 * else returns to the game. StartFrontEnd builds the main menu instead, and FrontEndState tells
 * the two cases apart. Show takes over input and drawing, and CloseAllDialogs gives them back.
 * Popped dialogs wait in ClosedDialogs until the next Update, so that a dialog can close itself
 * from its own handler.
 */
#include "Menus/MenuManager_G.h"

#include "CutScenes/RtcScriptAgent_G.h"
#include "Flow/Calm.h"
#include "Flow/GameLogicAgent_G.h"
#include "Flow/LevelAgent_G.h"
#include "Flow/LevelManipulator_G.h"
#include "Flow/Lines.h"
#include "Flow/MusicManager_G.h"
#include "Flow/PaddleChecker_G.h"
#include "Flow/ScriptManager_G.h"
#include "Games/GameManager_K.h"
#include "Interface/GlobalInGameDatas_G.h"
#include "Kernel/Console_K.h"
#include "Menus/Dialog_G.h"
#include "Menus/Dialogs/Dialogs.h"
#include "Missions/MissionManager_G.h"
#include "Progress/GameMgr_G.h"
#include "Progress/MultiGameToBePlayed.h"
#include "Services/InputPlatForm_K.h"
#include "Services/Movie_K.h"
#include "Services/SoundManager_K.h"
#include "Vocabulary/Texts.h"

#include <utility>

namespace {

/// Seconds, for a dialog that nobody asked for. Its text often names the very button that closes it, and its first answer is yes.
constexpr float SurpriseTime = 0.5f;

float GetSurpriseTime(MenuMode mode)
{
    constexpr float scoreTime = 2;  // who lost still runs for the next point

    switch (mode) {
    case MenuMode::Pause:
    case MenuMode::Infos: return 0;
    case MenuMode::MiniGameSuccess: return MultiGameToBePlayed::GetMatch() ? scoreTime : SurpriseTime;
    default: return SurpriseTime;
    }
}

}  // namespace

MenuManager_G::MenuManager_G() = default;

MenuManager_G::~MenuManager_G()
{
    // The hold of one that is closed already may be another menu's by now.
    if (IsOpen() && gData.Cons)
        ReleaseConsoleHold();
}

void MenuManager_G::Init()
{
    BaseInGameDatas_G::Init();
    SetGroup(UpdateGroup::MenuManager);
}

MenuManager_G* MenuManager_G::FindOpen()
{
    for (int game = 0; game < gData.GameMgr->GetGameCount(); ++game) {
        const LogicAgent_G* const agent = ScriptMgr().FindLogicAgentOfGame(gData.GameMgr->GetGame(game));
        if (agent && agent->MenuManager && agent->MenuManager->IsOpen())
            return agent->MenuManager.Get();
    }
    return nullptr;
}

bool MenuManager_G::AskBeforeClosing()
{
    if (!gData.ScriptMgr || !IsAnythingToLose())
        return false;
    const MenuManager_G* const menus = FindOpen();
    // While the question is already open, or the menu is fading out to the front end, it isn't
    // asked again.
    return !(menus && (menus->IsClosing || menus->Leaving)) && ScriptMgr().GetLevelManipulator()->AwaitClosingQuestion();
}

// Returns true once the question stands. A playing movie is first faded out, and without an open
// menu a pause menu is opened to carry the question, if there is a player, no fade is running, and
// a scene is on or the queue is idle. Where that isn't possible the result is false.
bool MenuManager_G::OpenClosingQuestion()
{
    if (gData.MovieMgr->IsPlaying()) {
        gData.MovieMgr->FadeOut(0);
        return false;
    }
    const bool isInScene = IsAnyRtcActorsHandedOver();
    if (!FindOpen() && ScriptMgr().GetPlayer() && !Fade::IsRunning() && (isInScene || IsQueueIdle()))
        ScriptMgr().GetGameLogicAgent()->OpenGameMenu(0, MenuMode::Pause);
    MenuManager_G* const menus = FindOpen();
    if (!menus)
        return false;
    menus->IsClosing = true;
    AskToQuit(*menus, [] { gData.Cons->Execute(Lines::Exit()); });
    return true;
}

void MenuManager_G::ReleaseConsoleHold()
{
    gData.Cons->Release(ConsoleHold::Menu);
}

void MenuManager_G::ReleaseConsoleHoldUnlessOpen()
{
    if (!FindOpen())
        ReleaseConsoleHold();
}

void MenuManager_G::OnPadClaimed(int slot)
{
    if (slot >= 0 && slot < std::ssize(PadClaimed))
        PadClaimed[static_cast<size_t>(slot)] = true;
}

// ---- Opening ---------------------------------------------------------------------------------------

void MenuManager_G::Start(MenuMode mode, const MenuParams& params)
{
    const Request request{ mode, params };
    // A waiting request leaves the open dialog alone; Finish takes them in the order in which they
    // came.
    if (IsOpen())
        return Waiting.push_back(request);
    FrontEndState = State::InGame;
    OpenRequest(request);
}

void MenuManager_G::OpenRequest(const Request& request)
{
    Show(GetSurpriseTime(request.Mode));
    // Without a dialog for the mode, Finish undoes what Show has set up or goes on to the next
    // request. Each round takes one from the queue, so this comes to an end.
    if (!OpenGameDialog(*this, request.Mode, request.Params)) {
        Console_K::Print("Menu %d", static_cast<int>(request.Mode));
        return Finish();
    }
    ScriptMgr().PlayHudSound(HudSound::TurnPage);
}

void MenuManager_G::StartFrontEnd()
{
    if (IsOpen())
        CloseAllDialogs();
    MissionManager_G::Get().SetPlayMode(PlayMode::Story);

    // The former state may be a complaint about a save. It is replaced here but remembered in
    // before, so the message is shown below, on top of the other dialogs, and not again next time.
    const State before = std::exchange(FrontEndState, State::FrontEnd);
    Show(SurpriseTime);
    // They may want another round.
    const std::unique_ptr<IsToBePlayed> match = std::move(ScriptMgr().GameToBePlayed);
    // Taken out and cleared, so that the list of games opens by itself just once after a game
    // played from there.
    const MissionRecord* const          game  = std::exchange(ScriptMgr().GameMgr->Shop.Played, nullptr);
    OpenMainDialog(*this, match ? TextId::Multiplayer : game ? TextId::Extras : TextId::None);
    if (match)
        OpenMultiplayer(*this, match.get());
    else if (game)
        OpenGames(*this, *game);
    constexpr std::pair<State, int> complaints[] = { { State::SaveUnreadable, TextId::SaveUnreadable },
                                                     { State::SaveOutsideFolder, TextId::SaveOutside },
                                                     { State::SaveMissing, TextId::SaveMissing } };
    for (const auto& [state, text] : complaints)
        if (before == state)
            OpenMessage(*this, text);
}

/// Also brings the picture back: a dialog on a black screen would wait for ever.
void MenuManager_G::Show(float surprise)
{
    ScriptMgr().Hud->BlockFade(false);
    Fade::BeginShow(Fade::MenuTime);
    LookUpMaterials();
    gData.InputMgr->HoldsMouse = false;
    Input.Open(surprise);
    ActivateDraw(ScreenLayer);
}

void MenuManager_G::Push(std::unique_ptr<Dialog_G> dialog)
{
    // The dialog is on the stack before its Open runs, so that Open may already put another one
    // above it or close it. The reference stays good, as the stack holds pointers and popped
    // dialogs are kept for a while.
    Dialog_G& opened = *Dialogs.emplace_back(std::move(dialog));
    opened.Open();
    // If Open has changed the top of the stack, this dialog isn't the one to refresh.
    if (GetActiveDialog() == &opened)
        opened.Refresh();
}

// ---- Closing ---------------------------------------------------------------------------------------

void MenuManager_G::Pop()
{
    // There must be an open dialog. It is moved and not destroyed, since the call often comes from
    // one of its own buttons.
    ClosedDialogs.push_back(std::move(Dialogs.back()));
    Dialogs.pop_back();
}

void MenuManager_G::DropDialogs()
{
    while (IsOpen())
        Pop();
}

void MenuManager_G::Finish()
{
    if (!Waiting.empty()) {
        // A copy, because pop_front destroys the element. With a request waiting, the game isn't
        // resumed in between: neither the exit lines nor CloseGameMenu run.
        const Request next = Waiting.front();
        Waiting.pop_front();
        DropDialogs();
        return OpenRequest(next);
    }
    ScriptMgr().LevelAgent->RunMenuExitLines();
    if (LogicAgent)
        LogicAgent->CloseGameMenu();
    CloseAllDialogs();
    if (!IsAnyRtcActorsHandedOver())  // else the scene goes on
        Fade::EndShow(Fade::MenuTime);
}

void MenuManager_G::CloseAllDialogs()
{
    // A movie started from a menu closes it. This and the name of the top dialog are noted before
    // the stack is emptied, for RestoreMusic to bring the menu back.
    if (IsOpen() && gData.MovieMgr->IsPlaying()) {
        ClosedByMovie = true;
        CameFromList  = GetActiveDialog()->GetName() == "MOVIES";
    }
    DropDialogs();
    Waiting.clear();
    gData.InputMgr->HoldsMouse    = true;
    gData.InputMgr->TakesText     = false;
    gData.InputMgr->ChoosesInMenu = gData.InputMgr->ChoosesRows = false;
    Input.Close();
    DeactivateDraw();
    Leaving = false;
    ReleaseConsoleHold();
}

void MenuManager_G::QuitToFrontEnd()
{
    // During the fade Update passes no presses to the dialogs, so nothing more can be chosen.
    // CloseAllDialogs resets it.
    Leaving = true;
    Fade::Out(Fade::UsualTime, { LogicAgent, MsgBackToMenu });
}

void MenuManager_G::RestoreMusic()
{
    ScriptMgr().MusicMgr->PlayLevelMusic();
    // The flag is cleared even if a menu is open again, so one movie brings the menu back once at
    // the most. In the front end the main menu is built anew, with the list of movies on top if it
    // was started there; in a game the game menu is closed.
    if (!std::exchange(ClosedByMovie, false) || IsOpen())
        return;
    if (FrontEndState != State::InGame) {
        StartFrontEnd();
        if (CameFromList)
            OpenMovies(*this);
    } else if (LogicAgent) {
        LogicAgent->CloseGameMenu();
    }
}

/// Another level was played under the open menu. Nobody else would end its pause.
void MenuManager_G::CloseWithoutGame()
{
    if (FrontEndState == State::InGame) {
        K_EndPause();
        gData.SoundMgr->SetPauseMask(0);
        ScriptMgr().Hud->SetHudHidden(false);
    }
    CloseAllDialogs();
}

// ---- Each frame ------------------------------------------------------------------------------------

void MenuManager_G::Update(float dt)
{
    // At this point no handler of a popped dialog is running any more, so they can be destroyed.
    ClosedDialogs.clear();
    if (!LogicAgent || gData.GameMgr->FindGame(Game) < 0)
        return CloseWithoutGame();

    const MenuPresses presses    = Input.Read(ScriptMgr().PadChecker->GetPictureTime());
    gData.InputMgr->ShowsPointer = Input.IsMouseInUse();
    if (IsOpen() && !Leaving)
        GetActiveDialog()->Update(dt, presses);
    // The dialog's own Update may have closed everything, and then there is no active dialog for
    // the lines below.
    if (!IsOpen())
        return;
    GetActiveDialog()->Refresh();
    // Once the question is no longer on top, as after a refusal, the closing counts as given up
    // and AskBeforeClosing can ask again.
    IsClosing                     = IsClosing && GetActiveDialog()->GetName() == "QUESTION";
    gData.InputMgr->ChoosesInMenu = GetActiveDialog()->ChoosesOnly();
    gData.InputMgr->ChoosesRows   = GetActiveDialog()->HasChoice();
    // The exchange returns the value of the last frame, so this holds in the one frame in which
    // typing has ended.
    if (std::exchange(gData.InputMgr->TakesText, GetActiveDialog()->TakesText()) && !GetActiveDialog()->TakesText())
        Input.ForgetPresses();  // the last letter's key may stand for something else here
}

void MenuManager_G::Draw(Viewport_K& viewport)
{
    constexpr float pointerSize = 22;

    if (!IsOpen())
        return;
    const Canvas canvas = Canvas::Upright(viewport);
    DimPicture(canvas);
    // Just the top dialog is drawn; those below it stay on the stack unseen.
    GetActiveDialog()->Draw(canvas);

    // Over a full screen the system shows no pointer.
    if (Input.IsMouseInUse() && gData.EngineFlags.Has(EngineFlag::FullScreen)) {
        const Vec2f tip = Input.GetPointer();
        canvas.DrawPicture(GetPicture(HudPicture::Pointer), { tip.x, tip.y, pointerSize, pointerSize });
    }
}
