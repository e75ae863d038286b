/*
 * A ball item and the body that moves it. Init has the body made by class name, and registering
 * records where the ball goes back to. In each physics step the body adds its weight, its drags
 * and the push of the players near it.
 */
#include "Physics/IT_BALL.h"

#include "Creatures/Player_G.h"
#include "Flow/ScriptManager_G.h"
#include "Kernel/Console_K.h"
#include "Scene/Node_K.h"

void IT_BALL::Init()
{
    IT_DYNBASE_G::Init();
    // After the base's Init, which sets up the agent that the mover is given to.
    CreateBody("IT_BallMove_G");
    Kind.Set(AgentKind::BallItem);
}

void IT_BALL::OnRegisterInGame(HandleTo<Game_K> game)
{
    IT_DYNBASE_G::OnRegisterInGame(game);
    Console_K::Print("IT Ball register");
    if (Node)
        RestartPosition = Node->GetWorldPosition();
}

void IT_BALL::ReturnToStart()
{
    if (PhysicObj_G* const body = GetBody())
        body->PlaceBody(RestartPosition);
}

// ---- Its body ------------------------------------------------------------------------------------------------------

void IT_BallMove_G::SetUpBody()
{
    Settings.Density  = 500;
    Settings.Material = {};
    SetFlag(MoverFlag::MeetsVolumes);
    Habits.NearDistance = 5;
    Habits.StaysAwake = Habits.NeverRests = true;
}

void IT_BallMove_G::PhysicsStep()
{
    constexpr float dragPerKilogram = 0.2f, spinDragPerKilogram = 0.002f;

    AddWeight();
    ApplyDrag();
    // Both drags grow with the mass, so the slowing doesn't depend on how heavy the ball is.
    ApplyQuadraticDrag(dragPerKilogram * GetMass(), spinDragPerKilogram * GetMass());
    TakePlayersPush();
}

/// Away from a point behind each of them, so that it goes where he is going.
void IT_BallMove_G::TakePlayersPush()
{
    constexpr float behind = 0.2f, reach = 0.3f, stiffness = 200;

    for (int i = 0; i < ScriptMgr().GetNbPlayers(); ++i) {
        const Player_G* const player = ScriptMgr().GetPlayer(i);
        const Node_K* const   node   = player ? player->GetNode().Get() : nullptr;
        if (!node)
            continue;
        Vec3f away = Motion.Position - (node->GetWorldPosition() - node->WorldRot.RotateVec3(K_ForwardAxis) * behind);
        // Works like a spring that can't pull: at a distance of 0.1 it gives 0.2 * 200 = 40
        // newtons a kilogram, and from 0.3 on nothing.
        if (const float distance = away.GetNorm(); distance < reach)
            AddForce(away.Normalize() * (GetMass() * (reach - distance) * stiffness));
    }
}

void IT_BallMove_G::OnEndStep(float)
{
    // Done after every step because a reset of the item sets InQueries again.
    GetNode()->Flags.Clear(NodeFlag::InQueries);
    GetNode()->Flags.Set(NodeFlag::NeverCollides);
}
