#pragma once
#include "drawing/Graphics.h"
#include "drawing/Material.h"
#include <list>

namespace Platform
{
// Values for one picture, or for the shadows in it.
struct ViewValues
{
    glm::mat4 toClip{1};                                           // from the world to clip space
    glm::mat4 toShadow{1};                                         // from the world to the shadow map, -1 to 1
    glm::vec3 eye{0}, right{1, 0, 0}, up{0, 1, 0}, ahead{0, 0, 1}; // the camera's position and directions
    float clouds = 0;                                              // share of the sun's light that clouds take away
};

// The programs that draw the world. Each is compiled on first use, and gets the values of each view only once.
class WorldPrograms
{
public:
    // From FirstShared on, the units contain the textures of ShaderValues. Unit 1 belongs to the screens.
    enum TextureUnit : uint8_t { Picture, ShadowMap = 2, Poses, FirstShared };

    struct Kind
    {
        MaterialShader shader = MaterialShader::Standard;
        bool isTextured = false, glows = false;
        bool isSkinned = false;                  // bones move it
        bool isShadow = false, fades = false;    // fades: a shadow with gaps, as dense as the tint's alpha
        bool isOutline = false, isGhost = false; // isGhost: see IsGhost() in MaterialState.h
        bool operator==(const Kind&) const = default;
    };
    void BeginView(const ViewValues& view);
    const Shader& Use(const Kind& kind);       // for the current view
    void SendView(const Shader& shader) const; // for shaders that aren't made here
    static void BindSharedTextures();          // those of ShaderValues

private:
    struct Program
    {
        explicit Program(const Kind& kind);
        Kind kind;
        Shader shader;
        uint32_t view = 0; // number of the view whose values it has
    };
    std::list<Program> _programs;
    ViewValues _view;
    uint32_t _viewNumber = 0;
};

glm::vec3 ToVector(Colour colour); // 0 to 1, without alpha
void SetUniform(const Shader& shader, const char* name, glm::vec3 value);
void SetUniform(const Shader& shader, const char* name, const glm::mat4& value);
}
