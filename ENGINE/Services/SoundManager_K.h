#pragma once

#include "Base/FlagSet.h"
#include "Base/Random_K.h"
#include "Kernel/ClassNameResManager_K.h"
#include "Kernel/Handle_K.h"

#include <array>
#include <cstdint>
#include <string>
#include <string_view>

class ABC_Agent;
class Node_K;
class Sound_K;

/// How a sound is asked for. Without any of these it is as loud everywhere and in the middle, while it can be heard.
enum class StartFlag : uint32_t {
    Pan         = 0x1,  ///< comes from the side of its owner
    Fade        = 0x2,  ///< fades with the distance
    Bit4        = 0x4,
    Bit8        = 0x8,
    RandomPitch = 0x20,   ///< a little higher or lower each time
    Always      = 0x40,   ///< also starts where nobody hears it, and goes on there
    Loop        = 0x100,  ///< music only; effects loop when their samples do
    Occlude     = 0x200,  ///< walls dampen it
    OwnVolume   = 0x400,  ///< the volume of effects doesn't count
};

/// What a voice is doing.
enum class VoiceFlag : uint32_t {
    Playing       = 0x1,
    Paused        = 0x2,  ///< silent
    Restart       = 0x4,  ///< starts from the beginning in the next update
    Loop          = 0x10,
    NoPan         = 0x20,
    NoFade        = 0x40,  ///< as loud at any distance
    NotBit4       = 0x80,  ///< started without the flag of that name
    NotBit8       = 0x100,
    Streamed      = 0x200,  ///< music or dialogue
    FadingOut     = 0x400,
    Stereo        = 0x800,  ///< has its own sides
    AlwaysAudible = 0x1000,
    Occluded      = 0x4000,
    Dialogue      = 0x8000,
    Linked        = 0x10000,
    OwnVolume     = 0x20000,
};

/// The bone of the owner that a sound comes from. Without one it comes from the node.
struct SoundBone {
    Handle_K    Skeleton;
    int         Index                                          = -1;
    friend bool operator==(const SoundBone&, const SoundBone&) = default;
};

/// The engine's sounds: effects that belong to nodes, dialogue and music. It shares out the voices and knows how loud
/// each is and from which side it comes; whoever derives from it lets them be heard.
class SoundManager_K : public ClassNameResManager_K {
public:
    static constexpr int VoiceCount = 32;
    static constexpr int NoVoice    = -1;

    SoundManager_K();

    virtual bool PlatformInit() { return true; }
    virtual void InitFrame() {}
    virtual void Update(float dt);  ///< fades the music
    virtual void DrawDebug();       ///< all voices as text
    std::string  GetTrackStats();   ///< a line on how many voices are in use
    /// Shutdown: everything stops and the output closes.
    void Clear() override;

    // ---- Volumes, 0 to 1 ---------------------------------------------------------------------

    virtual void SetFxVolume(float volume);
    virtual void SetDialogVolume(float volume);
    virtual void SetMusicVolume(float volume);
    float        GetFxVolume() const { return FxVolume; }
    float        GetDialogVolume() const { return DialogVolume; }
    float        GetMusicVolume() const { return MusicVolume; }

    enum PauseBits : uint32_t { PauseEffects = 0x1, PauseLoops = 0x2, PauseDialogue = 0x4, PauseMusic = 0x8 };
    virtual void SetPauseMask(uint32_t mask) { PauseMask = mask; }
    /// How much lower and higher a random pitch may be, as a share of the sound's own.
    void SetPitchVariation(float down, float up) { PitchDown = down, PitchUp = up; }

    enum OutputMode { Mono = 1, Stereo = 2 };
    int OutputMode = Stereo;  ///< kept with the player's options

    // ---- Effects. They answer the voice, or NoVoice. -----------------------------------------

    /// A voice that plays this sound for this owner already is answered as its number plus VoiceCount.
    virtual int  StartVoice(const Node_K* owner, FlagSet<StartFlag> flags, HandleTo<Sound_K> sound, SoundBone bone = {});
    virtual void StopVoice(int voice) { ResetVoice(voice); }  ///< at once
    /// Fades out over so many seconds; below 0 it stops at once.
    int          Stop(HandleTo<Sound_K> sound, const Node_K* owner, float fade = -1);
    virtual void StopAll();
    /// All but streamed voices of the owner; with onlyFlagged those whose sound loops.
    void StopSoundsOfOwner(const Node_K& owner, bool onlyFlagged);
    int  SetVoicePitch(float ratio, HandleTo<Sound_K> sound, const Node_K* owner, SoundBone bone = {});
    int  SetVoiceVolume(float volume, HandleTo<Sound_K> sound, const Node_K* owner, SoundBone bone = {});
    bool IsPlaying(HandleTo<Sound_K> sound, const Node_K* owner, SoundBone bone = {}) const;

