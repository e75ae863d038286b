/*
 * Compiles HLSL to GLSL by way of SPIR-V, and packs the result into bytes and back. CompileShader
 * has glslang make the SPIR-V, then a Translator drives SPIRV-Cross: it opens the module, settles
 * registers, sampler stages and slots, writes the text, and adds the alpha test to pixel shaders.
 * The placing has to come before the writing, because the names and numbers set there go into the
 * text. Two fixed tables of semantics let shaders that are compiled apart from each other agree on
 * their slots.
 */
#include "platform/ShaderCompiler.h"

#define ENABLE_HLSL  // as Debian built the library
#include <glslang/Public/ResourceLimits.h>
#include <glslang/Public/ShaderLang.h>
#include <glslang/SPIRV/GlslangToSpv.h>
#include <spirv_cross/spirv_cross_c.h>

#include <algorithm>
#include <cctype>
#include <cstring>

namespace platform {

namespace {

// A name owns the slots from First to First + Count - 1. Within a table these ranges must not
// overlap, or two variables would get one location.
struct SemanticRow {
    std::string_view Name;
    int              First;  ///< slot of index 0
    int              Count;
};

// VertexInputSlot gives these numbers to the outside, so whoever lays out vertices by them depends
// on this table as much as the shaders do.
constexpr SemanticRow VertexInputs[] = {
    { "POSITION", 0, 8 }, { "NORMAL", 8, 1 }, { "COLOR", 9, 2 }, { "TEXCOORD", 11, 2 }, { "BLENDINDICES", 13, 1 },
};

// Serves the outputs of vertex shaders and the inputs of pixel shaders alike; that is what makes
// any two of them fit together.
constexpr SemanticRow Varyings[] = {
    { "TEXCOORD", 0, 8 },
    { "COLOR", 8, 2 },
    { "NORMAL", 10, 1 },
    { "POSITION", 11, 1 },
};

// A last digit is the index, and none means 0: "texcoord1" is slot 12 as a vertex input and slot 1
// as a varying. One digit is taken off, so "TEXCOORD10" looks for "TEXCOORD1" and finds no row. An
// index beyond the row's count, as in "NORMAL1", gives -1 too.
int SlotOf(std::span<const SemanticRow> rows, std::string_view semantic)
{
    std::string name(semantic);
    std::transform(name.begin(), name.end(), name.begin(), [](unsigned char c) { return std::toupper(c); });
    int index = 0;
    if (!name.empty() && std::isdigit(static_cast<unsigned char>(name.back()))) {
        index = name.back() - '0';
        name.pop_back();
    }
    for (const SemanticRow& row : rows)
        if (row.Name == name && index < row.Count)
            return row.First + index;
    return -1;
}

/// glslang keeps tables for the whole process.
struct Compiler {
    Compiler() { glslang::InitializeProcess(); }
    ~Compiler() { glslang::FinalizeProcess(); }
};

// Gives an empty result and fills `errors` when the source can't be parsed or linked.
std::vector<uint32_t> ToSpirv(const std::string& source, const std::string& entryPoint, std::span<const std::string> words,
                              EShLanguage language, std::string& errors)
{
    // Made at the first call and kept until the program ends, so the tables are set up once.
    static const Compiler compiler;

    std::string preamble;
    for (const std::string& word : words)
        preamble += "#define " + word + " true\n";

    glslang::TShader shader(language);
    const char*      text = source.c_str();
    // glslang keeps the pointers and copies nothing: source, text and preamble have to stay alive
    // until the parsing is done.
    shader.setStrings(&text, 1);
    shader.setPreamble(preamble.c_str());
    // The first name is the one that the SPIR-V carries, the second the function to look for in
    // the source. They are the same here.
    shader.setEntryPoint(entryPoint.c_str());
    shader.setSourceEntryPoint(entryPoint.c_str());
    shader.setEnvInput(glslang::EShSourceHlsl, language, glslang::EShClientVulkan, 100);
    shader.setEnvClient(glslang::EShClientVulkan, glslang::EShTargetVulkan_1_0);
    shader.setEnvTarget(glslang::EShTargetSpv, glslang::EShTargetSpv_1_0);
    shader.setEnvTargetHlslFunctionality1();  // keeps the semantics
    // Gives numbers to what has none in the source; Translator later replaces those of samplers,
    // varyings and vertex inputs by its own.
    shader.setAutoMapBindings(true);
    shader.setAutoMapLocations(true);

    // The DX9 mode is what lets old samplers and semantics through.
    const auto messages = static_cast<EShMessages>(EShMsgReadHlsl | EShMsgHlslDX9Compatible | EShMsgSpvRules | EShMsgVulkanRules);
    if (!shader.parse(GetDefaultResources(), 100, false, messages)) {
        errors = shader.getInfoLog();
        return {};
    }
    // Declared after the shader so that it is destroyed first: it refers to the shader until its
    // end.
    glslang::TProgram program;
    program.addShader(&shader);
    if (!program.link(messages) || !program.mapIO()) {
        errors = program.getInfoLog();
        return {};
    }
    std::vector<uint32_t> spirv;
    glslang::GlslangToSpv(*program.getIntermediate(language), spirv);
    return spirv;
}

/// The way from SPIR-V to the text that the device takes.
class Translator {
public:
    // The context owns what was made from it: compiler, resource lists and strings. Whatever is to
    // last must be copied out before.
    ~Translator()
    {
        if (Context)
            spvc_context_destroy(Context);
    }

