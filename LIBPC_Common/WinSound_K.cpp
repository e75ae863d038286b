/*
 * Gives the voices of the sound manager something to play on: the track of an effect has a plain
 * output, that of dialogue or music a stream. Loading takes a voice and opens its stream without
 * the Playing flag; starting sets Playing and Restart, and UpdateVoice begins the sound once it is
 * loaded and not paused. From then on it sets volume and rate with each update and calls StopVoice
 * at the end. MusicVoice, Fade and BrokenOff carry the state of the music from one call to the
 * next.
 */
#include "LIBPC_Common/WinSound_K.h"

#include "Agents/ABC_Agent.h"
#include "Kernel/Console_K.h"
#include "Kernel/DbPath_K.h"
#include "Kernel/Globals_K.h"
#include "LIBPC_Common/Adpcm.h"
#include "LIBPC_Common/WinGlobals.h"
#include "Resources/Sound_K.h"
#include "Scene/Node_K.h"

#include <algorithm>

WinSound_K::~WinSound_K()
{
    // Goes round StopVoice, so no listener is told of an end while the manager is being destroyed.
    for (Track& track : Tracks)
        track = {};
}

bool WinSound_K::IsReady() const
{
    return gWin.Sound != nullptr;
}

bool WinSound_K::PlatformInit()
{
    gWin.Sound = platform::SoundOutput::Open();
    if (!IsReady())
        Console_K::Print("No sound: there is nothing to hear it with");
    // Without a device the game goes on: IsReady stays false, and StartVoice, LoadDialog and
    // OpenMusic return NoVoice.
    return true;
}

void WinSound_K::Clear()
{
    // Voices play through the mixer of gWin.Sound and dialogues read from the bank's file, so they
    // must be stopped before these two go.
    for (int i = 0; i < VoiceCount; ++i)
        StopVoice(i);
    Bank.Close();
    SoundManager_K::Clear();
    gWin.Sound = nullptr;
}

// ---- Frame -----------------------------------------------------------------------------------------

void WinSound_K::Update(float dt)
{
    constexpr float besideVoices = 0.45f, sinkingTime = 0.4f;

    SoundManager_K::Update(dt);
    const float step = dt / sinkingTime;
    // Music sinks to 0.45 while somebody speaks and rises to 1 afterwards, by at most dt / 0.4 in
    // one update. With dt = 0.02 the step is 0.05, so the way down takes 11 updates or 0.22 s.
    MusicRoom += K_Clamp((IsAnybodySpeaking() ? besideVoices : 1) - MusicRoom, -step, step);
    for (int i = 0; i < VoiceCount; ++i) {
        if (GetVoice(i).Flags.Has(VoiceFlag::Playing))
            UpdateVoice(i, dt);
    }
}

bool WinSound_K::IsAnybodySpeaking() const
{
    return std::ranges::any_of(Voices, [](const Voice& voice) {
        return voice.Flags.HasAll({ VoiceFlag::Playing, VoiceFlag::Dialogue }) && !voice.Flags.Has(VoiceFlag::Paused);
    });
}

void WinSound_K::UpdateVoice(int index, float dt)
{
    constexpr float lowest = 100, highest = 100'000;
    Voice&          voice    = GetVoice(index);
    // This may stop the voice and empty its track, which is why the flag is asked again before the
    // track is used.
    const Loudness  loudness = ComputeVoiceVolume(index, dt);
    if (!voice.Flags.Has(VoiceFlag::Playing))
        return;  // it can't be heard any more

    WinSndStream_K* const stream = GetTrack(index).Stream.get();
    platform::SoundVoice& output = stream ? stream->Output : *GetTrack(index).Output;
    const bool            silent = voice.Flags.Has(VoiceFlag::Paused);
    // For music that isn't paused only the pan comes from ComputeVoiceVolume. At a fade level of
    // 0.5, with MusicRoom at 0.45 and MusicVolume at 0.8, its volume is 0.5 * 0.45 * 0.8 = 0.18.
    output.SetVolume(index == MusicVoice && !silent ? Fade.Level * MusicRoom * MusicVolume : loudness.Volume, loudness.Pan);
    output.SetRate(static_cast<int>(std::clamp(voice.Frequency, lowest, highest)));

    // Restart stays set while a stream loads or is paused, so its start is put off and not lost.
    // An effect isn't held back here: its time runs on while it is paused.
    if (stream && (stream->IsLoading() || silent))
        return;
    if (voice.Flags.Has(VoiceFlag::Restart)) {
        voice.Flags.Clear(VoiceFlag::Restart);
        output.Rewind();
        if (stream)
            stream->Play();
        else
            output.Play(voice.Flags.Has(VoiceFlag::Loop));
        return;
    }
    voice.PlayTime += dt;
    // A stream's output repeats its ring for ever, so only the stream itself can tell when it is
    // over.
    if (stream ? !stream->Update() : !output.IsPlaying())
        StopVoice(index);
}

