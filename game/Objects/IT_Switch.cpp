/*
 * Steps switches through their positions, and finds those that a player's move touches.
 * Registering puts a switch into the shared list All and reads its defines; ActivateAround and
 * ResetAll walk that list. Changes of position go through SetPosition, which keeps the index in
 * range and plays the matching animation.
 */
#include "Objects/IT_Switch.h"

#include "Collision/Sphere.h"
#include "Flow/Defines.h"
#include "Movement/CreaturesMove_G.h"
#include "Objects/ActionDefines.h"
#include "Scene/Node_K.h"
#include "Vocabulary/Anims.h"
#include "Vocabulary/Sounds.h"

void IT_Switch::OnRegisterInGame(HandleTo<Game_K> game)
{
    constexpr int mostPositions = 256;
    // clang-format off
    static constexpr DefineKey<IT_Switch> keys[] = {
        { "SETMAXPOS", [](IT_Switch& it, const DefineLine& line) { if (line.Has()) it.LastPosition = std::clamp(line.Int(), 1, +mostPositions) - 1; } },
        { "SETACTPOS", [](IT_Switch& it, const DefineLine& line) { if (line.Has()) it.Position = line.Int(); } },
    };
    // clang-format on

    AnimatedAgent_K::OnRegisterInGame(game);
    All.Add(*this);
    const Node_K* const node = Node.Get();
    ReadDefines(GetObjectDefines(node), keys, *this);
    ReadDefines(GetNodeDefines(node), keys, *this);
    // The defines are stored unchecked and SETMAXPOS may follow SETACTPOS, so the position is
    // brought into range once both sets are read.
    SetPosition(Position);
    Modes = Mode::Automatic;
}

void IT_Switch::OnUnRegisterFromGame(HandleTo<Game_K> game)
{
    All.Remove(*this);
    AnimatedAgent_K::OnUnRegisterFromGame(game);
}

void IT_Switch::SetPosition(int position)
{
    // With a last position of 3, 9 becomes 3, and so does -1.
    Position = position < 0 ? LastPosition : std::min(position, LastPosition);
    // The animation ids of the positions have to be consecutive.
    PlayAnim(static_cast<Name_K>(Anim::SwitchPosition0 + Position));
}

void IT_Switch::NextPosition()
{
    SetPosition(Position < LastPosition ? Position + 1 : 0);
    PlaySound(Sound::Default, SoundInWorld);
}

void IT_Switch::ActivateAround(Mode kind, const Vec3f& offset, const CreaturesMove_G& mover)
{
    if (!mover.IsPlayer())
        return;
    Segment way;
    way.Set(mover.GetPosition(), mover.GetPosition() + offset);
    for (IT_Switch* const it : All) {
        // The segment is tested against the action sphere of the node, so a fast move can't skip a
        // switch between its two ends.
        if (it->Modes.Has(kind) && it->Node && !it->Node->Flags.Has(NodeFlag::OutOfWorld)
            && Sphere::IntersectsSegment(way, GetActionSphere(*it->Node.Get())))
            it->NextPosition();
    }
}

void IT_Switch::ResetAll()
{
    for (IT_Switch* const it : All)
        it->Reset();
}
