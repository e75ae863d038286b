#pragma once

#include "Animation/NodeTRS.h"
#include "Base/DynArray_K.h"
#include "Base/FlagSet.h"
#include "Base/Name_K.h"
#include "Resources/LinkTo.h"

#include <memory>

enum class BoneFlag : uint32_t {
    InverseStale = 0x1,
    Swings       = 0x4,    ///< secondary motion moves it while it is on
    SwingsNow    = 0x40,   ///< secondary motion is on; animations switch it for whole subtrees
    NoQueries    = 0x20,   ///< what hangs on the bone isn't found by collision queries
    Marked       = 0x80,   ///< set by animations and the game; a pose reset clears it
    HoldsSwing   = 0x200,  ///< on a root: secondary motion waits, and begins anew afterwards
};

/// One bone: a node in the small tree of a skeleton. All bones of a tree lie in one block, the root first.
///
/// Setters change the local values; the world values (in the space of the object that the skeleton moves) follow with
/// the next UpdateMatrix or UpdateSubtree. A bone keeps its address as long as its block.
class BoneNode_K : public EngineAllocated, public NodeTRS {
public:
    using List = DynArray_K<BoneNode_K*, 4>;

    BoneNode_K();
    ~BoneNode_K();
    BoneNode_K(const BoneNode_K&)            = delete;
    BoneNode_K& operator=(const BoneNode_K&) = delete;

    /// Everything but the links.
    void Assign(const BoneNode_K& other);

    // ---- World values --------------------------------------------------------------------------

    const Mat4x4& GetWorldMatrix() const { return *WorldMatrix; }
    const Mat4x4& GetInvWorldMatrix();
    float         GetWorldScale() const;
    void          SetWorldMatrix(const Mat4x4& matrix);
    void          SetWorldRotationQuat(const Quat& rotation) { WorldRotation = rotation; }

    /// From the local values and the parent's world values; without a parent the local ones are the world's.
    void UpdateMatrix();
    /// The bone and all below it; with siblings, also those behind it with theirs.
    void UpdateSubtree(bool withSiblings);

    // Local values that put the bone there in the world. It must have a parent.
    void SetWorldPosition(const Vec3f& position);
    void SetWorldRotation(const Quat& rotation);
    void SetWorldScale(float scale);
    void SetWorldTransform(const Vec3f& position, const Quat& rotation);
    void SetWorldPositionScale(const Vec3f& position, float scale);
    void SetWorldTransformScale(const Vec3f& position, const Quat& rotation, float scale);

    // ---- Tree ------------------------------------------------------------------------------------

    /// Becomes the first son. With keepWorld the son stays where it is.
    void        AddSon(BoneNode_K& son, bool keepWorld);
    void        AddSibling(BoneNode_K& bone, bool keepWorld) { Parent->AddSon(bone, keepWorld); }
    void        Unlink();  ///< from its parent; its sons stay with it
    BoneNode_K* GetRoot();
    bool        IsRoot() const { return Parent == nullptr; }
    int         CountTree(int count = 0) const;      ///< added to the count: the bone and all below it
    int         CountMatrices(int count = 0) const;  ///< added to the count: the matrices that those bones hold
    void        SetFlagsTree(FlagSet<BoneFlag> flags, bool recurse);
    void        ClearFlagsTree(FlagSet<BoneFlag> flags, bool recurse);
    /// Appends, each bone before its sons.
    void               CollectTree(List& list, bool withSiblings = true);
    static BoneNode_K* FindInList(const List& list, Name_K name);
    BoneNode_K*        FindInTree(Name_K name);  ///< anywhere in the whole tree
    void               MarkUsedTree() const;

    /// Copies the bone to the record at the cursor and moves the cursor on. Sons end up in reverse order.
    BoneNode_K* CloneTree(BoneNode_K*& cursor, bool recurse) const;

    FlagSet<BoneFlag>    Flags;
    Quat                 WorldRotation;
    Name_K               Name = 0;
    LinkTo<BaseObject_K> Object;  ///< attached to the bone, such as a text with its settings

    BoneNode_K* Parent      = nullptr;
    BoneNode_K* FirstSon    = nullptr;
    BoneNode_K* PrevSibling = nullptr;
    BoneNode_K* NextSibling = nullptr;

private:
    Mat4x4*  WorldMatrix;  ///< the last one written, in the matrix buffer
    Mat4x4   InvWorldMatrix;
    uint32_t MatrixSlot;
};

/// The bones of one tree, in one piece. The first is the root.
struct BoneBlock {
    BoneBlock() = default;
    explicit BoneBlock(int count) : Bones(new BoneNode_K[static_cast<size_t>(count)]), Count(count) {}

    int         GetCount() const { return Count; }
    BoneNode_K* GetRoot() const { return Bones.get(); }
    BoneNode_K& operator[](int index) const { return Bones[static_cast<size_t>(index)]; }

    /// A new block with one more bone, the only son of the parent and the new father of all its sons.
    /// Empty when no bone has that name, or when it has no son.
    BoneBlock InsertParent(Name_K name, Name_K parent) const;

private:
    std::unique_ptr<BoneNode_K[]> Bones;
    int                           Count = 0;
};
