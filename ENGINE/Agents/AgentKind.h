#pragma once

#include <cstdint>

/// What an agent is to the game, which asks this in place of its class. The engine only keeps the word.
enum class AgentKind : uint32_t {
    GameAgent        = 0x1,
    Creature         = 0x2,
    Ally             = 0x4,  ///< enemies and players too
    Player           = 0x8,
    Breakable        = 0x10,
    GameLogic        = 0x20,
    MenuLogic        = 0x40,
    Collectable      = 0x80,
    HasBody          = 0x100,
    BallItem         = 0x200,
    Enemy            = 0x400,
    TimedPlatform    = 0x800,
    Scraper          = 0x1000,
    BodyPart         = 0x2000,
    LightVolume      = 0x4000,
    Cartridge        = 0x8000,
    CameraFxVolume   = 0x10000,
    DynamicItem      = 0x20000,
    ObjectAgent      = 0x40000,
    ExplodingSpawner = 0x80000,
    Scraped          = 0x200000,
    ReportingVolume  = 0x400000,
    FleeVolume       = 0x800000,
    Carriable        = 0x1000000,
    DetectVolume     = 0x4000000,  ///< also a ReportingVolume
    GroupZone        = 0x8000000,
    RidingBall       = 0x10000000,
    MissionVolume    = 0x20000000,
    Bumper           = 0x40000000,
    Repulses         = 0x80000000,
};
