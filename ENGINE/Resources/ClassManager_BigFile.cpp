// The class manager's share of loading: records become resources, paths become names, commands open bigfiles.

#include "Agents/ABC_ScriptManager.h"
#include "Agents/StreamAgent_K.h"
#include "Base/ReadCursor_K.h"
#include "Kernel/ClassManager_K.h"
#include "Kernel/Console_K.h"
#include "Kernel/Globals_K.h"
#include "Rendering/Renderer_K.h"
#include "Resources/BigFileLoader_K.h"
#include "Resources/ResourceObject_K.h"
#include "Resources/StreamFile_K.h"
#include "Resources/UnPack_K.h"

#include <vector>

namespace {

/// Always false: says what is wrong with a record.
bool Refuse(const LoadRequest& request, const char* fault)
{
    Console_K::PrintError("Record %08x of class %08x in %s: %s", request.Header.Name, request.Header.Class,
                          std::string(request.File).c_str(), fault);
    return false;
}

/// Reads the data of the request's object. It must take all of it.
bool ReadData(const LoadRequest& request, std::span<const std::byte> data)
{
    ReadCursor_K cursor(data);
    request.Object->Load(cursor);
    return !cursor.Failed() && cursor.Left() == 0 ? true : Refuse(request, "damaged data");
}

bool HasBigFileArgument()
{
    // The command's own word counts as text 0, so two texts mean one argument.
    if (gData.Cons->GetCount() < 2) {
        Console_K::PrintError("Invalid Parameters");
        return false;
    }
    if (gData.ClassMgr->IsBigFileWrite || !gData.ClassMgr->IsBigFileRead) {
        Console_K::PrintError(gData.ClassMgr->IsBigFileWrite ? "No Bigfile generation in not _NAME_K_STRING Mode"
                                                             : "No ASCII loading MASTERBF Mode");
        Console_K::PrintError("No bigfile can be opened before EnableBF Read");
        return false;
    }
    return true;
}

bool OpenBF()
{
    if (!HasBigFileArgument())
        return false;
    const std::string name       = gData.Cons->GetText(1);
    const std::string agentClass = gData.Cons->GetCount() > 2 ? gData.Cons->GetText(2) : "StreamAgent_K";
    return gData.ClassMgr->OpenBigFile(name, K_NameCrc(agentClass));
}

bool OpenBFS()
{
    if (!HasBigFileArgument())
        return false;
    gData.ClassMgr->OpenIndexedBigFile(gData.Cons->GetText(1));
    // True means only that the opening has begun. The loader reads the file in its later steps and
    // prints any fault then.
    return true;
}

bool CloseBF()
{
    // A load that still runs goes on; what is loaded stays.
    return true;
}

}  // namespace

void ClassManager_K::RegisterBigFileCommands()
{
    gData.Cons->AddCommand("OpenBF", &OpenBF, " [BigFileName] [StreamAgentInherit=Default StreamAgent_K]");
    gData.Cons->AddCommand("OpenBFS", &OpenBFS, " [BigFileName]");
    // The same function as OpenBF, so it has the same arguments and conditions.
    gData.Cons->AddCommand("ForceBF", &OpenBF, "No Comment");
    gData.Cons->AddCommand("CloseBF", &CloseBF, "No Comment");
}

// ---- Records -----------------------------------------------------------------------------------

bool ClassManager_K::LoadRscLinks(LoadRequest& request)
{
    const RscHeader& header = request.Header;
    // A resource that several files contain is made from the first one loaded. Nothing is printed
    // and request.Object isn't set, so the caller must not use it after false.
    if (!FindResource(header.Name).IsNull())
        return false;  // it stays as it is

    if (header.Name == 0)
        return Refuse(request, "no name");
    // Must come before the links are cut out below, since first() may not be asked for more than
    // the body holds.
    if (header.RscLinkSize > request.Body.size())
        return Refuse(request, "damaged size");
    // Room for links and data is checked together, before there is an object to undo. The sum is
    // made as size_t, so two large sizes don't wrap round in 32 bits.
    if (!K_HasRoomFor(size_t{ header.RscLinkSize } + header.RscDataSize))
        return Refuse(request, "not enough memory");
    const Handle_K handle = NewResourceObject(header.Class, header.Name);  // null for what isn't a resource
    if (handle.IsNull())
        return Refuse(request, "no resources are made of this class");

    request.Object = handle.GetObject();
    ReadCursor_K links(request.Body.first(header.RscLinkSize));
    request.Object->LoadLinks(links);
    if (!links.Failed() && links.Left() == 0)  // the object may have a name of its own there
        return true;

    // Otherwise FindResource would go on finding the half-made object, and a later file couldn't
    // supply the resource.
    DeleteHandle(handle);
    request.Object = nullptr;
    return Refuse(request, "damaged links");
}

