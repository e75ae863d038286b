/*
 * Starts the program: hands its arguments to WinMain and returns the result.
 */
#include "Flow/Program_G.h"
#include "platform/Process.h"

int main(int count, char** arguments)
{
    Program_G game;
    return WinMain(game, platform::CommandLine(count, arguments));
}
