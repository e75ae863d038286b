#include "Guidance/SmellWays.h"

#include "Collision/CollisionHit_K.h"
#include "Collision/Primitives.h"
#include "Creatures/Enemies_G.h"
#include "Creatures/Groups/SwarmZones.h"
#include "Creatures/GuardAgent_G.h"
#include "Creatures/Player_G.h"
#include "Flow/ScriptManager_G.h"
#include "Movement/CreaturesMove_G.h"
#include "Movement/MoveMaths.h"
#include "Movement/PlayerMove_G.h"
#include "Objects/IT_Bumper.h"
#include "Objects/IT_Carrying.h"
#include "Progress/MultiGameToBePlayed.h"
#include "Scene/Navigation/Graph_K.h"
#include "Scene/World_K.h"
#include "Vocabulary/Grounds.h"

// ---- Finding the way ---------------------------------------------------------------------------------------------------

namespace {

/// Nobody comes so near to it.
struct Trap {
    Vec3f Place;
    float Berth = 0;
};

/// The sundews; and who would snatch what the hero carries out of his hiding place. For a bomb that one is looked for.
std::vector<Trap> ListTraps()
{
    constexpr float ofSundew = 0.42f, beyondReach = 0.12f;

    std::vector<Trap> traps;
    for (const Creatures_G* const creature : Creatures_G::GetCreatures()) {
        const CreaturesMove_G* const mover = creature->IsEnemy() ? creature->GetCreatureMover() : nullptr;
        if (!mover || mover->IsDead || !mover->GetNode())
            continue;
        const OrderType          order = mover->GetCurrentOrderType();
        const IT_Carrying* const load  = order == OrderType::Hide && mover->GetHero() ? mover->GetHero()->GetLoad() : nullptr;
        if (order == OrderType::Tapette)
            traps.push_back({ mover->GetNode()->GetWorldPosition(), ofSundew });
        else if (load && !load->GetUses().Has({ CarryKind::Fly, CarryKind::Chili }))
            traps.push_back(
                { mover->GetNode()->GetWorldPosition(), std::sqrt(static_cast<const Enemies_G*>(creature)->AttackDistance) + beyondReach });
    }
    return traps;
}

/// Beside one, any way leads on that leads away.
bool LeadsIntoTrap(const std::vector<Trap>& traps, const Vec3f& from, const Vec3f& to)
{
    constexpr float above = 0.5f;

    const Vec3f way = Flat(to - from);
    return std::ranges::any_of(traps, [&](const Trap& trap) {
        const Vec3f away  = trap.Place - from;
        const float along = K_Clamp(way.DotProduct(away) * K_InverseOrZero(way.GetNorm2()), 0, 1);
        return along > 0 && std::abs(away.y) < above && Flat(away - way * along).GetNorm() < trap.Berth;
    });
}

/// The other set is for who isn't to be seen.
void CostByLength(GraphLevel_K& graph)
{
    constexpr float sheltered = 0.6f, intoTrap = 10;
    constexpr float farthestJump = 2, thrown = 0.5f;  // who is thrown farther than that is there sooner than on foot

    const std::vector<Trap> traps = ListTraps();
    for (int i = 0; i < graph.GetEdgeCount(); ++i) {
        const GraphLevel_K::Edge& edge = graph.GetEdge(i);
        const Vec3f &             a = graph.GetVertex(edge.A).Position, &b = graph.GetVertex(edge.B).Position;
        const float               way       = Vec3f::Distance(a, b);
        const bool                leadsBack = graph.GetCost(edge.A, edge.B) > 0 && graph.GetCost(edge.B, edge.A) > 0;
        const float               time      = way * (way > farthestJump && !leadsBack ? thrown : 1);
        const float               length    = time * (LeadsIntoTrap(traps, a, b) || LeadsIntoTrap(traps, b, a) ? intoTrap : 1);
        const float               share     = edge.Flags & static_cast<uint32_t>(EdgeFlag::Sheltered) ? sheltered : 1;
        for (const auto& [from, to] : { std::pair(edge.A, edge.B), std::pair(edge.B, edge.A) }) {
            graph.SetCost(from, to, CostSet::Ordinary, length);
            graph.SetCost(from, to, CostSet::Other, length * share);
        }
    }
}

/// While a guard is about, who lets himself be seen is caught.
CostSet ChooseCosts()
{
    const bool isGuarded = std::ranges::any_of(GuardAgent_G::GetAll(), [](const GuardAgent_G* guard) {
        return guard->GetNode() && !guard->GetNode()->Flags.Has(NodeFlag::OutOfWorld);
    });
    return isGuarded ? CostSet::Other : CostSet::Ordinary;
}

GraphLevel_K* FindGraph(const World_K& world)
{
    return world.Graphs.IsEmpty() || !world.Graphs[0] ? nullptr : world.Graphs[0]->GetLevel(0);
}

/// Nobody is thrown by a toadstool that isn't there yet.
void CloseHiddenBumpers(GraphLevel_K& graph)
{
    constexpr float above = 0.1f;

    for (const IT_Bumper* const bumper : IT_Bumper::GetAll()) {
        const Node_K* const node = bumper->GetNode().Get();
        for (int i = 0; node && i < graph.GetVertexCount(); ++i) {
            if ((graph.GetVertex(i).Position - node->GetWorldPosition()).GetNormXZ() > above)
                continue;
            graph.ClearFlags(i, VertexFlag::Blocked, false);
            if (node->Flags.Has(NodeFlag::OutOfWorld))
                graph.SetFlags(i, VertexFlag::Blocked, false);
        }
    }
}

/// But for who or what may go away.
bool IsInSight(World_K& world, const Vec3f& from, const Vec3f& to)
{
    Segment ray;
    ray.Set(from, to);
    CollisionHit_K hit;
    return !world.QueryRay(ray, hit, { SurfaceFlag::Solid, HitKind::SceneryAndFences }, {});
}

/// What somebody is ready to do on a straight way.
struct Gait {
    float Fall;   ///< down an edge, so far
    float Girth;  ///< room on either side, that he needs not to brush along what is there
};
constexpr float Ledge    = 0.15f;
constexpr float Harmless = 1.4f;  // a higher drop than that hurts
constexpr Gait  Walk{ Ledge, 0.08f }, WalkOver{ Harmless, Walk.Girth }, Run{ Harmless, 0 };

/// For his body, from the one place to the other.
bool HasRoom(World_K& world, const Vec3f& from, const Vec3f& to, float girth)
{
    constexpr Vec3f paws{ 0, 0.06f, 0 }, nose{ 0, 0.17f, 0 };

    const Vec3f side = Vec3f(to - from).Normalize().Cross(K_UpAxis) * girth;
    return IsInSight(world, from + nose, to + nose) && IsInSight(world, from + paws, to + paws + side)
        && IsInSight(world, from + paws, to + paws - side);
}

/// Dry ground below a place, no farther down than that.
std::optional<Vec3f> FindGround(World_K& world, const Vec3f& place, float depth, GroundBehaviour* behaviour = nullptr)
{
    CollisionHit_K hit;
    const bool     isFound =
        world.QueryRay({ place, depth, -K_UpAxis, 0 }, hit, { SurfaceFlag::Solid | SurfaceFlag::Water, HitKind::Scenery }, {});
    if (behaviour)
        *behaviour = BehaviourOf(hit.Flags);
    return isFound && !(hit.Flags & SurfaceFlag::Water) ? std::optional(place - K_UpAxis * hit.Distance) : std::nullopt;
}

/// Who is among them already gets out any way. Those that flee from a light bar none.
bool LeadsThroughSwarm(const Vec3f& from, const Vec3f& to)
{
    constexpr float berth = 0.12f, above = 0.5f;

    return std::ranges::any_of(SwarmGroupTriggerZone_G::GetBiting(), [&](const SwarmGroupTriggerZone_G* swarm) {
        if (dynamic_cast<const SwarmMeanGroupTriggerZone_G*>(swarm))
            return false;
        ColBox_K    lane  = swarm->GetZoneBox();
        const float floor = lane.GetCentre().y;
        lane.HalfExtents += { berth, 0, berth };
        Segment way;
        way.Set({ from.x, floor, from.z }, { to.x, floor, to.z });
        return swarm->GetNode() && !swarm->GetNode()->Flags.Has(NodeFlag::OutOfWorld) && std::abs(from.y - floor) < above
            && !lane.ContainsPoint(way.Origin) && lane.MeetsSegment(way);
    });
}

constexpr Vec3f Jump{ 0, 0.5f, 0 };  ///< from there he sees over what he can jump on
constexpr float AtHand = 0.4f;       ///< so high above his feet is what he comes to
constexpr float InAir  = 2;          ///< so high may he be when he is asked for the ground below him

/// Straight on, on his feet: past nothing solid, up no ledge, down none that is too high, through no water, and into nothing that holds
/// him fast.
bool CanWalk(World_K& world, const Vec3f& from, const Vec3f& to, const Gait& gait = Walk)
{
    constexpr float stride     = 0.2f;
    constexpr float beforeGoal = 0.3f;  // which may be solid itself

    std::optional<Vec3f> foot = FindGround(world, from, InAir);
    if (!foot || LeadsIntoTrap(ListTraps(), from, to) || LeadsThroughSwarm(from, to))
        return false;
    float       edge   = foot->y;  // where he began to fall, if he does
    Vec3f       way    = Vec3f{ to.x - foot->x, 0, to.z - foot->z };
    const float length = way.GetNormXZ() - beforeGoal;
    way.SafeNormalizeXZ();
    for (float along = 0; along < length; along += stride) {
        const Vec3f     before = *foot;
        GroundBehaviour below{};
        foot = FindGround(world, before + way * std::min(stride, length - along) + K_UpAxis * Ledge, Ledge + gait.Fall, &below);
        if (!foot || below == GroundBehaviour::Sticky
            || !HasRoom(world, before, { foot->x, std::max(foot->y, before.y), foot->z }, gait.Girth))  // down only beyond an edge
            return false;
        edge = before.y - foot->y > Ledge ? edge : foot->y;
        if (edge - foot->y > gait.Fall)
            return false;
    }
    return std::abs(to.y - foot->y) < AtHand;
}

/// Right above him, on what he gets onto with two jumps.
bool IsAJumpAway(World_K& world, const Vec3f& from, const Vec3f& to)
{
    constexpr float reach = 0.7f, leap = 0.6f;

    const std::optional<Vec3f> foot = FindGround(world, from, InAir), top = FindGround(world, to, AtHand);
    return foot && top && top->y - foot->y > Ledge && top->y - foot->y < leap && (to - from).GetNormXZ() < reach
        && IsInSight(world, from, from + Jump) && IsInSight(world, from + Jump, to);
}

/// Up a ledge, or through the air.
bool IsClimb(World_K& world, const Vec3f& from, const Vec3f& to)
{
    constexpr float step = 0.1f, above = 0.2f, depth = 0.6f;

    if (to.y <= from.y)
        return false;
    std::optional<Vec3f> foot;
    const float          steps = std::ceil(Vec3f::Distance(from, to) / step);
    for (float i = 0; i <= steps; ++i) {
        const std::optional<Vec3f> before =
            std::exchange(foot, FindGround(world, Vec3f::Lerp(from, to, i / steps) + K_UpAxis * above, depth));
        if (!foot || (before && foot->y - before->y > Ledge))
            return true;
    }
    return false;
}

/// Where a straight way leads over edges: in the air right behind each, and below that. None that is lower than where it ends.
std::vector<Vec3f> ListDrops(World_K& world, const Vec3f& from, const Vec3f& to)
{
    constexpr float step = 0.1f;

    const Vec3f        direction = FlatDirection(to - from);
    Vec3f              foot      = FindGround(world, from, InAir).value_or(from);
    const Vec3f        nose      = K_UpAxis * (from.y - foot.y);
    const float        length    = (to - from).GetNormXZ();
    std::vector<Vec3f> drops;
    for (float along = step; along < length; along += step) {
        const Vec3f                place  = foot + direction * step;
        const std::optional<Vec3f> ground = FindGround(world, place + K_UpAxis * Ledge, Ledge + Harmless);
        if (!ground || ground->y < to.y - AtHand)
            break;
        if (place.y - ground->y > Ledge)
            drops.insert(drops.end(), { place + nose, *ground + nose });
        foot = *ground;
    }
    return drops;
}

/// Only the good ones; all where none is.
void KeepIfAny(std::vector<GraphLevel_K::Entry>& entries, const auto& isGood)
{
    if (std::ranges::any_of(entries, isGood))
        std::erase_if(entries, std::not_fn(isGood));
}

float MeasureWay(std::span<const Vec3f> points)
{
    float way = 0;
    for (size_t i = 1; i < points.size(); ++i)
        way += Vec3f::Distance(points[i - 1], points[i]);
    return way;
}

}  // namespace

