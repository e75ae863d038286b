#pragma once

#include "Progress/GameOptions.h"
#include "Progress/PurchaseCatalogue.h"
#include "Progress/SaveImage.h"
#include "Vocabulary/InputActions.h"

#include <functional>
#include <memory>
#include <optional>

struct SavedGame;
enum class SaveResult : int;

/// What belongs to the player rather than to a level: options, shop, play time and name. It turns all progress into
/// the image of a saved game, and back.
class GameMgr_G {
public:
    GameMgr_G();
    ~GameMgr_G();

    /// The options are the usual ones, and in force.
    void Init();

    // ---- Options. Volumes and the brightness are kept between 0 and 16. ------------------------------

    void SetOptions(const GameOptions& options);
    void SetMusicVolume(int volume);
    void SetEffectsVolume(int volume);
    void SetDialogueVolume(int volume);
    void AddMusicVolume(int steps) { SetMusicVolume(Options.MusicVolume + steps); }
    void AddEffectsVolume(int steps) { SetEffectsVolume(Options.EffectsVolume + steps); }
    void AddDialogueVolume(int steps) { SetDialogueVolume(Options.DialogueVolume + steps); }
    /// Effects grow quiet with the picture: 1 without a fade, 0 on a black screen.
    void  SetFadeVolume(float factor);
    float GetFadeVolume() const { return FadeVolume; }

    void  SetBrightness(int brightness) { Options.Brightness = brightness; }
    void  AddBrightness(int steps);
    float GetPictureBrightness() const;  ///< share of its light that the picture keeps

    void  AddMouseSpeed(int steps);
    float GetMouseSpeed() const;  ///< from a half to twice what the machine's settings give

    void  SetScreenPosX(int x) { Options.ScreenPosX = x; }
    void  SetScreenPosY(int y) { Options.ScreenPosY = y; }
    void  SetScreenFormat(ScreenFormat format);
    float GetAspect() const;

    /// False, with a printed line, when the game isn't offered in that language.
    bool SetLanguage(int textLanguage);

    Difficulty GetDifficulty() const { return Options.Mode; }
    /// After a change in the shop.
    void UpdateBonuses() { Bonuses = Shop.GetBonuses(); }

    // ---- Play time -------------------------------------------------------------------------------

    void UpdatePlayTime(float dt);
    void ResetPlayRecord(bool clearName);

    // ---- Saved games ---------------------------------------------------------------------------------

    /// What `write` has stored counts as saved from then on, and nothing else.
    SaveResult Save(SavePart part, const std::function<SaveResult(const SaveImage&)>& write);
    /// None, and a printed line, when the progress is too large for one.
    std::optional<SaveImage> BuildSaveImage(SavePart part = SavePart::Everything) const;
    /// Builds one and throws it away: false when it couldn't be saved.
    bool CheckSaveImage(SavePart part) const { return BuildSaveImage(part).has_value(); }
    /// All progress, the shop and the options begin anew, in no slot; the name stays.
    void BeginNewGame();

    /// None for an image that is damaged, or that wasn't written for these levels.
    static std::optional<SaveSummary> ReadSaveHeader(const SaveImage& image);
    /// Such an image is refused, and changes nothing.
    bool RestoreImage(const SaveImage& image, bool keepPlatformSettings = false);
    /// Of such an image only the options, the language and what else the player has chosen.
    bool RestoreOptions(const SaveImage& image);
    /// The progress is again that of the last save or load, or none; the points that it had brought go with it.
    void             RestoreKeptProgress();
    const SavedGame* GetKeptProgress() const { return Kept.get(); }  ///< null for none
    /// Missions, finds, points or better results have been won since the last save or load.
    bool HasUnsavedProgress() const;

    /// The slot that this game was loaded from or saved to; none for a game that was never saved.
    void               SetCurrentSaveSlot(std::optional<int> slot) { CurrentSaveSlot = slot; }
    std::optional<int> GetCurrentSaveSlot() const { return CurrentSaveSlot; }

    GameOptions       Options;
    PurchaseCatalogue Shop;
    GameBonuses       Bonuses;
    PlayRecord        Play;

    // Of games of several. No save has them.
    std::array<std::string, 4> PlayerNames;  ///< as typed; empty: none yet
    std::array<int, 4>         RoundsWon{};  ///< of all matches, wherever they were
    /// What players were told in matches: their number, and a text, one entry for each time.
    std::vector<std::pair<int, int>> ToldInMatches;
    Name_K                           LastMatch = 0;  ///< what was last played together, and in turns
    Name_K                           LastCup   = 0;

    // Of the camera. No menu changes these, and no save has them.
    int  CameraSensitivity = 16;
    bool InvertX           = false;

    // Of the first player, when the game was saved.
    Vec3f SavedPosition;
    Quat  SavedRotation;

    int InputTemplate = -1;  ///< that all input contexts are made from
    /// Each action's state in that template.
    std::array<int, static_cast<size_t>(InputAction::Count)> ActionHandles{};

private:
    SavedGame Capture(SavePart part) const;  ///< the rest is as it was kept
    SavedGame GetKeptOrNew() const;
    void      RestoreSettings(const SavedGame& saved);
    void      RestoreProgress(const SavedGame& saved);

    std::unique_ptr<SavedGame> Kept;  ///< what the file holds that was last saved or loaded
    std::optional<int>         CurrentSaveSlot;
    float                      FadeVolume = 1;
};
