/*
 * Keeps the ropes in step with the nodes of the level, finds them for whoever asks, and runs them
 * in each frame. When nodes arrive, the define text of a spline node is read into a MarkedRope,
 * which is built, given its hints and stored as a plain Rope_G; when nodes leave, their ropes go
 * too. The ropes lie by value in one array, so a pointer to one shouldn't be kept across a change
 * to it. Update settles the loads first and then lets the ropes swing.
 */
#include "Objects/Ropes_G.h"

#include "Collision/Sphere.h"
#include "Creatures/Player_G.h"
#include "Flow/Defines.h"
#include "Flow/ScriptManager_G.h"
#include "Interface/ActionHelper_G.h"
#include "Movement/CreaturesMove_G.h"
#include "Objects/SceneSearch.h"
#include "Rendering/DrawContext_K.h"
#include "Scene/Geometry/Spline_K.h"
#include "Scene/World_K.h"
#include "Vocabulary/Texts.h"

namespace {

constexpr float MostRadius    = 10;  ///< what is beyond these would carry its rider out of the world
constexpr float MostStretch   = 10;
// Load aims for (1 - Rigidity) times the load factor, so at -1 a factor of 1 asks for twice the
// loaded shape.
constexpr float LeastRigidity = -1;

/// A rope as its define text has it, before it is built.
struct MarkedRope : Rope_G {
    std::vector<float> Hints;  ///< places along it that show the button
};

template <auto Field, auto Value>
void Set(MarkedRope& rope, const DefineLine&)
{
    rope.*Field = Value;
}

void ReadTexture(MarkedRope& rope, const DefineLine& line)
{
    rope.Material = OwnMaterial(line.Name());
}

void ReadColour(MarkedRope& rope, const DefineLine& line)
{
    const auto share = [&](int value) { return static_cast<float>(line.Int(value)) / 255; };
    rope.Colour      = { share(0), share(1), share(2), 1 };
}

void ReadCanFall(MarkedRope& rope, const DefineLine& line)
{
    if (line.ValueIs(0, "NO") || line.ValueIs(0, "YES"))
        rope.CanFall = line.ValueIs(0, "YES");
}

// clang-format off
constexpr DefineKey<MarkedRope> RopeKeys[] = {
    { "EQUILIBRE",      Set<&Rope_G::Kind, RopeKind::Walk> },
    { "CLIMB",          Set<&Rope_G::Kind, RopeKind::Climb> },
    { "POLE",           Set<&Rope_G::Kind, RopeKind::Pole> },
    { "CANFALL",        ReadCanFall },
    { "RIGIDITE",       [](MarkedRope& rope, const DefineLine& line) { rope.Rigidity = K_MaxFloat(line.Float(), LeastRigidity); } },
    { "ALLONGEMENT",    [](MarkedRope& rope, const DefineLine& line) { rope.Stretch = K_Clamp(line.Float(), -MostStretch, MostStretch); } },
    { "ACCELERATION",   &Rope_G::Acceleration },
    { "FROTTEMENTS",    &Rope_G::Friction },
    { "RADIUS",         [](MarkedRope& rope, const DefineLine& line) { rope.Radius = K_Clamp(line.Float() / 100, 0, MostRadius); } },
    { "TEXTURE",        ReadTexture },
    { "GOURAUD",        ReadColour },
    { "FADEALPHA",      &Rope_G::FadeAlpha },
    { "NOCOLLIDE",      &Rope_G::NoCollide },
    { "BLOCKATSTART",   &Rope_G::BlockAtStart },
    { "BLOCKATEND",     &Rope_G::BlockAtEnd },
    { "TESTCOLLISIONS", &Rope_G::TestCollisions },
    { "DONTUSEMARGIN",  Set<&Rope_G::UseMargin, false> },
    { "SOUND_BOIS",     Set<&Rope_G::StepSound, Sound::StepOnWood> },
    { "SOUND_TERRE",    Set<&Rope_G::StepSound, Sound::StepOnEarth> },
    { "SOUND_METAL",    Set<&Rope_G::StepSound, Sound::StepOnMetal> },
    { "SOUND_WATER",    Set<&Rope_G::StepSound, Sound::StepOnWater> },
    { "ADDHELPER",      [](MarkedRope& rope, const DefineLine& line) { if (line.Has()) rope.Hints.push_back(line.Float()); } },
};
// clang-format on

/// None for a node that isn't marked as one.
std::optional<MarkedRope> ReadRope(Node_K& node)
{
    // The cast to Spline_K in OnNodesAdded relies on this test of the type.
    if (!node.Object || node.Object->Type != GeometryType::Spline || !node.UserDefine)
        return {};
    MarkedRope rope;
    rope.Node = &node;
    ReadDefines(GetNodeDefines(&node), RopeKeys, rope);
    // Only the keys for the three kinds set Kind, so a spline with nothing but other settings is
    // no rope.
    return rope.Kind == RopeKind::None ? std::nullopt : std::optional(std::move(rope));
}

void AddHints(MarkedRope& rope)
{
    constexpr float shortRope = 0.6f, nearEnd = 0.05f;

    const Reachable       thing = rope.Kind == RopeKind::Pole ? Reachable::Pole : Reachable::Rope;
    const int             deed  = rope.IsBeam() ? TextId::FirstAction + static_cast<int>(Reachable::Perch) : 0;  // he stands on it
    ActionHelper_G* const hints = ScriptMgr().ActionHints.Get();
    // Needs a built rope, as Length is 0 before. Above 0.6 the hints go to 0.05 and 0.95, else
    // there is one in the middle.
    if (rope.Hints.empty())
        rope.Hints = rope.Length > shortRope ? std::vector{ nearEnd, 1 - nearEnd } : std::vector{ 0.5f };
    for (const float place : rope.Hints) {
        if (RopePoint point; hints && rope.GetPointAt(place, point, 0))
            hints->AddHint({ .Owner = rope.Node, .Position = point.LocalPosition, .Gives = thing, .Deed = deed });
    }
}

}  // namespace

