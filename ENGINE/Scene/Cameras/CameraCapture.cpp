/*
 * Walks the viewport's camera over a grid of places in a camera zone and paints those that the
 * zone can film. StartCapture only resets the counters; the first CaptureStep has Prepare make the
 * picture. After that CaptureStep paints a sample that has stood long enough and asks
 * FindNextSample for another, until there is none and EndCapture saves the result. OffsetX and
 * OffsetZ carry the scan from one frame to the next.
 */
#include "Scene/Cameras/CameraCapture.h"

#include "Collision/CollisionHit_K.h"
#include "Games/Game_K.h"
#include "Kernel/Console_K.h"
#include "Kernel/Globals_K.h"
#include "Rendering/Viewport_K.h"
#include "Scene/Cameras/CameraEngine_K.h"
#include "Scene/Cameras/CameraZone_K.h"
#include "Scene/Cameras/Camera_K.h"
#include "Scene/World_K.h"

#include <array>
#include <cmath>

namespace {

// Background of the picture, and at the same time the mark of a pixel that no sample has reached
// yet.
constexpr Vec4f White{ 1, 1, 1, 1 };

/// From the fastest to the slowest.
constexpr std::array<Vec4f, 10> Legend{ {
    { 0, 0.5f, 0, 1 },
    { 0, 0.75f, 0, 1 },
    { 0.3f, 0.9f, 0, 1 },
    { 0.6f, 1, 0, 1 },
    { 0.9f, 1, 0, 1 },
    { 1, 0.8f, 0, 1 },
    { 1, 0.55f, 0, 1 },
    { 1, 0.3f, 0, 1 },
    { 0.9f, 0, 0, 1 },
    { 0.55f, 0, 0, 1 },
} };

}  // namespace

void CameraCapture::StartCapture(Map map)
{
    if (Capturing)
        return;
    Capturing = true;
    Kind      = map;
    // Only the frame rate has to be measured over several frames; the other maps move on to a new
    // place with each step.
    Waits     = map == Map::FrameRate ? 3 : 0;
    OffsetX = OffsetZ = 0;
    Frames            = 0;
    Total             = 0;
}

void CameraCapture::SetCaptureParam(Param param, float value)
{
    // Prepare sizes the picture by Step and PaintSample divides by it, so it must not change
    // halfway.
    if (Capturing)
        return;
    // Step and Best are both used as divisors, hence no zero for either.
    if (param == Param::Step && value > K_Epsilon)
        Step = value;
    else if (param == Param::FrameRate && value != 0)
        Best = value;
}

bool CameraCapture::Prepare(const CameraEngine_K& camera)
{
    constexpr float maxHalfSize = 2048;

    const World_K* const      world = camera.GetViewportWorld();
    const CameraZone_K* const zone  = world ? world->GetLastCameraZone() : nullptr;
    if (!zone || !camera.Game)
        return false;
    WorldName = camera.Game->GetWorldName();
    Zone      = { std::floor(zone->BSphere.x), std::floor(zone->BSphere.y), std::floor(zone->BSphere.z), std::floor(zone->BSphere.w) };
    // A radius of 100 with a Step of 0.5 gives 200, and so a picture of 400 by 400. The test is
    // negated so that a NaN fails it too.
    const float halfSize = std::ceil(Zone.w / Step);
    if (!(halfSize >= 1 && halfSize <= maxHalfSize))
        return false;

    const int size = 2 * static_cast<int>(halfSize);
    Picture.emplace().Create(size, size, PixelFormat::A1R5G5B5);
    Picture->Fill(White);
    zone->DrawToBitmap(*Picture, Zone, 1 / Step);
    // The legend is laid out in units of which 208 span the picture: ten boxes, 20 apart and 16
    // high, the first from 8 to 24, the last from 188 to 204.
    const float unit = static_cast<float>(size) / 208;
    for (size_t i = 0; i < Legend.size(); ++i) {
        const float top = 20 * static_cast<float>(i) + 8;
        Picture->FillRect({ 8 * unit, top * unit }, { 24 * unit, (top + 16) * unit }, Legend[i]);
    }
    return true;
}

