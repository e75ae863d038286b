#pragma once

#include <type_traits>

/// A word of named bits. E is an enum class whose values are single bits (or masks);
/// each flag word of the engine is a type of its own, so that they can't be mixed up.
///
///     Flags.Set(NodeFlag::OutOfWorld);
///     if (Flags.Has({ NodeFlag::Moved, NodeFlag::BoundsChanged })) ...   // any of them
template <class E>
class FlagSet {
public:
    using Word = std::underlying_type_t<E>;

    constexpr FlagSet() = default;
    constexpr FlagSet(E flag) : Bits(static_cast<Word>(flag)) {}
    template <class... Rest>
    constexpr FlagSet(E first, Rest... rest) : Bits((static_cast<Word>(first) | ... | static_cast<Word>(rest)))
    {
    }

    /// From a stored word.
    static constexpr FlagSet FromWord(Word word)
    {
        FlagSet flags;
        flags.Bits = word;
        return flags;
    }
    constexpr Word ToWord() const { return Bits; }

    constexpr bool Has(FlagSet anyOf) const { return (Bits & anyOf.Bits) != 0; }
    constexpr bool HasAll(FlagSet allOf) const { return (Bits & allOf.Bits) == allOf.Bits; }
    constexpr bool IsEmpty() const { return Bits == 0; }

    constexpr void Set(FlagSet flags) { Bits |= flags.Bits; }
    constexpr void Clear(FlagSet flags) { Bits &= ~flags.Bits; }
    constexpr void Put(FlagSet flags, bool on) { on ? Set(flags) : Clear(flags); }
    constexpr void Toggle(FlagSet flags) { Bits ^= flags.Bits; }

    friend constexpr FlagSet operator|(FlagSet a, FlagSet b) { return FromWord(a.Bits | b.Bits); }
    friend constexpr FlagSet operator&(FlagSet a, FlagSet b) { return FromWord(a.Bits & b.Bits); }
    friend constexpr FlagSet operator~(FlagSet a) { return FromWord(~a.Bits); }
    friend constexpr bool    operator==(FlagSet, FlagSet) = default;

private:
    Word Bits = 0;
};
