/*
 * Assembles the level on one Level object that is handed through the building steps.
 * BuildYardScenery registers materials, particles, sounds and named shapes first, then builds the
 * fixed scenery, plants it and sets up the parts that move. WriteYard runs that on a fresh level,
 * adds light, hill, furniture, air and music, and only then saves.
 */
#include "Levels/Yard/Yard.h"

#include "Craft/Scenery.h"
#include "Levels/Story.h"
#include "Levels/Yard/Hill.h"
#include "Levels/Yard/YardCountry.h"
#include "Levels/Yard/YardLawn.h"
#include "Levels/Yard/YardMeadow.h"
#include "Levels/Yard/YardParts.h"
#include "Levels/Yard/YardPlan.h"
#include "Levels/Yard/YardThings.h"
#include "Levels/Yard/YardWalls.h"
#include "Pieces/Ambience.h"
#include "Pieces/Greenery.h"
#include "Pieces/Waypoints.h"

void BuildYardScenery(Level& yard)
{
    AddFarHillsMaterial(yard);
    AddThatch(yard);
    AddYardParticles(yard);
    AddYardSounds(yard.File);
    // Each shape here also serves as its own shadow and is passed twice; the tree gets a separate
    // one. PutWithShadow asks for these names further down.
    for (const auto& [name, shape] : { std::pair{ "SWING_FRAME", MakeSwingFrame() },
                                       { "SWING", MakeSwing() },
                                       { "GATE", MakeGateWing() },
                                       { "BUCKET", MakeBucket() },
                                       { "LAMP", MakeLamp() } })
        AddWithShadow(yard, name, shape, shape);
    AddWithShadow(yard, "TREE", MakeTree(), MakeTreeShadow());
    writer::AddSurface(yard.File, "POND", MakeWater());

    for (const Shape& part :
         { MakeGround(), MakeWalls(), MakeHouse(), Unsolid(MakeFarHills()), Unsolid(MakePath()), Unsolid(MakeMeadow()) })
        yard.Build(part);
    for (const Shape& stones : MakeShore())
        BuildInPlace(yard, stones);
    yard.Build(MakeBarn(), OnGround(HalfYard + 1.35f, BarnLane), K_Pi / 2);
    yard.Put("POND", { PondPlace.x, WaterLevel, PondPlace.z });
    PutWithShadow(yard, "BUCKET", OnGround(StepsWidth.x - 0.11f, StepsEdge - 0.11f));  // in the corner, out of his way
    PutWithShadow(yard, "LAMP", OnGround(LampPlace.x, LampPlace.y));
    // The three numbers are x, z and heading, not a point: the height comes from OnGround.
    for (const auto& [x, z, heading] : { Vec3f{ -3.8f, 3.4f, 0 }, { 4.2f, -3.9f, 2 }, { -7.6f, -2.4f, 1 }, { 7.5f, 2, 4 } })
        PutWithShadow(yard, "TREE", OnGround(x, z), heading);

    DressWalls(yard);
    PutFarHedges(yard);
    PutClover(yard, IsOnLawn);
    TreadTrails(yard);
    PlantGarden(yard);
    PutMeadow(yard);

    const Vec3f swing = OnGround(SwingPlace.x, SwingPlace.y);
    PutWithShadow(yard, "SWING_FRAME", swing);
    // Two movements are stacked: the wind moves the beam's mark, and the swing hung on that mark
    // has its own animation for the push, so neither replaces the other.
    const Spot beam = Spot(yard).Mark("SWING_BEAM", swing + Vec3f{ 0, SwingHeight, 0 });
    beam.Animate(SwingInTheWind());
    // Whoever leaps up to it sets it going.
    PutEvent(yard, swing + K_UpAxis * 0.28f, { 0.45f, 0.6f, 0.3f }, 0, { PutWithShadow(beam, "SWING", {}).Animate(SwingWhenPushed()) })
        .Define("ALWAYS_ACTIVE");
    yard.Build(MakeRaft(), PondPlace).Named("Raft").Animate(FloatOnPond());

    // The wings mirror each other: the left turns from 0 to 1.75, the right from pi to pi - 1.75,
    // about 100 degrees each. Both animations go into one volume, which works them together.
    constexpr float   hinge = GateHalf - 0.11f, wide = 1.75f;
    const std::string left  = PutWithShadow(yard, "GATE", { -hinge, 0, GateLine }).Animate(OpenGate(0, wide));
    const std::string right = PutWithShadow(yard, "GATE", { hinge, 0, GateLine }, K_Pi).Animate(OpenGate(K_Pi, K_Pi - wide));
    yard.PutVolume({ .Boxes = { { {}, { GateHalf, 0.5f, GateReach } } }, .Anims = { left, right } }, { 0, 0.4f, GateLine })
        .Define("CONDITION_OBJECT;HIDE_" + Story::YardPlums.IsRunning());

    yard.Put("YARD_SMOKE", ChimneyTop);
    yard.Put("YARD_POLLEN", { 0, 0.25f, 0 });
    yard.Put("YARD_MIDGES", PondPlace + Vec3f{ 0, 0.3f, 0 });
    PutAir(yard, PondPlace, Air::Water, 1);
    yard.World.Room = { { -64, -2, -16 }, { 16, 8, 16 } };  // up to the inn
}

bool WriteYard(const std::string& folder)
{
    Level yard("YARD");
    BuildYardScenery(yard);
    LightYard(yard);
    AddHill(yard);
    FurnishYard(yard);
    PutAir(yard, Air::Wind, 0.6f);
    PutAir(yard, Air::Birdsong, 0.7f);
    yard.Declare("AddMUSIC % YARD");
    // The sound is written only once the level is saved; if it then fails, the level is already
    // written although the result is false.
    return yard.Save(folder) && WriteYardSound(folder);
}