    // Meant for one run per object, since Open puts a new context in the place of the old one. The
    // first step that fails ends the chain.
    std::optional<ShaderCode> Run(const std::vector<uint32_t>& spirv, ShaderStage stage, std::string& errors)
    {
        ShaderCode code;
        code.Stage = stage;
        if (!Open(spirv) || !PlaceConstants(code) || !PlaceSamplers(code) || !PlaceVaryings(stage) || !Write(code)) {
            errors = Context ? spvc_context_get_last_error_string(Context) : "no shader translator";
            return std::nullopt;
        }
        // Comes after Write, because it works on the finished text.
        if (stage == ShaderStage::Pixel && !AddAlphaTest(code)) {
            errors = "the pixel shader writes no SV_TARGET0";
            return std::nullopt;
        }
        return code;
    }

private:
    bool Open(const std::vector<uint32_t>& spirv)
    {
        spvc_parsed_ir        parsed  = nullptr;
        spvc_compiler_options options = nullptr;
        spvc_set              active  = nullptr;
        // Each call needs what the one before it made, and the chain stops at the first failure.
        // The compiler takes over the parsed module. The resources are listed for active variables
        // alone, so the later steps don't see what the shader declares but doesn't use.
        return spvc_context_create(&Context) == SPVC_SUCCESS
            && spvc_context_parse_spirv(Context, spirv.data(), spirv.size(), &parsed) == SPVC_SUCCESS
            && spvc_context_create_compiler(Context, SPVC_BACKEND_GLSL, parsed, SPVC_CAPTURE_MODE_TAKE_OWNERSHIP, &Cross) == SPVC_SUCCESS
            && spvc_compiler_create_compiler_options(Cross, &options) == SPVC_SUCCESS
            && spvc_compiler_options_set_uint(options, SPVC_COMPILER_OPTION_GLSL_VERSION, 450) == SPVC_SUCCESS
            && spvc_compiler_options_set_bool(options, SPVC_COMPILER_OPTION_GLSL_ES, SPVC_FALSE) == SPVC_SUCCESS
            && spvc_compiler_options_set_bool(options, SPVC_COMPILER_OPTION_GLSL_SEPARATE_SHADER_OBJECTS, SPVC_TRUE) == SPVC_SUCCESS
            && spvc_compiler_install_compiler_options(Cross, options) == SPVC_SUCCESS
            && spvc_compiler_get_active_interface_variables(Cross, &active) == SPVC_SUCCESS
            && spvc_compiler_create_shader_resources_for_active_variables(Cross, &Resources, active) == SPVC_SUCCESS
            && spvc_compiler_set_enabled_interface_variables(Cross, active) == SPVC_SUCCESS;
    }

    // The span points into the context's memory and holds as long as that. If the call fails, it
    // is empty.
    std::span<const spvc_reflected_resource> List(spvc_resource_type type) const
    {
        const spvc_reflected_resource* first = nullptr;
        size_t                         count = 0;
        spvc_resources_get_resource_list_for_type(Resources, type, &first, &count);
        return { first, count };
    }

    /// The block of globals becomes one array of registers; a member's offset tells its register.
    bool PlaceConstants(ShaderCode& code)
    {
        for (const spvc_reflected_resource& block : List(SPVC_RESOURCE_TYPE_UNIFORM_BUFFER)) {
            const spvc_buffer_range* used      = nullptr;
            size_t                   usedCount = 0;
            // Just the members that the shader reads are reported, which keeps unused constants
            // out of Names.
            if (spvc_compiler_get_active_buffer_ranges(Cross, block.id, &used, &usedCount) != SPVC_SUCCESS)
                return false;
            for (const spvc_buffer_range& range : std::span(used, usedCount)) {
                const char* name = spvc_compiler_get_member_name(Cross, block.base_type_id, range.index);
                // A register has 16 bytes. A matrix at offset 80 with 64 bytes starts at register
                // 5 and takes (64 + 15) / 16 = 4; a float3 of 12 bytes is rounded up to 1.
                code.Names.push_back({ name, false, static_cast<int>(range.offset / 16), static_cast<int>((range.range + 15) / 16) });
            }
            spvc_compiler_set_name(Cross, block.id, "Registers");
            if (spvc_compiler_flatten_buffer_block(Cross, block.id) != SPVC_SUCCESS)
                return false;
            spvc_compiler_set_name(Cross, block.base_type_id, "Registers");
        }
        return true;
    }

