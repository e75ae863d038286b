/*
 * Reads a bumper's settings from its defines and answers what a launch needs to know: where it
 * leads, how long the animations last and where the platform and magnet bones are in the world.
 * Registration puts the bumper in the shared list, reads the settings, looks up the magnet bone
 * and then adds the hint, which depends on both. The animation methods start or queue the clips
 * whose lengths and marker are queried here. Moving whoever is launched is left to the callers.
 */
#include "Objects/IT_Bumper.h"

#include "Animation/AnimationManager_K.h"
#include "Animation/PlayAnim_K.h"
#include "Animation/Skel_K.h"
#include "Flow/Defines.h"
#include "Flow/ScriptExternals_G.h"
#include "Flow/ScriptManager_G.h"
#include "Interface/ActionHelper_G.h"
#include "Movers/ObjectMove_K.h"
#include "Scene/Node_K.h"
#include "Vocabulary/Anims.h"
#include "Vocabulary/Names.h"

namespace {

constexpr float MostSetting = 1000;  ///< of a height or a speed factor

float ReadSetting(const DefineLine& line)
{
    // Keeps values from the defines within 0 to 1000: -5 becomes 0 and 5000 becomes 1000.
    return K_Clamp(line.Float(), 0, MostSetting);
}

/// Not among its brothers': each catapult has nodes of these names.
HandleTo<Node_K> FindBelow(const Node_K& node, std::string_view name)
{
    // A node without sons gives an empty handle, which makes ReadSettings switch a catapult to
    // inactive.
    return node.FirstSon ? node.FirstSon->FindByName(name) : HandleTo<Node_K>();
}

}  // namespace

void IT_Bumper::OnRegisterInGame(HandleTo<Game_K> game)
{
    LightVolAnimatedAgent_K::OnRegisterInGame(game);
    Node_K* const node = Node.Get();
    if (!node)
        return;
    All.Add(*this);
    ReadSettings(*node);

    const int magnet = gData.AnimationMgr->GetBoneNameIndex(K_NameCrc("MAGNET"));
    // The index by name says nothing about this node, so the bone is looked up in it too. If it is
    // missing, -1 tells AddHint to use a point above the node instead.
    MagnetBone       = ObjectMove_K::GetBoneOf(*node, magnet) ? magnet : -1;
    AddHint();
}

void IT_Bumper::ReadSettings(Node_K& node)
{
    // clang-format off
    static constexpr DefineKey<IT_Bumper> keys[] = {
        { "BUMPER_IMMEDIAT",        [](IT_Bumper& it, const DefineLine&) { it.Mode = BumperMode::Immediate; } },
        { "BUMPER_IMMEDIAT_NOLINK", [](IT_Bumper& it, const DefineLine&) { it.Mode = BumperMode::ImmediateNoLink; } },
        { "BUMPER_COMPRESSION",     [](IT_Bumper& it, const DefineLine&) { it.Mode = BumperMode::Compression; } },
        { "BUMPER_CATAPULTE",       [](IT_Bumper& it, const DefineLine&) { it.Mode = BumperMode::Catapult; } },
        { "COEF_SPEED_EJECTION",    [](IT_Bumper& it, const DefineLine& line) { it.Ejection.SpeedFactor = ReadSetting(line); } },
        { "COEF_SPEED_CANCEL",      [](IT_Bumper& it, const DefineLine& line) { it.Cancel.SpeedFactor = ReadSetting(line); } },
        { "HEIGHT_EJECTION",        [](IT_Bumper& it, const DefineLine& line) { it.Ejection.Height = ReadSetting(line); } },
        { "HEIGHT_CANCEL",          [](IT_Bumper& it, const DefineLine& line) { it.Cancel.Height = ReadSetting(line); } },
    };
    // clang-format on

    Ejection = { .Height = 1, .SpeedFactor = 3 };
    // Both launches get their defaults before the defines are read, so a key that is absent leaves
    // a usable value. This also empties the targets, which only a catapult fills again below.
    Cancel   = { .Height = 0.2f, .SpeedFactor = 1 };
    ReadDefines(GetObjectDefines(&node), keys, *this);
    // Read after the object's defines, so the node has the last word: with HEIGHT_EJECTION 2 on
    // the object and 3 on the node, the height is 3.
    ReadDefines(GetNodeDefines(&node), keys, *this);
    if (Mode != BumperMode::Catapult)
        return;
    Ejection.Target = FindBelow(node, "DESTINATION");
    Cancel.Target   = FindBelow(node, "CANCEL");
    // A catapult needs both places; with one of them missing it isn't left half working.
    if (!Ejection.Target || !Cancel.Target)
        Mode = BumperMode::Inactive;
}

