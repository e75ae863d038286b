/*
 * Gives the yard its light: sun and ambient first, then a flare of one star and three rings, and
 * two small lights, for the barn's fire and the lamp. The names that AddSprite returns go into the
 * flare, so the sprites have to come before it.
 */
#include "Levels/Yard/YardParts.h"

#include "Craft/Pictures.h"
#include "Craft/Scenery.h"
#include "Levels/Yard/YardPlan.h"
#include "Pieces/Daylight.h"
#include "Writer/Effects.h"

void LightYard(Level& yard)
{
    LightLevel(yard, { .Sun = { 0.62f, 0.56f, 0.44f }, .Ambient = { 0.60f, 0.61f, 0.64f } });

    const Vec3f       lamp  = OnGround(LampPlace.x, LampPlace.y);
    const std::string glare = yard.AddSprite("GLARE_STAR", PaintGlare(), MaterialFlag::Additive);
    const std::string ring  = yard.AddSprite("GLARE_RING", PaintRing(), MaterialFlag::Additive);
    writer::AddFlare(yard.File, "LAMP_GLARE",
                     { .Spots = {
                           { glare, { 0.50f, 0.40f, 0.22f, 0.9f }, 0.22f, 0 },
                           { ring, { 0.40f, 0.25f, 0.15f, 0.10f }, 0.07f, 0.36f },
                           { ring, { 0.20f, 0.35f, 0.30f, 0.10f }, 0.04f, 0.62f },
                           { ring, { 0.25f, 0.25f, 0.45f, 0.08f }, 0.12f, 0.85f },
                       } });
    // Of the fire in the barn, through its gate.
    PutLight(yard, OnGround(HalfYard + 2.3f, BarnLane) + K_UpAxis * 0.3f,
             { .Color = { 0.7f, 0.38f, 0.12f }, .FadeStart = 0.4f, .Range = 1.2f });
    PutLight(yard, lamp + Vec3f{ 0, 1.25f, 0 }, { .Color = { 0.3f, 0.2f, 0.08f }, .FadeStart = 0.3f, .Range = 1.7f });
    // The glare hangs 0.02 above the lamp's light, and both are measured from the ground at
    // LampPlace, so they move together.
    yard.Put("LAMP_GLARE", lamp + Vec3f{ 0, 1.27f, 0 }, K_Pi);
}
