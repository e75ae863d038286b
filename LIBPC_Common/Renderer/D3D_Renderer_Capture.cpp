// Pictures and films of the game.

#include "Kernel/Console_K.h"
#include "Kernel/File_K.h"
#include "Kernel/Globals_K.h"
#include "LIBPC_Common/Renderer/D3D_Renderer_K.h"

#include <algorithm>

namespace {

/// Rows from below.
std::vector<std::byte> Flipped(const platform::Image& image)
{
    std::vector<std::byte> out;
    const ptrdiff_t        pitch = image.Width * 4;
    // The index is signed so that the loop can end below zero. For three rows it copies rows 2, 1
    // and 0, each of Width * 4 bytes without padding.
    for (ptrdiff_t row = image.Height - 1; row >= 0; --row)
        out.insert(out.end(), image.Levels[0].begin() + row * pitch, image.Levels[0].begin() + (row + 1) * pitch);
    return out;
}

}  // namespace

bool D3D_Renderer_K::ReadBackBuffer(Picture& picture, bool flip)
{
    const platform::Image        image  = Device->ReadBackBuffer();
    const std::vector<std::byte> pixels = flip ? Flipped(image) : image.Levels[0];
    picture.Width                       = image.Width;
    picture.Height                      = image.Height;
    picture.BitsPerPixel                = 32;
    picture.Pixels.SetSize(static_cast<int>(pixels.size()));
    std::copy(pixels.begin(), pixels.end(), picture.Pixels.begin());
    return true;
}

/// The frame is complete now, its 2-D layer included.
void D3D_Renderer_K::WriteScreenshot()
{
    if (ScreenshotName.empty())
        return;
    platform::Image image = Device->ReadBackBuffer();
    // The fourth byte of each pixel is its alpha. Whatever blending left there would make parts of
    // the picture transparent.
    for (size_t alpha = 3; alpha < image.Levels[0].size(); alpha += 4)
        image.Levels[0][alpha] = std::byte{ 255 };
    const std::vector<std::byte> bytes = platform::WriteImage(image, ScreenshotName);
    // Keeps the path up to and including its last backslash. Without one, npos + 1 wraps to 0 and
    // the directory is empty.
    K_BuildDir(ScreenshotName.substr(0, ScreenshotName.find_last_of('\\') + 1));
    File_K file;
    if (!file.Open(ScreenshotName, FileWriteNew) || file.Write(bytes.data(), bytes.size()) != bytes.size() || !file.Close())
        Console_K::PrintError("Unable to create file %s", ScreenshotName.c_str());
    // Cleared after a failure too, so one request makes one attempt and not one in each frame.
    ScreenshotName.clear();
}

void D3D_Renderer_K::StartAviCapture(int frameBuffers, int framesPerSecond)
{
    // A film that is still running is closed first, which also gives the game its normal time
    // back.
    StopAviCapture();
    K_BuildDir("C:\\TEMP\\");
    Avi = std::make_unique<AviWriter_K>();
    if (!Avi->Open("C:\\TEMP\\zob.avi", ScreenWidth, ScreenHeight, frameBuffers, framesPerSecond)) {
        Avi.reset();
        Console_K::PrintError(">? Avi Open Failed...");
        return;
    }
    Renderer_K::StartAviCapture(frameBuffers, framesPerSecond);
}

void D3D_Renderer_K::StopAviCapture()
{
    if (Avi) {
        if (!Avi->Close())
            Console_K::PrintError(">? Avi Write Failed...");
        Avi.reset();
        // Undoes the fixed step that CaptureFrame set, and only if there was a film, so that a
        // stop without one leaves the game's time alone.
        gData.SetFixedFrame(0);
        gData.TimeFactor = 1;
    }
    Renderer_K::StopAviCapture();
}

/// The game runs on a fixed step meanwhile, so that the film has the game's own speed.
void D3D_Renderer_K::CaptureFrame()
{
    if (!Avi || !Flags.Has(RenderFlag::Capturing))
        return;
    if (Avi->Countdown > 0) {
        // The step counts sixtieths of a second: 30 frames per second give 2, and 60 give 1. It is
        // set during the countdown, before the first frame is stored.
        const float step = 60.0f / static_cast<float>(Avi->GetFramesPerSecond());
        if (gData.FixedFrameCount != step)
            gData.SetFixedFrame(step);
        gData.TimeFactor = 1;
        Console_K::Print(">Avi Capture Begin in %d...", Avi->Countdown--);
        return;
    }
    // StopAviCapture destroys the writer, so nothing may use Avi after this.
    if (!Avi->AddFrame(Flipped(Device->ReadBackBuffer())))
        StopAviCapture();
}
