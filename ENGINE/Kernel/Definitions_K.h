#pragma once

#include "Base/HashTable_K.h"
#include "Kernel/Handle_K.h"

#include <string_view>

class File_K;

/// What the symbols of a definition file are looked up with.
struct DefinitionRules {
    const HashTable_K& Symbols;  ///< values by the name ids of the whole symbols
    std::string_view   Prefix;   ///< of each symbol ("anim_")
    std::string_view   Suffix;   ///< of each file ("_Anim.TANIM")
};

/// Reads a text that says which resource stands for which symbol, and adds what it finds to `resources`: handles by
/// the symbols' values. The first definition of a value stays. What is wrong is printed, and reading goes on.
///
///     BeginDefinitions
///         Path ANIMS\HERO
///         WALK  Hero_Walk         prefix + "WALK" is the symbol
///         SWIM  ***               none
///         IncludeDefinitions Common
///     EndDefinitions
void K_LoadDefinitions(File_K& file, std::string_view fileName, std::string_view path, const DefinitionRules& rules,
                       HashTableTo<Handle_K>& resources);
