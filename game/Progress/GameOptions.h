#pragma once

#include <array>
#include <cstdint>

enum class Difficulty : int { Beginner, Easy, Normal, Hard, Nightmare };
inline constexpr int DifficultyCount = 5;

enum class ScreenFormat : int { Standard, Wide };  ///< 4:3 and 16:9

/// What the player has chosen. Whatever must reach a device is changed through GameMgr_G.
struct GameOptions {
    static constexpr int MaxLevel     = 16;  ///< volumes and the brightness run from 0 to this
    static constexpr int FastestMouse = MaxLevel / 2;

    ScreenFormat                      Format         = ScreenFormat::Standard;
    int                               MusicVolume    = 12;
    int                               EffectsVolume  = 12;
    int                               DialogueVolume = 12;
    int                               Brightness     = MaxLevel;
    int                               ScreenPosX     = 0;
    int                               ScreenPosY     = 0;
    bool                              Subtitles      = true;
    bool                              InvertY        = false;  ///< the camera's
    int8_t                            MouseSpeed     = 0;      ///< 0 as the machine's settings say, -FastestMouse to FastestMouse
    Difficulty                        Mode           = Difficulty::Normal;
    std::array<bool, DifficultyCount> OpenedDifficulties{ false, true, true, true, true };
    std::array<uint8_t, 4>            NewGameMarks{};  ///< only kept, and cleared by a new game
};

/// What the shop's bonuses switch on.
struct GameBonuses {
    bool EnemyContact     = false;  ///< the hero's touch defeats enemies
    bool HumanMode        = false;  ///< guards don't catch him
    bool FastGame         = false;  ///< time runs one and a half times as fast
    bool AttackProtection = false;  ///< enemies don't hurt
    bool EnergyProtection = false;  ///< being hurt costs no life
    bool JumpSound        = false;
    bool OtherPunch       = false;
};
