/*
 * Keeps one record per object, hands out handles made of record index and key, and deletes objects
 * that no manager marks. Free record indices wait in a ring; a deletion changes the record's key,
 * so that old handles stop matching, and puts the index at the ring's end. A check clears the
 * marks, lets the managers mark what they hold, then sweeps the records still unmarked.
 * CheckHandles does this at once and repeats it, while StepAsynchCheck spreads a single round over
 * many frames. Locks and the console's queue decide when a check may start.
 */
#include "Kernel/HandleManager_K.h"

#include "Base/Assert_K.h"
#include "Base/Hi_MemoryManager_K.h"
#include "Kernel/ClassManager_K.h"
#include "Kernel/Console_K.h"
#include "Kernel/Globals_K.h"
#include "Rendering/Renderer_K.h"
#include "Resources/BigFileLoader_K.h"
#include "platform/Clock.h"

#include <numeric>
#include <utility>

namespace {

constexpr int RecordsAtOnce = 0x4000;

}  // namespace

HandleTable gHandles;

HandleManager_K::HandleManager_K()
{
    Expand();
}

HandleManager_K::~HandleManager_K()
{
    // Handles look their objects up through this table; with a count of 0 each gives null once the
    // records go.
    gHandles = {};
}

// Runs only when no index is free, so the ring can be refilled from slot 0 without losing one.
// With 16384 records in use, the second call grows to 32768 and queues 16384 to 32767. gHandles
// must be set again, because the array may have moved.
void HandleManager_K::Expand()
{
    const int count = HandleRecDA.GetCount();
    Console_K::Print("?HandleManager_K Expanded (%d)", count);

    HandleRecDA.SetSize(count + RecordsAtOnce);
    FreeRing.SetSize(HandleRecDA.GetCount());
    FirstFree = 0;
    FreeCount = RecordsAtOnce;
    std::iota(FreeRing.begin(), FreeRing.begin() + FreeCount, static_cast<uint32_t>(count));
    gHandles = { HandleRecDA.Data(), static_cast<uint32_t>(HandleRecDA.GetCount()) };
}

// ---- Handles -----------------------------------------------------------------------------------

HandleRec_K* HandleManager_K::FindRecord(Handle_K handle)
{
    if (handle.GetId() >= static_cast<uint32_t>(HandleRecDA.GetCount()))
        return nullptr;
    HandleRec_K& record = HandleRecDA[handle.GetId()];
    // The null handle has key 0, which no record carries, so it fails here without a test of its
    // own.
    return record.ObjPtr && record.Key == handle.GetKey() ? &record : nullptr;
}

Handle_K HandleManager_K::NewHandle(BaseObject_K* object, Name_K name, int classIndex, FlagSet<HandleFlag> flags)
{
    if (FreeCount == 0)
        Expand();
    const uint32_t index = FreeRing[FirstFree];
    FirstFree            = (FirstFree + 1) % FreeRing.GetCount();
    --FreeCount;

    HandleRec_K& record = HandleRecDA[index];
    record.ObjPtr       = object;
    record.Name         = name;
    record.ClassIndex   = static_cast<int16_t>(classIndex);
    record.Flag         = flags;
    // New is not None, so a check already under way doesn't delete an object that its mark passes
    // came too early to see.
    record.State        = HandleRec_K::Mark::New;

    const Handle_K handle(index, record.Key);
    object->Handle = handle;
    object->Name   = name;
    if (flags.Has(HandleFlag::Resource))
        K_Assert(Names.Insert(name, index), "bResult", "Two resources have one name");
    object->Init();  // may make further objects: the record has moved then
    return handle;
}

void HandleManager_K::DeleteHandle(Handle_K handle)
{
    HandleRec_K* record = FindRecord(handle);
    K_Assert(record != nullptr, "CheckKey(aGblID.Ref.ID,aGblID.Ref.Key)");

    if (record->Flag.Has(HandleFlag::Resource))
        Names.Remove(record->Name);
    record->State      = HandleRec_K::Mark::None;
    record->ClassIndex = -1;
    delete record->ObjPtr;

    record                                                    = &HandleRecDA[handle.GetId()];  // a destructor may have made objects
    record->ObjPtr                                            = nullptr;
    record->Name                                              = 0;
    // Key 0 is skipped, so that record 0 can't yield the null handle: 254 becomes 255, and 255
    // becomes 1.
    record->Key                                               = record->Key == 255 ? 1 : record->Key + 1;
    record->Flag                                              = {};
    // The index goes back only after the destructor, so objects made there can't take this record.
    // With 16384 slots, FirstFree at 16380 and 10 free indices, it lands in slot 6.
    FreeRing[(FirstFree + FreeCount++) % FreeRing.GetCount()] = handle.GetId();
}

