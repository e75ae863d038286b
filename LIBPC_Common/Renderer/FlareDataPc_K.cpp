#include "LIBPC_Common/Renderer/FlareDataPc_K.h"

#include "Kernel/ClassManager_K.h"
#include "Kernel/Globals_K.h"
#include "LIBPC_Common/Renderer/FlarePc_K.h"

void FlareDataPc_K::CopyTo(HandleTo<ObjectDatas_K>& target, Object_K& object)
{
    const HandleTo<FlareDataPc_K> copy(gData.ClassMgr->NewObjectNamed(K_NameCrc("FlareData_K"), GetNameId()));
    target = copy;
    ObjectDatas_K::CopyTo(target, object);
    if (const auto* const flare = dynamic_cast<const FlarePc_K*>(&object))
        copy->Build(*flare);
}

void FlareDataPc_K::Build(const FlarePc_K& flare)
{
    Primitives.SetSize(flare.Elements.GetCount());
    for (int i = 0; i < Primitives.GetCount(); ++i)
        Primitives[i] = flare.MakePrimitive(i, Constants);
}
