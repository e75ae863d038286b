/*
 * Keeps a walker's place in a network of spline stations and answers what awaits him at the end he
 * walks to. StationIndex and Forward hold that place, and each call looks the station up afresh,
 * so a missing list or an index out of range gives null, zero or false. UpdateStationDirection
 * picks the direction from a position, and GoToNextStation then moves the index along the links of
 * the end ahead.
 */
#include "Movement/Wandering.h"

#include "Creatures/WanderingPath_G.h"
#include "Flow/ScriptManager_G.h"
#include "Missions/MissionPath.h"
#include "Progress/MissionRecord.h"
#include "Scene/Node_K.h"

#include <algorithm>

namespace {

std::span<const WanderingStep> GetStations()
{
    const WanderingPath_G* const paths = ScriptMgr().WanderingPaths.Get();
    return paths ? paths->GetSteps() : std::span<const WanderingStep>();
}

/// Null when there is no such station.
const WanderingStep* GetStation(int index)
{
    const std::span<const WanderingStep> stations = GetStations();
    // An index of -1 means no station, so the comparison is signed. An index equal to the size
    // gives null as well, which is what ends the loop in FindNearestStation.
    return index >= 0 && index < std::ssize(stations) ? &stations[static_cast<size_t>(index)] : nullptr;
}

const WanderingStep::Section* GetEndAhead(const Wandering& wander)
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
    // With squared distances of 4 to the start and 9 to the end this gives 4 and true. A tie
    // counts as the end.
    return NearerEnd{ std::min(toStart, toEnd), toEnd > toStart };
}

}  // namespace

bool Wandering::FindNearestStation(const Vec3f& position)
{
    StationIndex  = -1;
    float nearest = 0;
    for (int i = 0; const WanderingStep* station = GetStation(i); ++i) {
        const std::optional<NearerEnd> end = GetStationEndDistances(*station, position);
        // The first station with a spline is taken at whatever distance; later ones must be
        // strictly nearer, so a tie keeps the lower index.
        if (end && (StationIndex < 0 || end->DistanceSq < nearest)) {
            StationIndex = i;
            nearest      = end->DistanceSq;
        }
    }
    return StationIndex >= 0;
}

bool Wandering::UpdateStationDirection(const Vec3f& position)
{
    const auto turnToFarEnd = [&] {
        const WanderingStep* const station = GetStation(StationIndex);
        const auto                 end     = station ? GetStationEndDistances(*station, position) : std::nullopt;
        // Nearest to the start means walking forward to the end, and the other way round.
        if (end)
            Forward = end->IsStart;
        return end.has_value();
    };
    // The search runs only when the current station gives no distances. It overwrites
    // StationIndex, leaving -1 when it finds nothing.
    return turnToFarEnd() || (FindNearestStation(position) && turnToFarEnd());
}

bool Wandering::GoToNextStation()
{
    const WanderingStep::Section* const  end      = GetEndAhead(*this);
    const HandleTo<Node_K>               next     = end ? PickWeighted(end->Next) : HandleTo<Node_K>();
    const std::span<const WanderingStep> stations = GetStations();
    // Without the test of next, an empty pick would match a station whose own spline is null.
    const auto station = std::ranges::find_if(stations, [&](const WanderingStep& each) { return next && each.Spline == next; });
    if (station == stations.end())
        return false;
    // Forward keeps its value from the old station until UpdateStationDirection is called.
    StationIndex = static_cast<int>(station - stations.begin());
    return true;
}

HandleTo<Node_K> Wandering::GetSpline() const
{
    const WanderingStep* const station = GetStation(StationIndex);
    return station ? station->Spline : HandleTo<Node_K>();
}

int Wandering::GetStationAction() const
{
    const WanderingStep::Section* const end = GetEndAhead(*this);
    return end ? end->Action : 0;
}

float Wandering::GetStationWait() const
{
    const WanderingStep::Section* const end = GetEndAhead(*this);
    return end ? end->Wait : 0;
}

bool Wandering::HasStationGate() const
{
    const WanderingStep::Section* const end = GetEndAhead(*this);
    return end && (end->MustBeWon || end->MustBeOpen);
}

// Both conditions must hold where both are set, and an end with neither lets him through. Having
// no station gives false here, and false from HasStationGate too.
bool Wandering::IsStationPassable() const
{
    const WanderingStep::Section* const end = GetEndAhead(*this);
    return end && (!end->MustBeWon || end->MustBeWon->IsWon()) && (!end->MustBeOpen || end->MustBeOpen->IsOpen());
}