    bool PlaceSamplers(ShaderCode& code)
    {
        std::vector<spvc_reflected_resource> samplers;
        for (const spvc_reflected_resource& sampler : List(SPVC_RESOURCE_TYPE_SAMPLED_IMAGE))
            samplers.push_back(sampler);
        // Makes the stage numbers independent of the order in which the list comes.
        std::sort(samplers.begin(), samplers.end(), [](const auto& a, const auto& b) { return a.id < b.id; });

        int stage = 0;
        // Stages are counted over the samplers in use: when the second of three is never read, the
        // third gets stage 1. Callers should therefore take the stage from Names and not count
        // declarations.
        for (const spvc_reflected_resource& sampler : samplers) {
            spvc_compiler_set_decoration(Cross, sampler.id, SpvDecorationBinding, stage);
            code.Names.push_back({ spvc_compiler_get_name(Cross, sampler.id), true, stage, 1 });
            ++stage;
        }
        // More than 16 samplers make the whole translation fail.
        return stage <= 16;
    }

    // The outputs of a pixel shader keep the locations they have; the other three lists go through
    // the tables.
    bool PlaceVaryings(ShaderStage stage)
    {
        const bool isVertex = stage == ShaderStage::Vertex;
        return Place(SPVC_RESOURCE_TYPE_STAGE_INPUT, isVertex ? std::span<const SemanticRow>(VertexInputs) : Varyings)
            && (!isVertex || Place(SPVC_RESOURCE_TYPE_STAGE_OUTPUT, Varyings));
    }

    bool Place(spvc_resource_type type, std::span<const SemanticRow> rows)
    {
        for (const spvc_reflected_resource& variable : List(type)) {
            const char* semantic = spvc_compiler_get_decoration_string(Cross, variable.id, SpvDecorationHlslSemanticGOOGLE);
            // A variable without a semantic, or with one that the table lacks, fails the shader
            // here, as no other shader could meet it.
            const int   slot     = SlotOf(rows, semantic ? semantic : "");
            if (slot < 0)
                return false;
            spvc_compiler_set_decoration(Cross, variable.id, SpvDecorationLocation, slot);
        }
        return true;
    }

    bool Write(ShaderCode& code)
    {
        const char* text = nullptr;
        if (spvc_compiler_compile(Cross, &text) != SPVC_SUCCESS)
            return false;
        // Copied, since the text belongs to the context.
        code.Text = text;
        return true;
    }

    /// The old devices threw pixels away by their alpha; here every pixel shader does it itself. Where a pixel has several samples,
    /// the alpha around the reference becomes a share of them: edges that are cut out are as smooth as those of shapes.
    bool AddAlphaTest(ShaderCode& code)
    {
        const auto   outputs = List(SPVC_RESOURCE_TYPE_STAGE_OUTPUT);
        const size_t main    = code.Text.find("void main()");
        if (outputs.empty() || main == std::string::npos)
            return false;
        // The first output is taken for the colour.
        const std::string alpha = spvc_compiler_get_name(Cross, outputs.front().id) + std::string(".a");
        // 11 is the length of "void main()". The translated main becomes an ordinary function, so
        // that the new main can call it and test its result even where the shader returns early.
        code.Text.replace(main, 11, "uniform float AlphaReference;\nuniform float AlphaCovers;\n\nvoid ShadePixel()");
        // With a reference of 0.5 and an alpha that changes by 0.1 from pixel to pixel, 0.52
        // becomes 0.02 / 0.1 + 0.5 = 0.7, 0.5 becomes 0.5, and 0.45 becomes 0 and is discarded.
        // The 0.001 avoids a division by zero where alpha is flat. The test is written as a
        // negation so that an alpha that is no number is discarded as well.
        code.Text += "\nvoid main()\n{\n    ShadePixel();\n    float least = AlphaReference;\n    if (AlphaCovers > 0.0) {\n        "
                   + alpha + " = (" + alpha + " - least) / max(fwidth(" + alpha
                   + "), 0.001) + 0.5;\n        least = 0.0;\n    }\n    if (!(" + alpha + " > least))\n        discard;\n}\n";
        return true;
    }

