/*
 * Answers what the camera's parts ask within one frame: how wide the picture is, what bars a line
 * or touches the eye, and what may fade. Nothing is kept between calls. Offsets count from Centre,
 * but sight is tested from his base point.
 */
#include "Camera/Follow/FollowStep.h"

#include "Camera/CameraMaths.h"
#include "Camera/CameraQueries.h"
#include "Collision/CollisionHit_K.h"
#include "Collision/ContactList_K.h"
#include "Kernel/Globals_K.h"
#include "Rendering/Renderer_K.h"
#include "Rendering/Viewport_K.h"
#include "Scene/Node_K.h"
#include "Scene/Object_K.h"

#include <algorithm>
#include <array>

bool FollowStep::IsMatch()
{
    return gData.MainRdr->GetSplitCount() > 1;
}

bool FollowStep::HasLowPicture() const
{
    return Viewport.IsLow();
}

float FollowStep::GetPictureEdge() const
{
    constexpr float share = 0.8f;
    // A ratio of 1 gives 0.8 * 0.785, about 0.63 radians; the lower bound keeps the edge above
    // zero.
    return share * std::atan(K_MaxFloat(Viewport.HRatio, K_Epsilon));
}

bool FollowStep::ProbeSightFromCentre(const Vec3f& offset) const
{
    return TestSegment(Zone, Frame.GetBasePoint(), Centre + offset);
}

bool FollowStep::ProbeEyeSphere(const Vec3f& offset) const
{
    ContactList_K contacts;
    return TestSphere(Zone, Centre + offset, Frame.GetRadius(), contacts);
}

bool FollowStep::MayFade(const Node_K& thing) const
{
    constexpr float thick = 1.7f, flat = 0.5f;  // sizes

    // In a low picture whatever is small fades, however thick.
    if (!Frame.IsSmall(thing) || HasLowPicture() || !thing.Object)
        return Frame.IsSmall(thing);
    const Vec3f& half = thing.Object->Box.HalfExtents;
    std::array   sides{ half.x, half.y, half.z };
    std::ranges::sort(sides);
    // Half extents, sorted: at Size 0.2 the middle one may reach 0.34, so a long trunk passes, or
    // the thinnest 0.1, as with a board.
    return sides[1] <= thick * Frame.Size || sides[0] <= flat * Frame.Size;
}

bool FollowStep::HitsWall(const Segment& way, CollisionHit_K& hit) const
{
    // A hit without a node counts as a wall.
    return TestSegment(Zone, way, hit) && (!hit.Node || !MayFade(*hit.Node));
}