void WinSound_K::SetPauseMask(uint32_t mask)
{
    SoundManager_K::SetPauseMask(mask);
    for (int i = 0; i < VoiceCount; ++i)
        ApplyPause(i);
}

void WinSound_K::ApplyPause(int index)
{
    Voice& voice = GetVoice(index);
    if (!voice.Active)
        return;
    const bool     streamed = voice.Flags.Has(VoiceFlag::Streamed);
    // Streamed is asked first because dialogue and music carry the Loop flag too when they play.
    const uint32_t kind =
        streamed ? (index == MusicVoice ? PauseMusic : PauseDialogue) : (voice.Flags.Has(VoiceFlag::Loop) ? PauseLoops : PauseEffects);
    const bool paused = (PauseMask & kind) != 0;
    voice.Flags.Put(VoiceFlag::Paused, paused);
    if (WinSndStream_K* stream = GetTrack(index).Stream.get())
        stream->Pause(paused);
}

// ---- Effects ---------------------------------------------------------------------------------------

int WinSound_K::StartVoice(const Node_K* owner, FlagSet<StartFlag> flags, HandleTo<Sound_K> handle, SoundBone bone)
{
    Sound_K* sound = handle.Get();
    if (!IsReady() || !sound)
        return NoVoice;
    // Made at the first start and kept with the sound until ReleaseBuffer.
    if (!sound->Buffer) {
        sound->Buffer =
            platform::SoundSamples::FromPcm(sound->Data, static_cast<int>(sound->Rate), sound->Format.Has(SoundFormat::Stereo) ? 2 : 1,
                                            sound->Format.Has(SoundFormat::Bits16) ? 16 : 8);
        if (!sound->Buffer)
            return NoVoice;
    }
    const int result = SoundManager_K::StartVoice(owner, flags, handle, bone);
    if (result == NoVoice)
        return NoVoice;

    // Results from VoiceCount on stand for a voice that was already in use for this sound:
    // VoiceCount + 3 means voice 3. The caller gets the result unchanged.
    const int  index = result % VoiceCount;
    Voice&     voice = GetVoice(index);
    const bool loops = sound->Format.Has(SoundFormat::Loops);
    // A loop that plays is left alone; one that waits for its start must still get it.
    const bool restarts = result < VoiceCount || !loops || voice.Flags.Has(VoiceFlag::Restart);
    // Replaces all flags, so the old Restart had to be read before this, and a pause has to be
    // applied again below.
    voice.Flags         = VoiceFlag::Playing;
    voice.Flags.Put(VoiceFlag::Restart, restarts);
    voice.Flags.Put(VoiceFlag::Loop, loops);
    voice.Flags.Put(VoiceFlag::NoPan, !flags.Has(StartFlag::Pan));
    voice.Flags.Put(VoiceFlag::NoFade, !flags.Has(StartFlag::Fade));
    voice.Flags.Put(VoiceFlag::NotBit4, !flags.Has(StartFlag::Bit4));
    voice.Flags.Put(VoiceFlag::AlwaysAudible, flags.Has(StartFlag::Always));
    voice.Flags.Put(VoiceFlag::Stereo, sound->Format.Has(SoundFormat::Stereo));
    voice.Flags.Put(VoiceFlag::Occluded, flags.Has(StartFlag::Occlude));
    voice.Flags.Put(VoiceFlag::OwnVolume, flags.Has(StartFlag::OwnVolume));
    voice.Frequency = PickFrequency(*sound, flags.Has(StartFlag::RandomPitch));
    voice.PlayTime  = 0;
    voice.Volume    = 1;
    if (!GetTrack(index).Output)
        GetTrack(index).Output = std::make_unique<platform::SoundVoice>(gWin.Sound->Mixer, sound->Buffer);
    if (owner)  // a menu's own sounds are heard while those of the world are paused
        ApplyPause(index);
    return result;
}

