/*
 * Registers shaders by source, entry point and words, and makes them only when they are needed.
 * Register hands out one declaration for equal requests; EnsureShader later calls Make, which
 * reads the source with its includes, tries the cache file and compiles when that is no use. Both
 * ways end in Use, which creates the device's shader and binds its names. Failed keeps a broken
 * shader from being tried at each draw, and ReloadShaders tries again once the time of the source
 * differs from SourceTime.
 */
#include "LIBPC_Common/Renderer/ShaderLibrary_K.h"

#include "Base/Assert_K.h"
#include "Kernel/Console_K.h"
#include "Kernel/File_K.h"
#include "Kernel/Globals_K.h"

#include <algorithm>
#include <cstring>
#include <optional>

using platform::ShaderCode;
using platform::ShaderStage;

namespace {

constexpr size_t MaxWords     = 10;
constexpr size_t ProfileBytes = 256;
constexpr char   Profile[]    = "glsl_450";  ///< what the device takes

uint32_t CrcOf(std::string_view text)
{
    return K_BufferCrc(std::as_bytes(std::span(text)));
}

/// A source with its includes in place, and how old all of it is.
struct SourceText {
    std::string Text;
    int32_t     Time = 0;
};

// Appends to the source and calls itself for each include, so text and time gather in one place.
// Files may nest five deep, depth 0 to 4; a file that includes itself therefore ends in failure
// instead of endless recursion.
bool ReadSource(const std::string& path, SourceText& source, int depth = 0)
{
    File_K file;
    if (depth > 4 || !file.Open(path, FileRead))
        return false;
    // The times are summed, so a newer include changes the total just as a newer main file does.
    // The sum is unsigned because it may wrap.
    source.Time              = static_cast<int32_t>(static_cast<uint32_t>(source.Time) + static_cast<uint32_t>(K_GetFileTime(path)));
    // Includes are looked for beside the file that names them. The backslash stays on; a path
    // without one gives an empty folder.
    const std::string folder = path.substr(0, path.find_last_of('\\') + 1);
    const auto        bytes  = file.GetMemory();
    std::string_view  rest(reinterpret_cast<const char*>(bytes.data()), bytes.size());
    while (!rest.empty()) {
        // Takes the line with its newline. If the last line has none, find gives npos and the
        // minimum picks size - 1, so "ab" still yields an end of 2.
        const size_t           end  = std::min(rest.find('\n'), rest.size() - 1) + 1;
        const std::string_view line = rest.substr(0, end);
        rest.remove_prefix(end);
        constexpr std::string_view include = "#include \"";
        const size_t               quote   = line.find('"', include.size());
        // Only a line that begins exactly like this is an include. All others are copied as they
        // are, conditionals too, so an include between them is always pasted in.
        if (!line.starts_with(include) || quote == std::string_view::npos) {
            source.Text += line;
            continue;
        }
        const std::string name(line.substr(include.size(), quote - include.size()));
        if (!ReadSource(folder + name, source, depth + 1))
            return false;
        // The included text may end without a newline, and the next line must not run into it.
        source.Text += '\n';
    }
    return true;
}

/// Time of a source with all that it includes; -1 when something is missing.
int32_t GetSourceTime(const std::string& path)
{
    SourceText source;
    return ReadSource(path, source) ? source.Time : -1;
}

std::string CachePath(const ShaderDecl_K& shader, ShaderStage stage)
{
    return gData.UserApplPath + "\\cache\\" + shader.CacheName + (stage == ShaderStage::Vertex ? ".vsc" : ".psc");
}

/// The code of a cached shader, if it was made from the same text for the same adapter.
std::optional<ShaderCode> ReadCache(const std::string& path, uint32_t key)
{
    File_K file;
    if (!K_FileExists(path) || !file.Open(path, FileRead))
        return std::nullopt;
    const auto bytes   = file.GetMemory();
    uint32_t   head[2] = {};
    // Must come before the length check below, where the subtraction would otherwise wrap for a
    // short file.
    if (bytes.size() < sizeof head + ProfileBytes)
        return std::nullopt;
    std::memcpy(head, bytes.data(), sizeof head);
    // The stored length has to fit the file exactly: 1264 bytes less 8 of head and 256 of profile
    // leave 1000 of code. A truncated file is refused this way.
    if (head[0] != key || head[1] != bytes.size() - sizeof head - ProfileBytes)
        return std::nullopt;
    return ShaderCode::Unpack(bytes.subspan(sizeof head, head[1]));
}

/// Written aside and then renamed: a run that ends early leaves no half of it. A cache that can't be written isn't missed.
void WriteCache(const std::string& path, uint32_t key, const ShaderCode& code)
{
    K_BuildDir(gData.UserApplPath + "\\cache");
    const std::vector<std::byte> bytes                 = code.Pack();
    const uint32_t               head[2]               = { key, static_cast<uint32_t>(bytes.size()) };
    char                         profile[ProfileBytes] = {};
    std::memcpy(profile, Profile, sizeof Profile);

    const std::string aside = path + ".new";
    File_K            file;
    if (!file.Open(aside, FileWriteNew))
        return;
    const bool isWritten = file.Write(head, sizeof head) == sizeof head && file.Write(bytes.data(), bytes.size()) == bytes.size()
                        && file.Write(profile, sizeof profile) == sizeof profile;
    // Close stands first so that it runs even after a failed write; the file has to be closed
    // before it is renamed or deleted.
    if (file.Close() && isWritten)
        platform::RenameFile(aside, path);
    else
        platform::DeleteFile(aside);
}

}  // namespace

