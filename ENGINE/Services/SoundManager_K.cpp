/*
 * Shares out a fixed set of voices among sounds and works out how loud each is and from which side
 * it comes. A start claims a slot, and a later call of ComputeVoiceVolume combines the volume
 * settings, the distance to the cameras and any fade; that call also stops voices that have faded
 * out or got out of earshot. Each voice ends in ResetVoice, which frees the slot before it tells
 * the listener. Music has a fade of its own, stepped by Update, which changes to the next piece
 * once the old one is silent. Console commands drive music, dialogue and sound banks through the
 * global manager.
 */
#include "Services/SoundManager_K.h"

#include "Agents/ABC_ScriptManager.h"
#include "Base/Maths_K.h"
#include "Kernel/Console_K.h"
#include "Kernel/Globals_K.h"
#include "Rendering/Renderer_K.h"
#include "Resources/Sound_K.h"
#include "Scene/Cameras/Camera_K.h"
#include "Scene/Node_K.h"
#include "Scene/ObjectDatas_K.h"
#include "Scene/Occluder_K.h"
#include "Scene/World_K.h"

#include <algorithm>
#include <cstdio>

namespace {

/// A sound is at its loudest up to Near, and gone from Far on.
struct HearingRange {
    float Near, Far;
};

HearingRange GetHearingRange(const Node_K& source)
{
    // With neither distance set, the default range counts as it is. Otherwise both grow with the
    // node: 2 and 10 at a scale of 3 become 6 and 30.
    if (source.SoundNear == 0 && source.SoundFar == 0)
        return { 1, 24 };
    return { source.SoundNear * source.WorldScale, source.SoundFar * source.WorldScale };
}

/// Where a sound comes from: its bone, else its node.
Vec3f GetOrigin(const Node_K& source, const SoundBone& bone)
{
    const auto* const   skeleton = dynamic_cast<const ObjectDatas_K*>(bone.Skeleton.GetObject());
    const Mat4x4* const matrix   = skeleton ? skeleton->GetBoneMatrix(bone.Index) : nullptr;
    // The bone's place is relative to the node, so it has to go through the node's world matrix.
    // Without a skeleton or a matrix for that bone, the node's own position serves.
    return matrix ? source.GetWorldMatrix().TransformPoint(matrix->GetTranslation()) : source.GetWorldPosition();
}

/// Calls visit(camera node) for each view that shows the world of the source.
template <class Visit>
void ForEachListener(const Node_K& source, Visit visit)
{
    // Without a renderer nothing is visited, so IsAudible then answers false.
    for (int i = 0; gData.MainRdr && i < gData.MainRdr->GetSplitCount(); ++i) {
        const Viewport_K& viewport = gData.MainRdr->GetViewport(i);
        const Node_K*     camera   = viewport.Camera.Get();
        if (camera && camera->WorldIndex == source.WorldIndex && viewport.GetCamera())
            visit(*camera, *viewport.GetCamera());
    }
}

std::string UpperCase(std::string text)
{
    // Changes a to z and leaves all other characters as they are, whatever the locale.
    std::transform(text.begin(), text.end(), text.begin(), [](char c) { return c >= 'a' && c <= 'z' ? static_cast<char>(c - 32) : c; });
    return text;
}

// ---- Commands --------------------------------------------------------------------------------------

bool PlayMusicCommand()
{
    // The count includes the command itself, so the name of the music is text 1 and the option is
    // text 2.
    const int count = gData.Cons->GetCount();
    if (count < 2)
        return false;
    const bool once = count > 2 && gData.Cons->GetText(2) == "NO_LOOP";
    gData.SoundMgr->PlayMusic(UpperCase(gData.Cons->GetText(1)), !once);
    return true;
}

bool PlayDialogCommand()
{
    if (gData.Cons->GetCount() > 2) {
        Console_K::PrintError("Too much parameters");
        return false;
    }
    if (!gData.Cons->IsNumber(1)) {
        Console_K::PrintError("Dialog Id");
        return false;
    }
    // The number is limited before it becomes an int, so that the conversion can't overflow. The
    // fraction is dropped: 12.7 asks for "TT 12".
    const std::string name = "TT " + std::to_string(static_cast<int>(K_Clamp(gData.Cons->GetValue(1), 0, 1e6f)));
    if (gData.SoundMgr->PlayDialog(name, {}) != SoundManager_K::NoVoice)
        Console_K::Print("%s Started TotalTime %0.2f s", name.c_str(), static_cast<double>(gData.SoundMgr->GetDialogDuration(name)));
    return true;
}

bool StopMusicCommand()
{
    gData.SoundMgr->StopMusic();
    return true;
}

bool OpenBankCommand()
{
    if (gData.Cons->GetCount() < 2)
        return false;
    gData.SoundMgr->OpenSoundBank(UpperCase(gData.Cons->GetText(1)));
    return true;
}

bool CloseBankCommand()
{
    gData.SoundMgr->CloseSoundBank();
    return true;
}

}  // namespace

