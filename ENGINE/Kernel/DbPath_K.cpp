/*
 * Translates between paths on disk, names below the data-base folder, which start with "DB:" and
 * have '>' between folders, and paths relative to a given folder. SetDBPath stores the root in
 * gData.DbPath, which the translation uses in both directions, so a name made under one root
 * resolves elsewhere once the root changes. K_MirrorFile builds on this to keep copies of files in
 * the user's folder and hands out the path of the copy.
 */
#include "Kernel/DbPath_K.h"

#include "Kernel/ClassManager_K.h"
#include "Kernel/Console_K.h"
#include "Kernel/File_K.h"
#include "Kernel/Globals_K.h"

#include <algorithm>
#include <vector>

namespace {

constexpr std::string_view DbPrefix     = "DB:";
constexpr uint32_t         NameCategory = 0x8000000;

std::string Replaced(std::string_view text, char from, char to)
{
    std::string result(text);
    std::replace(result.begin(), result.end(), from, to);
    return result;
}

std::string UpperCase(std::string text)
{
    for (char& c : text) {
        if (c >= 'a' && c <= 'z')
            c = static_cast<char>(c - 'a' + 'A');
    }
    return text;
}

/// What follows the data-base folder in a path below it; nothing for other paths.
std::string_view BelowDataBase(std::string_view path)
{
    const std::string& root  = gData.DbPath;
    // The character after the root must be a separator: with the root C:\DATA, C:\DATA\X.TXT gives
    // \X.TXT, while C:\DATA2\X.TXT gives nothing. The sizes are compared first, as that character
    // is read by its index.
    const bool         below = !root.empty() && path.size() > root.size() && K_StrICmp(path.substr(0, root.size()), root) == 0
                    && (path[root.size()] == '\\' || path[root.size()] == '>');
    return below ? path.substr(root.size()) : std::string_view();
}

std::string InDataBase(std::string_view below)
{
    return std::string(DbPrefix) + Replaced(below, '\\', '>');
}

bool CopyFile(const std::string& from, const std::string& to)
{
    constexpr size_t blockSize = 128 * 1024;
    File_K           source, target;
    if (!source.Open(from, FileRead | FileStream) || !target.Open(to, FileWriteNew))
        return false;
    std::vector<char> block(blockSize);
    // An empty source runs no block and still gives an empty target. After a failure part of the
    // target may remain, which the caller has to delete.
    for (int64_t left = source.GetSize(); left > 0;) {
        const size_t size = static_cast<size_t>(std::min<int64_t>(left, blockSize));
        if (!source.Read(block.data(), size) || target.Write(block.data(), size) != size)
            return false;
        left -= static_cast<int64_t>(size);
    }
    return target.Close();
}

bool SetDBPath()
{
    if (gData.Cons->GetCount() != 2) {
        Console_K::PrintError("Invalid Parameters");
        return false;
    }
    std::string path = UpperCase(K_MakeDbPath(gData.Cons->GetText(1), gData.AliasPath));
    // BelowDataBase expects the separator right after the root, so the root is stored without one
    // at its end.
    if (path.ends_with('\\'))
        path.pop_back();
    // A path that still holds ".\" is accepted without asking whether it exists.
    const bool climbs = path.find(".\\") != path.npos;
    if (!climbs && !K_PathExists(path)) {
        Console_K::PrintError("SetDBPath not found (%s)", path.c_str());
        return false;
    }
    gData.DbPath = path;
    return true;
}

bool SetDFPath()
{
    if (gData.Cons->GetCount() != 2) {
        Console_K::PrintError("Parameter Error...");
        return false;
    }
    gData.DefinitionPath = UpperCase(gData.Cons->GetText(1));
    return true;
}

bool SetBFPath()
{
    const int count = gData.Cons->GetCount();
    if (count < 2) {
        Console_K::PrintError("Invalid Parameters");
        return false;
    }
    gData.ClassMgr->BigFileTarget = K_MakeDbPath(gData.Cons->GetText(1), gData.AliasPath);
    // Only a count of exactly three takes the root from the line; otherwise AliasPath is used.
    gData.ClassMgr->BigFileRoot   = count == 3 ? gData.Cons->GetText(2) : gData.AliasPath;
    return true;
}

bool EnableBF()
{
    if (gData.Cons->GetCount() < 2)
        return false;
    const std::string& mode = gData.Cons->GetText(1);
    const bool         read = K_StrICmp(mode, "Read") == 0;
    if (!read && K_StrICmp(mode, "Write") != 0)
        return false;
    // The modes exclude each other, so choosing one ends the other.
    gData.ClassMgr->IsBigFileRead  = read;
    gData.ClassMgr->IsBigFileWrite = !read;
    return true;
}

}  // namespace

std::string K_ResolveDbPath(std::string_view name)
{
    const std::string path = Replaced(name, '>', '\\');
    if (!path.starts_with(DbPrefix))
        return path;
    // Such a name only causes a message and is resolved all the same.
    if (path.find_first_of("\xE9\xE8\xF9\xE7\xE0^") != path.npos)
        Console_K::PrintCategory(NameCategory, 0, "Macintosh non supported file name : %s", std::string(name).c_str());
    return gData.DbPath + path.substr(DbPrefix.size());
}

