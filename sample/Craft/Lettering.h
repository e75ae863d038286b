#pragma once

#include "Base/Maths_K.h"

#include <string>
#include <string_view>
#include <vector>

/// Words in the game's own hand: round letters drawn with one round pen.
///
/// Its units run to the right and up from the base line. Capitals are 70 high, and all of a line lies between -29 and 97.
class Lettering {
public:
    static constexpr float CapitalHeight = 70, Top = 97, Bottom = -29;
    static constexpr float Pen = 5.4f;  ///< half the width of a stroke

    /// UTF-8. What the hand doesn't know is left out.
    explicit Lettering(std::string_view text, float extraSpacing = 0);
    /// All that it knows, one character in each text.
    static std::vector<std::string> GetAlphabet();

    float GetWidth() const { return Width; }  ///< with the room at both sides
    /// From the middle of the nearest stroke; any distance beyond `reach` may come back as that.
    float GetDistance(const Vec2f& point, float reach) const;

private:
    struct Stroke {
        void Enclose();

        std::vector<Vec2f> Points;
        Vec2f              Low, High;  ///< around all of them
        float              Swell = 0;  ///< a dot is fatter than the pen
    };
    static std::vector<Stroke> Trace(std::string_view path);
    void                       Append(std::string_view character);
    void                       Add(std::vector<Stroke> strokes, const Vec2f& offset);
    std::pair<float, float>    GetSides() const;  ///< where the ink begins and ends

    std::vector<Stroke> Strokes;
    float               Width = 0;
};
