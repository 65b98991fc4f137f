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
constexpr const char* VertexText = R"(#version 300 es
layout(location = 0) in vec2 position;
layout(location = 1) in vec2 place;
layout(location = 2) in vec4 tint;
layout(location = 3) in vec2 extent;
layout(location = 4) in vec4 corners;
layout(location = 5) in vec4 widths;
layout(location = 6) in vec2 look;
uniform vec2 surface, atlas;
out vec2 at;
out vec4 colour;
flat out vec2 middle; // half the size of a box
flat out vec4 radii, lines;
flat out int kind, hollow;
void main()
{
    kind = int(look.x);
    hollow = int(look.y);
    at = kind == 1 ? place / atlas : kind == 2 ? place / 16384.0 : place / 8.0;
    colour = tint;
    middle = extent / 8.0;
    radii = corners;
    lines = kind == 3 ? widths : widths / 4.0;
    gl_Position = vec4(position / surface * 2.0 - 1.0, 0.0, 1.0);
}
)";

constexpr const char* FragmentText = R"(
precision highp float;
in vec2 at;
in vec4 colour;
flat in vec2 middle;
flat in vec4 radii, lines;
flat in int kind, hollow;
uniform sampler2D glyphs, picture;
out vec4 result;

// Pixels from the edge of a rounded box, negative inside; corners clockwise from the upper left.
float Distance(vec2 p, vec2 size, vec4 corners)
{
    vec2 side = p.x < 0.0 ? corners.wx : corners.zy;
    float r = min(p.y < 0.0 ? side.x : side.y, min(size.x, size.y));
    vec2 q = abs(p) - size + r;
    return length(max(q, 0.0)) + min(max(q.x, q.y), 0.0) - r;
}

void main()
{
    float ink = texture(glyphs, at).r;
    result = colour;
#ifdef IMAGES
    vec4 image = texture(picture, at, -0.6); // prefers sharp to smooth
#endif
    if (kind == 1) result.a *= ink;
#ifdef IMAGES
    else if (kind == 2) result *= hollow == 1 ? vec4(image.rgb / max(image.a, 0.004), image.a) : image;
#endif
    else if (kind == 3)
    {
        // Approximates a Gaussian blur of the edge, which also rounds the corners.
        float sigma = lines.x * 0.5, x = Distance(at, middle, radii + sigma) / sigma;
        result.a /= 1.0 + exp(1.5976 * x + 0.07056 * x * x * x);
    }
    else
    {
        result.a *= clamp(0.5 - Distance(at, middle, radii), 0.0, 1.0);
        if (hollow > 0)
        {
            // Off the pixel grid, a side without a border would show a hairline where two soft edges meet.
            vec4 sides = hollow == 2 ? mix(lines, vec4(-2.0), equal(lines, vec4(0.0))) : lines;
            vec2 low = sides.wz, high = sides.yx;
            vec4 inner = max(radii - min(lines.xxzz, lines.wyyw), 0.0);
            result.a *= clamp(0.5 + Distance(at - (low - high) * 0.5, middle - (low + high) * 0.5, inner), 0.0, 1.0);
        }
    }
}
)";

struct Kept
{
    // Saves a texture sample for quads without an image.
    Shader plain{VertexText, std::string("#version 300 es\n") + FragmentText};
    Shader images{VertexText, std::string("#version 300 es\n#define IMAGES\n") + FragmentText};
    uint32_t vertexArray = 0, vertices = 0, indices = 0, glyphs = 0;
    size_t quads = 0; // number of quads that the indices suffice for
    int glyphHeight = 0;
    std::optional<Target> layer; // where the content of a fading layer is put together
};
std::optional<Kept> kept;

void Attribute(uint32_t place, int count, uint32_t type, bool share, size_t offset)
{
    glEnableVertexAttribArray(place);
    glVertexAttribPointer(place, count, type, share, sizeof(PaintVertex), reinterpret_cast<const void*>(offset));
}
}

