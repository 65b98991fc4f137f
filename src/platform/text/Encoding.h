#pragma once
#include <string>
#include <string_view>
#include <utility>

// Text is UTF-8 and is counted in code points. Damaged bytes read as U+FFFD. Any thread.
namespace Platform
{
// Removes the first code point from the text, which must not be empty, and returns it.
char32_t TakeCodePoint(std::string_view& text);
void AppendCodePoint(std::string& text, char32_t point);

std::u32string ToCodePoints(std::string_view text);
std::string FromCodePoints(std::u32string_view points);
std::string RepairUtf8(std::string_view text);
std::string ReadUnicode(std::string_view file); // UTF-8 unless a byte order mark says UTF-16 or UTF-32

size_t Length(std::string_view text);
// A range that reaches beyond the end is shortened.
std::string Substring(std::string_view text, size_t from, size_t count = std::string_view::npos);

// Writes one byte for each UTF-16 unit, as in the server's protocol, and two for "œ". A letter that Latin-1 lacks loses
// its accent, Arabic and Persian digits become 0 to 9, and other characters "?".
std::string ToLatin1(std::string_view text);
// Returns the characters that ToLatin1() replaces with "?", each once, to warn the player who types them.
std::string LostInLatin1(std::string_view text);
std::string FromLatin1(std::string_view bytes);
std::string FromGreek(std::string_view bytes);   // ISO-8859-7
std::string FromTurkish(std::string_view bytes); // ISO-8859-9
// Latin-1 except for 20 characters of Windows-1250. The others of that code page are left out for compatibility: "č"
// reads as "è".
std::string FromCentralEuropean(std::string_view bytes);

// Independent of the machine's locale.
std::string Lower(std::string_view text);
std::string Upper(std::string_view text);
constexpr char LowerAscii(char letter) { return letter >= 'A' && letter <= 'Z' ? char(letter + 32) : letter; }
bool EqualIgnoringCase(std::string_view a, std::string_view b);
bool IsWhite(char32_t point);
std::string Trim(std::string_view text); // without the white space at both ends
bool IsBlank(std::string_view text);     // empty or white space only

// Returns the range [first, end) of the word that contains or touches `position`. It is empty if there is none. "l'été"
// is one word.
std::pair<size_t, size_t> WordAt(std::string_view text, size_t position);

// Replaces Arabic letters with the joined forms that they take beside their neighbours; the order of the characters
// stays. Shaped text stays as it is.
std::string ShapeArabic(std::string_view text);
}
