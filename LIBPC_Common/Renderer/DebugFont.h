#pragma once

#include <cstddef>
#include <span>

/// The built-in font of debug texts: 16 x 16 cells of 8 x 8 pixels, one for each Windows-1252 character.
constexpr int DebugGlyphSize = 8;
constexpr int DebugFontSize  = 16 * DebugGlyphSize;

/// Writes it into a picture of 16-bit pixels: white where there is ink.
void DrawDebugFont(std::span<std::byte> pixels);

bool HasDebugGlyph(unsigned char character);
