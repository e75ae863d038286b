#pragma once

#include "Kernel/Manipulator_K.h"
#include "Objects/SmellTrail.h"
#include "Vocabulary/SceneManager_G.h"

class Player_G;

/// The hero's sense of smell. While he sniffs the picture turns blue, and a trail leads from him to where the game wants
/// him next. The trail is searched once for each sniff.
class Smell_G : public ManipulatorSceneDraw_K, public SceneManager_G {
public:
    void Reset() override;
    void Update(float dt) override;
    void DrawScene(DrawContext_K& context) override;

    void OnNodesAdded(Node_K& root) override;
    void OnNodesRemoved(Node_K& root) override;
    void Clear() override;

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
    void FollowNose(const Player_G& player);
    void LayTrail(Player_G& player, const Vec3f& target);

    std::vector<HandleTo<Node_K>> SmellNodes;  ///< splines that are marked "SMELL"

    float      Time = 0;       ///< seconds since the view came on
    Vec3f      NosePosition;   ///< where it was when it had come up; zero while the view is off
    float      Intensity = 0;  ///< seconds of sniffing that haven't faded
    float      Tint      = 0;  ///< 0 to 1: the strength of all that is seen
    bool       Sniffing  = false;
    bool       Rising    = false;  ///< even the shortest sniff brings the view up before it fades
    SmellTrail Trail;
    bool       TrailBuilt = false;  ///< since the last start
};
