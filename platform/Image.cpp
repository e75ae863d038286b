/*
 * Decodes DDS, PNG, BMP and TGA files held in memory into an Image, and encodes an Image as PNG,
 * BMP or TGA. ReadImage picks a reader by the first bytes. The DDS reader keeps the texel format
 * and the smaller levels where it can; the other readers give one level of B, G, R, A bytes, which
 * BMP and TGA reach by way of FromRows and ExpandPlain. WithLevels and Reduced build on Expanded
 * and Halve, since new levels can only be averaged from plain 32-bit texels. Failure comes back as
 * an empty optional or an empty vector, and no state is kept between calls.
 */
#include "platform/Image.h"

#include <png.h>

#include <algorithm>
#include <array>
#include <cstring>

namespace platform {

namespace {

// At this limit a level of 32-bit texels takes 2^30 bytes, so its size still fits an int.
constexpr int MaxSide = 16384;

// Reads up to four bytes, lowest first, whatever the byte order of the processor. The range isn't
// checked here: callers compare the file size first.
uint32_t Word(std::span<const std::byte> bytes, size_t offset, int count = 4)
{
    uint32_t value = 0;
    for (int i = 0; i < count; ++i)
        value |= std::to_integer<uint32_t>(bytes[offset + i]) << (8 * i);
    return value;
}

// Takes 64 bits so that an unsigned 32-bit size from a header can't turn negative on the way in.
// The readers call it before they multiply width by height.
bool IsSize(int64_t width, int64_t height)
{
    return width > 0 && height > 0 && width <= MaxSide && height <= MaxSide;
}

// For plain formats only; block formats have no whole number of bytes for each texel and are
// handled in RowBytes.
int TexelBytes(TextureFormat format)
{
    return format == TextureFormat::A8R8G8B8 || format == TextureFormat::X8R8G8B8 ? 4 : 2;
}

/// Where the colours of a plain texel lie, as masks over its little-endian word.
struct Masks {
    uint32_t Red, Green, Blue, Alpha;