void CameraCapture::PaintSample()
{
    const int x     = static_cast<int>(std::floor(Sample.x / Step));
    const int y     = static_cast<int>(std::floor(Sample.z / Step));
    size_t    color = 0;
    if (Kind == Map::FrameRate) {
        const float rate = 3 * K_InverseOrZero(Time);
        // With Best at 60, a rate of 120 gives 0, the first green; 60 gives 5; 30 gives 7.5, cut
        // to 7; 12 and less give 9, the darkest red.
        color            = static_cast<size_t>(K_Clamp(10 - rate * 10 / (2 * Best), 0, 9));
    }
    // Where several samples fall on one pixel the first one counts, and the legend is not painted
    // over.
    if (Picture->IsPixel(x, y, White))
        Picture->SetPixel(x, y, Legend[color]);
}

bool CameraCapture::FindNextSample(CameraEngine_K& camera)
{
    World_K* const  world      = camera.GetViewportWorld();
    Node_K* const   node       = camera.GetViewportCamera();
    Camera_K* const viewCamera = camera.GetViewport()->GetCamera();
    const float     radius     = Zone.w;
    // Goes on from where the last call stopped, row by row, and passes over places without zone,
    // ground or placement.
    while (OffsetZ <= GetExtent()) {
        OffsetX += Step;
        if (OffsetX > GetExtent()) {
            OffsetX = 0;
            OffsetZ += Step;
        }
        // Starts level with the top of the zone's sphere; the ray then looks straight down for the
        // ground on which somebody could stand.
        Vec3f                     place{ Zone.x - radius - 2 + OffsetX, Zone.y + radius, Zone.z - radius - 2 + OffsetZ };
        CameraZone_K::Location    location;
        CameraZone_K::Placement   placement;
        CollisionHit_K            ground;
        const CameraZone_K* const zone = world->FindCameraZone(place, location);
        if (!zone
            || !world->QueryRay({ place, 10 * radius, -K_UpAxis, 0 }, ground, { SurfaceFlag::Solid, HitKind::MeshShapes },
                                { SurfaceFlag::Water, HitKind::WallCurve }))
            continue;
        place.y = ground.Point.y;
        if (!zone->ComputeCamera(place, place, location, placement))
            continue;
        Sample = { place.x + radius - Zone.x, place.y, place.z + radius - Zone.z };
        Time   = 0;
        viewCamera->SetTarget(place);
        viewCamera->SetFov(Camera_K::LimitFov(placement.Fov + 0.08726647f));
        node->SetPosition(placement.Position);
        node->InvalidateTransform();
        node->UpdateTransform();
        return true;
    }
    return false;
}

void CameraCapture::CaptureStep(CameraEngine_K& camera, float dt)
{
    // The order matters: a world proves that there is a viewport to ask for its camera. When
    // Prepare fails there is no picture yet, so EndCapture only stops the capture.
    if (!camera.GetViewportWorld() || !camera.GetViewport()->GetCamera() || (!Picture && !Prepare(camera)))
        return EndCapture();
    Total += dt;
    // The first frame at a place is left out. With Waits at 3, the steps that find Frames at 2, 3
    // and 4 add their time, and the last of them paints; that is why PaintSample divides 3 by
    // Time.
    if (Frames > 1)
        Time += dt;
    if (Frames > Waits) {
        PaintSample();
        Frames = 0;
    }
    // Frames is 0 on the very first step and again right after a sample was painted.
    if (Frames == 0 && !FindNextSample(camera))
        return EndCapture();
    ++Frames;
}

void CameraCapture::EndCapture()
{
    if (Picture) {
        constexpr const char* names[] = { "CAMPATCH_", "CAMFRAME_", "CAMTEXT_" };
        Picture->SaveTga(gData.UserApplPath + "\\" + names[static_cast<int>(Kind)] + WorldName + ".TGA");
        const int seconds = static_cast<int>(Total);
        Console_K::Print("MakeCamera Time %02d:%02d:%02d", seconds / 3600, seconds / 60 % 60, seconds % 60);
    }
    // Without a picture a second call, such as the destructor's, saves nothing.
    Picture.reset();
    Capturing = false;
}
