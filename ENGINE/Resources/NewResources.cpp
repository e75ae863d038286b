/*
 * Runs the after-load methods over a load's new resources in three passes, spread over as many
 * calls as the time needs. BeginPasses comes first, then Step is repeated until the third pass is
 * over; Forget and DeleteAll empty the list.
 */
#include "Resources/NewResources.h"

#include "Kernel/ClassManager_K.h"
#include "Kernel/Globals_K.h"
#include "platform/Clock.h"

void NewResources::BeginPasses()
{
    Pass = 0;
    Next = Resources.GetCount();
}

bool NewResources::Step(float budget)
{
    constexpr void (BaseObject_K::*passes[])() = { &BaseObject_K::PostLoad1, &BaseObject_K::PostLoad2, &BaseObject_K::PostLoad3 };

    double last = platform::ApplicationTime();
    while (budget > 0 && Next > 0) {
        // A handle without an object is passed over.
        if (BaseObject_K* const resource = Resources[--Next].GetObject())
            (resource->*passes[Pass])();
        const double now = platform::ApplicationTime();
        budget -= static_cast<float>(now - last);
        last = now;
    }
    // An empty list ends its pass here even with no budget.
    if (Next > 0)
        return false;
    ++Pass;
    Next = Resources.GetCount();
    return true;
}

void NewResources::Forget()
{
    Resources.Clear();
    Next = 0;
}

void NewResources::DeleteAll()
{
    for (int i = Resources.GetCount() - 1; i >= 0; --i)
        if (Resources[i].IsValid())
            gData.ClassMgr->DeleteHandle(Resources[i]);
    Forget();
}
