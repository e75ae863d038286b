/*
 * Gives each word of a mission's define text one C++ constant, which turns into a C string or a
 * string_view wherever either is wanted. Code that builds the text and code that looks words up
 * both go through the constant's name, while the text holds only the characters in its quotes. The
 * two often differ, so a constant can be renamed freely, but a changed string no longer matches
 * text written with the old one. The constants hold no state and need no set-up: they are complete
 * at compile time, and inline makes each a single object for the whole program.
 */
#pragma once

#include <string_view>

/// A word of a mission volume's define text. Levels are written with these constants, and the game reads the text by the same
/// ones: a slip doesn't compile.
class MissionRule {
public:
    // Keeps the pointer and copies nothing, so the characters must outlive the object, as literals
    // do. It must not be null, since the string_view is measured up to the closing zero. Being
    // explicit, it keeps a bare string from passing as a rule.
    explicit constexpr MissionRule(const char* key) : Key(key) {}

    // Two rules compared with == go through this conversion, which compares addresses and not
    // letters. Turn one into a string_view to compare the text.
    constexpr operator const char*() const { return Key; }
    // Needed beside the other: an implicit conversion may take only one user-defined step, so a
    // rule couldn't reach a string_view parameter by way of const char*.
    constexpr operator std::string_view() const { return Key; }

private:
    const char* Key;
};

