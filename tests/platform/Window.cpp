/*
 * Checks window creation and the translation of SDL events into the window's own. Events are
 * pushed into SDL's queue and drawn out through NextEvent, and the input devices read from the
 * same process, so a key that the window keeps must not reach them.
 */
#include "platform/Window.h"

#include "platform/InputDevices.h"

#include <gtest/gtest.h>

#include <SDL.h>

using namespace platform;

namespace {

// Empties the queue; tests call it first so that events from opening the window do not mix with
// their own.
std::vector<WindowEvent> TakeEvents(Window& window)
{
    std::vector<WindowEvent> events;
    while (const std::optional<WindowEvent> event = window.NextEvent())
        events.push_back(*event);
    return events;
}

void Push(Uint8 windowEvent)
{
    SDL_Event event{};
    event.type         = SDL_WINDOWEVENT;
    event.window.event = windowEvent;
    SDL_PushEvent(&event);
}

}  // namespace

TEST(Window, OpensWithoutADisplayAndCarriesAPicture)
{
    const std::unique_ptr<Window> window = Window::Create("Test", "missing.bmp");
    ASSERT_TRUE(window) << SDL_GetError();
    window->SetSize({ 320, 200 }, false);
    EXPECT_EQ(window->GetSize().Width, 320);
    EXPECT_EQ(window->GetSize().Height, 200);
    EXPECT_FALSE(window->IsFullScreen());

    // A context can be made only if the window was created for OpenGL.
    const SDL_GLContext context = SDL_GL_CreateContext(window->GetSystemWindow());
    EXPECT_TRUE(context) << SDL_GetError();
    SDL_GL_DeleteContext(context);
}

TEST(Window, KeepsTheKeysThatAskForTheWholeScreen)
{
    const std::unique_ptr<Window>       window  = Window::Create("Test");
    const std::unique_ptr<InputDevices> devices = InputDevices::Open();
    ASSERT_TRUE(window && devices);
    TakeEvents(*window);

    const auto pressEnter = [&](Uint16 modifiers) {
        SDL_Event event{};
        event.type                = SDL_KEYDOWN;
        event.key.keysym.scancode = SDL_SCANCODE_RETURN;
        event.key.keysym.mod      = modifiers;
        SDL_PushEvent(&event);
        return TakeEvents(*window);
    };
    // Alt with Enter becomes a window event, and the devices must not see the key.
    EXPECT_EQ(pressEnter(KMOD_LALT), std::vector{ WindowEvent::FullScreenKeys });
    EXPECT_EQ(devices->ReadKeys(), KeyStates{});
    // Enter alone is no window event; though the window has read the queue first, the key must
    // still reach the devices as number 28.
    EXPECT_EQ(pressEnter(KMOD_NONE), std::vector<WindowEvent>{});
    EXPECT_TRUE(devices->ReadKeys()[28]);
}

TEST(Window, TellsWhatHappensToIt)
{
    const std::unique_ptr<Window> window = Window::Create("Test");
    ASSERT_TRUE(window);
    TakeEvents(*window);

    for (const Uint8 event : { SDL_WINDOWEVENT_MINIMIZED, SDL_WINDOWEVENT_FOCUS_LOST, SDL_WINDOWEVENT_ENTER, SDL_WINDOWEVENT_CLOSE })
        Push(event);
    // Of the four events only the first and the last are reported; losing focus and the mouse
    // entering yield nothing.
    EXPECT_EQ(window->NextEvent(true), WindowEvent::Minimised);
    EXPECT_EQ(TakeEvents(*window), std::vector{ WindowEvent::Closed });  // focus never counts while nobody watches
}
