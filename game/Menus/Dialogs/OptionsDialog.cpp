/*
 * Builds the options menu, in which each row pairs a current value with a callback that changes
 * it. Levels pass through the game manager in steps, switches flip a field of the options
 * directly, and difficulty and language move through lists. The rows show values read when they
 * were built, so a change becomes visible with the next build. Going back closes the dialog and
 * then saves the options part of the game.
 */
#include "Flow/ScriptManager_G.h"
#include "Interface/Words.h"
#include "Kernel/Language_K.h"
#include "Menus/Dialog_G.h"
#include "Menus/Dialogs/Dialogs.h"
#include "Menus/MenuManager_G.h"
#include "Progress/GameDefinitions.h"
#include "Progress/GameMgr_G.h"
#include "Rendering/Renderer_K.h"
#include "Services/SoundManager_K.h"

#include <algorithm>
#include <cmath>
#include <functional>

namespace {

/// Each change is in force at once; leaving saves them.
class Dialog_OPTIONS : public Dialog_G {
public:
    explicit Dialog_OPTIONS(MenuManager_G& menus) : Dialog_G(menus, "OPTIONS") {}

private:
    void Build() override
    {
        SetTitle(TextId::Options);
        AddLevel<&GameMgr_G::AddMusicVolume>(TextId::MusicVolume, Options.MusicVolume);
        AddLevel<&GameMgr_G::AddEffectsVolume>(TextId::EffectsVolume, Options.EffectsVolume);
        AddLevel<&AddDialogueVolume>(TextId::DialogueVolume, Options.DialogueVolume);
        AddLevel<&GameMgr_G::AddBrightness>(TextId::Brightness, Options.Brightness);
        AddSwitch(TextId::Subtitles, Options.Subtitles);
        // The mouse speed can be negative. Adding FastestMouse moves its lowest value,
        // -FastestMouse, to an empty bar.
        AddLevel<&GameMgr_G::AddMouseSpeed>(TextId::MouseSpeed, Options.MouseSpeed + GameOptions::FastestMouse);
        AddSwitch(TextId::InvertCamera, Options.InvertY);

        // Only a window narrower than 16:9 offers the choice. At 1920 by 1080 both sides of the
        // comparison are 17280, which counts as wide. With two formats the direction of the step
        // does not matter.
        if (const bool isWide = Options.Format == ScreenFormat::Wide; !IsWindowWide())
            AddSetting(TextId::ScreenRatio, isWide ? "16:9" : "4:3",
                       [this, isWide](int) { Game.SetScreenFormat(isWide ? ScreenFormat::Standard : ScreenFormat::Wide); });
        AddSetting(TextId::Difficulty, GetWords(TextId::FirstDifficulty + static_cast<int>(Options.Mode)),
                   [this](int step) { ShiftDifficulty(step); });
        if (Languages.size() > 1)
            AddSetting(TextId::Language, GetWords(TextId::FirstLanguage + Language_K::GetCurrent()),
                       [this](int step) { ShiftLanguage(step); });

        AddBackButton(TextId::Back, [this] {
            Menus.Pop();
            SavePartOfGame(Menus, SavePart::Options);
        });
    }

    /// Its picture is as wide as it can be.
    static bool IsWindowWide() { return 9 * gData.MainRdr->GetScreenWidth() >= 16 * gData.MainRdr->GetScreenHeight(); }

    // Add may be a member of GameMgr_G or a plain function taking the game first; std::invoke
    // calls either alike.
    template <auto Add>
    void AddLevel(int textId, int level)
    {
        Button_G& bar = AddSetting(textId, {}, [this](int step) { std::invoke(Add, Game, step); });
        bar.Gauge     = static_cast<float>(level) / GameOptions::MaxLevel;
        // A click gives an absolute share, but Add takes steps, so the level shown is subtracted.
        // If MaxLevel were 10, a share of 0.72 at level 4 would give 7 - 4 = 3 steps.
        bar.OnFill    = [this, level](float share) {
            std::invoke(Add, Game, static_cast<int>(std::lround(share * GameOptions::MaxLevel)) - level);
        };
    }

    /// Nobody speaks in the menus, so that a voice says the setting's own name.
    static void AddDialogueVolume(GameMgr_G& game, int steps)
    {
        // The volume changes first, so that a voice started now is heard at the new one. A voice
        // still speaking is not started again.
        game.AddDialogueVolume(steps);
        if (const std::string voice = GetVoiceName(TextId::DialogueVolume); !gData.SoundMgr->IsDialogPlaying(voice))
            gData.SoundMgr->PlayDialog(voice, {});
    }

    void AddSwitch(int textId, bool& isOn)
    {
        AddSetting(textId, GetWords(isOn ? TextId::On : TextId::Off), [&isOn](int) { isOn = !isOn; });
    }

    void ShiftDifficulty(int step)
    {
        int mode = static_cast<int>(Options.Mode);
        // Difficulties not yet opened are passed over. The number of tries is bounded, so the loop
        // ends even if no other one is open.
        for (int tries = 0; tries < DifficultyCount; ++tries) {
            mode = Cycle(mode, step, DifficultyCount);
            if (Options.OpenedDifficulties[static_cast<size_t>(mode)])
                break;
        }
        Options.Mode = static_cast<Difficulty>(mode);
    }

    void ShiftLanguage(int step)
    {
        // This is the position in Languages, which need not equal the language's own number; the
        // step moves along the list and the result is translated back through TextLanguage.
        const auto current = std::ranges::find(Languages, Language_K::GetCurrent(), &LanguageDef::TextLanguage) - Languages.begin();
        const int  next    = Cycle(static_cast<int>(current), step, static_cast<int>(Languages.size()));
        Game.SetLanguage(Languages[static_cast<size_t>(next)].TextLanguage);
    }

    // Has to be declared before Options, which is bound through it.
    GameMgr_G&                      Game      = *ScriptMgr().GameMgr;
    GameOptions&                    Options   = Game.Options;
    const std::vector<LanguageDef>& Languages = ScriptMgr().Definitions->Languages;
};

}  // namespace

void OpenOptions(MenuManager_G& menus)
{
    menus.Open<Dialog_OPTIONS>();
}
