/*
 * Reads keyword lines in the defines of a node and of its object, either into an ActionDefines
 * record or as actions carried out on the node. Each use has its own table of keywords and
 * handlers, which is handed to ReadDefines along with the lines and the target. The object's text
 * goes first and the node's own second, so a value given by both ends up as the node's. The sphere
 * lookups at the end are separate and give the volume in which an action reaches the node.
 */
#include "Objects/ActionDefines.h"

#include "Agents/VolumeAgent_K.h"
#include "Animation/AnimFrame_K.h"
#include "Flow/Defines.h"
#include "Flow/ScriptExternals_G.h"
#include "Flow/ScriptManager_G.h"
#include "Kernel/ClassManager_K.h"
#include "Objects/GameParticleMgr_G.h"
#include "Progress/LevelData_G.h"
#include "Scene/Geometry/CollisionVol_K.h"
#include "Scene/Geometry/Lod_K.h"
#include "Scene/Geometry/Mesh_K.h"
#include "Scene/Node_K.h"
#include "Vocabulary/Names.h"
#include "Vocabulary/Sounds.h"

namespace {

// ---- Keywords --------------------------------------------------------------------------------------------

template <ActionKind Action>
void Answers(ActionDefines& defines, const DefineLine&)
{
    // The kind is a template argument, so a keyword without values needs just a row in the table.
    // Two words may share a kind, as STOMP and SMASH do.
    defines.Actions.Set(Action);
}

template <CarryKind Use>
void ServesAs(ActionDefines& defines, const DefineLine&)
{
    defines.Uses.Set(Use);
}

void ReadStick(ActionDefines& defines, const DefineLine& line)
{
    defines.Actions.Set(ActionKind::Stick);
    defines.Uses.Set(CarryKind::Stick);
    // A line without a value still sets both flags and leaves the reach from an earlier line
    // alone.
    if (line.Has())
        defines.StickReach = line.Float();
}

void ReadChili(ActionDefines& defines, const DefineLine& line)
{
    // The two values are independent: a line with one number changes the first and keeps the
    // second.
    defines.Uses.Set(CarryKind::Chili);
    for (const int value : { 0, 1 })
        if (line.Has(value))
            defines.ChiliValues[value] = line.Float(value);
}

void ReadText(ActionDefines& defines, const DefineLine& line)
{
    if (line.Has(0))
        defines.TextId = line.Int(0);
    // Unlike TextId, the time is written by each such line, so one without a second value puts it
    // back to -1.
    defines.TextTime = line.FloatOr(-1, 1);
}

void ReadRadiusFactor(ActionDefines& defines, const DefineLine& line)
{
    if (line.Has())
        defines.RadiusFactor = line.Float();
}

// A row holds a handler or a pointer to a bool member. DONTNEEDSAVE needs a handler because it
// clears its member, which lets a node undo the NEEDSAVE of its object.
constexpr DefineKey<ActionDefines> ActionKeys[] = {
    { "STOMP", &Answers<ActionKind::Stomp> },
    { "SMASH", &Answers<ActionKind::Stomp> },
    { "SPIN", &Answers<ActionKind::Spin> },
    { "TACLE", &Answers<ActionKind::Dash> },
    { "DASH", &Answers<ActionKind::Dash> },
    { "JUMP", &Answers<ActionKind::Jump> },
    { "STONE", &Answers<ActionKind::Stone> },
    { "BOMB", &Answers<ActionKind::Bomb> },
    { "BREAK_HITCALLBACK", &Answers<ActionKind::HitCallback> },
    { "CHARGE", &Answers<ActionKind::Charge> },
    { "ACTION", &Answers<ActionKind::Action> },
    { "PUNCH", &Answers<ActionKind::Punch> },
    { "TESTCOL", &Answers<ActionKind::NeedsSight> },
    { "WALK", &ServesAs<CarryKind::Walk> },
    { "HIDE", &ServesAs<CarryKind::Hide> },
    { "FLY", &ServesAs<CarryKind::Fly> },
    { "LIGHT", &ServesAs<CarryKind::Light> },
    { "STOLEN", &ServesAs<CarryKind::Stolen> },
    { "SMALL", &ServesAs<CarryKind::Small> },
    { "SHIELD", &ServesAs<CarryKind::Shield> },
    { "ANYDIRECTION", &ServesAs<CarryKind::AnyDirection> },
    { "BATON", &ReadStick },
    { "CHILI", &ReadChili },
    { "TT", &ReadText },
    { "COEFRAYON", &ReadRadiusFactor },
    { "NEEDACTIVATION", &ActionDefines::NeedsActivation },
    { "HIDDEN", &ActionDefines::Hidden },
    { "NEEDSAVE", &ActionDefines::NeedsSave },
    { "DONTNEEDSAVE", [](ActionDefines& defines, const DefineLine&) { defines.NeedsSave = false; } },
};

// ---- Break actions -----------------------------------------------------------------------------------------

template <class Action>
void ForEachSonVolume(const Node_K& node, Action action)
{
    // Visits direct sons only, and skips those whose agent is no volume agent or has no volume.
    // The next brother is read after the action has run, so an action must not unlink the son it
    // is given.
    for (const Node_K* son = node.FirstSon; son; son = son->NextBrother)
        if (auto* const volume = dynamic_cast<VolumeAgent_K*>(son->AgentHdl.Get()); volume && volume->GetVolume())
            action(*volume);
}

void PlayEffect(Node_K& node, const DefineLine& line)
{
    const Vec3f position = node.GetWorldPosition();
    if (GameParticleMgr_G* const particles = ScriptMgr().Particles.Get())
        particles->PlayEffect(line.Name(), &node, false, &position);
}

void PlayOwnSound(Node_K& node, const DefineLine&)
{
    if (node.AgentHdl)
        node.AgentHdl->PlaySound(0, SoundInWorld);
}

void Hide(Node_K& node, const DefineLine&)
{
    node.RemoveFromWorld(false);
}

void StartAnims(Node_K& node, const DefineLine&)
{
    ForEachSonVolume(node, [](VolumeAgent_K& volume) { volume.Trigger(); });
}

// The counterpart of StartAnims for restoring: each animation is put at its last moment instead of
// being played, so one with a duration of 2 is set to time 2.
void EndAnims(Node_K& node, const DefineLine&)
{
    ForEachSonVolume(node, [](VolumeAgent_K& volume) {
        for (const LinkTo<AnimFrame_K>& anim : volume.GetVolume()->Anims)
            if (anim)
                anim->SetTime(anim->Duration);
    });
}

void ShowText(Node_K& node, const DefineLine& line)
{
    // The text depends on the class of the node's agent, so without a class record nothing is
    // shown.
    if (const auto* const record = gData.ClassMgr->GetClassRecord(node.AgentHdl))
        ShowTextInfoOnce(record->Class, line.Int(), ScriptMgr().CollectableMarks);
}

void PlayCutScene(Node_K&, const DefineLine& line)
{
    const LevelData_G* const   level = ScriptMgr().CurrentLevel.Get();
    const CutSceneEntry* const entry = level ? level->GetCutScene(level->FindCutScene(line.Name())) : nullptr;
    // An entry can only come from a level, so level needs no test of its own here. Entries of
    // another mode than InGame are passed over.
    if (entry && entry->Mode == CutSceneMode::InGame)
        PlayRtcByName(line.Text(), level->WorldName);
}

// "TT" is also a row of ActionKeys: there the line fills the record, here it shows the text.
constexpr DefineKey<Node_K> ObjectActions[] = {
    { "PLAYFX", &PlayEffect }, { "PLAYSOUND", &PlayOwnSound }, { "HIDE", &Hide }, { "STARTANIM", &StartAnims }, { "TT", &ShowText },
};
constexpr DefineKey<Node_K> NodeActions[]     = { { "PLAYRTC", &PlayCutScene } };
// Only what leaves a lasting mark is listed. Effects, sounds and texts would otherwise play again
// on restoring, and STARTANIM leads to EndAnims for the same reason.
constexpr DefineKey<Node_K> RestoredActions[] = { { "HIDE", &Hide }, { "STARTANIM", &EndAnims } };

}  // namespace

