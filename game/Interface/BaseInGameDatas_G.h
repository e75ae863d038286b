#pragma once

#include "Interface/Canvas.h"
#include "Interface/PictureCover.h"
#include "Pages/InGameDatas_K.h"

#include <array>
#include <vector>

class Bitmap_K;

/// Pictures that pages and dialogs draw. Each is a material of some library, and may be missing.
enum class HudPicture { Panel, Plate, Bar, Arrow, Pointer, Heart, EmptyHeart, Radar, Dot, DotAbove, DotBelow, Title, Splash, Count };

/// Base of what lies over the picture: it knows how to draw, and can cover what is below it.
class BaseInGameDatas_G : public InGameDatas_K, public PictureCover {
public:
    bool MarkUsed() override;

    /// Pages aren't drawn; they go on all the same.
    void SetHudHidden(bool hidden) { Hidden = hidden; }
    bool IsHudHidden() const;  ///< also from a film's first band to its last

    // ---- Drawing, into the viewport that is being drawn --------------------------------------------

    /// Libraries come and go: again at each level.
    virtual void LookUpMaterials();
    Material_K*  GetPicture(HudPicture picture);
    /// What an icon is drawn with: a material itself, a bitmap, the first bitmap of a material animation, or the first
    /// material of an object. Null for anything else.
    Material_K* ResolveIcon(Handle_K icon);

    Canvas GetCanvas() const;
    void   DrawSprite(const SpriteDesc& sprite) { GetCanvas().DrawSprite(ResolveIcon(sprite.Icon), sprite); }
    void   DrawText(const TextDesc& text) const { GetCanvas().DrawText(text); }
    /// The dark ground of a text or a counter.
    void DrawPanel(const Canvas& canvas, const Rect2D& box, float opacity = 1);
    /// A trough that is filled from the left.
    void DrawBar(const Canvas& canvas, const Rect2D& box, float fraction, const Color4f& color);

    float DrawOpacity = 1;  ///< of the page that is being drawn, while it opens or closes

protected:
    /// Darkens what was drawn so far, as the player's brightness option says.
    static void DimPicture(const Canvas& canvas);

private:
    Material_K* GetScratchMaterial(Bitmap_K& bitmap);

    bool Hidden = false;

    std::array<Handle_K, static_cast<size_t>(HudPicture::Count)> Pictures;
    /// One for each bitmap that was drawn. Nothing keeps them: a handle check takes them away.
    std::vector<HandleTo<Material_K>> ScratchMaterials;
};

void DrawRingGauge(const BaseInGameDatas_G& hud, const RingGauge& ring);
