// The shop and the movies.

#include "Flow/Lines.h"
#include "Flow/ScriptManager_G.h"
#include "Interface/Words.h"
#include "Kernel/Console_K.h"
#include "Menus/Dialog_G.h"
#include "Menus/Dialogs/Dialogs.h"
#include "Menus/MenuManager_G.h"
#include "Progress/GameDefinitions.h"
#include "Progress/GameMgr_G.h"
#include "Progress/MissionRecord.h"

namespace {

// Sells games and bonuses for points, lists the movies, and builds the menu that leads to these
// pages. Each dialog fills itself in Build, and its buttons carry what a press does. In the shop a
// press goes to Choose, which refuses, launches, gives back or asks; Trade then changes the shop,
// and after that the bonuses and the save. The functions at the end put the menu on the stack
// before a page, so that the page lies above it.
std::string DescribePoints()
{
    return std::string(GetWords(TextId::Points)) + ": " + std::to_string(ScriptMgr().GameMgr->Shop.Points);
}

/// The games or the bonuses. Whatever changes here is saved at once.
class Dialog_SHOP : public Dialog_G {
public:
    /// With the game that was played last selected.
    Dialog_SHOP(MenuManager_G& menus, bool sellsBonuses, const MissionRecord* played = nullptr)
        : Dialog_G(menus, "SHOP"), SellsBonuses(sellsBonuses), Played(played)
    {
    }

private:
    void Build() override
    {
        SetTitle(SellsBonuses ? TextId::Bonuses : TextId::Games);
        AddText(DescribePoints());
        // A refusal lasts only as long as its button stays selected. Refused at button 4, TooDear
        // is 4 and the red text shows; once 5 is selected, 4 differs from it and the next Build
        // goes back to the white one.
        if (TooDear != Selected)
            TooDear = -1;
        const bool isTooDear = TooDear >= 0;
        AddText(GetWords(isTooDear ? TextId::TooFewPoints : TextId::HowToEarn), isTooDear ? Colors::Red : Colors::White);
        if (!Game.GetCurrentSaveSlot())
            AddText(GetWords(TextId::PurchasesUnsaved));
        // Cheats go to the page of bonuses, every other kind to the page of games.
        for (const PurchaseEntry& entry : Game.Shop.Entries)
            if ((entry.Kind == PurchaseKind::Cheat) == SellsBonuses)
                AddEntry(entry);
        AddBackButton();
    }

    std::string GetTitleOf(const PurchaseEntry& entry) const
    {
        return SellsBonuses ? std::string(GetWords(entry.NameText)) : GetMissionTitle(*entry.GetRecord());
    }

    void AddEntry(const PurchaseEntry& entry)
    {
        // The button isn't added yet, so the present count is the index that it will get: after
        // two entries, 2. Played is cleared so that later Builds leave the player's own choice
        // alone.
        if (Played && entry.GetRecord() == Played) {
            Selected = static_cast<int>(GetButtons().size());
            Played   = nullptr;
        }
        Button_G& button  = AddButton(GetTitleOf(entry), [this, id = entry.Id, kind = entry.Kind] { Choose(*Game.Shop.Find(id, kind)); });
        button.Value      = entry.IsOwned() ? std::string(GetWords(SellsBonuses ? TextId::On : TextId::Play)) : entry.FormatPrice();
        // Both texts are found by counting on from a base, so they must stand in the same order as
        // the bonus names and the mission types.
        button.Detail     = GetWords(SellsBonuses ? entry.NameText + TextId::BonusEffects
                                                  : TextId::FirstMissionLook + static_cast<int>(entry.GetRecord()->Type));
        button.OutOfReach = !Game.Shop.CanPay(entry);
    }

    void Choose(PurchaseEntry& entry)
    {
        // This comes before the question of ownership, so CanPay must hold for owned entries too,
        // or they could be neither launched nor given back.
        if (!Game.Shop.CanPay(entry)) {
            TooDear = Selected;
            return Refuse();
        }
        if (entry.IsOwned() && SellsBonuses)
            return Trade(entry);
        if (entry.IsOwned()) {
            PurchaseCatalogue::Launch(entry);
            Game.Shop.Played = entry.GetRecord();
            return Menus.Finish();
        }
        // The question keeps a reference to the entry, which must therefore stay in its place
        // until the answer.
        OpenQuestion(Menus, TextId::AskToBuy, GetTitleOf(entry) + ": " + entry.FormatPrice(), [this, &entry] { Trade(entry); });
    }

    void Trade(PurchaseEntry& entry)
    {
        // Only a bonus gets here when owned, as Choose launches an owned game instead.
        if (entry.IsOwned())
            Game.Shop.GiveBack(entry);
        else
            Game.Shop.Buy(entry);
        Game.UpdateBonuses();
        SavePartOfGame(Menus, SavePart::Shop);
    }

    GameMgr_G&           Game = *ScriptMgr().GameMgr;
    bool                 SellsBonuses;
    const MissionRecord* Played;
    int                  TooDear = -1;  ///< the button that was refused, until another is selected
};

class Dialog_MOVIES : public Dialog_G {
public:
    explicit Dialog_MOVIES(MenuManager_G& menus) : Dialog_G(menus, "MOVIES") {}

private:
    void Build() override
    {
        SetTitle(TextId::Movies);
        for (const std::string& movie : ScriptMgr().Definitions->MovieMenus)
            AddButton(movie, [movie] { gData.Cons->InterpretLine(Lines::ChoosePlayMovie(movie)); });
        AddBackButton();
    }
};

class Dialog_EXTRAS : public Dialog_G {
public:
    explicit Dialog_EXTRAS(MenuManager_G& menus) : Dialog_G(menus, "EXTRAS") { Width = NarrowWidth; }

private:
    void Build() override
    {
        SetTitle(TextId::Extras);
        AddText(DescribePoints());
        AddButton(TextId::Games, [this] { Menus.Open<Dialog_SHOP>(false); });
        AddButton(TextId::Bonuses, [this] { Menus.Open<Dialog_SHOP>(true); });
        if (!ScriptMgr().Definitions->MovieMenus.empty())
            AddButton(TextId::Movies, [this] { Menus.Open<Dialog_MOVIES>(); });
        AddBackButton();
    }
};

}  // namespace

void OpenExtras(MenuManager_G& menus)
{
    menus.Open<Dialog_EXTRAS>();
}

void OpenGames(MenuManager_G& menus, const MissionRecord& played)
{
    OpenExtras(menus);
    menus.Open<Dialog_SHOP>(false, &played);
}

void OpenMovies(MenuManager_G& menus)
{
    OpenExtras(menus);
    menus.Open<Dialog_MOVIES>();
}
