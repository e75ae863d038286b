#pragma once

/// Texts that must be shown when nothing is loaded. Some hold places to fill in, as named.
enum class ErrorString : int {
    InsertDisc             = 2,  ///< %s: which disc
    DiscRemoved            = 4,
    DiscCoverOpen          = 5,  ///< '~' parts its lines
    General                = 6,
    Unknown                = 7,   ///< %s, %s, %s, %d: comment, expression, file, line
    ManagerFailed          = 8,   ///< %s: its class
    StepFailed             = 9,   ///< %s
    CreationFailed         = 10,  ///< %s
    NoVideoMode            = 11,
    OutOfMemory            = 12,
    NoWindow               = 13,
    ParentalControl        = 14,
    ParentalControlCaption = 15,
    Count                  = 16,
};

/// The text in a language of Language_K, as UTF-8. Never null.
const char* K_GetErrorString(int language, ErrorString error);
