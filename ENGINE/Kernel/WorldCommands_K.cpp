/*
 * Console commands for texts, tuning parameters and memory checks. Handlers that take arguments
 * read them from gData.Cons by position and answer false when the count does not suit them. The
 * table pairs names with handlers, and K_RegisterWorldCommands registers it after resetting the
 * parameters.
 */
#include "Kernel/CommandRow.h"
#include "Kernel/CoreCommands_K.h"
#include "Kernel/Hi_MemoryManager_K.h"
#include "Kernel/Language_K.h"
#include "Kernel/Parameters_K.h"

namespace {

// ---- Texts and tuning ------------------------------------------------------------------------------

bool TransText()
{
    // Position 0 is counted too: two arguments make 3.
    if (gData.Cons->GetCount() < 3)
        return false;
    Language_K::AddText(gData.Cons->GetInt(1), gData.Cons->GetText(2));
    return true;
}

bool SetLanguage()
{
    if (gData.Cons->GetCount() < 2)
        return false;
    Language_K::Set(gData.Cons->GetInt(1), LANG_NONE, 0, LANG_ENGLISH);
    return true;
}

bool FreeLanguage()
{
    Language_K::Release();
    return true;
}

bool PutParameter()
{
    const int          index = gData.Cons->GetInt(1);
    const std::string& value = gData.Cons->GetText(2);
    switch (gData.Cons->GetCount()) {
    case 2: {
        // Wraps the index into range, provided the count is a power of two: with 8 parameters, 9
        // would show number 1.
        const int shown = index & (K_ParameterCount - 1);
        Console_K::Print("Param %d : %f", index, K_GetParameter(shown));
        return true;
    }
    case 3:
        // Compares as text: "12", "-3" and ".5" come before "A" by their first character and set a
        // number, while a name in letters goes in as its checksum.
        if (value < "A")  // a digit, a sign or a point
            K_SetParameter(index, gData.Cons->GetValue(2));
        else
            K_SetParameterName(index, K_NameCrc(value));
        return true;
    default:
        return false;
    }
}

bool ReadParameters()
{
    if (gData.Cons->GetCount() < 2)
        return false;
    K_ReadParameterSet(gData.Cons->GetInt(1));
    return true;
}

// ---- Memory ----------------------------------------------------------------------------------------

bool MarkMemory()
{
    // Without a current manager there is nothing to mark, and the command still counts as done.
    if (Hi_MemoryManager_K* memory = Hi_MemoryManager_K::GetCurrent())
        memory->MarkBlocks(true);
    return true;
}

bool ShowUnmarkedMemory()
{
    if (Hi_MemoryManager_K* memory = Hi_MemoryManager_K::GetCurrent())
        memory->ShowUnmarkedBlocks();
    return true;
}

constexpr CommandRow Commands[] = {
    { "TransText",          &TransText },
    { "SetLanguage",        &SetLanguage },
    { "FreeLanguage",       &FreeLanguage },
    { "PutParameter",       &PutParameter },
    { "ReadParameters",     &ReadParameters },
    { "MarkMEMory",         &MarkMemory },
    { "ShowUnmarkedMEMory", &ShowUnmarkedMemory },
};

} // namespace

void K_RegisterWorldCommands()
{
    K_ResetParameters();  // each start of the engine begins without a set
    K_RegisterCommands(Commands);
}
