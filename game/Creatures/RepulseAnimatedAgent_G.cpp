#include "Creatures/RepulseAnimatedAgent_G.h"

#include "Scene/Node_K.h"

void RepulseAnimatedAgent_G::Reset()
{
    LightVolAnimatedAgent_K::Reset();
    if (Node)
        Node->Flags.Set(NodeFlag::StandsOut);
}

void RepulseAnimatedAgent_G::OnRegisterInGame(HandleTo<Game_K> game)
{
    LightVolAnimatedAgent_K::OnRegisterInGame(game);
    All.Add(*this);
}
