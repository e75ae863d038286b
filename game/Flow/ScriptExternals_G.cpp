/*
 * Answers questions of level data and scripts about worlds, cut-scenes, agents, splines and
 * animation markers, and starts cut-scenes by name. PlayRtcByName checks the name, finds the
 * level's game, reuses the cut-scene's slot or takes the next one, and hands console lines over
 * for loading and playing. The functions keep no state of their own: they read the managers in
 * gData and the objects passed in. A miss comes back as null, false, 0, -1 or an empty optional,
 * so callers must test the answer.
 */
#include "Flow/ScriptExternals_G.h"

#include "Agents/AnimatedAgent_K.h"
#include "Agents/RtcAgent_K.h"
#include "Animation/Animation_K.h"
#include "Animation/PlayAnim_K.h"
#include "Flow/Lines.h"
#include "Flow/ScriptManager_G.h"
#include "Games/GameManager_K.h"
#include "Games/Game_K.h"
#include "Kernel/ClassManager_K.h"
#include "Kernel/Console_K.h"
#include "Progress/LevelData_G.h"
#include "Scene/Geometry/LodData_K.h"
#include "Scene/Geometry/Lod_K.h"
#include "Scene/Geometry/Spline_K.h"
#include "Scene/World_K.h"

namespace {

constexpr int    MarkerMessage = 11;
constexpr size_t MaxStarParts  = 8;

// Takes the difference of two positions a hundredth of the length to either side, clamped to the
// spline. Share 0.5 compares 0.49 with 0.51, share 0 compares 0 with 0.01, and share 1 compares
// 0.99 with 1, so the ends still give a direction.
template <class PositionAt>
bool GetDirection(float share, Vec3f& direction, PositionAt positionAt)
{
    constexpr float step = 0.01f;
    const float     from = share < step ? 0 : share - step;
    const float     to   = share > 1 - step ? 1 : share + step;
    direction            = positionAt(to) - positionAt(from);
    return direction.SafeNormalize();
}

}  // namespace

// ---- Cut-scenes --------------------------------------------------------------------------------------

HandleTo<World_K> FindWorldByName(std::string_view name)
{
    return HandleTo<World_K>(gData.ClassMgr->FindObject(K_NameCrc(name), K_NameCrc("WORLD_K")));
}

Game_K* FindGameByWorldName(std::string_view name)
{
    const HandleTo<World_K> world = FindWorldByName(name);
    return world ? gData.GameMgr->GetGame(gData.GameMgr->FindGameOfWorld(world)) : nullptr;
}

bool CheckRtcIsListed(const std::string& cutScene, const std::string& level)
{
    // The quiet search keeps an unknown level from printing a line of its own before the one
    // below.
    const LevelData_G* data = ScriptMgr().FindLevelQuietly(level);
    if (data && data->FindCutScene(K_NameCrc(cutScene)) >= 0)
        return true;
    Console_K::PrintError("Unkown RTC %s in World %s", cutScene.c_str(), level.c_str());
    return false;
}

// The game counts its agents from 0, so the agent at index 2 answers slot 3, and 0 stays free for
// a miss. Empty places are passed over but keep their number.
int FindRtcSlot(const Game_K& game, std::string_view cutScene)
{
    for (int index = 0; index < game.GetRtcAgentCount(); ++index) {
        if (const RtcAgent_K* agent = game.GetRtcAgent(index); agent && agent->GetRtcName() == K_NameCrc(cutScene))
            return index + 1;
    }
    return 0;
}

// The load line must stand between the opening and the closing of the file that it names.
void QueueRtcLoad(const std::string& cutScene, const std::string& level, int slot)
{
    Console_K&        console = *gData.Cons;
    const std::string file    = "RTC\\" + cutScene;
    console.InterpretLine(Lines::PrintFreeMem());
    console.InterpretLine(Lines::OpenBF(file));
    console.InterpretLine(Lines::PrintFreeMem());
    console.InterpretLine(Lines::SetRtc(level, slot));
    console.InterpretLine(Lines::LoadRtc(level, slot, file));
    console.InterpretLine(Lines::CloseBF());
    console.InterpretLine(Lines::PrintFreeMem());
}

// The dummy's line goes out before the play line, even with an empty name, since it concerns the
// cut-scene that is about to start.
void QueueRtcPlay(const std::string& level, int slot, const std::string& fatherDummy)
{
    Console_K& console = *gData.Cons;
    console.InterpretLine(Lines::SetRtcFatherDummy(fatherDummy));
    console.InterpretLine(Lines::PrintFreeMem());
    console.InterpretLine(Lines::PlayRtc(level, slot));
    console.InterpretLine(Lines::PrintFreeMem());
}

bool PlayRtcByName(std::string cutScene, std::string level, std::string fatherDummy)
{
    if (ScriptMgr().Debug.CheatNoRtc || !CheckRtcIsListed(cutScene, level))
        return false;
    gData.Cons->Execute(Lines::PrintFreeMem());
    const Game_K* game = FindGameByWorldName(level);
    if (!game)
        return false;

    // A cut-scene that is loaded already plays from its slot without a second load. Otherwise it
    // goes behind the last one: with two agents in the game, it gets slot 3.
    int slot = FindRtcSlot(*game, cutScene);
    if (slot == 0) {
        slot = game->GetRtcAgentCount() + 1;
        QueueRtcLoad(cutScene, level, slot);
    }
    QueueRtcPlay(level, slot, fatherDummy);
    return true;
}

