#pragma once

#include "Base/FlagSet.h"
#include "Base/Name_K.h"

#include <array>
#include <cstdarg>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

class ConsoleInterp_K;
class PopupMenu_K;

enum class ConsoleFlag : uint32_t {
    PauseScripts = 0x01,  ///< script lines wait, queued lines still run
    SkipUpdate   = 0x02,  ///< script lines wait for one update
    RunWhole     = 0x10,  ///< the next script runs within one update
};

/// Why queued lines wait. The queue runs when nobody holds it any more.
enum class ConsoleHold : uint32_t {
    Load         = 0x1,
    OnDemandLoad = 0x2,
    HandleCheck  = 0x4,
    Movie        = 0x8,
    Menu         = 0x10,  ///< a menu or a text box
    Pause        = 0x20,
    Quit         = 0x40,
    CutScene     = 0x80,
};

/// How an executed line is echoed.
enum class LineEcho { Direct, Queued, Script, Silent };

/// The program's one console: named commands, lines of text that run them, and all printed text.
/// Everything that configures the engine and the game goes through it.
class Console_K {
public:
    using Handler = bool (*)();  ///< false: it failed, after it printed why

    Console_K();
    Console_K(const Console_K&)            = delete;
    Console_K& operator=(const Console_K&) = delete;
    virtual ~Console_K();

    /// Until then printed lines are lost.
    virtual void Init();
    virtual bool Open() { return false; }
    virtual void Close() {}
    virtual void Update(float dt);
    virtual void Draw();

    // ---- Commands --------------------------------------------------------------------------

    /// A command is found by its name or by its capitals and digits ("SouRCe" as SRC), in any letter case.
    /// The latest registration of a name wins. The help text is for readers of the code: there is no list of commands.
    void AddCommand(std::string_view name, Handler handler, std::string_view help = {});

    /// Splits the line at each ';' outside quotes and runs the pieces. The last one's answer.
    bool ExecuteLine(std::string_view line, LineEcho echo = LineEcho::Direct);
    /// Runs one command or directive. Words are separated by blanks; quotes keep blanks, and \" is a quote.
    /// "#IF NAME", "#IFNOT NAME", "#ELSE" and "#ENDIF" say which of the following lines count.
    bool                    Execute(std::string_view line, LineEcho echo = LineEcho::Direct);
    static constexpr size_t MaxLine = 1087;  ///< longer lines are refused

    // What a handler reads. A handler that runs another line loses these: copy first.
    // A word that isn't there is empty, and a word that is no number has the value 0.
    static constexpr int MaxWords = 16;
    int                  GetCount() const { return Count; }  ///< the command word included
    const std::string&   GetText(int word) const { return Words[word].Text; }
    bool                 IsNumber(int word) const { return Words[word].HasValue; }
    float                GetValue(int word) const { return Words[word].Value; }  ///< 1 and 0 for On, Off, TRUE, FALSE
    int                  GetInt(int word) const;  ///< without the fraction; a value beyond an int's is the nearest int

    void SetDefine(std::string_view name);
    void UnDefine(std::string_view name);
    bool IsDefined(std::string_view name) const;

    // ---- Queue and scripts -----------------------------------------------------------------

    /// Queues a line behind those that wait already; one runs each frame. False, and a printed line, when it is too
    /// long or the queue is full.
    bool Interpret(const char* format, ...) __attribute__((format(printf, 2, 3)));
    bool InterpretLine(std::string_view line, bool runsNext = false);  ///< with runsNext before all others
    /// Behind all that waits, and behind all scripts that run.
    bool InterpretLast(std::string_view line);
    bool IsCommandPending(std::string_view line) const;
    int  GetPendingCommandCount() const;

    /// Handler of "SouRCe" and "BSouRCe": a script's file name and its parameters.
    static bool      StartInterp();
    bool             StartMemoryScript(std::string_view text);
    void             StopScripts();                 ///< the engine ends: forgets waiting lines as well
    std::string_view GetCurrentScriptText() const;  ///< all of the innermost running script; empty when none runs

    void Hold(ConsoleHold reason) { Holds.Set(reason); }
    void Release(ConsoleHold reason) { Holds.Clear({ reason, ConsoleHold::Pause }); }  ///< a pause ends with any other
    bool IsHeld() const { return !Holds.IsEmpty(); }
    bool IsHeldBy(ConsoleHold reason) const { return Holds.Has(reason); }

    FlagSet<ConsoleFlag> Flags;
    ConsoleInterp_K*     Interp = nullptr;  ///< made with the first script or queued line

    void MarkInterpreterUsed();  ///< the handle manager's mark pass

    // ---- Printing. Goes to standard error until the console exists. --------------------------

    static void Print(const char* format, ...) __attribute__((format(printf, 1, 2)));
    /// Also kept in the list of errors.
    static void PrintError(const char* format, ...) __attribute__((format(printf, 1, 2)));
    /// Tagged messages: file names, cut-scenes, sound, streaming.
    static void PrintCategory(uint32_t category, int level, const char* format, ...) __attribute__((format(printf, 3, 4)));

    const std::string&            GetPrintedText() const { return Text; }  ///< the last 24 KB, in whole lines
    std::vector<std::string_view> GetErrors() const;                       ///< valid until the next line is printed

    std::unique_ptr<PopupMenu_K> Popup;  ///< the developers' menu; the platform's console has one

protected:
    /// Each printed line, CR LF included.
    virtual void Output(std::string_view line) {}
    /// A tagged message. By default an error line like any other.
    virtual void OutputCategory(uint32_t category, int level, std::string_view text) { PrintLine(text, true); }

private:
    bool MakeInterpreter();

    struct Command {
        Name_K  Name;
        Name_K  Abbreviation;
        Handler Run;
    };
    struct Word {
        std::string Text;
        bool        HasValue = false;
        float       Value    = 0;
    };
    struct ErrorLine {
        size_t Start;  ///< in the printed text
        size_t Length;
    };

    const Command* FindCommand(std::string_view word) const;
    void           ReadWords(std::string_view line);
    /// Its answer, or none when the words are no directive.
    std::optional<bool> RunDirective();
    bool                FlipCondition();
    bool                EndCondition();
    bool                IsLive() const { return Conditions.empty() || Conditions.back(); }
    void                PrintLine(std::string_view line, bool isError);

    std::vector<Command>       Commands;  ///< in the order of registration
    std::array<Word, MaxWords> Words;
    int                        Count = 0;
    std::vector<std::string>   Defines;
    std::vector<bool>          Conditions;  ///< one for each open "#IF"
    FlagSet<ConsoleHold>       Holds;
    std::string                Text;
    bool                       Ready = false;
    std::vector<ErrorLine>     Errors;
};

/// 0 when the texts are equal, 'A' to 'Z' taken as small letters.
int K_StrICmp(std::string_view a, std::string_view b);

/// A box with an OK button. Silent while the console is off.
void K_MessageBox(std::string_view caption, const char* format, ...) __attribute__((format(printf, 2, 3)));
void K_PrintStdout(const char* format, ...) __attribute__((format(printf, 1, 2)));
/// Sixteen letters made of two words; names objects that nobody named.
std::string K_MakeObjectName(uint32_t a, uint32_t b);
