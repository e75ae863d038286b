/*
 * Hides, shows, moves, resets or animates a node by rules written in its defines. ParseRules must
 * run first and turns lines into rules; Evaluate then decides whether they apply at the moment,
 * ApplyRules walks them in order, and Fires tests each against the context and the state of the
 * game. Visibility and teleport are gathered during the walk and applied once after it, while
 * resets and animations act at once. Each rule remembers in WasMet whether it held last time,
 * which tells a fresh event from a lasting state.
 */
#include "Objects/ConditionObject.h"

#include "Agents/RtcAgent_K.h"
#include "Animation/AnimFrame_K.h"
#include "Creatures/Player_G.h"
#include "Flow/Defines.h"
#include "Flow/ScriptExternals_G.h"
#include "Flow/ScriptManager_G.h"
#include "Games/Game_K.h"
#include "Kernel/Console_K.h"
#include "Missions/MissionManager_G.h"
#include "Movers/ObjectMove_K.h"
#include "Objects/IT_Break.h"
#include "Objects/IT_COLLECT_G.h"
#include "Objects/IT_Carrying.h"
#include "Progress/LevelAdvancement_G.h"
#include "Progress/LevelData_G.h"
#include "Scene/World_K.h"
#include "Vocabulary/Messages.h"

namespace {

using Action = ConditionRule::Action;

/// What the first value of a rule names.
enum class Operand { None, Mission, CutScene, Level, Character, Node };

// Words that take no value leave Names at None, and ReadOperand then accepts the line without
// looking at its text.
struct ConditionWord {
    std::string_view Word;
    ConditionKind    Kind;
    Operand          Names = Operand::None;
};
// Searched anywhere in the key, in this order: "M_WONCLOSED" holds "M_WON".
constexpr ConditionWord ConditionWords[] = {
    { "M_CLOSED", ConditionKind::MissionClosed, Operand::Mission },
    { "M_START", ConditionKind::MissionStarts, Operand::Mission },
    { "M_END", ConditionKind::MissionEnds, Operand::Mission },
    { "M_OPEN", ConditionKind::MissionOpen, Operand::Mission },
    { "M_NOTOPEN", ConditionKind::MissionNotOpen, Operand::Mission },
    { "M_RUNNING", ConditionKind::MissionRunning, Operand::Mission },
    { "M_WONCLOSED", ConditionKind::MissionWonClosed, Operand::Mission },
    { "M_100", ConditionKind::AllMissionsWon },
    { "M_WON", ConditionKind::MissionWon, Operand::Mission },
    { "R_RUNNING", ConditionKind::CutSceneRunning, Operand::CutScene },
    { "L_OPEN", ConditionKind::LevelOpen, Operand::Level },
    { "P_PLAYER", ConditionKind::Player, Operand::Character },
    { "P_DIED", ConditionKind::PlayerDied },
    { "O_HIDDEN", ConditionKind::ObjectHidden, Operand::Node },
    { "PLATEFORM_WII", ConditionKind::OtherPlatform },
    { "G_DEMO", ConditionKind::Demo },
    { "LAUNCHED_FROM_STORY", ConditionKind::LaunchedFromStory },
    { "LAUNCHED_FROM_MENU", ConditionKind::LaunchedFromMenu },
};

struct ActionPrefix {
    std::string_view Prefix;
    Action           Does;
};
// These are matched at the start of the key only, so "UNHIDE_M_WON" isn't taken for "HIDE_".
constexpr ActionPrefix ActionPrefixes[] = {
    { "TELEP_", Action::Teleport },      { "HIDE_", Action::Hide }, { "RESET_", Action::Reset },
    { "STARTANIM_", Action::StartAnim }, { "STOP_", Action::Stop }, { "UNHIDE_", Action::Show },
};

HandleTo<Node_K> FindConditionNode(const Node_K& object, const std::string& name)
{
    const HandleTo<Node_K> node = object.GetWorld() ? object.GetWorld()->FindNodeByName(K_NameCrc(name)) : HandleTo<Node_K>();
    if (!node)
        Console_K::PrintError("Node inconnu dans un IT_Condition : %s", name.c_str());
    return node;
}

/// False when the value names nothing that there is.
bool ReadOperand(ConditionRule& rule, Operand operand, const std::string& value, const Node_K& object)
{
    // Missions, levels and nodes are looked up now, and a failure drops the rule. Fires relies on
    // this when it uses the mission and the level without a test. Names of cut-scenes and
    // characters are only hashed, so a misspelt one is accepted and simply doesn't match.
    switch (operand) {
    case Operand::Mission: rule.Mission = ParseMissionReference(value); return rule.Mission != nullptr;
    case Operand::Level: rule.Level = ScriptMgr().FindLevelIndex(ScriptMgr().FindLevelByName(value)); return rule.Level >= 0;
    case Operand::Node: rule.Watched = FindConditionNode(object, value); return rule.Watched.IsValid();
    case Operand::CutScene:
    case Operand::Character: rule.Name = K_NameCrc(value); return true;
    default: return true;
    }
}

/// None for a line that is no rule, or names what isn't there.
std::optional<ConditionRule> ParseRule(const DefineLine& line, const Node_K& object)
{
    // Action and condition are found independently in the same key: "HIDE_M_WON" gives Hide from
    // its start and MissionWon from the rest.
    const auto* const word =
        std::ranges::find_if(ConditionWords, [&](const ConditionWord& each) { return line.Key.find(each.Word) != std::string::npos; });
    const auto* const prefix =
        std::ranges::find_if(ActionPrefixes, [&](const ActionPrefix& each) { return line.Key.starts_with(each.Prefix); });
    if (word == std::end(ConditionWords) || prefix == std::end(ActionPrefixes))
        return {};

    ConditionRule rule;
    rule.Condition = word->Kind;
    rule.Does      = prefix->Does;
    if (!ReadOperand(rule, word->Names, line.Text(0), object))
        return {};
    // The target is the second value even when the condition takes none, as in "TELEP_P_DIED".
    if (rule.Does == Action::Teleport && !(rule.Target = FindConditionNode(object, line.Text(1))))
        return {};
    return rule;
}

bool IsCutSceneRunning()
{
    return ScriptMgr().IsCutSceneRunning && IsCutscenePlaying();
}

/// Of the game's last cut-scene agent; 0 when it has none.
Name_K GetCutSceneName(const Game_K* game)
{
    // Slots are searched from the last down, and empty ones are skipped. Without a game the count
    // starts at -1 and the loop doesn't run.
    for (int slot = game ? game->GetRtcAgentCount() - 1 : -1; slot >= 0; --slot)
        if (const RtcAgent_K* const agent = game->GetRtcAgent(slot))
            return agent->GetRtcName();
    return 0;
}

// A mission that the manager doesn't find counts as gone, the same as one about to be cleaned.
bool IsOnItsWayOut(const MissionTemplate_G* mission)
{
    return !mission || mission->SoonToBeCleaned;
}

/// The name of the cut-scene is 0 while none plays.
bool Fires(const ConditionRule& rule, const ConditionContext& context, Name_K cutScene)
{
    const MissionManager_G& missions = MissionManager_G::Get();
    switch (rule.Condition) {
    case ConditionKind::MissionClosed:
    case ConditionKind::MissionNotOpen: return !rule.Mission->IsOpen();
    case ConditionKind::MissionOpen: return rule.Mission->IsOpen();
    case ConditionKind::MissionWon: return rule.Mission->IsWon();
    // A mission that is won but still running doesn't count yet; it must also have left the
    // manager or be marked for cleaning.
    case ConditionKind::MissionWonClosed: return rule.Mission->IsWon() && IsOnItsWayOut(missions.FindMission(rule.Mission));
    case ConditionKind::MissionRunning: {
        const MissionTemplate_G* const mission = missions.FindMission(rule.Mission);
        return !IsOnItsWayOut(mission) && mission->IsStarted();
    }
    // Events hold only in the evaluation whose context carries them, and only for the same mission
    // record.
    case ConditionKind::MissionStarts:
    case ConditionKind::MissionEnds: return context.Event == rule.Condition && context.Mission == rule.Mission;
    case ConditionKind::PlayerDied: return context.Event == rule.Condition;
    case ConditionKind::AllMissionsWon: return ScriptMgr().GetGameProgress() >= 1;
    // The test for 0 keeps the rule from holding while no cut-scene plays, whatever its name
    // hashes to.
    case ConditionKind::CutSceneRunning: return cutScene != 0 && cutScene == rule.Name;
    case ConditionKind::LevelOpen: return ScriptMgr().GetLevel(rule.Level)->GetAdvancement().Opened;
    case ConditionKind::Player: return context.Character == rule.Name;
    case ConditionKind::LaunchedFromStory: return missions.GetPlayMode() == PlayMode::Story;
    case ConditionKind::LaunchedFromMenu: return missions.GetPlayMode() != PlayMode::Story;
    default: return false;
    }
}

AnimFrame_K* FindWorldAnim(const Node_K& node)
{
    return node.GetWorld() ? node.GetWorld()->FindAnim(node).Get() : nullptr;
}

/// What happens only once, and did when its mission was won, stands as it was left: after a reset, too.
void StartAnim(AnimFrame_K& anim, const ConditionRule& rule, bool isNews)
{
    using enum AnimFrameFlag;

    const bool isUntouched = !anim.Flags.Has(Started) && !anim.Flags.Has(Finished);
    // Suppose the mission was already won when the rules were parsed. WasMet begins as true, so
    // this is no news, and an animation with both flags that was never started is put at its end
    // instead of playing. If the mission is won during play, WasMet was false before and the
    // animation starts.
    const bool hasHappened = anim.Flags.HasAll({ PlaysOnce, NeverAgain }) && rule.Mission && rule.Mission->IsWon();
    if (isNews || !hasHappened)
        anim.Start();
    else if (isUntouched)
        anim.SetTime(anim.Duration);
}

void ResetObject(const Node_K& node)
{
    if (const auto* const agent = dynamic_cast<const MovingAgent_K*>(node.AgentHdl.Get()); agent && agent->GetMover())
        agent->GetMover()->Reset();
    if (AnimFrame_K* const anim = FindWorldAnim(node))
        anim->Rewind();
}

}  // namespace

