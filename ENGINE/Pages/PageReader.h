#pragma once

#include "Base/Maths_K.h"
#include "Base/Name_K.h"
#include "Kernel/File_K.h"

#include <span>
#include <string>
#include <string_view>
#include <vector>

/// Reads the texts that describe pages and menus: words between blanks, and blocks of words in braces.
/// The end of the text ends every block.
class PageReader {
public:
    explicit PageReader(File_K& text) : Text(text) { Text.SetPosition(0); }

    bool ReadWord(std::string& word) { return Text.ReadWord(word); }

    // A block that holds further keywords.
    bool EnterBlock();                      ///< words before it are skipped
    bool ReadBlockWord(std::string& word);  ///< false at its end

    std::vector<std::string> ReadBlock();  ///< all words of a block
    /// The names in a block. The item that they belong to is reported when it has more than there is room for.
    int         ReadNameIds(std::span<Name_K> names, const std::string& item);
    std::string ReadText();  ///< a block as one text; "ITEM_CROSS" and the like become icons
    std::string ReadName();  ///< the only word of a block
    Name_K      ReadNameId() { return K_NameCrc(ReadName()); }
    std::string ReadQuoted();  ///< a word, or a text in double quotes
    int         ReadInt();
    float       ReadNumber();
    bool        ReadTruth();  ///< "TRUE", or another word
    Vec3f       ReadColor();  ///< three integers up to 255

    static constexpr size_t MaxText = 127;

private:
    File_K& Text;
};

/// Puts values in the place of "%d", "%02u", "%x" and the like. Whatever else stands behind a '%' is text.
std::string K_FormatValues(std::string_view text, std::span<const int> values);
