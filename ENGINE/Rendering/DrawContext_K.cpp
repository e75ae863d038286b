#include "Rendering/DrawContext_K.h"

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

    LightCount       = 0;
    ObjectLightCount = 0;
    SelectedCount    = 0;
    LightFlags       = 0;
}
