/*
 * Gets the text of a script and hands it out line by line. Open asks the stream manager for the
 * file; OnOpened makes room and asks for the bytes, and OnRead passes them to SetText, which can
 * also be called directly. Until the state is Ready, ReadLine returns false just as it does at the
 * end, so the state has to be asked first.
 */
#include "Kernel/FileInterp_K.h"

#include "Kernel/Console_K.h"
#include "Kernel/Globals_K.h"
#include "Resources/StreamManager_K.h"

#include <algorithm>
#include <charconv>
#include <utility>

FileInterp_K::FileInterp_K(std::string_view name, std::vector<std::string> parameters) : Name(name), Parameters(std::move(parameters)) {}

FileInterp_K::~FileInterp_K()
{
    // The manager must let go of this object before its memory goes.
    if (gData.StreamMgr)
        gData.StreamMgr->Close(*this);
}

// ---- Text --------------------------------------------------------------------------------------

void FileInterp_K::Open()
{
    if (!gData.StreamMgr || !gData.StreamMgr->Open(Name, *this))
        Status = State::Failed;
}

void FileInterp_K::OnOpened(bool failed, int64_t fileSize, intptr_t)
{
    constexpr int64_t longest = 16 << 20;  // no script is: somebody named a bigfile or a movie

    if (!failed && fileSize <= longest) {
        // The manager writes into this buffer later, so it must not be resized or moved before
        // OnRead.
        Incoming.resize(static_cast<size_t>(fileSize));
        if (gData.StreamMgr->Read(Incoming.data(), 0, fileSize, *this))
            return;
    }
    // A file that is too long or can't be read ends like a failed read, so closing it and setting
    // the state happen in one place.
    OnRead(true, 0, 0);
}

void FileInterp_K::OnRead(bool failed, int64_t, intptr_t)
{
    gData.StreamMgr->Close(*this);
    if (failed)
        Status = State::Failed;
    else
        SetText(Incoming);
    Incoming = {};
}

void FileInterp_K::SetText(std::string_view text)
{
    File.SetMemory(text.size(), text.data());
    Status = State::Ready;
}

std::string_view FileInterp_K::GetText() const
{
    const auto bytes = File.GetMemory();
    return { reinterpret_cast<const char*>(bytes.data()), bytes.size() };
}

// ---- Lines -------------------------------------------------------------------------------------

bool FileInterp_K::ReadLine(std::string& line)
{
    if (!File.ReadLine(line))
        return false;
    ++LineCount;
    // Comments go first, so a "//" inside a parameter's value is kept.
    K_StripComments(line, CommentDepth);
    line = ReplaceParameters(line);
    return true;
}

std::string FileInterp_K::ReplaceParameters(const std::string& line) const
{
    std::string result;
    size_t      done = 0;
    // With "hi" as first parameter, "say %1 now" becomes "say hi now". The search goes on in the
    // original line, so a '%' in a value isn't replaced again.
    for (size_t at = line.find('%'); at != std::string::npos; at = line.find('%', done)) {
        size_t     number = 0;
        const auto digits = std::from_chars(line.data() + at + 1, line.data() + line.size(), number);
        if (digits.ptr == line.data() + at + 1)
            return line;  // "100%" is text, and so is the rest of such a line

        result.append(line, done, at - done);
        // "%0", a number beyond the last parameter and one too large for size_t are printed and
        // dropped from the line.
        if (digits.ec == std::errc() && number >= 1 && number <= Parameters.size())
            result += Parameters[number - 1];
        else
            Console_K::PrintError("No Parameters %s", std::string(line.data() + at + 1, digits.ptr).c_str());
        done = static_cast<size_t>(digits.ptr - line.data());
    }
    return result.append(line, done);
}

void K_StripComments(std::string& line, int& depth)
{
    constexpr size_t none = std::string::npos;
    for (;;) {
        const size_t open  = line.find("/*");
        size_t       close = line.find("*/");
        if (open != none && close == open + 1)
            close = line.find("*/", open + 2);  // "/*/" only opens

        if (close == none) {
            depth += open != none ? 1 : 0;
            break;
        }
        if (open < close) {
            line.erase(open, close + 2 - open);
        } else {
            line.erase(0, close + 2);
            depth -= depth > 0 ? 1 : 0;
        }
    }
    // A line that leaves a comment open doesn't count, nor does what stands before the comment.
    line.resize(depth > 0 ? 0 : std::min(line.find("//"), line.size()));
}
