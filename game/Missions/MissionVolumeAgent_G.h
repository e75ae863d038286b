#pragma once

#include "Missions/MissionPath.h"
#include "Missions/MissionSettings.h"
#include "Vocabulary/InstanceList.h"
#include "Vocabulary/MissionType.h"
#include "Volumes/VolumeDelayedStart_G.h"

class Creatures_G;

/// The place where a mission of a level begins. The name of its node says which mission ("MISSION_GOTO3"), its define
/// text how it starts and what follows it; below the node lie the mission's things, its marker, and volumes whose
/// animations show that it is open, started or won.
///
/// A volume without a record is out of order: it says so when it is read, and then does nothing.
class MissionVolumeAgent_G : public AgentClassOf<MissionVolumeAgent_G, VolumeDelayedStart_G> {
public:
    MissionVolumeAgent_G() { Kind.Set(AgentKind::MissionVolume); }
    ~MissionVolumeAgent_G() override { All.Remove(*this); }

    void Reset() override;
    void OnRegisterInGame(HandleTo<Game_K> game) override;
    void OnEnter(HandleTo<Agent_K> agent) override {}  ///< who is made in here starts nothing
    void OnLeave(HandleTo<Agent_K> agent) override;
    void DelayedStart(HandleTo<Agent_K> agent) override;
    /// In a ring that asks first: he needn't wait until it does, and may be asked again after a no.
    bool AwaitsButtonOf(const CreaturesMove_G& mover) const override;
    void OnButton(HandleTo<Agent_K> agent) override;

    // ---- All of them, in the order of their registration ---------------------------------------------------

    static const InstanceList<MissionVolumeAgent_G>& GetAll() { return All; }
    static MissionVolumeAgent_G*                     FindByMission(const MissionRecord* record);
    static MissionVolumeAgent_G*                     FindByTypeAndIndex(MissionType type, int index);
    static MissionVolumeAgent_G*                     FindByReference(int reference);  ///< see GetReference
    static MissionVolumeAgent_G*                     FindByNode(const Node_K* node);  ///< null for any other node

    static void ReadAllDefines();
    /// A reset has brought everything out, also what belongs to missions that don't run.
    static void HideWhatIsNotDue();
    /// Shows what is open and won now.
    static void RefreshAll();
    static void TryAutoStartAll();
    /// The player has landed from a jump point.
    static void StartOnJumpPointAll(HandleTo<Agent_K> agent);
    /// The first mission that the nose leads to.
    static bool FindSmellTarget(Vec3f& position);

    // ---- Starting ------------------------------------------------------------------------------------------

    /// Learns its mission, its settings and its sons; a mission that starts with its level starts now.
    void ReadDefines();
    /// Tests what the settings demand of the moment.
    virtual void RequestStart(HandleTo<Agent_K> agent);
    /// Forced: whether open or won, and without a question.
    void StartMission(bool forced);
    void TryAutoStart();
    void StartOnJumpPoint(HandleTo<Agent_K> agent);
    void TakePlayerHere(Creatures_G& player) const;

    // ---- What it is ----------------------------------------------------------------------------------------

    MissionType    GetType() const { return Type; }
    int            GetIndex() const { return Index; }  ///< among the level's missions of the type, from 0
    MissionRecord* GetRecord() const { return Record; }
    /// False for one that has left the world with all its things, since nobody may start it now.
    bool                   IsOffered() const { return IsInGame; }
    const MissionSettings& GetSettings() const { return Settings; }
    /// Stands for the volume in a console line; no later volume has the same.
    int GetReference() const { return Reference; }

    /// The numbers that the level gives the volume.
    struct Parameters {
        float Time      = 0;  ///< seconds of its limit in the hardest game; 0: none there
        float Param1    = 0;  ///< these mean what the type of mission makes of them
        int   Param2    = 0;
        int   Param3    = 0;
        float Param4    = 15;
        int   StartText = 0;  ///< shown when the start is requested; 0: none
        float Param6    = 0;
    };
    bool  HasTimeLimit() const { return Params.Time > 0; }
    float GetParam1() const { return Params.Param1; }
    // Larger in easier games.
    float GetTimeByDifficulty() const;
    float GetScaledParam4() const;

    // Pictures for the mission's page: material animations. Null past the end.
    int      CountIcons() const;
    Handle_K GetIcon(int index) const;

    // ---- Its sons ------------------------------------------------------------------------------------------

    /// Something to carry, and the end volume that it must be brought to, if any.
    struct Carriable {
        HandleTo<Agent_K> Agent;
        HandleTo<Node_K>  Zone;
    };
    static constexpr int MaxCarriables = 8;

    /// Volumes whose animations run once for a state of the mission.
    struct StateAnims {
        HandleTo<Node_K> Node;
        bool             Started = false;
    };

    struct Sons {
        StateAnims       Open, OpenNotWon, Win;
        HandleTo<Node_K> StartAnims, AbandonAnims;
        // Volumes that link groups of nodes.
        HandleTo<Node_K> HiddenByCutScenes, ShownByMission, HiddenByMission;

        HandleTo<Node_K>                     StartPoint;
        HandleTo<Node_K>                     Marker;
        bool                                 MarkerOnlyForHero = false;
        bool                                 MarkerOnlyForCook = false;
        MissionPath                          Path;  ///< the last spline
        HandleTo<Node_K>                     Ghost;
        DynArray_K<Carriable, MaxCarriables> Carriables;
    };
    const Sons& GetSons() const { return Known; }

    /// The first son of that name that is a spline; a path without a node when there is none.
    MissionPath FindSonObject(Name_K name) const;
    bool        IsMissionCarriable(const Agent_K* agent) const;

    void SetSonVolumesHidden(bool hidden);
    /// The nodes that the volume of that node links.
    static void SetNodeGroupHidden(const Node_K* group, bool hidden);
    static void SetNodeGroupHidden(const CollisionVol_K& group, bool hidden);
    /// Up to the first link that leads to none.
    static DynArray_K<Node_K*> GetLinkedNodes(const CollisionVol_K& volume);
    /// The creatures of a group zone wait outside the world, or come back. Nothing for any other node.
    static void SuspendGroupOf(const Node_K& node, bool suspended);

    void UpdateOpenAnims();
    void UpdateOpenNotWonAnims();
    void PlayWinAnims(bool jumpToEnd);
    void PlayStartAnims();
    void HastenStartAnims(float seconds);  ///< beyond what passes by itself
    void ResetAbandonAnims();
    void KillEnemiesIfWon();

private:
    bool AwaitsStop() const override;
    bool EndsRides() const override;
    void ReadParameters(const CollisionVol_K& volume);
    void CollectCarriables(Node_K* first);
    bool FindRecord();
    void ReadSon(Node_K& son);
    void ReadSonVolume(Node_K& son);
    void ReadSonPlace(Node_K& son);
    void StartWithLevel();
    void PassCheck();
    bool IsKeptOutOfThisMode() const;
    void LeaveWorld();

    static inline InstanceList<MissionVolumeAgent_G> All;

    MissionType     Type      = MissionType::None;
    int             Index     = 0;
    MissionRecord*  Record    = nullptr;
    int             Reference = 0;
    MissionSettings Settings;
    Parameters      Params;
    Sons            Known;
    bool            IsPlayerInside = false;
    bool            IsInGame       = true;
};
