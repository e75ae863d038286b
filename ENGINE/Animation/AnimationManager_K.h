#pragma once

#include "Animation/MessageTrack.h"
#include "Animation/SkelImpact.h"
#include "Kernel/ClassNameResManager_K.h"

#include <memory>
#include <string>

class BoneNode_K;
struct BoneBlock;

/// Gives each name a small number for good, in the order in which they come.
class NameTable {
public:
    NameTable() { Numbers.Resize(128); }

    int    GetIndex(Name_K name);  ///< a new name gets the next number
    void   Add(Name_K name);       ///< one that isn't there yet
    Name_K GetName(int index) const { return index >= 0 && index < Names.GetCount() ? Names[index] : 0; }
    int    GetCount() const { return Names.GetCount(); }
    void   Compact();

private:
    HashTable_K        Numbers;
    DynArray_K<Name_K> Names;
};

/// The bind pose of all skeletons of one name: how their bones stand while no animation moves them.
struct SkelEntry {
    Name_K                     Key        = 0;
    int                        References = 0;  ///< skeletons that live
    DynPtrArray_K<BoneNode_K>  SkelNodes;       ///< by the number of the bone's name; null: no such bone
    std::shared_ptr<BoneBlock> Bones;           ///< what they lie in
};

/// Animations of all models by name; the numbers by which skeletons and animations find each other's bones, parts and
/// morph targets; and the messages of animations, from the moment they are met until their agents have read them.
class AnimationManager_K : public ClassNameResManager_K {
public:
    AnimationManager_K();

    bool MarkAllUsed() override;
    bool Compact() override;

    // ---- Names. Asking for a number gives the name one. --------------------------------------------

    static constexpr int HipsBone      = 25;  ///< carries the marks of loops
    static constexpr int FirstDynBone  = 38;  ///< "DYN1" to "DYN16" move by themselves
    static constexpr int LastDynBone   = 53;
    static constexpr int FirstHideBone = 54;  ///< "HIDE_01" to "HIDE_16": pieces of things that break

    int         GetBoneNameIndex(Name_K name) { return BoneNames.GetIndex(name); }
    int         GetNodeNameIndex(Name_K name) { return NodeNames.GetIndex(name); }  ///< animated parts and materials
    int         GetMorphNameIndex(Name_K name) { return MorphNames.GetIndex(name); }
    void        AddBoneName(Name_K name) { BoneNames.Add(name); }  ///< at start-up, where the order tells the number
    void        AddNodeName(Name_K name) { NodeNames.Add(name); }
    Name_K      GetBoneName(int index) const { return BoneNames.GetName(index); }
    int         GetBoneNameCount() const { return BoneNames.GetCount(); }
    int         GetNodeNameCount() const { return NodeNames.GetCount(); }
    std::string BoneNameText(int index) const { return std::to_string(static_cast<int32_t>(BoneNames.GetName(index))); }
    std::string NodeNameText(int index) const { return std::to_string(static_cast<int32_t>(NodeNames.GetName(index))); }

    // ---- Bind poses ------------------------------------------------------------------------------------

    /// One more skeleton of that name. The number of its entry, which stays as long as any of them lives.
    int  AddSkel(Name_K key);
    void ReleaseSkel(int skel);
    void SetSkelBones(int skel, std::shared_ptr<BoneBlock> bones) { Skels[skel].Bones = std::move(bones); }
    /// Good until the next AddSkel.
    SkelEntry& GetSkel(int skel) { return Skels[skel]; }
    void       MarkUsedSkels();

    // ---- Messages. What is written in one frame is read in the next. -----------------------------------

    /// Number that the next message gets. When there is no room for it, that is told once.
    int                  PushRegMessage();
    MessageList&         GetRegWriteBuffer() { return RegWritten; }
    static constexpr int GetRegMessageCapacity() { return 512; }
    /// Number of the impact, for the message that tells of it; -1: too many in this frame.
    int         AddImpact(const SkelImpact& impact);
    SkelImpact& GetWrittenImpact(int index) { return SkelWritten[index]; }

    /// Empty, with a printed line, for a number that wasn't given in the last frame.
    const CollectedMessage& GetRegMessage(int index) const;
    const SkelImpact&       GetSkelMessage(int index) const;
    void                    SwapMessages();

    // While an animation is wound forward: what it would do on the way and can't take back.
    struct Seeking {
        bool MutesSounds    = false;
        bool SparesEmitters = false;
    } Seek;

private:
    NameTable BoneNames, NodeNames, MorphNames;

    DynArray_K<SkelEntry, 32> Skels;

    MessageList                RegWritten{ GetRegMessageCapacity() }, RegRead{ GetRegMessageCapacity() };
    DynArray_K<SkelImpact, 64> SkelWritten, SkelRead;
    CollectedMessage           NoMessage;
    SkelImpact                 NoImpact;
    bool                       IsOverflowTold = false;
};
