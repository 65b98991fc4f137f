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
struct FrameLayer; // drawing/Theme.h: a box of a frame

// How much of a picture is shown, for bars and cool-downs.
struct Fill
{
    enum class Direction : uint8_t {
        Whole, // all of it, whatever the amount
        Right, // grows to the right
        Left,
        Up,
        Down,
        Radial // clockwise from the top
    };
    Direction direction = Direction::Whole;
    float amount = 1; // 0 to 1
};

// A corner of a quad. Four make a quad, in the order lower left, lower right, upper left, upper right.
struct PaintVertex
{
    enum Kind : uint8_t { Box, Glyph, Image, Soft };
    enum Variant : uint8_t {
        Plain,
        Border = 1,        // of a box: only its border is drawn
        RotatedBorder = 2, // the same, off the pixel grid
        Premultiplied = 1  // of an image: its colours are already multiplied by alpha
    };
    glm::vec2 position{0}; // surface pixels
    // Glyph: atlas pixel. Image: position on the texture, 16384 = 1. Others: from the centre of the box, 1/8 pixel.
    int16_t at[2] = {0, 0};
    Colour colour{};
    int16_t halfSize[2] = {0, 0};      // Box, Soft: 1/8 pixel
    uint8_t radii[4] = {0, 0, 0, 0};   // pixels: upper left, upper right, lower right, lower left
    uint8_t borders[4] = {0, 0, 0, 0}; // Box: widths of upper, right, lower, left, 1/4 pixel. Soft: [0] = blur, pixels
    uint8_t kind = Box, variant = Plain;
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

// A copy of some quads that a painter has collected.
struct PaintedQuads
{
    std::vector<PaintVertex> vertices;
    std::vector<PaintBatch> batches;
};

// Draws the graphics of screens. It only collects quads, in the order of the calls, and joins neighbours that share a
// texture. Allocates nothing once its buffers are large enough. Positions are in the units of the graphic, y up.
class Painter
{
public:
    void Begin(glm::vec2 surfaceSize); // forgets what was drawn

    // For all following calls: the matrix from the graphic's units to pixels of the surface, and the opacity. A graphic
    // whose size changes all the time has a usual scale, in pixels per unit: its letters and icons are made for a few
    // sizes and stretched.
    void SetTransform(const glm::mat4& toPixels, float alpha, float usualScale = 0);
    void SetMirrored(bool isMirrored) { _isMirrored = isMirrored; } // frames show their left side at the right
    // The frame below the next graphics, which colours labels and icons; may be null.
    void SetFrameBelow(const FrameStyle* frame) { _frameBelow = frame; }
    const FrameStyle* FrameBelow() const { return _frameBelow; }
    void PushClip(Rect area); // inside the current one
    void PopClip();

    void Frame(const FrameStyle& style, Rect area, float opacity = 1);
    void Image(const Picture& picture, Rect area, Colour tint = {}, Fill fill = {});
    // Draws the shape of a picture, its alpha, in other colours. `flat`: without the dark copy below it.
    void Icon(const Picture& shape, Rect area, Tint tint, bool flat = false, bool mirrored = false);
    void Text(const TextLayout& text, glm::vec2 topLeft, Colour colour = {}); // `colour`: unless the text sets its own
    void Box(Rect area, Colour colour);

    // Everything until EndLayer fades as one picture. Returns false inside another layer, which goes on then.
    bool BeginLayer(float alpha);
    void EndLayer();

    size_t QuadCount() const { return _quadCount; }
    PaintedQuads CopyQuads(size_t first, size_t end) const;
    bool IsCovered(size_t first, size_t end) const; // does a later box hide all of these quads?
    void DrawAgain(const PaintedQuads& quads);      // at the same position

    std::span<const PaintVertex> Vertices() const { return {_vertices.data(), _quadCount * 4}; }
    std::span<const PaintBatch> Batches() const { return _batches; }

private:
    static constexpr size_t None = SIZE_MAX;
    using SharedTexture = std::shared_ptr<const Texture>;
    struct ImagePiece
    {
        Rect area; // on the plane
        Rect part; // of the texture
    };
    void Layer(const FrameLayer& layer, Rect area);
    void AddBox(const FrameLayer& layer, Rect box, float margin); // pixels on the plane
    PaintVertex CommonVertex(const FrameLayer& layer, glm::vec2 half) const;
    void RadialImage(const Picture& picture, Rect area, Colour tint, float amount);
    void ImageQuad(const Picture& picture, ImagePiece piece, Colour tint);
    PaintVertex ImageCorner(const Picture& picture, ImagePiece piece, glm::vec2 corner, Colour tint) const;
    // Both return the vertices to fill in. The first adds the quads to the last batch, or to a new one.
    PaintVertex* AddQuads(size_t count, const SharedTexture* texture = nullptr);
    PaintVertex* AddQuadsWithoutBatch(size_t count);

    // Quads are made on a plane whose unit is a pixel. For an upright graphic, that is the surface itself.
    glm::vec2 ToSurface(glm::vec2 unit) const;
    glm::vec2 ToPlane(glm::vec2 unit) const { return _isUpright ? ToSurface(unit) : unit * _scale; }
    glm::vec2 FromPlane(glm::vec2 pixel) const { return _isUpright ? pixel : ToSurface(pixel / _scale); }
    Rect PlaneRect(Rect area) const; // on whole pixels if the graphic is upright
    bool IsHidden(Rect planeArea) const;
    float DrawnScale() const; // the scale for which letters and icons are made
    Colour Faded(Colour colour) const;

    std::vector<PaintVertex> _vertices; // may be larger than needed
    size_t _quadCount = 0;
    std::vector<PaintBatch> _batches;
    size_t _layer = None; // index of the batch that began the current layer
    float _layerAlpha = 1;
    std::vector<Rect> _clips{1}; // pixels; the last one applies
    glm::mat4 _toPixels{1};
    const FrameStyle* _frameBelow = nullptr;
    float _scale = 1;      // pixels per unit
    float _usualScale = 0; // 0 = the scale doesn't change
    float _alpha = 1;
    bool _isMirrored = false;
    bool _isUpright = true; // neither rotated nor seen at an angle
};
}
