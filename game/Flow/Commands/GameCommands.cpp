/*
 * Calls the registration function of each command family in turn; the cheats'
 * RegisterCheatCommands is not among them and needs a call of its own.
 */
#include "Flow/Commands/GameCommands.h"

#include "Menus/MenuCommands.h"
#include "Progress/OptionCommands.h"

void RegisterGameCommands()
{
    RegisterMenuCommands();
    RegisterDefinitionCommands();
    RegisterUnlockCommands();
    RegisterOptionCommands();
    RegisterLevelCommands();
    RegisterMissionCommands();
    RegisterCutSceneCommands();
    RegisterScreenCommands();
    RegisterInputCommands();
    RegisterDebugCommands();
}
