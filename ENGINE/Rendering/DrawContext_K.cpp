/*
 * Resets the node's part of a draw context and works out how much of the node is seen from the
 * camera.
 */
#include "Rendering/DrawContext_K.h"

#include "Scene/DistanceFade.h"
#include "Scene/Node_K.h"
#include "Scene/ObjectDatas_K.h"

void DrawContext_K::Clear()
{
    Node       = nullptr;
    RefNode    = nullptr;
    LightEnv   = nullptr;
    FogEnv     = nullptr;
    ModelView  = {};
    ViewSphere = {};
    Clip       = {};
    Alpha      = 1;
    LodLevel   = 0;

    // Zero counts are enough: the light arrays keep their old entries, which must not be read
    // beyond these counts.
    LightCount       = 0;
    ObjectLightCount = 0;
    SelectedCount    = 0;
    LightFlags       = 0;
}

// Node must be set, so this can't be called right after Clear.
float DrawContext_K::GetDistance() const
{
    return Vec3f::Distance(CameraPosition.ToVec3(), Node->GetWorldPosition());
}

void DrawContext_K::Fade(const FadeDistances& distances, const ObjectDatas_K* datas)
{
    const float alpha = datas ? datas->Color.w : 1;
    // If none of these holds, Alpha isn't written, and a value left from the node before would
    // stay unless Clear has run.
    if (distances.FarFade != 0 || distances.NearFade != 0 || distances.FarCut != 0 || alpha < 1)
        Alpha = K_DistanceFade(distances, FadeFactor, Node->WorldScale * InvDTang, GetDistance(), alpha);
}
