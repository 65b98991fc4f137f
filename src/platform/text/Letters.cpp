#include "text/Encoding.h"
#include <algorithm>
#include <clocale>
#include <cwctype>
#include <fribidi.h>
#include <hb.h>
#include <vector>

namespace Platform
{
namespace
{
// Returns the letter without its accent, or a similar character of Latin-1; a character above U+00FF if there is none.
char32_t FindSimilarLatin1(char32_t letter)
{
    static constexpr std::pair<char32_t, char> similar[] = {
        // U+2009 and U+202F are narrow spaces.
        {U'Đ', 'D'}, {U'đ', 'd'},  {U'Ħ', 'H'}, {U'ħ', 'h'},  {U'ı', 'i'},      {U'Ł', 'L'},
        {U'ł', 'l'}, {U'Ŧ', 'T'},  {U'ŧ', 't'}, {U'Œ', 'O'},  {U'œ', 'o'},      {U'‐', '-'},
        {U'‑', '-'}, {U'–', '-'},  {U'—', '-'}, {U'‘', '\''}, {U'’', '\''},     {U'“', '"'},
        {U'”', '"'}, {U'‚', '\''}, {U'„', '"'}, {U'…', '.'},  {U'\u2009', ' '}, {U'\u202F', ' '},
    };
    for (const auto& [from, to] : similar)
        if (from == letter) return uint8_t(to);
    for (const char32_t zero : {U'٠', U'۰'}) // Arabic and Persian keyboards have digits of their own
        if (letter >= zero && letter < zero + 10) return U'0' + (letter - zero);
    const bool isLatin = (letter >= 0x100 && letter < 0x250) || (letter >= 0x1E00 && letter < 0x1F00);
    hb_codepoint_t base = letter, accent = 0;
    // Removes one accent at a time.
    while (isLatin && base > 0xFF && hb_unicode_decompose(hb_unicode_funcs_get_default(), base, &base, &accent))
    {
    }
    return base;
}

// Reads text of a single-byte encoding. `convert` returns the code point of a byte.
template<class Convert> std::string ConvertBytes(std::string_view bytes, Convert convert)
{
    const auto ascii = size_t(std::ranges::find_if(bytes, [](char byte) { return byte & 0x80; }) - bytes.begin());
    std::string text(bytes.substr(0, ascii)); // most texts are ASCII to their end
    for (const char byte : bytes.substr(ascii))
        AppendCodePoint(text, convert(uint8_t(byte)));
    return text;
}

template<class Convert> std::string ConvertCodePoints(std::string_view text, Convert convert)
{
    std::string result;
    result.reserve(text.size());
    while (!text.empty())
        AppendCodePoint(result, convert(TakeCodePoint(text)));
    return result;
}

// Returns a locale that knows the case of all letters, but not the rules of any country.
locale_t NeutralLocale()
{
    static const locale_t locale = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
    return locale;
}

// Returns true for letters, combining accents, digits, "_", and the invisible characters that join or separate Arabic
// letters.
bool IsWordCharacter(char32_t point)
{
    const hb_unicode_general_category_t kind = hb_unicode_general_category(hb_unicode_funcs_get_default(), point);
    return kind == HB_UNICODE_GENERAL_CATEGORY_FORMAT || (kind >= HB_UNICODE_GENERAL_CATEGORY_LOWERCASE_LETTER &&
                                                          kind <= HB_UNICODE_GENERAL_CATEGORY_CONNECT_PUNCTUATION);
}

bool IsArabicLetter(char32_t point) { return point >= 0x620 && point < 0x780; }
}

std::string ToLatin1(std::string_view text)
{
    std::string bytes;
    bytes.reserve(text.size());
    while (!text.empty())
    {
        const char32_t point = TakeCodePoint(text);
        const char32_t latin = point > 0xFF ? FindSimilarLatin1(point) : point;
        if (point > 0xFFFF)
            bytes += "??"; // UTF-16 has two units for it
        else
            bytes += latin > 0xFF ? '?' : char(latin);
        if (point == U'œ' || point == U'Œ') bytes += 'e';
    }
    return bytes;
}

std::string LostInLatin1(std::string_view text)
{
    std::u32string lost;
    while (!text.empty())
    {
        const char32_t point = TakeCodePoint(text);
        const bool isLost = point > 0xFF && FindSimilarLatin1(point) > 0xFF;
        if (isLost && lost.find(point) == lost.npos) lost += point;
    }
    return FromCodePoints(lost);
}

std::string FromLatin1(std::string_view bytes)
{
    return ConvertBytes(bytes, [](uint8_t byte) -> char32_t { return byte; });
}

std::string FromGreek(std::string_view bytes)
{
    return ConvertBytes(bytes, [](uint8_t byte) -> char32_t {
        switch (byte)
        {
        case 0xA1: return U'‘';
        case 0xA2: return U'’';
        case 0xA4: return U'€';
        case 0xA5: return U'₯';
        case 0xAA: return 0x37A; // the iota that stands below a letter
        case 0xAF: return U'―';
        case 0xAE:
        case 0xD2:
        case 0xFF: return 0xFFFD; // unassigned
        case 0xB7:
        case 0xBB:
        case 0xBD: return byte;
        default: return byte < 0xB4 ? byte : byte + 0x2D0u; // from 0xB4 on: the Greek letters, U+0384 to U+03CE
        }
    });
}

std::string FromCentralEuropean(std::string_view bytes)
{
    return ConvertBytes(bytes, [](uint8_t byte) -> char32_t {
        constexpr std::pair<uint8_t, char32_t> Others[] = {
            {0x8C, U'Ś'}, {0x8D, U'Ť'}, {0x8F, U'Ź'}, {0x9C, U'ś'}, {0x9D, U'ť'}, {0x9F, U'ź'}, {0xA1, U'ˇ'},
            {0xA2, U'˘'}, {0xA3, U'Ł'}, {0xA5, U'Ą'}, {0xAA, U'Ş'}, {0xAF, U'Ż'}, {0xB2, U'˛'}, {0xB3, U'ł'},
            {0xB9, U'ą'}, {0xBA, U'ş'}, {0xBC, U'Ľ'}, {0xBD, U'˝'}, {0xBE, U'ľ'}, {0xBF, U'ż'}};
        for (const auto& [from, to] : Others)
            if (from == byte) return to;
        return byte;
    });
}

std::string FromTurkish(std::string_view bytes)
{
    return ConvertBytes(bytes, [](uint8_t byte) -> char32_t {
        switch (byte)
        {
        case 0xD0: return U'Ğ';
        case 0xDD: return U'İ';
        case 0xDE: return U'Ş';
        case 0xF0: return U'ğ';
        case 0xFD: return U'ı';
        case 0xFE: return U'ş';
        default: return byte;
        }
    });
}

std::string Lower(std::string_view text)
{
    return ConvertCodePoints(text, [](char32_t point) { return char32_t(towlower_l(wint_t(point), NeutralLocale())); });
}

std::string Upper(std::string_view text)
{
    return ConvertCodePoints(text, [](char32_t point) { return char32_t(towupper_l(wint_t(point), NeutralLocale())); });
}

bool EqualIgnoringCase(std::string_view a, std::string_view b)
{
    const auto [left, right] = std::ranges::mismatch(a, b, {}, LowerAscii, LowerAscii);
    if (left == a.end() || right == b.end()) return left == a.end() && right == b.end();
    return (*left & 0x80 || *right & 0x80) && Lower(a) == Lower(b);
}

bool IsWhite(char32_t point)
{
    return (point >= 9 && point <= 13) || point == ' ' || point == 0x85 || point == 0xA0 || point == 0x1680 ||
           (point >= 0x2000 && point <= 0x200A) || point == 0x2028 || point == 0x2029 || point == 0x202F ||
           point == 0x205F || point == 0x3000;
}

std::string Trim(std::string_view text)
{
    const char *begin = nullptr, *end = nullptr; // of the text without its white space
    while (!text.empty())
    {
        const char* character = text.data();
        if (IsWhite(TakeCodePoint(text))) continue;
        if (!begin) begin = character;
        end = text.data();
    }
    return begin ? std::string(begin, end) : std::string();
}

bool IsBlank(std::string_view text)
{
    while (!text.empty())
        if (!IsWhite(TakeCodePoint(text))) return false;
    return true;
}

std::pair<size_t, size_t> WordAt(std::string_view text, size_t position)
{
    const std::u32string points = ToCodePoints(text);
    const auto isWordCharacter = [&points](size_t i) { return i < points.size() && IsWordCharacter(points[i]); };
    const auto isInWord = [&](size_t i) {
        if (isWordCharacter(i)) return true;
        const bool isApostrophe = i < points.size() && (points[i] == U'\'' || points[i] == U'’');
        return isApostrophe && i > 0 && isWordCharacter(i - 1) && isWordCharacter(i + 1);
    };
    size_t first = position, end = position;
    while (first > 0 && isInWord(first - 1))
        --first;
    while (isInWord(end))
        ++end;
    return {first, end};
}

std::string ShapeArabic(std::string_view text)
{
    std::u32string points = ToCodePoints(text);
    if (std::ranges::none_of(points, IsArabicLetter)) return std::string(text);

    const auto size = FriBidiStrIndex(points.size());
    auto* letters = reinterpret_cast<FriBidiChar*>(points.data());
    std::vector<FriBidiCharType> types(points.size());
    std::vector<FriBidiArabicProp> joins(points.size());
    const std::vector<FriBidiLevel> levels(points.size(), 1); // all right to left: joining doesn't depend on the line
    fribidi_get_bidi_types(letters, size, types.data());
    fribidi_get_joining_types(letters, size, joins.data());
    fribidi_join_arabic(types.data(), size, levels.data(), joins.data());
    fribidi_shape_arabic(FRIBIDI_FLAGS_ARABIC, levels.data(), size, joins.data(), letters);
    std::erase(points, char32_t(FRIBIDI_CHAR_FILL)); // left behind where two letters became one
    return FromCodePoints(points);
}
}
