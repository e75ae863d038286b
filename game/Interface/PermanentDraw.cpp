/*
 * Counts in each update how long the stream manager has reported an error without a break, and
 * asks for a retry once that reaches ErrorDuration. Drawing puts the skip hint down first, so that
 * the box with the error message lies over it.
 */
#include "Interface/PermanentDraw.h"

#include "Interface/Canvas.h"
#include "Interface/SkipHint.h"
#include "Kernel/Globals_K.h"
#include "Kernel/Language_K.h"
#include "Resources/StreamManager_K.h"
#include "Services/MovieManipulator_K.h"

namespace {

constexpr float  ErrorDuration = 2;  // seconds
constexpr Rect2D ErrorBox{ 64, 180, 512, 120 };

/// While a movie is young. It covers all of the HUD.
void DrawSkipHintOfMovie(const Canvas& canvas)
{
    constexpr float from = 0.7f, to = 4.5f, fading = 0.4f;  // seconds

    const HandleTo<MovieManipulator_K> movie = gData.MovieMgr->FindMovie();
    const float                        time  = movie ? movie->GetTime() : 0;
    // Without a movie the time is 0, which is before the span, so nothing is drawn. At 0.9 s the
    // nearer end is 0.2 s away: 0.2 / 0.4 gives half opacity.
    if (time > from && time < to)
        DrawSkipHint(canvas, K_MinFloat(K_MinFloat(time - from, to - time) / fading, 1));
}

}  // namespace

void PermanentDraw::Init()
{
    ManipulatorDraw_K::Init();
    SetGroup(UpdateGroup::PermanentDraw);
    ActivateDraw(ScreenLayer);
}

void PermanentDraw::Update(float dt)
{
    StreamManager_K& streams = *gData.StreamMgr;

    ErrorTime = streams.GetError() != 0 ? ErrorTime + dt : 0;
    if (ErrorTime < ErrorDuration)
        return;
    // Starts over even while a retry is under way.
    ErrorTime = 0;
    if (!streams.IsRetrying())
        streams.RequestRetry();
}

void PermanentDraw::Draw(Viewport_K& viewport)
{
    const Canvas canvas(viewport);
    DrawSkipHintOfMovie(canvas);
    if (gData.StreamMgr->GetError() == 0)
        return;
    canvas.Fill(ErrorBox, Colors::Black);
    canvas.DrawText(
        { .Text = K_GetErrorString(Language_K::GetCurrent(true), ErrorString::General), .Box = ErrorBox, .Color = Colors::White });
}
