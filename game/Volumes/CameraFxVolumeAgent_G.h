#pragma once

#include "Agents/VolumeAgent_K.h"

/// Where the effects in front of the camera stop. The camera looks for such volumes only while there are any.
class CameraFxVolumeAgent_G : public AgentClassOf<CameraFxVolumeAgent_G, VolumeAgent_K> {
public:
    CameraFxVolumeAgent_G()
    {
        Kind.Set(AgentKind::CameraFxVolume);
        ++LiveCount;
    }
    ~CameraFxVolumeAgent_G() override { --LiveCount; }

    static int GetLiveCount() { return LiveCount; }

private:
    static inline int LiveCount = 0;
};
