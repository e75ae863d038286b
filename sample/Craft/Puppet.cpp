/*
 * Samples poses at even times and works out from them the turns of the bones, which become the
 * curves of an animation. A pose comes from a function or from a track, which mixes its keys
 * number by number. For each sample a fresh Frame is filled: hips and pelvis first, since the legs
 * are solved between them and the places of the feet, and the carried load last, since it is
 * placed relative to the finished right hand.
 */
#include "Craft/Puppet.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cmath>
#include <map>

namespace {

constexpr float SampleTime   = 1 / 40.0f;
constexpr int   LeastSamples = 32;  ///< quick steps need more

using Numbers = std::array<float, sizeof(Pose) / sizeof(float)>;

Quat TurnX(float angle)
{
    return Quat::SetAxisAngle(angle, { 1, 0, 0 });
}
Quat TurnZ(float angle)
{
    return Quat::SetAxisAngle(angle, { 0, 0, 1 });
}

Vec3f Unit(Vec3f v)
{
    return v.Normalize();
}

/// Leads one direction, and one across it, onto two others.
Quat Align(const Vec3f& from, const Vec3f& fromAcross, const Vec3f& to, const Vec3f& toAcross)
{
    // The second turn runs about `to` and so leaves it in place, provided that both directions
    // across are at right angles to their partners.
    const Quat swing = Quat::FromTo(from, to);
    return Quat::FromTo(swing.RotateVec3(fromAcross), toAcross) * swing;
}

bool IsTurned(const Quat& q)
{
    // w is left out: in a unit quaternion these three vanish together only without a turn, whether
    // w is 1 or -1.
    return std::abs(q.x) + std::abs(q.y) + std::abs(q.z) > 1e-3f;
}

}  // namespace

// ---- Between poses -----------------------------------------------------------------------------------------

PoseTrack& PoseTrack::At(float time, const Pose& pose)
{
    // Keys must come in rising order of time: Evaluate searches them from the front, and GetEnd
    // takes the last one.
    Keys.push_back({ time, pose });
    return *this;
}

Pose PoseTrack::Evaluate(float time) const
{
    // i is the key that ends the stretch. With keys at 0, 1 and 3, time 1 gives i = 2 and u = 0.
    // Times past the end stay on the last stretch, with u held at 1.
    size_t i = 1;
    while (i + 1 < Keys.size() && Keys[i].Time <= time)
        ++i;
    const auto  key    = [this](size_t at) -> const Key& { return Keys[std::min(at, Keys.size() - 1)]; };
    // At either end the end key stands in for its missing neighbour. The difference to it is 0, so
    // the slope is 0, too, and the movement starts and ends at rest.
    const Key & before = key(i < 2 ? 0 : i - 2), &from = key(i - 1), &to = key(i), &after = key(i + 1);
    const float span = to.Time - from.Time;
    const float u    = K_Clamp((time - from.Time) / span, 0, 1);

    // Pose may hold nothing but floats, since its bytes are mixed as such. A float added to it is
    // mixed without a change here.
    const auto    numbers = [](const Key& k) { return std::bit_cast<Numbers>(k.Pose_); };
    const Numbers a = numbers(before), b = numbers(from), c = numbers(to), d = numbers(after);
    Numbers       result;
    for (size_t n = 0; n < result.size(); ++n) {
        // Where it turns back, or stands, it does so without a swing beyond.
        const auto slope = [span](float v0, float v1, float v2, float t) {
            // Change per stretch, not per second, as u runs from 0 to 1. Values 0, 1, 3 at times
            // 0, 1, 2 give 3 / 2 * 1 = 1.5 in the middle; 0, 1, 0 give 0.
            return (v1 - v0) * (v2 - v1) <= 0 || t <= 0 ? 0.0f : (v2 - v0) / t * span;
        };
        const float out = slope(a[n], b[n], c[n], to.Time - before.Time);
        const float in  = slope(b[n], c[n], d[n], after.Time - from.Time);
        const float p = b[n], q = c[n];
        // A cubic that meets p at u = 0 and q at u = 1 with those slopes. From 0 to 1 without
        // slopes, u = 0.25 gives about 0.156.
        result[n] = p + u * (out + u * (3 * (q - p) - 2 * out - in + u * (2 * (p - q) + out + in)));
    }
    return std::bit_cast<Pose>(result);
}

// ---- From poses to bones -------------------------------------------------------------------------------------

/// Turns of all bones at one moment. Bones that aren't named here aren't turned.
struct Puppet::Frame {
    std::map<std::string, Quat> Local;
    Vec3f                       Hips;  ///< in the hero's own space
    Vec3f                       Link;  ///< in the space of the hand
    Quat                        Body;
    Quat                        Pelvis;  ///< the same, with the turn of the body in it
};