std::optional<Vec3f> FindGroundAhead(World_K& world, const Vec3f& from, const Vec3f& way)
{
    constexpr float room = 0.5f;

    const std::optional<Vec3f> ground = FindGround(world, from + way + K_UpAxis * AtHand, InAir);
    return ground && CanWalk(world, from, *ground + FlatDirection(way) * room, WalkOver) ? ground : std::nullopt;
}

// ---- Ways from a place -------------------------------------------------------------------------------------------------

SmellWays::SmellWays(World_K& world, const Vec3f& from) : World(world), From(from), Graph(FindGraph(world)), Costs(ChooseCosts())
{
    if (!Graph || Graph->GetVertexCount() == 0)
        return;
    CostByLength(*Graph);
    CloseHiddenBumpers(*Graph);
    Entries = ListNear(from, Reach);
    std::erase_if(Entries, [&](const auto& entry) { return LeadsThroughSwarm(from, Graph->GetVertex(entry.Vertex).Position); });
    if (Entries.empty())
        SqueezeOut();
    else
        Graph->FloodFrom(Entries, Costs);
}

std::vector<GraphLevel_K::Entry> SmellWays::ListNear(const Vec3f& place, float reach) const
{
    std::vector<GraphLevel_K::Entry> near;
    for (int i = 0; i < Graph->GetVertexCount(); ++i) {
        const GraphLevel_K::Vertex& vertex = Graph->GetVertex(i);
        if (const float away = Vec3f::Distance(vertex.Position, place); away < reach && !vertex.Flags.Has(VertexFlag::Blocked))
            near.push_back({ i, away });
    }
    return near;
}

