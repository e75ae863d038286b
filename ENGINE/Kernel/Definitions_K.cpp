/*
 * Turns pairs of words into entries of a table of resource handles. K_LoadDefinitions makes a
 * reader for one call, which keeps references to the rules and to the table. Read takes the pairs
 * in order: Define looks up the symbol and the resource of a pair, and Include opens another file
 * and calls Read again, so all files fill the same table.
 */
#include "Kernel/Definitions_K.h"

#include "Kernel/ClassManager_K.h"
#include "Kernel/Console_K.h"
#include "Kernel/DbPath_K.h"
#include "Kernel/File_K.h"
#include "Kernel/Globals_K.h"

#include <string>

namespace {

constexpr int      MaxIncludes = 16;  ///< inside one another
constexpr uint32_t Category    = 0x2000000;

class DefinitionReader {
public:
    DefinitionReader(const DefinitionRules& rules, HashTableTo<Handle_K>& resources) : Rules(rules), Resources(resources) {}

    // `path` is a copy: an included file starts with the path of the file that names it, and a
    // "Path" line inside it has no effect once it is done.
    void Read(File_K& file, const std::string& fileName, std::string path, int depth = 0)
    {
        // Each file counts its own faults, so an included one prints its own total.
        int         faults = 0;
        std::string word, target;
        while (file.ReadWord(word) && K_StrICmp(word, "EndDefinitions") != 0) {
            // This word has no partner; skipping it alone keeps the following words in pairs.
            if (K_StrICmp(word, "BeginDefinitions") == 0)
                continue;
            if (!file.ReadWord(target))
                break;
            if (K_StrICmp(word, "Path") == 0)
                path = target;
            else if (K_StrICmp(word, "IncludeDefinitions") == 0)
                Include(target, path, depth + 1);
            else if (!Define(word, target, path, fileName))
                ++faults;
        }
        if (faults != 0)
            Console_K::PrintCategory(Category, 0, "?> %d Errors Parsing %s", faults, fileName.c_str());
    }

private:
    void Include(const std::string& name, const std::string& path, int depth)
    {
        File_K            file;
        const std::string place = K_ResolveDbPath(gData.DefinitionPath + "\\" + name + ".txt");
        // The first file has depth 0, so includes at depths 1 to 15 are read and one at 16 is
        // reported as unreadable.
        if (depth < MaxIncludes && file.Open(place, FileRead))  // a file may include itself
            Read(file, name, path, depth);
        else
            Console_K::PrintCategory(Category, 0, "Unable to read definition file : %s", name.c_str());
    }

    /// False for a fault that counts.
    bool Define(const std::string& word, const std::string& target, const std::string& path, const std::string& fileName)
    {
        const std::string               symbol = std::string(Rules.Prefix) + word;
        const HashTable_K::Entry* const value  = Rules.Symbols.Find(K_NameCrc(symbol));
        if (!value) {
            Console_K::PrintCategory(Category, 0, "Unknown Enum %s in %s", symbol.c_str(), fileName.c_str());
            // An unknown symbol is printed but left out of the total.
            return true;
        }
        // Tested before the path, so "***" needs no "Path" line above it.
        if (target == "***")
            return true;
        if (path.empty()) {
            Console_K::PrintCategory(Category, 0, "?>No Path defined while parsing...%s", fileName.c_str());
            return false;
        }

        const std::string folder   = K_ResolveDbPath(path);
        // Folder "ANIMS\HERO", target "Hero_Walk" and suffix "_Anim.TANIM" give
        // "ANIMS\HERO\Hero_Walk_Anim.TANIM".
        const std::string name     = folder + (folder.ends_with('\\') ? "" : "\\") + target + std::string(Rules.Suffix);
        const std::string place    = K_MakeDbPath(name, K_ResolveDbPath(gData.DefinitionPath) + "\\");
        const Handle_K    resource = gData.ClassMgr->GetResourceHandle(place);
        if (resource.IsNull()) {
            Console_K::PrintCategory(Category, 0, "?>Enum %s not found %s", word.c_str(), place.c_str());
            return false;
        }
        const auto* const known = Resources.Find(value->Value);
        // Naming the same resource twice is no fault; only a different one is refused.
        if (known && known->Value != resource) {
            const auto nameOf = [](Handle_K handle) { return handle.IsValid() ? handle.GetObject()->GetName() : std::string(); };
            Console_K::PrintCategory(Category, 0, "?>Enum %s defined as %s and now defined as %s (%s)", symbol.c_str(),
                                     nameOf(known->Value).c_str(), nameOf(resource).c_str(), fileName.c_str());
            return false;
        }
        Resources.Insert(value->Value, resource);
        return true;
    }

    const DefinitionRules& Rules;
    HashTableTo<Handle_K>& Resources;
};

}  // namespace

void K_LoadDefinitions(File_K& file, std::string_view fileName, std::string_view path, const DefinitionRules& rules,
                       HashTableTo<Handle_K>& resources)
{
    DefinitionReader(rules, resources).Read(file, std::string(fileName), std::string(path));
}