void Puppet::Apply(const Pose& pose, Frame& frame) const
{
    // PlaceLeg and Locate start from these three values, so they must be set before either is
    // called.
    frame.Hips   = PlaceOf("HIPS") + pose.Hips;
    frame.Body   = Quat::FromEuler(pose.Body);
    frame.Pelvis = frame.Body * Quat::FromEuler(pose.Pelvis);

    auto& local     = frame.Local;
    local["HIPS"]   = frame.Body;
    local["PELVIS"] = Quat::FromEuler(pose.Pelvis);
    for (const char* bone : { "SPINE", "SPINE1", "SPINE2", "SPINE3" })
        local[bone] = Quat::FromEuler(pose.Chest / 4);
    local["NECK"] = Quat::FromEuler(pose.Head * 0.4f);
    local["HEAD"] = Quat::FromEuler(pose.Head * 0.6f);

    for (const float side : { 1.0f, -1.0f }) {
        const std::string name   = side > 0 ? "LEFT" : "RIGHT";
        const Pose::Arm&  arm    = side > 0 ? pose.LeftArm : pose.RightArm;
        // The shoulder takes a quarter of the lift and the upper arm the rest: 1.2 becomes 0.3 and
        // 0.9. Turns about z need the sign of the side to be mirrored, those about x don't.
        local[name + "SHOULDER"] = TurnZ(side * arm.Out * 0.25f);
        local[name + "ARM"]      = TurnZ(side * arm.Out * 0.75f) * TurnX(-arm.Forward);
        local[name + "FOREARM"]  = TurnX(-arm.Bend);
        local[name + "HAND"]     = TurnX(-arm.Bend * 0.3f);
        local[name + "EAR"]      = TurnX(-pose.Ears);
        PlaceLeg(pose, side > 0 ? pose.LeftFoot : pose.RightFoot, side, frame);
    }
    local["TAIL1"] = Quat::FromEuler({ pose.Tail, pose.TailSide, 0 });
    for (const char* bone : { "TAIL2", "TAIL3" })
        local[bone] = Quat::FromEuler({ pose.Tail * 0.4f, pose.TailSide * 0.7f, 0 });
    PlaceLoad(pose, frame);
}

// Climbs to the hips, then adds up offsets at rest and turns on the way back, so the bone must
// descend from HIPS. Asking for a bone without a turn adds a default one to the frame, which
// therefore can't be const.
std::pair<Vec3f, Quat> Puppet::Locate(const std::string& bone, Frame& frame) const
{
    if (bone == "HIPS")
        return { frame.Hips, frame.Body };
    const std::string& parent = Skeleton.Bones[static_cast<size_t>(Skeleton.FindBone(bone))].Parent;
    const auto [place, turn]  = Locate(parent, frame);
    return { place + turn.RotateVec3(PlaceOf(bone) - PlaceOf(parent)), turn * frame.Local[bone] };
}

void Puppet::PlaceLoad(const Pose& pose, Frame& frame) const
{
    const auto [hand, turn] = Locate("RIGHTHAND", frame);
    const Vec3f& angles     = pose.Load.Turn;
    const Quat   wanted     = Quat::SetAxisAngle(angles.y, K_UpAxis) * TurnX(angles.x) * TurnZ(angles.z);
    const Vec3f  link       = PlaceOf("LINK") - PlaceOf("RIGHTHAND");
    // Half way along the link is the fist. Grip leads down from there along the load's own up axis
    // to its origin.
    const Vec3f  inFist     = hand + turn.RotateVec3(link / 2) - wanted.RotateVec3(K_UpAxis * pose.Load.Grip);
    const Vec3f  place      = Vec3f::Lerp(pose.Load.Place, inFist, pose.Load.InFist);
    // The link lives in the space of the hand, so the hand's turn is undone. With Share 0 only the
    // offset at rest remains, and the load follows the hand.
    frame.Link              = Vec3f::Lerp(link, turn.Conjugate().RotateVec3(place - hand), pose.Load.Share);
    frame.Local["LINK"]     = Quat::Slerp({}, turn.Conjugate() * wanted, pose.Load.Share);
}

