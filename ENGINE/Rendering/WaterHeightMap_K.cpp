/*
 * Adds sine waves into a small grid of heights, derives a normal for each sample and hands both to
 * the renderer in a vertex buffer. Update works once a frame and turns to the other of two
 * buffers, so GetCurrentBuffer gives the one written last. Heights are computed first, because
 * each normal needs its neighbours.
 */
#include "Rendering/WaterHeightMap_K.h"

#include "Kernel/Globals_K.h"
#include "Rendering/Renderer_K.h"
#include "Rendering/VertexBuffer_K.h"
#include "platform/Clock.h"

#include <cmath>
#include <cstring>

namespace {

constexpr int Period = WaterHeightMap_K::Side - 1;
static_assert(sizeof(WaterHeightMap_K::Sample) == 16);

}  // namespace

// The weights keep the sum between about -0.65 and 0.96. Over a tile of 8, 0.785 * 8 makes about
// one turn and 1.57 * 8 about two.
float K_WaterWave(float x, float z, float phase)
{
    const float a = std::sin(0.785f * x + phase) * 0.5f + 0.5f;
    const float b = std::sin(1.57f * x - 2 * phase);
    const float c = std::sin(0.25f * x);
    const float d = std::sin(phase + 1.57f * z);
    const float e = std::sin(0.785f * z - phase);
    return 0.2f * e + 0.3f * d + 0.25f * a * a * (1 + 0.25f * c) + 0.15f * b;
}

WaterHeightMap_K::WaterHeightMap_K()
{
    for (VertexBuffer_K*& buffer : Buffers)
        buffer = gData.MainRdr->CreateVertexBuffer(Side * Side * sizeof(Sample));
}

WaterHeightMap_K::~WaterHeightMap_K()
{
    if (gData.MainRdr)
        for (VertexBuffer_K* buffer : Buffers)
            gData.MainRdr->DeleteVertexBuffer(buffer);
}

void WaterHeightMap_K::Update(const Material_K& material)
{
    // A second call in the same frame would turn to the other buffer and overwrite what may still
    // be drawn.
    if (gData.FrameCounter == LastFrame)
        return;
    LastFrame                    = gData.FrameCounter;
    Current                      = 1 - Current;
    VertexBuffer_K* const buffer = Buffers[Current];
    if (!buffer)
        return;

    const float amplitude = material.EffectParams[0];
    const float steepness = material.EffectVector.z * 10;
    // Whole turns are taken off as a double: after hours a float would move in steps.
    const auto phase = static_cast<float>(std::fmod(material.EffectParams[1] * platform::ApplicationTime(), 2 * double{ K_Pi }));

    float heights[Period][Period];
    for (int row = 0; row < Period; ++row)
        for (int column = 0; column < Period; ++column)
            heights[row][column] = amplitude * K_WaterWave(static_cast<float>(column), static_cast<float>(row), phase);
    // Wraps at both edges: row -1 becomes (-1 + 8) % 8 = 7, and row 8 becomes 0, so the ninth
    // samples equal the first in height and normal.
    const auto heightAt = [&](int row, int column) { return heights[(row + Period) % Period][(column + Period) % Period]; };

    std::array<Sample, Side * Side> samples;
    for (int row = 0; row < Side; ++row)
        for (int column = 0; column < Side; ++column) {
            Sample& sample = samples[row * Side + column];
            sample.Height  = heightAt(row, column);
            sample.Normal  = { steepness * (heightAt(row, column + 1) - heightAt(row, column - 1)), 1,
                               steepness * (heightAt(row + 1, column) - heightAt(row - 1, column)) };
            sample.Normal.Normalize();
        }
    std::memcpy(buffer->Lock(), samples.data(), sizeof samples);
    buffer->Unlock();
}
