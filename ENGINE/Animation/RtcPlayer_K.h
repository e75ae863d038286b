#pragma once

#include "Animation/Rtc_K.h"
#include "Kernel/Manipulator_K.h"

class Bitmap_K;
class Game_K;
class PlayAnim_K;
class RtcAgent_K;
class Viewport_K;
class World_K;
enum class GeometryType : uint16_t;

enum class RtcFlag : uint16_t {
    BandsOpen   = 0x1,  ///< they are open, or opening
    InLoop      = 0x2,  ///< within a part that is marked to be played several times
    CountsLoops = 0x4,
    NoLoops     = 0x8,   ///< marks of loops don't count
    NoCameras   = 0x20,  ///< the viewport keeps its camera
};

/// Plays one cut-scene in a world. Setup makes its cast, Start shows it; then it runs by itself, and tells its agent when
/// it has come to the end. It also draws what lies over the picture: black bands, or a picture of its own.
class RtcPlayer_K : public ManipulatorDraw_K {
public:
    RtcPlayer_K() { ViewportIndex = -1; }

    void Init() override;
    bool MarkUsed() override;
    void Reset() override;
    void Update(float dt) override;
    void Draw(Viewport_K& viewport) override;

    /// Once, until Release. What isn't linked to a node hangs below the given parent, or below the world's root.
    virtual void Setup(HandleTo<World_K> world, HandleTo<Rtc_K> rtc, HandleTo<RtcAgent_K> agent, HandleTo<Node_K> parent, int viewport);
    virtual void Start(HandleTo<Game_K> game);
    /// Light and shadow of the cast, from the ground below them.
    virtual void PlaceOnGround(float dt);
    void         Release();

    void Attach();  ///< draws and runs
    void Detach();
    void Stop();  ///< runs no more

    // ---- Time. What is passed over is told silently: no sounds start. ----------------------------------

    void SkipToEnd();
    /// Goes on at the next message of the cut-scene itself with this id and first parameter. False when none comes.
    bool SeekToMessage(int id, uint32_t param1, CollectedMessage& found);
    bool SkipToNextMarker(CollectedMessage& found) { return SeekToMessage(MsgMarker, 0, found); }
    bool FindMessage(float from, float to, int id, uint32_t param1, CollectedMessage& found) const;
    /// Announces lines of dialogue that come within the next seconds, so that they can be loaded. True when there were some.
    bool PrefetchMessages(float step, bool silent);
    /// Everything as it is at the present time.
    void ApplyTime(bool silent);

    void SetCameraAtTime(float time);
    void SetNodesVisible(bool visible);

    bool TestPlayFlags(FlagSet<RtcFlag> anyOf) const { return PlayFlags.Has(anyOf); }
    void SetPlayFlags(FlagSet<RtcFlag> flags) { PlayFlags.Set(flags); }
    void ClearPlayFlags(FlagSet<RtcFlag> flags) { PlayFlags.Clear(flags); }

    float GetTime() const { return Time; }
    float GetPrevTime() const { return PrevTime; }
    float GetDuration() const { return Duration; }
    int   GetCameraIndex() const { return CameraIndex; }  ///< in the cast; -1: none

    DynArray_K<RtcObjectEntry, 4> Entries;  ///< the cast, with the nodes that play it
    float                         Speed = 1;

private:
    Node_K* GetEntryNode(int entry) const;
    template <class T>
    T* GetEntryObject(int entry, GeometryType type) const;

    void FindMapNode(RtcObjectEntry& entry);
    void CloneNode(RtcObjectEntry& entry);
    void HangNode(const RtcObjectEntry& entry, Node_K* parent);
    void SetupCameras();
    void SetupAnimations();
    void ShowCamera(int entry);
    void RunLoops();

    void OnObjectMessage(CollectedMessage& message, Node_K& node, bool silent);
    void OnOwnMessage(const CollectedMessage& message, bool silent);
    void DrawBands(const Viewport_K& viewport);

    struct AnimatedEntry {
        HandleTo<PlayAnim_K>  Player;
        HandleTo<Animation_K> Anim;
    };
    DynArray_K<AnimatedEntry, 4> Animated;
    HandleTo<Rtc_K>              Rtc;
    HandleTo<World_K>            World;
    HandleTo<RtcAgent_K>         Agent;
    HandleTo<Bitmap_K>           Picture;  ///< fills the viewport
    MessageList                  Buffer{ 256 };

    float            Time         = 0;
    float            PrevTime     = 0;
    float            Duration     = -1;  ///< below 0: not set up
    float            PrefetchTime = 0;
    int              CameraIndex  = -1;
    FlagSet<RtcFlag> PlayFlags;
    uint16_t         LoopCount = 0;
    float            LoopStart = 0;

    struct {
        float Steps = 0, Step = 0;  ///< sixtieths of a second of their movement
        int   Top = 0, Bottom = 0;  ///< pixels
        Vec3f Color;
    } Bands;
};
