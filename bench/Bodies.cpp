// Boxes and spheres dropped on uneven ground, from the drop until they rest, against Bullet with the same shapes, ground,
// step and air; what they cost at rest; and four times as many, spread as thinly.
//
// "They rest" when 99 of 100 do. In either engine a sphere may find a corner between triangles in which it rocks for ever,
// and the more bodies there are, the surer one does: waiting for the last would measure MostFrames.

#include "Bench.h"
#include "Physics/IT_DYNBASE_G.h"
#include "Physics/PhysicObj_G.h"
#include "Physics/PhysicWorld_G.h"
#include "Pieces/Ground.h"
#include "game/Pilot/Things.h"

#include <btBulletDynamicsCommon.h>

#include <algorithm>
#include <cstdio>
#include <ctime>
#include <deque>
#include <numeric>

namespace {

constexpr int   InAField = 200, MostFrames = 3600, RestingFrames = 600;
constexpr int   InARow = 14, Border = 3, FieldSide = InARow + 2 * Border;  // units, and patches of four quads
constexpr float Step = 1.0f / 60, Radius = 0.1f, Density = 2000;
constexpr Vec3f Half{ 0.12f, 0.08f, 0.1f };

/// All fields have the same hollows, so that as many spheres gather in each of them: a heap costs more than its parts.
Vec3f GetGround(float x, float z)
{
    constexpr float wave = 4 * 2 * K_Pi / FieldSide;
    return { x, 0.15f * std::sin(x * wave) * std::sin(z * wave), z };
}

/// So many fields along each side.
struct Scene {
    struct Drop {
        Vec3f Place;
        Quat  Turn;
    };
    static bool IsBox(size_t index) { return index % 2 == 0; }

    explicit Scene(int fields) : Side(fields * FieldSide)
    {
        std::mt19937                          dice(1);
        std::uniform_real_distribution<float> unit(-1, 1);
        for (int field = 0; field < fields * fields; ++field) {
            for (int i = 0; i < InAField; ++i) {
                const int   x = field % fields * FieldSide + Border + i % InARow, z = field / fields * FieldSide + Border + i / InARow;
                const Vec3f jitter{ unit(dice), unit(dice), unit(dice) };
                Drops.push_back({ Vec3f{ static_cast<float>(x), 1, static_cast<float>(z) } + jitter * 0.35f, Quat::FromEuler(jitter * 3) });
            }
        }
    }

    int               Side;
    std::vector<Drop> Drops;
};

/// Milliseconds.
struct Cost {
    double GetFalling() const { return std::reduce(Frames.begin(), Frames.end()); }
    double GetRestingShare() const { return AtRest / (GetFalling() / static_cast<double>(Frames.size())); }

    /// A scene runs the same way each time: what a frame took beyond its best was the machine's doing.
    void KeepBestOf(const Cost& other)
    {
        Frames.resize(other.Frames.size(), INFINITY);
        std::ranges::transform(Frames, other.Frames, Frames.begin(), std::ranges::min);
        AtRest = std::min(AtRest, other.AtRest);
    }

