#include "drawing/Graphics.h"
#include "drawing/InstancedDraw.h"
#include "drawing/MaterialState.h"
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
constexpr size_t PoseWidth = 1024; // texels in a row of the texture that holds the bone matrices; as in WorldShaders.h

// Locations of the shaders' inputs, see WorldShaders.h. Those of a mesh come first: VertexLayout::Input.
enum InputLocation : uint32_t {
    MeshColour = 2,
    InstanceRows = 4, // to 6
    InstanceTint = 7,
    InstanceFirstBone,
    InstanceExtra,
    MeshBones,
    MeshWeights,
    EffectValues = 7 // to 9, instead of those above: for InstancedDraw
};

// Bits of the stencil buffer: an outline has been drawn there; a body with bones is visible there.
enum StencilBit : uint8_t { Background = 0, OutlineBit = 1, BodyBit = 2 };

struct Resources
{
    WorldPrograms programs;
    uint32_t vertexArray = 0, instances = 0, effectInstances = 0, poses = 0;
    size_t poseHeight = 0;                       // rows of the texture `poses`
    std::vector<RenderQueue::Batch> silhouettes; // for the current outline
};
std::optional<Resources> resources;

// ---- data for the graphics card

void SetInput(uint32_t location, int count, uint32_t type, bool isNormalised, size_t stride, size_t offset)
{
    glEnableVertexAttribArray(location);
    glVertexAttribPointer(location, count, type, isNormalised, int(stride), reinterpret_cast<const void*>(offset));
}
void SetIntegerInput(uint32_t location, int count, uint32_t type, size_t stride, size_t offset)
{
    glEnableVertexAttribArray(location);
    glVertexAttribIPointer(location, count, type, int(stride), reinterpret_cast<const void*>(offset));
}

void SendPoses(std::span<const BoneMatrix> matrices)
{
    if (matrices.empty()) return;
    constexpr size_t MatrixRows = 3; // a texel each
    const size_t texels = matrices.size() * MatrixRows;
    const size_t fullRows = texels / PoseWidth, rest = texels % PoseWidth;
    const auto* numbers = reinterpret_cast<const float*>(matrices.data());
    glActiveTexture(GL_TEXTURE0 + WorldPrograms::Poses);
    glBindTexture(GL_TEXTURE_2D, resources->poses);
    if (fullRows >= resources->poseHeight)
    {
        resources->poseHeight = std::max<size_t>(16, fullRows * 2);
        glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA32F, PoseWidth, int(resources->poseHeight), 0, GL_RGBA, GL_FLOAT,
                     nullptr);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_NEAREST);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_NEAREST);
    }
    if (fullRows) glTexSubImage2D(GL_TEXTURE_2D, 0, 0, 0, PoseWidth, int(fullRows), GL_RGBA, GL_FLOAT, numbers);
    if (rest)
        glTexSubImage2D(GL_TEXTURE_2D, 0, 0, int(fullRows), int(rest), 1, GL_RGBA, GL_FLOAT,
                        numbers + fullRows * PoseWidth * 4);
    glActiveTexture(GL_TEXTURE0);
}

void SendInstances(const RenderQueue& queue)
{
    const std::span<const std::byte> bytes = std::as_bytes(std::span(queue.Instances()));
    glBindBuffer(GL_ARRAY_BUFFER, resources->instances);
    glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(bytes.size()), bytes.data(), GL_STREAM_DRAW);
    SendPoses(queue.Poses());
}

// Each instance of the batch is used for `copies` successive ones.
void BindInstances(const RenderQueue::Batch& batch, uint32_t copies = 1)
{
    using Instance = RenderQueue::Instance;
    const size_t first = batch.firstInstance * sizeof(Instance), size = sizeof(Instance);
    glBindBuffer(GL_ARRAY_BUFFER, resources->instances);
    for (uint32_t row = 0; row < 3; ++row)
        SetInput(InstanceRows + row, 4, GL_FLOAT, false, size, first + row * sizeof(glm::vec4));
    SetInput(InstanceTint, 4, GL_UNSIGNED_BYTE, true, size, first + offsetof(Instance, tint));
    SetIntegerInput(InstanceFirstBone, 1, GL_UNSIGNED_INT, size, first + offsetof(Instance, firstBone));
    SetInput(InstanceExtra, 4, GL_FLOAT, false, size, first + offsetof(Instance, extra));
    for (uint32_t location = InstanceRows; location <= InstanceExtra; ++location)
        glVertexAttribDivisor(location, copies);
}

