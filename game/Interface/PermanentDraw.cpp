#include "Interface/PermanentDraw.h"

#include "Interface/Canvas.h"
#include "Kernel/Globals_K.h"
#include "Kernel/Language_K.h"
#include "Resources/StreamManager_K.h"

namespace {

constexpr float  ErrorDuration = 2;  // seconds
constexpr Rect2D ErrorBox{ 64, 180, 512, 120 };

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
    ErrorTime = 0;
    if (!streams.IsRetrying())
        streams.RequestRetry();
}

void PermanentDraw::Draw(Viewport_K& viewport)
{
    if (gData.StreamMgr->GetError() == 0)
        return;
    const Canvas canvas(viewport);
    canvas.Fill(ErrorBox, Colors::Black);
    canvas.DrawText(
        { .Text = K_GetErrorString(Language_K::GetCurrent(true), ErrorString::General), .Box = ErrorBox, .Color = Colors::White });
}
