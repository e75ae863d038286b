#include "Interface/Pages/PageEnergy.h"

#include "Creatures/Player_G.h"
#include "Flow/ScriptManager_G.h"
#include "Interface/InGamePlayer_G.h"
#include "Missions/MissionManager_G.h"

namespace {

constexpr Rect2D FirstHeart{ 0.025f, 0.03f, 0.05f, 0.0667f };
constexpr float  BlinkDuration = 1, BlinkPeriod = 0.2f;  // seconds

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
    BlinkTime = BlinkDuration;
}

void PageEnergy::Update(float dt)
{
    InterfacePage::Update(dt);
    BlinkTime = K_MaxFloat(BlinkTime - dt, 0);
}

void PageEnergy::Draw(Viewport_K& viewport)
{
    constexpr float plainGap = 4;

    // The heart that has just gone lights up a few times; the others are as bright as ever.
    const Canvas      canvas = Owner->GetCanvas();
    const PlayerLife& life   = ScriptMgr().Life;
    const int         lit    = life.Life + (std::fmod(BlinkTime, BlinkPeriod) > BlinkPeriod / 2 ? 1 : 0);
    Rect2D            box    = canvas.KeepShape(VirtualScreen.Part(FirstHeart));
    for (int point = 0; point < life.MaxLife; ++point, box.X += box.Width) {
        const bool isFull = point < lit;
        if (Material_K* const heart = Owner->GetPicture(isFull ? HudPicture::Heart : HudPicture::EmptyHeart))
            canvas.DrawPicture(heart, box);
        else if (isFull)
            canvas.Fill(box.Grown(-plainGap, -plainGap), Colors::Red);
    }
}