/// What they mean is told by the fields of MissionSettings and of the missions that read them.
namespace Rule {

// ---- When it starts ----

inline constexpr MissionRule AutoStart("AUTOSTART");
// AUTOSTART is the first nine letters of this word and of the next two. Words must be compared
// whole, or a search for the short one finds these as well.
inline constexpr MissionRule AutoStartIfNotWon("AUTOSTARTIFNOTWON");
inline constexpr MissionRule AutoStartForReplay("AUTOSTARTFORREPLAY");
inline constexpr MissionRule AutoStartForCompletion("AUTOSTARTAUTOCOMPLETION");
inline constexpr MissionRule StartEvenIfWon("STARTEVENIFWON");
inline constexpr MissionRule StartEvenIfBlocked("EVENIFPERSOFROZEN");
inline constexpr MissionRule StartsOnJumpPoint("POINTJUMP");
inline constexpr MissionRule AskBeforeLaunch("ASKBEFORELAUNCH");
inline constexpr MissionRule OnceHeLands("INACTIVEWHILEJUMPING");
inline constexpr MissionRule PreventedBy("PREVENTSTART");
inline constexpr MissionRule PreventedText("TTPREVENTED");
inline constexpr MissionRule OnlyWhile("ONLYSTART");
inline constexpr MissionRule OnlyAfter("CANSTARTIFWON");
inline constexpr MissionRule WonOnlyWith("RESETMISSIONNOTWON");
inline constexpr MissionRule Origin("ORIGINMISSION");
inline constexpr MissionRule OnlyAtPlayCount("STARTWHENNBTIME");
inline constexpr MissionRule OnlyGameNotFinished("ONLYGAMENOTFINISHED");
inline constexpr MissionRule OnlyInStoryMode("ONLYINSTORYMODE");
inline constexpr MissionRule NotInReplayMode("NOTINREPLAYMODE");

inline constexpr MissionRule StartMovie("MPEGSTART");
// Contains RTCSTART from its fourth letter on, so a match at the end of a word isn't enough
// either.
inline constexpr MissionRule BeforeStartScene("PRERTCSTART");
inline constexpr MissionRule StartScene("RTCSTART");
inline constexpr MissionRule ChangeLevel("CHANGELEVEL");
inline constexpr MissionRule ChangeCharacter("CHANGEPERSO");
inline constexpr MissionRule TextAfterStart("TTAFTERSTART");
inline constexpr MissionRule PageOfRules("ADDTUTORIAL");
inline constexpr MissionRule OpeningWords("OPENINGWORDS");
inline constexpr MissionRule IntroducedOnce("INTRODUCEDONCE");
inline constexpr MissionRule CountsNoPlays("DONTINCREASENBTIMEPLAYED");
inline constexpr MissionRule FreezesPlayer("FREEZEPLAYERWHENSTART");

// ---- While it runs ----

inline constexpr MissionRule ObjectiveText("OBJTT");
inline constexpr MissionRule ObjectivePicture("OBJTEXTURE");
inline constexpr MissionRule AsideText("ASIDETT");
inline constexpr MissionRule KeysText("KEYS");
inline constexpr MissionRule InSmell("MISSIONINSMELLO");
inline constexpr MissionRule Goal("GOAL");
inline constexpr MissionRule VisibleFinds("VISIBLECOLLECT");
inline constexpr MissionRule Patience("PATIENCE");
inline constexpr MissionRule TurnTime("TURN_TIME");
inline constexpr MissionRule Quickening("QUICKENING");
inline constexpr MissionRule Pranks("PRANKS");
inline constexpr MissionRule Forgiving("FORGIVING");
inline constexpr MissionRule MostTime("MOSTTIME");
inline constexpr MissionRule TimeToBeat("TOBEAT");
inline constexpr MissionRule Rival("RIVAL");
// After MODE_ comes MORVENTIMAKING, which is also a type's name in MissionTypeTable.
inline constexpr MissionRule InTrial("MODE_MORVENTIMAKING");
inline constexpr MissionRule ReturnsAfterFall("RETURNSAFTERFALL");
inline constexpr MissionRule MissedText("TTMISSED");
inline constexpr MissionRule ScareText("TTSCARE");
inline constexpr MissionRule OnwardTexts("TTONWARD");
inline constexpr MissionRule FeintText("TTFEINT");
inline constexpr MissionRule ShutInTexts("TTSHUTIN");
inline constexpr MissionRule LostFromRaft("DISTANCEKILLEDFROMRAFT");

// ---- When it is over ----

inline constexpr MissionRule HidesCarried("HIDECARRYINGWHENSUCCESS");
inline constexpr MissionRule KillsEnemiesIfWon("KILLENEMYIFWON");
inline constexpr MissionRule WinScene("RTCWIN");
inline constexpr MissionRule LoseScene("RTCLOSE");
inline constexpr MissionRule FailScene("RTCFAIL");
inline constexpr MissionRule DreamWinScene("RTCDREAMWIN");
inline constexpr MissionRule DreamLoseScene("RTCDREAMLOSE");
inline constexpr MissionRule MovieBeforeClose("MPEGBEFORECLOSE");
inline constexpr MissionRule SceneBeforeClose("RTCBEFORECLOSE");

inline constexpr MissionRule SavesByItself("SAVESBYITSELF");
// Contains ASKFORSAVE after its first four letters, and ASKFORSAVEAFTER begins with it: a partial
// match would confuse a request with its refusal.
inline constexpr MissionRule DontAskForSave("DONTASKFORSAVE");
inline constexpr MissionRule AskForSave("ASKFORSAVE");
inline constexpr MissionRule AskForSaveAfter("ASKFORSAVEAFTER");
inline constexpr MissionRule LevelSuccess("LEVELSUCCESS");
inline constexpr MissionRule GameWon("GAMEWON");
inline constexpr MissionRule FailureAfterContinue("FAILUREAFTERCONTINUE");

inline constexpr MissionRule MovieAfterClose("MPEGAFTERCLOSE");
inline constexpr MissionRule SceneAfterClose("RTCAFTERCLOSE");
// Ends in the whole of RTCAFTERCLOSE, the word of SceneAfterClose.
inline constexpr MissionRule MovieAfterScene("MPEGAFTERRTCAFTERCLOSE");
inline constexpr MissionRule MovieBetweenLevels("MPEGBETWEENLEVELS");
inline constexpr MissionRule MovieOfNextLevel("MPEGNEXTLEVEL");
inline constexpr MissionRule OriginLevel("ORIGINLEVEL");
inline constexpr MissionRule DestinationLevel("DESTINATIONLEVEL");
inline constexpr MissionRule LevelIfWon("ORIGINSUCCESSLEVEL");
inline constexpr MissionRule LevelIfLost("LOSELEVEL");
inline constexpr MissionRule FollowerIfWon("IFWONSTARTMISSION");
inline constexpr MissionRule PlaysAddedIfWon("IFWONINCREASEMISSIONNBTIME");
// A word added to the list must differ from the others as text, because the name of its constant
// never reaches the reader.
inline constexpr MissionRule ReplayEndsInMenu("BACKTOMENUREPLAY");
}  // namespace Rule
