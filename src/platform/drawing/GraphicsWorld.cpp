#include "drawing/Camera.h"
#include "drawing/Graphics.h"
#include "drawing/ShaderValues.h"
#include "drawing/World.h"
#include "drawing/WorldShaders.h"
#include <GLES3/gl3.h>
#include <algorithm>
#include <cstddef>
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

// Four looks at each pixel, for smooth edges; then their mean goes to the real target.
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
            glRenderbufferStorageMultisample(GL_RENDERBUFFER, 4, i ? GL_DEPTH_COMPONENT24 : GL_RGBA8, size.x, size.y);
            glFramebufferRenderbuffer(GL_FRAMEBUFFER, i ? GL_DEPTH_ATTACHMENT : GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER, _parts[i]);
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
        constexpr uint32_t Done[] = {GL_DEPTH_ATTACHMENT};
        glInvalidateFramebuffer(GL_FRAMEBUFFER, 1, Done); // saves a phone the way to its memory
        glBindFramebuffer(GL_DRAW_FRAMEBUFFER, target.Handle());
        glBlitFramebuffer(0, 0, _size.x, _size.y, 0, 0, _size.x, _size.y, GL_COLOR_BUFFER_BIT, GL_NEAREST);
        target.Use();
    }

private:
    glm::ivec2 _size;
    uint32_t _frame = 0, _parts[2] = {0, 0};
};

struct Kept
{
    Shader plain{WorldShaders::Vertex, std::string(WorldShaders::Version) + WorldShaders::Fragment};
    Shader textured{WorldShaders::Vertex, std::string(WorldShaders::Version) + "#define TEXTURED\n" + WorldShaders::Fragment};
    Shader glowing{WorldShaders::Vertex, std::string(WorldShaders::Version) + "#define GLOWS\n" + WorldShaders::Fragment};
    Shader shadowShader{WorldShaders::ShadowVertex, WorldShaders::ShadowFragment}, skyShader{WorldShaders::SkyVertex, WorldShaders::SkyFragment};
    uint32_t vertexArray = 0, emptyArray = 0, instances = 0, shadowMap = 0, shadowFrame = 0;
    WorldList list, shadowList;
    std::list<Smoother> smoothers; // one for each size in use

    const Smoother& SmootherFor(glm::ivec2 size)
    {
        constexpr size_t Most = 4;
        const auto found = std::ranges::find(smoothers, size, &Smoother::Size);
        if (found != smoothers.end()) return *found;
        if (smoothers.size() == Most) smoothers.pop_front();
        return smoothers.emplace_back(size);
    }
};
std::optional<Kept> kept;

glm::vec3 Light(Colour c) { return glm::vec3(c.r, c.g, c.b) / 255.0f; }

// The sun's view of what lies in front of the eye. It moves in whole pixels, so that edges of shadows stand still.
glm::mat4 ShadowClip(const Daylight& light, glm::vec3 eye, glm::vec3 ahead)
{
    const float half = light.shadowReach * 0.62f, pixel = 2 * half / ShadowSide;
    const glm::vec3 flat = glm::normalize(glm::vec3(ahead.x, 0, ahead.z) + glm::vec3(0, 0, 1e-5f));
    const glm::mat4 look = glm::lookAt(light.toSun, glm::vec3(0), std::abs(light.toSun.y) > 0.99f ? glm::vec3(0, 0, 1) : glm::vec3(0, 1, 0));
    glm::vec3 middle = look * glm::vec4(eye + flat * half * 0.8f, 1);
    middle = glm::vec3(glm::round(glm::vec2(middle) / pixel) * pixel, middle.z);
    return glm::ortho(middle.x - half, middle.x + half, middle.y - half, middle.y + half, -middle.z - 150, -middle.z + 150) * look;
}

void Uniform(const Shader& shader, const char* name, glm::vec3 v) { glUniform3f(shader.Place(name), v.x, v.y, v.z); }
void Uniform(const Shader& shader, const char* name, const glm::mat4& m) { glUniformMatrix4fv(shader.Place(name), 1, false, glm::value_ptr(m)); }

constexpr int FirstShared = 3; // of the card's places for pictures: the first that is free for those of all shaders

