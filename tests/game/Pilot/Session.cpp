/*
 * Runs the whole program inside a test, frame by frame, on a clock that moves by a fixed step. The
 * constructor lays out a data folder, makes it the working directory and starts the engine there.
 * RunFrame then handles events, sound and loading in a set order before the main loop, with hooks
 * for a derived class around it. Drawing calls are swallowed except in a frame whose picture is
 * taken. Console errors are gathered along the way for GetErrors.
 */
#include "game/Pilot/Session.h"

#include "Base/String_K.h"
#include "Flow/Program_G.h"
#include "Kernel/Console_K.h"
#include "Kernel/Globals_K.h"
#include "LIBPC_Common/WinGlobals.h"
#include "LIBPC_Common/WinWindow.h"
#include "Rendering/Renderer_K.h"
#include "Resources/StreamManager_K.h"
#include "Run/Main_K.h"
#include "game/Pilot/Trace.h"
#include "platform/HeldClock.h"
#include "platform/Image.h"
#include "platform/Paths.h"

#include <epoxy/gl.h>

#include <filesystem>
#include <fstream>
#include <stdexcept>

namespace fs = std::filesystem;

namespace {

/// Takes the driver's calls that cost pixels out of its hands, and gives them back.
class Blindfold {
public:
    Blindfold() { Swap(); }
    ~Blindfold() { Swap(); }

    static inline size_t Corners = 0;  ///< that would have been drawn since it was asked last

private:
    // The same exchange serves both ways: the first puts the empty functions in the driver's place
    // and keeps the real ones here, the second puts them back.
    void Swap()
    {
        std::swap(glDrawArrays, DrawArrays);
        std::swap(glDrawElements, DrawElements);
        std::swap(glClear, Clear);
        std::swap(glBlitNamedFramebuffer, Blit);
    }

    PFNGLDRAWARRAYSPROC           DrawArrays   = [](auto, auto, auto count) { Corners += count; };
    PFNGLDRAWELEMENTSPROC         DrawElements = [](auto, auto count, auto...) { Corners += count; };
    PFNGLCLEARPROC                Clear        = [](auto...) {};
    PFNGLBLITNAMEDFRAMEBUFFERPROC Blit         = [](auto...) {};
};

/// For a run that nobody will look at: the driver needn't hear what it should draw with.
void DropDrawingStates()
{
    // Unlike the Blindfold, this is not undone. The empty function returns nothing, so only calls
    // without a result can be listed.
    const auto drop = [](auto&... calls) { ((calls = [](auto...) {}), ...); };
    drop(glProgramUniform4fv, glProgramUniform1f, glUseProgramStages, glBindTextureUnit, glBindVertexArray, glVertexArrayVertexBuffer,
         glVertexArrayElementBuffer, glNamedBufferData, glNamedBufferSubData, glTextureSubImage2D, glCompressedTextureSubImage2D,
         glSamplerParameteri, glSamplerParameterf, glEnable, glDisable, glBlendFunc, glDepthMask);
}

/// Takes the loudspeakers' place: they would ask for sound by the clock on the wall.
class Ear {
public:
    Ear()
    {
        // Opened for appending, so sessions that follow each other add to one recording.
        if (const char* const path = std::getenv("PILOT_SOUND"))
            Tape.open(path, std::ios::binary | std::ios::app);
    }

