/*
 * Draws text as pen strokes and tells how far a point is from them. The constructor takes
 * characters off the text one by one; Append looks up a character's path, Trace turns it into
 * strokes of points, and the letter is built by itself, given room at both sides and moved to the
 * end of the line, which Width keeps. GetDistance then serves both the spacing and whoever draws.
 * It measures to the middle of the stroke, so the visible outline lies at distance Pen. Heights
 * count upwards from the foot of the letters.
 */
#include "Craft/Lettering.h"

#include "Base/Utf8_K.h"

#include <algorithm>
#include <sstream>

namespace {

/// How the pen moves. It goes through points "x,y" until ";" lifts it. Between them:
///
///     o centre radii from to    along an oval, by degrees against the clock
///     c pull pull end           along a curve
///     . place                   a dot
struct Letter {
    std::string_view Character, Path;
};

// clang-format off
constexpr Letter Letters[] = {
    { "A", "0,0 28,70 56,0; 9,20 47,20" },
    { "B", "0,0 0,70 o 22,53.5 18,16.5 90 -90; 0,37 o 24,18.5 20,18.5 90 -90 0,0" },
    { "C", "o 34,35 34,36 50 310" },
    { "D", "0,0 0,70 o 20,35 33,35 90 -90 0,0" },
    { "E", "39,0 0,0 0,70 39,70; 0,36 33,36" },
    { "F", "0,0 0,70 38,70; 0,35 32,35" },
    { "G", "o 34,35 34,36 50 305 58,9 58,32 38,32" },
    { "H", "0,0 0,70; 49,0 49,70; 0,36 49,36" },
    { "I", "0,0 0,70" },
    { "J", "30,70 o 12,18 18,19 0 -135" },
    { "K", "0,0 0,70; 43,70 0,27; 15,41 46,0" },
    { "L", "0,70 0,0 37,0" },
    { "M", "0,0 3,70 33,15 63,70 66,0" },
    { "N", "0,0 0,70 50,0 50,70" },
    { "O", "o 33,35 33,36 0 360" },
    { "P", "0,0 0,70 o 22,50 21,20 90 -90 0,30" },
    { "Q", "o 33,35 33,36 0 360; 40,18 63,-8" },
    { "R", "0,0 0,70 o 22,51 20,19 90 -90 0,32; 22,32 44,0" },
    { "S", "41,64 c 36,69 29,71 22,71 c 10,71 1,64 1,53 c 1,30 44,41 44,17 c 44,6 35,-1 22,-1 c 13,-1 5,2 0,7" },
    { "T", "0,70 52,70; 26,70 26,0" },
    { "U", "0,70 o 25,25 25,26 180 360 50,70" },
    { "V", "0,70 27,0 54,70" },
    { "W", "0,70 20,0 41,62 62,0 82,70" },
    { "X", "1,70 50,0; 49,70 0,0" },
    { "Y", "0,70 25,33 50,70; 25,33 25,0" },
    { "Z", "1,70 46,70 0,0 47,0" },

    { "a", "4,45 c 9,49 14,50 20,50 c 31,50 37,44 37,32 37,0; 37,28 c 12,28 0,25 0,13 c 0,4 7,-1 16,-1 c 27,-1 37,7 37,20" },
    { "b", "o 22,24.5 22,25.5 0 360; 0,73 0,0" },
    { "c", "o 23,24.5 23,25.5 52 308" },
    { "d", "o 22,24.5 22,25.5 0 360; 44,73 44,0" },
    { "e", "1,26 o 21,24.5 21,25.5 4 270 c 29,-1 34,1 38,4" },
    { "f", "9,0 o 24,58 15,16 180 80; 0,48 26,48" },
    { "g", "o 22,26 22,24 0 360; 44,49 o 22,-1 22,21 0 -135" },
    { "h", "0,73 0,0; o 20,29 20,21 180 0 40,0" },
    { "i", "0,0 0,49; . 0,71" },
    { "ı", "0,0 0,49" },
    { "j", "8,49 o -3,-9 11,12 0 -90; . 8,71" },
    { "k", "0,73 0,0; 32,49 0,20; 12,30 35,0" },
    { "l", "0,73 o 11,12 11,12 180 272" },
    { "m", "0,49 0,0; o 16.5,31 16.5,19 180 0 33,0; o 49.5,31 16.5,19 180 0 66,0" },
    { "n", "0,49 0,0; o 20,29 20,21 180 0 40,0" },
    { "o", "o 23,24.5 23,25.5 0 360" },
    { "p", "o 22,24.5 22,25.5 0 360; 0,49 0,-21" },
    { "q", "o 22,24.5 22,25.5 0 360; 44,49 44,-21" },
    { "r", "0,49 0,0; o 21,27 21,23 180 80" },
    { "s", "31,46 c 27,49 22,50 17,50 c 8,50 1,45 1,37 c 1,21 34,29 34,12 c 34,4 27,-1 17,-1 c 10,-1 4,1 0,4" },
    { "t", "9,65 o 23,14 14,14 180 285; 0,49 27,49" },
    { "u", "0,49 o 20,20 20,21 180 360; 40,49 40,0" },
    { "v", "0,49 21,0 42,49" },
    { "w", "0,49 16,0 33,45 50,0 66,49" },
    { "x", "1,49 39,0; 38,49 0,0" },
    { "y", "0,49 22,1; 42,49 17,-12 c 14,-19 10,-21 3,-21" },
    { "z", "1,49 35,49 0,0 36,0" },
    { "ß", "0,0 o 18,55 18,18 180 -80 o 22,18 20,19 85 -110" },

    { "0", "o 21,35 21,36 0 360" },
    { "1", "7,57 27,70 27,0" },
    { "2", "o 21,51 19,20 155 -35 2,0 41,0" },
    { "3", "o 20,54 19,17 145 -90 16,37; o 20,18 21,19 90 -148" },
    { "4", "32,0 32,70 0,19 43,19" },
    { "5", "38,70 8,70 5,39 o 20,22 21,23 128 -142" },
    { "6", "o 21,21 20,22 0 360; 1,21 c 1,52 12,71 34,70" },
    { "7", "1,70 41,70 14,0" },
    { "8", "o 21,54 17,17 0 360; o 21,18 20,19 0 360" },
    { "9", "o 21,49 20,22 0 360; 41,49 c 41,18 30,-1 8,0" },

    { ".", ". 0,1" },                           { ",", ". 3,1; 4,0 -1,-13" },
    { ":", ". 0,1; . 0,46" },                   { ";", ". 3,46; . 3,1; 4,0 -1,-13" },
    { "!", "0,70 0,24; . 0,1" },                { "¡", "0,-21 0,25; . 0,48" },
    { "?", "o 18,54 18,17 155 -55 c 20,35 17,32 17,24; . 17,1" },
    { "¿", "o 18,-5 18,17 335 125 c 16,14 19,17 19,25; . 19,48" },
    { "'", "0,71 0,54" },                       { "’", "3,71 0,54" },
    { "\"", "0,71 0,54; 18,71 18,54" },         { "`", "0,72 9,60" },
    { "-", "0,28 22,28" },                      { "_", "0,-8 38,-8" },
    { "+", "0,32 40,32; 20,12 20,52" },         { "=", "0,21 38,21; 0,43 38,43" },
    { "/", "0,-6 26,74" },                      { "\\", "0,74 26,-6" },
    { "(", "15,76 c -5,50 -5,10 15,-16" },      { ")", "0,76 c 20,50 20,10 0,-16" },
    { "[", "14,75 0,75 0,-15 14,-15" },         { "]", "0,75 14,75 14,-15 0,-15" },
    { "<", "36,52 0,32 36,12" },                { ">", "0,52 36,32 0,12" },
    { "*", "15,72 15,40; 1,64 29,48; 1,48 29,64" },
    { "#", "10,0 20,70; 32,0 42,70; 0,22 48,22; 4,48 52,48" },
    { "%", "o 13,54 13,16 0 360; o 59,16 13,16 0 360; 18,0 54,70" },
    { "&", "54,0 14,45 c 2,60 12,71 23,71 c 42,71 42,48 20,38 c -10,24 -2,-1 21,-1 c 38,-1 47,14 50,32" },
    { "@", "o 36,30 14,16 0 360; 50,46 o 61,22 11,12 180 360 o 36,30 36,39 0 290" },
};
// clang-format on

/// Letters with a mark. Its path counts from the middle of the letter's top; a cedilla's from that of its foot.
struct Marked {
    // Characters and Bases run in step: é is second in its list, so its letter is the second base,
    // e. Both need the same number of characters, though not of bytes.
    std::string_view Characters, Bases, Path;
    bool             IsBelow = false;
};

// The i's are based on the dotless ı, so that the mark takes the place of the dot.
constexpr Marked MarkedLetters[] = {
    { "àèìòùÀÈÌÒÙ", "aeıouAEIOU", "-6,22 4,15" },        { "áéíóúÁÉÍÓÚ", "aeıouAEIOU", "-4,15 6,22" },
    { "âêîôûÂÊÎÔÛ", "aeıouAEIOU", "-10,15 0,21 10,15" }, { "äëïöüÄËÏÖÜ", "aeıouAEIOU", "-11,18; 11,18" },
    { "ãõñÃÕÑ", "aonAON", "-14,16 c -6,32 6,4 14,20" },  { "çÇ", "cC", "3,-2 c 14,-14 8,-22 -3,-21", true },
};

constexpr float BlankWidth = 29, DigitWidth = 61;
// Where small letters such as x end in the paths above.
constexpr float SmallHeight = 49;

/// Takes the first character off a text.
std::string_view TakeCharacter(std::string_view& text)
{
    // Counts bytes by UTF-8, so ß comes off as two. The text must not be empty; the callers' loops
    // see to that.
    const std::string_view character = text.substr(0, static_cast<size_t>(K_Utf8CharLength(text)));
    text.remove_prefix(character.size());
    return character;
}

/// The mark of a character that has one; the character becomes its plain letter.
const Marked* TakeMark(std::string_view& character)
{
    for (const Marked& mark : MarkedLetters) {
        for (std::string_view characters = mark.Characters, bases = mark.Bases; !characters.empty();) {
            // Taken before the comparison, so that both lists move on together even when the
            // character doesn't match.
            const std::string_view base = TakeCharacter(bases);
            if (TakeCharacter(characters) == character) {
                character = base;
                return &mark;
            }
        }
    }
    return nullptr;
}

// Reading a number stops at the comma, which then goes into a char of its own. Blanks before
// either number are skipped.
Vec2f ReadPoint(std::istream& path)
{
    Vec2f point;
    char  comma;
    path >> point.x >> comma >> point.y;
    return point;
}

void AddArc(std::istream& path, std::vector<Vec2f>& points)
{
    constexpr float degreesAStep = 9;

    // Each declaration is finished before the next begins, so the points are read in the order of
    // the path. As arguments of one call their order would be open.
    const Vec2f centre = ReadPoint(path), radii = ReadPoint(path);
    float       from, to;
    path >> from >> to;
    // Rounded up, so no step is wider than 9 degrees: 90 to -90 makes 20 steps and 21 points,
    // clockwise because the end is smaller. The first point is joined to the one before by a
    // straight line. In D that draws the top, from 0,70 to 20,70.
    const float steps = std::ceil(std::abs(to - from) / degreesAStep);
    for (float step = 0; step <= steps; ++step) {
        const float angle = K_DegToRad(from + (to - from) * step / steps);
        points.push_back(centre + Vec2f{ radii.x * std::cos(angle), radii.y * std::sin(angle) });
    }
}

void AddCurve(std::istream& path, std::vector<Vec2f>& points)
{
    constexpr float steps = 12;

    // The curve starts at the stroke's last point, so something must come before it in the same
    // stroke.
    const Vec2f start = points.back(), first = ReadPoint(path), second = ReadPoint(path), end = ReadPoint(path);
    // Begins at 1 because the start is already there. Halfway, the four points weigh 1/8, 3/8, 3/8
    // and 1/8; at t = 1 only the end counts, so the next piece joins on exactly.
    for (float step = 1; step <= steps; ++step) {
        const float t = step / steps, s = 1 - t;
        points.push_back(start * (s * s * s) + first * (3 * s * s * t) + second * (3 * s * t * t) + end * (t * t * t));
    }
}

float SquaredDistanceToLine(const Vec2f& point, const Vec2f& from, const Vec2f& to)
{
    const Vec2f way = to - from, offset = point - from;
    // When both ends are the same the inverse is 0, share is 0 and the distance is that to the
    // point. GetDistance needs this for dots.
    const float share = K_Clamp((offset.x * way.x + offset.y * way.y) * K_InverseOrZero(way.x * way.x + way.y * way.y), 0, 1);
    const Vec2f gap   = offset - way * share;
    return gap.x * gap.x + gap.y * gap.y;
}

/// The room that a letter wants at one side: most beside an upright stroke, less where its outline falls back.
float MeasureRoom(const Lettering& letter, float edge, float inwards)
{
    // Goes inwards from the edge in 8 rows, from 0 to 49, until it meets the pen or has gone 15
    // deep. An upright stroke has depths near 0 and gets about 7.2; a mean depth of 5 gives 7.2 -
    // 2.6 = 4.6; at 15 the sum would fall below 0, and 1.2 is kept. Capitals are measured in the
    // same rows, over the height where small neighbours stand.
    constexpr float most = 7.2f, least = 1.2f, deepest = 15, share = 0.52f, rowStep = 7;

    float depths = 0, rows = 0;
    for (float y = 0; y <= SmallHeight; y += rowStep, ++rows) {
        float depth = 0;
        while (depth < deepest && letter.GetDistance({ edge + inwards * depth, y }, deepest) > Lettering::Pen)
            ++depth;
        depths += depth;
    }
    return std::max(most - share * depths / rows, least);
}

}  // namespace