void Puppet::PlaceLeg(const Pose& pose, const Pose::Foot& foot, float side, Frame& frame) const
{
    const std::string name    = side > 0 ? "LEFT" : "RIGHT";
    const Vec3f       hipRest = PlaceOf(name + "UPLEG"), kneeRest = PlaceOf(name + "LEG");
    const Vec3f       heelRest = PlaceOf(name + "FOOT"), ballRest = PlaceOf(name + "TOEBASE");
    const Vec3f       thighRest = kneeRest - hipRest, shinRest = heelRest - kneeRest;

    // The foot stands where the pose wants it, or goes along with the body.
    const auto  withBody  = [&](const Vec3f& place) { return frame.Hips + frame.Body.RotateVec3(place - PlaceOf("HIPS")); };
    const Vec3f ballPlace = ballRest + foot.Ball;
    const Vec3f ball      = Vec3f::Lerp(ballPlace, withBody(ballPlace), pose.InAir);
    const Quat  standing  = Quat::Slerp({}, frame.Body, pose.InAir);
    const Quat  footTurn  = standing * TurnX(foot.Heel);
    // Found backwards from the ball, so that lifting the heel tips the foot about the ball, which
    // stays in its place.
    const Vec3f heel      = ball - footTurn.RotateVec3(ballRest - heelRest);
    const Vec3f hip       = frame.Hips + frame.Pelvis.RotateVec3(hipRest - PlaceOf("PELVIS"));

    // Two sides of the triangle are known, and the third one as far as the leg reaches. The knee points forward.
    const float thigh = thighRest.GetNorm(), shin = shinRest.GetNorm();
    const Vec3f down     = Unit(heel - hip);
    // Kept off both limits, so that the triangle doesn't fall flat: thigh 0.45 and shin 0.4 allow
    // 0.0525 to about 0.846. If the heel is farther away, the leg ends short of it.
    const float reach    = K_Clamp(Vec3f::Distance(heel, hip), std::abs(thigh - shin) * 1.05f, (thigh + shin) * 0.995f);
    // How far along the line from hip to heel the knee lies, by the law of cosines. Thigh 5, shin
    // 5 and reach 8 give 4, and the knee then stands 3 in front of that line.
    const float along    = (thigh * thigh + reach * reach - shin * shin) / (2 * reach);
    const Vec3f ahead    = frame.Pelvis.RotateVec3({ side * 0.35f, 0.2f, 1 });
    const Vec3f front    = Unit(ahead - down * ahead.DotProduct(down));
    const Vec3f knee     = hip + down * along + front * std::sqrt(std::max(thigh * thigh - along * along, 0.0f));
    const Vec3f axis     = front.Cross(down);
    // The leg must be bent a little at rest, or this product is zero and gives no axis.
    const Vec3f axisRest = Unit(thighRest.Cross(shinRest));

    const Quat thighTurn          = Align(Unit(thighRest), axisRest, Unit(knee - hip), axis);
    const Quat shinTurn           = Align(Unit(shinRest), axisRest, Unit(hip + down * reach - knee), axis);
    // The turns above are in the figure's own space; undoing the parent's makes them local. So the
    // foot keeps its turn however the leg bends.
    frame.Local[name + "UPLEG"]   = frame.Pelvis.Conjugate() * thighTurn;
    frame.Local[name + "LEG"]     = thighTurn.Conjugate() * shinTurn;
    frame.Local[name + "FOOT"]    = shinTurn.Conjugate() * footTurn;
    frame.Local[name + "TOEBASE"] = TurnX(-foot.Toes);
}

Pose Puppet::HangFrom(Pose pose, const Vec3f& grip) const
{
    pose.InAir = 1;
    Frame frame;
    Apply(pose, frame);
    // One correction is enough: in the air the feet go along, and the hands move exactly as far as
    // the hips. Hands at height 1.8 and a grip at 2.3 raise the hips by 0.5.
    pose.Hips += grip - (Locate("LEFTHAND", frame).first + Locate("RIGHTHAND", frame).first) / 2;
    return pose;
}

writer::Animation Puppet::Record(float duration, bool loops, const std::function<Pose(float)>& pose) const
{
    writer::Animation animation;
    animation.Duration = duration;
    animation.Loops    = loops;

    std::map<std::string, writer::Curve<Quat>>  turns;
    std::map<std::string, writer::Curve<Vec3f>> places;
    writer::Curve<float>                        blink;
    // 2 s give 80 steps; 0.3 s give 32 instead of 12.
    const int                                   samples = std::max(static_cast<int>(std::lround(duration / SampleTime)), LeastSamples);
    for (int i = 0; i <= samples; ++i) {
        const float time = duration * static_cast<float>(i) / static_cast<float>(samples);
        // A loop ends on the very pose it began with, so that it doesn't jump when it starts
        // again.
        const Pose  now  = pose(loops && i == samples ? 0 : time);
        Frame       frame;
        Apply(now, frame);
        for (const auto& [bone, turn] : frame.Local)
            turns[bone].push_back({ time, turn });
        places["HIPS"].push_back({ time, frame.Hips });
        places["LINK"].push_back({ time, frame.Link });
        blink.push_back({ time, K_Clamp(now.Blink, 0, 1) });
    }
    for (auto& [bone, curve] : turns) {
        // A bone that isn't turned in any sample gets an empty curve. Likewise, only HIPS and LINK
        // have places; for others the lookup yields an empty curve.
        const bool moves = std::ranges::any_of(curve, IsTurned, &writer::Key<Quat>::Value);
        animation.Bones.push_back({ .Name = bone, .Position = places[bone], .Rotation = moves ? curve : writer::Curve<Quat>() });
    }
    animation.Morphs.push_back({ "BLINK", blink });
    return animation;
}

writer::Animation Puppet::Record(const PoseTrack& track, bool loops) const
{
    return Record(track.GetEnd(), loops, [&track](float time) { return track.Evaluate(time); });
}
