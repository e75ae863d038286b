#pragma once

/// The course of a jump: a parabola, over which the speed along the ground dies down a little.
class JumpCurve {
public:
    /// Above the straight way to a point so far away and `rise` higher; without a length, straight up. The loss is a share
    /// of the speed along the ground. Answers the speed upwards.
    float Launch(float height, float length, float speed, float loss, float rise);

    float GetStartSpeed() const { return StartSpeed; }  ///< along the ground

    /// Goes on by a frame, and answers its speed along the ground.
    float Advance(float dt);
    /// What a speed upwards becomes in this frame. It is the one in the middle of the frame, so that the jump is equally
    /// high at any frame rate: the first frame gets half of its gravity.
    float PullDown(float upwards, float dt);

    // In so many seconds from now.
    float GetWay(float time) const;  ///< along the ground
    float GetDrop(float time) const { return 0.5f * time * time * Gravity; }

private:
    float GetDecayAt(float time) const;

    float Gravity    = 0;
    float StartSpeed = 0;
    float TimeScale  = 1;      ///< seconds: of that speed's decay
    float Time       = 0;      ///< seconds since the launch
    bool  HasRisen   = false;  ///< its first frame is done
};
