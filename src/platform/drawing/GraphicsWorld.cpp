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
constexpr int ShadowSide = 1024;

// Draws with four samples per pixel, for smooth edges. Their mean then goes to the real target.
class Smoother
{
public:
    explicit Smoother(glm::ivec2 size) : _size(size)
    {
        glGenFramebuffers(1, &_frame);
        glGenRenderbuffers(2, _parts);
        glBindFramebuffer(GL_FRAMEBUFFER, _frame);
        for (const int i : {0, 1})
        {
            glBindRenderbuffer(GL_RENDERBUFFER, _parts[i]);
            glRenderbufferStorageMultisample(GL_RENDERBUFFER, 4, i ? GL_DEPTH24_STENCIL8 : GL_RGBA8, size.x, size.y);
            glFramebufferRenderbuffer(GL_FRAMEBUFFER, i ? GL_DEPTH_STENCIL_ATTACHMENT : GL_COLOR_ATTACHMENT0,
                                      GL_RENDERBUFFER, _parts[i]);
        }
    }
    ~Smoother()
    {
        glDeleteFramebuffers(1, &_frame);
        glDeleteRenderbuffers(2, _parts);
    }
    Smoother(const Smoother&) = delete;
    glm::ivec2 Size() const { return _size; }

    void Begin() const
    {
        glBindFramebuffer(GL_FRAMEBUFFER, _frame);
        glViewport(0, 0, _size.x, _size.y);
        glClearColor(0, 0, 0, 0);
        glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
    }
    void End(const Target& target) const
    {
        constexpr uint32_t Done[] = {GL_DEPTH_STENCIL_ATTACHMENT};
        glInvalidateFramebuffer(GL_FRAMEBUFFER, 1, Done); // saves phones the transfer to memory
        glBindFramebuffer(GL_DRAW_FRAMEBUFFER, target.Handle());
        glBlitFramebuffer(0, 0, _size.x, _size.y, 0, 0, _size.x, _size.y, GL_COLOR_BUFFER_BIT, GL_NEAREST);
        target.Use();
    }

private:
    glm::ivec2 _size;
    uint32_t _frame = 0, _parts[2] = {0, 0};
};

// The view before its last pass, and a small blurred copy of it.
class Finisher
{
public:
    explicit Finisher(glm::ivec2 size)
        : _view(size.x, size.y), _small((size.x + 15) / 16, (size.y + 15) / 16), _soft(_small.Size().x, _small.Size().y)
    {
    }
    glm::ivec2 Size() const { return _view.Size(); }
    const Target& View() const { return _view; }
    void Begin() const
    {
        _view.Use();
        glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
    }
    void End(const Target& target, const Shader& shrink, const Shader& finish, uint32_t emptyArray) const
    {
        glBindVertexArray(emptyArray);
        glDisable(GL_BLEND);
        glDisable(GL_CULL_FACE);
        glDisable(GL_DEPTH_TEST);
        const auto copy = [&](const Target& from, const Target& to, float looks, float reach) {
            to.Use();
            glBindTexture(GL_TEXTURE_2D, from.Picture());
            glUniform1f(shrink.Place("looks"), looks);
            glUniform1f(shrink.Place("reach"), reach);
            glDrawArrays(GL_TRIANGLES, 0, 3);
        };
        shrink.Use();
        copy(_view, _small, 8, 1); // each sample is the mean of four pixels
        copy(_small, _soft, 2, 2);

        target.Use();
        finish.Use();
        glUniform1i(finish.Place("small"), 1);
        glActiveTexture(GL_TEXTURE1);
        glBindTexture(GL_TEXTURE_2D, _soft.Picture());
        glActiveTexture(GL_TEXTURE0);
        glBindTexture(GL_TEXTURE_2D, _view.Picture());
        glDrawArrays(GL_TRIANGLES, 0, 3);
        glEnable(GL_DEPTH_TEST);
    }

private:
    Target _view, _small, _soft;
};

struct Kept
{
    explicit Kept(WorldPrograms& all) : programs(all) {}

