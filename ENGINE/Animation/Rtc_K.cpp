/*
 * Loads a cut-scene, connects its links, marks what it uses and answers which of the world's nodes
 * it takes part with. Load has to come before PostLoad1, which resolves the links that were read.
 * A node of the world is known by its name alone and is looked up anew for each question, so the
 * answers follow what exists at that moment.
 */
#include "Animation/Rtc_K.h"

#include "Animation/Animation_K.h"
#include "Kernel/ClassManager_K.h"
#include "Kernel/Globals_K.h"
#include "Scene/Node_K.h"
#include "Scene/Object_K.h"

#include <algorithm>

void Rtc_K::Load(ReadCursor_K& cursor)
{
    constexpr size_t leastTrack = 6;

    Duration              = cursor.Read<float>();
    const auto loadTracks = [&cursor](auto& tracks) {
        tracks.LoadCount(cursor, leastTrack);
        for (auto& track : tracks)
            track.Load(cursor);
    };
    // The stream holds the tracks of cameras before those of lamps, and the cast after all tracks.
    // A change of order here would misread everything behind it.
    loadTracks(ObjectTracks);
    loadTracks(CameraTracks);
    loadTracks(OmniTracks);

    Objects.LoadCount(cursor, 25);
    for (RtcObjectEntry& entry : Objects) {
        entry.ParentName  = cursor.Read<Name_K>();
        entry.Name        = cursor.Read<Name_K>();
        entry.MapName     = cursor.Read<Name_K>();
        entry.ParentIndex = cursor.Read<int32_t>();
        entry.FromMap     = cursor.Read<bool>();
        entry.Node.Load(cursor);
        entry.Kept.Load(cursor);
    }
    Animations.LoadCount(cursor, 16);
    for (RtcAnimEntry& entry : Animations) {
        entry.ObjectIndex = cursor.Read<int32_t>();
        entry.Name        = cursor.Read<Name_K>();
        entry.Geometry.Load(cursor);
        entry.Anim.Load(cursor);
    }
    ScriptAnims.Load(cursor);
    ScriptResources.Load(cursor);
    Messages.Load(cursor);
}

void Rtc_K::PostLoad1()
{
    // Camera and omni tracks hold no links, so they don't appear below.
    ResolveLinks();
    for (RtcObjectEntry& entry : Objects) {
        entry.Node.Resolve(*this);
        entry.Kept.Resolve(*this);
    }
    for (RtcObjectTrack& track : ObjectTracks)
        track.Messages.ResolveHandles(*this);
    for (RtcAnimEntry& entry : Animations) {
        entry.Geometry.Resolve(*this);
        entry.Anim.Resolve(*this);
    }
    ScriptAnims.Resolve(*this);
    ScriptResources.Resolve(*this);
    Messages.ResolveHandles(*this);
}

bool Rtc_K::MarkUsed()
{
    // When the base class says no, the marks below are left out as well.
    if (!ResourceObject_K::MarkUsed())
        return false;
    for (const RtcObjectTrack& track : ObjectTracks)
        track.Messages.MarkHandles();
    for (const RtcObjectEntry& entry : Objects)
        if (!entry.FromMap)
            entry.Node.MarkUsed();
    for (const RtcAnimEntry& entry : Animations) {
        entry.Anim.MarkUsed();
        entry.Geometry.MarkUsed();
    }
    ScriptAnims.MarkUsed();
    ScriptResources.MarkUsed();
    Messages.MarkHandles();
    return true;
}

int Rtc_K::FindCameraEntry(Name_K camera) const
{
    // The result is the place in the cast, not that of the track: if the third track has the name
    // and Entry 7, it is 7. Of several tracks with one name the first counts.
    const auto found =
        std::find_if(CameraTracks.begin(), CameraTracks.end(), [camera](const RtcCameraTrack& t) { return t.Name == camera; });
    return found == CameraTracks.end() ? -1 : found->Entry;
}

bool Rtc_K::UsesMapObject(Handle_K node) const
{
    return std::any_of(Objects.begin(), Objects.end(), [node](const RtcObjectEntry& entry) {
        // Without the null test, a null handle could match an entry whose name isn't found in the
        // world.
        return entry.FromMap && !node.IsNull() && gData.ClassMgr->FindObjectByNameId(entry.MapName) == node;
    });
}

bool Rtc_K::UsesObjectUnder(const Node_K& ancestor) const
{
    return std::any_of(Objects.begin(), Objects.end(), [&ancestor](const RtcObjectEntry& entry) {
        const auto* const node =
            entry.FromMap ? dynamic_cast<Node_K*>(gData.ClassMgr->FindObjectByNameId(entry.MapName).GetObject()) : nullptr;
        // The cast gives null for an object that isn't a node, so such entries don't count.
        return node && node->HasAncestor(ancestor);
    });
}
