#pragma once

#include "Base/DynArray_K.h"
#include "Base/Maths_K.h"
#include "Kernel/Manipulator_K.h"

class Node_K;
class World_K;

/// Records the way of a node, and shows the best run so far as a ghost that runs beside the present one.
/// The ghost is the object "GHOST" of the loaded libraries.
class Ghost_K : public Manipulator_K {
public:
    void Init() override;
    bool MarkUsed() override;
    void Reset() override;
    void Update(float dt) override;

    /// False when there is no such node.
    virtual bool StartRecording(HandleTo<Node_K> node);
    /// From the start. Nothing happens without a saved run, or without the ghost's object.
    void Play(World_K& world);
    /// Ends both. A run that wasn't late becomes the saved one.
    void Stop();

    // While it plays: takes the ghost out of sight, and back.
    void Show(World_K& world);
    void Hide();

    // False when the file can't be opened, or isn't complete.
    bool SaveGhost(std::string_view path) const;
    bool LoadGhost(std::string_view path);

    /// Is the present run behind the saved one? What decides it is known to the game.
    virtual bool IsLate(float time) { return false; }
    void         SetLate(bool late);  ///< also tells it
    void         SetLastAnswer(bool late) { WasLate = late; }

    virtual void KeepRecording() { Saved = Recorded; }
    virtual void ClearRecording() { Recorded.Clear(); }
    bool         IsPlaying() const { return Playing; }

protected:
    /// As it is stored.
    struct Sample {
        float Time = 0;
        Vec3f Position;
        Quat  Rotation;
    };
    static_assert(sizeof(Sample) == 32);

    DynArray_K<Sample, 256> Recorded;    ///< the present run
    DynArray_K<Sample, 256> Saved;       ///< the run that the ghost repeats
    HandleTo<Manipulator_K> AnimPlayer;  ///< for a game that lets the ghost move its legs

private:
    virtual void RecordSample();
    virtual void PlaySample();
    bool         Attach(World_K& world);

    HandleTo<Node_K> RecordedNode;
    HandleTo<Node_K> GhostNode;
    int              Index     = 0;  ///< first saved sample that isn't older than the clock
    float            Clock     = 0;
    bool             Playing   = false;
    bool             Recording = false;
    bool             WasLate   = false;
};
