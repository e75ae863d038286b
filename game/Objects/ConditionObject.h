#pragma once

#include "Base/DynArray_K.h"
#include "Kernel/Handle_K.h"

#include <string_view>

class Game_K;
class Node_K;
struct MissionRecord;

enum class ConditionKind {
    None,
    MissionClosed,
    MissionNotOpen,
    MissionOpen,
    MissionRunning,
    MissionStarts,  ///< an event
    MissionEnds,    ///< an event
    MissionWon,
    AllMissionsWon,
    CutSceneRunning,
    MissionWonClosed,  ///< won, and not running any more
    LevelOpen,
    Player,
    PlayerDied,  ///< an event
    LaunchedFromStory,
    LaunchedFromMenu,
    ObjectHidden,   ///< never holds: the object is hidden and shown with another one
    OtherPlatform,  ///< never holds
    Demo,           ///< never holds
};

/// Why the rules are asked.
struct ConditionContext {
    explicit ConditionContext(ConditionKind event = ConditionKind::None, const MissionRecord* mission = nullptr);

    ConditionKind        Event;          ///< None in an ordinary frame
    const MissionRecord* Mission;        ///< that starts or ends
    Name_K               Character = 0;  ///< the model of the first player
};

/// One define line, such as "HIDE_M_WON MISSION_CHECK1": an action, a condition, and what they name.
struct ConditionRule {
    enum class Action { None, Teleport, Hide, Show, Reset, StartAnim, Stop };

    ConditionKind        Condition = ConditionKind::None;
    Action               Does      = Action::None;
    const MissionRecord* Mission   = nullptr;
    int                  Level     = -1;
    Name_K               Name      = 0;  ///< of a character or a cut-scene
    HandleTo<Node_K>     Watched;
    HandleTo<Node_K>     Target;         ///< of a teleport
    bool                 WasMet = true;  ///< when it was last asked; what holds from the start is no news
};

/// A node marked "CONDITION_OBJECT", with the rules of its defines. Later rules overrule earlier ones.
class ConditionObject {
public:
    explicit ConditionObject(HandleTo<Node_K> node) : Node(node) {}

    void ParseRules();
    void Evaluate(const ConditionContext& context, const Game_K* game);

    // The node alone. Its agent hears of each change.
    void Hide();
    void Show();

    HandleTo<Node_K> Node;
    bool             Suspended = false;  ///< the rules rest: someone carries it

    static constexpr int MaxRules = 32;

private:
    void ApplyRules(const ConditionContext& context, Name_K cutScene);

    bool                         FixedVisibility  = false;  ///< "DONTHIDEUNHIDE"
    bool                         VisibleByDefault = true;   ///< not with "DEFAULTHIDE"
    bool                         HiddenByCutScene = false;  ///< "HIDEBYRTC"
    bool                         HasCutSceneRule  = false;  ///< without one the rules rest during cut-scenes
    DynArray_K<ConditionRule, 4> Rules;
};

/// "#LEVEL#MISSION", or the name of a mission of the current level. Null, with a printed line, when there is none.
MissionRecord* ParseMissionReference(std::string_view text);
