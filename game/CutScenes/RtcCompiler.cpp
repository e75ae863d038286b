/*
 * Turns one line of a cut-scene's script, already split into words, into the id and the packed
 * parameters of a TrackMessage. CompileRtcLine finds the first word in Keywords and hands a Line
 * to the function that belongs to it; this reads the arguments and writes them to the message.
 * Actors become slot numbers through a table that is kept between calls, so a DEFINE must come
 * before the lines that use its name. ENDOFRTC empties that table.
 */
#include "CutScenes/RtcCompiler.h"

#include "Vocabulary/Messages.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <optional>

namespace {

constexpr int UsualSpeed = 50;  // percent

template <class Value>
struct Choice {
    std::string_view Word;
    Value            Means;
};

constexpr Choice<RtcFade> Fades[] = {
    { "TOBLACK", RtcFade::ToBlack },           { "FROMBLACK", RtcFade::FromBlack },
    { "TOBLACKSTRIP", RtcFade::ToBlackStrip }, { "FROMBLACKSTRIP", RtcFade::FromBlackStrip },
    { "TOWHITE", RtcFade::ToWhite },           { "FROMWHITE", RtcFade::FromWhite },
};
constexpr Choice<RtcEffect> Effects[] = {
    { "SHAKECAM", RtcEffect::ShakeCamera },
    { "SHAKEPAD", RtcEffect::ShakePad },
    { "GLOW", RtcEffect::Glow },
    { "BLUR", RtcEffect::Blur },
};
constexpr Choice<int> CameraTypes[] = {
    { "GAME", MsgRtcCameraGame },     { "CHASE", MsgRtcCameraChase }, { "TRAVELLING", MsgRtcCameraTravelling },
    { "FORCED", MsgRtcCameraForced }, { "FOCUS", MsgRtcCameraFocus }, { "DIALOG", MsgRtcCameraDialog },
};
constexpr Choice<int>      Transitions[] = { { "CUT", MsgRtcCameraCut }, { "SMOOTH", MsgRtcCameraSmooth } };
constexpr Choice<int>      Switches[]    = { { "ON", 1 }, { "OFF", 0 } };
constexpr std::string_view Distances[]   = { "NEAR", "MEDIUM", "FAR", "PURSUIT" };

/// The words of one line, and the instruction that they become. A word that isn't there is empty.
struct Line {
    bool        Has(size_t word) const { return word < Words.size(); }
    std::string Text(size_t word) const { return Has(word) ? Words[word] : std::string(); }
    Name_K      Name(size_t word) const { return K_NameCrc(Text(word)); }
    // 0 for a word that is missing or doesn't begin with a number.
    float       Float(size_t word) const { return std::strtof(Text(word).c_str(), nullptr); }

    /// The number behind so many letters.
    int Int(size_t word, size_t letters = 0) const
    {
        // "TT1500" behind 2 letters gives 1500. A word that is no longer than its prefix gives 0.
        const std::string text = Text(word);
        return letters < text.size() ? static_cast<int>(std::strtol(text.c_str() + letters, nullptr, 10)) : 0;
    }

    int Milliseconds(size_t word) const
    {
        // Just below the largest int, so that the cast is defined for huge and infinite times too.
        // 2.5 seconds become 2500.
        constexpr float most = 2e9f;
        const float     time = Float(word) * 1000;
        return std::isnan(time) ? 0 : static_cast<int>(std::clamp(time, -most, most));
    }

    /// -1: not defined.
    int Slot(size_t word) const
    {
        // The search begins at slot 1, so a name given to slot 0 isn't found. When two slots have
        // the same name the lower one wins.
        const auto found = std::find(Actors.begin() + 1, Actors.end(), Name(word));
        return !Has(word) || found == Actors.end() ? -1 : static_cast<int>(found - Actors.begin());
    }

    template <class Value, size_t Count>
    std::optional<Value> Choose(size_t word, const Choice<Value> (&choices)[Count]) const
    {
        // The word must match exactly, capitals included. A missing word finds nothing, as no
        // table has an empty one.
        const auto found = std::ranges::find(choices, Text(word), &Choice<Value>::Word);
        return found == std::end(choices) ? std::nullopt : std::optional(found->Means);
    }

    void SetArgument(int value) { Out.Param1 = static_cast<uint32_t>(value); }
    // The halves are added up: one below 0 lowers the whole argument.
    void AddLow(int value) { Out.Param1 += static_cast<uint32_t>(value); }
    // Slot 5 below and 3 above make 3 * 65536 + 5 = 196613. With -1 below, the upper half reads 2
    // instead of 3.
    void AddHigh(int value) { Out.Param1 += static_cast<uint32_t>(value) << 16; }
    // The bits of the float, not its rounded value: whoever reads Param3 must cast them back in
    // the same way.
    void SetNumber(float value) { Out.Param3 = std::bit_cast<uint32_t>(value); }