void ParseActionDefines(const UserDefine_K& text, ActionDefines& defines)
{
    ReadDefines(GetDefines(&text), ActionKeys, defines);
}

// Flags that were in the record before the call stay in it and are part of the answer, so pass a
// fresh record to get this node's actions alone.
FlagSet<ActionKind> ReadActionDefines(const Node_K& node, ActionDefines& defines)
{
    ReadDefines(GetObjectDefines(&node), ActionKeys, defines);
    ReadDefines(GetNodeDefines(&node), ActionKeys, defines);
    return defines.Actions;
}

void DoBreakActions(Node_K& node, bool restore)
{
    // Restoring skips the node's own defines, so no cut-scene starts again.
    if (restore)
        return ReadDefines(GetObjectDefines(&node), RestoredActions, node);
    ReadDefines(GetObjectDefines(&node), ObjectActions, node);
    ReadDefines(GetNodeDefines(&node), NodeActions, node);
}

// None when the node has no object, when the object carries no collision shapes, or when no sphere
// has that name.
std::optional<Vec4f> FindObjectSphere(const Node_K& node, Name_K name)
{
    const auto* const shapes = dynamic_cast<const ColShapes*>(node.Object);
    if (!shapes)
        return {};
    const auto* const sphere = std::ranges::find(shapes->Spheres, name, &ColSphere_K::Id);
    return sphere == shapes->Spheres.end() ? std::nullopt : std::optional(sphere->Sphere);
}

Vec4f GetActionSphere(const Node_K& node, bool orBody)
{
    std::optional<Vec4f> sphere = FindObjectSphere(node, K_NameCrc("ACTION"));
    // The body sphere is tried only for a LOD object; a plain mesh without "ACTION" goes straight
    // to the node's bounds, even with orBody.
    if (!sphere && orBody && node.Object && node.Object->Type == GeometryType::Lod)
        sphere = FindObjectSphere(node, Names::BodySphere);
    if (!sphere)
        return node.BSphere;
    // Spheres found by name are in the node's space, so the centre goes through the world matrix,
    // while BSphere above is returned as it stands.
    const Vec3f centre = node.GetWorldMatrix().TransformPoint(sphere->ToVec3());
    return { centre.x, centre.y, centre.z, sphere->w };
}
