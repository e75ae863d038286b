#pragma once

#include "Animation/RtcTracks.h"
#include "Resources/LinkTo.h"
#include "Resources/ResourceObject_K.h"

class Animation_K;
class Object_K;

/// One of the cast of a cut-scene: a node of the world, or one that the cut-scene brings along.
struct RtcObjectEntry {
    Name_K               ParentName  = 0;  ///< of a node of the world to hang below; 0: none
    Name_K               Name        = 0;
    int                  ParentIndex = -1;  ///< in the cast; -1: none
    LinkTo<Node_K>       Node;              ///< that it brings; for who plays it, the one that plays the part
    LinkTo<BaseObject_K> Kept;
    bool                 FromMap = false;  ///< it is a node of the world
    Name_K               MapName = 0;      ///< name of that node
};

/// What one of the cast looks like and does.
struct RtcAnimEntry {
    int                 ObjectIndex = -1;  ///< in the cast
    Name_K              Name        = 0;
    LinkTo<Animation_K> Anim;
    LinkTo<Object_K>    Geometry;
};

/// A cut-scene, played in the world by an agent: who takes part, and what each does when.
class Rtc_K : public ResourceObject_K {
public:
    void Load(ReadCursor_K& cursor) override;
    void PostLoad1() override;
    bool MarkUsed() override;

    /// The entry of a camera's track; -1: it has none.
    int FindCameraEntry(Name_K camera) const;
    // Of the world's nodes that take part.
    bool UsesMapObject(Handle_K node) const;
    bool UsesObjectUnder(const Node_K& ancestor) const;

    float                         Duration = 0;  ///< seconds
    DynArray_K<RtcObjectTrack, 4> ObjectTracks;
    DynArray_K<RtcCameraTrack, 4> CameraTracks;
    DynArray_K<RtcOmniTrack, 4>   OmniTracks;
    DynArray_K<RtcObjectEntry, 4> Objects;  ///< the cast
    DynArray_K<RtcAnimEntry, 4>   Animations;
    MessageTrack                  Messages;

    // For the game's script of the cut-scene.
    LinkArray<BaseObject_K, 4> ScriptAnims;
    LinkArray<BaseObject_K, 4> ScriptResources;
};
