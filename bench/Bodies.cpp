// Boxes and spheres dropped on uneven ground, from the drop until they rest, against Bullet with the same shapes, ground,
// step and air; what they cost at rest; and four times as many, spread as thinly.

#include "Physics/IT_DYNBASE_G.h"
#include "Physics/PhysicObj_G.h"
#include "Physics/PhysicWorld_G.h"
#include "Pieces/Ground.h"
#include "game/Pilot/Things.h"
#include "platform/Clock.h"

#include <btBulletDynamicsCommon.h>

#include <algorithm>
#include <cstdio>
#include <deque>

namespace {

constexpr int   Few = 200, MostFrames = 3600, RestingFrames = 600;
constexpr float Step = 1.0f / 60, Radius = 0.1f, Density = 2000;
constexpr Vec3f Half{ 0.12f, 0.08f, 0.1f };

float GetHeight(float x, float z)
{
    return 0.15f * std::sin(x * 1.3f) * std::sin(z * 1.1f);
}

struct Scene {
    struct Drop {
        Vec3f Place;
        Quat  Turn;
    };
    static bool IsBox(size_t index) { return index % 2 == 0; }

    explicit Scene(int count) : Side(static_cast<int>(std::sqrt(static_cast<float>(count))) + 6)
    {
        std::mt19937                          dice(1);
        std::uniform_real_distribution<float> unit(-1, 1);
        const int                             row = Side - 6;
        for (int i = 0; i < count; ++i) {
            const Vec3f jitter{ unit(dice), unit(dice), unit(dice) };
            Drops.push_back({ Vec3f{ static_cast<float>(i % row + 3), 1, static_cast<float>(i / row + 3) } + jitter * 0.35f,
                              Quat::FromEuler(jitter * 3) });
        }
    }
    Vec3f GetGround(float x, float z) const { return { x, GetHeight(x, z), z }; }

    int               Side;  ///< units, and patches of four quads
    std::vector<Drop> Drops;
};

/// Milliseconds.
struct Cost {
    double Falling = 0, AtRest = 0;
    int    Frames = 0;

    double GetRestingShare() const { return AtRest / (Falling / Frames); }
};

template <class StepOnce, class Rests>
Cost Measure(StepOnce step, Rests rests)
{
    const auto timeFrame = [&] {
        const double start = platform::ApplicationTime();
        step();
        return (platform::ApplicationTime() - start) * 1000;
    };
    Cost cost;
    do
        cost.Falling += timeFrame();
    while (++cost.Frames < MostFrames && !rests());
    for (int frame = 0; frame < RestingFrames; ++frame)
        cost.AtRest += timeFrame() / RestingFrames;
    return cost;
}

Cost MeasureOurs(const Scene& scene)
{
    const auto side = static_cast<float>(scene.Side);
    Course     course;
    PutLawn(course, side / 2 + 2, { side / 2, -1, side / 2 });
    course.StartAt({ -1, -1, -1 });
    PutBodyFloor(course, scene.Side, scene.Side, [&](float u, float v) { return scene.GetGround(u * side, v * side); });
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
    return Measure([] { GetPhysicWorld()->Update(Step); }, [&] { return std::ranges::all_of(bodies, &PhysicObj_G::IsResting); });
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
            const auto corner = [&](float across, float along) { return ToBullet(scene.GetGround(x + across, z + along)); };
            triangles.addTriangle(corner(0, 0), corner(0, quad), corner(quad, 0));
            triangles.addTriangle(corner(quad, 0), corner(0, quad), corner(quad, quad));
        }
    }
    return triangles;
}

Cost MeasureBullet(const Scene& scene)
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
    return Measure([&] { world.stepSimulation(Step, 0); },
                   [&] { return std::none_of(bodies.begin() + 1, bodies.end(), std::mem_fn(&btRigidBody::isActive)); });
}

void Print(const char* who, const Cost& cost)
{
    std::printf("%s: %.0f ms in %d frames until they rest, then %.4f ms a frame\n", who, cost.Falling, cost.Frames, cost.AtRest);
}

}  // namespace

int main()
{
    const Cost ours = MeasureOurs(Scene(Few)), bullet = MeasureBullet(Scene(Few)), many = MeasureOurs(Scene(4 * Few));
    Print("200 bodies", ours);
    Print("200 bodies in Bullet", bullet);
    Print("800 bodies", many);
    std::printf("against Bullet: %.2f times as long (at most 1)\n", ours.Falling / bullet.Falling);
    std::printf("at rest: %.3f of a frame before (at most 0.1)\n", ours.GetRestingShare());
    std::printf("four times as many: %.2f times as long (at most 5)\n", many.Falling / ours.Falling);
    return ours.Frames < MostFrames && ours.Falling <= bullet.Falling && ours.GetRestingShare() <= 0.1 && many.Falling <= 5 * ours.Falling
             ? 0
             : 1;
}
