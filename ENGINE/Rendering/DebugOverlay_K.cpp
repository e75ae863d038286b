/*
 * Draws performance figures and console text over the finished frame. Draw folds each frame's step
 * into the smoothed rate before it looks at the flags, so the rate is current whenever the display
 * is switched on or GetFrameRate is asked. With DisplayFps set, a red border may come first, then
 * two panels whose lines stay in General and Caches between frames and are formatted anew only
 * when Refresh runs out. The console text hangs on a flag of its own and keeps no state here.
 */
#include "Rendering/DebugOverlay_K.h"

#include "Agents/ABC_ScriptManager.h"
#include "Base/Heap_K.h"
#include "Kernel/Console_K.h"
#include "Kernel/Globals_K.h"
#include "Rendering/Mat4x4Buffer_K.h"
#include "Rendering/Renderer_K.h"
#include "Services/SoundManager_K.h"

#include <algorithm>
#include <cmath>
#include <cstdarg>
#include <cstdio>
#include <string_view>

namespace {

constexpr Vec4f White{ 1, 1, 1, 1 };

// Text beyond 255 characters is cut, since vsnprintf never writes past the buffer and always ends
// it with a zero.
__attribute__((format(printf, 1, 2))) std::string Format(const char* format, ...)
{
    char    text[256];
    va_list arguments;
    va_start(arguments, format);
    std::vsnprintf(text, sizeof text, format, arguments);
    va_end(arguments);
    return text;
}

/// Megabytes with one decimal, cut and not rounded.
std::string FormatSize(const char* name, uint32_t bytes)
{
    constexpr uint32_t megabyte = 1 << 20;
    // The remainder is below 2^20, so ten times it still fits 32 bits. 1,600,000 bytes leave
    // 551,424 after one whole megabyte, which gives 5 tenths: "1.5 Mo".
    return Format("%s: %u.%u Mo", name, bytes / megabyte, bytes % megabyte * 10 / megabyte);
}

/// Lines from the bottom of the screen upwards, on a darker ground.
void DrawPanel(Renderer_K& renderer, const std::vector<std::string>& lines, float fromRight, float width, const Vec4f& ground, float behind)
{
    constexpr float depth = 0.05f, lineHeight = 8;
    const float     x      = static_cast<float>(renderer.GetScreenWidth()) - fromRight;
    const float     bottom = static_cast<float>(renderer.GetScreenHeight());

    // The loop leaves y one line above the last text, and the ground is sized from that, so it
    // must be drawn after the loop. With 6 lines on a screen 480 high, the texts stand at 456 up
    // to 416 and the ground reaches from 412 to 468.
    float y = bottom - 24;
    for (const std::string& line : lines) {
        renderer.DrawText2D({ x, y }, line, White, depth);
        y -= lineHeight;
    }
    renderer.DrawRect2D({ x - 4, y + 4 }, { x + width, bottom - 12 }, ground, depth + behind);
}

}  // namespace

void DebugOverlay_K::Draw(Renderer_K& renderer, float dt)
{
    constexpr float smoothing = 1.1f;
    // A step of 0 would divide by zero, so the rate keeps its last value then. A step of 0.02
    // feeds in 50.
    if (dt > 0)
        FrameRate = DampFloatLinear(FrameRate, 1 / dt, smoothing, dt);

    if (gData.EngineFlags.Has(EngineFlag::DisplayFps)) {
        DrawSlowWarning(renderer);
        DrawStatistics(renderer, dt);
    }
    if (gData.EngineFlags.Has(EngineFlag::InGameConsoleOff))  // whoever turns it "off" sees the text
        DrawConsoleText(renderer);
}

void DebugOverlay_K::DrawSlowWarning(Renderer_K& renderer) const
{
    constexpr Vec4f red{ 1, 0, 0, 0.5f };
    constexpr float depth = 0.1f, thickness = 16;

    // The smoothed rate is compared, so a single slow frame need not bring up the border. A rate
    // of 29.5 passes with TwoFrames set and warns without it.
    const float wanted = gData.GameFlag.Has(GameFlagBit::TwoFrames) ? 29 : 59;
    if (FrameRate >= wanted)
        return;
    const auto width = static_cast<float>(renderer.GetScreenWidth()), height = static_cast<float>(renderer.GetScreenHeight());
    renderer.DrawRect2D({ 0, 0 }, { width, thickness }, red, depth);
    // The side bars stop where the top and bottom bars begin. The red is half transparent, and
    // corners covered twice would look stronger.
    renderer.DrawRect2D({ width - thickness, thickness }, { width, height - thickness }, red, depth);
    renderer.DrawRect2D({ 0, height - thickness }, { width, height }, red, depth);
    renderer.DrawRect2D({ 0, thickness }, { thickness, height - thickness }, red, depth);
}