void BindEffectInstances(std::span<const InstancedDraw::Instance> instances)
{
    using Instance = InstancedDraw::Instance;
    glBindBuffer(GL_ARRAY_BUFFER, resources->effectInstances);
    glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(instances.size_bytes()), instances.data(), GL_STREAM_DRAW);
    for (uint32_t i = 0; i < 3; ++i)
    {
        SetInput(InstanceRows + i, 4, GL_FLOAT, false, sizeof(Instance), i * sizeof(glm::vec4));
        SetIntegerInput(EffectValues + i, 4, GL_UNSIGNED_INT, sizeof(Instance),
                        offsetof(Instance, values) + i * sizeof(glm::vec4));
    }
    for (uint32_t location = InstanceRows; location <= InstanceExtra; ++location)
        glVertexAttribDivisor(location, 1);
}

// ---- drawing

void DrawTriangles(size_t firstIndex, size_t indexCount, size_t instanceCount)
{
    glDrawElementsInstanced(GL_TRIANGLES, int(indexCount), GL_UNSIGNED_INT,
                            reinterpret_cast<const void*>(firstIndex * sizeof(uint32_t)), int(instanceCount));
}
void DrawTriangles(const RenderQueue::Batch& batch, uint32_t copies = 1)
{
    const size_t indexCount = batch.indexCount ? batch.indexCount : batch.mesh->Indices().size();
    DrawTriangles(batch.firstIndex, indexCount, batch.instanceCount * copies);
}

void DrawShadow(const RenderQueue::Batch& batch)
{
    const bool isPlant = batch.material->shader == MaterialShader::Plant; // moves in the wind
    resources->programs.Use({.shader = isPlant ? MaterialShader::Plant : MaterialShader::Standard,
                             .isSkinned = batch.isSkinned,
                             .isShadow = true,
                             .fades = batch.isFading});
    DrawTriangles(batch);
}
}

WorldPrograms& Graphics::StartMeshes()
{
    resources.emplace();
    glGenVertexArrays(1, &resources->vertexArray);
    glGenBuffers(1, &resources->instances);
    glGenBuffers(1, &resources->effectInstances);
    glGenTextures(1, &resources->poses);
    return resources->programs;
}

void Graphics::StopMeshes() { resources.reset(); }

void Graphics::BindMesh(const Mesh& mesh)
{
    const auto bind = [&](GpuResource& buffer, uint32_t target, std::span<const std::byte> bytes) {
        const bool isNew = CreateOnce(buffer, GpuResource::Kind::Buffer) != 0;
        glBindBuffer(target, buffer._handle);
        if (!isNew && mesh._sentVersion == mesh._version) return;
        const uint32_t usage = mesh._version ? GL_STREAM_DRAW : GL_STATIC_DRAW; // meshes that change once do so often
        glBufferData(target, GLsizeiptr(bytes.size()), bytes.data(), usage);
    };
    glDisableVertexAttribArray(MeshBones);
    glDisableVertexAttribArray(MeshWeights);
    if (!mesh._influences.empty())
    {
        bind(mesh._influenceBuffer, GL_ARRAY_BUFFER, std::as_bytes(std::span(mesh._influences)));
        SetIntegerInput(MeshBones, 4, GL_UNSIGNED_BYTE, sizeof(BoneInfluence), offsetof(BoneInfluence, bones));
        SetInput(MeshWeights, 4, GL_UNSIGNED_BYTE, true, sizeof(BoneInfluence), offsetof(BoneInfluence, weights));
    }
    bind(mesh._indexBuffer, GL_ELEMENT_ARRAY_BUFFER, std::as_bytes(std::span(mesh._indices)));
    bind(mesh._vertexBuffer, GL_ARRAY_BUFFER,
         mesh._bytes.empty() ? std::as_bytes(std::span(mesh._vertices)) : std::span<const std::byte>(mesh._bytes));
    mesh._sentVersion = mesh._version;

    for (uint32_t location = 0; location < InstanceRows; ++location)
        glDisableVertexAttribArray(location);
    glVertexAttrib4f(MeshColour, 1, 1, 1, 1); // white if the layout has no colours
    for (const VertexLayout::Part& part : mesh._layout.parts)
    {
        constexpr uint32_t Types[] = {GL_FLOAT, GL_BYTE, GL_UNSIGNED_BYTE};
        const bool isNormalised = part.number != VertexLayout::Number::Float;
        if (part.count)
            SetInput(uint32_t(part.input), part.count, Types[size_t(part.number)], isNormalised, mesh._layout.size,
                     part.offset);
    }
}

bool Graphics::IsNeeded(Pass pass, const RenderQueue& queue)
{
    const bool hasFading = std::ranges::any_of(queue.Batches(), &RenderQueue::Batch::isFading);
    const auto sparesFollowed = [](const InstancedDraw& draw) { return draw.material->sparesFollowed; };
    if (IsFading(pass)) return hasFading;
    if (pass == Pass::FollowedDepth) return hasFading || std::ranges::any_of(InstancedDraw::All(), sparesFollowed);
    return true;
}

