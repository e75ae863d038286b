#pragma once

#include "Base/Name_K.h"
#include "Kernel/Manipulator_K.h"

/// Covers the screen while a level loads: black, with the level's picture when that is in memory. After a film that a loaded
/// level began with it stays black, or it would look like another load.
class LoadingDraw_C : public ManipulatorDraw_K {
public:
    static constexpr Name_K LibraryKey = K_NameCrc("LOADING");  ///< of the material library that has a level's picture

    void Init() override;
    void Update(float dt) override;
    void Draw(Viewport_K& viewport) override;

    void StartLoadingScreen();
    /// As soon as there is something else to see: a level takes a while from its start to its first picture.
    void StopLoadingScreen() { IsLoaded = true; }

private:
    bool IsLoaded   = false;
    bool SawOpening = false;
};
