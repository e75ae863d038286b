#pragma once

#include "Interface/Drawing2D.h"

#include <cmath>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

class Canvas;

/// Tells the players something over a game that goes on: hints, what has just happened, what is to be done. What a text is for says
/// how long it matters, and what becomes of it when another one comes.
class Teller {
public:
    /// The parts between the text's stars one after the other, each for so many seconds, and for as long as it takes to
    /// read. Time stands still while they can't be seen. A text that this one interrupts comes back afterwards.
    void ShowInGameText(int textId, float seconds);
    /// The same for what he has just found: it waits until all else has been told, and he has time to read. But what has waited too
    /// long is no news any more: then it is as if it had never been told, and the next one that he finds brings it.
    void ShowNews(int textId, float seconds);
    /// At once, for it is of what has just happened. What he hasn't read of it comes back when he has time.
    void ShowLesson(int textId);
    /// What he is to do now: no mishap makes him forget it, and unless he has read most of it, it comes back. News that he hasn't
    /// seen yet comes first, so that this one stands until he has read it; but what the game waits for comes before them.
    void ShowTask(int textId, bool isAwaited = false);
    /// The same for what is of the moment, such as "Saved": once it was seen, it doesn't come back. What concerns one
    /// player alone stands in his view, and hides nothing in another one.
    void ShowNotice(int textId, float seconds, int player = -1);
    /// A notice in large letters, at once and until the texts are closed: what he has just achieved.
    void ShowResult(int textId);
    void CloseInGameText() { Texts.clear(); }  ///< but for what still waits
    void ForgetWaitingTexts() { Waiting.clear(); }
    /// He is somewhere else now: what he has seen of hints about the place where he was doesn't come back. Others wait if he has no
    /// time to read.
    void DropSeenHints();
    /// Nobody needs that text any longer: if it is shown, it goes once it has been there for so many seconds, with all its
    /// parts. It doesn't come back. With a player, only what concerns him alone.
    void        EndInGameText(int textId, float seconds, int player = -1);
    std::string GetInGameText() const;              ///< the part that is shown now
    std::string GetInGameTextOf(int player) const;  ///< the same in his view, with his keys; empty when it concerns another one
    /// Where he reads it, on the virtual screen of his view.
    std::optional<Rect2D> FindTextPanel(int player) const;
    /// To who is still there, or has had no time to read most of it. What can wait makes room between two of its parts.
    /// A text doesn't wait for itself.
    bool IsBeingTold(int waitingText = 0) const;
    bool IsStillTold(int textId) const;  ///< now, or after what hides it
    bool IsLessonWelcome() const;        ///< he has had time to play since the last text

protected:
    void UpdateTexts(float dt);
    void DrawTexts(const Canvas& canvas) const;

private:
    enum class For {
        Place,   ///< where he is, or what he does there
        Task,    ///< wherever he is
        Hint,    ///< no place: one that has one may come between its parts
        Moment,  ///< it doesn't come back
        Result,  ///< of his own, in large letters
    };
    struct Text {
        bool IsNotice() const { return Purpose == For::Moment || Purpose == For::Result; }
        bool MustBeRead() const { return Purpose == For::Hint || Purpose == For::Task; }

        std::vector<std::string> Parts;         ///< the first is shown
        float                    Duration = 0;  ///< of each, at least
        int                      Id       = 0;
        For                      Purpose  = For::Place;
        int                      Player   = -1;  ///< whom it concerns; -1: all
        float                    TimeLeft = 0;
        float                    Age      = 0;  ///< seconds in which the first part was to be read
        bool                     IsEnding = false;
        bool                     IsNews   = false;  ///< it waits until no fight needs his eyes, but not for long
        float                    Waited   = 0;      ///< seconds
    };

    static Text        Prepare(int textId, float seconds, For purpose, int player = -1);
    static std::string ReadPart(const Text& text);
    static float       GetTimeShown(const Text& text);
    static bool        HasBeenRead(const Text& text);  ///< most of the part that is shown
    static void        TellAgainIfUnread(const Text& text);
    static void        BeginPart(Text& text);
    static bool        Hides(const Text& text, const Text& other);
    bool               IsShown(const Text& text) const;
    void               KeepHintForLater();  ///< that is shown
    void               DropOldNews(float dt);
    const Text*        FindTextOf(int player) const;  ///< null: he reads none
    void               Tell(Text text, bool isAwaited = false);
    void               DropReadPart(const Text& next);
    void               DropSeenNotices();
    void               EndPart(Text& text);
    void               Remove(const Text& text);

    std::vector<Text> Texts;              ///< the last is shown, and others that it doesn't hide
    std::vector<Text> Waiting;            ///< for a quiet moment
    float             Quiet = HUGE_VALF;  ///< seconds since the last text
};