bool Graphics::BelongsTo(Pass pass, const RenderQueue::Batch& batch)
{
    const Material& material = *batch.material;
    if (IsGhost(material)) return false; // see DrawGhosts
    if (pass == Pass::Shadows) return true;
    if (material.IsDrawnAfterOpaque()) return pass == Pass::Transparent;
    if (!batch.isFading) return pass == Pass::Opaque || (pass == Pass::FollowedDepth && batch.isFollowed);
    // Trees stay visible through another tree that fades.
    if (pass == Pass::FadingDepth && material.shader == MaterialShader::Plant) return false;
    return IsFading(pass);
}

void Graphics::DrawBatches(const RenderQueue& queue, Pass pass)
{
    if (!IsNeeded(pass, queue)) return;
    glBindVertexArray(resources->vertexArray);
    if (pass == Pass::Shadows || pass == Pass::Opaque) SendInstances(queue); // the later passes use the same
    if (pass == Pass::Opaque)
    {
        glEnable(GL_STENCIL_TEST);
        glStencilMask(OutlineBit | BodyBit);
        glClear(GL_STENCIL_BUFFER_BIT);
        glStencilOp(GL_KEEP, GL_KEEP, GL_REPLACE);
    }
    const bool hasColour = !IsOnlyDepth(pass);
    glColorMask(hasColour, hasColour, hasColour, hasColour);
    constexpr float NearestDepths = 0.05f; // share of the depth range
    glDepthRangef(0, pass == Pass::FollowedDepth ? NearestDepths : 1);
    for (const RenderQueue::Batch& batch : queue.Batches())
    {
        if (!BelongsTo(pass, batch)) continue;
        BindMesh(*batch.mesh);
        BindInstances(batch);
        if (pass == Pass::Shadows)
            DrawShadow(batch);
        else
            DrawBatch(batch, pass);
    }
    glDisable(GL_STENCIL_TEST);
    glColorMask(true, true, true, true);
    glDepthMask(true);
    glDepthRangef(0, 1);
}

void Graphics::DrawBatch(const RenderQueue::Batch& batch, Pass pass)
{
    const Material& material = *batch.material;
    const Shader& shader = resources->programs.Use({.shader = material.shader,
                                                    .isTextured = material.texture != nullptr,
                                                    .glows = material.glows,
                                                    .isSkinned = batch.isSkinned});
    constexpr float VeilOpacity = 0.35f;
    SetMaterial(shader, material, pass == Pass::FadingVeil ? VeilOpacity : 1);
    if (batch.values) SetValues(shader, *batch.values);
    if (IsFading(pass)) SetBlend(Material::Blend::Transparent);
    material.bothSides ? glDisable(GL_CULL_FACE) : glEnable(GL_CULL_FACE);
    glStencilFunc(GL_ALWAYS, batch.isSkinned ? BodyBit : Background, 0xFF);
    const bool isFadingPlant = IsFading(pass) && material.shader == MaterialShader::Plant;
    glDepthMask(material.blend == Material::Blend::Opaque && !isFadingPlant);
    DrawTriangles(batch);
    ResetValues(shader, material.values);
    if (batch.values) ResetValues(shader, *batch.values);
}

// ---- outlines

// Draws the current silhouettes in one colour. If there are several copies, each is shifted by `offset` to another
// side.
void Graphics::DrawSilhouettes(uint32_t copies, glm::vec2 offset, glm::vec4 colour)
{
    for (const RenderQueue::Batch& batch : resources->silhouettes)
    {
        BindMesh(*batch.mesh);
        BindInstances(batch, copies);
        const Shader& shader = resources->programs.Use({.isSkinned = batch.isSkinned, .isOutline = true});
        glUniform2f(shader.Location("offset"), offset.x, offset.y);
        glUniform4fv(shader.Location("colour"), 1, glm::value_ptr(colour));
        DrawTriangles(batch, copies);
    }
}

void Graphics::DrawOutlines(const RenderQueue& queue, glm::vec2 size)
{
    if (!RendererFeatures::IsActive("HighlightOutlineFeature")) return;
    glBindVertexArray(resources->vertexArray);
    glDisable(GL_CULL_FACE);
    for (const Outline* outline : Outline::All())
    {
        if (!IsAlive(outline->Id()) || outline->Strength() <= 0) continue;
        resources->silhouettes.clear();
        for (const Ref<MeshView>& view : outline->Targets())
            if (const auto batch = queue.Find(*view)) resources->silhouettes.push_back(*batch);
        if (!resources->silhouettes.empty()) DrawOutline(*outline, size);
    }
}