SoundManager_K::SoundManager_K()
{
    // Without a console there is nowhere to register the commands; the manager itself works the
    // same.
    if (!gData.Cons)
        return;
    gData.Cons->AddCommand("PlayMUsic", &PlayMusicCommand, " MusicName");
    gData.Cons->AddCommand("PlayDIalog", &PlayDialogCommand, " Id");
    gData.Cons->AddCommand("StopMUsic", &StopMusicCommand, " MusicName");
    gData.Cons->AddCommand("OpenSBF", &OpenBankCommand, " BigFileName");
    gData.Cons->AddCommand("CloseSBF", &CloseBankCommand, "No Comment");
}

void SoundManager_K::Clear()
{
    // The voices end first, while the sounds they refer to haven't been cleared yet.
    StopAll();
    ClassNameResManager_K::Clear();
}

bool SoundManager_K::IsManaged(const BaseObject_K& object) const
{
    return dynamic_cast<const Sound_K*>(&object) != nullptr;
}

void SoundManager_K::SetFxVolume(float volume)
{
    FxVolume = K_Clamp(volume, 0, 1);
}
void SoundManager_K::SetDialogVolume(float volume)
{
    DialogVolume = K_Clamp(volume, 0, 1);
}
void SoundManager_K::SetMusicVolume(float volume)
{
    MusicVolume = K_Clamp(volume, 0, 1);
}

// ---- Voices ----------------------------------------------------------------------------------------

void SoundManager_K::ResetVoice(int voice)
{
    // Free before the listener hears of it: it may start the next sound at once.
    const Voice ended = std::exchange(Voices[static_cast<size_t>(voice)], {});
    // The slot is already empty here, so the message must come from the copy. A free voice has no
    // listener, which lets StopAll reset all slots without asking which are in use.
    if (ABC_Agent* listener = ended.Listener.Get())
        gData.ScriptMgr->SendMessage(ended.Message, *listener);
}

int SoundManager_K::FindFreeVoice()
{
    const auto free = std::find_if(Voices.begin(), Voices.end(), [](const Voice& voice) { return !voice.Active; });
    if (free != Voices.end())
        return static_cast<int>(free - Voices.begin());

    // Nothing is free, so the effect that has played longest gives way. Streamed, linked and
    // looping voices are passed over: with times of 9 (looping), 3.5 and 1.2 seconds, the one at
    // 3.5 goes. A voice still at 0 isn't taken either, so the answer can be NoVoice.
    int   oldest  = NoVoice;
    float longest = 0;
    for (int i = 0; i < VoiceCount; ++i) {
        const Voice& voice = Voices[static_cast<size_t>(i)];
        if (!voice.Flags.Has({ VoiceFlag::Streamed, VoiceFlag::Linked, VoiceFlag::Loop }) && voice.PlayTime > longest) {
            longest = voice.PlayTime;
            oldest  = i;
        }
    }
    if (oldest != NoVoice)
        StopVoice(oldest);
    return oldest;
}