// Character stays 0 when there is no player, or when he has no node or shows no object.
ConditionContext::ConditionContext(ConditionKind event, const MissionRecord* mission) : Event(event), Mission(mission)
{
    const Player_G* const player = ScriptMgr().GetPlayer();
    if (const Node_K* const node = player ? player->GetNode().Get() : nullptr; node && node->Object)
        Character = node->Object->GetNameId();
}

MissionRecord* ParseMissionReference(std::string_view text)
{
    std::string_view level, mission = text;
    // For "#LV2#RACE" the second mark is at 4, giving level "LV2" and mission "RACE". Text without
    // two marks is passed whole as the mission, with an empty level.
    if (const size_t second = text.find('#', 1); text.starts_with('#') && second != std::string_view::npos) {
        level   = text.substr(1, second - 1);
        mission = text.substr(second + 1);
    }
    // Despite its name, this call gives the mission's record, or null when it finds none.
    MissionRecord* const record = ScriptMgr().IsMissionConditionMet(level, mission);
    if (!record)
        Console_K::PrintError("Mission inconnue dans un IT_Condition : %s", std::string(text).c_str());
    return record;
}

// Rules are appended without clearing the list, so this is meant to run once for an object, with
// Node set.
void ConditionObject::ParseRules()
{
    for (const DefineLine& line : GetNodeDefines(Node.Get())) {
        if (line.Is("HIDEBYRTC"))
            HiddenByCutScene = true;
        else if (line.Is("DEFAULTHIDE"))
            VisibleByDefault = false;
        else if (line.Is("DONTHIDEUNHIDE"))
            FixedVisibility = true;
        else if (const std::optional<ConditionRule> rule = ParseRule(line, *Node.Get()))
            Rules.Add(*rule);
    }
    // Of 35 rules the last three go. This comes before the search for a cut-scene rule, so a
    // dropped one has no say in HasCutSceneRule.
    if (Rules.GetCount() > MaxRules) {
        Console_K::PrintError("A condition object has more than %d rules: the rest is ignored", MaxRules);
        Rules.SetSize(MaxRules);
    }
    HasCutSceneRule = std::ranges::find(Rules, ConditionKind::CutSceneRunning, &ConditionRule::Condition) != Rules.end();
    // Hides the node right away, without waiting for the first Evaluate.
    if (!VisibleByDefault && !FixedVisibility)
        Hide();
}

