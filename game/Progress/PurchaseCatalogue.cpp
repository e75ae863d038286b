/*
 * Runs the shop: what is for sale, what is owned and the points to pay with.
 * Purchase_BuildCatalogue collects the games of all levels and then the cheats into Entries, on
 * which buying, giving back, starting and saving work. Points is what can be spent now, while
 * SavedPoints is the balance that SaveAlone stores; it may fall below zero, and SetPoints turns
 * such a debt into Owed. States are saved by position, so the catalogue has to be built before a
 * save is loaded.
 */
#include "Progress/PurchaseCatalogue.h"

#include "Flow/LevelAgent_G.h"
#include "Flow/Lines.h"
#include "Flow/ScriptManager_G.h"
#include "Interface/Fade.h"
#include "Interface/Words.h"
#include "Missions/MissionManager_G.h"
#include "Progress/LevelAdvancement_G.h"
#include "Progress/LevelData_G.h"
#include "Vocabulary/Texts.h"

#include <algorithm>
#include <optional>

namespace {

// Two amounts of this size still add up within an int, 1,999,999,998 at most.
constexpr int MostPoints = 999'999'999;

struct BonusRow {
    Name_K Id;
    int    Price;
    int    NameText;
    // Points to the flag in GameBonuses that owning this row turns on.
    bool GameBonuses::*Switch;
};

// clang-format off
constexpr BonusRow BonusRows[] = {
    { K_NameCrc("CHEATWRATH"),   80,  TextId::BonusWrath,            &GameBonuses::EnemyContact     },
    { K_NameCrc("CHEATSTEALTH"), 80,  TextId::BonusStealth,          &GameBonuses::HumanMode        },
    { K_NameCrc("CHEATSPEED"),   30,  TextId::BonusFastGame,         &GameBonuses::FastGame         },
    { K_NameCrc("CHEATATTACK"),  100, TextId::BonusAttackProtection, &GameBonuses::AttackProtection },
    { K_NameCrc("CHEATENERGY"),  150, TextId::BonusEnergyProtection, &GameBonuses::EnergyProtection },
    { K_NameCrc("CHEATJUMP"),    10,  TextId::BonusJumpSound,        &GameBonuses::JumpSound        },
    { K_NameCrc("CHEATPUNCH"),   10,  TextId::BonusOtherPunch,       &GameBonuses::OtherPunch       },
};
// clang-format on

std::optional<PurchaseKind> GetKindOfGame(MissionType type)
{
    using enum MissionType;
    switch (type) {
    case Dream: return PurchaseKind::Dream;
    case Glissade: return PurchaseKind::Slide;
    case WiiFish:
    case WiiWash:
    case WiiCrepe:
    case CookingCake:
    case CookingSoup:
    case CookingSoupYesNo:
    case CuttingPotatoes:
    case CookingMorventi:
    case MorventiMaking:
    case PreMorventiMaking:
    case CookingPlate: return PurchaseKind::Cooking;
    // Missions of other types aren't sold.
    default: return {};
    }
}

void AddGames(const LevelData_G& level, std::vector<PurchaseEntry>& entries)
{
    for (const MissionRecord& mission : level.GetAdvancement().Missions) {
        const std::optional<PurchaseKind> kind = GetKindOfGame(mission.Type);
        // FirstParameter is the price and -1 by default, which means not for sale. A price of 0 is
        // let through.
        if (!kind || mission.FirstParameter < 0)
            continue;
        // The hashed name depends on the level, type and number, not on the place in the list, so
        // an entry can be found again after the catalogue is rebuilt.
        const std::string name = level.Code + "_" + GetMissionTypeEntry(mission.Type).Name + std::to_string(mission.Index + 1);
        entries.push_back({ .Id = K_NameCrc(name), .Kind = *kind, .Price = mission.FirstParameter, .Mission = mission.GetReference() });
    }
}

}  // namespace

std::string PurchaseEntry::FormatPrice() const
{
    return std::to_string(Price) + " " + std::string(GetWords(TextId::InPoints));
}

MissionRecord* PurchaseEntry::GetRecord() const
{
    return MissionRecord::FromReference(Mission);
}

void PurchaseCatalogue::AddPoints(uint32_t points)
{
    // New points pay off the debt first: with 30 owed, 100 points leave no debt and add 70 to
    // Points.
    const uint32_t paid = std::min(points, static_cast<uint32_t>(Owed));
    Owed -= static_cast<int>(paid);
    // Added in 64 bits, so that the sum can't wrap around before it is capped.
    Points = static_cast<uint32_t>(std::min<uint64_t>(uint64_t{ Points } + points - paid, MostPoints));
}

void PurchaseCatalogue::AddSavedPoints(uint32_t points)
{
    AddPoints(points);
    // The full amount goes in here, since a debt is already the negative part of SavedPoints: -30
    // and 100 make 70, just what AddPoints leaves to spend.
    SavedPoints = std::min(SavedPoints + static_cast<int>(points), MostPoints);
}

