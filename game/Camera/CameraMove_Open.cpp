// Who stands in a corner, or runs against a wall, would see little but bricks: the follow camera turns to where there is more to see.

#include "Camera/CameraMove_G.h"

#include "Camera/CameraMaths.h"
#include "Camera/CameraQueries.h"
#include "Collision/CollisionHit_K.h"

#include <algorithm>
#include <array>
#include <cfloat>

namespace {

constexpr int   Ways    = 24;
constexpr float Between = 2 * K_Pi / Ways;  ///< radians

/// States in which nothing else turns the eye.
bool MayTurn(const CameraTargetFrame& frame)
{
    return frame.Agent && !frame.Tall && !frame.OnRope && !frame.OnBeam && !frame.OnPole && !frame.OnWall && !frame.OnRaft && !frame.OnBall
        && !frame.Gliding && !frame.Grabbing && frame.LookDir.IsEqual({}) && frame.JumpHeight <= CameraTargetFrame::Airborne;
}

}  // namespace

/// It chooses a view and goes there, however that one looks meanwhile: so it never turns to and fro.
Vec3f CameraMove_G::TurnToOpen(const FollowStep& step, const Vec3f& offset)
{
    constexpr float choosing = 1;                      // seconds of walking
    constexpr float between = 0.25f, patience = 0.5f;  // seconds
    constexpr float pace = 2, fastest = 1.3f, damping = 1.1f;
    constexpr float there = 0.05f;  // radians

    const CameraTargetFrame& frame = step.Frame;
    if (IsSteered(frame))
        ChosenTime = choosing;
    else if (frame.Velocity.GetNorm() > frame.Size)
        ChosenTime = K_MaxFloat(ChosenTime - step.Dt, 0);
    if (step.Reset)
        ChosenTime = OpenTurn = 0;

    const Vec3f view = -FlatDirection(offset);
    const bool  runs = frame.Velocity.GetNorm() > frame.Size;
    if (step.Reset || ChosenTime > 0 || runs || !MayTurn(frame)) {
        OpenView = {};
        OpenRest = patience;
    } else if (!OpenView && (OpenRest -= step.Dt) <= 0) {
        OpenView = FindOpenView(step, view);
        OpenRest = between;
    }
    const float left = OpenView ? YawBetween(view, *OpenView) : 0;
    if (OpenView && std::abs(left) < there)
        OpenView = {};
    OpenTurn = ChosenTime > 0 ? 0 : DampFloat(OpenTurn, K_Clamp(pace * left, -fastest, fastest), damping, step.Dt);
    return TurnedAboutUp(offset, OpenTurn * step.Dt);
}

/// The nearest one that shows much more, when this one shows little.
std::optional<Vec3f> CameraMove_G::FindOpenView(const FollowStep& step, const Vec3f& view) const
{
    constexpr float                far    = 10;     // sizes
    constexpr float                steep  = 0.6f;   // height of a normal: no wall
    constexpr float                poor   = 0.75f;  // share of what can be seen in the open
    constexpr float                better = 0.2f, enough = 0.95f, open = 0.8f;
    constexpr float                tight = 1.1f;  // sizes behind him: with less room for it the eye would be right above him
    constexpr std::array<float, 7> weights{ 2, 3, 3, 3, 3, 3, 2 };  // of what is in the picture, from side to side

    const CameraTargetFrame& frame = step.Frame;
    const Vec3f              head  = frame.Position + K_UpAxis * frame.Size;
    std::array<float, Ways>  room;
    for (int i = 0; i < Ways; ++i) {
        CollisionHit_K hit;
        const Segment  way{ head, far * frame.Size, TurnedAboutUp(view, static_cast<float>(i) * Between) };
        const bool     isWall = TestSegment(step.Zone, way, hit) && hit.Normal.y < steep && (!hit.Node || !IsSmall(*hit.Node, frame));
        room[static_cast<size_t>(i)] = isWall ? hit.Distance / way.Length : 1;
    }
    const auto measure = [&](int turn) {
        float sum = 0, all = 0;
        for (int i = 0; i < std::ssize(weights); ++i) {
            const float weight = weights[static_cast<size_t>(i)];
            sum += weight * room[static_cast<size_t>((turn + i - 3 + 2 * Ways) % Ways)];
            all += weight;
        }
        return sum / all;
    };

    const float now = measure(0);
    if (now > poor)
        return {};
    float most = 0;
    for (int i = 1; i < Ways; ++i)
        most = K_MaxFloat(most, measure(i));
    if (most < K_MaxFloat(now + better, open))
        return {};
    std::optional<Vec3f> nearest;
    float                least = FLT_MAX;
    for (const int side : { 1, -1 }) {
        float way = 0;
        int   i   = 0;
        do {
            ++i;
            const float behind = room[static_cast<size_t>((side * i + Ways / 2 + Ways) % Ways)] * far;
            way += behind < tight ? FLT_MAX : 1 + K_MaxFloat(frame.DistanceFactor - behind, 0);
        } while (way < least && measure(side * i) < enough * most);
        if (way < least) {
            least   = way;
            nearest = TurnedAboutUp(view, static_cast<float>(side * i) * Between);
        }
    }
    return nearest;
}
