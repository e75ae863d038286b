#pragma once

#include "Base/Maths_K.h"
#include "Rendering/Bitmap_K.h"

#include <optional>
#include <string>

class CameraEngine_K;
class CameraZone_K;

/// A tool for who makes levels: puts the camera to one place after the other, all over the last camera zone of the world,
/// and paints a map of where it can be. The map of frame rates shows where the level is too heavy, from green to red.
///
/// It is saved in the user's folder.
class CameraCapture {
public:
    enum class Map : int { Patches = 0, FrameRate = 1, Text = 2 };
    enum class Param : int { Step = 0, Unused = 1, FrameRate = 2 };

    ~CameraCapture() { EndCapture(); }  ///< the level's end may cut it short

    // Nothing changes while a capture runs.
    void StartCapture(Map map);
    void SetCaptureParam(Param param, float value);

    /// A frame of the capture.
    void CaptureStep(CameraEngine_K& camera, float dt);
    /// Saves what there is.
    void EndCapture();
    bool IsCapturing() const { return Capturing; }

private:
    bool  Prepare(const CameraEngine_K& camera);
    bool  FindNextSample(CameraEngine_K& camera);
    void  PaintSample();
    float GetExtent() const { return (Zone.w - 2) * 2; }

    bool  Capturing = false;
    Map   Kind      = Map::Patches;
    int   Waits     = 3;   ///< frames at each place
    float Step      = 1;   ///< between two places
    float Best      = 60;  ///< frames a second; twice that many are green

    std::optional<Bitmap_K> Picture;    ///< from the first step on
    std::string             WorldName;  ///< the picture is named after it
    Vec4f                   Zone;       ///< bounding sphere
    float                   OffsetX = 0, OffsetZ = 0;
    int                     Frames = 0;  ///< that the camera stood at the present place
    float                   Time   = 0;  ///< seconds that it stood there, after the first frame
    float                   Total  = 0;
    Vec3f                   Sample;  ///< the place, from the lower corner of the zone
};
