/*
 * Builds the network of wandering splines from the define texts on their nodes. AddStep passes
 * each line to ReadLine, which first looks for START or END to choose a section, and then stores
 * the other keys in that section. The finished step goes into an empty place of Steps or to its
 * end, and its weights are normalized there. Order within a text matters: a section key counts for
 * the START or END last read.
 */
#include "Creatures/WanderingPath_G.h"

#include "Flow/Defines.h"
#include "Kernel/Console_K.h"
#include "Objects/ConditionObject.h"
#include "Objects/SceneSearch.h"
#include "Progress/MissionRecord.h"
#include "Scene/Object_K.h"
#include "Scene/World_K.h"

namespace {

struct StepReader {
    void AddFollower(const DefineLine& line);

    const World_K*          World       = nullptr;
    bool                    IsWandering = false;
    WanderingStep           Step;
    WanderingStep::Section* Section = nullptr;  ///< that the lines belong to
};

// Needs a Section. A name that isn't found is reported, yet the choice is still added with a null
// spline, so it keeps its share of the weights. A follower without a number gets -1, which
// NormalizeWeights replaces later.
void StepReader::AddFollower(const DefineLine& line)
{
    const HandleTo<Node_K> spline = World ? World->FindNodeByName(line.Name()) : HandleTo<Node_K>();
    if (!spline)
        Console_K::PrintError("Spline Wandering : no node is named %s", line.Text().c_str());
    Section->Next.push_back({ line.FloatOr(WeightedChoice().Weight, 1), spline });
}

using Line = DefineLine;

// clang-format off
constexpr DefineKey<StepReader> FrameKeys[] = {
    { "WANDERING", &StepReader::IsWandering },
    { "START",     [](StepReader& reader, const Line&) { reader.Section = &reader.Step.Start; } },
    { "END",       [](StepReader& reader, const Line&) { reader.Section = &reader.Step.End; } },
};

// Kept apart from FrameKeys because these write through Section, which is null until START or END
// was read.
constexpr struct {
    const char*           NameInError;
    DefineKey<StepReader> Key;
} SectionKeys[] = {
    { "anim",        { "ANIM",        [](StepReader& reader, const Line& line) { reader.Section->Action = line.Int(); } } },
    { "Wait",        { "WAIT",        [](StepReader& reader, const Line& line) { reader.Section->Wait = line.Float(); } } },
    { "WAIT_M_OPEN", { "WAIT_M_OPEN", [](StepReader& reader, const Line& line) { reader.Section->MustBeOpen = ParseMissionReference(line.Text()); } } },
    { "WAIT_M_WON",  { "WAIT_M_WON",  [](StepReader& reader, const Line& line) { reader.Section->MustBeWon = ParseMissionReference(line.Text()); } } },
    { "Spline",      { "SPLINE",      &StepReader::AddFollower } },
};
// clang-format on

void ReadLine(StepReader& reader, const DefineLine& line)
{
    // The frame keys go first, one line at a time, so that the section is set before the next line
    // needs it.
    ReadDefines({ line }, FrameKeys, reader);
    for (const auto& [nameInError, key] : SectionKeys) {
        if (line.Is(key.Key) && reader.Section)
            key.Apply(reader, line);
        else if (line.Is(key.Key))
            Console_K::PrintError("Spline Wandering : %s sans START ni END", nameInError);
    }
}

}  // namespace

void WanderingPath_G::OnNodesAdded(Node_K& root)
{
    for (Node_K* const node : GetTree(root)) {
        if (node->Object && node->Object->Type == GeometryType::Spline)
            AddStep(*node);
    }
}

void WanderingPath_G::OnNodesRemoved(Node_K& root)
{
    // Only the step of the removed spline is emptied. Other steps that name it in their Next lists
    // are left as they are.
    for (WanderingStep& step : Steps) {
        if (IsInTree(step.Spline.Get(), root))
            step = {};
    }
}

void WanderingPath_G::AddStep(Node_K& spline)
{
    // Followers are looked up by name right here, so their nodes must be in the world by the time
    // this spline is read.
    StepReader reader;
    reader.World = spline.GetWorld();
    for (const DefineLine& line : GetNodeDefines(&spline))
        ReadLine(reader, line);
    if (!reader.IsWandering)
        return;

    // A step with a null spline is a free place. Growing the vector may move all steps, which
    // makes spans from an earlier GetSteps invalid.
    const auto     free = std::ranges::find_if(Steps, [](const WanderingStep& step) { return !step.Spline; });
    WanderingStep& step = free != Steps.end() ? *free : Steps.emplace_back();
    step                = std::move(reader.Step);
    // Set after the move, which would overwrite it with the reader's empty handle.
    step.Spline         = &spline;
    NormalizeWeights(step.Start.Next);
    NormalizeWeights(step.End.Next);
}
