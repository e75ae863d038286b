#pragma once

#include "Base/Name_K.h"
#include "Kernel/Handle_K.h"

#include <array>
#include <span>
#include <string>
#include <vector>

class LevelData_G;
struct MissionRecord;
struct PurchaseEntry;

/// A button of the level menu.
struct LevelMenuEntry {
    static constexpr size_t MaxCharacters = 4;

    /// The console line that plays it.
    std::string BuildPlayLine() const;

    std::string              Title;
    std::string              Level;
    std::vector<std::string> Characters;
    MissionRecord*           Mission = nullptr;
};

/// A page of a briefing, and when it is the one to show.
struct BriefingInfo {
    /// The first one with a text whose conditions hold.
    static const BriefingInfo* FindActive(std::span<const BriefingInfo> infos);

    Name_K         Key        = 0;
    int            TextId     = -1;
    Name_K         SecondName = 0;
    MissionRecord* IfWon      = nullptr;
    MissionRecord* IfNotWon   = nullptr;
};

/// A game that several players play together, over some levels.
struct MultiGameDef {
    Name_K                             Id = 0;
    std::array<int, 2>                 Numbers{ -1, -1 };
    int                                ComputerPlayers = 0;
    std::vector<HandleTo<LevelData_G>> Levels;
};

/// Games of the shop that are played in turns.
struct ChampionshipDef {
    // The ids, which say what kind of games it takes.
    static constexpr Name_K Cooking = K_NameCrc("COOKINGSESSIONCHAMPIONSHIP");
    static constexpr Name_K Dream   = K_NameCrc("DREAMCHAMPIONSHIP");
    static constexpr Name_K Slide   = K_NameCrc("SLIDECHAMPIONSHIP");
    static constexpr Name_K Combo   = K_NameCrc("COMBOCHAMPIONSHIP");

    /// Null when the shop has no such game of that kind.
    PurchaseEntry* FindGameEntry(Name_K game) const;
    bool           IsOwned(Name_K game) const;
    int            CountOwnedGames() const;

    Name_K              Id = 0;
    std::array<int, 3>  Numbers{ -1, -1, 0 };
    std::vector<Name_K> Games;
};

/// An "AddLangDefine" line.
struct LanguageDef {
    int Id            = 0;
    int TextLanguage  = 0;
    int VoiceLanguage = 0;
    int MovieTrack    = 0;
    int ErrorLanguage = -1;  ///< of the built-in texts, a LanguageId
};

/// A word in localised texts that stands for another text, or for the sign of a button.
struct TextToken {
    std::string Token;
    uint8_t     Glyph  = 0;
    int         TextId = -1;
};

/// The tables that the start-up scripts fill, beside levels, characters and chapters.
struct GameDefinitions {
    std::vector<LevelMenuEntry>  LevelMenus;
    std::vector<LevelMenuEntry>  DemoMenus;
    std::vector<std::string>     MovieMenus;
    std::vector<BriefingInfo>    Briefings;
    std::vector<MultiGameDef>    MultiGames;
    std::vector<ChampionshipDef> Championships;
    std::vector<LanguageDef>     Languages;
    std::vector<TextToken>       TextTokens;
};
