/*
 * Reads a script written in braces from the stream Text and hands out its words, texts, names,
 * numbers and colours. The methods share the stream's position, so they must be called in the
 * order in which the script is written. EnterBlock moves past an opening brace and ReadBlockWord
 * gives words up to the closing one; ReadText is built on ReadBlock, which loops over
 * ReadBlockWord. K_FormatValues stands apart: it touches no stream and fills numbers into a
 * finished text.
 */
#include "Rendering/PageReader.h"

#include "Kernel/Console_K.h"
#include "Kernel/Language_K.h"

#include <algorithm>
#include <charconv>

bool PageReader::EnterBlock()
{
    std::string word;
    while (Text.ReadWord(word))
        if (word == "{")
            return true;
    return false;
}

// False at the closing brace, which is consumed, and also at the end of the text. Braces are not
// counted, so the first closing one ends the block even after an inner opening one.
bool PageReader::ReadBlockWord(std::string& word)
{
    return Text.ReadWord(word) && word != "}";
}

std::vector<std::string> PageReader::ReadBlock()
{
    std::vector<std::string> words;
    // An opening brace is dropped only before the first word, so this works whether or not
    // EnterBlock was called.
    for (std::string word; ReadBlockWord(word);)
        if (word != "{" || !words.empty())
            words.push_back(word);
    return words;
}

std::string PageReader::ReadText()
{
    constexpr std::string_view iconPrefix = "ITEM_";
    constexpr int lastIcon = 11;

    std::string text;
    for (const std::string& word : ReadBlock()) {
        if (!text.empty())
            text += ' ';
        const bool isIcon = word.starts_with(iconPrefix);
        // A name outside 1 to 11 is no icon, and its word stays in the text as written.
        const int  icon   = word == "ITEM_VALID" ? 1 : isIcon ? Language_K::FindButtonName(word.substr(iconPrefix.size())) : 0;
        if (icon >= 1 && icon <= lastIcon)
            text += static_cast<char>(icon);
        else
            text += word;
    }
    if (text.size() <= MaxText)
        return text;

    Console_K::PrintError("Text too long: %.60s...", text.c_str());
    // MaxText counts bytes. If the first byte to be dropped continues a UTF-8 character, the cut
    // moves back to that character's first byte, and the whole character goes.
    size_t end = MaxText;
    while (end > 0 && (static_cast<unsigned char>(text[end]) & 0xC0) == 0x80)
        --end;  // between two characters
    return text.substr(0, end);
}

std::string PageReader::ReadName()
{
    while (!Text.IsEof() && Text.ReadChar() != '{') {
    }
    std::string word;
    Text.ReadWord(word);
    // In "{ab}" the word is "ab}", with the closing brace already consumed. Skipping on to another
    // brace would swallow what follows the block.
    if (const size_t end = word.find('}'); end != std::string::npos)
        return word.substr(0, end);
    while (!Text.IsEof() && Text.ReadChar() != '}') {
    }
    return word;
}

std::string PageReader::ReadQuoted()
{
    std::string text;
    Text.ReadString(text);
    return text;
}

int PageReader::ReadInt()
{
    int32_t number = 0;
    Text.ReadInt(number);
    return number;
}

float PageReader::ReadNumber()
{
    float number = 0;
    Text.ReadFloat(number);
    return number;
}

bool PageReader::ReadTruth()
{
    std::string word;
    return Text.ReadWord(word) && word == "TRUE";
}

Vec3f PageReader::ReadColor()
{
    const auto red   = static_cast<float>(ReadInt());
    const auto green = static_cast<float>(ReadInt());
    const auto blue  = static_cast<float>(ReadInt());
    // Maps 255 to 1 without clamping: 510 gives 2.
    return Vec3f{ red, green, blue } * (1.0f / 255);
}

std::string K_FormatValues(std::string_view text, std::span<const int> values)
{
    constexpr size_t widest = 64;

    std::string result;
    for (size_t at = 0; at < text.size(); ++at) {
        if (text[at] != '%') {
            result += text[at];
            continue;
        }
        if (text.substr(at, 2) == "%%") {
            result += text[++at];
            continue;
        }

        size_t     kind  = std::min(text.find_first_not_of("-+ 0", at + 1), text.size());
        const auto flags = text.substr(at + 1, kind - at - 1);
        size_t     width = 0;
        const auto digits = std::from_chars(text.data() + kind, text.data() + text.size(), width);
        kind = static_cast<size_t>(digits.ptr - text.data());
        constexpr std::string_view kinds = "diuxXc";
        // A placeholder that cannot be filled uses up no value. Only its percent sign is copied
        // here, and the loop then copies the rest as plain text.
        if (kind >= text.size() || kinds.find(text[kind]) == kinds.npos || width > widest || values.empty()) {
            result += text[at];
            continue;
        }

        const int value = values.front();
        values = values.subspan(1);
        std::string number;
        const bool  isSigned = text[kind] == 'd' || text[kind] == 'i';
        if (text[kind] == 'c') {
            number = static_cast<char>(value);
        } else if (isSigned) {
            number = std::to_string(value);
            if (value >= 0 && flags.find('+') != flags.npos)
                number.insert(0, 1, '+');
        } else {
            char       buffer[16];
            // Negative values are shown as their unsigned 32-bit pattern: -1 with x gives
            // ffffffff.
            const auto end = std::to_chars(buffer, buffer + sizeof buffer, static_cast<unsigned>(value), text[kind] == 'u' ? 10 : 16).ptr;
            number.assign(buffer, end);
            if (text[kind] == 'X')
                std::transform(number.begin(), number.end(), number.begin(), [](char c) { return c >= 'a' ? static_cast<char>(c - 32) : c; });
        }
        if (number.size() < width) {
            // A minus flag wins over a zero flag. Zeros go behind the sign: -5 with %04d becomes
            // -005.
            const size_t missing = width - number.size();
            if (flags.find('-') != flags.npos)
                number.append(missing, ' ');
            else if (flags.find('0') != flags.npos && text[kind] != 'c')
                number.insert(number[0] == '-' || number[0] == '+' ? 1 : 0, missing, '0');
            else
                number.insert(0, missing, ' ');
        }
        result += number;
        at = kind;
    }
    return result;
}
