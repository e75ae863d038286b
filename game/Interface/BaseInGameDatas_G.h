#pragma once

#include "Interface/Canvas.h"
#include "Interface/Fade.h"
#include "Pages/InGameDatas_K.h"

#include <array>
#include <string>
#include <vector>

class Bitmap_K;

/// Pictures that pages and dialogs draw. Each is a material of some library, and may be missing.
enum class HudPicture { Panel, Plate, Bar, Arrow, Pointer, Heart, EmptyHeart, Radar, Dot, DotAbove, DotBelow, Title, Splash, Count };

/// Base of what lies over the picture: it knows how to draw, and how to cover the picture with fades, bands and texts.
/// The fades, bands and texts that the game means are those of its one GlobalInGameDatas_G. On a split screen a mishap
/// also covers the view of the player who has it.
class BaseInGameDatas_G : public InGameDatas_K {
public:
    bool MarkUsed() override;
    void Update(float dt) override;
    void Draw(Viewport_K& viewport) override;

    /// Pages aren't drawn; they go on all the same.
    void SetHudHidden(bool hidden) { Hidden = hidden; }
    bool IsHudHidden() const;  ///< also from a film's first band to its last

    // ---- Fades. A new one goes on from where the last one has got to, and sends its message; one without duration, or
    // ---- that brings back a picture which is there, ends at once. ----------------------------------------------------

    virtual void StartFadeOut(float duration, EndMessage end = {}, FadeStyle style = {});
    virtual void StartFadeIn(float duration, EndMessage end = {}, FadeStyle style = {});
    void         StopFade(bool sendMessage);  ///< the picture is back at once
    void         BlockFade(bool blocked) { FadeBlocked = blocked; }
    void         CompleteFade();     ///< a fade out jumps to its end
    void         ReleaseHeldFade();  ///< a covered picture comes back, unless fades are blocked
    bool         IsFadeRunning() const { return CurrentFade != FadeType::None; }
    bool         IsCoveringPicture() const;  ///< fades out, or holds the picture covered

    FadeType GetFadeType() const { return CurrentFade; }
    float    GetFadeCover() const { return FadeCover; }

    // ---- Bands at the top and the bottom -----------------------------------------------------------

    virtual void StartStrips(float duration, float size, EndMessage end = {});
    void         StopStrips(float duration, float size, EndMessage end = {});
    BandState    GetBandState() const { return Bands; }

    // ---- Texts -------------------------------------------------------------------------------------

    void ShowSubtitle(std::string_view text, float seconds) { Subtitle = { std::string(text), seconds, true }; }
    void ClearSubtitle() { Subtitle.Shown = false; }
    struct SubtitleText {
        std::string Text;
        float       TimeLeft = 0;
        bool        Shown    = false;
    } Subtitle;

    // How a film is left, for some seconds; told to whoever presses something while he watches one.
    void ShowSkipHint();
    bool IsSkipHintShown() const { return SkipHintTime > 0; }

    /// The parts between the text's stars one after the other, each for so many seconds, and for as long as it takes to
    /// read. Time stands still while they can't be seen. A text that this one interrupts comes back afterwards.
    void ShowInGameText(int textId, float seconds);
    /// The same for what can wait until the text before it has been told.
    void ShowInGameTextLater(int textId, float seconds);
    /// The same for what is of the moment, such as "Saved": once it was seen, it doesn't come back. What concerns one
    /// player alone stands in his view, and hides nothing in another one.
    void ShowNotice(int textId, float seconds, int player = -1);
    /// A notice in large letters, at once and until the texts are closed: what he has just achieved.
    void ShowResult(int textId);
    void CloseInGameText() { InGameTexts.clear(); }
    /// He is somewhere else now: what he has seen of hints about the place where he was doesn't come back.
    void DropSeenHints();
    /// Nobody needs that text any longer: if it is shown, it goes once it has been there for so many seconds, with all its
    /// parts. It doesn't come back. With a player, only what concerns him alone.
    void        EndInGameText(int textId, float seconds, int player = -1);
    std::string GetInGameText() const;              ///< the part that is shown now
    std::string GetInGameTextOf(int player) const;  ///< the same in his view, with his keys; empty when it concerns another one
    /// To who is still there, or has had no time to read most of it. What can wait makes room between two of its parts.
    /// A text doesn't wait for itself.
    bool IsBeingTold(int waitingText = 0) const;

    /// Counts down from a number to "GO". Nothing while a countdown runs. As the signal of a start, it holds the game so long.
    void StartCountdown(int from, bool holdsGame = false);
    void StopCountdown() { Countdown.Running = false; }
    bool IsCountdownRunning() const { return Countdown.Running; }
    bool IsHoldingStart() const { return Countdown.Running && Countdown.HoldsGame && Countdown.Time < Countdown.Start; }

