#include "drawing/Graphics.h"
#include "drawing/Painter.h"
#include "text/GlyphAtlas.h"
#include <GLES3/gl3.h>
#include <cstddef>
#include <optional>

namespace Platform
{
namespace
{
// PaintVertex explains the inputs.
constexpr const char* VertexText = R"(#version 300 es
layout(location = 0) in vec2 position;
layout(location = 1) in vec2 coordinates;
layout(location = 2) in vec4 tint;
layout(location = 3) in vec2 halfExtent;
layout(location = 4) in vec4 cornerRadii;
layout(location = 5) in vec4 borderWidths;
layout(location = 6) in vec2 kindAndVariant;
uniform vec2 surfaceSize, atlasSize;
out vec2 at; // position on the texture, or in the box: pixels from its centre
out vec4 colour;
flat out vec2 halfSize;
flat out vec4 radii, borders;
flat out int kind, variant;
const int Glyph = 1, Image = 2, Soft = 3;
void main()
{
    kind = int(kindAndVariant.x);
    variant = int(kindAndVariant.y);
    at = kind == Glyph ? coordinates / atlasSize : kind == Image ? coordinates / 16384.0 : coordinates / 8.0;
    colour = tint;
    halfSize = halfExtent / 8.0;
    radii = cornerRadii;
    borders = kind == Soft ? borderWidths : borderWidths / 4.0;
    gl_Position = vec4(position / surfaceSize * 2.0 - 1.0, 0.0, 1.0);
}
)";

constexpr const char* FragmentText = R"(
precision highp float;
in vec2 at;
in vec4 colour;
flat in vec2 halfSize;
flat in vec4 radii, borders;
flat in int kind, variant;
uniform sampler2D glyphs, picture;
out vec4 result;
const int Glyph = 1, Image = 2, Soft = 3;
const int Premultiplied = 1, RotatedBorder = 2; // variants of an image and of a box

// Pixels from the edge of a rounded box, negative inside; corners clockwise from the upper left.
float Distance(vec2 p, vec2 size, vec4 corners)
{
    vec2 side = p.x < 0.0 ? corners.wx : corners.zy;
    float radius = min(p.y < 0.0 ? side.x : side.y, min(size.x, size.y));
    vec2 q = abs(p) - size + radius;
    return length(max(q, 0.0)) + min(max(q.x, q.y), 0.0) - radius;
}

void main()
{
    float coverage = texture(glyphs, at).r;
    result = colour;
#ifdef IMAGES
    vec4 image = texture(picture, at, -0.6); // prefers sharp to smooth
#endif
    if (kind == Glyph) result.a *= coverage;
#ifdef IMAGES
    else if (kind == Image) result *= variant == Premultiplied ? vec4(image.rgb / max(image.a, 0.004), image.a) : image;
#endif
    else if (kind == Soft)
    {
        // Approximates a Gaussian blur of the edge, which also rounds the corners.
        float sigma = borders.x * 0.5, x = Distance(at, halfSize, radii + sigma) / sigma;
        result.a /= 1.0 + exp(1.5976 * x + 0.07056 * x * x * x);
    }
    else
    {
        result.a *= clamp(0.5 - Distance(at, halfSize, radii), 0.0, 1.0);
        if (variant > 0) // only the border: cuts out the inner box
        {
            // Off the pixel grid, a side without a border would show a hairline where two soft edges meet.
            vec4 sides = variant == RotatedBorder ? mix(borders, vec4(-2.0), equal(borders, vec4(0.0))) : borders;
            vec2 low = sides.wz, high = sides.yx;
            vec4 innerRadii = max(radii - min(borders.xxzz, borders.wyyw), 0.0);
            float innerDistance = Distance(at - (low - high) * 0.5, halfSize - (low + high) * 0.5, innerRadii);
            result.a *= clamp(0.5 + innerDistance, 0.0, 1.0);
        }
    }
}
)";

struct Resources
{
    // Saves a texture sample for quads without an image.
    Shader plain{VertexText, std::string("#version 300 es\n") + FragmentText};
    Shader images{VertexText, std::string("#version 300 es\n#define IMAGES\n") + FragmentText};
    uint32_t vertexArray = 0, vertices = 0, indices = 0, glyphs = 0;
    size_t maxQuads = 0;               // the indices suffice for so many
    int glyphHeight = 0;               // of the texture `glyphs`
    std::optional<RenderTarget> layer; // where the content of a fading layer is put together
};
std::optional<Resources> resources;

void SetInput(uint32_t location, int count, uint32_t type, bool isNormalised, size_t offset)
{
    glEnableVertexAttribArray(location);
    glVertexAttribPointer(location, count, type, isNormalised, sizeof(PaintVertex),
                          reinterpret_cast<const void*>(offset));
}
}

