/*
 * Poses the scene's root at the accumulated angle before advancing it; without a scene or root,
 * the angle stands still.
 */
#include "Scene/InGameObjectsManipulator_K.h"

#include "Scene/InGameObjects_K.h"
#include "Scene/Node_K.h"

void InGameObjectsManipulator_K::Update(float dt)
{
    constexpr float turn = 2 * K_Pi;

    Node_K* const root = Scene ? Scene->GetScene().Get() : nullptr;
    if (!root)
        return;
    root->SetRotation(Quat::SetAxisAngle(Angle, K_UpAxis));
    root->InvalidateTransform();
    Angle += dt * turn / 6;
    if (Angle > turn)
        Angle -= turn;
}
