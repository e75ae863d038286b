/*
 * Finds the words for a text's number, and makes the names of players, levels and missions from
 * them. Texts are sought in the current language first. What it lacks comes from an English table
 * built into the program or, for levels and missions, from the name that their data gives, so a
 * result depends on the language at the time of the call. An empty result means that there are no
 * words, and callers have to reckon with it. Nothing is stored here: the table is constant, and
 * joined names are returned as new strings.
 */
#include "Interface/Words.h"

#include "Flow/ScriptManager_G.h"
#include "Kernel/Language_K.h"
#include "Progress/GameMgr_G.h"
#include "Progress/LevelData_G.h"
#include "Progress/MissionRecord.h"
#include "Vocabulary/Reachable.h"

#include <algorithm>

namespace {

// One row of the table. The words are string literals, so a view of them stays valid as long as
// the program runs.
struct BuiltInText {
    int              Id;
    std::string_view Words;
};

// Rows may stand in any order, for GetWords searches them from the start. Some ids are sums of a
// base and an enum's value or a step: FirstDifficulty + 2 is "Normal". Who renumbers Reachable or
// the LANG_ constants therefore moves these ids too. A bonus has two rows, its name, and at the
// same id plus BonusEffects what it does. Marks such as {unsaved} or [MENU_CANCEL] are handed out
// as they stand; GetWords doesn't replace them.
constexpr BuiltInText BuiltInTexts[] = {
    { TextId::TextBoxPrompt, "Continue" },
    { TextId::NameTaken, "Somebody has that name already" },
    { TextId::NameEmpty, "A name needs a letter" },
    { TextId::NameForbidden, "Please choose another name" },
    { TextId::Continue, "Continue" },
    { TextId::SaveAndContinue, "Save and continue" },
    { TextId::TryAgain, "Try again" },
    { TextId::QuitToMenu, "Quit to the menu" },
    { TextId::SaveAndQuit, "Save, and back to the title" },
    { TextId::SaveFirst, "Save, and quit" },
    { TextId::Resume, "Resume" },
    { TextId::LeaveGame, "Give up" },
    { TextId::LeaveForNow, "Leave it for now" },
    { TextId::Yes, "Yes" },
    { TextId::No, "No" },
    { TextId::NewGame, "New game" },
    { TextId::LoadGame, "Load game" },
    { TextId::Levels, "Levels" },
    { TextId::Options, "Options" },
    { TextId::Extras, "Extras" },
    { TextId::Multiplayer, "Multiplayer" },
    { TextId::Quit, "Quit" },
    { TextId::MissionWon, "Mission accomplished" },
    { TextId::MissionFailed, "Mission failed" },
    { TextId::LevelCompleted, "Level completed" },
    { TextId::GameWon, "You have finished the game" },
    { TextId::AskToSave, "Save the game?" },
    { TextId::Saved, "Saved" },
    { TextId::SaveFailed, "The game could not be saved" },
    { TextId::Pause, "Pause" },
    { TextId::SaveUnreadable, "The saved game can't be read" },
    { TextId::SaveOutside, "The file is not in the folder of saved games" },
    { TextId::AskToGoToLevel, "Go to this level?" },
    { TextId::Back, "Back" },
    { TextId::GetReady, "Get ready" },
    { TextId::NextGame, "Next game" },
    { TextId::PlayAgain, "Play again" },
    { TextId::Objective, "What to do" },
    { TextId::FillScreen, "Fill the screen" },
    { TextId::Next, "Next" },
    { TextId::NoObjective, "No objective" },
    { TextId::Time, "Time" },
    { TextId::Score, "Score" },
    { TextId::BestResults, "Best results" },
    { TextId::NextPlayer, "Next player" },
    { TextId::Winner, "Winner" },
    { TextId::Draw, "It's a draw!" },
    { TextId::LostTurn, "Giving up counts" },
    { TextId::NewTry, "A new try begins at" },
    { TextId::GaveUp, "gave up" },
    { TextId::AskToGiveUp, "Give up? Your turn then counts" },
    { TextId::AskToLeave, "Give up? This try is lost. What you have found and won is kept." },
    { TextId::NewBestTime, "A new best time!" },
    { TextId::TimeToBeat, "To beat" },
    { TextId::BeatForPoints, "To beat, for 5 Extras points" },
    { TextId::TimeBeaten, "That beats the cook, and earns 5 points!" },
    { TextId::GoodRun, "A good run!" },
    { TextId::TooSlowBy, "Too slow by" },
    { TextId::Record, "Record" },
    { TextId::TimeOfTurn, "Your time: {runtime}" },
    { TextId::Collected, "Collected" },
    { TextId::SheepCounted, "Sheep counted, each a push" },
    { TextId::Farewell, "Thank you for playing! At the title, \"Levels\" and \"Extras\" have more for you." },
    { TextId::SoFar, "So far" },
    { TextId::AllFoundHere, "All that was hidden here is found." },
    { TextId::WrongWay, "Wrong way!" },
    { TextId::ShakePad, "Swing the stick left and right!" },
    { TextId::Go, "GO" },
    { TextId::PlumsLeft, "Plums left" },
    { TextId::PrizeTaken, "Last golden plum" },
    { TextId::RoundsWon, "Rounds won" },
    { TextId::GamesWon, "Games won" },
    { TextId::HasNumberPad, "Numpad? Press its 4" },
    { TextId::NoNumberPad, "No numpad? Press left arrow" },
    { TextId::MatchPoint, "Next plum wins!" },
    { TextId::HowToSkip, "[MENU_CANCEL] skips the film" },
    { TextId::ActionSave, "Save" },
    { TextId::ActionJump, "Jump" },
    { TextId::ActionRead, "Read" },
    { TextId::FirstAction + static_cast<int>(Reachable::None), "Use" },
    { TextId::FirstAction + static_cast<int>(Reachable::Load), "Take" },
    { TextId::FirstAction + static_cast<int>(Reachable::Event), "Push" },
    { TextId::FirstAction + static_cast<int>(Reachable::Rope), "Hold on" },
    { TextId::FirstAction + static_cast<int>(Reachable::Perch), "Land on it" },
    { TextId::FirstAction + static_cast<int>(Reachable::Pole), "Hold on" },
    { TextId::FirstAction + static_cast<int>(Reachable::Wall), "Climb" },
    { TextId::FirstAction + static_cast<int>(Reachable::Bumper), "Bounce" },
    { TextId::FirstAction + static_cast<int>(Reachable::Ball), "Get on" },
    { TextId::EmptySlot, "Empty" },
    { TextId::DamagedSlot, "Damaged" },
    { TextId::UnreadableSlot, "Can't be opened" },
    { TextId::DeleteGame, "Delete a game" },
    { TextId::AskToDelete, "Delete this game for good?" },
    { TextId::AskToReplace, "Replace the game in this slot?" },
    { TextId::DeleteFailed, "The game could not be deleted" },
    { TextId::ChooseSlot, "Where shall it be saved?" },
    { TextId::YourName, "Your name" },
    { TextId::Erase, "Erase" },
    { TextId::Done, "Done" },
    { TextId::Player, "Player" },
    { TextId::PlayUnsaved, "Continue without saving" },
    { TextId::SaveMissing, "There is no such saved game" },
    { TextId::Rename, "Rename" },
    { TextId::AskToQuit, "Quit without saving? You would lose {unsaved} min of play." },
    { TextId::AskToEndGame, "Quit, and end this game for everybody?" },
    { TextId::BeginAnew, "Start again" },
    { TextId::AskToBeginAnew, "Start again? What you have gathered is lost." },
    { TextId::MusicVolume, "Music" },
    { TextId::EffectsVolume, "Effects" },
    { TextId::DialogueVolume, "Voices" },
    { TextId::Brightness, "Brightness" },
    { TextId::Subtitles, "Subtitles" },
    { TextId::InvertCamera, "Invert camera" },
    { TextId::MouseSpeed, "Mouse speed" },
    { TextId::ScreenRatio, "Screen shape" },
    { TextId::Difficulty, "Difficulty" },
    { TextId::Language, "Language" },
    { TextId::On, "On" },
    { TextId::Off, "Off" },
    { TextId::FirstDifficulty, "Beginner" },
    { TextId::FirstDifficulty + 1, "Easy" },
    { TextId::FirstDifficulty + 2, "Normal" },
    { TextId::FirstDifficulty + 3, "Hard" },
    { TextId::FirstDifficulty + 4, "Nightmare" },
    { TextId::FirstLanguage + int{ LANG_JAPANESE }, "Nihongo" },
    { TextId::FirstLanguage + int{ LANG_ENGLISH }, "English" },
    { TextId::FirstLanguage + int{ LANG_FRENCH }, "Français" },
    { TextId::FirstLanguage + int{ LANG_SPANISH }, "Español" },
    { TextId::FirstLanguage + int{ LANG_GERMAN }, "Deutsch" },
    { TextId::FirstLanguage + int{ LANG_ITALIAN }, "Italiano" },
    { TextId::FirstLanguage + int{ LANG_DUTCH }, "Nederlands" },
    { TextId::FirstLanguage + int{ LANG_PORTUGUESE }, "Português" },
    { TextId::Games, "Games" },
    { TextId::Bonuses, "Bonuses" },
    { TextId::Movies, "Movies" },
    { TextId::Points, "Points" },
    { TextId::Play, "Play" },
    { TextId::HowToEarn, "Every mission is worth 10 points, every star and golden plum 1." },
    { TextId::PurchasesUnsaved, "Without a saved game, purchases last until you quit." },
    { TextId::AskToBuy, "Buy this?" },
    { TextId::InPoints, "points" },
    { TextId::TooFewPoints, "You have too few points for this." },
    { TextId::LeastTimeWins, "The fastest wins. Starting over costs 10 seconds." },
    { TextId::BonusWrath, "Fierce touch" },
    { TextId::BonusStealth, "Never caught" },
    { TextId::BonusFastGame, "Faster game" },
    { TextId::BonusAttackProtection, "Thick fur" },
    { TextId::BonusEnergyProtection, "Endless life" },
    { TextId::BonusJumpSound, "Squeaky jumps" },
    { TextId::BonusOtherPunch, "Fancy punch" },
    { TextId::BonusWrath + TextId::BonusEffects, "Whoever you run into is beaten" },
    { TextId::BonusStealth + TextId::BonusEffects, "Watchmen look the other way" },
    { TextId::BonusFastGame + TextId::BonusEffects, "Everything runs one and a half times as fast" },
    { TextId::BonusAttackProtection + TextId::BonusEffects, "Enemies can't hurt you" },
    { TextId::BonusEnergyProtection + TextId::BonusEffects, "Nothing costs you a heart" },
    { TextId::BonusJumpSound + TextId::BonusEffects, "You squeak when you jump" },
    { TextId::BonusOtherPunch + TextId::BonusEffects, "Another way to strike" },
    { TextId::Together, "Play together" },
    { TextId::PlumHunt, "Plum hunt: who has twelve plums first?" },
    { TextId::Place, "Place" },
    { TextId::Championship, "Championship" },
    { TextId::Game, "Game" },
    { TextId::Players, "Players" },
    { TextId::Start, "Start" },
    { TextId::NoGamesOwned, "Buy one of its games in the extras first" },
    { TextId::CookingChampionship, "Kitchen cup" },
    { TextId::DreamChampionship, "Dream cup" },
    { TextId::SlideChampionship, "Slide cup" },
    { TextId::ComboChampionship, "Grand cup" },
};

// Checked while compiling, because an id that is a sum may run into one that is used elsewhere.
// With two rows of the same id GetWords would find the first, and the second would never be shown.
// So a base needs enough free numbers after it: if FirstAction were 100 and a Reachable had the
// value 8, another text with the id 108 would stop the build.
static_assert(std::ranges::all_of(BuiltInTexts, [](const BuiltInText& text) {
    // Each row finds itself, so a count of 1 means that no other row has its id.
    return std::ranges::count(BuiltInTexts, text.Id, &BuiltInText::Id) == 1;
}));

// For names that have a substitute in the data. The built-in table isn't asked, so a row added
// there has no effect on the titles of levels and missions.
std::string WordsOr(int textId, std::string_view other)
{
    const std::string_view words = Language_K::GetText(textId);
    // A copy, for the substitute may be a local string of the caller, as in GetMissionTitle, and a
    // view of it would outlive it.
    return std::string(words.empty() ? other : words);
}

}  // namespace

