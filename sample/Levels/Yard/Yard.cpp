#include "Levels/Yard/Yard.h"

#include "Cast/Animal.h"
#include "Levels/Yard/Hill.h"
#include "Levels/Yard/PondScene.h"
#include "Levels/Yard/YardParts.h"
#include "Levels/Yard/YardPlan.h"
#include "Levels/Yard/YardThings.h"
#include "Writer/Lod.h"
#include "Writer/World.h"

namespace {

enum Shadow { NoShadow, CastsShadow };

/// Meshes of what stands in the yard, and beside each the object that is its shadow.
/// Things to throw are objects of their own, named like the agents that run them.
void AddThings(writer::BigFile& file)
{
    struct Thing {
        std::string Name;
        Shape       Form;
        Shadow      Casts   = NoShadow;
        bool        IsSolid = true;
        Shape       Caster{};  ///< of the shadow, when the thing itself isn't closed
    };
    Thing things[] = {
        { "YARD_GROUND", MakeGround() },
        { "YARD_FAR_HILLS", MakeFarHills(), NoShadow, false },
        { "YARD_PATH", MakePath(), NoShadow, false },
        { "YARD_MEADOW", MakeMeadow(), NoShadow, false },
        { "YARD_SHORE", MakeShore() },
        { "YARD_WALLS", MakeWalls() },
        { "YARD_HOUSE", MakeHouse() },
        { "YARD_RAFT", MakeRaft() },
        { "YARD_SWING_FRAME", MakeSwingFrame(), CastsShadow },
        { "YARD_SWING", MakeSwing(), CastsShadow },
        { "YARD_GATE", MakeGateWing(), CastsShadow },
        { "YARD_BUCKET", MakeBucket(), CastsShadow },
        { "YARD_TREE", MakeTree(), CastsShadow, true, MakeTreeShadow() },
        { "YARD_LAMP", MakeLamp(), CastsShadow },
    };
    for (Thing& thing : things) {
        writer::Mesh& mesh = thing.Form.Mesh;
        mesh.IsSolid       = thing.IsSolid;
        writer::AddMesh(file, thing.Name, mesh);
        if (thing.Casts == NoShadow)
            continue;
        writer::AddShadowMesh(file, thing.Name + "_SHADOW_MESH", thing.Caster.Mesh.Parts.empty() ? mesh : thing.Caster.Mesh);
        writer::AddLod(file, thing.Name + "_SHADOW", { .Shadow = thing.Name + "_SHADOW_MESH", .Room = mesh.GetBounds() });
    }
}

/// A thing that can be pushed about and thrown. Flying and lying it is as large as a ball of its height.
void AddThrowable(writer::BigFile& file, const std::string& name, const std::string& agentClass, const writer::Mesh& mesh)
{
    const writer::Bounds room   = mesh.GetBounds();
    const float          radius = room.GetHalfSize().y;
    const Vec4f          body{ 0, radius, 0, radius };  // meets walls and floors, and the volumes that it flies through
    writer::AddMesh(file, name, mesh);
    writer::AddShadowMesh(file, name + "_SHADOW", mesh);
    writer::AddLod(file, agentClass,
                   { .Levels = { name }, .Shadow = name + "_SHADOW", .Room = room, .Spheres = { { "DURL", body }, { "COLLECT", body } } });
}

}  // namespace

