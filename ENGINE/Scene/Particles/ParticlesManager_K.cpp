/*
 * Shares one growing array of particles among numbered blocks, with links stored as indices so
 * that the array may move in memory. A new block has no elements; GetBlock cuts a run of the
 * wanted size from the free list, first taking from idle blocks if that is too short, then
 * enlarging the array. Spawn and Kill pass elements between the living and the spare run of a
 * filled block, whose counts together stay equal to its size. Releasing or stealing joins both
 * runs to the free list. GetBlock and TouchBlock stamp a block with the clock that Update
 * advances, and the stamps decide which block is idle.
 */
#include "Scene/Particles/ParticlesManager_K.h"

#include <algorithm>
#include <vector>

namespace {

constexpr int   FirstElements   = 2;
constexpr float MinimumStealAge = 2.0f;   // seconds
constexpr float ClockPeriod     = 10.0f;  // seconds

}  // namespace

int ParticleBlock_K::Spawn()
{
    if (Spare.Count == 0)
        return -1;
    const int16_t element = Spare.First;
    Spare.First           = Elements[element].Next;
    --Spare.Count;

    // Joins at the end, which keeps the living run oldest first. With an empty run there is no
    // predecessor, so First takes the index instead.
    Elements[element].Previous                           = Live.Count ? Live.Last : int16_t{ -1 };
    Elements[element].Next                               = -1;
    (Live.Count ? Elements[Live.Last].Next : Live.First) = element;
    Live.Last                                            = element;
    ++Live.Count;
    return element;
}

void ParticleBlock_K::Kill(int index)
{
    if (index < 0 || Live.Count == 0)
        return;
    ParticleElement_K& element                                             = Elements[index];
    (element.Previous >= 0 ? Elements[element.Previous].Next : Live.First) = element.Next;
    (element.Next >= 0 ? Elements[element.Next].Previous : Live.Last)      = element.Previous;
    --Live.Count;

    // From here on the element's Next leads into the spare run, so a caller that walks the living
    // ones must read Next before it kills. Previous goes stale among the spare ones; Spawn writes
    // it anew.
    element.Next = Spare.Count ? Spare.First : int16_t{ -1 };
    Spare.First  = static_cast<int16_t>(index);
    // Spare elements are put in front, so Last changes only when the run was empty. Empty joins
    // runs by Last and relies on it.
    if (Spare.Count++ == 0)
        Spare.Last = Spare.First;
}

ParticlesManager_K::ParticlesManager_K()
{
    Elements.SetSize(FirstElements);
    Free = LinkElements(0, FirstElements);
}

int ParticlesManager_K::NewBlock(int size)
{
    if (size <= 0)
        return NoBlock;
    int index = 0;
    // Takes the place of a released block if there is one; other blocks never shift, since
    // emitters hold their numbers.
    while (index < Blocks.GetCount() && Blocks[index].Is != ParticleBlock_K::State::Released)
        ++index;
    if (index == Blocks.GetCount())
        Blocks.Add({});
    Blocks[index]      = {};
    Blocks[index].Is   = ParticleBlock_K::State::Empty;
    Blocks[index].Size = size;
    return index;
}

void ParticlesManager_K::ReleaseBlock(int block)
{
    if (ParticleBlock_K* found = Find(block))
        Empty(*found, ParticleBlock_K::State::Released);
}

ParticleBlock_K* ParticlesManager_K::Find(int block)
{
    if (block < 0 || block >= Blocks.GetCount() || Blocks[block].Is == ParticleBlock_K::State::Released)
        return nullptr;
    return &Blocks[block];
}

ParticleBlock_K* ParticlesManager_K::Use(ParticleBlock_K& block)
{
    // Growth may move the array, so the pointer is renewed at each request.
    block.Stamp    = Clock;
    block.Elements = Elements.Data();
    return &block;
}

ParticleBlock_K* ParticlesManager_K::GetBlock(int block, bool& refilled)
{
    refilled               = false;
    ParticleBlock_K* found = Find(block);
    if (!found)
        return nullptr;
    if (found->Is == ParticleBlock_K::State::Empty) {
        if (!Fill(*found))
            return nullptr;
        refilled = true;
    }
    return Use(*found);
}

ParticleBlock_K* ParticlesManager_K::TouchBlock(int block)
{
    ParticleBlock_K* found = Find(block);
    return found && found->Is == ParticleBlock_K::State::Filled ? Use(*found) : nullptr;
}

void ParticlesManager_K::Update(float dt)
{
    Clock += dt;
    if (Clock <= ClockPeriod)
        return;
    // Clock and stamps go down together, which leaves idle times as they were: clock 10.5 and
    // stamp 9 become 0.5 and -1, still 1.5 seconds apart. Blocks without elements are stamped when
    // they are next filled.
    Clock -= ClockPeriod;
    for (ParticleBlock_K& block : Blocks)
        if (block.Is == ParticleBlock_K::State::Filled)
            block.Stamp -= ClockPeriod;
}

