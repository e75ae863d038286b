#pragma once

#include "Base/DynArray_K.h"
#include "Base/Maths_K.h"
#include "Kernel/Handle_K.h"

#include <string_view>

/// Plays movies: inside the scene, each by a manipulator of its own, or over the whole window while the game waits.
class Movie_K : public EngineAllocated {
public:
    virtual ~Movie_K() = default;

    virtual bool Init() { return true; }
    virtual void Close() {}

    virtual bool             Play(std::string_view name, uint32_t flags) { return false; }
    virtual void             Pause(bool on) {}
    virtual void             FadeOut(float duration) {}
    virtual std::string_view GetExtension() const { return "BIK"; }

    /// Returns when the movie has ended or was skipped.
    virtual bool PlayFullScreen(std::string_view name, bool flag) { return true; }

    virtual bool IsPlaying() const { return false; }
    virtual void MarkUsed() {}
};
