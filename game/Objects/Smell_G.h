#pragma once

#include "Kernel/Manipulator_K.h"
#include "Objects/SmellTrail.h"

class Game_K;
class Player_G;

/// The hero's sense of smell. While he sniffs the picture turns blue, and a trail leads from him to where the game wants
/// him next. The trail is searched once for each sniff.
class Smell_G : public ManipulatorSceneDraw_K {
public:
    void Reset() override;
    void Update(float dt) override;
    void DrawScene(DrawContext_K& context) override;

    void OnGameStart(HandleTo<Game_K> game);
    // The splines below the root that are marked "SMELL".
    void AddWorldSmellNodes(HandleTo<Node_K> root) { ScanSmellNodes(root, true); }
    void RemoveWorldSmellNodes(HandleTo<Node_K> root) { ScanSmellNodes(root, false); }
    void Clear();

    void Start();
    void Stop() { Sniffing = false; }  ///< the view fades
    void Cancel();                     ///< the view ends at once

    /// Where the nose leads now; none when it leads nowhere.
    static std::optional<Vec3f> FindTarget();

    void  BuildPath(const Vec3f& from, const Vec3f& to);
    Vec3f PointAhead(const Vec3f& position) const { return Trail.PointAhead(position); }

    float             GetTint() const { return Tint; }
    const SmellTrail& GetTrail() const { return Trail; }

private:
    void ScanSmellNodes(HandleTo<Node_K> root, bool adds);
    void FollowNose(const Player_G& player);
    void LayTrail(Player_G& player, const Vec3f& target);

    HandleTo<Game_K>                 Game;
    DynArray_K<HandleTo<Node_K>, 32> SmellNodes;

    float      Time = 0;       ///< seconds since the view came on
    Vec3f      NosePosition;   ///< where it was when it had come up; zero while the view is off
    float      Intensity = 0;  ///< seconds of sniffing that haven't faded
    float      Tint      = 0;  ///< 0 to 1: the strength of all that is seen
    bool       Sniffing  = false;
    bool       Rising    = false;  ///< even the shortest sniff brings the view up before it fades
    SmellTrail Trail;
    bool       TrailBuilt = false;  ///< since the last start
};
