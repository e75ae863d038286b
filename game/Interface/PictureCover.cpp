/*
 * Runs two separate courses over one picture, a fade and a pair of black bands. Each is begun with
 * a duration and an end message, moved by its update between 0 and 1, and settled by an end
 * function that sets the exact final value and sends the message. The reasons to stay dark are
 * kept in Holds, apart from the fade, so that the picture returns only when the last of them is
 * gone.
 */
#include "Interface/PictureCover.h"

#include "Flow/ScriptManager_G.h"
#include "Interface/GlobalInGameDatas_G.h"
#include "Progress/GameMgr_G.h"
#include "Services/Movie_K.h"

namespace {

/// Bands block the game, and only a cut-scene closes them: those that stand this long without one were forgotten.
constexpr float LongestForgottenBands = 20;  // seconds

bool GoesOut(FadeType type)
{
    return type == FadeType::ToBlack || type == FadeType::ToWhite;
}

bool IsHeld(FadeType type)
{
    return type == FadeType::HeldBlack || type == FadeType::HeldWhite;
}

}  // namespace

// ---- Fades -----------------------------------------------------------------------------------------

void PictureCover::StartFadeOut(float duration, EndMessage end, FadeStyle style)
{
    BeginFade(style.White ? FadeType::ToWhite : FadeType::ToBlack, duration, end, style);
}

void PictureCover::StartFadeIn(float duration, EndMessage end, FadeStyle style)
{
    // Gives up only the fade's own hold; other reasons stay in Holds.
    Holds.Clear(Dark::Fade);
    BeginFade(style.White ? FadeType::FromWhite : FadeType::FromBlack, FadeCover > 0 ? duration : 0, end, style);
}

void PictureCover::BeginFade(FadeType type, float duration, EndMessage end, FadeStyle style)
{
    // Goes out before FadeEnd is overwritten, or whoever waits for the replaced fade would never
    // hear of its end.
    FadeEnd.Send();
    CurrentFade  = type;
    FadeDuration = duration;
    FadeEnd      = end;
    Style        = style;
    // Ending here also keeps UpdateFade from dividing by a duration of zero.
    if (!(duration > 0))
        EndFade();
}

void PictureCover::EndFade()
{
    const bool covers = GoesOut(CurrentFade);
    // A finished fade out becomes a held one, not None: IsFadeRunning stays true and DrawFade goes
    // on painting the cover.
    CurrentFade       = !covers ? FadeType::None : Style.White ? FadeType::HeldWhite : FadeType::HeldBlack;
    SetFadeCover(covers ? 1 : 0);
    FadeEnd.Send();
}

void PictureCover::StopFade(bool sendMessage)
{
    Holds.Clear(Dark::Fade);
    CurrentFade = FadeType::None;
    SetFadeCover(0);
    if (sendMessage)
        FadeEnd.Send();
    // Without sendMessage the pending message is dropped here, so that the next fade can't send
    // it.
    FadeEnd = {};
}

void PictureCover::KillFade()
{
    Holds = {};
    StopFade(true);
}

void PictureCover::CompleteFade()
{
    if (GoesOut(CurrentFade))
        EndFade();
}

void PictureCover::ReleaseHeldFade()
{
    if (!FadeBlocked && IsHeld(CurrentFade))
        StartFadeIn(Fade::UsualTime, {}, { .White = Style.White });
}

void PictureCover::LetGo(Dark why, float duration)
{
    // True only if this is the sole reason left, so it has to be asked before the flag is cleared.
    // Of two holders, the first to let go only loses its flag.
    if (Holds == why)
        StartFadeIn(duration);
    Holds.Clear(why);
}

void PictureCover::ReturnToHolders(float duration)
{
    // Nothing to do if picture and holders agree: covered with a holder, or open without one.
    // Otherwise it fades in over the duration, or goes dark at once.
    if (Holds.IsEmpty() == !IsCoveringPicture())
        return;
    if (Holds.IsEmpty())
        StartFadeIn(duration);
    else
        StartFadeOut(0);
}

bool PictureCover::IsCoveringPicture() const
{
    return GoesOut(CurrentFade) || IsHeld(CurrentFade);
}