    // ---- Drawing, into the viewport that is being drawn --------------------------------------------

    /// Libraries come and go: again at each level.
    virtual void LookUpMaterials();
    Material_K*  GetPicture(HudPicture picture);
    /// What an icon is drawn with: a material itself, a bitmap, the first bitmap of a material animation, or the first
    /// material of an object. Null for anything else.
    Material_K* ResolveIcon(Handle_K icon);

    Canvas GetCanvas() const;
    void   DrawSprite(const SpriteDesc& sprite) { GetCanvas().DrawSprite(ResolveIcon(sprite.Icon), sprite); }
    void   DrawText(const TextDesc& text) const { GetCanvas().DrawText(text); }
    /// The dark ground of a text or a counter.
    void DrawPanel(const Canvas& canvas, const Rect2D& box, float opacity = 1);
    /// A trough that is filled from the left.
    void DrawBar(const Canvas& canvas, const Rect2D& box, float fraction, const Color4f& color);

    float DrawOpacity = 1;  ///< of the page that is being drawn, while it opens or closes

protected:
    /// Darkens what was drawn so far, as the player's brightness option says.
    static void DimPicture(const Canvas& canvas);

    void UpdateFade(float dt);
    void DrawFade(const Canvas& canvas) const;

private:
    void BeginFade(FadeType type, float duration, EndMessage end, FadeStyle style);
    void EndFade();
    void SetFadeCover(float cover);
    void MoveBands(BandState state, float duration, float size, EndMessage end);
    void EndBands();
    void UpdateBands(float dt);
    void UpdateInGameText(float dt);
    void UpdateCountdown(float dt);

    void DrawBands(const Canvas& canvas) const;
    void DrawInGameText(const Canvas& canvas);
    void DrawInGameText(const Canvas& canvas, std::string_view text, int player);
    void DrawResult(const Canvas& canvas, std::string_view text);
    void DrawCountdown(const Canvas& canvas) const;
    void DrawSubtitle(const Canvas& canvas) const;
    void DrawSkipHint(const Canvas& canvas) const;

    Material_K* GetScratchMaterial(Bitmap_K& bitmap);

    bool Hidden = false;

    FadeType   CurrentFade  = FadeType::None;
    float      FadeCover    = 0;  ///< 0: the picture, 1: nothing of it
    float      FadeDuration = 0;
    bool       FadeBlocked  = false;
    FadeStyle  Style;
    EndMessage FadeEnd;

    BandState  Bands         = BandState::Off;
    float      BandSize      = Fade::UsualBandSize;
    float      BandShare     = 0;  ///< of their size that is seen
    float      BandDuration  = 0;
    float      BandsLeftOpen = 0;  ///< seconds without a cut-scene or a movie
    EndMessage BandsEnd;

    float SkipHintTime = 0;  ///< seconds left

    struct TimedParts {
        std::vector<std::string> Parts;         ///< the first is shown
        float                    Duration = 0;  ///< of each, at least
        int                      Id       = 0;  ///< of the text
        float                    TimeLeft = 0;
        float                    Age      = 0;  ///< seconds in which that was to be read
        bool                     IsEnding = false;
        bool                     IsNotice = false;
        bool                     IsResult = false;
        bool                     CanWait  = false;  ///< it concerns no place: a hint that does may come between its parts
        int                      Player   = -1;     ///< whom it concerns; -1: all
    };
    std::vector<TimedParts> InGameTexts;  ///< the last is shown, and others that it doesn't hide

    static TimedParts  PrepareText(int textId, float seconds);
    static std::string ReadPart(const TimedParts& text);
    static void        BeginPart(TimedParts& text);
    static bool        Hides(const TimedParts& text, const TimedParts& other);
    bool               IsShown(const TimedParts& text) const;
    const TimedParts*  FindTextOf(int player) const;  ///< null: he reads none
    void               Tell(TimedParts text);
    void               DropReadPart(const TimedParts& next);
    void               EndPart(TimedParts& text);
    void               Remove(const TimedParts& text);

    struct {
        bool  Running = false, HoldsGame = false;
        float Start = 0, End = 0;
        float Time   = 0;
        int   Number = -1;  ///< that is shown; 0: "GO"
    } Countdown;

    std::array<Handle_K, static_cast<size_t>(HudPicture::Count)> Pictures;
    /// One for each bitmap that was drawn. Nothing keeps them: a handle check takes them away.
    std::vector<HandleTo<Material_K>> ScratchMaterials;
};

void DrawRingGauge(const BaseInGameDatas_G& hud, const RingGauge& ring);
