/*
 * Runs the program's window on top of SDL. Create sets up SDL and makes a small hidden window,
 * SetSize gives it its real size and shows it, and NextEvent then turns SDL's queue into the few
 * events that the program cares about. FitIntoScreen is the late half of SetSize: the size of the
 * frame is asked for when the window first gains the focus, with IsNew as the note between them.
 * The window's destructor gives SDL's video part back, so a failed Create has to do that itself.
 */
#include "platform/Window.h"

#include "platform/Files.h"
#include "platform/Image.h"
#include "platform/Process.h"

#include <SDL.h>
#include <X11/Xlib.h>

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <string_view>
#include <utility>
#include <vector>

namespace platform {

namespace {

constexpr int SmallestWidth = 160, SmallestHeight = 120;

// What gives no event here is dropped by NextEvent, which goes on to the next one. SDL_Event is a
// union, so its type must be checked before a member is read.
std::optional<WindowEvent> Translate(const SDL_Event& event)
{
    if (event.type == SDL_QUIT)
        return WindowEvent::Closed;
    if (event.type == SDL_DISPLAYEVENT)
        return WindowEvent::DisplayChanged;
    // Repeats are left out, or holding the keys down would switch back and forth.
    if (event.type == SDL_KEYDOWN && event.key.repeat == 0 && Window::IsForWindow(event))
        return WindowEvent::FullScreenKeys;
    if (event.type != SDL_WINDOWEVENT)
        return std::nullopt;
    switch (event.window.event) {
    case SDL_WINDOWEVENT_CLOSE: return WindowEvent::Closed;
    case SDL_WINDOWEVENT_RESTORED: return WindowEvent::Restored;
    case SDL_WINDOWEVENT_MINIMIZED: return WindowEvent::Minimised;
    case SDL_WINDOWEVENT_MAXIMIZED: return WindowEvent::Maximised;
    case SDL_WINDOWEVENT_FOCUS_GAINED: return WindowEvent::FocusGained;
    case SDL_WINDOWEVENT_FOCUS_LOST: return IsUnattended() ? std::nullopt : std::optional(WindowEvent::FocusLost);
    case SDL_WINDOWEVENT_EXPOSED: return WindowEvent::Exposed;
    case SDL_WINDOWEVENT_DISPLAY_CHANGED: return WindowEvent::DisplayChanged;
    default: return std::nullopt;
    }
}

/// The pictures of an icon file are whole PNG files behind a table: the largest comes last, as programs write them.
std::optional<Image> ReadIcon(std::string_view path)
{
    File file;
    if (!file.Open(path, OpenRead))
        return std::nullopt;
    std::vector<std::byte> bytes(static_cast<size_t>(file.GetSize()));
    bytes.resize(file.Read(bytes.data(), bytes.size()));

    constexpr std::string_view pngStart = "\x89PNG";
    const std::string_view     text(reinterpret_cast<const char*>(bytes.data()), bytes.size());
    // Searched from the end, which finds the start of the last picture; from there all the rest is
    // handed to the reader.
    const size_t               start = text.rfind(pngStart);
    return start == text.npos ? std::nullopt : ReadImage(std::span(bytes).subspan(start));
}

void SetIcon(SDL_Window* window, std::string_view path)
{
    const std::optional<Image> icon = ReadIcon(path);
    if (!icon)
        return;
    // The surface only borrows these pixels, so they must live until it is freed.
    // SDL_SetWindowIcon takes a copy.
    Image        pixels  = icon->Expanded();
    SDL_Surface* surface = SDL_CreateRGBSurfaceWithFormatFrom(pixels.Levels[0].data(), pixels.Width, pixels.Height, 32,
                                                              RowBytes(pixels.Format, pixels.Width), SDL_PIXELFORMAT_ARGB8888);
    if (surface)
        SDL_SetWindowIcon(window, surface);
    SDL_FreeSurface(surface);
}

/// Xlib ends the program at the first request that the display refuses, and without a graphics driver it refuses one.
/// While this lives such a request only fails. Harmless when there is no such display.
class XErrorsPass {
public:
    XErrorsPass() : Before(XSetErrorHandler([](Display*, XErrorEvent*) { return 0; })) {}
    ~XErrorsPass() { XSetErrorHandler(Before); }

private:
    XErrorHandler Before;
};

/// Left to itself, Xlib would take everything down while other threads still use it.
int EndWithoutDisplay(Display*)
{
    std::fputs("The display has gone\n", stderr);
    // _Exit runs no destructors and no exit handlers, so nothing is taken from under the other
    // threads.
    std::_Exit(EXIT_FAILURE);
}

}  // namespace

std::unique_ptr<Window> Window::Create(const std::string& title, const std::string& icon)
{
    SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1");  // Ctrl+C ends the program even when no frame runs
    SDL_SetHint(SDL_HINT_VIDEO_MINIMIZE_ON_FOCUS_LOSS, "0");
    SDL_SetHint(SDL_HINT_QUIT_ON_LAST_WINDOW_CLOSE, "0");  // it says so once
    if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0)
        return nullptr;

