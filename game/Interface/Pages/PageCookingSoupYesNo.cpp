/*
 * Sets up the shared pot page with its own mission type, filling speed and places.
 */
#include "Interface/Pages/PageCookingSoupYesNo.h"

#include "Vocabulary/MissionType.h"

namespace {

constexpr float FillingSpeed = 0.3f;

}  // namespace

PageCookingSoupYesNo::PageCookingSoupYesNo() : PotGamePage(MissionType::CookingSoupYesNo, FillingSpeed) {}

void PageCookingSoupYesNo::SetOwner(InGamePlayer_G& owner)
{
    // Comes first, as Item can only find what has been added.
    PotGamePage::SetOwner(owner);
    Item(Frame).BitmapIndex = PlainBitmap;
    Item(Frame).SetBox(0.625f, 0.0625f, 0.15f, 0.1995f);
    Item(Wanted).SetBox(0.645f, 0.091f, 0.11f, 0.1463f);
    Item(GaugeTop).SetBox(0.839f, 0.58f, 0.09f, 0.12f);
}
