/*
 * Hooks through which the PC program gets the game's product data, class and command
 * registrations, start and closing answer.
 */
#pragma once

#include "LIBPC_Common/WinMain.h"

/// The game on a PC.
class Program_G : public WinProgram_K {
public:
    void SetProductInfo() override;
    void RegisterGameMoveClasses() override;
    void RegisterGameCommands() override;
    void StartGame() override;
    void ReplaceTextTokens(std::string& text) override;
    bool MayClose() override;
};