// ---- Which there are -------------------------------------------------------------------------------------------------

bool Ropes_G::MarkUsed()
{
    if (!ManipulatorSceneDraw_K::MarkUsed())
        return false;
    for (const Rope_G& rope : Ropes)
        rope.Material.MarkUsed();
    return true;
}

void Ropes_G::OnNodesAdded(Node_K& root)
{
    for (Node_K* const node : GetTree(root)) {
        std::optional<MarkedRope> rope = ReadRope(*node);
        // A node that is announced again keeps the rope it has.
        if (!rope || FindRope(node))
            continue;
        rope->Build(*node, static_cast<const Spline_K&>(*node->Object));
        AddHints(*rope);
        // Only the Rope_G part is stored; the list of hint places is dropped, having served in
        // AddHints.
        Ropes.Add(std::move(*rope));
    }
}

void Ropes_G::OnNodesRemoved(Node_K& root)
{
    for (const Node_K* const node : GetTree(root)) {
        if (const Rope_G* const rope = FindRope(node))
            Ropes.Remove(static_cast<int>(rope - Ropes.Data()));
    }
}

// ---- Finding one -------------------------------------------------------------------------------------------------------

Rope_G* Ropes_G::FindRope(HandleTo<Node_K> node)
{
    // An empty handle is refused first, so that it can't match a rope whose own node has gone.
    const auto rope = node ? std::ranges::find(Ropes, node, &Rope_G::Node) : Ropes.end();
    return rope == Ropes.end() ? nullptr : rope;
}

