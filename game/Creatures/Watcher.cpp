/*
 * Fills a GaugeTimes from a node's texts by way of a table of keys; a key that is missing keeps
 * its -1, which isn't above 0 and so overrides nothing.
 */
#include "Creatures/Watcher.h"

#include "Flow/Defines.h"

namespace {

template <float GaugeTimes::*Field>
void IfGiven(GaugeTimes& times, const DefineLine& line)
{
    line.TakeIfGiven(times.*Field);
}

constexpr DefineKey<GaugeTimes> Keys[] = {
    { "GUARDDISTMIN", &IfGiven<&GaugeTimes::Near> },
    { "GUARDDISTMAX", &IfGiven<&GaugeTimes::Far> },
    { "GUARDVALUEMIN", &IfGiven<&GaugeTimes::NearTime> },
    { "GUARDVALUEMAX", &IfGiven<&GaugeTimes::FarTime> },
};

}  // namespace

GaugeTimes GaugeTimes::ReadFrom(const Node_K& node)
{
    GaugeTimes times;
    ReadDefines(GetObjectDefines(&node), Keys, times);
    // Read second, so that the node's own values replace those of its object.
    ReadDefines(GetNodeDefines(&node), Keys, times);
    return times;
}
