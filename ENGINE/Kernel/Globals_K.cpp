/*
 * Splits the command line, turns elapsed or fixed time into the step of a frame, and freezes the
 * managers in a pause. Everything works on the one gData record. Time flows from Now or from a
 * fixed period count through GetDeltaTime, which moves LastFrameTime on; the two small setters
 * below it start that time afresh, so that a measured step doesn't include the span before them.
 */
#include "Kernel/Globals_K.h"

#include "Agents/ABC_ScriptManager.h"
#include "Games/GameManager_K.h"
#include "Kernel/ManipulatorManager_K.h"
#include "Rendering/MaterialManager_K.h"
#include "Services/InputPlatForm_K.h"
#include "Services/NetManager_K.h"
#include "platform/Clock.h"

#include <algorithm>

Globals gData;

// ---- Command line ------------------------------------------------------------------------------

void Globals::K_ParseCommandLine(const std::string& text)
{
    constexpr size_t longest = 255;

    Arguments = {};
    size_t at = 0;
    for (int slot = 0; slot < MaxArguments;) {
        at = text.find_first_not_of(' ', at);
        if (at == std::string::npos)
            return;

        const bool   quoted = text[at] == '"';
        const size_t start  = quoted ? at + 1 : at;
        const size_t end    = std::min(text.find(quoted ? '"' : ' ', start), text.size());
        // Empty quotes are dropped like overlong texts and take no slot, since an empty text ends
        // the list for FindArgument.
        if (end > start && end - start <= longest)
            Arguments[slot++] = text.substr(start, end - start);
        at = end + (quoted ? 1 : 0);
    }
}

bool Globals::FindArgument(const std::string& text) const
{
    const auto end = std::find(Arguments.begin(), Arguments.end(), std::string());
    return std::find(Arguments.begin(), end, text) != end;
}

// ---- Clock -------------------------------------------------------------------------------------

namespace {

constexpr float LongestStep = 1.0f / 15;  // after a stall the game goes on, it doesn't jump

double Now()
{
    return gData.NetMgr ? gData.NetMgr->SampleClock() : platform::ApplicationTime();
}

}  // namespace

float Globals::GetDeltaTime()
{
    const bool  is50Hz   = GameFlag.Has(GameFlagBit::Hz50);
    const float shortest = is50Hz ? 0.002f : 1.0f / 600;

    float step;
    if (BlockFrame || FixedFrameCount == 0) {
        const double now = Now();
        step             = static_cast<float>(now - LastFrameTime) * TimeFactor;
        LastFrameTime    = now;
    } else {
        step = FixedFrameCount * (is50Hz ? 0.02f : 1.0f / 60);
        LastFrameTime += step;
    }
    // Only the result is clamped; LastFrameTime has taken the whole step. Five fixed periods at 60
    // Hz move the clock by 0.083 s but return 0.067 s.
    return std::clamp(step, shortest, LongestStep);
}

void Globals::RestartFrameClock()
{
    LastFrameTime = platform::ApplicationTime();
}

void Globals::SetFixedFrame(float count)
{
    FixedFrameCount = count;
    RestartFrameClock();
}

// ---- Pause -------------------------------------------------------------------------------------

bool K_BeginPause()
{
    // The script manager's flag stands for all five, so a second call changes nothing and its
    // caller learns that the pause was there before.
    if (gData.ScriptMgr->Paused)
        return true;

    gData.ScriptMgr->Paused      = true;
    gData.ManipulatorMgr->Paused = true;
    gData.MaterialMgr->Paused    = true;
    gData.GameMgr->Paused        = true;
    gData.InputMgr->Paused       = true;
    return false;
}

void K_EndPause()
{
    gData.EndPauseAsked = true;
}
