// What covers the picture: fades, and the bands of cut-scenes.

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

void BaseInGameDatas_G::StartFadeOut(float duration, EndMessage end, FadeStyle style)
{
    BeginFade(style.White ? FadeType::ToWhite : FadeType::ToBlack, duration, end, style);
}

void BaseInGameDatas_G::StartFadeIn(float duration, EndMessage end, FadeStyle style)
{
    BeginFade(style.White ? FadeType::FromWhite : FadeType::FromBlack, FadeCover > 0 ? duration : 0, end, style);
}

void BaseInGameDatas_G::BeginFade(FadeType type, float duration, EndMessage end, FadeStyle style)
{
    FadeEnd.Send();
    CurrentFade  = type;
    FadeDuration = duration;
    FadeEnd      = end;
    Style        = style;
    if (!(duration > 0))
        EndFade();
}

void BaseInGameDatas_G::EndFade()
{
    const bool covers = GoesOut(CurrentFade);
    CurrentFade       = !covers ? FadeType::None : Style.White ? FadeType::HeldWhite : FadeType::HeldBlack;
    SetFadeCover(covers ? 1 : 0);
    FadeEnd.Send();
}

void BaseInGameDatas_G::StopFade(bool sendMessage)
{
    CurrentFade = FadeType::None;
    SetFadeCover(0);
    if (sendMessage)
        FadeEnd.Send();
    FadeEnd = {};
}

void BaseInGameDatas_G::CompleteFade()
{
    if (GoesOut(CurrentFade))
        EndFade();
}

void BaseInGameDatas_G::ReleaseHeldFade()
{
    if (!FadeBlocked && IsHeld(CurrentFade))
        StartFadeIn(Fade::UsualTime, {}, { .White = Style.White });
}

bool BaseInGameDatas_G::IsCoveringPicture() const
{
    return GoesOut(CurrentFade) || IsHeld(CurrentFade);
}

void BaseInGameDatas_G::SetFadeCover(float cover)
{
    if (cover == FadeCover)
        return;
    FadeCover = cover;
    if (ScriptMgr().Hud.Get() == this)  // who fades in one view only is heard on in the others
        ScriptMgr().GameMgr->SetFadeVolume(1 - cover);
}

void BaseInGameDatas_G::UpdateFade(float dt)
{
    if (!IsFadeRunning() || (FadeBlocked && !Style.Forced))
        return;
    if (IsHeld(CurrentFade))
        return;

    const bool  covers = GoesOut(CurrentFade);
    const float cover  = FadeCover + (covers ? dt : -dt) / FadeDuration;
    if (covers ? cover >= 1 : cover <= 0)
        EndFade();
    else
        SetFadeCover(cover);
}

void BaseInGameDatas_G::DrawFade(const Canvas& canvas) const
{
    const bool isWhite = Style.White || ScriptMgr().Debug.WhiteFade;
    if (IsFadeRunning())
        canvas.Fill(VirtualScreen, Faded(isWhite ? Colors::White : Colors::Black, FadeCover));
}

// ---- Bands -----------------------------------------------------------------------------------------

void BaseInGameDatas_G::StartStrips(float duration, float size, EndMessage end)
{
    MoveBands(BandState::Opening, duration, size, end);
}

void BaseInGameDatas_G::StopStrips(float duration, float size, EndMessage end)
{
    MoveBands(BandState::Closing, Bands == BandState::Off ? 0 : duration, size, end);
}

void BaseInGameDatas_G::MoveBands(BandState state, float duration, float size, EndMessage end)
{
    BandsEnd.Send();
    Bands         = state;
    BandDuration  = duration;
    BandSize      = size;
    BandsEnd      = end;
    BandsLeftOpen = 0;
    if (!(duration > 0))
        EndBands();
}

void BaseInGameDatas_G::EndBands()
{
    const bool opened = Bands == BandState::Opening;
    Bands             = opened ? BandState::Shown : BandState::Off;
    BandShare         = opened ? 1 : 0;
    BandsEnd.Send();
}

void BaseInGameDatas_G::UpdateBands(float dt)
{
    switch (Bands) {
    case BandState::Off: break;
    case BandState::Opening:
    case BandState::Closing:
        BandShare += (Bands == BandState::Opening ? dt : -dt) / BandDuration;
        if (Bands == BandState::Opening ? BandShare >= 1 : BandShare <= 0)
            EndBands();
        break;
    case BandState::Shown:
        BandsLeftOpen = ScriptMgr().IsCutSceneRunning || gData.MovieMgr->IsPlaying() ? 0 : BandsLeftOpen + dt;
        if (BandsLeftOpen >= LongestForgottenBands)
            StopStrips(Fade::UsualTime, BandSize);
        break;
    }
}

void BaseInGameDatas_G::DrawBands(const Canvas& canvas) const
{
    if (Bands == BandState::Off)
        return;
    const float height = BandSize * BandShare;
    canvas.Fill(VirtualScreen.Part({ 0, 0, 1, height }), Colors::Black);
    canvas.Fill(VirtualScreen.Part({ 0, 1 - height, 1, height }), Colors::Black);
}