    Shader skyShader{std::string("#version 300 es\n") + AirShaders::SkyVertex,
                     std::string("#version 300 es\n") + AirShaders::SkyFragment};
    Shader shrinkShader{std::string("#version 300 es\n") + AirShaders::FinishVertex,
                        std::string("#version 300 es\n") + AirShaders::ShrinkFragment};
    Shader finishShader{std::string("#version 300 es\n") + AirShaders::FinishVertex,
                        std::string("#version 300 es\n") + AirShaders::FinishFragment};
    WorldPrograms& programs;
    uint32_t emptyArray = 0, shadowMap = 0, shadowFrame = 0;
    RenderQueue queue, shadowQueue;
    std::list<Smoother> smoothers; // one for each size in use, as in `finishers`
    std::list<Finisher> finishers;

    template<class T> static const T& For(glm::ivec2 size, std::list<T>& all)
    {
        constexpr size_t Most = 4;
        const auto found = std::ranges::find(all, size, &T::Size);
        if (found != all.end()) return *found;
        if (all.size() == Most) all.pop_front();
        return all.emplace_back(size);
    }
};
std::optional<Kept> kept;

// Replaces the light of the world while a camera with a light of its own draws.
class LightOf
{
public:
    explicit LightOf(const Camera& camera) : _world(World::Light)
    {
        if (camera.Light) World::Light = *camera.Light;
    }
    ~LightOf() { World::Light = _world; }
    LightOf(const LightOf&) = delete;

private:
    const Daylight _world;
};

// Returns the sun's view of the area in front of the camera. The sun sees the ground at an angle, so less height is
// enough. The view moves in whole pixels, so that the edges of shadows stand still.
glm::mat4 ShadowClip(const Daylight& light, glm::vec3 eye, glm::vec3 ahead)
{
    constexpr float Roofs = 12; // units above and below the camera
    const float half = light.shadowReach * 0.62f, rise = std::abs(glm::normalize(light.toSun).y);
    const glm::vec2 size(half, std::min(half, half * rise + Roofs * std::sqrt(1 - rise * rise))),
        pixel = 2.0f * size / float(ShadowSide);
    const glm::vec3 flat = glm::normalize(glm::vec3(ahead.x, 0, ahead.z) + glm::vec3(0, 0, 1e-5f));
    const glm::mat4 look = glm::lookAt(light.toSun, glm::vec3(0),
                                       std::abs(light.toSun.y) > 0.99f ? glm::vec3(0, 0, 1) : glm::vec3(0, 1, 0));
    glm::vec3 middle = look * glm::vec4(eye + flat * half * 0.8f, 1);
    middle = glm::vec3(glm::round(glm::vec2(middle) / pixel) * pixel, middle.z);
    return glm::ortho(middle.x - size.x, middle.x + size.x, middle.y - size.y, middle.y + size.y, -middle.z - 150,
                      -middle.z + 150) *
           look;
}
}

void Graphics::StartWorld()
{
    kept.emplace(StartMeshes());
    glGenVertexArrays(1, &kept->emptyArray);
    glGenTextures(1, &kept->shadowMap);
    glBindTexture(GL_TEXTURE_2D, kept->shadowMap);
    glTexStorage2D(GL_TEXTURE_2D, 1, GL_DEPTH_COMPONENT24, ShadowSide, ShadowSide);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_COMPARE_MODE, GL_COMPARE_REF_TO_TEXTURE);
    glGenFramebuffers(1, &kept->shadowFrame);
    glBindFramebuffer(GL_FRAMEBUFFER, kept->shadowFrame);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_TEXTURE_2D, kept->shadowMap, 0);
}

void Graphics::StopWorld()
{
    kept.reset();
    StopMeshes();
}

