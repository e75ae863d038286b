#pragma once

#include "Base/DynArray_K.h"
#include "Base/Maths_K.h"
#include "Games/ObjectGame_K.h"

class Agent_K;
class Node_K;
class PlayAnim_K;

/// Steps the movers of a game, one after the other, and knows everything that the game's clipping wakes and puts to
/// sleep. Movers of early update groups go first; in a group the newest one.
class ObjectsGame_K final : public ObjectGame_K {
public:
    void Init() override;
    void Reset() override;
    void OnActivate() override;
    void OnDeactivate() override;
    void Update(float dt) override;

    /// A mover that comes or goes while others move waits for the end of the pass. The mover's place, or -1.
    int  AddMover(HandleTo<ObjectMove_K> mover) override;
    void RemoveMover(HandleTo<ObjectMove_K> mover) override;
    void AddPlayerMover(HandleTo<ObjectMove_K> mover);  ///< clipping never stops it

    // What moves in itself, and what emits: with the node that says where it is.
    void AddAnimPlayer(HandleTo<Manipulator_K> player);
    void RemoveAnimPlayer(HandleTo<Manipulator_K> player);
    void AddClipMover(HandleTo<Manipulator_K> mover, HandleTo<Node_K> node);
    void RemoveClipMover(HandleTo<Manipulator_K> mover);
    void AddClipNode(HandleTo<Node_K> node);
    void RemoveClipNode(HandleTo<Node_K> node);

private:
    friend class ObjectsGameClip_K;

    struct ClipMover {
        HandleTo<Manipulator_K> Mover;
        HandleTo<Node_K>        Node;
    };

    /// A character that can hit and be hit, and its spheres in the world.
    struct Body {
        struct Part {
            Vec4f Sphere;
            int   Index = 0;
            bool  Hits  = false;
        };
        PlayAnim_K*          Player = nullptr;
        Agent_K*             Agent  = nullptr;
        Vec4f                Bound;
        DynArray_K<Part, 16> Parts;
    };
    static bool Describe(PlayAnim_K& player, Body& body);
    static void Meet(Body& newer, Body& earlier);

    /// Until its end the list of movers stays as it is.
    class Pass {
    public:
        explicit Pass(ObjectsGame_K& game) : Game(game) { ++Game.RunningPasses; }
        ~Pass();

    private:
        ObjectsGame_K& Game;
    };

    void CheckVolumesOf(HandleTo<ObjectMove_K> mover);
    /// Tells characters whose bones hit each other.
    void FindImpacts();

    DynArray_K<HandleTo<ObjectMove_K>>  Movers;  ///< by decreasing update group
    DynArray_K<HandleTo<Manipulator_K>> AnimPlayers;
    DynArray_K<ClipMover>               ClipMovers;
    DynArray_K<HandleTo<Node_K>>        ClipNodes;
    DynArray_K<HandleTo<ObjectMove_K>>  ToAdd;
    DynArray_K<HandleTo<ObjectMove_K>>  ToRemove;
    DynArray_K<Body, 16>                Bodies;  ///< of this frame
    int                                 RunningPasses = 0;
};