void UseShared(const Shader& shader)
{
    shader.Use();
    for (int unit = FirstShared; const auto& [name, value] : ShaderValues::All())
    {
        const int place = shader.Place(name);
        if (const float* number = std::get_if<float>(&value)) glUniform1f(place, *number);
        else if (const glm::vec4* four = std::get_if<glm::vec4>(&value)) glUniform4fv(place, 1, glm::value_ptr(*four));
        else glUniform1i(place, unit++);
    }
}

void SetLight(const Shader& shader, const Daylight& light)
{
    UseShared(shader);
    Uniform(shader, "toSun", glm::normalize(light.toSun));
    Uniform(shader, "sun", Light(light.sun));
    Uniform(shader, "ambient", Light(light.ambient));
    Uniform(shader, "air", Light(light.fog));
    glUniform2f(shader.Place("fog"), light.fogStart, light.fogReach);
    glUniform1f(shader.Place("dark"), light.shadow);
    glUniform1i(shader.Place("picture"), 0);
    glUniform1i(shader.Place("shadows"), 2);
}
}

void Graphics::StartWorld()
{
    kept.emplace();
    glGenVertexArrays(1, &kept->vertexArray);
    glGenVertexArrays(1, &kept->emptyArray);
    glGenBuffers(1, &kept->instances);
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

void Graphics::StopWorld() { kept.reset(); }

void Graphics::BindMesh(const Mesh& mesh)
{
    if (const uint32_t made = NewName(mesh._buffers[0], CardObject::Kind::Buffer))
    {
        glBindBuffer(GL_ARRAY_BUFFER, made);
        glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(mesh._vertices.size() * sizeof(MeshVertex)), mesh._vertices.data(), GL_STATIC_DRAW);
    }
    if (const uint32_t made = NewName(mesh._buffers[1], CardObject::Kind::Buffer))
    {
        glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, made);
        glBufferData(GL_ELEMENT_ARRAY_BUFFER, GLsizeiptr(mesh._indices.size() * 4), mesh._indices.data(), GL_STATIC_DRAW);
    }
    glBindBuffer(GL_ARRAY_BUFFER, mesh._buffers[0]._name);
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, mesh._buffers[1]._name);
    const auto attribute = [](uint32_t place, int count, uint32_t type, bool share, size_t offset) {
        glEnableVertexAttribArray(place);
        glVertexAttribPointer(place, count, type, share, sizeof(MeshVertex), reinterpret_cast<const void*>(offset));
    };
    attribute(0, 3, GL_FLOAT, false, offsetof(MeshVertex, position));
    attribute(1, 3, GL_BYTE, true, offsetof(MeshVertex, normal));
    attribute(2, 4, GL_UNSIGNED_BYTE, true, offsetof(MeshVertex, colour));
    attribute(3, 2, GL_FLOAT, false, offsetof(MeshVertex, at));
}

void Graphics::DrawBatches(const WorldList& list, Pass pass)
{
    using Instance = WorldList::Instance;
    glBindVertexArray(kept->vertexArray);
    glBindBuffer(GL_ARRAY_BUFFER, kept->instances);
    if (pass != Pass::Clear) // it comes after the solid ones of the same list
        glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(list.Instances().size() * sizeof(Instance)), list.Instances().data(), GL_STREAM_DRAW);
    for (const WorldList::Batch& batch : list.Batches())
    {
        const bool isSolid = batch.material->blend == Material::Blend::Solid;
        if (pass != Pass::Shadows && isSolid != (pass == Pass::Solid)) continue;
        BindMesh(*batch.mesh);
        glBindBuffer(GL_ARRAY_BUFFER, kept->instances);
        for (uint32_t i = 0; i < 4; ++i)
        {
            const size_t offset = batch.first * sizeof(Instance) + i * sizeof(glm::vec4);
            glEnableVertexAttribArray(4 + i);
            glVertexAttribPointer(4 + i, 4, i < 3 ? GL_FLOAT : GL_UNSIGNED_BYTE, i == 3, sizeof(Instance), reinterpret_cast<const void*>(offset));
            glVertexAttribDivisor(4 + i, 1);
        }
        if (pass != Pass::Shadows)
        {
            const Material& material = *batch.material;
            const Shader& shader = material.texture ? kept->textured : material.glows ? kept->glowing : kept->plain;
            shader.Use();
            glUniform4f(shader.Place("colour"), float(material.colour.r) / 255, float(material.colour.g) / 255, float(material.colour.b) / 255,
                        float(material.colour.a) / 255);
            glUniform1f(shader.Place("rim"), material.rim);
            glUniform1f(shader.Place("glows"), material.glows);
            if (material.texture)
            {
                glBindTexture(GL_TEXTURE_2D, Handle(*material.texture));
                glTexParameterf(GL_TEXTURE_2D, GL_TEXTURE_MIN_LOD, float(World::TextureDetail));
            }
            material.bothSides ? glDisable(GL_CULL_FACE) : glEnable(GL_CULL_FACE);
            isSolid ? glDisable(GL_BLEND) : glEnable(GL_BLEND);
            glDepthMask(isSolid);
            glBlendFuncSeparate(GL_SRC_ALPHA, material.blend == Material::Blend::Light ? GL_ONE : GL_ONE_MINUS_SRC_ALPHA, GL_ZERO, GL_ONE);
        }
        glDrawElementsInstanced(GL_TRIANGLES, int(batch.mesh->Indices().size()), GL_UNSIGNED_INT, nullptr, int(batch.count));
    }
    glDepthMask(true);
}

