#pragma once

#include "Agents/RtcAgent_K.h"
#include "Base/Maths_K.h"
#include "CutScenes/RtcCommand.h"
#include "Vocabulary/Messages.h"

#include <array>
#include <vector>

class ParticlesAgent_K;
class RtcScripted_G;
class Skel_K;
enum class CutSceneMode : int;

/// Runs a cut-scene of the game, and does what the instructions on its tracks say.
///
/// Those at its very beginning are its script: commands that run one after the other, some of which wait for their end.
/// Of the later ones, most act when their time has come; the others join the script.
///
///     Start --(lines of dialogue are loaded)--> BeginPlaying --> ENDOFRTC, the end of the tracks, or Skip --> EndCutScene
///
/// While the player only watches, the console's queue waits. What is left of the script at the end is run at once.
class RtcScriptAgent_G : public AgentClassOf<RtcScriptAgent_G, RtcAgent_K> {
public:
    void Init() override;
    void OnUnRegisterFromGame(HandleTo<Game_K> game) override;
    /// Its level is left: it lets go of console and picture, and the rest of its script never happens.
    void BreakOff();

    void Start(int viewport) override;
    void EndCutScene() override;
    void Release() override;

    void OnRtcMessage(const CollectedMessage& message, bool silent) override;
    void OnRtcObjectMessage(const CollectedMessage& message, bool silent) override;

    /// Goes on up to the next command that waits; with flush, through all that is left.
    void        RunScript(bool flush = false);
    RtcCommand& AppendCommand(const RtcCommand& command) { return Script.emplace_back(command); }

    /// Among the allies and the nodes of their world, the cut-scene's own cast, and the players. A miss is printed.
    HandleTo<Node_K> FindActor(Name_K name, bool friendsFirst) const;

    /// It is a film of its own: the hero and his camera rest.
    bool HasNoEndInstruction() const { return !HasInstruction(MsgRtcEnd, 0); }
    bool IsSkipAhead() const { return HasInstruction(MsgRtcSkip, GetTime()); }
    bool IsScriptPlaying() const { return Playing; }
    bool HasHandedActorsOver() const { return ActorsHandedOver; }
    bool IsMissionRequested() const { return MissionRequested; }
    /// It has played, and only waits for the line that shuts it: the player may act.
    bool IsOver() const { return Over; }

    /// It gets MsgCutSceneOver.
    void AddEndListener(HandleTo<Agent_K> listener);

    bool ShutsAtEnd = true;  ///< else it stays loaded, and can be started again

    void ContinueBehavior();
    void SkipBehavior();
    void TextDoneBehavior();
    void ArrivalBehavior();
    void FxBehavior();
    void BeginBehavior();

    static constexpr const BehaviorHandler& Arrival = K_OnMessage<MsgWalkerArrived, &RtcScriptAgent_G::ArrivalBehavior, EventRunningRtc>;
    static constexpr const BehaviorHandler& Begin   = K_OnMessage<MsgBeginCutScene, &RtcScriptAgent_G::BeginBehavior>;

    static constexpr BehaviorList OwnBehaviors{
        &K_OnMessage<MsgContinueScript, &RtcScriptAgent_G::ContinueBehavior, EventRunningRtc>,
        &K_OnMessage<MsgSkipCutScene, &RtcScriptAgent_G::SkipBehavior, EventRunningRtc>,
        &K_OnMessage<MsgTextDone, &RtcScriptAgent_G::TextDoneBehavior, EventRunningRtc>,
        &Arrival,
        &K_OnMessage<MsgStartEffect, &RtcScriptAgent_G::FxBehavior, EventRunningRtc>,
        &Begin,
    };

private:
    static constexpr float ScriptTime = 0.001f;  ///< seconds: instructions up to here are the script
    static constexpr float UsualBlend = 0.75f;
    static constexpr float UsualFocus = 50;  ///< distance, for the depth of field

    RtcScripted_G& GetScripted() const;

    // ---- Beginning and end: RtcScriptAgent_G.cpp -------------------------------------------------------

