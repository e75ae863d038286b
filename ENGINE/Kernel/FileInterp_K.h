#pragma once

#include "Base/Memory_K.h"
#include "Kernel/BaseStream_K.h"
#include "Kernel/File_K.h"

#include <string>
#include <string_view>
#include <vector>

/// One running console script: its text, and how far it has been read.
/// The stream manager keeps its address while the file is on its way.
class FileInterp_K : public BaseStream_K, public EngineAllocated {
public:
    FileInterp_K(std::string_view name, std::vector<std::string> parameters);
    ~FileInterp_K() override;
    FileInterp_K(const FileInterp_K&)            = delete;
    FileInterp_K& operator=(const FileInterp_K&) = delete;

    void Open();                          ///< asks for the file
    void SetText(std::string_view text);  ///< instead of a file

    enum class State { Waiting, Ready, Failed };
    State              GetState() const { return Status; }
    const std::string& GetName() const { return Name; }
    std::string_view   GetText() const;
    int                GetLineNumber() const { return LineCount; }  ///< of the last line read; empty ones don't count
    bool               IsAtEnd() const { return File.IsEof(); }

    /// The next line, without comments and with its parameters put in. False at the end of the text.
    bool ReadLine(std::string& line);

    bool   RunsWhole = false;  ///< all lines within one update
    size_t QueueBase = 0;      ///< lines that were queued before the script started; they wait for its end

    void OnOpened(bool failed, int64_t fileSize, intptr_t userWord) override;
    void OnRead(bool failed, int64_t size, intptr_t userWord) override;

private:
    std::string ReplaceParameters(const std::string& line) const;

    State                    Status = State::Waiting;
    std::string              Name;
    std::vector<std::string> Parameters;  ///< %1 is the first
    std::string              Incoming;    ///< what the stream manager writes into
    File_K                   File;        ///< holds the whole text
    int                      LineCount    = 0;
    int                      CommentDepth = 0;
};

/// Cuts "// ..." and "/* ... */" out of a line. `depth` counts the comments that are still open behind it.
void K_StripComments(std::string& line, int& depth);