int SoundManager_K::FindVoice(HandleTo<Sound_K> sound, const Node_K* owner, const SoundBone* bone) const
{
    const HandleTo<Node_K> node(owner);
    for (int i = 0; i < VoiceCount; ++i) {
        const Voice& voice = Voices[static_cast<size_t>(i)];
        // Without a bone given, a voice at any bone of the owner matches. An empty bone that is
        // given matches just the voices that were started without one. The lowest number wins.
        if (voice.Active && voice.Sound == sound && voice.Owner == node && (!bone || voice.Bone == *bone))
            return i;
    }
    return NoVoice;
}

int SoundManager_K::StartVoice(const Node_K* owner, FlagSet<StartFlag> flags, HandleTo<Sound_K> sound, SoundBone bone)
{
    // Hearing is tested before the search for a playing voice, so an owner out of earshot gets
    // NoVoice even if its sound still has a voice. Sounds without an owner skip the test.
    if (!sound || (owner && !flags.Has(StartFlag::Always) && !IsAudible(*owner, bone)))
        return NoVoice;
    // The offset tells the caller that nothing new was started: voice 5 is answered as 37. Take
    // VoiceCount off before using it as an index.
    if (const int playing = FindVoice(sound, owner, &bone); playing != NoVoice)
        return playing + VoiceCount;

    const int free = FindFreeVoice();
    if (free == NoVoice) {
        ++Overflows;
        Console_K::Print("Not enough free track");
        return NoVoice;
    }
    // Here the voice just gets its identity. Flags, volume and frequency keep the defaults of an
    // empty slot, and the start flags aren't carried over, so an override has to set them.
    Voice& voice = Voices[static_cast<size_t>(free)];
    voice.Active = true;
    voice.Owner  = owner;
    voice.Sound  = sound;
    voice.Bone   = bone;
    return free;
}

int SoundManager_K::Stop(HandleTo<Sound_K> sound, const Node_K* owner, float fade)
{
    const int found = FindVoice(sound, owner);
    if (found == NoVoice)
        return NoVoice;
    // The fade itself happens in ComputeVoiceVolume, which lowers the level by this rate: a fade
    // of 0.5 seconds gives 2 a second. The voice stays in use until then. A fade of 0 stops at
    // once, too.
    if (fade > 0) {
        Voice& voice = Voices[static_cast<size_t>(found)];
        voice.Flags.Set(VoiceFlag::FadingOut);
        voice.FadeRate  = 1 / fade;
        voice.FadeLevel = 1;
    } else {
        StopVoice(found);
    }
    return found;
}

void SoundManager_K::StopAll()
{
    for (int i = 0; i < VoiceCount; ++i)
        StopVoice(i);
}

void SoundManager_K::StopSoundsOfOwner(const Node_K& owner, bool onlyFlagged)
{
    for (int i = 0; i < VoiceCount; ++i) {
        const Voice& voice = Voices[static_cast<size_t>(i)];
        if (!voice.Active || voice.Owner != HandleTo<Node_K>(&owner) || voice.Flags.Has(VoiceFlag::Streamed))
            continue;
        const Sound_K* sound = voice.Sound.Get();
        // A voice whose sound no longer exists can't be checked for looping, so with onlyFlagged
        // it is left alone.
        if (!onlyFlagged || (sound && sound->Format.Has(SoundFormat::Loops)))
            StopVoice(i);
    }
}

int SoundManager_K::SetVoicePitch(float ratio, HandleTo<Sound_K> sound, const Node_K* owner, SoundBone bone)
{
    const int voice = FindVoice(sound, owner, &bone);
    // The ratio applies to the sound's own rate, not to the present frequency, so repeated calls
    // don't add up: 22050 at a ratio of 2 is 44100 each time.
    if (voice != NoVoice && sound)
        Voices[static_cast<size_t>(voice)].Frequency = static_cast<float>(sound->Rate) * ratio;
    return voice;
}

