// The game's font: the letters of its hand, and the signs of a pad's buttons.

#include "Craft/Easel.h"
#include "Pieces/Kit.h"
#include "Writer/Font.h"

namespace {

// In pixels, like the cell and the gap. With rows 96 apart, ten fit on a page.
constexpr int   PageSize   = 1024;
constexpr int   CellHeight = 88;  // a quarter of it is a line at 800 x 600
constexpr int   CellGap    = 8;   // keeps neighbours apart in the page's smallest copy
// Pixels for one unit of the lettering, chosen so that the span from its top to its bottom fills a
// cell.
constexpr float Scale      = CellHeight / (Lettering::Top - Lettering::Bottom);

/// Texts are drawn twice as bright as their page, so that they have the colour that they are given.
constexpr Vec3f LetterColor{ 0.5f, 0.5f, 0.5f };

constexpr Vec4f Dark{ 0.10f, 0.09f, 0.16f, 1 }, Pale{ 0.96f, 0.95f, 0.92f, 1 }, Slate{ 0.36f, 0.37f, 0.48f, 1 };

// The cell is as wide as the letter. Letter and ground share one colour, so that soft edges don't
// blend into another.
Easel PaintLetter(const std::string& character)
{
    const Lettering letter(character);
    Easel           cell(static_cast<int>(std::lround(letter.GetWidth() * Scale)), CellHeight, LetterColor);
    // Pictures count downwards from the top, so this is how far the middle of a capital lies below
    // it.
    const Vec2f     centre{ static_cast<float>(cell.Picture.Width) / 2, (Lettering::Top - Lettering::CapitalHeight / 2) * Scale };
    return cell.Paint(Easel::Words(letter, centre, Lettering::CapitalHeight * Scale), Vec4f::FromVec3(LetterColor));
}

/// A button with a word on it, or with arrows: "<", ">", "^" and "v" in `Arrows`.
struct Sign {
    std::string_view Word;
    Vec4f            Color  = Slate;
    std::string_view Arrows = {};
};

/// The characters 1 to 19, in the order in which texts name them: CROSS, CIRCLE, SQUARE, TRIANGLE, UPDOWN ...
constexpr Sign Signs[] = {
    { "A", { 0.22f, 0.66f, 0.22f, 1 } },
    { "B", { 0.85f, 0.22f, 0.20f, 1 } },
    { "X", { 0.18f, 0.45f, 0.90f, 1 } },
    { "Y", { 0.88f, 0.62f, 0.08f, 1 } },
    { {}, Slate, "^v" },
    { {}, Slate, "<>" },
    { {}, Slate, "<>^v" },
    { "LB" },
    { "RB" },
    { "LT" },
    { "RT" },
    { "LS" },
    { "RS" },
    { {}, Slate, "^" },
    { {}, Slate, "v" },
    { {}, Slate, "<" },
    { {}, Slate, ">" },
    { "BACK" },
    { "START" },
};

// Any character but "<", ">" and "^" is drawn as a downward arrow.
void PaintArrow(Easel& cell, const Vec2f& centre, char arrow, bool isAlone)
{
    const Vec2f way    = arrow == '<' ? Vec2f{ -1, 0 } : arrow == '>' ? Vec2f{ 1, 0 } : arrow == '^' ? Vec2f{ 0, -1 } : Vec2f{ 0, 1 };
    // Swapping the two parts gives a direction at right angles only because each arrow runs along
    // an axis.
    const Vec2f across = Vec2f{ way.y, way.x };
    const float wing   = isAlone ? 17 : 9;
    const Vec2f tip    = centre + way * 23;

    cell.Paint(Easel::Line({ tip - (way + across) * wing, tip, tip - (way - across) * wing }, isAlone ? 5.5f : 4), Pale);
    // A lone arrow has a shaft through the whole button; several each start at the centre and form
    // a cross.
    cell.Paint(Easel::Line({ tip, isAlone ? centre - way * 21 : centre }, isAlone ? 5.5f : 3), Pale);
}

Easel PaintSign(const Sign& sign)
{
    constexpr float radius = 38, rim = 3.5f;

    const Lettering word(sign.Word);
    const float     height    = sign.Word.size() == 1 ? 38 : 29;
    // A single letter or arrows get the plain radius, longer words half their width and a margin
    // of 16.
    const float     halfWidth = sign.Word.size() <= 1 ? radius : word.GetWidth() * height / Lettering::CapitalHeight / 2 + 16;

    // Leaves twice the rim on each side, half of it free: a button with one letter gets a cell 90
    // wide.
    Easel       cell(static_cast<int>(2 * (halfWidth + 2 * rim)), CellHeight, Dark.ToVec3());
    const Vec2f centre{ static_cast<float>(cell.Picture.Width) / 2, CellHeight / 2 };
    // One letter makes a circle, since the corners are as round as the button is high; all others
    // get rounded corners.
    const auto  button = Easel::RoundBox(centre, { halfWidth, radius }, sign.Word.size() == 1 ? radius : radius / 2);

    cell.Paint(Easel::Grown(button, rim), Dark);
    cell.Paint(button, Easel::Shading(0, Vec4f::Lerp(sign.Color, Pale, 0.25f), CellHeight, Vec4f::Lerp(sign.Color, Dark, 0.25f)));
    cell.Paint(Easel::Words(word, centre, height, 1.45f), Pale);
    for (const char arrow : sign.Arrows)
        PaintArrow(cell, centre, arrow, sign.Arrows.size() == 1);
    return cell;
}

/// Sets characters on pages, row by row.
class Compositor {
public:
    // A cell must fit between the gaps of one row, so it may be at most 1008 wide.
    void Set(const std::string& character, const Easel& cell)
    {
        const writer::Bitmap& picture = cell.Picture;
        // The row is checked before the page, since a new row may be the one that no longer fits.
        if (X + picture.Width + CellGap > PageSize) {
            X = CellGap;
            Y += CellHeight + CellGap;
        }
        if (Pages.empty() || Y + CellHeight + CellGap > PageSize) {
            Pages.emplace_back(PageSize, PageSize, LetterColor);
            X = Y = CellGap;
        }
        for (int y = 0; y < picture.Height; ++y)
            std::copy_n(&picture.At(0, y), picture.Width, &Pages.back().Picture.At(X, Y + y));

        const auto left = static_cast<float>(X), top = static_cast<float>(Y);
        // Glyphs keep their page's index and their edges in pixels, without the gap.
        Font.Glyphs.push_back(
            { character, static_cast<uint32_t>(Pages.size() - 1), left, top, left + static_cast<float>(picture.Width), top + CellHeight });
        X += picture.Width + CellGap;
    }

    // To be called once, after the last Set. Pages are added in the order in which glyphs count
    // them, so the indices hold.
    void AddTo(Bundle& kit)
    {
        for (const Easel& page : Pages)
            Font.Pages.push_back(kit.AddSprite("FONT" + std::to_string(Font.Pages.size()), page.Picture) + "_MATERIAL");
        writer::AddFont(kit.File, "DB:>KIT.TFONT", Font);
    }

private:
    std::vector<Easel> Pages;
    writer::Font       Font;
    int                X = 0, Y = 0;
};

}  // namespace

void AddFont(Bundle& kit)
{
    Compositor compositor;
    for (const std::string& character : Lettering::GetAlphabet())
        compositor.Set(character, PaintLetter(character));
    // Codes start at 1, as a zero would end a text. They follow the order of Signs, so an entry
    // put in between would shift all later ones.
    for (size_t i = 0; i < std::size(Signs); ++i)
        compositor.Set(std::string(1, static_cast<char>(i + 1)), PaintSign(Signs[i]));
    compositor.AddTo(kit);
}
