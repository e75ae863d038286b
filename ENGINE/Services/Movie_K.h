#pragma once

#include "Base/DynArray_K.h"
#include "Base/FlagSet.h"
#include "Base/Maths_K.h"
#include "Kernel/Handle_K.h"

#include <string_view>

class MovieManipulator_K;

enum class MovieFlag : uint32_t {
    StopsAtSkip = 0x2,  ///< without fading out
    KeepsHeight = 0x4,  ///< a tall picture is squeezed, and gets no bands at its sides
    NoSkip      = 0x8,  ///< a skip counts later
};

/// Plays movies: inside the scene, each by a manipulator of its own, or over the whole window while the game waits.
class Movie_K : public EngineAllocated {
public:
    virtual ~Movie_K() = default;

    virtual bool Init();
    virtual void Close();
    virtual void MarkUsed();

    /// The console is held until it ends. False, and a printed line, when it can't be played.
    virtual bool             Play(std::string_view name, FlagSet<MovieFlag> flags = {});
    virtual void             Pause(bool on);
    virtual void             FadeOut(float duration);
    virtual std::string_view GetExtension() const { return "BIK"; }
    /// For a manipulator that has stopped.
    virtual void Remove(HandleTo<MovieManipulator_K> movie);

    /// Returns when the movie has ended or was skipped.
    virtual bool PlayFullScreen(std::string_view name, bool flag) { return true; }

    bool IsPlaying() const { return !FindMovie().IsNull(); }
    /// The last one of that name; without a name, the last one that plays.
    HandleTo<MovieManipulator_K> FindMovie(std::string_view name = {}) const;

    /// Closes their files, and goes on where they were.
    void SuspendAll(bool reopen);
    void ResumeAll();
    bool IsSuspended() const;

    void SetColor(const Vec4f& rgba);
    void SetVolume(float volume);

private:
    template <class Action>
    void ForEach(Action action) const;

    DynArray_K<HandleTo<MovieManipulator_K>, 8> Movies;
    float                                       Volume = 1;
    Vec4f                                       Color{ 0.5f, 0.5f, 0.5f, 1 };
};
