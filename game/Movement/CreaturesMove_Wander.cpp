// The network of splines that guards wander along. Each spline is a station, with something to do at both of its ends.

#include "Movement/CreaturesMove_G.h"

#include "Creatures/WanderingPath_G.h"
#include "Flow/ScriptManager_G.h"
#include "Missions/MissionPath.h"
#include "Progress/MissionRecord.h"
#include "Scene/Node_K.h"

#include <algorithm>

namespace {

// An empty span stands for a level without paths, so the lookups below find nothing and need no
// test of their own.
std::span<const WanderingStep> GetStations()
{
    const WanderingPath_G* const paths = ScriptMgr().WanderingPaths.Get();
    return paths ? paths->GetSteps() : std::span<const WanderingStep>();
}

/// Null when there is no such station.
const WanderingStep* GetStation(int index)
{
    const std::span<const WanderingStep> stations = GetStations();
    return index >= 0 && index < std::ssize(stations) ? &stations[static_cast<size_t>(index)] : nullptr;
}

// The end that it walks towards, which follows Forward; null without a valid station.
const WanderingStep::Section* GetEndAhead(const CreaturesMove_G::Wandering& wander)
{
    const WanderingStep* const station = GetStation(wander.StationIndex);
    return !station ? nullptr : wander.Forward ? &station->End : &station->Start;
}

struct NearerEnd {
    float DistanceSq;
    bool  IsStart;
};

/// None when the station's node shows no spline.
std::optional<NearerEnd> GetStationEndDistances(const WanderingStep& station, const Vec3f& position)
{
    const MissionPath path{ station.Spline };
    if (!path.GetSpline())
        return {};
    const float toStart = Vec3f::DistanceSq(position, path.GetPointAt(0));
    const float toEnd   = Vec3f::DistanceSq(position, path.GetPointAt(1));
    // Squares are enough for comparing. With 4 to the start and 9 to the end this gives { 4, true
    // }; a tie counts as the end.
    return NearerEnd{ std::min(toStart, toEnd), toEnd > toStart };
}

}  // namespace

// Leaves the index at -1 when no station shows a spline. Stations without one are passed over, and
// on a tie the earlier one stays.
bool CreaturesMove_G::FindNearestStation()
{
    Wander.StationIndex = -1;
    float nearest       = 0;
    for (int i = 0; const WanderingStep* station = GetStation(i); ++i) {
        const std::optional<NearerEnd> end = GetStationEndDistances(*station, GetPosition());
        if (end && (Wander.StationIndex < 0 || end->DistanceSq < nearest)) {
            Wander.StationIndex = i;
            nearest             = end->DistanceSq;
        }
    }
    return Wander.StationIndex >= 0;
}

bool CreaturesMove_G::UpdateStationDirection()
{
    const WanderingStep* const station = GetStation(Wander.StationIndex);
    const auto                 end     = station ? GetStationEndDistances(*station, GetPosition()) : std::nullopt;
    // It walks away from the nearer end: standing at the start, it goes forward. On failure
    // Forward keeps its value.
    if (end)
        Wander.Forward = end->IsStart;
    return end.has_value();
}

// Draws one of the weighted successors of the end ahead and looks for the station with that
// spline. On failure the index stays, so that the next UpdateStationDirection sends it back along
// the same spline.
bool CreaturesMove_G::GoToNextStation()
{
    const WanderingStep::Section* const  end      = GetEndAhead(Wander);
    const HandleTo<Node_K>               next     = end ? PickWeighted(end->Next) : HandleTo<Node_K>();
    const std::span<const WanderingStep> stations = GetStations();
    // The test of next keeps an empty handle from matching a station whose own spline is empty.
    const auto station = std::ranges::find_if(stations, [&](const WanderingStep& each) { return next && each.Spline == next; });
    if (station == stations.end())
        return false;
    Wander.StationIndex = static_cast<int>(station - stations.begin());
    return true;
}

int CreaturesMove_G::GetStationAction() const
{
    const WanderingStep::Section* const end = GetEndAhead(Wander);
    return end ? end->Action : 0;
}

float CreaturesMove_G::GetStationWait() const
{
    const WanderingStep::Section* const end = GetEndAhead(Wander);
    return end ? end->Wait : 0;
}

bool CreaturesMove_G::HasStationGate() const
{
    const WanderingStep::Section* const end = GetEndAhead(Wander);
    return end && (end->MustBeWon || end->MustBeOpen);
}

// Both conditions must hold where both are set, and an unset one doesn't count. Without a station
// the answer is false, not true.
bool CreaturesMove_G::IsStationPassable() const
{
    const WanderingStep::Section* const end = GetEndAhead(Wander);
    return end && (!end->MustBeWon || end->MustBeWon->IsWon()) && (!end->MustBeOpen || end->MustBeOpen->IsOpen());
}
