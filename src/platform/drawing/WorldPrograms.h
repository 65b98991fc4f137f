#pragma once
#include "drawing/Graphics.h"
#include "drawing/Material.h"
#include <list>

namespace Platform
{
// Values for one picture, or for the shadows in it.
struct ViewValues
{
    glm::mat4 toClip{1}, toShadow{1};
    glm::vec3 eye{0}, right{1, 0, 0}, up{0, 1, 0}, ahead{0, 0, 1};
    float clouds = 0; // share of the sun's light that clouds take away
};

// The programs that draw the world. Each is compiled on first use, and gets the values of each view only once.
class WorldPrograms
{
public:
    // Texture units; from FirstShared on, those of ShaderValues.
    enum Input : uint8_t { Picture, Shadows = 2, Poses, FirstShared };

    struct Kind
    {
        MaterialShader shader = MaterialShader::Standard;
        bool isTextured = false, glows = false, isSkinned = false, isShadow = false, fades = false, isOutline = false,
             isGhost = false;
        bool operator==(const Kind&) const = default;
    };
    void Begin(const ViewValues& view);
    const Shader& Use(const Kind& kind);
    void SetView(const Shader& shader) const; // for shaders that aren't made here
    static void BindShared();                 // binds the textures of ShaderValues

private:
    struct Program
    {
        explicit Program(const Kind& kind);
        Kind kind;
        Shader shader;
        uint32_t view = 0;
    };
    std::list<Program> _all;
    ViewValues _view;
    uint32_t _count = 0;
};

glm::vec3 Light(Colour c);
void Uniform(const Shader& shader, const char* name, glm::vec3 v);
void Uniform(const Shader& shader, const char* name, const glm::mat4& m);
}
