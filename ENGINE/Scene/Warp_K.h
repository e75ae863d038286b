#pragma once

#include "Base/FlagSet.h"
#include "Base/Maths_K.h"
#include "Resources/LinkTo.h"
#include "Resources/ResourceObject_K.h"

#include <array>

class AnimFrame_K;
class DrawContext_K;
class MaterialAnim_K;
class Node_K;
class UserObject3D_K;

enum class WarpFlag : uint32_t {
    HideFace0 = 0x1,  ///< the next five bits: the other faces
    HideFaces = 0x80,
    HideNodes = 0x100,
};

/// The background of a world: a box of six textured faces around the camera, and a small tree of far nodes that no
/// world files. The renderer's own class draws the faces.
class Warp_K : public ResourceObject_K {
public:
    static constexpr int   FaceCount    = 6;
    static constexpr float NearDistance = 1;  ///< of the camera while it is drawn
    static constexpr float FarDistance  = 300;

    void Load(ReadCursor_K& cursor) override;
    void PostLoad1() override;
    void PostLoad3() override;
    bool MarkUsed() override;

    /// Draws everything, before the world's nodes. The context's view matrix only turns: the background is always around
    /// the camera.
    virtual void Prepare(DrawContext_K& context) { Draw(context); }

    /// Takes strips that are drawn behind the world in that viewport; null when the background can't draw them.
    virtual UserObject3D_K* GetUserObject(int viewport) { return nullptr; }

    /// After a change of the tree or of its light.
    void Refresh();
    void Advance(float dt);
    void Rewind();

    FlagSet<WarpFlag>                             Flags;
    std::array<Vec3f, 8>                          Corners;  ///< of the box
    std::array<LinkTo<MaterialAnim_K>, FaceCount> FaceAnims;
    LinkTo<Node_K>                                Root;
    LinkArray<AnimFrame_K>                        Anims;

protected:
    /// Draws the nodes, with distances of their own: they lie far outside the world's view.
    void Draw(DrawContext_K& context);

    std::array<float, 3> Settings{ 1, 0, 50 };

private:
    DynArray_K<HandleTo<Node_K>> Nodes;
};
