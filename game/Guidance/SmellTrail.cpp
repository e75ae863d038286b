/*
 * Lays a curve along the way that SmellWays finds and draws it in view space. Until a path is
 * built the length is 0, and both PointAhead and Draw then stop before they touch the curve. Draw
 * walks from one end to the other in steps and cuts the trail across at each; a cut in front of
 * the viewer lengthens four ribbons and gets its glow at once. The ribbons are drawn after the
 * walk, when they are complete. Places along the trail are given as shares of its length, from 0
 * to 1.
 */
#include "Guidance/SmellTrail.h"

#include "Flow/ScriptManager_G.h"
#include "Guidance/SmellWays.h"
#include "Interface/GlobalInGameDatas_G.h"
#include "Objects/OwnMaterial.h"
#include "Rendering/Renderer_K.h"
#include "Scene/World_K.h"

void SmellTrail::BuildPath(World_K& world, const Vec3f& from, const Vec3f& to)
{
    if (const std::vector<Vec3f> points = SmellWays(world, from).ListShortcut(to); !points.empty())
        Curve.emplace().Build(points);
}

Vec3f SmellTrail::PointAhead(const Vec3f& position) const
{
    // Guards the curve, which may not exist, and the division by the length below.
    if (GetLength() < K_Epsilon)
        return position;
    const SplineNearest nearest = Curve->ClosestPoint(position, 0, -1, SplineSegment::StepCount, 0, 1);
    // One unit is turned into a share: halfway along a trail of 20 units, 0.5 becomes 0.55. Within
    // the last unit the answer is the end itself.
    return GetPoint(std::min(nearest.Fraction + 1 / GetLength(), 1.0f));
}

// ---- Drawing it: all places are in view space --------------------------------------------------------------------------

