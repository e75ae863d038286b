#pragma once

#include "Interface/Canvas.h"

/// Sizes and colours that all dialogs share. Units of the virtual screen.
namespace DialogLook {

inline constexpr float Padding      = 22;  ///< inside the panel
inline constexpr float Gap          = 10;  ///< between frames and buttons
inline constexpr float TitleGap     = 14;  ///< below the title, with a rule in it
inline constexpr float ScreenMargin = 10;
inline constexpr float TitleScale   = 1.5f;
inline constexpr float DetailScale  = 0.75f;
inline constexpr float RowHeight    = 29;
inline constexpr float DetailHeight = 16;
inline constexpr float TextInset    = 16;  ///< of a text that stands at a side of its row
inline constexpr float ValueWidth   = 140;
inline constexpr float PictureSize  = 120;
inline constexpr float ArrowSize    = 13;  ///< at both sides of a value
inline constexpr float BarHeight    = 7;
inline constexpr float ReadingWidth = 480;  ///< of a panel with much to read
inline constexpr float SheetWidth   = 245;  ///< of a player's keys
inline constexpr float AsideWidth   = 260;  ///< of the panel beside them

inline constexpr Color4f TitleColor    = Colors::Gold;
inline constexpr Color4f SelectedColor = Colors::White;
inline constexpr Color4f ButtonColor{ 0.76f, 0.75f, 0.82f, 1 };
inline constexpr Color4f DisabledColor{ 0.4f, 0.39f, 0.48f, 1 };

}  // namespace DialogLook
