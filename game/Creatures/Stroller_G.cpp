/*
 * Steers an animal round a spline by setting its mover's velocity, and plays the animation that
 * fits its speed. Activate starts a chain of wake-ups: RunStroll calls Stroll once a frame and
 * wakes itself again. Stroll asks LookAhead for a direction and a wished speed, eases Heading and
 * Speed towards them, and ends with ShowGait. Without a usable path the wished speed is 0, and the
 * animal stands. RunBackstage breaks the chain when a cut-scene starts and begins it again at its
 * end.
 */
#include "Creatures/Stroller_G.h"

#include "Agents/ABC_ScriptManager.h"
#include "Agents/Messages.h"
#include "Base/Random_K.h"
#include "Games/Game_K.h"
#include "Kernel/Globals_K.h"
#include "Movers/LodMove_K.h"
#include "Scene/Geometry/Spline_K.h"
#include "Scene/World_K.h"

#include <iterator>

namespace {

// Units a second, as fast as the ground passes in the animations.
constexpr float WalkSpeed = 0.2f, RunSpeed = 1;
constexpr float Haste = 1.6f;  // change of speed in a second

/// An animation, by its number in the set of a character.
struct GaitRow {
    float  FromSpeed;
    Name_K Anim;
};
// Rows must go up by FromSpeed, as ShowGait stops at the first that isn't reached. The limits lie
// halfway between the speeds: it walks from 0.1 and runs from 0.6.
constexpr GaitRow Gaits[] = {
    { 0, 0 },                            // stands and looks around
    { WalkSpeed / 2, 7 },                // walks
    { (WalkSpeed + RunSpeed) / 2, 11 },  // runs
};

// Stops at the goal instead of swinging around it: from 0.95 towards 1 with a step of 0.1 gives 1,
// not 1.05.
float Approach(float value, float goal, float step)
{
    return value < goal ? K_MinFloat(value + step, goal) : K_MaxFloat(value - step, goal);
}

Vec3f FlatWay(const Vec3f& from, const Vec3f& to)
{
    Vec3f way = to - from;
    way.SafeNormalizeXZ();
    return way;
}

}  // namespace

void Stroller_G::OnRegisterInGame(HandleTo<Game_K> game)
{
    LodAgent_K::OnRegisterInGame(game);
    World_K* const world = game ? game->GetWorld() : nullptr;
    Path                 = world ? world->FindNodeByName(K_NameCrc("STROLL")) : HandleTo<Node_K>();
    if (auto* const mover = dynamic_cast<LodMove_K*>(GetMover().Get())) {
        mover->SetFlag(MoverFlag::StepsDown);
        mover->Camera.LookOffset = { 0, 0.2f, 0.1f };
    }
}

void Stroller_G::Activate()
{
    LodAgent_K::Activate();
    WakeUp();
}

int Stroller_G::RunStroll(int code, BehaviorEntry& entry)
{
    switch (code) {
    case BehaviorCode::Create:
    case BehaviorCode::ListEvents: entry.AddStartEvent(EventDefault); return 1;
    case BehaviorCode::Action:
        // Without an active mover it doesn't wake itself again, so the chain ends here until
        // Activate is called.
        if (GetMover() && GetMover()->IsActive()) {
            Stroll(gData.ScriptMgr->LastStep);
            WakeUp();  // again in the next frame
        }
        return 1;
    default: return NotHandled;
    }
}

int Stroller_G::RunBackstage(int code, BehaviorEntry& entry)
{
    switch (code) {
    case BehaviorCode::Create:
    case BehaviorCode::ListEvents: entry.AddStartEvent(EventDefault); return 1;
    case BehaviorCode::Test: return GetMessage(MsgCutSceneEnds) || GetMessage(MsgCutSceneStarts);
    case BehaviorCode::Action:
        if (!Node)
            return 1;
        if (CurrentMessageId == MsgCutSceneStarts) {
            Deactivate();
            Node->RemoveFromWorld(false);
        } else {
            // The reverse of leaving: the node is back in the world before its agent is started.
            Node->InsertInWorld(false);
            Activate();
        }
        return 1;
    default: return NotHandled;
    }
}

