/*
 * Copies a sound effect's samples out of the loaded bytes, and gives the playing buffer back to
 * the sound manager on destruction.
 */
#include "Resources/Sound_K.h"

#include "Base/ReadCursor_K.h"
#include "Kernel/Globals_K.h"
#include "Services/SoundManager_K.h"

#include <cstring>

Sound_K::~Sound_K()
{
    // Without a manager or a buffer there is nothing to give back.
    if (gData.SoundMgr && Buffer)
        gData.SoundMgr->ReleaseBuffer(*this);
}

void Sound_K::Load(ReadCursor_K& cursor)
{
    Rate                                  = cursor.Read<uint32_t>();
    const auto size                       = cursor.Read<uint32_t>();
    Format                                = FlagSet<SoundFormat>::FromWord(cursor.Read<uint8_t>());
    Attribute                             = cursor.Read<uint8_t>();
    const std::span<const std::byte> data = cursor.Take(size);
    Data.SetSize(static_cast<int>(data.size()));
    if (!data.empty())
        std::memcpy(Data.begin(), data.data(), data.size());
}
