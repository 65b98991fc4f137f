#include "text/Fonts.h"
#include "assets/OwnFile.h"
#include "log/Log.h"
#include <algorithm>
#include <fmt/format.h>
#include <ft2build.h>
#include <hb-ot.h>
#include <hb.h>
#include <span>
#include FT_FREETYPE_H

namespace Platform
{
namespace
{
struct FontFile
{
    const char* address;
    Asset<std::string> bytes{}; // must stay as long as the font is used
    Font font{};                // face = null: not opened yet
};
FontFile files[] = {
    {"fonts/NotoSans-Regular.ttf"},    {"fonts/NotoSans-Bold.ttf"},          {"fonts/NotoSans-Italic.ttf"},
    {"fonts/NotoSans-BoldItalic.ttf"}, {"fonts/NotoSansArabic-Regular.ttf"}, {"fonts/NotoSansArabic-Bold.ttf"},
    {"fonts/Vollkorn-Bold.ttf"},       {"fonts/Vollkorn-BoldItalic.ttf"},    {"fonts/NotoKufiArabic-Bold.ttf"}};
// Indices in `files`.
enum : uint8_t { Sans, SansBold, SansItalic, SansBoldItalic, Arabic, ArabicBold, Title, TitleItalic, Kufi };

bool Open(FontFile& file)
{
    static FT_Library library = [] {
        FT_Library created = nullptr;
        FT_Init_FreeType(&created);
        return created;
    }();
    file.bytes = LoadOwnFile(file.address);
    const std::string_view bytes = file.bytes ? std::string_view(*file.bytes) : std::string_view();
    if (FT_New_Memory_Face(library, reinterpret_cast<const FT_Byte*>(bytes.data()), FT_Long(bytes.size()), 0,
                           &file.font.face) != 0)
        return false;

    hb_blob_t* blob = hb_blob_create(bytes.data(), unsigned(bytes.size()), HB_MEMORY_MODE_READONLY, nullptr, nullptr);
    hb_face_t* face = hb_face_create(blob, 0);
    file.font.shaping = hb_font_create(face);
    hb_face_destroy(face);
    hb_blob_destroy(blob);
    file.font.unit = 1.0f / float(file.font.face->units_per_EM);
    file.font.ascent = float(file.font.face->ascender) * file.font.unit;
    file.font.descent = float(-file.font.face->descender) * file.font.unit;
    return true;
}

// Replaces a missing or damaged font with another of its family, else with any other.
void UseReplacement(FontFile& file)
{
    Log::Write(LogLevel::Error, fmt::format("Fonts - Can't open {}", file.address));
    const std::string_view address = file.address, family = address.substr(0, address.find('-'));
    for (const bool isRelated : {true, false})
        for (FontFile& other : files)
        {
            if (&other == &file || std::string_view(other.address).starts_with(family) != isRelated) continue;
            if (!other.font.face && !Open(other)) continue;
            file.font = other.font;
            return;
        }
    throw std::runtime_error("Fonts - There is none"); // no text can be shown at all
}

// Returns the fonts of a style, in the order in which they are searched for a character.
std::span<const uint8_t> FontsOf(Typeface face, bool bold, bool italic)
{
    // By bold and italic. The title font has signs that the others lack, such as the one for "at least".
    static constexpr uint8_t TextFonts[2][2][3] = {
        {{Sans, Arabic, Title}, {SansItalic, Arabic, Title}},
        {{SansBold, ArabicBold, Title}, {SansBoldItalic, ArabicBold, Title}}};
    // By italic. The Kufi font lacks the joined forms of letters that localized texts contain.
    static constexpr uint8_t TitleFonts[2][4] = {{Title, Kufi, ArabicBold, SansBold},
                                                 {TitleItalic, Kufi, ArabicBold, SansBoldItalic}};
    if (face == Typeface::Title) return TitleFonts[italic];
    return TextFonts[bold][italic];
}

bool HasGlyph(uint8_t font, char32_t character)
{
    hb_codepoint_t glyph = 0;
    return hb_font_get_nominal_glyph(Fonts::Get(font).shaping, character, &glyph) != 0;
}
}

const Font& Fonts::Get(uint8_t font)
{
    FontFile& file = files[font];
    if (!file.font.face && !Open(file)) UseReplacement(file);
    return file.font;
}

uint8_t Fonts::Select(Typeface face, bool bold, bool italic, char32_t character)
{
    const std::span<const uint8_t> fonts = FontsOf(face, bold, italic);
    const auto found = std::ranges::find_if(fonts, [character](uint8_t font) { return HasGlyph(font, character); });
    return found == fonts.end() ? fonts[0] : *found;
}

bool Fonts::HasCharacter(char32_t character) { return HasGlyph(Sans, character) || HasGlyph(Arabic, character); }
}
