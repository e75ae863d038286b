#pragma once

#include "Guidance/SmellTrail.h"
#include "Guidance/SmellWays.h"
#include "Kernel/Manipulator_K.h"
#include "Rendering/Renderer_K.h"
#include "Vocabulary/SceneManager_G.h"

class Player_G;

/// The heroes' sense of smell. While one sniffs his view turns blue, and a trail leads from him to where the game wants
/// him next. The trail is searched once for each sniff, and again when what he smells runs on.
class Smell_G : public ManipulatorSceneDraw_K, public SceneManager_G {
public:
    void Reset() override;
    void Update(float dt) override;
    void DrawScene(DrawContext_K& context) override;

    void OnNodesAdded(Node_K& root) override;
    void OnNodesRemoved(Node_K& root) override;
    void Clear() override;

    void Start(int player);
    void Stop(int player);   ///< his view fades
    void Point(int player);  ///< a stopped nose only turns him, and his view, to where the trail would lead
    void Cancel();           ///< all views end at once

    /// Something has appeared that may be nearer than what they follow.
    void ChooseAnew();

    /// Where a player's nose leads now; none when it leads nowhere.
    static std::optional<Vec3f> FindTarget(int player = 0);
    /// Where to run for it now: there, or where the way there bends first, or leads up what nobody walks up.
    std::optional<Vec3f> FindNextBend(int player = 0);
    /// How much higher the target is than the ground below him, as of the last bend.
    float GetRise(int player = 0) const { return Noses[static_cast<size_t>(player)].Guide.GetRise(); }

    float             GetTint(int player = 0) const { return Noses[static_cast<size_t>(player)].Tint; }
    const SmellTrail& GetTrail(int player = 0) const { return Noses[static_cast<size_t>(player)].Trail; }

private:
    /// What one player smells.
    struct Nose {
        void Update(float dt);
        void Follow(const Player_G& player);
        bool HasRunOn(const Vec3f& target) const;
        bool LeadsToNothing() const;
        void LayTrail(Player_G& player, const Vec3f& target);
        bool TurnsView(const Player_G& player) const;
        void PointOn(Player_G& player, bool turnsView) const;  ///< from where he is now, along the trail

        float      Time = 0;       ///< seconds since the view came on
        Vec3f      Position;       ///< where it was when it had come up; zero while the view is off
        float      Intensity = 0;  ///< seconds of sniffing that haven't faded
        float      Tint      = 0;  ///< 0 to 1: the strength of the trail
        float      Held      = 0;  ///< as the intensity, of the dim view: it clears as soon as he stops
        bool       Sniffing  = false;
        bool       Stopped   = false;  ///< he smells nothing of it
        bool       Rising    = false;  ///< even the shortest sniff brings the trail up before it fades
        SmellTrail Trail;
        bool       TrailBuilt = false;  ///< since the last start

        HandleTo<Node_K> Scent;         ///< of several the one with the shortest way ...
        Vec3f            ScentFrom;     ///< ... from there
        float            ScentWay = 0;  ///< the shortest since he follows it

        SmellGuide Guide;
    };

    void          TintViews() const;
    const Node_K* FindScent(int player);

    std::array<Nose, Renderer_K::SplitViewports> Noses;
    std::vector<HandleTo<Node_K>>                SmellNodes;  ///< splines that are marked "SMELL"
};
