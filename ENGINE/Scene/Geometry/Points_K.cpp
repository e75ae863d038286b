/*
 * Loads points and the groups that animations move, and on release frees the points but keeps the
 * groups.
 */
#include "Scene/Geometry/Points_K.h"

#include "Animation/AnimationManager_K.h"
#include "Base/ReadCursor_K.h"
#include "Kernel/Globals_K.h"

void Points_K::Load(ReadCursor_K& cursor)
{
    Points.Load(cursor);
    PointRecords.Load(cursor);
    LoadGroups(cursor);
}

void Points_K::LoadGroups(ReadCursor_K& cursor)
{
    GroupRecords.Load(cursor);
    Groups.LoadCount(cursor, 2 * sizeof(uint32_t));
    for (PointGroup& group : Groups) {
        group.NameId       = cursor.Read<Name_K>();
        // Without an animation manager the channel stays -1, so the manager must exist before
        // objects load.
        group.ChannelIndex = gData.AnimationMgr ? gData.AnimationMgr->GetMorphNameIndex(group.NameId) : -1;
        group.Records.Load(cursor);
    }
}

void Points_K::ReleaseData()
{
    Points.Clear();
    PointRecords.Clear();
}
