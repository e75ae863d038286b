#pragma once

#include "Craft/Level.h"

// Flowing water, and what goes on it. Places are on its surface.

/// The middle of a beck: a smooth line through some points, downstream. Keep its bends wider than a radius of 2.5.
class BeckLine {
public:
    static constexpr float HalfWidth  = 1;
    static constexpr float BankHeight = 0.12f;  ///< above the water
    static constexpr float BankWidth  = 1.2f;
    static constexpr float BehindArch = 1.4f;  ///< so far it still flows, in the tunnel

    explicit BeckLine(const std::vector<Vec3f>& points);

    float GetLength() const { return Length; }
    /// So far downstream, and to the left of the middle.
    Vec3f At(float along, float left = 0) const;
    Vec3f OnBank(float along, float side) const { return At(along, side * (HalfWidth + BankWidth / 2)) + K_UpAxis * BankHeight; }
    float HeadingAt(float along) const;
    /// For a mission that leads down it.
    std::vector<Vec3f> GetWay(float from, float to) const;

private:
    Vec3f GetMiddle(float along) const;

    std::vector<Vec3f> Marks;  ///< evenly spaced
    float              Length = 0;
};

/// Deep water between two grassy banks, from under one footbridge into the tunnel below another, where rafts come to rest at a
/// quay. It flows at that many units a second.
inline constexpr float QuayFrom = BeckLine::BehindArch - 0.15f, QuayHeight = 0.1f;  ///< so far behind the tunnel's arch
Spot                   PutBeck(Spot in, const BeckLine& line, float flow = 0.45f, const std::string& banks = "GRASS");

/// A strip of foam on it that winds so far to the left of its middle, and carries rafts along at that speed.
Spot PutWhiteWater(Spot in, const BeckLine& line, float from, float to, const std::function<float(float along)>& left, float flow = 1);

/// What rafts look like. The deck is at the origin.
Shape                  MakeLogRaft();
inline constexpr float RaftHalfLength = 0.23f, DeckHeight = 0.03f;  ///< the second: above the water
/// Takes on who jumps down onto it. The current carries it off, unless it is moored.
Spot PutRaft(Spot in, const Vec3f& place, float heading = 0);
/// The raft of dreams.
Spot PutBook(Spot in, const Vec3f& place, float heading = 0);
/// Holds a raft that has no rider, and draws one in that comes within half a unit.
Spot PutMooring(Spot in, const Vec3f& place);

/// Planks from the left (side 1) or right (-1) bank, with a mooring at their end. Around it a jump off the raft can be
/// steered. Its node, "JETTY", is on the planks; the raft's place is line.At(along).
Spot PutJetty(Spot in, const BeckLine& line, float along, float side);
/// Draws rafts in from where its foam begins, and keeps them until their riders paddle hard. Who has got past its middle, the
/// way the water goes, is free.
Spot PutWhirlpool(Spot in, const Vec3f& place, float radius = 0.55f, float heading = 0);
/// Of one that lies between a bank and a lane for rafts.
inline constexpr float SmallWhirlpool = 0.42f;
/// Unseen, across the beck: a raft that gets here is gone.
Spot PutRaftEnd(Spot in, const BeckLine& line, float along);
/// Around what stands in the water, and is so thick there: from its middle to its rim.
void PutRipples(Spot in, const Vec3f& place, float girth);
/// Sticks out of the water.
Spot PutBoulder(Spot in, const Vec3f& place, float radius = 0.2f);

enum class RaftBonus { Speed, WrongWay };
Spot PutRaftBonus(Spot in, const Vec3f& place, RaftBonus bonus);
