/*
 * Gives the scattering parameters numbers and does arithmetic on the first five of them, so that
 * settings can be summed, scaled and blended. One table of member pointers serves both the access
 * by number and the loops.
 */
#include "Rendering/ScatterParams.h"

#include <array>
#include <span>

namespace {

// The place in this table is the parameter's number, and MixedParams takes the first five by
// position, so a new entry belongs at the end.
constexpr std::array Params{
    &ScatterParams::RayleighFactor, &ScatterParams::MieFactor, &ScatterParams::Inscattering,
    &ScatterParams::Extinction,     &ScatterParams::Asymmetry, &ScatterParams::Distance,
    &ScatterParams::Density,        &ScatterParams::Height,    &ScatterParams::BaseHeight,
};
constexpr auto MixedParams = std::span(Params).first<5>();

}  // namespace

float& ScatterParams::GetParam(int index)
{
    // A negative index becomes a huge unsigned number, so one comparison rejects both ends: -1 and
    // 9 both give entry 0.
    const auto place = static_cast<size_t>(index);
    return this->*Params[place < Params.size() ? place : 0];
}

void ScatterParams::SetParam(int index, float value)
{
    if (static_cast<size_t>(index) < Params.size())
        GetParam(index) = value;
}

ScatterParams& ScatterParams::operator+=(const ScatterParams& other)
{
    for (const auto param : MixedParams)
        this->*param += other.*param;
    return *this;
}

ScatterParams& ScatterParams::operator*=(float factor)
{
    for (const auto param : MixedParams)
        this->*param *= factor;
    return *this;
}

ScatterParams ScatterParams::Blend(const ScatterParams& from, const ScatterParams& to, float share)
{
    ScatterParams blend = from;
    for (const auto param : MixedParams)
        blend.*param += (to.*param - from.*param) * share;
    // The loop has blended this one too, so it is overwritten last.
    blend.Extinction = to.Extinction;
    return blend;
}
