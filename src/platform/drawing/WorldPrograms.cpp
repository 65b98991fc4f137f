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
Shader Make(const WorldPrograms::Kind& kind)
{
    std::string start = "#version 300 es\nprecision highp float;\nprecision highp sampler2D;\n";
    const auto define = [&](bool is, const char* name) {
        if (is) start += std::string("#define ") + name + '\n';
    };
    define(kind.isTextured, "TEXTURED");
    define(kind.glows, "GLOWS");
    define(kind.isSkinned, "POSED");
    define(kind.shader == MaterialShader::Plant, "PLANT");
    define(kind.shader == MaterialShader::Particle, "PARTICLE");
    define(kind.shader == MaterialShader::Path, "PATH");
    define(kind.shader == MaterialShader::Shimmer, "SHIMMER");
    define(kind.isOutline, "OUTLINE");
    define(kind.fades, "FADES");
    if (kind.isGhost)
        return {start + WorldShaders::Corner + WorldShaders::GhostVertex, start + WorldShaders::GhostFragment};
    if (kind.isShadow || kind.isOutline)
        return {start + WorldShaders::Corner + WorldShaders::ShadowVertex, start + WorldShaders::ShadowFragment};
    switch (kind.shader)
    {
    case MaterialShader::Standard:
    case MaterialShader::Plant:
        return {start + WorldShaders::Corner + WorldShaders::Vertex, start + WorldShaders::Fragment};
    case MaterialShader::Water: return {start + AirShaders::WaterVertex, start + AirShaders::WaterFragment};
    case MaterialShader::Cloud:
        return {start + WorldShaders::Corner + AirShaders::CloudVertex, start + AirShaders::CloudFragment};
    case MaterialShader::Ground: return {LandShaders::Vertex, LandShaders::Fragment};
    case MaterialShader::GroundWater: return {LandShaders::WaterVertex, start + AirShaders::WaterFragment};
    default: return {start + EffectShaders::Vertex, start + EffectShaders::LightShapes + EffectShaders::Fragment};
    }
}
}

WorldPrograms::Program::Program(const Kind& wanted) : kind(wanted), shader(Make(wanted)) {}

glm::vec3 Light(Colour c) { return glm::vec3(c.r, c.g, c.b) / 255.0f; }
void Uniform(const Shader& shader, const char* name, glm::vec3 v) { glUniform3f(shader.Place(name), v.x, v.y, v.z); }
void Uniform(const Shader& shader, const char* name, const glm::mat4& m)
{
    glUniformMatrix4fv(shader.Place(name), 1, false, glm::value_ptr(m));
}

void WorldPrograms::BindShared()
{
    for (uint32_t unit = GL_TEXTURE0 + FirstShared; const auto& [name, value] : ShaderValues::All())
        if (const Asset<Texture>* picture = std::get_if<Asset<Texture>>(&value))
        {
            glActiveTexture(unit++);
            glBindTexture(GL_TEXTURE_2D, *picture ? Graphics::Handle(**picture) : 0);
        }
    glActiveTexture(GL_TEXTURE0);
}

void WorldPrograms::Begin(const ViewValues& view)
{
    _view = view;
    ++_count;
}

const Shader& WorldPrograms::Use(const Kind& kind)
{
    auto found = std::ranges::find(_all, kind, &Program::kind);
    if (found == _all.end()) found = _all.emplace(_all.end(), kind);
    if (std::exchange(found->view, _count) == _count)
        found->shader.Use();
    else
        SetView(found->shader);
    return found->shader;
}

void WorldPrograms::SetView(const Shader& shader) const
{
    const Daylight& light = World::Light;
    shader.Use();
    for (int unit = FirstShared; const auto& [name, value] : ShaderValues::All())
    {
        const int place = shader.Place(name);
        if (const float* number = std::get_if<float>(&value))
            glUniform1f(place, *number);
        else if (const glm::vec4* four = std::get_if<glm::vec4>(&value))
            glUniform4fv(place, 1, glm::value_ptr(*four));
        else
            glUniform1i(place, unit++);
    }
    Uniform(shader, "toClip", _view.toClip);
    Uniform(shader, "toShadow", _view.toShadow);
    Uniform(shader, "eye", _view.eye);
    Uniform(shader, "right", _view.right);
    Uniform(shader, "up", _view.up);
    Uniform(shader, "ahead", _view.ahead);
    Uniform(shader, "toSun", glm::normalize(light.toSun));
    Uniform(shader, "sun", Light(light.sun) * light.intensity + Light(light.moon));
    Uniform(shader, "ambient", Light(light.ambient));
    Uniform(shader, "fill", Light(light.fill));
    Uniform(shader, "air", Light(light.fog));
    glUniform4f(shader.Place("fog"), light.fogStart, light.fogReach, light.hasFog ? light.fogMost : 0, light.fogGlow);
    Uniform(shader, "toGlow", glm::normalize(light.toGlow == glm::vec3(0) ? light.toSun : light.toGlow));
    Uniform(shader, "glow", Light(light.glow));
    glm::vec3 colours[6];
    std::ranges::transform(light.sky, colours, &Light);
    glUniform3fv(shader.Place("colours"), 6, &colours[0].x);
    glUniform2f(shader.Place("heights"), light.skyFoot, light.skyTop);
    const bool isNight = light.IsNight(); // the night sky has no colours of its own
    Uniform(shader, "skyHigh", isNight ? glm::vec3(0.015f, 0.03f, 0.09f) : Light(light.sky[0]));
    Uniform(shader, "skyLow", isNight ? glm::vec3(0.09f, 0.15f, 0.28f) : Light(light.sky[2]));
    glUniform1f(shader.Place("night"), isNight);
    glUniform1f(shader.Place("dark"), light.shadow);
    glUniform1f(shader.Place("time"), float(Clock::Time()));
    glUniform1f(shader.Place("clouds"), _view.clouds);
    glUniform1i(shader.Place("picture"), Picture);
    glUniform1i(shader.Place("shadows"), Shadows);
    glUniform1i(shader.Place("poses"), Poses);
}
}
