#include "drawing/AirShaders.h"
#include "drawing/Camera.h"
#include "drawing/Graphics.h"
#include "drawing/World.h"
#include "drawing/WorldPrograms.h"
#include <GLES3/gl3.h>
#include <algorithm>
#include <glm/ext/matrix_clip_space.hpp>
#include <glm/ext/matrix_transform.hpp>
#include <glm/geometric.hpp>
#include <glm/gtc/type_ptr.hpp>
#include <glm/trigonometric.hpp>
#include <list>
#include <optional>

namespace Platform
{
namespace
{
constexpr int ShadowMapSize = 1024; // pixels

// Draws with four samples per pixel, for smooth edges. Their mean then goes to the real target.
class MultisampledTarget
{
public:
    explicit MultisampledTarget(glm::ivec2 size) : _size(size)
    {
        glGenFramebuffers(1, &_frameBuffer);
        glBindFramebuffer(GL_FRAMEBUFFER, _frameBuffer);
        _colour = AddBuffer(GL_RGBA8, GL_COLOR_ATTACHMENT0);
        _depth = AddBuffer(GL_DEPTH24_STENCIL8, GL_DEPTH_STENCIL_ATTACHMENT);
    }
    ~MultisampledTarget()
    {
        glDeleteFramebuffers(1, &_frameBuffer);
        glDeleteRenderbuffers(1, &_colour);
        glDeleteRenderbuffers(1, &_depth);
    }
    MultisampledTarget(const MultisampledTarget&) = delete;
    glm::ivec2 Size() const { return _size; }

    void Begin() const
    {
        glBindFramebuffer(GL_FRAMEBUFFER, _frameBuffer);
        glViewport(0, 0, _size.x, _size.y);
        glClearColor(0, 0, 0, 0);
        glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
    }
    void CopyTo(const RenderTarget& target) const
    {
        constexpr uint32_t Unused[] = {GL_DEPTH_STENCIL_ATTACHMENT};
        glInvalidateFramebuffer(GL_FRAMEBUFFER, 1, Unused); // saves phones the transfer to memory
        glBindFramebuffer(GL_DRAW_FRAMEBUFFER, target.FrameBuffer());
        glBlitFramebuffer(0, 0, _size.x, _size.y, 0, 0, _size.x, _size.y, GL_COLOR_BUFFER_BIT, GL_NEAREST);
        target.Use();
    }

private:
    uint32_t AddBuffer(uint32_t format, uint32_t attachment) const
    {
        constexpr int Samples = 4;
        uint32_t buffer = 0;
        glGenRenderbuffers(1, &buffer);
        glBindRenderbuffer(GL_RENDERBUFFER, buffer);
        glRenderbufferStorageMultisample(GL_RENDERBUFFER, Samples, format, _size.x, _size.y);
        glFramebufferRenderbuffer(GL_FRAMEBUFFER, attachment, GL_RENDERBUFFER, buffer);
        return buffer;
    }

    glm::ivec2 _size;
    uint32_t _frameBuffer = 0, _colour = 0, _depth = 0;
};

// The picture before its last pass, and a small blurred copy of it, which this pass adds as a soft glow.
class FinalPass
{
public:
    explicit FinalPass(glm::ivec2 size) : _picture(size.x, size.y), _small(Small(size)), _blurred(Small(size)) {}
    glm::ivec2 Size() const { return _picture.Size(); }
    const RenderTarget& Picture() const { return _picture; }
    void Begin() const
    {
        _picture.Use();
        glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
    }
    void DrawTo(const RenderTarget& target, const Shader& shrink, const Shader& finish, uint32_t emptyArray) const
    {
        glBindVertexArray(emptyArray);
        glDisable(GL_BLEND);
        glDisable(GL_CULL_FACE);
        glDisable(GL_DEPTH_TEST);
        // `samples` in a row cover `reach` pixels of the new picture.
        const auto copy = [&](const RenderTarget& from, const RenderTarget& to, float samples, float reach) {
            to.Use();
            glBindTexture(GL_TEXTURE_2D, from.Picture());
            glUniform1f(shrink.Location("samples"), samples);
            glUniform1f(shrink.Location("reach"), reach);
            glDrawArrays(GL_TRIANGLES, 0, 3);
        };
        shrink.Use();
        copy(_picture, _small, Shrinkage / 2, 1); // half as many samples, because each is the mean of 2 x 2 pixels
        copy(_small, _blurred, 2, 2);

        target.Use();
        finish.Use();
        glUniform1i(finish.Location("blurred"), 1);
        glActiveTexture(GL_TEXTURE1);
        glBindTexture(GL_TEXTURE_2D, _blurred.Picture());
        glActiveTexture(GL_TEXTURE0);
        glBindTexture(GL_TEXTURE_2D, _picture.Picture());
        glDrawArrays(GL_TRIANGLES, 0, 3);
        glEnable(GL_DEPTH_TEST);
    }

private:
    static constexpr int Shrinkage = 16; // pixels of the picture per pixel of the small copy, in width and height
    static RenderTarget Small(glm::ivec2 size)
    {
        const glm::ivec2 small = (size + Shrinkage - 1) / Shrinkage;
        return {small.x, small.y};
    }
    RenderTarget _picture, _small, _blurred;
};

struct Resources
{
    explicit Resources(WorldPrograms& worldPrograms) : programs(worldPrograms) {}

