// The first start of the renderer compiles its shaders; the second finds them in the cache and runs no compiler.

#include "Bench.h"
#include "tests/LIBPC_Common/Renderer/TestStage.h"

#include "platform/Clock.h"
#include "platform/Paths.h"

#include <cstdio>
#include <filesystem>
#include <map>
#include <unistd.h>

namespace {

/// Every shader that was compiled, and when: the compiler's results are written as soon as they are there.
std::map<std::string, std::filesystem::file_time_type> ListCache()
{
    std::map<std::string, std::filesystem::file_time_type> files;
    std::error_code                                        error;
    for (const auto& file : std::filesystem::directory_iterator(platform::RealPath("C:\\USER\\CACHE"), error))
        files[file.path().filename()] = file.last_write_time();
    return files;
}

/// Seconds until there is a picture with things, texts and a glow.
double Start()
{
    const double start = platform::ApplicationTime();
    TestStage    stage(640, 480);
    stage.Renderer->Flags.Set(RenderFlag::Glow);
    stage.AddWall({ 0, 0, 10 }, 2, { 1, 0.5f, 0 });
    stage.Draw();
    stage.Renderer->BeginRender();
    stage.Renderer->Draw(0);
    stage.Renderer->DrawText2D({ 10, 10 }, "Hello", { 1, 1, 1, 1 }, 0);
    stage.Renderer->EndRender(0);
    return platform::ApplicationTime() - start;
}

}  // namespace

int main()
{
    const std::filesystem::path folder = std::filesystem::temp_directory_path() / ("shaders" + std::to_string(getpid()));
    setenv("XDG_DATA_HOME", folder.c_str(), 1);  // the player's own shaders stay
    const double first   = Start();
    const auto   made    = ListCache();
    const double second  = Start();
    const bool   isQuiet = ListCache() == made;
    std::filesystem::remove_all(folder);
    std::fprintf(Results, "first start: %.0f ms, %zu shaders compiled; second: %.0f ms, %s; ratio %.2f\n", first * 1e3, made.size(),
                 second * 1e3, isQuiet ? "none" : "some again", second / first);
    return isQuiet && !made.empty() ? 0 : 1;
}
