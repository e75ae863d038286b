#include "Flow/ScriptManager_G.h"
#include "Kernel/Globals_K.h"
#include "Kernel/ScriptInputManager_K.h"
#include "LIBPC_Common/WinGlobals.h"
#include "LIBPC_Common/WinMain.h"
#include "platform/Process.h"

namespace {

class Game : public WinProgram_K {
public:
    void SetProductInfo() override { WinSetProductNames("Kelvo Studio\\Brindlemoor", "Brindlemoor"); }

    void StartGame() override
    {
        gData.ScriptInputMgr = new ScriptInputManager_K;
        gData.ScriptMgr      = new ScriptManager_G;
    }
};

} // namespace

int main(int count, char** arguments)
{
    Game game;
    return WinMain(game, platform::CommandLine(count, arguments));
}
