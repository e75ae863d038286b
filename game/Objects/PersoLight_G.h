#pragma once

#include "Base/DynArray_K.h"
#include "Base/Maths_K.h"
#include "Kernel/Manipulator_K.h"

#include <array>

class Game_K;
class Node_K;
class Omni_K;
class RtcAgent_K;

/// Lets characters stand out from the scenery. The player and the cast of cut-scenes each get two lamps that reach nobody
/// else: a warm one behind them as the camera sees it, and a black one high above, which casts their shadow.
/// Props marked "VOLUMELIGHT", and the cast, take the light of the light volume that they stand in.
class PersoLight_G : public Manipulator_K {
public:
    void Init() override;
    void Update(float dt) override;

    void OnGameStart(HandleTo<Game_K> game);
    /// When all games have gone.
    void Shutdown();

    void PositionLights(const Vec3f& eye, const Vec3f& target, Node_K& character, int pair);

    static constexpr int PairCount = 10;

private:
    struct Lamp {
        HandleTo<Omni_K> Light;
        HandleTo<Node_K> Node;

        void SwitchOff() const;
        void ShineFrom(const Vec3f& position) const;
    };
    struct Pair {
        Lamp Key, Black;
    };

    static Lamp CreateLight(Node_K& root, bool isBlack, int pair);
    void        RemoveLights();
    /// Answers how many pairs are in use afterwards.
    int LightCast(const RtcAgent_K& cutScene, const Vec3f& eye, int used, float dt);

    std::array<Pair, PairCount> Lights;
    HandleTo<Game_K>            Game;
};
