#pragma once

#include "Animation/BoneNode_K.h"
#include "Movers/ObjectsBounce_K.h"

class Skel_K;

/// Moves the pieces of something that broke. Each piece is a part of the skeleton that the whole thing has, with a bone
/// of its own: it spins, and shrinks away after a while. Pieces hit nothing.
class ObjectsBreak_K final : public ObjectsBounce_K {
public:
    void Init() override;
    void Reset() override;  ///< whole again
    void Update(float dt) override;

    /// The mover of what can break, once it has its node.
    void SetTarget(HandleTo<ObjectMove_K> target);
    void Break();
    bool HasPieces() const { return CountItems() != 0; }

    void SetCapacity(int count) override;
    void RemoveItem(int item) override;
    bool UpdateItem(int item, float dt) override;
    bool RespondToHit(const CollisionHit_K& hit, BodySweep& sweep, float dt, int item) override;

    // Places are those of the piece's bone.
    Vec3f GetPosition(int item = 0) const override;
    Quat  GetRotation(int item = 0) const override;
    void  SetPosition(const Vec3f& position, int item = 0) override;
    void  SetPositionRotation(const Vec3f& position, const Quat& rotation, int item = 0) override;
    void  SetPositionScale(const Vec3f& position, float scale, int item = 0) override;
    void  SetTransform(const Vec3f& position, const Quat& rotation, float scale, int item = 0) override;
    void  SetScale(float scale, int item = 0) override;
    void  MoveTo(const Vec3f& from, const Vec3f& to, const Vec3f& facing, float dt, int item = 0) override;

    void BeginStep(World_K& world, float dt, int item = 0) override {}
    void EndStep(SeadZone_K& zone, int item = 0) override {}
    void AfterMove(SeadZone_K& zone, const Vec3f& from, const Vec3f& carriedFrom, const Vec3f& to, float dt, int item = 0) override {}
    void ProbeFloor(SeadZone_K& zone, float dt, int item = 0) override {}
    void OnContact(Node_K* node, const Vec3f& point, uint32_t flags, uint32_t kind, int item = 0) override {}
    std::optional<Vec4f> GetCollisionShape(MoverShape shape, int item = 0) const override { return {}; }

private:
    struct Piece {
        NodeTRS           Whole;  ///< its bone in the whole thing
        FlagSet<BoneFlag> WholeFlags;
        Quat              Spin;
        float             StartScale = 1;  ///< when it broke off
        float             Scale      = 1;
    };

    Node_K*     GetTargetNode() const;
    Skel_K*     GetSkeleton() const;
    BoneNode_K* GetBone(int item) const;
    void        StorePieceTransform(int item);
    void        RestorePieceTransform(int item);
    void        ShowWhole(bool whole);
    static void SetSolid(Node_K& node, bool solid);

    HandleTo<ObjectMove_K> Target;
    DynArray_K<Piece, 16>  Pieces;
    float                  TimeSinceBreak = 0;
};
