#pragma once

#include "Base/Name_K.h"
#include "Progress/GameOptions.h"

#include <array>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

struct MissionRecord;

enum class PurchaseKind : int { Dream, Cooking, Slide, Cheat };

struct PurchaseEntry {
    /// What costs nothing is everybody's. A bonus that is owned is on.
    bool           IsOwned() const { return State != 0 || Price == 0; }
    MissionRecord* GetRecord() const;
    std::string    FormatPrice() const;  ///< "40 points"

    Name_K       Id       = 0;
    PurchaseKind Kind     = PurchaseKind::Dream;
    int          Price    = 0;
    int          Mission  = 0;   ///< reference of its record; 0 for a bonus
    int          NameText = -1;  ///< of a bonus
    uint8_t      State    = 0;
};

/// The shop: the player's points, and the games and bonuses that they buy.
class PurchaseCatalogue {
public:
    static constexpr size_t MaxEntries = 120;

    // What play earns.
    static constexpr uint32_t PointsForMission = 10;  ///< won for the first time
    static constexpr uint32_t PointsForStar    = 1;
    static constexpr uint32_t PointsForBestRun = 5;  ///< against the clock of a slide, or the cook's own time
    void                      AddPoints(uint32_t points);
    /// They don't belong to progress that may be lost.
    void AddSavedPoints(uint32_t points);
    /// Whatever was earned, and owed.
    void SetPoints(int points);
    int  GetBalance() const { return static_cast<int>(Points) - Owed; }

    void Reset();  ///< no points, nothing owned

    PurchaseEntry* Find(Name_K id, PurchaseKind kind);
    GameBonuses    GetBonuses() const;

    /// What is owned costs nothing any more.
    bool CanPay(const PurchaseEntry& entry) const { return entry.IsOwned() || Points >= static_cast<uint32_t>(entry.Price); }
    /// False without the points, and for what is owned already.
    bool Buy(PurchaseEntry& entry);
    /// A bonus is switched off, and its points come back.
    void GiveBack(PurchaseEntry& entry);
    void BuyAll();  ///< every game, for nothing

    /// The game begins when the menu closes. Without a character, it is the first one's.
    static void Launch(const PurchaseEntry& entry, std::string_view character = {});

    /// What a saved game holds of it.
    struct Saved {
        int                             Points = 0;  ///< below 0: owed
        std::array<uint8_t, MaxEntries> States{};
    };
    Saved SaveAll() const;    ///< with the progress that has earned the points
    Saved SaveAlone() const;  ///< points of progress that isn't saved aren't, either; what they have paid for is owed
    void  CountAsSaved() { SavedPoints = GetBalance(); }
    void  Load(const Saved& saved);
    void  ForgetUnsaved() { Load(SaveAlone()); }  ///< the progress that has earned such points is lost

    uint32_t                   Points = 0;
    std::vector<PurchaseEntry> Entries;           ///< the games level by level, then the bonuses in their order
    const MissionRecord*       Played = nullptr;  ///< the game that was begun from its page: it ends there, too

private:
    int Owed        = 0;  ///< the next points that come pay for it
    int SavedPoints = 0;  ///< what is left of those from saved progress; below 0: owed
};

/// Enters every mission that has a price, and the bonuses. What was owned stays so. False when they don't all fit.
bool Purchase_BuildCatalogue(PurchaseCatalogue& catalogue);