bool ParticlesManager_K::Fill(ParticleBlock_K& block)
{
    // This block is still Empty here, so it can't be robbed for itself.
    if (Free.Count < block.Size)
        StealElements(block.Size);
    if (Free.Count < block.Size && !Grow(block.Size))
        return false;

    // Size is at least 1 by NewBlock, so Size - 1 steps reach the last element to cut off. The
    // rest of the free list hangs on that element's Next, which must be read before it becomes -1.
    int16_t last = Free.First;
    for (int i = 1; i < block.Size; ++i)
        last = Elements[last].Next;
    block.Live  = {};
    block.Spare = { Free.First, last, block.Size };
    block.Is    = ParticleBlock_K::State::Filled;

    const int left      = Free.Count - block.Size;
    Free                = left ? ParticleRun{ Elements[last].Next, Free.Last, left } : ParticleRun{};
    Elements[last].Next = -1;
    return true;
}

void ParticlesManager_K::Empty(ParticleBlock_K& block, ParticleBlock_K::State state)
{
    if (block.Is == ParticleBlock_K::State::Filled)
        Free = MergeRuns(MergeRuns(Free, block.Live), block.Spare);
    block.Live     = {};
    block.Spare    = {};
    block.Elements = nullptr;
    block.Is       = state;
}

bool ParticlesManager_K::Grow(int wanted)
{
    const int count = Elements.GetCount();
    if (wanted > MaxElements)
        return false;
    // Adds the wanted number in full plus a margin, so success is enough for Fill: 2 elements and
    // 100 wanted add 116. The limit of 32000 keeps indices within int16_t.
    const int added = (count < 128 ? 16 : count / 8) + wanted;
    if (count + added > MaxElements)
        return false;
    Elements.SetSize(count + added);
    Free = MergeRuns(Free, LinkElements(count, added));
    return true;
}

void ParticlesManager_K::StealElements(int count)
{
    // Takes whole blocks, perhaps more than asked for, and gives up when none is idle; Fill
    // therefore counts the free elements again.
    while (count > 0) {
        ParticleBlock_K* oldest = FindOldestBlock();
        if (!oldest)
            return;
        count -= oldest->Size;
        Empty(*oldest, ParticleBlock_K::State::Empty);
    }
}

/// The one that nobody asked for the longest time, if that is long enough; the first of several.
ParticleBlock_K* ParticlesManager_K::FindOldestBlock()
{
    ParticleBlock_K* oldest   = nullptr;
    float            greatest = MinimumStealAge;
    for (ParticleBlock_K& block : Blocks) {
        // The comparison is strict, so a block last asked for exactly 2 seconds ago keeps its
        // elements.
        if (block.Is == ParticleBlock_K::State::Filled && Clock - block.Stamp > greatest) {
            greatest = Clock - block.Stamp;
            oldest   = &block;
        }
    }
    return oldest;
}

void ParticlesManager_K::Shrink()
{
    // Filled blocks can't hold more than MaxElements together, so the count doesn't run out before
    // the last idle block is taken.
    StealElements(MaxElements);

    std::vector<bool> isFree(Elements.GetCount());
    for (int i = Free.First, left = Free.Count; left > 0; i = Elements[i].Next, --left)
        isFree[i] = true;
    // Only the tail can go, as elements in use must keep their index. With 40 to 59 and 91 to 99
    // free out of 100, 91 remain and 40 to 59 stay free.
    int count = Elements.GetCount();
    while (count > 0 && isFree[count - 1])
        --count;

    // What stays free keeps its order.
    ParticleRun kept;
    for (int i = Free.First, left = Free.Count; left > 0; --left) {
        // Read first, because LinkElements overwrites the links.
        const int next = Elements[i].Next;
        if (i < count)
            kept = MergeRuns(kept, LinkElements(i, 1));
        i = next;
    }
    Free = kept;
    Elements.SetSize(count);

    while (!Blocks.IsEmpty() && Blocks[Blocks.GetCount() - 1].Is == ParticleBlock_K::State::Released)
        Blocks.Remove(Blocks.GetCount() - 1);
    Blocks.Compact();
}

/// Makes one run of neighbours in the array.
ParticleRun ParticlesManager_K::LinkElements(int first, int count)
{
    for (int i = first; i < first + count; ++i) {
        Elements[i].Previous = static_cast<int16_t>(i > first ? i - 1 : -1);
        Elements[i].Next     = static_cast<int16_t>(i + 1 < first + count ? i + 1 : -1);
    }
    return { static_cast<int16_t>(first), static_cast<int16_t>(first + count - 1), count };
}

ParticleRun ParticlesManager_K::MergeRuns(const ParticleRun& a, const ParticleRun& b)
{
    if (a.Count == 0)
        return b;
    if (b.Count == 0)
        return a;
    // Writes only the seam, so the length of the runs doesn't matter.
    Elements[a.Last].Next      = b.First;
    Elements[b.First].Previous = a.Last;
    return { a.First, b.Last, a.Count + b.Count };
}
