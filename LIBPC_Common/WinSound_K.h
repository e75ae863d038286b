#pragma once

#include "LIBPC_Common/WinSndStream_K.h"
#include "LIBPC_Common/WinSoundBF_K.h"
#include "Services/SoundManager_K.h"

#include <array>
#include <memory>

/// Sound on a PC. Without a loudspeaker everything goes on in silence: whatever is started answers NoVoice.
class WinSound_K : public SoundManager_K {
public:
    ~WinSound_K() override;

    bool PlatformInit() override;
    void Clear() override;
    void Update(float dt) override;
    void SetPauseMask(uint32_t mask) override;

    int  StartVoice(const Node_K* owner, FlagSet<StartFlag> flags, HandleTo<Sound_K> sound, SoundBone bone = {}) override;
    void StopVoice(int voice) override;
    void StopAll() override;  ///< but for music and dialogue
    void ReleaseBuffer(Sound_K& sound) override;

    void  OpenSoundBank(std::string_view name) override;
    void  CloseSoundBank() override;
    int   LoadDialog(std::string_view name) override;
    int   PlayDialog(std::string_view name, FlagSet<StartFlag> flags, const Node_K* owner = nullptr, SoundBone bone = {},
                     ABC_Agent* listener = nullptr, int message = 0) override;
    void  StopDialog(std::string_view name = {}) override;
    float GetDialogDuration(std::string_view name) override;
    bool  IsDialogPlaying(std::string_view name) override;
    bool  IsAnyDialogPlaying() override { return IsDialogPlaying({}); }
    float GetDialogLevel(const Node_K& owner) override;

    int   LoadMusic(std::string_view name) override;
    void  PlayMusic(std::string_view name, bool loop, float fadeOut = 0, float fadeIn = 0) override;
    void  AddMusicJump(Name_K beginMarker, Name_K endMarker, JumpAt when, bool clearQueue) override;
    int   GetMusicMarkerCount() override;
    float GetMusicPosition() override;
    void  StopMusic(float fade = 0) override;
    bool  IsMusicPlaying() override { return MusicVoice != NoVoice; }

protected:
    float       GetVoicePosition(int voice) const override;
    std::string GetVoiceDebugText(int voice) const override;

private:
    /// What a voice sounds through: an effect's own output, or a stream.
    struct Track {
        std::unique_ptr<platform::SoundVoice> Output;
        std::unique_ptr<WinSndStream_K>       Stream;
    };

    bool   IsReady() const;
    Track& GetTrack(int voice) { return Tracks[static_cast<size_t>(voice)]; }
    Voice& GetVoice(int voice) { return Voices[static_cast<size_t>(voice)]; }
    void   UpdateVoice(int voice, float dt);
    int    OpenMusic(std::string_view name, bool loops);
    int    StartStream(std::string_view name, const SoundFileInfo& info, FlagSet<VoiceFlag> flags);
    int    FindLoaded(std::string_view name, FlagSet<VoiceFlag> flags) const;
    void   ApplyPause(int voice);
    bool   IsAnybodySpeaking() const;

    std::array<Track, VoiceCount> Tracks;
    WinSoundBF_K                  Bank;
    int                           MusicVoice = NoVoice;
    struct {
        std::string Name;
        float       Position = 0;  ///< seconds
    } BrokenOff;                   ///< the last looping music: it goes on from there when it is the next one, too
    float MusicRoom = 1;           ///< what is left to the music; it steps back while somebody speaks
};
