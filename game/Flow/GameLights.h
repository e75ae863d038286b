#pragma once

#include "Base/FlagSet.h"
#include "Base/Maths_K.h"
#include "Kernel/Handle_K.h"

#include <vector>

class Game_K;
class MaterialAnim_K;
class Node_K;
class Omni_K;
enum class NodeFlag : uint32_t;

/// How a timed light goes out.
enum class LightFade : int { Linear, Sine, LateSine, Blinking, None };

/// A light that shines for a while from one place.
struct TimedLightDesc {
    Vec3f     Position;
    Vec3f     Color{ 1, 1, 1 };
    float     Duration       = 1;  ///< seconds; 0: for ever
    float     Range          = 5;
    LightFade Fade           = LightFade::Linear;
    bool      IsSecondChoice = false;  ///< where there are too many lights

    bool              IsFirstChoice = false;  ///< lights the scenery alone, before all others
    bool              CastsShadow   = false;  ///< of a first choice
    FlagSet<NodeFlag> NodeFlags;              ///< its node has them while it is a first choice
};

struct TimedSpotDesc {
    Vec3f                    Position;
    Vec3f                    Color{ 1, 1, 1 };
    Vec3f                    Direction{ 0, 0, 1 };
    float                    InnerAngle = 0;  ///< degrees
    float                    OuterAngle = 0;
    float                    Intensity  = 1;
    float                    Range      = 5;
    HandleTo<MaterialAnim_K> Projected;
};

/// The lights that the game adds to a level: one that can follow the player, and any number that go out by themselves.
class GameLights {
public:
    static constexpr int NewLight = -1;

    void OnGameCreated(Game_K& game);
    void OnGameRemoving();
    void MarkUsed();
    void Update(float dt);

    void AttachPlayerLight(Node_K& node);
    void ShowPlayerLight(bool shown);

    // These answer the light's index, by which it can be started again.
    int  AllocTimedLight(Game_K& game);
    int  StartTimedLight(Game_K& game, const TimedLightDesc& desc) { return StartTimedLightEx(NewLight, game, desc); }
    int  StartTimedLightEx(int index, Game_K& game, const TimedLightDesc& desc);
    int  StartTimedSpot(int index, Game_K& game, const TimedSpotDesc& desc);
    void ForgetTimedLights() { Timed.clear(); }

    Omni_K* GetTimedLight(int index) const;

private:
    struct Light {
        HandleTo<Omni_K> Omni;
        HandleTo<Node_K> Node;
    };
    struct TimedLight : Light {
        Vec3f     Color;
        float     Elapsed  = 0;
        float     Duration = 0;
        LightFade Fade     = LightFade::Linear;
        bool      IsActive = true;
    };

    static Light MakeLight(Game_K& game);
    TimedLight&  SwitchOn(int& index, Game_K& game, const Vec3f& position, const Vec3f& color);

    Light                   PlayerLight;
    std::vector<TimedLight> Timed;
};