Rope_G* Ropes_G::FindRopeNear(const Vec3f& position, const RopeSearch& search)
{
    struct Find {
        Rope_G* Rope = nullptr;
        Vec3f   Point;
    } inFront, behind;

    for (Rope_G& rope : Ropes) {
        if (rope.Disabled || rope.Kind != search.Kind || (search.Passes && rope.Node.Get() == search.Passes))
            continue;
        const Vec4f bounds = rope.GetWorldBounds();
        RopePoint   nearest;
        // The sphere comes first, as it spares the walk along the samples. The last test is still
        // needed, since a long rope's sphere reaches far beyond the rope.
        if (Vec3f::Distance(position, bounds.ToVec3()) > bounds.w + search.Distance || !rope.ProjectPoint(position, nearest)
            || Vec3f::Distance(position, nearest.Position) > search.Distance)
            continue;

        const Vec3f way  = nearest.Position - position;
        // Only the horizontal part counts: a negative dot product with Facing means behind.
        // Without Facing every rope goes into inFront.
        Find&       find = search.Facing && way.x * search.Facing->x + way.z * search.Facing->z < 0 ? behind : inFront;
        if (!find.Rope || way.GetNorm2() < Vec3f::DistanceSq(find.Point, position))
            find = { &rope, nearest.Position };
        // Without Nearest the first rope within reach ends the search, even if it lies behind.
        if (!search.Nearest)
            break;
    }
    return inFront.Rope ? inFront.Rope : behind.Rope;
}

Rope_G* Ropes_G::FindRopeNearPoints(std::span<const Vec3f> positions, const RopeSearch& search, Vec3f& point)
{
    if (positions.empty())
        return nullptr;
    // One sphere takes in the whole way, starting from the search distance as its radius.
    // FindRopeNear picks a single rope from its centre, and just that one is measured below.
    Vec4f around{ positions[0].x, positions[0].y, positions[0].z, search.Distance };
    for (const Vec3f& position : positions)
        around = Sphere::AddPoint(around, position);
    RopeSearch wider = search;
    wider.Distance   = around.w;

    Rope_G* const rope = FindRopeNear(around.ToVec3(), wider);
    if (!rope)
        return nullptr;

    std::optional<float> least;
    for (const Vec3f& position : positions) {
        RopePoint nearest;
        // The least distance so far serves as the limit, which spares view tests for farther
        // spots. The view is judged from the first position for all of them.
        if (!rope->ProjectPoint(position, nearest, &positions[0], least.value_or(-1)))
            continue;
        // Still needed, since ProjectPoint takes a limit of 0 for none: a position right on the
        // rope would otherwise lose to a later one.
        if (const float distance2 = Vec3f::DistanceSq(position, nearest.Position); !least || distance2 < *least) {
            least = distance2;
            point = nearest.Position;
        }
    }
    // The wide sphere may have let in a rope that is too far from each position. `point` can be
    // set even when the answer is null.
    return least && *least <= search.Distance * search.Distance ? rope : nullptr;
}

// ---- The frame ---------------------------------------------------------------------------------------------------------

void Ropes_G::Update(float dt)
{
    if (Ropes.IsEmpty())
        return;
    const Player_G* const        player = ScriptMgr().GetPlayer();
    const CreaturesMove_G* const mover  = player ? player->GetCreatureMover() : nullptr;
    Rope_G* const                ridden = mover ? mover->GetRopeObject() : nullptr;
    // In the two landing states the ridden rope gets neither Load nor Unload, so its target stays
    // as it was.
    if (ridden && ridden->Rigidity < 1 && mover->GetState() != State::LandRope && mover->GetState() != State::LandRopeJump) {
        if (RopePoint point; ridden->GetPointAt(mover->Rope.T, point, mover->Rope.Weight))
            ridden->Load(point, mover->Rope.Factor);
    }

    for (Rope_G& rope : Ropes) {
        rope.Disabled = !rope.Node || rope.Node->Flags.Has(NodeFlag::OutOfWorld);
        if (rope.Disabled)
            continue;
        // The ridden rope is left out, or the target that Load has just set would be lost before
        // Swing uses it.
        if (player && &rope != ridden)
            rope.Unload();
        rope.Swing(dt);
    }
}

void Ropes_G::DrawScene(DrawContext_K& context)
{
    // Rope_G::Draw uses the camera without a test of its own.
    if (!context.Camera || context.World->SceneHidden)
        return;
    for (const Rope_G& rope : Ropes)
        rope.Draw(context);
}