    std::span<const float> Listen(float seconds)
    {
        if (!gWin.Sound)
            return {};
        gWin.Sound->SetPaused(true);
        // Two values for each moment: a sixtieth of a second at a rate of 48000 would be 1600. The
        // result points into this buffer and holds only until the next call.
        Heard.resize(2 * static_cast<size_t>(std::lround(seconds * platform::SoundMixer::Rate)));
        gWin.Sound->Mixer.Mix(Heard);
        // If no path was given the file isn't open, and this writes nothing.
        Tape.write(reinterpret_cast<const char*>(Heard.data()), std::ssize(std::as_bytes(std::span(Heard))));
        return Heard;
    }

private:
    std::vector<float> Heard;
    std::ofstream      Tape;
};

const char* GetPictureFolder()
{
    return std::getenv("PILOT_PICTURES");
}

const char* GetTracePath()
{
    return std::getenv("PILOT_TRACE");
}

bool IsWatched()
{
    return GetPictureFolder() || GetTracePath();
}

/// A data folder of the test's own, made of links to the sample's files.
fs::path LayOutData(Course* course, const Setup& setup)
{
    const fs::path data = platform::TempFolder() + "/data";
    // Removes the links themselves and doesn't follow them, so the sample's files stay.
    fs::remove_all(data);
    fs::create_directories(data);
    if (course) {             // before the links: through them it would write into the sample
        course->StartAt({});  // behind any that the test has given, and so never found then
        if (!course->Save(data))
            throw std::runtime_error("can't write the course");
    }
    // Folders are made for real and only files are linked, so new files land in the test's own
    // folder. A folder comes before what is in it. Files that the course has saved are kept in
    // place of the sample's.
    for (const fs::directory_entry& entry : fs::recursive_directory_iterator(SAMPLE_DATA)) {
        const fs::path own = data / entry.path().lexically_relative(SAMPLE_DATA);
        if (entry.is_directory())
            fs::create_directory(own);
        else if (!fs::exists(own))
            fs::create_symlink(entry.path(), own);
    }
    // Frees the name before it is written below; opening the link for writing would overwrite the
    // sample's own script.
    fs::rename(data / "User.tsc", data / "Sample.tsc");

    std::ofstream user(data / "User.tsc");
    // The frame length is given in sixtieths of a second: 30 frames a second gives 2.
    user << "SetFrame " << 60 / setup.FramesPerSecond << "\nInitRandomSeed " << setup.Seed << "\n";
    // With neither a course nor something to play, the sample starts by its own script. Otherwise
    // one is put together here, in which the test's lines come before the command that starts
    // play.
    if (!course && setup.Play.empty()) {
        user << "BSouRCe Sample.tsc\n" << setup.Lines << "\n";
    } else {
        user << "BSouRCe SETUP.TSC\n" << (course ? "AddLevel COURSE COURSE 0 1\nBSouRCe WORLD\\COURSE.TSC\n" : "BSouRCe LEVELS.TSC\n");
        user << "InitGameMgr\n"
             << setup.Lines << "\nCheckUnlock\n"
             << (setup.Play.empty() ? "PlayLevel COURSE P_PAKO" : setup.Play) << "\n";
    }

    const char* const wanted = std::getenv("PILOT_SIZE");
    // The test's own size goes before the one from the environment, and that before the default.
    const std::string size   = !setup.PictureSize.empty() ? setup.PictureSize : wanted ? wanted : "800x600";
    std::ofstream(data / "Settings.txt") << "[Brindlemoor]\nVideoResolution = " << size << "\n";
    return data;
}

}  // namespace

// The order of the members matters: Platform is given Game, so Game is made first and goes last.
// Blind is in place before the constructor's body starts the engine, and the shutdown in the
// destructor runs while the members still exist.
struct Session::Program {
    explicit Program(const std::string& commandLine) : Platform(Game, commandLine)
    {
        gData.StreamMgr = new StreamManager_K;  // without its thread: the disk is read between the frames
        K_EngineStart();
        // Frames shall follow each other as fast as they can, without waiting for the screen.
        gData.MainRdr->Flags.Clear(RenderFlag::VSync);
    }
    ~Program() { K_EngineShutdown(); }

    Program_G                Game;
    WinPlatform              Platform;
    std::optional<Blindfold> Blind{ std::in_place };
    Ear                      Hearing;
    std::optional<Trace>     Notes;
};

Session::Session(Course* course, const Setup& setup) : Step(1 / setup.FramesPerSecond)
{
    const bool isSeen = IsWatched() || !setup.PictureSize.empty();
    // Has to be set before the program starts, since Mesa reads it when it sets up its device.
    if (!isSeen)
        setenv("GALLIUM_NOOP", "1", 1);  // Mesa's device that does nothing
    fs::current_path(LayOutData(course, setup));
    Running = std::make_unique<Program>(setup.CommandLine);
    if (!isSeen)
        DropDrawingStates();
    if (const char* const path = GetTracePath())
        Running->Notes.emplace(path);
}

Session::~Session()
{
    // The engine shuts down while its data folder is still the working directory.
    Running = nullptr;
    fs::current_path("/");
}

