/*
 * Prepares the console, a font, the system's data and a recording painter, so that pages can be
 * built from texts given to Store and their drawing read from Painter.
 */
#pragma once

#include "Agents/Agent_K.h"
#include "Rendering/SystemDatas_K.h"
#include "Resources/Txt_K.h"
#include "TestFont.h"

#include <memory>

/// What pages and menus need: fonts in the system's data, a screen of 800 x 600, and stored descriptions.
class TestPages : public TestObjects {
public:
    TestPages()
    {
        RegisterClass<Txt_K>("Txt_K", "ResourceObject_K");
        MakeTestFont(*this, "DB:>FONT.TFONT");
        Datas             = std::make_unique<SystemDatas_K>();
        gData.SystemDatas = Datas.get();
        SystemDatas_K::RegisterCommands();
        // Needs both the font and the registered commands from above.
        Console.Execute("LoadFOnt FONT", LineEcho::Silent);
        Painter.SetScreenSize(800, 600);
        Console.TakeOutput();
    }
    ~TestPages() override
    {
        // The data go while the class manager still stands; the base clears the objects
        // afterwards.
        Datas.reset();
        gData.SystemDatas = nullptr;
    }

    void Store(const char* path, std::string_view description)
    {
        // A path stored before keeps its resource and only gets a new text, so existing handles
        // see the change.
        HandleTo<Txt_K> text(FindResource(K_NameCrc(path)));
        if (!text)
            text = HandleTo<Txt_K>(NewResourceObject(K_NameCrc("Txt_K"), K_NameCrc(path)));
        text->Text.SetMemory(description.size(), description.data());
    }

    TestPainter                    Painter;
    std::unique_ptr<SystemDatas_K> Datas;
};
