#pragma once
#include "drawing/Graphics.h"
#include "drawing/Material.h"
#include <list>

namespace Platform
{
// Of one picture, or of the shadows in it.
struct ViewValues
{
    glm::mat4 toClip{1}, toShadow{1};
    glm::vec3 eye{0}, right{1, 0, 0}, up{0, 1, 0}, ahead{0, 0, 1};
    float clouds = 0; // what they take of the sun
};

// The programs that draw the world. Each is made when it is first needed, and learns once a view what holds for all of it.
class WorldPrograms
{
public:
    enum Input : uint8_t { Picture, Shadows = 2, Poses, FirstShared }; // the card's places for pictures; the last for those of ShaderValues

    struct Kind
    {
        MaterialShader shader = MaterialShader::Standard;
        bool isTextured = false, glows = false, isPosed = false, isShadow = false, fades = false, isOutline = false, isGhost = false;
        bool operator==(const Kind&) const = default;
    };
    void Begin(const ViewValues& view);
    const Shader& Use(const Kind& kind);
    void SetView(const Shader& shader) const; // for those that stand elsewhere
    static void BindShared();                 // pictures of ShaderValues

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
