/*
 * Provides a program with the platform's classes, a console that keeps its text and a renderer
 * that draws no viewport.
 */
#pragma once

#include "LIBPC_Common/WinMain.h"
#include "Rendering/Renderer_K.h"
#include "Run/Program_K.h"
#include "TestConsole.h"

/// The platform's classes over an engine without a picture.
struct PcProgram : Program_K {
    struct NoPicture : Renderer_K {
        void DrawViewport(int, float) override {}
    };

    Console_K* GetConsole() override { return &Console; }
    void       RegisterPcClasses() override
    {
        // Entered before the platform's classes are registered.
        gData.MainRdr = new NoPicture;
        WinRegisterPcClasses();
    }

    TestConsole Console;
};
