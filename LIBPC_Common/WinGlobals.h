#pragma once

#include "LIBPC_Common/RegistryKey_K.h"
#include "platform/SoundOutput.h"
#include "platform/Window.h"

#include <memory>
#include <string>
#include <string_view>

class HFieldCache_K;
class SurfaceCache_K;

/// What the PC shares beside gData.
struct WinGlobals {
    std::unique_ptr<platform::Window>      MainWindow;   ///< null in a program without a picture
    std::string                            WindowIcon;   ///< path of its image
    RegistryKey_K                          SettingsKey;  ///< open from the creation of the managers to the end
    std::unique_ptr<platform::SoundOutput> Sound;        ///< null when there is nothing to hear with
    bool                                   Minimized    = false;
    double                                 FrameEnd     = 0;        ///< by the clock on the wall, in seconds
    SurfaceCache_K*                        SurfaceCache = nullptr;  ///< of the renderer
    HFieldCache_K*                         HFieldCache  = nullptr;  ///< of the renderer
};

/// Never destroyed: `exit` closes no window. It may be called because the display is gone.
extern WinGlobals& gWin;

/// Names the product, before anything asks for its settings or its folders. The key path is that of the settings;
/// what follows its first backslash also names the window and the saved games.
void        WinSetProductNames(std::string_view keyPath, std::string_view title);
std::string WinGetProductName();

/// Finds the user's folders and makes them.
void WinInitPaths();

/// Number of the language that the user chose: 1 English, 2 French, 3 Spanish, 4 German, 5 Italian, 6 Dutch.
/// English until the settings are open.
int WinGetUserLanguage();