void ConditionObject::Evaluate(const ConditionContext& context, const Game_K* game)
{
    if (Suspended || !Node)
        return;
    const bool inCutScene = IsCutSceneRunning();
    // When the rules rest, neither visibility nor WasMet changes, so what becomes true during the
    // cut-scene is still news afterwards.
    if (!inCutScene || HasCutSceneRule)
        ApplyRules(context, inCutScene ? GetCutSceneName(game) : 0);
    // This comes after the rules and so overrules a Show. It calls Hide directly, so
    // DONTHIDEUNHIDE doesn't prevent it.
    if (inCutScene && HiddenByCutScene)
        Hide();
}

void ConditionObject::ApplyRules(const ConditionContext& context, Name_K cutScene)
{
    Node_K&       node   = *Node.Get();
    // Each walk starts from the default and not from the present state, so a hiding rule that no
    // longer holds lets the node reappear by itself.
    bool          hidden = !VisibleByDefault;
    const Node_K* target = nullptr;

    for (ConditionRule& rule : Rules) {
        // A watched node hands its own visibility to this one without the rule firing. It replaces
        // what earlier rules decided, and later rules can still change it.
        if (rule.Watched)
            hidden = rule.Watched->Flags.Has(NodeFlag::OutOfWorld);
        const bool isMet  = Fires(rule, context, cutScene);
        // Stored before the tests below, so that a rule that stops holding is news when it holds
        // again.
        const bool wasMet = std::exchange(rule.WasMet, isMet);
        if (!isMet)
            continue;
        // Tested outside the switch, where break would leave only the switch. Rules after a Stop
        // aren't asked, and their WasMet stays as it was.
        if (rule.Does == Action::Stop)
            break;
        switch (rule.Does) {
        // The last teleport that holds wins, since the move is made after the loop.
        case Action::Teleport: target = rule.Target.Get(); break;
        case Action::Hide: hidden = true; break;
        case Action::Show: hidden = false; break;
        case Action::Reset: ResetObject(node); break;
        default:
            if (AnimFrame_K* const anim = FindWorldAnim(node))
                StartAnim(*anim, rule, !wasMet);
        }
    }

    if (target) {
        node.SetWorldPositionRotation(target->GetWorldPosition(), target->WorldRot);
        node.UpdateTransform();
    }
    if (!FixedVisibility)
        hidden ? Hide() : Show();
}