bool HandleManager_K::SetHandleName(Handle_K handle, Name_K name)
{
    HandleRec_K* const record = FindRecord(handle);
    if (!record)
        return false;
    // Names maps a resource's name to its record; a rename here would leave the entry under the
    // old name.
    K_Assert(!record->Flag.Has(HandleFlag::Resource), "!(HdlRec.Flag&HandleRec_K::RSC)");
    record->Name = name;
    return true;
}

Name_K HandleManager_K::GetNameId(Handle_K handle) const
{
    const HandleRec_K* const record = FindRecord(handle);
    return record ? record->Name : 0;
}

Handle_K HandleManager_K::FindResource(Name_K name) const
{
    const HashTable_K::Entry* const entry = Names.Find(name);
    return entry ? Handle_K(entry->Value, HandleRecDA[entry->Value].Key) : Handle_K();
}

BaseObject_K* HandleManager_K::GetLoadedObject(Handle_K handle, float priority)
{
    const HandleRec_K* const record = FindRecord(handle);
    if (!record)
        return nullptr;
    if (!record->Flag.Has(HandleFlag::DataDeferred) || record->Flag.Has(HandleFlag::DataLoaded))
        return record->ObjPtr;
    // The order matters: AskForData sets DataAsked, so it may run only when the loader takes
    // requests. Otherwise the data would count as asked for, and later calls would request
    // nothing.
    if (Indexed && Indexed->TakesRequests() && AskForData(record->Name))
        Indexed->RequestReload(record->Name, priority);
    return nullptr;
}

bool HandleManager_K::AskForData(Name_K name)
{
    HandleRec_K* const record = FindRecord(FindResource(name));
    if (!record || !record->Flag.Has(HandleFlag::DataDeferred) || record->Flag.Has({ HandleFlag::DataLoaded, HandleFlag::DataAsked }))
        return false;
    record->Flag.Set(HandleFlag::DataAsked);
    return true;
}

bool HandleManager_K::ReleaseData(Handle_K handle, FlagSet<HandleFlag> flags)
{
    HandleRec_K* const record = FindRecord(handle);
    K_Assert(record != nullptr, "CheckKey(aGblID.Ref.ID,aGblID.Ref.Key)");
    if (!record->Flag.Has(flags))
        return false;
    record->Flag.Clear(flags);
    record->ObjPtr->ReleaseData();
    return true;
}

// ---- Handle checks -----------------------------------------------------------------------------

HandleRec_K::Mark HandleManager_K::GetHandleState(Handle_K handle) const
{
    const bool known = handle.GetId() < static_cast<uint32_t>(HandleRecDA.GetCount()) && HandleRecDA[handle.GetId()].Key == handle.GetKey();
    return known ? HandleRecDA[handle.GetId()].State : HandleRec_K::Mark::None;
}

bool HandleManager_K::MarkHandle(Handle_K handle)
{
    HandleRec_K* const record = FindRecord(handle);
    if (!record || record->State == HandleRec_K::Mark::Used)
        return false;
    record->State = HandleRec_K::Mark::Used;
    return true;
}

void HandleManager_K::MarkUsedIfUnmarked(Handle_K handle)
{
    // The outermost call does the work of the others: a file's links may form a chain that no stack would hold.
    ToMark.push_back(handle);
    if (std::exchange(IsMarking, true))
        return;
    while (!ToMark.empty()) {
        // The handle is popped before MarkUsed, which may push more. One that was queued twice is
        // skipped the second time if it has been marked Used by then.
        const HandleRec_K* const record = FindRecord(ToMark.back());
        ToMark.pop_back();
        if (record && record->State != HandleRec_K::Mark::Used)
            record->ObjPtr->MarkUsed();
    }
    IsMarking = false;
}

void HandleManager_K::ClearMarks()
{
    for (HandleRec_K& record : HandleRecDA)
        record.State = HandleRec_K::Mark::None;
}

bool HandleManager_K::IsUnused(int index) const
{
    const HandleRec_K& record = HandleRecDA[index];
    return record.ObjPtr && record.State == HandleRec_K::Mark::None;
}

int HandleManager_K::DeleteUnused(bool isFirstPass)
{
    // New marks vanish too: an object made before the check survives only if it gets marked again.
    ClearMarks();
    FlushManagers(-1);

    int deleted = 0;
    for (int index = 0; index < HandleRecDA.GetCount(); ++index) {
        if (IsUnused(index)) {
            // PrepareRelease runs before the first deletion of the first pass, and not at all when
            // that pass finds nothing to delete.
            if (isFirstPass && deleted == 0 && gData.MainRdr)
                gData.MainRdr->PrepareRelease();
            DeleteHandle(Handle_K(static_cast<uint32_t>(index), HandleRecDA[index].Key));
            ++deleted;
        }
    }
    return deleted;
}