void WinSound_K::StopVoice(int index)
{
    if (!GetVoice(index).Active)
        return;
    if (index == MusicVoice) {
        Console_K::Print("Sopppped Music %d", static_cast<int>(gData.FrameCounter));
        MusicVoice = NoVoice;
        // The place is noted before the track is emptied, so that OpenMusic can go on from there
        // when the same tune is asked for as a loop.
        if (const WinSndStream_K& music = *GetTrack(index).Stream; music.Loops)
            BrokenOff = { music.GetName(), music.GetPosition() };
    }
    GetTrack(index) = {};  // first: whoever hears of the end may take the voice at once
    ResetVoice(index);
}

void WinSound_K::StopAll()
{
    for (int i = 0; i < VoiceCount; ++i) {
        if (!GetVoice(i).Flags.Has(VoiceFlag::Streamed))
            StopVoice(i);
    }
}

void WinSound_K::ReleaseBuffer(Sound_K& sound)
{
    // Whatever plays from the buffer stops before the sound lets go of it; StartVoice makes a new
    // one when it is needed.
    for (int i = 0; i < VoiceCount; ++i) {
        if (GetVoice(i).Active && GetVoice(i).Sound == HandleTo<Sound_K>(&sound))
            StopVoice(i);
    }
    sound.Buffer = nullptr;
}

// ---- Streams ---------------------------------------------------------------------------------------

int WinSound_K::StartStream(std::string_view name, const SoundFileInfo& info, FlagSet<VoiceFlag> flags)
{
    const int index = FindFreeVoice();
    if (index == NoVoice)
        return NoVoice;
    Voice& voice           = GetVoice(index);
    // The voice counts as taken from here on, but its flags lack Playing, so Update passes it by.
    // The caller still has to open the stream.
    voice.Active           = true;
    voice.Flags            = flags;
    voice.Frequency        = static_cast<float>(info.Rate);
    GetTrack(index).Stream = std::make_unique<WinSndStream_K>(gWin.Sound->Mixer, name, info);
    return index;
}

/// A voice that has this stream ready and doesn't play it yet.
int WinSound_K::FindLoaded(std::string_view name, FlagSet<VoiceFlag> flags) const
{
    for (int i = 0; i < VoiceCount; ++i) {
        const WinSndStream_K* stream = Tracks[static_cast<size_t>(i)].Stream.get();
        // The whole word must match: a voice that has started has more flags than those it was
        // loaded with, and so has a paused one.
        if (stream && Voices[static_cast<size_t>(i)].Flags.ToWord() == flags.ToWord() && stream->GetName() == name)
            return i;
    }
    return NoVoice;
}

float WinSound_K::GetVoicePosition(int voice) const
{
    const WinSndStream_K* stream = Tracks[static_cast<size_t>(voice)].Stream.get();
    return stream ? stream->GetPosition() : SoundManager_K::GetVoicePosition(voice);
}

std::string WinSound_K::GetVoiceDebugText(int voice) const
{
    const WinSndStream_K* stream = Tracks[static_cast<size_t>(voice)].Stream.get();
    if (!stream)
        return {};
    const bool waits = !Voices[static_cast<size_t>(voice)].Flags.Has(VoiceFlag::Playing);
    return stream->GetName() + (stream->IsLoading() ? "  LOADING" : waits ? "             LOADED" : " ");
}

// ---- Dialogue --------------------------------------------------------------------------------------

void WinSound_K::OpenSoundBank(std::string_view name)
{
    std::string path;
    K_MirrorFile("DB:" + std::string(name) + ".SDX", path);
    if (!Bank.Open(path))
        Console_K::PrintError("Sound BigFile not found %s", path.c_str());
}

void WinSound_K::CloseSoundBank()
{
    // The streams read through the bank's open file, so they end before it is closed.
    StopDialog();
    Bank.Close();
}

