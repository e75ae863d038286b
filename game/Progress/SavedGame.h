#pragma once

#include "Progress/GameOptions.h"
#include "Progress/LevelAdvancement_G.h"
#include "Progress/PlayerLife.h"
#include "Progress/PurchaseCatalogue.h"
#include "Progress/SaveImage.h"

#include <optional>

/// All that a save holds, apart from the running game: an image is read whole before anything changes.
///
/// Stored in this order, each followed by the separator F0 F0 F0 F0: length, time, play record, shop, settings, class marks,
/// life, best results, levels, position, things, texts, hunts, what is done. Nothing says how many levels and missions there are: the level
/// list does. Older saves end before one of the last four; without the things they have marks by their order instead.
struct SavedGame {
    /// One in which nothing was done yet.
    static SavedGame MakeNew();

    /// None when the sections are longer than an image allows.
    std::optional<SaveImage> Write() const;
    /// None for an image that isn't sealed, or whose sections don't fit the level list. Values come back within their limits.
    static std::optional<SavedGame> Read(const SaveImage& image);

    void SetTime(const platform::Date& now);

    /// Of all levels, in their order: the missions whose best results are saved.
    static std::vector<MissionRecord*> GetRankedMissions();

    struct Settings {
        GameOptions Options;
        int         SoundOutput = 0;
        bool        Vibrations  = true;
        int         Language    = 0;
    };
    struct Mission {
        int     PlayCount     = 0;
        bool    Won           = false;
        int     LevelSuccess  = 0;
        bool    Started       = false;
        uint8_t DefaultStatus = 0;
        uint8_t Found = 0, Hidden = 0;  ///< of a hunt
    };
    struct Level {
        std::vector<Mission>                            Missions;
        MarksByOrder                                    Older;
        std::vector<LevelAdvancement_G::SavedTransform> Transforms;
        ThingMarks                                      Collected, Broken, Kills, Done;
    };
    using BestResults = decltype(MissionRecord::Best);

    platform::Date           Time{};
    uint8_t                  TimeOrder = 0;  ///< among games that were saved in the same second
    PlayRecord               Play;
    PurchaseCatalogue::Saved Shop;
    Settings                 Chosen;
    std::vector<ClassMark>   Collectables, Carriables;
    std::vector<int>         TextsTold;
    PlayerLife               Life;
    std::vector<BestResults> Results;  ///< one for each ranked mission
    std::vector<Level>       Levels;
    Vec3f                    Position;
    Quat                     Rotation;
};
