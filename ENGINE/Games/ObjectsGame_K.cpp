/*
 * Keeps the movers of a game sorted by update group, steps them from the end of the list, and then
 * looks for impacts between characters. A Pass object guards the walks that may run foreign code:
 * while one lives, AddMover and RemoveMover write to ToAdd and ToRemove, and the end of the
 * outermost pass applies both. The lists of animation players, clip movers and clip nodes have no
 * such delay and change at once.
 */
#include "Games/ObjectsGame_K.h"

#include "Games/Game_K.h"
#include "Movers/ObjectMove_K.h"
#include "Scene/World_K.h"

#include <algorithm>

namespace {

template <class T, class Value>
int IndexOf(const DynArray_K<T>& list, const Value& value)
{
    const auto place = std::find(list.begin(), list.end(), value);
    return place == list.end() ? -1 : static_cast<int>(place - list.begin());
}

template <class T, class Value>
void AddOnce(DynArray_K<T>& list, const Value& value)
{
    if (IndexOf(list, value) < 0)
        list.Add(value);
}

template <class T, class Value>
bool Remove(DynArray_K<T>& list, const Value& value)
{
    const int index = IndexOf(list, value);
    if (index >= 0)
        list.Remove(index);
    return index >= 0;
}

void Stop(HandleTo<Manipulator_K> manipulator)
{
    if (manipulator)
        manipulator->Deactivate();
}

}  // namespace

ObjectsGame_K::Pass::~Pass()
{
    // Passes can nest, for instance when a reset happens during an update; only the last one to
    // end applies the changes.
    if (--Game.RunningPasses != 0)
        return;
    // The waiting list is emptied before the walk, and with no pass running AddMover now changes
    // Movers directly.
    for (const HandleTo<ObjectMove_K> mover : std::exchange(Game.ToAdd, {}))
        Game.AddMover(mover);
    for (const HandleTo<ObjectMove_K> mover : std::exchange(Game.ToRemove, {}))
        Game.RemoveMover(mover);
}

void ObjectsGame_K::Init()
{
    ObjectGame_K::Init();
    SetGroup(UpdateGroup::ObjectMovers);
}

void ObjectsGame_K::CheckVolumesOf(HandleTo<ObjectMove_K> mover)
{
    World_K* const world = Game ? Game->GetWorld() : nullptr;
    // Movers added while the manager is inactive are skipped here; OnActivate checks them later.
    if (world && IsActive() && mover && mover->HasFlag(MoverFlag::MeetsVolumes))
        mover->CheckVolumes(*world, true);
}

void ObjectsGame_K::Reset()
{
    const Pass pass(*this);
    for (const ClipMover& entry : ClipMovers)
        if (entry.Mover)
            entry.Mover->Reset();
    for (const HandleTo<Manipulator_K> player : AnimPlayers)
        if (player)
            player->Reset();
    for (const HandleTo<ObjectMove_K> mover : Movers)
        if (mover) {
            mover->Reset();
            // After the reset, so that the volumes are checked for the state it leaves.
            CheckVolumesOf(mover);
        }
}

void ObjectsGame_K::OnActivate()
{
    const Pass pass(*this);
    ObjectGame_K::OnActivate();
    for (const HandleTo<ObjectMove_K> mover : Movers)
        CheckVolumesOf(mover);
}

void ObjectsGame_K::OnDeactivate()
{
    ObjectGame_K::OnDeactivate();
    for (const HandleTo<ObjectMove_K> mover : Movers)
        Stop(mover);
    for (const ClipMover& entry : ClipMovers)
        Stop(entry.Mover);
    for (const HandleTo<Manipulator_K> player : AnimPlayers)
        Stop(player);
}

void ObjectsGame_K::Update(float dt)
{
    World_K* const world = Game ? Game->GetWorld() : nullptr;
    if (!world)
        return;
    const Pass pass(*this);
    // Backwards, because the list is sorted by decreasing group. A mover removed during this pass
    // is still listed, but RemoveMover has deactivated it, so it is skipped.
    for (int i = Movers.GetCount() - 1; i >= 0; --i)
        if (ObjectMove_K* mover = Movers[i].Get(); mover && mover->IsActive())
            mover->Step(*world, dt);
    // Still inside the pass, so movers added or removed by whoever receives an impact message wait
    // as well.
    FindImpacts();
}

// ---- Lists -------------------------------------------------------------------------------------------

int ObjectsGame_K::AddMover(HandleTo<ObjectMove_K> mover)
{
    if (!mover)
        return -1;
    if (RunningPasses != 0) {
        // A mover waits in one of the two lists at most, so the last request of a pass wins. The
        // -1 here only means that it has no place yet.
        AddOnce(ToAdd, mover);
        Remove(ToRemove, mover);
        return -1;
    }
    if (const int known = IndexOf(Movers, mover); known >= 0)
        return known;
    CheckVolumesOf(mover);
    // Such a mover has its volumes checked but is never listed.
    if (mover->StepsItself())
        return -1;

    // Finds the first mover of a lower group, which puts the new one behind its equals. In groups
    // 5, 3, 3, 1 a new 3 gets index 3, and the backward walk steps it right after the 1, before
    // the older 3s.
    const auto place = std::find_if(Movers.begin(), Movers.end(),
                                    [&](HandleTo<ObjectMove_K> other) { return other && other->GetGroup() < mover->GetGroup(); });
    // Kept as an index, because Add may move the list in memory and leave the iterator invalid.
    const auto index = static_cast<int>(place - Movers.begin());
    Movers.Add(mover);
    // Brings the mover from the end to its place and moves those behind it up by one.
    std::rotate(Movers.begin() + index, Movers.end() - 1, Movers.end());
    return index;
}

void ObjectsGame_K::RemoveMover(HandleTo<ObjectMove_K> mover)
{
    Stop(mover);  // at once: it isn't stepped any more
    if (RunningPasses != 0) {
        AddOnce(ToRemove, mover);
        Remove(ToAdd, mover);
    } else {
        Remove(Movers, mover);
    }
}

void ObjectsGame_K::AddPlayerMover(HandleTo<ObjectMove_K> mover)
{
    AddMover(mover);
    // Set at once, even if the mover still waits for the end of a pass.
    if (mover)
        mover->SetFlag(MoverFlag::Player);
}

void ObjectsGame_K::AddAnimPlayer(HandleTo<Manipulator_K> player)
{
    if (player)
        AddOnce(AnimPlayers, player);
}

void ObjectsGame_K::RemoveAnimPlayer(HandleTo<Manipulator_K> player)
{
    // A player that isn't listed here isn't stopped.
    if (Remove(AnimPlayers, player))
        Stop(player);
}

void ObjectsGame_K::AddClipMover(HandleTo<Manipulator_K> mover, HandleTo<Node_K> node)
{
    // Keeps one entry per mover, with the latest node. A mover that was already listed is stopped
    // by this.
    RemoveClipMover(mover);
    ClipMovers.Add({ mover, node });
}

void ObjectsGame_K::RemoveClipMover(HandleTo<Manipulator_K> mover)
{
    for (int i = 0; i < ClipMovers.GetCount(); ++i)
        if (ClipMovers[i].Mover == mover) {
            ClipMovers.Remove(i);
            Stop(mover);
            return;
        }
}

void ObjectsGame_K::AddClipNode(HandleTo<Node_K> node)
{
    AddOnce(ClipNodes, node);
}

void ObjectsGame_K::RemoveClipNode(HandleTo<Node_K> node)
{
    Remove(ClipNodes, node);
}