/// For a place that nobody can walk to or from: over or round what is there, but through no wall, and rather by a vertex that
/// is near.
std::vector<GraphLevel_K::Entry> SmellWays::ListAround(const Vec3f& place, std::vector<GraphLevel_K::Entry> around) const
{
    constexpr float toll = 3;

    const auto isInSight = [&](const auto& entry) {
        return IsInSight(World, Graph->GetVertex(entry.Vertex).Position + Jump, place + Jump);
    };
    KeepIfAny(around, isInSight);
    for (GraphLevel_K::Entry& entry : around)
        entry.Cost *= toll;
    if (around.empty()) {
        const int nearest = Graph->FindNearestVertex(place);
        around.push_back({ nearest, Vec3f::Distance(place, Graph->GetVertex(nearest).Position) });
    }
    return around;
}

/// Where ways to a place may leave the graph.
std::vector<GraphLevel_K::Entry> SmellWays::ListExits(const Vec3f& to) const
{
    constexpr float reach = 1;

    std::vector<GraphLevel_K::Entry> exits = ListNear(to, reach);
    std::erase_if(exits, [&](const auto& exit) { return !CanWalk(World, Graph->GetVertex(exit.Vertex).Position, to); });
    return exits.empty() ? ListAround(to, ListNear(to, Reach)) : exits;
}

