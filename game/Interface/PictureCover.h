#pragma once

#include "Base/FlagSet.h"
#include "Interface/Fade.h"

class Canvas;

/// Covers a picture: with a fade, and with the bands of cut-scenes at its top and bottom. The one of the game's HUD covers the whole
/// screen, and is what everybody means; on a split screen a mishap covers only the view of the player who has it.
class PictureCover {
public:
    virtual ~PictureCover() = default;

    // ---- Fades. A new one goes on from where the last one has got to, and sends its message; one without duration, or
    // ---- that brings back a picture which is there, ends at once. ----------------------------------------------------

    virtual void StartFadeOut(float duration, EndMessage end = {}, FadeStyle style = {});
    virtual void StartFadeIn(float duration, EndMessage end = {}, FadeStyle style = {});
    void         StopFade(bool sendMessage);  ///< the picture is back at once
    void         KillFade();                  ///< the same, whoever holds it dark
    void         BlockFade(bool blocked) { FadeBlocked = blocked; }
    void         CompleteFade();     ///< a fade out jumps to its end
    void         ReleaseHeldFade();  ///< a covered picture comes back, unless fades are blocked
    bool         IsFadeRunning() const { return CurrentFade != FadeType::None; }
    bool         IsCoveringPicture() const;  ///< fades out, or holds the picture covered

    FadeType GetFadeType() const { return CurrentFade; }
    float    GetFadeCover() const { return FadeCover; }

    // ---- Who holds the picture dark: see Fade ----------------------------------------------------------

    void HoldDark(Dark why) { Holds.Set(why); }
    void LetGo(Dark why, float duration);  ///< the last one brings the picture back
    void ReturnToHolders(float duration);  ///< what was shown in spite of them is over
    void ForgetLevel() { Holds = Holds & Dark::Fade; }

    // ---- Bands -----------------------------------------------------------------------------------------

    virtual void StartStrips(float duration, float size, EndMessage end = {});
    void         StopStrips(float duration, float size, EndMessage end = {});
    BandState    GetBandState() const { return Bands; }

protected:
    void UpdateFade(float dt);
    void UpdateBands(float dt);
    void DrawFade(const Canvas& canvas) const;
    void DrawCover(const Canvas& canvas) const;

private:
    void BeginFade(FadeType type, float duration, EndMessage end, FadeStyle style);
    void EndFade();
    void SetFadeCover(float cover);
    void MoveBands(BandState state, float duration, float size, EndMessage end);
    void EndBands();
    void DrawBands(const Canvas& canvas) const;

    FadeType      CurrentFade  = FadeType::None;
    float         FadeCover    = 0;  ///< 0: the picture, 1: nothing of it
    float         FadeDuration = 0;
    bool          FadeBlocked  = false;
    FadeStyle     Style;
    FlagSet<Dark> Holds;
    EndMessage    FadeEnd;

    BandState  Bands         = BandState::Off;
    float      BandSize      = Fade::UsualBandSize;
    float      BandShare     = 0;  ///< of their size that is seen
    float      BandDuration  = 0;
    float      BandsLeftOpen = 0;  ///< seconds without a cut-scene or a movie
    EndMessage BandsEnd;
};
