#include "locale/ToUpperLocalized.h"
#include "core/TextExtensions.h"
#include "locale/LocalizationManager.h"
#include "text/Encoding.h"

namespace GameMain
{
namespace
{
using Replacements = std::span<const std::pair<std::string_view, std::string_view>>;

// Turkish replaces letters before they become capitals, Greek afterwards.
constexpr std::pair<std::string_view, std::string_view> Turkish[] = {{"i", "İ"}};
constexpr std::pair<std::string_view, std::string_view> Greek[] = {
    {"Ά", "Α"}, {"Έ", "Ε"}, {"Ή", "Η"}, {"Ί", "Ι"}, {"Ό", "Ο"}, {"Ύ", "Υ"}, {"Ώ", "Ω"}, {"ΐ", "Ϊ"}, {"ΰ", "Ϋ"}};

std::string ReplaceLetters(std::string text, Replacements replacements)
{
    for (const auto& [from, to] : replacements)
        text = ReplaceAll(std::move(text), from, to);
    return text;
}
}

std::string ToUpperLocalized(std::string_view text)
{
    const auto language =
        LocalizationManager::Instantiated() ? LocalizationManager::Instance().GetCurrent() : EnumGameLanguage::English;
    if (language == EnumGameLanguage::Turkish) return Upper(ReplaceLetters(std::string(text), Turkish));
    if (language == EnumGameLanguage::Greek) return ReplaceLetters(Upper(text), Greek);
    return Upper(text);
}
}
