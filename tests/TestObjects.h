#pragma once

#include "Kernel/ClassManager_K.h"
#include "Kernel/ManipulatorManager_K.h"
#include "TestConsole.h"

#include <vector>

struct WithConsole {
    TestConsole Console;
};

/// Console, objects and manipulators standing alone. What is in Roots is held, as if by a manager.
class TestObjects : public WithConsole, public ClassManager_K {
public:
    TestObjects()
    {
        gData.ClassMgr       = this;
        gData.ManipulatorMgr = &Manipulators;
        Console.TakeOutput();
    }
    ~TestObjects() override
    {
        Roots.clear();
        CheckHandles();
        for (int i = 0; i < HandleRecDA.GetCount(); ++i)  // what managers hold to the end, such as the interpreter
            if (HandleRecDA[i].ObjPtr)
                DeleteHandle(HandleRecDA[i].ObjPtr->GetHandle());
        gData.ManipulatorMgr = nullptr;
        gData.ClassMgr       = nullptr;
    }

    int FlushManagers(int manager) override
    {
        for (const Handle_K root : Roots)
            MarkUsedIfUnmarked(root);
        return ClassManager_K::FlushManagers(manager);
    }

    ManipulatorManager_K  Manipulators;
    std::vector<Handle_K> Roots;
};
