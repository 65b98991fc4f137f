#include "drawing/WorldPrograms.h"
#include "drawing/AirShaders.h"
#include "drawing/EffectShaders.h"
#include "drawing/LandShaders.h"
#include "drawing/ShaderValues.h"
#include "drawing/World.h"
#include "drawing/WorldShaders.h"
#include "runtime/Clock.h"
#include <GLES3/gl3.h>
#include <algorithm>
#include <glm/geometric.hpp>
#include <glm/gtc/type_ptr.hpp>

namespace Platform
{
namespace
{
Shader Compile(const WorldPrograms::Kind& kind)
{
    std::string start = "#version 300 es\nprecision highp float;\nprecision highp sampler2D;\n";
    const auto define = [&](bool isDefined, const char* name) {
        if (isDefined) start += std::string("#define ") + name + '\n';
    };
    define(kind.isTextured, "TEXTURED");
    define(kind.glows, "GLOWS");
    define(kind.isSkinned, "SKINNED");
    define(kind.shader == MaterialShader::Plant, "PLANT");
    define(kind.shader == MaterialShader::Particle, "PARTICLE");
    define(kind.shader == MaterialShader::Path, "PATH");
    define(kind.shader == MaterialShader::Shimmer, "SHIMMER");
    define(kind.isOutline, "OUTLINE");
    define(kind.fades, "FADES");
    if (kind.isGhost)
        return {start + WorldShaders::TransformVertex + WorldShaders::GhostVertex, start + WorldShaders::GhostFragment};
    if (kind.isShadow || kind.isOutline)
        return {start + WorldShaders::TransformVertex + WorldShaders::ShadowVertex,
                start + WorldShaders::ShadowFragment};
    switch (kind.shader)
    {
    case MaterialShader::Standard:
    case MaterialShader::Plant:
        return {start + WorldShaders::TransformVertex + WorldShaders::Vertex, start + WorldShaders::Fragment};
    case MaterialShader::Water: return {start + AirShaders::WaterVertex, start + AirShaders::WaterFragment};
    case MaterialShader::Cloud:
        return {start + WorldShaders::TransformVertex + AirShaders::CloudVertex, start + AirShaders::CloudFragment};
    case MaterialShader::Ground: return {LandShaders::Vertex, LandShaders::Fragment};
    case MaterialShader::GroundWater: return {LandShaders::WaterVertex, start + AirShaders::WaterFragment};
    default: return {start + EffectShaders::Vertex, start + EffectShaders::LightShapes + EffectShaders::Fragment};
    }
}
}

WorldPrograms::Program::Program(const Kind& wanted) : kind(wanted), shader(Compile(wanted)) {}

glm::vec3 ToVector(Colour colour) { return glm::vec3(colour.r, colour.g, colour.b) / 255.0f; }

void SetUniform(const Shader& shader, const char* name, glm::vec3 value)
{
    glUniform3f(shader.Location(name), value.x, value.y, value.z);
}
void SetUniform(const Shader& shader, const char* name, const glm::mat4& value)
{
    glUniformMatrix4fv(shader.Location(name), 1, false, glm::value_ptr(value));
}

void WorldPrograms::BindSharedTextures()
{
    uint32_t unit = GL_TEXTURE0 + FirstShared;
    for (const auto& [name, value] : ShaderValues::All())
        if (const Asset<Texture>* texture = std::get_if<Asset<Texture>>(&value))
        {
            glActiveTexture(unit++);
            glBindTexture(GL_TEXTURE_2D, *texture ? Graphics::Handle(**texture) : 0);
        }
    glActiveTexture(GL_TEXTURE0);
}

void WorldPrograms::BeginView(const ViewValues& view)
{
    _view = view;
    ++_viewNumber;
}

const Shader& WorldPrograms::Use(const Kind& kind)
{
    auto found = std::ranges::find(_programs, kind, &Program::kind);
    if (found == _programs.end()) found = _programs.emplace(_programs.end(), kind);
    const bool hasView = std::exchange(found->view, _viewNumber) == _viewNumber;
    if (hasView)
        found->shader.Use();
    else
        SendView(found->shader);
    return found->shader;
}

static void SendSharedValues(const Shader& shader)
{
    int unit = WorldPrograms::FirstShared; // in the order of BindSharedTextures
    for (const auto& [name, value] : ShaderValues::All())
    {
        const int location = shader.Location(name);
        if (const float* number = std::get_if<float>(&value))
            glUniform1f(location, *number);
        else if (const glm::vec4* vector = std::get_if<glm::vec4>(&value))
            glUniform4fv(location, 1, glm::value_ptr(*vector));
        else
            glUniform1i(location, unit++);
    }
}

static void SendLight(const Shader& shader, const Daylight& light)
{
    SetUniform(shader, "toSun", glm::normalize(light.toSun));
    SetUniform(shader, "sun", ToVector(light.sun) * light.intensity + ToVector(light.moon));
    SetUniform(shader, "ambient", ToVector(light.ambient));
    SetUniform(shader, "fill", ToVector(light.fill));
    glUniform1f(shader.Location("shadowStrength"), light.shadow);

    SetUniform(shader, "fogColour", ToVector(light.fog));
    const float density = light.hasFog ? light.maxFog : 0;
    glUniform4f(shader.Location("fog"), light.fogStart, light.fogReach, density, light.fogGlow);

    const bool glowsAtSun = light.toGlow == glm::vec3(0);
    SetUniform(shader, "toGlow", glm::normalize(glowsAtSun ? light.toSun : light.toGlow));
    SetUniform(shader, "glow", ToVector(light.glow));
    glm::vec3 skyColours[Daylight::SkyColourCount];
    std::ranges::transform(light.sky, skyColours, &ToVector);
    glUniform3fv(shader.Location("skyColours"), int(Daylight::SkyColourCount), &skyColours[0].x);
    glUniform2f(shader.Location("skyHeights"), light.skyFoot, light.skyTop);
    const bool isNight = light.IsNight(); // the night sky has no colours of its own
    SetUniform(shader, "skyHigh", isNight ? glm::vec3(0.015f, 0.03f, 0.09f) : ToVector(light.sky[0]));
    SetUniform(shader, "skyLow", isNight ? glm::vec3(0.09f, 0.15f, 0.28f) : ToVector(light.sky[2]));
    glUniform1f(shader.Location("night"), isNight);
}

void WorldPrograms::SendView(const Shader& shader) const
{
    shader.Use();
    SendSharedValues(shader);
    SendLight(shader, World::Light);
    SetUniform(shader, "toClip", _view.toClip);
    SetUniform(shader, "toShadow", _view.toShadow);
    SetUniform(shader, "eye", _view.eye);
    SetUniform(shader, "right", _view.right);
    SetUniform(shader, "up", _view.up);
    SetUniform(shader, "ahead", _view.ahead);
    glUniform1f(shader.Location("clouds"), _view.clouds);
    glUniform1f(shader.Location("time"), float(Clock::Time()));
    glUniform1i(shader.Location("picture"), Picture);
    glUniform1i(shader.Location("shadowMap"), ShadowMap);
    glUniform1i(shader.Location("boneMatrices"), Poses);
}
}
