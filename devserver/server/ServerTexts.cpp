#include "server/ServerTexts.h"
#include "assets/Assets.h"
#include "core/TextExtensions.h"
#include "data/Tables.h"
#include "locale/Languages.h"
#include "locale/PseudoLocalization.h"
#include "machine/Files.h"
#include "tables/TableFile.h"
#include <fmt/format.h>
#include <map>

namespace DevServer
{
namespace
{
using Texts = std::map<std::string, std::string, std::less<>>; // by key

Texts ReadTexts(const std::string& language)
{
    Texts texts;
    auto file =
        Files::Read(fmt::format("{}/{}", Assets::FolderBesideProgram(), GameMain::MetaData::TextsAddress(language)));
    if (file && GameMain::IsPseudoLocaleActive()) file = GameMain::PseudoLocalizeTables(*file);
    if (file) // the first cell of a row is the key
        TableFileReader(*file).Read("LocaleQuest", std::array{std::string("text")},
                                    [&](std::span<const TableCell> row) { texts.emplace(row[0].text, row[1].text); });
    return texts;
}

const Texts& TextsOf(const std::string& language)
{
    static std::map<std::string, Texts> all;
    const std::string known = std::ranges::count(GameMain::LanguageCodes, language) ? language : "en";
    const auto found = all.find(known);
    return found != all.end() ? found->second : all.emplace(known, ReadTexts(known)).first->second;
}
}

std::string Token(std::string_view key, std::initializer_list<std::string> arguments)
{
    std::string token = fmt::format("<{{{}}}", key);
    using VuriZaz::ReplaceAll;
    for (const std::string& argument : arguments) // escaped, as a guild may be called "<3"
        token += fmt::format("{{{}}}", ReplaceAll(ReplaceAll(argument, "<", "&lt;"), ">", "&gt;"));
    return token + ">";
}

std::string Translate(std::string text, const std::string& language)
{
    constexpr std::string_view Open = "<{", Close = "}>";
    size_t start = text.find(Open);
    while (start != text.npos)
    {
        const size_t end = text.find(Close, start);
        if (end == text.npos) break;
        const size_t keyStart = start + Open.size();
        const Texts& texts = TextsOf(language);
        const auto found = texts.find(std::string_view(text).substr(keyStart, end - keyStart));
        const std::string translation = found == texts.end() ? "" : found->second;
        text.replace(start, end + Close.size() - start, translation);
        start = text.find(Open, start + translation.size());
    }
    return text;
}

Json Translate(const Json& data, const std::string& language)
{
    if (const auto* text = data.As<std::string>()) return Translate(*text, language);
    Json translated = data;
    if (auto* members = translated.As<Json::Object>())
        for (auto& [name, member] : *members)
            member = Translate(member, language);
    if (auto* entries = translated.As<Json::Array>())
        for (Json& entry : *entries)
            entry = Translate(entry, language);
    return translated;
}
}
