#pragma once

#include "Animation/PlayAnim_K.h"

#include <algorithm>

class ABC_Agent;

/// Animations that wait for their turn.
struct AnimQueue {
    static constexpr int Capacity = 8;

    int  Append(const AnimPlayParams& params);  ///< its place; a full queue loses its last entry
    void DropWaiting() { Count = std::min(Count, Started); }
    bool HasWaiting() const { return Started < Count; }
    void Clear() { Started = Count = 0; }

    std::array<AnimPlayParams, Capacity> Entries;
    int                                  Count   = 0;
    int                                  Started = 0;  ///< the one before this place plays
};

/// Feeds a player: when an animation ends, the next one begins, and the owner is told. This one keeps a single queue for
/// the lowest layer; the end of any layer moves it on.
class SequenceAnim_K : public BaseObject_K {
public:
    void SetPlayer(HandleTo<PlayAnim_K> player);
    void PlayOnLayer(const AnimPlayParams& params, int layer);

    /// Forgets what waits on a layer, or on all for -1. With playStop the player stops, too.
    virtual void Stop(int layer, bool playStop);
    /// Plays what comes next. False when nothing does.
    virtual bool Next(int layer);
    /// An animation ended or began again: its message is sent, once.
    virtual void EntryEnded(int layer);
    virtual void PlayNow(const AnimPlayParams& params, int layer);
    /// Instead of all that waits.
    virtual int SetNext(const AnimPlayParams& params, int layer);
    virtual int Append(const AnimPlayParams& params, int layer);
    virtual int LayerCount() const { return 1; }

    HandleTo<ABC_Agent> Owner;  ///< hears of the ends

protected:
    // The queue of a layer, and the layer that it is played on.
    virtual AnimQueue& QueueOf(int layer) { return Queue; }
    virtual int        PlayedOn(int layer) const { return 0; }

private:
    HandleTo<PlayAnim_K> Player;
    AnimQueue            Queue;
};

/// Plays sequences with a queue for each layer.
class SequenceMixAnim_K final : public SequenceAnim_K {
public:
    int LayerCount() const override { return PlayAnim_K::LayerCount; }

protected:
    AnimQueue& QueueOf(int layer) override { return Queues[static_cast<size_t>(layer)]; }
    int        PlayedOn(int layer) const override { return layer; }

private:
    std::array<AnimQueue, PlayAnim_K::LayerCount> Queues;
};
