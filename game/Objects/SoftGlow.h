#pragma once

class Node_K;

/// Draws the eye to what a player who stands near may take or break: it brightens and darkens slowly, each thing in a time of its
/// own. From afar it lies there as it is. It never jumps, however few frames a second there are.
class SoftGlow {
public:
    void Init();
    /// One that isn't offered to anybody shines fully.
    void Update(const Node_K& node, float dt, bool isOffered = true);

private:
    float Phase = 0, Speed = 0;  ///< radians, and radians a second
};
