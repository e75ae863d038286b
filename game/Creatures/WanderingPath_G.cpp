#include "Creatures/WanderingPath_G.h"

#include "Flow/Defines.h"
#include "Kernel/Console_K.h"
#include "Objects/ConditionObject.h"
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
    ReadDefines({ line }, FrameKeys, reader);
    for (const auto& [nameInError, key] : SectionKeys) {
        if (line.Is(key.Key) && reader.Section)
            key.Apply(reader, line);
        else if (line.Is(key.Key))
            Console_K::PrintError("Spline Wandering : %s sans START ni END", nameInError);
    }
}

}  // namespace

void WanderingPath_G::SetWorld(HandleTo<World_K> world)
{
    Clear();
    World = world;
    if (const Node_K* const root = world ? world->GetRoot() : nullptr)
        ScanNodes(*root, false);
}

void WanderingPath_G::Clear()
{
    Steps = {};
    World = {};
}

void WanderingPath_G::ScanNodes(const Node_K& root, bool remove)
{
    DynArray_K<Handle_K> splines;
    root.CollectByGeometryType(splines, GeometryType::Spline, false);
    for (const Handle_K handle : splines) {
        const HandleTo<Node_K> spline(handle);
        if (!remove)
            AddStep(*spline.Get());
        else if (const auto step = std::ranges::find(Steps, spline, &WanderingStep::Spline); step != Steps.end())
            Steps.erase(step);
    }
}

void WanderingPath_G::AddStep(Node_K& spline)
{
    StepReader reader;
    reader.World = World.Get();
    for (const DefineLine& line : GetNodeDefines(&spline))
        ReadLine(reader, line);
    if (!reader.IsWandering)
        return;
    WanderingStep& step = Steps.emplace_back(std::move(reader.Step));
    step.Spline         = &spline;
    NormalizeWeights(step.Start.Next);
    NormalizeWeights(step.End.Next);
}