ShaderLibrary_K::ShaderLibrary_K(platform::GraphicsDevice& device) : Device(device), AdapterKey(CrcOf(device.GetIdentity())) {}

VShaderDecl_K& ShaderLibrary_K::GetVertexShader(std::string_view file, std::string_view entry, std::string_view words)
{
    return Register(Vertex, ShaderStage::Vertex, file, entry, words);
}

PShaderDecl_K& ShaderLibrary_K::GetPixelShader(std::string_view file, std::string_view entry, std::string_view words)
{
    return Register(Pixel, ShaderStage::Pixel, file, entry, words);
}

// Fills in a whole declaration first and drops it again if the pool has one with the same key. The
// pool holds pointers, so references given out earlier stay valid when it grows.
template <class Decl>
Decl& ShaderLibrary_K::Register(std::vector<std::unique_ptr<Decl>>& pool, ShaderStage stage, std::string_view file, std::string_view entry,
                                std::string_view words)
{
    auto shader       = std::make_unique<Decl>();
    shader->Entry     = entry;
    shader->Source    = gData.AliasPath + "..\\Libpc_common\\Shaders\\" + std::string(file);
    shader->CacheName = std::string(file.substr(0, file.rfind('.'))) + "##" + shader->Entry + "##";
    // Splits at "+" and skips empty words and repeats, ignoring case. "bVLight+bOmni+bVLight"
    // gives two words and, for ph_base in base.phl, the name "base##ph_base####bVLight##bOmni".
    while (!words.empty()) {
        const std::string word(words.substr(0, words.find('+')));
        words.remove_prefix(std::min(words.size(), word.size() + 1));
        const auto isWord = [&](const std::string& other) { return K_StrICmp(other, word) == 0; };
        if (word.empty() || std::any_of(shader->Words.begin(), shader->Words.end(), isWord))
            continue;
        shader->CacheName += "##" + word;
        shader->Words.push_back(word);
    }
    K_Assert(shader->Words.size() <= MaxWords, "lNewShaderDecl.Definition.GetSize()<=10L");
    std::sort(shader->Words.begin(), shader->Words.end(), [](const std::string& a, const std::string& b) { return K_StrICmp(a, b) < 0; });

    // A sum doesn't depend on the order of its parts, so the words may come in any order.
    shader->Key = K_NameCrc(shader->Source) + K_NameCrc(shader->Entry);
    for (const std::string& word : shader->Words)
        shader->Key += K_NameCrc(word);
    for (const auto& known : pool)
        if (known->Key == shader->Key)
            return *known;

    pool.push_back(std::move(shader));
    return *pool.back();
}

bool ShaderLibrary_K::EnsureShader(ShaderDecl_K& shader, ShaderStage stage)
{
    return shader.Shader || (!shader.Failed && Make(shader, stage));
}

/// From the cache, else from the source.
bool ShaderLibrary_K::Make(ShaderDecl_K& shader, ShaderStage stage)
{
    shader.Failed = true;  // until it works
    SourceText source;
    if (!ReadSource(shader.Source, source)) {
        // GetSourceTime gives the same -1 for a source that can't be read, so ReloadShaders leaves
        // this one alone until it can be.
        shader.SourceTime = -1;
        if (std::find(Missing.begin(), Missing.end(), shader.Source) == Missing.end()) {
            Missing.push_back(shader.Source);
            K_MessageBox(shader.Source, "Shader File Error");
        }
        return false;
    }
    shader.SourceTime = source.Time;

    // Entry point and words aren't part of this key; they are in the name of the cache file.
    const uint32_t    key  = CrcOf(source.Text) + AdapterKey + 29;
    const std::string path = CachePath(shader, stage);
    std::string       errors;
    // Cached code that the device refuses isn't an error: it is compiled again and the file
    // replaced.
    if (const auto cached = ReadCache(path, key); cached && Use(*cached, shader, errors))
        return true;

    errors.clear();
    const auto code = platform::CompileShader(source.Text, shader.Entry, shader.Words, stage, errors);
    if (!code || !Use(*code, shader, errors)) {
        Console_K::PrintError("HLSL error %s", shader.CacheName.c_str());
        Console_K::PrintError("%s", errors.c_str());
        return false;
    }
    Console_K::Print("HLSL %s %s", Profile, shader.CacheName.c_str());
    WriteCache(path, key, *code);
    return true;
}

// Touches the declaration only after the device has accepted the code, so after a failure the
// former shader is still there.
bool ShaderLibrary_K::Use(const ShaderCode& code, ShaderDecl_K& shader, std::string& errors)
{
    auto made = Device.CreateShader(code, errors);
    if (!made)
        return false;
    shader.Shader = std::move(made);
    shader.Failed = false;
    shader.BindNames(code);
    return true;
}

void ShaderLibrary_K::ReloadShaders()
{
    Missing.clear();
    const auto reload = [this](auto& pool, ShaderStage stage) {
        for (const auto& shader : pool) {
            // Those that were never asked for have neither a shader nor a failure, and stay
            // unmade.
            if ((!shader->Shader && !shader->Failed) || GetSourceTime(shader->Source) == shader->SourceTime)
                continue;
            // Make has set Failed, but the former shader still works. SourceTime is already the
            // new one, so the next try waits for another change.
            if (!Make(*shader, stage) && shader->Shader)
                shader->Failed = false;
        }
    };
    reload(Vertex, ShaderStage::Vertex);
    reload(Pixel, ShaderStage::Pixel);
}
