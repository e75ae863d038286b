#pragma once

#include "Base/DynArray_K.h"
#include "Kernel/DbPath_K.h"
#include "Kernel/File_K.h"

/// Files of recorded runs: a count, then so many frames of 32 bytes.
namespace RecordedRun {

/// False when not all of it was written.
template <class Frame, int Step>
bool Write(File_K& file, const DynArray_K<Frame, Step>& frames)
{
    static_assert(sizeof(Frame) == 32);
    const auto   count = static_cast<uint32_t>(frames.GetCount());
    const size_t size  = count * sizeof(Frame);
    return file.Write(&count, sizeof count) == sizeof count && file.Write(frames.Data(), size) == size;
}

/// False, and the frames stay as they are, when the file holds fewer than it says.
template <class Frame, int Step>
bool Read(File_K& file, DynArray_K<Frame, Step>& frames)
{
    uint32_t count = 0;
    if (!file.Read(&count, sizeof count) || count > (file.GetSize() - file.Tell()) / sizeof(Frame))
        return false;
    frames.SetSize(static_cast<int>(count));
    return count == 0 || file.Read(frames.Data(), count * sizeof(Frame));
}

template <class Frame, int Step>
bool Save(std::string_view path, const DynArray_K<Frame, Step>& frames)
{
    File_K file;
    if (!file.Open(K_ResolveDbPath(path), FileWriteNew))
        return false;
    const bool isWritten = Write(file, frames);
    return file.Close() && isWritten;
}

template <class Frame, int Step>
bool Load(std::string_view path, DynArray_K<Frame, Step>& frames)
{
    File_K file;
    return file.Open(K_ResolveDbPath(path), FileRead) && Read(file, frames);
}

}  // namespace RecordedRun
