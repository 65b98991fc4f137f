#pragma once
#include "drawing/Texture.h"
#include <glm/mat4x4.hpp>
#include <memory>
#include <string>
#include <vector>

namespace Platform
{
class Camera;
class Mesh;
class Painter;
class RenderQueue;
class WorldPrograms;

// A program of the graphics card. Throws if it doesn't compile, because all shaders are part of the game.
class Shader
{
public:
    Shader(const std::string& vertex, const std::string& fragment);
    ~Shader();
    Shader(const Shader&) = delete;
    void Use() const;
    int Place(const char* uniform) const; // has to be a literal: its address is compared

private:
    uint32_t _handle;
    mutable std::vector<std::pair<const char*, int>> _places; // cached: asking the driver each time is slow on phones
};

// A picture to draw into, with a depth buffer of its own.
class Target
{
public:
    Target(int width, int height);
    ~Target();
    Target(const Target&) = delete;
    void Use() const;
    glm::ivec2 Size() const { return {_width, _height}; }
    uint32_t Picture() const { return _colour; }
    uint32_t Handle() const { return _frame; }
    std::vector<Colour> Pixels() const; // upper row first

private:
    int _width, _height;
    uint32_t _frame = 0, _colour = 0, _depth = 0;
};

// Draws with the graphics card. Its resources exist while the surface is open.
class Graphics
{
public:
    static void Start(); // to be called once there is a context
    static void Stop();
    static void Draw(const Painter& painter, const Target& target);
    static void Draw(const Camera& camera, const Target& target); // draws the camera's view of the world
    static uint32_t Handle(const Texture& texture);               // uploads it on first use
    static const Target& TargetOf(const Texture& texture);        // to draw into it
    static void Forget(const GpuResource& object);                // at any time, with or without a context

private:
    static uint32_t NewName(GpuResource& object, GpuResource::Kind kind); // 0 if it has one already
    static void StartScreens();
    static void StopScreens();
    static void StartWorld();
    static void StopWorld();
    static WorldPrograms& StartMeshes();
    static void StopMeshes();
    static void DrawShadows(const Camera& camera, const glm::mat4& toShadow);
    static void DrawSky(const Camera& camera, const Target& target);
    // Veil: objects that fade right in front of the followed character, thin enough to recognise the character behind
    // them. FollowedMask: then gives the character the nearest depth, so that no effect and no glass covers them.
    enum class Pass : uint8_t { Shadows, Solid, Clear, FollowedMask, FadingDepth, Veil, Fading };
    static void DrawBatches(const RenderQueue& queue, Pass pass);
    static void DrawOutlines(const RenderQueue& queue, glm::vec2 size);
    static void DrawEdge(float pixels, glm::vec2 size, glm::vec4 colour, int over);
    static void DrawInstanced(const Camera& camera, bool sparesFollowed);
    static void DrawGhosts(const RenderQueue& queue);
    static void BindMesh(const Mesh& mesh);
    static void BeginLayer(glm::ivec2 size);
    static void UpdateGlyphs();
    static void UpdateIndices(size_t quads);
};
}