int SoundManager_K::SetVoiceVolume(float volume, HandleTo<Sound_K> sound, const Node_K* owner, SoundBone bone)
{
    const int voice = FindVoice(sound, owner, &bone);
    if (voice != NoVoice)
        Voices[static_cast<size_t>(voice)].Volume = volume;
    return voice;
}

bool SoundManager_K::IsPlaying(HandleTo<Sound_K> sound, const Node_K* owner, SoundBone bone) const
{
    return FindVoice(sound, owner, &bone) != NoVoice;
}

float SoundManager_K::PickFrequency(const Sound_K& sound, bool random)
{
    const auto rate = static_cast<float>(sound.Rate);
    // With the variation as it is set at first, 0.05 down and 0 up, a rate of 44100 gives
    // something from 41895 to 44100.
    return random ? K_FastRandRange(Random, rate * (1 - PitchDown), rate * (1 + PitchUp)) : rate;
}

// ---- Sounds of an agent ----------------------------------------------------------------------------

int SoundManager_K::PlaySoundOfSet(const Node_K* owner, int set, Name_K name, FlagSet<StartFlag> flags, SoundBone bone)
{
    // A name that isn't found gives an empty handle, which StartVoice answers with NoVoice.
    return StartVoice(owner, flags, HandleTo<Sound_K>(FindResource(set, name)), bone);
}

int SoundManager_K::StopSoundOfSet(const Node_K* owner, int set, Name_K name)
{
    return Stop(HandleTo<Sound_K>(FindResource(set, name)), owner);
}

int SoundManager_K::SetSoundPitchOfSet(const Node_K* owner, int set, Name_K name, float ratio, SoundBone bone)
{
    return SetVoicePitch(ratio, HandleTo<Sound_K>(FindResource(set, name)), owner, bone);
}

int SoundManager_K::SetSoundVolumeOfSet(const Node_K* owner, int set, Name_K name, float volume, SoundBone bone)
{
    return SetVoiceVolume(volume, HandleTo<Sound_K>(FindResource(set, name)), owner, bone);
}

bool SoundManager_K::IsSoundOfSetPlaying(const Node_K* owner, int set, Name_K name, SoundBone bone) const
{
    const HandleTo<Sound_K> sound(FindResource(set, name));
    return sound && IsPlaying(sound, owner, bone);
}

uint8_t SoundManager_K::GetSoundFlagsOfSet(int set, Name_K name) const
{
    const HandleTo<Sound_K> sound(FindResource(set, name));
    return sound ? sound->Format.ToWord() : uint8_t{};
}

// ---- Loudness --------------------------------------------------------------------------------------

bool SoundManager_K::IsAudible(const Node_K& source, const SoundBone& bone) const
{
    constexpr float margin  = 1.5f;  // whoever comes nearer hears it from its beginning
    // With the default range a sound counts as audible up to 36, though its volume is 0 from 24
    // on. The same limit decides whether a voice may start and whether it is kept. One view within
    // reach is enough.
    const float     far     = GetHearingRange(source).Far * margin;
    bool            audible = false;
    ForEachListener(source, [&](const Node_K& camera, const Camera_K&) {
        audible |= Vec3f::Distance(GetOrigin(source, bone), camera.GetWorldPosition()) <= far;
    });
    return audible;
}

