/*
 * Shows a movie of the scene on a MovieScreen: CopyFrame moves the picture from File into Screen,
 * and Draw puts it into the viewport in its faded colour. Stop ends the movie in the base class
 * before the screen is released.
 */
#pragma once

#include "LIBPC_Common/MovieScreen.h"
#include "LIBPC_Common/WinGlobals.h"

/// A movie in the scene, seen and heard on a PC.
class WinMovieManipulator_K : public MovieManipulator_K {
public:
    bool MarkUsed() override
    {
        Screen.MarkUsed();
        return MovieManipulator_K::MarkUsed();
    }
    void Draw(Viewport_K& viewport) override { Screen.Draw(viewport, GetFadedColor(), Flags.Has(MovieFlag::KeepsHeight)); }
    void Stop(bool keep) override
    {
        MovieManipulator_K::Stop(keep);
        Screen.Release();
    }

protected:
    void                  CopyFrame() override { Screen.Take(*File); }
    platform::SoundMixer* GetMixer() const override { return gWin.Sound ? &gWin.Sound->Mixer : nullptr; }

private:
    MovieScreen Screen;
};