    bool IsWatched() const;  ///< else it runs beside the game
    void SetUpCast();
    void BeginPlaying();
    void QuietGame();
    void TakeViewport();
    void Skip();
    void FinishWalks();
    void StopPlaying();
    void GiveGameBack();
    void RememberViews();
    void ReleasePlayers();
    void ReleaseDirected();
    void QueueShutLines() const;
    void HandOverActors(bool take);
    void HandOverHero(bool take);

    CutSceneMode Mode{};  ///< as the level lists it; one that isn't listed is watched
    bool         ChecksHandlesAsynch = false;
    bool         Playing             = false;
    bool         Ended               = true;
    bool         Over                = false;
    bool         Skipping            = false;
    bool         SkipAllowed         = true;
    bool         MissionRequested    = false;
    bool         ActorsHandedOver    = false;
    bool         WasOnScreen         = true;  ///< its game, at the start

    std::vector<HandleTo<Agent_K>> EndListeners;

    /// How a player stood at the start, and where his view led.
    struct ViewBefore {
        Vec3f Place, Forward, Direction;
        bool  OnPerch = false;
    };
    std::vector<ViewBefore> ViewsBefore;

    // ---- From instructions to commands: RtcScriptAgent_Instructions.cpp --------------------------------

    bool             HasInstruction(int id, float from) const;
    bool             ActAtOnce(const CollectedMessage& message, bool silent);
    bool             QueueOrRun(const CollectedMessage& message, bool silent);
    void             Queue(const CollectedMessage& message);
    void             Schedule(RtcCommand command, const CollectedMessage& message, bool silent);
    void             ScheduleFade(const CollectedMessage& message, bool silent);
    void             SwitchLamps(bool on) const;
    HandleTo<Node_K> GetActor(int slot) const;
    Node_K*          FindInCast(Name_K name) const;

    /// Null for an effect that no library has.
    ParticlesAgent_K* GetFxAgent(const CollectedMessage& message);
    void              ReleaseFxAgents();

    struct Effect {
        HandleTo<Node_K>           Node;
        HandleTo<Skel_K>           Skeleton;
        int                        Bone = -1;
        HandleTo<ParticlesAgent_K> Agent;
    };
    std::vector<Effect>                         Effects;
    std::array<HandleTo<Node_K>, RtcActorSlots> Actors;

    // ---- The script and its commands: RtcScriptAgent_Commands.cpp --------------------------------------

    /// False when its work isn't done yet, even while skipping.
    bool RunCommand(const RtcCommand& command, bool skipping);
    bool IsAt(RtcCommandKind kind) const { return Current >= 0 && GetCurrent().Kind == kind; }
    bool AreCommandsLeft() const { return Current + 1 < std::ssize(Script); }

    const RtcCommand& GetCurrent() const { return Script[static_cast<size_t>(Current)]; }

    void ContinueAfter(float seconds);
    void Orient(const RtcCommand& command);
    void DirectCamera(const RtcCommand& command, bool skipping);
    void Animate(const RtcCommand& command, bool skipping);
    bool SendWalking(const RtcCommand& command, bool skipping);
    void AwaitWalker(const RtcCommand& command);
    void PutOnGround(const RtcCommand& command);
    void StartMotion(const RtcCommand& command) const;
    void RunEffect(const RtcCommand& command) const;
    void RunFade(const RtcCommand& command, bool skipping) const;
    void Speak(const RtcCommand& command);

    std::vector<RtcCommand>       Script;
    int                           Current     = -1;  ///< the command that ran last
    float                         SmoothBlend = UsualBlend;
    std::vector<HandleTo<Node_K>> Directed;             ///< were sent, awaited or animated, and obey until the end
    bool                          HoldsCamera = false;  ///< the player's stands where the script has put it
};

/// True while a cut-scene plays that is a film of its own.
bool IsAnyRtcPlayingWithoutEnd();
/// True while the script of some cut-scene has taken its actors over: the player only watches.
bool IsAnyRtcActorsHandedOver();
/// The first script that plays goes on with its next command.
void ContinueFirstRtcScript();
