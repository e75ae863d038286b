/*
 * Updates a soft glow on the owner's node and can set that node to full white. Both do nothing
 * while the owner, its node or its object data is missing.
 */
#include "Objects/IT_BreakMove.h"

#include "Objects/IT_Break.h"
#include "Scene/Node_K.h"
#include "Scene/ObjectDatas_K.h"

void IT_BreakMove::Init()
{
    Manipulator_K::Init();
    Glow.Init();
}

void IT_BreakMove::Update(float dt)
{
    if (const Node_K* const node = GetLitNode())
        Glow.Update(*node, dt);
}

void IT_BreakMove::ShineFully()
{
    if (const Node_K* const node = GetLitNode())
        node->ObjectDatas->SetColorRGB({ 1, 1, 1 });
}

const Node_K* IT_BreakMove::GetLitNode() const
{
    const Node_K* const node = Owner ? Owner->GetNode().Get() : nullptr;
    return node && node->ObjectDatas ? node : nullptr;
}
