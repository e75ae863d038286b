#pragma once

#include <cstdint>
#include <string_view>

/// Whoever opens and reads a file through the stream manager. Completions arrive on the main thread.
class BaseStream_K {
public:
    virtual ~BaseStream_K() = default;

    virtual void OnOpened(bool failed, int64_t fileSize, intptr_t userWord) {}
    virtual void OnRead(bool failed, int64_t size, intptr_t userWord) {}

    /// Reads from the file that another stream has open.
    void ShareFile(const BaseStream_K& other);

    int16_t StreamId = -1;  ///< the stream manager's open operation; -1: none
    int16_t ReadId   = -1;  ///< the current read; -1: none
};

/// A file read in sectors, with a state to ask for each frame.
class Stream_K : public BaseStream_K {
public:
    static constexpr uint32_t SectorSize = 2048;

    enum class State { Done = 0, Busy = 1, Failed = 3 };

    ~Stream_K() override;

    void Open(std::string_view path);
    /// When the file ends within the last sector, zeros follow.
    void Read(void* buffer, uint32_t firstSector, uint32_t sectorCount);
    /// Nothing is written into the buffer any more.
    void Close();

    void OnOpened(bool failed, int64_t fileSize, intptr_t userWord) override;
    void OnRead(bool failed, int64_t size, intptr_t userWord) override;

    State   Status   = State::Done;
    int64_t FileSize = 0;  ///< bytes, once the file is open

private:
    void End(bool failed) { Status = failed ? State::Failed : State::Done; }

    int64_t LastRead = 0;  ///< bytes
};
