#pragma once
#include "text/GlyphQuad.h"
#include <unordered_map>
#include <vector>

namespace Platform
{
// A picture with all glyphs in the sizes that are in use. Each is drawn when it is first needed. The picture grows;
// once it can't, it is emptied at the start of the next frame.
class GlyphAtlas
{
public:
    struct Key
    {
        uint32_t glyph;
        uint16_t size; // 1/16 pixel
        uint8_t font;
        uint8_t quarter;  // offset to the right, in quarter pixels
        uint8_t rimScale; // 0 = the glyph itself; else its soft dark rim, for this scale: 1/8 pixels per canvas unit
        bool operator==(const Key&) const = default;
    };
    static const GlyphPicture& Get(Key key);
    // The texture's alpha, scaled to exactly this size.
    static const GlyphPicture& GetIcon(const class Texture& shape, int width, int height);
    static uint32_t Version() { return _version; } // changes when pictures returned before are no longer valid
    static void BeginFrame();

    static int Width() { return AtlasWidth; }
    static int Height() { return _height; }
    static const std::vector<uint8_t>& Pixels() { return _pixels; }
    struct Rows
    {
        int first, end;
    };
    static Rows TakeChanged(); // rows changed since the last call, for the graphics card

private:
    struct Hash
    {
        size_t operator()(const Key& key) const;
    };
    // A row of glyphs that are about as high. Sizes are in texels.
    struct Shelf
    {
        int top, height;
        int used; // width
    };
    static constexpr int AtlasWidth = 2048, MaxHeight = 4096;
    static constexpr uint8_t IconFont = 255; // its "glyphs" are textures
    static void Store(const struct Coverage& drawn, GlyphPicture& picture);
    static bool Allocate(int width, int height, GlyphPicture& picture);

    static inline std::unordered_map<Key, GlyphPicture, Hash> _pictures;
    static inline std::vector<Shelf> _shelves;
    static inline std::vector<uint8_t> _pixels;
    static inline int _height = 0;
    static inline int _usedHeight = 0; // of all shelves
    static inline Rows _changed{0, 0};
    static inline uint32_t _version = 1;
    static inline bool _isFull = false; // a glyph found no room
};

}
