#pragma once

#include "Base/Maths_K.h"
#include "Kernel/Handle_K.h"
#include "Vocabulary/MenuMode.h"
#include "Vocabulary/Texts.h"

#include <optional>
#include <string>
#include <vector>

class IT_Carrying;
class MissionTemplate_G;
struct MissionRecord;
struct MissionSettings;

/// From a win to the next thing to do: he cheers, a scene and a card tell what he has achieved, and the game goes on, here or
/// elsewhere. "From a win to the next task" in docs/ARCHITECTURE.md tells it in order, with the console lines that lead on.
class AfterMission {
public:
    /// The mission manager's.
    static AfterMission& Get();

    enum class Stage {
        Playing,   ///< what is still to be told waits until he can act
        Cheering,  ///< who has won comes to his feet, and cheers
        Closing,   ///< film, scene and card, until the line "ContinueAfterMission"
        Moving,    ///< he is put elsewhere, or another one comes in his place
    };
    Stage GetStage() const { return Now; }
    /// Nothing should happen to the player before that has come to its end.
    bool IsUnderWay() const { return Now != Stage::Playing; }

    void Update(float dt, bool isBlocked);

    // ---- The way, from stage to stage ------------------------------------------------------------------------

    void Begin(MissionTemplate_G& won);
    /// Queues the continuation. Once for each result: its card may also come after it.
    static void GoOn(const MissionRecord* record);
    /// The continuation has come: films, a scene, another place, the next mission.
    void Continue(MissionRecord* record);
    /// Until a player is there: see End.
    void Move();
    /// The heroes of a match are shown with its result.
    void ShowHonours() { Now = Stage::Closing; }
    /// He is there, or tries again.
    void End();

    // ---- What others ask and tell ------------------------------------------------------------------------------

    /// He has brought it, and keeps it: he holds it up when he cheers, and then it is gone.
    void SetTrophy(IT_Carrying& thing);
    void PutTrophyAway();
    /// In a cup, to who cheers: the cards that follow are the next player's.
    static void TellTimeOfTurn(const MissionTemplate_G& mission);
    /// The notice that praises him stays until he has read it, or presses a button; then he has cheered enough.
    void AwaitReader(int praise) { Cheer.Praise = praise; }
    /// A card comes as soon as gameplay isn't blocked.
    bool IsCardDue() const { return !LateCards.empty(); }
    /// To who has skipped a scene, or comes back to a saved game: as soon as he can move, and unless a mission has told it.
    void TellTaskAgain() { IsTaskDue = true; }

    void OnPlayLevel() { IsTaskDue = false; }
    void OnLevelStarted();      ///< the card of a game that is won
    bool HidesLoadingScreen();  ///< once after the game was won

private:
    void        UpdateCheer(float dt);
    void        EndCheer();
    static bool IsAnyClosing();
    void        Close(MissionTemplate_G& mission);
    void        CloseInStory(MissionTemplate_G& mission);
    void        ContinueAtVolume(MissionTemplate_G& mission, const MissionSettings& settings);
    bool        GoToDestination(MissionTemplate_G& mission, const MissionSettings& settings);
    void        PostponeCard(MissionTemplate_G& mission, bool leavesLevel);
    void        ShowLateCards();
    void        ShowWayOn();
    void        TellTask();

    Stage Now = Stage::Playing;

    // Cheering
    struct {
        std::vector<MissionRecord*> Missions;  ///< one, or all that he has won at once
        int                         Player   = 0;
        float                       Patience = 0;  ///< seconds in which he may still come to his feet
        bool                        HasBegun = false;
        bool                        IsEncore = false;  ///< who has won a whole level cheers twice, before its card covers him
        int                         Praise   = TextId::None;
    } Cheer;
    HandleTo<IT_Carrying> Trophy;

    // Playing
    struct LateCard {
        MissionRecord*           Record;
        MenuMode                 Menu;
        std::vector<std::string> Lines;  ///< that come after it
    };
    std::vector<LateCard> LateCards;          ///< "ASKFORSAVEAFTER"
    std::optional<Vec3f>  CheeredAt;          ///< from there he still looks at the player
    bool                  IsTaskDue = false;  ///< nobody has told him what to do between two missions

    struct {
        MissionRecord* Record       = nullptr;  ///< its card comes in the next level
        bool           HidesLoading = false;
    } GameWon;
};
