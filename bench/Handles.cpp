// What a handle costs: looking it up against reading a plain pointer from the same table.

#include "Bench.h"
#include "Kernel/ClassManager_K.h"
#include "Kernel/Globals_K.h"
#include "Resources/ResourceObject_K.h"
#include "platform/Clock.h"

#include <algorithm>
#include <cstdio>
#include <random>
#include <vector>

namespace {

/// The records with their pointers, as the lookup finds them.
class Table : public ClassManager_K {
public:
    const HandleRec_K* GetRecords() const { return HandleRecDA.Data(); }
};

/// The best of several runs, in nanoseconds for each object.
template <class Read>
double Measure(const std::vector<Handle_K>& handles, Read read)
{
    double best = 1e9;
    for (int run = 0; run < 30; ++run) {
        uint64_t     sum   = 0;
        const double start = platform::ApplicationTime();
        for (int round = 0; round < 20; ++round)
            for (const Handle_K handle : handles)
                sum += reinterpret_cast<uintptr_t>(read(handle));
        best = std::min(best, platform::ApplicationTime() - start);
        if (sum == 1)
            std::puts("");  // so that the sum counts
    }
    return best / 20 / static_cast<double>(handles.size()) * 1e9;
}

}  // namespace

int main()
{
    gData.EngineFlags.Set(EngineFlag::ConsoleOff);
    Table table;
    gData.ClassMgr = &table;
    table.RegisterClass<ResourceObject_K>("Box", "");

    std::vector<Handle_K> handles;
    for (int i = 0; i < 16'000; ++i)
        handles.push_back(table.NewObjectByName("Box"));
    std::shuffle(handles.begin(), handles.end(), std::mt19937(1));

    const HandleRec_K* const records = table.GetRecords();
    const double             plain   = Measure(handles, [=](Handle_K handle) { return records[handle.GetId()].ObjPtr; });
    const double             lookup  = Measure(handles, [](Handle_K handle) { return handle.GetObject(); });
    std::fprintf(Results, "plain pointer %.2f ns, handle %.2f ns: %.2f times (at most 3)\n", plain, lookup, lookup / plain);

    for (const Handle_K handle : handles)
        table.DeleteHandle(handle);
    gData.ClassMgr = nullptr;
    return lookup <= 3 * plain ? 0 : 1;
}
