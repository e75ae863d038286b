/*
 * Compiles small HLSL sources and checks the table of names that comes with the code, the error
 * texts and the packed form. The names tell callers which register to fill, so the tests look at
 * registers and counts rather than at the translated text.
 */
#include "platform/ShaderCompiler.h"

#include <gtest/gtest.h>

namespace platform {

static const std::string Source = R"(
float4x4 gView : register(c5);
float4 gTint[3];
float4 gLight;
sampler2D sDiffuse;
sampler2D sNormal;

struct Point { float4 position : POSITION0; float2 uv : TEXCOORD0; };
struct Pixel { float4 position : SV_POSITION; float2 uv : TEXCOORD0; };

Pixel vertex(Point p)
{
    Pixel o;
    o.position = mul(p.position, gView);
    o.uv       = p.uv;
    return o;
}

float4 pixel(Pixel p) : SV_TARGET0
{
#ifdef bNormal
    return tex2D(sNormal, p.uv) * gTint[1] * gLight;
#else
    return tex2D(sDiffuse, p.uv);
#endif
}
)";

TEST(ShaderCompiler, TellsWhereNamesLie)
{
    std::string errors;
    const auto  vertex = CompileShader(Source, "vertex", {}, ShaderStage::Vertex, errors);
    ASSERT_TRUE(vertex) << errors;
    ASSERT_TRUE(vertex->Find("gView"));
    EXPECT_EQ(vertex->Find("gView")->Register, 5);
    // A float4x4 fills four registers, here c5 to c8.
    EXPECT_EQ(vertex->Find("gView")->Count, 4);

    const std::vector<std::string> words{ "bNormal" };
    const auto                     pixel = CompileShader(Source, "pixel", words, ShaderStage::Pixel, errors);
    ASSERT_TRUE(pixel) << errors;
    // With bNormal defined the shader no longer reads sDiffuse, so the name disappears and sNormal
    // takes sampler register 0.
    EXPECT_FALSE(pixel->Find("sDiffuse"));
    ASSERT_TRUE(pixel->Find("sNormal"));
    EXPECT_TRUE(pixel->Find("sNormal")->IsSampler);
    EXPECT_EQ(pixel->Find("sNormal")->Register, 0);
    // All three elements of gTint keep their registers although only gTint[1] is read, so gLight
    // lies three further on.
    EXPECT_EQ(pixel->Find("gLight")->Register, pixel->Find("gTint")->Register + 3);
}

TEST(ShaderCompiler, ExplainsErrors)
{
    std::string errors;
    EXPECT_FALSE(CompileShader("float4 pixel() : SV_TARGET0 { return nothing; }", "pixel", {}, ShaderStage::Pixel, errors));
    // The message must name the unknown identifier.
    EXPECT_NE(errors.find("nothing"), std::string::npos);
    // The source itself is good; only the entry point does not exist.
    EXPECT_FALSE(CompileShader(Source, "missing", {}, ShaderStage::Pixel, errors));
}

TEST(ShaderCompiler, PackedCodeComesBackWhole)
{
    std::string errors;
    const auto  code  = CompileShader(Source, "pixel", {}, ShaderStage::Pixel, errors);
    const auto  bytes = code->Pack();
    const auto  again = ShaderCode::Unpack(bytes);
    ASSERT_TRUE(again);
    EXPECT_EQ(again->Text, code->Text);
    EXPECT_EQ(again->Names.size(), code->Names.size());
    // Cuts the packed bytes at 0, 7, 14 and so on, always short of the end. Unpack must refuse
    // each piece rather than return half a shader.
    for (size_t size = 0; size < bytes.size(); size += 7)
        EXPECT_FALSE(ShaderCode::Unpack(std::span(bytes).first(size)));
}

}  // namespace platform