void PictureCover::SetFadeCover(float cover)
{
    if (cover == FadeCover)
        return;
    FadeCover = cover;
    if (ScriptMgr().Hud.Get() == this)  // who fades in one view only is heard on in the others
        ScriptMgr().GameMgr->SetFadeVolume(1 - cover);
}

void PictureCover::UpdateFade(float dt)
{
    // A blocked fade keeps its place and its message until it may go on; a forced one runs
    // regardless.
    if (!IsFadeRunning() || (FadeBlocked && !Style.Forced))
        return;
    if (IsHeld(CurrentFade))
        return;

    const bool  covers = GoesOut(CurrentFade);
    // The duration is that of the whole way: a fade in of 2 s that starts at a cover of 0.4 takes
    // 0.8 s.
    const float cover  = FadeCover + (covers ? dt : -dt) / FadeDuration;
    if (covers ? cover >= 1 : cover <= 0)
        EndFade();
    else
        SetFadeCover(cover);
}

void PictureCover::DrawFade(const Canvas& canvas) const
{
    const bool isWhite = Style.White || ScriptMgr().Debug.WhiteFade;
    if (IsFadeRunning())
        canvas.Fill(VirtualScreen, Faded(isWhite ? Colors::White : Colors::Black, FadeCover));
}

// ---- Bands -----------------------------------------------------------------------------------------

void PictureCover::StartStrips(float duration, float size, EndMessage end)
{
    MoveBands(BandState::Opening, duration, size, end);
}

void PictureCover::StopStrips(float duration, float size, EndMessage end)
{
    // Bands that are off have no way to go, so the message is sent at once.
    MoveBands(BandState::Closing, Bands == BandState::Off ? 0 : duration, size, end);
}

void PictureCover::MoveBands(BandState state, float duration, float size, EndMessage end)
{
    BandsEnd.Send();
    Bands         = state;
    BandDuration  = duration;
    BandSize      = size;
    BandsEnd      = end;
    // Each new move restarts the count towards LongestForgottenBands.
    BandsLeftOpen = 0;
    if (!(duration > 0))
        EndBands();
}

void PictureCover::EndBands()
{
    const bool opened = Bands == BandState::Opening;
    Bands             = opened ? BandState::Shown : BandState::Off;
    BandShare         = opened ? 1 : 0;
    BandsEnd.Send();
}

void PictureCover::UpdateBands(float dt)
{
    switch (Bands) {
    case BandState::Off: break;
    case BandState::Opening:
    case BandState::Closing:
        // Goes on from the present share: bands turned back when 0.6 open close in 0.6 of the
        // duration.
        BandShare += (Bands == BandState::Opening ? dt : -dt) / BandDuration;
        if (Bands == BandState::Opening ? BandShare >= 1 : BandShare <= 0)
            EndBands();
        break;
    case BandState::Shown:
        // A cut-scene or a movie sets the count back to zero, so only an unbroken wait closes the
        // bands.
        BandsLeftOpen = ScriptMgr().IsCutSceneRunning || gData.MovieMgr->IsPlaying() ? 0 : BandsLeftOpen + dt;
        if (BandsLeftOpen >= LongestForgottenBands)
            StopStrips(Fade::UsualTime, BandSize);
        break;
    }
}

void PictureCover::DrawBands(const Canvas& canvas) const
{
    if (Bands == BandState::Off)
        return;
    // Both are shares of the screen's height: a size of 0.1, half open, gives 0.05 at the top and
    // at the bottom.
    const float height = BandSize * BandShare;
    canvas.Fill(VirtualScreen.Part({ 0, 0, 1, height }), Colors::Black);
    canvas.Fill(VirtualScreen.Part({ 0, 1 - height, 1, height }), Colors::Black);
}

void PictureCover::DrawCover(const Canvas& canvas) const
{
    // What is drawn later lies on top, so the style decides whether the fade covers the bands too.
    if (Style.UnderBands)
        DrawFade(canvas);
    DrawBands(canvas);
    if (!Style.UnderBands)
        DrawFade(canvas);
}