    Shader skyShader{std::string("#version 300 es\n") + AirShaders::SkyVertex,
                     std::string("#version 300 es\n") + AirShaders::SkyFragment};
    Shader shrinkShader{std::string("#version 300 es\n") + AirShaders::FinishVertex,
                        std::string("#version 300 es\n") + AirShaders::ShrinkFragment};
    Shader finishShader{std::string("#version 300 es\n") + AirShaders::FinishVertex,
                        std::string("#version 300 es\n") + AirShaders::FinishFragment};
    WorldPrograms& programs;
    uint32_t emptyArray = 0; // for shaders that compute their vertices
    uint32_t shadowMap = 0, shadowFrameBuffer = 0;
    RenderQueue queue, shadowQueue;
    std::list<MultisampledTarget> multisampledTargets; // one for each size in use, as in `finalPasses`
    std::list<FinalPass> finalPasses;

    // Returns the entry for this size, or a new one.
    template<class T> static const T& ForSize(glm::ivec2 size, std::list<T>& all)
    {
        constexpr size_t MaxSizes = 4;
        const auto found = std::ranges::find(all, size, &T::Size);
        if (found != all.end()) return *found;
        if (all.size() == MaxSizes) all.pop_front();
        return all.emplace_back(size);
    }
};
std::optional<Resources> resources;

// Replaces the light of the world while a camera with a light of its own draws.
class CameraLight
{
public:
    explicit CameraLight(const Camera& camera) : _worldLight(World::Light)
    {
        if (camera.Light) World::Light = *camera.Light;
    }
    ~CameraLight() { World::Light = _worldLight; }
    CameraLight(const CameraLight&) = delete;

private:
    const Daylight _worldLight;
};

// Returns the matrix from the world to the sun's view of the area in front of the camera.
glm::mat4 ToShadowMap(const Daylight& light, glm::vec3 eye, glm::vec3 ahead)
{
    constexpr float Roofs = 12;         // units above and below the camera that cast shadows
    constexpr float Depth = 150;        // units before and behind the centre that the map contains
    constexpr float WidthShare = 0.62f; // half the width of the area, as a share of shadowReach
    constexpr float CentreShare = 0.8f; // how far its centre is ahead of the camera, as a share of half its width
    const float halfWidth = light.shadowReach * WidthShare;
    // The sun sees the ground at an angle, so less height is enough.
    const float sine = std::abs(glm::normalize(light.toSun).y), cosine = std::sqrt(1 - sine * sine);
    const glm::vec2 half(halfWidth, std::min(halfWidth, halfWidth * sine + Roofs * cosine));

    const bool isAbove = std::abs(light.toSun.y) > 0.99f; // "up" must not be the viewing direction
    const glm::vec3 up = isAbove ? glm::vec3(0, 0, 1) : glm::vec3(0, 1, 0);
    const glm::mat4 toSunView = glm::lookAt(light.toSun, glm::vec3(0), up);
    const glm::vec3 flatAhead = glm::normalize(glm::vec3(ahead.x, 0, ahead.z) + glm::vec3(0, 0, 1e-5f));
    const glm::vec3 centre = toSunView * glm::vec4(eye + flatAhead * halfWidth * CentreShare, 1);
    // The view moves in whole pixels, so that the edges of shadows stand still.
    const glm::vec2 pixel = 2.0f * half / float(ShadowMapSize);
    const glm::vec2 rounded = glm::round(glm::vec2(centre) / pixel) * pixel, low = rounded - half,
                    high = rounded + half;
    return glm::ortho(low.x, high.x, low.y, high.y, -centre.z - Depth, -centre.z + Depth) * toSunView;
}
}

void Graphics::StartWorld()
{
    resources.emplace(StartMeshes());
    glGenVertexArrays(1, &resources->emptyArray);
    glGenTextures(1, &resources->shadowMap);
    glBindTexture(GL_TEXTURE_2D, resources->shadowMap);
    glTexStorage2D(GL_TEXTURE_2D, 1, GL_DEPTH_COMPONENT24, ShadowMapSize, ShadowMapSize);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_COMPARE_MODE, GL_COMPARE_REF_TO_TEXTURE);
    glGenFramebuffers(1, &resources->shadowFrameBuffer);
    glBindFramebuffer(GL_FRAMEBUFFER, resources->shadowFrameBuffer);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_TEXTURE_2D, resources->shadowMap, 0);
}

void Graphics::StopWorld()
{
    resources.reset();
    StopMeshes();
}

