#pragma once
#include "drawing/Shapes.h"
#include <memory>
#include <string>
#include <vector>

namespace Platform
{
class Painter;
class Texture;

// A program of the graphics card. Throws when it does not compile: shaders are part of ours.
class Shader
{
public:
    Shader(const char* vertex, const char* fragment);
    ~Shader();
    Shader(const Shader&) = delete;
    void Use() const;
    int Place(const char* uniform) const;

private:
    uint32_t _handle;
};

// A picture that is drawn into. Depth belongs to it.
class Target
{
public:
    Target(int width, int height);
    ~Target();
    Target(const Target&) = delete;
    void Use() const;
    glm::ivec2 Size() const { return {_width, _height}; }
    uint32_t Texture() const { return _colour; }
    uint32_t Handle() const { return _frame; }
    std::vector<Colour> Pixels() const; // upper row first

private:
    int _width, _height;
    uint32_t _frame = 0, _colour = 0, _depth = 0;
};

// What the graphics card keeps while the surface is open.
class Graphics
{
public:
    static void Start(); // there is a context now
    static void Stop();
    static void Draw(const Painter& painter, glm::ivec2 size);
    static uint32_t Handle(const Texture& texture); // handed over on first use
    static void Forget(uint32_t texture);           // any time, context or not

private:
    static void UpdateGlyphs();
    static void UpdateIndices(size_t quads);
};
}