/// The nearest vertex may lie behind a wall, or back along the way: so all near ones are taken for entries, until one that is
/// on the way turns out to be none. False when that one is a good one.
bool SmellWays::DropEntry(int vertex)
{
    if (vertex == GoodEntry || Tries > MostTries)
        return false;
    if (CanWalk(World, From, Graph->GetVertex(vertex).Position, WalkOver)) {
        GoodEntry = vertex;
        return false;
    }
    std::erase_if(Entries, [&](const auto& entry) { return entry.Vertex == vertex; });
    if (++Tries > MostTries || Entries.empty())
        SqueezeOut();
    else
        Graph->FloodFrom(Entries, Costs);
    return true;
}

/// Not up onto a ramp from beside it, where another way leads on.
void SmellWays::SqueezeOut()
{
    const auto getPlace = [&](const auto& entry) -> const Vec3f& { return Graph->GetVertex(entry.Vertex).Position; };

    Tries   = MostTries + 1;
    Entries = ListNear(From, Reach);
    KeepIfAny(Entries, [&](const auto& entry) { return getPlace(entry).y - From.y < AtHand; });
    KeepIfAny(Entries, [&](const auto& entry) { return !IsClimb(World, From, getPlace(entry)); });
    Entries = ListAround(From, std::move(Entries));
    Graph->FloodFrom(Entries, Costs);
}

