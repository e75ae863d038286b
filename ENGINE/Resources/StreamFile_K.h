#pragma once

#include "Kernel/Manipulator_K.h"
#include "Resources/BigFile_K.h"
#include "Resources/NewResources.h"

#include <string>
#include <string_view>

class ABC_Agent;

/// Loads one bigfile while the game runs, one step a frame: while the worker thread reads a chunk, the records of
/// the chunk before become resources; then come the passes over all of them.
class StreamFile_K : public Manipulator_K {
public:
    ~StreamFile_K() override;

    void Init() override;
    void Update(float dt) override;

    /// The owner gets MsgFinished when the load has ended, well or badly.
    void Start(std::string_view path, HandleTo<ABC_Agent> owner);
    /// Tries a load that failed again, and sends MsgResumed when it has come as far as before.
    void Resume();
    /// Ends a load that is under way; what it created goes.
    void Abort();

private:
    /// Their numbers are printed.
    enum class Step { None = -1, Open, ReadHeader, CheckHeader, ReadFirstChunk, LoadChunk, Pass1, Pass2, Pass3 };

    bool AcceptHeader();
    void ReadChunk(uint32_t index);
    void LoadRecords(uint32_t index);
    void Finish();
    void Tell(int message);

    Step                                        Where      = Step::None;
    Step                                        ResumeAt   = Step::None;
    uint32_t                                    NextSector = 0;
    uint32_t                                    ChunkIndex = 0;
    Stream_K                                    Stream;
    std::array<std::byte, Stream_K::SectorSize> HeaderSector;
    BigFileHeader                               Header;
    std::byte*                                  Buffers[2] = {};  ///< each: room for unpacked data, then a chunk
    std::string                                 Path;
    HandleTo<ABC_Agent>                         Owner;
    NewResources                                Created;
    bool                                        IsLoading = false;
};