    // Sounds by the names that an agent gives them. The set is the entry of its sounds; below 0 nothing happens.
    int     PlaySoundOfSet(const Node_K* owner, int set, Name_K name, FlagSet<StartFlag> flags, SoundBone bone = {});
    int     StopSoundOfSet(const Node_K* owner, int set, Name_K name);
    int     SetSoundPitchOfSet(const Node_K* owner, int set, Name_K name, float ratio, SoundBone bone = {});
    int     SetSoundVolumeOfSet(const Node_K* owner, int set, Name_K name, float volume, SoundBone bone = {});
    bool    IsSoundOfSetPlaying(const Node_K* owner, int set, Name_K name, SoundBone bone = {}) const;
    uint8_t GetSoundFlagsOfSet(int set, Name_K name) const;  ///< SoundFormat of the sound; 0: unknown

    /// The sound goes: whatever the platform made of it goes with it, and its voices stop.
    virtual void ReleaseBuffer(Sound_K& sound) {}

    // ---- Dialogue ------------------------------------------------------------------------------

    virtual void OpenSoundBank(std::string_view name) {}
    virtual void CloseSoundBank() {}
    virtual int  LoadDialog(std::string_view name) { return NoVoice; }
    /// The agent gets the message when the line has been spoken.
    virtual int PlayDialog(std::string_view name, FlagSet<StartFlag> flags, const Node_K* owner = nullptr, SoundBone bone = {},
                           ABC_Agent* listener = nullptr, int message = 0)
    {
        return NoVoice;
    }
    virtual void  StopDialog(std::string_view name = {}) {}  ///< without a name: all
    virtual float GetDialogDuration(std::string_view name) { return 0; }
    virtual bool  IsDialogPlaying(std::string_view name) { return false; }
    virtual bool  IsAnyDialogPlaying() { return false; }
    virtual float GetDialogLevel(const Node_K& owner) { return -1; }  ///< how loud the owner speaks now; -1: it doesn't

    // ---- Music -----------------------------------------------------------------------------------

    virtual int  LoadMusic(std::string_view name) { return NoVoice; }
    virtual void PlayMusic(std::string_view name, bool loop, float fadeOut = 0, float fadeIn = 0) {}
    /// The music goes on at a marker once it comes to a border between its sections.
    enum class JumpAt { Marker, Measure, SectionEnd };
    virtual void  AddMusicJump(Name_K beginMarker, Name_K endMarker, JumpAt when, bool clearQueue) {}
    virtual int   GetMusicMarkerCount() { return -1; }
    virtual float GetMusicPosition() { return 0; }  ///< seconds
    virtual void  StopMusic(float fade = 0) {}
    virtual bool  IsMusicPlaying() { return false; }

protected:
    struct Voice {
        bool                Active = false;
        FlagSet<VoiceFlag>  Flags;
        HandleTo<Sound_K>   Sound;
        HandleTo<Node_K>    Owner;
        SoundBone           Bone;
        HandleTo<ABC_Agent> Listener;  ///< is told of the end
        int                 Message   = 0;
        float               PlayTime  = 0;  ///< seconds
        float               FadeRate  = 0;  ///< share of the level that goes in a second
        float               FadeLevel = 1;
        float               Frequency = 0;  ///< samples a second
        float               Volume    = 1;
        float               Distance  = 0;  ///< of the nearest camera, when it was last computed
    };
    struct Loudness {
        float Volume = 0;
        float Pan    = 0;  ///< -1: left, 1: right
    };

    /// A free voice, or that of the effect that has played longest. The old one is stopped.
    int FindFreeVoice();
    int FindVoice(HandleTo<Sound_K> sound, const Node_K* owner, const SoundBone* bone = nullptr) const;
    /// Tells the listener, and the voice is free.
    void ResetVoice(int voice);
    /// How loud a voice is now. One that has faded out, or can't be heard any more, is stopped.
    Loudness ComputeVoiceVolume(int voice, float dt);
    float    PickFrequency(const Sound_K& sound, bool random);

    virtual float       GetVoicePosition(int voice) const { return Voices[static_cast<size_t>(voice)].PlayTime; }  ///< seconds
    virtual std::string GetVoiceDebugText(int voice) const { return {}; }

    bool IsManaged(const BaseObject_K& object) const override;

    std::array<Voice, VoiceCount> Voices;
    float                         FxVolume     = 1;
    float                         DialogVolume = 1;
    float                         MusicVolume  = 1;
    uint32_t                      PauseMask    = 0;

    /// Music that fades out, and the one that then fades in.
    struct MusicFade {
        float       OutTotal = 0, OutLeft = 0;  ///< seconds
        float       InTotal = 0, InLeft = 0;
        float       Level = 1;
        std::string Next;  ///< starts when the old one has gone
        bool        NextLoops = false;
    } Fade;

private:
    bool     IsAudible(const Node_K& source, const SoundBone& bone = {}) const;
    Loudness Compute3D(Voice& voice, const Node_K& source) const;
    bool     StepMusicFade(float dt);

    int        Overflows = 0;  ///< starts without a free voice since they were last shown
    float      PitchDown = 0.05f;
    float      PitchUp   = 0;
    FastRandom Random;  ///< not the game's own numbers: recorded runs count them
};