void Graphics::DrawOutline(const Outline& outline, glm::vec2 size)
{
    glEnable(GL_STENCIL_TEST);
    glStencilMask(OutlineBit);
    glEnable(GL_BLEND);
    glBlendFuncSeparate(GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA, GL_ZERO, GL_ONE);
    glDepthMask(false);

    // Marks the pixels of the bodies themselves, which stay free of the outline.
    glColorMask(false, false, false, false);
    glDisable(GL_DEPTH_TEST);
    glStencilFunc(GL_ALWAYS, OutlineBit, OutlineBit | BodyBit);
    glStencilOp(GL_KEEP, GL_KEEP, GL_REPLACE);
    DrawSilhouettes(1, {0, 0}, {});

    // Draws where the stencil buffer contains `behind`, and marks these pixels, so that none is drawn twice. `opacity`
    // is a factor for the alpha of the colour, and may be above 1.
    glColorMask(true, true, true, true);
    glEnable(GL_DEPTH_TEST);
    glStencilOp(GL_KEEP, GL_KEEP, GL_INVERT);
    const auto draw = [&](float width, Colour colour, float opacity, StencilBit behind) {
        constexpr uint32_t Sides = 4;                                // as in the shader
        const glm::vec2 offset = width * size.y / 720 * 2.0f / size; // in clip space; 720: see Outline::Width
        glStencilFunc(GL_EQUAL, behind, OutlineBit | BodyBit);
        const float alpha = float(colour.a) / 255 * outline.Strength() * opacity;
        DrawSilhouettes(Sides, offset, glm::vec4(ToVector(outline.Tint(colour)), alpha));
    };
    // Strong in front of other bodies, where the outlined one is hard to find.
    draw(outline.Width, outline.Edge, 2.5f, BodyBit);
    draw(outline.Width * 2, outline.Glow, 0.5f, BodyBit);
    draw(outline.Width, outline.Edge, 0.75f, Background);
    glDisable(GL_STENCIL_TEST);
    glDepthMask(true);
}

// ---- effects and ghosts

void Graphics::DrawInstanced(const Camera& camera, bool sparesFollowed)
{
    glBindVertexArray(resources->vertexArray);
    glDisable(GL_CULL_FACE);
    glDepthMask(false);
    for (const InstancedDraw& draw : InstancedDraw::All())
    {
        const Material& material = *draw.material;
        if (!draw.IsFor(camera) || material.sparesFollowed != sparesFollowed) continue;
        BindMesh(*draw.mesh);
        BindEffectInstances(draw.instances);
        // Shaders before Particle aren't for effects. Standard, the default of materials, stands for Element.
        const MaterialShader kind = material.shader == MaterialShader::Standard
                                        ? MaterialShader::Element
                                        : std::max(material.shader, MaterialShader::Particle);
        const Shader& shader = resources->programs.Use({.shader = kind, .isTextured = material.texture != nullptr});
        const auto numbers = std::bit_cast<std::array<uint32_t, 2>>(draw.numbers);
        glUniform2ui(shader.Location("numbers"), numbers[0], numbers[1]);

        const auto drawOver = [&](StencilBit behind, float opacity) {
            glStencilFunc(GL_EQUAL, behind, BodyBit);
            glUniform1f(shader.Location("overBodies"), behind == BodyBit);
            SetMaterial(shader, material, opacity);
            DrawTriangles(0, draw.mesh->Indices().size(), draw.instances.size());
        };
        if (material.overBodies < 1)
        {
            glEnable(GL_STENCIL_TEST);
            glStencilOp(GL_KEEP, GL_KEEP, GL_KEEP);
            drawOver(Background, 1);
            drawOver(BodyBit, material.overBodies);
            glDisable(GL_STENCIL_TEST);
        }
        else
            drawOver(Background, 1); // without the stencil test: everywhere
        ResetValues(shader, material.values);
    }
    glDepthMask(true);
}

// Draws only the depth first, then the nearest surfaces, so that a body doesn't shine through itself.
void Graphics::DrawGhosts(const RenderQueue& queue)
{
    const auto isGhost = [](const RenderQueue::Batch& batch) { return IsGhost(*batch.material); };
    if (std::ranges::none_of(queue.Batches(), isGhost)) return;
    glBindVertexArray(resources->vertexArray);
    glEnable(GL_CULL_FACE);
    for (const bool isOnlyDepth : {true, false})
    {
        glColorMask(!isOnlyDepth, !isOnlyDepth, !isOnlyDepth, !isOnlyDepth);
        glDepthMask(isOnlyDepth);
        for (const RenderQueue::Batch& batch : queue.Batches() | std::views::filter(isGhost))
        {
            BindMesh(*batch.mesh);
            BindInstances(batch);
            const Shader& shader = resources->programs.Use({.isSkinned = batch.isSkinned, .isGhost = true});
            SetMaterial(shader, *batch.material);
            DrawTriangles(batch);
        }
    }
    glDepthMask(true);
}
}
