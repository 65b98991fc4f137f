#include "locale/ToUpperLocalized.h"
#include "core/TextExtensions.h"
#include "locale/LocalizationManager.h"
#include "text/Encoding.h"

namespace GameMain
{
namespace
{
using Letters = std::span<const std::pair<std::string_view, std::string_view>>;

constexpr std::pair<std::string_view, std::string_view> Turkish[] = {{"i", "İ"}};
constexpr std::pair<std::string_view, std::string_view> Greek[] = {
    {"Ά", "Α"}, {"Έ", "Ε"}, {"Ή", "Η"}, {"Ί", "Ι"}, {"Ό", "Ο"}, {"Ύ", "Υ"}, {"Ώ", "Ω"}, {"ΐ", "Ϊ"}, {"ΰ", "Ϋ"}};

std::string Replaced(std::string text, Letters letters)
{
    for (const auto& [from, to] : letters)
        text = ReplaceAll(std::move(text), from, to);
    return text;
}
}

std::string ToUpperLocalized(std::string_view text)
{
    const auto language =
        LocalizationManager::Instantiated() ? LocalizationManager::Instance().GetCurrent() : EnumGameLanguage::English;
    if (language == EnumGameLanguage::Turkish) return Upper(Replaced(std::string(text), Turkish));
    return language == EnumGameLanguage::Greek ? Replaced(Upper(text), Greek) : Upper(text);
}
}