void PurchaseCatalogue::SetPoints(int points)
{
    // 200 gives 200 points and no debt; -50 gives 0 points and 50 owed.
    SavedPoints = std::clamp(points, -MostPoints, MostPoints);
    Points      = static_cast<uint32_t>(std::max(SavedPoints, 0));
    Owed        = std::max(-SavedPoints, 0);
}

void PurchaseCatalogue::Reset()
{
    Load({});
}

PurchaseEntry* PurchaseCatalogue::Find(Name_K id, PurchaseKind kind)
{
    // The pointer returned leads into Entries and is no longer valid once the catalogue is
    // rebuilt.
    const auto found = std::ranges::find_if(Entries, [=](const PurchaseEntry& entry) { return entry.Id == id && entry.Kind == kind; });
    return found != Entries.end() ? &*found : nullptr;
}

GameBonuses PurchaseCatalogue::GetBonuses() const
{
    GameBonuses bonuses;
    for (const BonusRow& row : BonusRows) {
        const auto entry    = std::ranges::find(Entries, row.Id, &PurchaseEntry::Id);
        // A bonus whose entry isn't in the catalogue is off.
        bonuses.*row.Switch = entry != Entries.end() && entry->IsOwned();
    }
    return bonuses;
}

bool PurchaseCatalogue::Buy(PurchaseEntry& entry)
{
    // Points is unsigned and would wrap around below zero, so the price has to be checked before
    // it is taken off.
    if (entry.IsOwned() || !CanPay(entry))
        return false;
    Points -= static_cast<uint32_t>(entry.Price);
    // This can go below zero, because points from AddPoints alone can be spent but aren't in
    // SavedPoints. With 100 to spend, 20 of them saved, a price of 80 leaves Points at 20 and
    // SavedPoints at -60, and loading that makes 60 owed.
    SavedPoints = std::max(SavedPoints - entry.Price, -MostPoints);
    entry.State = 1;
    return true;
}

void PurchaseCatalogue::GiveBack(PurchaseEntry& entry)
{
    // The price comes back only for an owned entry, so giving back twice pays once.
    if (entry.IsOwned())
        AddSavedPoints(static_cast<uint32_t>(entry.Price));
    entry.State = 0;
}

void PurchaseCatalogue::BuyAll()
{
    // Cheats are left out, as owning them would switch on their bonuses. No points are taken.
    for (PurchaseEntry& entry : Entries)
        if (entry.Kind != PurchaseKind::Cheat)
            entry.State = 1;
}

void PurchaseCatalogue::Launch(const PurchaseEntry& entry, std::string_view character)
{
    ScriptManager_G&         scripts = ScriptMgr();
    MissionRecord* const     mission = entry.GetRecord();
    const LevelData_G* const level   = scripts.FindLevelOfMission(mission);
    // Without a level nothing is queued; the mission is dereferenced only after this test.
    if (!level)
        return;

    const PlayMode mode = scripts.MissionMgr->GetPlayMode();
    // From the story the game is started as an extra; any other mode is kept.
    scripts.MissionMgr->BeginReplay(mode == PlayMode::Story ? PlayMode::Extra : mode, *mission);
    scripts.LevelAgent->MenuExitLines[0] = Lines::PlayLevel(level->Code, character);
    scripts.LevelAgent->QueueAtLevelStart(Lines::StartMissionVolume(mission));
    Fade::Out(Fade::MenuTime);
}

PurchaseCatalogue::Saved PurchaseCatalogue::SaveAll() const
{
    Saved saved  = SaveAlone();
    // Same states as SaveAlone, but with the balance in place of SavedPoints.
    saved.Points = GetBalance();
    return saved;
}

PurchaseCatalogue::Saved PurchaseCatalogue::SaveAlone() const
{
    Saved saved{ SavedPoints };
    // States are written in the order of Entries without their ids, so Load gives them back
    // correctly only to a catalogue in the same order.
    std::ranges::transform(Entries, saved.States.begin(), &PurchaseEntry::State);
    return saved;
}

void PurchaseCatalogue::Load(const Saved& saved)
{
    SetPoints(saved.Points);
    for (size_t i = 0; i < Entries.size(); ++i)
        Entries[i].State = saved.States[i];
}

bool Purchase_BuildCatalogue(PurchaseCatalogue& catalogue)
{
    std::vector<PurchaseEntry> entries;
    for (const HandleTo<LevelData_G> level : ScriptMgr().Levels)
        AddGames(*level.Get(), entries);
    for (const BonusRow& row : BonusRows)
        entries.push_back({ .Id = row.Id, .Kind = PurchaseKind::Cheat, .Price = row.Price, .NameText = row.NameText });

    // Measured before the cut, so that the caller hears of dropped entries. The cheats come last
    // and are the first to go.
    const bool fits = entries.size() <= PurchaseCatalogue::MaxEntries;
    entries.resize(std::min(entries.size(), PurchaseCatalogue::MaxEntries));
    // Takes over the states from the old entries, which has to happen before they are replaced
    // below. Entries that are new keep their default state.
    for (PurchaseEntry& entry : entries)
        if (const PurchaseEntry* const known = catalogue.Find(entry.Id, entry.Kind))
            entry.State = known->State;
    catalogue.Entries = std::move(entries);
    return fits;
}
