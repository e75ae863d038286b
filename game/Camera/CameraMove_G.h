#pragma once

#include "Camera/CameraFogTracker.h"
#include "Camera/CameraLens.h"
#include "Camera/Follow/FollowCamera.h"
#include "Camera/PlacedShots.h"
#include "Scene/Cameras/CameraEngineZone_K.h"

#include <optional>
#include <vector>

/// The game's camera of one viewport. As a rule it follows its player; cut-scenes, missions and a few of his states
/// order it elsewhere.
///
/// Whatever the mode, it ends with a shot, which the lens hands to the viewport.
class CameraMove_G : public CameraEngineZone_K {
public:
    void Init() override;
    void Reset() override;
    void Update(float dt) override;
    void OnDeactivate() override;
    void SetGame(HandleTo<Game_K> game) override;

    /// The camera of a player of that game; null when there is none.
    static CameraMove_G* OfPlayer(const Game_K* game, int player);

    /// An order that is nothing without a command is ignored; a mode without one keeps the last.
    void SendCommand(CameraOrder order, const CameraCommand* command = nullptr);
    void SendCommand(CameraOrder order, const CameraCommand& command) { SendCommand(order, &command); }
    /// Looks at one point from another, at once, until the next order. Without a field of view (radians) it is a right angle.
    void ShowFrom(const Vec3f& eye, const Vec3f& target, float fov = 0);
    /// Forgets the damping of earlier shots, and the side from which dialogues were seen.
    void ResetPlacedDefaults() { Placed.ResetPlacedDefaults(); }
    /// Goes round whom it follows, to the nearest side from which no small thing stands before him, and the light falls on his
    /// face, who looks back. Answers where the eye will be. What he has made is seen beside him, if it can be.
    Vec3f GoWhereHeIsSeenWhole(const std::optional<Vec3f>& work = {});
    /// The next view of whom it follows begins there, and not behind him. Reset forgets it.
    void BeginFrom(const Vec3f& direction) { Shot.FirstView = direction; }

    /// By the camera's stick or the mouse, and a little after.
    bool IsTurnedByHand() const { return Following.IsTurnedByHand(); }
    /// While it comes round behind him: where it will look.
    std::optional<Vec3f> GetComingView() const { return Following.GetComingView(); }
    /// While it turns by itself, in a match, to what he is to run for next: likewise.
    std::optional<Vec3f> GetViewOfFind() const { return Following.GetViewOfFind(); }

    CameraOrder  GetMode() const { return Shot.Mode; }
    const Vec3f& GetEye() const { return Shot.Eye; }
    const Vec3f& GetTarget() const { return Shot.Target; }

protected:
    void PlaceEffects(float dt) override;

private:
    void          RequestMode(CameraOrder mode, const CameraCommand* command);
    void          TakeCommand(CameraOrder order, const CameraCommand& command);
    void          EnterNextMode(World_K& world);
    bool          IsFollowing() const { return Shot.Mode == CameraOrder::FollowNode || Shot.Mode == CameraOrder::FollowPlayer; }
    CameraSubject GetFollowed() const;
    void          UpdatePlaced(World_K& world, float dt);
    void          UpdateFog(float dt);

    CameraShot                 Shot;
    std::optional<CameraOrder> NextMode;
    bool                       NoPadLook = false;

    CameraLens       Lens{ *this };
    PlacedShots      Placed{ Shot };
    FollowCamera     Following{ Shot, Lens };
    CameraFogTracker Fog;
};
