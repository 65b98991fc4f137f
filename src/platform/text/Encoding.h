#pragma once
#include <string>
#include <string_view>
#include <utility>

// Text is UTF-8 and is counted in code points. Damaged bytes read as U+FFFD. Any thread.
namespace Platform
{
// Takes the first code point off the text, which must not be empty.
char32_t TakeCodePoint(std::string_view& text);
void AppendCodePoint(std::string& text, char32_t point);

std::u32string ToCodePoints(std::string_view text);
std::string FromCodePoints(std::u32string_view points);
std::string RepairUtf8(std::string_view text);
std::string ReadUnicode(std::string_view file); // UTF-8 unless the mark at its beginning names UTF-16 or UTF-32

size_t Length(std::string_view text);
std::string Cut(std::string_view text, size_t from, size_t count = std::string_view::npos); // what lies outside is left out

// One byte for each UTF-16 unit, two for "œ": a letter that Latin-1 lacks loses its accent, anything else becomes "?".
std::string ToLatin1(std::string_view text);
std::string LostInLatin1(std::string_view text); // the letters that become "?", each once; to be told to who types them
std::string FromLatin1(std::string_view bytes);
std::string FromGreek(std::string_view bytes);           // ISO-8859-7
std::string FromTurkish(std::string_view bytes);         // ISO-8859-9
std::string FromCentralEuropean(std::string_view bytes); // Latin-1 but for the 20 letters that the game's servers use of Windows-1250

// The same in every country.
std::string Lower(std::string_view text);
std::string Upper(std::string_view text);
constexpr char LowerAscii(char letter) { return letter >= 'A' && letter <= 'Z' ? char(letter + 32) : letter; }
bool EqualIgnoringCase(std::string_view a, std::string_view b);
bool IsWhite(char32_t point);
std::string Trim(std::string_view text); // without the white space at both ends
bool IsBlank(std::string_view text);     // empty or white space only

// Where the word that touches this place begins and ends; twice the place itself if none does. "l'été" is one.
std::pair<size_t, size_t> WordAt(std::string_view text, size_t place);

// Gives Arabic letters the forms they take beside their neighbours, in logical order. Shaped text stays as it is.
std::string ShapeArabic(std::string_view text);
}