    spvc_context   Context   = nullptr;
    spvc_compiler  Cross     = nullptr;
    spvc_resources Resources = nullptr;
};

// Pack writes it first and Unpack turns down bytes that begin otherwise. A new layout needs a new
// mark, or packs kept from before would be misread.
constexpr uint32_t PackMark = 0x31435347;  // "GSC1"

// Copies the value as it lies in memory, in the byte order of the machine. This suits plain values
// without pointers.
template <typename T>
void Put(std::vector<std::byte>& bytes, const T& value)
{
    const auto* first = reinterpret_cast<const std::byte*>(&value);
    bytes.insert(bytes.end(), first, first + sizeof(T));
}

// Four bytes of length, then the characters: "abc" takes 7 bytes. Without this overload the
// template would store the string object itself, pointer included.
void Put(std::vector<std::byte>& bytes, const std::string& text)
{
    Put(bytes, static_cast<uint32_t>(text.size()));
    const auto* first = reinterpret_cast<const std::byte*>(text.data());
    bytes.insert(bytes.end(), first, first + text.size());
}

/// Takes values from the front; answers false for good once something is missing.
struct Unpacker {
    std::span<const std::byte> Rest;

    template <typename T>
    bool Take(T& value)
    {
        if (Rest.size() < sizeof(T))
            return false;
        // The bytes may lie at any address, so the value is copied and not read in place.
        std::memcpy(&value, Rest.data(), sizeof(T));
        Rest = Rest.subspan(sizeof(T));
        return true;
    }
    bool Take(std::string& text)
    {
        uint32_t size = 0;
        // The length is checked against what is left before any memory is taken for it.
        if (!Take(size) || Rest.size() < size)
            return false;
        text.assign(reinterpret_cast<const char*>(Rest.data()), size);
        Rest = Rest.subspan(size);
        return true;
    }
};

}  // namespace

int VertexInputSlot(std::string_view semantic)
{
    return SlotOf(VertexInputs, semantic);
}

// The pointer leads into Names and holds until that changes. Letter case counts here.
const ShaderName* ShaderCode::Find(std::string_view name) const
{
    const auto found = std::find_if(Names.begin(), Names.end(), [&](const ShaderName& n) { return n.Name == name; });
    return found == Names.end() ? nullptr : &*found;
}

// Order and widths have to match Unpack step by step. Registers and counts are stored in 16 bits.
std::vector<std::byte> ShaderCode::Pack() const
{
    std::vector<std::byte> bytes;
    Put(bytes, PackMark);
    Put(bytes, Stage);
    Put(bytes, Text);
    Put(bytes, static_cast<uint32_t>(Names.size()));
    for (const ShaderName& name : Names) {
        Put(bytes, name.Name);
        Put(bytes, static_cast<uint8_t>(name.IsSampler));
        Put(bytes, static_cast<uint16_t>(name.Register));
        Put(bytes, static_cast<uint16_t>(name.Count));
    }
    return bytes;
}

std::optional<ShaderCode> ShaderCode::Unpack(std::span<const std::byte> bytes)
{
    Unpacker   in{ bytes };
    ShaderCode code;
    uint32_t   mark = 0, names = 0;
    uint8_t    stage = 0;
    // The stage is checked before it is cast, as the enumeration has just the values 0 and 1.
    if (!in.Take(mark) || mark != PackMark || !in.Take(stage) || stage > 1 || !in.Take(code.Text) || !in.Take(names))
        return std::nullopt;
    code.Stage = static_cast<ShaderStage>(stage);
    // A count that is too high does no more than run into the end of the bytes, where Take fails.
    for (uint32_t i = 0; i < names; ++i) {
        ShaderName name;
        uint8_t    isSampler = 0;
        uint16_t   first = 0, count = 0;
        if (!in.Take(name.Name) || !in.Take(isSampler) || !in.Take(first) || !in.Take(count))
            return std::nullopt;
        name.IsSampler = isSampler != 0;
        name.Register  = first;
        name.Count     = count;
        code.Names.push_back(std::move(name));
    }
    // Bytes left over mean that this isn't what Pack wrote.
    if (!in.Rest.empty())
        return std::nullopt;
    return code;
}

std::optional<ShaderCode> CompileShader(const std::string& source, const std::string& entryPoint, std::span<const std::string> words,
                                        ShaderStage stage, std::string& errors)
{
    const EShLanguage           language = stage == ShaderStage::Vertex ? EShLangVertex : EShLangFragment;
    const std::vector<uint32_t> spirv    = ToSpirv(source, entryPoint, words, language, errors);
    // No SPIR-V means that `errors` has been filled already.
    if (spirv.empty())
        return std::nullopt;
    return Translator().Run(spirv, stage, errors);
}

}  // namespace platform
