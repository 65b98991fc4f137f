#include "drawing/Graphics.h"
#include "drawing/InstancedDraw.h"
#include "drawing/Outline.h"
#include "drawing/RendererFeatures.h"
#include "drawing/World.h"
#include "drawing/WorldPrograms.h"
#include <GLES3/gl3.h>
#include <algorithm>
#include <array>
#include <bit>
#include <cstddef>
#include <glm/gtc/type_ptr.hpp>
#include <optional>
#include <ranges>

namespace Platform
{
namespace
{
constexpr size_t PoseWidth = 1024; // texels in a row of the texture that holds the bone matrices

enum Stencil : uint8_t { Land, Outlined, Body }; // bits: an outline is done there; a moving body is visible there

struct Kept
{
    WorldPrograms programs;
    uint32_t vertexArray = 0, instances = 0, effects = 0, poses = 0;
    size_t poseHeight = 0;
    std::vector<RenderQueue::Batch> outlined;
};
std::optional<Kept> kept;

void Input(uint32_t place, int count, uint32_t type, bool share, size_t size, size_t offset)
{
    glEnableVertexAttribArray(place);
    glVertexAttribPointer(place, count, type, share, int(size), reinterpret_cast<const void*>(offset));
}
void IntegerInput(uint32_t place, int count, uint32_t type, size_t size, size_t offset)
{
    glEnableVertexAttribArray(place);
    glVertexAttribIPointer(place, count, type, int(size), reinterpret_cast<const void*>(offset));
}

void SendPoses(std::span<const BoneMatrix> all)
{
    if (all.empty()) return;
    const size_t numbers = all.size() * 3, rows = numbers / PoseWidth, rest = numbers % PoseWidth;
    const auto* from = reinterpret_cast<const float*>(all.data());
    glActiveTexture(GL_TEXTURE0 + WorldPrograms::Poses);
    glBindTexture(GL_TEXTURE_2D, kept->poses);
    if (rows >= kept->poseHeight)
    {
        kept->poseHeight = std::max<size_t>(16, rows * 2);
        glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA32F, PoseWidth, int(kept->poseHeight), 0, GL_RGBA, GL_FLOAT, nullptr);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_NEAREST);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_NEAREST);
    }
    if (rows) glTexSubImage2D(GL_TEXTURE_2D, 0, 0, 0, PoseWidth, int(rows), GL_RGBA, GL_FLOAT, from);
    if (rest)
        glTexSubImage2D(GL_TEXTURE_2D, 0, 0, int(rows), int(rest), 1, GL_RGBA, GL_FLOAT, from + rows * PoseWidth * 4);
    glActiveTexture(GL_TEXTURE0);
}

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
    const bool isSolid = blend == Material::Blend::Opaque;
    isSolid ? glDisable(GL_BLEND) : glEnable(GL_BLEND);
    if (!isSolid) glBlendFuncSeparate(Factors[size_t(blend.source)], Factors[size_t(blend.behind)], GL_ZERO, GL_ONE);
}

// The values of a view may replace some of them afterwards.
void SetValues(const Shader& shader, const MaterialValues& values)
{
    for (const auto& [name, value] : values.All())
        glUniform4fv(shader.Place(name), 1, glm::value_ptr(value));
}
void ForgetValues(const Shader& shader, const MaterialValues& values) // or the next material would inherit them
{
    for (const auto& [name, value] : values.All())
        glUniform4f(shader.Place(name), 0, 0, 0, 0);
}

// Ghosts are pale bodies that are drawn last and shine through everything in front of them.
bool IsGhost(const Material& material) { return !material.values.All().empty() && material.values.Get("_Ghost").x > 0; }

void SetMaterial(const Shader& shader, const Material& material, float share = 1)
{
    const Colour c = material.colour;
    glUniform4f(shader.Place("colour"), float(c.r) / 255, float(c.g) / 255, float(c.b) / 255, float(c.a) / 255 * share);
    glUniform1f(shader.Place("rim"), material.rim);
    glUniform1f(shader.Place("glows"), material.glows);
    glUniform2f(shader.Place("frames"), float(material.columns), float(material.rows));
    if (material.texture)
    {
        glBindTexture(GL_TEXTURE_2D, Graphics::Handle(*material.texture));
        glTexParameterf(GL_TEXTURE_2D, GL_TEXTURE_MIN_LOD, float(World::TextureDetail));
    }
    SetBlend(material.blend);
    SetValues(shader, material.values);
}

