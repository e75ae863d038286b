#pragma once

// The ways into the game's dialogs. Each puts one on top of the menu's stack; what follows is its own business.

#include "Vocabulary/MenuMode.h"

#include <functional>
#include <string>
#include <vector>

class Dialog_G;
class IsToBePlayed;
class MenuManager_G;
struct MissionRecord;
struct PlayRecord;

// ---- In a level. False for a mode that has no dialog of that family. -----------------------------------

bool OpenGameDialog(MenuManager_G& menus, MenuMode mode, const MenuParams& params);
bool OpenResultDialog(MenuManager_G& menus, MenuMode mode, const MenuParams& params);
bool OpenChampionshipDialog(MenuManager_G& menus, MenuMode mode);
/// Rows of what the level has besides: its golden plums, and the times that its races ask for.
void AddPlumsAndRaces(Dialog_G& dialog);

// ---- The front end -------------------------------------------------------------------------------------

void OpenMainDialog(MenuManager_G& menus, int selected);  ///< the text of a button; none: the first
void OpenNewGame(MenuManager_G& menus);
void OpenLoadGame(MenuManager_G& menus);
/// The game that was saved or loaded last. Only when there is one.
void ContinueGame(MenuManager_G& menus);
bool CanContinueGame();
/// With what several have played last, at its own set-up.
void OpenMultiplayer(MenuManager_G& menus, const IsToBePlayed* last = nullptr);
void OpenExtras(MenuManager_G& menus);
void OpenGames(MenuManager_G& menus, const MissionRecord& played);  ///< among the extras, at the one that was played last
void OpenMovies(MenuManager_G& menus);                              ///< there, too
void OpenOptions(MenuManager_G& menus);

// ---- For other dialogs. They have closed again when they call back. ------------------------------------

void OpenMessage(MenuManager_G& menus, int textId);
/// "No" is selected.
void OpenQuestion(MenuManager_G& menus, int textId, std::string subject, std::function<void()> onYes);
/// The one question before whatever ends the running game. Quits at once where nothing is lost.
void AskToQuit(MenuManager_G& menus, std::function<void()> onQuit);
bool IsAnythingToLose();  ///< it would be asked
/// A turn of a cup, where that costs time, or a way that he has come in the story; gives up at once elsewhere.
void AskToGiveUp(MenuManager_G& menus, std::function<void()> onGiveUp);
void OpenNameEntry(MenuManager_G& menus, std::string name, std::vector<std::string> takenNames,
                   std::function<void(const std::string&)> onDone);

std::string FormatPlayTime(const PlayRecord& play);  ///< hours and minutes

/// Saves everything into the game's slot, and tells so; a game without one is given one by the player. Whoever gives up
/// after a failure is back in the dialog that asked, and nobody is called.
void SaveGame(MenuManager_G& menus, std::function<void()> onSaved);
enum class SavePart;
/// Quietly, and without asking for a slot. A failure opens a message.
void SavePartOfGame(MenuManager_G& menus, SavePart part);
