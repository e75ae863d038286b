/*
 * Plays a movie over the window in a loop of its own, which ends with the film, with a key, with
 * SkipMovies or when WinHandleEvents returns true. PlayFullScreen opens the file and starts its
 * sound, Watch lets a clock decide when the next frame is due, and Present draws that frame as a
 * complete render pass.
 */
#include "LIBPC_Common/WinMovie_K.h"

#include "Kernel/Console_K.h"
#include "Kernel/DbPath_K.h"
#include "Kernel/Globals_K.h"
#include "LIBPC_Common/MovieScreen.h"
#include "LIBPC_Common/WinGlobals.h"
#include "LIBPC_Common/WinWindow.h"
#include "Rendering/Renderer_K.h"
#include "Services/InputPlatForm_K.h"
#include "platform/Paths.h"

namespace {

bool IsSkipKeyDown()
{
    // The loop in Watch has to refresh the input itself, or a key pressed during the movie would
    // not show.
    gData.InputMgr->UpdateInput(0);
    return gData.InputMgr->GetDeviceCount() > 0
        && (gData.InputMgr->GetDevice(0).IsDown(MenuKey::Return) || gData.InputMgr->GetDevice(0).IsDown(MenuKey::Escape));
}

void Present(const MovieScreen& screen)
{
    Renderer_K& renderer = *gData.MainRdr;
    renderer.BeginRender();
    renderer.SetCurrentViewport(Renderer_K::ScreenLayer);
    screen.Draw(renderer.GetViewport(Renderer_K::ScreenLayer), { 0.5f, 0.5f, 0.5f, 1 });
    renderer.EndRender(0);
}

void Watch(platform::MovieFile& file)
{
    constexpr int napMilliseconds = 4;

    MovieScreen screen;
    MovieClock  clock;
    clock.Start(0);
    bool maySkip = false;  // a key that is still down from before doesn't count
    while (!file.HasEnded() && !WinHandleEvents() && !gData.EngineFlags.Has(EngineFlag::SkipMovies)) {
        const bool isDown = IsSkipKeyDown();
        if (isDown && maySkip)
            break;
        // Once a pass has found neither key down this stays true, and the next press ends the
        // movie.
        maySkip |= !isDown;

        if (!gData.WindowActive) {
            clock.Start(clock.Time);  // waits, as its sound does
        } else if (clock.Advance(gData.GetDeltaTime()); file.Advance(clock.Time)) {
            screen.Take(file);
            Present(screen);
            continue;
        }
        // No new frame was due, so the loop rests briefly instead of spinning; after a drawn frame
        // it goes round at once.
        platform::SleepMilliseconds(napMilliseconds);
    }
    screen.Release();
}

}  // namespace

bool WinMovie_K::Init()
{
    Movie_K::Init();
    Console_K::Print("Movie OK");
    return true;
}

bool WinMovie_K::PlayFullScreen(std::string_view name, bool)
{
    if (gData.EngineFlags.Has(EngineFlag::MoviesOff))
        return false;
    const std::string path = K_ResolveDbPath("DB:>" + std::string(name) + "." + std::string(GetExtension()));
    Console_K::Print("Play movie: %s", path.c_str());

    std::string error;
    if (const auto file = platform::MovieFile::Open(platform::RealPath(path), error)) {
        K_PlayMovieSound(*file, gWin.Sound ? &gWin.Sound->Mixer : nullptr, 0);
        Watch(*file);
        error = file->GetError();
    }
    if (!error.empty())
        Console_K::PrintError("Play movie FAILED !: %s", path.c_str());
    // A movie that was skipped without an error counts as played.
    return error.empty();
}