    // ReadDds compares the masks of a header with those in PlainFormats by this.
    bool operator==(const Masks&) const = default;
};

// Ties a texel format to its size in bits and its masks, for use in both directions: ReadDds looks
// up the format, Expanded looks up the masks.
struct FormatRow {
    TextureFormat Format;
    int           Bits;
    Masks         Colours;
};

// The order matters in one place: ExpandBlock takes the masks of R5G6B5 by index 3. An alpha mask
// of 0 makes the texels come out opaque.
constexpr FormatRow PlainFormats[] = {
    { TextureFormat::A8R8G8B8, 32, { 0xFF0000, 0xFF00, 0xFF, 0xFF000000 } }, { TextureFormat::X8R8G8B8, 32, { 0xFF0000, 0xFF00, 0xFF, 0 } },
    { TextureFormat::A1R5G5B5, 16, { 0x7C00, 0x3E0, 0x1F, 0x8000 } },        { TextureFormat::R5G6B5, 16, { 0xF800, 0x7E0, 0x1F, 0 } },
    { TextureFormat::A4R4G4B4, 16, { 0xF00, 0xF0, 0xF, 0xF000 } },
};

/// Bits of a texel as 0 to 255; `empty` where there are none.
uint8_t Channel(uint32_t texel, uint32_t mask, uint8_t empty)
{
    // Must come before the count of trailing zeros, which is undefined for 0.
    if (!mask)
        return empty;
    const int      shift = __builtin_ctz(mask);
    const uint32_t top   = mask >> shift;
    // Scales with rounding to the nearest: 16 out of 31 gives (16 * 255 + 15) / 31 = 132, and the
    // highest value gives exactly 255. The product is made in 64 bits because masks from a DDS
    // header may be up to 32 bits wide.
    return static_cast<uint8_t>((static_cast<uint64_t>((texel & mask) >> shift) * 255 + top / 2) / top);
}

// Sets the byte order B, G, R, A, which is A8R8G8B8 as a little-endian word. PNG_FORMAT_BGRA, the
// BMP palette and the writers depend on the same order.
void PutTexel(std::byte* out, uint8_t red, uint8_t green, uint8_t blue, uint8_t alpha)
{
    out[0] = std::byte{ blue };
    out[1] = std::byte{ green };
    out[2] = std::byte{ red };
    out[3] = std::byte{ alpha };
}

// Turns `count` texels that follow one another without gaps into four bytes each. `texels` must
// hold at least count * bits / 8 bytes; a colour without a mask becomes 0, a missing alpha 255.
std::vector<std::byte> ExpandPlain(std::span<const std::byte> texels, int bits, const Masks& masks, size_t count)
{
    std::vector<std::byte> out(count * 4);
    const int              bytes = bits / 8;
    for (size_t i = 0; i < count; ++i) {
        const uint32_t texel = Word(texels, i * bytes, bytes);
        PutTexel(&out[i * 4], Channel(texel, masks.Red, 0), Channel(texel, masks.Green, 0), Channel(texel, masks.Blue, 0),
                 Channel(texel, masks.Alpha, 255));
    }
    return out;
}

/// The 16 texels of a block, as B, G, R, A.
std::array<std::array<uint8_t, 4>, 16> ExpandBlock(std::span<const std::byte> block, TextureFormat format)
{
    std::array<std::array<uint8_t, 4>, 16> texels{};
    // Dxt3 and Dxt5 put eight bytes of alpha ahead of the colours; Dxt1 starts with the colours.
    const size_t                           colours = format == TextureFormat::Dxt1 ? 0 : 8;
    const uint32_t                         first = Word(block, colours, 2), second = Word(block, colours + 2, 2);
    const bool                             hasHole = format == TextureFormat::Dxt1 && first <= second;  // the fourth colour is "nothing"

    const Masks&                      masks = PlainFormats[3].Colours;
    std::array<std::array<int, 4>, 4> palette{};
    for (int i = 0; i < 2; ++i) {
        const uint32_t word = i ? second : first;
        // Stored as blue, green, red to match PutTexel, so the loops below needn't know which
        // colour they mix.
        palette[i]          = { Channel(word, masks.Blue, 0), Channel(word, masks.Green, 0), Channel(word, masks.Red, 0), 255 };
    }
    // Colours 2 and 3 lie between the two given ones. With 255 and 0 they are 170 and 85; in a
    // block with a hole, colour 2 is the mean, 127, and colour 3 is black with alpha 0.
    for (int c = 0; c < 3; ++c) {
        const int a = palette[0][c], b = palette[1][c];
        palette[2][c] = hasHole ? (a + b) / 2 : (2 * a + b) / 3;
        palette[3][c] = hasHole ? 0 : (a + 2 * b) / 3;
    }
    palette[2][3] = 255;
    palette[3][3] = hasHole ? 0 : 255;

    std::array<int, 8> alphas{};
    if (format == TextureFormat::Dxt5) {
        const int a = std::to_integer<int>(block[0]), b = std::to_integer<int>(block[1]);
        alphas          = { a, b, 0, 0, 0, 0, 0, 255 };
        // The order of the two end values chooses the table. With 200 and 60 there are six values
        // between them, the first (6 * 200 + 60) / 7 = 180. With 60 and 200 there are four, the
        // first (4 * 60 + 200) / 5 = 88, and entries 6 and 7 keep the 0 and 255 set above.
        const int steps = a > b ? 7 : 5;
        for (int i = 1; i < steps; ++i)
            alphas[i + 1] = ((steps - i) * a + i * b) / steps;
    }
    // The upper half is widened before the shift, as 32 bits can't be shifted by 32.
    const uint64_t alphaBits = format == TextureFormat::Dxt1 ? 0 : Word(block, 0) | static_cast<uint64_t>(Word(block, 4)) << 32;
    const uint32_t indices   = Word(block, colours + 4);
    // Texels run row by row from the top left, with the first in the lowest bits: two bits each
    // for colour, four for Dxt3 alpha, three for Dxt5 alpha.
    for (int i = 0; i < 16; ++i) {
        const std::array<int, 4>& colour = palette[indices >> (2 * i) & 3];
        int                       alpha  = colour[3];
        if (format == TextureFormat::Dxt3)
            alpha = static_cast<int>(alphaBits >> (4 * i) & 15) * 17;
        if (format == TextureFormat::Dxt5)
            alpha = alphas[alphaBits >> (16 + 3 * i) & 7];
        texels[i] = { static_cast<uint8_t>(colour[0]), static_cast<uint8_t>(colour[1]), static_cast<uint8_t>(colour[2]),
                      static_cast<uint8_t>(alpha) };
    }
    return texels;
}

// Unpacks block by block and copies only the texels inside the picture. `blocks` must hold
// LevelBytes of the format, which counts the blocks at the edges in full.
std::vector<std::byte> ExpandBlocks(std::span<const std::byte> blocks, TextureFormat format, int width, int height)
{
    std::vector<std::byte> out(LevelBytes(TextureFormat::A8R8G8B8, width, height));
    const size_t           blockBytes = format == TextureFormat::Dxt1 ? 8 : 16;
    size_t                 next       = 0;
    for (int top = 0; top < height; top += 4) {
        for (int left = 0; left < width; left += 4, next += blockBytes) {
            const auto texels = ExpandBlock(blocks.subspan(next, blockBytes), format);
            // A block may reach over the right or lower edge: at a width of 6 the second block
            // gives only its first two columns.
            for (int y = top; y < std::min(top + 4, height); ++y)
                for (int x = left; x < std::min(left + 4, width); ++x)
                    std::memcpy(&out[(static_cast<size_t>(y) * width + x) * 4], texels[(y - top) * 4 + x - left].data(), 4);
        }
    }
    return out;
}

/// Half as wide and high; each texel is the mean of those it covers.
std::vector<std::byte> Halve(std::span<const std::byte> texels, int width, int height)
{
    const int              halfWidth = std::max(1, width / 2), halfHeight = std::max(1, height / 2);
    std::vector<std::byte> out(LevelBytes(TextureFormat::A8R8G8B8, halfWidth, halfHeight));
    for (int y = 0; y < halfHeight; ++y) {
        for (int x = 0; x < halfWidth; ++x) {
            // On a side of one texel the neighbour is the texel itself, counted twice, so a 1 wide
            // level still shrinks in height and the divisor stays 4.
            const int right = std::min(2 * x + 1, width - 1), below = std::min(2 * y + 1, height - 1);
            for (int c = 0; c < 4; ++c) {
                // Starting at 2 rounds the division by 4 to the nearest.
                int sum = 2;
                for (const int row : { 2 * y, below })
                    for (const int column : { 2 * x, right })
                        sum += std::to_integer<int>(texels[(static_cast<size_t>(row) * width + column) * 4 + c]);
                out[(static_cast<size_t>(y) * halfWidth + x) * 4 + c] = static_cast<std::byte>(sum / 4);
            }
        }
    }
    return out;
}

// Reads the header fields at fixed offsets, settles on a format, then takes the levels one after
// another. Texels that match a known format are copied as they are; other plain layouts are
// expanded by the masks in the header.
std::optional<Image> ReadDds(std::span<const std::byte> file)
{
    constexpr uint32_t IsFourCc = 4, IsBump = 0x80000, IsGrey = 0x20000;
    // The levels start at byte 128; this check also covers each header field read below.
    if (file.size() < 128)
        return std::nullopt;
    const uint32_t width = Word(file, 16), height = Word(file, 12), flags = Word(file, 80), fourCc = Word(file, 84);
    const int      bits = static_cast<int>(Word(file, 88));
    Masks          masks{ Word(file, 92), Word(file, 96), Word(file, 100), Word(file, 104) };
    if (!IsSize(width, height))
        return std::nullopt;

    Image image;
    image.Width  = static_cast<int>(width);
    image.Height = static_cast<int>(height);
    bool expand  = false;
    if (flags & IsFourCc) {
        if (fourCc == 0x31545844)
            image.Format = TextureFormat::Dxt1;
        else if (fourCc == 0x33545844)
            image.Format = TextureFormat::Dxt3;
        else if (fourCc == 0x35545844)
            image.Format = TextureFormat::Dxt5;
        else
            return std::nullopt;
    } else if (flags & IsBump && bits == 16) {
        image.Format = TextureFormat::V8U8;
    } else if (bits == 8 || bits == 16 || bits == 24 || bits == 32) {
        // A grey texel has one mask; using it for all three colours makes ExpandPlain repeat the
        // value.
        if (flags & IsGrey)
            masks.Green = masks.Blue = masks.Red;
        const auto row = std::find_if(std::begin(PlainFormats), std::end(PlainFormats),
                                      [&](const FormatRow& r) { return r.Bits == bits && r.Colours == masks; });
        // No row fits, for example with 24 bits: the levels become B, G, R, A bytes, and Format
        // stays as a new Image has it.
        expand         = row == std::end(PlainFormats);
        if (!expand)
            image.Format = row->Format;
    } else {
        return std::nullopt;
    }

    // Fifteen levels lead from 16384 down to 1. A count of 0 in the header still means one level.
    const int levels = static_cast<int>(std::clamp(Word(file, 28), 1u, 15u));
    size_t    next   = 128;
    for (int level = 0; level < levels; ++level) {
        const int    w = std::max(1, image.Width >> level), h = std::max(1, image.Height >> level);
        const size_t count = static_cast<size_t>(w) * h;
        const size_t size  = expand ? count * bits / 8 : LevelBytes(image.Format, w, h);
        // A file that ends early keeps the levels that are complete. `next` never passes the end,
        // so the subtraction can't wrap around.
        if (file.size() - next < size)
            break;
        const auto texels = file.subspan(next, size);
        image.Levels.push_back(expand ? ExpandPlain(texels, bits, masks, count) : std::vector<std::byte>(texels.begin(), texels.end()));
        next += size;
        if (w == 1 && h == 1)
            break;
    }
    if (image.Levels.empty())
        return std::nullopt;
    return image;
}

/// A picture of one level from rows of texels, the lowest first when it is upside down.
std::optional<Image> FromRows(std::span<const std::byte> texels, int width, int height, int bits, size_t pitch, const Masks& masks,
                              bool isUpsideDown)
{
    // The size is checked first, so a negative side never gets into the product. The test also
    // refuses the empty or short result of a failed Unroll.
    if (!IsSize(width, height) || texels.size() < pitch * height)
        return std::nullopt;
    Image image;
    image.Width  = width;
    image.Height = height;
    image.Levels.emplace_back();
    image.Levels[0].reserve(LevelBytes(image.Format, width, height));
    for (int y = 0; y < height; ++y) {
        // `pitch` may be larger than the texels of a row need; ExpandPlain reads `width` texels
        // and leaves the padding alone.
        const size_t row      = isUpsideDown ? height - 1 - y : y;
        const auto   expanded = ExpandPlain(texels.subspan(row * pitch, pitch), bits, masks, width);
        image.Levels[0].insert(image.Levels[0].end(), expanded.begin(), expanded.end());
    }
    return image;
}

// The layouts that BMP and TGA share. Eight bits use one mask for all colours, which gives grey;
// without `hasAlpha` the result is opaque.
constexpr Masks MasksOfBits(int bits, bool hasAlpha)
{
    if (bits == 8)
        return { 0xFF, 0xFF, 0xFF, 0 };
    if (bits == 16)
        return { 0x7C00, 0x3E0, 0x1F, hasAlpha ? 0x8000u : 0 };
    return { 0xFF0000, 0xFF00, 0xFF, bits == 32 && hasAlpha ? 0xFF000000u : 0 };
}

std::optional<Image> ReadBmp(std::span<const std::byte> file)
{
    if (file.size() < 54 || Word(file, 30) != 0)  // packed kinds are rare
        return std::nullopt;
    const size_t  start  = Word(file, 10);
    const int64_t width  = static_cast<int32_t>(Word(file, 18));
    // Signed, because a negative height means that the rows start at the top. In 64 bits even the
    // lowest 32-bit value has an absolute value.
    const int64_t height = static_cast<int32_t>(Word(file, 22));
    const int     bits   = static_cast<int>(Word(file, 28, 2));
    if (start > file.size() || !IsSize(width, std::abs(height)) || (bits != 8 && bits != 16 && bits != 24 && bits != 32))
        return std::nullopt;

    // Rows are padded to a multiple of four bytes: 5 texels of 24 bits take 15 bytes, stored as
    // 16.
    const size_t pitch   = (static_cast<size_t>(width) * bits / 8 + 3) & ~size_t{ 3 };
    auto         image   = FromRows(file.subspan(start), static_cast<int>(width), static_cast<int>(std::abs(height)), bits, pitch,
                                    MasksOfBits(bits, false), height > 0);
    // The palette follows the 14 bytes of the file header and the second header, whose own size
    // stands at byte 14.
    const size_t palette = 14 + size_t{ Word(file, 14) };
    // FromRows has left the index itself in each colour byte, as 8-bit values pass Channel
    // unchanged. With 1024 bytes there, any index finds its four-byte entry; otherwise the indices
    // remain as shades of grey.
    if (image && bits == 8 && palette + 1024 <= file.size()) {
        for (size_t i = 0; i < image->Levels[0].size(); i += 4) {
            const size_t colour = palette + 4 * std::to_integer<size_t>(image->Levels[0][i]);
            // Copies blue, green and red but not the fourth byte of the entry, so alpha stays 255.
            // The index has been read before it is overwritten here.
            std::copy_n(file.begin() + static_cast<std::ptrdiff_t>(colour), 3, image->Levels[0].begin() + static_cast<std::ptrdiff_t>(i));
        }
    }
    return image;
}

std::optional<Image> ReadPng(std::span<const std::byte> file)
{
    png_image png{};
    png.version = PNG_IMAGE_VERSION;
    if (!png_image_begin_read_from_memory(&png, file.data(), file.size()))
        return std::nullopt;
    Image image;
    if (IsSize(png.width, png.height)) {
        // Must be set before PNG_IMAGE_SIZE, which works out the buffer from it. libpng then
        // converts whatever the file holds to this layout.
        png.format   = PNG_FORMAT_BGRA;
        image.Width  = static_cast<int>(png.width);
        image.Height = static_cast<int>(png.height);
        image.Levels.emplace_back(PNG_IMAGE_SIZE(png));
        if (png_image_finish_read(&png, nullptr, image.Levels[0].data(), 0, nullptr))
            return image;
    }
    // Needed when the size is refused: reading has begun by then, and libpng still holds memory
    // for it.
    png_image_free(&png);
    return std::nullopt;
}

/// Texels of a TGA file, its runs written out.
std::vector<std::byte> Unroll(std::span<const std::byte> packed, size_t texelBytes, size_t count)
{
    std::vector<std::byte> out;
    size_t                 next = 0;
    // Stops at the wanted number of texels or at the end of the data. The last packet may run past
    // `count`; FromRows ignores the surplus and refuses a result that is too short.
    while (out.size() < count * texelBytes && next < packed.size()) {
        const int    head   = std::to_integer<int>(packed[next++]);
        // The low seven bits hold the length less one, the top bit marks a run: 0x83 repeats the
        // next texel four times, 0x03 is followed by four separate texels.
        const size_t length = (head & 0x7F) + 1;
        const bool   isRun  = head & 0x80;
        const size_t size   = isRun ? texelBytes : length * texelBytes;
        if (packed.size() - next < size)
            return {};
        for (size_t i = 0; i < (isRun ? length : 1); ++i)
            out.insert(out.end(), packed.begin() + static_cast<std::ptrdiff_t>(next),
                       packed.begin() + static_cast<std::ptrdiff_t>(next + size));
        next += size;
    }
    return out;
}

/// The format has no mark at its start: whatever looks like a header counts.
std::optional<Image> ReadTga(std::span<const std::byte> file)
{
    if (file.size() < 18)
        return std::nullopt;
    const int  paletteKind = std::to_integer<int>(file[1]), kind = std::to_integer<int>(file[2]);
    const int  width = static_cast<int>(Word(file, 12, 2)), height = static_cast<int>(Word(file, 14, 2));
    const int  bits = std::to_integer<int>(file[16]), descriptor = std::to_integer<int>(file[17]);
    const bool isPacked = kind & 8, isGrey = (kind & 7) == 3;
    // Leaves kinds 2 and 3, colour and grey, and their packed forms 10 and 11. As the format has
    // no mark, these tests are also what keeps other files out.
    if (paletteKind != 0 || ((kind & 7) != 2 && !isGrey) || kind > 11 || !IsSize(width, height)
        || (isGrey ? bits != 8 : bits != 16 && bits != 24 && bits != 32))
        return std::nullopt;

    // Byte 0 is the length of a text between the header and the texels. A length beyond the file
    // gives an empty span, which FromRows refuses.
    auto                   texels = file.subspan(std::min(file.size(), 18 + std::to_integer<size_t>(file[0])));
    // Declared outside the condition because `texels` may point into it until FromRows is done.
    std::vector<std::byte> unrolled;
    if (isPacked)
        texels = unrolled = Unroll(texels, bits / 8, static_cast<size_t>(width) * height);
    // Rows have no padding. Bit 0x20 of the descriptor says that the top row comes first; its low
    // four bits count the alpha bits, which matter here at 16 bits, as 32-bit texels are read with
    // alpha in any case.
    return FromRows(texels, width, height, bits, static_cast<size_t>(width) * bits / 8, MasksOfBits(bits, bits == 32 || descriptor & 15),
                    !(descriptor & 0x20));
}

// Counterpart of Word: lowest byte first, for at most four bytes.
void Put(std::vector<std::byte>& out, uint32_t value, int bytes)
{
    for (int i = 0; i < bytes; ++i)
        out.push_back(static_cast<std::byte>(value >> (8 * i)));
}

std::vector<std::byte> WritePng(const Image& image)
{
    png_image png{};
    png.version           = PNG_IMAGE_VERSION;
    png.width             = static_cast<png_uint_32>(image.Width);
    png.height            = static_cast<png_uint_32>(image.Height);
    png.format            = PNG_FORMAT_BGRA;
    png_alloc_size_t size = 0;
    // Called without a buffer to learn the size; the second call writes the file and sets `size`
    // to the bytes it used.
    if (!png_image_write_get_memory_size(png, size, 0, image.Levels[0].data(), 0, nullptr))
        return {};
    std::vector<std::byte> out(size);
    if (!png_image_write_to_memory(&png, out.data(), &size, 0, image.Levels[0].data(), 0, nullptr))
        return {};
    out.resize(size);
    return out;
}

// Expects A8R8G8B8 and writes the top level. The alpha bytes go into the file, but ReadBmp reads
// them back as opaque.
std::vector<std::byte> WriteBmp(const Image& image)
{
    std::vector<std::byte> out{ std::byte{ 'B' }, std::byte{ 'M' } };
    const auto             size = static_cast<uint32_t>(image.Levels[0].size());
    Put(out, 54 + size, 4);
    Put(out, 0, 4);
    Put(out, 54, 4);
    Put(out, 40, 4);
    Put(out, static_cast<uint32_t>(image.Width), 4);
    // A positive height announces the lowest row first, which the loop below must follow.
    Put(out, static_cast<uint32_t>(image.Height), 4);
    Put(out, 1, 2);
    Put(out, 32, 2);
    Put(out, 0, 4);
    Put(out, size, 4);
    // Fills the remaining header fields with zeros up to byte 54, the start of the texels given
    // above.
    out.resize(54);
    // Four bytes a texel keep the rows a multiple of four, so no padding is written.
    const std::ptrdiff_t pitch = image.Width * 4;
    for (std::ptrdiff_t y = image.Height - 1; y >= 0; --y)  // rows from below
        out.insert(out.end(), image.Levels[0].begin() + y * pitch, image.Levels[0].begin() + (y + 1) * pitch);
    return out;
}

std::vector<std::byte> WriteTga(const Image& image)
{
    // Twelve zero bytes, of which byte 2 is then set to the unpacked colour kind; the six bytes
    // put after them complete the header of 18.
    std::vector<std::byte> out(12);
    out[2] = std::byte{ 2 };
    Put(out, static_cast<uint32_t>(image.Width), 2);
    Put(out, static_cast<uint32_t>(image.Height), 2);
    // The low byte goes out first: 0x20 lands in byte 16 as the bits, 0x28 in byte 17 as the
    // descriptor, just where ReadTga looks for them.
    Put(out, 0x2820, 2);  // 32 bits, eight of them alpha, rows from the top
    out.insert(out.end(), image.Levels[0].begin(), image.Levels[0].end());
    return out;
}

}  // namespace

// Relies on the order of the enumeration: block formats must stand from Dxt1 on, plain ones before
// it.
bool IsBlockFormat(TextureFormat format)
{
    return format >= TextureFormat::Dxt1;
}

int RowBytes(TextureFormat format, int width)
{
    // Started blocks count in full: 5 texels of Dxt1 need two blocks, 16 bytes.
    if (IsBlockFormat(format))
        return (width + 3) / 4 * (format == TextureFormat::Dxt1 ? 8 : 16);
    return width * TexelBytes(format);
}

// For block formats the height counts in rows of blocks, so a level one texel high still takes a
// whole row of them.
size_t LevelBytes(TextureFormat format, int width, int height)
{
    return static_cast<size_t>(RowBytes(format, width)) * (IsBlockFormat(format) ? (height + 3) / 4 : height);
}

// Converts each level to A8R8G8B8 and keeps the sizes. An image already in that format is copied
// as it is.
Image Image::Expanded() const
{
    if (Format == TextureFormat::A8R8G8B8)
        return *this;
    Image out{ TextureFormat::A8R8G8B8, Width, Height, {} };
    for (size_t level = 0; level < Levels.size(); ++level) {
        const int width = std::max(1, Width >> level), height = std::max(1, Height >> level);
        if (IsBlockFormat(Format)) {
            out.Levels.push_back(ExpandBlocks(Levels[level], Format, width, height));
            continue;
        }
        // Stays in use when no row of PlainFormats matches. The low byte shows as red, the high
        // one as green; blue is 0 and alpha 255.
        FormatRow row{ Format, 16, { 0xFF, 0xFF00, 0, 0 } };  // a bump texture shows its raw bytes
        for (const FormatRow& plain : PlainFormats)
            if (plain.Format == Format)
                row = plain;
        out.Levels.push_back(ExpandPlain(Levels[level], row.Bits, row.Colours, static_cast<size_t>(width) * height));
    }
    return out;
}

// Gives exactly `count` levels, within 1 and the number that ends at 1 x 1: surplus ones are
// dropped, absent ones made by halving the last. The image needs at least one level to start from.
Image Image::WithLevels(int count) const
{
    int most = 1;
    // Counts the levels down to a single texel: a longer side of 256 gives 9.
    while ((std::max(Width, Height) >> most) > 0)
        ++most;
    const size_t wanted = static_cast<size_t>(std::clamp(count, 1, most));
    // The format survives when there are enough levels already; otherwise all become A8R8G8B8, the
    // only layout that Halve can average.
    Image        out    = wanted > Levels.size() ? Expanded() : *this;
    while (out.Levels.size() < wanted) {
        const int last = static_cast<int>(out.Levels.size()) - 1;
        out.Levels.push_back(Halve(out.Levels.back(), std::max(1, Width >> last), std::max(1, Height >> last)));
    }
    out.Levels.resize(wanted);
    return out;
}

// Drops the `count` largest levels and makes smaller ones first if needed. An image of 256 x 64
// with one level, reduced by 2, gets levels down to 64 x 16 and keeps just that one.
Image Image::Reduced(int count) const
{
    if (count <= 0)
        return *this;
    Image     out     = WithLevels(std::max(static_cast<int>(Levels.size()), count + 1));
    // Leaves at least one level, however large `count` is.
    const int dropped = std::min(count, static_cast<int>(out.Levels.size()) - 1);
    out.Levels.erase(out.Levels.begin(), out.Levels.begin() + dropped);
    out.Width  = std::max(1, Width >> dropped);
    out.Height = std::max(1, Height >> dropped);
    return out;
}

std::optional<Image> ReadImage(std::span<const std::byte> file)
{
    if (file.size() < 18)
        return std::nullopt;
    switch (Word(file, 0)) {
    case 0x20534444: return ReadDds(file);
    case 0x474E5089: return ReadPng(file);
    // TGA comes last because it has no mark of its own; a file that starts with the letters BM is
    // only tried as BMP.
    default: return Word(file, 0, 2) == 0x4D42 ? ReadBmp(file) : ReadTga(file);
    }
}

// The ending of the name chooses the format, and any ending other than .png or .bmp gives TGA.
// Only the top level is written; an image without levels gives an empty result.
std::vector<std::byte> WriteImage(const Image& image, std::string_view fileName)
{
    const auto endsWith = [&](std::string_view extension) {
        return fileName.size() >= extension.size()
            && std::equal(extension.begin(), extension.end(), fileName.end() - static_cast<std::ptrdiff_t>(extension.size()),
                          [](char a, char b) { return a == (b | 0x20) || a == b; });
    };
    if (image.Levels.empty())
        return {};
    const Image plain = image.Expanded();
    return endsWith(".png") ? WritePng(plain) : endsWith(".bmp") ? WriteBmp(plain) : WriteTga(plain);
}

}  // namespace platform
