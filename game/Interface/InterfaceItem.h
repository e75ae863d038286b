#pragma once

#include "Interface/Drawing2D.h"

#include <string>

class InterfacePage;

/// A picture on a page, with a text over it.
struct InterfaceItem {
    void   SetBox(float x, float y, float width, float height) { Box = { x, y, width, height }; }
    Rect2D GetRect() const;  ///< on the virtual screen
    void   Draw() const;     ///< nothing while it is hidden

    const InterfacePage* Page        = nullptr;
    int                  Id          = 0;
    int                  BitmapIndex = -1;  ///< of the HUD's stock bitmaps
    Handle_K             Icon{};            ///< goes before the stock bitmap
    Color4f              Color = Colors::Neutral;
    Rect2D               Box{};  ///< shares of the page
    bool                 Hidden = false;

    int                TextId    = -1;
    const std::string* Text      = nullptr;  ///< drawn when there is no id; usually the page's own
    Color4f            TextColor = Colors::White;
    float              TextScale = 1;
};
