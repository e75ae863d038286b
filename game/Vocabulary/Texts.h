#pragma once

/// Numbers of the texts that the code itself asks for. Their words are in TRTEXT, one file for each language.
namespace TextId {
enum Id : int {
    None = -1,

    // In the ending of a saved game's file
    SaveExtension    = 3,
    SaveExtensionPal = 4,

    TextBoxPrompt = 397,

    // Missions
    GoalReached = 94,
    CollectHint = 4099,
    AllFound    = 4100,
    FightAnew   = 4101,  ///< to who comes back to one that he has left half done

    // Names of the heroes
    FirstPlayer  = 5750,
    SecondPlayer = 5751,
    ThirdPlayer  = 5752,
    FourthPlayer = 5753,

    // Why a name is refused
    NameTaken     = 7055,
    NameEmpty     = 7056,
    NameForbidden = 7057,

    // Dialogs
    Continue        = 7100,
    SaveAndContinue = 7101,
    TryAgain        = 7102,
    QuitToMenu      = 7103,
    Resume          = 7104,
    Yes             = 7105,
    No              = 7106,
    NewGame         = 7107,
    LoadGame        = 7108,
    Levels          = 7109,
    Options         = 7110,
    Extras          = 7111,
    Multiplayer     = 7112,
    Quit            = 7113,
    MissionWon      = 7114,
    MissionFailed   = 7115,
    LevelCompleted  = 7116,
    GameWon         = 7117,
    AskToSave       = 7118,
    Saved           = 7119,
    SaveFailed      = 7120,
    Pause           = 7121,
    SaveUnreadable  = 7122,
    SaveOutside     = 7123,
    AskToGoToLevel  = 7124,
    Back            = 7125,
    GetReady        = 7126,
    NextGame        = 7127,
    PlayAgain       = 7128,
    Objective       = 7129,
    Next            = 7130,
    NoObjective     = 7131,
    Time            = 7132,
    Score           = 7133,
    BestResults     = 7134,
    NextPlayer      = 7135,
    Winner          = 7136,
    NewBestTime     = 7137,
    Collected       = 7138,
    Farewell        = 7139,
    SoFar           = 7140,
    LeaveGame       = 7141,
    Draw            = 7142,  ///< nobody has won alone
    LeaveForNow     = 7144,  ///< a lost mission: it can be begun again
    LostTurn        = 7143,  ///< before the time that it counts
    NewTry          = 7390,  ///< before the time at which its clock begins
    PlumsLeft       = 7145,  ///< that nobody has found yet, in a match
    MatchPoint      = 7146,  ///< the next one decides
    BeatTheClock    = 7147,  ///< to who has just started it
    InTime          = 7148,
    RoundsWon       = 7149,  ///< by each player of a match
    GamesWon        = 7312,  ///< likewise, of a cup

    // Pages
    WrongWay  = 7150,
    ShakePad  = 7151,
    Go        = 7152,
    HowToSkip = 7154,  ///< of films
    KeepUp    = 7155,
    NoScent   = 7156,
    FullHeart = 7157,  ///< nothing that mends hearts can be taken
    FullHands = 7158,  ///< nobody jumps or dashes with a load
    HeldFast  = 7159,  ///< nor out of what is sticky

    // In the kitchen
    LargePotato = 3631,  ///< the last one
    LastChance  = 3632,  ///< the row that ends after the cake's time
    OnTheHouse  = 3648,  ///< the first slip, with the rule
    MixedUp     = 3649,  ///< the cubs' pranks
    HiddenFruit = 3650,
    NibbledOff  = 3651,

    // What a button does, on its sign
    ActionSave  = 7329,
    ActionJump  = 7330,
    ActionRead  = 7331,
    FirstAction = 7332,  ///< one for each thing that is in reach

    // Slots and names
    EmptySlot      = 7160,
    DamagedSlot    = 7161,
    UnreadableSlot = 7162,
    DeleteGame     = 7163,
    AskToDelete    = 7164,
    AskToReplace   = 7165,
    DeleteFailed   = 7166,
    ChooseSlot     = 7167,
    YourName       = 7168,
    Erase          = 7169,
    Done           = 7170,
    Player         = 7171,
    PlayUnsaved    = 7172,
    AskToQuit      = 7173,
    Rename         = 7174,
    SaveMissing    = 7175,
    AskToEndGame   = 7176,  ///< which several play
    AskToBeginAnew = 7314,  ///< the same
    BeginAnew      = 7315,
    AllFoundHere   = 7177,
    SearchHere     = 7295,  ///< to who has come back for what the level still hides
    SaveAndQuit    = 7296,
    SaveFirst      = 7197,  ///< then quit
    SheepCounted   = 7297,  ///< in a dream
    NewBestRun     = 7178,  ///< against a clock
    TimeToBeat     = 7179,  ///< of who has played before
    BeatForPoints  = 7318,  ///< one that the game itself asks to be beaten
    TimeBeaten     = 7319,
    GoodRun        = 7320,  ///< it is won, but not as fast as that
    TooSlowBy      = 7321,
    Record         = 7199,  ///< the best time of all; nobody has played yet

    // Options
    MusicVolume     = 7180,
    EffectsVolume   = 7181,
    DialogueVolume  = 7182,
    Brightness      = 7183,
    Subtitles       = 7184,
    InvertCamera    = 7185,
    ScreenRatio     = 7186,
    Difficulty      = 7187,
    Language        = 7188,
    On              = 7189,
    Off             = 7190,
    FirstDifficulty = 7191,  ///< five of them
    MouseSpeed      = 7196,
    FirstLanguage   = 7200,  ///< eight of them, each in its own words

