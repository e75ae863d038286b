#pragma once

#include <string>

class Console_K;

/// What the engine asks of the program around it. The game's main gives the real one to
/// K_EngineRun; a test gives its own. Every default is that of an engine standing alone.
class Program_K {
public:
    virtual ~Program_K() = default;

    /// The console, before anything else is printed. Owned by the program.
    virtual Console_K* GetConsole() = 0;

    /// Creates the platform's renderer, sound, movies, input, saved games and extra memory in gData.
    /// Not called with "-I". False: the program can't run on this machine.
    virtual bool CreateManagers() { return true; }
    virtual void ShutdownPlatform() {}

    /// Classes beside the engine's own, in the registry's order.
    virtual void RegisterPcClasses() {}
    virtual void RegisterGameMoveClasses() {}
    virtual void RegisterGameCommands() {}

    /// Creates the script input manager and the script manager.
    virtual void StartGame();
    virtual void ShutdownGame() {}

    /// One pass over the window's messages after each frame. True: the program must quit.
    virtual bool PumpMessages();

    /// The player closes the window. False: the game has a question first, and the window stays.
    virtual bool MayClose() { return true; }

    /// The language of whoever plays, a LanguageId.
    virtual int GetUserLanguage() { return 1; }
    /// Puts localised words and button signs in the place of "STR_..." in a text that is being registered.
    virtual void ReplaceTextTokens(std::string& text) {}

    /// Render caches, once a frame.
    virtual void UpdateRenderCaches(float dt) {}
};
