#include "WordReader.h"
#include "machine/Files.h"
#include <fmt/format.h>
#include <sstream>
#include <stdexcept>

namespace
{
float ParseNumber(const std::string& text)
{
    size_t end = 0;
    float number = 0;
    try
    {
        number = std::stof(text, &end);
    }
    catch (const std::exception&)
    {
    }
    if (end == 0 || end != text.size()) throw std::runtime_error(fmt::format("\"{}\" is no number", text));
    return number;
}
}

WordReader::WordReader(const std::string& line)
{
    std::istringstream words(line);
    for (std::string word; words >> word && word != "#";)
        _words.push_back(word);
}

bool WordReader::IsNumberNext() const
{
    return !IsAtEnd() &&
           (std::isdigit(uint8_t(_words[_next][0])) || _words[_next][0] == '-' || _words[_next][0] == '.');
}

std::string WordReader::ReadWord()
{
    if (IsAtEnd()) throw std::runtime_error("a word is missing at the end");
    return _words[_next++];
}

bool WordReader::Accept(std::string_view keyword)
{
    if (IsAtEnd() || _words[_next] != keyword) return false;
    ++_next;
    return true;
}

float WordReader::ReadNumber() { return ParseNumber(ReadWord()); }

glm::vec3 WordReader::ReadVector()
{
    const float x = ReadNumber();
    const float y = ReadNumber();
    const float z = ReadNumber();
    return {x, y, z};
}

std::string WordReader::ReadRest()
{
    std::string text;
    while (!IsAtEnd())
        text += (text.empty() ? "" : " ") + ReadWord();
    return text;
}

std::string WordReader::TakeOption(std::string_view name)
{
    for (size_t i = _next; i < _words.size(); ++i)
        if (_words[i].size() > name.size() && _words[i].starts_with(name) && _words[i][name.size()] == '=')
        {
            std::string value = _words[i].substr(name.size() + 1);
            _words.erase(_words.begin() + ptrdiff_t(i));
            return value;
        }
    return {};
}

float WordReader::TakeOption(std::string_view name, float fallback)
{
    const std::string value = TakeOption(name);
    return value.empty() ? fallback : ParseNumber(value);
}

glm::vec3 WordReader::TakeOption(std::string_view name, glm::vec3 fallback)
{
    std::string value = TakeOption(name);
    if (value.empty()) return fallback;
    for (char& c : value)
        if (c == ',') c = ' ';
    WordReader numbers(value);
    return numbers.ReadVector();
}

void ReadLines(const std::string& path, const std::function<void(WordReader&)>& read)
{
    const std::optional<std::string> text = Platform::Files::Read(path);
    if (!text) throw std::runtime_error(fmt::format("there is no {}", path));
    std::istringstream lines(*text);
    int number = 0;
    for (std::string line; std::getline(lines, line);)
    {
        ++number;
        WordReader words(line);
        if (words.IsAtEnd()) continue;
        try
        {
            read(words);
            if (!words.IsAtEnd()) throw std::runtime_error(fmt::format("\"{}\" is not understood", words.ReadWord()));
        }
        catch (const std::exception& failure)
        {
            throw std::runtime_error(fmt::format("{}, line {}: {}", path, number, failure.what()));
        }
    }
}
