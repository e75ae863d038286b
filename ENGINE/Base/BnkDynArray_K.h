#pragma once

#include "Base/DynArray_K.h"

/// An array that grows by banks of 256 elements, so that elements never move: others may point to them.
template <class T>
class BnkDynArray_K {
public:
    static constexpr int BankSize = 256;

    /// Appends an element with its default values.
    T& Add()
    {
        if (Count == Banks.GetCount() * BankSize)
            Banks.Add({});
        Bank& bank = Banks[Count / BankSize];
        ++Count;
        return bank[bank.Add(T())];
    }

    /// The storage stays for the next elements.
    void Clear()
    {
        for (Bank& bank : Banks)
            bank.Clear(true);
        Count = 0;
    }

    int      GetCount() const { return Count; }
    T&       operator[](int index) { return Banks[index / BankSize][index % BankSize]; }
    const T& operator[](int index) const { return Banks[index / BankSize][index % BankSize]; }

private:
    using Bank = DynArray_K<T, BankSize>;  // its first element makes room for all

    DynArray_K<Bank, 4> Banks;
    int                 Count = 0;
};
