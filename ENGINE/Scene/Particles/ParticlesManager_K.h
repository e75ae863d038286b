#pragma once

#include "Base/DynArray_K.h"
#include "Base/Maths_K.h"

#include <cstdint>

/// One particle. Its place in memory may change at every growth of the pool: it is known by its index.
struct ParticleElement_K {
    Vec3f Position;
    Vec3f Velocity;
    Vec3f WobbleAxis;
    Vec4f BaseColour;
    Vec4f Colour;  ///< with alpha, as drawn
    float Gravity         = 0;
    float GravitySpeed    = 0;  ///< gathered so far
    float Spin            = 0;  ///< radians
    float SpinSpeed       = 0;
    float Age             = 0;  ///< seconds
    float Lifetime        = 0;  ///< seconds
    float InverseLifetime = 0;
    float BaseWidth       = 0;
    float BaseHeight      = 0;
    float WobbleAmplitude = 0;
    float WobbleSpeed     = 0;
    Vec3f DrawnPosition;
    float Width  = 0;
    float Height = 0;

    int16_t Previous = -1;  ///< the pool's links; -1: none
    int16_t Next     = -1;
};

/// Elements linked to each other, by index.
struct ParticleRun {
    int16_t First = -1;
    int16_t Last  = -1;
    int     Count = 0;
};

/// What one emitter has of the pool: its living particles, oldest first, and its spare ones.
///
///     for (int i = block->GetFirst(); i >= 0; i = block->Get(i).Next) ...
class ParticleBlock_K {
public:
    /// A new particle behind the living ones, with the values of an old one; -1 when there is none to spare.
    int  Spawn();
    void Kill(int element);

    int                      GetFirst() const { return Live.Count > 0 ? Live.First : -1; }
    int                      GetLiveCount() const { return Live.Count; }
    int                      GetSpareCount() const { return Spare.Count; }
    ParticleElement_K&       Get(int element) { return Elements[element]; }
    const ParticleElement_K& Get(int element) const { return Elements[element]; }

private:
    friend class ParticlesManager_K;

    enum class State {
        Filled,
        Released,  ///< nobody's: the next new block may have the place
        Empty,     ///< new, or its elements were taken: filled when its emitter asks for it
    };

    ParticleElement_K* Elements = nullptr;  ///< of the whole pool
    State              Is       = State::Released;
    int                Size     = 0;  ///< elements that the emitter wants
    float              Stamp    = 0;  ///< the pool's clock when somebody last asked for the block
    ParticleRun        Live;
    ParticleRun        Spare;
};

/// The pool of all particles. Emitters have a block each and ask for it by number every time they use it.
/// When the pool runs short, a block that nobody asked for in the last two seconds loses its elements.
class ParticlesManager_K : public EngineAllocated {
public:
    static constexpr int MaxElements = 32'000;
    static constexpr int NoBlock     = -1;

    ParticlesManager_K();

    /// A block for so many particles. NoBlock when none are wanted.
    int  NewBlock(int size);
    void ReleaseBlock(int block);

    // Both answer null when there is no such block. What they answer holds until the pool is asked again.

    /// For the emitter: fills the block when it has no elements, and says so: its particles were lost.
    ParticleBlock_K* GetBlock(int block, bool& refilled);
    /// For drawing: null also for a block without elements.
    ParticleBlock_K* TouchBlock(int block);

    void Update(float dt);
    /// Takes the elements of all idle blocks and gives spare memory back.
    void Shrink();

    int GetElementCount() const { return Elements.GetCount(); }

private:
    ParticleBlock_K* Find(int block);
    ParticleBlock_K* Use(ParticleBlock_K& block);
    bool             Fill(ParticleBlock_K& block);
    void             Empty(ParticleBlock_K& block, ParticleBlock_K::State state);
    bool             Grow(int wanted);
    void             StealElements(int count);
    ParticleBlock_K* FindOldestBlock();
    ParticleRun      LinkElements(int first, int count);
    ParticleRun      MergeRuns(const ParticleRun& a, const ParticleRun& b);

    DynArray_K<ParticleBlock_K, 16> Blocks;
    DynArray_K<ParticleElement_K>   Elements;
    ParticleRun                     Free;
    float                           Clock = 0;  ///< seconds; starts over now and then, so that stamps stay exact
};
