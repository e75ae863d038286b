/*
 * Decides in each update which mission volumes show their turning marker, and gives the effect of
 * items as they are picked up. For each volume with a marker IsMarkerWanted judges, ShowMarker
 * sets turn, colour and opacity, and the characters its mission leads to are loaded ahead;
 * unwanted markers are taken out of the world. Pick-ups come through OnItemCollected, which
 * chooses by the item's class who gets life, a raft bonus or a change to the ball he rides. The
 * class keeps no state: whether a marker is visible is read from its node's OutOfWorld flag.
 */
#include "Missions/Mission_Global.h"

#include "Creatures/Player_G.h"
#include "CutScenes/RtcScriptAgent_G.h"
#include "Flow/Calm.h"
#include "Flow/LevelAgent_G.h"
#include "Flow/ScriptManager_G.h"
#include "Kernel/ClassManager_K.h"
#include "Missions/MissionSurroundings.h"
#include "Missions/MissionVolumeAgent_G.h"
#include "Movement/CreaturesMove_G.h"
#include "Objects/IT_BallWalkMove_G.h"
#include "Objects/IT_COLLECT_G.h"
#include "Objects/IT_Carrying.h"
#include "Progress/LevelData_G.h"
#include "Progress/MissionRecord.h"
#include "Rendering/Renderer_K.h"
#include "Scene/ObjectDatas_K.h"
#include "Vocabulary/MissionRules.h"
#include "Vocabulary/Names.h"

namespace {

// A full turn takes about 12.6 seconds.
constexpr float MarkerTurnSpeed = 0.5f;  // radians a second
constexpr Vec3f ReadyColor{ 1, 0.78f, 0.35f };
constexpr Vec3f PreventedColor{ 0.4f, 0.4f, 0.4f };

constexpr float RaftBonusTime  = 3;     // seconds
constexpr float RaftBonusPause = 1.5f;  // for who drifts from one that turns his steering round into the next
constexpr int   FullRefill     = 10000;

/// There is always a time to beat.
bool IsRunAgain(const MissionVolumeAgent_G& volume)
{
    return volume.GetSettings().StartEvenIfWon && GetDefineNumber(volume.GetNode().Get(), Rule::TimeToBeat, 0) > 0;
}

// A volume that isn't offered or is out of the world gets no marker, nor does any while a
// cut-scene has actors in its hands.
bool IsMarkerWanted(const MissionVolumeAgent_G& volume)
{
    if (!volume.IsOffered() || volume.GetNode()->Flags.Has(NodeFlag::OutOfWorld) || IsAnyRtcActorsHandedOver())
        return false;
    if (const Player_G* const player = ScriptMgr().GetPlayer()) {
        // The human cook is turned away by markers meant for the hero, anybody else by those meant
        // for the cook. Without a player neither rule hides anything.
        if (player->IsHumanCook() ? volume.GetSons().MarkerOnlyForHero : volume.GetSons().MarkerOnlyForCook)
            return false;
    }
    const MissionRecord& record = *volume.GetRecord();
    // A mission already won keeps its marker only if it may be started again and has a time to
    // beat.
    return record.IsOpen() && !record.IsStarted() && (!record.IsWon() || IsRunAgain(volume));
}

/// Between the eye and who stands at a mission, its mark would hide him, and what is written above.
float GetOpacityOfMarker(const Vec3f& place)
{
    constexpr float height = 0.4f, goneWithin = 0.5f, wholeFrom = 0.7f;

    const Node_K* const camera = gData.MainRdr->GetViewport(0).Camera.Get();
    if (!camera)
        return 1;
    // Measured to a point 0.4 above the marker's place. At a distance of 0.6 the opacity is (0.6 -
    // 0.5) / 0.2 = 0.5; below 0.5 it is 0, from 0.7 on it is 1.
    const float distance = Vec3f::Distance(camera->GetWorldPosition(), place + K_UpAxis * height);
    return K_Clamp((distance - goneWithin) / (wholeFrom - goneWithin), 0, 1);
}

void ShowMarker(Node_K& marker, const MissionVolumeAgent_G& volume, const Quat& turn)
{
    // Inserted just when it is out, as this runs in each frame while the marker is wanted.
    if (marker.Flags.Has(NodeFlag::OutOfWorld))
        marker.InsertInWorld(false);
    marker.SetWorldRotation(turn);
    marker.UpdateTransform();
    if (!marker.ObjectDatas)
        return;
    marker.ObjectDatas->SetColorRGB(volume.GetSettings().IsPrevented() ? PreventedColor : ReadyColor);
    marker.ObjectDatas->SetAlpha(GetOpacityOfMarker(marker.GetWorldPosition()));
}

/// Else it would be dark while he is loaded.
void LoadAhead(const std::string& level, const std::string& character)
{
    ScriptManager_G& scripts = ScriptMgr();
    const int        index   = scripts.FindCharacterIndexById(K_NameCrc(character));
    // An empty level name means that the mission stays in the present one. For another level
    // nothing is loaded here.
    const bool       isHere  = level.empty() || scripts.FindLevelQuietly(level) == scripts.CurrentLevel.Get();
    if (index >= 0 && isHere && !scripts.IsCharacterLoaded(character) && CanHeActNow())
        scripts.QueueCharacterLoad(index, false, false);
}

void GiveLife(CreaturesMove_G& collector, int points)
{
    collector.TriggerIngameDialog(TalkEvent::CollectLife);
    ScriptMgr().Life.AddLife(points);
}

void GiveRaftBonus(Name_K item, Player_G::RaftBonuses& bonus)
{
    switch (item) {
    case K_NameCrc("IT_SPEEDRAFT"): bonus.Speed = RaftBonusTime; break;
    case K_NameCrc("IT_MAGNETRAFT"): bonus.Magnet = RaftBonusTime; break;
    case K_NameCrc("IT_INVERTRAFT"):
        // The value has to run on below 0 for this: 3 seconds of effect, then 1.5 of rest. At 1 or
        // at -1 a further item changes nothing, while speed and magnet are set to 3 again each
        // time.
        if (bonus.Invert <= -RaftBonusPause)
            bonus.Invert = RaftBonusTime;
        break;
    }
}

void GiveBallBonus(Name_K item, IT_BallWalkMove_G& ball)
{
    switch (item) {
    case K_NameCrc("BALL_FREINE"): ball.StartBrake(); break;
    case K_NameCrc("BALL_GLISSE"): ball.StartSlide(); break;
    case K_NameCrc("BALL_BOOST"): ball.StartBoost(); break;
    }
}

}  // namespace