std::vector<Vec3f> SmellWays::ListPoints(const Vec3f& to)
{
    constexpr float reach       = 4;
    constexpr float highestJump = 0.8f;

    if (!Graph || Graph->GetVertexCount() == 0)
        return {};
    const float straight = Vec3f::Distance(From, to);
    if (straight < reach && CanWalk(World, From, to, WalkOver))
        return StartAlong({ to });
    if (IsAJumpAway(World, From, to))
        return { From, to };

    const std::vector<GraphLevel_K::Entry> exits     = ListExits(to);
    const bool                             isNearest = std::ranges::all_of(
                                    exits, [&](const auto& exit) { return straight < Vec3f::Distance(Graph->GetVertex(exit.Vertex).Position, to); });
    if (isNearest && to.y - From.y < highestJump && IsInSight(World, From + Jump, to + Jump))
        return { From, to };  // he has to jump for it, and no way gets him any nearer

    std::vector<Vec3f> points;
    for (int first = -1; first < 0 || DropEntry(first);) {
        for (const GraphLevel_K::Entry& exit : exits)
            Graph->FloodTo(exit.Vertex);
        const GraphLevel_K::Entry last =
            std::ranges::min(exits, {}, [&](const auto& exit) { return exit.Cost + Graph->GetKnownDistance(exit.Vertex); });
        if (Graph->GetKnownDistance(last.Vertex) >= GraphLevel_K::Unreached) {
            if (Tries > MostTries)
                return {};
            SqueezeOut();
            first = -1;
            continue;
        }
        points = { to };
        for (int vertex = last.Vertex; vertex >= 0; vertex = Graph->GetVertexBefore(vertex)) {
            points.push_back(Graph->GetVertex(vertex).Position);
            first = vertex;
        }
    }
    std::ranges::reverse(points);
    return StartAlong(std::move(points));
}

/// He may have to jump down first.
std::vector<Vec3f> SmellWays::StartAlong(std::vector<Vec3f> way) const
{
    const std::vector<Vec3f> drops = ListDrops(World, From, way.front());
    way.insert(way.begin(), drops.begin(), drops.end());
    way.insert(way.begin(), From);
    return way;
}

std::vector<Vec3f> SmellWays::ListShortcut(const Vec3f& to)
{
    constexpr int most = 2;

    std::vector<Vec3f> points = ListPoints(to);
    for (int i = 0; i < most && points.size() > 2 && CanWalk(World, points[0], points[2]); ++i)
        points.erase(points.begin() + 1);
    return points;
}

