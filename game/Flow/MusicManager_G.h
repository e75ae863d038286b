#pragma once

#include "Kernel/Manipulator_K.h"

#include <string>
#include <vector>

class ABC_Agent;

enum class Jingle : int { None, Success, Failed, MissionOpen, MissionBegin, Intermediate };

/// Decides which music plays: that of the level's zone, a jingle that interrupts it, or a cut-scene's.
/// After an interruption the zone's music comes back by itself.
class MusicManager_G : public Manipulator_K {
public:
    static constexpr int Silence = 0;  ///< the zone without music

    void Init() override;
    void Update(float dt) override;

    /// The zone of a music file's name.
    int  FindOrAddMusicName(std::string_view name);
    void SetMusicZone(int zone);  ///< ignored while a movie plays
    int  GetMusicZone() const { return Zone; }
    /// The zone that the current level has for what goes on now.
    void PlayLevelMusic();

    /// The agent gets the message when it is over. Jingle::None skips the one that plays.
    void PlayJingle(Jingle jingle, HandleTo<ABC_Agent> notified = {}, int message = 0);

    // A cut-scene's music is asked for, which silences the rest, and then started at its moment.
    void PlayRtcMusic(std::string_view name);
    void StartRtcMusic();
    void SkipRtcMusic();

private:
    enum class Phase {
        Idle,
        LeavingZone,
        AwaitingSilence,
        PlayingZone,
        RtcRequested,
        RtcReady,
        RtcPlaying,
        RtcSkipped,
        RtcEnding,
        JingleRequested,
        JinglePlaying,
        JingleSkipped,
        JingleOver,
    };

    void UpdateZoneMusic(float dt, bool playing);
    void UpdateRtcMusic(bool playing);
    void UpdateJingle(bool playing);
    void Play(std::string_view name, bool loops);
    void BecomeIdle();

    Phase Now         = Phase::Idle;
    float IdleTime    = 0;
    int   Zone        = Silence;
    bool  ZoneChanged = false;
    bool  HasStarted  = false;  ///< a music of this manager's

    Jingle              CurrentJingle = Jingle::None;
    HandleTo<ABC_Agent> Notified;
    int                 NotifyMessage = 0;

    std::string              RtcMusic;
    std::vector<std::string> Names{ std::string() };  ///< by zone
};
