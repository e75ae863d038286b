/*
 * Holds the PC's shared state and derives the product's name, folders and language from the
 * registry path. WinSetProductNames must run before WinInitPaths and WinGetProductName, which read
 * that path.
 */
#include "LIBPC_Common/WinGlobals.h"

#include "Kernel/Console_K.h"
#include "Kernel/File_K.h"
#include "Kernel/Globals_K.h"

#include <cstdlib>

WinGlobals& gWin = *new WinGlobals;

void WinSetProductNames(std::string_view keyPath, std::string_view title)
{
    gData.ProductKeyPath = keyPath;
    gData.ProductTitle   = title;
    gWin.WindowIcon      = "Brin.ico";
}

std::string WinGetProductName()
{
    // Without a backslash find gives npos, and adding 1 wraps to 0, so the whole path is the name.
    return gData.ProductKeyPath.substr(gData.ProductKeyPath.find('\\') + 1);
}

void WinInitPaths()
{
    K_PrintStdout("AliasPath : %s", gData.AliasPath.c_str());
    K_BuildDir("C:\\TEMP");

    gData.UserApplPath = "C:\\USER\\Vyr";
    K_BuildDir(gData.UserApplPath);

    gData.SavegamePath = "C:\\USER\\" + gData.ProductKeyPath;
    if (!gData.GameFlag.Has(GameFlagBit::Demo))
        K_BuildDir(gData.SavegamePath);
}

int WinGetUserLanguage()
{
    std::string locale;
    gWin.SettingsKey.ReadString("UserLanguageID", locale);
    // A missing or unreadable value becomes 0 and falls to the default.
    switch (std::atoi(locale.c_str())) {
    case 1031: return 4;
    case 1034: return 3;
    case 1036: return 2;
    case 1040: return 5;
    case 1043: return 6;
    default: return 1;
    }
}
