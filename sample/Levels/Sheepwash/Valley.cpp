#include "Levels/Sheepwash/Valley.h"

#include "Craft/Noise.h"

namespace {

constexpr float Straight = 4;  // before the first bend

}  // namespace

float Valley::MiddleAt(float x) const
{
    return Z + Swing / 2 * (1 - std::cos(2 * K_Pi * K_Clamp(x - From - Straight, 0, To - From - Straight) / BendLength));
}

float Valley::DistanceTo(float x, float z) const
{
    constexpr float step = 0.1f;

    const float across = std::abs(z - MiddleAt(x)) / std::hypot(1.0f, (MiddleAt(x + step) - MiddleAt(x)) / step);
    const float beyond = std::max(From - x, x - To);
    return beyond > -step ? std::max(across, 2 * BeckLine::HalfWidth + beyond) : across;
}

BeckLine Valley::GetLine() const
{
    std::vector<Vec3f> points;
    for (float x = From; x <= To; ++x)
        points.push_back({ x, 0, MiddleAt(x) });
    return BeckLine(points);
}

Outline Valley::GetOutline() const
{
    constexpr float reach = BeckLine::HalfWidth + BeckLine::BankWidth * 0.75f;

    const BeckLine line = GetLine();
    const float    legs = std::ceil(line.GetLength() / 1.5f);
    Outline        outline;
    for (float leg = 0; leg <= legs; ++leg) {
        outline.push_back(line.At(line.GetLength() * leg / legs, reach));
        outline.insert(outline.begin(), line.At(line.GetLength() * leg / legs, -reach));
    }
    return outline;
}

float Valley::Carve(float x, float z, float height) const
{
    constexpr float bed = -0.8f, bank = BeckLine::BankHeight - 0.02f, bankEnd = BeckLine::HalfWidth + BeckLine::BankWidth;

    const float away = DistanceTo(x, z);
    return std::lerp(std::lerp(bed, bank, Smooth(1.2f, 1.6f, away)), height, Smooth(bankEnd - 0.3f, bankEnd + 0.5f, away));
}
