#pragma once

#include <memory>
#include <optional>
#include <string>

struct SDL_Window;
union SDL_Event;

namespace platform {

enum class WindowEvent {
    Closed,
    Restored,
    Minimised,
    Maximised,
    FocusGained,
    FocusLost,       ///< never sent while nobody watches: automated runs go on in the background
    Exposed,         ///< the picture must be drawn again
    DisplayChanged,  ///< another resolution or another screen
    FullScreenKeys,  ///< Alt and Enter, or F11: the user wants the whole screen, or the window back
};

struct Size {
    int Width, Height;
};

struct Point {
    int X, Y;
};

/// The one window of the program, ready for the graphics device. The user may give it any size.
/// Without a display it exists off the screen. Main thread only.
class Window {
public:
    /// Hidden until it gets a size. The icon is the path of an ".ico" file with PNG pictures; a missing one is left out.
    /// Null when the system has no window for us.
    static std::unique_ptr<Window> Create(const std::string& title, const std::string& icon = {});
    ~Window();
    Window(const Window&)            = delete;
    Window& operator=(const Window&) = delete;

    /// Smaller where the screen has no room for it. Full screen: borderless, in the screen's own resolution.
    void SetSize(Size client, bool fullScreen);
    void SetFullScreen(bool fullScreen);  ///< a window comes back as it was
    Size GetSize() const;                 ///< of the client area in pixels
    bool IsFullScreen() const;
    bool IsInFront() const;  ///< keys go to this window; always true while nobody watches

    void ShowPointer(bool shown);
    void ConfinePointer(bool confined);
    /// Without an end to its way: the mouse only tells how far it was moved, and its pointer is unseen.
    void  HoldMouse(bool held);
    Point GetPointer() const;  ///< position in the client area, in pixels from the top left

    /// Takes the next event off the queue; waits for one when asked to. Nothing when the queue is empty.
    std::optional<WindowEvent> NextEvent(bool wait = false);
    /// The key that was pressed is meant for the window, not for who plays.
    static bool IsForWindow(const SDL_Event& key);

    SDL_Window* GetSystemWindow() const { return System; }  ///< for the rest of this layer

private:
    explicit Window(SDL_Window* system) : System(system) {}

    void FitIntoScreen();

    SDL_Window* System;
    bool        IsNew = false;  ///< it has a size of the program's, and its frame hasn't been measured
};

}  // namespace platform
