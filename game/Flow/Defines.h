#pragma once

#include "Base/Name_K.h"

#include <array>
#include <optional>
#include <span>
#include <string>
#include <type_traits>
#include <variant>
#include <vector>

class Node_K;
class UserDefine_K;

// Level designers write settings on nodes and on the objects that nodes show: lines of a key and up to four values.
// A class lists its keys in a table, with what each of them sets:
//
//     constexpr DefineKey<Door> DoorKeys[] = {
//         { "LOCKED", &Door::IsLocked },  // bool: true when the key is there
//         { "NB",     &Door::Count },     // int, float, std::string, Name_K: the first value
//         { "RANGE",  [](Door& door, const DefineLine& line) { door.Range = { line.Float(0), line.Float(1) }; } },
//         { "KEY",    &Door::AddKey },    // void AddKey(const DefineLine&)
//     };
//     ReadDefines(GetNodeDefines(node), DoorKeys, door);

/// One line. Values count from 0; one that isn't there is empty, and 0 as a number.
struct DefineLine {
    bool Is(std::string_view key) const;  ///< letter case ignored
    bool ValueIs(int value, std::string_view word) const;

    bool               Has(int value = 0) const { return !Text(value).empty(); }
    const std::string& Text(int value = 0) const { return Values[static_cast<size_t>(value)]; }
    Name_K             Name(int value = 0) const { return K_NameCrc(Text(value)); }
    int                Int(int value = 0) const;
    float              Float(int value = 0) const;  ///< always finite

    float FloatOr(float otherwise, int value = 0) const { return Has(value) ? Float(value) : otherwise; }
    void  TakeIfGiven(float& field, int value = 0) const { field = FloatOr(field, value); }

    std::string                Key;
    std::array<std::string, 4> Values;
};
using DefineLines = std::vector<DefineLine>;

/// At blanks and tabs, up to the end of the line. Words beyond the fifth are dropped.
DefineLine SplitDefineLine(std::string_view line);

// All lines, in their order. Empty for null.
DefineLines GetDefines(const UserDefine_K* text);
DefineLines GetNodeDefines(const Node_K* node);    ///< the node's own
DefineLines GetObjectDefines(const Node_K* node);  ///< of the LOD object that it shows

/// The first line of that key, or the one of that index among them: of the node's own text, else of its LOD object's.
/// A line of the object's has its first value only.
std::optional<DefineLine> GetAgentDefine(const Node_K* node, std::string_view key, int index = -1);

/// The number that a text begins with; 0 without one. Nothing overflows, and a float is finite.
int   TextToInt(const std::string& text);
float TextToFloat(const std::string& text);

/// A row of a class's table of keys.
template <class T>
struct DefineKey {
    void Apply(T& target, const DefineLine& line) const
    {
        std::visit([&](auto sets) { Store(target, sets, line); }, Sets);
    }

    const char* Key;
    std::variant<bool T::*, int T::*, float T::*, std::string T::*, Name_K T::*, void (*)(T&, const DefineLine&),
                 void (T::*)(const DefineLine&)>
        Sets;

private:
    static void Store(T& target, bool T::*field, const DefineLine&) { target.*field = true; }
    static void Store(T& target, int T::*field, const DefineLine& line) { target.*field = line.Int(); }
    static void Store(T& target, float T::*field, const DefineLine& line) { target.*field = line.Float(); }
    static void Store(T& target, std::string T::*field, const DefineLine& line) { target.*field = line.Text(); }
    static void Store(T& target, Name_K T::*field, const DefineLine& line) { target.*field = line.Name(); }
    static void Store(T& target, void (*read)(T&, const DefineLine&), const DefineLine& line) { read(target, line); }
    static void Store(T& target, void (T::*read)(const DefineLine&), const DefineLine& line) { (target.*read)(line); }
};

template <class T>
using DefineKeys = std::span<const DefineKey<std::type_identity_t<T>>>;

/// Line after line: a key that comes twice is applied twice, and keys that the table lacks are skipped.
template <class T>
void ReadDefines(const DefineLines& lines, std::type_identity_t<DefineKeys<T>> keys, T& target)
{
    for (const DefineLine& line : lines) {
        for (const DefineKey<T>& key : keys) {
            if (line.Is(key.Key))
                key.Apply(target, line);
        }
    }
}

/// Key after key, each with the one line that GetAgentDefine finds for it.
template <class T>
void ReadAgentDefines(const Node_K* node, std::type_identity_t<DefineKeys<T>> keys, T& target)
{
    for (const DefineKey<T>& key : keys) {
        if (const std::optional<DefineLine> line = GetAgentDefine(node, key.Key))
            key.Apply(target, *line);
    }
}
