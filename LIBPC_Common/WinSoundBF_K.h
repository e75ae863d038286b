#pragma once

#include "Base/Name_K.h"
#include "Kernel/BaseStream_K.h"

#include <cstddef>
#include <string_view>
#include <vector>

/// The file that holds all dialogues of one language (".SDX"). It stays open while lines are spoken from it.
class WinSoundBF_K : public BaseStream_K {
public:
    struct Entry {
        Name_K   Name;          ///< of "TT 12.WAV"
        uint16_t Rate;          ///< samples a second
        uint16_t EnvelopeSize;  ///< bytes at its beginning that tell how loud it is: one for each 1/30 s
        uint32_t Position;
        uint32_t Size;  ///< envelope and packed sound

        float GetDuration() const;  ///< seconds
    };

    ~WinSoundBF_K() override { Close(); }

    bool Open(std::string_view path);
    void Close();

    /// Null for an unknown one, and until the table has been read.
    const Entry* Find(std::string_view dialogue) const;

    void OnOpened(bool failed, int64_t fileSize, intptr_t userWord) override;
    void OnRead(bool failed, int64_t size, intptr_t userWord) override;

private:
    std::vector<std::byte> Header;
    std::vector<Entry>     Entries;
    int64_t                FileSize = 0;
};
