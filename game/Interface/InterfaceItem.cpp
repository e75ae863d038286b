/*
 * Places an item within its page and draws it through the page's owner, the picture first and any
 * text over it, so both Page and its Owner must be set.
 */
#include "Interface/InterfaceItem.h"

#include "Flow/ScriptManager_G.h"
#include "Interface/GlobalInGameDatas_G.h"
#include "Interface/InGamePlayer_G.h"

Rect2D InterfaceItem::GetRect() const
{
    return Page->GetRect().Part(Box);
}

void InterfaceItem::Draw() const
{
    if (Hidden)
        return;
    const Handle_K picture = Icon.IsValid() ? Icon : ScriptMgr().Hud->GetStockBitmap(BitmapIndex);
    Page->Owner->DrawSprite({ .Icon = picture, .Box = GetRect(), .Depth = BackDepth, .Color = Color });
    if (TextId >= 0 || Text) {
        // With an id alone, Text may be null.
        const std::string_view text = Text ? std::string_view(*Text) : std::string_view();
        Page->Owner->DrawText({ .Id = TextId, .Text = text, .Box = GetRect(), .Color = TextColor, .Scale = TextScale });
    }
}