SoundManager_K::Loudness SoundManager_K::Compute3D(Voice& voice, const Node_K& source) const
{
    // A node that is in no world has no distance to any camera: full volume, from the middle.
    if (source.WorldIndex < 0)
        return { 1, 0 };

    constexpr float    widest = 0.9f;  // a sound right beside the camera is still heard a little on the other side
    const Vec3f        origin = GetOrigin(source, voice.Bone);
    const HearingRange range  = GetHearingRange(source);
    const bool         panned = OutputMode != Mono && !voice.Flags.Has({ VoiceFlag::NoPan, VoiceFlag::Stereo });
    Loudness           result;
    bool               first = true;
    ForEachListener(source, [&](const Node_K&, const Camera_K& camera) {
        const Vec3f place    = camera.GetViewMatrix().TransformPoint(origin);
        float       distance = place.GetNorm();
        // Walls lengthen the way instead of lowering the volume directly. Beyond Far the sound is
        // silent anyway, so the search for a path is spared.
        if (voice.Flags.Has(VoiceFlag::Occluded) && distance < range.Far)
            if (const Occluder_K* const walls = source.GetWorld()->GetOccluder())
                distance *= walls->FindSoundPath(camera.GetPosition(), origin);
        // The first view replaces the value of the last computation; further views can just bring
        // it down to the nearest.
        voice.Distance = first ? distance : std::min(voice.Distance, distance);
        first          = false;

        float volume = 1;
        if (!voice.Flags.Has(VoiceFlag::NoFade) && distance > range.Near) {
            // The lower of two curves counts: a straight line that reaches 0 at Far, and one that
            // falls with the inverse of the distance. For 1 to 24 at 12.5 they give 0.5 and 1.2 /
            // 12.5 = 0.096, so 0.096 is used. If Far isn't beyond Near, the first case applies and
            // nothing is divided by 0.
            volume = distance >= range.Far ? 0
                                           : std::min(1 - (distance - range.Near) / (range.Far - range.Near),
                                                      std::max(0.05f * range.Far, range.Near) / distance);
        }
        result.Volume = std::max(result.Volume, volume);
        // The side is taken from the straight direction, not from the way around walls: a place at
        // 3, 0, 4 gives 3 / 5 * 0.9 = 0.54. A sound at the camera itself has no direction and
        // would divide by 0.
        if (panned && distance > 1e-6f)
            result.Pan += place.x / place.GetNorm() * widest;
    });
    // The loudest view sets the volume, but the sides are averaged over all views, including those
    // that show another world: 0.9 in one of two views gives 0.45.
    result.Pan /= static_cast<float>(std::max(gData.MainRdr ? gData.MainRdr->GetSplitCount() : 1, 1));
    return result;
}

SoundManager_K::Loudness SoundManager_K::ComputeVoiceVolume(int index, float dt)
{
    Voice& voice = Voices[static_cast<size_t>(index)];
    // Returning here also holds a fade where it is, and keeps the voice from being stopped for
    // distance while it is paused.
    if (voice.Flags.Has(VoiceFlag::Paused))
        return {};

    Loudness result{ voice.Volume, 0 };
    // Dialogue volume needs both flags; anything else without a volume of its own follows the
    // effects.
    if (!voice.Flags.Has(VoiceFlag::OwnVolume))
        result.Volume *= voice.Flags.HasAll({ VoiceFlag::Dialogue, VoiceFlag::Streamed }) ? DialogVolume : FxVolume;

    const Node_K* owner = voice.Owner.Get();
    // The owner existed but is gone. A loop would never end by itself, so it is stopped; other
    // voices play on without distance or side.
    const bool    lost  = !owner && !voice.Owner.IsNull() && voice.Flags.Has(VoiceFlag::Loop) && !voice.Flags.Has(VoiceFlag::Streamed);
    if (lost || (owner && !voice.Flags.Has(VoiceFlag::AlwaysAudible) && !IsAudible(*owner, voice.Bone))) {
        StopVoice(index);
        return {};
    }
    if (owner) {
        const Loudness there = Compute3D(voice, *owner);
        result               = { result.Volume * there.Volume, there.Pan };
    }
    if (voice.Flags.Has(VoiceFlag::FadingOut)) {
        // The level counts before it is lowered, so the first step of a fade is still at full
        // volume. StopVoice empties the slot, but the result is already worked out and is returned
        // for this last time.
        result.Volume *= voice.FadeLevel;
        voice.FadeLevel -= voice.FadeRate * dt;
        if (voice.FadeLevel < 0)
            StopVoice(index);
    }
    return result;
}