writer::BigFile MakeYard()
{
    writer::BigFile file;
    file.Packed = true;
    AddYardMaterials(file);
    AddYardLight(file);
    AddYardParticles(file);
    AddYardSounds(file);
    AddThings(file);
    AddYardWalk(file);
    writer::AddSurface(file, "YARD_POND", MakeWater());
    AddThrowable(file, "YARD_CRATE", "IT_CRATE", MakeCrate().Mesh);
    AddThrowable(file, "YARD_BARREL", "IT_BARREL", MakeBarrel().Mesh);

    const Vec3f     lamp = OnGround(1.3f, 1.6f), crates = OnGround(2.4f, 0.6f), swing = OnGround(SwingPlace.x, SwingPlace.y);
    constexpr float hinge = GateHalf - 0.11f, gate = -HalfYard - 0.12f;
    writer::Node    lit = Place("SUB_ROOT", "YARD_SUN", {});
    lit.Sons            = {
                   Place("Ground", "YARD_GROUND", {}),
                   Place("FarHills", "YARD_FAR_HILLS", {}),
                   Place("Path", "YARD_PATH", {}),
                   Place("STROLL", "YARD_STROLL", {}),
                   Place("Meadow", "YARD_MEADOW", {}),
                   Place("Shore", "YARD_SHORE", {}),
                   Place("Pond", "YARD_POND", { PondPlace.x, WaterLevel, PondPlace.z }),
                   Place("Walls", "YARD_WALLS", {}),
                   Place("House", "YARD_HOUSE", {}),
                   Place("Crate1", "IT_CRATE", crates, 0.3f),
                   Place("Crate2", "IT_CRATE", OnGround(2.85f, 0.75f), -0.2f),
                   Place("Crate3", "IT_CRATE", crates + Vec3f{ 0.2f, 0.34f, 0.05f }, 0.7f),
                   Place("Barrel1", "IT_BARREL", OnGround(-0.9f, 2.2f)),
                   Place("Barrel2", "IT_BARREL", OnGround(-1.25f, 2.15f)),
                   Place("Barrel3", "IT_BARREL", OnGround(1.3f, -4.4f)),
                   PlaceWithShadow("Bucket", "YARD_BUCKET", OnGround(-0.75f, 1.85f)),
                   PlaceWithShadow("Tree1", "YARD_TREE", OnGround(-3.8f, 3.4f)),
                   PlaceWithShadow("Tree2", "YARD_TREE", OnGround(4.2f, -3.9f), 2),
                   PlaceWithShadow("Tree3", "YARD_TREE", OnGround(-8, -1), 1),
                   PlaceWithShadow("Tree4", "YARD_TREE", OnGround(7.5f, 2), 4),
                   PlaceWithShadow("Lamp", "YARD_LAMP", lamp),
                   Place("Raft", "YARD_RAFT", PondPlace),
                   PlaceWithShadow("SwingFrame", "YARD_SWING_FRAME", swing),
                   PlaceWithShadow("Swing", "YARD_SWING", swing + Vec3f{ 0, SwingHeight, 0 }),
                   PlaceWithShadow("GateLeft", "YARD_GATE", { -hinge, 0, gate }),
                   PlaceWithShadow("GateRight", "YARD_GATE", { hinge, 0, gate }, K_Pi),
                   Place("GateVolume", "YARD_GATE_VOLUME", { 0, 0.4f, gate }),
                   Place("HillVolume", "YARD_HILL_VOLUME", { 0, 0, -8 }),
                   Place("SunShadows", "YARD_SHADOWS", Vec3f(-SunWay) * 20),
                   Place("LampLight", "YARD_LAMPLIGHT", lamp + Vec3f{ 0, 1.25f, 0 }),
                   Place("LampGlare", "YARD_GLARE", lamp + Vec3f{ 0, 1.27f, 0 }, K_Pi),
                   Place("Smoke", "YARD_SMOKE", ChimneyTop),
                   Place("Pollen", "YARD_POLLEN", { 0, 0.25f, 0 }),
                   Place("Midges", "YARD_MIDGES", PondPlace + Vec3f{ 0, 0.3f, 0 }),
    };
    writer::Node haze = Place("Haze", "YARD_HAZE", {});
    haze.Sons         = { lit };

    writer::World world;
    world.Nodes     = { haze, Place("Start_Base", "", { -4.7f, 0.8f, -4.7f }),
                        // Where up to four players begin.
                        Place("Plot1", "", OnGround(-3.4f, -2.8f)), Place("Plot2", "", OnGround(-2.4f, -3.4f)),
                        Place("Plot3", "", OnGround(-4.0f, -1.8f)), Place("Plot4", "", OnGround(-2.3f, -2.2f)) };
    world.Room      = { { -16, -2, -16 }, { 16, 8, 16 } };
    world.Warp      = "YARD_SKY";
    world.Anims     = AddYardMotion(file);
    world.SubLevels = {
        { .Name = HillName, .Id = HillId, .Kind = 2, .Area = { { -16, -16 }, { 16, -16 }, { 16, -HalfYard }, { -16, -HalfYard } } }
    };
    world.Library     = "HERO_LIBRARY";
    world.CameraZones = { "YARD_CAMERAS" };
    writer::AddWorld(file, "YARD", world);
    return file;
}

bool WriteYard(const std::string& folder)
{
    writer::BigFile hero;
    hero.Packed                     = true;
    const writer::Skeleton skeleton = AddHero(hero);
    return hero.SaveIndexed(folder + "/DATAS/HERO.DPC.STR") && MakeYard().Save(folder + "/WORLD/YARD.DPC")
        && WritePondScene(folder, skeleton) && WriteYardSound(folder);
}