float SmellWays::Measure(const Vec3f& to)
{
    constexpr float farAway = 1e4f;

    const float straight = Vec3f::Distance(From, to);
    if (!Graph || Graph->GetVertexCount() == 0)
        return straight;
    const std::vector<Vec3f> points = ListPoints(to);
    return points.empty() ? farAway + straight : MeasureWay(points);
}

std::vector<float> MeasureHunt(World_K& world, const Vec3f& from, int player, const std::vector<Vec3f>& places)
{
    constexpr float inVain = 4;

    const auto measureFrom = [&](const Vec3f& start) {
        SmellWays          ways(world, start);
        std::vector<float> lengths;
        for (const Vec3f& place : places)
            lengths.push_back(ways.Measure(place));
        return lengths;
    };
    if (places.empty())
        return {};
    const std::vector<float> own  = measureFrom(from);
    std::vector<float>       hunt = own;
    if (places.size() == 1 || !MultiGameToBePlayed::GetMatch())
        return hunt;
    const Vec3f nose = from - ScriptMgr().GetPlayer(player)->GetNode()->GetWorldPosition();
    for (const Player_G* const rival : Friends_G::GetPlayers()) {
        if (rival->GetPlayerIndex() == player)
            continue;
        const std::vector<float> others = measureFrom(rival->GetNode()->GetWorldPosition() + nose);
        for (size_t i = 0; i < places.size(); ++i)
            hunt[i] = std::max(hunt[i], own[i] + inVain * (own[i] - others[i]));
    }
    return hunt;
}

// ---- Leading along them ------------------------------------------------------------------------------------------------

namespace {

/// With places all along it, no farther from each other than a stride.
std::vector<Vec3f> Divide(std::span<const Vec3f> way)
{
    constexpr float stride = 0.3f;

    std::vector<Vec3f> places;
    for (size_t corner = 1; corner < way.size(); ++corner) {
        const float steps = std::ceil(Vec3f::Distance(way[corner - 1], way[corner]) / stride);
        for (float step = 1; step <= steps; ++step)
            places.push_back(Vec3f::Lerp(way[corner - 1], way[corner], step / steps));
    }
    return places;
}

/// Also where something bars the straight way, he can go round it: there is no water.
bool HasGround(World_K& world, const Vec3f& from, const Vec3f& to)
{
    constexpr float step = 0.2f;

    const float steps = std::ceil(Vec3f::Distance(from, to) / step);
    for (float i = 1; i < steps; ++i)
        if (!FindGround(world, Vec3f::Lerp(from, to, i / steps) + K_UpAxis * AtHand, AtHand + Harmless))
            return false;
    return true;
}

/// How many places of a way he comes to on his feet, with the one that he jumps up to; but not the one that he is thrown to.
size_t CountToClimb(World_K& world, const std::vector<Vec3f>& way)
{
    constexpr float highestJump = 0.8f;

    for (size_t i = 1; i < way.size(); ++i)
        if (IsClimb(world, way[i - 1], way[i]))
            return i > 1 && way[i].y - way[i - 1].y > highestJump ? i : i + 1;
    return way.size();
}

}  // namespace

