#include "Interface/Pages/PageEnergy.h"

#include "Creatures/Player_G.h"
#include "Flow/ScriptManager_G.h"
#include "Interface/InGamePlayer_G.h"
#include "Missions/MissionManager_G.h"

namespace {

constexpr Rect2D FirstHeart{ 0.025f, 0.03f, 0.05f, 0.0667f };
constexpr float  FadeDuration = 0.9f;  // seconds

}  // namespace

/// Where several play, nobody loses life, and outside the story nobody comes to harm by it.
bool PageEnergy::IsToBeDrawn() const
{
    return IsOnePlayerGame() && MissionManager_G::Get().IsToldAsStory() && Owner->Owner && !Owner->Owner->IsHumanCook();
}

Rect2D PageEnergy::GetRow(const Canvas& canvas)
{
    Rect2D row = canvas.KeepShape(VirtualScreen.Part(FirstHeart));
    row.Width *= static_cast<float>(ScriptMgr().Life.MaxLife);
    return row;
}

void PageEnergy::Restart()
{
    FadeTime = FadeDuration;
}

void PageEnergy::Update(float dt)
{
    InterfacePage::Update(dt);
    FadeTime = K_MaxFloat(FadeTime - dt, 0);
}

void PageEnergy::Draw(Viewport_K& viewport)
{
    constexpr float plainGap = 4, swells = 0.7f;  // the second a share of its width

    // Its place is empty at once: nobody takes it for one that he still has.
    const Canvas      canvas = Owner->GetCanvas();
    const PlayerLife& life   = ScriptMgr().Life;
    const float       left   = FadeTime / FadeDuration;
    Rect2D            box    = canvas.KeepShape(VirtualScreen.Part(FirstHeart));
    for (int point = 0; point < life.MaxLife; ++point, box.X += box.Width) {
        const bool isFull = point < life.Life;
        if (Material_K* const heart = Owner->GetPicture(isFull ? HudPicture::Heart : HudPicture::EmptyHeart))
            canvas.DrawPicture(heart, box);
        else if (isFull)
            canvas.Fill(box.Grown(-plainGap, -plainGap), Colors::Red);

        Material_K* const gone = point == life.Life && left > 0 ? Owner->GetPicture(HudPicture::Heart) : nullptr;
        if (gone)
            canvas.DrawPicture(gone, box.Grown(swells * (1 - left) * box.Width, swells * (1 - left) * box.Height),
                               Faded(Colors::Neutral, left * left));
    }
}
