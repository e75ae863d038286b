#pragma once

#include "Base/Maths_K.h"
#include "Scene/Navigation/GraphLevel_K.h"

#include <optional>
#include <vector>

class World_K;

/// All ways that begin at one place: straight on foot where that can be, else by the world's navigation graph.
/// They hold until that graph is asked for others.
class SmellWays {
public:
    SmellWays(World_K& world, const Vec3f& from);

    /// From the one place to the other; empty when no way leads there.
    std::vector<Vec3f> ListPoints(const Vec3f& to);
    std::vector<Vec3f> ListShortcut(const Vec3f& to);  ///< without the first bends that he can cut
    /// How far it is. Where no way leads is farther than any other place.
    float Measure(const Vec3f& to);

private:
    static constexpr float Reach     = 3;  ///< of the graph's vertices that he may go to first
    static constexpr int   MostTries = 32;

    std::vector<GraphLevel_K::Entry> ListNear(const Vec3f& place, float reach) const;
    std::vector<GraphLevel_K::Entry> ListExits(const Vec3f& to) const;
    std::vector<GraphLevel_K::Entry> ListAround(const Vec3f& place, std::vector<GraphLevel_K::Entry> around) const;
    bool                             DropEntry(int vertex);
    void                             SqueezeOut();
    std::vector<Vec3f>               StartAlong(std::vector<Vec3f> way) const;

    World_K&                         World;
    Vec3f                            From;
    GraphLevel_K*                    Graph;
    CostSet                          Costs;
    std::vector<GraphLevel_K::Entry> Entries;
    int                              GoodEntry = -1;
    int                              Tries     = 0;
};

/// From where that player is, how far each place is; and in a match much farther where another one is nearer: he would come too late.
/// So each is led to a find of his own, and they race where there is only one.
std::vector<float> MeasureHunt(World_K& world, const Vec3f& from, int player, const std::vector<Vec3f>& places);

/// The ground where he comes to when he runs straight on, so far, if need be over an edge; none where anything is in his way, or right
/// beside that place.
std::optional<Vec3f> FindGroundAhead(World_K& world, const Vec3f& from, const Vec3f& way);

/// Shows a runner one place after the other: the goal as soon as he can run straight there, if need be over an edge; before
/// that the last place on the way for which this holds. To a goal on another floor he is led by where he climbs to it, be that
/// a ledge to jump on or a catapult. He is kept on his way until another one is much shorter, and for as long as he hangs, climbs
/// or flies.
class SmellGuide {
public:
    /// Where to run now. Where no way leads it is the goal itself.
    Vec3f Lead(World_K& world, const Vec3f& from, const Vec3f& goal, bool isOnFoot = true);
    float GetRise() const { return Rise; }  ///< to the goal from the ground below him, or from farther down, where he flies

private:
    Vec3f LookAhead(const Vec3f& from) const;

    std::vector<Vec3f> Way;         ///< from the place that he is shown on, to the goal or to where he must climb
    std::vector<Vec3f> All;         ///< from where he last stood to the goal
    float              Rest   = 0;  ///< from there to the goal
    float              Rise   = 0;
    float              Ground = 0;  ///< its height below him, when that was found
    Vec3f              Goal;
    Vec3f              From;            ///< where he was when that was found
    bool               IsPast = false;  ///< he has flown to the place that he was shown
};