Vec3f SmellGuide::Lead(World_K& world, const Vec3f& from, const Vec3f& goal, bool isOnFoot)
{
    constexpr float same = 0.1f, stride = 0.3f;
    constexpr float there     = 0.5f;                   // at a ledge: from then on the next one counts
    constexpr float leap      = 2;                      // a jump's, at most: the place that he was shown stays until he lands
    constexpr float habit     = 1;                      // so much shorter must another way be
    constexpr float detour    = 1.4f;                   // round a post: he sees that himself
    constexpr float freeAhead = 0.7f, sidestep = 0.2f;  // he stands before something broader: it takes more than a step aside
    constexpr float aside = 0.5f;                       // of the straight line: no farther, or it is more than a post
    constexpr float ahead = 0.85f;                      // cosine: his nose leads that way, too

    const bool isOnWay = !Way.empty() && Vec3f::Distance(Goal, goal) < same;
    if (isOnWay && !isOnFoot) {
        Rise             = goal.y - K_MinFloat(Ground, from.y);
        const Vec3f gone = Flat(from - From), left = Flat(Way.front() - from);
        const bool  isBehind = gone.GetNorm() > stride && gone.DotProduct(left) < 0;
        IsPast |= isBehind || left.GetNorm() < there || Vec3f::Distance(From, from) > leap;
        return IsPast ? LookAhead(from) : Way.front();
    }
    IsPast                 = false;
    const float ground     = FindGround(world, from, InAir).value_or(from).y;
    const bool  keepsFloor = isOnWay && std::abs(goal.y - ground - Rise) < Ledge;
    if (keepsFloor && Vec3f::Distance(From, from) < stride)
        return Way.front();
    From                = from;
    Goal                = goal;
    Ground              = ground;
    Rise                = goal.y - ground;
    const auto canRunTo = [&](const Vec3f& place) { return CanWalk(world, from, place, Run); };
    const auto measure  = [&](const std::vector<Vec3f>& way) { return Vec3f::Distance(from, way.front()) + MeasureWay(way); };

    std::vector<Vec3f> way{ goal }, all = way;
    float              rest = 0;
    if (!canRunTo(goal) && !IsAJumpAway(world, from, goal)) {
        if (const std::vector<Vec3f> found = SmellWays(world, from).ListPoints(goal); !found.empty()) {
            const std::span places(found);
            const size_t    count = CountToClimb(world, found);
            way                   = Divide(places.first(count));
            all                   = Divide(places);
            rest                  = MeasureWay(places.subspan(count - 1));
        }
        if (keepsFloor && Vec3f::Distance(from, Way.back()) > there && canRunTo(Way.front())
            && measure(Way) + Rest < measure(way) + rest + habit) {
            way  = Way;
            all  = All;
            rest = Rest;
        }
        const float straight = Vec3f::Distance(from, way.back());
        const bool  isAhead =
            FlatDirection(way[std::min<size_t>(way.size() - 1, 2)] - from).DotProduct(FlatDirection(way.back() - from)) > ahead;
        const Vec3f side = K_UpAxis.Cross(FlatDirection(way.back() - from));
        const bool  isClose =
            std::ranges::all_of(way, [&](const Vec3f& place) { return std::abs((place - from).DotProduct(side)) < aside; });
        const auto isFreeAhead = [&](float beside) {
            const Vec3f to = Vec3f::Lerp(from, way.back(), std::min(freeAhead / straight, 1.0f));
            return CanWalk(world, from + side * beside, to + side * beside, Run);
        };
        const bool isPlain = isAhead && isClose && measure(way) < detour * straight
                          && std::ranges::any_of(std::array{ 0.0f, -sidestep, sidestep }, isFreeAhead)
                          && HasGround(world, from, way.back());
        const bool isJump = straight < freeAhead && IsClimb(world, from, way.back()) && IsInSight(world, from, way.back());
        const auto last   = isPlain || isJump ? way.rbegin() : std::find_if(way.rbegin(), way.rend(), canRunTo);
        way.erase(way.begin(), last == way.rend() ? way.begin() : last.base() - 1);
    }
    Way  = std::move(way);
    All  = std::move(all);
    Rest = rest;
    return Way.front();
}

/// The middle of the next stretch of his way: it turns with him round a corner, and never leaps to one that he has passed.
Vec3f SmellGuide::LookAhead(const Vec3f& from) const
{
    constexpr size_t stretch = 12;  // places

    const auto nearest = std::ranges::min_element(All, {}, [&](const Vec3f& each) { return Vec3f::Distance(each, from); });
    const auto first   = static_cast<size_t>(nearest - All.begin());
    Vec3f      sum;
    for (size_t i = 1; i <= stretch; ++i)
        sum += All[std::min(first + i, All.size() - 1)];
    return sum / stretch;
}