    std::vector<double> Frames;  ///< until they rest
    double              AtRest = INFINITY;
};

/// Milliseconds that this thread has had the processor.
double GetThreadTime()
{
    timespec now{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &now);
    return static_cast<double>(now.tv_sec) * 1e3 + static_cast<double>(now.tv_nsec) / 1e6;
}

template <class StepOnce, class CountAwake>
Cost Measure(const Scene& scene, size_t mostFrames, StepOnce step, CountAwake countAwake)
{
    const auto time = [&](int frames) {
        const double start = GetThreadTime();
        for (int frame = 0; frame < frames; ++frame)
            step();
        return GetThreadTime() - start;
    };
    Cost cost;
    do
        cost.Frames.push_back(time(1));
    while (cost.Frames.size() < mostFrames && countAwake() > std::ssize(scene.Drops) / 100);
    cost.AtRest = time(RestingFrames) / RestingFrames;
    return cost;
}

Cost MeasureOurs(const Scene& scene)
{
    const auto side = static_cast<float>(scene.Side);
    Course     course;
    course.World.Room = { { -2, -2, -2 }, { side + 2, 2, side + 2 } };
    PutLawn(course, side / 2 + 2, { side / 2, -1, side / 2 });
    course.StartAt({ -1, -1, -1 });
    PutBodyFloor(course, scene.Side, scene.Side, [&](float u, float v) { return GetGround(u * side, v * side); });
    course.AddProp("SPHERE", Shape().Use("STONE").Ball({}, { Radius, Radius, Radius }), { .Spheres = { { "DURL", { 0, 0, 0, Radius } } } });
    course.AddProp("BOX", Shape().Use("STONE").Box(-Half, Half), { .Boxes = { { { -Half, Half } } } });
    for (size_t i = 0; i < scene.Drops.size(); ++i)
        course.Put(Scene::IsBox(i) ? "BOX" : "SPHERE", scene.Drops[i].Place).Named("BODY" + std::to_string(i))->Rotation =
            scene.Drops[i].Turn;
    Pilot pilot(course, { .Lines = "CloneClass SPHERE IT_DYNOBJ_G\nCloneClass BOX IT_DYNOBJ_G" });

    std::vector<PhysicObj_G*> bodies;
    for (size_t i = 0; i < scene.Drops.size(); ++i) {
        PhysicObj_G* const body = bodies.emplace_back(GetAgent<IT_DYNBASE_G>(pilot, "BODY" + std::to_string(i)).GetBody());
        body->StillTime         = 0;
        body->LeaveRest();
    }
    return Measure(
        scene, MostFrames, [] { GetPhysicWorld()->Update(Step); },
        [&] { return std::ranges::count(bodies, false, &PhysicObj_G::IsResting); });
}

btVector3 ToBullet(const Vec3f& v)
{
    return { v.x, v.y, v.z };
}

btTriangleMesh MakeTriangles(const Scene& scene)
{
    constexpr float quad = 0.5f;

    btTriangleMesh triangles;
    for (float x = 0; x < static_cast<float>(scene.Side); x += quad) {
        for (float z = 0; z < static_cast<float>(scene.Side); z += quad) {
            const auto corner = [&](float across, float along) { return ToBullet(GetGround(x + across, z + along)); };
            triangles.addTriangle(corner(0, 0), corner(0, quad), corner(quad, 0));
            triangles.addTriangle(corner(quad, 0), corner(0, quad), corner(quad, quad));
        }
    }
    return triangles;
}

/// It isn't waited for longer than ours took.
Cost MeasureBullet(const Scene& scene, size_t mostFrames)
{
    constexpr float stillSpeed = 0.1f, sphereVolume = 4.19f * Radius * Radius * Radius, boxVolume = 8 * Half.x * Half.y * Half.z;
    constexpr float damping = 0.2f, spinDamping = 0.11f;  // about what our air takes from a rolling sphere

    btTriangleMesh          triangles = MakeTriangles(scene);
    btBvhTriangleMeshShape  ground(&triangles, true);
    btSphereShape           sphere(Radius);
    btBoxShape              box(ToBullet(Half));
    std::deque<btRigidBody> bodies;

    btDefaultCollisionConfiguration     configuration;
    btCollisionDispatcher               dispatcher(&configuration);
    btDbvtBroadphase                    broadphase;
    btSequentialImpulseConstraintSolver solver;
    btDiscreteDynamicsWorld             world(&dispatcher, &broadphase, &solver, &configuration);
    world.setGravity({ 0, -9.81f, 0 });
    bodies.emplace_back(0, nullptr, &ground).setFriction(1);
    world.addRigidBody(&bodies.back());
    for (size_t i = 0; i < scene.Drops.size(); ++i) {
        btCollisionShape* const shape = Scene::IsBox(i) ? static_cast<btCollisionShape*>(&box) : &sphere;
        const float             mass  = Density * (Scene::IsBox(i) ? boxVolume : sphereVolume);
        const auto& [place, turn]     = scene.Drops[i];
        btVector3 inertia;
        shape->calculateLocalInertia(mass, inertia);
        btRigidBody& body = bodies.emplace_back(mass, nullptr, shape, inertia);
        body.setCenterOfMassTransform(btTransform({ turn.x, turn.y, turn.z, turn.w }, ToBullet(place)));
        body.setFriction(1);
        body.setDamping(damping, spinDamping);
        body.setSleepingThresholds(stillSpeed / 2, stillSpeed / 2 / Radius);
        world.addRigidBody(&body);
    }
    return Measure(
        scene, mostFrames, [&] { world.stepSimulation(Step, 0); },
        [&] { return std::count_if(bodies.begin() + 1, bodies.end(), std::mem_fn(&btRigidBody::isActive)); });
}

void Print(const char* who, const Cost& cost)
{
    std::fprintf(Results, "%s: %.0f ms in %zu frames, then %.4f ms a frame\n", who, cost.GetFalling(), cost.Frames.size(), cost.AtRest);
}

}  // namespace

int main()
{
    Cost ours, bullet, many;
    for (int turn = 0; turn < 3; ++turn) {
        ours.KeepBestOf(MeasureOurs(Scene(1)));
        bullet.KeepBestOf(MeasureBullet(Scene(1), ours.Frames.size()));
        many.KeepBestOf(MeasureOurs(Scene(2)));
    }
    Print("200 bodies", ours);
    Print("200 bodies in Bullet", bullet);
    Print("800 bodies", many);

    const double againstBullet = ours.GetFalling() / bullet.GetFalling(), growth = many.GetFalling() / ours.GetFalling();
    const bool   comeToRest = std::ssize(ours.Frames) < MostFrames && std::ssize(many.Frames) < MostFrames;
    std::fprintf(Results, "against Bullet: %.2f times as long (at most 1)\n", againstBullet);
    std::fprintf(Results, "at rest: %.3f of a frame before (at most 0.1)\n", ours.GetRestingShare());
    std::fprintf(Results, "four times as many: %.2f times as long (at most 5)\n", growth);
    return comeToRest && againstBullet <= 1 && ours.GetRestingShare() <= 0.1 && growth <= 5 ? 0 : 1;
}
