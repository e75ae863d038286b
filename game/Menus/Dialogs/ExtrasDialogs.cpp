// The shop and the movies.

#include "Flow/ScriptManager_G.h"
#include "Interface/Words.h"
#include "Kernel/Console_K.h"
#include "Menus/Dialog_G.h"
#include "Menus/Dialogs/Dialogs.h"
#include "Menus/MenuManager_G.h"
#include "Progress/GameDefinitions.h"
#include "Progress/GameMgr_G.h"

namespace {

std::string DescribePoints()
{
    return std::string(GetWords(TextId::Points)) + ": " + std::to_string(ScriptMgr().GameMgr->Shop.Points);
}

/// The games or the bonuses. Whatever changes here is saved at once: a game that is launched never comes back to it.
class Dialog_SHOP : public Dialog_G {
public:
    Dialog_SHOP(MenuManager_G& menus, bool sellsBonuses) : Dialog_G(menus, "SHOP"), SellsBonuses(sellsBonuses) {}

private:
    void Build() override
    {
        SetTitle(SellsBonuses ? TextId::Bonuses : TextId::Games);
        AddText(DescribePoints());
        for (const PurchaseEntry& entry : Game.Shop.Entries) {
            if ((entry.Kind == PurchaseKind::Cheat) != SellsBonuses)
                continue;
            const std::string title = SellsBonuses ? std::string(GetWords(entry.NameText)) : GetMissionTitle(*entry.GetRecord());
            AddButton(title, [this, id = entry.Id, kind = entry.Kind] { Choose(*Game.Shop.Find(id, kind)); }).Value =
                entry.IsOwned() ? std::string(GetWords(SellsBonuses ? TextId::On : TextId::Play)) : std::to_string(entry.Price);
        }
        AddBackButton();
    }

    void Choose(PurchaseEntry& entry)
    {
        if (entry.IsOwned() && !SellsBonuses) {
            PurchaseCatalogue::Launch(entry);
            return Menus.Finish();
        }
        if (entry.IsOwned())
            Game.Shop.GiveBack(entry);
        else if (!Game.Shop.Buy(entry))
            return Refuse();
        Game.UpdateBonuses();
        SavePartOfGame(Menus, SavePart::Shop);
    }

    GameMgr_G& Game = *ScriptMgr().GameMgr;
    bool       SellsBonuses;
};

class Dialog_MOVIES : public Dialog_G {
public:
    explicit Dialog_MOVIES(MenuManager_G& menus) : Dialog_G(menus, "MOVIES") {}

private:
    void Build() override
    {
        SetTitle(TextId::Movies);
        for (const std::string& movie : ScriptMgr().Definitions->MovieMenus)
            AddButton(movie, [movie] { gData.Cons->Interpret("ChoosePlayMovie %s", movie.c_str()); });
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
