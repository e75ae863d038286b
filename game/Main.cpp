#include "LIBPC_Common/WinGlobals.h"
#include "LIBPC_Common/WinMain.h"
#include "platform/Process.h"

namespace {

class Game : public WinProgram_K {
public:
    void SetProductInfo() override { WinSetProductNames("Kelvo Studio\\Brindlemoor", "Brindlemoor"); }
};

} // namespace

int main(int count, char** arguments)
{
    Game game;
    return WinMain(game, platform::CommandLine(count, arguments));
}