void Draw(const Mesh& mesh, size_t count, DrawingWork& work, size_t from = 0, size_t indices = 0) // 0 indices = all
{
    if (!indices) indices = mesh.Indices().size();
    ++work.draws;
    work.triangles += indices / 3 * count;
    glDrawElementsInstanced(GL_TRIANGLES, int(indices), GL_UNSIGNED_INT,
                            reinterpret_cast<const void*>(from * sizeof(uint32_t)), int(count));
}

// Binds the instances of a batch. Each is used for `repeated` copies.
void BindInstances(const RenderQueue::Batch& batch, uint32_t repeated = 1)
{
    using Instance = RenderQueue::Instance;
    const size_t first = batch.firstInstance * sizeof(Instance), size = sizeof(Instance);
    glBindBuffer(GL_ARRAY_BUFFER, kept->instances);
    for (uint32_t i = 0; i < 3; ++i)
        Input(4 + i, 4, GL_FLOAT, false, size, first + i * sizeof(glm::vec4));
    Input(7, 4, GL_UNSIGNED_BYTE, true, size, first + offsetof(Instance, tint));
    IntegerInput(8, 1, GL_UNSIGNED_INT, size, first + offsetof(Instance, firstBone));
    Input(9, 4, GL_FLOAT, false, size, first + offsetof(Instance, extra));
    for (uint32_t place = 4; place < 10; ++place)
        glVertexAttribDivisor(place, repeated);
}

void SendInstances(const RenderQueue& queue)
{
    const std::span<const std::byte> bytes = std::as_bytes(std::span(queue.Instances()));
    glBindBuffer(GL_ARRAY_BUFFER, kept->instances);
    glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(bytes.size()), bytes.data(), GL_STREAM_DRAW);
    SendPoses(queue.Poses());
}
}

WorldPrograms& Graphics::StartMeshes()
{
    kept.emplace();
    glGenVertexArrays(1, &kept->vertexArray);
    glGenBuffers(1, &kept->instances);
    glGenBuffers(1, &kept->effects);
    glGenTextures(1, &kept->poses);
    return kept->programs;
}

void Graphics::StopMeshes() { kept.reset(); }

void Graphics::BindMesh(const Mesh& mesh)
{
    const auto send = [&](int buffer, uint32_t target, std::span<const std::byte> bytes) {
        const bool isNew = NewName(mesh._buffers[buffer], GpuResource::Kind::Buffer);
        glBindBuffer(target, mesh._buffers[buffer]._name);
        if (isNew || mesh._sent != mesh._version)
            glBufferData(target, GLsizeiptr(bytes.size()), bytes.data(),
                         mesh._version ? GL_STREAM_DRAW : GL_STATIC_DRAW);
    };
    for (const uint32_t place : {10, 11})
        glDisableVertexAttribArray(place);
    if (!mesh._influences.empty())
    {
        send(2, GL_ARRAY_BUFFER, std::as_bytes(std::span(mesh._influences)));
        IntegerInput(10, 4, GL_UNSIGNED_BYTE, sizeof(BoneInfluence), offsetof(BoneInfluence, bones));
        Input(11, 4, GL_UNSIGNED_BYTE, true, sizeof(BoneInfluence), offsetof(BoneInfluence, weights));
    }
    send(1, GL_ELEMENT_ARRAY_BUFFER, std::as_bytes(std::span(mesh._indices)));
    send(0, GL_ARRAY_BUFFER,
         mesh._bytes.empty() ? std::as_bytes(std::span(mesh._vertices)) : std::span<const std::byte>(mesh._bytes));
    mesh._sent = mesh._version;
    for (uint32_t place = 0; place < 4; ++place)
        glDisableVertexAttribArray(place);
    glVertexAttrib4f(2, 1, 1, 1, 1); // white if the layout has no colours
    for (const VertexLayout::Part& part : mesh._layout.parts)
    {
        constexpr uint32_t Types[] = {GL_FLOAT, GL_BYTE, GL_UNSIGNED_BYTE};
        if (part.count)
            Input(uint32_t(part.input), part.count, Types[size_t(part.number)],
                  part.number != VertexLayout::Number::Float, mesh._layout.size, part.offset);
    }
}