    // SDL reads these when it makes the window, so they have to be set before.
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 4);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 5);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_CORE);
    SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 24);
    SDL_GL_SetAttribute(SDL_GL_STENCIL_SIZE, 8);
    // Stays until Create returns, so it covers the icon too.
    const XErrorsPass whoeverDrawsFindsOut;
    SDL_Window* const system = SDL_CreateWindow(title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, SmallestWidth,
                                                SmallestHeight, SDL_WINDOW_OPENGL | SDL_WINDOW_HIDDEN | SDL_WINDOW_RESIZABLE);
    if (!system) {
        SDL_QuitSubSystem(SDL_INIT_VIDEO);
        return nullptr;
    }
    XSetIOErrorHandler(&EndWithoutDisplay);
    SDL_SetWindowMinimumSize(system, SmallestWidth, SmallestHeight);
    SetIcon(system, icon);
    return std::unique_ptr<Window>(new Window(system));
}

Window::~Window()
{
    SDL_DestroyWindow(System);
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
}

void Window::SetSize(Size client, bool fullScreen)
{
    // Out of full screen first, so that size and place go to the window itself, which is also what
    // the user gets back later.
    SetFullScreen(false);
    SDL_SetWindowSize(System, client.Width, client.Height);
    SDL_SetWindowPosition(System, SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED);
    SetFullScreen(fullScreen);
    SDL_ShowWindow(System);
    SDL_RaiseWindow(System);
    // The frame isn't measured here but when the focus comes, in NextEvent. Without anyone
    // watching, the size stays as the program asked.
    IsNew = !IsUnattended();
}

/// With the frame that the desktop puts around it: else the picture's foot lies below the screen.
void Window::FitIntoScreen()
{
    SDL_Rect screen{};
    int      top = 0, left = 0, bottom = 0, right = 0;
    if (IsFullScreen() || SDL_GetDisplayUsableBounds(std::max(SDL_GetWindowDisplayIndex(System), 0), &screen) != 0
        || SDL_GetWindowBordersSize(System, &top, &left, &bottom, &right) != 0)
        return;
    // A usable screen of 1920 by 1040 with a frame of 1 at each side and below and 30 above leaves
    // 1918 by 1009: a picture of 1920 by 1080 shrinks to that.
    const Size room{ screen.w - left - right, screen.h - top - bottom };
    Size       size{};
    SDL_GetWindowSize(System, &size.Width, &size.Height);
    if (size.Width <= room.Width && size.Height <= room.Height)
        return;
    SDL_SetWindowSize(System, std::min(size.Width, room.Width), std::min(size.Height, room.Height));
    // The position is that of the client area, so the frame's left and top are added to bring the
    // frame itself into the corner.
    SDL_SetWindowPosition(System, screen.x + left, screen.y + top);
}

void Window::SetFullScreen(bool fullScreen)
{
    SDL_SetWindowFullscreen(System, fullScreen ? SDL_WINDOW_FULLSCREEN_DESKTOP : 0);
}

Size Window::GetSize() const
{
    Size size{};
    SDL_GetWindowSizeInPixels(System, &size.Width, &size.Height);
    return size;
}

bool Window::IsFullScreen() const
{
    // SDL_WINDOW_FULLSCREEN_DESKTOP contains this bit, so the borderless kind counts too.
    return SDL_GetWindowFlags(System) & SDL_WINDOW_FULLSCREEN;
}

bool Window::IsInFront() const
{
    return IsUnattended() || SDL_GetKeyboardFocus() == System;
}

void Window::ShowPointer(bool shown)
{
    SDL_ShowCursor(shown ? SDL_ENABLE : SDL_DISABLE);
}

void Window::ConfinePointer(bool confined)
{
    SDL_SetWindowMouseGrab(System, confined ? SDL_TRUE : SDL_FALSE);
}

void Window::HoldMouse(bool held)
{
    SDL_SetRelativeMouseMode(held ? SDL_TRUE : SDL_FALSE);
}

Point Window::GetPointer() const
{
    Point position{};
    SDL_GetMouseState(&position.X, &position.Y);
    return position;
}

std::optional<WindowEvent> Window::NextEvent(bool wait)
{
    SDL_Event event;
    while (wait ? SDL_WaitEvent(&event) : SDL_PollEvent(&event)) {
        const bool isInFront = event.type == SDL_WINDOWEVENT && event.window.event == SDL_WINDOWEVENT_FOCUS_GAINED;
        // The exchange clears the note, so this happens once for each SetSize, and a size that the
        // user chooses later is left alone.
        if (isInFront && std::exchange(IsNew, false))
            FitIntoScreen();
        if (const std::optional<WindowEvent> result = Translate(event))
            return result;
    }
    return std::nullopt;
}

bool Window::IsForWindow(const SDL_Event& key)
{
    const SDL_Keysym& pressed = key.key.keysym;
    return pressed.scancode == SDL_SCANCODE_F11 || (pressed.scancode == SDL_SCANCODE_RETURN && (pressed.mod & KMOD_ALT));
}

}  // namespace platform