int WinSound_K::LoadDialog(std::string_view name)
{
    if (!IsReady())
        return NoVoice;
    const WinSoundBF_K::Entry* entry = Bank.Find(name);
    SoundFileInfo              info;
    if (entry) {
        info.FormatTag    = SoundFileInfo::Adpcm;
        info.Channels     = 1;
        info.Rate         = entry->Rate;
        // The envelope comes first. An entry at 20000 with 60 bytes of envelope and a size of
        // 36060 has its sound at 20060, 36000 bytes long.
        info.DataPosition = entry->Position + entry->EnvelopeSize;
        info.DataSize     = entry->Size - entry->EnvelopeSize;
    }
    if (!entry || !WinSndStream_K::CanPlay(info)) {
        Console_K::PrintError("Dialog Load error ! File not found : %s", std::string(name).c_str());
        return NoVoice;
    }
    const int index = StartStream(name, info, { VoiceFlag::Dialogue, VoiceFlag::Streamed });
    if (index == NoVoice)
        Console_K::PrintError("Not enough free track");
    else
        GetTrack(index).Stream->OpenShared(Bank.StreamId, entry->Position, entry->EnvelopeSize);
    return index;
}

int WinSound_K::PlayDialog(std::string_view name, FlagSet<StartFlag> flags, const Node_K* owner, SoundBone bone, ABC_Agent* listener,
                           int message)
{
    int index = FindLoaded(name, { VoiceFlag::Dialogue, VoiceFlag::Streamed });
    if (index == NoVoice)
        index = LoadDialog(name);
    if (index == NoVoice)
        return NoVoice;

    Voice& voice = GetVoice(index);
    // Loop doesn't repeat the line, as that is up to the stream's own Loops, which stays false.
    // Paused is lost with the old flags, so ApplyPause has to follow.
    voice.Flags  = { VoiceFlag::Playing,  VoiceFlag::Restart,       VoiceFlag::Loop,
                     VoiceFlag::Streamed, VoiceFlag::AlwaysAudible, VoiceFlag::Dialogue };
    voice.Flags.Put(VoiceFlag::NoPan, !flags.Has(StartFlag::Pan));
    voice.Flags.Put(VoiceFlag::NoFade, !flags.Has(StartFlag::Fade));
    voice.Flags.Put(VoiceFlag::NotBit8, !flags.Has(StartFlag::Bit8));
    voice.Owner    = owner;
    voice.Bone     = bone;
    voice.Listener = listener;
    voice.Message  = message;
    ApplyPause(index);
    return index;
}

void WinSound_K::StopDialog(std::string_view name)
{
    for (int i = 0; i < VoiceCount; ++i) {
        const WinSndStream_K* stream = GetTrack(i).Stream.get();
        if (stream && stream->IsFromBank() && (name.empty() || stream->GetName() == name))
            StopVoice(i);
    }
}

float WinSound_K::GetDialogDuration(std::string_view name)
{
    if (const WinSoundBF_K::Entry* entry = Bank.Find(name))
        return entry->GetDuration();
    Console_K::PrintError("Dialog Duration error ! File not found : %s", std::string(name).c_str());
    return 0;
}

bool WinSound_K::IsDialogPlaying(std::string_view name)
{
    return std::any_of(Tracks.begin(), Tracks.end(), [&](const Track& track) {
        return track.Stream && track.Stream->IsFromBank() && (name.empty() || track.Stream->GetName() == name);
    });
}

float WinSound_K::GetDialogLevel(const Node_K& owner)
{
    constexpr float levelsASecond = 30;
    for (int i = 0; i < VoiceCount; ++i) {
        const WinSndStream_K* stream = GetTrack(i).Stream.get();
        if (!stream || GetVoice(i).Owner != HandleTo<Node_K>(&owner))
            continue;
        // At a PlayTime of 1.5 s this is index 45; a value of 51 there gives 51 / 255 = 0.2. Past
        // the end of the envelope, or while it hasn't been read, the answer is -1.
        const auto index = static_cast<size_t>(GetVoice(i).PlayTime * levelsASecond);
        return index < stream->GetEnvelope().size() ? static_cast<float>(stream->GetEnvelope()[index]) / 255 : -1;
    }
    return -1;
}

// ---- Music -----------------------------------------------------------------------------------------

int WinSound_K::LoadMusic(std::string_view name)
{
    return OpenMusic(name, false);
}

