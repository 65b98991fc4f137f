#include "locale/PseudoLocalization.h"
#include "core/TextExtensions.h"
#include "locale/LocalizationProvider.h"
#include "machine/Options.h"
#include "tables/TableFile.h"
#include "text/Encoding.h"
#include <array>

namespace GameMain
{
namespace
{
// Vowels get an accent and are doubled, as other languages need more room. An "s" only gets the accent.
constexpr std::array<std::pair<char, std::string_view>, 12> Replacements{{{'a', "áá"},
                                                                          {'e', "éé"},
                                                                          {'i', "íí"},
                                                                          {'o', "öö"},
                                                                          {'u', "üü"},
                                                                          {'y', "ýý"},
                                                                          {'A', "ÁÁ"},
                                                                          {'E', "ÉÉ"},
                                                                          {'I', "ÍÍ"},
                                                                          {'O', "ÖÖ"},
                                                                          {'U', "ÜÜ"},
                                                                          {'s', "š"}}};

// Returns the length of the placeholder, tag or quest command at the start of the text; 0 without one.
size_t MarkLength(std::string_view text)
{
    constexpr std::string_view Opening = "{<[", Closing = "}>]";
    if (const size_t length = PlaceholderLength(text)) return length;
    const size_t kind = Opening.find(text[0]);
    const size_t end = kind == Opening.npos ? text.npos : text.find(Closing[kind]);
    return end == text.npos ? 0 : end + 1;
}
}

std::string PseudoLocalize(std::string_view english)
{
    if (IsBlank(english)) return std::string(english);
    std::string text = "⁅";
    while (!english.empty())
    {
        const size_t markLength = MarkLength(english);
        const auto replacement = std::ranges::find(Replacements, english[0], &std::pair<char, std::string_view>::first);
        const size_t length = std::max<size_t>(markLength, 1);
        const bool isKept = markLength || replacement == Replacements.end();
        text += isKept ? english.substr(0, length) : replacement->second;
        english.remove_prefix(length);
    }
    return text + "⁆";
}

std::string PseudoLocalizeTables(std::string_view file)
{
    const TableFileReader english(file);
    TableFileWriter localized;
    const std::array column{std::string("text")};
    for (const TableType& type : TableDatabase::Types())
    {
        const bool isTextTable = type.setText != nullptr;
        if (!isTextTable || english.NameOf(type.id).empty()) continue;
        localized.BeginTable(type, std::array{std::string_view(column[0])});
        english.Read(type.name, column, [&](std::span<const TableCell> row) { // cells: the key and the text
            const std::string text = PseudoLocalize(row[1].text);
            localized.AddRow(std::array{row[0], TableCell{0, text}});
        });
    }
    return localized.Finish();
}

bool IsPseudoLocaleActive() { return Options::Given.language == PseudoLocale; }

std::vector<std::string> FindUntranslatedWords(std::string_view displayed)
{
    constexpr char32_t OpeningBracket = U'⁅', ClosingBracket = U'⁆', FirstAccent = 0xC0;
    constexpr std::string_view Vowels = "aeiouyAEIOU";
    std::vector<std::string> words;
    std::string word;
    bool hasAccent = false, hasPlainVowel = false; // of `word`
    int depth = 0;                                 // number of open brackets
    const auto endWord = [&] {
        // Single letters aren't words, such as the x of "x 3".
        const bool isOutsideBrackets = !hasAccent && depth <= 0 && word.size() > 1;
        if (hasPlainVowel || isOutsideBrackets) words.push_back(word);
        word.clear();
        hasAccent = hasPlainVowel = false;
    };
    while (!displayed.empty())
    {
        const char32_t letter = TakeCodePoint(displayed);
        const bool isBracket = letter == OpeningBracket || letter == ClosingBracket;
        const bool isPlainLetter = (letter >= 'a' && letter <= 'z') || (letter >= 'A' && letter <= 'Z');
        const bool isAccented = letter >= FirstAccent && !isBracket;
        if (isPlainLetter || isAccented)
            AppendCodePoint(word, letter);
        else
            endWord();
        hasAccent |= isAccented;
        hasPlainVowel |= isPlainLetter && Vowels.find(char(letter)) != Vowels.npos;
        if (isBracket) depth += letter == OpeningBracket ? 1 : -1;
    }
    endWord();
    return words;
}
}
