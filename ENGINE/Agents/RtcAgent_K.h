#pragma once

#include "Agents/AnimatedMsgAgent_K.h"
#include "Agents/Messages.h"

class RtcPlayer_K;
class Rtc_K;
struct CollectedMessage;
struct RtcObjectEntry;

/// Runs a cut-scene in a game: takes the viewport's camera, or holds the whole game, and gives it back at the end.
/// The game's own class does what the script of the cut-scene says.
class RtcAgent_K : public AgentClassOf<RtcAgent_K, AnimatedMsgAgent_K> {
public:
    RtcAgent_K() { AgentFlags.Set(AgentFlag::CutScenePlayer); }

    void Init() override;
    bool MarkUsed() override;
    void Activate() override;
    void Deactivate() override;
    void Reset() override;
    void OnRegisterInGame(HandleTo<Game_K> game) override { Game = game; }
    void OnUnRegisterFromGame(HandleTo<Game_K> game) override;

    virtual void Start(int viewport);
    /// At the end, or before it: what was still to come is done silently.
    virtual void EndCutScene();
    /// Its cast leaves the world.
    virtual void Release();

    static constexpr BehaviorList OwnBehaviors{ &K_OnMessage<MsgCutSceneEnds, &RtcAgent_K::EndCutScene, EventRunningRtc> };

    // Messages that the player doesn't act on itself: of the cut-scene, and of one of its cast.
    virtual void OnRtcMessage(const CollectedMessage& message, bool silent) {}
    virtual void OnRtcObjectMessage(const CollectedMessage& message, bool silent) {}

    void         SetRtc(HandleTo<Rtc_K> rtc) { RtcHdl = rtc; }
    void         SetPlayer(HandleTo<RtcPlayer_K> player) { PlayerHdl = player; }
    Rtc_K*       GetRtc() const;
    RtcPlayer_K* GetPlayer() const;
    bool         IsPlaying() const;
    Name_K       GetRtcName() const;
    int          GetViewport() const { return Viewport; }

    int      GetRtcAnimCount() const;
    Handle_K GetRtcAnim(int index) const;
    int      GetRtcResourceCount() const;
    Handle_K GetRtcResource(int index) const;

    float GetTime() const;
    float GetPrevTime() const;
    float GetDuration() const;
    float GetSpeed() const;
    void  SetSpeed(float speed);

    // The cast as it plays. Null for a number that isn't there.
    int                   GetEntryCount() const;
    const RtcObjectEntry* GetEntry(int index) const;
    Node_K*               GetEntryNode(int index) const;
    bool                  UsesMapObject(Handle_K node) const;
    bool                  UsesObjectUnder(const Node_K& ancestor) const;

    bool SeekToMessage(int id, uint32_t param1, CollectedMessage& found);
    bool SkipToNextMarker(CollectedMessage& found);

    /// To the players, the cameras and all other agents of the game.
    void SendToGame(int message, float value = NoValue);
    void KeepViewportCamera();      ///< the player's camera shows the rest
    void ShowCameraAt(float time);  ///< the cut-scene's camera shows it again, from that time on

protected:
    void ShowPlayersInFull(bool full);

    int Viewport = -1;  ///< that gets its camera back at the end

private:
    HandleTo<Rtc_K>       RtcHdl;
    HandleTo<RtcPlayer_K> PlayerHdl;
};