void Graphics::DrawSky(const Camera& camera, const RenderTarget& target)
{
    const Daylight& light = World::Light;
    const glm::mat3 rotation = glm::mat3_cast(camera.Host()->Rotation());
    const bool hasPerspective = camera.OrthographicSize <= 0; // without it, all pixels show the same direction
    const glm::vec2 half = hasPerspective ? camera.HalfViewSize(target.Size()) : glm::vec2(0);
    const glm::mat3 view(rotation[0] * half.x, rotation[1] * half.y, rotation[2]);
    const bool isPlain = camera.Background || !light.isGradient;
    const Shader& shader = resources->skyShader;
    resources->programs.SendView(shader);
    glUniformMatrix3fv(shader.Location("view"), 1, false, glm::value_ptr(view));
    glUniform1f(shader.Location("stars"), !isPlain && light.IsNight() ? 1 : 0);
    if (isPlain)
    {
        glm::vec3 skyColours[Daylight::SkyColourCount];
        std::ranges::fill(skyColours, ToVector(camera.Background.value_or(light.sky[3]))); // see isGradient
        glUniform3fv(shader.Location("skyColours"), int(Daylight::SkyColourCount), &skyColours[0].x);
        SetUniform(shader, "glow", glm::vec3(0));
    }
    glBindVertexArray(resources->emptyArray);
    glDisable(GL_BLEND);
    glDisable(GL_CULL_FACE);
    glDepthMask(false);
    glDrawArrays(GL_TRIANGLES, 0, 3);
    glDepthMask(true);
}

void Graphics::DrawShadows(const Camera& camera, const glm::mat4& toShadow)
{
    glBindFramebuffer(GL_FRAMEBUFFER, resources->shadowFrameBuffer);
    glViewport(0, 0, ShadowMapSize, ShadowMapSize);
    glClear(GL_DEPTH_BUFFER_BIT); // also without shadows, because the shaders read the map in any case
    if (World::Light.shadow <= 0 || !World::Shadows) return;
    resources->shadowQueue.Collect(camera, toShadow, true);
    resources->programs.BeginView({.toClip = toShadow});
    glDisable(GL_BLEND);
    glDisable(GL_CULL_FACE);
    glEnable(GL_POLYGON_OFFSET_FILL);
    glPolygonOffset(1, 4); // or surfaces would cast shadows on themselves
    DrawBatches(resources->shadowQueue, Pass::Shadows);
    glDisable(GL_POLYGON_OFFSET_FILL);
}

// Draws everything except the shadows, in the passes that Pass explains.
void Graphics::DrawView(const Camera& camera, const RenderTarget& target, const glm::mat4& toClip)
{
    RenderQueue& queue = resources->queue;
    queue.Collect(camera, toClip, false);
    DrawBatches(queue, Pass::Opaque);
    if (!camera.Image().texture) DrawSky(camera, target); // where nothing else is; an image stays transparent there
    DrawBatches(queue, Pass::Transparent);
    DrawOutlines(queue, target.Size());
    DrawInstanced(camera, false);
    DrawBatches(queue, Pass::FadingDepth);
    DrawBatches(queue, Pass::FadingVeil);
    DrawBatches(queue, Pass::FollowedDepth);
    DrawInstanced(camera, true);
    DrawBatches(queue, Pass::Fading);
    DrawGhosts(queue);
}

void Graphics::Draw(const Camera& camera, const RenderTarget& target)
{
    const CameraLight light(camera);
    const bool isImage = camera.Image().texture != nullptr; // shows a character on a screen, not in the land
    const FinalPass* finalPass =
        World::HasFinalPass && !isImage ? &Resources::ForSize(target.Size(), resources->finalPasses) : nullptr;
    const RenderTarget& picture = finalPass ? finalPass->Picture() : target;
    const MultisampledTarget* multisampled =
        World::SmoothEdges ? &Resources::ForSize(target.Size(), resources->multisampledTargets) : nullptr;

    const Object& host = *camera.Host();
    const glm::vec3 eye = host.Position(), ahead = host.Forward();
    const glm::mat4 toClip = camera.ToClip(target.Size()), toShadow = ToShadowMap(World::Light, eye, ahead);
    glEnable(GL_DEPTH_TEST);
    glDepthFunc(GL_LEQUAL);
    WorldPrograms::BindSharedTextures();
    DrawShadows(camera, toShadow);

    if (multisampled)
        multisampled->Begin();
    else if (finalPass)
        finalPass->Begin();
    else
        target.Use(); // Surface has cleared it
    glActiveTexture(GL_TEXTURE0 + WorldPrograms::ShadowMap);
    glBindTexture(GL_TEXTURE_2D, resources->shadowMap);
    glActiveTexture(GL_TEXTURE0);
    resources->programs.BeginView({.toClip = toClip,
                                   .toShadow = toShadow,
                                   .eye = eye,
                                   .right = host.Rotation() * glm::vec3(1, 0, 0),
                                   .up = host.Rotation() * glm::vec3(0, 1, 0),
                                   .ahead = ahead,
                                   .clouds = World::CloudShadows && !isImage ? 0.55f : 0});
    DrawView(camera, picture, toClip);
    if (multisampled) multisampled->CopyTo(picture);
    if (finalPass) finalPass->DrawTo(target, resources->shrinkShader, resources->finishShader, resources->emptyArray);
}
}
