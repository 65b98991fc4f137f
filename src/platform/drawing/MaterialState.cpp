#include "drawing/MaterialState.h"
#include "drawing/WorldPrograms.h"
#include <GLES3/gl3.h>
#include <glm/gtc/type_ptr.hpp>

namespace Platform
{
void SetBlend(const Material::Blend& blend)
{
    constexpr uint32_t Factors[] = {GL_ZERO,
                                    GL_ONE,
                                    GL_SRC_COLOR,
                                    GL_ONE_MINUS_SRC_COLOR,
                                    GL_SRC_ALPHA,
                                    GL_ONE_MINUS_SRC_ALPHA,
                                    GL_DST_ALPHA,
                                    GL_ONE_MINUS_DST_ALPHA,
                                    GL_DST_COLOR,
                                    GL_ONE_MINUS_DST_COLOR,
                                    GL_SRC_ALPHA_SATURATE};
    if (blend == Material::Blend::Opaque) return glDisable(GL_BLEND);
    glEnable(GL_BLEND);
    // The picture's alpha stays as opaque things have set it, which shows in a camera's image.
    glBlendFuncSeparate(Factors[size_t(blend.source)], Factors[size_t(blend.behind)], GL_ZERO, GL_ONE);
}

void SetValues(const Shader& shader, const MaterialValues& values)
{
    for (const auto& [name, value] : values.All())
        glUniform4fv(shader.Location(name), 1, glm::value_ptr(value));
}
void ResetValues(const Shader& shader, const MaterialValues& values)
{
    for (const auto& [name, value] : values.All())
        glUniform4f(shader.Location(name), 0, 0, 0, 0);
}

bool IsGhost(const Material& material) { return material.values.Get("_Ghost").x > 0; }

void SetMaterial(const Shader& shader, const Material& material, float opacity)
{
    const glm::vec3 colour = ToVector(material.colour);
    glUniform4f(shader.Location("colour"), colour.r, colour.g, colour.b, float(material.colour.a) / 255 * opacity);
    glUniform1f(shader.Location("rim"), material.rim);
    glUniform1f(shader.Location("glows"), material.glows);
    glUniform2f(shader.Location("frames"), float(material.columns), float(material.rows));
    if (material.texture)
    {
        glBindTexture(GL_TEXTURE_2D, Graphics::Handle(*material.texture));
        // The number of largest mipmaps that are skipped.
        glTexParameterf(GL_TEXTURE_2D, GL_TEXTURE_MIN_LOD, float(World::TextureDetail));
    }
    SetBlend(material.blend);
    SetValues(shader, material.values);
}
}