void Graphics::DrawBatches(const RenderQueue& queue, Pass pass)
{
    const bool fades = pass >= Pass::FadingDepth;
    const bool isMask = pass == Pass::FollowedMask, isDepth = pass == Pass::FadingDepth || isMask;
    const auto anyFades = [&] { return std::ranges::any_of(queue.Batches(), &RenderQueue::Batch::isFading); };
    const auto anySpares = [] {
        return std::ranges::any_of(InstancedDraw::All(),
                                   [](const InstancedDraw& draw) { return draw.material->sparesFollowed; });
    };
    if ((fades && !anyFades()) || (isMask && !anyFades() && !anySpares())) return;
    glBindVertexArray(kept->vertexArray);
    if (pass <= Pass::Solid) SendInstances(queue); // for the following passes, too
    constexpr float Foremost = 0.05f;
    glColorMask(!isDepth, !isDepth, !isDepth, !isDepth);
    if (pass == Pass::Solid)
    {
        glEnable(GL_STENCIL_TEST);
        glStencilMask(Outlined | Body);
        glClear(GL_STENCIL_BUFFER_BIT);
        glStencilOp(GL_KEEP, GL_KEEP, GL_REPLACE);
    }
    for (const RenderQueue::Batch& batch : queue.Batches())
    {
        const Material& material = *batch.material;
        const bool isSolid = material.blend == Material::Blend::Opaque, isShadow = pass == Pass::Shadows;
        const bool isDue = material.IsDrawnAfterOpaque() ? pass == Pass::Clear
                           : batch.isFading              ? fades
                                                         : pass == Pass::Solid || (isMask && batch.isFollowed);
        // Trees stay visible through the ghost of another tree.
        const bool isWood = fades && material.shader == MaterialShader::Plant;
        if (IsGhost(material) || !(isShadow || isDue) || (isWood && isDepth)) continue;
        glDepthRangef(0, isMask ? Foremost : 1);
        BindMesh(*batch.mesh);
        BindInstances(batch);
        if (isShadow)
        {
            const MaterialShader shader =
                material.shader == MaterialShader::Plant ? MaterialShader::Plant : MaterialShader::Standard;
            kept->programs.Use(
                {.shader = shader, .isSkinned = batch.isSkinned, .isShadow = true, .fades = batch.isFading});
            Platform::Draw(*batch.mesh, batch.instanceCount, World::ShadowWork, batch.firstIndex, batch.indexCount);
            continue;
        }
        const Shader& shader =
            kept->programs.Use({material.shader, material.texture != nullptr, material.glows, batch.isSkinned});
        SetMaterial(shader, material, pass == Pass::Veil ? 0.35f : 1);
        if (batch.values) SetValues(shader, *batch.values);
        if (fades) SetBlend(Material::Blend::Transparent);
        material.bothSides ? glDisable(GL_CULL_FACE) : glEnable(GL_CULL_FACE);
        glStencilFunc(GL_ALWAYS, batch.isSkinned ? Body : Land, 0xFF);
        glDepthMask(isSolid && !isWood);
        Platform::Draw(*batch.mesh, batch.instanceCount, World::PictureWork, batch.firstIndex, batch.indexCount);
        ForgetValues(shader, material.values);
        if (batch.values) ForgetValues(shader, *batch.values);
    }
    glDisable(GL_STENCIL_TEST);
    glColorMask(true, true, true, true);
    glDepthMask(true);
    glDepthRangef(0, 1);
}

// Draws copies of the bodies in one colour, each shifted by `pixels` to another side, where no outline is yet. With 0
// pixels, only marks the place of the bodies themselves.
void Graphics::DrawEdge(float pixels, glm::vec2 size, glm::vec4 colour, int over)
{
    constexpr uint32_t Sides = 4; // as in the shader
    const bool isMark = pixels == 0;
    glColorMask(!isMark, !isMark, !isMark, !isMark);
    glStencilFunc(isMark ? GL_ALWAYS : GL_EQUAL, isMark ? Outlined : over, Outlined | Body);
    glStencilOp(GL_KEEP, GL_KEEP, isMark ? GL_REPLACE : GL_INVERT);
    isMark ? glDisable(GL_DEPTH_TEST) : glEnable(GL_DEPTH_TEST);
    const glm::vec2 step = pixels * size.y / 720 * 2.0f / size;
    for (const RenderQueue::Batch& batch : kept->outlined)
    {
        BindMesh(*batch.mesh);
        BindInstances(batch, isMark ? 1 : Sides);
        const Shader& shader = kept->programs.Use({.isSkinned = batch.isSkinned, .isOutline = true});
        glUniform2f(shader.Place("aside"), step.x, step.y);
        glUniform4fv(shader.Place("colour"), 1, glm::value_ptr(colour));
        Platform::Draw(*batch.mesh, batch.instanceCount * (isMark ? 1 : Sides), World::PictureWork);
    }
}