bool ClassManager_K::LoadResourceData(LoadRequest& request)
{
    const RscHeader& header = request.Header;
    const Handle_K   handle = FindResource(header.Name);
    // The object must exist already, made by LoadRscLinks just before or during an earlier
    // opening. It is found by name, so this also serves data that is read later.
    if (handle.IsNull() || header.RscLinkSize > request.Body.size())
        return Refuse(request, "LoadResourceData Unknown Object");
    request.Object = handle.GetObject();

    const std::span<const std::byte> stored = request.Body.subspan(header.RscLinkSize);
    // Packed data can't be read in place. It is unpacked into the caller's buffer, or into one
    // that lives only until this returns when the caller's is too small.
    if (header.Packed) {
        const UnPack_K         packed(stored);
        std::vector<std::byte> ownBuffer;
        std::span<std::byte>   unpacked = request.UnpackBuffer;
        if (unpacked.size() < packed.GetSize()) {
            ownBuffer.resize(packed.GetSize());
            unpacked = ownBuffer;
        }
        // Both sizes must agree before unpacking. As the buffer holds at least GetSize() bytes,
        // the first() below then stays within it.
        if (packed.GetSize() != header.RscDataSize || !packed.Unpack(unpacked))
            return Refuse(request, "damaged packed data");
        return ReadData(request, unpacked.first(header.RscDataSize));
    }
    // More bytes than needed are no fault, because the stored size includes padding; first() below
    // cuts that off. Fewer mean damage.
    if (header.RscDataSize > stored.size())
        return Refuse(request, "damaged size");

    HandleRec_K& record = HandleRecDA[handle.GetId()];
    // The object then exists with its links but without data, and this still counts as success, so
    // LoadResource keeps it. A ClassIndex below 0 can't be looked up in Classes, so such an object
    // is read at once.
    if (request.DeferData && record.ClassIndex >= 0 && Classes[record.ClassIndex].Flags.Has(ClassFlag::DeferData)) {
        record.Flag.Set(HandleFlag::DataDeferred);
        return true;
    }
    if (!ReadData(request, stored.first(header.RscDataSize)))
        return false;                                               // deferred data stays asked for, and is never handed out
    FlagSet<HandleFlag>& flags = HandleRecDA[handle.GetId()].Flag;  // the record may have moved
    flags.Set(HandleFlag::DataLoaded);
    flags.Clear(HandleFlag::DataAsked);
    return true;
}

// Links come first, because they make the object that the data is read into. On failure no object
// made here is left behind.
bool ClassManager_K::LoadResource(LoadRequest& request)
{
    if (!LoadRscLinks(request))
        return false;
    if (LoadResourceData(request))
        return true;
    // Object is still set here: LoadRscLinks has set it, and LoadResourceData doesn't clear it
    // when it fails.
    DeleteHandle(request.Object->GetHandle());
    request.Object = nullptr;
    return false;
}

Handle_K ClassManager_K::GetResourceHandle(std::string_view path) const
{
    return FindResource(GetNameId(path));
}

Handle_K ClassManager_K::AssumeGetResourceObject(std::string_view path) const
{
    const Handle_K handle = GetResourceHandle(path);
    // Only prints; the null handle is still returned, and the caller has to deal with it.
    if (handle.IsNull())
        Console_K::PrintError("AssumeGetResourceObject Failed %s", std::string(path).c_str());
    return handle;
}

// ---- Whole files -------------------------------------------------------------------------------

bool ClassManager_K::OpenBigFile(std::string_view name, Name_K streamAgentClass)
{
    const auto agentOf = [](Handle_K handle) { return dynamic_cast<StreamAgent_K*>(handle.GetObject()); };

    Handle_K handle = gData.ScriptMgr->GetStreamAgent();
    // The present agent is used again only when its class is exactly the one asked for; a derived
    // class gets a new agent. The cast is tested first, so the class record is asked for only when
    // there is an agent.
    if (!agentOf(handle) || GetClassRecord(handle)->Class != streamAgentClass)
        handle = gData.ScriptMgr->CreateStreamAgent(streamAgentClass);
    // The class asked for may not exist or may not be a StreamAgent_K. The plain agent then takes
    // the file.
    if (!agentOf(handle))
        handle = gData.ScriptMgr->CreateStreamAgent(K_NameCrc("StreamAgent_K"));

    StreamAgent_K* const agent = agentOf(handle);
    return agent && agent->Open(BigFileRoot + std::string(name) + ".DPC");
}

void ClassManager_K::OpenIndexedBigFile(std::string_view name)
{
    // One loader serves all indexed files in turn: opening the next closes the one before.
    if (!Indexed)
        Indexed = std::make_unique<BigFileLoader_K>();
    Indexed->Open(BigFileRoot + std::string(name) + ".DPC.STR");
    // What the file before was still asked for may be in this one.
    for (HandleRec_K& record : HandleRecDA)
        record.Flag.Clear(HandleFlag::DataAsked);
}

void ClassManager_K::BeginLoad()
{
    // Loads may overlap, and only the first takes the locks. With two files the count goes 1, 2,
    // 1, 0, and EndLoad undoes everything at 0, so each BeginLoad needs exactly one EndLoad.
    if (LoadCount++ != 0)
        return;
    StopAsynchCheck();  // it would delete what the file counts on
    LockCheckHandles(true, CheckLock::Load);
    gData.Cons->Hold(ConsoleHold::Load);
    if (gData.MainRdr) {
        // Remembered before it is cleared, so that EndLoad switches it on again only if it was on.
        WaitsForScreen = gData.MainRdr->Flags.Has(RenderFlag::VSync);
        gData.MainRdr->Flags.Clear(RenderFlag::VSync);  // each frame is a step of the load
    }
}

void ClassManager_K::EndLoad()
{
    if (--LoadCount != 0)
        return;
    if (gData.MainRdr && WaitsForScreen)
        gData.MainRdr->Flags.Set(RenderFlag::VSync);
    gData.Cons->Release(ConsoleHold::Load);
    LockCheckHandles(false, CheckLock::Load);
}

void ClassManager_K::CloseBigFile()
{
    // The handles are gathered before the first Abort, so the walk over the objects is over
    // whatever an Abort does to them.
    DynArray_K<Handle_K> loads;
    CollectObjectsOfClass(K_NameCrc("StreamFile_K"), loads);
    for (const Handle_K load : loads)
        static_cast<StreamFile_K*>(load.GetObject())->Abort();
    // The loader's destructor closes its file. If that was still being opened, its resources are
    // deleted and EndLoad is called from there.
    Indexed.reset();
}