void DebugOverlay_K::DrawStatistics(Renderer_K& renderer, float dt)
{
    constexpr float phaseLength = 1, refreshPeriod = 0.1f;

    PhaseTime += dt;
    if (PhaseTime > phaseLength) {
        PhaseTime   = 0;
        SecondPhase = !SecondPhase;
    }
    // Refresh starts at 0, so the first call formats the lines before any panel is drawn. Later
    // calls reuse them for about a tenth of a second, which keeps the figures readable.
    Refresh -= dt;
    if (Refresh <= 0) {
        Refresh = refreshPeriod;
        FormatStatistics(renderer);
    }

    constexpr Vec4f dark{ 0.1f, 0.2f, 0.2f, 0.6f }, red{ 1, 0, 0, 0.4f };
    // Each ground runs from 4 pixels left of its text to the given width right of it. On a screen
    // 640 wide that is 426 to 634 here and 276 to 428 for the caches; where they overlap, the
    // caches' ground has the larger depth.
    DrawPanel(renderer, General, 210, 204, dark, 1e-6f);
    DrawPanel(renderer, Caches, 360, 148, SecondPhase ? red : dark, 0.001f);
}

void DebugOverlay_K::FormatStatistics(const Renderer_K& renderer)
{
    const auto seconds = static_cast<int64_t>(gData.TotalTime);
    // The first entry ends up lowest on the screen. A rate of 50 prints as 20.00ms, and a rate of
    // 0 prints 0 instead of being divided by.
    General            = {
                   Format("Time: %2dh%02dm%02ds", static_cast<int>(seconds / 3600 % 3600), static_cast<int>(seconds / 60 % 60),
                          static_cast<int>(seconds % 60)),
                   Format("Fps: %.1f (%.2fms) %s", FrameRate, FrameRate > 0 ? 1000 / FrameRate : 0,
               renderer.Flags.Has(RenderFlag::VSync) ? "Vsynced" : ""),
                   Format("Fragments: %d", s_GetFreeBlockCount()),
                   FormatSize("Largest Block", K_GetLargestFreeBlock()),
                   FormatSize("Free Mem", K_GetFreeMem()),
    };
    if (std::string told; gData.ScriptMgr) {
        gData.ScriptMgr->AppendDebugText(told);
        // An empty answer adds no line, so the panel doesn't grow by a blank one.
        if (!told.empty())
            General.push_back(told);
    }
    if (gData.SoundMgr)
        General.push_back(gData.SoundMgr->GetTrackStats());

    const auto cache = [this](const char* name, const Renderer_K::CacheUse& use) {
        return Format("%s: %d/%d", name, SecondPhase ? use.Second : use.First, use.Capacity);
    };
    // Without a matrix buffer the default values are shown, and the "Mat" line keeps its place.
    Renderer_K::CacheUse matrices;
    if (gData.MatrixBuffer)
        matrices = { Mat4x4Buffer_K::Capacity, gData.MatrixBuffer->GetUsedCount(), gData.MatrixBuffer->GetPeakCount() };
    Caches = {
        cache("Mat", matrices),
        cache("LightC1", renderer.LightCache1),
        cache("LightC2", renderer.LightCache2),
        cache("PatchCD", renderer.PatchCache),
    };
}

void DebugOverlay_K::DrawConsoleText(Renderer_K& renderer) const
{
    constexpr int              lineCount = 20;
    constexpr size_t           longest   = 63;
    constexpr std::string_view lineEnds  = "\r\n";

    const Vec4f      color = gData.Cons->IsHeld() ? Vec4f{ 0.4f, 0, 0, 1 } : Vec4f{ 0.4f, 0.4f, 0.4f, 1 };
    std::string_view text  = gData.Cons->GetPrintedText();
    // The newest line is drawn first, at y 300, and older ones go upwards to y 110 for the
    // twentieth.
    for (int line = 0; line < lineCount; ++line) {
        // Trimming all line ends at once also skips blank lines: "a\r\n\r\nb\r\n" shows "b", then
        // "a" right above it. When only line ends are left, the search gives npos, and npos + 1 is
        // 0, which empties the text.
        text = text.substr(0, text.find_last_not_of(lineEnds) + 1);
        if (text.empty())
            return;
        // The same wrap to 0 makes the oldest line start at the front of the text; what remains
        // after it is empty and ends the loop.
        const size_t start = text.find_last_of(lineEnds) + 1;
        renderer.DrawText2D({ 10, static_cast<float>(100 + 10 * (lineCount - line)) }, text.substr(start, longest), color, 0.1f);
        text = text.substr(0, start);
    }
}