Lettering::Lettering(std::string_view text, float extraSpacing)
{
    while (!text.empty()) {
        Append(TakeCharacter(text));
        // Only between characters: three of them get the extra spacing twice, and the line ends
        // without it.
        Width += text.empty() ? 0 : extraSpacing;
    }
}

// The blank and whatever has a path, plain or marked. Other characters add neither strokes nor
// width in Append.
std::vector<std::string> Lettering::GetAlphabet()
{
    std::vector<std::string> alphabet{ " " };
    for (const Letter& letter : Letters)
        alphabet.emplace_back(letter.Character);
    for (const Marked& mark : MarkedLetters)
        for (std::string_view characters = mark.Characters; !characters.empty();)
            alphabet.emplace_back(TakeCharacter(characters));
    return alphabet;
}

// Follows the path order by order, always adding to the last stroke. "0,0 0,49; . 0,71" becomes a
// stroke of two points and one of a single point, swollen to a dot. Each stroke must get a point,
// as Enclose starts from the first, so a path can't end in ";".
std::vector<Lettering::Stroke> Lettering::Trace(std::string_view text)
{
    constexpr float dotSwell = 1.6f;

    std::vector<Stroke> strokes(1);
    std::istringstream  path{ std::string(text) };
    for (char order; path >> order;) {
        std::vector<Vec2f>& points = strokes.back().Points;
        switch (order) {
        case ';': strokes.emplace_back(); break;
        case 'o': AddArc(path, points); break;
        case 'c': AddCurve(path, points); break;
        case '.': strokes.back().Swell = dotSwell; break;
        // The character was the start of a number, a digit or a minus, and goes back so that the
        // point is read whole.
        default: points.push_back(ReadPoint(path.unget()));
        }
    }
    for (Stroke& stroke : strokes)
        stroke.Enclose();
    return strokes;
}