std::string K_PathToDbName(std::string_view path)
{
    if (path.empty())
        return {};
    if (const std::string_view below = BelowDataBase(path); !below.empty())
        return InDataBase(below);
    // A path outside still gets a name, but without the prefix, so K_ResolveDbPath only turns its
    // separators back.
    Console_K::PrintCategory(0, 0, ">? File Access Outside DB Path %s", std::string(path).c_str());
    return Replaced(path, '\\', '>');
}

Name_K ClassManager_K::GetNameId(std::string_view path)
{
    // Gives the hash of the name that K_PathToDbName would make, without its message for paths
    // outside. The two must stay in step, or a file's id would no longer match its name.
    if (const std::string_view below = BelowDataBase(path); !below.empty())
        return K_NameCrc(InDataBase(below));
    return K_NameCrc(Replaced(path, '\\', '>'));
}

std::string K_MakeDbPath(std::string_view name, std::string_view folder)
{
    constexpr std::string_view up = "..\\", here = ".\\";
    // Names of one or two characters, names with a drive letter or a ';', and network paths are
    // returned as they are.
    if (name.size() <= 2 || name[1] == ':' || name.find(';') != name.npos || name.starts_with("\\\\"))
        return std::string(name);

    // Only what stands up to the last backslash counts as the folder: C:\A\B without one at its
    // end means C:\A\.
    size_t           end  = folder.rfind('\\') + 1;  // 0 when the folder has none
    std::string_view rest = name;
    for (; rest.starts_with(up); rest.remove_prefix(up.size())) {
        const size_t parent = end >= 2 ? folder.rfind('\\', end - 2) : folder.npos;
        if (parent == folder.npos) {
            if (!gData.GameFlag.Has(GameFlagBit::Release)) {
                Console_K::PrintError("Relative File & DB Path Conflict");
                Console_K::PrintError("DB Path : %s", std::string(folder).c_str());
                Console_K::PrintError("Relative : %s", std::string(name).c_str());
            }
            return std::string(name);
        }
        end = parent + 1;
    }
    if (rest.starts_with(here))
        rest.remove_prefix(here.size());
    return std::string(folder.substr(0, end)).append(rest);
}

PathParts K_SplitPath(std::string_view path)
{
    const size_t lastSeparator = path.find_last_of("\\:");
    const size_t nameStart     = lastSeparator == path.npos ? 0 : lastSeparator + 1;
    size_t       dot           = path.rfind('.');
    // A dot within a folder name starts no extension. The four parts follow each other without
    // gaps, so joined they give the path again: C:\A\X.TAR.GZ is split into C:, \A\, X.TAR and
    // .GZ.
    if (dot == path.npos || dot < nameStart || dot == 0)
        dot = path.size();

    const size_t colon       = path.substr(0, nameStart).rfind(':');
    const size_t folderStart = colon == path.npos ? 0 : colon + 1;
    const auto   part        = [path](size_t from, size_t to) { return std::string(path.substr(from, to - from)); };
    return { part(0, folderStart), part(folderStart, nameStart), part(nameStart, dot), part(dot, path.size()) };
}

bool K_MirrorFile(std::string_view name, std::string& path)
{
    // Set before the tests, so a caller that gets false still has the resolved path of the
    // original. The name may not be a view of this same string, because it is printed later.
    path                  = K_ResolveDbPath(name);
    const PathParts parts = K_SplitPath(path);
    if (parts.Folder.starts_with('.') || gData.UserApplPath.empty() || gData.GameFlag.Has(GameFlagBit::Release))
        return false;
    const int32_t time = K_GetFileTime(path);
    if (time == -1)
        return false;

    // The folders become part of one flat file name: \A\X.TXT is appended to UserApplPath as
    // #A#X.TXT.
    const std::string mirror = gData.UserApplPath + Replaced(parts.Folder + parts.Name + parts.Extension, '\\', '#');
    // The times are tested for equality and not for order, so an older source replaces the copy
    // just as a newer one does.
    if (K_GetFileTime(mirror) != time) {
        Console_K::PrintError("Mirroring File %s", std::string(name).c_str());
        // Under another name until it is whole: a copy with the right time is trusted from then on.
        const std::string unfinished = mirror + "#";
        if (!CopyFile(path, unfinished) || !K_SetFileTime(unfinished, time) || !platform::RenameFile(unfinished, mirror)) {
            platform::DeleteFile(unfinished);
            return false;
        }
    }
    path = mirror;
    return true;
}

void K_RegisterPathCommands()
{
    // The console must exist by now. Each command also answers to its capitals, this one to SDBP.
    gData.Cons->AddCommand("SetDBPath", &SetDBPath, "No Comment");
    gData.Cons->AddCommand("SetDFPath", &SetDFPath, "No Comment");
    gData.Cons->AddCommand("SetBFPath", &SetBFPath, " [Target] [Source]");
    gData.Cons->AddCommand("EnableBF", &EnableBF, " [Read/Write]");
}
