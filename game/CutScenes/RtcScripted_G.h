#pragma once

#include "Animation/RtcPlayer_K.h"
#include "Camera/CameraFogTracker.h"

#include <vector>

class CreaturesMove_G;
class RtcScriptAgent_G;

/// Plays the tracks of a scripted cut-scene, and watches each frame for what its script waits for: the button that skips,
/// and actors who arrive. It also moves the mouths of those who speak, and keeps the fog before its cameras.
class RtcScripted_G : public RtcPlayer_K {
public:
    ~RtcScripted_G() override;

    void Init() override;
    void Reset() override;
    void Start(HandleTo<Game_K> game) override;
    void Update(float dt) override;
    void Draw(Viewport_K& viewport) override {}  ///< bands and fades are the HUD's

    /// Was sent somewhere, and the script hasn't taken note of his arrival.
    struct Walker {
        bool HasArrived() const;

        HandleTo<CreaturesMove_G> Mover;
        Vec3f                     Destination;
    };
    static constexpr float ArrivalRadius = 0.5f;

    void AddWalker(CreaturesMove_G& mover, const Vec3f& destination);
    int  FindWalker(const CreaturesMove_G* mover) const;  ///< -1: none

    HandleTo<RtcScriptAgent_G> Owner;
    std::vector<Walker>        Walkers;

private:
    struct Mouth {
        void Move(Node_K& speaker, int jawBone, float dt);

        float Angle = 0;  ///< radians that it is open
        float Clock = 0;
    };

    void ReportArrivals();
    void WatchSkipButton();
    void MoveMouths(float dt);
    void FollowCamera(float dt);

    std::vector<Mouth> Mouths;  ///< one for each animated node
    int                JawBone      = -1;
    int                InputContext = -1;
    bool               IsTouched    = true;   ///< something is pressed
    bool               IsAsked      = false;  ///< to skip the rest
    CameraFogTracker   Fog;
};
