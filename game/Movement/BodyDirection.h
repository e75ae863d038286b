#pragma once

#include "Base/Maths_K.h"

/// A direction that jumps from one of a few to the next, and is blended over the small jumps.
/// It lasts only as long as it is set in each frame.
class BodyDirection {
public:
    void         Set(const Vec3f& direction);
    void         Advance(float dt);
    const Vec3f& Get() const { return Blended; }

private:
    Vec3f Start, Target, Blended;
    float Time  = 0;  ///< seconds into the blend
    bool  IsSet = false;
};
