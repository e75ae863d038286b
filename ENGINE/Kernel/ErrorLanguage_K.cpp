/*
 * Picks a fixed message by language and error number from tables that are built at compile time,
 * so a text is there before any data is loaded. Each language lists just the wordings it has, and
 * Translate lays them over a copy of the English table. K_GetErrorString then only indexes the
 * result and puts a fixed text in place of a null entry.
 */
#include "Kernel/ErrorLanguage_K.h"

#include "Base/Assert_K.h"
#include "Kernel/Language_K.h"

#include <array>

namespace {

using Texts = std::array<const char*, static_cast<int>(ErrorString::Count)>;

// Japanese, Spanish, German, Italian and Dutch share this line, which differs from the English
// text for the same error. Both have a single %s, so the caller's argument fits either.
constexpr const char* ManagerFailed = "Failed to initialize manager : %s";

// The position in the list is the value of the ErrorString, so the order matters and the nulls
// must stay: 0, 1 and 3 have no name in the enumeration. "Not enough memory" is entry 12, as
// OutOfMemory is.
constexpr Texts English = {
    nullptr,
    nullptr,
    "Please insert the %s Game Disc.",
    nullptr,
    "The Game Disc has been removed. Please reinsert the Game Disc to continue gameplay.",
    "The Disc Cover is open.~If you want to continue the game, please close the Disc Cover.",
    "An error has occurred.",
    "Unknow error ( Comment : %s - Expression: %s - File: %s - Line: %d )",
    "Please make sure your hardware is supported by this application. Please refer to the ReadMe file. (%s)",
    "Failed in %s.",
    "Can't create %s.",
    "Can't find appropriate video mode.",
    "Not enough memory",
    "Failed to create the window",
    "This game is restricted according to parental control.",
    "Parental Control",
};

// A wording carries its error with it, so the lists below may leave out errors and need no order.
// Its text must hold the same places to fill in, in the same order, as the English one, because
// the caller passes the same arguments for every language.
struct Wording {
    ErrorString Error;
    const char* Text;
};

/// English wherever a language has no wording of its own.
template <size_t Count>
constexpr Texts Translate(const Wording (&wordings)[Count])
{
    // Starting from a full copy is what fills the gaps: German has no wording for OutOfMemory, so
    // its entry 12 stays "Not enough memory". If a list named an error twice, the later wording
    // would win.
    Texts texts = English;
    for (const Wording& wording : wordings)
        texts[static_cast<int>(wording.Error)] = wording.Text;
    return texts;
}

// Every other error is shown in English.
constexpr Wording Japanese[] = {
    { ErrorString::ManagerFailed, ManagerFailed },
};

// The longest list; only StepFailed and CreationFailed are left to the English table.
constexpr Wording French[] = {
    { ErrorString::InsertDisc, "Veuillez insérer le disque de jeu %s." },
    { ErrorString::DiscRemoved, "Le disque de jeu a été retiré. Remettez-le en place pour continuer la partie." },
    { ErrorString::DiscCoverOpen, "Le couvercle du lecteur est ouvert.~Fermez-le pour continuer la partie." },
    { ErrorString::General, "Une erreur s'est produite." },
    { ErrorString::Unknown, "Erreur inconnue ( Commentaire : %s - Expression : %s - Fichier : %s - Ligne : %d )" },
    { ErrorString::ManagerFailed,
      "Vérifiez que votre matériel est compatible avec cette application. Consultez le fichier LisezMoi. (%s)" },
    { ErrorString::NoVideoMode, "Aucun mode vidéo adapté n'a été trouvé." },
    { ErrorString::OutOfMemory, "Mémoire insuffisante" },
    { ErrorString::NoWindow, "Impossible de créer la fenêtre" },
    { ErrorString::ParentalControl, "L'accès à ce jeu est limité par le contrôle parental." },
    { ErrorString::ParentalControlCaption, "Contrôle parental" },
};

// From here on the lists leave out Unknown, StepFailed, CreationFailed, NoVideoMode, OutOfMemory
// and NoWindow, which therefore appear in English.
constexpr Wording Spanish[] = {
    { ErrorString::InsertDisc, "Inserta el disco de juego %s." },
    { ErrorString::DiscRemoved, "Se ha extraído el disco de juego. Vuelve a insertarlo para seguir jugando." },
    { ErrorString::DiscCoverOpen, "La tapa del lector está abierta.~Ciérrala para seguir jugando." },
    { ErrorString::General, "Se ha producido un error." },
    { ErrorString::ManagerFailed, ManagerFailed },
    { ErrorString::ParentalControl, "El control parental restringe el acceso a este juego." },
    { ErrorString::ParentalControlCaption, "Control parental" },
};

constexpr Wording German[] = {
    { ErrorString::InsertDisc, "Bitte die Spiel-Disc %s einlegen." },
    { ErrorString::DiscRemoved, "Die Spiel-Disc wurde entfernt. Lege sie wieder ein, um weiterzuspielen." },
    { ErrorString::DiscCoverOpen, "Die Laufwerksabdeckung ist offen.~Schließe sie, um weiterzuspielen." },
    { ErrorString::General, "Ein Fehler ist aufgetreten." },
    { ErrorString::ManagerFailed, ManagerFailed },
    { ErrorString::ParentalControl, "Die Jugendschutzeinstellungen lassen dieses Spiel nicht zu." },
    { ErrorString::ParentalControlCaption, "Jugendschutz" },
};

constexpr Wording Italian[] = {
    { ErrorString::InsertDisc, "Inserisci il disco di gioco %s." },
    { ErrorString::DiscRemoved, "Il disco di gioco è stato rimosso. Inseriscilo di nuovo per continuare a giocare." },
    { ErrorString::DiscCoverOpen, "Il coperchio del lettore è aperto.~Chiudilo per continuare a giocare." },
    { ErrorString::General, "Si è verificato un errore." },
    { ErrorString::ManagerFailed, ManagerFailed },
    { ErrorString::ParentalControl, "Il controllo genitori limita l'accesso a questo gioco." },
    { ErrorString::ParentalControlCaption, "Controllo genitori" },
};

constexpr Wording Dutch[] = {
    { ErrorString::InsertDisc, "Plaats speldisc %s." },
    { ErrorString::DiscRemoved, "De speldisc is verwijderd. Plaats hem terug om verder te spelen." },
    { ErrorString::DiscCoverOpen, "Het klepje van de speler is open.~Sluit het om verder te spelen." },
    { ErrorString::General, "Er is een fout opgetreden." },
    { ErrorString::ManagerFailed, ManagerFailed },
    { ErrorString::ParentalControl, "Ouderlijk toezicht staat dit spel niet toe." },
    { ErrorString::ParentalControlCaption, "Ouderlijk toezicht" },
};

/// In the order of LanguageId; nobody has written the Portuguese texts yet.
constexpr std::array<Texts, LANG_COUNT> AllTexts = {
    Translate(Japanese), English, Translate(French), Translate(Spanish), Translate(German), Translate(Italian), Translate(Dutch),
};

}  // namespace

const char* K_GetErrorString(int language, ErrorString error)
{
    // Both numbers are used as array indexes without a further check, so they must be in range:
    // the language below LANG_COUNT, the error from 0 to 15.
    K_Assert(language >= 0 && language < LANG_COUNT, "Language<LANG_COUNT");
    K_Assert(error >= ErrorString(0) && error < ErrorString::Count, "Error<type_error_count");
    const char* text = AllTexts[language][static_cast<int>(error)];
    // Null comes from two places: the unnamed numbers 0, 1 and 3, and a language without an entry
    // in AllTexts, whose pointers are all null. The fixed text keeps the promise that the result
    // can be printed.
    return text ? text : "Add an Error message in ErrorLangugage_K";
}
