#pragma once

#include "Animation/MessageTrack.h"
#include "CutScenes/RtcCommand.h"

#include <array>
#include <string>

/// Turns the lines of a cut-scene's script into the messages of its track. For the tools that make cut-scenes: the game
/// gets them compiled.
///
///     DEFINE P_PAKO 1
///     DEFINE WELL 2
///     GOTO P_PAKO WELL 80
///     WAITGOTO_B P_PAKO
///     ENDOFRTC
class RtcCompiler {
public:
    /// The keyword, then its arguments. A line that says nothing leaves the instruction's id as it was.
    void CompileRtcLine(std::span<const std::string> words, TrackMessage& instruction);

    /// By slot, the names that DEFINE has given since the last ENDOFRTC.
    using ActorTable = std::array<Name_K, RtcActorSlots>;

private:
    ActorTable Actors{};
};
