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
struct Coverage
{
    int left = 0, top = 0, width = 0, height = 0;
    std::vector<uint8_t> rows;
};

namespace
{
Coverage DrawGlyph(const GlyphAtlas::Key& key)
{
    FT_Face face = Fonts::Get(key.font).face;
    FT_Set_Char_Size(face, 0, key.size * 4, 72, 72); // the key counts sixteenths of a pixel, FreeType 64ths
    if (FT_Load_Glyph(face, key.glyph, FT_LOAD_NO_HINTING | FT_LOAD_NO_BITMAP) != 0) return {};
    FT_Outline_Translate(&face->glyph->outline, key.quarter * 16, 0);
    if (FT_Render_Glyph(face->glyph, FT_RENDER_MODE_NORMAL) != 0) return {};
    const FT_Bitmap& bitmap = face->glyph->bitmap;
    Coverage result{face->glyph->bitmap_left, face->glyph->bitmap_top, int(bitmap.width), int(bitmap.rows), {}};
    result.rows.resize(size_t(result.width) * size_t(result.height));
    for (int y = 0; y < result.height; ++y)
        std::memcpy(&result.rows[size_t(y * result.width)], bitmap.buffer + y * bitmap.pitch, size_t(result.width));
    return result;
}

std::vector<float> Blur(const std::vector<float>& from, int width, int height, float sigma)
{
    const int reach = int(std::ceil(sigma * 2.5f));
    std::vector<float> weights(size_t(reach) + 1), across(from.size()), result(from.size());
    float sum = 0;
    for (int i = 0; i <= reach; ++i)
        sum += (i ? 2 : 1) * (weights[size_t(i)] = std::exp(-float(i * i) / (2 * sigma * sigma)));
    const auto pass = [&](const std::vector<float>& in, std::vector<float>& out, int step, int length, int along) {
        for (int y = 0; y < height; ++y)
            for (int x = 0; x < width; ++x)
            {
                const int at = y * width + x, place = along ? y : x;
                float total = 0;
                for (int i = -reach; i <= reach; ++i)
                    if (place + i >= 0 && place + i < length)
                        total += weights[size_t(std::abs(i))] * in[size_t(at + i * step)];
                out[size_t(at)] = total / sum;
            }
    };
    pass(from, across, 1, width, 0);
    pass(across, result, width, height, 1);
    return result;
}

// Scales a texture's alpha down. Each pixel becomes the mean of the area it covers, which is sharper than mipmaps.
Coverage Shrink(const Texture& shape, int width, int height)
{
    Coverage result{0, 0, width, height, std::vector<uint8_t>(size_t(width * height))};
    const float stepX = float(shape.Width()) / float(width), stepY = float(shape.Height()) / float(height);
    std::vector<float> columns(size_t(shape.Width()));
    const auto cover = [](int at, float from, float to) {
        return std::min(float(at + 1), to) - std::max(float(at), from);
    };
    for (int y = 0; y < height; ++y)
    {
        const float top = float(y) * stepY, low = std::min(top + stepY, float(shape.Height()));
        std::ranges::fill(columns, 0.0f);
        for (int row = int(top); float(row) < low; ++row)
            for (int x = 0; x < shape.Width(); ++x)
                columns[size_t(x)] += cover(row, top, low) * float(shape.Pixels()[size_t(row * shape.Width() + x)].a);
        for (int x = 0; x < width; ++x)
        {
            const float left = float(x) * stepX, right = std::min(left + stepX, float(shape.Width()));
            float sum = 0;
            for (int column = int(left); float(column) < right; ++column)
                sum += cover(column, left, right) * columns[size_t(column)];
            result.rows[size_t(y * width + x)] = uint8_t(std::lround(std::min(255.0f, sum / (stepX * stepY))));
        }
    }
    return result;
}

// Draws the rim of a glyph: a narrow shadow 1 unit lower and two wide ones around it, laid over each other.
Coverage DrawRim(const Coverage& glyph, float unit)
{
    if (glyph.rows.empty()) return {};
    const int margin = int(std::ceil(4.5f * unit));
    Coverage rim{glyph.left - margin, glyph.top + margin, glyph.width + 2 * margin, glyph.height + 2 * margin, {}};
    std::vector<float> ink(size_t(rim.width) * size_t(rim.height));
    for (int y = 0; y < glyph.height; ++y)
        for (int x = 0; x < glyph.width; ++x)
            ink[size_t((y + margin) * rim.width + x + margin)] = float(glyph.rows[size_t(y * glyph.width + x)]) / 255;
    const std::vector<float> near = Blur(ink, rim.width, rim.height, unit),
                             wide = Blur(ink, rim.width, rim.height, 1.5f * unit);
    const int drop = std::max(1, int(std::lround(unit)));
    rim.rows.resize(ink.size());
    for (int y = 0; y < rim.height; ++y)
        for (int x = 0; x < rim.width; ++x)
        {
            const size_t at = size_t(y * rim.width + x);
            const float below = y >= drop ? near[at - size_t(drop * rim.width)] : 0;
            rim.rows[at] = uint8_t(std::lround(255 * (1 - (1 - below) * (1 - wide[at]) * (1 - wide[at]))));
        }
    return rim;
}
}

