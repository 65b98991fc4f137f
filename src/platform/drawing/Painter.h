#pragma once
#include "drawing/Shapes.h"
#include <glm/mat4x4.hpp>
#include <memory>
#include <span>
#include <vector>

namespace Platform
{
struct Picture;    // drawing/Picture.h: a part of a texture, with pivot and pixels per unit
class Texture;     // drawing/Texture.h
class TextLayout;  // text/TextLayout.h: shaped lines of glyphs, made once and drawn many times
struct FrameStyle; // drawing/Theme.h: how a window, button or slot looks in one state
struct FrameLayer;

// How much of a picture is shown, for bars and cool-downs. Radial: clockwise from the top.
struct Fill
{
    enum class Way : uint8_t { Whole, Right, Left, Up, Down, Radial } way = Way::Whole;
    float amount = 1;
};

// A corner. Four make a quad, in the order lower left, lower right, upper left, upper right.
struct PaintVertex
{
    enum Kind : uint8_t { Box, Glyph, Image, Soft };
    glm::vec2 position{0};  // surface pixels
    int16_t at[2] = {0, 0}; // Box, Soft: from the middle, 1/8 pixel. Glyph: atlas pixel. Image: texture, 16384 = 1
    Colour colour{};
    int16_t half[2] = {0, 0};        // Box, Soft: half the size, 1/8 pixel
    uint8_t radii[4] = {0, 0, 0, 0}; // pixels: upper left, upper right, lower right, lower left
    // 1/4 pixel: border widths, upper, right, lower, left; Soft: the first is the blur in pixels.
    uint8_t line[4] = {0, 0, 0, 0};
    uint8_t kind = Box;
    // Box: 1 = only the border, 2 = the same, rotated. Image: 1 = its colours are already multiplied by alpha.
    uint8_t hollow = 0;
    uint8_t unused[2] = {0, 0};
};

// Quads that are drawn by one call.
struct PaintBatch
{
    // Quads between BeginLayer and EndLayer go to a picture, which EndLayer draws.
    enum Step : uint8_t { Draw, BeginLayer, EndLayer };
    std::shared_ptr<const Texture> texture; // of its images; may be null
    Rect clip;                              // pixels
    size_t first, count;                    // quads
    Step step = Draw;
};

// A part of what a painter has collected.
struct Painted
{
    std::vector<PaintVertex> vertices;
    std::vector<PaintBatch> batches;
};

// Draws the graphics of screens. It only collects quads, in the order of the calls, and joins neighbours that share a
// texture. Allocates nothing once its buffers are large enough. Positions are in the units of the graphic, y up.
class Painter
{
public:
    void Begin(glm::vec2 surface); // forgets what was drawn

    // For all following calls: the matrix from the graphic's units to pixels of the surface, and the opacity. A graphic
    // whose size changes all the time has a usual scale, in pixels per unit: its letters and icons are made for a few
    // sizes and stretched.
    void SetPlace(const glm::mat4& toPixels, float alpha, float usualScale = 0);
    void SetMirrored(bool mirrored) { _mirrored = mirrored; } // frames show their left side at the right
    // The frame below the next graphics, which colours labels and icons; may be null.
    void SetFrameBelow(const FrameStyle* frame) { _frameBelow = frame; }
    const FrameStyle* FrameBelow() const { return _frameBelow; }
    void PushClip(Rect area); // inside the one before
    void PopClip();

    void Frame(const FrameStyle& style, Rect area, float strength = 1);
    void Image(const Picture& picture, Rect area, Colour tint = {}, Fill fill = {});
    // Uses its alpha; flat: without the dark copy.
    void Icon(const Picture& shape, Rect area, Tint tint, bool flat = false, bool mirrored = false);
    // For the characters without a colour of their own.
    void Text(const TextLayout& text, glm::vec2 topLeft, Colour colour = {});
    void Box(Rect area, Colour colour);

    // Everything until EndLayer fades as one picture. Returns false inside another layer.
    bool BeginLayer(float alpha);
    void EndLayer();

    size_t QuadCount() const { return _quadCount; }
    Painted Take(size_t first, size_t end) const;   // quads
    bool IsCovered(size_t first, size_t end) const; // does a later box hide all of them?
    void Repeat(const Painted& part);               // draws it again where it was

    std::span<const PaintVertex> Vertices() const { return {_vertices.data(), _quadCount * 4}; }
    std::span<const PaintBatch> Batches() const { return _batches; }

private:
    static constexpr size_t None = SIZE_MAX;
    using Shared = std::shared_ptr<const Texture>;
    struct Piece // a part of a texture, and its place on the surface
    {
        Rect pixels, part;
    };
    void Layer(const FrameLayer& layer, Rect area);
    PaintVertex Corner(const FrameLayer& layer, glm::vec2 half) const;
    void Radial(const Picture& picture, Rect pixels, Colour tint, float amount);
    void ImageQuad(const Picture& picture, Piece piece, Colour top, Colour bottom);
    PaintVertex* Quads(size_t count, const Shared* texture = nullptr); // adds them to the last batch, or to a new one
    PaintVertex* Room(size_t count);
    // Quads are made on a plane whose unit is a pixel. For an upright graphic, that is the surface itself.
    glm::vec2 ToSurface(glm::vec2 unit) const;
    glm::vec2 ToPlane(glm::vec2 unit) const { return _upright ? ToSurface(unit) : unit * _scale; }
    glm::vec2 FromPlane(glm::vec2 pixel) const { return _upright ? pixel : ToSurface(pixel / _scale); }
    Rect PlaneRect(Rect area) const; // on whole pixels where it is upright
    bool IsHidden(Rect plane) const;
    float DrawnScale() const; // the scale for which letters and icons are made

    std::vector<PaintVertex> _vertices; // may be larger than needed
    size_t _quadCount = 0;
    std::vector<PaintBatch> _batches;
    size_t _layer = None; // the batch that began it
    float _layerAlpha = 1;
    std::vector<Rect> _clips{1};
    glm::mat4 _place{1};
    const FrameStyle* _frameBelow = nullptr;
    float _scale = 1; // pixels per unit
    float _usualScale = 0;
    float _alpha = 1;
    bool _mirrored = false;
    bool _upright = true; // neither rotated nor seen at an angle
};
}
