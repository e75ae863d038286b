/*
 * Turns the text that designers write on nodes and objects into keys and values. Each line is cut
 * into words by TakeWord through SplitDefineLine, and numbers are read from those words only when
 * asked for. GetDefines and its kin return all lines, while GetAgentDefine looks for a single key,
 * on the node first and then on its LOD object. Null nodes and texts give empty results.
 */
#include "Flow/Defines.h"

#include "Kernel/Console_K.h"
#include "Resources/UserDefine_K.h"
#include "Scene/Geometry/Lod_K.h"
#include "Scene/Node_K.h"

#include <algorithm>
#include <climits>
#include <cmath>
#include <cstdlib>

namespace {

constexpr std::string_view Blanks = " \t";

/// Takes the next word off the front of the text.
std::string_view TakeWord(std::string_view& text)
{
    // Without a word left, the search gives npos, which min cuts to the size: text and word both
    // become empty. From "  NB 3" the word is "NB" and " 3" remains.
    text.remove_prefix(std::min(text.find_first_not_of(Blanks), text.size()));
    const std::string_view word = text.substr(0, text.find_first_of(Blanks));
    text.remove_prefix(word.size());
    return word;
}

const UserDefine_K* GetObjectText(const Node_K* node)
{
    const auto* lod = node ? dynamic_cast<const Lod_K*>(node->Object) : nullptr;
    return lod ? lod->UserDefine.Get() : nullptr;
}

std::optional<DefineLine> FindLine(const UserDefine_K* text, std::string_view key, int index)
{
    if (!text)
        return {};
    for (const std::string& line : text->GetLines()) {
        std::string_view rest = line;
        // The index counts down only on lines whose key matches. Both -1 and 0 take the first
        // match; 1 passes over the first and takes the second.
        if (K_StrICmp(TakeWord(rest), key) == 0 && index-- <= 0)
            return SplitDefineLine(line);
    }
    return {};
}

}  // namespace

bool DefineLine::Is(std::string_view key) const
{
    return K_StrICmp(Key, key) == 0;
}

bool DefineLine::ValueIs(int value, std::string_view word) const
{
    return K_StrICmp(Text(value), word) == 0;
}

int DefineLine::Int(int value) const
{
    return TextToInt(Text(value));
}

float DefineLine::Float(int value) const
{
    return TextToFloat(Text(value));
}

int TextToInt(const std::string& text)
{
    // strtol stops at its own limits, and the clamp covers platforms where long is wider than int.
    return static_cast<int>(std::clamp<long>(std::strtol(text.c_str(), nullptr, 10), INT_MIN, INT_MAX));
}

float TextToFloat(const std::string& text)
{
    const float number = std::strtof(text.c_str(), nullptr);
    // Too large a number becomes infinite, and strtof also accepts words such as "inf" and "nan";
    // all of these end as 0.
    return std::isfinite(number) ? number : 0;
}

DefineLine SplitDefineLine(std::string_view line)
{
    // The length is given because the set contains a null character, at which a plain literal
    // would end.
    constexpr std::string_view ends{ "\n\0", 2 };
    line = line.substr(0, line.find_first_of(ends));

    DefineLine split;
    split.Key = TakeWord(line);
    for (std::string& value : split.Values)
        value = TakeWord(line);
    return split;
}

DefineLines GetDefines(const UserDefine_K* text)
{
    DefineLines lines;
    if (text) {
        for (const std::string& line : text->GetLines())
            lines.push_back(SplitDefineLine(line));
    }
    return lines;
}

DefineLines GetNodeDefines(const Node_K* node)
{
    return GetDefines(node ? node->UserDefine : nullptr);
}

DefineLines GetObjectDefines(const Node_K* node)
{
    return GetDefines(GetObjectText(node));
}

std::optional<DefineLine> GetAgentDefine(const Node_K* node, std::string_view key, int index)
{
    if (!node)
        return {};
    if (std::optional<DefineLine> own = FindLine(node->UserDefine, key, index))
        return own;

    // The index starts afresh here: matches on the node are not counted towards those of the
    // object.
    std::optional<DefineLine> line = FindLine(GetObjectText(node), key, index);
    if (line)
        std::fill(line->Values.begin() + 1, line->Values.end(), std::string());
    return line;
}