size_t GlyphAtlas::Hash::operator()(const Key& key) const
{
    const uint64_t all = uint64_t(key.glyph) << 40 ^ uint64_t(key.size) << 24 ^ uint64_t(key.font) << 16 ^
                         uint64_t(key.quarter) << 8 ^ key.rim;
    return all * 0x9E3779B97F4A7C15 >> 20;
}

const GlyphPicture& GlyphAtlas::Get(Key key)
{
    const auto [found, isNew] = _known.try_emplace(key);
    GlyphPicture& picture = found->second;
    if (!isNew) return picture;

    Coverage drawn = DrawGlyph(key);
    if (key.rim) drawn = DrawRim(drawn, float(key.rim) / 8);
    Keep(drawn, picture);
    return picture;
}

const GlyphPicture& GlyphAtlas::GetIcon(const Texture& shape, int width, int height)
{
    width = std::clamp(width, 1, 1024);
    height = std::clamp(height, 1, 1024);
    const auto [found, isNew] =
        _known.try_emplace({shape.Id(), uint16_t(width), IconFont, uint8_t(height), uint8_t(height >> 8)});
    if (isNew) Keep(Shrink(shape, width, height), found->second);
    return found->second;
}

void GlyphAtlas::Keep(const Coverage& drawn, GlyphPicture& picture)
{
    picture.left = int16_t(drawn.left);
    picture.top = int16_t(drawn.top);
    if (drawn.rows.empty() || !Place(drawn.width, drawn.height, picture)) return;
    for (int y = 0; y < drawn.height; ++y)
        std::memcpy(&_pixels[size_t((picture.v + y) * Side + picture.u)], &drawn.rows[size_t(y * drawn.width)],
                    size_t(drawn.width));
    if (_changed.first == _changed.end) _changed = {picture.v, picture.v + drawn.height};
    _changed = {std::min<int>(_changed.first, picture.v), std::max(_changed.end, picture.v + drawn.height)};
}

// Finds a place on a shelf of glyphs that are about as high. An empty texel separates all glyphs.
bool GlyphAtlas::Place(int width, int height, GlyphPicture& picture)
{
    const int wide = width + 1, high = (height + 4) & ~3;
    auto shelf =
        std::ranges::find_if(_shelves, [&](const Shelf& s) { return s.height == high && s.used + wide <= Side; });
    if (shelf == _shelves.end())
    {
        if (wide > Side || _used + high > HeightMax)
        {
            _full = true;
            return false;
        }
        shelf = _shelves.insert(_shelves.end(), {_used, high, 0});
        _used += high;
        while (_height < _used)
            _height = std::max(256, _height * 2);
        _pixels.resize(size_t(_height) * Side);
    }
    picture.u = int16_t(shelf->used);
    picture.v = int16_t(shelf->top);
    picture.width = int16_t(width);
    picture.height = int16_t(height);
    shelf->used += wide;
    return true;
}

void GlyphAtlas::BeginFrame()
{
    if (!_full) return;
    _known.clear();
    _shelves.clear();
    std::ranges::fill(_pixels, uint8_t(0));
    _used = 0;
    _changed = {0, _height};
    _full = false;
    ++_version;
}

GlyphAtlas::Rows GlyphAtlas::TakeChanged() { return std::exchange(_changed, {0, 0}); }
}