// Way marks a point on the path that is pushed on ahead of the animal, like a carrot. When there
// is no usable path the result is 0, and direction stays as the caller set it.
float Stroller_G::LookAhead(const Vec3f& position, Vec3f& direction)
{
    constexpr float near = 0.25f, far = 0.8f;  // units from where it is
    constexpr float straight = 0.9f;           // cosine

    const Node_K* const node = Path.Get();
    if (!node || !node->Object || node->Object->Type != GeometryType::Spline)
        return 0;
    const auto& spline = static_cast<const Spline_K&>(*node->Object);
    const float length = spline.GetWorldLength(*node);
    if (!(length > far))
        return 0;
    // Searched for only once, in the node's own space. From then on Way just moves forward, even
    // where the path comes close to itself.
    if (Way < 0)
        Way = length * spline.ClosestPoint(node->GetWorldMatrix().InvertAffine().TransformPoint(position), -1, -1, 16, 0, 1).Fraction;
    // Wraps around the end: on a path of 10 units, 10.3 becomes the fraction 0.03.
    const auto placeAt = [&](float way) { return spline.WorldPositionAtDistance(*node, std::fmod(way, length) / length); };

    Vec3f next = placeAt(Way);
    // Pushes the point on until it is at least 0.25 away. The limit of 100 steps, 1 unit in all,
    // ends the loop on a path that never leads that far.
    for (int i = 0; i < 100 && Vec3f::GetDist2XZ(next, position) < near * near; ++i) {
        Way += 0.01f;
        next = placeAt(Way);
    }
    Way       = std::fmod(Way, length);
    direction = FlatWay(position, next);
    // Compares the way to the point with the way from there to 0.8 units further on. Up to about
    // 26 degrees apart counts as straight.
    return FlatWay(next, placeAt(Way + far)).DotProduct(direction) > straight ? RunSpeed : WalkSpeed;
}

void Stroller_G::Stroll(float dt)
{
    constexpr float turn = 6, gravity = 9.8f;

    ObjectMove_K& mover = *GetMover().Get();
    // Only one of the two clocks runs at a time. With their first values it stands for 1.5
    // seconds, then moves for 6.
    if (RestTime > 0) {
        RestTime -= dt;
    } else if ((WalkTime -= dt) < 0) {
        WalkTime = 10 + 10 * K_Rand();
        RestTime = 2 + 3 * K_Rand();
    }

    Vec3f       direction = Heading;
    const float speed     = LookAhead(mover.GetPosition(), direction);
    // While it rests only the goal changes, so it slows down instead of stopping dead: from a run,
    // 1.6 a second takes about 0.6 seconds.
    Speed                 = Approach(Speed, RestTime > 0 ? 0 : speed, Haste * dt);
    // A heading of zero means that none was set yet, and the first direction is taken whole. The
    // limit of 1 keeps a long frame from turning it too far.
    Heading               = Heading.IsEqual({}) ? direction : Vec3f::Lerp(Heading, direction, K_MinFloat(turn * dt, 1));
    Heading.SafeNormalizeXZ();

    Vec3f&      velocity = mover.GetVelocity();
    // On the ground a small steady speed downwards, so that gravity doesn't add up while it walks.
    const float fall     = mover.HasFlag(MoverFlag::OnGround) ? -0.5f : velocity.y - gravity * dt;
    velocity             = { Heading.x * Speed, fall, Heading.z * Speed };
    ShowGait();
}

void Stroller_G::ShowGait()
{
    int gait = 0;
    while (gait + 1 < static_cast<int>(std::size(Gaits)) && Speed >= Gaits[gait + 1].FromSpeed)
        ++gait;
    // Gait changes only when the animation did start; otherwise the next frame tries again.
    if (gait != Gait && PlayAnim(Gaits[gait].Anim))
        Gait = gait;
}