namespace {

constexpr Vec3f  Blue{ 0.15f, 0.1f, 0.75f };
// Each section adds two vertices, so a ribbon has room for 256 sections.
constexpr size_t MostVertices = 512;   ///< of a ribbon
constexpr float  MostRepeats  = 62;    ///< of its picture
constexpr float  UprightShare = 0.5f;  ///< of that width: it runs at the height of his nose, and isn't to be cut off by the ground
constexpr float  HalfWidth = 0.2f, RibbonGap = 0.01f, WaveHeight = 0.05f, ScrollSpeed = 0.1f;
constexpr float  GlowSize = 0.75f, GlowAlpha = 0.1f;
constexpr float  NarrowsWithin = 0.75f, FadesWithin = 0.2f;  ///< of either end
constexpr float  NearestDepth    = 0.25f;
constexpr float  RibbonFadeDepth = 0.25f, StripFadeDepth = 0.5f;  ///< behind that, until it is whole

using Ribbon = std::vector<Vertex3D>;

/// Where the trail is cut across.
struct Section {
    Vec3f Centre, Up, Side{};
    Vec3f Lift{}, Sway{};  ///< its two waves
    float Share = 0;       ///< of the trail's length
    float Width = 0;       ///< half of it
    float Alpha = 0;
};

Vertex3D MakeVertex(const Vec3f& position, float alpha, const Vec2f& texture)
{
    return { position, 0, { Blue.x, Blue.y, Blue.z, alpha }, texture };
}

/// 1 in the middle, and less within so far of either end.
float Ramp(float along, float length, float within)
{
    // The floor keeps the ends from vanishing altogether. With a reach of 0.75, a place 0.3 from
    // the start of a long trail gets 0.4.
    constexpr float least = 0.1f;
    return K_Clamp((along < within ? along : length - along) / within, least, 1);
}

Section CutAt(const SmellTrail& trail, const SmellTrail::View& view, float share)
{
    constexpr float tangentReach = 0.01f;
    constexpr float liftPerUnit = 1.5f, liftPerSecond = 0.789f, swayPerUnit = 1.195f, swayPerSecond = 0.378f;

    const float length = trail.GetLength(), along = share * length;
    // The waves grow from nothing at either end to their full height one unit in, so the ends stay
    // where they are.
    const float wave = std::min({ 1.0f, along, length - along }) * WaveHeight;
    const Vec3f tangent =
        view.ToView.TransformVector(trail.GetPoint(share + tangentReach) - trail.GetPoint(share - tangentReach)).Normalize();

    Section cut{ .Centre = view.ToView.TransformPoint(trail.GetPoint(share)), .Up = view.ToView.TransformVector(K_UpAxis).Normalize() };
    // Isn't normalized: on a slope it is shorter than 1, so the flat ribbons and the sway get
    // narrower the steeper the trail runs.
    cut.Side  = tangent.Cross(cut.Up);
    // The phase depends on both place and time, so the wave travels along the trail. Lift and sway
    // have different rates and so don't move in step.
    cut.Lift  = cut.Up * (std::sin(liftPerUnit * along + liftPerSecond * view.Time) * wave);
    cut.Sway  = cut.Side * (std::sin(swayPerUnit * along + swayPerSecond * view.Time) * wave);
    cut.Share = share;
    cut.Width = HalfWidth * Ramp(along, length, NarrowsWithin);
    cut.Alpha = Ramp(along, length, FadesWithin) * view.Strength;
    return cut;
}

/// Fades what is seen edge-on or from close by, and draws the strip.
void DrawShaded(std::span<Vertex3D> strip)
{
    for (size_t i = 0; i + 2 < strip.size(); ++i) {
        // For an odd index the first corner is taken from one vertex earlier, so both halves of a
        // quad start from the same corner: 0, 1, 2 and then 0, 2, 3.
        Vertex3D &  a = strip[i - i % 2], &b = strip[i + 1], &c = strip[i + 2];
        const Vec3f normal = (b.Position - a.Position).Cross(c.Position - a.Position).Normalize();
        // The eye is at the origin of view space, so the middle of the triangle is also the
        // direction of sight. Face-on gives 1 and edge-on 0; the root softens what lies between,
        // so 0.25 becomes 0.5. The sign is dropped because both sides are seen.
        const float facing = std::sqrt(std::abs(normal.DotProduct((a.Position + b.Position + c.Position).Normalize())));
        // Neighbouring triangles share corners, and each dims them again: 0.5 from two of them
        // leaves 0.25.
        for (Vertex3D* const corner : { &a, &b, &c })
            corner->Color.w *= facing;
    }
    // Nothing is seen up to a depth of 0.25, half at 0.5 and the whole from 0.75 on. For ribbons
    // this comes on top of the fade in Extend.
    for (Vertex3D& vertex : strip)
        vertex.Color.w *= K_Clamp((vertex.Position.z - NearestDepth) / StripFadeDepth, 0, 1);
    gData.MainRdr->DrawStrip3D(strip);
}

/// Two lie flat and two stand upright; one of each sways.
void Extend(std::array<Ribbon, 4>& ribbons, const Section& cut, float repeats, float time)
{
    const float alpha  = cut.Alpha * K_Clamp((cut.Centre.z - NearestDepth) / RibbonFadeDepth, 0, 1);
    // Only the fraction matters to a repeating picture, and dropping the rest keeps the number
    // small however long the game runs.
    const float scroll = std::fmod(ScrollSpeed * time, 1.0f);
    for (size_t i = 0; i < ribbons.size(); ++i) {
        const bool  isFlat = i < 2, sways = i % 2 == 0;
        // The gap moves the two ribbons of a pair apart in opposite directions, so that they don't
        // lie in one plane and flicker.
        const Vec3f across = (isFlat ? cut.Side : cut.Up * UprightShare) * cut.Width, gap = (isFlat ? cut.Up : cut.Side) * RibbonGap;
        const Vec3f middle = cut.Centre + cut.Lift + (sways ? cut.Sway + gap : -gap);
        // The swaying ribbons repeat their picture half as often, so the two of a pair don't show
        // the same pattern on top of each other.
        const float v      = scroll + cut.Share * (sways ? repeats / 2 : repeats);
        ribbons[i].push_back(MakeVertex(middle - across, alpha, { 0, v }));
        ribbons[i].push_back(MakeVertex(middle + across, alpha, { 1, v }));
    }
}

void DrawGlow(const Section& cut, float time)
{
    // Turns by one radian a second. The share adds up to two radians along the trail, so
    // successive glows are turned a little against each other.
    const float angle = 2 * cut.Share + time, alpha = cut.Alpha * GlowAlpha;
    const Vec3f middle = cut.Centre + cut.Lift + cut.Sway;
    const Vec3f a      = (cut.Up * std::cos(angle) + cut.Side * std::sin(angle)) * GlowSize;
    const Vec3f b      = (cut.Side * std::cos(angle) - cut.Up * std::sin(angle)) * GlowSize;

    // The corners go row by row, not round the square, because they are drawn as a strip.
    std::array square{ MakeVertex(middle - a - b, alpha, { 0, 0 }), MakeVertex(middle - a + b, alpha, { 1, 0 }),
                       MakeVertex(middle + a - b, alpha, { 0, 1 }), MakeVertex(middle + a + b, alpha, { 1, 1 }) };
    DrawShaded(square);
}

/// From one section to the next, by how far it is from the player.
float GetSpacing(float distance)
{
    constexpr float finest = 0.05f, coarsest = 0.5f, near = 0.1f, far = 3;
    // Grows evenly from 0.05 at a distance of 0.1 to 0.5 at a distance of 3; halfway, at 1.55, it
    // is 0.275.
    return K_Clamp(finest + (distance - near) * (coarsest - finest) / (far - near), finest, coarsest);
}

void Bind(Handle_K GlobalInGameDatas_G::*picture)
{
    // Takes the HUD for granted, since the pictures come from it: a trail with a length may be
    // drawn only while there is one.
    GlobalInGameDatas_G& hud = *ScriptMgr().Hud.Get();
    gData.MainRdr->BindMaterial(MakeTwoSided(hud.ResolveIcon(hud.*picture)));
}

}  // namespace

void SmellTrail::Draw(const View& view) const
{
    const float length = GetLength();
    if (length < K_Epsilon)
        return;

    // Bound before the walk, because the glows are drawn during it. The ribbons are only collected
    // there and get their own picture afterwards.
    Bind(&GlobalInGameDatas_G::SmellGlow);
    const Vec3f           player = view.ToView.TransformPoint(view.Player);
    std::array<Ribbon, 4> ribbons;
    for (float share = 0; ribbons[0].size() < MostVertices;) {
        const Section cut = CutAt(*this, view, share);
        if (cut.Centre.z > 0) {
            // The picture repeats once per unit of length, up to the limit.
            Extend(ribbons, cut, std::min(MostRepeats, length), view.Time);
            DrawGlow(cut, view.Time);
        }
        // The spacing is a length and is divided by the trail's to become a share. Capping it at 1
        // makes the last cut fall on the very end.
        const float next = std::min(share + GetSpacing(Vec3f::Distance(cut.Centre, player)) / length, 1.0f);
        // After the cut at 1 the share can't grow any more, and this ends the walk. The size limit
        // alone wouldn't, because sections behind the viewer add no vertices.
        if (!(next > share))
            break;
        share = next;
    }
    // The whole trail lies behind the viewer.
    if (ribbons[0].empty())
        return;
    Bind(&GlobalInGameDatas_G::SmellRibbon);
    for (Ribbon& ribbon : ribbons)
        DrawShaded(ribbon);
}
