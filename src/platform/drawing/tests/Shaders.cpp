#include "drawing/Surface.h"
#include "drawing/WorldPrograms.h"
#include "testing/Fakes.h"
#include <GLES3/gl3.h>
#include <cstdlib>

using namespace Platform;
using namespace Platform::Testing;

namespace
{
std::vector<WorldPrograms::Kind> AllKinds()
{
    std::vector<WorldPrograms::Kind> kinds;
    for (const bool isSkinned : {false, true})
    {
        for (const EnumEntry& shader : EnumEntries<MaterialShader>())
            for (const bool isTextured : {false, true})
                for (const bool glows : {false, true})
                    kinds.push_back({.shader = MaterialShader(shader.value),
                                     .isTextured = isTextured,
                                     .glows = glows,
                                     .isSkinned = isSkinned});
        for (const MaterialShader shader : {MaterialShader::Standard, MaterialShader::Plant})
            for (const bool fades : {false, true})
                kinds.push_back({.shader = shader, .isSkinned = isSkinned, .isShadow = true, .fades = fades});
        kinds.push_back({.isSkinned = isSkinned, .isOutline = true});
        kinds.push_back({.isSkinned = isSkinned, .isGhost = true});
    }
    return kinds;
}

// Returns the source of a shader, as the graphics card was given it.
std::string SourceOf(uint32_t shader)
{
    int length = 0;
    glGetShaderiv(shader, GL_SHADER_SOURCE_LENGTH, &length);
    std::string text(size_t(length), '\0');
    glGetShaderSource(shader, length, nullptr, text.data());
    text.pop_back(); // the terminating zero
    return text;
}
}

// Mesa accepts more than the language allows, phones don't.
TEST(Shaders, AllShadersFollowLanguageStandard)
{
    ASSERT_TRUE(Surface::Open({})); // compiles the shaders of screens, the sky and the last pass
    WorldPrograms world;
    for (const WorldPrograms::Kind& kind : AllKinds())
        world.Use(kind);
    const TemporaryFolder folder;
    std::set<std::string> sources;
    constexpr uint32_t MaxHandle = 2000; // programs and shaders are numbered together
    for (uint32_t shader = 1; shader < MaxHandle; ++shader)
    {
        if (!glIsShader(shader)) continue;
        int kind = 0;
        glGetShaderiv(shader, GL_SHADER_TYPE, &kind);
        const std::string source = SourceOf(shader),
                          name = fmt::format("{}.{}", sources.size(), kind == GL_VERTEX_SHADER ? "vert" : "frag");
        if (sources.insert(source).second) Files::Write(folder / name, source);
    }
    EXPECT_GT(sources.size(), 60u);
    const std::string validate =
        fmt::format("cd '{}' && glslangValidator *.* >output || (grep ERROR output; false)", folder.path);
    EXPECT_EQ(std::system(validate.c_str()), 0);
    Surface::Close();
}