// The view refers to the language's own text or to a literal. Who keeps the words should copy
// them, as the dialogs do for their buttons and frames.
std::string_view GetWords(int textId)
{
    // An empty text counts as none, so a language that is translated only in part shows English
    // for the rest instead of blanks, as far as the table has it.
    if (const std::string_view words = Language_K::GetText(textId); !words.empty())
        return words;
    const auto builtIn = std::ranges::find(BuiltInTexts, textId, &BuiltInText::Id);
    // An id that neither the language nor the table knows gives an empty view and no error.
    // Dialog_G::AddText, for one, then leaves the text out.
    return builtIn != std::end(BuiltInTexts) ? builtIn->Words : std::string_view();
}

std::string GetVoiceName(int textId)
{
    // The number is neither padded nor checked: 1234 becomes "TT 1234".
    return "TT " + std::to_string(textId);
}

// The code counts players from 0 and the screen from 1, so 0 gives "Player 1" and 1 gives "Player
// 2".
std::string GetPlayerLabel(int player)
{
    // The view has to become a string first, for + doesn't join a string_view to text.
    return std::string(GetWords(TextId::Player)) + " " + std::to_string(player + 1);
}

std::string GetPlayerName(int player)
{
    // The index isn't checked and has to be one that PlayerNames holds. The -1 that stands for all
    // players elsewhere would turn into a huge number in the cast, so it must not get here.
    const std::string& typed = ScriptMgr().GameMgr->PlayerNames[static_cast<size_t>(player)];
    // Both branches give a string of its own, so the result stays as it is when the name is typed
    // anew.
    return typed.empty() ? GetPlayerLabel(player) : typed;
}

std::string GetLevelTitle(const LevelData_G* level)
{
    // No level gives an empty title. Otherwise the level's index is added to FirstLevelName, and
    // its Code stands in when the language has no such text.
    return level ? WordsOr(TextId::FirstLevelName + level->GetIndex(), level->Code) : std::string();
}

// Looks in three places, from the particular to the general: the text of this one mission, the
// text of its type, and the name in its record.
std::string GetMissionTitle(const MissionRecord& mission)
{
    // The type's value is the distance from FirstMissionName, so the order of the types has to
    // match that of the texts.
    const std::string typeName = WordsOr(TextId::FirstMissionName + static_cast<int>(mission.Type), mission.GetName());
    // A second parameter above 0 is taken as the id of the mission's own text. With 0 or less the
    // type's name is used, and also when the id has no words in the current language, so that a
    // missing text doesn't leave the title blank.
    return mission.SecondParameter > 0 ? WordsOr(mission.SecondParameter, typeName) : typeName;
}
