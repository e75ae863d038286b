#pragma once

#include "Kernel/FlagSet.h"
#include "Kernel/Memory_K.h"
#include "Kernel/Name_K.h"
#include "Resources/Handle_K.h"

#include <cstdint>
#include <string>
#include <string_view>

class ABC_Agent;
class Node_K;
class Sound_K;

/// How a voice is started.
enum class VoiceFlag : uint32_t {
    Playing        = 0x1,
    Paused         = 0x2,
    Restart        = 0x4,
    Loop           = 0x10,
    NoPan          = 0x20,
    NoAttenuation  = 0x40,     ///< as loud everywhere; starts out of hearing too
    Streamed       = 0x200,    ///< music or dialogue
    FadingOut      = 0x400,
    AlwaysAudible  = 0x1000,
    Occluded       = 0x4000,   ///< walls dampen it
    Dialogue       = 0x8000,
    Linked         = 0x10000,
    OwnVolume      = 0x20000,  ///< the volume of effects doesn't count
};

/// The bone of the owner that a sound comes from. Without one it comes from the node.
struct SoundBone {
    Handle_K Skeleton;
    int      Index = -1;
    friend bool operator==(const SoundBone&, const SoundBone&) = default;
};

/// The engine's sounds: effects that belong to nodes, dialogue and music. This one has no sound output behind
/// it: it keeps the volumes, and whatever is started answers that there is no voice.
class SoundManager_K : public EngineAllocated {
public:
    static constexpr int VoiceCount = 32;
    static constexpr int NoVoice    = -1;

    virtual ~SoundManager_K() = default;

    virtual bool PlatformInit() { return true; }
    virtual void InitFrame() {}
    virtual void Update(float dt) {}
    virtual void DrawDebug() {}
    /// Shutdown: everything stops and the output closes.
    virtual void Clear() { StopAll(); }

    // The handle manager's mark pass, and its call for spare memory.
    virtual bool MarkAllUsed() { return true; }
    virtual bool Compact() { return true; }

    // ---- Volumes, 0 to 1 ---------------------------------------------------------------------

    virtual void SetFxVolume(float volume);
    virtual void SetDialogVolume(float volume);
    virtual void SetMusicVolume(float volume);
    float GetFxVolume() const { return FxVolume; }
    float GetDialogVolume() const { return DialogVolume; }
    float GetMusicVolume() const { return MusicVolume; }
    virtual void SetPauseMask(uint32_t mask) { PauseMask = mask; }
    virtual void SetPitchVariation(float down, float up) {}

    // ---- Effects. They answer the voice, or NoVoice. -----------------------------------------

    /// A voice that plays this sound for this owner already is answered as its number plus VoiceCount.
    virtual int StartVoice(const Node_K* owner, FlagSet<VoiceFlag> flags, HandleTo<Sound_K> sound, SoundBone bone = {}) { return NoVoice; }
    virtual void StopVoice(int voice) {}
    /// Fades out over so many seconds; below 0 it stops at once.
    virtual int Stop(HandleTo<Sound_K> sound, const Node_K* owner, float fade = -1) { return NoVoice; }
    virtual void StopAll() {}
    /// All but streamed voices of the owner; with onlyFlagged those whose sound asks for it.
    virtual void StopSoundsOfOwner(const Node_K& owner, bool onlyFlagged) {}
    virtual int SetVoicePitch(float ratio, HandleTo<Sound_K> sound, const Node_K* owner, SoundBone bone = {}) { return NoVoice; }
    virtual int SetVoiceVolume(float volume, HandleTo<Sound_K> sound, const Node_K* owner, SoundBone bone = {}) { return NoVoice; }
    virtual bool IsPlaying(HandleTo<Sound_K> sound, const Node_K* owner, SoundBone bone = {}) const { return false; }

    // ---- Dialogue ------------------------------------------------------------------------------

    virtual void OpenSoundBank(std::string_view name) {}
    virtual void CloseSoundBank() {}
    virtual int  LoadDialog(std::string_view name) { return NoVoice; }
    /// The agent gets the message when the line has been spoken.
    virtual int  PlayDialog(std::string_view name, FlagSet<VoiceFlag> flags, const Node_K* owner = nullptr, SoundBone bone = {},
                            ABC_Agent* listener = nullptr, int message = 0) { return NoVoice; }
    virtual void  StopDialog(std::string_view name = {}) {}  ///< without a name: all
    virtual float GetDialogDuration(std::string_view name) { return 0; }
    virtual bool  IsDialogPlaying(std::string_view name) { return false; }
    virtual bool  IsAnyDialogPlaying() { return false; }
    virtual float GetDialogLevel(const Node_K& owner) { return -1; }  ///< how loud the owner speaks now; -1: it doesn't

    // ---- Music -----------------------------------------------------------------------------------

    virtual int   LoadMusic(std::string_view name) { return NoVoice; }
    virtual void  PlayMusic(std::string_view name, bool loop, float fadeOut = 0, float fadeIn = 0) {}
    virtual void  AddMusicJump(int beginMarker, int endMarker, int mode, bool clear) {}
    virtual int   GetMusicMarkerCount() { return -1; }
    virtual float GetMusicPosition() { return 0; }
    virtual void  StopMusic(float fade = 0) {}
    virtual bool  IsMusicPlaying() { return false; }

protected:
    float    FxVolume     = 1;
    float    DialogVolume = 1;
    float    MusicVolume  = 1;
    uint32_t PauseMask    = 0;
};
