/*
 * Keeps animations in a queue and hands them to the player one after another. A player has to be
 * set before something is played. At the end of an animation EntryEnded must come before Next,
 * because it finds the ended entry through Started, which Next moves on.
 */
#include "Animation/SequenceAnim_K.h"

#include "Agents/ABC_Agent.h"
#include "Base/Assert_K.h"

int AnimQueue::Append(const AnimPlayParams& params)
{
    // With all 8 places taken, the new entry goes to place 7 and Count stays 8.
    const int place                     = std::min(Count, Capacity - 1);
    Entries[static_cast<size_t>(place)] = params;
    Count                               = place + 1;
    return place;
}

void SequenceAnim_K::SetPlayer(HandleTo<PlayAnim_K> player)
{
    K_Assert(player.IsValid(), "ResourceManipulatorHdl.IsValid()");
    Player = player;
    Player->SetSequence(this);
}

void SequenceAnim_K::PlayOnLayer(const AnimPlayParams& params, int layer)
{
    K_Assert(Player.IsValid(), "ResourceManipulatorHdl.IsValid()");
    Player->Play(params, layer);
}

void SequenceAnim_K::Stop(int layer, bool playStop)
{
    // A negative layer stands for all of them, from 0 to LayerCount() - 1.
    const int first = layer < 0 ? 0 : layer;
    const int last  = layer < 0 ? LayerCount() - 1 : layer;
    for (int i = first; i <= last; ++i) {
        QueueOf(i).Clear();
        if (playStop)
            PlayOnLayer({}, i);
    }
}

bool SequenceAnim_K::Next(int layer)
{
    AnimQueue& queue = QueueOf(layer);
    if (!queue.HasWaiting())
        return false;
    PlayOnLayer(queue.Entries[static_cast<size_t>(queue.Started++)], PlayedOn(layer));
    return true;
}

void SequenceAnim_K::EntryEnded(int layer)
{
    AnimQueue& queue = QueueOf(layer);
    if (queue.Started == 0)
        return;
    AnimPlayParams&  entry = queue.Entries[static_cast<size_t>(queue.Started - 1)];
    ABC_Agent* const owner = Owner.Get();
    // The message is taken out of the entry before it is sent. An animation that loops thus tells
    // its end once, even if the receiver calls back into this object. Without an owner the message
    // stays in the entry.
    if (entry.EndMessage != 0 && owner)
        SendMessage(std::exchange(entry.EndMessage, 0), *owner, entry.EndValue);
}

void SequenceAnim_K::PlayNow(const AnimPlayParams& params, int layer)
{
    // The player isn't stopped, since Next gives it the new animation at once. The emptied queue
    // puts that one at place 0, where Next looks.
    Stop(layer, false);
    Append(params, layer);
    Next(layer);
}

int SequenceAnim_K::SetNext(const AnimPlayParams& params, int layer)
{
    AnimQueue& queue = QueueOf(layer);
    queue.DropWaiting();
    // When all 8 places have started, Append would overwrite the entry that plays. Nothing is
    // stored then, and the result is 0.
    return queue.Started < AnimQueue::Capacity ? queue.Append(params) : 0;
}

int SequenceAnim_K::Append(const AnimPlayParams& params, int layer)
{
    return QueueOf(layer).Append(params);
}