void ConditionObject::Hide()
{
    // Returning when the node is already out of the world makes it possible to call this at each
    // evaluation: the agent gets the message only on a real change.
    if (!Node || Node->Flags.Has(NodeFlag::OutOfWorld))
        return;
    if (Agent_K* const agent = Node->AgentHdl.Get()) {
        // A carriable is thrown before its node leaves the world. The kind flag is what the static
        // cast relies on.
        if (agent->Kind.Has(AgentKind::Carriable))
            static_cast<IT_Carrying*>(agent)->Throw(false, false, -1);
        agent->SendMessage(MsgHiddenByCondition, *agent);
    }
    Node->RemoveFromWorld(false);
}

void ConditionObject::Show()
{
    if (!Node || !Node->Flags.Has(NodeFlag::OutOfWorld))
        return;
    // Whatever the rules say, a collected item stays out of the world, and so does a broken object
    // that is gone. Otherwise the next evaluation would bring it back.
    if (const auto* const item = dynamic_cast<const IT_COLLECT_G*>(Node->AgentHdl.Get()); item && item->IsCollected())
        return;  // somebody has it
    if (const auto* const breakable = dynamic_cast<const IT_Break*>(Node->AgentHdl.Get()); breakable && breakable->IsGone())
        return;
    if (Agent_K* const agent = Node->AgentHdl.Get())
        agent->SendMessage(MsgShownByCondition, *agent);
    Node->InsertInWorld(false);
}