void Graphics::DrawOutlines(const RenderQueue& queue, glm::vec2 size)
{
    glBindVertexArray(kept->vertexArray);
    glDisable(GL_CULL_FACE);
    const bool isShown = RendererFeatures::IsActive("HighlightOutlineFeature");
    for (const Outline* outline : Outline::All())
    {
        const float strength = isShown && IsAlive(outline->Id()) ? outline->Strength() : 0;
        if (strength <= 0) continue;
        kept->outlined.clear();
        for (const Ref<MeshView>& view : outline->Targets())
            if (const auto batch = queue.Find(*view)) kept->outlined.push_back(*batch);
        if (kept->outlined.empty()) continue;
        glEnable(GL_STENCIL_TEST);
        glStencilMask(Outlined);
        glEnable(GL_BLEND);
        glBlendFuncSeparate(GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA, GL_ZERO, GL_ONE);
        glDepthMask(false);
        const auto tint = [&](Colour colour, float share) {
            return glm::vec4(Light(outline->Tint(colour)), float(colour.a) / 255 * strength * share);
        };
        DrawEdge(0, size, {}, Land);
        // Strong in front of other bodies, where the outlined one is hard to find.
        DrawEdge(outline->Width, size, tint(outline->Edge, 2.5f), Body);
        DrawEdge(outline->Width * 2, size, tint(outline->Glow, 0.5f), Body);
        DrawEdge(outline->Width, size, tint(outline->Edge, 0.75f), Land);
        glDisable(GL_STENCIL_TEST);
        glDepthMask(true);
    }
}

void Graphics::DrawInstanced(const Camera& camera, bool sparesFollowed)
{
    using Instance = InstancedDraw::Instance;
    glBindVertexArray(kept->vertexArray);
    glDisable(GL_CULL_FACE);
    glDepthMask(false);
    for (const InstancedDraw& draw : InstancedDraw::All())
    {
        if (!draw.IsFor(camera) || draw.material->sparesFollowed != sparesFollowed) continue;
        BindMesh(*draw.mesh);
        glBindBuffer(GL_ARRAY_BUFFER, kept->effects);
        glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(draw.instances.size_bytes()), draw.instances.data(), GL_STREAM_DRAW);
        for (uint32_t place = 4; place < 10; ++place)
            glVertexAttribDivisor(place, 1);
        for (uint32_t i = 0; i < 3; ++i)
        {
            Input(4 + i, 4, GL_FLOAT, false, sizeof(Instance), i * sizeof(glm::vec4));
            IntegerInput(7 + i, 4, GL_UNSIGNED_INT, sizeof(Instance),
                         offsetof(Instance, values) + i * sizeof(glm::vec4));
        }
        const Material& material = *draw.material;
        const MaterialShader kind = std::max(material.shader, MaterialShader::Particle);
        const Shader& shader =
            kept->programs.Use({material.shader == MaterialShader::Standard ? MaterialShader::Element : kind,
                                material.texture != nullptr});
        const auto numbers = std::bit_cast<std::array<uint32_t, 2>>(draw.numbers);
        glUniform2ui(shader.Place("numbers"), numbers[0], numbers[1]);
        const bool isWeaker = material.overBodies < 1;
        if (isWeaker)
        {
            glEnable(GL_STENCIL_TEST);
            glStencilOp(GL_KEEP, GL_KEEP, GL_KEEP);
        }
        for (const Stencil where : {Land, Body})
        {
            if (where == Body && !isWeaker) continue;
            glStencilFunc(GL_EQUAL, where, Body);
            glUniform1f(shader.Place("overBodies"), where == Body);
            SetMaterial(shader, material, where == Body ? material.overBodies : 1);
            Platform::Draw(*draw.mesh, draw.instances.size(), World::PictureWork);
        }
        glDisable(GL_STENCIL_TEST);
        ForgetValues(shader, material.values);
    }
    glDepthMask(true);
}

// Draws only the depth first, then the nearest surfaces, so that a body doesn't shine through itself.
void Graphics::DrawGhosts(const RenderQueue& queue)
{
    const auto isGhost = [](const RenderQueue::Batch& batch) { return IsGhost(*batch.material); };
    if (std::ranges::none_of(queue.Batches(), isGhost)) return;
    glBindVertexArray(kept->vertexArray);
    glEnable(GL_CULL_FACE);
    for (const bool isSeen : {false, true})
    {
        glColorMask(isSeen, isSeen, isSeen, isSeen);
        glDepthMask(!isSeen);
        for (const RenderQueue::Batch& batch : queue.Batches() | std::views::filter(isGhost))
        {
            BindMesh(*batch.mesh);
            BindInstances(batch);
            const Shader& shader = kept->programs.Use({.isSkinned = batch.isSkinned, .isGhost = true});
            SetMaterial(shader, *batch.material);
            Platform::Draw(*batch.mesh, batch.instanceCount, World::PictureWork, batch.firstIndex, batch.indexCount);
        }
    }
    glDepthMask(true);
}
}
