/*
 * Keeps the player's options within their ranges and passes them on to the sound manager, the
 * global screen aspect and the language service. SetOptions stores the whole set and then runs
 * part of it through the single setters, so that a new game and a loaded one put options in force
 * the same way. Volumes stay whole steps here and become shares only on their way to the sound
 * manager.
 */
#include "Progress/GameMgr_G.h"

#include "Flow/ScriptManager_G.h"
#include "Kernel/Console_K.h"
#include "Kernel/Language_K.h"
#include "Progress/GameDefinitions.h"
#include "Progress/SavedGame.h"
#include "Services/SoundManager_K.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr float SecondsAnHour = 3600;

int LimitLevel(int level)
{
    return std::clamp(level, 0, GameOptions::MaxLevel);
}

float AsShare(int level)
{
    // The cast keeps this from being a division of integers: 8 of 16 gives 0.5, not 0.
    return static_cast<float>(level) / GameOptions::MaxLevel;
}

}  // namespace

GameMgr_G::GameMgr_G()  = default;
GameMgr_G::~GameMgr_G() = default;

void GameMgr_G::Init()
{
    SetOptions({});
}

// ---- Options ---------------------------------------------------------------------------------------

void GameMgr_G::SetOptions(const GameOptions& options)
{
    // Fields without a setter call below take effect by this copy alone; the volume setters then
    // overwrite theirs with the limited values.
    Options = options;
    SetScreenFormat(Options.Format);
    SetMusicVolume(Options.MusicVolume);
    SetEffectsVolume(Options.EffectsVolume);
    SetDialogueVolume(Options.DialogueVolume);
}

void GameMgr_G::SetMusicVolume(int volume)
{
    Options.MusicVolume = LimitLevel(volume);
    gData.SoundMgr->SetMusicVolume(AsShare(Options.MusicVolume));
}

void GameMgr_G::SetEffectsVolume(int volume)
{
    Options.EffectsVolume = LimitLevel(volume);
    gData.SoundMgr->SetFxVolume(AsShare(Options.EffectsVolume));
}

void GameMgr_G::SetDialogueVolume(int volume)
{
    Options.DialogueVolume = LimitLevel(volume);
    gData.SoundMgr->SetDialogVolume(AsShare(Options.DialogueVolume));
}

void GameMgr_G::SetFadeVolume(float factor)
{
    if (factor == FadeVolume)
        return;
    FadeVolume = factor;
    // The chosen level in Options stays as it is, so a fade can't lose it: level 8 of 16 at factor
    // 0.5 gives 0.25.
    gData.SoundMgr->SetFxVolume(factor * AsShare(Options.EffectsVolume));
}

void GameMgr_G::AddBrightness(int steps)
{
    // SetBrightness stores what it is given, so the limit has to be applied here.
    SetBrightness(LimitLevel(Options.Brightness + steps));
}

float GameMgr_G::GetPictureBrightness() const
{
    constexpr float darkest = 0.05f;

    // Level 0 thus still gives 0.05, and the highest level 1.05.
    return AsShare(Options.Brightness) + darkest;
}

void GameMgr_G::AddMouseSpeed(int steps)
{
    Options.MouseSpeed = static_cast<int8_t>(std::clamp(Options.MouseSpeed + steps, -GameOptions::FastestMouse, GameOptions::FastestMouse));
}

float GameMgr_G::GetMouseSpeed() const
{
    // The exponent runs from -1 to 1: the slowest setting gives 0.5, zero gives 1, the fastest 2.
    return std::exp2(static_cast<float>(Options.MouseSpeed) / GameOptions::FastestMouse);
}

void GameMgr_G::SetScreenFormat(ScreenFormat format)
{
    if (format == ScreenFormat::Standard)
        gData.ScreenAspect = 4.0f / 3;
    else if (format == ScreenFormat::Wide)
        gData.ScreenAspect = 16.0f / 9;
    Options.Format = format;
}

float GameMgr_G::GetAspect() const
{
    return gData.ScreenAspect;
}

bool GameMgr_G::SetLanguage(int textLanguage)
{
    const std::vector<LanguageDef>& languages = ScriptMgr().Definitions->Languages;

    // Looked up by text language, not by Id; the entry found also decides voices, movie track and
    // error texts.
    const auto language = std::ranges::find(languages, textLanguage, &LanguageDef::TextLanguage);
    if (language == languages.end()) {
        Console_K::PrintError("Language not found !");
        return false;
    }
    Language_K::Set(language->TextLanguage, language->VoiceLanguage, language->MovieTrack, language->ErrorLanguage);
    return true;
}

// ---- Play time -------------------------------------------------------------------------------------

void GameMgr_G::UpdatePlayTime(float dt)
{
    Play.Seconds += dt;
    if (Play.Seconds >= SecondsAnHour) {
        // The remainder is carried over: 3599.9 s and a step of 0.2 s give one hour and 0.1 s.
        Play.Seconds -= SecondsAnHour;
        Play.Hours += 1;
    }
}

void GameMgr_G::ResetPlayRecord(bool clearName)
{
    // The new record is complete before it is assigned, so the old name can still be read here.
    // All other fields fall back to their defaults.
    Play = { .ProfileName = clearName ? std::string() : Play.ProfileName };
}