void Graphics::DrawSky(const Camera& camera, const Target& target)
{
    const Daylight& light = World::Light;
    const glm::mat3 turn = glm::mat3_cast(camera.Host()->Rotation());
    const glm::vec2 half = camera.HalfSight(target.Size());
    const glm::mat3 view(turn[0] * half.x, turn[1] * half.y, turn[2]);
    glm::vec3 colours[5];
    for (int i = 0; i < 5; ++i) colours[i] = Light(light.sky[i]);
    const Shader& shader = kept->skyShader;
    UseShared(shader);
    glUniformMatrix3fv(shader.Place("view"), 1, false, glm::value_ptr(view));
    glUniform3fv(shader.Place("colours"), 5, &colours[0].x);
    glUniform2f(shader.Place("heights"), light.skyFoot, light.skyTop);
    Uniform(shader, "toGlow", glm::normalize(light.toGlow == glm::vec3(0) ? light.toSun : light.toGlow));
    Uniform(shader, "glow", Light(light.glow));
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
    if (World::Light.shadow <= 0) return;
    kept->shadowList.Collect(toShadow, camera.Layers, true);
    kept->shadowShader.Use();
    Uniform(kept->shadowShader, "toClip", toShadow);
    glDisable(GL_BLEND);
    glDisable(GL_CULL_FACE);
    glEnable(GL_POLYGON_OFFSET_FILL);
    glPolygonOffset(2, 4);
    DrawBatches(kept->shadowList, Pass::Shadows);
    glDisable(GL_POLYGON_OFFSET_FILL);
}

void Graphics::Draw(const Camera& camera, const Target& target)
{
    const Object& host = *camera.Host();
    const glm::vec3 eye = host.Position(), ahead = host.Forward();
    const glm::mat4 toClip = camera.ToClip(target.Size()), toShadow = ShadowClip(World::Light, eye, ahead);
    glEnable(GL_DEPTH_TEST);
    glDepthFunc(GL_LEQUAL);
    DrawShadows(camera, toShadow);

    const Smoother* smoother = World::SmoothEdges ? &kept->SmootherFor(target.Size()) : nullptr;
    smoother ? smoother->Begin() : target.Use();
    glActiveTexture(GL_TEXTURE2);
    glBindTexture(GL_TEXTURE_2D, kept->shadowMap);
    for (uint32_t unit = GL_TEXTURE0 + FirstShared; const auto& [name, value] : ShaderValues::All())
        if (const Asset<Texture>* picture = std::get_if<Asset<Texture>>(&value))
        {
            glActiveTexture(unit++);
            glBindTexture(GL_TEXTURE_2D, *picture ? Handle(**picture) : 0);
        }
    glActiveTexture(GL_TEXTURE0);
    for (const Shader* shader : {&kept->plain, &kept->textured, &kept->glowing})
    {
        SetLight(*shader, World::Light);
        Uniform(*shader, "toClip", toClip);
        Uniform(*shader, "toShadow", toShadow);
        Uniform(*shader, "eye", eye);
    }
    kept->list.Collect(toClip, camera.Layers, false);
    DrawBatches(kept->list, Pass::Solid);
    if (!camera.Image().texture) DrawSky(camera, target); // where nothing stands; an image is clear there
    DrawBatches(kept->list, Pass::Clear);
    if (smoother) smoother->End(target);
}
}
