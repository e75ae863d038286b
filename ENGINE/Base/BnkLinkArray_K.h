#pragma once

#include "Base/Assert_K.h"
#include "Base/Memory_K.h"

#include <algorithm>
#include <array>
#include <utility>

/// A pool of small records that are linked through their `Next` member. Records never move, and taking or
/// giving back one costs no allocation while there is room.
template <class T>
class BnkLinkArray_K {
public:
    static constexpr int BankSize = 256;

    BnkLinkArray_K()                                 = default;
    BnkLinkArray_K(const BnkLinkArray_K&)            = delete;
    BnkLinkArray_K& operator=(const BnkLinkArray_K&) = delete;
    ~BnkLinkArray_K()
    {
        while (First)
            delete std::exchange(First, First->Next);
    }

    /// A record with its default values.
    T* Alloc()
    {
        Bank** link = &First;
        while (*link && (*link)->FreeCount == 0)
            link = &(*link)->Next;
        if (!*link) {
            *link = new Bank;
            Capacity += BankSize;
        }
        Bank&    bank   = **link;
        T* const record = bank.Free;
        bank.Free       = record->Next;
        --bank.FreeCount;
        ++Used;
        *record = T();
        return record;
    }

    /// Gives back a record and all that are linked behind it.
    void Free(T* chain)
    {
        while (chain) {
            T* const next = chain->Next;
            Bank*    bank = First;
            while (bank && !bank->Holds(chain))
                bank = bank->Next;
            K_Assert(bank, "FALSE", "BnkLinkArrayEle_K Ele not Found");
            chain->Next = bank->Free;
            bank->Free  = chain;
            ++bank->FreeCount;
            --Used;
            chain = next;
        }
    }

    /// Gives back the banks in which no record is used.
    void Trim()
    {
        for (Bank** link = &First; *link;) {
            if ((*link)->FreeCount == BankSize) {
                delete std::exchange(*link, (*link)->Next);
                Capacity -= BankSize;
            } else {
                link = &(*link)->Next;
            }
        }
    }

    int GetUsed() const { return Used; }
    int GetCapacity() const { return Capacity; }

private:
    struct Bank : EngineAllocated {
        Bank()
        {
            for (int i = 0; i + 1 < BankSize; ++i)
                Records[i].Next = &Records[i + 1];
        }
        bool Holds(const T* record) const { return record >= &Records.front() && record <= &Records.back(); }

        Bank*                   Next = nullptr;
        std::array<T, BankSize> Records{};
        T*                      Free      = &Records.front();
        int                     FreeCount = BankSize;
    };

    Bank* First    = nullptr;
    int   Used     = 0;
    int   Capacity = 0;
};
