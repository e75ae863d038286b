#pragma once

#include "Base/DynArray_K.h"
#include "Kernel/Handle_K.h"

/// The resources that a load has created, on their way through the three passes after loading. Links are resolved in
/// the first, so that each pass must be over before the next begins.
class NewResources {
public:
    void Add(Handle_K resource) { Resources.Add(resource); }
    int  GetCount() const { return Resources.GetCount(); }

    void BeginPasses();
    /// Goes on for so many seconds, the newest resource first. True when a pass has come to its end.
    bool Step(float budget);
    bool AreDone() const { return Pass == 3; }

    void Forget();
    /// For a load that failed: nothing half-made stays.
    void DeleteAll();

private:
    DynArray_K<Handle_K, 1024> Resources;
    int                        Pass = 0;
    int                        Next = 0;  ///< resources below this are still to come in this pass
};
