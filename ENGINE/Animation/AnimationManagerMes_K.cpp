/*
 * Keeps messages and impacts in pairs of lists, one being written while the other is read.
 * SwapMessages exchanges them, so a number given out while writing is good for reading after the
 * next swap and until the one after it.
 */
#include "Animation/AnimationManager_K.h"

#include "Kernel/Console_K.h"

#include <map>
#include <utility>

int AnimationManager_K::PushRegMessage()
{
    if (RegWritten.IsFull() && !IsOverflowTold) {
        IsOverflowTold = true;
        std::map<int, int> counts;
        for (int i = 0; i < RegWritten.GetCount(); ++i)
            ++counts[RegWritten[i].Id];
        for (const auto& [id, count] : counts)
            Console_K::PrintError(" %d Nb of %d", count, id);
        Console_K::PrintError("Increase MAX_REGMSG_ARRAY_SIZE: messages of animations are lost");
    }
    // Nothing is stored here. If the caller can't add its message, this number lies past the end,
    // and GetRegMessage answers it with NoMessage.
    return RegWritten.GetCount();
}

const CollectedMessage& AnimationManager_K::GetRegMessage(int index) const
{
    if (index >= 0 && index < RegRead.GetCount())
        return RegRead[index];
    Console_K::Print(">? Invalid GetRegMessage() %d/%d", index, RegRead.GetCount());
    return NoMessage;
}

int AnimationManager_K::AddImpact(const SkelImpact& impact)
{
    constexpr int most = 256;
    return SkelWritten.GetCount() < most ? SkelWritten.Add(impact) : -1;
}

const SkelImpact& AnimationManager_K::GetSkelMessage(int index) const
{
    if (index >= 0 && index < SkelRead.GetCount())
        return SkelRead[index];
    Console_K::Print(">? Invalid GetSkelMessage() %d/%d", index, SkelRead.GetCount());
    return NoImpact;
}

void AnimationManager_K::SwapMessages()
{
    // The lists must be swapped before clearing: what gets emptied is then the old read lists, not
    // the messages just written.
    std::swap(RegRead, RegWritten);
    std::swap(SkelRead, SkelWritten);
    RegWritten.Clear();
    SkelWritten.Clear(true);
}
