/*
 * Shapes a beck from a single curve: MiddleAt gives its middle for each x, and the rest builds on
 * that. DistanceTo and Carve turn it into the height of the land, while GetLine samples it for the
 * outline and for the stones and plants on the banks. A change to the curve thus moves water, bed
 * and banks together.
 */
#include "Levels/Sheepwash/Valley.h"

#include "Craft/Dice.h"
#include "Craft/Noise.h"
#include "Craft/Scenery.h"
#include "Pieces/Rocks.h"

namespace {

constexpr float Straight = 4;  // before the first bend

}  // namespace

float Valley::MiddleAt(float x) const
{
    // The first 4 stay at Z. Then a bend swings out to Z + Swing after 7 more and is back at Z
    // after 14. The clamp holds the end values beyond From and To, and needs a valley at least 4
    // long.
    return Z + Swing / 2 * (1 - std::cos(2 * K_Pi * K_Clamp(x - From - Straight, 0, To - From - Straight) / BendLength));
}

float Valley::DistanceTo(float x, float z) const
{
    constexpr float step = 0.1f, quay = 0.9f, belowIt = 1.55f;

    // The distance along z is too long where the beck runs aslant, so it is divided by the slope's
    // length: at a slope of 1, by about 1.41.
    const float across = std::abs(z - MiddleAt(x)) / std::hypot(1.0f, (MiddleAt(x + step) - MiddleAt(x)) / step);
    if (x > To - step && x < To + quay)
        return std::max(across, belowIt);  // the land isn't to come up through the floor of the tunnel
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
        // One side is added at the back and the other at the front, so the points run up one bank
        // and down the other as a single ring.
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

void Valley::DressBanks(Spot in, const std::string& plants, const Vec3f& color, float jetty) const
{
    constexpr float reach = 4, apart = 0.18f, seenUpTo = 22, jettyHalf = 0.35f;

    const BeckLine line = GetLine();
    const float    arch = line.GetLength() - BeckLine::BehindArch;
    Dice           dice;
    for (float from = 0; from < arch; from += reach) {
        Shape stones, growth;  // apart: plants give way before the eye, and are drawn over the water
        for (float along = from; along < std::min(from + reach, arch); along += apart) {
            for (const float side : { -1.0f, 1.0f }) {
                // Across the beck they are narrow: a raft comes as near as the bank.
                const Vec3f size{ dice.Roll(0.115f, 0.135f), dice.Roll(0.13f, 0.18f), dice.Roll(0.11f, 0.17f) };
                const auto  seed = static_cast<uint32_t>(dice.Roll(0, 99));
                stones.At(line.At(along, side * (BeckLine::HalfWidth + 0.1f)), line.HeadingAt(along));
                // The dice are rolled whether or not there is room, so a jetty leaves the other
                // stones and plants as they were. The default of -1 lies more than jettyHalf
                // before the start and clears nothing.
                const bool isFree = side < 0 || std::abs(along - jetty) > jettyHalf;
                if (isFree)
                    AddRock(stones, K_UpAxis * 0.02f, size, 0.5f, seed);
                const float height = dice.Roll(0.1f, 0.26f), out = BeckLine::HalfWidth + dice.Roll(0.15f, 0.5f);
                growth.Use(plants).Tint(color, 1).At(line.At(along, side * out) + K_UpAxis * BeckLine::BankHeight, along);
                if (isFree)
                    AddPlant(growth, height, height);
            }
        }
        for (Shape* const part : { &stones, &growth }) {
            part->Mesh.FarCut = seenUpTo;
            BuildInPlace(in, Unsolid(*part));
        }
    }
}
