#pragma once
#include "drawing/World.h"
#include <glm/mat4x4.hpp>
#include <memory>
#include <string>
#include <vector>

namespace Platform
{
class Camera;
class Mesh;
class Outline;
class Painter;
class WorldPrograms;

// A program of the graphics card. Throws if it doesn't compile, because all shaders are part of the game.
class Shader
{
public:
    Shader(const std::string& vertex, const std::string& fragment);
    ~Shader();
    Shader(const Shader&) = delete;
    void Use() const;
    // Compares only the address of the name: pass a literal, or a name from MaterialValues or ShaderValues.
    int Location(const char* uniform) const;

private:
    uint32_t _handle;
    // Cached, because asking the driver each time is slow on phones.
    mutable std::vector<std::pair<const char*, int>> _locations;
};

// A picture to draw into, with a depth buffer of its own.
class RenderTarget
{
public:
    RenderTarget(int width, int height);
    ~RenderTarget();
    RenderTarget(const RenderTarget&) = delete;
    void Use() const; // the following calls draw into it
    glm::ivec2 Size() const { return {_width, _height}; }
    uint32_t Picture() const { return _colour; } // handle of the texture that contains the picture
    uint32_t FrameBuffer() const { return _frameBuffer; }
    std::vector<Colour> Pixels() const; // upper row first

private:
    int _width, _height;
    uint32_t _frameBuffer = 0, _colour = 0, _depth = 0;
};

// Draws with the graphics card. Its resources exist while the surface is open.
class Graphics
{
public:
    static void Start(); // to be called once there is a context
    static void Stop();
    static void Draw(const Painter& painter, const RenderTarget& target);
    static void Draw(const Camera& camera, const RenderTarget& target); // draws the camera's view of the world
    static uint32_t Handle(const Texture& texture);                     // uploads the texture on first use
    static const RenderTarget& TargetOf(const Texture& texture);        // to draw into the texture
    static void Release(const GpuResource& object);                     // at any time, with or without a context

private:
    // Returns the handle of a new object, or 0 if the resource has one already.
    static uint32_t CreateOnce(GpuResource& resource, GpuResource::Kind kind);
    static void StartScreens();
    static void StopScreens();
    static void StartWorld();
    static void StopWorld();
    static WorldPrograms& StartMeshes();
    static void StopMeshes();
    static void DrawShadows(const Camera& camera, const glm::mat4& toShadow);
    static void DrawSky(const Camera& camera, const RenderTarget& target);

    // The passes in which the meshes of a view are drawn, in this order. Fading objects are drawn twice: thinly over
    // the followed character, who stays recognisable behind them, and with their real opacity around the character.
    enum class Pass : uint8_t {
        Shadows,
        Opaque,
        Transparent,
        FadingDepth,   // only the depth, so that fading objects show their nearest surfaces only
        FadingVeil,    // thinly, everywhere
        FollowedDepth, // gives the followed character the nearest depth: later effects and objects don't cover it
        Fading
    };
    static bool IsFading(Pass pass) { return pass >= Pass::FadingDepth && pass != Pass::FollowedDepth; }
    static bool IsOnlyDepth(Pass pass) { return pass == Pass::FadingDepth || pass == Pass::FollowedDepth; }
    static bool IsNeeded(Pass pass, const RenderQueue& queue);
    static bool BelongsTo(Pass pass, const RenderQueue::Batch& batch);
    static void DrawBatches(const RenderQueue& queue, Pass pass);
    static void DrawBatch(const RenderQueue::Batch& batch, Pass pass);
    static void DrawView(const Camera& camera, const RenderTarget& target, const glm::mat4& toClip);
    static void DrawOutlines(const RenderQueue& queue, glm::vec2 size);
    static void DrawOutline(const Outline& outline, glm::vec2 size);
    static void DrawSilhouettes(uint32_t copies, glm::vec2 offset, glm::vec4 colour);
    static void DrawInstanced(const Camera& camera, bool sparesFollowed);
    static void DrawGhosts(const RenderQueue& queue);
    static void BindMesh(const Mesh& mesh);
    static void BeginLayer(glm::ivec2 size);
    static void UpdateGlyphs();
    static void UpdateIndices(size_t quads);
};
}
