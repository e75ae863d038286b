#pragma once

#include <string>
#include <string_view>

class Canvas;

/// What is written over a cut-scene: its subtitle, and how it is left.
class PageCutScene {
public:
    void ShowSubtitle(std::string_view text, float seconds) { Subtitle = { std::string(text), seconds, true }; }
    void ClearSubtitle() { Subtitle.Shown = false; }
    struct {
        std::string Text;
        float       TimeLeft = 0;
        bool        Shown    = false;
    } Subtitle;

    // For some seconds; told to whoever presses something while he watches.
    void ShowSkipHint();
    bool IsSkipHintShown() const { return SkipHintTime > 0; }
    void UpdateSkipHint(float dt);

    /// A cut-scene runs the subtitle's clock, so that a line lasts as long as the scene says.
    void Update(float dt);
    void Draw(const Canvas& canvas) const;

private:
    float SkipHintTime = 0;  ///< seconds left
};