int HandleManager_K::CheckHandles()
{
    if (AsynchRuns)
        return 0;
    if (!Locks.IsEmpty()) {
        Console_K::Print("[CheckHandles] Forbid %u", gData.FrameCounter);
        CheckAsked = true;
        return 0;
    }
    if (CheckAsked) {
        Console_K::Print("[CheckHandles] Forbid Done %u", gData.FrameCounter);
        CheckAsked = false;
    }

    // Passes that delete 5, 2 and 0 objects return 7; a check with nothing to delete still costs
    // one full mark pass.
    int deleted = 0;
    while (const int inThisPass = DeleteUnused(deleted == 0))  // what was deleted may have been the last to hold others
        deleted += inThisPass;
    if (deleted != 0) {
        Console_K::Print("[CheckHandles] : %d Deleted - %d Hdls - %u FrameCount", deleted, GetHandleCount(), gData.FrameCounter);
        K_PrintFreeMem();
    }

    Minimize();
    ChecksDone = true;
    return deleted;
}

void HandleManager_K::LockCheckHandles(bool on, CheckLock who)
{
    // Each kind of lock is one bit, not a count: a single unlock ends repeated locks of the same
    // kind.
    Locks.Put(who, on);
    if (!CheckAsked || on)
        return;
    if (who == CheckLock::Load && gData.Cons) {
        // Nobody holds the new resources yet: waiting lines and running scripts do that first.
        CheckAsked = false;
        gData.Cons->InterpretLast("CheckHandles");
    } else if (Locks.IsEmpty()) {
        CheckHandles();
    }
}

bool HandleManager_K::StartAsynchCheck()
{
    if (AsynchRuns || Locks.Has(CheckLock::Load) || (gData.Cons && gData.Cons->IsHeld()))
        return false;

    AsynchRuns    = true;
    AsynchManager = 0;
    AsynchCursor  = -1;
    ClearMarks();
    if (gData.Cons)
        gData.Cons->Hold(ConsoleHold::HandleCheck);
    Console_K::PrintError("> AsynchCheckHandles (Frame %u)", gData.FrameCounter);
    return true;
}

void HandleManager_K::StopAsynchCheck()
{
    if (!AsynchRuns)
        return;
    AsynchRuns = false;
    if (gData.Cons)
        gData.Cons->Release(ConsoleHold::HandleCheck);
}

void HandleManager_K::AsynchCheckHandles(float dt)
{
    if (AsynchRuns)
        StepAsynchCheck(dt);
    else if (Indexed)
        Indexed->Step(dt);
}

void HandleManager_K::DrawStreamDisplay() const
{
    if (Indexed)
        Indexed->Draw();
}

// Each call does one piece. Twelve calls mark for one manager each, the thirteenth only gets -1,
// the next looks for an unused record, and later ones delete downwards from there. When the cursor
// has run out, the following call searches again from the top and, if nothing is left, trims,
// releases the console and ends the run.
void HandleManager_K::StepAsynchCheck(float budget)
{
    if (AsynchManager >= 0) {
        AsynchManager = FlushManagers(AsynchManager);
        return;
    }

    if (AsynchCursor < 0) {
        AsynchCursor = HandleRecDA.GetCount() - 1;
        while (AsynchCursor >= 0 && !IsUnused(AsynchCursor))
            --AsynchCursor;
        if (AsynchCursor < 0) {
            AsynchRuns = false;
            Minimize();
            if (gData.Cons)
                gData.Cons->Release(ConsoleHold::HandleCheck);
            Console_K::PrintError("> AsynchCheckHandles Done (Frame %u)", gData.FrameCounter);
        }
        return;
    }

    constexpr int deletionsPerLookAtTheClock = 6;
    int           deleted                    = 0;
    double        start                      = platform::ApplicationTime();
    // The budget is charged after every sixth deletion, so a step may overrun it: with 2 ms to
    // spend and 1.5 ms per six, twelve objects go. The cursor moves before the budget is tested,
    // so the next step starts at the following record.
    for (; AsynchCursor >= 0 && budget > 0; --AsynchCursor) {
        if (!IsUnused(AsynchCursor))
            continue;
        DeleteHandle(Handle_K(static_cast<uint32_t>(AsynchCursor), HandleRecDA[AsynchCursor].Key));
        if (++deleted % deletionsPerLookAtTheClock == 0) {
            const double now = platform::ApplicationTime();
            budget -= static_cast<float>(now - start);
            start = now;
        }
    }
}