void Graphics::StartScreens()
{
    kept.emplace();
    glGenVertexArrays(1, &kept->vertexArray);
    glBindVertexArray(kept->vertexArray);
    uint32_t buffers[2];
    glGenBuffers(2, buffers);
    kept->vertices = buffers[0];
    kept->indices = buffers[1];
    glBindBuffer(GL_ARRAY_BUFFER, kept->vertices);
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, kept->indices);
    Attribute(0, 2, GL_FLOAT, false, offsetof(PaintVertex, position));
    Attribute(1, 2, GL_SHORT, false, offsetof(PaintVertex, at));
    Attribute(2, 4, GL_UNSIGNED_BYTE, true, offsetof(PaintVertex, colour));
    Attribute(3, 2, GL_SHORT, false, offsetof(PaintVertex, half));
    Attribute(4, 4, GL_UNSIGNED_BYTE, false, offsetof(PaintVertex, radii));
    Attribute(5, 4, GL_UNSIGNED_BYTE, false, offsetof(PaintVertex, line));
    Attribute(6, 2, GL_UNSIGNED_BYTE, false, offsetof(PaintVertex, kind));
    glGenTextures(1, &kept->glyphs);
}

void Graphics::StopScreens() { kept.reset(); }

void Graphics::UpdateGlyphs()
{
    glActiveTexture(GL_TEXTURE1);
    glBindTexture(GL_TEXTURE_2D, kept->glyphs);
    const GlyphAtlas::Rows rows = GlyphAtlas::TakeChanged();
    const std::vector<uint8_t>& pixels = GlyphAtlas::Pixels();
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
    if (kept->glyphHeight != GlyphAtlas::Height())
    {
        kept->glyphHeight = GlyphAtlas::Height();
        glTexImage2D(GL_TEXTURE_2D, 0, GL_R8, GlyphAtlas::Width(), kept->glyphHeight, 0, GL_RED, GL_UNSIGNED_BYTE,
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
    if (quads <= kept->quads) return;
    kept->quads = std::max<size_t>(4096, quads * 2);
    std::vector<uint32_t> indices;
    indices.reserve(kept->quads * 6);
    for (uint32_t i = 0; i < kept->quads * 4; i += 4)
        indices.insert(indices.end(), {i, i + 1, i + 2, i + 2, i + 1, i + 3});
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, GLsizeiptr(indices.size() * 4), indices.data(), GL_STATIC_DRAW);
}

void Graphics::BeginLayer(glm::ivec2 size)
{
    if (!kept->layer || kept->layer->Size() != size) kept->layer.emplace(size.x, size.y);
    kept->layer->Use();
    glClearColor(0, 0, 0, 0);
    glClear(GL_COLOR_BUFFER_BIT);
}

void Graphics::Draw(const Painter& painter, const Target& target)
{
    const glm::ivec2 size = target.Size();
    const std::span<const PaintVertex> vertices = painter.Vertices();
    if (vertices.empty()) return;
    glBindVertexArray(kept->vertexArray);
    glBindBuffer(GL_ARRAY_BUFFER, kept->vertices);
    glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(vertices.size_bytes()), vertices.data(), GL_STREAM_DRAW);
    UpdateIndices(vertices.size() / 4);
    UpdateGlyphs();

    for (const Shader* shader : {&kept->plain, &kept->images})
    {
        shader->Use();
        glUniform2f(shader->Place("surface"), float(size.x), float(size.y));
        glUniform2f(shader->Place("atlas"), float(GlyphAtlas::Width()), float(kept->glyphHeight));
        glUniform1i(shader->Place("glyphs"), 1);
        glUniform1i(shader->Place("picture"), 0);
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
        const bool hasPicture = batch.texture || batch.step == PaintBatch::EndLayer;
        (hasPicture ? kept->images : kept->plain).Use();
        if (hasPicture) glBindTexture(GL_TEXTURE_2D, batch.texture ? Handle(*batch.texture) : kept->layer->Picture());
        glDrawElements(GL_TRIANGLES, int(batch.count * 6), GL_UNSIGNED_INT,
                       reinterpret_cast<const void*>(batch.first * 24));
    }
    glDisable(GL_SCISSOR_TEST);
}
}
