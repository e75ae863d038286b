/*
 * Checks how shaders are named, looked up, compiled and kept in a cache on disk. Whether a shader
 * was compiled is told from the console: compiling prints something, taking it from the cache
 * prints nothing. Make therefore uses a new library each time, so that only the cache file can
 * carry a result from one call to the next.
 */
#include "LIBPC_Common/Renderer/ShaderLibrary_K.h"

#include "Kernel/File_K.h"
#include "TestConsole.h"
#include "platform/Window.h"

#include <gtest/gtest.h>

namespace {

class ShaderLibraryTest : public testing::Test {
protected:
    ShaderLibraryTest()
    {
        // The cache lies below this path; the file name spelled out in the cache test depends on
        // it.
        gData.UserApplPath = "C:\\USER";
        std::string error;
        Device = platform::GraphicsDevice::Create(*Window, 16, 16, 0, error);
        EXPECT_TRUE(Device) << error;
    }

    /// What is printed while a new library makes the shader.
    std::string Make(const char* words = "bNoFog+bVLight")
    {
        ShaderLibrary_K library(*Device);
        PShaderDecl_K&  shader = library.GetPixelShader("base.phl", "ph_base", words);
        // Drops what was printed so far, so that the text returned comes from EnsureShader alone.
        Console.TakeOutput();
        EXPECT_TRUE(library.EnsureShader(shader, platform::ShaderStage::Pixel));
        return Console.TakeOutput();
    }

    TestConsole                               Console;
    // Declared before Device, and so destroyed after it: the device must not outlive the window it
    // was made for.
    std::unique_ptr<platform::Window>         Window = platform::Window::Create("test");
    std::unique_ptr<platform::GraphicsDevice> Device;
};

}  // namespace

TEST_F(ShaderLibraryTest, WordsAreASetAndTheirFirstOrderNamesTheFile)
{
    ShaderLibrary_K library(*Device);
    // The third word repeats the first in other case and is dropped. The name keeps bTwo before
    // bOne, as they were first given, and the same words in another order find the same
    // declaration.
    PShaderDecl_K&  shader = library.GetPixelShader("base.phl", "ph_base", "bTwo+bOne+btwo");
    EXPECT_EQ(shader.CacheName, "base##ph_base####bTwo##bOne");
    EXPECT_EQ(&library.GetPixelShader("base.phl", "ph_base", "bOne+bTwo"), &shader);
    EXPECT_NE(&library.GetPixelShader("base.phl", "ph_base", "bOne"), &shader);
    EXPECT_EQ(library.GetPixelShaderCount(), 2);
}

TEST_F(ShaderLibraryTest, KnowsWhereNamesLie)
{
    ShaderLibrary_K library(*Device);
    PShaderDecl_K&  shader = library.GetPixelShader("base.phl", "ph_base", "bNormal+bVLight");
    ASSERT_TRUE(library.EnsureShader(shader, platform::ShaderStage::Pixel));
    EXPECT_GE(shader.GetRegister(PixelConstant::DLight), 0);
    // A name that the compiled shader does not use gives -1.
    EXPECT_EQ(shader.GetRegister(PixelConstant::Omni0), -1);
    EXPECT_EQ(shader.GetStage(SpecialTexture::RadiosityMap), -1);
    // One entry must hold 0 and one must hold 2; which entries these are is left open.
    EXPECT_EQ(std::count(shader.MaterialTexture.begin(), shader.MaterialTexture.end(), 0), 1);
    EXPECT_EQ(std::count(shader.MaterialTexture.begin(), shader.MaterialTexture.end(), 2), 1);
}

TEST_F(ShaderLibraryTest, CompilesAgainOnlyWhatTheCacheHasNot)
{
    // The cache name for the default words of Make, in capitals, with the ending for pixel
    // shaders.
    constexpr char path[] = "C:\\USER\\CACHE\\BASE##PH_BASE####BNOFOG##BVLIGHT.PSC";
    EXPECT_NE(Make(), "");
    EXPECT_EQ(Make(), "");

    std::vector<std::byte> whole;
    {
        // The block ends the life of this file before replace opens the same path for writing.
        File_K file;
        ASSERT_TRUE(file.Open(path, FileRead));
        whole.assign(file.GetMemory().begin(), file.GetMemory().end());
    }
    // A failed ASSERT in here leaves only the lambda, not the test.
    const auto replace = [&](const std::vector<std::byte>& bytes) {
        File_K file;
        ASSERT_TRUE(file.Open(path, FileWriteNew));
        ASSERT_EQ(file.Write(bytes.data(), bytes.size()), bytes.size());
        ASSERT_TRUE(file.Close());
    };
    replace({ whole.begin(), whole.begin() + static_cast<ptrdiff_t>(whole.size() / 2) });
    EXPECT_NE(Make(), "");

    std::vector<std::byte> garbled = whole;
    // The length stays right, so damage of this kind cannot be found by size alone. The file must
    // have at least 200 bytes for this.
    std::fill(garbled.begin() + 100, garbled.begin() + 200, std::byte{ '?' });  // within the code
    replace(garbled);
    EXPECT_NE(Make(), "");
    // Silence now means that the compile before it has put a good file in place of the garbled
    // one.
    EXPECT_EQ(Make(), "");
}

TEST_F(ShaderLibraryTest, MissingSourceIsReportedOnce)
{
    ShaderLibrary_K library(*Device);
    testing::internal::CaptureStderr();
    // Different words make three separate declarations, yet all share one missing file, which may
    // be reported only once.
    for (const char* words : { "", "bOne", "bTwo" })
        EXPECT_FALSE(library.EnsureShader(library.GetVertexShader("nothing.vhl", "vh_base", words), platform::ShaderStage::Vertex));
    const std::string shown = testing::internal::GetCapturedStderr();
    const size_t      first = shown.find("Shader File Error");
    EXPECT_NE(first, std::string::npos);
    EXPECT_EQ(shown.find("Shader File Error", first + 1), std::string::npos);
}
