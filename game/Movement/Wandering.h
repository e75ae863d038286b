#pragma once

#include "Kernel/Handle_K.h"

class Node_K;
struct Vec3f;

/// Where a guard is in the network of splines that he wanders along. Each spline is a station, with something to do at
/// both of its ends.
struct Wandering {
    int  StationIndex = -1;
    bool Forward      = false;  ///< from the start of the station's spline to its end
    bool AtStation    = false;  ///< he has reached that end

    bool FindNearestStation(const Vec3f& position);
    /// To the far end of his station, or of the nearest when he has none. False when there is nothing to walk along.
    bool UpdateStationDirection(const Vec3f& position);
    bool GoToNextStation();

    HandleTo<Node_K> GetSpline() const;  ///< null when he has no station

    // Of the end that he walks to.
    int   GetStationAction() const;
    float GetStationWait() const;
    bool  HasStationGate() const;
    bool  IsStationPassable() const;
};