void IT_Bumper::AddHint()
{
    constexpr float aboveNode = 0.05f;

    ActionHint hint{ .Owner = Node, .Bone = MagnetBone, .State = Mode == BumperMode::Catapult, .Gives = Reachable::Bumper };
    if (MagnetBone < 0)
        hint.Position = K_UpAxis * aboveNode;
    if (ActionHelper_G* const hints = ScriptMgr().ActionHints.Get())
        hints->AddHint(hint);
}

IT_Bumper* IT_Bumper::FindNearest(const Vec3f& position)
{
    IT_Bumper* nearest = nullptr;
    float      least   = 0;
    for (IT_Bumper* const bumper : All) {
        if (!bumper->Node || bumper->Node->Flags.Has(NodeFlag::OutOfWorld))
            continue;
        // Squared distances are enough for comparing. The test for null lets the first candidate
        // in, as least starts at 0 and nothing could be below it. On a tie the earlier one in the
        // list stays: of 4, 9 and 4 the first 4 wins. Null is returned if no bumper is in the
        // world.
        if (const float distance2 = Vec3f::DistanceSq(bumper->Node->GetWorldPosition(), position); !nearest || distance2 < least) {
            nearest = bumper;
            least   = distance2;
        }
    }
    return nearest;
}

Vec3f IT_Bumper::GetDestinationPos() const
{
    // Only a catapult has a target, so the other modes answer with their own place.
    const Node_K* const place = (Ejection.Target ? Ejection.Target : Node).Get();
    return place ? place->GetWorldPosition() : K_ZeroVector;
}

// ---- Its animations --------------------------------------------------------------------------------------------------

void IT_Bumper::PlayStart()
{
    PlayAnim(Anim::BumperStart);
}

void IT_Bumper::PlayLaunch()
{
    PlayAnim(Anim::BumperLaunch);
}

void IT_Bumper::QueueIdle()
{
    SetNextAnim(Anim::BumperIdle);
}

float IT_Bumper::GetLengthOf(Name_K anim) const
{
    const Animation_K* const animation = GetAnim(anim).Get();
    // A missing animation counts as 0 seconds, so callers get no sign that it wasn't found.
    return animation ? animation->Duration : 0;
}

float IT_Bumper::GetStartLength() const
{
    return GetLengthOf(Anim::BumperStart);
}

float IT_Bumper::GetLaunchLength() const
{
    return GetLengthOf(Anim::BumperLaunch);
}

bool IT_Bumper::IsLaunchPastMark() const
{
    const PlayAnim_K* const player = GetPlayAnim();
    // The layer's animation is tested for null first: an empty layer and a launch animation that
    // wasn't found would otherwise compare as equal. The time counts only while the launch is what
    // layer 0 plays, and it must be beyond the marker, not just at it.
    return player && player->GetLayer(0).Anim && player->GetLayer(0).Anim == GetAnim(Anim::BumperLaunch)
        && player->GetLayerTime(0) > GetAnimationMarkerTime(*this, Anim::BumperLaunch, Bone::Link);
}

// ---- Its bones ---------------------------------------------------------------------------------------------------------

bool IT_Bumper::GetPlatformTransform(Vec3f& position, Quat& rotation) const
{
    const Skel_K* const     skeleton = Node ? PlayAnim_K::FindSkeleton(*Node.Get()) : nullptr;
    const BoneNode_K* const platform = skeleton ? skeleton->GetBone(Bone::Link) : nullptr;
    // On false, position and rotation are left untouched, so the caller must look at the result
    // before using them.
    if (!platform)
        return false;
    // The bone's matrix is relative to the skeleton's node, so the node's own transform is applied
    // on top, for the point here and for the rotation in the same order below.
    position = Node->GetWorldMatrix().TransformPoint(platform->GetWorldMatrix().GetTranslation());
    rotation = Node->WorldRot * platform->WorldRotation;
    return true;
}

Vec3f IT_Bumper::GetMagnetWorldPoint() const
{
    const std::optional<Mat4x4> magnet = Node ? ObjectMove_K::GetBoneOf(*Node.Get(), MagnetBone) : std::nullopt;
    // The zero vector stands for no node or no magnet bone; it can't be told apart from a magnet
    // at the origin.
    return magnet ? Node->GetWorldMatrix().TransformPoint(magnet->GetTranslation()) : K_ZeroVector;
}