// The box holds the bare points, without pen or swell. It must be made anew whenever points move,
// or GetDistance would pass over strokes that are near.
void Lettering::Stroke::Enclose()
{
    Low = High = Points.front();
    for (const Vec2f& point : Points) {
        Low  = Vec2f::Min(Low, point);
        High = Vec2f::Max(High, point);
    }
}

void Lettering::Add(std::vector<Stroke> strokes, const Vec2f& offset)
{
    for (Stroke& stroke : strokes) {
        for (Vec2f& point : stroke.Points)
            point += offset;
        stroke.Enclose();
        Strokes.push_back(std::move(stroke));
    }
}

// The mark is taken off first, so that the lookup and the tests below see the plain letter. A
// blank, having no path, only moves the line on.
void Lettering::Append(std::string_view character)
{
    const Marked* const mark  = TakeMark(character);
    const Letter* const known = std::ranges::find(Letters, character, &Letter::Character);
    if (known == std::end(Letters)) {
        Width += character == " " ? BlankWidth : 0;
        return;
    }

    // Built apart from the line, since MeasureRoom would otherwise run into the neighbours'
    // strokes.
    Lettering letter("");
    letter.Add(Trace(known->Path), {});
    if (mark) {
        // The mark is centred on the plain letter. The sides are taken again afterwards, because a
        // mark can be the wider part, as on î.
        const auto [left, right] = letter.GetSides();
        // Marks begin about 15 above this height, so the accent of é stands from 67 to 74, clear
        // of the letter.
        const float top          = std::isupper(static_cast<unsigned char>(character[0])) ? CapitalHeight - 1 : SmallHeight + 3;
        letter.Add(Trace(mark->Path), { (left + right) / 2, mark->IsBelow ? 0 : top });
    }

    // Digits are all as wide, so that a running clock stands still.
    const auto [left, right] = letter.GetSides();
    const bool  isDigit      = std::isdigit(static_cast<unsigned char>(character[0]));
    const bool  isSign       = std::ispunct(static_cast<unsigned char>(character[0]));
    // What a digit leaves of 61 is halved: an outline 31 wide gets 15 at each side. Signs get one
    // pen's width instead, because their strokes may lie outside the measured rows.
    const float evenRoom     = isDigit ? (DigitWidth - (right - left)) / 2 : Pen;
    const float before       = isDigit || isSign ? evenRoom : MeasureRoom(letter, left, 1);
    const float after        = isDigit || isSign ? evenRoom : MeasureRoom(letter, right, -1);
    // Taking off left puts the letter's outer edge, not its origin, just behind the room before
    // it.
    Add(std::move(letter.Strokes), { Width + before - left, 0 });
    Width += before + (right - left) + after;
}

