/*
 * Plays one movie inside the running game, from opening its file to leaving the manager's list.
 * Open starts the sound at the clock's time; Update then moves the clock on, copies new pictures
 * and watches for a skip, the end of the fade and the end of the file. Stop drops the file, and a
 * movie without a file does nothing in Update. If it was kept, its clock still holds the time, and
 * Reopen goes on from there.
 */
#include "Services/MovieManipulator_K.h"

#include "Kernel/Console_K.h"
#include "Kernel/DbPath_K.h"
#include "Kernel/Globals_K.h"
#include "Kernel/Language_K.h"
#include "Rendering/Viewport_K.h"
#include "Services/InputPlatForm_K.h"
#include "Services/SoundManager_K.h"
#include "platform/Clock.h"
#include "platform/Paths.h"

namespace {

// Seconds of play before a button is heard, before it counts, and before it counts where skipping isn't wanted.
constexpr float SkipHeardAfter = 0.25f, SkipCountsAfter = 1, LateSkipAfter = 1.5f;

}  // namespace

MovieFit MovieFit::Into(const Viewport_K& viewport, int width, int height, bool keepsHeight)
{
    const Vec2f from{ static_cast<float>(viewport.X), static_cast<float>(viewport.Y) };
    const Vec2f size{ static_cast<float>(viewport.Width), static_cast<float>(viewport.Height) }, to = from + size;
    const float ratio  = static_cast<float>(width) / static_cast<float>(height);  // pixels are square here
    // This is the picture's height at full width: 1280 x 720 in a viewport of 1024 x 768 gives
    // 576, with 96 left above and below. If it exceeds the viewport, the bands go to the sides
    // instead. With keepsHeight it can't exceed it, so a wide viewport stretches the picture.
    const float fitted = keepsHeight ? std::min(size.x / ratio, size.y) : size.x / ratio;
    if (size.y < fitted) {
        const float left = from.x + (size.x - ratio * size.y) / 2, right = left + ratio * size.y;
        return { { { left, from.y }, { right, to.y } }, { { from, { left, to.y } }, { { right - 1, from.y }, to } } };
    }
    const float top = from.y + (size.y - fitted) / 2, bottom = top + fitted;
    return { { { from.x, top }, { to.x, bottom } }, { { from, { to.x, top } }, { { from.x, bottom - 1 }, to } } };
}

void MovieClock::Start(double time)
{
    Time     = time;
    LastRead = platform::ApplicationTime();
}

void MovieClock::Advance(float dt)
{
    // The reading moves on even when the step is fixed, so that a change back to the wall's clock
    // brings no jump.
    const double before = std::exchange(LastRead, platform::ApplicationTime());
    Time += gData.FixedFrameCount > 0 ? dt : LastRead - before;
}

void K_PlayMovieSound(platform::MovieFile& file, platform::SoundMixer* mixer, double from)
{
    const int track = Language_K::GetMovieTrack();
    if (file.GetSoundTrackCount() == 0)
        Console_K::PrintError("The movie has no sound");
    else if (mixer)
        file.PlaySound(*mixer, track >= 0 && track < file.GetSoundTrackCount() ? track : 0, from);
}

bool MovieManipulator_K::Open(std::string_view name, FlagSet<MovieFlag> flags)
{
    IsSkipRequested = Reopens = false;
    Name                      = std::string(name);
    Flags                     = flags;

    std::string path, error;
    K_MirrorFile("DB:>" + Name + "." + std::string(gData.MovieMgr->GetExtension()), path);
    Console_K::Print("Bink play : %s", path.c_str());
    if (flags.Has(MovieFlag::NoSkip))
        Console_K::Print("NO SKIP");
    File = platform::MovieFile::Open(platform::RealPath(path), error);
    if (!File) {
        Console_K::PrintError("Cannot open Bink file : %s (error=%s)", path.c_str(), error.c_str());
        return false;
    }
    Console_K::Print("%d %d = %0.2fkB", File->GetWidth(), File->GetHeight(), File->GetWidth() * 4.0 * File->GetHeight() / 1024);
    K_PlayMovieSound(*File, GetMixer(), Clock.Time);
    // The new file knows nothing of a volume that was set while none was open, so the stored one
    // is applied again.
    SetVolume(Volume);
    if (IsPaused)
        File->Pause(true);
    // Keeps the time but reads the wall's clock afresh. Otherwise the seconds spent closed or
    // opening the file would count as played.
    Clock.Start(Clock.Time);
    PlayTime     = 0;
    FadeDuration = 1;
    return true;
}

void MovieManipulator_K::Stop(bool keep)
{
    File = nullptr;
    if (keep)
        return;
    IsFading = false;
    gData.MovieMgr->Remove(this);
}

void MovieManipulator_K::Reopen()
{
    if (Reopens && !Open(Name, Flags))
        Stop(false);
}

void MovieManipulator_K::Pause(bool on)
{
    // Without a file the flag stays untouched, and asking for the present state again changes
    // nothing.
    if (!File || std::exchange(IsPaused, on) == on)
        return;
    File->Pause(on);
    Clock.Start(Clock.Time);
}

void MovieManipulator_K::FadeOut(float duration)
{
    IsFading     = true;
    FadeDuration = duration;
    FadeTime     = 0;
}

void MovieManipulator_K::SetVolume(float volume)
{
    Volume = volume;
    if (File)
        File->SetVolume(gData.SoundMgr->GetDialogVolume() * volume);
}

bool MovieManipulator_K::SkipPressed() const
{
    return gData.InputMgr->FindDevice(~0u);
}

Vec4f MovieManipulator_K::GetFadedColor() const
{
    // A fade of 2 s stands at 0.75 after 0.5 s. A duration of 0 gives black at once and avoids the
    // division.
    const float left = !IsFading ? 1 : FadeDuration > 0 ? K_Clamp(1 - FadeTime / FadeDuration, 0, 1) : 0;
    return { Color.x * left, Color.y * left, Color.z * left, Color.w };
}

void MovieManipulator_K::Update(float dt)
{
    if (!File || IsPaused)
        return;
    PlayTime += dt;
    // A press is remembered until it counts: one at 0.5 s takes effect just after 1 s, or after
    // 1.5 s with NoSkip.
    IsSkipRequested |= SkipPressed() && PlayTime > SkipHeardAfter;
    const bool skips = IsSkipRequested && PlayTime > (Flags.Has(MovieFlag::NoSkip) ? LateSkipAfter : SkipCountsAfter);
    // FadeOut sets the fade time back to 0, so it must not be called again while a fade runs.
    if (IsFading)
        FadeTime += dt;
    else if (skips || (gData.EngineFlags.Has(EngineFlag::SkipMovies) && PlayTime > LateSkipAfter))
        FadeOut(FadeDuration);

    Clock.Advance(dt);
    if (File->Advance(Clock.Time))
        CopyFrame();
    if (File->HasEnded() && !File->GetError().empty())
        Console_K::PrintError("Movie %s is damaged (error=%s)", Name.c_str(), File->GetError().c_str());
    // Comes last because Stop drops the file that the steps above use. With StopsAtSkip a skip
    // doesn't wait for the fade.
    if (File->HasEnded() || FadeTime > FadeDuration || (skips && Flags.Has(MovieFlag::StopsAtSkip)))
        Stop(false);
}
