#pragma once

/// Creates the one window, without a picture until the renderer sizes it. Ends the program when it can't be had.
void WinCreateMainWindow();

/// One pass over the window's events after each frame. True: the program must quit.
/// The game stands still while another window is in front: then this waits until ours is again.
bool WinPumpMessages();

/// Answers what has happened to the window, without ever waiting; for whoever draws without the frame loop.
/// True: the program must quit.
bool WinHandleEvents();