    // Shop
    Games   = 7210,
    Bonuses = 7211,
    Movies  = 7212,
    Points  = 7213,
    Play    = 7214,

    HowToEarn        = 7215,
    PurchasesUnsaved = 7216,
    AskToBuy         = 7217,
    TooFewPoints     = 7218,
    InPoints         = 7313,  ///< behind a price
    LeastTimeWins    = 7219,  ///< a championship
    GaveUp           = 7227,  ///< after his name, in place of a time
    AskToGiveUp      = 7228,  ///< a turn, before the time that it then counts
    AskToLeave       = 7229,  ///< a mission, before its title

    BonusWrath            = 7220,
    BonusStealth          = 7221,
    BonusFastGame         = 7222,
    BonusAttackProtection = 7223,
    BonusEnergyProtection = 7224,
    BonusJumpSound        = 7225,
    BonusOtherPunch       = 7226,
    BonusEffects          = 20,  ///< from a bonus's name to what it does: 7240 to 7246

    // For several players
    Together            = 7230,
    Championship        = 7231,
    Game                = 7232,
    Players             = 7233,
    Start               = 7234,
    NoGamesOwned        = 7235,
    CookingChampionship = 7236,
    DreamChampionship   = 7237,
    SlideChampionship   = 7238,
    ComboChampionship   = 7239,

    // What has cost a heart
    HurtByWater   = 7270,
    HurtByDrop    = 7271,
    HurtByPit     = 7272,
    HurtByNettles = 7273,
    HurtByFire    = 7274,
    HurtByHorns   = 7275,
    HurtByLeap    = 7276,
    HurtByBite    = 7277,
    HurtByThrow   = 7278,
    HurtByBlast   = 7279,
    HurtByPinch   = 7280,  ///< of what nobody can strike
    HurtByCatch   = 7311,  ///< while somebody holds him
    PlumDropped   = 7281,  ///< in a match it costs no heart
    PlumsDropped  = 7292,  ///< two of them
    StungInMatch  = 7310,  ///< the same, where he may not see what it was
    PlumForGrabs  = 7398,  ///< to the others
    LastPlum      = 7288,  ///< to all, when all others are taken and nobody leads
    PrizePlum     = 7380,  ///< to each, when it comes
    PlumRain      = 7397,  ///< to each, when several fall at once
    PrizeTaken    = 7381,  ///< a row of the result: by whom
    DodgeHorns    = 7293,  ///< to who is charged at for the first time in a match
    FollowArrow   = 7316,  ///< to who hunts for the first time
    LookToPlum    = 7394,  ///< likewise, in each later round: the keys may have changed hands
    JumpToPlum    = 7399,  ///< to who stands before what he must get up on
    FindRival     = 7396,  ///< to who has lost sight of one who has something to lose
    StrikeRival   = 7317,  ///< to who is beside one who has something to lose
    PlumHunt      = 7290,  ///< what is played together, and how it is won
    Place         = 7291,  ///< where

    StrikeAgain = 7294,  ///< while an enemy is dazed

    BallBursts = 7285,  ///< to who has got off one
    LeavePerch = 7393,  ///< to who stands on one for the first time in a match

    // Beside the second player's keys
    NumberPad    = 15611,
    NoNumberPad  = 7282,  ///< what he has instead
    HasNumberPad = 7395,  ///< and how he gets it back
    KeyTable     = 7283,  ///< shown in the pause
    FillScreen   = 7198,  ///< the last row there

    TimeOfTurn    = 7284,  ///< to who has just ended his turn
    RivalBeaten   = 3647,  ///< the same, where he has beaten whoever led before
    TimeOfRun     = 7266,  ///< down a slide, to who was told of no clock
    TimeOfFastRun = 7286,  ///< the same, where he would have beaten it
    PaddleOut     = 7287,  ///< of a whirlpool
    SteersOther   = 7391,  ///< on a raft, as long as his stick does the opposite
    SteersAgain   = 1069,  ///< when it no longer does
    KeepOffBanks  = 7298,  ///< to who paddles, and still falls behind
    RunInTime     = 7289,  ///< down a slide, to who sets off

    // Mini-games
    PromptLabel     = 16,
    GaugeLabel      = 17,
    TimeIsUp        = 2000,
    SoupDone        = 3600,
    SoupStopped     = 3605,
    PlatesDone      = 3610,
    PlatesStopped   = 3615,
    CakeDone        = 3620,
    CakeHalfDone    = 3621,  ///< from here on only rows without a slip count
    RowPerfect      = 3622,  ///< of the cake's notes
    RowForgiven     = 3626,  ///< it counts as much
    RowHalfDone     = 3623,
    RowMissed       = 3624,
    NoteTooEarly    = 3627,
    NoteTooLate     = 3628,
    CakeStopped     = 3625,
    PotatoesDone    = 3630,
    PotatoesStopped = 3635,
    LookFirst       = 3640,  ///< to who hammers on his buttons
    FasterThanCook  = 3641,  ///< ends with a blank: more follows
    SlowerThanCook  = 3642,

    FirstLevelName   = 7300,  ///< plus the level's index
    FirstMissionName = 7400,  ///< plus the mission's type
    FirstMissionLoss = 7450,  ///< why it was lost: plus its type; many have none
    FirstMissionLook = 7500,  ///< what it is, in a line of the shop: likewise

    FirstButtonGlyph = 16024,  ///< the four buttons of the mini-games
};
}  // namespace TextId
