#include "text/GlyphAtlas.h"
#include "drawing/Texture.h"
#include "text/Fonts.h"
#include <algorithm>
#include <cmath>
#include <cstring>
#include <ft2build.h>
#include <utility>
#include FT_FREETYPE_H
#include FT_OUTLINE_H

namespace Platform
{
// How much of each pixel a drawn glyph covers.
struct Coverage
{
    int left = 0, top = 0; // as in GlyphPicture
    int width = 0, height = 0;
    std::vector<uint8_t> pixels; // top row first
};

namespace
{
Coverage DrawGlyph(const GlyphAtlas::Key& key)
{
    FT_Face face = Fonts::Get(key.font).face;
    // FreeType counts 64ths of a pixel, the key sixteenths and quarters. At 72 dots per inch, a point is a pixel.
    FT_Set_Char_Size(face, 0, key.size * 4, 72, 72);
    if (FT_Load_Glyph(face, key.glyph, FT_LOAD_NO_HINTING | FT_LOAD_NO_BITMAP) != 0) return {};
    FT_Outline_Translate(&face->glyph->outline, key.quarter * 16, 0);
    if (FT_Render_Glyph(face->glyph, FT_RENDER_MODE_NORMAL) != 0) return {};
    const FT_Bitmap& bitmap = face->glyph->bitmap;
    Coverage result{face->glyph->bitmap_left, face->glyph->bitmap_top, int(bitmap.width), int(bitmap.rows), {}};
    result.pixels.resize(size_t(result.width) * size_t(result.height));
    for (int y = 0; y < result.height; ++y)
        std::memcpy(&result.pixels[size_t(y * result.width)], bitmap.buffer + y * bitmap.pitch, size_t(result.width));
    return result;
}

// Gaussian blur: first along the rows, then along the columns.
std::vector<float> Blur(const std::vector<float>& pixels, int width, int height, float sigma)
{
    const int radius = int(std::ceil(sigma * 2.5f));
    std::vector<float> weights(size_t(radius) + 1); // by distance
    float weightSum = 0;
    for (int i = 0; i <= radius; ++i)
    {
        weights[size_t(i)] = std::exp(-float(i * i) / (2 * sigma * sigma));
        weightSum += (i ? 2 : 1) * weights[size_t(i)]; // all but the middle one have two sides
    }
    const auto blurAlong = [&](const std::vector<float>& from, int stepX, int stepY) {
        std::vector<float> result(from.size());
        for (int y = 0; y < height; ++y)
            for (int x = 0; x < width; ++x)
            {
                float sum = 0;
                for (int i = -radius; i <= radius; ++i)
                {
                    const int column = x + i * stepX, row = y + i * stepY;
                    if (column >= 0 && column < width && row >= 0 && row < height)
                        sum += weights[size_t(std::abs(i))] * from[size_t(row * width + column)];
                }
                result[size_t(y * width + x)] = sum / weightSum;
            }
        return result;
    };
    return blurAlong(blurAlong(pixels, 1, 0), 0, 1);
}

// Scales a texture's alpha down. Each pixel becomes the mean of the area it covers, which is sharper than mipmaps.
Coverage Shrink(const Texture& shape, int width, int height)
{
    Coverage result{0, 0, width, height, std::vector<uint8_t>(size_t(width * height))};
    const float stepX = float(shape.Width()) / float(width), stepY = float(shape.Height()) / float(height);
    std::vector<float> columns(size_t(shape.Width())); // sums of the texture's rows that a pixel covers
    // Returns how much of the texel from `texel` to `texel + 1` is between `from` and `to`.
    const auto overlap = [](int texel, float from, float to) {
        return std::min(float(texel + 1), to) - std::max(float(texel), from);
    };
    for (int y = 0; y < height; ++y)
    {
        const float top = float(y) * stepY, bottom = std::min(top + stepY, float(shape.Height()));
        std::ranges::fill(columns, 0.0f);
        for (int row = int(top); float(row) < bottom; ++row)
            for (int x = 0; x < shape.Width(); ++x)
                columns[size_t(x)] +=
                    overlap(row, top, bottom) * float(shape.Pixels()[size_t(row * shape.Width() + x)].a);
        for (int x = 0; x < width; ++x)
        {
            const float left = float(x) * stepX, right = std::min(left + stepX, float(shape.Width()));
            float sum = 0;
            for (int column = int(left); float(column) < right; ++column)
                sum += overlap(column, left, right) * columns[size_t(column)];
            result.pixels[size_t(y * width + x)] = uint8_t(std::lround(std::min(255.0f, sum / (stepX * stepY))));
        }
    }
    return result;
}

// Draws the rim of a glyph: a narrow shadow 1 canvas unit lower and two wide ones around it, laid over each other.
Coverage DrawRim(const Coverage& glyph, float pixelsPerUnit)
{
    if (glyph.pixels.empty()) return {};
    const int margin = int(std::ceil(4.5f * pixelsPerUnit)); // as far as the shadows can be seen
    Coverage rim{glyph.left - margin, glyph.top + margin, glyph.width + 2 * margin, glyph.height + 2 * margin, {}};
    std::vector<float> ink(size_t(rim.width) * size_t(rim.height));
    for (int y = 0; y < glyph.height; ++y)
        for (int x = 0; x < glyph.width; ++x)
            ink[size_t((y + margin) * rim.width + x + margin)] = float(glyph.pixels[size_t(y * glyph.width + x)]) / 255;
    const std::vector<float> narrow = Blur(ink, rim.width, rim.height, pixelsPerUnit);
    const std::vector<float> wide = Blur(ink, rim.width, rim.height, 1.5f * pixelsPerUnit);
    const int drop = std::max(1, int(std::lround(pixelsPerUnit)));
    rim.pixels.resize(ink.size());
    for (int y = 0; y < rim.height; ++y)
        for (int x = 0; x < rim.width; ++x)
        {
            const size_t pixel = size_t(y * rim.width + x);
            const float lowered = y >= drop ? narrow[pixel - size_t(drop * rim.width)] : 0;
            const float uncovered = (1 - lowered) * (1 - wide[pixel]) * (1 - wide[pixel]);
            rim.pixels[pixel] = uint8_t(std::lround(255 * (1 - uncovered)));
        }
    return rim;
}
}

size_t GlyphAtlas::Hash::operator()(const Key& key) const
{
    const uint64_t packed = uint64_t(key.glyph) << 40 ^ uint64_t(key.size) << 24 ^ uint64_t(key.font) << 16 ^
                            uint64_t(key.quarter) << 8 ^ key.rimScale;
    return packed * 0x9E3779B97F4A7C15 >> 20; // Fibonacci hashing
}

const GlyphPicture& GlyphAtlas::Get(Key key)
{
    const auto [found, isNew] = _pictures.try_emplace(key);
    GlyphPicture& picture = found->second;
    if (!isNew) return picture;

    Coverage drawn = DrawGlyph(key);
    if (key.rimScale) drawn = DrawRim(drawn, float(key.rimScale) / 8);
    Store(drawn, picture);
    return picture;
}

const GlyphPicture& GlyphAtlas::GetIcon(const Texture& shape, int width, int height)
{
    width = std::clamp(width, 1, 1024);
    height = std::clamp(height, 1, 1024);
    // An icon's height is in the two fields that only glyphs need.
    const Key key{.glyph = shape.Id(),
                  .size = uint16_t(width),
                  .font = IconFont,
                  .quarter = uint8_t(height),
                  .rimScale = uint8_t(height >> 8)};
    const auto [found, isNew] = _pictures.try_emplace(key);
    if (isNew) Store(Shrink(shape, width, height), found->second);
    return found->second;
}

// Copies the drawn glyph into the atlas. The picture stays empty if there is no room.
void GlyphAtlas::Store(const Coverage& drawn, GlyphPicture& picture)
{
    picture.left = int16_t(drawn.left);
    picture.top = int16_t(drawn.top);
    if (drawn.pixels.empty() || !Allocate(drawn.width, drawn.height, picture)) return;
    for (int y = 0; y < drawn.height; ++y)
        std::memcpy(&_pixels[size_t((picture.v + y) * AtlasWidth + picture.u)], &drawn.pixels[size_t(y * drawn.width)],
                    size_t(drawn.width));
    const bool hasChanges = _changed.first < _changed.end;
    const Rows rows{picture.v, picture.v + drawn.height};
    _changed = hasChanges ? Rows{std::min(_changed.first, rows.first), std::max(_changed.end, rows.end)} : rows;
}

// Finds room on a shelf of glyphs that are about as high, or begins a new one.
bool GlyphAtlas::Allocate(int width, int height, GlyphPicture& picture)
{
    const int usedWidth = width + 1;           // an empty texel separates all glyphs
    const int shelfHeight = (height + 4) & ~3; // the same, rounded up to a multiple of 4
    auto shelf = std::ranges::find_if(
        _shelves, [&](const Shelf& s) { return s.height == shelfHeight && s.used + usedWidth <= AtlasWidth; });
    if (shelf == _shelves.end())
    {
        if (usedWidth > AtlasWidth || _usedHeight + shelfHeight > MaxHeight)
        {
            _isFull = true;
            return false;
        }
        shelf = _shelves.insert(_shelves.end(), {.top = _usedHeight, .height = shelfHeight, .used = 0});
        _usedHeight += shelfHeight;
        while (_height < _usedHeight)
            _height = std::max(256, _height * 2);
        _pixels.resize(size_t(_height) * AtlasWidth);
    }
    picture.u = int16_t(shelf->used);
    picture.v = int16_t(shelf->top);
    picture.width = int16_t(width);
    picture.height = int16_t(height);
    shelf->used += usedWidth;
    return true;
}

void GlyphAtlas::BeginFrame()
{
    if (!_isFull) return;
    _pictures.clear();
    _shelves.clear();
    std::ranges::fill(_pixels, uint8_t(0));
    _usedHeight = 0;
    _changed = {0, _height};
    _isFull = false;
    ++_version;
}

GlyphAtlas::Rows GlyphAtlas::TakeChanged() { return std::exchange(_changed, {0, 0}); }
}
