#include "Objects/IT_BreakMove.h"

#include "Base/Random_K.h"
#include "Objects/IT_Break.h"
#include "Scene/Node_K.h"
#include "Scene/ObjectDatas_K.h"

namespace {

constexpr float FullTurn     = 6.28f;
constexpr float SlowestPulse = 4, FastestPulse = 6;
constexpr float MeanBrightness = 0.75f, Swing = 0.25f;

}  // namespace

void IT_BreakMove::Init()
{
    Manipulator_K::Init();
    Phase = FullTurn * K_Rand();
    Speed = SlowestPulse + (FastestPulse - SlowestPulse) * K_Rand();
}

void IT_BreakMove::Update(float dt)
{
    SetBrightness(MeanBrightness + Swing * std::sin(Speed * GetRunningTime() + Phase));
}

void IT_BreakMove::SetBrightness(float brightness)
{
    const Node_K* const node = Owner ? Owner->GetNode().Get() : nullptr;
    if (node && node->ObjectDatas)
        node->ObjectDatas->SetColorRGB({ brightness, brightness, brightness });
}