    std::span<const std::string> Words;
    RtcCompiler::ActorTable&     Actors;
    TrackMessage&                Out;
};

constexpr size_t TextPrefix = 2;  // "TT1500"

void NoArguments(Line&) {}

void ActorByName(Line& line)
{
    line.Out.Name = line.Name(1);
}

// An unknown actor becomes 65535 here, because the cast keeps -1 from reaching into the upper
// half.
void ActorBySlot(Line& line)
{
    line.AddLow(static_cast<uint16_t>(line.Slot(1)));
}

void WholeNumber(Line& line)
{
    line.SetArgument(line.Int(1));
}

void Number(Line& line)
{
    line.SetNumber(line.Float(1));
}

// "DEFINE P_PAKO 1" sends the name and the 1, and enters the name at slot 1. A slot outside of the
// table is still sent, but later lines won't find the name.
void Define(Line& line)
{
    const int slot = line.Int(2);
    ActorByName(line);
    line.SetArgument(slot);
    if (slot >= 0 && slot < RtcActorSlots)
        line.Actors[static_cast<size_t>(slot)] = line.Name(1);
}

void Fade(Line& line)
{
    // FADE_B alone means out and in again. A word that isn't in the table leaves the id untouched.
    if (const auto form = line.Has(1) ? line.Choose(1, Fades) : RtcFade::OutAndIn) {
        line.Out.Id = MsgRtcFade;
        line.SetArgument(static_cast<int>(*form));
    }
}

void Strip(Line& line)
{
    if (const auto on = line.Choose(1, Switches)) {
        line.Out.Id = MsgRtcStrip;
        line.SetArgument(*on);
    }
}

void OrientChar(Line& line)
{
    line.AddLow(line.Slot(1));
    // The camera has no slot, so it is passed by name and the upper half stays 0.
    if (line.Text(2) == "CAMERA")
        line.Out.Name = line.Name(2);
    else
        line.AddHigh(line.Slot(2));
}

// "SETTEXT_B TT1500 2.5" puts 2500 milliseconds in the lower half and text 1500 in the upper one.
void SetText(Line& line)
{
    line.AddLow(line.Milliseconds(2));
    line.AddHigh(line.Int(1, TextPrefix));
}

void CameraType(Line& line)
{
    if (line.Has(2))
        line.AddLow(line.Slot(2));
    // The third argument is either a distance, which goes by name, or an actor, which goes by
    // slot. A fourth word takes the place of a distance in Name.
    if (std::ranges::count(Distances, line.Text(3)) > 0)
        line.Out.Name = line.Name(3);
    else if (line.Has(3))
        line.AddHigh(line.Slot(3));
    if (line.Has(4))
        line.Out.Name = line.Name(4);
    // Chosen last, and independent of the arguments: these are written even when the type is
    // unknown and the id stays.
    line.Out.Id = line.Choose(1, CameraTypes).value_or(line.Out.Id);
}

void CameraForceTrav(Line& line)
{
    line.AddLow(line.Slot(1));
    line.AddHigh(line.Slot(2));
    line.SetNumber(line.Float(3));
}

void Animation(Line& line)
{
    line.AddLow(line.Slot(1));
    // Scripts count animations from 1, the message from 0. "PLAYANIM P_PAKO 3" with P_PAKO in slot
    // 1 gives 2 * 65536 + 1. Both 0 and a missing number give 0.
    line.AddHigh(line.Int(2) == 0 ? 0 : line.Int(2) - 1);
}

void PlayDialog(Line& line)
{
    const std::string speaker = line.Text(1);
    // Of a speaker written with "=" only what follows the sign is the name; without one the whole
    // word is.
    const size_t      sign    = speaker.find('=');
    line.Out.Name             = K_NameCrc(sign == std::string::npos ? speaker : speaker.substr(sign + 1));
    line.SetArgument(line.Int(2, TextPrefix));
    line.SetNumber(-1);
}

void PlaceActor(Line& line)
{
    ActorByName(line);
    line.SetArgument(line.Slot(2));
}

void Goto(Line& line)
{
    ActorByName(line);
    line.AddLow(line.Slot(2));
    // A speed counts only when the line has exactly four words: "GOTO P_PAKO WELL 80" gives 80,
    // "GOTO P_PAKO WELL" gives 50.
    line.AddHigh(line.Words.size() == 4 ? line.Int(3) : UsualSpeed);
}

void StartFx(Line& line)
{
    line.SetArgument(static_cast<int>(line.Choose(1, Effects).value_or(RtcEffect::None)));
    // -1 stands for a number that was left out, so that a written 0 can be told from it.
    line.SetNumber(line.Has(2) ? line.Float(2) : -1);
}

void ReplaceSema(Line& line)
{
    constexpr size_t prefix = 4;  // "ANIM3"
    ActorByName(line);
    line.Out.Param2 = static_cast<uint32_t>(line.Int(2, prefix));
}

void SemaSetCam(Line& line)
{
    ActorByName(line);
    line.SetNumber(line.Float(2));
}

// Marks keywords whose function sets the id itself, and leaves it alone when the words make no
// sense.
constexpr int ByItsWords = MsgNone;

// Words must be unique, as the first match is taken. A function runs after the id was set, and may
// replace it. PLAYSOUND counts from 1 in scripts: 3 is stored as 2.
constexpr struct Keyword {
    std::string_view Word;
    int              Id;
    void (*ReadArguments)(Line&);
} Keywords[] = {
    { "DEFINE", MsgRtcDefine, Define },
    { "FADE_B", ByItsWords, Fade },
    { "HIDE", MsgRtcHide, ActorByName },
    { "UNHIDE", MsgRtcUnhide, ActorByName },
    { "ORIENTCHAR", MsgRtcOrientChar, OrientChar },
    { "STRIP", ByItsWords, Strip },
    { "SL", MsgRtcSl, WholeNumber },
    { "WAIT_B", MsgRtcWait, [](Line& line) { line.SetArgument(line.Milliseconds(1)); } },
    { "SETTEXT_B", MsgRtcSetText, SetText },
    { "CAMERATYPE", ByItsWords, CameraType },
    { "CAMERAFORCETRAV", MsgRtcCameraForceTrav, CameraForceTrav },
    { "CAMERATRANS", ByItsWords, [](Line& line) { line.Out.Id= line.Choose(1, Transitions).value_or(line.Out.Id); } },
    { "PLAYANIM", MsgRtcPlayAnim, Animation },
    { "WAITANIM_B", MsgRtcWaitAnim, Animation },
    { "PLAYDIALOG_B", MsgRtcPlayDialog, PlayDialog },
    { "POSPERSO_B", MsgRtcPlaceActor, PlaceActor },
    { "GOTO", MsgRtcGoto, Goto },
    { "WAITGOTO_B", MsgRtcWaitGoto, ActorBySlot },
    { "UNHIDEALLCREATURES", MsgRtcUnhideAll, NoArguments },
    { "STARTMISSION", MsgRtcStartMission, NoArguments },
    { "SKIP", MsgRtcSkip, NoArguments },
    { "CLEARTEXT", MsgRtcClearText, NoArguments },
    { "STARTCOUNTDOWN", MsgRtcStartCountdown, WholeNumber },
    { "SETDOF", MsgRtcSetDof, Number },
    { "ENDOFRTC", MsgRtcEnd, [](Line& line) { line.Actors= {}; } },
    { "DISABLESKIP", MsgRtcDisableSkip, NoArguments },
    { "STARTKEYFRAME", MsgRtcStartKeyFrame, ActorBySlot },
    { "STARTRTCFX", MsgRtcStartFx, StartFx },
    { "CHANGESMOOTHANIM", MsgRtcSmoothAnim, Number },
    { "PLAYSOUND", MsgRtcPlaySound, [](Line& line) { line.SetNumber(line.Float(1) - 1); } },
    { "REPLACE_SEMA", MsgRtcReplaceSema, ReplaceSema },
    { "SEMA_SETCAM", MsgRtcSemaSetCam, SemaSetCam },
    { "SEMA_LOOKAT", MsgRtcSemaLookAt, NoArguments },
    { "SEMA_RTCEND", MsgRtcSemaEnd, NoArguments },
};

}  // namespace

void RtcCompiler::CompileRtcLine(std::span<const std::string> words, TrackMessage& instruction)
{
    // Must be 0 before any function runs, because AddLow and AddHigh add to what is there.
    instruction.Param1 = 0;
    instruction.Name   = 0;

    Line       line{ words, Actors, instruction };
    const auto keyword = std::ranges::find(Keywords, line.Text(0), &Keyword::Word);
    // An unknown keyword, or a line without words, ends here: the id is kept, while argument and
    // name are already cleared.
    if (keyword == std::end(Keywords))
        return;
    if (keyword->Id != ByItsWords)
        instruction.Id = keyword->Id;
    keyword->ReadArguments(line);
}