// The outer edges of the drawn letter, with the pen and the swell of dots added to the bare boxes.
// It needs at least one stroke.
std::pair<float, float> Lettering::GetSides() const
{
    float left = Strokes.front().Low.x, right = left;
    for (const Stroke& stroke : Strokes) {
        left  = std::min(left, stroke.Low.x - stroke.Swell);
        right = std::max(right, stroke.High.x + stroke.Swell);
    }
    return { left - Pen, right + Pen };
}

// Gives reach when nothing is nearer, so a small reach saves work but says no more than "at least
// so far". Inside a dot the result can be below 0.
float Lettering::GetDistance(const Vec2f& point, float reach) const
{
    float nearest = reach;
    for (const Stroke& stroke : Strokes) {
        // How far the point is outside the box along either axis, which is never more than the
        // true distance. If the box is 15 away and something was found at 12, the stroke can't be
        // nearer and is left out.
        const Vec2f outside = Vec2f::Max(stroke.Low - point, point - stroke.High);
        if (std::max(outside.x, outside.y) - stroke.Swell > nearest)
            continue;
        // The first point by itself, for a dot has no second one and the loop below wouldn't run.
        float squared = SquaredDistanceToLine(point, stroke.Points.front(), stroke.Points.front());
        for (size_t i = 1; i < stroke.Points.size(); ++i)
            squared = std::min(squared, SquaredDistanceToLine(point, stroke.Points[i - 1], stroke.Points[i]));
        // Roots are taken once for a stroke, after the squares are compared. The swell comes off
        // here, so a dot looks nearer by that much and is drawn thicker.
        nearest = std::min(nearest, std::sqrt(squared) - stroke.Swell);
    }
    return nearest;
}
