/*
 * Keeps a limited set of footprints that fade with age, and draws them as flat textured quads.
 * AddPrint stores a copy, Update ages the prints and closes the gaps left by expired ones, and
 * DrawScene draws the rest. The live prints fill the first Count places of the array, which all
 * three rely on. DrawScene also draws the players' landing spots.
 */
#include "Objects/FootPrints_G.h"

#include "Creatures/Player_G.h"
#include "Flow/ScriptManager_G.h"
#include "Interface/GlobalInGameDatas_G.h"
#include "Objects/LandingSpot.h"
#include "Objects/OwnMaterial.h"
#include "Rendering/DrawContext_K.h"
#include "Rendering/MaterialAnim_K.h"
#include "Rendering/Material_K.h"
#include "Rendering/Renderer_K.h"

#include <algorithm>

namespace {

// A print keeps others away while it is fresh.
constexpr float FreshAlpha    = 0.75f;
constexpr float LeastDistance = 0.05f;

void DrawPrint(const FootPrint& print, const Mat4x4& toView)
{
    const Vec3f centre  = toView.TransformPoint(print.Position);
    const Vec3f forward = toView.TransformVector(print.ForwardAxis);
    const Vec3f side    = toView.TransformVector(print.SideAxis);
    const Vec4f color{ 0.5f, 0.5f, 0.5f, print.Alpha };

    // The corners go left to right, front then back, as a strip of two triangles needs. The axes
    // reach from the centre to an edge, so a print is twice Size wide and long.
    const Vertex3D corners[] = {
        { centre - side + forward, 0, color, { 0, 0 } },
        { centre + side + forward, 0, color, { 1, 0 } },
        { centre - side - forward, 0, color, { 0, 1 } },
        { centre + side - forward, 0, color, { 1, 1 } },
    };
    gData.MainRdr->DrawStrip3D(corners);
}

}  // namespace

void FootPrint::SetOrientation(const Vec3f& groundNormal, const Vec3f& forward)
{
    // Forward must have a horizontal part, or nothing is left to normalize.
    const Vec3f level = Vec3f{ forward.x, 0, forward.z }.Normalize();
    const Vec3f side  = level.Cross(groundNormal).Normalize();
    SideAxis          = side * Size;
    // The second cross product tilts the print onto the slope. On level ground with forward (0, 0,
    // 1) the side is (-1, 0, 0) and forward comes out unchanged. Size must be set before this
    // call.
    ForwardAxis       = groundNormal.Cross(side).Normalize() * Size;
}

bool FootPrint::Age(float dt)
{
    Time += dt;
    if (Time > Lifetime)
        return false;
    // With a lifetime of 10, a time of 4 and a MaxAlpha of 0.5, alpha is 0.3.
    Alpha = (1 - Time * K_InverseOrZero(Lifetime)) * MaxAlpha;
    return true;
}

void FootPrints_G::AddPrint(FootPrint print)
{
    const auto isInTheWay = [&](const FootPrint& other) {
        return other.Alpha >= FreshAlpha && Vec3f::DistanceSq(other.Position, print.Position) < LeastDistance * LeastDistance;
    };
    // When the array is full the new print is dropped; no older one makes room.
    if (Count == MaxPrints || std::ranges::any_of(GetPrints(), isInTheWay))
        return;
    print.Time      = 0;
    print.Alpha     = print.MaxAlpha;
    Prints[Count++] = print;
}

void FootPrints_G::Update(float dt)
{
    size_t kept = 0;
    // Kept prints move down in order. The write place never passes the read place, so no print is
    // overwritten before it is read.
    for (FootPrint& print : std::span(Prints).first(Count))
        if (print.Age(dt))
            Prints[kept++] = print;
    Count = kept;
}

void FootPrints_G::DrawScene(DrawContext_K& context)
{
    for (const Player_G* const player : Friends_G::GetPlayers())
        if (Node_K* const hero = player->GetNode().Get();
            hero && !ScriptMgr().IsCutSceneRunning && !(hero->ObjectDatas && hero->ObjectDatas->Flags.Has(DataFlag::Hidden)))
            DrawLandingSpot(*hero, context);
    // Comes after the landing spots, which are drawn even when there are no prints.
    if (Count == 0)
        return;
    gData.MainRdr->BindMaterial(MakeTwoSided(ScriptMgr().Hud->ResolveIcon(ScriptMgr().Hud->FootPrint)));
    for (const FootPrint& print : GetPrints())
        DrawPrint(print, context.ViewMatrix);
}