void Graphics::StartScreens()
{
    resources.emplace();
    glGenVertexArrays(1, &resources->vertexArray);
    glBindVertexArray(resources->vertexArray);
    glGenBuffers(1, &resources->vertices);
    glGenBuffers(1, &resources->indices);
    glBindBuffer(GL_ARRAY_BUFFER, resources->vertices);
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, resources->indices);
    SetInput(0, 2, GL_FLOAT, false, offsetof(PaintVertex, position));
    SetInput(1, 2, GL_SHORT, false, offsetof(PaintVertex, at));
    SetInput(2, 4, GL_UNSIGNED_BYTE, true, offsetof(PaintVertex, colour));
    SetInput(3, 2, GL_SHORT, false, offsetof(PaintVertex, halfSize));
    SetInput(4, 4, GL_UNSIGNED_BYTE, false, offsetof(PaintVertex, radii));
    SetInput(5, 4, GL_UNSIGNED_BYTE, false, offsetof(PaintVertex, borders));
    static_assert(offsetof(PaintVertex, variant) == offsetof(PaintVertex, kind) + 1); // read together
    SetInput(6, 2, GL_UNSIGNED_BYTE, false, offsetof(PaintVertex, kind));
    glGenTextures(1, &resources->glyphs);
}

void Graphics::StopScreens() { resources.reset(); }

void Graphics::UpdateGlyphs()
{
    glActiveTexture(GL_TEXTURE1);
    glBindTexture(GL_TEXTURE_2D, resources->glyphs);
    const GlyphAtlas::Rows rows = GlyphAtlas::TakeChanged();
    const std::vector<uint8_t>& pixels = GlyphAtlas::Pixels();
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
    if (resources->glyphHeight != GlyphAtlas::Height())
    {
        resources->glyphHeight = GlyphAtlas::Height();
        glTexImage2D(GL_TEXTURE_2D, 0, GL_R8, GlyphAtlas::Width(), resources->glyphHeight, 0, GL_RED, GL_UNSIGNED_BYTE,
                     pixels.data());
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
    }
    else if (rows.first < rows.end)
        glTexSubImage2D(GL_TEXTURE_2D, 0, 0, rows.first, GlyphAtlas::Width(), rows.end - rows.first, GL_RED,
                        GL_UNSIGNED_BYTE, &pixels[size_t(rows.first) * size_t(GlyphAtlas::Width())]);
    glActiveTexture(GL_TEXTURE0);
}

void Graphics::UpdateIndices(size_t quads)
{
    if (quads <= resources->maxQuads) return;
    resources->maxQuads = std::max<size_t>(4096, quads * 2);
    std::vector<uint32_t> indices;
    indices.reserve(resources->maxQuads * 6);
    for (uint32_t corner = 0; corner < resources->maxQuads * 4; corner += 4)
        indices.insert(indices.end(), {corner, corner + 1, corner + 2, corner + 2, corner + 1, corner + 3});
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, GLsizeiptr(indices.size() * sizeof(uint32_t)), indices.data(),
                 GL_STATIC_DRAW);
}

void Graphics::BeginLayer(glm::ivec2 size)
{
    if (!resources->layer || resources->layer->Size() != size) resources->layer.emplace(size.x, size.y);
    resources->layer->Use();
    glClearColor(0, 0, 0, 0);
    glClear(GL_COLOR_BUFFER_BIT);
}

void Graphics::Draw(const Painter& painter, const RenderTarget& target)
{
    const glm::ivec2 size = target.Size();
    const std::span<const PaintVertex> vertices = painter.Vertices();
    if (vertices.empty()) return;
    glBindVertexArray(resources->vertexArray);
    glBindBuffer(GL_ARRAY_BUFFER, resources->vertices);
    glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(vertices.size_bytes()), vertices.data(), GL_STREAM_DRAW);
    UpdateIndices(vertices.size() / 4);
    UpdateGlyphs();

    for (const Shader* shader : {&resources->plain, &resources->images})
    {
        shader->Use();
        glUniform2f(shader->Location("surfaceSize"), float(size.x), float(size.y));
        glUniform2f(shader->Location("atlasSize"), float(GlyphAtlas::Width()), float(resources->glyphHeight));
        glUniform1i(shader->Location("glyphs"), 1); // texture units
        glUniform1i(shader->Location("picture"), 0);
    }
    glDisable(GL_DEPTH_TEST);
    glDisable(GL_CULL_FACE);
    glEnable(GL_SCISSOR_TEST);
    glEnable(GL_BLEND);
    glBlendFuncSeparate(GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA, GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    for (const PaintBatch& batch : painter.Batches())
    {
        const glm::vec2 clip = batch.clip.Size();
        glScissor(int(batch.clip.min.x), int(batch.clip.min.y), int(clip.x), int(clip.y));
        if (batch.step == PaintBatch::BeginLayer) BeginLayer(size);
        if (batch.step == PaintBatch::EndLayer) target.Use();
        if (batch.count == 0) continue;
        const bool isLayer = batch.step == PaintBatch::EndLayer, hasPicture = batch.texture || isLayer;
        (hasPicture ? resources->images : resources->plain).Use();
        if (hasPicture)
            glBindTexture(GL_TEXTURE_2D, batch.texture ? Handle(*batch.texture) : resources->layer->Picture());
        constexpr size_t Indices = 6; // of a quad
        glDrawElements(GL_TRIANGLES, int(batch.count * Indices), GL_UNSIGNED_INT,
                       reinterpret_cast<const void*>(batch.first * Indices * sizeof(uint32_t)));
    }
    glDisable(GL_SCISSOR_TEST);
}
}