void Mission_Global::Update(float dt, bool paused)
{
    IT_Carrying::DropAllUnsupported();
    // Taken from the level's time and not added up, so all markers turn in step, and one that
    // reappears has the same angle as the others. At 2 seconds it is 1 radian.
    const Quat turn = Quat::SetAxisAngle(ScriptMgr().LevelAgent->LevelTime * MarkerTurnSpeed, K_UpAxis);
    for (const MissionVolumeAgent_G* const volume : MissionVolumeAgent_G::GetAll()) {
        Node_K* const marker = volume->GetSons().Marker.Get();
        if (!marker || !volume->GetRecord()->IsOnPC())
            continue;
        if (IsMarkerWanted(*volume)) {
            ShowMarker(*marker, *volume, turn);
            const MissionSettings& settings = volume->GetSettings();
            // Both ways on are looked at: the change at the start of the mission and the one after
            // a win.
            LoadAhead(settings.ChangeLevel, settings.ChangeCharacter);
            LoadAhead(settings.NextIfWon.Level, settings.NextIfWon.Character);
        } else if (!marker->Flags.Has(NodeFlag::OutOfWorld)) {
            marker->RemoveFromWorld(false);
        }
    }
}

void Mission_Global::OnItemCollected(IT_COLLECT_G& item, Creatures_G* collector)
{
    CreaturesMove_G* const mover = collector ? collector->GetCreatureMover() : nullptr;
    if (!mover)
        return;

    // Life goes to whatever creature has a mover, raft bonuses just to a player, and that test is
    // what makes the cast to Player_G valid.
    const Name_K itemClass = gData.ClassMgr->GetClassRecord(item.GetHandle())->Class;
    if (itemClass == K_NameCrc("IT_LIFE") || itemClass == K_NameCrc("IT_LIFE_PIPE"))
        GiveLife(*mover, 1);
    else if (itemClass == K_NameCrc("IT_LIFEFULL"))
        GiveLife(*mover, FullRefill);
    else if (collector->IsPlayer())
        GiveRaftBonus(itemClass, static_cast<Player_G*>(collector)->RaftBonus);
    TellAboutFirst(item.GetNode().Get(), item);

    // Stands apart from the choice above, so who rides a ball gets its effect whatever the item
    // did there.
    if (IT_BallWalkMove_G* const ball = mover->IsOnBall() ? mover->GetRiddenBall() : nullptr)
        GiveBallBonus(itemClass, *ball);
}