int WinSound_K::OpenMusic(std::string_view music, bool loops)
{
    if (!IsReady())
        return NoVoice;
    // Stopping first gives the old voice back before a new one is looked for, and lets StopVoice
    // note where a looping tune was broken off, which may be used below.
    if (IsMusicPlaying())
        StopVoice(MusicVoice);

    const std::string name(music);
    std::string       path;
    SoundFileInfo     info;
    K_MirrorFile("DB:>" + name + ".AIF", path);
    if (!ReadRawSoundHeader(path, info) || !WinSndStream_K::CanPlay(info)) {
        K_MirrorFile("DB:>" + name + ".WAV", path);
        if (!ReadWavFile(path, info) || !WinSndStream_K::CanPlay(info)) {
            Console_K::PrintError("LoadMusic GetInfos Error %s", name.c_str());
            return NoVoice;
        }
    }
    const int index = StartStream(name, info, VoiceFlag::Streamed);
    if (index == NoVoice) {
        Console_K::PrintError("LoadMusic Not enough free track %s", name.c_str());
        return NoVoice;
    }
    MusicVoice = index;
    // Must come before OpenFile, because the first reads start from where StartAt has put the
    // stream.
    if (loops && BrokenOff.Name == name)
        GetTrack(index).Stream->StartAt(BrokenOff.Position);
    if (!GetTrack(index).Stream->OpenFile(path)) {
        Console_K::PrintError("PlayMusic Failed OpenStream %s", name.c_str());
        // Also resets MusicVoice, which names this voice already.
        StopVoice(index);
        return NoVoice;
    }
    Console_K::Print("PlayMusic (%d) %s", static_cast<int>(gData.FrameCounter), name.c_str());
    return index;
}

void WinSound_K::PlayMusic(std::string_view name, bool loop, float fadeOut, float fadeIn)
{
    constexpr float softly = 0.6f;  // seconds, into the middle of a tune

    if (gData.EngineFlags.Has(EngineFlag::MusicOff))
        return;
    if (fadeOut > 0 && IsMusicPlaying()) {
        // StopMusic clears Fade.Next, so the new tune is noted after it. Nothing is opened yet, as
        // the old one fades first.
        StopMusic(fadeOut);
        Fade.Next      = name;
        Fade.NextLoops = loop;
        Fade.InTotal   = fadeIn;
        return;
    }
    int index = FindLoaded(name, VoiceFlag::Streamed);
    if (index == NoVoice)
        index = OpenMusic(name, loop);
    if (index == NoVoice)
        return;
    // A tune that goes on from its middle would begin abruptly, so it gets at least 0.6 s: a
    // fadeIn of 0.2 becomes 0.6, and 2 stays 2.
    if (GetVoicePosition(index) > 0)
        fadeIn = std::max(fadeIn, softly);
    Fade         = {};
    Fade.InTotal = Fade.InLeft    = fadeIn;
    Fade.Level                    = fadeIn > 0 ? 0 : 1;
    GetTrack(index).Stream->Loops = loop;
    GetVoice(index).Flags = { VoiceFlag::Playing, VoiceFlag::Restart, VoiceFlag::Loop, VoiceFlag::Streamed, VoiceFlag::AlwaysAudible };
    // Needed before ApplyPause, which would otherwise take the stream for a dialogue.
    MusicVoice            = index;
    ApplyPause(index);
}

void WinSound_K::StopMusic(float fade)
{
    if (!IsMusicPlaying())
        return;
    if (fade > 0) {
        // No tune follows the fade, unless PlayMusic names one right after this call.
        Fade.Next.clear();
        Fade.OutTotal = Fade.OutLeft = fade;
        return;
    }
    Fade = {};
    Console_K::Print("StopMusic (%d)", static_cast<int>(gData.FrameCounter));
    StopVoice(MusicVoice);
}

void WinSound_K::AddMusicJump(Name_K beginMarker, Name_K endMarker, JumpAt when, bool clearQueue)
{
    if (IsMusicPlaying())
        GetTrack(MusicVoice).Stream->AddJump(beginMarker, endMarker, when, clearQueue);
}

int WinSound_K::GetMusicMarkerCount()
{
    // The answer -1 means no music, while 0 is music without markers.
    return IsMusicPlaying() ? GetTrack(MusicVoice).Stream->GetMarkerCount() : -1;
}

float WinSound_K::GetMusicPosition()
{
    return IsMusicPlaying() ? GetVoicePosition(MusicVoice) : 0;
}
