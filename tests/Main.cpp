#include "OwnFolders.h"

#include <gtest/gtest.h>

namespace {

/// No test finds what another one has saved.
class Housekeeper : public testing::EmptyTestEventListener {
public:
    explicit Housekeeper(const OwnFolders& folders) : Folders(folders) {}

    void OnTestStart(const testing::TestInfo& test) override { Folders.Empty(); }

private:
    const OwnFolders& Folders;
};

}  // namespace

int main(int argc, char** argv)
{
    testing::InitGoogleTest(&argc, argv);
    const OwnFolders folders;
    auto&            listeners = testing::UnitTest::GetInstance()->listeners();
    listeners.Append(new Housekeeper(folders));  // it takes him over

    setenv("CI", "true", 1);                    // message boxes never block
    setenv("LP_NUM_THREADS", "2", 0);           // many tests draw at the same time: the software rasteriser must not take every core
    setenv("SDL_VIDEODRIVER", "offscreen", 1);  // no windows and no noise on a developer's desk
    setenv("SDL_AUDIODRIVER", "dummy", 1);
    return RUN_ALL_TESTS();
}

#ifdef __SANITIZE_ADDRESS__
// The graphics drivers keep memory until the end. They are told by the names of their libraries, so those must
// still be there when the leak check runs.
extern "C" int dlclose(void*) noexcept
{
    return 0;
}
extern "C" const char* __lsan_default_suppressions()
{
    return "leak:libEGL\nleak:libGL\nleak:_dri.so\nleak:libgallium\nleak:libLLVM\nleak:libdrm\n";
}
extern "C" const char* __lsan_default_options()
{
    return "print_suppressions=0";
}
// It guesses the size of those libraries' thread-local blocks from their addresses, and now and then crashes over a wrong guess.
extern "C" const char* __asan_default_options()
{
    return "intercept_tls_get_addr=0";
}
#endif