// ---- Frame -----------------------------------------------------------------------------------------

bool SoundManager_K::StepMusicFade(float dt)
{
    // Fading out comes first and the fade in waits for it. With 0.5 of 2 seconds left, a step of
    // 0.1 gives 0.4 / 2 = 0.2. True is answered in the step that ends the fade out, which is when
    // Update changes the music.
    Fade.Level = 1;
    if (Fade.OutLeft > 0) {
        Fade.OutLeft -= dt;
        Fade.Level = std::max(Fade.OutLeft, 0.0f) / Fade.OutTotal;
        return Fade.OutLeft <= 0;
    }
    if (Fade.InLeft > 0) {
        Fade.InLeft -= dt;
        Fade.Level = 1 - std::max(Fade.InLeft, 0.0f) / Fade.InTotal;
    }
    return false;
}

void SoundManager_K::Update(float dt)
{
    if (!StepMusicFade(dt))
        return;
    // The fade is taken out and cleared first, since the calls below may set up a new one. The
    // copy also keeps the name alive while PlayMusic reads it. The old music is already silent, so
    // the next starts with no fade out, just its fade in.
    const MusicFade done = std::exchange(Fade, {});
    StopMusic();
    if (!done.Next.empty())
        PlayMusic(done.Next, done.NextLoops, 0, done.InTotal);
}

void SoundManager_K::DrawDebug()
{
    if (!gData.EngineFlags.Has(EngineFlag::DisplayVoices))
        return;
    constexpr Vec4f white{ 1, 1, 1, 1 }, grey{ 0.3f, 0.3f, 0.3f, 1 }, red{ 0.8f, 0.2f, 0.2f, 1 };
    Vec2f           place{ 16, 160 };
    char            text[256];
    std::snprintf(text, sizeof text, "FxVolume=%1.2f, DlgVolume=%1.2f, MusicVolume=%1.2f", static_cast<double>(FxVolume),
                  static_cast<double>(DialogVolume), static_cast<double>(MusicVolume));
    gData.MainRdr->DrawText2D(place, text, white);

    for (int i = 0; i < VoiceCount; ++i) {
        place.y += 10;
        const Voice& voice = Voices[static_cast<size_t>(i)];
        if (!voice.Active) {
            std::snprintf(text, sizeof text, "%2d - FREE", i);
            gData.MainRdr->DrawText2D(place, text, grey);
            continue;
        }
        const bool paused = voice.Flags.Has(VoiceFlag::Paused);
        // A streamed voice that has its slot but doesn't play yet is shown in red, even when it is
        // paused.
        const bool waits  = voice.Flags.Has(VoiceFlag::Streamed) && !voice.Flags.Has(VoiceFlag::Playing);
        // The percentage is the voice's own volume, before distance and settings; it is limited to
        // 1000.
        std::snprintf(text, sizeof text, "%2d %s%s%3dV %8.3fs %5.1fm %s", i, paused ? "MUTED " : "",
                      voice.Flags.Has(VoiceFlag::Linked) ? "LINKED " : "", static_cast<int>(K_Clamp(voice.Volume, 0, 10) * 100),
                      static_cast<double>(GetVoicePosition(i)), static_cast<double>(voice.Distance), GetVoiceDebugText(i).c_str());
        gData.MainRdr->DrawText2D(place, text, waits ? red : paused ? grey : white);
    }
}

std::string SoundManager_K::GetTrackStats()
{
    const auto active = std::count_if(Voices.begin(), Voices.end(), [](const Voice& voice) { return voice.Active; });
    // Reading the count of failed starts also resets it, so each call reports those since the one
    // before. Seven voices and two failures give "Snd Tracks: 7/32 (2)".
    return "Snd Tracks: " + std::to_string(active) + "/" + std::to_string(VoiceCount) + " (" + std::to_string(std::exchange(Overflows, 0))
         + ")";
}