void Graphics::DrawSky(const Camera& camera, const Target& target)
{
    const Daylight& light = World::Light;
    const glm::mat3 turn = glm::mat3_cast(camera.Host()->Rotation());
    const glm::vec2 half = camera.OrthographicSize > 0 ? glm::vec2(0) : camera.HalfViewSize(target.Size());
    const glm::mat3 view(turn[0] * half.x, turn[1] * half.y, turn[2]);
    const bool isPlain = camera.Background || !light.isGradient;
    const Shader& shader = kept->skyShader;
    kept->programs.SetView(shader);
    glUniformMatrix3fv(shader.Place("view"), 1, false, glm::value_ptr(view));
    glUniform1f(shader.Place("stars"), !isPlain && light.IsNight() ? 1 : 0);
    if (isPlain)
    {
        glm::vec3 colours[6];
        std::ranges::fill(colours, Light(camera.Background.value_or(light.sky[3])));
        glUniform3fv(shader.Place("colours"), 6, &colours[0].x);
        Uniform(shader, "glow", glm::vec3(0));
    }
    glBindVertexArray(kept->emptyArray);
    glDisable(GL_BLEND);
    glDisable(GL_CULL_FACE);
    glDepthMask(false);
    glDrawArrays(GL_TRIANGLES, 0, 3);
    glDepthMask(true);
}

void Graphics::DrawShadows(const Camera& camera, const glm::mat4& toShadow)
{
    glBindFramebuffer(GL_FRAMEBUFFER, kept->shadowFrame);
    glViewport(0, 0, ShadowSide, ShadowSide);
    glClear(GL_DEPTH_BUFFER_BIT);
    if (World::Light.shadow <= 0 || !World::Shadows) return;
    kept->shadowQueue.Collect(camera, toShadow, true);
    kept->programs.Begin({.toClip = toShadow});
    glDisable(GL_BLEND);
    glDisable(GL_CULL_FACE);
    glEnable(GL_POLYGON_OFFSET_FILL);
    glPolygonOffset(1, 4);
    DrawBatches(kept->shadowQueue, Pass::Shadows);
    glDisable(GL_POLYGON_OFFSET_FILL);
}

void Graphics::Draw(const Camera& camera, const Target& whole)
{
    const LightOf light(camera);
    const Finisher* finisher =
        World::HasFinalPass && !camera.Image().texture ? &Kept::For(whole.Size(), kept->finishers) : nullptr;
    const Target& target = finisher ? finisher->View() : whole;
    World::PictureWork = World::ShadowWork = {};
    const Object& host = *camera.Host();
    const glm::vec3 eye = host.Position(), ahead = host.Forward();
    const glm::mat4 toClip = camera.ToClip(target.Size()), toShadow = ShadowClip(World::Light, eye, ahead);
    glEnable(GL_DEPTH_TEST);
    glDepthFunc(GL_LEQUAL);
    WorldPrograms::BindShared();
    DrawShadows(camera, toShadow);

    const Smoother* smoother = World::SmoothEdges ? &Kept::For(target.Size(), kept->smoothers) : nullptr;
    smoother ? smoother->Begin() : finisher ? finisher->Begin() : target.Use();
    glActiveTexture(GL_TEXTURE0 + WorldPrograms::Shadows);
    glBindTexture(GL_TEXTURE_2D, kept->shadowMap);
    glActiveTexture(GL_TEXTURE0);
    // An image shows a character on a screen, not in the land.
    const float clouds = World::CloudShadows && !camera.Image().texture ? 0.55f : 0;
    kept->programs.Begin({toClip, toShadow, eye, host.Rotation() * glm::vec3(1, 0, 0),
                          host.Rotation() * glm::vec3(0, 1, 0), ahead, clouds});
    kept->queue.Collect(camera, toClip, false);
    DrawBatches(kept->queue, Pass::Solid);
    if (!camera.Image().texture) DrawSky(camera, target); // where nothing else is; an image stays transparent there
    DrawBatches(kept->queue, Pass::Clear);
    DrawOutlines(kept->queue, target.Size());
    DrawInstanced(camera, false);
    for (const Pass pass : {Pass::FadingDepth, Pass::Veil, Pass::FollowedMask})
        DrawBatches(kept->queue, pass); // fading objects only show their outside
    DrawInstanced(camera, true);
    DrawBatches(kept->queue, Pass::Fading);
    DrawGhosts(kept->queue);
    if (smoother) smoother->End(target);
    if (finisher) finisher->End(whole, kept->shrinkShader, kept->finishShader, kept->emptyArray);
}
}