bool IsCutscenePlaying()
{
    for (int index = 0; index < gData.GameMgr->GetGameCount(); ++index) {
        const Game_K* game = gData.GameMgr->GetGame(index);
        for (int slot = 0; game && slot < game->GetRtcAgentCount(); ++slot) {
            const RtcAgent_K* agent = game->GetRtcAgent(slot);
            // The flag alone isn't enough: an agent whose time has reached its duration counts as
            // finished even while the flag is still set.
            if (agent && agent->AgentFlags.Has(AgentFlag::CutSceneRuns) && agent->GetTime() < agent->GetDuration())
                return true;
        }
    }
    return false;
}

// ---- Agents and objects ------------------------------------------------------------------------------

bool IsAgentOfClass(const Node_K* node, Name_K classId)
{
    const ClassManager_K::ClassRec* record = node && node->AgentHdl ? gData.ClassMgr->GetClassRecord(node->AgentHdl) : nullptr;
    if (!record)
        return false;
    // The record of a cloned agent names the clone's own class, so the class that it was cloned
    // from is compared as well.
    Name_K source = 0;
    gData.ClassMgr->GetCloneSource(*record, source);
    return record->Class == classId || source == classId;
}

bool GetSplineDirection(const Spline_K& spline, const Node_K& node, float share, Vec3f& direction)
{
    return GetDirection(share, direction, [&](float at) { return spline.WorldPositionAtDistance(node, at); });
}

// Unlike the version with a node, this one answers in the spline's own space.
bool GetSplineDirectionLocal(const Spline_K& spline, float share, Vec3f& direction)
{
    return GetDirection(share, direction, [&](float at) { return spline.PositionAtDistance(at); });
}

float GetAnimationMarkerTime(const AnimatedAgent_K& agent, Name_K animation, int track)
{
    const Animation_K* anim   = agent.GetAnim(animation).Get();
    const PlayAnim_K*  player = agent.GetPlayAnim();
    if (!anim || !player || player->GetLayer(0).Speed == 0)
        return -1;
    const float time = anim->FindMessageTime(MarkerMessage, track, 0);
    // A marker at 3 seconds with layer 0 at speed 1.5 is reached after 2 seconds. The speed is
    // that of the layer now, whichever animation plays on it.
    return time < 0 ? -1 : time / player->GetLayer(0).Speed;
}

float GetAnimationProgressAfterMarker(const AnimatedAgent_K& agent, Name_K animation, int track)
{
    const float marker = GetAnimationMarkerTime(agent, animation, track);
    if (marker <= 0)
        return -1;
    // A marker above 0 proves that there is a player, so the pointer needs no test of its own.
    const PlayAnim_K&  player  = *agent.GetPlayAnim();
    const Animation_K* current = player.GetLayer(0).Anim.Get();
    const float        time    = player.GetLayerTime(0);
    if (!current || current != agent.GetAnim(animation).Get() || time < marker)
        return -1;
    // With the marker at 2, the end at 6 and the time at 3, the answer is 0.25. A marker at or
    // behind the end leaves no way to divide by, and counts as done.
    return current->Duration > marker ? (time - marker) / (current->Duration - marker) : 1;
}

std::optional<HudCorners> GetLodHudCorners(const Lod_K& lod)
{
    const auto find = [&](std::string_view name, Vec3f& corner) {
        // Each search starts anew from the first sphere, so the corners may stand in any order in
        // the object.
        int                at     = 0;
        const ColSphere_K* sphere = lod.NextSphere(at, { K_NameCrc(name) });
        if (sphere)
            corner = { sphere->Sphere.x, sphere->Sphere.y, sphere->Sphere.z };
        return sphere != nullptr;
    };
    HudCorners corners;
    if (find("HUD_TL", corners.TopLeft) && find("HUD_TR", corners.TopRight) && find("HUD_BL", corners.BottomLeft))
        return corners;
    return {};
}

void UpdateNodeGroundLight(Node_K& node, Node_K* lightSource, float dt)
{
    if (auto* data = dynamic_cast<LodData_K*>(node.ObjectDatas); data && lightSource)
        data->UpdateGroundLight(node, *lightSource, dt);
}

// The parts are views into the caller's text, which must outlive them. "A*" gives "A" and an empty
// part, and an empty text gives one empty part.
std::vector<std::string_view> SplitStarList(std::string_view text)
{
    std::vector<std::string_view> parts;
    // The 1 keeps room for the rest, which is added after the loop with whatever stars it still
    // holds.
    for (size_t star; parts.size() + 1 < MaxStarParts && (star = text.find('*')) != std::string_view::npos;) {
        parts.push_back(text.substr(0, star));
        text.remove_prefix(star + 1);
    }
    parts.push_back(text);
    return parts;
}