void Session::RunFrame()
{
    if (Ended)
        throw std::runtime_error("the program has ended");
    // Films by itself: every 2 s when a trace is written, unless the environment says otherwise.
    if (const float between = GetWish("PILOT_FILM", GetTracePath() ? 2.0f : 0.0f); between > 0 && GetTime() >= NextOfFilm) {
        String_K<> name;
        name.Sprintf("film-%06.1f", GetTime());
        // Set before the picture is taken, because that calls RunFrame again; with the old time it
        // would come here without end.
        NextOfFilm = GetTime() + between;
        return TakePicture(name.Get());  // runs this frame
    }
    // Multiplied from the count of frames rather than summed, so rounding errors don't pile up in
    // a long run.
    platform::HoldClock(++Frames * double{ Step });
    // Hands move before the events are handled, so this frame can already feel them.
    BeforeFrame();
    Ended                              = WinHandleEvents();
    const std::span<const float> heard = Running->Hearing.Listen(Step);
    // Loads until nothing is left to do, so how fast the disk is doesn't change in which frame
    // something is there.
    while (gData.StreamMgr->WorkerPass()) {}
    CoreMainLoop();
    platform::ReleaseClock();
    // Errors are kept whenever the printed text has changed in length, so they outlast their place
    // in the console's own list.
    if (const size_t size = gData.Cons->GetPrintedText().size(); std::exchange(PrintedSize, size) != size)
        OldErrors = GetErrors();
    if (Running->Notes)
        Running->Notes->EndFrame(Frames, std::exchange(Blindfold::Corners, 0), heard);
    AfterFrame();
}

// Runs exactly one frame whether anyone watches or not, so that taking pictures doesn't change the
// course of a test.
void Session::TakePicture(const std::string& name)
{
    if (IsWatched())
        Look(name);
    else
        RunFrame();
}

platform::Image Session::Look(const std::string& name)
{
    // Only this one frame is drawn for real; the blindfold is back before the picture is read.
    Running->Blind.reset();
    RunFrame();
    Running->Blind.emplace();

    Renderer_K::Picture picture;
    if (!gData.MainRdr->ReadBackBuffer(picture))
        throw std::runtime_error("the picture can't be read");
    platform::Image image{
        platform::TextureFormat::X8R8G8B8, picture.Width, picture.Height, { { picture.Pixels.begin(), picture.Pixels.end() } }
    };
    if (Running->Notes)
        Running->Notes->SeePicture(image);
    if (GetPictureFolder()) {
        const std::string path = std::string(GetPictureFolder()) + "/" + name + ".png";
        writer::SaveFile(path, platform::WriteImage(image, path));
    }
    return image;
}

void Session::Command(const std::string& line)
{
    constexpr float patience = 20;
    gData.Cons->InterpretLine(line);
    // A line that is carried out at once costs no frame; otherwise the game runs on for up to 20 s
    // of its own time.
    for (const float end = GetTime() + patience; gData.Cons->IsCommandPending(line); RunFrame())
        if (GetTime() > end)
            throw std::runtime_error("the console never came to: " + line);
}

bool Session::HasPrinted(std::string_view text) const
{
    return gData.Cons->GetPrintedText().find(text) != std::string::npos;
}

std::vector<std::string> Session::GetErrors() const
{
    // Told like errors, so that they stand out; but nothing is wrong.
    constexpr std::string_view notices[] = { "Path : ",           "Missing Memory After", " unlocked *",   "Lancement anims",
                                             "Reset anims",       "MISSION Started",      "MISSION Check", "BLINDAGE DE FADE",
                                             "_MASTER Set",       "_BIGFILE Set",         "_PC Set",       "deja finie",
                                             "pas encore ouverte" };

    // Begins with the errors kept from earlier frames and adds those the console holds now. An
    // error that comes again with the same words is listed once.
    std::vector<std::string> lines = OldErrors;
    for (const std::string_view line : gData.Cons->GetErrors()) {
        const auto isPartOfLine = [&](std::string_view words) { return line.find(words) != std::string_view::npos; };
        // A notice counts wherever it stands in the line, so a real error that contains such words
        // would be left out as well.
        if (std::ranges::none_of(notices, isPartOfLine) && std::ranges::find(lines, line) == lines.end())
            lines.emplace_back(line);
    }
    return lines;
}
